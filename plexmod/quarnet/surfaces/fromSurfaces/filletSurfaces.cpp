/*
 * Makes fillets between two surfaces or regions, cuts the inputs back to them, and reads the cross
 * section of an existing fillet. createBodies has the kernel make the fillet and trimmed copies,
 * and trimInputs later puts the copies into the inputs. The functions that take entities do both
 * in one go through createAndTrim. The one that takes ids opens the inputs separately for each
 * step, and adds the fillet to the drawing in between, so that an action can do the trimming
 * instead.
 */
#include "filletSurfaces.h"

#include "assoc/dbAssocSurfaceActionFactory.h"
#include "assocAction.h"
#include "body/entityFromKernel.h"
#include "bodyKinds.h"
#include "dbCurves.h"
#include "dbOpen.h"
#include "geCurve.h"
#include "kelMeasure.h"
#include "kelSurf.h"
#include "kelTopo.h"
#include "kernel/kernelRuntime.h"
#include "surfaces/dbImpSurface.h"
#include "surfaces/surfacePosting.h"

#include <cmath>

using Velt::ErrorStatus;

namespace {

// Owns what the kernel made until it is handed on, so an early return deletes it. trimmed[i] stays
// empty if the kernel did not replace the body of input i.
struct FilletBodies
{
  KelOwner<BODY> fillet;
  KelOwner<BODY> trimmed[2];   // copies of the inputs, cut back
};

struct Fillet
{
  VxDbEntity* inputs[2];
  VxGePoint3d picks[2];
  double radius;
  int trimMode;
  VxGeVector3d direction;

  // trimMode is a set of bits, so each input is tested by itself: with kTrimSecond alone, trims(0)
  // is false and trims(1) is true.
  bool trims(int input) const { return trimMode & (input ? VxDb::kTrimSecond : VxDb::kTrimFirst); }
};

// Creates the fillet, and trimmed copies of the inputs.
ErrorStatus createBodies(const Fillet& fillet, FilletBodies& made)
{
  for (const VxDbEntity* const input : fillet.inputs)
    if (const BodyKind kind = bodyKindOf(input); kind != BodyKind::Surface && kind != BodyKind::Region)
      return Velt::InvalidInput;
  if (!kernelReady())
    return Velt::KernelFailure;
  const VxDbKelBodyLockGuard first(*VxDbImpModelerGeometry::getImpModelerGeometry(fillet.inputs[0])),
    second(*VxDbImpModelerGeometry::getImpModelerGeometry(fillet.inputs[1]));
  const BODY* const given[] = {first.body(), second.body()};
  // The kernel puts a new body in place of one that it trims, and the comparison with given below
  // finds these. The original bodies still belong to their entities, so they must never get into
  // made.
  BODY* bodies[] = {const_cast<BODY*>(given[0]), const_cast<BODY*>(given[1])};
  const ErrorStatus status =
    VxModeler::VxApp::filletSurfaces(bodies[0], fillet.picks[0], bodies[1], fillet.picks[1], fillet.radius,
                                     fillet.trimMode, fillet.direction, inOut(made.fillet));
  // This runs before the status is returned, so that copies made ahead of a failure are owned and
  // deleted too.
  for (const int i : {0, 1})
    if (bodies[i] != given[i])
      made.trimmed[i].reset(bodies[i]);
  return status;
}

// Goes through both inputs before either is changed: if the second cannot be opened for write, the
// first still has its old body. It needs the results of createBodies, since an input to be trimmed
// without a trimmed copy is an error.
ErrorStatus checkTrims(const Fillet& fillet, const FilletBodies& made)
{
  for (const int i : {0, 1})
  {
    if (!fillet.trims(i))
      continue;
    if (!made.trimmed[i])
      return Velt::InvalidInput;
    if (!fillet.inputs[i]->isWriteEnabled())
      if (const ErrorStatus status = fillet.inputs[i]->upgradeOpen())
        return status;
  }
  return Velt::Ok;
}

ErrorStatus trimInputs(const Fillet& fillet, FilletBodies& made)
{
  if (const ErrorStatus status = checkTrims(fillet, made))
    return status;
  for (const int i : {0, 1})
    if (fillet.trims(i))
    {
      if (const ErrorStatus status =
            VxDbImpModelerGeometry::getImpModelerGeometry(fillet.inputs[i])->setKELBody(made.trimmed[i].get()))
        return status;
      // The entity owns the body once setKELBody has succeeded. If it fails, made still deletes
      // the body.
      made.trimmed[i].release();
    }
  return Velt::Ok;
}

// True if actions write the entity's body: they would undo a direct change.
bool isWrittenByActions(const VxDbObjectId& id)
{
  // An entity that cannot be opened leaves the list empty, and so counts as not written by
  // actions.
  VxArray<VxDbObjectId> writers;
  if (const VxDbObjectPointer<VxDbEntity> entity(id); entity)
    VxDbAssocAction::getActionsDependentOnObject(entity.object(), false, true, writers);
  return !writers.isEmpty();
}

// Makes the fillet and trims its inputs. If an input cannot be trimmed, there is no body and nothing changes.
ErrorStatus createAndTrim(const Fillet& fillet, KelOwner<BODY>& body)
{
  // Ok with an empty body means that the kernel made no fillet, and the inputs are then left
  // untrimmed. Callers therefore have to test body as well as the status.
  FilletBodies made;
  ErrorStatus status = createBodies(fillet, made);
  if (!status && made.fillet && !(status = trimInputs(fillet, made)))
    body = std::move(made.fillet);
  return status;
}

}   // namespace

