// sectionCutting.h
//
// A section applied to kernel bodies. What lies on the side to which it looks remains; a plane section reaches to infinity
// at both ends of its line, a bounded one takes what is within its outline, a volume also keeps to its heights.
//
// The box of a body tells first whether the section touches it at all.
#pragma once

#include "kernel/kelOwner.h"
#include "sectionShape.h"

#include <vector>

// Faces of a solid that just lie in the plane divide the area in which it is cut, and leave it their looks. This takes both
// out.
void makePlain(BODY& cut);

class SectionCutting
{
public:
  // In the coordinates of the bodies.
  explicit SectionCutting(const SectionShape& shape);
  bool cutsLike(const SectionCutting& other) const;

  // Behind and in front; the body itself stays. NoInterference, and only a front, for a body wholly in front or outside;
  // WhollyBehind, and nothing, for one wholly behind. `front` may be null.
  Velt::ErrorStatus cutBodyWithSectionLine(const BODY* body, KelOwner<BODY>& back, KelOwner<BODY>* front) const;
  // The cut faces of a solid, a sheet for each segment that cuts it and for each height; of anything else the wires in
  // which it is cut. NoInterference for none; after another failure some of them are missing. `alongLineOnly` leaves out
  // heights and what closes the outline.
  Velt::ErrorStatus cutBodyWithSectionSheets(const BODY* body, std::vector<KelOwner<BODY>>& faces, bool isSolid = true,
                                             bool alongLineOnly = false) const;
  // The same of a solid, taken from what was left behind, which costs next to nothing. False where that does not tell.
  bool takeSectionSheets(const BODY* back, std::vector<KelOwner<BODY>>& faces) const;

private:
  struct Box   // a ball around the body
  {
    VxGePoint3d centre;
    double radius = 0;
  };
  using Points = VxGePoint3dArray;

  bool hasHeights() const { return m_state == VxDbSection::kVolume; }
  bool isOnePlane() const { return m_state == VxDbSection::kPlane && m_points.length() == 2; }
  bool cutByPlane(const BODY* body, KelOwner<BODY>& back, KelOwner<BODY>& front) const;   // false when one has nothing
  static bool measure(const BODY* body, Box& box);
  Points lineBeyond(const Box& box) const;      // the section line, its open ends moved out past the body
  Points outlineAround(const Box& box) const;   // what remains, as a closed polygon
  double lowerLevel(const Box& box) const;      // along the vertical, from the line
  double heightFor(const Box& box) const;
  Velt::ErrorStatus classify(const Box& box) const;   // Ok: the section may cut it

  Int32 m_state;
  int m_lineVertices;
  VxGeVector3d m_vertical, m_viewing;
  double m_top, m_bottom;
  Points m_points;
};
