/*
 * Makes a body from a profile and a path, and later moves it, gives it new curves or copies it
 * into another drawing. A solid is made from temporary curves and records its history; to redraw
 * it, the curves in the first step are replaced and the history is evaluated again. A surface
 * refers to curves in the drawing, so redrawing overwrites those and lets the surface follow. The
 * moves made so far are collected in a matrix, which places new curves where the body is now.
 */
#include "drawnBody.h"

#include "assoc/actions/dbAssocExtrudedSurfaceActionBody.h"
#include "assocGeomRef.h"
#include "dbUndo.h"
#include "edits.h"
#include "evalGraph.h"
#include "solhist/dbShHistory.h"
#include "solhist/nodes/dbShLoft.h"
#include "solhist/nodes/dbShRevolve.h"
#include "solhist/nodes/dbShSweep.h"
#include "solid/dbImp3dSolid.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/profiles/borrowedProfiles.h"
#include "surfaces/profiles/db3dProfile.h"
#include "surfaces/profiles/dbLoftProfile.h"

namespace {

// Making and redrawing a loft must use the same height, or new curves would also change its size.
constexpr double kLoftHeight = 8;

VxDbLoftOptions ruled()
{
  VxDbLoftOptions options;
  options.setRuled(true);
  return options;
}

}   // namespace

VxDbPathRef pathOf(const VxDbObjectId& entity, const VxDbSubentId& edge)
{
  return VxDbPathRef(listOf({VxDbEdgeRef(VxDbCompoundObjectId(entity), edge, VxDbSubentId())}));
}

void command(Stage& on, const std::function<void()>& change)
{
  vxdbBeginUndoGroup(&on.drawing());
  change();
  vxdbEndUndoGroup(&on.drawing());
}

// The list is empty if the object is no solid, has no history or its graph cannot be opened.
// Callers check for that before they take a step.
VxArray<VxDbObjectId> stepsOf(const VxDbObjectId& solid)
{
  VxArray<VxDbObjectId> steps;
  const VxDbObjectPointer<VxDb3dSolid> opened(solid);
  VxDbObjectId id;
  VxDbEvalGraph* graph = nullptr;
  VxArray<VxDbEvalNodeId> nodes;
  if (!opened || opened->imp()->getHistoryId(id))
    return steps;
  const VxDbObjectPointer<VxDbShHistory> history(id);
  if (!history || history->openGraph(VxDb::kForRead, graph))
    return steps;
  graph->getAllNodes(nodes);
  for (const VxDbEvalNodeId node : nodes)
    if (VxDbObject* step = nullptr; !graph->getNode(node, VxDb::kForRead, step))
    {
      steps.append(step->objectId());
      // Each step was opened by getNode() and is closed again at once, so that a caller can open
      // it for writing.
      step->close();
    }
  graph->close();
  return steps;
}

const char* DrawnBody::nameOf(Kind kind)
{
  // In the order of Kind, which is the index here. The enumerator that counts the kinds has no
  // name and must not be passed.
  constexpr const char* names[] = {"extruded", "swept", "revolved", "lofted"};
  return names[kind];
}

DrawnBody::DrawnBody(Stage& on, Kind kind, bool isSolid, const Lines& lines)
  : m_on(on), m_drawing(&on.drawing()), m_kind(kind), m_isSolid(isSolid)
{
  if (isSolid)
    makeSolid(lines);
  else
    makeSurface(lines);
}

VxArray<VxDbObjectId> DrawnBody::movable() const
{
  // Some ids may be null: a solid has no curves in the drawing, and an upper profile exists for
  // lofted surfaces alone. A surface is not listed itself, since it follows its curves.
  return listOf({m_isSolid ? m_id : m_profile, m_upper, m_path});
}

void DrawnBody::move(const VxGeMatrix3d& matrix)
{
  // Multiplied from the left, so this move acts after the earlier ones. Without this record
  // redraw() would put the new curves where the body first stood.
  m_moves.preMultBy(matrix);
  command(*m_drawing, [&](VxDbDatabase&) {
    for (const VxDbObjectId& id : movable())
      if (const VxDbObjectPointer<VxDbEntity> entity(id, VxDb::kForWrite); entity)
        entity->transformBy(matrix);
  });
}

