#include "plate.h"

#include "spans.h"
#include "tolerances.h"

#include "../shape/splineSurfaces.h"
#include "../shape/splines.h"

#include <BSplCLib.hxx>
#include <math_Matrix.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

constexpr int kOrder = Plate::kDegree + 1;   // control points that influence one cell, in each direction

// The basis functions at a parameter, with their first three derivatives: how much each control point contributes
// there.
struct Shares
{
  int first;   // index of the first control point that contributes
  double values[4][kOrder];
};

Shares sharesAt(const std::vector<double>& knots, double param)
{
  math_Matrix basis(1, 4, 1, kOrder);
  Shares shares{};
  BSplCLib::EvalBsplineBasis(3, kOrder, arrayOf(knots), param, shares.first, basis);
  --shares.first;
  for (int k = 0; k < 4; ++k)
    for (int i = 0; i < kOrder; ++i)
      shares.values[k][i] = basis(k + 1, i + 1);
  return shares;
}

// Integrals over one cell of the products of two basis functions, for each order of derivatives.
using Products = std::array<std::array<std::array<double, kOrder>, kOrder>, 4>;

Products productsIn(const std::vector<double>& knots, int cell, double cellSize)
{
  // Gauss points: exact for the products of two polynomials of this degree.
  constexpr double kPlaces[] = {0.2386191860831969, 0.6612093864662645, 0.9324695142031521};
  constexpr double kWeights[] = {0.4679139345726910, 0.3607615730481386, 0.1713244923791704};
  Products products{};
  for (int g = 0; g < 6; ++g)
  {
    const Shares at = sharesAt(knots, cell + (1 + (g % 2 ? 1 : -1) * kPlaces[g / 2]) / 2);
    for (int k = 0; k < 4; ++k)
      for (int i = 0; i < kOrder; ++i)
        for (int j = 0; j < kOrder; ++j)
          products[k][i][j] += kWeights[g / 2] / 2 * at.values[k][i] * at.values[k][j] / std::pow(cellSize, 2 * k);
  }
  return products;
}

double binomial(int n, int k)
{
  return k == 0 || k == n ? 1 : n;   // correct for n up to 3
}

// The Cholesky decomposition of a symmetric band matrix, of which only the lower half is stored.
class Band
{
public:
  Band(std::vector<double> numbers, size_t width) : m_numbers(std::move(numbers)), m_width(width)
  {
    const size_t count = m_numbers.size() / (m_width + 1);
    for (size_t i = 0; i < count; ++i)
      for (size_t j = i < m_width ? 0 : i - m_width; j <= i; ++j)
      {
        const size_t start = i < m_width ? 0 : i - m_width;
        const double sum = at(i, j) - productOf(&at(i, start), &at(j, start), j - start);
        at(i, j) = j < i ? sum / at(j, j) : std::sqrt(std::max(sum, kLeastPivot));
      }
  }

  void solve(std::vector<gp_XYZ>& values) const
  {
    const size_t count = values.size();
    for (size_t i = 0; i < count; ++i)
    {
      for (size_t j = i < m_width ? 0 : i - m_width; j < i; ++j)
        values[i] -= values[j] * at(i, j);
      values[i] /= at(i, i);
    }
    for (size_t i = count; i-- > 0;)
    {
      values[i] /= at(i, i);
      for (size_t j = i < m_width ? 0 : i - m_width; j < i; ++j)
        values[j] -= values[i] * at(i, j);
    }
  }

private:
  // Returns the dot product of two rows. Four sums side by side take a third of the time of a single one.
  static double productOf(const double* one, const double* other, size_t count)
  {
    double sums[4] = {};
    size_t i = 0;
    for (; i + 4 <= count; i += 4)
      for (size_t k = 0; k < 4; ++k)
        sums[k] += one[i + k] * other[i + k];
    for (; i < count; ++i)
      sums[0] += one[i] * other[i];
    return sums[0] + sums[1] + sums[2] + sums[3];
  }

  // Row i begins at column i - m_width.
  const double& at(size_t i, size_t j) const { return m_numbers[i * m_width + m_width + j]; }
  double& at(size_t i, size_t j) { return m_numbers[i * m_width + m_width + j]; }

  std::vector<double> m_numbers;
  size_t m_width;
};

// A condition as a row of the linear system, with the coefficient of each control point.
struct Row
{
  std::vector<std::pair<size_t, double>> shares;
  gp_XYZ value, force;
};

}   // namespace

