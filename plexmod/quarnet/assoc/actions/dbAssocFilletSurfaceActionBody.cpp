/*
 * Rounds the corner between two surfaces and, depending on the trim mode, cuts the inputs back to
 * the fillet. An input is a face parameter plus a pick, stored as u and v on that face, which
 * tells where and on which side to fillet. Before the actions run, the expected places of the
 * picks are noted in space. The evaluation then copies the input bodies, lets followPicks and
 * keepSides correct the picks, calls the kernel and installs the results. A trimmed input is thus
 * both read and written, which is why a backup of its earlier state is made.
 */
#include "assoc/actionParamNames.h"
#include "assoc/assocEvaluationObjectPointer.h"
#include "assoc/dbAssocSurfaceActionFactory.h"
#include "assoc/params/dbAssocFaceActionParam.h"
#include "dbAssocRestoreEntityStateActionBody.h"
#include "dbImpAssocFilletSurfaceActionBody.h"
#include "hostHelpers.h"
#include "kelDraw.h"
#include "kelMeasure.h"
#include "kelSurf.h"
#include "kelTopo.h"
#include "naming/openNamingManager.h"
#include "surfaceListing.h"
#include "surfaces/dbImpSurface.h"
#include "surfaces/fromSurfaces/filletSurfaces.h"

#include <algorithm>
#include <deque>

using Velt::ErrorStatus;
using Body = VxDbAssocFilletSurfaceActionBody;
using Entity = VxDbAssocEvaluationObjectPointer<VxDbEntity>;
using FaceParam = VxDbAssocFaceActionParam;
using Imp = VxDbImpAssocFilletSurfaceActionBody;
using KelFace = VxModeler::Topo::VxKelFace;
using Manager = VxDbAssocPersSubentManager;
using Restore = VxDbAssocRestoreEntityStateActionBody;
using Surface = VxDbAssocEvaluationObjectPointer<VxDbSurface>;

QUARNET_DEFINE_ASSOC_CLASS(VxDbAssocFilletSurfaceActionBody, VxDbImpAssocFilletSurfaceActionBody)

QUARNET_FORWARD(ErrorStatus Body::setHintPoints(const VxGePoint3d* points, const VxGeVector3d& viewDirection),
                setHintPoints(points, viewDirection))
QUARNET_FORWARD(ErrorStatus Body::getHintPoints(VxGePoint3d* points) const, getHintPoints(points))
QUARNET_FORWARD(ErrorStatus Body::setRadius(double radius, const VxString& expression, const VxString& evaluatorId),
                setRadius(radius, expression, evaluatorId))
QUARNET_FORWARD(double Body::radius(VxString& expression, VxString& evaluatorId) const,
                number(ActionParam::kFilletRadius, expression, evaluatorId))
QUARNET_FORWARD(ErrorStatus Body::setTrimMode(VxDb::FilletTrimMode mode), setTrimMode(mode, false))
QUARNET_FORWARD(VxDb::FilletTrimMode Body::trimMode() const, trimMode())
QUARNET_FORWARD(ErrorStatus Body::getFilletHandleData(VxGePoint3d& firstPoint, VxGeVector3d& firstDirection,
                                                      VxGePoint3d& secondPoint, VxGeVector3d& secondDirection) const,
                getFilletHandleData(firstPoint, firstDirection, secondPoint, secondDirection))

ErrorStatus Body::createInstance(const VxDbObjectId& result, const VxDbObjectId& first, const VxGePoint3d& firstPick,
                                 const VxDbObjectId& second, const VxGePoint3d& secondPick, double radius,
                                 VxDb::FilletTrimMode trimMode, const VxGeVector3d& viewDirection, bool associative,
                                 VxDbObjectId& action)
{
  return VxDbAssocSurfaceActionFactory::createFilletSurfaceAction(result, first, firstPick, second, secondPick, radius,
                                                                  trimMode, viewDirection, action, associative);
}

// --- inputs

VxDbObjectId Imp::inputParam(int input) const
{
  return publicSelf()->paramAtName(input ? ActionParam::kInputFace2 : ActionParam::kInputFace1);
}

