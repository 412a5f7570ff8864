// giGrip.h
//
// Grips: the points by which an entity is picked up and reshaped. An entity hands out one VxDbGripData for each
// (VxDbEntity::getGripPoints). Whoever asked owns these records and deletes them; what the entity hangs on them, the
// application data, stays the entity's, which deletes it when it is told that the grips are gone
// (VxDbEntity::gripStatus). VxGripSession plays the asking side.
//
// While a callback runs the entity is closed: it opens the entity by the id.
#pragma once

#include "dbClass.h"
#include "dbTypes.h"
#include "vxHeap.h"

class VxDbDimData;
class VxDbGripData;
class VxDbGripMenuContext;
class VxGiViewport;
class VxGiViewportDraw;

class VxDbGripData : public VxHeapOperators
{
public:
  enum Flags : UInt32 {
    kHasDimensions = 2,
    kMoves = 0x80,    // the entity as a whole or a part of it
    kDriven = 0x400   // by something else: shown, but not to be picked up
  };
  // What is requested together with the grips: flags of VxDbEntity::getGripPoints.
  enum Request { kPointsOnly = 1, kWithDimensions = 4, kWithToolTips = 8 };
  enum HotGripResult { kGoOn = 0, kFailed = 1, kRefused = 3, kAskAgain = 4 };
  enum HotGripContext { kSeveralGrips = 1, kSeveralEntities = 2 };
  enum Status { kStart = 0, kEnd = 1, kAbort = 2 };
  // How a point was found, for inputPoint.
  enum History : UInt32 { kObjectSnap = 1u << 7, kTyped = 1u << 22 };

  using ViewportDraw = void (*)(VxDbGripData*, VxGiViewportDraw*, const VxDbObjectId&, int drawType, VxGePoint3d* image,
                                int sizePx);
  using Dimensions = void (*)(VxDbGripData*, const VxDbObjectId&, double dimScale, VxArray<VxDbDimData*>&);
  using HotGrip = int (*)(VxDbGripData*, const VxDbObjectId&, int context);
  using GripStatus = void (*)(VxDbGripData*, const VxDbObjectId&, int status);
  using RightClick = int (*)(const VxArray<VxDbGripData*>&, const VxArray<VxDbObjectId>&, VxDbGripMenuContext*&);
  using ToolTip = const wchar_t* (*)(VxDbGripData*);
  using InputPoint = int (*)(VxDbGripData*, const VxDbObjectId&, bool& changed, VxGePoint3d& out,
                             const VxGiViewport& view, const VxDbObjectId& viewport, bool computed, UInt32 history,
                             const VxGePoint3d& last, const VxGePoint3d& raw, const VxGePoint3d& snapped,
                             const VxGePoint3d& computedPoint);

  VxGePoint3d point;
  VxGePoint3d basePoint;
  bool hasBasePoint = false;
  void* appData = nullptr;
  VxRxClass* appDataClass = nullptr;
  UInt32 flags = 0;

  ViewportDraw viewportDraw = nullptr;   // without it the grip is a square
  Dimensions hoverDimensions = nullptr;
  Dimensions hotGripDimensions = nullptr;
  HotGrip hotGrip = nullptr;
  GripStatus gripStatus = nullptr;
  RightClick rightClick = nullptr;
  ToolTip toolTip = nullptr;
  InputPoint inputPoint = nullptr;   // may put a point that the user gives somewhere else
};

// Hears when a grip of a section is picked up and let go.
class VxDbSectionReactor
{
public:
  virtual ~VxDbSectionReactor() = default;
  virtual void startOperateGrip(VxDbGripData* grip, const VxDbObjectId& section) = 0;
  virtual void endOperateGrip(VxDbGripData* grip, const VxDbObjectId& section) = 0;
};

// Application data that an entity attaches to its grips. Owns the list, but not the dimension data in it.
class VxGripAppData : public VxRxObject
{
  VXDB_CLASS(VxGripAppData)
public:
  VxGripAppData() = default;
  ~VxGripAppData() override { delete dimData; }
  VxGripAppData(const VxGripAppData&) = delete;
  VxGripAppData& operator=(const VxGripAppData&) = delete;

  int addDimData(VxDbDimData* data);   // its place in the list; nothing is in there twice
  void clearDimData();
  void hideDimData() const;   // all dimensions in the list

  Int32 index = -1;                           // of the grip, by the entity's own count
  VxArray<VxDbDimData*>* dimData = nullptr;   // null until something was added
};

class VxGripArcAppData : public VxGripAppData
{
  VXDB_CLASS(VxGripArcAppData)
};
