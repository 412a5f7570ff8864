/*
 * Lays spline surfaces through a series of section curves. The curves are first brought to one
 * degree and one set of knots, which turns them into a ribbon: rows with equally many poles.
 * Surfaces then come from interpolating these rows, pole by pole, at one parameter per row,
 * optionally with derivatives across some rows. Poles stay multiplied by their weights until a
 * point or surface is made, so that rational curves need no special treatment. Sections that
 * cannot be joined raise Standard_Failure, which callers have to expect.
 */
#include "skin.h"

#include "spans.h"
#include "tolerances.h"

#include "../shape/splineSurfaces.h"
#include "../shape/splines.h"

#include <BSplCLib.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <Precision.hxx>
#include <Standard_Failure.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TColStd_Array2OfReal.hxx>
#include <TColgp_Array1OfPnt.hxx>
#include <TColgp_Array2OfPnt.hxx>

#include <algorithm>
#include <iterator>

namespace kel {

namespace {

// The coordinates times the weight, then the weight itself. In this form a rational spline is
// interpolated and evaluated like a plain one, with the division left to the end.
constexpr int kDimension = 4;

// Values and derivatives at increasing parameters, each for all poles of a row.
struct Conditions
{
  // A parameter repeats if a row also has derivatives, each being a condition of its own. All
  // conditions must have equally many poles, because the solver divides values evenly among them.
  std::vector<double> params;
  std::vector<int> orders;      // order of each derivative; 0 for a row itself
  std::vector<double> values;   // kDimension numbers for each pole