ErrorStatus Imp::bindInput(int input, const VxDbCompoundObjectId& object, const VxDbSubentId& face)
{
  const VxDbObjectPointer<FaceParam> param(inputParam(input), VxDb::kForWrite);
  // Whether the input also counts as written depends on the current m_trimMode, so the mode must
  // be right before this is called.
  return param ? param->setFaceRef(VxDbFaceRef(object, face), true, isTrimmed(input, m_trimMode), 0) : param.status();
}

ErrorStatus Imp::setInputAndResultingSurfaces(VxDb::FilletTrimMode mode, const VxDbObjectId& first,
                                              const VxDbObjectId& second, const VxDbObjectId& result)
{
  assertWriteEnabled();
  publicSelf()->removeAllParams(true);
  m_trimMode = VxDb::kTrimNone;   // inputs can only be trimmed when they have backups
  if (const ErrorStatus status = setResultingSurface(result, true))
    return status;
  for (const int i : {0, 1})
  {
    VxDbObjectId id;
    int index = -1;
    ErrorStatus status =
      publicSelf()->addParam(i ? ActionParam::kInputFace2 : ActionParam::kInputFace1, FaceParam::desc(), id, index);
    // No face is bound yet, only the whole entity; setHintPoints finds the face and binds it.
    if (!status)
      status = bindInput(i, VxDbCompoundObjectId(i ? second : first), VxDbSubentId());
    if (status)
      return status;
  }
  // Forced, because the mode may be kTrimNone, which is already set. The dependencies and the
  // status must be brought up to date even then.
  return setTrimMode(mode, true);
}

ErrorStatus Imp::readInput(int input, Input& read, bool asLeft) const
{
  const VxDbObjectPointer<FaceParam> param(inputParam(input));
  if (!param)
    return param.status();
  if (const ErrorStatus status = param->getDependentOnCompoundObject(read.object))
    return status;
  VxArray<VxDbFaceRef> faces;
  if (const ErrorStatus status = param->getFaceRef(faces))
    return status;
  if (!faces.isEmpty())
    read.face = faces[0].subentId();
  // With `asLeft`, the input is read in the state in which this action left it. This may be a
  // backup instead of the entity itself, if the two ids differ.
  const Entity entity(asLeft ? stateAfterThisAction(read.object.leafId()) : read.object.leafId());
  if (!entity)
    return entity.status();
  VxDbImpModelerGeometry* const holder = VxDbImpModelerGeometry::getImpModelerGeometry(entity.object());
  if (!holder)
    return Velt::WrongClass;
  // A copy, so that the kernel can cut it while the entity stays as it is. `picked` points into
  // this copy and must not be used longer than it.
  read.body = holder->copyBody();
  if (!read.body)
    return Velt::NullOutput;
  // May be null if the face is not found in the body, although the result is Ok.
  read.picked = static_cast<FACE*>(VxModeler::BodySubentIds(read.body.get()).kelSubentPtr(read.face));
  return Velt::Ok;
}

bool Imp::isInputSurfaceChanged()
{
  for (const int i : {0, 1})
  {
    const VxDbObjectPointer<FaceParam> param(inputParam(i));
    VxArray<VxDbObjectId> dependencies;
    if (param)
      param->getDependencies(true, true, dependencies);
    for (const VxDbObjectId& id : dependencies)
      if (const VxDbObjectPointer<VxDbAssocDependency> dependency(id);
          dependency && vxdbAssocNeedsEvaluation(dependency->status()))
        return true;
  }
  return false;
}

// --- what is trimmed

// Makes a backup of the input's state before this action, which is going to trim it.
ErrorStatus Imp::keepStateOf(const VxDbObjectId& input) const
{
  VxDbObjectId backup;
  return Restore::addToEntityIfNeeded(input, true, publicSelf()->parentAction(), backup);
}