ErrorStatus vxdbCreateFilletSurface(VxDbEntity* first, const VxGePoint3d& firstPick, VxDbEntity* second,
                                    const VxGePoint3d& secondPick, double radius, int trimMode,
                                    const VxGeVector3d& projectionDirection, VxDbSurface*& surface)
{
  // The negated comparison also refuses NaN, which radius <= 0 would let through.
  if (!(radius > 0))
    return Velt::InvalidInput;
  surface = nullptr;
  KelOwner<BODY> body;
  const ErrorStatus status =
    createAndTrim({{first, second}, {firstPick, secondPick}, radius, trimMode, projectionDirection}, body);
  if (body)
    surface = VxDbImpSurface::plainSurfaceOf(std::move(body)).release();
  return status;
}

ErrorStatus vxdbUpdateFilletSurface(VxDbEntity* first, const VxGePoint3d& firstPick, VxDbEntity* second,
                                    const VxGePoint3d& secondPick, double radius, int trimMode,
                                    const VxGeVector3d& projectionDirection, VxDbSurface* surface)
{
  if (!surface || !(radius > 0))
    return Velt::InvalidInput;
  KelOwner<BODY> body;
  const ErrorStatus status =
    createAndTrim({{first, second}, {firstPick, secondPick}, radius, trimMode, projectionDirection}, body);
  // If the kernel succeeds without making a fillet, this returns Ok and the surface keeps its old
  // body.
  return status || !body ? status : surface->imp()->setRebuiltBody(std::move(body));
}

ErrorStatus vxdbCreateFilletSurface(const VxDbObjectId& first, const VxGePoint3d& firstPick, const VxDbObjectId& second,
                                    const VxGePoint3d& secondPick, double radius, int trimMode,
                                    const VxGeVector3d& projectionDirection, bool associative, VxDbObjectId& surface)
{
  if (!(radius > 0) || first == second)
    return Velt::InvalidInput;
  surface.setNull();
  FilletBodies made;
  // Opens both inputs only while work runs. The results stay in made, which outlives both passes,
  // so the second pass can use the copies from the first.
  const auto withInputs = [&](ErrorStatus (*work)(const Fillet&, FilletBodies&)) {
    const VxDbObjectPointer<VxDbEntity> one(first), other(second);
    if (!one || !other)
      return one ? other.status() : one.status();
    return work({{one.object(), other.object()}, {firstPick, secondPick}, radius, trimMode, projectionDirection}, made);
  };
  // The trims are checked this early so that an input that cannot be written fails before the
  // fillet is added to the drawing.
  ErrorStatus status = withInputs([](const Fillet& fillet, FilletBodies& made) {
    const ErrorStatus status = createBodies(fillet, made);
    return status ? status : checkTrims(fillet, made);
  });
  if (status || !made.fillet)
    return status;
  if ((status = postToDatabaseAndClose(VxDbImpSurface::plainSurfaceOf(std::move(made.fillet)), surface)))
    return status;
  VxDbObjectId action;
  const auto mode = static_cast<VxDb::FilletTrimMode>(trimMode);
  // For example, a fillet that is not associative and trims both inputs, neither written by
  // actions, skips this call and action stays null. If an action writes the second input, the call
  // is made although associative is false.
  if (associative || mode == VxDb::kTrimNone || isWrittenByActions(first) || isWrittenByActions(second))
    VxDbAssocSurfaceActionFactory::createFilletSurfaceAction(surface, first, firstPick, second, secondPick, radius,
                                                             mode, projectionDirection, action, associative);
  // Without an action, the inputs are opened again and given the copies from the first pass. With
  // one, those copies are not used and are deleted on return.
  return evaluateOrErase(action.isNull() ? withInputs(trimInputs) : Velt::Ok, action, surface);
}

