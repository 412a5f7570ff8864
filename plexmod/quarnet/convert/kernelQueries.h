// kernelQueries.h
//
// Exported functions that query faces, edges and vertices of kernel bodies, and read body files into entities of the
// drawing. Returned kernel entities remain parts of their bodies; returned entities of the drawing are owned by the
// caller.
#pragma once

#include "geBase.h"
#include "quarnetApi.h"
#include "veltStatus.h"

class EDGE;
class FACE;
class VERTEX;
class VxDbCurve;
class VxDbEntity;
class VxGePlane;
class VxString;

// Converts the entities of a file, in their order, and leaves out those without a counterpart in a drawing. A pure
// white or black body gets colour 7, which is visible on any background.
QUARNET_API Velt::ErrorStatus vxdbReadKestrinBodyFile(const VxString& fileName, bool text,
                                                      VxArray<VxDbEntity*>& entities, bool makeCurves);
// Returns the scale stored in the last body file read: 25.4 if it was saved from a drawing in inches, otherwise 1.
// False if none has been read.
QUARNET_API bool vxdbGetLastRestoredBodyFileScaleInfo(double& scale);

// --- faces

QUARNET_API bool vxdbIsPlanarFace(FACE* face, VxGePlane& plane);
QUARNET_API Velt::ErrorStatus vxdbGetFaceIsoline(FACE* face, bool alongU, double param, VxArray<VxDbCurve*>& curves);
QUARNET_API Velt::ErrorStatus vxdbCreateCurveOnSurface(FACE* face, const VxArray<VxGePoint2d>& points,
                                                       VxDbCurve*& curve);

// --- edges and vertices

QUARNET_API Velt::ErrorStatus vxdbGetEdgePointDistance(EDGE* edge, const VxGePoint3d& point, VxGePoint3d& closest,
                                                       double& param, double& distance);
// Ends and tangents in the direction in which the face's loop follows the edge.
QUARNET_API Velt::ErrorStatus vxdbGetEdgeEndPoints(EDGE* edge, FACE* face, VxGePoint3d& start, VxGePoint3d& end,
                                                   VxGeVector3d& startTangent, VxGeVector3d& endTangent, bool& reversed,
                                                   bool& closed);
// Returns the parameters on `otherFace` of the point of `otherEdge` that is nearest to `point`.
QUARNET_API Velt::ErrorStatus vxdbGetParamOnAdjSurf(double param, const VxGePoint3d& point, EDGE* edge, FACE* face,
                                                    EDGE* otherEdge, FACE* otherFace, double& u, double& v);
QUARNET_API bool vxdbIsSameSurfaceOrientation(EDGE* edge, FACE* face, EDGE* otherEdge, FACE* otherFace);
QUARNET_API Velt::ErrorStatus vxdbGetAllVertexFaces(VERTEX* vertex, VxArray<FACE*>& faces, bool append);
