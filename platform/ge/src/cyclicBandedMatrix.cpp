/*
 * Entries are kept in three dense blocks and eliminated in place: band rows go from top to bottom,
 * a pivoting Gauss solver takes what is left for the outer unknowns, and back substitution
 * recovers the band unknowns. Elimination overwrites the entries, so all of them must be added
 * first.
 */
#include "cyclicBandedMatrix.h"

#include <algorithm>
#include <cmath>

#include <math_Gauss.hxx>
#include <math_Matrix.hxx>
#include <math_Vector.hxx>

namespace vxge {
CyclicBandedMatrix::CyclicBandedMatrix(int size, int width)
  : m_size(size), m_width(width), m_inner(std::max(size - 2 * width, 0)),
    m_band(static_cast<size_t>(m_inner) * static_cast<size_t>(2 * width + 1)),
    m_right(static_cast<size_t>(m_inner) * static_cast<size_t>(size - m_inner)),
    m_bottom(static_cast<size_t>(size - m_inner) * static_cast<size_t>(size))
{}

double& CyclicBandedMatrix::at(int row, int column)
{
  const auto index = [](int r, int width, int c) {
    return static_cast<size_t>(r) * static_cast<size_t>(width) + static_cast<size_t>(c);
  };
  if (row >= m_inner)
    return m_bottom[index(row - m_inner, m_size, column)];
  if (column >= m_inner)
    return m_right[index(row, m_size - m_inner, column - m_inner)];
  // Within the band, column may differ from row by at most the width. With width 2, entry (5, 6)
  // is at place 3 of the five in its row.
  return m_band[index(row, 2 * m_width + 1, column - row + m_width)];
}

void CyclicBandedMatrix::add(int row, int column, double value)
{
  // The remainder of a negative column is negative, hence the second step. Columns that wrap onto
  // one place add up: with size 4 and width 2, -2 and 2 do.
  at(row, ((column % m_size) + m_size) % m_size) += value;
}

bool CyclicBandedMatrix::solve(std::vector<double> (&right)[3])
{
  // Eliminate the band. The matrix of a spline needs no pivoting here; a pivot of zero means that it is singular.
  const auto forEachBeside = [&](int k, const auto& work) {
    // Step k touches only these rows and columns, so no entry arises outside the three blocks.
    for (int i = k + 1; i < std::min(k + m_width + 1, m_inner); ++i)
      work(i);
    for (int i = m_inner; i < m_size; ++i)
      work(i);
  };
  for (int k = 0; k < m_inner; ++k)
  {
    const double pivot = at(k, k);
    // Negated so that NaN fails too.
    if (!(std::fabs(pivot) > 1e-13))
      return false;
    forEachBeside(k, [&](int row) {
      const double factor = at(row, k) / pivot;
      if (factor == 0.0)
        return;
      forEachBeside(k, [&](int column) { at(row, column) -= factor * at(k, column); });
      for (std::vector<double>& side : right)
        side[static_cast<size_t>(row)] -= factor * side[static_cast<size_t>(k)];
    });
  }

  const int outer = m_size - m_inner;
  math_Matrix rest(1, outer, 1, outer);
  for (int i = 0; i < outer; ++i)
    for (int j = 0; j < outer; ++j)
      rest(i + 1, j + 1) = at(m_inner + i, m_inner + j);
  const math_Gauss gauss(rest, 1e-13);
  if (!gauss.IsDone())
    return false;
  for (std::vector<double>& side : right)
  {
    math_Vector ends(1, outer);
    for (int i = 0; i < outer; ++i)
      ends(i + 1) = side[static_cast<size_t>(m_inner + i)];
    gauss.Solve(ends);
    for (int i = 0; i < outer; ++i)
      side[static_cast<size_t>(m_inner + i)] = ends(i + 1);
    // Upwards, because each row needs the unknowns after it, the outer ones included.
    for (int k = m_inner - 1; k >= 0; --k)
    {
      double sum = side[static_cast<size_t>(k)];
      forEachBeside(k, [&](int column) { sum -= at(k, column) * side[static_cast<size_t>(column)]; });
      side[static_cast<size_t>(k)] = sum / at(k, k);
    }
  }
  return true;
}
}   // namespace vxge
