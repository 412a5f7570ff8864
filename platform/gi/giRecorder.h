// giRecorder.h
//
// Records what drawables draw: every primitive, with the attributes that it had. Tests check drawing with it, and the
// host program makes its pictures from it.
//
// Points are recorded in the coordinates of the drawable. A recorder may record several drawables.
#pragma once

#include "giDraw.h"
#include "giGlyphs.h"

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <vector>

struct VxGiTraitState
{
  VxCmEntityColor color{VxCmEntityColor::kByLayer};
  VxDbObjectId layer, linetype, material, visualStyle;
  double linetypeScale = 1.0;
  VxDb::LineWeight lineWeight = VxDb::kLnWtByLayer;
  std::optional<VxGiMapper> mapper;
  std::optional<VxGiVisualStyle> styleOverride;   // set through the graphics kernel; overrides visualStyle
  int fillType = 0;
  UInt32 drawFlags = 0;
  Int64 marker = 0;
  bool isSelectionGeometry = false;
  bool isShared = false;
  std::map<int, int> properties;   // by number, see VxGiDrawableTraits
};

struct VxGiRecord
{
  enum Kind { Shell, Polyline, Points, Buffer, Glyph };

  Kind kind = Polyline;
  bool inViewportDraw = false;
  int nesting = 0;   // number of drawables that contain the one that drew this
  VxGiTraitState traits;

  std::vector<VxGePoint3d> points;
  std::vector<int> faceList;
  VxGiEdgeData edges;
  VxGiFaceData faces;
  VxGiVertexData vertices;
  std::optional<VxGeVector3d> normal;   // of a polyline
  Int64 baseMarker = -1;                // as given with a polyline
  std::vector<Int64> markers;           // by which its parts, or all of it, can be picked
  std::optional<VxGiRenderBuffer> buffer;
  VxGiGlyph glyph;
};

class VxGiRecorder
{
public:
  VxGiRecorder();
  ~VxGiRecorder();
  VxGiRecorder(VxGiRecorder&&) noexcept;
  VxGiRecorder& operator=(VxGiRecorder&&) noexcept;

  // Set what the drawables are told about the output.
  VxGiRecorder& regenType(int type);
  VxGiRecorder& dragging(bool on);
  VxGiRecorder& viewport(const VxGiViewport* view);   // null: the current one, else the top view
  VxGiRecorder& database(VxDbDatabase* database);
  VxGiRecorder& modelToWorld(const VxGeMatrix3d& transform);
  VxGiRecorder& renderBuffers(bool on);
  // Drawables that allow it are drawn on a worker thread, from the data that they have prepared.
  VxGiRecorder& parallel(bool on);

  // Sets the attributes and draws for all views. If that returns false, also draws for this view. Returns the result of
  // the first.
  bool draw(VxGiDrawable* drawable);
  // To draw into the picture directly: for all views, or for this one as the callbacks of grips do.
  VxGiWorldDraw& worldDraw();
  VxGiViewportDraw& viewportDraw();
  void clear();   // removes the records and complaints

  const std::vector<VxGiRecord>& records() const;
  std::vector<VxGiRecord> visible() const;   // without selection geometry, which can only be picked
  std::vector<const VxGiRecord*> withMarker(Int64 marker) const;
  std::set<Int64> markers(int type = 0) const;   // of one kind of SolidGsMarker, or all
  UInt32 attributeFlags() const;                 // of the last drawable
  VxDbExtents extents() const;
  VxString trace() const;   // the records as text, to compare pictures
  // Errors of the drawables: face lists that do not fit their shell, data of the wrong length, points that are not
  // finite.
  const std::vector<VxString>& complaints() const;

private:
  struct Picture;

  std::unique_ptr<Picture> m_picture;
};
