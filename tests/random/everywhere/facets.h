// The surface of a body as triangles, taken from its shaded picture. Tests use it to find what lies inside or near a body and where
// bodies intersect, without asking the modelling kernel.
#pragma once

#include "triangles.h"

#include "dbDatabase.h"
#include "gePlane.h"

#include <vector>

class Facets
{
public:
  static constexpr double kDeviation = 0.1;   // largest distance from the faces, for bodies about 10 in size

  explicit Facets(std::vector<Triangle> triangles) : m_triangles(std::move(triangles)) {}

  double distanceTo(const VxGePoint3d& point) const;
  // For closed bodies only:
  bool surrounds(const VxGePoint3d& point) const;
  double sectionArea(const VxGePlane& plane) const;

  double crossingLength(const Facets& other) const;   // of the curves in which both intersect
  Facets moved(const VxGeVector3d& way) const;
  VxDbExtents extents() const;
  std::vector<double> heightsAt(double x, double y) const;   // where the line through (x, y) along z meets it

  struct Spot
  {
    VxGePoint3d place;
    VxGeVector3d normal;
  };
  std::vector<Spot> spots(int count) const;   // spread evenly over the surface

private:
  std::vector<Triangle> m_triangles;
};
