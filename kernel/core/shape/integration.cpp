#include "integration.h"

#include "../tolerances.h"
#include "facePatch.h"
#include "quickSpline.h"
#include "shapes.h"
#include "spans.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRep_Tool.hxx>
#include <Geom2dAdaptor_Curve.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <Geom2d_Line.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <Geom_Line.hxx>
#include <Geom_Plane.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Vertex.hxx>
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

constexpr int kPoints = 8;              // Gauss points in each piece
constexpr double kLargestAngle = 1.6;   // of a piece of a circle, in radians; slightly more than a quarter turn

struct GaussRule
{
  explicit GaussRule(int points) : node(1, points), weight(1, points)
  {
    math::GaussPoints(points, node);
    math::GaussWeights(points, weight);
  }
  math_Vector node, weight;   // for the range from -1 to 1
};

template<class F>
void overPiece(const GaussRule& rule, double from, double to, F&& f)
{
  const double middle = (from + to) / 2, half = (to - from) / 2;
  for (int i = 1; i <= rule.node.Length(); ++i)
    f(middle + half * rule.node(i), half * rule.weight(i));
}

const GaussRule& fullRule()
{
  static const GaussRule& rule = *new GaussRule(kPoints);
  return rule;
}

// Returns fewer points, for estimates. On a piece of a circle they still have a relative error of only 1e-7.
const GaussRule& roughRule()
{
  static const GaussRule& rule = *new GaussRule(4);
  return rule;
}

// Returns the points for straight lines. What callers integrate is at most a polynomial of the third degree there.
const GaussRule& straightRule()
{
  static const GaussRule& rule = *new GaussRule(3);
  return rule;
}

// Three quantities at once, as coordinates: if they were added up, the error of one could hide that of another.
using Integral = std::function<gp_XYZ(double from, double to)>;

