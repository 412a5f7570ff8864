// Trimming a surface of the drawing by trim records.
#include "kelSurf.h"

#include "../entities/bridge.h"
#include "guarded.h"
#include "kelBase.h"
#include "shape/descent.h"
#include "shape/shapes.h"
#include "surf/trim.h"
#include "tree/topology.h"

#include "geOcct.h"

using namespace kel;

namespace {

// Adds borders of the surface to the sources of cut edges that lie on them.
void addBordersAsSources(const Body& surface, Outcome& trimmed)
{
  for (const Edge* border : surface.edges)
  {
    // Trimming may split a border into several parts, so each cut edge is compared with all that
    // has become of it.
    const Shapes parts = heirsOf(trimmed.history, border->shape);
    for (Made& cut : trimmed.made)
      if (contains(parts, cut.what))
        cut.sources.push_back(border->shape);
  }
}

}   // namespace

namespace VxModeler::VxApp {

// Deletes the bodies that end has not handed over to a surface.
TrimSurfaceWithTrimInfo::~TrimSurfaceWithTrimInfo()
{
  for (BODY* body : m_bodies)
    Base::deleteEntity(body);
}

ES TrimSurfaceWithTrimInfo::start(const VxDbObjectId& surface, const VxArray<TrimRecord>& records, bool, int,
                                  VxArray<EDGE*>& cutEdges, VxArray<VxArray<FACE*>>& faces)
{
  cutEdges.removeAll();
  faces.removeAll();
  std::vector<TrimTool> tools;
  std::vector<bool> sides;
  for (const TrimRecord& record : records)
  {
    tools.push_back({shapeOf(record.tool), record.isCurve, toGp(record.projection)});
    // Relation 0 is turned into true, any other value into false. The entry has the same index as
    // its tool, which keepPiecesOnSides relies on.
    sides.push_back(record.relation == 0);
    if (tools.back().shape.IsNull())
      return Velt::InvalidInput;
  }
  BODY* copy = nullptr;
  if (!entityBridge().copyBodyOf)
    return Velt::NullBody;
  if (const ES status = entityBridge().copyBodyOf(surface, copy); status != Velt::Ok)
    return status;
  // From here on the destructor takes care of the copy, whichever way the function is left.
  m_bodies.push_back(copy);

  Body& body = *asBody(copy);
  const TopoDS_Shape shape = shapeOf(body);
  // Filled inside the callback, where the pieces are at hand, and read after the commit to report
  // on each tool.
  std::vector<char> ends, misses;
  Outcome kept = guarded("trimSurface", [&] {
    Outcome trimmed = cutApart(shape, tools, [&](const TrimPieces& pieces, const gp_Trsf&) {
      ends = pieces.endsInside;
      misses = pieces.missesSheet;
      return keepPiecesOnSides(pieces, sides);
    });
    addBordersAsSources(body, trimmed);
    return trimmed;
  });
  // Copied because the commit moves `kept` away, while the cuts are still needed to recognise the
  // edges of the body.
  const std::vector<Made> cuts = kept.made;
  if (const ES status = commit(body, std::move(kept)); status != Velt::Ok)
  {
    // A body whose commit failed must also leave the list, or the destructor would delete it
    // again.
    consume(m_bodies.back());
    m_bodies.pop_back();
    return status;
  }

  // List the edges of all cuts, each with the faces of the tool that have made it.
  for (Edge* edge : body.edges)
    for (const Made& cut : cuts)
      if (edge->shape.IsSame(cut.what))
      {
        cutEdges.append(edge);
        VxArray<FACE*> cutters;
        // The index of a cut selects record and tool alike, and its part selects the face within
        // the tool's shape. A curve has no faces to offer, so its list stays empty.
        if (const TrimRecord& record = records[int(cut.index)]; !record.isCurve)
          for (Face* face : bodyOf(record.tool)->faces)
            if (face->shape.IsSame(entitiesOf(tools[cut.index].shape, TopAbs_FACE)[cut.part]))
              cutters.append(face);
        // Added once for each cut edge, so that faces[i] belongs to cutEdges[i]. The break keeps
        // an edge that matches several cuts from being listed twice.
        faces.append(cutters);
        break;
      }
  // These statuses come after the results are complete: the trimmed body and the lists remain
  // available. The first tool concerned decides, and for the same tool an end inside goes before a
  // miss.
  for (size_t tool = 0; tool < tools.size(); ++tool)
  {
    if (ends[tool])
      return Velt::ToolEndsInside;
    if (misses[tool])
      return Velt::ToolMissesSurface;
  }
  return Velt::Ok;
}

ES TrimSurfaceWithTrimInfo::getNewBlankBodies(VxArray<ENTITY*>& bodies)
{
  // The pointers are only lent; the bodies still belong to this object.
  for (BODY* body : m_bodies)
    bodies.append(body);
  return Velt::Ok;
}

ES TrimSurfaceWithTrimInfo::end(const VxDbObjectId& surface, double& area)
{
  area = 0;
  if (m_bodies.empty() || !entityBridge().installBody)
    return Velt::NullBody;
  // Taken before the body is handed over, since the area is measured when the surface already owns
  // it.
  const TopoDS_Shape shape = shapeOf(*asBody(m_bodies.front()));
  if (const ES status = entityBridge().installBody(surface, m_bodies.front()); status != Velt::Ok)
    return status;
  m_bodies.erase(m_bodies.begin());   // the surface owns it now
  // If measuring fails the area is 0, yet the result is Ok, because the body has been installed.
  area = guarded("trimSurface", 0.0, [&] { return areaOf(shape); });
  return Velt::Ok;
}

}   // namespace VxModeler::VxApp
