// edgeCurves.h
//
// Converts kernel edges to curves of the drawing, joins them into one, and offsets the edges of planar faces. Returned entities are
// new and owned by the caller; after a failure there are none.
//
// `planePoint` and `normal` define the plane in which planar curves are created.
#pragma once

#include "kernel/gatewayEdit.h"
#include "kernel/kelOwner.h"
#include "quarnetApi.h"

class VxDbEntity;

// Appends one curve for each edge; skips degenerate edges.
QUARNET_API Velt::ErrorStatus vxdbiConvertKelEdgesToDbCurves(const VxArray<EDGE*>& edges, const VxGePoint3d& planePoint,
                                                             const VxGeVector3d& normal, VxArray<VxDbEntity*>& curves);
QUARNET_API Velt::ErrorStatus vxdbiExtractAndJoinEdges(VxArray<EDGE*> edges, const VxGePoint3d& planePoint,
                                                       const VxGeVector3d& normal, VxDbEntity*& curve);

// NotApplicable for a face with holes.
QUARNET_API Velt::ErrorStatus vxdbiOffsetFaceEdges(FACE* face, double distance, bool flip,
                                                   const VxGePoint3d& planePoint, const VxGeVector3d& normal,
                                                   VxDbKel::GapClosureType gaps, VxDbEntity*& curve);
// Offsets the edges in the face's own plane. InvalidInput if the face is not planar. The two points are ignored.
QUARNET_API Velt::ErrorStatus vxdbiCreateOffsetEdgesEntity(FACE* face, const VxGePoint3d&, const VxGePoint3d&,
                                                           double distance, bool flip, VxDbKel::GapClosureType gaps,
                                                           VxDbEntity*& curve);

// Appends the curves of a wire body, which is consumed. KernelFailure if it has none.
Velt::ErrorStatus explodeWires(KelOwner<BODY> wires, VxArray<VxDbEntity*>& results);

// Projects a curve onto a body along the direction, and appends the resulting curves.
Velt::ErrorStatus projectOnToBody(const VxDbEntity* curve, BODY* body, const VxGeVector3d& direction,
                                  VxArray<VxDbEntity*>& results);
