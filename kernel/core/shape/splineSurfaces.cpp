/*
 * Edits spline surfaces by taking them apart into plain numbers and building new ones from these:
 * rows and knots are added or removed, ends prolonged, shapes fitted again. splineNumbersOf() and
 * surfaceFrom() are the two ends of this path, and group() decides on the way back whether the
 * knots are valid and whether a direction is periodic. Fits go through fitTo(), which solves along
 * v first and then along u. Moving a seam, inserting a knot and deforming work on a copy instead.
 * The surfaces passed in are not changed, and a request that cannot be met gives a null handle.
 */
#include "splineSurfaces.h"

#include "shape/shapes.h"
#include "splines.h"
#include "tolerances.h"

#include <BRep_Tool.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Precision.hxx>
#include <TColStd_Array2OfReal.hxx>
#include <TColgp_Array1OfPnt.hxx>
#include <TColgp_Array2OfPnt.hxx>
#include <math_Gauss.hxx>
#include <math_Matrix.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// The values increase strictly, and each has one multiplicity. In a periodic direction the last
// value is the first one again, a period later.
struct Knots
{
  std::vector<double> values;
  std::vector<int> multiplicities;
  bool periodic = false;
};

// Returns the distinct knots with their multiplicities. Nothing if the numbers are not valid as knots for this degree and count.
std::optional<Knots> group(const std::vector<double>& flat, int degree, int count)
{
  Knots knots;
  // The number of knots alone tells whether the direction is periodic. For 4 control points of
  // degree 3, periodic knots are 5 and others are 4 + 3 + 1 = 8. The two numbers could only be
  // equal for degree 0, which the next test refuses.
  knots.periodic = int(flat.size()) == count + 1;
  if (degree < 1 || degree > Geom_BSplineSurface::MaxDegree() || count < 2 ||
      (!knots.periodic && int(flat.size()) != count + degree + 1) || !(knots.periodic || count > degree))
    return {};
  const double range = flat.back() - flat.front();
  // Written as a negation so that NaN fails too, as in the test of the single knots below.
  if (!(range > 0) || !std::isfinite(range))
    return {};
  for (const double knot : flat)
  {
    if (!knots.values.empty() && !(knot >= knots.values.back()))
      return {};
    // The comparison is with the first knot of a group, so a chain of tiny gaps cannot grow into
    // one long group.
    if (!knots.values.empty() && knot - knots.values.back() <= kRounding * range)
      knots.multiplicities.back()++;
    else
    {
      knots.values.push_back(knot);
      knots.multiplicities.push_back(1);
    }
  }
  // The engine wants the same multiplicity at both ends of a period. The knots 0, 0, 1, 2, 3 for 4
  // points become the values 0, 1, 2, 3 with multiplicities 2, 1, 1, 2.
  if (knots.periodic)   // the last knot is the first one again
    knots.multiplicities.back() = knots.multiplicities.front();
  // An inner knot that occurs as often as the degree already allows a sharp edge; with one more
  // the surface could come apart there. For degree 3 the limit is 3 inside and 4 at the ends of a
  // direction that is not periodic.
  const int ends = degree + (knots.periodic ? 0 : 1);
  for (size_t i = 0; i < knots.values.size(); ++i)
    if (knots.multiplicities[i] > (i == 0 || i + 1 == knots.values.size() ? ends : degree))
      return {};
  return knots.values.size() > 1 ? std::optional(knots) : std::nullopt;
}

bool isPeriodic(const Handle(Geom_BSplineSurface) & surface, int direction)
{
  return direction ? surface->IsVPeriodic() : surface->IsUPeriodic();
}

Handle(Geom_BSplineSurface) copyOf(const Handle(Geom_BSplineSurface) & surface)
{
  return Handle(Geom_BSplineSurface)::DownCast(surface->Copy());
}

}   // namespace

