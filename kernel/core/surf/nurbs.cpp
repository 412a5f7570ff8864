// Exported functions that make, read and edit spline surfaces.
#include "geOcct.h"
#include "guarded.h"
#include "kelSurf.h"
#include "splineFaces.h"
#include "tree/topology.h"

#include "../shape/splineSurfaces.h"

using namespace kel;

namespace {

// Copies the knots entry by entry, so a knot that is listed several times stays listed several
// times.
std::vector<double> flat(const VxGeKnotVector& knots)
{
  return {knots.asArrayPtr(), knots.asArrayPtr() + knots.length()};
}
std::vector<double> flat(const VxArray<double>& numbers)
{
  return {numbers.begin(), numbers.end()};
}
std::vector<gp_Pnt> engine(const VxArray<VxGePoint3d>& points)
{
  std::vector<gp_Pnt> result;
  for (const VxGePoint3d& point : points)
    result.push_back(toGp(point));
  return result;
}

// Gathers loose arguments into the one form that surfaceFrom takes. The braces have to follow the
// order of the members of SplineNumbers: degrees, counts, knots, points, weights, with u before v
// in each pair. An empty list of weights marks a surface that is not rational, so `weights` is
// dropped unless `rational` is set.
SplineNumbers numbersFrom(int uDegree, int vDegree, bool rational, int uCount, int vCount,
                          const VxArray<VxGePoint3d>& points, const VxArray<double>& weights,
                          const VxGeKnotVector& uKnots, const VxGeKnotVector& vKnots)
{
  return {{uDegree, vDegree},
          {uCount, vCount},
          {flat(uKnots), flat(vKnots)},
          engine(points),
          rational ? flat(weights) : std::vector<double>()};
}

// Returns the spline surface of a face; null if the face lies on another surface. With `oldForm` a periodic surface is
// converted to one that is not.
Handle(Geom_BSplineSurface) surfaceOf(const FACE* face, bool oldForm = false)
{
  const Face* node = asFace(face);
  // A face without a node gives null just like a face on another surface, so callers need a single
  // test. The fallback handed to guarded for the conversion is null as well.
  const Handle(Geom_BSplineSurface) surface = node ? splineSurfaceOf(node->shape) : nullptr;
  return surface.IsNull() || !oldForm
           ? surface
           : guarded("getNurbsData", Handle(Geom_BSplineSurface)(), [&] { return clamped(surface); });
}

// Makes a new body with the face on another surface: the one that `edit` returns for the face's own.
template<class Edit>
Status editedInto(BODY*& body, FACE* face, const char* operation, Edit&& edit)
{
  // Cleared before the first return, so that a refused call does not leave an old pointer in
  // `body`.
  body = nullptr;
  const Face* node = asFace(face);
  const Handle(Geom_BSplineSurface) surface = surfaceOf(face);
  if (surface.IsNull())
    return Velt::InvalidInput;
  const TopoDS_Face shape = node->shape;
  // `edit` is called inside guarded, together with replaceSurface, so that both are covered by the
  // same guard. An edit whose arguments do not fit the surface returns a null surface, and that is
  // what replaceSurface then receives.
  return create(body, guarded(operation, [&] { return replaceSurface(shape, edit(surface)); }), {bodyOf(face)});
}

}   // namespace

