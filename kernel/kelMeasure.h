// Measures and geometric queries: boxes, mass properties, rays, distances, intersections, iso curves, sample points.
//
// Nothing here changes a body, except the two functions that turn the normals of a region.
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

KEL_API bool boundingBox(const BODY*, VxGeBoundBlock3d&, bool tight = true,
                         const VxGeMatrix3d* = nullptr);   // the box is always tight

// The moments and products refer to the world axes, the principal moments to axes through the centroid. For sheets, the
// area takes the place of the volume.
KEL_API bool massProps(BODY* const* bodies, size_t count, double& area, double& volume, VxGePoint3d& centroid,
                       VxGeVector3d& moments, VxGeVector3d& products, VxGeVector3d& principalMoments,
                       VxGeVector3d principalAxes[3], double tolerance);
KEL_API bool area(const BODY*, double&, double tolerance);
KEL_API bool length(const BODY*, double&);   // of wires and free borders
KEL_API bool centroid(const FACE*, VxGePoint3d&, double tolerance);

// Returns the faces that the ray passes through, and the edges and vertices that it passes within `radius`, in their
// order along the ray.
KEL_API Velt::ErrorStatus entityRayTest(const VxGePoint3d& origin, const VxGeVector3d& direction, double radius,
                                        const ENTITY*, std::vector<ENTITY*>& hits, std::vector<double>& params);
KEL_API bool interferesWith(const BODY*, const BODY*, void* = nullptr, bool = false);   // false if they only touch

}   // namespace Analyze

namespace Geom {

KEL_API int getRegionOriginAndNormal(const BODY*, VxGePoint3d& origin, VxGeVector3d& normal);   // 1 on success
KEL_API bool orientRegionBody(BODY*);   // gives all faces the same normal; a second call reverses it
KEL_API bool reverseBodyFaceNormal(BODY*);

// Return the number of common points. Where the curves overlap, these are the two ends of the common part.
KEL_API int intersectEdgeEdge(const EDGE&, const EDGE&, CurveIntxnPtList&, double tolerance);
KEL_API int intersectEdgeCurve(const EDGE*, const VxGeCurve3d&, CurveIntxnPtList&, double tolerance);

KEL_API bool getClosestPointOnEdge(const VxGePoint3d&, const EDGE*, VxGePoint3d& closest, double& t);
KEL_API bool distance(const ENTITY&, const VxGePoint3d&, double& distance, VxGePoint3d& closest);
KEL_API bool getFaceHelpPoint(const BODY*, VxGePoint3d&, FACE*&);   // some point inside a face
KEL_API void getBodyEdgesOnPlane(const BODY*, const VxGePlane*, VxArray<EDGE*>&);

}   // namespace Geom

namespace VxApp {

using ES = Velt::ErrorStatus;

KEL_API ES getCentroid(const ENTITY*, VxGePoint3d&);
KEL_API ES surfaceGetParamRange(const FACE*, VxGeInterval& u,
                                VxGeInterval& v);   // of the face, not of its whole surface
KEL_API ES getSmoothEdgeChain(const EDGE*, VxArray<EDGE*>&);
KEL_API ES getSamplePointAboutEntity(const ENTITY*, VxGePoint3d&);   // some point on the entity
KEL_API ES getGripPoints(const BODY*, VxArray<VxGePoint3d>&, VxArray<int>& snapModes);
// Returns as a wire body the curve projected onto the body, along the direction and against it. Parts that another part
// of the body hides from the curve are left out. Null if the curve misses the body.
KEL_API ES projectCurveOnBody(BODY*, BODY* curve, const VxGeVector3d& direction, ENTITY*& result);
KEL_API ES getNearestFaceAndUVPoint(const BODY*, const VxGePoint3d&, const VxGeVector3d& view, FACE*&, double& u,
                                    double& v);

// Curves of constant parameter inside the face's loops. The edges are the caller's.
KEL_API ES getIsoCurvesAtU(const FACE*, double u, std::vector<EDGE*>&);
KEL_API ES getIsoCurvesAtV(const FACE*, double v, std::vector<EDGE*>&);
KEL_API ES getIsoLinesAtUV(int uCount, int vCount, const FACE*, std::vector<EDGE*>&);
// Velt::NothingToOffer for a face that is no spline.
KEL_API ES getSurfaceControlPoints(const FACE*, VxArray<VxGePoint3d>&);
KEL_API ES getNURBSKnotPoints(const FACE*, VxArray<VxGePoint3d>&);

// Returns the end points and tangents of an edge in the direction in which a loop of the face runs along it.
KEL_API ES getEdgeEndPoints(const EDGE*, const FACE*, VxGePoint3d& start, VxGePoint3d& end, VxGeVector3d& startTangent,
                            VxGeVector3d& endTangent, bool& reversed, bool& closed);
// Returns the parameters on `otherFace` of the place on `otherEdge` nearest to the point, and whether the point itself
// lies on that edge.
KEL_API ES getParamOnAdjSurf(double t, const VxGePoint3d&, const EDGE*, const FACE*, const EDGE* otherEdge,
                             const FACE* otherFace, double& u, double& v, bool& onEdge);
KEL_API bool isSameSurfaceOrientation(const EDGE*, const FACE*, const EDGE*, const FACE*);

}   // namespace VxApp

// Convert between edge numbers of the host's 2D library and sub-entity ids. The index of the id is the same number.
KEL_API Velt::ErrorStatus convertKestrinEdgeId(const BODY*, int edgeId, VxDbSubentId&);
KEL_API Velt::ErrorStatus convertToKestrinEdgeId(const BODY*, VxDbSubentId, int& edgeId);

}   // namespace VxModeler
