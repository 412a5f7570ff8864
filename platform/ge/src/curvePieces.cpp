/*
 * Cuts a curve into parts that are simple enough to search one by one. The constructor first
 * flattens chains within chains into pieces, each with a linear map from its own parameter to that
 * of the whole curve, then divides the pieces into parts: lines and circular arcs stay whole, and
 * other curves become Bezier spans with a box around each. Parts point to their pieces, and pieces
 * to the caller's curve, so both must outlive them.
 */
#include "curvePieces.h"

#include <GeomConvert_BSplineCurveToBezierCurve.hxx>
#include <Geom_BezierCurve.hxx>
#include <TColStd_Array1OfReal.hxx>

#include "curveSearch.h"
#include "geOcct.h"
#include "geUtil.h"
#include "nurb.h"

namespace vxge {
namespace {
// The largest angle of a span. At half a turn the end tangents would be parallel, and the middle control point at
// infinity.
constexpr double kQuarterTurn = 1.5707963267948966;

// Divides an arc into rational Bezier spans that follow it exactly. The middle control point is the corner between the
// tangents at both ends, weighted by the cosine of half the angle.
std::vector<Bezier> arcSpans(const VxGeCurve3d& arc, double lower, double upper)
{
  std::vector<Bezier> spans;
  // Subtracting 1e-9 keeps rounding from adding a span. A full turn gives 4 spans with `half` at
  // an eighth of a turn, so the middle weight is about 0.707.
  const int count = std::max(1, static_cast<int>(std::ceil((upper - lower) / kQuarterTurn - 1e-9)));
  const double half = 0.5 * (upper - lower) / count;
  for (int i = 0; i < count; ++i)
  {
    const double from = lower + 2 * half * i;
    const double to = i + 1 < count ? from + 2 * half : upper;
    VxGePoint3d start;
    VxGeVector3d tangent;
    arc.evaluate(from, start, &tangent, 1);
    // The parameter is an angle, so on a circle the derivative is as long as the radius, and the
    // corner lies radius times tan(half) along the tangent. For radius 2 and a quarter turn from
    // (2, 0), it is (2, 2).
    spans.emplace_back(std::vector<VxGePoint3d>{start, start + tangent * std::tan(half), arc.evalPoint(to)},
                       std::vector<double>{1.0, std::cos(half), 1.0}, from, to);
  }
  return spans;
}

// Converts a spline into one Bezier span per knot interval. The knots become the limits of the
// spans, so parameters stay those of the spline: knots 0, 1 and 3 give spans 0 to 1 and 1 to 3. An
// invalid spline gives none.
std::vector<Bezier> splineSpans(const VxGeNurbCurve3d& spline)
{
  return guarded(std::vector<Bezier>(), [&] {
    std::vector<Bezier> spans;
    if (!spline.isValid())
      return spans;
    GeomConvert_BSplineCurveToBezierCurve converter(spline.spline()->curve);
    TColStd_Array1OfReal knots(1, converter.NbArcs() + 1);
    converter.Knots(knots);
    for (int i = 1; i <= converter.NbArcs(); ++i)
    {
      const Handle(Geom_BezierCurve) arc = converter.Arc(i);
      std::vector<VxGePoint3d> points;
      std::vector<double> weights;
      for (int k = 1; k <= arc->NbPoles(); ++k)
      {
        points.push_back(fromGp(arc->Pole(k)));
        // The weights stay empty for a span that is not rational.
        if (arc->IsRational())
          weights.push_back(arc->Weight(k));
      }
      spans.emplace_back(std::move(points), std::move(weights), knots(i), knots(i + 1));
    }
    return spans;
  });
}

Box boxOf(const VxGeCurve3d& curve)
{
  Box box;
  curve.boundBlock().getMinMaxPoints(box.low, box.high);
  return box;
}

bool isArc(const VxGeCurve3d& curve)
{
  return curve.type() == VxGe::kCircArc3d || curve.type() == VxGe::kEllipArc3d;
}

void cutForward(const Bezier& span, double reach, std::vector<Bezier>& pieces)
{
  // Halving ends when the span runs forward, when its box is no larger than `reach`, or when no
  // double is left strictly between its limits. The last condition guarantees that the recursion
  // ends. First halves are stored first, which keeps the order along the curve.
  if (span.runsForward() || !(span.box().size() > reach) || !(span.middle() > span.from() && span.middle() < span.to()))
  {
    pieces.push_back(span);
    return;
  }
  const auto halves = span.halves();
  cutForward(halves.first, reach, pieces);
  cutForward(halves.second, reach, pieces);
}
}   // namespace

double Part::nearestTo(const VxGePoint3d& point) const
{
  if (hasFormula())
  {
    double t = 0;
    piece->curve->closestPointTo(point, &t);
    return t;
  }
  VxArray<double> bounds;
  // The number of stretches grows with the degree: degree 3 gives 2, degree 5 gives 3. The
  // distance is measured to the curve itself, even if the span only approximates it.
  const int pieces = 1 + span.degree() / 2;   // each is sampled several times
  for (int i = 0; i <= pieces; ++i)
    bounds.append(i == pieces ? to : from + (to - from) * i / pieces);
  return paramOfMinimum(bounds, 0.0, [&](double t) { return distanceProbe(*piece->curve, t, point); });
}

// Gives the part as Bezier spans. `around` matters only for lines and rays, whose infinite ends
// are cut at this box; one that misses the box gives no spans.
std::vector<Bezier> Part::spans(const Box& around) const
{
  if (!hasFormula())
    return {span};
  if (isArc(*piece->curve))
    return arcSpans(*piece->curve, from, to);
  double low = from, high = to;
  if (!std::isfinite(low) || !std::isfinite(high))
  {
    // Enlarge the box a little, so that a curve that ends on its side does not end exactly where the line is cut.
    const double margin = 0.01 * around.size();
    const double box[6] = {around.low.x - margin,  around.low.y - margin,  around.low.z - margin,
                           around.high.x + margin, around.high.y + margin, around.high.z + margin};
    VxGePoint3d start = piece->pointAt(0), end = piece->pointAt(1);
    if (!clipLine3D(box, start, end, std::isfinite(low) ? 1 : 0))
      return {};
    // Clipping moves the points but not the parameters, so these are found again from the points.
    low = nearestTo(start);
    high = nearestTo(end);
  }
  return {Bezier({piece->pointAt(low), piece->pointAt(high)}, {}, low, high)};
}

CurvePieces::CurvePieces(const VxGeCurve3d& curve) : m_curve(curve)
{
  VxGeInterval interval;
  if (!curve.getInterval(interval))
    return;
  m_lower = interval.lowerBound();
  m_upper = interval.upperBound();
  addPieces(curve, 0.0, 1.0);
  // Parts store the addresses of pieces, so the list of pieces must be complete before the first
  // part is made.
  for (const CurvePiece& piece : m_pieces)
    addParts(piece);
}

void CurvePieces::closeWithin(double reach)
{
  // A period of 0 stands for an open curve.
  m_period = m_curve.isClosed(VxGeTol(reach)) ? m_upper - m_lower : 0.0;
}

void CurvePieces::addPieces(const VxGeCurve3d& curve, double offset, double rate)
{
  VxGeInterval interval;
  if (!curve.getInterval(interval))
    return;
  if (curve.type() != VxGe::kCompositeCurve3d)
  {
    m_pieces.push_back({&curve, interval.lowerBound(), interval.upperBound(), offset, rate});
    return;
  }
  const auto& chain = static_cast<const VxGeCompositeCurve3d&>(curve);
  for (int i = 0; i < chain.count(); ++i)
  {
    VxGeInterval own;
    // Pieces without length are left out, because the rate below divides by the length.
    if (!chain.at(i)->getInterval(own) || !(own.length() > 0))
      continue;
    const double start = chain.localToGlobal(i, own.lowerBound());
    const double ownRate = (chain.localToGlobal(i, own.upperBound()) - start) / own.length();
    // Combines both maps, so that `offset + rate * t` leads from the piece straight to the whole
    // curve. A piece from 2 to 4 that fills 10 to 11 of an outermost chain has rate 0.5 and offset
    // 9, and its end 4 gives 11.
    addPieces(*chain.at(i), offset + rate * (start - ownRate * own.lowerBound()), rate * ownRate);
  }
}

void CurvePieces::addParts(const CurvePiece& piece)
{
  Part part;
  part.piece = &piece;
  part.from = piece.lower;
  part.to = piece.upper;
  if (piece.curve->isKindOf(VxGe::kLinearEnt3d) || piece.curve->type() == VxGe::kCircArc3d)
  {
    part.box = boxOf(*piece.curve);
    m_parts.push_back(part);
    return;
  }
  std::vector<Bezier> spans;
  if (isArc(*piece.curve))
    spans = arcSpans(*piece.curve, piece.lower, piece.upper);
  else if (piece.curve->isKindOf(VxGe::kSplineEnt3d))
    spans = splineSpans(static_cast<const VxGeNurbCurve3d&>(*piece.curve));
  else
  {
    // The remaining kinds are approximated by a spline. The permitted deviation depends on the
    // size, 0.002 for a box of size 200, and is kept in the part.
    part.slack = 1e-5 * boxOf(*piece.curve).size();
    spans = splineSpans(VxGeNurbCurve3d(*piece.curve, part.slack));
  }
  for (Bezier& span : spans)
  {
    // The limits and the box must be read before the span is moved away. Piece and slack are the
    // same for all spans.
    part.from = span.from();
    part.to = span.to();
    part.box = span.box();
    part.span = std::move(span);
    m_parts.push_back(part);
  }
}

// Gives 0 for a curve without parts and for one with an infinite part, so 0 means that there is no
// usable size.
double CurvePieces::size() const
{
  Box whole;
  for (const Part& part : m_parts)
  {
    if (!std::isfinite(part.box.size()))
      return 0.0;
    whole.extend(part.box.low);
    whole.extend(part.box.high);
  }
  return m_parts.empty() ? 0.0 : whole.size();
}

std::vector<Part> CurvePieces::partsRunningForward(double reach) const
{
  std::vector<Part> parts;
  for (const Part& part : m_parts)
  {
    if (part.hasFormula())
    {
      parts.push_back(part);
      continue;
    }
    std::vector<Bezier> spans;
    cutForward(part.span, reach, spans);
    for (Bezier& span : spans)
    {
      // The copy keeps the piece and the slack, and only the limits, box and span are replaced.
      // The piece still belongs to this object.
      Part shorter = part;
      shorter.from = span.from();
      shorter.to = span.to();
      shorter.box = span.box();
      shorter.span = std::move(span);
      parts.push_back(std::move(shorter));
    }
  }
  return parts;
}
}   // namespace vxge
