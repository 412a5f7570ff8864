// profileOutline.h
//
// The outline of a profile, and the direction in which the side faces leave it at the silhouette that a viewer sees.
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
  // The profile is a curve, a region, a surface or a point. The outline of a point is that point alone.
  explicit ProfileOutline(const VxDbEntity* profile);

  struct Place
  {
    VxGePoint3d point;
    VxGeVector3d tangent;   // zero if the profile is a point
  };
  bool isValid() const { return m_isPoint || !m_pieces.empty(); }
  VxGePoint3d middle() const;   // the centre of a full circle or ellipse, otherwise the centroid of sample points
  // Returns the point that lies farthest in the direction. If that is a vertex, returns the middle of that adjacent edge
  // which runs more nearly along the line of sight.
  Place farthest(const VxGeVector3d& direction, const VxGeVector3d& sight) const;

private:
  std::vector<std::unique_ptr<VxGeCurve3d>> m_pieces;
  bool m_isPoint = false;
  VxGePoint3d m_point;
};

// Returns the unit vector perpendicular to the line of sight and to the direction `along`. It leads from the middle of a
// shape to its silhouette.
VxGeVector3d silhouetteDirection(const VxGeVector3d& sight, const VxGeVector3d& along);

// Returns a plane at the silhouette of the outline that is perpendicular to the outline. Its x axis is the normal of the
// body's side face there, rotated by the angle; at a quarter turn it runs along the side face.
Velt::ErrorStatus getDraftAnglePlane(const ProfileOutline& outline, const VxGeVector3d& along, const BODY* body,
                                     const VxGeVector3d& sight, double angle, VxGePlane& plane);
