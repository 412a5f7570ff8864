// Wires, sheets and surfaces: from curves and points, by sweeping, turning, lofting, filling and blending, and edits of
// spline surfaces and spline wires.
//
// A closed profile keeps its holes. A profile that is swept or turned is consumed when that succeeds; lofts, patches
// and sheetFromWire leave what they are given alone.
//
// Parameters without a name are ignored. They are there because callers of the host pass them.
#pragma once

#include "kelTypes.h"

class CurveIntxnPtList;
class VxDbEntity;
class VxDbObjectId;
class VxGeCircArc3d;
class VxGeCurve3d;
class VxGeKnotVector;
class VxGePlane;

namespace VxModeler {

// --- wires, edges and sheets; null if they cannot be made ---

namespace Create {

KEL_API BODY* wireFromVxGeCurve(const VxGeCurve3d& curve, bool = false, bool = true, bool = true, bool = true);
// Joins the curves in this order.
KEL_API BODY* wireFromVxGeCurves(const VxGeCurve3d* const* curves, int count, bool = true, bool = false);
// Makes a polyline, closed if the last point is the first.
KEL_API BODY* wireFromPoints(const VxArray<VxGePoint3d>& points, bool = false);
KEL_API BODY* wireFromEdges(const VxArray<EDGE*>& edges);
KEL_API EDGE* edgeFromVxGeCurve(const VxGeCurve3d& curve);
KEL_API ENTITY* ellipse(const VxGePoint3d& center, const VxGeVector3d& normal, const VxGeVector3d& majorAxis,
                        double ratio, double startAngle, double endAngle, bool = false);

// Null if the outline is open, not planar or crosses itself.
KEL_API BODY* sheetFromVxGeCurve(const VxGeCurve3d& curve);
KEL_API BODY* sheetFromWire(const BODY* wire, bool = true, bool = false);
KEL_API BODY* planarSheet(const VxArray<VxGePoint3d>& points, bool = false);

// Sweeps profiles without changing them or their path, and keeps the result until getSweptBody fetches it.
class KEL_API VxSweeper
{
public:
  VxSweeper() = default;
  ~VxSweeper();
  VxSweeper(const VxSweeper&) = delete;
  VxSweeper& operator=(const VxSweeper&) = delete;

  void setMergeEdges(bool, bool, bool) {}   // faces keep the edges of their profile in any case
  void setQuickMode(bool) {}
  void setSurface(bool surface, bool) { m_surface = surface; }
  void setDraftAngle(double angle) { m_draftAngle = angle; }

  bool extrudePlanarFace(ENTITY* face, double height);   // along its normal
  bool extrudePlanarFace(ENTITY* face, const VxGeVector3d& direction);
  bool perpendicularSweep(ENTITY* profile, BODY* path, int);