// The reverse of splineNumbersOf(). The numbers are checked first, because the constructor of the
// engine throws an exception if they do not fit together.
Handle(Geom_BSplineSurface) surfaceFrom(const SplineNumbers& numbers)
{
  const int nu = numbers.count[0], nv = numbers.count[1];
  const std::optional<Knots> u = group(numbers.knots[0], numbers.degree[0], nu),
                             v = group(numbers.knots[1], numbers.degree[1], nv);
  if (!u || !v || numbers.points.size() != size_t(nu) * size_t(nv) ||
      (!numbers.weights.empty() && numbers.weights.size() != numbers.points.size()))
    return nullptr;
  TColgp_Array2OfPnt poles(1, nu, 1, nv);
  TColStd_Array2OfReal weights(1, nu, 1, nv);
  for (int i = 0; i < nu; ++i)
    for (int j = 0; j < nv; ++j)
    {
      // v runs fastest in the plain numbers, while the arrays of the engine count from 1 in both
      // directions.
      const size_t place = size_t(i) * nv + j;
      const gp_Pnt& point = numbers.points[place];
      const double weight = numbers.weights.empty() ? 1 : numbers.weights[place];
      // The sum is not finite as soon as one coordinate is not, so one test does for all three.
      // With weights of zero or less, the divisor of a rational surface could vanish.
      if (!std::isfinite(point.X() + point.Y() + point.Z()) || !(weight > 0) || !std::isfinite(weight))
        return nullptr;
      poles(i + 1, j + 1) = point;
      weights(i + 1, j + 1) = weight;
    }
  const Handle(Geom_BSplineSurface) surface =
    new Geom_BSplineSurface(poles, weights, arrayOf(u->values), arrayOf(v->values), arrayOf(u->multiplicities),
                            arrayOf(v->multiplicities), numbers.degree[0], numbers.degree[1], u->periodic, v->periodic);
  // If the knots at an end do not have full multiplicity, they reach beyond the surface. Segment() changes this, so that the
  // surface begins and ends at its outer control points.
  const bool loose =
    (!u->periodic &&
     (u->multiplicities.front() <= numbers.degree[0] || u->multiplicities.back() <= numbers.degree[0])) ||
    (!v->periodic && (v->multiplicities.front() <= numbers.degree[1] || v->multiplicities.back() <= numbers.degree[1]));
  if (loose)
  {
    double u1, u2, v1, v2;
    surface->Bounds(u1, u2, v1, v2);
    surface->Segment(u1, u2, v1, v2);
  }
  return surface;
}

// Knots are written out as often as they occur. The weights stay empty if the surface is not
// rational, and the functions below take an empty list as weights of 1.
SplineNumbers splineNumbersOf(const Handle(Geom_BSplineSurface) & surface)
{
  SplineNumbers numbers;
  for (const int direction : {0, 1})
  {
    numbers.degree[direction] = direction ? surface->VDegree() : surface->UDegree();
    numbers.count[direction] = direction ? surface->NbVPoles() : surface->NbUPoles();
    const int count = direction ? surface->NbVKnots() : surface->NbUKnots();
    for (int i = 1; i <= count; ++i)
    {
      int times = direction ? surface->VMultiplicity(i) : surface->UMultiplicity(i);
      // The end of a period is written once, whatever its multiplicity. This gives one knot more
      // than there are control points, by which group() recognises a periodic direction.
      if (i == count && isPeriodic(surface, direction))
        times = 1;
      numbers.knots[direction].insert(numbers.knots[direction].end(), times,
                                      direction ? surface->VKnot(i) : surface->UKnot(i));
    }
  }
  const bool rational = surface->IsURational() || surface->IsVRational();
  for (int i = 1; i <= numbers.count[0]; ++i)
    for (int j = 1; j <= numbers.count[1]; ++j)
    {
      numbers.points.push_back(surface->Pole(i, j));
      if (rational)
        numbers.weights.push_back(surface->Weight(i, j));
    }
  return numbers;
}

// Also null if the spline is only the basis of another surface type, such as a trimmed surface.
Handle(Geom_BSplineSurface) splineSurfaceOf(const TopoDS_Face& face)
{
  return face.IsNull() ? nullptr : Handle(Geom_BSplineSurface)::DownCast(BRep_Tool::Surface(face));
}

// Returns the same object if neither direction is periodic, so a caller that wants to change the
// result must copy it first.
Handle(Geom_BSplineSurface) clamped(const Handle(Geom_BSplineSurface) & surface)
{
  if (!surface->IsUPeriodic() && !surface->IsVPeriodic())
    return surface;
  const Handle(Geom_BSplineSurface) result = copyOf(surface);
  double u1, u2, v1, v2;
  // The bounds are read before the periods are removed, so that the surface is cut to the same
  // range afterwards.
  result->Bounds(u1, u2, v1, v2);
  result->SetUNotPeriodic();
  result->SetVNotPeriodic();
  result->Segment(u1, u2, v1, v2);
  return result;
}

// Returns the index in SplineNumbers::points of the control point in a row along `direction` and a column across it.
static size_t placeOf(const SplineNumbers& numbers, int direction, int row, int column)
{
  // With 3 by 4 points, row 2 and column 1 are at 2 * 4 + 1 = 9 if the direction is u, but at 1 *
  // 4 + 2 = 6 if it is v.
  return direction ? size_t(column) * numbers.count[1] + row : size_t(row) * numbers.count[1] + column;
}

