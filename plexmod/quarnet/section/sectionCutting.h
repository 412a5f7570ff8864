// sectionCutting.h
//
// Cuts kernel bodies by a section. What is on the viewing side of the section remains. A plane section extends to infinity at both
// ends of its line. A bounded section only keeps what is within its outline, and a volume also ends at its top and bottom.
//
// The bounding sphere of a body is checked first: it often shows that the section does not touch the body.
#pragma once

#include "kernel/kelOwner.h"
#include "sectionShape.h"

#include <vector>

// Removes colours, materials and superfluous edges from a cut face. They come from faces of the solid that lie in the cutting
// plane.
void cleanCutFace(BODY& cut);

class SectionCutting
{
public:
  // `shape` must be in the coordinate system of the bodies.
  explicit SectionCutting(const SectionShape& shape);
  bool cutsLike(const SectionCutting& other) const;

  // Divides a copy of the body into the parts behind and in front of the section. NoInterference, with only a front part, if the
  // body is wholly in front or outside; WhollyBehind, without any part, if it is wholly behind. `front` may be null.
  Velt::ErrorStatus cutBodyWithSectionLine(const BODY* body, KelOwner<BODY>& back, KelOwner<BODY>* front) const;
  // Returns the cut faces of a solid: a sheet for each segment that cuts it, and for each height. For any other body, returns the
  // wires in which it is cut. NoInterference if there is none; after another failure, some are missing. `alongLineOnly` leaves out
  // the heights and the sides that close the outline.
  Velt::ErrorStatus cutBodyWithSectionSheets(const BODY* body, std::vector<KelOwner<BODY>>& faces, bool isSolid = true,
                                             bool alongLineOnly = false) const;
  // Returns the cut faces of a solid by taking them from its part behind the section, which is much faster. False if that is not
  // possible, as for a section that is not a single plane.
  bool takeSectionSheets(const BODY* back, std::vector<KelOwner<BODY>>& faces) const;

private:
  struct BoundingSphere
  {
    VxGePoint3d centre;
    double radius = 0;
  };
  using Points = VxGePoint3dArray;

  bool hasHeights() const { return m_state == VxDbSection::kVolume; }
  bool isOnePlane() const { return m_state == VxDbSection::kPlane && m_points.length() == 2; }
  // False if there is nothing on one side of the plane.
  bool cutByPlane(const BODY* body, KelOwner<BODY>& back, KelOwner<BODY>& front) const;
  static bool measure(const BODY* body, BoundingSphere& sphere);
  Points lineBeyond(const BoundingSphere& sphere) const;   // the section line, with its open ends moved beyond the body
  Points outlineAround(const BoundingSphere& sphere) const;   // closed polygon around the part that remains
  double lowerLevel(const BoundingSphere& sphere) const;      // measured along the vertical direction from the line
  double heightFor(const BoundingSphere& sphere) const;
  Velt::ErrorStatus classify(const BoundingSphere& sphere) const;   // Ok: the section may cut it

  Int32 m_state;
  int m_lineVertices;
  VxGeVector3d m_vertical, m_viewing;
  double m_top, m_bottom;
  Points m_points;
};
