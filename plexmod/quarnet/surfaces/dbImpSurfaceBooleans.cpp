// Booleans, interference and imprints of surfaces with other surfaces, solids and regions. They work on copies, so the
// other entity does not change.

#include "assocAction.h"
#include "assocManager.h"
#include "body/bodyMerging.h"
#include "bodyKinds.h"
#include "convert/edgeCurves.h"
#include "convert/entityConversion.h"
#include "dbImpSurface.h"
#include "dbPlaneSurface.h"
#include "hostHelpers.h"
#include "kelSolid.h"
#include "kelTopo.h"

using Velt::ErrorStatus;

namespace {

bool isEmpty(const KelOwner<BODY>& body)
{
  return !body || VxModeler::Topo::VxKelBody(body.get()).isEmpty();
}

bool hasFaces(const KelOwner<BODY>& body)
{
  return body && VxModeler::Topo::VxKelBody(body.get()).getFaceCount() > 0;
}

bool takesPart(VxDb::BoolOperType operation, BodyKind kind)
{
  switch (kind)
  {
  case BodyKind::Surface: return true;
  case BodyKind::Solid: return operation == VxDb::kBoolSubtract || operation == VxDb::kBoolIntersect;
  case BodyKind::Region: return operation == VxDb::kBoolIntersect;
  default: return false;
  }
}

// Opens an object for write as long as this exists, if it is only open for read.
class WriteAccess
{
public:
  explicit WriteAccess(VxDbImpObject& object) : m_object(object), m_isNeeded(!object.self()->isWriteEnabled())
  {
    if (m_isNeeded)
      m_status = object.upgradeOpen();
  }
  ~WriteAccess()
  {
    if (m_isNeeded && !m_status)
      m_object.downgradeOpen();
  }
  WriteAccess(const WriteAccess&) = delete;
  WriteAccess& operator=(const WriteAccess&) = delete;
  ErrorStatus status() const { return m_status; }

private:
  VxDbImpObject& m_object;
  bool m_isNeeded = false;
  ErrorStatus m_status = Velt::Ok;
};

}   // namespace

// True only for these two classes themselves: a derived class, here or in another module, may store how it was made,
// and a new shape would not agree with that.
bool VxDbImpSurface::changesInPlace() const
{
  return self()->isA() == VxDbSurface::desc() || self()->isA() == VxDbPlaneSurface::desc();
}

bool VxDbImpSurface::changesInPlaceWith(const VxDbEntity* other)
{
  if (self()->isA() == VxDbSurface::desc())
    return true;
  // A region counts as the planar surface of the same shape.
  const bool isPlaneSurface = other->isA() == VxDbPlaneSurface::desc() || bodyKindOf(other) == BodyKind::Region;
  VxGePlane own, theirs;
  VxDb::Planarity ownPlanarity = VxDb::kNonPlanar, theirPlanarity = VxDb::kNonPlanar;
  return self()->isA() == VxDbPlaneSurface::desc() && isPlaneSurface && !getPlane(own, ownPlanarity) &&
         !other->getPlane(theirs, theirPlanarity) && ownPlanarity == VxDb::kPlanar && theirPlanarity == VxDb::kPlanar &&
         own.isCoplanarTo(theirs);
}