ErrorStatus Imp::setTrimMode(VxDb::FilletTrimMode mode, bool force)
{
  if (!force && mode == m_trimMode)
    return Velt::Ok;
  // The first loop only collects dependencies and makes backups. If a backup fails, neither the
  // mode nor a dependency has changed. An input whose parameter cannot be read keeps a null id and
  // is passed over.
  VxDbObjectId dependencies[2];
  for (const int i : {0, 1})
  {
    const VxDbObjectPointer<FaceParam> param(inputParam(i));
    VxDbCompoundObjectId object;
    VxArray<VxDbObjectId> found;
    if (!param || param->getDependentOnCompoundObject(object) || param->getDependencies(true, true, found) ||
        found.isEmpty())
      continue;
    dependencies[i] = found[0];
    if (isTrimmed(i, mode))
      if (const ErrorStatus status = keepStateOf(object.leafId()))
        return status;
  }
  // This must come before the dependencies change. As long as this action counts as a writer of the trimmed inputs, the actions
  // before it are marked for evaluation, too. They rebuild the inputs, so that later edits do not start from the trimmed ones.
  VxDbAssocAction::markDependentActionsToEvaluate(publicSelf()->parentAction());
  assertWriteEnabled();
  m_trimMode = mode;
  for (const int i : {0, 1})
    if (const VxDbObjectPointer<VxDbAssocDependency> dependency(dependencies[i], VxDb::kForWrite); dependency)
    {
      dependency->setIsReadDependency(true);
      dependency->setIsWriteDependency(isTrimmed(i, mode));
    }
  // Makes the action due, so that the next evaluation applies the new mode.
  publicSelf()->setStatus(VxDbAssocStatus::changedDirectly);
  return Velt::Ok;
}

// --- the picks

ErrorStatus Imp::setHintPoints(const VxGePoint3d* points, const VxGeVector3d& viewDirection)
{
  assertWriteEnabled();
  for (const int i : {0, 1})
  {
    Input input;
    if (const ErrorStatus status = readInput(i, input))
      return status;
    VxGePoint3d point = points[i];
    VxGeVector3d direction = viewDirection;
    // The body is in the coordinates of the entity itself, the pick in those of the drawing. If
    // the object is moved by (10, 0, 0), a pick at (12, 3, 0) is looked for at (2, 3, 0).
    if (VxGeMatrix3d transform; !input.object.getTransform(transform) && !transform.isEqualTo(VxGeMatrix3d::kIdentity))
    {
      point.transformBy(transform.inverse());
      direction.transformBy(transform.inverse());
    }
    FACE* face = nullptr;
    double u = 0, v = 0;
    if (const ErrorStatus status =
          VxModeler::VxApp::getNearestFaceAndUVPoint(input.body.get(), point, direction, face, u, v))
      return status;
    // Stored as parameters of the face and not as a point, so that the pick goes along when the
    // surface moves.
    m_pickParams[i] = {u, v};
    if (const ErrorStatus status =
          bindInput(i, input.object, VxModeler::BodySubentIds(input.body.get()).kelSubentId(face)))
      return status;
  }
  return Velt::Ok;
}

ErrorStatus Imp::getHintPoints(VxGePoint3d* points) const
{
  for (const int i : {0, 1})
  {
    Input input;
    if (const ErrorStatus status = readInput(i, input))
      return status;
    // The result is -1 if the pick lies outside the face, for example where it has been trimmed
    // away. Then some other point of the face is taken, and only if there is none does the call
    // fail.
    const bool isPicked = KelFace(input.picked).evaluate(m_pickParams[i].x, m_pickParams[i].y, points[i]) != -1;
    if (!isPicked && !VxModeler::Geom::getFaceHelpPoint(input.body.get(), points[i], input.picked))
      return Velt::InvalidInput;
    // The way back from setHintPoints: from the coordinates of the entity to those of the drawing.
    if (VxGeMatrix3d transform; !input.object.getTransform(transform))
      points[i].transformBy(transform);
  }
  return Velt::Ok;
}

