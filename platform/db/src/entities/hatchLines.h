// hatchLines.h
//
// The lines of a hatch, in the flat coordinates of its plane. A pattern is a few families of parallel lines; each
// family is laid over the loops line by line, and what lies inside is kept.
#pragma once

#include "geCurveBase.h"
#include "vxString.h"

#include <vector>

// Parallel lines. Each next one lies `apart` to the left and begins its dashes `shift` further on.
struct VxDbLineFamily
{
  double angle = 0.0;
  double apart = 1.0;
  double shift = 0.0;
  std::vector<double> dashes;   // lengths of dashes and gaps in turn; empty for a continuous line
};

// False for an unknown name.
bool vxdbFindHatchPattern(const wchar_t* name, std::vector<VxDbLineFamily>& families);

struct VxDbFlatLine
{
  VxGePoint2d start, end;
};

// The loops of a hatch, divided into short sections to find where lines cross them.
class VxDbHatchArea
{
public:
  enum class Fill { everyOtherRing, outerRing, everything };

  void addLoop(const VxGeCurve3d& outline, const VxGeVector3d& normal);
  // Estimates the number of lines over the extent of all loops, whatever lies between them.
  double countLines(const VxDbLineFamily& family) const;
  // False when there would be more than `most` lines altogether.
  bool addLines(const VxDbLineFamily& family, const VxGePoint2d& origin, Fill fill, size_t most,
                std::vector<VxDbFlatLine>& lines) const;

private:
  struct Sample
  {
    const VxGeCurve3d* piece = nullptr;   // the curve that this section belongs to
    double from = 0.0;
    double to = 0.0;
    VxGePoint2d start, end;
  };
  struct Crossing
  {
    double x = 0.0;
    size_t loop = 0;
  };
  VxGePoint2d flat(const VxGePoint3d& point) const;
  double crossingAt(const Sample& stretch, const VxGeVector2d& along, const VxGeVector2d& aside, double height) const;
  VxGeVector3d lifted(const VxGeVector2d& direction) const { return m_x * direction.x + m_y * direction.y; }

  std::vector<std::vector<Sample>> m_loops;
  VxGeVector3d m_x{1, 0, 0};   // the axes of the flat coordinates
  VxGeVector3d m_y{0, 1, 0};
};
