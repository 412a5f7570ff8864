/*
 * Runs drawables and stores each piece of geometry they emit as a record, together with the
 * attributes in force at that moment. VxGiRecorder::draw resets the attributes, lets the drawable
 * set its own, then calls worldDraw and, if that returns false, viewportDraw. Their calls arrive
 * in Picture::Geometry, where add() starts the record, the calling method fills in the rest, and
 * the checks append complaints. A drawable drawn by another passes through the same path one
 * nesting level deeper. Settings apply to later draws, while records and complaints pile up until
 * clear().
 */
#include "giRecorder.h"

#include "dbDatabase.h"
#include "dbImpObject.h"
#include "dbMemoryFiler.h"
#include "dbServices.h"
#include "giHost.h"
#include "giMarker.h"
#include "parallelContext.h"
#include "recordedTraits.h"
#include "shellCheck.h"

#include <algorithm>
#include <thread>

namespace {
template<class T>
std::vector<T> listOf(const T* values, int count)
{
  // A null pointer or a count of zero or less gives an empty list, so callers need no checks of
  // their own.
  return values && count > 0 ? std::vector<T>(values, values + count) : std::vector<T>();
}
}   // namespace

// The state of a recorder, and the objects that it passes to drawables: context, graphics kernel and both kinds of
// draw. Each draw has its own geometry, so that a record tells which of them made it.
struct VxGiRecorder::Picture
{
  struct Geometry : VxGiGlyphGeometry
  {
    Geometry(Picture& picture, bool inView) : picture(picture), inView(inView) {}

    bool shell(int pointCount, const VxGePoint3d* points, int faceListLength, const int* faceList,
               const VxGiEdgeData* edges, const VxGiFaceData* faces, const VxGiVertexData* vertices, const resbuf*,
               bool) override;
    bool polyline(int pointCount, const VxGePoint3d* points, const VxGeVector3d* normal, Int64 baseMarker) override;
    bool points(int pointCount, const VxGePoint3d* points, const VxCmEntityColor* colors, const VxGeVector3d* normals,
                const Int64* markers) override;
    bool draw(const VxGiRenderBuffer& buffer) override;
    bool draw(VxGiDrawable* drawable) override;
    void glyph(const VxGiGlyph& glyph) override;
    const VxGeMatrix3d& modelToWorld() const override { return picture.modelToWorld; }

    VxGiRecord& add(VxGiRecord::Kind kind, int pointCount, const VxGePoint3d* points);

    Picture& picture;
    const bool inView;
  };

  struct Kernel : VxGsIntGraphicsKernel
  {
    explicit Kernel(RecordedTraits& traits) : traits(traits) {}
    // Ignores the traits passed in and writes to those of the picture, so the style reaches the
    // records that follow.
    void setVisualStyle(VxGiSubEntityTraits*, const VxGiVisualStyle& style) override
    {
      traits.state.styleOverride = style;
    }
    RecordedTraits& traits;
  };

  struct Context : VxGiContext
  {
    explicit Context(Picture& picture) : picture(picture) {}
    VxDbDatabase* database() const override { return picture.database; }
    bool supportsRenderBuffers() const override { return picture.renderBuffers; }
    VxGiGraphicsKernel* graphicsKernel() const override { return &picture.kernel; }
    Picture& picture;
  };

  template<class Base>
  struct Common : Base
  {
    Common(Picture& picture, bool inView) : own(picture, inView) {}
    int regenType() const override { return own.picture.regenType; }
    bool isDragging() const override { return own.picture.dragging; }
    VxGiSubEntityTraits& subEntityTraits() override { return own.picture.traits; }
    // Taken from the traits on each call, so switching the context there changes it for both kinds
    // of draw at once.
    VxGiContext* context() override { return own.picture.traits.context(); }
    VxGiWorldGeometry& geometry() override { return own; }
    Geometry own;
  };
  struct World : Common<VxGiWorldDraw>
  {
    explicit World(Picture& picture) : Common(picture, false) {}
  };
  struct View : Common<VxGiViewportDraw>
  {
    explicit View(Picture& picture) : Common(picture, true) {}
    const VxGiViewport& viewport() const override { return own.picture.currentView(); }
  };

