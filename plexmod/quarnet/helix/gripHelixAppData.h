// gripHelixAppData.h
//
// What a helix hangs on each of its grips: where the grip was when it appeared, and the values that were typed since. The
// helix owns these records until it is told that the grips are gone. Drags run on copies of the helix, which get the same
// records.
#pragma once

#include "giGrip.h"
#include "moduleClass.h"

class VxGripHelixAppData : public VxGripArcAppData
{
  QUARNET_CLASS(VxGripHelixAppData);

public:
  enum Grip : Int32 { Start, End, Axis, Top, Bottom };

  explicit VxGripHelixAppData(Grip grip) { index = grip; }

  // Where a helix starts whose start is dragged from there: further on by the offset, unless typed values say otherwise.
  VxGePoint3d startDraggedBy(const VxGeVector3d& offset, const VxGePoint3d& from, const VxGePoint3d& axisPoint,
                             const VxGeVector3d& axis) const;

  VxGePoint3d point;          // its dimensions are measured from here
  VxGeVector3d direction;     // of length 1, from the grip's base
  VxGeVector3d side;          // perpendicular to it: how the mark is turned
  bool axisFlipped = false;   // by the drag so far; typed heights are then counted the other way

  // Of the start grip: each holds while the other is dragged.
  bool radiusTyped = false;
  bool angleTyped = false;
  double typedRadius = 0.0;
  double typedAngle = 0.0;   // from where the helix started before, about its axis
};
