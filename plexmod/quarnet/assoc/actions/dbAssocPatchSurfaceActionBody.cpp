/*
 * Rebuilds a patch surface from a boundary, from constraint curves and points inside it, and from
 * a continuity and a bulge. The inputs live in params. Copies of them as entities, m_boundary and
 * m_constraints, serve the grips. A drag puts moved entities into m_moved, and the next rebuild
 * writes these back to the params before it reads the inputs and updates the surface. Boundaries
 * that refer to edges of bodies get handles for continuity and bulge instead of these grips.
 */
#include "assoc/actionParamNames.h"
#include "assoc/assocEvaluationObjectPointer.h"
#include "assoc/dbAssocSurfaceActionFactory.h"
#include "assoc/runningEvaluation.h"
#include "dbCurves.h"
#include "dbDatabase.h"
#include "dbImpAssocBlendSurfaceActionBody.h"
#include "dbImpAssocPatchSurfaceActionBody.h"
#include "hostHelpers.h"
#include "kelBase.h"
#include "kelTopo.h"
#include "naming/openNamingManager.h"
#include "surfaceListing.h"
#include "surfaces/dbImpSurface.h"
#include "surfaces/fromSurfaces/patchSurfaces.h"
#include "surfaces/profiles/db3dProfileData.h"
#include "surfaces/profiles/profileChecks.h"
#include "surfaces/profiles/profileWires.h"

#include <algorithm>

using Velt::ErrorStatus;
using Body = VxDbAssocPatchSurfaceActionBody;
using Imp = VxDbImpAssocPatchSurfaceActionBody;
using Factory = VxDbAssocSurfaceActionFactory;

QUARNET_DEFINE_ASSOC_CLASS(VxDbAssocPatchSurfaceActionBody, VxDbImpAssocPatchSurfaceActionBody)

// --- values and inputs, as others set them

int Body::continuity(VxString& expression, VxString& evaluatorId) const
{
  // The value is read as a number and converted to int. setContinuity stores it as Int16.
  return int(imp()->number(ActionParam::kContinuity, expression, evaluatorId));
}
// In the forwards below, setConstraintCurves replaces path 1, which is the constraint path because
// setSurfaceAndInputPath adds the boundary first.
QUARNET_FORWARD(ErrorStatus Body::setContinuity(int continuity, const VxString& expression,
                                                const VxString& evaluatorId),
                setNumber(ActionParam::kContinuity, Int16(continuity), expression, evaluatorId))
QUARNET_FORWARD(double Body::bulge(VxString& expression, VxString& evaluatorId) const,
                number(ActionParam::kBulge, expression, evaluatorId))
QUARNET_FORWARD(ErrorStatus Body::setBulge(double bulge, const VxString& expression, const VxString& evaluatorId),
                setNumber(ActionParam::kBulge, bulge, expression, evaluatorId))
QUARNET_FORWARD(ErrorStatus Body::setConstraintCurves(const VxArray<VxDbEdgeRef>& edges),
                updateInputPath(1, VxDbPathRef(edges)))
QUARNET_FORWARD(ErrorStatus Body::setConstraintPoints(const VxArray<VxDbVertexRef>& points),
                setInputPoints(points, ActionParam::kPatchConstraint))
QUARNET_FORWARD(ErrorStatus Body::getContinuityGripPoint(VxGePoint3d& point) const, getContinuityGripPoint(point))

ErrorStatus Body::createInstance(const VxDbObjectId& surface, const VxArray<VxDbEdgeRef>& boundary,
                                 const VxArray<VxDbEdgeRef>& constraintEdges,
                                 const VxArray<VxDbVertexRef>& constraintPoints, int continuity, double bulge,
                                 bool associative, VxDbObjectId& action)
{
  return Factory::createPatchSurfaceAction(surface, boundary, constraintEdges, constraintPoints, continuity, bulge,
                                           action, associative);
}

ErrorStatus Body::createInstance(const VxDbObjectId& surface, const VxArray<VxDbEdgeRef>& boundary,
                                 const VxArray<VxDbEdgeRef>& constraintEdges,
                                 const VxArray<VxDbVertexRef>& constraintPoints, bool associative, VxDbObjectId& action)
{
  // This overload passes no continuity or bulge, so their values are left to the factory.
  return Factory::createPatchSurfaceAction(surface, boundary, constraintEdges, constraintPoints, action, associative);
}