// Returns the surface with the given rows of old control points. -1 stands for the new row.
static Handle(Geom_BSplineSurface)
  withRows(const SplineNumbers& old, int direction, const std::vector<int>& rows, const std::vector<double>& knots,
           const std::vector<gp_Pnt>& points, const std::vector<double>& weights)
{
  // The copy keeps the degrees and the knots of the other direction. If the new knots do not fit
  // the number of rows, surfaceFrom() refuses them at the end.
  SplineNumbers numbers = old;
  numbers.count[direction] = int(rows.size());
  numbers.knots[direction] = knots;
  const bool rational = !old.weights.empty() || !weights.empty();
  numbers.points.assign(size_t(numbers.count[0]) * numbers.count[1], {});
  // One rational part makes the whole result rational. The weight 1 then remains wherever the old
  // surface or the new row has no weights of its own.
  numbers.weights.assign(rational ? numbers.points.size() : 0, 1);
  for (int row = 0; row < numbers.count[direction]; ++row)
    for (int column = 0; column < numbers.count[1 - direction]; ++column)
    {
      const size_t to = placeOf(numbers, direction, row, column);
      const bool fresh = rows[row] < 0;
      const size_t from = fresh ? column : placeOf(old, direction, rows[row], column);
      numbers.points[to] = fresh ? points[from] : old.points[from];
      if (const std::vector<double>& source = fresh ? weights : old.weights; rational && !source.empty())
        numbers.weights[to] = source[from];
    }
  return surfaceFrom(numbers);
}

// Adds a knot together with the row, since the two numbers must grow by the same amount. An index
// of 0 puts the new row first, and the number of rows puts it last. The old control points stay
// where they are, so the shape can change.
Handle(Geom_BSplineSurface) withRow(const Handle(Geom_BSplineSurface) & surface, int direction, int index, double knot,
                                    const std::vector<gp_Pnt>& points, const std::vector<double>& weights)
{
  const SplineNumbers old = splineNumbersOf(surface);
  std::vector<double> knots = old.knots[direction];
  const int count = old.count[direction];
  const size_t across = size_t(old.count[1 - direction]);
  const bool periodic = isPeriodic(surface, direction);
  if (index < 0 || (index > count && !periodic) || points.size() != across ||
      (!weights.empty() && weights.size() != across) || !(knot >= knots.front() && knot <= knots.back()))
    return nullptr;
  // group() takes the multiplicity at the end of a period from its first knot, so a knot added at
  // the end would not count. With the knots 0, 1, 2, 3, a new one at 3 therefore gives 0, 0, 1, 2,
  // 3.
  if (periodic && knots.back() - knot <= kRounding * (knots.back() - knots.front()))
    knot = knots.front();
  knots.insert(std::upper_bound(knots.begin(), knots.end(), knot), knot);
  std::vector<int> rows;
  for (int i = 0; i < count; ++i)
    rows.push_back(i);
  // In a periodic direction the index may count on past the last row. The first row then becomes the last, so that all others keep
  // their knots.
  std::rotate(rows.begin(), rows.begin() + index / (count + 1) % count, rows.end());
  // With 4 rows, index 4 gives 0, 1, 2, 3, new. Index 5 rotates by 5 / 5 = 1 and inserts at 5 % 5
  // = 0, which gives new, 1, 2, 3, 0. Around the ring, the new row then lies between the rows 0
  // and 1.
  rows.insert(rows.begin() + index % (count + 1), -1);
  return withRows(old, direction, rows, knots, points, weights);
}

Handle(Geom_BSplineSurface) withoutRow(const Handle(Geom_BSplineSurface) & surface, int direction, int index)
{
  const SplineNumbers old = splineNumbersOf(surface);
  const int degree = old.degree[direction], count = old.count[direction];
  const bool periodic = isPeriodic(surface, direction);
  // At least degree + 1 rows must remain, so 5 cubic rows can lose one and 4 cannot. In a periodic
  // direction as many as the degree are enough, but not fewer than 2. This also keeps the limits
  // of clamp() below in order.
  if (index < 0 || index >= count || count <= (periodic ? std::max(degree, 2) : degree + 1))
    return nullptr;
  // The inner knot in the middle of the range that the row influences is removed with it.
  std::vector<double> knots = old.knots[direction];
  const int last = int(knots.size()) - 1;
  // A row influences the range from the knot with its own index to the one degree + 1 further on.
  // Of 6 cubic rows, row 2 takes knot 2 + 2 = 4 with it. Row 5 would take knot 7, but this is
  // clamped to 5, because the four knots at each end must stay. A periodic direction keeps its
  // first and last knot, and so its period.
  const int knot = periodic ? std::clamp(index - (degree + 1) / 2 + 1, 1, last - 1)
                            : std::clamp(index + (degree + 1) / 2, degree + 1, last - degree - 1);
  knots.erase(knots.begin() + knot);
  std::vector<int> rows;
  for (int i = 0; i < count; ++i)
    if (i != index)
      rows.push_back(i);
  return withRows(old, direction, rows, knots, {}, {});
}

