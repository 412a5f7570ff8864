// The picture of a body as dots, to see whether a drawing has lines all around it.
#pragma once

#include "dbCurves.h"

#include <array>
#include <vector>

using Triangle = std::array<VxGePoint3d, 3>;

class Shadow
{
public:
  Shadow(const std::vector<Triangle>& triangles, const VxGeVector3d& view);

  // At how many dots it ends although none of the curves passes there.
  int endsBesides(const VxArray<VxDbEntity*>& curves) const;

private:
  struct Dot
  {
    double column, row;
  };

  Dot dotOf(const VxGePoint3d& point) const;
  static size_t at(int column, int row) { return size_t(row * kDots + column); }

  static constexpr int kDots = 200;
  VxGePoint3d m_middle;
  VxGeVector3d m_along, m_up;   // by a dot
  std::vector<bool> m_isDark;
};
