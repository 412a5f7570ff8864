#include "integration.h"

#include "spans.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRep_Tool.hxx>
#include <Geom2dAdaptor_Curve.hxx>
#include <Geom_Plane.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <math.hxx>
#include <math_Vector.hxx>

#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>
#include <queue>
#include <vector>

namespace kel {

namespace {

constexpr int kPoints = 8;              // in each piece
constexpr double kLargestAngle = 1.6;   // a piece of a circle; a little more than a quarter

struct GaussRule
{
  explicit GaussRule(int points) : node(1, points), weight(1, points)
  {
    math::GaussPoints(points, node);
    math::GaussWeights(points, weight);
  }
  math_Vector node, weight;   // on -1 … 1
};

template<class F>
void overPiece(const GaussRule& rule, double from, double to, F&& f)
{
  const double middle = (from + to) / 2, half = (to - from) / 2;
  for (int i = 1; i <= rule.node.Length(); i++)
    f(middle + half * rule.node(i), half * rule.weight(i));
}

const GaussRule& fullRule()
{
  static const GaussRule rule(kPoints);
  return rule;
}

// Divides spans until the halves of each agree with the whole, to a small share of what the face amounts to. Those that agree
// least come first: on a surface that is rough all over there is no end to it.
using Integral = std::function<double(double from, double to)>;

std::vector<double> divided(const std::vector<double>& spans, double amount, const Integral& integral)
{
  constexpr double kAccuracy = 1e-8;
  constexpr size_t kMostDivisions = 100;
  struct Piece
  {
    double from, to, halves[2], error;
    double middle() const { return (from + to) / 2; }
    bool operator<(const Piece& other) const { return error < other.error; }
  };
  const auto pieceOf = [&](double from, double to, double whole) {
    const double middle = (from + to) / 2, first = integral(from, middle), second = integral(middle, to);
    return Piece{from, to, {first, second}, std::abs(first + second - whole)};
  };
  std::priority_queue<Piece> pieces;
  for (size_t i = 1; i < spans.size(); i++)
    pieces.push(pieceOf(spans[i - 1], spans[i], integral(spans[i - 1], spans[i])));
  std::vector<double> breaks = spans;
  while (!pieces.empty() && pieces.top().error > kAccuracy * amount && breaks.size() < spans.size() + kMostDivisions)
  {
    const Piece rough = pieces.top();
    pieces.pop();
    breaks.push_back(rough.middle());
    pieces.push(pieceOf(rough.from, rough.middle(), rough.halves[0]));
    pieces.push(pieceOf(rough.middle(), rough.to, rough.halves[1]));
  }
  std::sort(breaks.begin(), breaks.end());
  return breaks;
}

std::vector<double> arcsOf(const std::vector<double>& range)
{
  const int arcs = int(std::ceil((range.back() - range.front()) / kLargestAngle));
  std::vector<double> breaks;
  for (int i = 0; i <= arcs; i++)
    breaks.push_back(range.front() + (range.back() - range.front()) * i / arcs);
  return breaks;
}

// Where a border has to be divided: at its own knots, and in arcs.
template<class Border>
std::vector<double> breaksOf(const Border& border)
{
  std::vector<double> breaks = spansOf(border);
  const double first = breaks.front(), last = breaks.back();
  if (border.GetType() == GeomAbs_Circle || border.GetType() == GeomAbs_Ellipse)
  {
    const int parts = std::max(1, int(std::ceil((last - first) / kLargestAngle)));
    for (int part = 1; part < parts; part++)
      breaks.push_back(first + (last - first) * part / parts);
  }
  std::sort(breaks.begin(), breaks.end());
  return breaks;
}

// Also where a straight border crosses a break of v.
std::vector<double> breaksOf(const Geom2dAdaptor_Curve& border, const std::vector<double>& breaksOfV)
{
  std::vector<double> breaks = breaksOf(border);
  const double first = breaks.front(), last = breaks.back();
  const double start = border.Value(first).Y(), end = border.Value(last).Y();
  if (border.GetType() == GeomAbs_Line && start != end)
    for (double v : breaksOfV)
      if ((v - start) * (v - end) < 0)
        breaks.push_back(first + (last - first) * (v - start) / (end - start));
  std::sort(breaks.begin(), breaks.end());
  return breaks;
}

// A face cut into pieces on which the points suffice. By Green's theorem the integral over it is that of dv along its
// borders, each time over u from a common start.
class Ground
{
public:
  Ground(const TopoDS_Face& face, bool isRough)
    : m_face(TopoDS::Face(face.Oriented(TopAbs_FORWARD))), m_surface(m_face),
      m_side(face.Orientation() == TopAbs_REVERSED ? -1 : 1),
      m_isSimple(isRough || m_surface.GetType() <= GeomAbs_Torus), m_us(spansOf(m_surface, true)),
      m_vs(spansOf(m_surface, false))
  {
    if (m_isSimple)   // then the pieces are known beforehand
    {
      if (m_surface.IsUPeriodic())
        m_us = arcsOf(m_us);
      if (m_surface.IsVPeriodic())
        m_vs = arcsOf(m_vs);
      return;
    }
    constexpr int kLines = 5;
    constexpr double kThinnest = 1e-4;   // a share of a face without area can be found nowhere
    const double height = m_vs.back() - m_vs.front();
    m_centre = m_surface.Value((m_us.front() + m_us.back()) / 2, m_vs.front() + height / 2);
    for (double u : {m_us.front(), m_us.back()})
      for (double v : {m_vs.front(), m_vs.back()})
        m_reach = std::max(m_reach, m_centre.Distance(m_surface.Value(u, v)));
    const Integral overLines = [&](double from, double to) {
      return sound([&](const AddSample& add) {
        for (int i = 0; i < kLines; i++)
          overLine(from, to, m_vs.front() + height * i / (kLines - 1), height / kLines, add);
      });
    };
    for (size_t i = 1; i < m_us.size(); i++)
      m_amount += std::abs(overLines(m_us[i - 1], m_us[i]));
    m_amount = std::max(m_amount, kThinnest * m_reach * m_reach);
    m_us = divided(m_us, m_amount, overLines);
  }