// Inserting a knot keeps the shape and only adds control points. The multiplicity is added to the
// one that the knot already has.
Handle(Geom_BSplineSurface)
  withKnot(const Handle(Geom_BSplineSurface) & surface, int direction, double knot, int multiplicity)
{
  const std::vector<double> knots = splineNumbersOf(surface).knots[direction];
  const int degree = direction ? surface->VDegree() : surface->UDegree();
  const double slack = kRounding * (knots.back() - knots.front());
  // These are knots written out, so the count is the present multiplicity. For degree 3, a knot
  // that is there once can be inserted twice more, but not three times.
  const auto there =
    std::count_if(knots.begin(), knots.end(), [&](double one) { return std::abs(one - knot) <= slack; });
  if (!(knot > knots.front() + slack && knot < knots.back() - slack) || multiplicity < 1 ||
      there + multiplicity > degree)
    return nullptr;
  const Handle(Geom_BSplineSurface) result = copyOf(surface);
  direction ? result->InsertVKnot(knot, multiplicity, slack) : result->InsertUKnot(knot, multiplicity, slack);
  return result;
}

// The derivatives must agree in length as well as in direction. A surface that looks smooth at the
// seam but runs at different speeds on its two sides does not count.
bool closesSmoothly(const Handle(Geom_BSplineSurface) & surface, int direction)
{
  if (isPeriodic(surface, direction))
    return true;
  double bounds[4];
  surface->Bounds(bounds[0], bounds[1], bounds[2], bounds[3]);
  // Bounds() gives the range of u and then that of v, so these point to the range along the
  // direction and to the one across it.
  const double* const along = bounds + 2 * direction;
  const double* const across = bounds + 2 * (1 - direction);
  const auto at = [&](double param, double beside) {
    const auto [point, du, dv] = tangentPlaneAt(*surface, direction ? beside : param, direction ? param : beside);
    return Tangent{point, direction ? dv : du};
  };
  constexpr int kPlaces = 7;
  double length = 0;
  for (int i = 0; i < kPlaces; ++i)
  {
    // The places include both borders. For a range from 0 to 6 they are 0, 1, 2 and so on up to 6.
    const double beside = across[0] + i * (across[1] - across[0]) / (kPlaces - 1);
    const auto [start, leaving] = at(along[0], beside);
    const auto [end, arriving] = at(along[1], beside);
    // The gap between the points has a fixed limit, but that of the derivatives grows with their
    // length, since this depends on the parameters.
    if (start.Distance(end) > Precision::Confusion() ||
        (leaving - arriving).Magnitude() > kParallel * (leaving.Magnitude() + arriving.Magnitude()))
      return false;
    length += leaving.Magnitude();
  }
  // If the derivatives are zero at all these places, their agreement proves nothing.
  return length > Precision::Confusion();
}

// The result begins and ends at the given place and is no longer periodic in this direction. The
// other direction keeps its period if it has one.
Handle(Geom_BSplineSurface) withSeamAt(double place, int direction, const Handle(Geom_BSplineSurface) & surface)
{
  // closesSmoothly() accepts a periodic direction without a look at its derivatives. On the
  // clamped surface it has to compare them, so a periodic surface with a kink at its seam is
  // refused.
  if (!closesSmoothly(clamped(surface), direction))
    return {};
  const Handle(Geom_BSplineSurface) result = copyOf(surface);
  // After the exchange the steps below only have to deal with u. The second exchange restores the
  // order.
  if (direction)
    result->ExchangeUV();
  double bounds[4];
  result->Bounds(bounds[0], bounds[1], bounds[2], bounds[3]);
  const bool isRing = result->IsVPeriodic();
  // The new range runs past the old end, which needs a period. For a range from 0 to 10 and the
  // place 3, it goes from 3 to 13.
  if (!result->IsUPeriodic())
    result->SetUPeriodic();
  result->Segment(place, place + bounds[1] - bounds[0], bounds[2], bounds[3]);
  if (isRing)   // Segment() has made v not periodic
    result->SetVPeriodic();
  if (direction)
    result->ExchangeUV();
  return result;
}

