// giDraw.h
//
// Interfaces through which drawables draw. Code that displays, records or plots a drawing implements them; drawables
// depend on nothing else.
#pragma once

#include "giData.h"
#include "giDrawable.h"
#include "giStyle.h"
#include "giViewport.h"

class VxDbDatabase;
class VxGiSubEntityTraits;
struct resbuf;

class VxGiGraphicsKernel : public VxRxObject
{
  VXGI_CLASS(VxGiGraphicsKernel)
};

class VxGsIntGraphicsKernel : public VxGiGraphicsKernel
{
  VXGI_CLASS(VxGsIntGraphicsKernel)
public:
  virtual void setVisualStyle(VxGiSubEntityTraits* traitsOrNull, const VxGiVisualStyle& style) = 0;
};

class VxGiContext : public VxRxObject
{
  VXGI_CLASS(VxGiContext)
public:
  virtual VxDbDatabase* database() const = 0;
  virtual bool supportsRenderBuffers() const { return false; }
  virtual VxGiGraphicsKernel* graphicsKernel() const { return nullptr; }
};

// Extension of the class of a context in which drawables are drawn on a worker thread. Gives them the data that
// prepareForParallelDraw has written.
class VxGiContextParallelDrawPE : public VxRxObject
{
  VXGI_CLASS(VxGiContextParallelDrawPE)
public:
  virtual VxDbDwgFiler* record(VxGiContext* context) = 0;   // null: not a parallel draw
};

// The current attributes. Every setter has a getter, so that callers can restore the previous value.
class VxGiSubEntityTraits : public VxRxObject
{
  VXGI_CLASS(VxGiSubEntityTraits)
public:
  enum DrawFlags : UInt32 { kDrawBothSides = 1, kDrawClosedShell = 4, kDrawAlways = 4096 };
  static constexpr int kFillAlways = 1;

  virtual void setColor(UInt16 index) = 0;
  virtual UInt16 color() const = 0;
  virtual void setTrueColor(const VxCmEntityColor& color) = 0;
  virtual VxCmEntityColor trueColor() const = 0;
  virtual void setLayer(const VxDbObjectId& id) = 0;
  virtual VxDbObjectId layerId() const = 0;
  virtual void setLinetype(const VxDbObjectId& id) = 0;
  virtual VxDbObjectId linetypeId() const = 0;
  virtual void setLinetypeScale(double scale) = 0;
  virtual double linetypeScale() const = 0;
  virtual void setLineWeight(VxDb::LineWeight weight) = 0;
  virtual VxDb::LineWeight lineWeight() const = 0;
  virtual void setMaterial(const VxDbObjectId& id) = 0;
  virtual VxDbObjectId materialId() const = 0;
  virtual void setMapper(const VxGiMapper* mapper) = 0;   // null removes the mapper
  virtual const VxGiMapper* mapper() const = 0;
  virtual void setVisualStyle(const VxDbObjectId& id) = 0;   // a null id restores the style of the view
  virtual VxDbObjectId visualStyle() const = 0;
  virtual void setFillType(int type) = 0;
  virtual int fillType() const = 0;
  virtual void setDrawFlags(UInt32 flags) = 0;
  virtual UInt32 drawFlags() const = 0;
  virtual void setSelectionMarker(Int64 marker) = 0;
  virtual Int64 selectionMarker() const = 0;
  // What is drawn while this is on can be picked but not seen.
  virtual void setSelectionGeometry(bool on) = 0;
  virtual bool isSelectionGeometry() const = 0;
  // The context in which these attributes are used; null if there is none.
  virtual VxGiContext* context() { return nullptr; }
};

class VxGiDrawableTraits : public VxGiSubEntityTraits
{
  VXGI_CLASS(VxGiDrawableTraits)
public:
  static constexpr int kPointSize = 0;

  virtual void setProperty(int index, int value) = 0;
  virtual int property(int index) const = 0;
  virtual void setShared(bool on) = 0;
  virtual bool isShared() const = 0;
};

class VxGiWorldGeometry : public VxRxObject
{
  VXGI_CLASS(VxGiWorldGeometry)
public:
  // A face is its number of vertices followed by their indices; a negative number makes a hole in the face before.
  virtual bool shell(int pointCount, const VxGePoint3d* points, int faceListLength, const int* faceList,
                     const VxGiEdgeData* edges = nullptr, const VxGiFaceData* faces = nullptr,
                     const VxGiVertexData* vertices = nullptr, const resbuf* extra = nullptr,
                     bool autoStandardEdges = true) = 0;
  // A base marker of -1 means the marker of the traits.
  virtual bool polyline(int pointCount, const VxGePoint3d* points, const VxGeVector3d* normal = nullptr,
                        Int64 baseMarker = -1) = 0;
  virtual bool points(int pointCount, const VxGePoint3d* points, const VxCmEntityColor* colors = nullptr,
                      const VxGeVector3d* normals = nullptr, const Int64* markers = nullptr) = 0;
  // Draws a nested drawable. Afterwards the traits are the same as before.
  virtual bool draw(VxGiDrawable* drawable) = 0;
  virtual const VxGeMatrix3d& modelToWorld() const = 0;
};

class VxGiWorldGeometry2 : public VxGiWorldGeometry
{
  VXGI_CLASS(VxGiWorldGeometry2)
public:
  using VxGiWorldGeometry::draw;
  virtual bool draw(const VxGiRenderBuffer& buffer) = 0;
};

// Kinds of regeneration, for all drawables with faces.
namespace VxGi {
enum RegenType {
  kWireframe = 2,     // with vertices
  kHiddenLines = 3,   // faces as shells
  kShaded = 4,        // faces as shells
  kEdgesOnly = 5,
  kEdgesForAllViews = 6   // worldDraw must draw everything, and leave nothing to viewportDraw
};
}

class VxGiCommonDraw
{
public:
  virtual int regenType() const = 0;
  virtual bool isDragging() const = 0;
  virtual VxGiSubEntityTraits& subEntityTraits() = 0;
  virtual VxGiContext* context() = 0;

protected:
  ~VxGiCommonDraw() = default;
};

class VxGiWorldDraw : public VxGiCommonDraw
{
public:
  virtual VxGiWorldGeometry& geometry() = 0;

protected:
  ~VxGiWorldDraw() = default;
};

class VxGiViewportDraw : public VxGiCommonDraw
{
public:
  virtual const VxGiViewport& viewport() const = 0;
  virtual VxGiWorldGeometry& geometry() = 0;

protected:
  ~VxGiViewportDraw() = default;
};
