// The skin of a body as its picture shows it. With it results are held against what is inside, what is near and where skins
// cross, without asking the modelling kernel.
#pragma once

#include "triangles.h"

#include "dbDatabase.h"
#include "gePlane.h"

#include <vector>

class Facets
{
public:
  static constexpr double kStray = 0.1;   // at most from the faces, for bodies of a size of 10

  explicit Facets(std::vector<Triangle> triangles) : m_triangles(std::move(triangles)) {}

  double distanceTo(const VxGePoint3d& point) const;
  // For closed skins:
  bool surrounds(const VxGePoint3d& point) const;
  double sectionArea(const VxGePlane& plane) const;

  double crossingLength(const Facets& other) const;   // of the lines in which both meet
  Facets moved(const VxGeVector3d& way) const;
  VxDbExtents extents() const;
  std::vector<double> heightsAt(double x, double y) const;   // at which an upright line meets it

  struct Spot
  {
    VxGePoint3d place;
    VxGeVector3d normal;
  };
  std::vector<Spot> spots(int count) const;   // spread evenly over the skin

private:
  std::vector<Triangle> m_triangles;
};