namespace {

// Does the same as solveForPoles for a periodic direction, for which the engine has no such function. The share of a control point
// at a parameter is the value there of a curve on which this point is 1 and all others are 0.
bool solveForPeriodicPoles(double* rows, int rowLength, const std::vector<double>& params, const Knots& knots,
                           int degree)
{
  // The rows hold one set of values for each parameter, and the control points take their place.
  // If there is no solution they stay as they were.
  const int count = int(params.size());
  math_Matrix shares(1, count, 1, count);
  const Handle(Geom_BSplineCurve) curve = new Geom_BSplineCurve(TColgp_Array1OfPnt(1, count), arrayOf(knots.values),
                                                                arrayOf(knots.multiplicities), degree, true);
  // The point goes back to 0 after its turn. Otherwise the next column of the matrix would contain
  // its share too.
  for (int pole = 1; pole <= count; ++pole)
  {
    curve->SetPole(pole, {1, 0, 0});
    for (int i = 0; i < count; ++i)
      shares(i + 1, pole) = curve->Value(params[i]).X();
    curve->SetPole(pole, {});
  }
  // The matrix is the same for all columns of values, so it is factored once and then used for
  // each of them.
  const math_Gauss solver(shares, kNothing);
  if (!solver.IsDone())
    return false;
  math_Vector wanted(1, count), solved(1, count);
  for (int column = 0; column < rowLength; ++column)
  {
    for (int i = 0; i < count; ++i)
      wanted(i + 1) = rows[size_t(i) * rowLength + column];
    solver.Solve(wanted, solved);
    for (int i = 0; i < count; ++i)
      rows[size_t(i) * rowLength + column] = solved(i + 1);
  }
  return true;
}

// A surface that has given values at as many places as it has control points. The values may be more than the three coordinates.
// Empty if there is no such surface.
struct Fit
{
  SplineNumbers numbers;   // without points
  std::vector<double> values;
};

using Values = std::vector<double>;

// The directions can be solved one after the other, so two small systems replace a single one with
// an unknown for each control point of the surface. The function must return equally many values
// at all places.
Fit fitTo(const std::function<Values(double u, double v)>& value, const int degrees[2],
          const std::vector<double> knots[2], const std::array<bool, 2>& isPeriodic)
{
  Fit fit;
  SplineNumbers& numbers = fit.numbers;
  std::optional<Knots> grouped[2];
  std::vector<double> params[2];
  for (const int direction : {0, 1})
  {
    numbers.degree[direction] = degrees[direction];
    numbers.knots[direction] = knots[direction];
    // The knots 0, 0, 0, 0, 1, 1, 1, 1 of degree 3 belong to 8 - 4 = 4 control points. Periodic
    // knots are one more than the points.
    numbers.count[direction] = int(knots[direction].size()) - (isPeriodic[direction] ? 1 : degrees[direction] + 1);
    grouped[direction] = group(knots[direction], degrees[direction], numbers.count[direction]);
    if (!grouped[direction])
      return {};
    // One parameter for each control point, so that the systems are square.
    params[direction] = grevilleAbscissae(knots[direction], degrees[direction], isPeriodic[direction]);
  }
  // Both solvers replace the values in place. One takes the grouped knots, the other takes them
  // written out.
  const auto pass = [&](int direction, double* rows, int rowLength) {
    return isPeriodic[direction]
             ? solveForPeriodicPoles(rows, rowLength, params[direction], *grouped[direction], degrees[direction])
             : solveForPoles(rows, rowLength, params[direction], knots[direction], degrees[direction]);
  };
  // First along v in each row of places, then along u in all rows at once.
  for (const double u : params[0])
    for (const double v : params[1])
    {
      const Values here = value(u, v);
      fit.values.insert(fit.values.end(), here.begin(), here.end());
    }
  // With 4 by 5 places and 3 coordinates there are 60 values, and a row has 15. Along v, each row
  // is solved as 5 sets of 3 values. Along u, everything is solved at once as 4 sets of 15.
  const int row = int(fit.values.size()) / numbers.count[0];
  for (int i = 0; i < numbers.count[0]; ++i)
    if (!pass(1, &fit.values[size_t(i) * row], row / numbers.count[1]))
      return {};
  return pass(0, fit.values.data(), row) ? fit : Fit();
}

}   // namespace

