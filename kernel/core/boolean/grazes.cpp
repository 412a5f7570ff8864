#include "grazes.h"

#include "bisection.h"
#include "implicitSurface.h"
#include "shape/facePatch.h"
#include "spans.h"

#include "../shape/shapes.h"
#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRep_Tool.hxx>
#include <TopoDS.hxx>

#include <cmath>
#include <optional>
#include <utility>

namespace kel {

namespace {

// The height of an edge over a surface, as a function of the edge's parameter.
class Profile
{
public:
  Profile(const BRepAdaptor_Curve& curve, const ImplicitSurface& ground) : m_curve(curve), m_ground(ground) {}

  gp_Pnt at(double param) const { return m_curve.Value(param); }
  double height(double param) const { return m_ground.distanceTo(at(param).XYZ()).value; }
  double slope(double param) const
  {
    const auto [place, way] = tangentAt(m_curve, param);
    return m_ground.distanceTo(place.XYZ()).normal.Dot(way.XYZ());
  }

  // Returns where the edge is nearest to or farthest from the surface, between two parameters at which the slope has different
  // signs. If the edge touches very gently, rounding moves this point, but hardly the stretch of small slope around it; so the
  // middle of that stretch is returned.
  double level(double from, double to) const
  {
    constexpr double kSteep = 1e-6;
    const double turn = turningPoint(from, to, [&](double param) { return slope(param) > 0; });
    const auto steepPlace = [&](double end) {
      return turningPoint(turn, end, [&](double param) { return std::abs(slope(param)) > kSteep; });
    };
    return (steepPlace(turn - (to - from)) + steepPlace(turn + (to - from))) / 2;
  }

  // Returns where the edge passes through the surface, between a parameter above and one below.
  double passing(double above, double below) const
  {
    return turningPoint(above, below, [&](double param) { return height(param) > 0; });
  }

private:
  // Returns where `answer` changes. It has to differ between the two ends.
  template<class Answer>
  static double turningPoint(double from, double to, const Answer& answer)
  {
    const bool atStart = answer(from);
    return bisected(from, to, [&](double param) { return answer(param) == atStart; }).first;
  }

  const BRepAdaptor_Curve& m_curve;
  const ImplicitSurface& m_ground;
};

void addGrazes(const BRepAdaptor_Curve& curve, const std::vector<double>& params, const TopoDS_Face& face,
               std::vector<TopoDS_Shape>& vertices)
{
  const FacePatch ground(face);
  const std::optional<ImplicitSurface> form = ImplicitSurface::of(ground.surface());
  if (!form)
    return;
  const Profile profile(curve, *form);
  const double least = kSamePlace + BRep_Tool::Tolerance(curve.Edge()) + BRep_Tool::Tolerance(face);
  const auto mark = [&](const gp_Pnt& place) {
    if (const std::optional<gp_Pnt2d> foot = ground.foot(place); foot && ground.contains(*foot))
      vertices.push_back(BRepBuilderAPI_MakeVertex(place));
  };
  std::vector<double> heights, slopes;
  for (const double param : params)
  {
    heights.push_back(profile.height(param));
    slopes.push_back(profile.slope(param));
  }
  for (size_t i = 1; i < params.size(); ++i)
  {
    if ((slopes[i - 1] > 0) == (slopes[i] > 0))
      continue;
    const double turn = profile.level(params[i - 1], params[i]), height = profile.height(turn),
                 aside = params[i] - params[i - 1];
    // An edge that does not leave the surface on both sides may lie in it.
    const bool comesAndGoes = std::abs(profile.height(std::max(turn - aside, params.front()))) > least &&
                              std::abs(profile.height(std::min(turn + aside, params.back()))) > least;
    if (std::abs(height) < kTouchDistance && comesAndGoes)
      mark(profile.at(turn));
    if (curve.GetType() < GeomAbs_BezierCurve || std::abs(height) < least)
      continue;
    // The nearest samples before and behind a dip.
    const double side = height > 0 ? -1 : 1;
    const size_t from = i > 1 && side * heights[i - 1] < 0 ? i - 2 : i - 1,
                 to = i + 1 < params.size() && side * heights[i] < 0 ? i + 1 : i;
    if (side * heights[from] < 0 || side * heights[to] < 0)
      continue;
    for (const double edge : {params[from], params[to]})
      if (const gp_Pnt end = profile.at(profile.passing(edge, turn));
          end.Distance(profile.at(edge)) > kSamePlace && end.Distance(profile.at(turn)) > kSamePlace)
        mark(end);
  }
}

using Boxed = std::vector<std::pair<TopoDS_Shape, Bnd_Box>>;

Boxed boxed(const std::vector<TopoDS_Shape>& shapes)
{
  Boxed all;
  for (const TopoDS_Shape& shape : shapes)
    all.emplace_back(shape, boxOf(shape));
  return all;
}

}   // namespace

std::vector<TopoDS_Shape> verticesAtGrazes(const std::vector<TopoDS_Shape>& bodies)
{
  std::vector<Boxed> faces;   // of each body
  for (const TopoDS_Shape& body : bodies)
    faces.push_back(boxed(entitiesOf(body, TopAbs_FACE)));
  const Boxed all = boxed(bodies);
  std::vector<TopoDS_Shape> vertices;
  for (const TopoDS_Shape& body : bodies)
    for (const TopoDS_Shape& edge : entitiesOf(body, TopAbs_EDGE))
    {
      if (BRep_Tool::Degenerated(TopoDS::Edge(edge)))
        continue;
      const BRepAdaptor_Curve curve(TopoDS::Edge(edge));
      constexpr int kSteps = 8;   // in each span
      const std::vector<double> params = eachDivided(spansOf(curve), kSteps);
      const Bnd_Box reach = boxOf(edge);
      for (size_t i = 0; i < all.size(); ++i)
        if (!all[i].first.IsSame(body) && !all[i].second.IsOut(reach))
          for (const auto& [face, box] : faces[i])
            if (!box.IsOut(reach))
              addGrazes(curve, params, TopoDS::Face(face), vertices);
    }
  return vertices;
}

}   // namespace kel