namespace {

// True if the curve is an arc, or a spline with the shape of an arc: on a spline surface, all isolines are splines.
bool isArc(const VxDbCurve& curve, VxGeCircArc3d& arc)
{
  double from = 0, to = 0;
  if (curve.getStartParam(from) || curve.getEndParam(to))
    return false;
  // Takes five points at even steps of the parameter, at 0, 2, 4, 6 and 8 for a range of 0 to 8.
  // The arc is laid through the first, third and fifth. The other two must be as far from its
  // centre as the radius says, within a millionth of it: 0.00005 for a radius of 50.
  VxGePoint3d places[5];
  for (int i = 0; i < 5; ++i)
    if (curve.getPointAtParam(from + (to - from) * i / 4, places[i]))
      return false;
  if (!arc.set(places[0], places[2], places[4]))
    return false;
  const double slack = 1e-6 * arc.radius();
  return std::abs(places[1].distanceTo(arc.center()) - arc.radius()) < slack &&
         std::abs(places[3].distanceTo(arc.center()) - arc.radius()) < slack;
}

// Reads the start, centre and normal of a fillet's cross section. False if the entity is no curve.
bool readSection(const VxDbEntity* entity, VxGePoint3d& start, VxGePoint3d& center, VxGeVector3d& normal)
{
  const VxDbCurve* const curve = VxDbCurve::cast(entity);
  if (!curve || curve->getStartPoint(start))
    return false;
  if (const VxDbCircle* const circle = VxDbCircle::cast(curve))
  {
    center = circle->center();
    normal = circle->normal();
    return true;
  }
  if (VxGeCircArc3d arc; isArc(*curve, arc))
  {
    center = arc.center();
    normal = arc.normal();
    return true;
  }
  // For other curves the middle of the chord serves as centre: (2,0,0) for a curve from (0,0,0) to
  // (4,0,0). If the end cannot be read, centre and start coincide, which the caller handles.
  // Without a plane, normal keeps the value it came with.
  VxGePoint3d end = start;
  curve->getEndPoint(end);
  center = start + (end - start) / 2;
  VxGePlane plane;
  VxDb::Planarity planarity = VxDb::kNonPlanar;
  if (!curve->getPlane(plane, planarity))
    normal = plane.normal();
  return true;
}

}   // namespace

ErrorStatus vxdbGetFilletSurfaceData(VxDbSurface* surface, VxGePoint3d& start, VxGeVector3d& toCenter,
                                     VxGePoint3d& center, VxGeVector3d& normal)
{
  if (!surface)
    return Velt::InvalidInput;
  const VxDbKelBodyLockGuard lock(*surface->imp());
  VxArray<FACE*> faces;
  if (!lock.body() || VxModeler::Query::getAllFaces(lock.body(), faces, false) || faces.length() != 1)
    return Velt::InvalidInput;
  VxGeInterval u(1e-12), v(1e-12);
  const bool hasRange = !VxModeler::VxApp::surfaceGetParamRange(faces[0], u, v);
  std::vector<EDGE*> found;
  // Cuts the face halfway along u, at 4 for a range of 2 to 6, or at 0.5 if the range cannot be
  // read.
  const ErrorStatus status =
    VxModeler::VxApp::getIsoCurvesAtU(faces[0], hasRange ? (u.lowerBound() + u.upperBound()) / 2 : 0.5, found);
  // Takes ownership before the status is tested, so that curves found ahead of an error are
  // deleted.
  std::vector<KelOwner<ENTITY>> sections(found.begin(), found.end());
  if (status)
    return status;
  for (KelOwner<ENTITY>& section : sections)
  {
    const std::unique_ptr<const VxDbEntity> entity(
      kelEntity2VxDbEntity3(section.get(), 0, true, false, nullptr, false, true));
    if (!entity)
      continue;
    // The new entity now owns the kernel curve, which would otherwise be deleted twice.
    section.release();
    if (!readSection(entity.get(), start, center, normal))
      continue;
    toCenter = center - start;
    // A zero vector cannot be normalized, so a direction perpendicular to the normal replaces it.
    toCenter = toCenter.isZeroLength() ? normal.perpVector() : toCenter.normal();
    return Velt::Ok;
  }
  return Velt::InvalidInput;
}
