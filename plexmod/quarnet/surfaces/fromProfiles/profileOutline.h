// profileOutline.h
//
// The outline of a profile, and how what was made of the profile leaves it on the side that a viewer sees at the edge.
#pragma once

#include "geBase.h"
#include "veltStatus.h"

#include <memory>
#include <vector>

class BODY;
class VxDbEntity;
class VxGeCurve3d;
class VxGePlane;

class ProfileOutline
{
public:
  // Of a curve, of a region or surface, or of a point, which has nothing but its place.
  explicit ProfileOutline(const VxDbEntity* profile);

  struct Place
  {
    VxGePoint3d point;
    VxGeVector3d tangent;   // zero for a point
  };
  bool isValid() const { return m_isPoint || !m_pieces.empty(); }
  VxGePoint3d middle() const;   // of an open curve as well
  // The point that lies farthest in the direction. At a corner it moves on to the middle of that side which runs more along
  // the line of sight.
  Place farthest(const VxGeVector3d& direction, const VxGeVector3d& sight) const;

private:
  std::vector<std::unique_ptr<VxGeCurve3d>> m_pieces;
  bool m_isPoint = false;
  VxGePoint3d m_point;
};

// To the side of the viewer's line of sight, when things go on along the direction; unit.
VxGeVector3d acrossSight(const VxGeVector3d& sight, const VxGeVector3d& along);

// The plane in which the body's side seems to leave the profile: turned about the outline from the side's normal by the
// angle. A quarter turn leads along the side.
Velt::ErrorStatus getDraftAnglePlane(const ProfileOutline& outline, const VxGeVector3d& along, const BODY* body,
                                     const VxGeVector3d& sight, double angle, VxGePlane& plane);