// Divides spans until the integrals over the halves of each add up to the integral over the whole, to a small share of `amount`.
// The span with the largest error is divided first, because on a rough surface the limit of divisions is reached before all agree.
std::vector<double> divided(const std::vector<double>& spans, double amount, const Integral& integral)
{
  constexpr double kAccuracy = 1e-8;
  constexpr size_t kMostDivisions = 100;
  struct Piece
  {
    double from, to;
    gp_XYZ halves[2];
    double error;
    double middle() const { return (from + to) / 2; }
    bool operator<(const Piece& other) const { return error < other.error; }
  };
  const auto pieceOf = [&](double from, double to, const gp_XYZ& whole) {
    const double middle = (from + to) / 2;
    const gp_XYZ first = integral(from, middle), second = integral(middle, to);
    return Piece{from, to, {first, second}, (first + second - whole).Modulus()};
  };
  std::priority_queue<Piece> pieces;
  for (size_t i = 1; i < spans.size(); ++i)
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

// Returns the number of pieces for an angle. The border of a faulty face may run around its surface 1e30 times. It is not divided,
// because its area is meaningless anyway.
int countArcs(double angle)
{
  constexpr double kMost = 1000;   // far more than any face needs
  const double arcs = std::ceil(angle / kLargestAngle);
  return arcs > 1 && arcs < kMost ? int(arcs) : 1;
}

// Divides a range of angles into pieces, unless it has breaks already.
std::vector<double> arcsOf(const std::vector<double>& range)
{
  return range.size() > 2 ? range : eachDivided(range, countArcs(range.back() - range.front()));
}

// Returns where a border has to be divided: at its knots, and circles and ellipses into pieces.
template<class Border>
std::vector<double> breaksOf(const Border& border)
{
  const bool isRound = border.GetType() == GeomAbs_Circle || border.GetType() == GeomAbs_Ellipse;
  return isRound ? arcsOf(spansOf(border)) : spansOf(border);
}

// Returns where a pcurve has to be divided. A straight one is also divided where it crosses a break of the surface in `direction`
// (1 for u, 2 for v). If this parameter is an angle, a curved pcurve is divided into pieces that cover at most kLargestAngle of it.
std::vector<double> breaksOf(const Geom2dAdaptor_Curve& border, int direction, const std::vector<double>& ofSurface,
                             bool isAngle)
{
  std::vector<double> breaks = breaksOf(border);
  const auto at = [&](double t) { return border.Value(t).Coord(direction); };
  const double first = breaks.front(), last = breaks.back(), start = at(first), end = at(last);
  if (border.GetType() == GeomAbs_Line && start != end)
  {
    for (double there : ofSurface)
      if ((there - start) * (there - end) < 0)
        breaks.push_back(first + (last - first) * (there - start) / (end - start));
  }
  else if (isAngle && border.GetType() != GeomAbs_Line)
    for (size_t i = 1, spans = breaks.size(); i < spans; ++i)
    {
      const double from = breaks[i - 1], to = breaks[i], middle = at((from + to) / 2);
      const double covered = std::abs(middle - at(from)) + std::abs(at(to) - middle);
      for (int part = 1, parts = countArcs(covered); part < parts; ++part)
        breaks.push_back(from + (to - from) * part * kLargestAngle / covered);
    }
  std::sort(breaks.begin(), breaks.end());
  return breaks;
}

// True if edges may end beside the vertex instead of in it, as where faces touch. The gap has to be closed for integration:
// otherwise a strip of the surface is counted that leads from the gap to the start of the parameter lines.
bool isWide(const TopoDS_Vertex& corner)
{
  return BRep_Tool::Tolerance(corner) > kJoinGap;
}

// A face, divided into pieces on which the Gauss points suffice. By Green's theorem, the integral over the face is one along its
// loops: at each of their points, it takes the integral along the parameter line that leads there from a common start. These are
// lines along u. On cylinders, cones and extruded surfaces they are lines along v, which are straight and need few points.
class DividedFace
{
public:
  DividedFace(const TopoDS_Face& face, bool isRough)
    : m_face(TopoDS::Face(face.Oriented(TopAbs_FORWARD))), m_surface(m_face),
      m_side(face.Orientation() == TopAbs_REVERSED ? -1 : 1), m_rule(isRough ? roughRule() : fullRule()),
      m_isSimple(isRough || m_surface.GetType() <= GeomAbs_Torus),
      m_hasStraightLines(m_surface.GetType() == GeomAbs_Cylinder || m_surface.GetType() == GeomAbs_Cone ||
                         m_surface.GetType() == GeomAbs_SurfaceOfExtrusion),
      m_along(spansOf(m_surface, !m_hasStraightLines)), m_across(spansOf(m_surface, m_hasStraightLines))
  {
    if (m_surface.GetType() == GeomAbs_SurfaceOfRevolution)
    {
      const GeomAdaptor_Surface whole(BRep_Tool::Surface(m_face));
      m_outline = whole.BasisCurve();
      m_axis = whole.AxeOfRevolution();
    }
    if (const auto spline = Handle(Geom_BSplineSurface)::DownCast(BRep_Tool::Surface(m_face)); !spline.IsNull())
      if (!m_spline.emplace(spline, std::array{m_along, m_across}).hasStrips())
        m_spline.reset();
    if (m_isSimple)   // then the pieces are known beforehand
    {
      if (m_hasStraightLines ? m_surface.IsVPeriodic() : m_surface.IsUPeriodic())
        m_along = arcsOf(m_along);
      if (m_hasStraightLines ? m_surface.IsUPeriodic() : m_surface.IsVPeriodic())
        m_across = arcsOf(m_across);
      return;
    }
    constexpr int kLines = 5;
    // Smallest value of m_amount, as a share of the squared size. Without it, a face without area would never count as accurate.
    constexpr double kThinnest = 1e-4;
    const double width = m_across.back() - m_across.front();
    m_centre = pointAt((m_along.front() + m_along.back()) / 2, m_across.front() + width / 2);
    for (double along : {m_along.front(), m_along.back()})
      for (double across : {m_across.front(), m_across.back()})
        m_reach = std::max(m_reach, m_centre.Distance(pointAt(along, across)));
    const Integral overLines = [&](double from, double to) {
      return testIntegrals([&](const AddSample& add) {
        for (int i = 0; i < kLines; ++i)
          Line(*this, m_across.front() + width * i / (kLines - 1)).add(from, to, width / kLines, add);
      });
    };
    for (size_t i = 1; i < m_along.size(); ++i)
      m_amount += overLines(m_along[i - 1], m_along[i]).Modulus();
    m_amount = std::max(m_amount, kThinnest * m_reach * m_reach);
    m_along = divided(m_along, m_amount, overLines);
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
      if (staysOnLine(border))
        continue;
      const double sense = edge.Orientation() == TopAbs_FORWARD ? 1 : -1;
      std::vector<double> breaks =
        breaksOf(border, m_hasStraightLines ? 1 : 2, m_across,
                 m_surface.GetType() != GeomAbs_Plane && m_surface.GetType() <= GeomAbs_Torus);
      if (!m_isSimple)
        breaks = divided(breaks, m_amount, [&](double from, double to) {
          return testIntegrals([&](const AddSample& take) { besideBorder(border, from, to, sense, take); });
        });
      for (size_t i = 1; i < breaks.size(); ++i)
        besideBorder(border, breaks[i - 1], breaks[i], sense, add);
      besideGap(border, first, TopExp::FirstVertex(edge), -sense, add);
      besideGap(border, last, TopExp::LastVertex(edge), sense, add);
    }
  }

private:
  // Returns integrals that need as many pieces as any that callers may ask for: the area, the flux, and the second moment of the
  // flux, relative to the centre of the face.
  template<class F>
  gp_XYZ testIntegrals(F&& integrateWith) const
  {
    static const gp_Dir aslant(2, 3, 4);   // a direction in which few bodies are symmetric
    gp_XYZ sum;
    integrateWith([&](const gp_Pnt& point, const gp_Vec& normal, double weight) {
      const gp_Vec fromCentre = gp_Vec(m_centre, point) / m_reach;
      const double through = fromCentre.Dot(normal), aside = fromCentre.Dot(aslant);
      sum += gp_XYZ(normal.Magnitude(), through, through * aside * aside) * weight;
    });
    return sum;
  }

  // True if a border runs along a parameter line, so that it adds nothing to the integral. A spline that was fitted to such a line
  // misses it by a tiny distance, which would take as long to integrate as the whole face.
  bool staysOnLine(const Geom2dAdaptor_Curve& border) const
  {
    if (border.GetType() != GeomAbs_BSplineCurve)
      return false;
    const Handle(Geom2d_BSplineCurve) spline = border.BSpline();
    double low = INFINITY, high = -INFINITY;
    for (int i = 1; i <= spline->NbPoles(); ++i)
    {
      const double across = spline->Pole(i).Coord(m_hasStraightLines ? 1 : 2);
      low = std::min(low, across);
      high = std::max(high, across);
    }
    return high - low < kRounding * (m_across.back() - m_across.front());
  }

  gp_Pnt pointAt(double along, double across) const
  {
    return m_hasStraightLines ? m_surface.Value(across, along) : m_surface.Value(along, across);
  }

  // A parameter line of the surface. If it is straight, or a circle around an axis, all its points are computed from one.
  class Line
  {
  public:
    Line(const DividedFace& face, double across) : m_face(face), m_across(across)
    {
      gp_Vec bend;
      if (face.m_hasStraightLines)
        face.m_surface.D2(across, 0, m_start, m_step, m_rise, bend, bend, m_spread);
      else if (!face.m_outline.IsNull())
        face.m_outline->D1(across, m_start, m_step);
    }

    void add(double from, double to, double weight, const AddSample& add) const
    {
      std::optional<QuickSpline::Strip> strip;
      if (m_face.m_spline)
        strip = m_face.m_spline->stripAt((from + to) / 2, m_across);
      overPiece(m_face.m_hasStraightLines ? straightRule() : m_face.m_rule, from, to, [&](double along, double w) {
        gp_Pnt point;
        gp_Vec du, dv;
        if (strip)
          strip->at(along, point, du, dv);
        else if (m_face.m_hasStraightLines)
        {
          point = m_start.Translated(m_rise * along);
          du = m_step + m_spread * along;
          dv = m_rise;
        }
        else if (m_face.m_outline.IsNull())
          m_face.m_surface.D1(along, m_across, point, du, dv);
        else
          turn(along, point, du, dv);
        add(point, m_face.m_side * du.Crossed(dv), weight * w);
      });
    }

  private:
    void turn(double angle, gp_Pnt& point, gp_Vec& du, gp_Vec& dv) const
    {
      const gp_XYZ axis = m_face.m_axis.Direction().XYZ(), centre = m_face.m_axis.Location().XYZ();
      const double sine = std::sin(angle), cosine = std::cos(angle);
      const auto turned = [&](const gp_XYZ& vector) {
        return vector * cosine + axis.Crossed(vector) * sine + axis * (axis.Dot(vector) * (1 - cosine));
      };
      const gp_XYZ out = turned(m_start.XYZ() - centre);
      point = centre + out;
      du = axis.Crossed(out);
      dv = turned(m_step.XYZ());
    }

    const DividedFace& m_face;
    double m_across;
    gp_Pnt m_start;            // of a straight line: where v is 0; of a circle: where the profile crosses it
    gp_Vec m_step;             // derivative across the lines, at the start
    gp_Vec m_rise, m_spread;   // of a straight line: its derivative, and how m_step changes along it
  };

  void besideBorder(const Geom2dAdaptor_Curve& border, double from, double to, double sense, const AddSample& add) const
  {
    overPiece(m_rule, from, to, [&](double t, double weight) {
      gp_Pnt2d at;
      gp_Vec2d step;
      border.D1(t, at, step);
      const double w = sense * weight * (m_hasStraightLines ? -step.X() : step.Y());
      const double end = m_hasStraightLines ? at.Y() : at.X();
      double done = m_along.front();
      if (w == 0 || end == done)
        return;
      const Line line(*this, m_hasStraightLines ? at.X() : at.Y());
      for (double next : m_along)
        if (next > done && next < end)
        {
          line.add(done, next, w, add);
          done = next;
        }
      line.add(done, end, w, add);
    });
  }

  // True if a step in the tangent plane, from the end of a border to its vertex, ends farther from the vertex than it began. This
  // happens if the surface is almost folded there.
  bool isFoldedAt(const TopoDS_Vertex& corner) const
  {
    const gp_Pnt2d from = BRep_Tool::Parameters(corner, m_face);   // the same for both borders that end there
    const auto [place, du, dv] = tangentPlaneAt(m_surface, from);
    const gp_Vec gap(place, BRep_Tool::Pnt(corner));
    const std::optional<gp_Vec2d> step = parameterStep(du, dv, gap);
    if (!step)
      return false;
    const gp_Pnt2d end = from.Translated(*step);
    return m_surface.Value(end.X(), end.Y()).Distance(BRep_Tool::Pnt(corner)) > gap.Magnitude() + kJoinGap;
  }

  // Adds the gap between the end of a border and its vertex, as if a straight line closed it.
  void besideGap(const Geom2dAdaptor_Curve& border, double end, const TopoDS_Vertex& corner, double sense,
                 const AddSample& add) const
  {
    if (!isWide(corner))
      return;
    const gp_Pnt2d from = border.Value(end);
    const auto [place, du, dv] = tangentPlaneAt(m_surface, from);
    const gp_Vec gap(place, BRep_Tool::Pnt(corner)), normal = du.Crossed(dv);
    if (normal.Magnitude() < kSmoothAngle * du.Magnitude() * dv.Magnitude())
      return;   // two borders of the surface are tangent to each other here
    // Near a pole, even a tiny gap would lead far around it, or even beyond the surface.
    const auto middle = tangentPlaneAt(m_surface, {(m_surface.FirstUParameter() + m_surface.LastUParameter()) / 2,
                                                   (m_surface.FirstVParameter() + m_surface.LastVParameter()) / 2});
    if (du.Magnitude() < kStepAside * middle.du.Magnitude() || dv.Magnitude() < kStepAside * middle.dv.Magnitude())
      return;
    const gp_Vec2d step = gp_Vec2d(gap.Crossed(dv).Dot(normal), du.Crossed(gap).Dot(normal)) / normal.SquareMagnitude();
    const double length = step.Magnitude();
    if (length > 0 && std::abs(step.X()) <= m_surface.LastUParameter() - m_surface.FirstUParameter() &&
        std::abs(step.Y()) <= m_surface.LastVParameter() - m_surface.FirstVParameter() && !isFoldedAt(corner))
      besideBorder(Geom2dAdaptor_Curve(new Geom2d_Line(from, step)), 0, length, sense, add);
  }

  TopoDS_Face m_face;
  BRepAdaptor_Surface m_surface;
  double m_side;
  const GaussRule& m_rule;
  bool m_isSimple, m_hasStraightLines;
  std::vector<double> m_along, m_across;   // breaks between pieces, along the lines and across them
  Handle(Adaptor3d_Curve) m_outline;       // profile of a surface of revolution, null for others
  gp_Ax1 m_axis;
  std::optional<QuickSpline> m_spline;

  double m_amount = 0;   // approximate size of the test integrals
  gp_Pnt m_centre;
  double m_reach = gp::Resolution();
};