namespace {

// Returns the transformation that an input is about to undergo. An input that is made from a curve moves with the curve.
VxGeMatrix3d expectedMoves(const VxDbObjectId& input, const VxDbObjectId& dependency)
{
  const VxDbObjectPointer<VxDbAssocActionBody> maker(
    VxDbAssocActionBodyUtils::getCreationActionBodyOnObject(input, true, true));
  VxArray<VxDbObjectId> sources;
  if (maker)
    maker->getDependencies(true, false, sources);
  // If the maker reads several sources, the first one decides. Without a maker or sources, the
  // input's own moves count.
  return VxDbImpAssocSurfaceActionBody::movesOf(sources.isEmpty() ? dependency : sources[0]);
}

// Returns the signed distance of a point from the face, positive on the side of its normal.
double heightOver(const KelFace& face, const VxGePoint3d& point, VxGeVector3d& normal)
{
  VxGePoint3d foot;
  // For a plane at z = 0 with the normal (0, 0, 1), the point (1, 2, 3) has its foot at (1, 2, 0)
  // and the height 3; a point below gives a negative height. It is 0 also if the face has no
  // normal there, which keepSides takes as an unknown side. The normal at the foot is a second
  // result.
  return face.evalNormalAtPoint(point, normal, &foot) ? normal.dotProduct(point - foot) : 0;
}

}   // namespace

// Called before any action runs. A surface that is rebuilt may get other parameters, so until then the picks are kept as points in
// space.
ErrorStatus Imp::getDependentActionsToEvaluateOverride(VxDbAssocMarkCallback* callback)
{
  Input inputs[2];
  VxGePoint3d picks[2];
  VxGeMatrix3d moves[2];
  for (const int i : {0, 1})
  {
    // Cleared first, so that an input that is skipped below does not keep a pick from an earlier
    // evaluation.
    m_expectedPicks[i].reset();
    Input& input = inputs[i];
    VxArray<VxDbObjectId> dependencies;
    const VxDbObjectPointer<FaceParam> param(inputParam(i));
    if (!param || param->getDependencies(true, true, dependencies) || dependencies.isEmpty() ||
        readInput(i, input, true))
      continue;
    // Undo the move of the entity since the last evaluation. A backup has not moved.
    if (const VxDbObjectId id = input.object.leafId(); stateAfterThisAction(id) == id)
      VxModeler::Base::transformEntity(input.body.get(), movesOf(dependencies[0]).inverse());
    if (!input.picked)
      continue;
    moves[i] = expectedMoves(input.object.leafId(), dependencies[0]);
    // Use pointAt, which also works if the face has been trimmed away there.
    picks[i] = KelFace(input.picked).pointAt(m_pickParams[i].x, m_pickParams[i].y);
    // The place in space where the pick should be once the pending moves are done.
    m_expectedPicks[i] = moves[i] * picks[i];
  }
  for (const int i : {0, 1})
  {
    VxGeVector3d normal;
    const bool areKnown = m_expectedPicks[0] && m_expectedPicks[1];
    // Height i is that of pick i over the face of the other input. It is measured with the unmoved
    // picks, since both bodies are still in their former places. If one pick is unknown, both
    // heights are 0 and keepSides does nothing.
    m_heights[i] = areKnown ? heightOver(KelFace(inputs[1 - i].picked), picks[i], normal) : 0;
    if (areKnown && KelFace(inputs[i].picked).evalNormalAtPoint(picks[i], normal))
      m_expectedNormals[i] = moves[i] * normal;
  }
  return VxDbImpAssocSurfaceActionBody::getDependentActionsToEvaluateOverride(callback);
}

