// Exported functions that draw bodies. Each face, edge and vertex gets its selection marker.
#include "kelDraw.h"
#include "kelTopo.h"

#include "curvature.h"
#include "graphicsCache.h"
#include "guarded.h"
#include "partAppearance.h"
#include "savedTraits.h"
#include "views.h"

#include "dbDatabase.h"
#include "geOcct.h"
#include "giMarker.h"

#include <BRep_Tool.hxx>

#include <algorithm>

using namespace kel;

namespace VxModeler::Draw {
namespace {

// Callers set it before a drawing and restore it afterwards, on the same thread.
thread_local bool verticesHidden = false;

// Materials and styles of faces belong to the drawing of the body's owner, which may not be the one that is shown.
VxDbDatabase* databaseOf(const VxDbObjectId& owner, VxDbDatabase* shown)
{
  // Falls back to the shown drawing if the owner is in none.
  return owner.database() ? owner.database() : shown;
}

double finenessOf(VxDbDatabase* database)
{
  return database ? database->facetres() : 0.5;
}

std::vector<VxGePoint3d> toHost(const std::vector<gp_Pnt>& points)
{
  std::vector<VxGePoint3d> all;
  all.reserve(points.size());
  for (const gp_Pnt& point : points)
    all.push_back(fromGp(point));
  return all;
}

// Draws the parts of one body.
class Painter
{
public:
  // Relies on the order of the members: the traits are bound first, then m_saved is made from
  // them, and only then can m_material fall back to the saved material.
  Painter(const Body& body, VxGiCommonDraw& draw, VxGiWorldGeometry& geometry, const VxCmEntityColor& color,
          const VxDbObjectId& material, int primitive, VxDbDatabase* database)
    : m_body(body), m_traits(draw.subEntityTraits()), m_geometry(geometry), m_saved(m_traits), m_color(color),
      m_material(material.isNull() ? m_saved.material() : material), m_primitive(primitive), m_database(database)
  {}

  // Expects `lines` in the order of the body's edges, since the position alone selects both the
  // appearance and the marker.
  void edges(const std::vector<std::vector<gp_Pnt>>& lines)
  {
    for (size_t i = 0; i < lines.size(); ++i)
    {
      setAppearance(*m_body.edges[i]);
      // Markers count from 1 while the lists count from 0, so the first edge gets index 1. Faces
      // and vertices follow the same rule.
      m_traits.setSelectionMarker(SolidGsMarker::indexToEdgeMarker(UInt32(i) + 1, m_primitive));
      line(lines[i]);
    }
  }

  void lineOnFace(size_t face, const std::vector<gp_Pnt>& points)
  {
    setAppearance(*m_body.faces[face]);
    m_traits.setSelectionMarker(SolidGsMarker::indexToFaceMarker(UInt32(face) + 1, m_primitive));
    line(points);
  }

  // Draws the vertices for selection only: they are not visible.
  void vertices(int size)
  {
    std::vector<VxGePoint3d> points;
    std::vector<Int64> markers;
    for (const Vertex* vertex : m_body.vertices)
    {
      points.push_back(fromGp(BRep_Tool::Pnt(vertex->shape)));
      // The point was added just before, so the size is already the number of this vertex counted
      // from 1.
      markers.push_back(SolidGsMarker::indexToVertexMarker(UInt32(points.size()), m_primitive));
    }
    if (points.empty())
      return;
    // The flag is put back after the points, because anything drawn later with the same traits
    // would otherwise be selectable but invisible.
    const bool before = m_traits.isSelectionGeometry();
    m_traits.setSelectionGeometry(true);
    // A size of zero or less keeps the current point size, and so do traits that have no drawable
    // part.
    if (VxGiDrawableTraits* drawableTraits = m_saved.drawableTraits(); drawableTraits && size > 0)
      drawableTraits->setProperty(VxGiDrawableTraits::kPointSize, size);
    m_geometry.points(int(points.size()), points.data(), nullptr, nullptr, markers.data());
    m_traits.setSelectionGeometry(before);
  }

