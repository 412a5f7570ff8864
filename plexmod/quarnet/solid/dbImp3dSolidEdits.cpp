// Edits of solids, at their faces and as a whole. If the kernel refuses an edit, the body stays as it was. Faces that
// still exist after an edit keep their addresses.

#include "body/entityFromKernel.h"
#include "convert/entityConversion.h"
#include "dbCurves.h"
#include "dbImp3dSolid.h"
#include "faceExtrusion.h"
#include "hostHelpers.h"
#include "kelEdit.h"
#include "kelSolid.h"
#include "kelTopo.h"
#include "kernel/gatewayTopology.h"

#include <cmath>

using Velt::ErrorStatus;
namespace VxApp = VxModeler::VxApp;

namespace {

// Runs edits on the kernel body of a solid under common rules. Most methods wrap their kernel call
// in a function and pass it to edit, or to editFaces if it needs faces, which first turns the ids
// into faces of the body. After a successful change the history is purged and the new shape is
// announced; after an error neither happens. Extruding faces is left to a VxDbKel function
// instead, and copying an edge changes nothing.
bool isUsableTaper(double angle)
{
  // The angle is in radians and may lean either way, but must stay at least resabs short of a
  // right angle. NaN fails the comparison and is refused as well.
  return std::abs(angle) <= M_PI_2 - VxModeler::Query::resabs();
}

bool kernelOption()
{
  return hostInternalServices() && hostInternalServices()->kernelOption();
}

}   // namespace

ErrorStatus VxDbImp3dSolid::edit(bool isChecked, const BodyChange& change)
{
  // An empty solid also gives Ok, so the status alone cannot tell it from a real edit. This flag
  // keeps the history from being purged when nothing was changed.
  bool isEmpty = false;
  const ErrorStatus status = changeBody([&](BODY*& body) {
    isEmpty = !body;
    if (isEmpty)
      return Velt::Ok;
    if (!VxDbKel::isClosedSolid(body))
      return Velt::InvalidInput;
    // Has to exist before the change runs. A refusal or a failed check returns before keep() is
    // reached, which leaves the rollback in force.
    VxModeler::AutoKelRollback untilChecked(isChecked);
    if (const ErrorStatus refusal = change(body))
      return refusal;
    if (isChecked && !passesSolidCheck(body))
      return Velt::KernelFailure;
    untilChecked.keep();
    return Velt::Ok;
  });
  if (isEmpty || status)
    return status;
  // The steps would rebuild the body as it was before the edit, so they may not outlive it. This
  // comes after the status test, so a refused edit keeps its history.
  stopRecordingAndPurgeHistory();
  shapeEdited();
  return Velt::Ok;
}

ErrorStatus VxDbImp3dSolid::editFaces(const VxArray<VxDbSubentId*>& ids, bool isChecked, const FaceChange& change)
{
  return edit(isChecked, [&](BODY*& body) {
    VxArray<FACE*> faces;
    for (const VxDbSubentId* id : ids)
      if (FACE* const face = faceAt(id))
        faces.append(face);
    // The loop skips ids that lead to no face, and the counts reveal them: three ids with two
    // faces are refused as a whole. An empty list passes with a count of 0, which shellBody needs
    // for a closed cavity.
    return faces.length() == ids.length() ? change(body, faces.asArrayPtr(), size_t(faces.length()))
                                          : Velt::InvalidInput;
  });
}

FACE* VxDbImp3dSolid::faceAt(const VxDbSubentId* id)
{
  ENTITY* const entity = id ? internalSubentPtr(*id) : nullptr;
  // The kernel type is tested before the cast, since an id may lead to an entity that is not a
  // face.
  return entity && VxModeler::Query::isEntityFace(entity) ? static_cast<FACE*>(entity) : nullptr;
}

ErrorStatus VxDbImp3dSolid::copyEdge(const VxDbSubentId& id, VxDbEntity*& entity)
{
  entity = nullptr;
  ENTITY* const edge = id.type() == VxDb::kEdgeSubentType ? internalSubentPtr(id) : nullptr;
  if (!edge || !VxModeler::Query::isEntityEdge(edge))
    return Velt::InvalidInput;
  if (VxModeler::Query::isDegenerate(edge))
    return Velt::Degenerate;
  // The caller owns the new entity. It was set to null at the start, so every error leaves null
  // there.
  entity = entityOf(edge).release();
  return entity ? Velt::Ok : Velt::KernelFailure;
}

// --- as a whole

