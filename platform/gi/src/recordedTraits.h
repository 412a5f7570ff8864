// recordedTraits.h
//
// The current attributes of a recorder. Every record gets a copy of `state`.
#pragma once

#include "giRecorder.h"

// Setters write straight into `state` and getters read from it, so a drawable gets back what was
// set last. The recorder resets, saves and restores all attributes by assigning `state` as a
// whole; the context lies outside it and has to be switched separately.
class RecordedTraits : public VxGiDrawableTraits
{
public:
  VxGiTraitState state;

  // Index and true colour share one field, so the later call of the two wins.
  void setColor(UInt16 index) override { state.color = VxCmEntityColor::fromIndex(index); }
  UInt16 color() const override { return state.color.colorIndex(); }
  void setTrueColor(const VxCmEntityColor& color) override { state.color = color; }
  VxCmEntityColor trueColor() const override { return state.color; }
  void setLayer(const VxDbObjectId& id) override { state.layer = id; }
  VxDbObjectId layerId() const override { return state.layer; }
  void setLinetype(const VxDbObjectId& id) override { state.linetype = id; }
  VxDbObjectId linetypeId() const override { return state.linetype; }
  void setLinetypeScale(double scale) override { state.linetypeScale = scale; }
  double linetypeScale() const override { return state.linetypeScale; }
  void setLineWeight(VxDb::LineWeight weight) override { state.lineWeight = weight; }
  VxDb::LineWeight lineWeight() const override { return state.lineWeight; }
  void setMaterial(const VxDbObjectId& id) override { state.material = id; }
  VxDbObjectId materialId() const override { return state.material; }
  void setMapper(const VxGiMapper* mapper) override
  {
    // Keeps a copy, so the caller's mapper may go after the call. Null removes the mapper.
    state.mapper = mapper ? std::optional<VxGiMapper>(*mapper) : std::nullopt;
  }
  // Points into `state`, so it holds only until the mapper or the whole state is replaced.
  const VxGiMapper* mapper() const override { return state.mapper ? &*state.mapper : nullptr; }
  void setVisualStyle(const VxDbObjectId& id) override
  {
    state.visualStyle = id;
    // An override set through the graphics kernel belongs to the style before it. A drawable that
    // wants both must set the id first and the override second.
    state.styleOverride.reset();
  }
  VxDbObjectId visualStyle() const override { return state.visualStyle; }
  void setFillType(int type) override { state.fillType = type; }
  int fillType() const override { return state.fillType; }
  void setDrawFlags(UInt32 flags) override { state.drawFlags = flags; }
  UInt32 drawFlags() const override { return state.drawFlags; }
  void setSelectionMarker(Int64 marker) override { state.marker = marker; }
  Int64 selectionMarker() const override { return state.marker; }
  void setSelectionGeometry(bool on) override { state.isSelectionGeometry = on; }
  bool isSelectionGeometry() const override { return state.isSelectionGeometry; }
  void setProperty(int index, int value) override { state.properties[index] = value; }
  int property(int index) const override
  {
    const auto found = state.properties.find(index);
    // A property that was never set reads as 0, and asking for it adds no entry.
    return found == state.properties.end() ? 0 : found->second;
  }
  void setShared(bool on) override { state.isShared = on; }
  bool isShared() const override { return state.isShared; }
  VxGiContext* context() override { return m_context; }
  void setContext(VxGiContext* context) { m_context = context; }

private:
  VxGiContext* m_context = nullptr;
};
