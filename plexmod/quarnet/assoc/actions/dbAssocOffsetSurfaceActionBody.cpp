/*
 * Keeps a surface at a given distance from an input surface and rebuilds it when either changes.
 * The input is held in one body param and the distance in a value param. A grip drag only leaves
 * its new distance in m_draggedDistance, and rebuild stores it before anything else. Then rebuild
 * settles the sign of the distance, makes the offset body, ends the associativity if the result
 * was changed by other means, names the parts and hands the body to the surface.
 */
#include "assoc/actionParamNames.h"
#include "assoc/assocEvaluationObjectPointer.h"
#include "assoc/dbAssocSurfaceActionFactory.h"
#include "assoc/params/dbAssocKelBodyActionParam.h"
#include "dbImpAssocOffsetSurfaceActionBody.h"
#include "grips/gripView.h"
#include "hostHelpers.h"
#include "kelEdit.h"
#include "kelMeasure.h"
#include "kelTopo.h"
#include "naming/openNamingManager.h"
#include "namingKel.h"
#include "surfaceListing.h"
#include "surfaces/dbImpSurface.h"
#include "surfaces/fromSurfaces/offsetSurfaces.h"

#include <algorithm>
#include <cmath>
#include <utility>

using Velt::ErrorStatus;
using Body = VxDbAssocOffsetSurfaceActionBody;
using Imp = VxDbImpAssocOffsetSurfaceActionBody;
using Surface = VxDbAssocEvaluationObjectPointer<VxDbSurface>;
using Manager = VxDbAssocPersSubentManager;

QUARNET_DEFINE_ASSOC_CLASS(VxDbAssocOffsetSurfaceActionBody, VxDbImpAssocOffsetSurfaceActionBody)

QUARNET_FORWARD(ErrorStatus Body::setDistance(double distance, const VxString& expression, const VxString& evaluatorId),
                setDistance(distance, expression, evaluatorId))
QUARNET_FORWARD(double Body::distance(VxString& expression, VxString& evaluatorId) const,
                number(ActionParam::kOffsetDistance, expression, evaluatorId))

ErrorStatus Body::createInstance(const VxDbObjectId& result, const VxDbObjectId& input, double distance,
                                 bool associative, VxDbObjectId& action)
{
  return VxDbAssocSurfaceActionFactory::createOffsetSurfaceAction(result, input, distance, action, associative);
}

// --- inputs

ErrorStatus Imp::setInputAndResultingSurface(const VxDbObjectId& result, const VxDbObjectId& input)
{
  if (const ErrorStatus status = setResultingSurface(result, true))
    return status;
  VxDbObjectId id;
  int index = -1;
  // inputBody accepts exactly one owned param, so this must stay the only one. The distance is a
  // value param and does not count.
  if (const ErrorStatus status =
        publicSelf()->addParam(ActionParam::kOffsetBody, VxDbAssocKelBodyActionParam::desc(), id, index))
    return status;
  const VxDbObjectPointer<VxDbAssocKelBodyActionParam> param(id, VxDb::kForWrite);
  return param ? param->setBody(input, true, false, 0) : param.status();
}

// Handles the change like a drag of the offset grip, because a new distance must not end the associativity.
ErrorStatus Imp::setDistance(double distance, const VxString& expression, const VxString& evaluatorId)
{
  setGripEditingResultingSurface();
  // A distance still waiting from a drag would otherwise replace this one at the next rebuild.
  m_draggedDistance.reset();
  return setNumber(ActionParam::kOffsetDistance, distance, expression, evaluatorId);
}

void Imp::setRepair(bool repair)
{
  assertWriteEnabled();
  m_repair = repair;
}

// Returns the body of the input, which is valid until the input changes.
BODY* Imp::inputBody() const
{
  const VxArray<VxDbObjectId>& params = publicSelf()->ownedParams();
  // With no param, or more than one, the id stays null and the result is a null body, which
  // rebuild reports as InvalidInput.
  const VxDbObjectPointer<VxDbAssocKelBodyActionParam> param(params.length() == 1 ? params[0] : VxDbObjectId());
  return param ? param->body(false) : nullptr;
}

