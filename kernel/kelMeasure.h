// Measures and geometric queries: boxes, mass properties, rays, distances, intersections, iso curves, sample points.
//
// Nothing here changes a body, except the two functions that turn the normals of a region.
//
// Parameters without a name are ignored. They are there because callers of the host pass them.
#pragma once

#include "kelTypes.h"

class CurveIntxnPtList;
class VxDbSubentId;
class VxGeBoundBlock3d;
class VxGeCurve3d;
class VxGeInterval;
class VxGePlane;

namespace VxModeler {

namespace Analyze {

// Returns the smallest box in the coordinates into which `matrix` transforms the body.
KEL_API bool boundingBox(const BODY* body, VxGeBoundBlock3d& block, bool = true, const VxGeMatrix3d* matrix = nullptr);

// The moments and products refer to the world axes, the principal moments to axes through the centroid. For sheets, the
// area takes the place of the volume.
KEL_API bool massProps(BODY* const* bodies, size_t count, double& area, double& volume, VxGePoint3d& centroid,
                       VxGeVector3d& moments, VxGeVector3d& products, VxGeVector3d& principalMoments,
                       VxGeVector3d principalAxes[3], double);
KEL_API bool area(const BODY* body, double& area, double);
KEL_API bool length(const BODY* body, double& length);   // of wires and free borders
KEL_API bool centroid(const FACE* face, VxGePoint3d& centroid, double);

// Returns the faces that the ray passes through, and the edges and vertices that it passes within `radius`, in their
// order along the ray.
KEL_API Velt::ErrorStatus entityRayTest(const VxGePoint3d& origin, const VxGeVector3d& direction, double radius,
                                        const ENTITY* entity, std::vector<ENTITY*>& hits, std::vector<double>& params);
// True if the bodies have a common volume, not if they only touch.
KEL_API bool interferesWith(const BODY* one, const BODY* other, void* = nullptr, bool = false);

}   // namespace Analyze

namespace Geom {

KEL_API int getRegionOriginAndNormal(const BODY* body, VxGePoint3d& origin, VxGeVector3d& normal);   // 1 on success
KEL_API bool orientRegionBody(BODY* body);   // gives all faces the same normal; a second call reverses it
KEL_API bool reverseBodyFaceNormal(BODY* body);

// Return the number of common points. Where the curves overlap, these are the two ends of the common part.
KEL_API int intersectEdgeEdge(const EDGE& one, const EDGE& other, CurveIntxnPtList& list, double tolerance);
KEL_API int intersectEdgeCurve(const EDGE* edge, const VxGeCurve3d& curve, CurveIntxnPtList& list, double tolerance);

KEL_API bool getClosestPointOnEdge(const VxGePoint3d& point, const EDGE* edge, VxGePoint3d& closest, double& t);
KEL_API bool distance(const ENTITY& entity, const VxGePoint3d& point, double& distance, VxGePoint3d& closest);
KEL_API bool getFaceHelpPoint(const BODY* body, VxGePoint3d& point, FACE*& face);   // some point inside a face
KEL_API void getBodyEdgesOnPlane(const BODY* body, const VxGePlane* plane, VxArray<EDGE*>& edges);

}   // namespace Geom

namespace VxApp {

using ES = Velt::ErrorStatus;

KEL_API ES getCentroid(const ENTITY* entity, VxGePoint3d& centroid);
KEL_API ES surfaceGetParamRange(const FACE* face, VxGeInterval& u,
                                VxGeInterval& v);   // of the face, not of its whole surface
KEL_API ES getSmoothEdgeChain(const EDGE* edge, VxArray<EDGE*>& chain);
KEL_API ES getSamplePointAboutEntity(const ENTITY* entity, VxGePoint3d& point);   // some point on the entity
// The snap mode of a point is 1 for a vertex and 3 for a centre.
KEL_API ES getGripPoints(const BODY* body, VxArray<VxGePoint3d>& points, VxArray<int>& snapModes);
// Returns as a wire body the curve projected onto the body, along the direction and against it. Parts that another part
// of the body hides from the curve are left out. Null if the curve misses the body.
KEL_API ES projectCurveOnBody(BODY* body, BODY* curve, const VxGeVector3d& direction, ENTITY*& result);
KEL_API ES getNearestFaceAndUVPoint(const BODY* body, const VxGePoint3d& point, const VxGeVector3d& view, FACE*& face,
                                    double& u, double& v);

// Curves of constant parameter inside the face's loops. The edges are the caller's.
KEL_API ES getIsoCurvesAtU(const FACE* face, double u, std::vector<EDGE*>& edges);
KEL_API ES getIsoCurvesAtV(const FACE* face, double v, std::vector<EDGE*>& edges);
KEL_API ES getIsoLinesAtUV(int uCount, int vCount, const FACE* face, std::vector<EDGE*>& edges);
// Velt::NothingToOffer for a face that is no spline.
KEL_API ES getSurfaceControlPoints(const FACE* face, VxArray<VxGePoint3d>& points);
KEL_API ES getNURBSKnotPoints(const FACE* face, VxArray<VxGePoint3d>& points);

// Returns the end points and tangents of an edge in the direction in which a loop of the face runs along it.
KEL_API ES getEdgeEndPoints(const EDGE* edge, const FACE* face, VxGePoint3d& start, VxGePoint3d& end,
                            VxGeVector3d& startTangent, VxGeVector3d& endTangent, bool& reversed, bool& closed);
// Returns the parameters on `otherFace` of the place on `otherEdge` nearest to the point, and whether the point itself
// lies on that edge.
KEL_API ES getParamOnAdjSurf(double t, const VxGePoint3d& point, const EDGE* edge, const FACE*, const EDGE* otherEdge,
                             const FACE* otherFace, double& u, double& v, bool& onEdge);
KEL_API bool isSameSurfaceOrientation(const EDGE* edge, const FACE* face, const EDGE* otherEdge, const FACE* otherFace);

}   // namespace VxApp

// Convert between edge numbers of the host's 2D library and sub-entity ids. The index of the id is the same number.
KEL_API Velt::ErrorStatus convertKestrinEdgeId(const BODY* body, int edgeId, VxDbSubentId& id);
KEL_API Velt::ErrorStatus convertToKestrinEdgeId(const BODY* body, VxDbSubentId id, int& edgeId);

}   // namespace VxModeler