// Merges faces and edges that need not be separate. A solid without a history in which nothing could be merged counts
// as unchanged, so actions that edit it stay in force.
ErrorStatus VxDbImp3dSolid::cleanBody()
{
  // Read before the edit, because a successful edit stops the recording and purges the history.
  const bool isPlain = !recordHistory() && historyNodeCount() == 0;
  const ErrorStatus status = edit(false, [isPlain](BODY* body) {
    const int edges = VxModeler::Topo::VxKelBody(body).getEdgeCount();
    const ErrorStatus status = VxApp::cleanEntity(body);
    const bool isSame = VxModeler::Topo::VxKelBody(body).getEdgeCount() == edges;
    // NothingToOffer serves as a signal here: as an error it makes edit skip the purge and the
    // notice of a new shape, and the last line turns it back into Ok. A plain solid with 12 edges
    // before and after takes this way; with a history, the same result still counts as an edit.
    return status || !isPlain || !isSame ? status : Velt::NothingToOffer;
  });
  return status == Velt::NothingToOffer ? Velt::Ok : status;
}

ErrorStatus VxDbImp3dSolid::offsetBody(double distance)
{
  return edit(true, [&](BODY* body) { return VxApp::offsetBody(body, distance); });
}

ErrorStatus VxDbImp3dSolid::imprintEntity(const VxDbEntity* entity)
{
  return edit(false, [&](BODY* body) {
    VxDbImpModelerGeometry* const holder = getImpModelerGeometry(entity);
    // The tool is a copy of the other body or a fresh conversion, so imprinting does not use up
    // the given entity. KelOwner frees it on return.
    const KelOwner<ENTITY> tool(holder   ? holder->copyBody().release()
                                : entity ? vxdbEntity2KelEntity(entity)
                                         : nullptr);
    return tool ? VxApp::imprint(tool.get(), body, true) : Velt::InvalidInput;
  });
}

// Without faces to open, the solid gets a closed cavity.
ErrorStatus VxDbImp3dSolid::shellBody(const VxArray<VxDbSubentId*>& openFaces, double distance)
{
  return editFaces(openFaces, true, [&](BODY*& body, FACE* const* faces, size_t count) {
    return VxApp::shellBody(body, faces, count, distance);
  });
}

// --- at its faces

ErrorStatus VxDbImp3dSolid::offsetFaces(const VxArray<VxDbSubentId*>& ids, double distance)
{
  return editFaces(ids, true,
                   [&](BODY*, FACE* const* faces, size_t count) { return VxApp::offsetFaces(faces, count, distance); });
}

ErrorStatus VxDbImp3dSolid::removeFaces(const VxArray<VxDbSubentId*>& ids)
{
  // The same option switches off the check of the result and is passed on to the kernel call, here
  // and in the two methods below.
  return editFaces(ids, !kernelOption(), [&](BODY*, FACE* const* faces, size_t count) {
    return VxApp::removeFaces(faces, count, true, kernelOption());
  });
}

ErrorStatus VxDbImp3dSolid::taperFaces(const VxArray<VxDbSubentId*>& ids, const VxGePoint3d& basePoint,
                                       const VxGeVector3d& draft, double angle)
{
  return editFaces(ids, !kernelOption(), [&](BODY*, FACE* const* faces, size_t count) {
    // Tested inside the change, so a solid without a body returns Ok before its angle is looked
    // at. The singular matrix below is treated likewise.
    return isUsableTaper(angle) ? VxApp::taperFaces(faces, count, draft, basePoint, angle, kernelOption())
                                : Velt::InvalidInput;
  });
}

ErrorStatus VxDbImp3dSolid::transformFaces(const VxArray<VxDbSubentId*>& ids, const VxGeMatrix3d& matrix)
{
  return editFaces(ids, !kernelOption(), [&](BODY*, FACE* const* faces, size_t count) {
    return matrix.isSingular() ? Velt::InvalidInput : VxApp::moveFaces(faces, count, matrix, kernelOption());
  });
}

// --- extruded faces

ErrorStatus VxDbImp3dSolid::extrudeFaces(const VxArray<VxDbSubentId*>& ids, double height, double taper)
{
  assertWriteEnabled();
  // Keeps the rule of edit that an empty solid is left alone with Ok, whatever the arguments. This
  // way does not pass through edit, so the test is repeated.
  if (isNull())
    return Velt::Ok;
  if (ids.isEmpty() || !isUsableTaper(taper))
    return Velt::InvalidInput;
  return VxDbKel::extrudeFaces(VxDb3dSolid::cast(self()), ids.length(), ids.asArrayPtr(), height, taper, nullptr);
}

ErrorStatus VxDbImp3dSolid::extrudeFacesAlongPath(const VxArray<VxDbSubentId*>& ids, const VxDbCurve* path)
{
  assertWriteEnabled();
  if (isNull())
    return Velt::Ok;
  if (ids.isEmpty() || !path)
    return Velt::InvalidInput;
  // The path must already be in a database; a curve that was only built in memory has a null id.
  if (path->objectId().isNull())
    return Velt::NoDatabase;
  // With a path, height and taper are passed as 0; without one, extrudeFaces above passes null for
  // the path.
  return VxDbKel::extrudeFaces(VxDb3dSolid::cast(self()), ids.length(), ids.asArrayPtr(), 0, 0, path);
}
