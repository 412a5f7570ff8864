/*
 * Makes the wireframe, shading and silhouettes of a body on demand and keeps them until the body,
 * the fineness or the line rules change. A move is only recorded; the next request compares the
 * body with a fingerprint of its old shape and then either moves the wireframe and shading or
 * drops them. Callers get shared pointers to constant pictures, so a change replaces a picture and
 * never alters one in use. A mutex in each cache guards its state. The manager functions work on a
 * pointer that the caller holds and that may be null.
 */
#include "graphicsCache.h"

#include "guarded.h"
#include "measure/extents.h"
#include "shape/facePatch.h"
#include "tolerances.h"

#include "dbFiler.h"
#include "geOcct.h"

#include <BRep_Tool.hxx>
#include <GeomAdaptor_Curve.hxx>

#include <algorithm>

using namespace kel;

// Derives the chord from the size of the body: size 100 at fineness 0.5 gives 0.0005 * 100 / 0.5 =
// 0.1. The clamp keeps a fineness of 0 from dividing by zero; it counts as 0.01 and gives 5.
FacetSize kel::facetSize(const Body& body, double fineness)
{
  constexpr double kChordShare = 5e-4;
  const Extents extents = extentsOf(body.shape);   // a rough box would depend on how the body is turned
  const double size = extents.isEmpty() ? 0 : (extents.high - extents.low).Modulus();
  return usableFacetSize({kChordShare * size / std::clamp(fineness, 0.01, 10.0), 0}, size);
}

namespace VxModeler::Draw {
namespace {

// Written by dwgOut and expected by dwgIn, so the two must change together.
constexpr Int32 kFormat = 1;

// Returns a picture, or null if the engine fails.
template<class T, class F>
std::shared_ptr<const T> made(const char* operation, F&& make)
{
  using Result = std::shared_ptr<const T>;
  // A failed picture is stored as null, which the callers take as missing, so the next request
  // tries again.
  return guarded(operation, Result(), [&] { return Result(std::make_shared<T>(make())); });
}

std::vector<std::vector<gp_Dir>> normalsOf(const Body& body, const Facets& facets)
{
  std::vector<std::vector<gp_Dir>> all;
  for (size_t face = 0; face < facets.faces.size(); ++face)
  {
    const FacePatch patch(body.faces[face]->shape);
    const FaceFacets& part = facets.faces[face];
    std::vector<gp_Dir>& normals = all.emplace_back();
    // A place without a normal, such as the tip of a cone, gets an arbitrary one; skipping it
    // would shift all later normals against their points.
    for (const gp_Pnt2d& place : part.places)
      normals.push_back(patch.normal(place.X(), place.Y()).value_or(gp_Dir(0, 0, 1)));
  }
  return all;
}

void transform(std::vector<gp_Pnt>& points, const gp_Trsf& by)
{
  for (gp_Pnt& point : points)
    point.Transform(by);
}

std::shared_ptr<const Wireframe> moved(const Wireframe& wireframe, const gp_Trsf& by)
{
  // Works on a copy, because a drawing on another thread may still hold the old picture.
  auto copy = std::make_shared<Wireframe>(wireframe);
  for (std::vector<gp_Pnt>& edge : copy->edges)
    transform(edge, by);
  for (Wireframe::Line& line : copy->lines)
    transform(line.points, by);
  return copy;
}

std::shared_ptr<const Shading> moved(const Shading& shading, const gp_Trsf& by)
{
  auto copy = std::make_shared<Shading>(shading);
  transform(copy->facets.points, by);
  for (std::vector<gp_Dir>& normals : copy->normals)
    for (gp_Dir& normal : normals)
      normal.Transform(by);
  // A mirror image reverses the sense of the corners. Swapping two of them, 0, 1, 2 to 0, 2, 1,
  // makes the triangles counterclockwise again, as the drawing declares them.
  if (by.IsNegative())
    for (FaceFacets& face : copy->facets.faces)
      for (std::array<int, 3>& corners : face.triangles)
        std::swap(corners[1], corners[2]);
  return copy;
}

bool isSame(const Viewer& one, const Viewer& other)
{
  // The tolerance grows with the distance from the origin, since rounding in large coordinates
  // does too.
  const auto equal = [](const gp_XYZ& a, const gp_XYZ& b) { return (a - b).Modulus() <= kNothing * (1 + b.Modulus()); };
  // The third test can read both eyes, because the second has already made sure that both viewers
  // have one or neither has.
  return equal(one.direction.XYZ(), other.direction.XYZ()) && one.eye.has_value() == other.eye.has_value() &&
         (!one.eye || equal(one.eye->XYZ(), other.eye->XYZ()));
}

}   // namespace

// Records the vertices and then the middle of each edge, in the order of the body. The middles
// tell apart edges that share their ends, such as an arc and its chord. Edges without a curve in
// space are skipped.
BodyGraphicsCache::Fingerprint::Fingerprint(const Body& body)
  : shape(body.shape), faceCount(body.faces.size()), edgeCount(body.edges.size())
{
  points.reserve(body.vertices.size() + body.edges.size());
  for (const Vertex* vertex : body.vertices)
    points.push_back(BRep_Tool::Pnt(vertex->shape));
  for (const Edge* edge : body.edges)
  {
    double first, last;
    if (const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge->shape, first, last); !curve.IsNull())
      points.push_back(curve->Value((first + last) / 2));
  }
}