Handle(Geom_BSplineSurface)
  interpolatingSurface(const std::function<gp_Pnt(double u, double v)>& value, const int degrees[2],
                       const std::vector<double> knots[2], const std::array<bool, 2>& isPeriodic)
{
  const auto coordinates = [&](double u, double v) {
    const gp_Pnt point = value(u, v);
    return Values{point.X(), point.Y(), point.Z()};
  };
  // If the fit fails, the values are empty: the loop does nothing and the result is null.
  auto [numbers, values] = fitTo(coordinates, degrees, knots, isPeriodic);
  for (size_t i = 0; i < values.size(); i += 3)
    numbers.points.push_back({values[i], values[i + 1], values[i + 2]});
  return values.empty() ? nullptr : surfaceFrom(numbers);
}

// --- extending a surface

Handle(Geom_BSplineSurface)
  prolonged(const Handle(Geom_BSplineSurface) & surface, int direction, bool atEnd, double length)
{
  // At a clamped end the surface meets its outermost row, and the derivative there depends on the
  // last two rows only. The code below needs both.
  const SplineNumbers old = splineNumbersOf(clamped(surface));
  const int degree = old.degree[direction], rows = old.count[direction], columns = old.count[1 - direction];
  const std::vector<double>& knots = old.knots[direction];
  // The difference between these rows points outwards at either end, so the same formulas serve
  // both.
  const int last = atEnd ? rows - 1 : 0, before = atEnd ? rows - 2 : 1;
  const double span = atEnd ? knots[rows] - knots[rows - 1] : knots[degree + 1] - knots[degree];
  const auto weightOf = [&](int row, int column) {
    return old.weights.empty() ? 1 : old.weights[placeOf(old, direction, row, column)];
  };
  const auto weightedOf = [&](int row, int column) {
    return old.points[placeOf(old, direction, row, column)].XYZ() * weightOf(row, column);
  };
  // A curve with weights is straight if its weighted points and its weights change linearly.
  struct Derivative
  {
    gp_XYZ point;
    double weight;
  };
  std::vector<Derivative> derivatives;
  double step = 0;
  for (int column = 0; column < columns; ++column)
  {
    // For degree 3, a last span of 0.5 and rows that are 2 apart, the derivative is 2 * 3 / 0.5 =
    // 12.
    const Derivative derivative{(weightedOf(last, column) - weightedOf(before, column)) * (degree / span),
                                (weightOf(last, column) - weightOf(before, column)) * (degree / span)};
    const double weight = weightOf(last, column);
    // The part of the derivative that only comes from the changing weight is taken out. After a
    // parameter step t, the point has moved by t * speed / (weight + t * derivative.weight).
    const double speed = (derivative.point - weightedOf(last, column) * (derivative.weight / weight)).Modulus();
    if (speed <= derivative.weight * length)
      return nullptr;   // the extension would not become as long, or the derivative is zero at a pole
    // This is the formula above, solved for the step that moves the point by the length. Without
    // weights, a speed of 2 and a length of 6 give a step of 3. The largest step wins, so no
    // column is extended by less than the length.
    step = std::max(step, weight * length / (speed - derivative.weight * length));
    derivatives.push_back(derivative);
  }

  SplineNumbers numbers = old;
  numbers.count[direction] = rows + degree;
  std::vector<double>& more = numbers.knots[direction];
  if (atEnd)
  {
    // One knot at the old end goes, which leaves as many as the degree. The cubic knots 0, 0, 0,
    // 0, 1, 1, 1, 1 and a step of 2 give 0, 0, 0, 0, 1, 1, 1, 3, 3, 3, 3: 11 knots for 4 + 3 = 7
    // rows.
    more.pop_back();
    more.insert(more.end(), size_t(degree) + 1, knots.back() + step);
  }
  else
  {
    more.erase(more.begin());
    more.insert(more.begin(), size_t(degree) + 1, knots.front() - step);
  }
  numbers.points.assign(size_t(numbers.count[0]) * numbers.count[1], {});
  numbers.weights.assign(old.weights.empty() ? 0 : numbers.points.size(), 1);
  for (int row = 0; row < numbers.count[direction]; ++row)
    for (int column = 0; column < columns; ++column)
    {
      // `beyond` counts the new rows outwards from the old end and is not positive for old ones.
      // The control points of a straight piece are evenly spaced, so with degree 3 and a step of 3
      // the new rows are at the times 1, 2 and 3.
      const int from = atEnd ? row : row - degree, beyond = atEnd ? row - rows + 1 : degree - row;
      const double time = beyond > 0 ? step * beyond / degree : 0;
      const int own = beyond > 0 ? last : from;
      const double weight = weightOf(own, column) + derivatives[column].weight * time;
      // A weight that falls towards the end goes on falling in the extension. Near zero, the
      // division below would throw the point far away.
      if (!(weight > kLeastWeight))
        return nullptr;
      const size_t to = placeOf(numbers, direction, row, column);
      numbers.points[to] = (weightedOf(own, column) + derivatives[column].point * time) / weight;
      if (!numbers.weights.empty())
        numbers.weights[to] = weight;
    }
  const Handle(Geom_BSplineSurface) result = surfaceFrom(numbers);
  if (result.IsNull())
    return nullptr;
  // The engine counts distinct knots from 1, so the joint is the second or the last but one. As
  // the derivative continues across it, one of its knots is superfluous. If removing it would move
  // the surface by more than the tolerance, the engine leaves the surface as it is, which is still
  // valid.
  const int joint = atEnd ? (direction ? result->NbVKnots() : result->NbUKnots()) - 1 : 2;
  direction ? result->RemoveVKnot(joint, degree - 1, kArrived) : result->RemoveUKnot(joint, degree - 1, kArrived);
  return result;
}