  BODY* getSweptBody();   // the caller's from then on
  int getLastError() const { return m_error; }

private:
  bool m_surface = false;
  double m_draftAngle = 0;
  BODY* m_body = nullptr;
  int m_error = 0;
};

}   // namespace Create

// --- bodies from profiles ---

namespace VxApp {

using ES = Velt::ErrorStatus;

// The profile is `body` if that is not null, otherwise the kernel's entity if one is given, otherwise the entity of the drawing.
KEL_API ES extrudeEntity(const VxDbEntity* profile, const SweepParams& params, const VxGeVector3d& direction,
                         bool solid, BODY*& body, ENTITY* kelProfile = nullptr, BODY** = nullptr);
KEL_API ES extrudeEntity(ENTITY* profile, const SweepParams& params, const VxGeVector3d& direction, bool solid,
                         BODY*& body);

// Sweeps a profile along a path, or extrudes it along the direction if there is no path. Profile and path are the kernel's entities
// if these are given. Otherwise they are made from entities of the drawing, the path reversed if `reversed`. Success consumes the
// profile, KernelFailure both.
KEL_API ES sweepEntity(const VxDbEntity* profile, const VxDbEntity* path, const SweepParams& params,
                       const VxGeVector3d& direction, bool solid, SweepRail& rail, BODY*& body, bool reversed, bool,
                       ENTITY* kelProfile = nullptr, ENTITY* kelPath = nullptr, BODY** = nullptr);
inline ES sweepEntity(const VxDbEntity* profile, const VxDbEntity* path, const SweepParams& params,
                      const VxGeVector3d& direction, bool solid, VxGeVector3d& rail, BODY*& body, bool reversed,
                      bool perpendicular, ENTITY* kelProfile = nullptr, ENTITY* kelPath = nullptr,
                      BODY** extra = nullptr)
{
  SweepRail record;
  record.vector = rail;
  const ES status = sweepEntity(profile, path, params, direction, solid, record, body, reversed, perpendicular,
                                kelProfile, kelPath, extra);
  rail = record.vector;
  return status;
}

KEL_API ES revolveSheet(BODY*& sheet, const VxGePoint3d& axisPoint, const VxGeVector3d& axis, double angle,
                        bool& selfCrossing, bool = false);
// Angle 0 is a whole turn. An open profile that ends on the axis makes a solid too.
KEL_API ES revolveEntity(ENTITY* profile, const VxGePoint3d& axisPoint, const VxGeVector3d& axis, double angle,
                         bool solid, BODY*& body, bool = false);

// A loft meets its first and last section exactly. It may miss the others by a hundred-millionth of its size, so that many sections
// do not make it heavy.
KEL_API ES loftProfiles(BODY*& body, const VxArray<LoftSection*>& sections, const VxArray<LoftSection*>& guides,
                        bool solid, LoftParams& params, bool = false);
KEL_API ES loftProfilesAlongPath(BODY*& body, const VxArray<LoftSection*>& sections, const LoftSection& path,
                                 bool solid, LoftParams& params, bool = false);
// `first` receives the border that lies on the first U curve.
KEL_API ES networkLoft(BODY*& body, const VxArray<LoftSection*>& uCurves, const VxArray<LoftSection*>& vCurves,
                       COEDGE*& first, bool = false);
KEL_API ES blendSurface(BODY*& body, const VxArray<LoftSection*>& edges, const BlendParams& params, bool = false);
KEL_API ES patchSurface(BODY*& body, const VxArray<PatchGroup*>& boundary, const VxArray<PatchGroup*>& constraints,
                        bool = false);

// Rolls an arc of constant radius along two surfaces. Bit 1 of `trim` cuts the first surface back to the fillet, bit 2 the second.
// The picks choose one of the four possible fillets. The first form leaves the bodies alone and puts cut copies into the
// references; the second changes the bodies it is given.
KEL_API ES filletSurfaces(BODY*& first, const VxGePoint3d& firstPick, BODY*& second, const VxGePoint3d& secondPick,
                          double radius, int trim, const VxGeVector3d& view, BODY*& fillet);
KEL_API ES filletSurfaces(BODY*& first, FACE* firstFace, double firstU, double firstV, BODY*& second, FACE* secondFace,
                          double secondU, double secondV, double radius, int trim, BODY*& fillet);

// --- trimming and extending ---

// Returns the index of the blank that the pick hits, -1 if none, and the tools that bound the picked piece of it.
KEL_API ES trimSurfaceCollectTrimInfo(VxArray<BODY*> blanks, VxArray<BODY*> tools, VxArray<BODY*> curves,
                                      const VxArray<VxArray<int>>& curveIndices,
                                      const VxArray<VxGeVector3d>& projections, const VxGePoint3d& pick,
                                      const VxGeVector3d& view, bool, int, int& blank, VxArray<TrimRecord>& records);

// Trims a surface of the drawing by trim records, on a copy that `end` puts into the drawing. A tool that misses the surface
// (ToolMissesSurface) or a curve that ends inside it (ToolEndsInside) is reported, but the other tools trim all the same.
class KEL_API TrimSurfaceWithTrimInfo
{
public:
  TrimSurfaceWithTrimInfo() = default;
  ~TrimSurfaceWithTrimInfo();
  TrimSurfaceWithTrimInfo(const TrimSurfaceWithTrimInfo&) = delete;
  TrimSurfaceWithTrimInfo& operator=(const TrimSurfaceWithTrimInfo&) = delete;