  Picture() { traits.setContext(&plainContext); }

  const VxGiViewport& currentView() const;
  bool draw(VxGiDrawable& drawable, bool beside);

  int regenType = VxGi::kWireframe;
  bool dragging = false, renderBuffers = false, parallel = false;
  std::optional<VxGiViewport> view;
  VxDbDatabase* database = nullptr;
  VxGeMatrix3d modelToWorld;

  RecordedTraits traits;
  Kernel kernel{traits};
  Context plainContext{*this};
  World world{*this};
  View inView{*this};
  // 0 while the outer drawable draws, 1 for one that it draws, and so on.
  int nesting = 0;
  // Flags of the last drawable given to VxGiRecorder::draw; those of nested drawables are not
  // kept.
  UInt32 attributeFlags = 0;
  std::vector<VxGiRecord> records;
  std::vector<VxString> complaints;
};

// --- what drawables call

VxGiRecord& VxGiRecorder::Picture::Geometry::add(VxGiRecord::Kind kind, int pointCount, const VxGePoint3d* points)
{
  // The reference holds only until the next record is added, because the vector may move its
  // contents. Callers fill in their record at once.
  VxGiRecord& record = picture.records.emplace_back();
  record.kind = kind;
  record.inViewportDraw = inView;
  record.nesting = picture.nesting;
  record.traits = picture.traits.state;
  record.points = listOf(points, pointCount);
  // Marker 0 counts as none. The list made here is a default that the geometry methods may
  // replace.
  if (record.traits.marker)
    record.markers = {record.traits.marker};
  complainOfPoints(record.points, picture.complaints);
  return record;
}

bool VxGiRecorder::Picture::Geometry::shell(int pointCount, const VxGePoint3d* points, int faceListLength,
                                            const int* faceList, const VxGiEdgeData* edges, const VxGiFaceData* faces,
                                            const VxGiVertexData* vertices, const resbuf*, bool)
{
  VxGiRecord& record = add(VxGiRecord::Shell, pointCount, points);
  record.faceList = listOf(faceList, faceListLength);
  if (edges)
    record.edges = *edges;
  if (faces)
    record.faces = *faces;
  if (vertices)
    record.vertices = *vertices;
  // Markers of faces replace the one from the traits, and markers of edges are added to either.
  // With 5 in the traits, faces 10 and 11 and edge 20, the list is 10, 11, 20; without face
  // markers it is 5, 20.
  if (!record.faces.markers.isEmpty())
    record.markers.assign(record.faces.markers.begin(), record.faces.markers.end());
  record.markers.insert(record.markers.end(), record.edges.markers.begin(), record.edges.markers.end());
  // Comes last, since it compares the lengths of the arrays filled in above with the face list.
  complainOfShell(record, picture.complaints);
  return false;
}

bool VxGiRecorder::Picture::Geometry::polyline(int pointCount, const VxGePoint3d* points, const VxGeVector3d* normal,
                                               Int64 baseMarker)
{
  VxGiRecord& record = add(VxGiRecord::Polyline, pointCount, points);
  if (normal)
    record.normal = *normal;
  record.baseMarker = baseMarker;
  // -1 means that no marker was passed, and the one from the traits stays.
  if (baseMarker != -1)
    record.markers = {baseMarker};
  return false;
}

bool VxGiRecorder::Picture::Geometry::points(int pointCount, const VxGePoint3d* points, const VxCmEntityColor* colors,
                                             const VxGeVector3d* normals, const Int64* markers)
{
  VxGiRecord& record = add(VxGiRecord::Points, pointCount, points);
  for (int i = 0; colors && i < pointCount; ++i)
    record.vertices.trueColors.append(colors[i]);
  for (int i = 0; normals && i < pointCount; ++i)
    record.vertices.normals.append(normals[i]);
  // One marker for each point replaces the single one from the traits.
  if (markers)
    record.markers = listOf(markers, pointCount);
  return false;
}