// --- another number of points for the same shape

namespace {

// Returns the surface with other degrees and knots, and with weights that follow its old ones. Null if a weight would vanish.
Handle(Geom_BSplineSurface) weightedLike(const Handle(Geom_BSplineSurface) & surface, const int degrees[2],
                                         const std::vector<double> knots[2], const std::array<bool, 2>& isPeriodic)
{
  // This needs a rational surface: without weights, the points would keep their positions and be
  // taken for weights.
  SplineNumbers ofWeights = splineNumbersOf(surface);   // the weights, as x coordinates of points
  std::transform(ofWeights.weights.begin(), ofWeights.weights.end(), ofWeights.points.begin(),
                 [](double weight) { return gp_Pnt(weight, 0, 0); });
  ofWeights.weights.clear();
  const Handle(Geom_BSplineSurface) weights = surfaceFrom(ofWeights);
  // The weighted points and the weights are splines without a divisor. So they can be fitted as
  // four independent numbers, and exactly if the new knots and degrees allow all that the old ones
  // do.
  const auto value = [&](double u, double v) {
    const double weight = weights->Value(u, v).X();
    const gp_XYZ point = surface->Value(u, v).XYZ() * weight;
    return Values{point.X(), point.Y(), point.Z(), weight};
  };
  auto [numbers, values] = fitTo(value, degrees, knots, isPeriodic);
  for (size_t i = 0; i < values.size(); i += 4)
  {
    const double weight = values[i + 3];
    if (!(weight > kLeastWeight))
      return nullptr;
    // The fit gave weighted points, but SplineNumbers has them without their weights.
    numbers.points.push_back({values[i] / weight, values[i + 1] / weight, values[i + 2] / weight});
    numbers.weights.push_back(weight);
  }
  return values.empty() ? nullptr : surfaceFrom(numbers);
}

double deviationOf(const Handle(Geom_BSplineSurface) & surface, const Handle(Geom_BSplineSurface) & from)
{
  // A surface that could not be made must lose every comparison with one that could.
  if (surface.IsNull())
    return Precision::Infinite();
  double u1, u2, v1, v2, largest = 0;
  from->Bounds(u1, u2, v1, v2);
  // The grid is finer than the control points: 5 of them give 20 steps and 21 places. Both
  // surfaces are compared at equal parameters, so a shift along the surface counts as a deviation
  // too.
  const int uSteps = 4 * surface->NbUPoles(), vSteps = 4 * surface->NbVPoles();
  for (int i = 0; i <= uSteps; ++i)
    for (int j = 0; j <= vSteps; ++j)
    {
      const double u = u1 + i * (u2 - u1) / uSteps, v = v1 + j * (v2 - v1) / vSteps;
      largest = std::max(largest, surface->Value(u, v).Distance(from->Value(u, v)));
    }
  return largest;
}

}   // namespace

Handle(Geom_BSplineSurface)
  rebuilt(const Handle(Geom_BSplineSurface) & surface, const int degrees[2], const std::vector<double> knots[2])
{
  std::vector<double> used[2] = {knots[0], knots[1]};
  std::array<bool, 2> closes{};
  for (const int direction : {0, 1})
    if (std::vector<double>& own = used[direction];
        closesSmoothly(surface, direction) && degrees[direction] > 0 && int(own.size()) > 2 * degrees[direction] + 2)
    {
      closes[direction] = true;
      // This turns clamped knots into periodic ones, by leaving one of the equal knots at each
      // end. 0, 0, 0, 0, 1, 2, 3, 3, 3, 3 becomes 0, 1, 2, 3, which belongs to 3 control points.
      // The test above wants more than 2 * 3 + 2 = 8 knots here, so that an inner one remains.
      own.erase(own.begin(), own.begin() + degrees[direction]);
      own.resize(own.size() - degrees[direction]);
    }
  const Handle(Geom_BSplineSurface) plain =
    interpolatingSurface([&](double u, double v) { return surface->Value(u, v); }, degrees, used, closes);
  if (!surface->IsURational() && !surface->IsVRational())
    return plain;
  // Weights can preserve arcs, but only if the knots are dense enough. So the better one of both surfaces is returned.
  const Handle(Geom_BSplineSurface) weighted = weightedLike(surface, degrees, used, closes);
  // The surface with weights must be better by more than the tolerance; otherwise the simpler one
  // is taken. If both are null, so is the result.
  return deviationOf(weighted, surface) + Precision::Confusion() < deviationOf(plain, surface) ? weighted : plain;
}

