/*
 * Turns edges and sizes chosen in the application into blends of one body, and keeps the outcome
 * as a preview. Each request is checked first, and one that does not pass comes back with a null
 * body, for which the preview is null too. The blends themselves are described by a function that
 * `blendLocally` receives, because the edges and lengths must be those of the workpiece and not
 * those of the request. Joining new blends with older ones is a step of its own that works on a
 * finished body.
 */
#include "blendRequest.h"

#include "kelBase.h"
#include "kelEdit.h"

#include "../budget.h"
#include "../guarded.h"
#include "../join/cleaning.h"
#include "../join/faceJoin.h"
#include "../rebuild/lengths.h"
#include "../tree/attribs.h"
#include "../tree/sideBySide.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>

#include <cmath>
#include <set>

namespace kel {

namespace {

// Accepts `least` values or one for each edge. With 3 edges, radii (`least` is 1) may have 1 or 3
// values and setbacks (`least` is 0) none or 3, while 2 are refused. The sign of a value is not
// looked at here.
bool fits(const VxArray<double>& values, int edges, int least)
{
  for (int i = 0; i < values.length(); ++i)
    if (!std::isfinite(values[i]))
      return false;
  return values.length() == least || values.length() == edges;
}

// A list that is not empty may still hold no usable setback, so its values decide and not its
// length.
bool hasSetbacks(const VxArray<double>& setbacks)
{
  for (int i = 0; i < setbacks.length(); ++i)
    if (isLength(setbacks[i]))
      return true;
  return false;
}

std::vector<const Edge*> edgesOf(EDGE* const* edges, size_t count)
{
  std::vector<const Edge*> all;
  for (size_t i = 0; i < count; ++i)
    all.push_back(asEdge(edges[i]));
  return all;
}

// True if a border runs along the blend and not across it. An older blend on the other side of such a border stays a
// face of its own.
bool runsAlong(const TopoDS_Edge& border, const TopoDS_Face& blend)
{
  const BRepAdaptor_Curve curve(border);
  const BRepAdaptor_Surface surface(blend, false);
  // Only directions are compared, and opposite ones count as parallel.
  const auto goesAround = [&](const gp_Ax1& axis) {
    return curve.GetType() == GeomAbs_Circle && curve.Circle().Axis().IsParallel(axis, Precision::Angular());
  };
  switch (surface.GetType())
  {
  // The lines on a cylinder follow the straight edge that was rounded, while the circles at its
  // ends run across.
  case GeomAbs_Cylinder: return curve.GetType() == GeomAbs_Line;
  // Circles around the axis of the torus follow the blend; those around its tube cross it.
  case GeomAbs_Torus: return goesAround(surface.Torus().Axis());
  case GeomAbs_Sphere: return goesAround(surface.Sphere().Position().Axis());
  default: return false;
  }
}

// An edge counts if exactly one of its two faces is a latest blend. Two latest blends give 1 and
// 1, two other faces 0 and 0, so neither pair is joined.
std::vector<TopoDS_Shape> endsInFormer(const Body& body)
{
  std::set<const Face*> latest;
  for (const BlendRecord& blend : body.blends)
    latest.insert(blend.face);
  const TopTools_MapOfShape apart = entitiesToKeep(body);
  std::vector<TopoDS_Shape> ends;
  // The number of uses is tested first because `uses[1]` is read below, and a border of a sheet
  // has no second face.
  for (const Edge* edge : body.edges)
    if (edge->uses.size() == 2 && !apart.Contains(edge->shape))
    {
      const Face *one = edge->uses[0]->loop->face, *other = edge->uses[1]->loop->face;
      if (latest.count(one) != latest.count(other) && lieOnOneSurface(one->shape, other->shape) &&
          !runsAlong(edge->shape, one->shape))
        ends.push_back(edge->shape);
    }
  return ends;
}

}   // namespace

// Only `commit` at the end changes the body, so if nothing is found or the joining fails, the
// blends stay as they were made.
void joinWithFormerBlends(Body& body)
{
  if (!isOnlySolids(body))
    return;
  const auto ends = guarded("ends in former blends", std::vector<TopoDS_Shape>(), [&] { return endsInFormer(body); });
  if (ends.empty())
    return;
  Outcome joined = guarded("join blends", [&] { return joinFacesAcross(shapeOf(body), ends); });
  if (joined.status == Velt::Ok)   // otherwise the blends are still right
    commit(body, std::move(joined));
}

BlendRequest requestFillets(const VxArray<EDGE*>& edges, const VxArray<double>& radii,
                            const VxArray<double>& startSetbacks, const VxArray<double>& endSetbacks)
{
  const int count = edges.length();
  Body* body = commonBody(edges.asArrayPtr(), count);
  // The loops below index the lists by edge without further tests, so they depend on this check.
  if (!body || !fits(radii, count, 1) || !fits(startSetbacks, count, 0) || !fits(endSetbacks, count, 0))
    return {};
  return {body, guarded("filletEdges", [&] {
            if (hasSetbacks(startSetbacks) || hasSetbacks(endSetbacks))   // each corner may try several patches
              Budget::ofOperation().allowMore(Budget::kSteps / 2);
            // The parts of the workpiece are in the order of the request, so `i` selects the edge,
            // its radius and its setbacks. A single radius is used for all edges. The empty base
            // face is what marks a fillet in `blendEdges`.
            const auto filletsIn = [&](const Workpiece& piece) {
              std::vector<EdgeBlend> fillets;
              for (int i = 0; i < count; ++i)
                fillets.push_back({TopoDS::Edge(piece.parts[i]),
                                   piece.length(radii[radii.length() == 1 ? 0 : i]),
                                   {},
                                   0,
                                   0,
                                   startSetbacks.isEmpty() ? 0 : piece.length(startSetbacks[i]),
                                   endSetbacks.isEmpty() ? 0 : piece.length(endSetbacks[i])});
              return fillets;
            };
            return blendLocally(*body, edgesOf(edges.asArrayPtr(), count), shapesOf(edges.asArrayPtr(), count),
                                filletsIn, "the edges cannot be rounded like this");
          })};
}

BlendRequest requestChamfers(const VxArray<VxGeChamferParam>& params)
{
  // The edges of all parameters go into one flat list, while there is one base face for each
  // parameter.
  std::vector<EDGE*> edges;
  std::vector<FACE*> faces;
  for (int i = 0; i < params.length(); ++i)
  {
    faces.push_back(params[i].baseFace);
    for (int k = 0; k < params[i].edges.length(); ++k)
      edges.push_back(params[i].edges[k]);
  }
  Body* body = commonBody(edges.data(), edges.size());
  // A base face of another body would make the request meaningless, so both lists must lead to the
  // same body.
  if (!body || commonBody(faces.data(), faces.size()) != body)
    return {};
  return {body, guarded("chamferEdges", [&] {
            // Edges come first, then the base faces. Two parameters with 2 and 3 edges give edges
            // at 0 to 4 and faces at 5 and 6.
            std::vector<TopoDS_Shape> parts = shapesOf(edges.data(), edges.size());
            for (const FACE* face : faces)
              parts.push_back(shapeOf(face));
            const auto chamfersIn = [&](const Workpiece& piece) {
              std::vector<EdgeBlend> chamfers;
              // The number of chamfers made so far is the index of the next edge, so these loops
              // must run in the same order as those that filled `edges`.
              for (int i = 0; i < params.length(); ++i)
                for (int k = 0; k < params[i].edges.length(); ++k)
                  chamfers.push_back({TopoDS::Edge(piece.parts[chamfers.size()]), 0,
                                      TopoDS::Face(piece.parts[edges.size() + size_t(i)]),
                                      piece.length(params[i].baseDist), piece.length(params[i].otherDist)});
              return chamfers;
            };
            return blendLocally(*body, edgesOf(edges.data(), edges.size()), parts, chamfersIn,
                                "the edges cannot be bevelled like this");
          })};
}

}   // namespace kel

using namespace kel;

namespace VxModeler::VxApp {

namespace {

// The request has been worked out before this is called, so the former preview still exists while
// the new one is computed.
const BODY* show(BODY*& preview, BlendRequest&& request)
{
  Base::deleteEntity(preview);
  // Without this, an invalid request would return the deleted body, and the destructor would
  // delete it a second time.
  preview = nullptr;
  if (request.body)
    create(preview, std::move(request.outcome), {request.body});
  return preview;
}

}   // namespace

FilletEdges::~FilletEdges()
{
  Base::deleteEntity(m_preview);
}

// The returned body belongs to this object, and lasts until the next call or the destructor.
const BODY* FilletEdges::preview(const VxArray<EDGE*>& edges, const VxArray<double>& radii,
                                 const VxArray<double>& startSetbacks, const VxArray<double>& endSetbacks)
{
  return show(m_preview, requestFillets(edges, radii, startSetbacks, endSetbacks));
}

ChamferEdges::~ChamferEdges()
{
  Base::deleteEntity(m_preview);
}

const BODY* ChamferEdges::preview(const VxArray<VxGeChamferParam>& params)
{
  return show(m_preview, requestChamfers(params));
}

}   // namespace VxModeler::VxApp