bool VxGiRecorder::Picture::Geometry::draw(const VxGiRenderBuffer& buffer)
{
  // Starts without points, as these must first be read out of the buffer. That is why
  // complainOfPoints is called again below.
  VxGiRecord& record = add(VxGiRecord::Buffer, 0, nullptr);
  record.buffer = buffer;
  const VxArray<float>& values = buffer.vertices();
  // Six numbers make a vertex, and the first three are its position. An incomplete vertex at the
  // end is left out: 14 numbers give two points.
  for (int i = 0; i + 5 < values.length(); i += 6)
    record.points.emplace_back(values[i], values[i + 1], values[i + 2]);
  complainOfPoints(record.points, picture.complaints);
  complainOfBuffer(buffer, picture.complaints);
  return false;
}

void VxGiRecorder::Picture::Geometry::glyph(const VxGiGlyph& glyph)
{
  add(VxGiRecord::Glyph, 1, &glyph.point).glyph = glyph;
}

bool VxGiRecorder::Picture::Geometry::draw(VxGiDrawable* drawable)
{
  if (!drawable)
    return false;
  // The nested drawable starts with the attributes of the outer one and may change them; the copy
  // keeps those changes from the outer drawable's later records.
  const VxGiTraitState before = picture.traits.state;
  VxGiContext* const context = picture.traits.context();
  // The data that the outer drawable has prepared are not for this one.
  picture.traits.setContext(&picture.plainContext);
  ++picture.nesting;
  drawable->setAttributes(&picture.traits);
  // Without a thread of its own: the nested drawable runs on whichever thread the outer one is
  // using.
  picture.draw(*drawable, false);
  --picture.nesting;
  // The outer drawable may still read its prepared data after this call, so it needs its own
  // context back.
  picture.traits.setContext(context);
  picture.traits.state = before;
  return false;
}

// --- one drawable

const VxGiViewport& VxGiRecorder::Picture::currentView() const
{
  // The last resort. A viewport set on the recorder comes first, then the current one of the
  // database, or of the host if no database is set. A database without a current viewport leads
  // straight here, not to the host.
  static const VxGiViewport& top = *new VxGiViewport(VxGiViewport::top());
  if (view)
    return *view;
  const VxGiViewport* current = database ? database->globals()->viewport : hostServicesGlobals()->viewport;
  return current ? *current : top;
}

// Returns the answer of worldDraw, where true means that the drawable is complete and needs no
// viewportDraw. `beside` asks for worldDraw on a worker thread.
bool VxGiRecorder::Picture::draw(VxGiDrawable& drawable, bool beside)
{
  bool complete = false;
  if (beside)
  {
    VxDbMemoryDwgFiler record(database, true);
    VxDbObject* object = vxrxCast<VxDbObject>(&drawable);
    // An object that cannot prepare itself is drawn the ordinary way. Nothing has been recorded by
    // then, so no record appears twice.
    if (!object || !object->imp() || !object->imp()->prepareForParallelDraw(&record))
      return draw(drawable, false);
    // Back to the start, so that the drawable reads what the preparation has just written.
    record.seek(0, 0);
    VxGiParallelContext context(plainContext, record);
    traits.setContext(&context);
    // Joining at once means that only one thread at a time works on the picture, which therefore
    // needs no lock. It also keeps `record` and `context` alive for as long as the worker uses
    // them.
    std::thread([&] { complete = drawable.worldDraw(&world); }).join();
    // `context` ends with this block, and viewportDraw below must find the plain one.
    traits.setContext(&plainContext);
  }
  else
    complete = drawable.worldDraw(&world);
  if (!complete)
    drawable.viewportDraw(&inView);
  return complete;
}