namespace VxModeler::VxApp {

ES createNurbsSurface(int uDegree, int vDegree, bool rational, int uCount, int vCount,
                      const VxArray<VxGePoint3d>& points, const VxArray<double>& weights, const VxGeKnotVector& uKnots,
                      const VxGeKnotVector& vKnots, FACE*& face)
{
  face = nullptr;
  const SplineNumbers numbers =
    numbersFrom(uDegree, vDegree, rational, uCount, vCount, points, weights, uKnots, vKnots);
  const Outcome made = guarded("createNurbsSurface", [&] { return wholeFace(surfaceFrom(numbers)); });
  if (made.status != Velt::Ok)
    return made.status;
  // Relies on wholeFace listing the new face first in `made`. The status has to be tested before
  // this, since the list is read without looking whether it is empty.
  face = asFace(createPiece(made.made.front().what));
  return face ? Velt::Ok : Velt::KernelFailure;
}

// Takes the surface as rational whenever weights are given, and ignores the unnamed parameters.
// The returned pointer, which starts as null, is all that a caller learns about success.
BODY* makeNurbsSurface(const VxArray<VxGePoint3d>& points, const VxArray<double>& weights, const VxGeKnotVector& uKnots,
                       const VxGeKnotVector& vKnots, double, double, int uDegree, int vDegree, int uCount, int vCount,
                       int, int)
{
  const SplineNumbers numbers =
    numbersFrom(uDegree, vDegree, !weights.isEmpty(), uCount, vCount, points, weights, uKnots, vKnots);
  BODY* body = nullptr;
  create(body, guarded("makeNurbsSurface", [&] { return wholeFace(surfaceFrom(numbers)); }));
  return body;
}

ES nurbsSurfaceEditPoint(FACE* face, double u, double v, const VxGePoint3d& point, const VxGeVector3d* uTangent,
                         const VxGeVector3d* vTangent, BODY*& body)
{
  // Turns a null pointer into an empty optional, so that deformedThrough can tell a tangent that
  // was not given from one that is zero.
  const auto given = [](const VxGeVector3d* vector) {
    return vector ? std::optional<gp_Vec>(toGp(*vector)) : std::nullopt;
  };
  return editedInto(body, face, "nurbsSurfaceEditPoint", [&](const Handle(Geom_BSplineSurface) & surface) {
    return deformedThrough(surface, u, v, toGp(point), given(uTangent), given(vTangent));
  });
}

// Converts the whole body to which the entity belongs, even if the entity is just one face of it.
// The result goes to commit with that same body, whereas the editing functions hand theirs to
// create for a new one.
ES convertToSpline(ENTITY* entity)
{
  Body* body = bodyOf(entity);
  if (!body)
    return Velt::InvalidInput;
  return commit(*body, guarded("convertToSpline", [&] { return convertFacesToSplines(shapeOf(*body)); }));
}

}   // namespace VxModeler::VxApp