// Finds the parameters of the picks on the rebuilt surfaces. If a surface does not pass through its point, it was redrawn
// elsewhere, and the old parameters are the best that is known.
void Imp::followPicks(const Input (&inputs)[2])
{
  // Both places are collected first and stored together at the end. If one input fails a test,
  // both picks keep their old parameters.
  VxGePoint2d places[2];
  // A thousandth of the radius: for a radius of 10, a surface may miss the expected point by 0.01.
  const VxGeTol near(number(ActionParam::kFilletRadius) * 1e-3);
  for (const int i : {0, 1})
  {
    const KelFace face(inputs[i].picked);
    VxGePoint3d foot;
    if (!m_expectedPicks[i] || !face.paramOf(*m_expectedPicks[i], places[i].x, places[i].y) ||
        face.evaluate(places[i].x, places[i].y, foot) == -1 || !foot.isEqualTo(*m_expectedPicks[i], near))
      return;
    // If a cylinder was moved sideways by about its own width, the point lies on its opposite side now. Then the old parameters are
    // right.
    VxGeVector3d there, former;
    // Both signs are needed: the normal at the new place points against the expected one, while
    // the normal at the old parameters agrees with it to within about 8 degrees, whose cosine is
    // 0.99.
    if (face.evalNormalAtPoint(foot, there) && there.dotProduct(m_expectedNormals[i]) < 0 &&
        face.evalNormalAtPoint(face.pointAt(m_pickParams[i].x, m_pickParams[i].y), former) &&
        former.dotProduct(m_expectedNormals[i]) > 0.99)
      return;
  }
  // Picks that have hardly moved are not stored, which avoids opening the action for writing
  // without need.
  if (places[0].distanceTo(m_pickParams[0]) + places[1].distanceTo(m_pickParams[1]) < VxGeContext::gTol.equalPoint())
    return;
  assertWriteEnabled();
  std::copy(places, places + 2, m_pickParams);
}

// If the other surface has come close to a pick or has passed it, moves the pick back to its former side, even beyond the end of
// its own face. True if a pick lies beyond such an end.
bool Imp::keepSides(const Input (&inputs)[2])
{
  bool isBeyondEnd = false;
  for (const int i : {0, 1})
  {
    const int other = 1 - i;
    const KelFace face(inputs[i].picked), otherFace(inputs[other].picked);
    VxGePoint2d& place = m_pickParams[i];
    VxGePoint3d pick = face.pointAt(place.x, place.y);
    VxGeVector3d own, normal;
    if (!face.evalNormalAtPoint(pick, own) ||
        !otherFace.evalNormalAtPoint(otherFace.pointAt(m_pickParams[other].x, m_pickParams[other].y), normal))
      continue;
    const bool isTurned = normal.dotProduct(m_expectedNormals[other]) < 0;   // redrawn with the opposite orientation
    // The turn must be found before this line, because heightOver overwrites `normal` with the
    // normal of the other face at the foot of the pick. The step below needs that new one.
    const double former = isTurned ? -m_heights[i] : m_heights[i], height = heightOver(otherFace, pick, normal);
    // Place the pick only just beyond the fillet, because the opposite side of a pipe may be near.
    const double wanted = std::copysign(number(ActionParam::kFilletRadius) * 1.01, former);
    const VxGeVector3d direction = normal - own * normal.dotProduct(own);   // within the face
    // Leaves the pick alone if its former side is unknown, if it is still on that side at 0.8 of
    // the wanted height or more, or if the faces are parallel there. With radius 10 and a negative
    // former height, wanted is -10.1: a height of -9 stays, while -5 and 2 are moved. With radius
    // 0 the second test holds for any height.
    if (std::abs(former) < VxGeContext::gTol.equalPoint() || height * wanted >= wanted * wanted * 0.8 ||
        direction.isZeroLength())
      continue;
    assertWriteEnabled();
    // A step along `direction` changes the height by the squared length of `direction`, hence the
    // division. Where the normals enclose 60 degrees that is 0.75, so 3 units of missing height
    // need a factor of 4. On curved faces this is an approximation.
    face.paramOf(pick + direction * ((wanted - height) / direction.lengthSqrd()), place.x, place.y);
    isBeyondEnd = isBeyondEnd || face.evaluate(place.x, place.y, pick) == -1;
  }
  return isBeyondEnd;
}

ErrorStatus Imp::setRadius(double radius, const VxString& expression, const VxString& evaluatorId)
{
  // Written as a negation so that NaN is refused, too. A radius of 0 is accepted.
  if (!(radius >= 0))
    return Velt::InvalidInput;
  const ErrorStatus status = setNumber(ActionParam::kFilletRadius, radius, expression, evaluatorId);
  // The evaluation reads this mark: a semi-associative fillet whose surface is changed in this way
  // is not compared on that account, and so does not lose its actions.
  setGripEditingResultingSurface();
  return status;
}