  void integrate(const AddSample& add) const
  {
    for (TopExp_Explorer walk(m_face, TopAbs_EDGE); walk.More(); walk.Next())
    {
      const TopoDS_Edge& edge = TopoDS::Edge(walk.Current());
      if (edge.Orientation() != TopAbs_FORWARD && edge.Orientation() != TopAbs_REVERSED)
        continue;
      double first, last;
      const Handle(Geom2d_Curve) curve = BRep_Tool::CurveOnSurface(edge, m_face, first, last);
      if (curve.IsNull() || !(first < last))
        continue;
      const Geom2dAdaptor_Curve border(curve, first, last);
      const double sense = edge.Orientation() == TopAbs_FORWARD ? 1 : -1;
      std::vector<double> breaks = breaksOf(border, m_vs);
      if (!m_isSimple)
        breaks = divided(breaks, m_amount, [&](double from, double to) {
          return sound([&](const AddSample& take) { besideBorder(border, from, to, sense, take); });
        });
      for (size_t i = 1; i < breaks.size(); i++)
        besideBorder(border, breaks[i - 1], breaks[i], sense, add);
    }
  }

private:
  // An integral as hard to find as any that callers may ask for: of the area, and the flux as seen from near by.
  template<class F>
  double sound(F&& integrateWith) const
  {
    double sum = 0;
    integrateWith([&](const gp_Pnt& point, const gp_Vec& normal, double weight) {
      sum += weight * (normal.Magnitude() + gp_Vec(m_centre, point).Dot(normal) / m_reach);
    });
    return sum;
  }

  void overLine(double from, double to, double v, double weight, const AddSample& add) const
  {
    overPiece(fullRule(), from, to, [&](double u, double w) {
      gp_Pnt point;
      gp_Vec du, dv;
      m_surface.D1(u, v, point, du, dv);
      add(point, m_side * du.Crossed(dv), weight * w);
    });
  }

  void besideBorder(const Geom2dAdaptor_Curve& border, double from, double to, double sense, const AddSample& add) const
  {
    overPiece(fullRule(), from, to, [&](double t, double weight) {
      gp_Pnt2d at;
      gp_Vec2d step;
      border.D1(t, at, step);
      const double w = sense * weight * step.Y();
      double done = m_us.front();
      if (w == 0 || at.X() == done)
        return;
      for (double next : m_us)
        if (next > done && next < at.X())
        {
          overLine(done, next, at.Y(), w, add);
          done = next;
        }
      overLine(done, at.X(), at.Y(), w, add);
    });
  }

  TopoDS_Face m_face;
  BRepAdaptor_Surface m_surface;
  double m_side;
  bool m_isSimple;
  std::vector<double> m_us, m_vs;   // where pieces meet

