// How far a face reaches in a direction: what tells cheaply that two faces stay apart, or only touch.
//
// A face with a formula reaches exactly as far as its borders do, or the places where its surface looks in that direction.
// Of any other one the box counts, so it never reaches farther than is said here.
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
  Range along(const gp_Dir&) const;
  const std::array<Range, 3>& box() const { return m_box; }

  bool mayCrossItself() const { return kel::mayCrossItself(m_surface); }
  // False when they are apart, or touch where no area can be common to both.
  bool mayCross(const FaceReach& other) const;

private:
  struct Arc   // middle + x cos(t) + y sin(t)
  {
    gp_XYZ middle, x, y;
    double first, last;
  };
  bool readBorders(const TopoDS_Face&);
  void addOutlook(const gp_Dir&, Range&) const;

  BRepAdaptor_Surface m_surface;
  bool m_hasFormula = true;
  std::vector<gp_XYZ> m_points;
  std::vector<Arc> m_arcs;
  std::array<Range, 3> m_box;
  std::optional<gp_Dir> m_own;   // square to a plane, along an axis: there most faces are apart from their neighbours
  Range m_ownRange;
};

}   // namespace kel
