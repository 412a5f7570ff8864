// edgeCurves.h
//
// Kernel edges as curves of the drawing, joined into one, and the borders of flat faces moved inward or outward. Entities
// that come out are new and the caller's; after a failure there are none.
//
// Point and normal are those of the plane that flat curves are wanted in.
#pragma once

#include "kernel/gatewayEdit.h"
#include "kernel/kelOwner.h"
#include "quarnetApi.h"

class VxDbEntity;

// One curve for each edge that has a length; appended.
QUARNET_API Velt::ErrorStatus vxdbiConvertKelEdgesToDbCurves(const VxArray<EDGE*>& edges, const VxGePoint3d& planePoint,
                                                             const VxGeVector3d& normal, VxArray<VxDbEntity*>& curves);
QUARNET_API Velt::ErrorStatus vxdbiExtractAndJoinEdges(VxArray<EDGE*> edges, const VxGePoint3d& planePoint,
                                                       const VxGeVector3d& normal, VxDbEntity*& curve);

// NotApplicable for a face with holes.
QUARNET_API Velt::ErrorStatus vxdbiOffsetFaceEdges(FACE* face, double distance, bool flip,
                                                   const VxGePoint3d& planePoint, const VxGeVector3d& normal,
                                                   VxDbKel::GapClosureType gaps, VxDbEntity*& curve);
// In the face's own plane; InvalidInput without one.
QUARNET_API Velt::ErrorStatus vxdbiCreateOffsetEdgesEntity(FACE* face, const VxGePoint3d&, const VxGePoint3d&,
                                                           double distance, bool flip, VxDbKel::GapClosureType gaps,
                                                           VxDbEntity*& curve);

// The curves of a body without faces, which is used up; appended. KernelFailure when it has none.
Velt::ErrorStatus explodeWires(KelOwner<BODY> wires, VxArray<VxDbEntity*>& results);

// What a curve covers on a body, seen along the direction; appended.
Velt::ErrorStatus projectOnToBody(const VxDbEntity* curve, BODY* body, const VxGeVector3d& direction,
                                  VxArray<VxDbEntity*>& results);