  double m_amount = 0;   // of what is sounded, roughly
  gp_Pnt m_centre;
  double m_reach = gp::Resolution();
};

// Whether the points suffice for every span. A rational spline may go half around a circle in one.
bool isPolynomial(const BRepAdaptor_Curve& curve)
{
  const GeomAbs_CurveType type = curve.GetType();
  return type == GeomAbs_Line || type == GeomAbs_Parabola ||
         ((type == GeomAbs_BSplineCurve || type == GeomAbs_BezierCurve) && !curve.IsRational() &&
          curve.Degree() <= kPoints);
}

// The same on a plane, where nothing has to be looked up on the surface: borders are followed in space, and across a plane
// few points are exact up to the fifth power.
void integrateFlat(const TopoDS_Face& face, const gp_Ax3& frame, const AddSample& add)
{
  static const GaussRule across(3);
  const gp_XYZ x = frame.XDirection().XYZ(), y = frame.YDirection().XYZ();
  const gp_Vec normal = x.Crossed(y) * (face.Orientation() == TopAbs_REVERSED ? -1 : 1);
  std::optional<gp_XYZ> origin;   // near by, for exact sums
  for (TopExp_Explorer walk(face.Oriented(TopAbs_FORWARD), TopAbs_EDGE); walk.More(); walk.Next())
  {
    const TopoDS_Edge& edge = TopoDS::Edge(walk.Current());
    if (edge.Orientation() != TopAbs_FORWARD && edge.Orientation() != TopAbs_REVERSED)
      continue;
    const double sense = edge.Orientation() == TopAbs_FORWARD ? 1 : -1;
    const BRepAdaptor_Curve border(edge);
    std::vector<double> breaks = breaksOf(border);
    if (!origin)
      origin = border.Value(breaks.front()).XYZ();
    if (border.GetType() != GeomAbs_Circle && border.GetType() != GeomAbs_Ellipse && !isPolynomial(border))
    {
      const Integral beside = [&](double from, double to) {
        double sum = 0;
        overPiece(fullRule(), from, to, [&](double t, double weight) {
          gp_Pnt at;
          gp_Vec step;
          border.D1(t, at, step);
          sum += weight * step.XYZ().Dot(y) * (at.XYZ() - *origin).Dot(x);
        });
        return sum;
      };
      double amount = gp::Resolution();
      for (size_t i = 1; i < breaks.size(); i++)
        amount += std::abs(beside(breaks[i - 1], breaks[i]));
      breaks = divided(breaks, amount, beside);
    }
    for (size_t i = 1; i < breaks.size(); i++)
      overPiece(fullRule(), breaks[i - 1], breaks[i], [&](double t, double weight) {
        gp_Pnt at;
        gp_Vec step;
        border.D1(t, at, step);
        const gp_XYZ offset = at.XYZ() - *origin;
        const double w = sense * weight * step.XYZ().Dot(y);
        if (w != 0)
          overPiece(across, 0, offset.Dot(x),
                    [&](double u, double share) { add(*origin + x * u + y * offset.Dot(y), normal, w * share); });
      });
  }
}

}   // namespace

static void integrate(const TopoDS_Face& face, const AddSample& add, bool isRough)
{
  TopLoc_Location place;
  const Handle(Geom_Plane) plane = Handle(Geom_Plane)::DownCast(BRep_Tool::Surface(face, place));
  if (plane.IsNull())
    return Ground(face, isRough).integrate(add);
  integrateFlat(face, plane->Position().Transformed(place.Transformation()), add);
}

void integrate(const TopoDS_Face& face, const AddSample& add)
{
  integrate(face, add, false);
}

void integrateRoughly(const TopoDS_Face& face, const AddSample& add)
{
  integrate(face, add, true);
}

void integrate(const TopoDS_Edge& edge, const std::function<void(const gp_Pnt& point, double weight)>& add)
{
  constexpr int kPiecesInSpan = 8;
  const BRepAdaptor_Curve curve(edge);
  const std::vector<double> params = alongSpans(curve, kPiecesInSpan);
  for (size_t i = 1; i < params.size(); i++)
    overPiece(fullRule(), params[i - 1], params[i], [&](double param, double weight) {
      gp_Pnt point;
      gp_Vec along;
      curve.D1(param, point, along);
      add(point, weight * along.Magnitude());
    });
}

}   // namespace kel