// --- evaluation

// True if surface and input were mirrored, and the normals of the rebuilt input now have the other direction. The
// surface then lies in the right place, but at the negative distance.
bool Imp::isInputTurnedInMirror(const VxDbSurface& surface, const BODY* input, double distance)
{
  VxArray<VxDbObjectId> inputs;
  publicSelf()->getDependencies(true, false, inputs);
  // A negative determinant marks a mirroring: scaling x by -1 gives -1, while a rotation gives 1.
  const VxDbObjectId* const mirrored =
    std::find_if(inputs.begin(), inputs.end(), [](const VxDbObjectId& id) { return movesOf(id).det() < 0; });
  if (mirrored == inputs.end())
    return false;
  const VxDbKelBodyLockGuard lock(*surface.imp());
  // Undoes the moves of the surface and then applies those of the input, so that a point of the
  // existing surface can be compared with the input where it lies now. If both made the same
  // moves, this is the identity.
  const VxGeMatrix3d moves = movesOf(*mirrored) * movesOf(resultingSurfaceDep(false, false)).inverse();
  VxGePoint3d point, foot;
  VxGeVector3d before, normal;
  FACE* face = nullptr;
  double u = 0, v = 0;
  if (!lock.body() || !VxModeler::Geom::getFaceHelpPoint(lock.body(), point, face) ||
      !VxModeler::Topo::VxKelFace(face).evalNormalAtPoint(point, before))
    return false;
  point.transformBy(moves);
  if (VxModeler::VxApp::getNearestFaceAndUVPoint(input, point, {}, face, u, v))
    return false;
  // The normals must oppose each other, and the point must lie nearer than half the distance to
  // the place on the other side. With distance 2, foot at z = 0 and normal +z, a point at z = -2
  // passes, but one at z = 2 is 4 away and fails. A distance of 0 never passes.
  return VxModeler::Topo::VxKelFace(face).evalNormalAtPoint(point, normal, &foot) &&
         normal.dotProduct(before.transformBy(moves)) < 0 &&
         point.distanceTo(foot - normal * distance) < std::abs(distance) / 2;
}

// The result is empty if the distance cannot be read or if the actions were removed because the
// surface differs. Other failures give a status.
std::optional<ErrorStatus> Imp::rebuild()
{
  // A distance that is left from a cancelled drag is ignored.
  if (const auto dragged = std::exchange(m_draggedDistance, std::nullopt); dragged && isGripEditingResultingSurface())
    setDistance(*dragged, VxString(), VxString());
  VxDbEvalVariant value;
  VxString expression, evaluatorId;
  double distance = 0;
  if (publicSelf()->getValueParam(ActionParam::kOffsetDistance, value, expression, evaluatorId) ||
      !value.getNumber(distance))
    return std::nullopt;
  const BODY* const input = inputBody();
  if (!input)
    return Velt::InvalidInput;
  const Surface surface(resultingSurface(), VxDb::kForWrite);
  if (!surface)
    return surface.status();
  if (isInputTurnedInMirror(*surface.object(), input, distance))
  {
    distance = -distance;
    // Stores the new sign, or the next evaluation would start from the old one. The brackets make
    // the minus apply to the whole expression: a+b becomes -(a+b), not -a+b. An empty expression
    // stays empty.
    setNumber(ActionParam::kOffsetDistance, distance,
              expression.isEmpty() ? expression : VxString::format(L"-(%ls)", expression.c_str()), evaluatorId);
  }

  PersSubentNaming::OffsetAnnoCallback callback(kOffsetOfSurfaces);
  KelOwner<BODY> offset;
  VxModeler::VxApp::offsetSheet(input, distance, inOut(offset), !m_repair, &callback);
  if (!offset)
    return Velt::KernelFailure;

  // Decides whether the surface may have been changed by something other than this action. A
  // direct change during a grip edit is expected and does not count.
  const bool isToBeCompared =
    hasInputWithoutItsActions() ||
    (isSemiAssociative() &&
     (isInputSurfaceChanged() || (isResultingSurfaceDirectlyChanged() && !isGripEditingResultingSurface())));
  if (isToBeCompared && removeActionsIfSurfaceDiffers(offset.get()))
    return std::nullopt;
  // An empty offset counts as success, and the surface keeps the body it has.
  if (VxModeler::Topo::VxKelBody(offset.get()).isEmpty())
    return Velt::Ok;
  // The annotation belongs to this method from here on. It must live until nameParts has used it,
  // and is then deleted.
  PersSubentNaming::AnnotationData* annotation = callback.releaseAnnotationData();
  nameParts(offset.get(), annotation);   // setRebuiltBody finds their colours and materials by name
  PersSubentNaming::deleteAnnotationData(annotation);
  return surface->imp()->setRebuiltBody(std::move(offset));
}