Plate::Plate(int columns, int rows, int resistance, const std::function<bool(int column, int row)>& isWanted,
             double aspect)
  : m_count{columns + kDegree, rows + kDegree},
    m_alongU(columns < rows), m_knots{clampedKnots(eachDivided({0, double(columns)}, columns), kDegree),
                                      clampedKnots(eachDivided({0, double(rows)}, rows), kDegree)},
    m_band(size_t(kDegree * (std::min(columns, rows) + kDegree) + kDegree))
{
  // Weight of a cell that is not wanted: enough to keep its control points in place.
  constexpr double kUnwanted = 1e-4;
  m_energy.resize(size_t(m_count[0]) * m_count[1] * (m_band + 1));
  std::vector<Products> across, along;
  for (int i = 0; i < columns; ++i)
    across.push_back(productsIn(m_knots[0], i, 1 / std::sqrt(aspect)));
  for (int j = 0; j < rows; ++j)
    along.push_back(productsIn(m_knots[1], j, std::sqrt(aspect)));
  for (int column = 0; column < columns; ++column)
    for (int row = 0; row < rows; ++row)
    {
      const double weight = isWanted(column, row) ? 1 : kUnwanted;
      const auto add = [&](int i, int j, int k, int l) {
        const size_t one = place(column + i, row + j), other = place(column + k, row + l);
        if (other > one)
          return;
        double sum = 0;
        for (int u = 0; u <= resistance; ++u)
          sum += binomial(resistance, u) * across[column][u][i][k] * along[row][resistance - u][j][l];
        m_energy[one * m_band + m_band + other] += weight * sum;
      };
      for (int i = 0; i < kOrder; ++i)
        for (int j = 0; j < kOrder; ++j)
          for (int k = 0; k < kOrder; ++k)
            for (int l = 0; l < kOrder; ++l)
              add(i, j, k, l);
    }
}

Handle(Geom_BSplineSurface) Plate::interpolate(const std::function<gp_Pnt(double u, double v)>& value) const
{
  const int degrees[] = {kDegree, kDegree};
  return interpolatingSurface(value, degrees, m_knots.data());
}

Handle(Geom_BSplineSurface) Plate::solve(const Handle(Geom_BSplineSurface) & ground,
                                         const std::vector<PlateCondition>& conditions) const
{
  SplineNumbers numbers = splineNumbersOf(ground);

  std::vector<Row> rows;
  for (const PlateCondition& condition : conditions)
  {
    const Shares u = sharesAt(m_knots[0], condition.at.X()), v = sharesAt(m_knots[1], condition.at.Y());
    Row row{{}, condition.value, {}};
    for (int i = 0; i < kOrder; ++i)
      for (int j = 0; j < kOrder; ++j)
      {
        double share = 0;
        for (int k = 0; k <= condition.order; ++k)
          share += binomial(condition.order, k) * std::pow(condition.direction.X(), k) *
                   std::pow(condition.direction.Y(), condition.order - k) * u.values[k][i] *
                   v.values[condition.order - k][j];
        row.shares.emplace_back(place(u.first + i, v.first + j), share);
        row.value -= numbers.points[size_t(u.first + i) * m_count[1] + v.first + j].XYZ() * share;
      }
    rows.push_back(std::move(row));
  }

  // Conditions act as springs. Their forces are increased in several rounds until the surface meets the conditions.
  constexpr double kSpring = 1e4;
  constexpr int kPulls = 6;
  Numbers matrix = m_energy;
  for (const Row& row : rows)
    for (const auto& [one, share] : row.shares)
      for (const auto& [other, otherShare] : row.shares)
        if (other <= one)
          matrix[one * m_band + m_band + other] += kSpring * share * otherShare;
  const Band band(std::move(matrix), m_band);
  std::vector<gp_XYZ> moves;
  for (int pull = 0; pull < kPulls; ++pull)
  {
    moves.assign(numbers.points.size(), gp_XYZ());
    for (const Row& row : rows)
      for (const auto& [point, share] : row.shares)
        moves[point] += (row.value * kSpring + row.force) * share;
    band.solve(moves);
    for (Row& row : rows)
    {
      gp_XYZ left = row.value;
      for (const auto& [point, share] : row.shares)
        left -= moves[point] * share;
      row.force += left * kSpring;
    }
  }
  for (int i = 0; i < m_count[0]; ++i)
    for (int j = 0; j < m_count[1]; ++j)
      numbers.points[size_t(i) * m_count[1] + j].ChangeCoord() += moves[place(i, j)];
  return surfaceFrom(numbers);
}

}   // namespace kel