  // Sends one face as a shell with a normal at each vertex. The shading must come from the same
  // body, as `index` counts its faces.
  void face(size_t index, const Shading& shading, UInt32 drawFlags)
  {
    const FaceFacets& facets = shading.facets.faces[index];
    // Leaves before any trait is touched.
    if (facets.triangles.empty())
      return;
    std::vector<VxGePoint3d> points;
    VxGiVertexData vertices;
    for (size_t i = 0; i < facets.points.size(); ++i)
    {
      // Two levels of index: the face lists its points by their place in the shared list, and its
      // triangles count within the face. If the face lists 7, 3, 9, the triangle 0, 1, 2 joins the
      // shared points 7, 3 and 9. The normals are stored per face, so they use `i` directly.
      points.push_back(fromGp(shading.facets.points[size_t(facets.points[i])]));
      vertices.normals.append(fromGp(shading.normals[index][i]));
    }
    vertices.orientation = VxGiVertexData::kCounterClockwise;
    std::vector<int> list;
    for (const std::array<int, 3>& corners : facets.triangles)
    {
      // The shell wants the number of corners before the corners of each triangle.
      list.push_back(3);
      list.insert(list.end(), corners.begin(), corners.end());
    }
    setAppearance(*m_body.faces[index]);
    m_traits.setDrawFlags(drawFlags);
    m_traits.setSelectionMarker(SolidGsMarker::indexToFaceMarker(UInt32(index) + 1, m_primitive));
    m_geometry.shell(int(points.size()), points.data(), int(list.size()), list.data(), nullptr, nullptr, &vertices,
                     nullptr, false);
  }

private:
  // Sets the colour, material and visual style of the part, or those of the whole body where the part has none.
  void setAppearance(const ENTITY& part)
  {
    // Sets all four traits every time, also where the part has none of its own, because the traits
    // still hold what the part before it was given.
    const PartAppearance appearance = appearanceOf(part, m_database);
    m_traits.setTrueColor(appearance.color.value_or(m_color));
    m_traits.setMaterial(appearance.material.isNull() ? m_material : appearance.material);
    m_traits.setMapper(appearance.mapper ? &*appearance.mapper : m_saved.mapper());
    // Like the mapper, the style falls back to what was in force when the painter was made; colour
    // and material fall back to those passed for the body.
    setStyleIfNew(m_traits, appearance.visualStyle.isNull() ? m_saved.visualStyle() : appearance.visualStyle);
  }

  void line(const std::vector<gp_Pnt>& points)
  {
    const std::vector<VxGePoint3d> places = toHost(points);
    // An edge may yield a single point or none, which is no line.
    if (places.size() > 1)
      m_geometry.polyline(int(places.size()), places.data());
  }