// True if every recorded point, moved, lies at its counterpart in `to`. It depends on both bodies
// listing their parts in the same order. Without points there is no evidence of a move, so the
// answer is no.
bool BodyGraphicsCache::Fingerprint::isMoved(const gp_Trsf& by, const Fingerprint& to) const
{
  const auto isAt = [&](const gp_Pnt& from, const gp_Pnt& place) {
    return from.Transformed(by).Distance(place) <= kRounding * (1 + place.XYZ().Modulus());
  };
  return !points.empty() && faceCount == to.faceCount && edgeCount == to.edgeCount &&
         std::equal(points.begin(), points.end(), to.points.begin(), to.points.end(), isAt);
}

// Drops the pictures if the body has another shape now, or moves them if it has only been moved. Called with the lock
// held.
void BodyGraphicsCache::updatePictures(const Body& body)
{
  // The cheap way out for an unchanged body. It must not be taken while a move is pending, because
  // the pictures are still at the old place.
  if (!m_moved && m_fingerprint.shape.IsEqual(body.shape))
    return;
  Fingerprint fingerprint(body);
  // The points of the old fingerprint are still there even though movePictures has released its
  // shape.
  if (m_moved && m_fingerprint.isMoved(*m_moved, fingerprint))
  {
    // A picture that was never asked for stays empty and is made at the new place when needed.
    if (m_wireframe.content)
      m_wireframe.content = moved(*m_wireframe.content, *m_moved);
    if (m_shading.content)
      m_shading.content = moved(*m_shading.content, *m_moved);
  }
  else
  {
    m_wireframe = {};
    m_shading = {};
  }
  // Outlines depend on where the viewer stands relative to the body, so even a pure move makes
  // them useless.
  m_silhouettes = {};
  // Replaced only now, since the comparison above needs the old fingerprint.
  m_fingerprint = std::move(fingerprint);
  m_moved.reset();
}

std::shared_ptr<const Wireframe> BodyGraphicsCache::wireframe(const Body& body, LineRules rules, double fineness)
{
  std::lock_guard lock(m_mutex);
  updatePictures(body);
  // The override discards the caller's rules as a whole. The knots are set after it, so that
  // showKnots works with and without an override.
  if (m_override)
    rules = {m_uCount, m_vCount, true, false};
  rules.alongKnots = m_knots;
  // Compares with the rules of the last build, not of the last request, so a change of settings
  // takes effect here without any setter dropping the picture.
  if (!m_wireframe.content || !(m_rules == rules) || m_wireframe.fineness != fineness)
  {
    m_wireframe = {made<Wireframe>("wireframe", [&] { return wireframeOf(body, rules, facetSize(body, fineness)); }),
                   fineness};
    m_rules = rules;
  }
  return m_wireframe.content;
}

std::shared_ptr<const Shading> BodyGraphicsCache::shading(const Body& body, double fineness)
{
  std::lock_guard lock(m_mutex);
  updatePictures(body);
  if (!m_shading.content || m_shading.fineness != fineness)
    m_shading = {made<Shading>("shading",
                               [&] {
                                 Shading shading;
                                 shading.facets = facetsOf(body, facetSize(body, fineness));
                                 // Needs the facets first, as there is one normal for each of
                                 // their places.
                                 shading.normals = normalsOf(body, shading.facets);
                                 return shading;
                               }),
                 fineness};
  return m_shading.content;
}

std::shared_ptr<const Silhouettes> BodyGraphicsCache::silhouettes(const Body& body, const Viewer& viewer,
                                                                  double fineness)
{
  std::lock_guard lock(m_mutex);
  updatePictures(body);
  // Only the latest viewer is kept: two views that take turns with one cache compute their
  // outlines anew each time.
  if (m_silhouettes.content && m_silhouettes.fineness == fineness && isSame(m_silhouettes.content->viewer, viewer))
    return m_silhouettes.content;
  auto silhouettes = std::make_shared<Silhouettes>(Silhouettes{viewer, {}});
  for (size_t face = 0; face < body.faces.size(); ++face)
  {
    using Lines = std::vector<std::vector<gp_Pnt>>;
    // Guards each face by itself, so a failure costs only the lines of that face and clears
    // `complete`.
    const auto lines = guarded("silhouettes", std::optional<Lines>(), [&] {
      Lines all;
      for (const CurvePiece& piece : silhouettesOf(FacePatch(body.faces[face]->shape), viewer))
        all.push_back(polylineOf(GeomAdaptor_Curve(piece.curve, piece.first, piece.last), facetSize(body, fineness)));
      return std::optional<Lines>(all);
    });
    silhouettes->complete &= lines.has_value();
    for (const std::vector<gp_Pnt>& line : lines.value_or(Lines()))
      silhouettes->lines.push_back({int(face), line});
  }
  // An incomplete result is kept as well; it is not tried again until the viewer, the fineness or
  // the body changes.
  m_silhouettes = {silhouettes, fineness};
  return m_silhouettes.content;
}