Imp::VxDbImpAssocPatchSurfaceActionBody(VxDbAssocActionBody* self) : VxDbImpAssocPathBasedSurfaceActionBody(self)
{}
Imp::~VxDbImpAssocPatchSurfaceActionBody() = default;

ErrorStatus Imp::setSurfaceAndInputPath(const VxDbObjectId& surface, const VxArray<VxDbEdgeRef>& boundary,
                                        const VxArray<VxDbEdgeRef>& constraintEdges)
{
  if (const ErrorStatus status = setResultingSurface(surface, true))
    return status;
  // Earlier paths must go first, or the new ones would be added behind them and get other indexes.
  removeAllPathParams();
  // The order gives the boundary index 0 and the constraints index 1. The constraints are added
  // only if the boundary succeeded.
  const ErrorStatus status = addInputPath(VxDbPathRef(boundary), ActionParam::kPatchProfile);
  return status ? status : addInputPath(VxDbPathRef(constraintEdges), ActionParam::kPatchConstraint);
}

// --- the inputs as they are now

namespace {

// Appends an entity for the first edge of each group for which `counts` returns true.
template<class Counts>
void appendEntities(const VxArray<VxDbPathRef>& groups, VxArray<OwnEntity>& entities, const Counts& counts)
{
  // A group without edges is skipped, and so is an edge that yields no entity. For the groups (a,
  // b), () and (c), the result is a and c.
  for (const VxDbPathRef& group : groups)
    if (!group.edgeRefs().isEmpty() && counts(group.edgeRefs().first()))
      if (OwnEntity entity(group.edgeRefs().first().createEntity()); entity)
        entities.append(std::move(entity));
}

// The pointers are borrowed and hold only as long as the entities in the array live.
VxArray<VxDbEntity*> pointersTo(const VxArray<OwnEntity>& entities)
{
  VxArray<VxDbEntity*> pointers;
  for (const OwnEntity& entity : entities)
    pointers.append(entity.get());
  return pointers;
}

}   // namespace

ErrorStatus Imp::getProfileCurves(VxArray<OwnEntity>& curves) const
{
  VxArray<VxDbPathRef> groups;
  curves.removeAll();
  const ErrorStatus status = getInputPath(groups, ActionParam::kPatchProfile, 0);
  // Edges of bodies have a subentity id and are left out here. They reach the patch through the
  // profile data of the other overload. A boundary made only of such edges therefore gives an
  // empty array with a good status.
  appendEntities(groups, curves, [](const VxDbEdgeRef& edge) { return edge.subentId().isNull(); });
  return status;
}

ErrorStatus Imp::getProfileCurves(std::unique_ptr<VxDb3dProfileData>& profile) const
{
  VxArray<VxDbPathRef> groups;
  const ErrorStatus status = getInputPath(groups, ActionParam::kPatchProfile, 0);
  // The caller owns the profile data. After a failure the pointer is null, so no earlier profile
  // remains in it.
  profile.reset(status ? nullptr : VxDb3dProfileData::getProfileData(groups));
  return status;
}

ErrorStatus Imp::getConstraintCurves(VxArray<OwnEntity>& curves) const
{
  VxArray<VxDbPathRef> groups;
  curves.removeAll();
  const ErrorStatus status = getInputPath(groups, ActionParam::kPatchConstraint, 0);
  // Unlike the boundary, constraints take edges of bodies as well as free curves.
  appendEntities(groups, curves, [](const VxDbEdgeRef&) { return true; });
  return status;
}

ErrorStatus Imp::getConstraintPoints(VxArray<OwnEntity>& points) const
{
  VxArray<VxDbVertexRef> refs;
  points.removeAll();
  const ErrorStatus status = getInputPoints(refs);
  for (const VxDbVertexRef& ref : refs)
    if (OwnEntity point(ref.createEntity()); point)
      points.append(std::move(point));
  return status;
}

