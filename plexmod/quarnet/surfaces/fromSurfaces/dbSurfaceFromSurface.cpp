// Functions that add offset surfaces and extensions to the drawing, or trim surfaces in it, and create the actions that
// keep the results up to date.

#include "assoc/dbAssocSurfaceActionFactory.h"
#include "assocGeomRef.h"
#include "bodyKinds.h"
#include "dbOpen.h"
#include "offsetSurfaces.h"
#include "pickTrim.h"
#include "surfaces/dbImpSurface.h"
#include "surfaces/surfacePosting.h"

using Velt::ErrorStatus;
using Factory = VxDbAssocSurfaceActionFactory;

ErrorStatus VxDbSurface::createOffsetSurface(VxDbEntity* input, double distance, VxDbEntity*& offset)
{
  return vxStatusOf([&]() -> ErrorStatus {
    offset = nullptr;
    const BodyKind kind = bodyKindOf(input);
    VxDbSurface *ofRegion = nullptr, *made = nullptr;
    // A region is first turned into a temporary surface. For entities of any other kind ofRegion
    // stays null, and so does the source passed on below.
    if (kind == BodyKind::Region)
      if (const ErrorStatus status = createFrom(input, ofRegion))
        return status;
    // Frees the temporary surface on return; it never enters the drawing. It is null if the input
    // is a surface itself, which stays with the caller.
    const std::unique_ptr<const VxDbSurface> temporary(ofRegion);
    const auto* const source = kind == BodyKind::Surface ? static_cast<const VxDbSurface*>(input) : ofRegion;
    const ErrorStatus status = vxdbCreateOffsetSurface(source, distance, made, false, nullptr);
    offset = made;
    return status;
  });
}

ErrorStatus VxDbSurface::createOffsetSurface(VxDbEntity* input, double distance, bool associative,
                                             VxDbObjectId& offsetId)
{
  return vxStatusOf([&]() -> ErrorStatus {
    VxDbEntity* offset = nullptr;
    // The overload above makes a surface that is not yet in the drawing; this one posts it and
    // links it to its input.
    ErrorStatus status = createOffsetSurface(input, distance, offset);
    if (status || !offset)
      return status;
    if ((status = postToDatabaseAndClose(std::unique_ptr<VxDbEntity>(offset), offsetId)))
      return status;
    // The action refers to both entities by their ids, so an input outside a drawing gets a plain
    // offset surface, and that counts as success.
    if (!offsetId.isValid() || !input->objectId().isValid())
      return Velt::Ok;
    VxDbObjectId action;
    // The offset surface is already posted here. An error from creating the action is returned,
    // but nothing in this function takes the surface out again.
    status = Factory::createOffsetSurfaceAction(offsetId, input->objectId(), distance, action, associative);
    evaluateNewAction(action);
    return status;
  });
}

ErrorStatus VxDbSurface::createExtendSurface(VxDbObjectId surfaceId, const VxArray<VxDbSubentId>& edges,
                                             double distance, EdgeExtensionType option, bool associative,
                                             VxDbObjectId& newSurfaceId)
{
  return vxStatusOf([&]() -> ErrorStatus {
    const VxDbObjectPointer<VxDbSurface> source(surfaceId);
    if (!source)
      return source.status();
    VxArray<VxDbFullSubentPath> paths;
    VxArray<VxDbEdgeRef> references;
    // Each edge is recorded twice in the same order: as a path for building the extension now, and
    // as a reference for the action.
    for (const VxDbSubentId& edge : edges)
    {
      paths.append(VxDbFullSubentPath(surfaceId, edge));
      references.append(VxDbEdgeRef(paths.last()));
    }
    VxDbSurface* extension = nullptr;
    // kNewSurface is added whatever the caller asks for, because the result is posted as an entity
    // of its own. The action gets the same option, so that it describes the same kind of result.
    ErrorStatus status = source->imp()->createExtendedSurface(paths, option | kNewSurface, distance, extension);
    if (!status && extension)
      status = postToDatabaseAndClose(std::unique_ptr<VxDbEntity>(extension), newSurfaceId);
    // Ends here too if no extension was made and newSurfaceId came in null: there is nothing for
    // an action to maintain.
    if (status || newSurfaceId.isNull() || !associative)
      return status;
    // The surface is complete without its action, so a failure to create the action is not reported.
    VxDbObjectId action;
    // The last argument can be a plain true, because calls that are not associative have already
    // returned.
    Factory::createExtendSurfaceAction(newSurfaceId, references, distance, option | kNewSurface, action, true);
    return Velt::Ok;
  });
}

ErrorStatus VxDbSurface::trimSurface(const VxDbObjectId& blankSurfaceId, const VxArray<VxDbObjectId>& toolIds,
                                     const VxArray<VxDbObjectId>& toolCurveIds, VxArray<VxGeVector3d> projectionVectors,
                                     const VxGePoint3d& pickPoint, const VxGeVector3d& viewVector, bool kernelFlag,
                                     bool associative)
{
  return vxStatusOf([&]() -> ErrorStatus {
    VxArray<VxDbObjectId> blanks;
    blanks.append(blankSurfaceId);
    VxArray<VxArray<VxDbObjectId>> blanksOfCurves;
    // vxdbTrimSurfaceByPickPoint takes a list of blanks for each tool curve. There is one blank
    // here, so three curves give three lists that each hold the same id; without curves the outer
    // list stays empty.
    for (int i = 0; i < toolCurveIds.length(); ++i)
      blanksOfCurves.append(blanks);
    return vxdbTrimSurfaceByPickPoint(blanks, toolIds, toolCurveIds, blanksOfCurves, std::move(projectionVectors),
                                      pickPoint, viewVector, kernelFlag, associative);
  });
}
