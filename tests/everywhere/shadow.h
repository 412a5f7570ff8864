// The picture of bodies as dots, to see whether a drawing has the lines that it shows.
#pragma once

#include "dbCurves.h"
#include "triangles.h"

#include <cmath>
#include <vector>

class Shadow
{
public:
  Shadow(const std::vector<Triangle>& triangles, const VxGeVector3d& view);

  // At how many dots it ends, or something stands clearly in front of something else, although none of the curves passes there.
  int endsBesides(const VxArray<VxDbEntity*>& curves) const;

private:
  struct Height   // to the viewer, in dots
  {
    double here = -INFINITY, byColumn = 0, byRow = 0;
  };
  struct Dot
  {
    double column, row;
  };

  Dot dotOf(const VxGePoint3d& point) const;
  std::vector<bool> dotsBeside(const VxArray<VxDbEntity*>& curves) const;
  bool areApart(size_t one, size_t other) const;
  static size_t at(int column, int row) { return size_t(row * kDots + column); }

  static constexpr int kDots = 200;
  VxGePoint3d m_middle;
  VxGeVector3d m_along, m_up, m_ahead;   // by a dot
  std::vector<Height> m_heights;         // of what is seen
};
