// solidGripData.h
//
// Data that solids and surfaces attach to the grips of their shapes, profiles and parts: which grip it is, and the geometry at the
// time when it appeared. The entity owns these records until the host deletes the grips. A drag works on copies of the entity,
// which get the same records.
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
  VxDbFullSubentPath path;   // the face, edge or vertex to which the grip belongs; null for other grips

  Int64 step = 0;   // index of the step in the history; 0: the shape from which the history starts
  // Class of the step's shape; null if the grip belongs to the whole solid, or to a face, edge or vertex.
  VxRxClass* shape = nullptr;
  ShapeGrip grip;
  VxGeMatrix3d place;    // position of the shape
  ProfileGrip profile;   // used instead of `grip` if the step is made from profiles
  int moveFlags = 0;     // flags of the latest drag

  // In world coordinates.
  VxGePoint3d point;
  VxGeVector3d direction, side;
};

// Other modules recognise the shape of a grip by these classes. Wedges use that of boxes, cylinders that of cones, and spheres the
// base class.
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

// The data of a grip that another module has added to a history step. Only that module knows what the values mean.
class HistoryGripAppData : public VxRxObject
{
  QUARNET_CLASS(HistoryGripAppData);

public:
  UInt32 node = 0;   // node of the step in the graph of its history
  UInt32 mode = 0;
  VxGeMatrix3d matrix;
  VxGePoint3d point;
  VxGeVector3d vector;
};

using GripRecords = std::vector<std::unique_ptr<ShPrimitiveAppData>>;

// Appends a grip of the host with this data, which still belongs to the caller.
VxDbGripData& appendGrip(ShPrimitiveAppData& own, VxArray<VxDbGripData*>& grips);

// Draws the mark of a grip with such data.
void drawPrimitiveGrip(VxDbGripData* grip, VxGiViewportDraw* draw, const VxDbObjectId&, int drawType,
                       VxGePoint3d* image, int sizePx);

// Returns the values of such data to other modules. Velt::InvalidInput for the data of other grips.
QUARNET_API Velt::ErrorStatus vxdbiShPrimitiveGripAppData(const VxRxObject* data, VxGeVector3d& direction,
                                                          VxGeVector3d& side, VxDbFullSubentPath& path,
                                                          VxGePoint3d& point);
