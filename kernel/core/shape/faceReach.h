// The extent of a face in any direction: a fast test whether two faces can cross.
//
// For planes, cylinders, cones, spheres and tori with lines, circles and ellipses as borders, the extent is exact. For other faces
// it is that of the bounding box, so it may be too large, but never too small.
#pragma once

#include <BRepAdaptor_Surface.hxx>
#include <TopoDS_Face.hxx>
#include <gp_Vec.hxx>

#include <array>
#include <optional>
#include <vector>

namespace kel {

bool mayCrossItself(const BRepAdaptor_Surface&);

class FaceReach
{
public:
  explicit FaceReach(const TopoDS_Face&);

  struct Range
  {
    double low, high;
    double width() const { return high - low; }
  };
  Range extentAlong(const gp_Dir&) const;
  const std::array<Range, 3>& box() const { return m_box; }

  bool mayCrossItself() const { return kel::mayCrossItself(m_surface); }
  // False if the faces are certainly apart, or touch without having an area in common.
  bool mayCross(const FaceReach& other) const;

private:
  struct Arc   // middle + x cos(t) + y sin(t)
  {
    gp_XYZ middle, x, y;
    double first, last;
  };
  bool readBorders(const TopoDS_Face&);
  void addExtremes(const gp_Dir&, Range&) const;

  BRepAdaptor_Surface m_surface;
  bool m_hasFormula = true;
  std::vector<gp_XYZ> m_points;
  std::vector<Arc> m_arcs;
  std::array<Range, 3> m_box;
  // Normal of a plane, axis of a round surface. The extents in this direction are compared as well, because most faces are apart
  // from their neighbours in it.
  std::optional<gp_Dir> m_ownDirection;
  Range m_ownRange;
};

}   // namespace kel