ErrorStatus Imp::updateCurve(int path, int index, const VxDbEntity* entity)
{
  const std::unique_ptr<VxGeCurve3d> curve = VxDbCurve::cast(entity) ? curveOf(entity) : nullptr;
  // The new edge ref carries only geometry and default ids, so the input becomes a constant curve
  // that refers to no object. Anything that is not a curve gives InvalidInput.
  return curve ? updateInputEdge(path, index,
                                 VxDbEdgeRef(VxDbCompoundObjectId(), VxDbSubentId(), VxDbSubentId(), curve.get()))
               : Velt::InvalidInput;
}

ErrorStatus Imp::updateConstraintPoint(int index, const VxGePoint3d& point)
{
  return updateInputPoint(index, VxDbVertexRef(point));
}

// --- the surface

std::optional<ErrorStatus> Imp::rebuild()
{
  // This must come before the inputs are read below, or the patch would be built from the curves
  // as they were before the drag.
  if (isGripEditingResultingSurface())
    applyMovedGrips();
  const VxDbAssocEvaluationObjectPointer<VxDbSurface> surface(resultingSurface(), VxDb::kForWrite);
  if (!surface)
    return surface.status();
  VxArray<OwnEntity> curves, constraints, points;
  std::unique_ptr<VxDb3dProfileData> boundary;
  ErrorStatus status = getProfileCurves(curves);
  if (!status)
    status = getProfileCurves(boundary);
  if (!status)
    status = getConstraintCurves(constraints);
  if (!status)
    status = getConstraintPoints(points);
  // The points go behind the constraint curves, and the update gets both in one array.
  for (OwnEntity& point : points)
    constraints.append(std::move(point));
  if (status)
    return status;
  VxArray<ENTITY*> madeFrom;
  // The update also returns the bodies the patch was made from. nameParts needs them for the names
  // and deletes them afterwards.
  status = vxdbUpdatePatchSurface(boundary.get(), pointersTo(curves), pointersTo(constraints),
                                  int(number(ActionParam::kContinuity)), number(ActionParam::kBulge), surface.object(),
                                  &madeFrom);
  if (status)
    return status;
  nameParts(madeFrom);
  // In the middle of a drag the grip copies stay as they are, because moveGripPoints starts from
  // them at each move. They are read again once the drag ends, or at once if the rebuild has no
  // drag behind it.
  if (!isGripEditingResultingSurface() || draggingState(*publicSelf()) == VxDbAssocDraggingState::end)
    refreshGripped();
  return Velt::Ok;
}

// Names the parts of the patch after the edges of these bodies, and deletes the bodies.
void Imp::nameParts(const VxArray<ENTITY*>& madeFrom)
{
  const VxDbAssocEvaluationObjectPointer<VxDbSurface> surface(resultingSurface(), VxDb::kForWrite);
  // A step of 0 means that nothing can be named. The bodies are still deleted below.
  const UInt32 step = surface ? getActionStepId(true) : 0;
  if (step)
  {
    // The edges are numbered before the manager sees them, since it derives the names from these
    // bodies.
    numberEdges(madeFrom);
    const OpenNamingManager manager(database());
    surface->imp()->assertWriteEnabled();
    const VxDbKelBodyLockGuard lock(*surface->imp(), false);
    if (manager)
      manager->reevaluateSurfaceFromEdges(step, lock.writableBody(), madeFrom);
  }
  for (ENTITY* const entity : madeFrom)
    if (VxModeler::Query::isEntityBody(entity))
      VxModeler::Base::deleteEntity(entity);
}

// --- grips

void Imp::refreshGripped()
{
  // The two arrays are filed for undo in listFields, so the object must be open for writing before
  // they change.
  assertWriteEnabled();
  getProfileCurves(m_boundary);
  getConstraintCurves(m_constraints);
  VxArray<OwnEntity> points;
  getConstraintPoints(points);
  // Curves first, then points. applyMovedGrips relies on this order to turn an index in
  // m_constraints into the index of a point.
  for (OwnEntity& point : points)
    m_constraints.append(std::move(point));
}

ErrorStatus Imp::findGripped()
{
  // refreshGripped needs the object open for writing. It runs only while m_boundary is empty, so
  // copies that exist already are kept through a drag.
  const VxDbObjectPointer<VxDbObject> writing(objectId(), VxDb::kForWrite);
  if (writing && m_boundary.isEmpty())
    refreshGripped();
  return writing.status();
}

