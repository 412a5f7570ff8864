// Something to draw into that keeps what it was given.
#pragma once

#include "dbDatabase.h"
#include "giDraw.h"

#include <map>
#include <vector>

// Records what drawable objects send instead of rendering it. A drawable sets its colour through
// subEntityTraits() and then sends shapes through geometry(), which appends a Stroke with copies
// of the points and of the colour that m_traits holds at that moment. A colour therefore has to be
// set before the geometry it is meant for, and it stays in force for later strokes until it is set
// again. Strokes pile up over several drawings unless the caller empties the list.
class Canvas : public VxGiWorldDraw
{
public:
  struct Stroke
  {
    std::vector<VxGePoint3d> points;
    // Stays at -1 for shells and for loose points; a polyline stores whatever its caller passed.
    Int64                    marker = -1;
    VxCmEntityColor          color;
    std::vector<int>         faces; // of a shell
  };
  std::vector<Stroke> strokes;
  int                 view = VxGi::kWireframe;
  // Not owned. The context hands it out as the database, so it is null until the user of the
  // canvas sets it.
  VxDbDatabase*       drawing = nullptr;

  int                  regenType() const override { return view; }
  bool                 isDragging() const override { return false; }
  VxGiSubEntityTraits& subEntityTraits() override { return m_traits; }
  VxGiContext*         context() override { return &m_context; }
  VxGiWorldGeometry&   geometry() override { return m_geometry; }

private:
  struct Traits : VxGiSubEntityTraits
  {
    VxCmEntityColor shown;

    // Index and true colour share one value, so the later of the two calls wins.
    void              setColor(UInt16 index) override { shown = VxCmEntityColor::fromIndex(index); }
    UInt16            color() const override { return shown.colorIndex(); }
    void              setTrueColor(const VxCmEntityColor& color) override { shown = color; }
    VxCmEntityColor   trueColor() const override { return shown; }
    // From here on the setters drop their argument and the getters answer with a constant, so a
    // drawable that reads a trait back does not find what it set.
    void              setLayer(const VxDbObjectId&) override {}
    VxDbObjectId      layerId() const override { return {}; }
    void              setLinetype(const VxDbObjectId&) override {}
    VxDbObjectId      linetypeId() const override { return {}; }
    void              setLinetypeScale(double) override {}
    double            linetypeScale() const override { return 1.0; }
    void              setLineWeight(VxDb::LineWeight) override {}
    VxDb::LineWeight  lineWeight() const override { return VxDb::kLnWtByLayer; }
    void              setMaterial(const VxDbObjectId&) override {}
    VxDbObjectId      materialId() const override { return {}; }
    void              setMapper(const VxGiMapper*) override {}
    const VxGiMapper* mapper() const override { return nullptr; }
    void              setVisualStyle(const VxDbObjectId&) override {}
    VxDbObjectId      visualStyle() const override { return {}; }
    void              setFillType(int) override {}
    int               fillType() const override { return 0; }
    void              setDrawFlags(UInt32) override {}
    UInt32            drawFlags() const override { return 0; }
    // A marker set here is lost; the one in a Stroke comes from the argument of polyline().
    void              setSelectionMarker(Int64) override {}
    Int64             selectionMarker() const override { return 0; }
    void              setSelectionGeometry(bool) override {}
    bool              isSelectionGeometry() const override { return false; }
  };
  struct Context : VxGiContext
  {
    explicit Context(Canvas& canvas) : canvas(canvas) {}
    VxDbDatabase* database() const override { return canvas.drawing; }
    Canvas&       canvas;
  };
  struct Geometry : VxGiWorldGeometry
  {
    explicit Geometry(Canvas& canvas) : canvas(canvas) {}
    bool shell(int count, const VxGePoint3d* points, int length, const int* faces, const VxGiEdgeData*,
               const VxGiFaceData*, const VxGiVertexData*, const resbuf*, bool) override
    {
      canvas.strokes.push_back({{points, points + count}, -1, canvas.m_traits.shown, {faces, faces + length}});
      return true;
    }
    bool polyline(int count, const VxGePoint3d* points, const VxGeVector3d*, Int64 marker) override
    {
      canvas.strokes.push_back({{points, points + count}, marker, canvas.m_traits.shown, {}});
      return true;
    }
    bool points(int count, const VxGePoint3d* points, const VxCmEntityColor*, const VxGeVector3d*,
                const Int64*) override
    {
      return polyline(count, points, nullptr, -1);
    }
    // The nested drawable gets the same canvas, so its strokes join the same list and start with
    // the colour that is current now.
    bool                draw(VxGiDrawable* drawable) override { return drawable->worldDraw(&canvas); }
    const VxGeMatrix3d& modelToWorld() const override { return VxGeMatrix3d::kIdentity; }
    Canvas&             canvas;
  };

  Traits   m_traits;
  // Context and geometry store a reference to this canvas while it is still being constructed,
  // which is fine because their constructors do nothing else with it.
  Context  m_context{*this};
  Geometry m_geometry{*this};
};