// Drops pictures, fingerprint and pending move, but keeps the settings for isolines and knots.
void BodyGraphicsCache::invalidate()
{
  std::lock_guard lock(m_mutex);
  m_fingerprint = {};
  m_moved.reset();
  m_wireframe = {};
  m_shading = {};
  m_silhouettes = {};
}

void BodyGraphicsCache::copyFrom(const BodyGraphicsCache& source)
{
  // Without this test the lock below would take the same mutex twice.
  if (this == &source)
    return;
  // Locks both without a deadlock, even if two threads copy in opposite directions. The pictures
  // themselves are shared, not duplicated, which works because they are constant.
  std::scoped_lock locks(m_mutex, source.m_mutex);
  m_fingerprint = source.m_fingerprint;
  m_moved = source.m_moved;
  m_wireframe = source.m_wireframe;
  m_shading = source.m_shading;
  m_silhouettes = source.m_silhouettes;
  m_rules = source.m_rules;
  m_override = source.m_override;
  m_knots = source.m_knots;
  m_uCount = source.m_uCount;
  m_vCount = source.m_vCount;
}

void BodyGraphicsCache::movePictures(const gp_Trsf& by)
{
  std::lock_guard lock(m_mutex);
  // The newest move goes on the left, since the right factor acts first. A shift by 1 along x and
  // then a quarter turn about z takes the origin to (1, 0, 0) and on to (0, 1, 0).
  m_moved = m_moved ? by * *m_moved : by;
  m_fingerprint.shape.Nullify();   // frees the old shape now rather than at the next drawing
}

void BodyGraphicsCache::overrideLines(bool on, int uCount, int vCount)
{
  std::lock_guard lock(m_mutex);
  m_override = on;
  // Negative counts become 0. The values are stored even if the override is off, but they have no
  // effect then.
  m_uCount = std::max(0, uCount);
  m_vCount = std::max(0, vCount);
}

void BodyGraphicsCache::showKnots(bool on)
{
  std::lock_guard lock(m_mutex);
  m_knots = on;
}

void BodyGraphicsCache::bind(BodySubentIds& ids, const BODY* body)
{
  // Takes the lock because threads that share this cache may bind the same ids.
  std::lock_guard lock(m_mutex);
  ids.setBody(body);
}

namespace BodyGraphicsCacheManager {

// The caller owns the new cache and frees it with dispose.
void insure(BodyGraphicsCache*& cache)
{
  if (!cache)
    cache = new BodyGraphicsCache;
}

void invalidate(BodyGraphicsCache*& cache)
{
  if (cache)
    cache->invalidate();
}

void dispose(BodyGraphicsCache*& cache)
{
  delete cache;
  cache = nullptr;
}

// A null source leaves the target as it is, with its old pictures; otherwise the target is created
// if needed and overwritten.
void copyFrom(BodyGraphicsCache*& cache, const BodyGraphicsCache* source, const BODY*, const BODY*)
{
  if (!source)
    return;
  insure(cache);
  cache->copyFrom(*source);
}

// Pictures hold no colours: each drawing says which it wants.
void setColor(BodyGraphicsCache*, const VxCmEntityColor&)
{}

void transform(BodyGraphicsCache* cache, const VxGeMatrix3d& matrix, bool)
{
  // A matrix that cannot be expressed as a gp_Trsf cannot move the pictures, so they are dropped
  // and made afresh.
  if (gp_Trsf by; cache && toGp(matrix, by))
    cache->movePictures(by);
  else if (cache)
    cache->invalidate();
}

// Writes the same single number with or without a cache, so that dwgIn reads exactly what was
// written. Pictures are not saved.
Velt::ErrorStatus dwgOut(const BodyGraphicsCache*, VxDbDwgFiler* filer, bool, VxDbDatabase*)
{
  return filer ? filer->writeInt32(kFormat) : Velt::InvalidInput;
}

// A failed read leaves the cache untouched. After a successful one there is always an empty cache,
// even if the format is unknown and BadRecord is returned.
Velt::ErrorStatus dwgIn(BodyGraphicsCache*& cache, VxDbDwgFiler* filer)
{
  Int32 format = 0;
  if (!filer)
    return Velt::InvalidInput;
  if (const Velt::ErrorStatus status = filer->readInt32(format); status != Velt::Ok)
    return status;
  insure(cache);
  cache->invalidate();
  return format == kFormat ? Velt::Ok : Velt::BadRecord;
}

void setIsOverridingIsolines(BodyGraphicsCache* cache, bool on, int uCount, int vCount)
{
  if (cache)
    cache->overrideLines(on, uCount, vCount);
}

void setWireframeType(BodyGraphicsCache* cache, int type)
{
  // Type 1 turns the lines along knots on, every other type turns them off.
  if (cache)
    cache->showKnots(type == 1);
}

}   // namespace BodyGraphicsCacheManager
}   // namespace VxModeler::Draw
