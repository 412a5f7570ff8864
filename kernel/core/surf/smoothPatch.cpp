#include "patchWays.h"
#include "pathFrames.h"
#include "plate.h"
#include "spans.h"
#include "tolerances.h"

#include "../shape/shapes.h"
#include "../shape/splines.h"
#include "../shape/wires.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_Copy.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_Line.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <Precision.hxx>
#include <ShapeFix_ShapeTolerance.hxx>
#include <Standard_Failure.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TColgp_Array1OfPnt2d.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

constexpr double kLargestKink = 0.02;   // radians, between the patch and neighbours that it joins smoothly
constexpr int kSteps = 16;              // in each span of a border

// Maps points to the parameters of the patch: the footprint is divided into square cells, which have size 1 there.
class Chart
{
public:
  Chart(const Footprint& footprint, const std::vector<gp_Pnt>& around, int cellsAcross) : m_footprint(footprint)
  {
    gp_XY low(INFINITY, INFINITY), high(-INFINITY, -INFINITY);
    for (const gp_Pnt& point : around)
    {
      const gp_XY at = flat(point);
      low = {std::min(low.X(), at.X()), std::min(low.Y(), at.Y())};
      high = {std::max(high.X(), at.X()), std::max(high.Y(), at.Y())};
    }
    const gp_XY whole = high - low;
    m_cell = std::max(std::min(whole.X(), whole.Y()) / cellsAcross, std::max(whole.X(), whole.Y()) / kMostCells);
    for (const int i : {0, 1})
      cells[i] = std::max(1, int(std::ceil(whole.Coord(i + 1) / m_cell + kMargin)));
    m_low = (low + high) / 2 - gp_XY(cells[0], cells[1]) * (m_cell / 2);
  }

  gp_XY at(const gp_Pnt& point) const { return (flat(point) - m_low) / m_cell; }
  // Returns where parameters of the patch lie in the footprint, in units of half its length and width.
  gp_XY inFootprint(double u, double v) const
  {
    const gp_XY place = m_low + gp_XY(u, v) * m_cell;
    return {place.X() / m_footprint.halfLength, place.Y() / m_footprint.halfWidth};
  }

  int cells[2] = {};

private:
  static constexpr int kMostCells = 100;
  static constexpr double kMargin = 0.1;

  gp_XY flat(const gp_Pnt& point) const
  {
    const gp_XY at = m_footprint.project(point);
    return {at.X() * m_footprint.halfLength, at.Y() * m_footprint.halfWidth};
  }

  const Footprint& m_footprint;
  gp_XY m_low;
  double m_cell = 1;
};

// A point of the boundary, or of a curve inside it.
struct RimPoint
{
  gp_Pnt point;
  gp_Vec along;
  const PatchBorder* border = nullptr;
  bool isEnd = false;   // end of an edge, where two neighbours may meet at an angle

  bool isSmooth() const { return !isEnd && !border->neighbours.empty(); }
};

// Returns a function that tells which cells contain a part of the patch.
std::function<bool(int column, int row)> cellsWithin(const Chart& chart, const std::vector<RimPoint>& rim)
{
  std::vector<gp_XY> outline;
  std::vector<bool> isIn(size_t(chart.cells[0]) * chart.cells[1]);
  const auto cellAt = [rows = chart.cells[1]](int column, int row) { return size_t(column) * rows + row; };
  for (const RimPoint& place : rim)
  {
    const gp_XY at = chart.at(place.point);
    outline.push_back(at);
    isIn[cellAt(std::clamp(int(at.X()), 0, chart.cells[0] - 1), std::clamp(int(at.Y()), 0, chart.cells[1] - 1))] = true;
  }
  for (int column = 0; column < chart.cells[0]; ++column)
    for (int row = 0; row < chart.cells[1]; ++row)
    {
      const gp_XY middle(column + 0.5, row + 0.5);
      bool isInside = false;   // with an odd number of outline segments to the right
      for (size_t i = 0; i < outline.size(); ++i)
      {
        const gp_XY from = outline[i] - middle, to = outline[(i + 1) % outline.size()] - middle;
        if ((from.Y() > 0) != (to.Y() > 0) && ((from ^ to) > 0) == (to.Y() > from.Y()))
          isInside = !isInside;
      }
      if (isInside)
        isIn[cellAt(column, row)] = true;
    }
  return [=, columns = chart.cells[0], rows = chart.cells[1]](int column, int row) {
    return column >= 0 && column < columns && row >= 0 && row < rows && isIn[cellAt(column, row)];
  };
}

