// profileGrip.h
//
// What can be picked up of something made from profiles: a point of a profile or of a path, or a size of what came of
// them.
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
    TurnedProfile = 5,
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
  int place = 0;         // which of the sections or guides, or of what a patch keeps
  VxGeVector3d normal;   // what is dragged stays in the plane across this; none: it goes anywhere
  VxGePoint3d base;      // from where a size counts,
  VxGeVector3d start;    // in which direction, and how long the size or its leg is;
  VxGeVector3d axis;     // about which an angle turns,
  double value = 0;      // and how large it is
};

// The implementation of an entity that shows such grips.
class ProfileGripOwner
{
public:
  virtual void keepDimensionRecord(VxRxObject* record) = 0;   // until it is told that the dimensions are gone
  virtual void takeTypedValue(const ShPrimitiveAppData& grip, double value) = 0;   // one that cannot be changes nothing

protected:
  ~ProfileGripOwner() = default;
};
