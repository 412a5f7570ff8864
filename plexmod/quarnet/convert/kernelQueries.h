// kernelQueries.h
//
// What other modules ask about faces, edges and vertices of kernel bodies, and body files read into entities of the
// drawing. Kernel entities stay with their bodies; entities of the drawing that come out are the caller's.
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

// One entity for each in the file, in its order, without those that have no counterpart in a drawing. A body of pure
// white or black gets colour 7, which shows on any background.
QUARNET_API Velt::ErrorStatus vxdbReadKestrinBodyFile(const VxString& fileName, bool text,
                                                      VxArray<VxDbEntity*>& entities, bool makeCurves);
// 25.4 when the last file read was made from a drawing in inches.
QUARNET_API bool vxdbGetLastRestoredBodyFileScaleInfo(double& scale);

// --- faces

QUARNET_API bool vxdbIsPlanarFace(FACE* face, VxGePlane& plane);
QUARNET_API Velt::ErrorStatus vxdbGetFaceIsoline(FACE* face, bool alongU, double param, VxArray<VxDbCurve*>& curves);
QUARNET_API Velt::ErrorStatus vxdbCreateCurveOnSurface(FACE* face, const VxArray<VxGePoint2d>& points,
                                                       VxDbCurve*& curve);

// --- edges and vertices

QUARNET_API Velt::ErrorStatus vxdbGetEdgePointDistance(EDGE* edge, const VxGePoint3d& point, VxGePoint3d& closest,
                                                       double& param, double& distance);
// As the edge runs on the face.
QUARNET_API Velt::ErrorStatus vxdbGetEdgeEndPoints(EDGE* edge, FACE* face, VxGePoint3d& start, VxGePoint3d& end,
                                                   VxGeVector3d& startTangent, VxGeVector3d& endTangent, bool& reversed,
                                                   bool& closed);
// Where a point of one edge lies on the face beside another.
QUARNET_API Velt::ErrorStatus vxdbGetParamOnAdjSurf(double param, const VxGePoint3d& point, EDGE* edge, FACE* face,
                                                    EDGE* otherEdge, FACE* otherFace, double& u, double& v);
QUARNET_API bool vxdbIsSameSurfaceOrientation(EDGE* edge, FACE* face, EDGE* otherEdge, FACE* otherFace);
QUARNET_API Velt::ErrorStatus vxdbGetAllVertexFaces(VERTEX* vertex, VxArray<FACE*>& faces, bool append);