class Filling
{
public:
  Filling(const TopoDS_Wire& outline, const std::vector<PatchBorder>& borders, const PatchInside& inside)
    : m_outline(outline), m_borders(borders), m_inside(inside), m_footprint(footprintOf(outline)),
      m_dome(domeShapeOver(m_footprint, borders, inside.bulge))
  {
    // At a corner of the outline the two neighbours already determine the tangent plane of the patch. It then starts
    // from a plane, not from a dome.
    if (hasCorners(edgesAlong(outline), true))
      m_dome.steepness = 0;
    for (const TopoDS_Edge& edge : edgesAlong(outline))
      for (const gp_Pnt& point : pointsAlong(edge, kSteps))
        m_around.push_back(point);
  }

  // Makes the patch with smaller and smaller cells until it is accurate enough. Fails if smaller cells no longer help.
  Outcome made(double largestShare)
  {
    gp_Trsf flat;   // in the axes of the footprint, the size does not depend on how the boundary is turned in space
    flat.SetTransformation(m_footprint.axes);
    const double size = sizeOf(m_outline.Moved(TopLoc_Location(flat))), largestGap = largestShare * size;
    double missBefore = INFINITY;
    for (const int cells : {8, 16, 32, 64})
    {
      const Chart chart(m_footprint, m_around, cells);
      const Handle(Geom_BSplineSurface) surface = surfaceOver(chart);
      if (surface.IsNull())
        break;
      const double miss = std::max(m_gap / largestGap, m_kink / kLargestKink);
      const bool isGood = m_gap <= kSamePlace * size && m_kink <= kSmoothAngle, helps = miss < missBefore / 2;
      if (isGood || (miss <= 1 && (cells > 16 || !helps)))
        return faceOn(surface, chart);
      if (!helps)
        break;
      missBefore = miss;
    }
    return failure("the patch would not meet its boundary");
  }

private:
  // Returns the border from which an edge of the outline was made.
  const PatchBorder& borderOf(const TopoDS_Edge& edge) const
  {
    const gp_Pnt middle = middleOf(edge);
    const auto missOf = [&](const PatchBorder& border) { return middleOf(border.edge).SquareDistance(middle); };
    return *std::min_element(m_borders.begin(), m_borders.end(), [&](const PatchBorder& one, const PatchBorder& other) {
      return missOf(one) < missOf(other);
    });
  }

  // Returns points on a curve, several for each cell that it passes.
  static std::vector<RimPoint> placesAlong(const Handle(Geom_Curve) & curve, const Chart& chart)
  {
    constexpr double kPerCell = 3;
    const std::vector<double> params = sampleParams(GeomAdaptor_Curve(curve), kSteps);
    std::vector<RimPoint> places = {{curve->Value(params.front()), {}, nullptr, true}};
    for (size_t i = 1; i < params.size(); ++i)
    {
      const gp_XY step = chart.at(curve->Value(params[i])) - chart.at(curve->Value(params[i - 1]));
      const int steps = std::max(1, int(kPerCell * step.Modulus()));
      for (int k = 0; k < steps; ++k)
      {
        RimPoint& place = places.emplace_back();
        curve->D1(params[i - 1] + (params[i] - params[i - 1]) * (k + 0.5) / steps, place.point, place.along);
      }
    }
    return places;
  }

  // Returns points along the whole boundary, in the direction in which it runs.
  std::vector<RimPoint> rim(const Chart& chart) const
  {
    std::vector<RimPoint> rim;
    for (const TopoDS_Edge& edge : edgesAlong(m_outline))
      for (RimPoint place : placesAlong(curveAlong(edge), chart))
      {
        place.border = &borderOf(edge);
        rim.push_back(place);
      }
    return rim;
  }

