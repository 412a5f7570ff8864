// A depth image of bodies, made from their facets. It shows whether a drawing has a line wherever the image has an edge.
#pragma once

#include "dbCurves.h"
#include "triangles.h"

#include <cmath>
#include <vector>

class DepthImage
{
public:
  DepthImage(const std::vector<Triangle>& triangles, const VxGeVector3d& view);

  // Counts the dots where the bodies end, or where one part stands clearly in front of another, although none of the curves passes
  // there.
  int countMissingLines(const VxArray<VxDbEntity*>& curves) const;

private:
  struct Height   // towards the viewer, in dots, with its slopes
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
  VxGeVector3d m_along, m_up, m_ahead;   // products with them are in dots
  std::vector<Height> m_heights;         // of the facet nearest to the viewer
};
