// solidGripData.h
//
// What a solid hangs on the grips of its shapes: which grip it is, and where everything was when it appeared. The solid
// owns these records until it is told that the grips are gone. Drags run on copies of the solid, which get the same records.
#pragma once

#include "giGrip.h"
#include "moduleClass.h"
#include "solhist/nodes/shapeGrips.h"

class SolidGripAppData : public VxGripAppData
{
  QUARNET_CLASS(SolidGripAppData);
};

class ShPrimitiveAppData : public SolidGripAppData
{
  QUARNET_CLASS(ShPrimitiveAppData);

public:
  Int64 step = 0;               // its place in the history; 0 for the one that all begins with
  VxRxClass* shape = nullptr;   // which kind it is; null when the grip is of the solid as a whole
  ShapeGrip grip;
  VxGeMatrix3d place;   // of the shape

  // In the world.
  VxGePoint3d point;
  VxGeVector3d direction, side;
};