  std::vector<gp_Pnt> pointsInside(const Chart& chart) const
  {
    std::vector<gp_Pnt> points = m_inside.points;
    for (const TopoDS_Edge& edge : m_inside.edges)
      for (const RimPoint& place : placesAlong(curveAlong(edge), chart))
        points.push_back(place.point);
    return points;
  }

  // Returns the surface for a division into cells, and sets m_gap and m_kink to its errors. Null if there is none, for
  // example if it should pass through a point outside the boundary.
  Handle(Geom_BSplineSurface) surfaceOver(const Chart& chart)
  {
    const std::vector<RimPoint> places = rim(chart);
    const bool isSmooth = std::any_of(m_borders.begin(), m_borders.end(),
                                      [](const PatchBorder& border) { return !border.neighbours.empty(); });
    const auto isWithin = cellsWithin(chart, places);
    const Plate plate(chart.cells[0], chart.cells[1], m_inside.withCurvature && isSmooth ? 3 : 2, isWithin);
    const Handle(Geom_BSplineSurface) ground =
      plate.interpolate([&](double u, double v) { return domePointAt(m_footprint, m_dome, chart.inFootprint(u, v)); });
    std::vector<PlateCondition> conditions;
    for (const RimPoint& place : places)
    {
      const gp_XY at = chart.at(place.point);
      conditions.push_back({at, {}, 0, place.point.XYZ()});
      if (place.isSmooth())
        goOn(conditions, at, chart.at(place.point.Translated(place.along)) - at, place, ground);
    }
    const size_t rimConditions = conditions.size();
    for (const gp_Pnt& point : pointsInside(chart))
    {
      const gp_XY at = chart.at(m_footprint.pointAt(domePlaceAbove(m_dome, m_footprint.project(point))));
      if (!isWithin(int(std::floor(at.X())), int(std::floor(at.Y()))))
        return nullptr;
      conditions.push_back({at, {}, 0, point.XYZ()});
    }
    const Handle(Geom_BSplineSurface) surface = plate.solve(ground, conditions);
    if (surface.IsNull())
      return nullptr;

    m_gap = m_kink = 0;
    for (size_t i = rimConditions; i < conditions.size(); ++i)
      m_gap = std::max(m_gap, surface->Value(conditions[i].at.X(), conditions[i].at.Y()).Distance(conditions[i].value));
    for (const RimPoint& place : places)
    {
      const gp_XY at = chart.at(place.point);
      const auto [there, u, v] = tangentPlaneAt(*surface, at);
      m_gap = std::max(m_gap, there.Distance(place.point));
      if (place.isSmooth())
      {
        const double angle = u.Crossed(v).Angle(continuationAt(place.border->neighbours, place.point).normal);
        m_kink = std::max(m_kink, std::min(angle, M_PI - angle));
      }
    }
    return surface;
  }

  // Adds the conditions with which the patch continues its neighbour at a place of the boundary: the derivative
  // inwards, and with curvature also the second one.
  void goOn(std::vector<PlateCondition>& conditions, const gp_XY& at, const gp_XY& along, const RimPoint& place,
            const Handle(Geom_BSplineSurface) & ground) const
  {
    constexpr double kSteepest = 0.2, kFastest = 4;
    const Continuation next = continuationAt(place.border->neighbours, place.point);
    const gp_XY inward = gp_XY(-along.Y(), along.X()) / along.Modulus();
    gp_Pnt point;
    gp_Vec u, v, uu, vv, uv;
    ground->D2(at.X(), at.Y(), point, u, v, uu, vv, uv);
    const gp_Vec own = u * inward.X() + v * inward.Y();
    const gp_Vec ownSecondDerivative =
      uu * (inward.X() * inward.X()) + uv * (2 * inward.X() * inward.Y()) + vv * (inward.Y() * inward.Y());
    const gp_Vec up = u.Crossed(v).Normalized();
    const double facing = up.Dot(next.normal);

    gp_Vec derivative = own - up * (own.Dot(next.normal) / facing);
    if (!(std::abs(facing) > kSteepest && derivative.Dot(next.direction) > 0 &&
          derivative.Magnitude() < kFastest * own.Magnitude()))
    {
      const gp_Vec side = place.along.Normalized();
      const gp_Vec aside = side * own.Dot(side);
      derivative = aside + next.direction * (own - aside).Magnitude();
    }
    conditions.push_back({at, inward, 1, derivative.XYZ()});
    if (!m_inside.withCurvature)
      return;
    const double missing = (next.secondDerivativeAlong(derivative) - ownSecondDerivative).Dot(next.normal);
    const gp_Vec secondDerivative =
      ownSecondDerivative + (std::abs(facing) > kSteepest ? up * (missing / facing) : next.normal * missing);
    conditions.push_back({at, inward, 2, secondDerivative.XYZ()});
  }