bool VxGiRecorder::draw(VxGiDrawable* drawable)
{
  if (!drawable)
    return false;
  Picture& picture = *m_picture;
  // Attributes left by the previous drawable must not colour the records of this one.
  picture.traits.state = VxGiTraitState();
  picture.attributeFlags = drawable->setAttributes(&picture.traits);
  // A worker thread is used only if the recorder has the setting on and the drawable has just
  // returned kParallelDraw.
  return picture.draw(*drawable, picture.parallel && picture.attributeFlags & VxGiDrawable::kParallelDraw);
}

VxGiWorldDraw& VxGiRecorder::worldDraw()
{
  return m_picture->world;
}

VxGiViewportDraw& VxGiRecorder::viewportDraw()
{
  return m_picture->inView;
}

// --- settings and results

VxGiRecorder::VxGiRecorder()
{
  // Comes first, because drawing relies on the runtime classes registered there.
  vxgiStartHost();
  m_picture = std::make_unique<Picture>();
}
VxGiRecorder::~VxGiRecorder() = default;
// The moved-from recorder has no picture left and may only be destroyed or assigned to.
VxGiRecorder::VxGiRecorder(VxGiRecorder&&) noexcept = default;
VxGiRecorder& VxGiRecorder::operator=(VxGiRecorder&&) noexcept = default;

VxGiRecorder& VxGiRecorder::regenType(int type)
{
  m_picture->regenType = type;
  return *this;
}

VxGiRecorder& VxGiRecorder::dragging(bool on)
{
  m_picture->dragging = on;
  return *this;
}

VxGiRecorder& VxGiRecorder::viewport(const VxGiViewport* view)
{
  // Keeps a copy, so the caller's viewport may go. Null returns to the choice made in currentView.
  m_picture->view.reset();
  if (view)
    m_picture->view = *view;
  return *this;
}

VxGiRecorder& VxGiRecorder::database(VxDbDatabase* database)
{
  // Only the pointer is kept, so the database must live through the draws that follow.
  m_picture->database = database;
  return *this;
}

VxGiRecorder& VxGiRecorder::modelToWorld(const VxGeMatrix3d& transform)
{
  m_picture->modelToWorld = transform;
  return *this;
}

VxGiRecorder& VxGiRecorder::renderBuffers(bool on)
{
  m_picture->renderBuffers = on;
  return *this;
}

VxGiRecorder& VxGiRecorder::parallel(bool on)
{
  m_picture->parallel = on;
  return *this;
}

void VxGiRecorder::clear()
{
  // Settings, current attributes and the flags of the last drawable stay as they are.
  m_picture->records.clear();
  m_picture->complaints.clear();
}

const std::vector<VxGiRecord>& VxGiRecorder::records() const
{
  return m_picture->records;
}

std::vector<VxGiRecord> VxGiRecorder::visible() const
{
  std::vector<VxGiRecord> seen;
  for (const VxGiRecord& record : records())
    if (!record.traits.isSelectionGeometry)
      seen.push_back(record);
  return seen;
}

// The pointers lead into the recorder's own list and end with the next draw or clear().
std::vector<const VxGiRecord*> VxGiRecorder::withMarker(Int64 marker) const
{
  std::vector<const VxGiRecord*> found;
  for (const VxGiRecord& record : records())
    if (std::find(record.markers.begin(), record.markers.end(), marker) != record.markers.end())
      found.push_back(&record);
  return found;
}

std::set<Int64> VxGiRecorder::markers(int type) const
{
  std::set<Int64> found;
  for (const VxGiRecord& record : records())
    for (const Int64 marker : record.markers)
      if (!type || SolidGsMarker::gsMarkerType(marker) == type)
        found.insert(marker);
  return found;
}

UInt32 VxGiRecorder::attributeFlags() const
{
  return m_picture->attributeFlags;
}

VxDbExtents VxGiRecorder::extents() const
{
  // Takes the points as the drawable passed them, without modelToWorld, and includes selection
  // geometry.
  VxDbExtents extents;
  for (const VxGiRecord& record : records())
    for (const VxGePoint3d& point : record.points)
      extents.addPoint(point);
  return extents;
}

const std::vector<VxString>& VxGiRecorder::complaints() const
{
  return m_picture->complaints;
}
