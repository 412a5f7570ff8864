// solidGripData.h
//
// What solids and surfaces hang on the grips of their shapes, profiles and parts: which grip it is, and where everything was
// when it appeared. The entity owns these records until it is told that the grips are gone. Drags run on copies of the
// entity, which get the same records.
#pragma once

#include "giGrip.h"
#include "moduleClass.h"
#include "profileGrip.h"
#include "shapeGrips.h"

#include <memory>

class SolidGripAppData : public VxGripAppData
{
  QUARNET_CLASS(SolidGripAppData);

public:
  // Which modes the grip offers (solidGripModes.h), and of what kind of part it is.
  enum Flags : UInt32 { kCanMove = 1, kCanExtend = 2, kCanDivide = 4, kOfFace = 8, kOfEdge = 16, kOfVertex = 32 };

  UInt32 gripType = 0;
  UInt32 gripFlags = 0;
};

class ShPrimitiveAppData : public SolidGripAppData
{
  QUARNET_CLASS(ShPrimitiveAppData);

public:
  VxDbFullSubentPath path;   // to a face, edge or vertex; null for other grips

  Int64 step = 0;               // its place in the history; 0 for the one that all begins with
  VxRxClass* shape = nullptr;   // which kind it is; null when the grip is of the solid as a whole, or of a part
  ShapeGrip grip;
  VxGeMatrix3d place;    // of the shape
  ProfileGrip profile;   // instead of a shape's, of what is made from profiles
  int moveFlags = 0;     // of the latest drag

  // In the world.
  VxGePoint3d point;
  VxGeVector3d direction, side;
};

// By their class other modules know of which shape a grip is. Wedges have those of boxes, cylinders those of cones, spheres
// the plain one.
class BoxAppData : public ShPrimitiveAppData
{
  QUARNET_CLASS(BoxAppData);
};
class ConeAppData : public ShPrimitiveAppData
{
  QUARNET_CLASS(ConeAppData);
};
class TorusAppData : public ShPrimitiveAppData
{
  QUARNET_CLASS(TorusAppData);
};
class PyramidAppData : public ShPrimitiveAppData
{
  QUARNET_CLASS(PyramidAppData);
};

// Of a grip that other modules put on a step. What the values mean is theirs.
class HistoryGripAppData : public VxRxObject
{
  QUARNET_CLASS(HistoryGripAppData);

public:
  UInt32 node = 0;   // of the step, in the graph of its history
  UInt32 mode = 0;
  VxGeMatrix3d matrix;
  VxGePoint3d point;
  VxGeVector3d vector;
};

using GripRecords = std::vector<std::unique_ptr<ShPrimitiveAppData>>;

// The host's grip for such a record, which stays the caller's.
VxDbGripData& appendGrip(ShPrimitiveAppData& own, VxArray<VxDbGripData*>& grips);

// The mark of a grip with such data.
void drawPrimitiveGrip(VxDbGripData* grip, VxGiViewportDraw* draw, const VxDbObjectId&, int drawType,
                       VxGePoint3d* image, int sizePx);

// For other modules. Velt::InvalidInput, and nothing is told, for the data of other grips.
QUARNET_API Velt::ErrorStatus vxdbiShPrimitiveGripAppData(const VxRxObject* data, VxGeVector3d& direction,
                                                          VxGeVector3d& side, VxDbFullSubentPath& path,
                                                          VxGePoint3d& point);
