// giDrawable.h
//
// The base class of everything that can be drawn. A drawable first sets its attributes, then draws itself once for all
// views (worldDraw). If worldDraw returns false, viewportDraw is called for each view as well.
//
// The database library also stores which parts are highlighted, and which objects must be drawn again. Code that
// displays a drawing reads this here.
#pragma once

#include "dbTypes.h"
#include "giClass.h"

#include <vector>

class VxDbDwgFiler;
class VxGiDrawableTraits;
class VxGiDrawStream;
class VxGiViewportDraw;
class VxGiWorldDraw;

class VxGiDrawable : public VxRxObject
{
  VXGI_CLASS(VxGiDrawable)
public:
  // Attribute flags.
  static constexpr UInt32 kRegenTypeDependent = 64;
  static constexpr UInt32 kParallelDraw = 0x20000;   // may be drawn on a worker thread

  virtual bool isPersistent() const { return false; }
  virtual VxDbObjectId id() const { return VxDbObjectId(); }
  virtual UInt32 drawableType() const { return 0; }
  virtual bool hasOwnStream() const { return false; }
  virtual bool isHidden() const { return false; }
  virtual VxGiDrawStream* drawStream() const { return nullptr; }

protected:
  virtual UInt32 subSetAttributes(VxGiDrawableTraits*) { return 0; }
  virtual bool subWorldDraw(VxGiWorldDraw*) { return true; }
  virtual void subViewportDraw(VxGiViewportDraw*) {}
  virtual UInt32 subViewportDrawLogicalFlags(VxGiViewportDraw*) { return 0; }

public:
  virtual bool bounds(VxDbExtents&) const { return false; }

  UInt32 setAttributes(VxGiDrawableTraits* traits) { return subSetAttributes(traits); }
  bool worldDraw(VxGiWorldDraw* draw) { return subWorldDraw(draw); }
  void viewportDraw(VxGiViewportDraw* draw) { subViewportDraw(draw); }
};

// The part of an object's implementation that draws it.
class VxGiImpDrawable
{
public:
  virtual UInt32 setAttributes(VxGiDrawableTraits*) { return 0; }
  virtual bool worldDraw(VxGiWorldDraw*) { return true; }
  virtual void viewportDraw(VxGiViewportDraw*) {}
  // Writes the data that the object cannot access while it is drawn on a worker thread. False if it has written
  // nothing.
  virtual bool prepareForParallelDraw(VxDbDwgFiler*) { return false; }
  virtual bool subUsesGraphicsCache() { return false; }

protected:
  ~VxGiImpDrawable() = default;
};

// A highlighted part of an object. The same part may be highlighted several times, by several styles.
struct VxGiHighlight
{
  VxDbFullSubentPath path;
  int style = 0;
  int count = 0;
  VxArray<Int64> markers;
};
std::vector<VxGiHighlight> vxgiHighlights(const VxDbObjectId& id);

// Objects that must be drawn anew, each once, in the order in which they were queued.
void vxdbQueueForRegen(const VxDbObjectId* ids, int count);
std::vector<VxDbObjectId> vxgiTakeRegenQueue();