void DrawnBody::redraw(const Lines& lines)
{
  const std::unique_ptr<VxDbCurve> below = profile(lines), above = profile(lines, kLoftHeight), along = path(lines);
  if (!m_isSolid)
    return command(*m_drawing, [&](VxDbDatabase&) {
      // Overwriting the curves keeps their ids, by which the surface refers to them. A null id,
      // such as the upper profile of a swept surface, does not open and is skipped.
      for (const auto& [id, drawn] : {std::pair(m_profile, &below), {m_upper, &above}, {m_path, &along}})
        if (const VxDbObjectPointer<VxDbCurve> curve(id, VxDb::kForWrite); curve)
          curve->copyFrom(drawn->get());
    });
  command(*m_drawing, [&](VxDbDatabase&) {
    // Read first, because stepsOf() opens the solid itself, and below it is held open for writing.
    const VxArray<VxDbObjectId> steps = stepsOf(m_id);
    const VxDbObjectPointer<VxDb3dSolid> solid(m_id, VxDb::kForWrite);
    // The first step is taken to be the one that made the body. Later steps are left as they are
    // and are applied again when the history is evaluated.
    if (const VxDbObjectPointer<VxDbObject> step(steps.isEmpty() ? VxDbObjectId() : steps[0], VxDb::kForWrite); step)
    {
      // The steps get clones, as the curves belong to this method and are destroyed when it
      // returns.
      const auto copyOf = [](const std::unique_ptr<VxDbCurve>& curve) { return VxDbEntity::cast(curve->clone()); };
      if (auto* const sweep = VxDbShSweep::cast(step.object()))
      {
        sweep->setSweepEntity(copyOf(below));
        sweep->setPathEntity(copyOf(along));
      }
      else if (auto* const extrusion = VxDbShExtrusion::cast(step.object()))
        extrusion->setSweepEntity(copyOf(below));
      else if (auto* const turn = VxDbShRevolve::cast(step.object()))
        turn->setSweepEntity(copyOf(below));
      else if (auto* const loft = VxDbShLoft::cast(step.object()))
        loft->setProfiles(BorrowedProfiles(listOf<VxDbEntity*>({below.get(), above.get()})), BorrowedProfiles(),
                          nullptr);
    }
    // A failure is noted but is no complaint, so a shape that cannot be rebuilt does not end the
    // case as an error.
    if (const int status = solid->imp()->reevaluateHistory(true, nullptr))
      m_on.say("rebuilt with status %d", status);
  });
}

DrawnBody DrawnBody::copiedInto(VxDbDatabase& other, std::vector<VxDbObjectId>& followers) const
{
  DrawnBody copy = *this;
  copy.m_drawing = &other;
  // Pointers to the ids of the copy and to the caller's list, so that both are replaced in place.
  // The position in this list marks the entity: the body has 0 and the first follower 4.
  std::vector<VxDbObjectId*> all = {&copy.m_id, &copy.m_profile, &copy.m_upper, &copy.m_path};
  for (VxDbObjectId& follower : followers)
    all.push_back(&follower);
  // Each entity gets a linetype scale of its own, by which its copy is found again.
  VxArray<VxDbObjectId> there;
  for (size_t i = 0; i < all.size(); ++i)
    if (const VxDbObjectPointer<VxDbEntity> entity(*all[i], VxDb::kForWrite); entity)
    {
      // The originals keep these scales. Starting at 2 leaves out the usual scale of 1.
      entity->setLinetypeScale(2 + double(i));
      there.append(*all[i]);
    }
  command(other, [&](VxDbDatabase&) {
    if (other.insert(there))
      m_on.complain("not copied into another drawing");
  });
  // An id whose entity was not copied must end up null and not point into the old drawing.
  for (VxDbObjectId* const id : all)
    *id = VxDbObjectId();
  for (const VxDbObjectId& id : entitiesIn(other))
    if (const size_t place = size_t(VxDbObjectPointer<VxDbEntity>(id)->linetypeScale()) - 2; place < all.size())
      *all[place] = id;
  return copy;
}