  const Body& m_body;
  VxGiSubEntityTraits& m_traits;
  VxGiWorldGeometry& m_geometry;
  // Must stay between m_traits and m_material: it is built from the one and may supply the value
  // of the other.
  SavedTraits m_saved;
  VxCmEntityColor m_color;
  VxDbObjectId m_material;
  int m_primitive;
  VxDbDatabase* m_database;
};

}   // namespace

bool disableDrawingVertexMarkers(bool on)
{
  // After the swap `on` holds the former setting, which the caller passes back later to restore
  // it.
  std::swap(on, verticesHidden);
  return on;
}

// The regeneration type chooses the path: hidden line and shaded views get facets with edges on
// top, all others get a wireframe. False means that there was nothing to draw with or that the
// engine made no picture.
bool worldDrawBody(const BODY* entity, VxGiWorldDraw* draw, const VxCmEntityColor& color, const VxDbObjectId& material,
                   BodyGraphicsCache* cache, BodySubentIds* ids, bool option, int primitive, bool, UInt32 analysis,
                   VxDbDatabase* database, const VxDbObjectId& owner, int gripSize)
{
  const Body* body = asBody(entity);
  if (!body || !draw)
    return false;
  // Without a cache from the caller the same code works on a temporary one, whose pictures are
  // dropped on return.
  BodyGraphicsCache own;
  BodyGraphicsCache& pictures = cache ? *cache : own;
  if (ids)
    pictures.bind(*ids, body);
  const int type = draw->regenType();
  // Looks up materials and styles in the owner's drawing, while fineness and isolines below follow
  // the drawing that is shown.
  Painter painter(*body, *draw, draw->geometry(), color, material, primitive, databaseOf(owner, database));

  if (type == VxGi::kHiddenLines || type == VxGi::kShaded)
  {
    // Holding the pointer keeps this picture alive even if another thread makes the cache drop or
    // replace it during the drawing.
    const std::shared_ptr<const Shading> shading = pictures.shading(*body, finenessOf(database));
    if (!shading)
      return false;
    // Faces of a solid are only ever seen from outside.
    const bool closed = !option && Topo::VxKelBody(body).isClosedSolid();
    const UInt32 flags = closed ? VxGiSubEntityTraits::kDrawClosedShell : VxGiSubEntityTraits::kDrawBothSides;
    for (size_t face = 0; face < body->faces.size(); ++face)
      painter.face(face, *shading, flags);
    if (analysis)
      addToCurvatureStatistics(*body, shading->facets);
    // Builds the edges from the points of the facets rather than from a wireframe, so that they
    // run exactly along the borders of the triangles.
    std::vector<std::vector<gp_Pnt>> edges;
    for (const std::vector<int>& edge : shading->facets.edges)
    {
      std::vector<gp_Pnt>& line = edges.emplace_back();
      for (int point : edge)
        line.push_back(shading->facets.points[size_t(point)]);
    }
    painter.edges(edges);
    return true;
  }

  LineRules rules;
  // Limits the setting of the drawing to 0 to 2047 lines in each direction; without a drawing
  // there are 4.
  rules.uCount = rules.vCount = database ? std::clamp<int>(database->isolines(), 0, 2047) : 4;
  const std::shared_ptr<const Wireframe> wireframe = pictures.wireframe(*body, rules, finenessOf(database));
  if (!wireframe)
    return false;
  painter.edges(wireframe->edges);
  // These views show no lines inside faces and offer no vertices for selection.
  if (type == VxGi::kEdgesOnly || type == VxGi::kEdgesForAllViews)
    return true;
  for (const Wireframe::Line& line : wireframe->lines)
    painter.lineOnFace(size_t(line.face), line.points);
  if (!verticesHidden)
    painter.vertices(gripSize);
  return true;
}

// Draws the edges with whatever traits are in force: it sets no colour and no marker, and it
// neither reads nor fills a cache.
bool worldDrawBodyEdges(const BODY* entity, VxGiWorldDraw* draw)
{
  const Body* body = asBody(entity);
  if (!body || !draw)
    return false;
  const auto wireframe = guarded("worldDrawBodyEdges", std::optional<Wireframe>(), [&] {
    return std::optional<Wireframe>(wireframeOf(*body, {0, 0}, {}));
  });
  if (!wireframe)
    return false;
  for (const std::vector<gp_Pnt>& edge : wireframe->edges)
  {
    // Unlike the painter this passes on every edge, whatever its number of points.
    const std::vector<VxGePoint3d> points = toHost(edge);
    draw->geometry().polyline(int(points.size()), points.data());
  }
  return true;
}

// Adds the outlines that depend on the view, each with the appearance and marker of its face. The
// rest of the body comes from worldDrawBody.
bool vportDrawBody(const BODY* entity, VxGiViewportDraw* draw, const VxCmEntityColor& color, BodyGraphicsCache* cache,
                   bool, int primitive, bool, VxDbDatabase* database, const VxDbObjectId& owner)
{
  const Body* body = asBody(entity);
  if (!body || !draw)
    return false;
  BodyGraphicsCache own;
  const Viewer viewer = viewerOf(draw->viewport(), draw->geometry().modelToWorld());
  // Never null: a face whose outlines fail is only noted in `complete`.
  const std::shared_ptr<const Silhouettes> silhouettes =
    (cache ? *cache : own).silhouettes(*body, viewer, finenessOf(database));
  // The null material makes the painter use the one already set in the traits.
  Painter painter(*body, *draw, draw->geometry(), color, VxDbObjectId(), primitive, databaseOf(owner, database));
  for (const Wireframe::Line& line : silhouettes->lines)
    painter.lineOnFace(size_t(line.face), line.points);
  // False if some face failed, though the lines of the others have been drawn.
  return silhouettes->complete;
}

}   // namespace VxModeler::Draw
