// gripHelixAppData.h
//
// The data that a helix attaches to each of its grips: the point from which dimensions are measured, and the values that have been
// typed during the drag. The helix owns this data until it is told that the grips are deleted. Drags work on copies of the helix,
// which receive the same data.
#pragma once

#include "giGrip.h"
#include "moduleClass.h"

class VxGripHelixAppData : public VxGripArcAppData
{
  QUARNET_CLASS(VxGripHelixAppData);

public:
  enum Grip : Int32 { Start, End, Axis, Top, Bottom };

  explicit VxGripHelixAppData(Grip grip) { index = grip; }

  // Returns the start point of the helix after its start has been dragged by `offset`. A typed radius or angle replaces that of the
  // drag.
  VxGePoint3d startDraggedBy(const VxGeVector3d& offset, const VxGePoint3d& from, const VxGePoint3d& axisPoint,
                             const VxGeVector3d& axis) const;

  VxGePoint3d point;        // point from which the dimensions are measured
  VxGeVector3d direction;   // unit vector from the grip's base point to the grip
  VxGeVector3d side;        // perpendicular to `direction`; orients the triangle
  // True if the drag has reversed the axis; typed heights then count in the opposite direction.
  bool axisFlipped = false;

  // For the start grip. A typed radius is kept while the angle is dragged, and vice versa.
  bool radiusTyped = false;
  bool angleTyped = false;
  double typedRadius = 0.0;
  double typedAngle = 0.0;   // about the axis, from the direction before the drag
};