std::unique_ptr<VxDbCurve> DrawnBody::profile(const Lines& lines, double height) const
{
  std::unique_ptr<VxDbCurve> curve;
  // Straight sides make a 3D polyline. Arcs need the flat kind, which drops z and takes one bulge
  // for every vertex. Either is closed for a solid and open for a surface.
  if (lines.bulges.empty())
    curve = std::make_unique<VxDb3dPolyline>(VxDb::kSimplePoly, lines.profile, m_isSolid);
  else
  {
    auto line = std::make_unique<VxDbPolyline>();
    for (int i = 0; i < lines.profile.length(); ++i)
      line->addVertexAt(i, VxGePoint2d(lines.profile[i].x, lines.profile[i].y), lines.bulges[size_t(i)]);
    line->setClosed(m_isSolid);
    curve = std::move(line);
  }
  // Read from right to left: lifted by the height, brought to the place of the stage, then moved
  // as the body was.
  curve->transformBy(m_moves * m_on.place() * VxGeMatrix3d::translation({0, 0, height}));
  return curve;
}

std::unique_ptr<VxDbCurve> DrawnBody::path(const Lines& lines) const
{
  auto line = std::make_unique<VxDb3dPolyline>(VxDb::kSimplePoly, lines.path, false);
  line->transformBy(m_moves * m_on.place());
  return line;
}

void DrawnBody::makeSolid(const Lines& lines)
{
  m_id = m_on.post(std::make_unique<VxDb3dSolid>());
  const VxDbObjectPointer<VxDb3dSolid> solid(m_id, VxDb::kForWrite);
  // Must come before the body is made, or there would be no step in which redraw() could replace
  // the curves.
  solid->setRecordHistory(true);
  const auto below = profile(lines), above = profile(lines, kLoftHeight), along = path(lines);
  VxDbSweepOptions sweep;
  VxDbRevolveOptions turn;
  VxDbLoftOptions loft = ruled();
  VxArray<VxDbEntity*> sections = listOf<VxDbEntity*>({below.get(), above.get()}), guides;
  m_on.attempt({}, [&] {
    switch (m_kind)
    {
    case extruded: return solid->createExtrudedSolid(below.get(), m_on.along({0, 0, 8}), sweep);
    case swept: return solid->createSweptSolid(below.get(), along.get(), sweep);
    case lofted: return solid->createLoftedSolid(sections, guides, nullptr, loft);
    default: return solid->createRevolvedSolid(below.get(), m_on.at({-9, 0, 0}), m_on.about({0, 1, 0}), 2, 0, turn);
    }
  });
}

void DrawnBody::makeSurface(const Lines& lines)
{
  m_profile = m_on.post(profile(lines));
  if (m_kind == lofted)
    m_upper = m_on.post(profile(lines, kLoftHeight));
  // Posted for each kind, though swept surfaces alone are made from it, so redraw() and movable()
  // can treat the kinds alike.
  m_path = m_on.post(path(lines));
  VxDb3dProfile below(pathOf(m_profile)), along(pathOf(m_path));
  VxDbSweepOptions sweep;
  VxDbRevolveOptions turn;
  VxDbLoftOptions loft = ruled();
  // The end of the undo group updates dependent objects, so the new surface is up to date when the
  // constructor returns.
  command(m_on, [&] {
    m_on.attempt({}, [&] {
      switch (m_kind)
      {
      case extruded: return VxDbSurface::createExtrudedSurface(&below, m_on.along({0, 0, 8}), sweep, true, m_id);
      case swept: return VxDbSurface::createSweptSurface(&below, &along, sweep, true, m_id);
      case lofted: {
        VxDbLoftProfile first(pathOf(m_profile)), last(pathOf(m_upper));
        return VxDbSurface::createLoftedSurface(listOf<VxDbLoftProfile*>({&first, &last}), VxArray<VxDbLoftProfile*>(),
                                                nullptr, loft, true, m_id);
      }
      default:
        return VxDbSurface::createRevolvedSurface(&below, m_on.at({-9, 0, 0}), m_on.about({0, 1, 0}), 2, 0, turn, true,
                                                  m_id);
      }
    });
  });
}
