// giGrip.h
//
// Grips: the points by which a user moves or reshapes an entity. VxDbEntity::getGripPoints returns a VxDbGripData for
// each. The caller owns these objects and deletes them. The application data in them belong to the entity, which
// deletes them when it is told that the grips are to be deleted (VxDbEntity::gripStatus). VxGripSession is such a
// caller.
//
// The entity is closed while a callback runs, so the callback must open it by its id.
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
    kMoves = 0x80,    // moves the whole entity or a part of it
    kDriven = 0x400   // controlled by something else: shown, but cannot be picked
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
  InputPoint inputPoint = nullptr;   // may replace a point that the user has given
};

// Notified when a grip of a section is picked and released.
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

  int addDimData(VxDbDimData* data);   // returns its index in the list; adds it only once
  void clearDimData();
  void hideDimData() const;   // all dimensions in the list

  Int32 index = -1;                           // the number that the entity has given to the grip
  VxArray<VxDbDimData*>* dimData = nullptr;   // null until something was added
};

class VxGripArcAppData : public VxGripAppData
{
  VXDB_CLASS(VxGripArcAppData)
};