ErrorStatus Imp::getFilletHandleData(VxGePoint3d& firstPoint, VxGeVector3d& firstDirection, VxGePoint3d& secondPoint,
                                     VxGeVector3d& secondDirection) const
{
  firstDirection = secondDirection = VxGeVector3d::kZAxis;
  const Surface surface(resultingSurface());
  if (!surface)
    return surface.status();
  // A nonzero status means that the surface gave no fillet data. The handles are then derived from
  // the picks.
  if (!vxdbGetFilletSurfaceData(surface.object(), firstPoint, firstDirection, secondPoint, secondDirection))
    return Velt::Ok;
  VxGePoint3d points[2];
  if (const ErrorStatus status = getHintPoints(points))
    return status;
  const VxGeVector3d span = points[1] - points[0];
  // Puts the handles at a quarter and three quarters of the way between the picks: for picks at x
  // = 0 and x = 8, at 2 and 6.
  firstPoint = points[0] + span * 0.25;
  secondPoint = points[0] + span * 0.75;
  // Picks that coincide give no direction, and a zero vector cannot be normalized, so it is passed
  // on as it is.
  firstDirection = span.isZeroLength() ? span : span.normal();
  secondDirection = firstDirection.perpVector();
  return Velt::Ok;
}

// --- evaluation

namespace {

ErrorStatus installBody(VxDbEntity* entity, KelOwner<BODY> body)
{
  if (VxDbSurface* const surface = VxDbSurface::cast(entity))
    return surface->imp()->setDoubleSidedBody(std::move(body));
  const ErrorStatus status = VxDbImpModelerGeometry::getImpModelerGeometry(entity)->setKELBody(body.get());
  // The entity owns the body only after success, and the owner must then let go of it. After a
  // failure the body is still deleted here. The geometry needs no test for null, because readInput
  // has refused entities without one.
  if (!status)
    body.release();
  return status;
}

}   // namespace

std::optional<ErrorStatus> Imp::rebuild()
{
  Input inputs[2];
  for (const int i : {0, 1})
    if (const ErrorStatus status = readInput(i, inputs[i]))
      return status;
  // Must run before keepSides, which measures sides from the parameters that are found here.
  followPicks(inputs);
  const Surface surface(resultingSurface(), VxDb::kForWrite);
  if (!surface)
    return surface.status();
  KelOwner<BODY> fillet;
  // Reads the members on every call, so it can be repeated with other picks. It works on the
  // copied bodies, which are also what is installed as the trimmed inputs later.
  const auto roundCorner = [&] {
    return VxModeler::VxApp::filletSurfaces(inOut(inputs[0].body), inputs[0].picked, m_pickParams[0].x,
                                            m_pickParams[0].y, inOut(inputs[1].body), inputs[1].picked,
                                            m_pickParams[1].x, m_pickParams[1].y, number(ActionParam::kFilletRadius),
                                            m_trimMode, inOut(fillet));
  };
  // The picks as they are before keepSides moves them, for a second attempt.
  VxGePoint2d others[] = {m_pickParams[0], m_pickParams[1]};
  const bool isBeyondEnd = keepSides(inputs);
  if (const ErrorStatus status = roundCorner())
  {
    if (!isBeyondEnd)
      return status;
    std::swap(m_pickParams, others);   // beyond the end there may be nothing to fillet: try the former picks
    if (roundCorner())
    {
      // Both attempts failed: puts the moved picks back and returns the error of the first
      // attempt.
      std::swap(m_pickParams, others);
      return status;
    }
  }

  // Compared are a fillet with an input that has lost its actions, and a semi-associative one in
  // two cases: its surface was changed directly but not by grip editing, or the surface was left
  // alone and an input has changed.
  const bool isToBeCompared =
    hasInputWithoutItsActions() ||
    (isSemiAssociative() &&
     (isResultingSurfaceDirectlyChanged() ? !isGripEditingResultingSurface() : isInputSurfaceChanged()));
  // Must come before the new body is installed, since it compares the fillet with the surface as
  // it stands. If the actions were removed, there is no status left to report.
  if (isToBeCompared && removeActionsIfSurfaceDiffers(fillet.get()))
    return std::nullopt;
  // Without a fillet, the surface and both inputs keep their bodies, and this does not count as an
  // error.
  if (!fillet || VxModeler::Topo::VxKelBody(fillet.get()).isEmpty())
    return Velt::Ok;
  {
    // Open all inputs that will be trimmed before the first one is changed, so that they change together or not at all.
    std::optional<Entity> trimmed[2];
    for (const int i : {0, 1})
      if (isTrimmed(i, m_trimMode) && !trimmed[i].emplace(inputs[i].object.leafId(), VxDb::kForWrite))
        return trimmed[i]->status();
    if (const ErrorStatus status = surface->imp()->setRebuiltBody(std::move(fillet)))
      return status;
    for (const int i : {0, 1})
      if (trimmed[i])
        if (const ErrorStatus status = installBody(trimmed[i]->object(), std::move(inputs[i].body)))
          return status;
  }
  // Comes after the block has closed the trimmed inputs, because they are opened again for the
  // naming.
  nameParts(*surface.object(), inputs);
  return Velt::Ok;
}