// Combines the surface with another entity. If this surface may not take the result as its own shape, `apart` returns
// it: a sheet, or the curves in which two bodies meet.
ErrorStatus VxDbImpSurface::combine(VxDb::BoolOperType operation, const VxDbEntity* other, KelOwner<BODY>& apart)
{
  if (!other || other == self() || !takesPart(operation, bodyKindOf(other)) || isNull())
    return Velt::InvalidInput;
  VxDbImpModelerGeometry& theirs = *getImpModelerGeometry(other);
  if (theirs.isNull())
    return Velt::NotApplicable;
  const CurrentLook look(*this, VxDbAssocManager::isActionEvaluationInProgress(ownOrWorkingDatabase(this)));
  KelOwner<BODY> result = copyBody(), tool = theirs.copyBody();
  if (!result || !tool)
    return Velt::KernelFailure;
  giveLookToFaces(result.get(), *this, look);
  giveLookToFaces(tool.get(), theirs, look);

  ErrorStatus status = VxModeler::VxApp::booleanBodies(operation, inOut(tool), inOut(result));
  if (!status && result)
  {
    VxModeler::Repair::orientFaces(result.get());
    if (!changesInPlaceWith(other))
      apart = std::move(result);
    else if (const WriteAccess access(*this); !(status = access.status()))
    {
      look.giveTo(*this);
      status = setDoubleSidedBody(std::move(result));
    }
  }
  else if (!status && operation == VxDb::kBoolIntersect)
  {
    const VxDbKelBodyLockGuard own(*this), their(theirs);
    status = VxModeler::VxApp::sectionBody(their.body(), own.body(), inOut(apart));
    if (!status && !apart)
      status = Velt::NoInterference;
  }
  else if (!status)
    status = operation == VxDb::kBoolSubtract ? Velt::NotApplicable : Velt::KernelFailure;
  // The result replaces the surface, here or by the caller. Actions that control the surface would undo that, so they
  // end. What an intersection returns does not replace it.
  if (isResident() && !status && !(operation == VxDb::kBoolIntersect && apart))
    VxDbAssocAction::removeActionsControllingObject(objectId());
  return status;
}

ErrorStatus VxDbImpSurface::combine(VxDb::BoolOperType operation, const VxDbEntity* other, VxDbSurface*& newSurface)
{
  newSurface = nullptr;
  KelOwner<BODY> apart;
  const ErrorStatus status = combine(operation, other, apart);
  if (!status && apart)
    newSurface = plainSurfaceOf(std::move(apart)).release();
  return status;
}

ErrorStatus VxDbImpSurface::unionWith(const VxDbEntity* other, VxDbSurface*& newSurface)
{
  return combine(VxDb::kBoolUnite, other, newSurface);
}

ErrorStatus VxDbImpSurface::subtract(const VxDbEntity* other, VxDbSurface*& newSurface)
{
  return combine(VxDb::kBoolSubtract, other, newSurface);
}

ErrorStatus VxDbImpSurface::intersect(const VxDbEntity* other, VxArray<VxDbEntity*>& results)
{
  KelOwner<BODY> common;
  const ErrorStatus status = combine(VxDb::kBoolIntersect, other, common);
  if (status || !common)
    return status;
  if (isEmpty(common))
    return Velt::KernelFailure;
  if (!hasFaces(common))
    return explodeWires(std::move(common), results);
  results.append(plainSurfaceOf(std::move(common)).release());
  return Velt::Ok;
}

ErrorStatus VxDbImpSurface::collectInterference(VxArray<VxDbEntity*>& results, const VxDbEntity* other)
{
  VxDbImpModelerGeometry* const theirs = getImpModelerGeometry(other);
  if (!theirs)
    return Velt::InvalidInput;
  const VxDbKelBodyLockGuard own(*this), their(*theirs);
  if (!own.body() || !their.body())
    return Velt::InvalidInput;
  KelOwner<BODY> common;
  if (const ErrorStatus status = intersectBodyCopies(own.body(), their.body(), common))
    return status;
  if (!isEmpty(common))
  {
    results.append(plainSurfaceOf(std::move(common)).release());
    return Velt::Ok;
  }
  KelOwner<BODY> section;
  VxModeler::VxApp::sectionBody(their.body(), own.body(), inOut(section));
  const bool meet = !isEmpty(section) && !hasFaces(section) && !explodeWires(std::move(section), results);
  return meet ? Velt::Ok : Velt::NoInterference;
}

ErrorStatus VxDbImpSurface::imprintEntity(const VxDbEntity* entity)
{
  assertWriteEnabled();
  if (!entity || isNull())
    return Velt::InvalidInput;
  VxDbImpModelerGeometry* const theirs = getImpModelerGeometry(entity);
  KelOwner<ENTITY> tool(theirs ? theirs->copyBody().release() : vxdbEntity2KelEntity(entity));
  if (!tool)
    return theirs && !theirs->isNull() ? Velt::KernelFailure : Velt::NotApplicable;
  return finishManualEdit(changeBody([&tool](BODY*& body) { return VxModeler::VxApp::imprint(tool.get(), body); }));
}
