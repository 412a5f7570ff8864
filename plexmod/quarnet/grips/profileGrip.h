// profileGrip.h
//
// A grip of something that is made from profiles: a point of a profile or of a path, or a size of the result.
#pragma once

#include "geBase.h"

class ShPrimitiveAppData;
class VxRxObject;

struct ProfileGrip
{
  enum Kind : UInt32 {   // other modules know these numbers
    None = 0,
    Profile = 2,
    Path = 3,
    Height = 4,
    RevolvedProfile = 5,
    Section = 6,
    Guide = 7,
    LoftPath = 8,
    Axis = 11,
    Draft = 12,
    PatchBorder = 13,
    PatchInside = 14,
    Turn = 15
  };

  bool isSize() const { return kind == Height || isAngle(); }
  bool isAngle() const { return kind == Draft || kind == Turn; }

  Kind kind = None;
  int place = 0;         // index among the sections or guides, or among the border or inner curves of a patch
  VxGeVector3d normal;   // drags stay in the plane perpendicular to it; zero: drags are free
  VxGePoint3d base;      // point from which a size is measured
  // Direction from `base` in which the size or the angle is measured; its length is the size or the leg of the angle.
  VxGeVector3d start;
  VxGeVector3d axis;   // axis of the angle
  double value = 0;    // present value of the size
};

// The implementation of an entity that shows such grips.
class ProfileGripOwner
{
public:
  virtual void keepDimensionRecord(VxRxObject* record) = 0;   // kept until the dimensions are deleted
  // An impossible value changes nothing.
  virtual void takeTypedValue(const ShPrimitiveAppData& grip, double value) = 0;

protected:
  ~ProfileGripOwner() = default;
};