  // Returns the pcurve of an edge on the patch, with the parameters of the edge's own curve.
  static Handle(Geom2d_Curve) inChart(const TopoDS_Edge& edge, const Chart& chart)
  {
    constexpr int kDegree = 5, kSpans = 48;
    double first, last;
    Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, first, last);
    while (const Handle(Geom_TrimmedCurve) piece = Handle(Geom_TrimmedCurve)::DownCast(curve))
      curve = piece->BasisCurve();
    if (curve->IsKind(STANDARD_TYPE(Geom_Line)))
      return straightPcurve(chart.at(curve->Value(first)), chart.at(curve->Value(last)), first, last);
    Handle(Geom_BSplineCurve) spline = Handle(Geom_BSplineCurve)::DownCast(curve);
    if (spline.IsNull())
    {
      spline = rebuilt(curve, first, last, kDegree, clampedKnots(eachDivided({first, last}, kSpans), kDegree));
      if (spline.IsNull())
        throw Standard_Failure("a border is too irregular");
    }
    else if (spline->IsPeriodic())
    {
      spline = Handle(Geom_BSplineCurve)::DownCast(spline->Copy());
      spline->SetNotPeriodic();
    }
    TColgp_Array1OfPnt2d poles(1, spline->NbPoles());
    TColStd_Array1OfReal weights(1, spline->NbPoles());
    for (int i = 1; i <= spline->NbPoles(); ++i)
    {
      poles(i) = chart.at(spline->Pole(i));
      weights(i) = spline->Weight(i);
    }
    return new Geom2d_BSplineCurve(poles, weights, spline->Knots(), spline->Multiplicities(), spline->Degree());
  }

  Outcome faceOn(const Handle(Geom_BSplineSurface) & surface, const Chart& chart) const
  {
    constexpr int kLooks = 64;   // at each edge
    const BRep_Builder builder{};
    // A copy, for its edges get pcurves on the surface.
    const TopoDS_Shape outline = BRepBuilderAPI_Copy(m_outline).Shape();
    TopoDS_Face face;
    builder.MakeFace(face, surface, Precision::Confusion());
    for (const TopoDS_Edge& edge : edgesAlong(outline))
    {
      const Handle(Geom2d_Curve) place = inChart(edge, chart);
      const BRepAdaptor_Curve curve(edge);
      double miss = 0;
      for (int i = 0; i <= kLooks; ++i)
      {
        const double param = curve.FirstParameter() + (curve.LastParameter() - curve.FirstParameter()) * i / kLooks;
        const gp_Pnt2d there = place->Value(param);
        miss = std::max(miss, curve.Value(param).Distance(surface->Value(there.X(), there.Y())));
      }
      const double gap = std::max(2 * miss, Precision::Confusion());
      builder.UpdateEdge(edge, place, face, gap);
      ShapeFix_ShapeTolerance().LimitTolerance(edge, gap);
    }
    builder.Add(face, outline);
    Outcome result;
    result.shape = bodyForm(face);
    return result;
  }

  const TopoDS_Wire& m_outline;
  const std::vector<PatchBorder>& m_borders;
  const PatchInside& m_inside;
  const Footprint m_footprint;
  DomeShape m_dome;
  std::vector<gp_Pnt> m_around;
  // Errors of the last surface: its distance from what it should meet, its angle to the neighbours.
  double m_gap = 0, m_kink = 0;
};

}   // namespace

Outcome smoothPatchIn(const TopoDS_Wire& outline, const std::vector<PatchBorder>& borders, const PatchInside& inside,
                      double largestShare)
{
  return Filling(outline, borders, inside).made(largestShare);
}

}   // namespace kel