  void add(double param, int order, const std::vector<Pole>& row)
  {
    params.push_back(param);
    orders.push_back(order);
    for (const Pole& pole : row)
      values.insert(values.end(), {pole.weighted.X(), pole.weighted.Y(), pole.weighted.Z(), pole.weight});
  }
};

PoleCurves interpolate(const Conditions& conditions, int degree = 3)
{
  const int count = int(conditions.params.size());
  PoleCurves curves;
  const bool hasSecondDerivatives =
    std::find(conditions.orders.begin(), conditions.orders.end(), 2) != conditions.orders.end();
  // The degree stays below the number of conditions: two rows give degree 1, and two rows with a
  // first derivative each give 3. A second derivative asks for 5, which takes at least six
  // conditions.
  curves.degree = std::min(hasSecondDerivatives ? 5 : degree, count - 1);
  curves.numbers = conditions.values;
  const double first = conditions.params.front(), last = conditions.params.back();
  // Parameters 0, 1, 2, 3, 4 at degree 3 give one inner knot, (1 + 2 + 3) / 3 = 2. The 4 + 1 + 4 =
  // 9 knots then carry 9 - 3 - 1 = 5 poles, one for each condition.
  curves.flatKnots.assign(curves.degree + 1, first);
  // As many inner knots as the number of conditions allows. Each is the mean of consecutive parameters.
  for (int i = 1; i < count - curves.degree; ++i)
  {
    double knot = 0;
    for (int k = 0; k < curves.degree; ++k)
      knot += conditions.params[i + k];
    knot /= curves.degree;
    // A mean hardly above the knot before it repeats that knot, which avoids a span of almost no
    // width.
    curves.flatKnots.push_back(knot - curves.flatKnots.back() > kNothing * (last - first) ? knot
                                                                                          : curves.flatKnots.back());
  }
  curves.flatKnots.insert(curves.flatKnots.end(), curves.degree + 1, last);

  // Works in place: numbers holds the conditions before and the poles after. Every coordinate of a
  // row is a right-hand side of the same equations, so one call serves all poles.
  if (!solveForPoles(curves.numbers.data(), int(curves.numbers.size()) / count, conditions.params, curves.flatKnots,
                     curves.degree, conditions.orders))
    throw Standard_Failure("no surface passes the sections");
  return curves;
}

std::vector<Pole> polesFrom(const double* numbers, size_t count)
{
  std::vector<Pole> poles;
  for (; count > 0; --count, numbers += kDimension)
    poles.push_back({{numbers[0], numbers[1], numbers[2]}, numbers[3]});
  return poles;
}

// Returns value and first derivative at a parameter, for each pole of a row. A single curve has one such pole.
std::pair<std::vector<Pole>, std::vector<Pole>> evaluate(const PoleCurves& curves, double param)
{
  // The knots and the degree give the number of poles, and so how many numbers belong to each: 4
  // for a single curve, 4 for every pole of a row otherwise. Eval writes the values first and the
  // derivatives behind them.
  const size_t numbers = curves.numbers.size() / (curves.flatKnots.size() - curves.degree - 1);
  std::vector<double> result(2 * numbers);
  int extrapolate = 0;
  BSplCLib::Eval(param, false, 1, extrapolate, curves.degree, arrayOf(curves.flatKnots), int(numbers),
                 const_cast<double&>(curves.numbers.front()), result.front());
  return {polesFrom(&result[0], numbers / kDimension), polesFrom(&result[numbers], numbers / kDimension)};
}

// In the surface, u runs along the rows and v from row to row. The numbers hold one row of poles
// after another, hence the order of the loops.
Handle(Geom_BSplineSurface) surfaceOf(const Ribbon& ribbon, const PoleCurves& along)
{
  const int across = int(ribbon.rows.front().size());
  const int count = int(along.numbers.size()) / (across * kDimension);
  TColgp_Array2OfPnt poles(1, across, 1, count);
  TColStd_Array2OfReal weights(1, across, 1, count);
  const double* value = along.numbers.data();
  for (int j = 1; j <= count; ++j)
    for (int i = 1; i <= across; ++i, value += kDimension)
    {
      weights(i, j) = value[3];
      // Interpolation can push a weight to zero or below even if all rows have positive ones. The
      // test comes before the division, and in its negated form it also stops a weight that is not
      // a number.
      if (!(value[3] > kLeastWeight))
        throw Standard_Failure("the sections are too different to pass them smoothly");
      poles(i, j) = gp_XYZ(value[0], value[1], value[2]) / value[3];
    }
  const DistinctKnots u(ribbon.knots), v(along.flatKnots);
  return new Geom_BSplineSurface(poles, weights, u.values, v.values, u.multiplicities, v.multiplicities, ribbon.degree,
                                 along.degree);
}

// Returns the derivatives with which a ring passes its first row, from the rows on both sides of it.
std::vector<Pole> speedsAtSeam(const Ribbon& ribbon, const std::vector<double>& params)
{
  // The last row of a ring repeats the first, one turn later. With rows at 0 to 6, rows 3, 4 and 5
  // move to -3, -2 and -1, followed by rows 0 to 3. Row 6 is left out, for it would fall on row 0.
  const size_t last = params.size() - 1, reach = std::min<size_t>(3, last);
  const double turn = params[last] - params[0];
  Conditions around;
  for (size_t i = last - reach; i < last; ++i)
    around.add(params[i] - turn, 0, ribbon.rows[i]);
  for (size_t i = 0; i <= reach; ++i)
    around.add(params[i], 0, ribbon.rows[i]);
  PoleCurves curves = interpolate(around);

  return evaluate(curves, params[0]).second;
}

// A row as a curve of its own.
PoleCurves curveOf(const Ribbon& ribbon, size_t row)
{
  PoleCurves curve{ribbon.degree, ribbon.knots, {}};
  for (const Pole& pole : ribbon.rows[row])
    curve.numbers.insert(curve.numbers.end(), {pole.weighted.X(), pole.weighted.Y(), pole.weighted.Z(), pole.weight});
  return curve;
}

RowPoint pointOn(const PoleCurves& row, double param)
{
  const auto [at, speed] = evaluate(row, param);
  const gp_XYZ point = at[0].weighted / at[0].weight;
  // The quotient rule for point = weighted / weight. With a weighted x of 6 and weight 2 the point
  // is 3; if these change by 10 and 2, the point moves by (10 - 3 * 2) / 2 = 2.
  const gp_XYZ along = (speed[0].weighted - point * speed[0].weight) / at[0].weight;
  return {gp_Pnt(point), gp_Vec(along),
          (param - row.flatKnots.front()) / (row.flatKnots.back() - row.flatKnots.front())};
}

// Returns the spline with these knots that follows a curve. It leaves both ends as the curve does, so a closed one stays smooth. Null if
// there is none.
Handle(Geom_BSplineCurve) fittedTo(const Geom_BSplineCurve& curve, const std::vector<double>& flatKnots)
{
  std::vector<double> params = grevilleAbscissae(flatKnots, curve.Degree());
  const size_t count = params.size();
  if (curve.Degree() < 2 || count < 4)
    return nullptr;
  std::vector<int> orders(count);
  // The parameters next to the ends are given up for the end derivatives, so the number of
  // conditions still equals the number of poles. For degree 3 with one inner knot at 0.5, 0, 1/6,
  // 1/2, 5/6, 1 become 0, 0, 1/2, 1, 1. At the end the derivative precedes the value, as the
  // solver needs it.
  params[1] = params.front();
  params[count - 2] = params.back();
  orders[1] = orders[count - 2] = 1;
  TColgp_Array1OfPnt points(1, int(count));
  for (size_t i = 0; i < count; ++i)
    points(int(i) + 1) = orders[i] ? curve.DN(params[i], 1).XYZ() : curve.Value(params[i]).XYZ();
  TColStd_Array1OfReal weights(1, int(count));
  weights.Init(1);
  const bool isMade =
    solveForPoles(points.ChangeFirst().ChangeCoord().ChangeData(), 3, params, flatKnots, curve.Degree(), orders);
  return isMade ? curveFrom(points, weights, flatKnots, curve.Degree()) : nullptr;
}

// Drops knots without which the curves change by no more than the tolerance. The first and the last curve keep their knots, so they
// stay exact: other faces may meet the surface there. Changes nothing unless it can drop more than half of the knots.
void dropKnots(std::vector<Handle(Geom_BSplineCurve)>& curves, double tolerance, std::vector<double>& knots,
               std::vector<int>& multiplicities)
{
  constexpr int kSamples = 8;   // in each span of a curve
  const size_t count = knots.size();
  std::vector<bool> isKept(count);
  // The exact search works because shareKnots has already given all curves identical values for
  // shared knots. Repeated knots stay, for the curve may be less smooth there.
  for (size_t i = 0; i < count; ++i)
    isKept[i] = multiplicities[i] > 1 ||
                std::binary_search(curves.front()->Knots().begin(), curves.front()->Knots().end(), knots[i]) ||
                std::binary_search(curves.back()->Knots().begin(), curves.back()->Knots().end(), knots[i]);

  const int degree = curves.front()->Degree();
  const double first = curves.front()->FirstParameter(), last = curves.front()->LastParameter();
  std::vector<Handle(Geom_BSplineCurve)> fitted = curves;
  // Starts with the fewest knots and restores some where a curve strays too far. Each round fits
  // the original curves again, so errors do not add up. It either restores a knot or leaves the
  // function, so the loop ends.
  for (bool isNear = false; !isNear;)
  {
    if (2 * size_t(std::count(isKept.begin(), isKept.end(), true)) >= count)
      return;
    std::vector<double> flatKnots(size_t(degree) + 1, first);
    for (size_t i = 0; i < count; ++i)
      if (isKept[i])
        flatKnots.insert(flatKnots.end(), size_t(multiplicities[i]), knots[i]);
    flatKnots.insert(flatKnots.end(), size_t(degree) + 1, last);

    isNear = true;
    std::vector<bool> isNeeded = isKept;
    for (size_t curve = 1; curve + 1 < curves.size(); ++curve)
    {
      fitted[curve] = fittedTo(*curves[curve], flatKnots);
      if (fitted[curve].IsNull())
        return;
      for (const double param : sampleParams(GeomAdaptor_Curve(curves[curve]), kSamples))
        if (fitted[curve]->Value(param).Distance(curves[curve]->Value(param)) > tolerance)
        {
          // Take back the middle one of the knots that were dropped around this place.
          isNear = false;
          // From and to enclose the run of dropped knots around the parameter. If knots 2 to 6 are
          // dropped, from is 2 and to is 7, and knot 4 returns. Halving the run needs few rounds.
          size_t from = size_t(std::upper_bound(knots.begin(), knots.end(), param) - knots.begin()), to = from;
          while (from > 0 && !isKept[from - 1])
            --from;
          while (to < count && !isKept[to])
            ++to;
          if (from < to)
            isNeeded[(from + to) / 2] = true;
        }
    }
    if (!isNear && isNeeded == isKept)
      return;
    isKept = isNeeded;
  }

  // The first change to the arguments: every return above leaves curves, knots and multiplicities
  // as they were.
  curves = fitted;
  size_t kept = 0;
  for (size_t i = 0; i < count; ++i)
    if (isKept[i])
    {
      knots[kept] = knots[i];
      multiplicities[kept++] = multiplicities[i];
    }
  knots.resize(kept);
  multiplicities.resize(kept);
}

// Brings all curves to the same degree and the same knots. Knots that differ only by rounding, as those of offsets of
// one curve, become one: a span of almost no width would cause trouble in later operations.
void shareKnots(std::vector<Handle(Geom_BSplineCurve)>& curves, double tolerance)
{
  constexpr double kKnotRounding = 1e-10;   // as a share of the range
  const auto rangeOf = [](const Handle(Geom_BSplineCurve) & curve) {
    return curve->LastParameter() - curve->FirstParameter();
  };
  // The other curves are stretched to this range, which changes their parameters but not their
  // shape.
  const Handle(Geom_BSplineCurve) widest = *std::max_element(
    curves.begin(), curves.end(), [&](const auto& a, const auto& b) { return rangeOf(a) < rangeOf(b); });
  const double first = widest->FirstParameter(), last = widest->LastParameter();
  const int degree = (*std::max_element(curves.begin(), curves.end(),
                                        [](const auto& a, const auto& b) { return a->Degree() < b->Degree(); }))
                       ->Degree();

  struct Knot
  {
    double value;
    size_t curve;
    int index;
  };
  std::vector<Knot> inner;
  std::vector<TColStd_Array1OfReal> knots;
  for (size_t i = 0; i < curves.size(); ++i)
  {
    // Has to come before the multiplicities are read below, since raising the degree raises them
    // too.
    curves[i]->IncreaseDegree(degree);
    knots.push_back(curves[i]->Knots());
    BSplCLib::Reparametrize(first, last, knots[i]);
    for (int k = 2; k < knots[i].Length(); ++k)
      inner.push_back({knots[i](k), i, k});
  }
  std::stable_sort(inner.begin(), inner.end(), [](const Knot& a, const Knot& b) { return a.value < b.value; });

  std::vector<double> shared;
  std::vector<int> multiplicities;
  std::vector<bool> known(curves.size());   // for each curve: one of its knots was merged into the last shared one
  for (const Knot& knot : inner)
  {
    // A shared knot takes at most one knot from each curve, so two knots of the same curve never
    // fall together. Otherwise 0.5 and 0.5 + 1e-12 from two curves over 0 to 1 both become 0.5.
    if (shared.empty() || known[knot.curve] || knot.value - shared.back() > kKnotRounding * (last - first))
    {
      shared.push_back(knot.value);
      multiplicities.push_back(0);
      known.assign(curves.size(), false);
    }
    known[knot.curve] = true;
    knots[knot.curve](knot.index) = shared.back();
    multiplicities.back() = std::max(multiplicities.back(), curves[knot.curve]->Multiplicity(knot.index));
  }
  // InsertKnots below compares with a tolerance of 0, so merged knots must be equal to the last
  // bit. Otherwise it would add a second knot beside the first.
  for (size_t i = 0; i < curves.size(); ++i)
    curves[i]->SetKnots(knots[i]);
  if (tolerance > 0)
    dropKnots(curves, tolerance, shared, multiplicities);
  for (const Handle(Geom_BSplineCurve) & curve : curves)
  {
    // With false as the last argument, a multiplicity is raised to the given one, not by it, so a
    // curve that already has the knot often enough does not change.
    if (!shared.empty())
      curve->InsertKnots(arrayOf(shared), arrayOf(multiplicities), 0, false);
    if (curve->NbPoles() != curves.front()->NbPoles())
      throw Standard_Failure("the sections cannot be brought to the same knots");
  }
}

// Appends a curve to a ribbon as its next row. The ribbon takes over its degree and knots, which are the same for all
// rows.
void addRow(const Handle(Geom_BSplineCurve) & curve, Ribbon& ribbon)
{
  ribbon.degree = curve->Degree();
  ribbon.knots.assign(curve->KnotSequence().begin(), curve->KnotSequence().end());
  std::vector<Pole>& row = ribbon.rows.emplace_back();
  // Neighbouring ribbons must have the same weights along their border, so all have 1 there.
  const double first = curve->Weight(1);
  for (int i = 1; i <= curve->NbPoles(); ++i)
    row.push_back({curve->Pole(i).XYZ() * (curve->Weight(i) / first), curve->Weight(i) / first});
}

}   // namespace

// With a tolerance of 0 all knots stay and the rows follow the curves exactly. A positive one
// allows the curves between the first and the last to be simplified.
Ribbon ribbonOf(const std::vector<Handle(Geom_Curve)>& curves, double tolerance)
{
  std::vector<Handle(Geom_BSplineCurve)> rows;
  for (const Handle(Geom_Curve) & curve : curves)
    rows.push_back(withEqualEndWeights(splineOf(curve)));
  shareKnots(rows, tolerance);

  Ribbon ribbon;
  for (const Handle(Geom_BSplineCurve) & row : rows)
    addRow(row, ribbon);
  return ribbon;
}

// Null if the row shrinks to a point, that is, if all its poles lie within Precision::Confusion()
// of the first one.
Handle(Geom_BSplineCurve) rowCurve(const Ribbon& ribbon, size_t row)
{
  const std::vector<Pole>& line = ribbon.rows[row];
  const int count = int(line.size());
  TColgp_Array1OfPnt poles(1, count);
  TColStd_Array1OfReal weights(1, count);
  bool isPoint = true;
  for (int i = 1; i <= count; ++i)
  {
    weights(i) = line[i - 1].weight;
    poles(i) = gp_Pnt(line[i - 1].weighted / line[i - 1].weight);
    isPoint = isPoint && poles(i).Distance(poles(1)) < Precision::Confusion();
  }
  return isPoint ? nullptr : curveFrom(poles, weights, ribbon.knots, ribbon.degree);
}

// Adds poles without changing the shape of any row, and raises the degree to at least 3. The rows
// get the same knots, so they still fit together.
Ribbon refined(const Ribbon& ribbon, int spans)
{
  Ribbon result = ribbon;
  result.rows.clear();
  for (size_t row = 0; row < ribbon.rows.size(); ++row)
  {
    const Handle(Geom_BSplineCurve) curve = rowCurve(ribbon, row);
    if (curve.IsNull())
    {
      result.rows.emplace_back();
      continue;
    }
    if (curve->Degree() < 3)
      curve->IncreaseDegree(3);
    const double first = curve->FirstParameter(), last = curve->LastParameter();
    // With 4 spans over 0 to 1 this asks for knots at 0.25, 0.5 and 0.75. One that is already
    // there within the tolerance is not repeated.
    for (int i = 1; i < spans; ++i)
      curve->InsertKnot(first + (last - first) * i / spans, 1, kSameShare * (last - first), false);
    addRow(curve, result);
  }
  // A row that is a point gets as many poles as a neighbouring row, with the same weights.
  for (size_t row = 0; row < ribbon.rows.size(); ++row)
    if (result.rows[row].empty())
    {
      const Pole& point = ribbon.rows[row].front();
      // Going upwards, the row before is already filled. The first row has to take the second,
      // which must then exist and be a curve.
      result.rows[row] = result.rows[row ? row - 1 : 1];
      for (Pole& pole : result.rows[row])
        pole.weighted = point.weighted / point.weight * pole.weight;
    }
  return result;
}

double distanceBetween(const std::vector<Ribbon>& ribbons, size_t one, size_t other)
{
  constexpr int kSteps = 32;   // in each span
  double sum = 0, length = 0;
  for (const Ribbon& ribbon : ribbons)
  {
    const PoleCurves curve = curveOf(ribbon, one), next = curveOf(ribbon, other);
    for (size_t span = 1; span < ribbon.knots.size(); ++span)
      for (int i = 0; i < kSteps && ribbon.knots[span] > ribbon.knots[span - 1]; ++i)
      {
        const double from = ribbon.knots[span - 1], width = ribbon.knots[span] - from;
        const RowPoint a = pointOn(curve, from + width * (i + 0.5) / kSteps),
                       b = pointOn(next, from + width * (i + 0.5) / kSteps);
        // Weights each distance by the length passed on both rows, so the mean does not depend on
        // how the curves are parametrised. The divisors for the steps and for the two rows are
        // left out, as they cancel in sum / length.
        const double passed = (a.along.Magnitude() + b.along.Magnitude()) * width;
        sum += a.point.Distance(b.point) * passed;
        length += passed;
      }
  }
  return length > 0 ? sum / length : 0;
}

// Turns directions given along a row into poles with the degree and knots of that row, so that
// they can be interpolated together with the rows. The weight gets a derivative of 0; for a first
// derivative, the weighted point then changes by the direction times the weight, which is what
// weightedAt returns.
RowDerivative rowDerivative(const Ribbon& ribbon, size_t row, int order, const DerivativeAcrossRow& value)
{
  const PoleCurves curve = curveOf(ribbon, row);
  const std::vector<double> params = grevilleAbscissae(curve.flatKnots, curve.degree);
  const auto weightedAt = [&](double param) {
    return value(pointOn(curve, param)).XYZ() * evaluate(curve, param).first[0].weight;
  };
  PoleCurves across{curve.degree, curve.flatKnots, {}};
  for (const double param : params)
  {
    const gp_XYZ there = weightedAt(param);
    across.numbers.insert(across.numbers.end(), {there.X(), there.Y(), there.Z(), 0});
  }
  if (!solveForPoles(across.numbers.data(), kDimension, params, across.flatKnots, across.degree))
    throw Standard_Failure("a section is too irregular to leave it in a given direction");
  RowDerivative derivative{row, order, polesFrom(across.numbers.data(), params.size())};
  // The spline meets the wanted values at the params, so the error is looked for halfway between
  // them. It is measured on vectors that still contain the weight.
  for (size_t i = 1; i < params.size(); ++i)
  {
    const double between = (params[i - 1] + params[i]) / 2;
    derivative.miss =
      std::max(derivative.miss, (evaluate(across, between).first[0].weighted - weightedAt(between)).Modulus());
  }
  return derivative;
}

// Needs one increasing parameter for each row. For a ring, the last row must repeat the first;
// both then get the same derivative, so the surface closes smoothly.
Handle(Geom_BSplineSurface) surfaceThrough(const Ribbon& ribbon, const std::vector<double>& params,
                                           const std::vector<RowDerivative>& derivatives, bool ring, int degree)
{
  std::vector<RowDerivative> all = derivatives;
  if (ring)
  {
    const std::vector<Pole> speeds = speedsAtSeam(ribbon, params);
    all.push_back({0, 1, speeds});
    all.push_back({params.size() - 1, 1, speeds});
  }
  Conditions conditions;
  for (size_t i = 0; i < params.size(); ++i)
  {
    std::vector<RowDerivative> here = {{i, 0, ribbon.rows[i]}};
    std::copy_if(all.begin(), all.end(), std::back_inserter(here),
                 [&](const RowDerivative& derivative) { return derivative.row == i; });
    // The engine solves the equations without pivoting: at the end, the highest derivative has to come first.
    const bool last = i + 1 == params.size();
    // With a first derivative at both ends, the orders read 0, 1 at the start and 1, 0 at the end.
    std::sort(here.begin(), here.end(), [&](const RowDerivative& a, const RowDerivative& b) {
      return last ? a.order > b.order : a.order < b.order;
    });
    for (const RowDerivative& derivative : here)
      conditions.add(params[i], derivative.order, derivative.values);
  }
  return surfaceOf(ribbon, interpolate(conditions, degree));
}

// The same interpolation as for a surface, but without derivatives and left as curves of weighted
// poles, from which a row at any parameter between can be taken.
PoleCurves curvesThrough(const Ribbon& ribbon, const std::vector<double>& params, int degree)
{
  Conditions conditions;
  for (size_t i = 0; i < params.size(); ++i)
    conditions.add(params[i], 0, ribbon.rows[i]);
  return interpolate(conditions, degree);
}

std::vector<Pole> PoleCurves::at(double param) const
{
  return evaluate(*this, param).first;
}

std::vector<Handle(Geom_BSplineSurface)> ruledSurfaces(const Ribbon& ribbon)
{
  std::vector<Handle(Geom_BSplineSurface)> surfaces;
  for (size_t i = 1; i < ribbon.rows.size(); ++i)
  {
    // Each pair keeps the degree and knots of the ribbon, and two rows give degree 1 across.
    // Neighbouring surfaces therefore share their common row, and n rows give n - 1 surfaces.
    Ribbon pair = ribbon;
    pair.rows = {ribbon.rows[i - 1], ribbon.rows[i]};
    surfaces.push_back(surfaceThrough(pair, {0, 1}));
  }
  return surfaces;
}

}   // namespace kel