namespace VxModeler::Topo {

// Writes to `data` only after the surface has been found, so on false the caller still has the old
// content. With `oldForm` the counts, points and knots all describe the converted surface and
// belong together.
bool VxKelSplineFace::getNurbsData(Geom::VxNurbsSurfaceData& data, bool oldForm) const
{
  const Handle(Geom_BSplineSurface) surface = surfaceOf(m_face, oldForm);
  if (surface.IsNull())
    return false;
  const SplineNumbers numbers = splineNumbersOf(surface);
  // Starts from empty arrays because the loops below append. Without this, a reused `data` would
  // keep its old points in front of the new ones.
  data = Geom::VxNurbsSurfaceData();
  data.uDegree = numbers.degree[0];
  data.vDegree = numbers.degree[1];
  data.rational = !numbers.weights.empty();
  data.uCount = numbers.count[0];
  data.vCount = numbers.count[1];
  for (const gp_Pnt& point : numbers.points)
    data.points.append(fromGp(point));
  for (const double weight : numbers.weights)
    data.weights.append(weight);
  for (const double knot : numbers.knots[0])
    data.uKnots.append(knot);
  for (const double knot : numbers.knots[1])
    data.vKnots.append(knot);
  return true;
}

// Returns a value of the face's spline surface; 0 if the face lies on another surface.
#define KEL_ASK(oldForm, answer)                                                                                       \
  const Handle(Geom_BSplineSurface) surface = surfaceOf(m_face, oldForm);                                              \
  return surface.IsNull() ? 0 : (answer)

int VxKelSplineFace::degreeU() const
{
  // `surface` is the variable that KEL_ASK declares. The macro also returns, so it can stand only
  // once in a function and nothing after it would run.
  KEL_ASK(false, surface->UDegree());
}
int VxKelSplineFace::degreeV() const
{
  KEL_ASK(false, surface->VDegree());
}
// Weights that vary along one direction are enough to make the surface rational.
bool VxKelSplineFace::isRational() const
{
  KEL_ASK(false, surface->IsURational() || surface->IsVRational());
}
// For a periodic surface the number can depend on `oldForm`. Indices for getControlPoint therefore
// have to be counted with the same flag that is passed there.
int VxKelSplineFace::getNumberOfControlPointsInU(bool oldForm) const
{
  KEL_ASK(oldForm, surface->NbUPoles());
}
int VxKelSplineFace::getNumberOfControlPointsInV(bool oldForm) const
{
  KEL_ASK(oldForm, surface->NbVPoles());
}
// Counts the entries of the list that getNurbsData copies to `uKnots`, so the two agree. NbUKnots
// would count each distinct knot once.
int VxKelSplineFace::getNumberOfKnotsInU(bool oldForm) const
{
  KEL_ASK(oldForm, int(splineNumbersOf(surface).knots[0].size()));
}
int VxKelSplineFace::getNumberOfKnotsInV(bool oldForm) const
{
  KEL_ASK(oldForm, int(splineNumbersOf(surface).knots[1].size()));
}
// Here the distinct knots count, since repeated ones enclose no span: 0, 0, 0, 0, 1, 2, 2, 2, 2
// has three distinct knots and so two spans.
int VxKelSplineFace::getNumberSpansInU() const
{
  KEL_ASK(false, surface->NbUKnots() - 1);
}
int VxKelSplineFace::getNumberSpansInV() const
{
  KEL_ASK(false, surface->NbVKnots() - 1);
}
// The flag is ignored and the surface is asked in its own form. The converted one is not periodic,
// so asking it would give false for every face.
bool VxKelSplineFace::isPeriodicU(bool) const
{
  KEL_ASK(false, surface->IsUPeriodic());
}
bool VxKelSplineFace::isPeriodicV(bool) const
{
  KEL_ASK(false, surface->IsVPeriodic());
}
double VxKelSplineFace::paramPeriodU() const
{
  // Asks for periodicity first because UPeriod throws on a surface that is not periodic. A period
  // of 0 thus means that there is none.
  KEL_ASK(false, surface->IsUPeriodic() ? surface->UPeriod() : 0);
}
double VxKelSplineFace::paramPeriodV() const
{
  KEL_ASK(false, surface->IsVPeriodic() ? surface->VPeriod() : 0);
}
bool VxKelSplineFace::closesSmoothlyU() const
{
  // The second argument is the fallback: if the test itself fails, the surface counts as not
  // closing smoothly. The last argument of closesSmoothly is the direction, 0 for u and 1 for v.
  KEL_ASK(false, guarded("closesSmoothly", false, [&] { return closesSmoothly(surface, 0); }));
}
bool VxKelSplineFace::closesSmoothlyV() const
{
  KEL_ASK(false, guarded("closesSmoothly", false, [&] { return closesSmoothly(surface, 1); }));
}

#undef KEL_ASK

bool VxKelSplineFace::getControlPoint(int u, int v, bool oldForm, VxGePoint3d& point, double& weight) const
{
  const Handle(Geom_BSplineSurface) surface = surfaceOf(m_face, oldForm);
  // Bounds are tested against the form chosen by `oldForm`, and `point` and `weight` stay
  // untouched on false.
  if (surface.IsNull() || u < 0 || v < 0 || u >= surface->NbUPoles() || v >= surface->NbVPoles())
    return false;
  // Callers count from 0, the engine from 1: with 4 poles in u, the valid indices 0 to 3 become 1
  // to 4.
  point = fromGp(surface->Pole(u + 1, v + 1));
  weight = surface->Weight(u + 1, v + 1);
  return true;
}

}   // namespace VxModeler::Topo