ErrorStatus Imp::getGripPoints(VxArray<VxDbGripData*>& grips, double, int, const VxGeVector3d&, int)
{
  if (!isSemiAssociative())
    return Velt::Ok;
  if (const ErrorStatus status = findGripped())
    return status;
  // Grips need exactly one free boundary curve. A boundary of body edges leaves m_boundary empty
  // and ends here.
  if (m_boundary.length() != 1)
    return Velt::NotApplicable;
  for (const bool isBoundary : {true, false})
  {
    const VxArray<OwnEntity>& entities = isBoundary ? m_boundary : m_constraints;
    for (int i = 0; i < entities.length(); ++i)
    {
      VxGePoint3dArray points;
      VxArray<int> snapModes, geomIds;
      entities[i].get()->getGripPoints(points, snapModes, geomIds);
      for (int j = 0; j < points.length(); ++j)
      {
        // Each grip records the list its entity is in, its place there and the number of the point
        // on it. moveGripPoints finds the entity again by these three. The data is held by
        // pointer, so its address stays the same while m_grips grows.
        m_grips.push_back(std::make_unique<ShPrimitiveAppData>());
        ShPrimitiveAppData& own = *m_grips.back();
        own.index = j;
        own.profile.kind = isBoundary ? ProfileGrip::PatchBorder : ProfileGrip::PatchInside;
        own.profile.place = i;
        own.point = points[j];
        VxDbGripData& grip = appendGrip(own, grips);
        grip.viewportDraw = nullptr;
        grip.flags = VxDbGripData::kMoves;
      }
    }
  }
  return Velt::Ok;
}

// Only stores the moved curves and points. The surface changes at the next evaluation.
ErrorStatus Imp::moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int)
{
  if (const ErrorStatus status = findGripped())
    return status;
  // Entities from the previous move are dropped, so that one whose grip is no longer among those
  // given is not written back.
  m_moved.clear();
  setGripEditingResultingSurface();
  // Collects the picked points by entity, so that each entity is moved once with all its points.
  // Grips 0 and 2 of the boundary curve give one entry with the indices 0 and 2.
  std::map<Gripped, VxArray<int>> picked;
  for (const void* const data : appData)
  {
    const auto& own = *static_cast<const ShPrimitiveAppData*>(data);
    picked[{own.profile.kind == ProfileGrip::PatchBorder, own.profile.place}].append(own.index);
  }
  for (const auto& [entity, indices] : picked)
  {
    const VxArray<OwnEntity>& entities = entity.isBoundary ? m_boundary : m_constraints;
    // An index beyond the list gives an empty entity, which is passed over. An entity that fails
    // to move is not stored either, and its input stays unchanged.
    OwnEntity moved = entity.index < entities.length() ? entities[entity.index] : OwnEntity();
    if (moved && !moved.get()->moveGripPointsAt(indices, offset))
      m_moved[entity] = std::move(moved);
  }
  return Velt::Ok;
}

ErrorStatus Imp::moveGripPoints(const VxArray<int>&, const VxGeVector3d&)
{
  // These grips can be moved only through their app data, which the other overload takes.
  return Velt::NothingToOffer;
}

void Imp::gripStatus(VxDb::GripStat status)
{
  // The app data must last as long as the grips that were handed out, so it is freed only at this
  // status.
  if (status == VxDb::kGripsToBeDeleted)
    m_grips.clear();
}

void Imp::applyMovedGrips()
{
  // Points are numbered from 0 in their own param but stand behind the curves in m_constraints.
  // With 2 curves and 3 points, place 3 is point 3 - 2 = 1, while a curve keeps its place as
  // index.
  const int constraintCurves = int(std::count_if(m_constraints.begin(), m_constraints.end(),
                                                 [](const OwnEntity& one) { return VxDbCurve::cast(one.get()); }));
  for (const auto& [place, entity] : m_moved)
    if (place.isBoundary)
      updateProfileCurve(place.index, entity.get());
    else if (const auto* const point = VxDbPoint::cast(entity.get()))
      updateConstraintPoint(place.index - constraintCurves, point->position());
    else
      updateConstraintCurve(place.index, entity.get());
}

// --- handles for a boundary of edges