void Imp::nameParts(VxDbSurface& surface, const Input (&inputs)[2])
{
  const OpenNamingManager manager(database());
  if (!manager)
    return;
  const UInt32 step = getActionStepId(true);
  const VxDbKelBodyLockGuard lock(*surface.imp(), false);
  // A deque does not move its elements when it grows, so the references and locks taken in the
  // loop stay valid.
  std::deque<Entity> entities;
  // Declared after the entities, so that the bodies are unlocked before the entities are closed.
  std::deque<VxDbKelBodyLockGuard> locks;
  VxArray<BODY*> bodies;
  VxArray<bool> trimmed;
  for (const int i : {0, 1})
  {
    const bool isWritten = isTrimmed(i, m_trimMode);
    // A trimmed input is opened and locked for writing, the other for reading only.
    const Entity& entity =
      entities.emplace_back(inputs[i].object.leafId(), isWritten ? VxDb::kForWrite : VxDb::kForRead);
    VxDbImpModelerGeometry* const holder = VxDbImpModelerGeometry::getImpModelerGeometry(entity.object());
    if (!holder)
      return;
    // `bodies` and `trimmed` are parallel lists in the order of the inputs.
    bodies.append(const_cast<BODY*>(locks.emplace_back(*holder, !isWritten).body()));
    trimmed.append(isWritten);
  }
  manager->reevaluateSurfaceFilletChamfer(step, lock.writableBody(), bodies, trimmed);
}

// --- grips, listing and filing

ErrorStatus Imp::moveGripPoints(const VxArray<void*>&, const VxGeVector3d&, int)
{
  // Both overloads refuse, so dragging grip points does not change the fillet through this action.
  return Velt::NothingToOffer;
}

ErrorStatus Imp::moveGripPoints(const VxArray<int>&, const VxGeVector3d&)
{
  return Velt::NothingToOffer;
}

void Imp::list()
{
  enum TextId { Kind = 15764, Radius = 15765 };
  if (!listResultingSurface(resultingSurface()))
    return;
  printText(Kind, L"");
  printText(Radius, L"", number(ActionParam::kFilletRadius));
}

void Imp::listFields(VxDbFields& fields)
{
  VxDbImpAssocSurfaceActionBody::listFields(fields);
  if (!fields.beginClass(L"VxDbAssocFilletSurfaceActionBody"))
    return;
  fields.version(90, UInt16(0));
  fields.enumeration(70, m_trimMode, {VxDb::kTrimNone, VxDb::kTrimFirst, VxDb::kTrimSecond, VxDb::kTrimBoth});
  // Filed as u and v, the first input before the second. The expected picks, heights and normals
  // are not filed here, because they are worked out again before the actions run.
  for (VxGePoint2d& place : m_pickParams)
    fields.value(10, place);
}
