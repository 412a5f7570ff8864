#include "dbImpBody.h"

#include "hostHelpers.h"
#include "kelTopo.h"
#include "kernel/gatewayGeometry.h"
#include "vxText.h"

using Velt::ErrorStatus;

VxDbImpBody::VxDbImpBody(VxDbEntity* self) : VxDbImpModelerGeometry(self)
{
  setDrawOption(1);
}

ErrorStatus VxDbImpBody::setKELBody(BODY* body)
{
  assertWriteEnabled();
  if (body && !VxModeler::Query::isEntityBody(body))
    return Velt::InvalidInput;
  setBody(KelOwner<BODY>(body));
  return Velt::Ok;
}

// An empty body lies at the origin.
void VxDbImpBody::list()
{
  enum TextId { HighCorner = 8004, Box, Low, LowCorner, High };
  VxDbImpModelerGeometry::list();
  VxDbExtents extents(VxGePoint3d::kOrigin, VxGePoint3d::kOrigin), found;
  const VxDbKelBodyLockGuard lock(*this);
  if (lock.body() && !VxDbKel::getBodyExtents(lock.body(), found, true, true))
    extents = found;
  const VxGePoint3d &low = extents.minPoint(), &high = extents.maxPoint();
  aprintf(L"%16s %11s", loadResourceString(Box), loadResourceString(Low));
  aprintf(loadResourceString(LowCorner).c_str(), low.x, low.y, low.z);
  aprintf(L"%16s %11s", L"", loadResourceString(High));
  aprintf(loadResourceString(HighCorner).c_str(), high.x, high.y, high.z);
}