  ES start(const VxDbObjectId& surface, const VxArray<TrimRecord>& records, bool, int, VxArray<EDGE*>& cutEdges,
           VxArray<VxArray<FACE*>>& faces);
  void setDeleteBlank(bool) {}   // no effect: a body that no surface has taken is deleted with this object
  ES getNewBlankBodies(VxArray<ENTITY*>& bodies);
  ES end(const VxDbObjectId& surface, double& area);

private:
  std::vector<BODY*> m_bodies;
};

// Option bit 2: the extension becomes a body of its own and the sheet stays as it is.
KEL_API ES extendSurface(BODY* sheet, const VxArray<EDGE*>& edges, double distance, unsigned option, BODY*& extension);

}   // namespace VxApp

// --- spline surfaces ---

namespace Geom {

// Points are ordered along V first. A direction with exactly one knot more than points is periodic.
struct VxNurbsSurfaceData
{
  int uDegree = 0;
  int vDegree = 0;
  bool rational = false;
  int uCount = 0;
  int vCount = 0;
  VxArray<VxGePoint3d> points;
  VxArray<double> weights;
  VxArray<double> uKnots;
  VxArray<double> vKnots;
};

}   // namespace Geom

namespace Topo {

// Returns the degrees, knots and control points of a spline surface. The old form is clamped, the new one keeps periodic data.
class KEL_API VxKelSplineFace
{
public:
  explicit VxKelSplineFace(const FACE* face) : m_face(face) {}

