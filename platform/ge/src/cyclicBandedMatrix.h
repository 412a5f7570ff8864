// cyclicBandedMatrix.h
//
// Solves linear equations whose matrix has entries only near the diagonal and, because the last unknown is a neighbour
// of the first, in two opposite corners. That is what interpolation by a closed spline leads to.
//
// The last 2 * width unknowns are set apart: without them the matrix is an ordinary band, which is eliminated in time
// proportional to its length. Their own small system remains and is solved with pivoting.
#pragma once

#include <vector>

namespace vxge {
class CyclicBandedMatrix
{
public:
  // Entries up to `width` places left and right of the diagonal.
  CyclicBandedMatrix(int size, int width);

  // Columns are cyclic: -1 is the last one.
  void add(int row, int column, double value);
  // Replaces three right sides by their solutions. False if there are none. The matrix cannot be used again.
  bool solve(std::vector<double> (&right)[3]);

private:
  double& at(int row, int column);

  int m_size = 0;
  int m_width = 0;
  int m_inner = 0;                // rows and columns of the ordinary band
  std::vector<double> m_band;     // inner x inner, 2 * width + 1 for each row
  std::vector<double> m_right;    // inner rows x outer columns
  std::vector<double> m_bottom;   // outer rows x all columns
};
}   // namespace vxge
