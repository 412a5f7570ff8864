#include "dbImpPlaneSurface.h"

#include "body/entityFromKernel.h"
#include "bodyKinds.h"
#include "region/dbRegion.h"

using Velt::ErrorStatus;

ErrorStatus VxDbImpPlaneSurface::createFromRegion(const VxDbRegion* region)
{
  assertWriteEnabled();
  VxDbImpModelerGeometry* const source = getImpModelerGeometry(region);
  if (!source || source->isNull())
    return Velt::InvalidInput;
  KelOwner<BODY> body = source->copyBody();
  if (!body)
    return Velt::KernelFailure;
  setBody(std::move(body));
  return Velt::Ok;
}

ErrorStatus VxDbImpPlaneSurface::explode(VxDbVoidPtrArray& entities)
{
  const VxDbKelBodyLockGuard lock(*this);
  if (!lock.body())
    return Velt::NotApplicable;
  std::unique_ptr<VxDbEntity> made = entityOf(lock.body());
  if (bodyKindOf(made.get()) != BodyKind::Region)
    return Velt::InvalidInput;
  made->setPropertiesFrom(self(), true);
  entities.append(made.release());
  return Velt::Ok;
}
