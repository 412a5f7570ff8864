/*
 * Finds the place on the borders of adjacent faces that is nearest to a point, and derives there
 * the directions and derivatives a joining surface needs. Both searches go through footOn, which
 * yields a neighbour and a curve parameter; continuationAt then evaluates edge and face at that
 * parameter. The outward direction depends on the orientations of both, which neighbourAt sets and
 * imageOf keeps consistent.
 */
#include "neighbour.h"

#include "shape/shapes.h"
#include "tolerances.h"
#include "tree/topology.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRep_Tool.hxx>
#include <GeomAPI_ProjectPointOnCurve.hxx>
#include <Standard_Failure.hxx>
#include <TopoDS.hxx>

#include <limits>

namespace kel {

namespace {

// Returns the neighbour whose edge is nearest to a point, and the parameter of the nearest place. At a corner between two edges,
// the one that runs more nearly along `along` counts.
std::pair<const Neighbour*, double> footOn(const std::vector<Neighbour>& neighbours, const gp_Pnt& point,
                                           const gp_Vec& along)
{
  const Neighbour* nearest = nullptr;
  double param = 0, least = std::numeric_limits<double>::infinity(), leastTurn = least;
  for (const Neighbour& neighbour : neighbours)
  {
    double first, last;
    const Handle(Geom_Curve) curve = BRep_Tool::Curve(neighbour.edge, first, last);
    GeomAPI_ProjectPointOnCurve foot(point, curve, first, last);
    const auto consider = [&](double candidate) {
      const auto [place, tangent] = tangentAt(*curve, candidate);
      const double distance = place.Distance(point), gain = least - distance,
                   turn = tangent.Magnitude() > 0 ? tangent.Crossed(along).Magnitude() / tangent.Magnitude() : 0;
      // A later candidate must be nearer by more than kRounding or, if about equally near, deviate
      // less from `along`. A full tie keeps the earlier one.
      if (gain > kRounding || (gain > -kRounding && turn < leastTurn))
      {
        least = distance;
        leastTurn = turn;
        param = candidate;
        nearest = &neighbour;
      }
    };
    for (int i = 1; i <= foot.NbPoints(); ++i)
      consider(foot.Parameter(i));
    // Projection yields only perpendicular feet within the range, perhaps none, so the ends are
    // tried too.
    consider(first);
    consider(last);
    consider((first + last) / 2);   // often needed, and missed by the engine at the vertex of an ellipse
  }
  if (!nearest)
    throw Standard_Failure("a section has no face beside it");
  return {nearest, param};
}

}   // namespace

Neighbour neighbourAt(const Coedge& use)
{
  return {TopoDS::Edge(use.edge->shape.Oriented(use.reversed ? TopAbs_REVERSED : TopAbs_FORWARD)),
          use.loop->face->shape};
}

Neighbour imageOf(const Neighbour& neighbour, const std::function<TopoDS_Shape(const TopoDS_Shape&)>& image)
{
  Neighbour there{TopoDS::Edge(image(neighbour.edge)), TopoDS::Face(image(neighbour.face))};
  // Mirroring changes the sign of the cross product in continuationAt; reversing the edge makes it
  // point out of the face again.
  if (there.face.Orientation() != neighbour.face.Orientation())
    there.edge.Reverse();
  return there;
}

const Neighbour& nearestTo(const std::vector<Neighbour>& neighbours, const gp_Pnt& point)
{
  // With a zero vector every turn is 0, so the first of equally near edges is kept. The result
  // refers into `neighbours`, which must outlive it.
  return *footOn(neighbours, point, {}).first;
}

Continuation continuationAt(const std::vector<Neighbour>& neighbours, const gp_Pnt& point, const gp_Vec& row)
{
  const auto [nearest, param] = footOn(neighbours, point, row);
  const BRepAdaptor_Surface surface(nearest->face, false);
  const BRepAdaptor_Curve edge(nearest->edge, nearest->face);
  double first, last;
  // The parameter comes from the curve in space, so the curve on the surface must be parametrised
  // alike.
  const gp_Pnt2d at = BRep_Tool::CurveOnSurface(nearest->edge, nearest->face, first, last)->Value(param);
  gp_Pnt place;
  gp_Vec u, v, uu, vv, uv, along = tangentAt(edge, param).derivative;
  surface.D2(at.X(), at.Y(), place, u, v, uu, vv, uv);
  // The adaptors ignore orientation, so it is applied by hand to the tangent here and to the
  // normal below.
  if (nearest->edge.Orientation() == TopAbs_REVERSED)
    along.Reverse();
  const gp_Vec normal = u.Crossed(v) * (nearest->face.Orientation() == TopAbs_REVERSED ? -1 : 1);
  gp_Vec out = along.Crossed(normal);   // the face lies to the left of its border
  // This also catches a vanishing normal, before either vector is normalized.
  if (out.Magnitude() < gp::Resolution())
    throw Standard_Failure("a face has no direction at its border");
  return {out.Normalized(), normal.Normalized(), u, v, uu, uv, vv};
}

gp_Vec Continuation::secondDerivativeAlong(const gp_Vec& derivative) const
{
  // Express `derivative` in the parameters of the surface, for which the second derivatives are known.
  const double a = u.Dot(u), b = u.Dot(v), c = v.Dot(v), determinant = a * c - b * b;
  if (!(determinant > gp::Resolution()))
    throw Standard_Failure("a neighbouring face has no normal at its border");
  // Least squares: a part of `derivative` off the tangent plane is dropped. With u = (2,0,0), v =
  // (0,1,0) and derivative (1,0,0), du = 2/4 = 0.5 and dv = 0, giving uu * 0.25.
  const double du = (c * u.Dot(derivative) - b * v.Dot(derivative)) / determinant,
               dv = (a * v.Dot(derivative) - b * u.Dot(derivative)) / determinant;
  return uu * (du * du) + uv * (2 * du * dv) + vv * (dv * dv);
}

}   // namespace kel
