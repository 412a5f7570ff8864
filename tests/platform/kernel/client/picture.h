// A picture that keeps what is drawn into it.
#pragma once

#include "giDraw.h"
#include "giMarker.h"

#include <vector>

namespace kelclient {

// Each getter hands back what its setter stored, so code that saves a trait, changes it and puts
// it back finds the old value again. Of all these values only the marker, the selection flag and
// the colour reach an Item, as Picture::add reads them.
class Traits final : public VxGiDrawableTraits
{
public:
  // The index becomes a whole colour, so one field serves both forms: setColor and setTrueColor
  // replace each other, and the later call counts.
  void              setColor(UInt16 index) override { color_ = VxCmEntityColor::fromIndex(index); }
  UInt16            color() const override { return color_.colorIndex(); }
  void              setTrueColor(const VxCmEntityColor& color) override { color_ = color; }
  VxCmEntityColor   trueColor() const override { return color_; }
  void              setLayer(const VxDbObjectId& id) override { layer_ = id; }
  VxDbObjectId      layerId() const override { return layer_; }
  void              setLinetype(const VxDbObjectId& id) override { linetype_ = id; }
  VxDbObjectId      linetypeId() const override { return linetype_; }
  void              setLinetypeScale(double scale) override { linetypeScale_ = scale; }
  double            linetypeScale() const override { return linetypeScale_; }
  void              setLineWeight(VxDb::LineWeight weight) override { lineWeight_ = weight; }
  VxDb::LineWeight  lineWeight() const override { return lineWeight_; }
  void              setMaterial(const VxDbObjectId& id) override { material_ = id; }
  VxDbObjectId      materialId() const override { return material_; }
  // The mapper is kept by value, so the caller's object may go away after the call. Null clears
  // only the flag; mapper_ then holds its old content, which mapper() hides by returning null.
  void              setMapper(const VxGiMapper* mapper) override { hasMapper_ = mapper; if (mapper) mapper_ = *mapper; }
  const VxGiMapper* mapper() const override { return hasMapper_ ? &mapper_ : nullptr; }
  void              setVisualStyle(const VxDbObjectId& id) override { visualStyle_ = id; }
  VxDbObjectId      visualStyle() const override { return visualStyle_; }
  void              setFillType(int type) override { fillType_ = type; }
  int               fillType() const override { return fillType_; }
  void              setDrawFlags(UInt32 flags) override { drawFlags_ = flags; }
  UInt32            drawFlags() const override { return drawFlags_; }
  void              setSelectionMarker(Int64 marker) override { marker_ = marker; }
  Int64             selectionMarker() const override { return marker_; }
  void              setSelectionGeometry(bool on) override { forSelection_ = on; }
  bool              isSelectionGeometry() const override { return forSelection_; }
  void              setProperty(int, int value) override { pointSize_ = value; }
  int               property(int) const override { return pointSize_; }
  void              setShared(bool on) override { shared_ = on; }
  bool              isShared() const override { return shared_; }

private:
  VxCmEntityColor  color_;
  VxDbObjectId     layer_, linetype_, material_, visualStyle_;
  double           linetypeScale_ = 1;
  VxDb::LineWeight lineWeight_ = {};
  VxGiMapper       mapper_;
  bool             hasMapper_ = false, forSelection_ = false, shared_ = false;
  int              fillType_ = 0, pointSize_ = 0;
  UInt32           drawFlags_ = 0;
  Int64            marker_ = 0;
};

// One drawn thing with the traits that held when it was drawn; later changes to the traits do not
// touch it. Only a shell fills faceList and normals. Picture::add fills the fields by position, so
// their order here matters.
struct Item
{
  enum Kind { shell, polyline, point } kind;
  Int64                     marker;
  // False for what was drawn while the selection geometry trait was on.
  bool                      visible;
  VxCmEntityColor           color;
  std::vector<VxGePoint3d>  points;
  std::vector<int>          faceList;
  std::vector<VxGeVector3d> normals;
};

// One object plays the geometry, the world draw and the viewport draw: geometry() returns the
// picture itself and subEntityTraits() its traits. Drawing code therefore sets traits and draws in
// turn, and each shell, polyline or point is appended to items with the traits of that moment.
class Picture final : public VxGiWorldGeometry, public VxGiWorldDraw, public VxGiViewportDraw
{
public:
  explicit Picture(int regenType, const VxGiViewport& view = VxGiViewport()) : type_(regenType), view_(view) {}

  std::vector<Item> items;
  Traits            traits;

  // Counts items, not different markers: three points that share one marker of this type give 3.
  int count(int type) const  // of markers
  {
    int all = 0;
    for (const Item& item : items)
      all += SolidGsMarker::gsMarkerType(item.marker) == type;
    return all;
  }

  int                  regenType() const override { return type_; }
  bool                 isDragging() const override { return false; }
  VxGiSubEntityTraits& subEntityTraits() override { return traits; }
  VxGiContext*         context() override { return nullptr; }
  VxGiWorldGeometry&   geometry() override { return *this; }
  const VxGiViewport&  viewport() const override { return view_; }

  bool shell(int count, const VxGePoint3d* points, int length, const int* list, const VxGiEdgeData*, const VxGiFaceData*,
             const VxGiVertexData* vertices, const resbuf*, bool) override
  {
    add(Item::shell, traits.selectionMarker(), count, points);
    // back() is the item that add has just appended, so add has to come first.
    items.back().faceList.assign(list, list + length);
    // The null test sits in the loop condition: without vertex data the loop ends before normals
    // are read, and the item has none.
    for (int i = 0; vertices && i < vertices->normals.length(); i++)
      items.back().normals.push_back(vertices->normals[i]);
    return false;
  }
  bool polyline(int count, const VxGePoint3d* points, const VxGeVector3d*, Int64 marker) override
  {
    // A marker of -1 stands for none given. With 4 in the traits, an argument of 7 is kept as 7,
    // and -1 becomes 4.
    add(Item::polyline, marker == -1 ? traits.selectionMarker() : marker, count, points);
    return false;
  }
  bool points(int count, const VxGePoint3d* points, const VxCmEntityColor*, const VxGeVector3d*, const Int64* markers) override
  {
    // Every point becomes an item of its own, since each may have its own marker; five points give
    // five items, and a count of 0 gives none.
    for (int i = 0; i < count; i++)
      add(Item::point, markers ? markers[i] : traits.selectionMarker(), 1, points + i);
    return false;
  }
  bool draw(VxGiDrawable*) override { return false; }
  const VxGeMatrix3d& modelToWorld() const override { return VxGeMatrix3d::kIdentity; }

private:
  void add(Item::Kind kind, Int64 marker, int count, const VxGePoint3d* points)
  {
    // The points are copied out of the caller's array, which need not outlive the call.
    items.push_back({kind, marker, !traits.isSelectionGeometry(), traits.trueColor(), {points, points + count}, {}, {}});
  }

  int          type_;
  VxGiViewport view_;
};

}  // namespace kelclient