OwnEntity Imp::firstBoundaryEdge() const
{
  std::unique_ptr<VxDb3dProfileData> boundary;
  if (getProfileCurves(boundary) || !boundary)
    return OwnEntity();
  // Takes the first edge from which a curve can be extracted and passes over the others. The
  // returned entity owns that curve. The result is empty if there is no profile or no such edge.
  for (const VxDbFullSubentPath& path : boundary->getSubentPathArray())
    if (VxDbEntity* curve = nullptr; !vxdbExtractCurveFromEdge(path, curve) && curve)
      return OwnEntity(curve);
  return OwnEntity();
}

ErrorStatus Imp::getContinuityGripPoint(VxGePoint3d& point) const
{
  // The temporary edge lives until the whole expression is evaluated, so its pointer holds during
  // getMiddle.
  return isReferencingSubentity() ? VxDbImpAssocBlendSurfaceActionBody::getMiddle(firstBoundaryEdge().get(), point)
                                  : Velt::NotApplicable;
}

ErrorStatus Imp::getBulgeHandleData(VxGePoint3d& point, VxGeVector3d& direction) const
{
  if (!isReferencingSubentity())
    return Velt::NotApplicable;
  const OwnEntity edge = firstBoundaryEdge();
  if (!edge)
    return Velt::InvalidInput;
  if (const auto* const curve = VxDbCurve::cast(edge.get()))
    curve->getEndPoint(point);
  direction = VxGeVector3d::kZAxis;
  return Velt::Ok;
}

// --- semi-associativity. Without edges of bodies in its boundary, the action continues with constant inputs

bool Imp::isSemiAssociativitySatisfiedOverride()
{
  // While the grips of a patch with free curves are dragged, the condition counts as met without
  // asking the base class. The surface then changes because its inputs do, and the action has to
  // survive that.
  return (isGripEditingResultingSurface() && !isReferencingSubentity()) ||
         VxDbImpAssocPathBasedSurfaceActionBody::isSemiAssociativitySatisfiedOverride();
}

bool Imp::canRemoveAssociativity()
{
  const VxDbObjectPointer<VxDbAssocDependency> dependency(resultingSurfaceDep(false, true));
  const VxDbObjectPointer<VxDbSurface> surface(resultingSurface());
  // The answer is no only for a semi-associative action with a living surface and no edges of
  // bodies among its inputs. Such an action goes on with its own curves, which its grips can still
  // move. A missing dependency, a surface that cannot be opened or a dependency about to be erased
  // allows the removal.
  return !dependency || !surface || dependency->status() == VxDbAssocStatus::toErase || !isSemiAssociative() ||
         isReferencingSubentity();
}

void Imp::list()
{
  enum TextId { Heading = 15743, Bulge = 15750, Continuity = 15752 };
  if (!listResultingSurface(resultingSurface()))
    return;
  printText(Heading, L"");
  // The continuity line is left out if there is no text for the value. The bulge is printed in
  // either case.
  if (const VxString text = continuityText(int(number(ActionParam::kContinuity))); !text.isEmpty())
    printText(Continuity, L"", text.c_str());
  printText(Bulge, L"", number(ActionParam::kBulge));
}

void Imp::listFields(VxDbFields& fields)
{
  VxDbImpAssocPathBasedSurfaceActionBody::listFields(fields);
  listLevel(fields, L"VxDbAssocPatchSurfaceActionBody");
  // The grip copies are only working data, so they go into the undo record but not into a drawing
  // file.
  if (fields.filerType() != VxDb::kUndoFiler)
    return;
  // When writing, these are the present lengths. When reading, the two calls below replace them
  // with the filed counts, which then control the loop.
  UInt16 boundaryCount = UInt16(m_boundary.length()), constraintCount = UInt16(m_constraints.length());
  fields.value(70, boundaryCount);
  fields.value(70, constraintCount);
  for (auto [entities, count] : {std::pair(&m_boundary, boundaryCount), {&m_constraints, constraintCount}})
  {
    if (fields.isReading())
      entities->removeAll();
    // A failed filer ends the loop early, so a bad count cannot keep it running.
    for (int i = 0; i < count && !fields.status(); ++i)
    {
      OwnEntity entity = fields.isReading() ? OwnEntity() : (*entities)[i];
      entity.listFields(fields, 90);
      // An entity that was read as empty is not appended, so the list can end up shorter than the
      // filed count.
      if (fields.isReading() && entity)
        entities->append(std::move(entity));
    }
  }
}