  bool getNurbsData(Geom::VxNurbsSurfaceData& data, bool oldForm) const;
  int degreeU() const;
  int degreeV() const;
  bool isRational() const;
  int getNumberOfControlPointsInU(bool oldForm = false) const;
  int getNumberOfControlPointsInV(bool oldForm = false) const;
  int getNumberOfKnotsInU(bool oldForm = false) const;
  int getNumberOfKnotsInV(bool oldForm = false) const;
  int getNumberSpansInU() const;
  int getNumberSpansInV() const;
  bool isPeriodicU(bool = true) const;
  bool isPeriodicV(bool = true) const;
  double paramPeriodU() const;
  double paramPeriodV() const;
  // True if the surface is closed in this direction without a kink, whether its data are periodic or not.
  bool closesSmoothlyU() const;
  bool closesSmoothlyV() const;
  // Returns a single control point. False if there is none at these indices.
  bool getControlPoint(int u, int v, bool oldForm, VxGePoint3d& point, double& weight) const;

private:
  const FACE* m_face;
};

}   // namespace Topo

namespace VxApp {

KEL_API ES createNurbsSurface(int uDegree, int vDegree, bool rational, int uCount, int vCount,
                              const VxArray<VxGePoint3d>& points, const VxArray<double>& weights,
                              const VxGeKnotVector& uKnots, const VxGeKnotVector& vKnots, FACE*& face);
KEL_API BODY* makeNurbsSurface(const VxArray<VxGePoint3d>& points, const VxArray<double>& weights,
                               const VxGeKnotVector& uKnots, const VxGeKnotVector& vKnots, double, double, int uDegree,
                               int vDegree, int uCount, int vCount, int, int);
KEL_API ES nurbsSurfaceEditPoint(FACE* face, double u, double v, const VxGePoint3d& point, const VxGeVector3d* uTangent,
                                 const VxGeVector3d* vTangent, BODY*& body);
KEL_API ES convertToSpline(ENTITY* entity);   // in place

}   // namespace VxApp

// Each of these functions makes a new body and leaves the old one as it is. A trimmed face keeps its trim.
namespace SurfUtils {

KEL_API bool nurbsSurfaceSetControlPointAndWeight(FACE* face, int u, int v, const VxGePoint3d& point, double weight,
                                                  BODY*& body, bool);
KEL_API bool nurbsSurfaceSetControlPoints(FACE* face, int uCount, int vCount, const VxArray<VxGePoint3d>& points,
                                          BODY*& body, bool);
KEL_API bool nurbsSurfaceInsertKnotAtU(FACE* face, double u, int multiplicity, BODY*& body);
KEL_API bool nurbsSurfaceInsertKnotAtV(FACE* face, double v, int multiplicity, BODY*& body);
KEL_API bool nurbsSurfaceInsertControlPointsAtU(FACE* face, int index, double u, const VxArray<VxGePoint3d>& points,
                                                const VxArray<double>& weights, BODY*& body, bool);
KEL_API bool nurbsSurfaceInsertControlPointsAtV(FACE* face, int index, double v, const VxArray<VxGePoint3d>& points,
                                                const VxArray<double>& weights, BODY*& body, bool);
KEL_API bool nurbsSurfaceRemoveControlPointsAtU(FACE* face, int index, BODY*& body, bool);
KEL_API bool nurbsSurfaceRemoveControlPointsAtV(FACE* face, int index, BODY*& body, bool);
// Approximates the surface with other degrees and knots. The knots must have full multiplicity at both ends. In a direction in
// which the surface closes smoothly, the new one becomes periodic, and has as many control points fewer as its degree.
KEL_API bool nurbsSurfaceRebuild(FACE* face, int uDegree, int vDegree, const VxGeKnotVector& uKnots,
                                 const VxGeKnotVector& vKnots, BODY*& body);

}   // namespace SurfUtils

// --- spline wires ---

namespace CurveUtils {

enum class ExtensionType { natural, line, arc };

// The last number is a VxGe::KnotParameterization.
KEL_API bool splineFitPeriodic(const VxArray<VxGePoint3d>& points, int degree, double fitTolerance,
                               int knotParameterization, BODY*& spline, bool = true, bool = true, bool = true);
KEL_API bool getSplineDefnData(const ENTITY* entity, int& degree, bool& rational, bool& periodic,
                               VxArray<VxGePoint3d>& points, VxGeKnotVector& knots, VxArray<double>& weights);
// The picks are parameters near which the arc should touch the splines. Returns the arc, which belongs to the caller, and the
// parameters at which it touches them.
KEL_API bool filletSplines(const BODY* first, double firstPick, const BODY* second, double secondPick,
                           const VxGeVector3d& normal, double radius, VxGeCircArc3d*& arc, double& firstParam,
                           double& secondParam);
KEL_API EDGE* projectCurve(const EDGE* edge, const VxGePoint3d& planePoint, const VxGeVector3d& planeNormal,
                           const VxGeVector3d& direction);
// Returns the number of points in which the wire crosses itself. Joints and the closing point do not count.
KEL_API int intersectCurveWithSelf(const BODY* wire, CurveIntxnPtList* points);
KEL_API bool splineRebuild(BODY* wire, int degree, const VxGeKnotVector& knots, bool = true, bool = true, bool = true);
KEL_API bool splineEditPoint(BODY* wire, double t, const VxGePoint3d& point, const VxGeVector3d* tangent, bool = true,
                             bool = true, bool = true);

}   // namespace CurveUtils

namespace VxApp {

// Extends the wire at its start if `end` is 0, otherwise at its end.
KEL_API ES extendSplineByLength(BODY* wire, double length, int end, CurveUtils::ExtensionType type, bool = false);
// Extends each end of the wire to the first boundary (an edge) that it meets. Edges in `extendable` count as the whole line or
// circle that they are a part of. If a plane is given, wire and boundary only have to meet as seen along its normal.
KEL_API ES extendSplineCurve(BODY* wire, const VxArray<ENTITY*>& extendable, const VxArray<ENTITY*>& fixed,
                             const VxGePlane* plane, CurveUtils::ExtensionType type, bool = false, bool = false);

// Returns a spline that leads from an end of one edge to an end of the other, and continues both with the given continuity.
KEL_API ES createBlendCurve(const EDGE* first, const EDGE* second, int continuity, bool atEnd, bool otherAtEnd,
                            int& degree, bool& rational, bool& closed, bool& periodic, VxArray<VxGePoint3d>& points,
                            VxArray<double>& knots, VxArray<double>& weights);
// Compares how smoothly a surface that ends at an edge continues the face on either side of it. The larger value is the smoother
// one.
KEL_API ES compareTakeoffVectors(const EDGE* edge, const COEDGE* sideA, const COEDGE* sideB,
                                 const VxArray<EDGE*>& borders, double& a, double& b);
// Returns how a swept or lofted body leaves its section at a point: the direction along the side face that begins there, and the
// outward normal of that face. `across` is perpendicular to the view and to the section, and points outward.
KEL_API ES getDraftAngleVector(const BODY* body, const VxGePoint3d& point, bool isPoint, const VxGeVector3d& view,
                               const VxGeVector3d& across, VxGeVector3d& leaving, VxGeVector3d& normal);

}   // namespace VxApp
}   // namespace VxModeler