namespace VxModeler::SurfUtils {

namespace {

using Surface = Handle(Geom_BSplineSurface);

// Serves both directions, 0 for u and 1 for v. The arrays are converted inside the edit, so
// nothing is copied for a face that has no spline surface.
bool insertRow(FACE* face, int direction, int index, double param, const VxArray<VxGePoint3d>& points,
               const VxArray<double>& weights, BODY*& body)
{
  return editedInto(body, face, "nurbsSurfaceInsertControlPoints", [&](const Surface& surface) {
           return withRow(surface, direction, index, param, engine(points), flat(weights));
         }) == Velt::Ok;
}

}   // namespace

bool nurbsSurfaceSetControlPointAndWeight(FACE* face, int u, int v, const VxGePoint3d& point, double weight,
                                          BODY*& body, bool)
{
  return editedInto(body, face, "nurbsSurfaceSetControlPointAndWeight", [&](const Surface& surface) {
           // The numbers are those of the surface in its own form, so indices for a periodic
           // surface are the ones that getControlPoint takes without `oldForm`.
           SplineNumbers numbers = splineNumbersOf(surface);
           if (u < 0 || v < 0 || u >= numbers.count[0] || v >= numbers.count[1])
             return Surface();
           // Points are stored with v running fastest: with 4 points in v, the point at u = 2, v =
           // 1 has place 2 * 4 + 1 = 9.
           const size_t place = size_t(u) * numbers.count[1] + v;
           numbers.points[place] = toGp(point);
           // A surface without weights gets them only when one has to differ from 1. All others
           // start at 1, which leaves the shape as it was before this point is changed. A weight
           // of 1 keeps such a surface free of weights.
           if (numbers.weights.empty() && weight != 1)
             numbers.weights.assign(numbers.points.size(), 1);
           if (!numbers.weights.empty())
             numbers.weights[place] = weight;
           return surfaceFrom(numbers);
         }) == Velt::Ok;
}

// Replaces the points and keeps degrees, knots and weights. The counts must therefore equal those
// of the surface, and the points must come in the same order, with v running fastest.
bool nurbsSurfaceSetControlPoints(FACE* face, int uCount, int vCount, const VxArray<VxGePoint3d>& points, BODY*& body,
                                  bool)
{
  return editedInto(body, face, "nurbsSurfaceSetControlPoints", [&](const Surface& surface) {
           SplineNumbers numbers = splineNumbersOf(surface);
           if (uCount != numbers.count[0] || vCount != numbers.count[1])
             return Surface();
           numbers.points = engine(points);
           return surfaceFrom(numbers);
         }) == Velt::Ok;
}

// Direction 0 stands for u in withKnot, withRow and withoutRow, and 1 for v.
bool nurbsSurfaceInsertKnotAtU(FACE* face, double u, int multiplicity, BODY*& body)
{
  return editedInto(body, face, "nurbsSurfaceInsertKnotAtU",
                    [&](const Surface& surface) { return withKnot(surface, 0, u, multiplicity); }) == Velt::Ok;
}

bool nurbsSurfaceInsertKnotAtV(FACE* face, double v, int multiplicity, BODY*& body)
{
  return editedInto(body, face, "nurbsSurfaceInsertKnotAtV",
                    [&](const Surface& surface) { return withKnot(surface, 1, v, multiplicity); }) == Velt::Ok;
}

bool nurbsSurfaceInsertControlPointsAtU(FACE* face, int index, double u, const VxArray<VxGePoint3d>& points,
                                        const VxArray<double>& weights, BODY*& body, bool)
{
  return insertRow(face, 0, index, u, points, weights, body);
}

bool nurbsSurfaceInsertControlPointsAtV(FACE* face, int index, double v, const VxArray<VxGePoint3d>& points,
                                        const VxArray<double>& weights, BODY*& body, bool)
{
  return insertRow(face, 1, index, v, points, weights, body);
}

bool nurbsSurfaceRemoveControlPointsAtU(FACE* face, int index, BODY*& body, bool)
{
  return editedInto(body, face, "nurbsSurfaceRemoveControlPointsAtU",
                    [&](const Surface& surface) { return withoutRow(surface, 0, index); }) == Velt::Ok;
}

bool nurbsSurfaceRemoveControlPointsAtV(FACE* face, int index, BODY*& body, bool)
{
  return editedInto(body, face, "nurbsSurfaceRemoveControlPointsAtV",
                    [&](const Surface& surface) { return withoutRow(surface, 1, index); }) == Velt::Ok;
}

bool nurbsSurfaceRebuild(FACE* face, int uDegree, int vDegree, const VxGeKnotVector& uKnots,
                         const VxGeKnotVector& vKnots, BODY*& body)
{
  // Both arrays are indexed by direction, u first. The edit refers to them without copying, which
  // works because editedInto calls it before it returns.
  const int degrees[] = {uDegree, vDegree};
  const std::vector<double> knots[] = {flat(uKnots), flat(vKnots)};
  return editedInto(body, face, "nurbsSurfaceRebuild",
                    [&](const Surface& surface) { return rebuilt(surface, degrees, knots); }) == Velt::Ok;
}

}   // namespace VxModeler::SurfUtils
