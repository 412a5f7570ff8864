/*
 * Finds where a free-form edge of one body passes briefly through a face of another, and gives the
 * crossings as loose vertices. The edge is sampled once, and for each face near it the samples
 * become signed heights over the face's surface. A sample no higher than its two neighbours starts
 * a search for the lowest point between them. If that lies clearly beyond the surface, bisection
 * towards either neighbour finds the crossings.
 */
#include "dips.h"

#include "../shape/shapes.h"
#include "../tolerances.h"
#include "form.h"
#include "measure/facePatch.h"
#include "spans.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRep_Tool.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>

#include <cmath>
#include <optional>

namespace kel {

namespace {

// The height of an edge over a surface.
class Profile
{
public:
  Profile(const BRepAdaptor_Curve& curve, const Form& ground) : m_curve(curve), m_ground(ground) {}

  gp_Pnt at(double param) const { return m_curve.Value(param); }
  double height(double param) const { return m_ground.over(at(param).XYZ()).value; }

  // Where it comes nearest to the ground or beyond, seen from the side of `side`.
  double lowest(double from, double to, double side) const
  {
    // Golden section: each step keeps 0.618 of the range, so 60 steps shrink it to rounding error.
    // It relies on a single low point between the ends.
    constexpr double kGolden = 0.381966;
    for (int step = 0; step < 60; step++)
    {
      const double one = from + kGolden * (to - from), other = to - kGolden * (to - from);
      if (side * height(one) < side * height(other))
        to = other;
      else
        from = one;
    }
    return (from + to) / 2;
  }

  // Where it passes the ground between two places on either side.
  double passing(double above, double below) const
  {
    // The two places may be given with either sign, but their heights must differ in sign.
    const bool isPositive = height(above) > 0;
    for (int step = 0; step < 60; step++)
    {
      const double middle = (above + below) / 2;
      ((height(middle) > 0) == isPositive ? above : below) = middle;
    }
    return (above + below) / 2;
  }

private:
  const BRepAdaptor_Curve& m_curve;
  const Form& m_ground;
};

void addDips(const BRepAdaptor_Curve& curve, const std::vector<double>& params, const TopoDS_Face& face,
             std::vector<TopoDS_Shape>& ends)
{
  const FacePatch ground(face);
  const std::optional<Form> form = Form::of(ground.surface());
  if (!form)
    return;
  const Profile profile(curve, *form);
  // Within the tolerances of edge and face a contact is a touch, not a dip.
  const double least = kSamePlace + BRep_Tool::Tolerance(curve.Edge()) + BRep_Tool::Tolerance(face);
  std::vector<double> heights;
  for (const double param : params)
    heights.push_back(profile.height(param));
  for (size_t i = 1; i + 1 < params.size(); i++)
  {
    // Heights are turned so that the starting side is positive: -0.3, -0.1, -0.4 are handled as
    // 0.3, 0.1, 0.4, and the middle one is a candidate. It may itself lie beyond the surface.
    const double side = heights[i - 1] > 0 ? 1 : -1, here = side * heights[i];
    if (side * heights[i + 1] < 0 || side * heights[i + 1] < here || side * heights[i - 1] < here)
      continue;
    const double deepest = profile.lowest(params[i - 1], params[i + 1], side);
    if (side * profile.height(deepest) > -least)
      continue;
    // The height refers to the surface, which may reach past the face's borders, so each crossing
    // is tested on its own and a dip may yield just one vertex.
    for (const double edge : {params[i - 1], params[i + 1]})
      if (const gp_Pnt end = profile.at(profile.passing(edge, deepest));
          end.Distance(profile.at(edge)) > kSamePlace && end.Distance(profile.at(deepest)) > kSamePlace)
        if (const std::optional<gp_Pnt2d> foot = ground.foot(end); foot && ground.contains(*foot))
          ends.push_back(BRepBuilderAPI_MakeVertex(end));
  }
}

}   // namespace

std::vector<TopoDS_Shape> endsOfDips(const std::vector<TopoDS_Shape>& bodies)
{
  std::vector<TopoDS_Shape> ends;
  for (const TopoDS_Shape& body : bodies)
    for (const TopoDS_Shape& edge : entitiesOf(body, TopAbs_EDGE))
    {
      if (BRep_Tool::Degenerated(TopoDS::Edge(edge)))
        continue;
      const BRepAdaptor_Curve curve(TopoDS::Edge(edge));
      // Lines and conics come before Bezier curves in this enumeration and are skipped.
      if (curve.GetType() < GeomAbs_BezierCurve)
        continue;
      constexpr int kSteps = 8;   // in each span
      const std::vector<double> params = alongSpans(curve, kSteps);
      const Bnd_Box reach = boxOf(edge);
      for (const TopoDS_Shape& other : bodies)
        if (!other.IsSame(body) && !boxOf(other).IsOut(reach))
          for (const TopoDS_Shape& face : entitiesOf(other, TopAbs_FACE))
            if (!boxOf(face).IsOut(reach))
              addDips(curve, params, TopoDS::Face(face), ends);
    }
  return ends;
}

}   // namespace kel
