// Time to apply a matrix to a million points, relative to a plain loop over doubles.
#include "limits.h"
#include "timing.h"

#include <algorithm>
#include <vector>

#include "geMatrix.h"

namespace {
constexpr int kPoints = 1'000'000;

}   // namespace

int main()
{
  const VxGeMatrix3d matrix = VxGeMatrix3d::rotation(1e-3, {1, 2, 3}, {4, 5, 6});
  double plainMatrix[12];
  for (int i = 0; i < 12; ++i)
    plainMatrix[i] = matrix.entry[i / 4][i % 4];

  std::vector<VxGePoint3d> points(kPoints, VxGePoint3d(7, 8, 9));
  std::vector<double> numbers(3 * kPoints, 8.0);
  double best = 1e9, bestPlain = 1e9;
  for (int round = 0; round < 20; ++round)   // in turns, so that a busy machine slows both
  {
    best = std::min(best, milliseconds([&] {
                      for (VxGePoint3d& point : points)
                        point = matrix * point;
                    }));
    bestPlain = std::min(bestPlain, milliseconds([&] {
                           const double* m = plainMatrix;
                           for (double* p = numbers.data(); p != numbers.data() + 3 * kPoints; p += 3)
                           {
                             const double x = p[0], y = p[1], z = p[2];
                             p[0] = m[0] * x + m[1] * y + m[2] * z + m[3];
                             p[1] = m[4] * x + m[5] * y + m[6] * z + m[7];
                             p[2] = m[8] * x + m[9] * y + m[10] * z + m[11];
                           }
                         }));
  }
  expectAtMost(2, "matrix * point against the plain loop", best / bestPlain);
  return brokenLimits + (points[0].x + numbers[0] == 0.5);   // both results are needed
}
