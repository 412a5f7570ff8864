// gatewayGeometry.h
//
// Functions that evaluate and measure faces and edges. Most of them are kernel functions with the same name (kelTopo.h,
// kelMeasure.h); if the kernel function returns false, these return InvalidInput or KernelFailure. If the kernel is not
// loaded, they fail and do not load it.
#pragma once

#include "kelTypes.h"
#include "quarnetApi.h"

class CurveIntxnPtList;
class VxDbExtents;
class VxGeCurve3d;

namespace VxDbKel {

using ES = Velt::ErrorStatus;

QUARNET_API double resabs();   // shorter lengths are treated as zero

// --- faces

QUARNET_API ES surfaceGetParamRange(const FACE* face, VxGeInterval& u, VxGeInterval& v);
QUARNET_API ES surfaceGetParameter(const FACE* face, const VxGePoint3d& point, double& u, double& v);
QUARNET_API ES surfaceEvaluatePoint(const FACE* face, double u, double v, VxGePoint3d& point);
QUARNET_API ES surfaceGetNormal(const FACE* face, double u, double v, VxGeVector3d& normal);
QUARNET_API ES getFaceUVCenter(const FACE* face, VxGePoint3d& point, VxGeVector3d& normal);
QUARNET_API bool isPlanarFace(const FACE* face, VxGeVector3d* normal, VxGePoint3d* point);
QUARNET_API bool getNormalAtPoint(const FACE* face, const VxGePoint3d& point, VxGeVector3d& normal, VxGePoint3d* foot);
// Returns the normals of the planar faces at an edge. If only one face is planar, `first` is its normal and `second` is
// zero.
QUARNET_API bool getAdjacentFaceNormal(const EDGE* edge, VxGeVector3d& first, VxGeVector3d& second);
QUARNET_API ES getFaceHelpPoint(const BODY* body, VxGePoint3d& point, FACE*& face);

// Curves of constant parameter. They belong to the caller.
QUARNET_API ES getIsoCurvesAtU(const FACE* face, double u, VxArray<void*>& curves);
QUARNET_API ES getIsoCurvesAtV(const FACE* face, double v, VxArray<void*>& curves);
QUARNET_API ES getIsoLinesAtUV(int uCount, int vCount, const FACE* face, std::vector<EDGE*>& lines);

// --- edges. The entity may also be a body with a single edge. Start, end and tangents follow the edge's own direction.

QUARNET_API VxGePoint3d getStart(const ENTITY* entity, VxGeVector3d* tangent, VxGeVector3d* curvature);
QUARNET_API VxGePoint3d getEnd(const ENTITY* entity, VxGeVector3d* tangent, VxGeVector3d* curvature);
QUARNET_API void getCurveParams(const ENTITY* entity, double& start, double& end);
QUARNET_API int evaluate(const ENTITY* entity, double t, VxGePoint3d& point, std::vector<VxGeVector3d>* derivatives,
                         size_t count);   // -1 outside the edge
QUARNET_API bool paramOf(const ENTITY* entity, const VxGePoint3d& point, double& t, double tolerance);
QUARNET_API bool getClosestPoint(const ENTITY* entity, const VxGePoint3d& point, VxGePoint3d& closest, double& t,
                                 bool flag1, bool flag2);
QUARNET_API ES getClosestPointOnEdge(const VxGePoint3d& point, const EDGE* edge, VxGePoint3d& closest, double& t);
QUARNET_API int intersectEdgeEdge(const EDGE& first, const EDGE& second, CurveIntxnPtList& points);
QUARNET_API int intersectEdgeCurve(const EDGE* edge, const VxGeCurve3d& curve, CurveIntxnPtList& points);

// --- any entity

QUARNET_API ES getSamplePointAboutEntity(const ENTITY* entity, VxGePoint3d& point);
QUARNET_API ES getGripPoints(const BODY* body, VxArray<VxGePoint3d>& points, VxArray<int>& snapModes);
QUARNET_API ES getCentroid(const ENTITY* entity, VxGePoint3d& centroid);
QUARNET_API ES pointToEntityDistance(const ENTITY& entity, const VxGePoint3d& point, double& distance,
                                     VxGePoint3d& closest);
QUARNET_API ES entityRayTest(const VxGePoint3d& origin, const VxGeVector3d& direction, double radius, ENTITY* entity,
                             std::vector<ENTITY*>& hits, std::vector<double>& params);

// NullBody without a body. `inUcs` asks for the extents in the user's coordinate system.
QUARNET_API ES getBodyExtents(const BODY* body, VxDbExtents& extents, bool inUcs, bool tight);
// The extents are tight in the user's coordinate system, and for rotated bodies.
QUARNET_API ES getBodyExtents(const BODY* body, VxDbExtents& extents, bool inUcs);

}   // namespace VxDbKel