// Without a naming manager the parts stay unnamed, and the rebuild goes on. The array only borrows
// the body, which the caller still owns.
void Imp::nameParts(BODY* offset, PersSubentNaming::AnnotationData* annotation)
{
  const OpenNamingManager manager(database());
  if (!manager)
    return;
  VxArray<BODY*> bodies;
  bodies.append(offset);
  manager->reevaluateOffset(getActionStepId(true), bodies, annotation);
}

// --- grips

ErrorStatus Imp::getGripPoints(VxArray<VxDbGripData*>& grips, double, int, const VxGeVector3d& viewDir, int flags)
{
  const Surface surface(resultingSurface());
  if (!surface)
    return surface.status();
  for (auto& own : offsetSurfaceGrips(*surface.object(), number(ActionParam::kOffsetDistance), viewDir))
  {
    // The grip data is filled from own before the pointer moves into m_grips. The object itself
    // stays at its address, so moveGripPoints can read it later.
    appendOffsetGrip(*own, flags & VxDbGripData::kWithDimensions, grips);
    m_grips.push_back(std::move(own));
  }
  return Velt::Ok;
}

// The param is not touched here. The grip editing mark must be set as well, because rebuild drops
// a dragged distance without it.
void Imp::dragTo(double distance)
{
  setGripEditingResultingSurface();
  m_draggedDistance = distance;
}

ErrorStatus Imp::moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int)
{
  if (appData.length() != 1 || !appData[0])
    return Velt::Ok;
  setGripEditingResultingSurface();
  const auto& grip = *static_cast<const OffsetSurfaceAppData*>(appData[0]);
  double factor = 1;
  if (const ErrorStatus status = gripDragScaleFactor(grip.base(), grip.point, offset, factor, true, false))
    return status;
  // The factor scales the distance the grip was made with, not the last dragged one: a grip made
  // at 5 with factor 1.2 gives 6.
  dragTo(factor * grip.distance);
  grip.showDistance(*m_draggedDistance);
  return Velt::Ok;
}

void Imp::gripStatus(VxDb::GripStat status)
{
  if (status == VxDb::kGripsToBeDeleted)
    m_grips.clear();
  if (status == VxDb::kDimDataToBeDeleted)
    m_dimensionRecords.clear();
}

// --- listing and filing

void Imp::list()
{
  enum TextId { Kind = 15759, Distance = 15757 };
  if (!listResultingSurface(resultingSurface()))
    return;
  printText(Kind, L"");
  printText(Distance, L"", number(ActionParam::kOffsetDistance));
}

void Imp::listFields(VxDbFields& fields)
{
  // The fields of the base class come first, and m_repair follows its class marker. Reading and
  // writing share this order.
  VxDbImpAssocSurfaceActionBody::listFields(fields);
  listLevel(fields, L"VxDbAssocOffsetSurfaceActionBody");
  fields.value(290, m_repair);
}