// True if the Gauss points are exact on every span of the curve. They are not on a rational spline, which may go half around a
// circle in one span.
bool isPolynomial(const BRepAdaptor_Curve& curve)
{
  const GeomAbs_CurveType type = curve.GetType();
  return type == GeomAbs_Line || type == GeomAbs_Parabola ||
         ((type == GeomAbs_BSplineCurve || type == GeomAbs_BezierCurve) && !curve.IsRational() &&
          curve.Degree() <= kPoints);
}

// Integrates over a plane face. No surface has to be evaluated: the loops are followed in space, and across the plane three points
// are exact up to the fifth power.
void integrateFlat(const TopoDS_Face& face, const gp_Ax3& frame, const AddSample& add)
{
  const gp_XYZ x = frame.XDirection().XYZ(), y = frame.YDirection().XYZ();
  const gp_Vec normal = x.Crossed(y) * (face.Orientation() == TopAbs_REVERSED ? -1 : 1);
  std::optional<gp_XYZ> origin;   // a point of the face; differences from it lose no digits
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
      const Integral amountBeside = [&](double from, double to) {
        double sum = 0;
        overPiece(fullRule(), from, to, [&](double t, double weight) {
          const auto [at, step] = tangentAt(border, t);
          sum += weight * step.XYZ().Dot(y) * (at.XYZ() - *origin).Dot(x);
        });
        return gp_XYZ(sum, 0, 0);
      };
      double amount = gp::Resolution();
      for (size_t i = 1; i < breaks.size(); ++i)
        amount += amountBeside(breaks[i - 1], breaks[i]).Modulus();
      breaks = divided(breaks, amount, amountBeside);
    }
    const auto beside = [&](const Adaptor3d_Curve& line, double from, double to, double sign) {
      overPiece(fullRule(), from, to, [&](double t, double weight) {
        const auto [at, step] = tangentAt(line, t);
        const gp_XYZ offset = at.XYZ() - *origin;
        const double w = sign * weight * step.XYZ().Dot(y);
        if (w != 0)
          overPiece(straightRule(), 0, offset.Dot(x),
                    [&](double u, double share) { add(*origin + x * u + y * offset.Dot(y), normal, w * share); });
      });
    };
    for (size_t i = 1; i < breaks.size(); ++i)
      beside(border, breaks[i - 1], breaks[i], sense);
    const auto besideGap = [&](double end, const TopoDS_Vertex& corner, double sign) {
      const gp_Vec gap(border.Value(end), BRep_Tool::Pnt(corner));
      if (const double length = isWide(corner) ? gap.Magnitude() : 0; length > gp::Resolution())
        beside(GeomAdaptor_Curve(new Geom_Line(border.Value(end), gap)), 0, length, sign);
    };
    besideGap(breaks.front(), TopExp::FirstVertex(edge), -sense);
    besideGap(breaks.back(), TopExp::LastVertex(edge), sense);
  }
}

}   // namespace

static void integrate(const TopoDS_Face& face, const AddSample& add, bool isRough)
{
  TopLoc_Location place;
  const Handle(Geom_Plane) plane = Handle(Geom_Plane)::DownCast(BRep_Tool::Surface(face, place));
  if (plane.IsNull())
    return DividedFace(face, isRough).integrate(add);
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
  const std::vector<double> params = sampleParams(curve, kPiecesInSpan);
  for (size_t i = 1; i < params.size(); ++i)
    overPiece(fullRule(), params[i - 1], params[i], [&](double param, double weight) {
      const auto [point, along] = tangentAt(curve, param);
      add(point, weight * along.Magnitude());
    });
}

}   // namespace kel