Handle(Geom_BSplineSurface)
  deformedThrough(const Handle(Geom_BSplineSurface) & surface, double u, double v, const gp_Pnt& point,
                  const std::optional<gp_Vec>& alongU, const std::optional<gp_Vec>& alongV)
{
  // Make the smallest change of the control points that brings the surface through the point with these derivatives: the least
  // squares solution, by the normal equations of up to three conditions.
  //
  // How much each control point influences position and derivatives, found by moving this point alone.
  struct Share
  {
    int i, j;
    // The shares in the position, in the derivative along u and in that along v, in this order.
    double value[3];
  };
  std::vector<Share> shares;
  const auto [at, du, dv] = tangentPlaneAt(*surface, u, v);
  const Handle(Geom_BSplineSurface) probe = copyOf(surface);
  for (int i = 1; i <= surface->NbUPoles(); ++i)
    for (int j = 1; j <= surface->NbVPoles(); ++j)
    {
      const gp_Pnt pole = surface->Pole(i, j);
      // With fixed weights the surface depends linearly on its control points. So a move by 1
      // gives the share directly, and one axis is enough because it is the same for all three. The
      // point must go back before the next one is tried.
      probe->SetPole(i, j, pole.Translated(gp_Vec(1, 0, 0)));
      const auto [moved, movedU, movedV] = tangentPlaneAt(*probe, u, v);
      probe->SetPole(i, j, pole);
      const Share share{i, j, {moved.X() - at.X(), movedU.X() - du.X(), movedV.X() - dv.X()}};
      // A control point only influences the surface near it. Those without a share here are left
      // out and will not move.
      if (std::abs(share.value[0]) + std::abs(share.value[1]) + std::abs(share.value[2]) > kNothing)
        shares.push_back(share);
    }

  // The conditions: the point, and the derivatives that are given.
  std::vector<std::pair<int, gp_Vec>> asked = {{0, gp_Vec(at, point)}};
  // The conditions ask for the difference from the present derivative, not for the derivative
  // itself. If only the one along v is given, the numbers are 0 and 2, so the first of each pair
  // selects the share, not its position in the list.
  if (alongU)
    asked.emplace_back(1, *alongU - du);
  if (alongV)
    asked.emplace_back(2, *alongV - dv);
  const int count = int(asked.size());
  // With one condition and two points that have a share of 0.5 each, the sum is 0.25 + 0.25 = 0.5.
  // To move the surface by 1, the factor is 1 / 0.5 = 2, and each point moves by 2 * 0.5 = 1.
  math_Matrix gram(1, count, 1, count, 0);
  for (const Share& share : shares)
    for (int a = 0; a < count; ++a)
      for (int b = 0; b < count; ++b)
        gram(a + 1, b + 1) += share.value[asked[a].first] * share.value[asked[b].first];
  // There is no solution if no control point influences a condition, or if the conditions depend
  // on each other.
  math_Gauss solver(gram, kLeastPivot);
  if (!solver.IsDone())
    return nullptr;
  // One factor for each condition and axis; every point moves by its shares of them.
  const Handle(Geom_BSplineSurface) result = copyOf(surface);
  gp_XYZ factors[3];
  // The shares do not depend on the axis, so the matrix is factored once and solved for x, y and z
  // in turn.
  for (int axis = 1; axis <= 3; ++axis)
  {
    math_Vector wanted(1, count), solved(1, count);
    for (int a = 0; a < count; ++a)
      wanted(a + 1) = asked[a].second.Coord(axis);
    solver.Solve(wanted, solved);
    for (int a = 0; a < count; ++a)
      factors[a].SetCoord(axis, solved(a + 1));
  }
  for (const Share& share : shares)
  {
    gp_XYZ shift;
    for (int a = 0; a < count; ++a)
      shift += factors[a] * share.value[asked[a].first];
    result->SetPole(share.i, share.j, surface->Pole(share.i, share.j).Translated(gp_Vec(shift)));
  }
  return result;
}

}   // namespace kel
