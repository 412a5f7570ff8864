/*
 * Turns picked edges, with their radii or chamfer distances, into a preview body. A request
 * function checks the input, then runs the blend inside guarded and returns the body together with
 * the outcome. Input that does not fit gives a request without a body, for which show creates
 * nothing. FilletEdges and ChamferEdges own the preview they hand out: the next call to preview,
 * or their destructor, deletes it.
 */
#include "blendRequest.h"

#include "lengths.h"

#include "../budget.h"
#include "../guarded.h"

#include "kelBase.h"
#include "kelEdit.h"

#include <TopoDS.hxx>

#include <cmath>

namespace kel {

namespace {

// A list holds either `least` values or one for each edge. For five edges that means one or five
// radii, and no or five setbacks. A single NaN or infinite value refuses the whole list.
bool fits(const VxArray<double>& values, int edges, int least)
{
  for (int i = 0; i < values.length(); i++)
    if (!std::isfinite(values[i]))
      return false;
  return values.length() == least || values.length() == edges;
}

bool drawsBack(const VxArray<double>& setbacks)
{
  for (int i = 0; i < setbacks.length(); i++)
    if (isLength(setbacks[i]))
      return true;
  return false;
}

std::vector<const Edge*> edgesOf(EDGE* const* edges, size_t count)
{
  std::vector<const Edge*> all;
  for (size_t i = 0; i < count; i++)
    all.push_back(asEdge(edges[i]));
  return all;
}

}   // namespace

BlendRequest requestFillets(const VxArray<EDGE*>& edges, const VxArray<double>& radii,
                            const VxArray<double>& startSetbacks, const VxArray<double>& endSetbacks)
{
  const int count = edges.length();
  Body* body = commonBody(edges.asArrayPtr(), count);
  // Edges that share no common body are refused here, before any budget is opened.
  if (!body || !fits(radii, count, 1) || !fits(startSetbacks, count, 0) || !fits(endSetbacks, count, 0))
    return {};
  return {body, guarded("filletEdges", [&] {
            // This has to happen inside guarded, which opens the budget: an allowance made earlier
            // would not count for this operation. Half of kSteps comes on top, and only when some
            // setback is a real length.
            if (drawsBack(startSetbacks) || drawsBack(endSetbacks))   // each corner may try several patches
              Budget::ofOperation().allowMore(Budget::kSteps / 2);
            const auto filletsIn = [&](const Workpiece& piece) {
              std::vector<EdgeBlend> fillets;
              // Parts are read by the index of their edge, so piece.parts has to keep the order in
              // which shapesOf lists them. A lone radius serves all edges, and an empty setback
              // list means 0.
              for (int i = 0; i < count; i++)
                fillets.push_back({TopoDS::Edge(piece.parts[i]),
                                   piece.length(radii[radii.length() == 1 ? 0 : i]),
                                   {},
                                   0,
                                   0,
                                   startSetbacks.isEmpty() ? 0 : piece.length(startSetbacks[i]),
                                   endSetbacks.isEmpty() ? 0 : piece.length(endSetbacks[i])});
              return fillets;
            };
            return blendAmongNeighbours(*body, edgesOf(edges.asArrayPtr(), count), shapesOf(edges.asArrayPtr(), count),
                                        filletsIn, "the edges cannot be rounded like this");
          })};
}

BlendRequest requestChamfers(const VxArray<VxGeChamferParam>& params)
{
  std::vector<EDGE*> edges;
  std::vector<FACE*> faces;
  for (int i = 0; i < params.length(); i++)
  {
    faces.push_back(params[i].baseFace);
    for (int k = 0; k < params[i].edges.length(); k++)
      edges.push_back(params[i].edges[k]);
  }
  Body* body = commonBody(edges.data(), edges.size());
  // The base faces must belong to the same body as the edges, since both are handed over as parts
  // of one workpiece.
  if (!body || commonBody(faces.data(), faces.size()) != body)
    return {};
  return {body, guarded("chamferEdges", [&] {
            // All edges come first, then one base face for each parameter set. Sets with two and
            // three edges give edges at 0 to 4 and faces at 5 and 6; the lambda below relies on
            // this layout.
            std::vector<TopoDS_Shape> parts = shapesOf(edges.data(), edges.size());
            for (const FACE* face : faces)
              parts.push_back(shapeOf(face));
            const auto chamfersIn = [&](const Workpiece& piece) {
              std::vector<EdgeBlend> chamfers;
              // The loops run as those that filled `edges`, so the number of chamfers made so far
              // is the index of the next edge. The first edge of the second set in that example
              // finds two chamfers and takes part 2, with its face at 5 + 1.
              for (int i = 0; i < params.length(); i++)
                for (int k = 0; k < params[i].edges.length(); k++)
                  chamfers.push_back({TopoDS::Edge(piece.parts[chamfers.size()]), 0,
                                      TopoDS::Face(piece.parts[edges.size() + size_t(i)]),
                                      piece.length(params[i].baseDist), piece.length(params[i].otherDist)});
              return chamfers;
            };
            return blendAmongNeighbours(*body, edgesOf(edges.data(), edges.size()), parts, chamfersIn,
                                        "the edges cannot be bevelled like this");
          })};
}

}   // namespace kel

using namespace kel;

namespace VxModeler::VxApp {

namespace {

// The old preview goes even when the new request is refused, so a caller never sees a stale body.
// The pointer is cleared at once, so that it cannot be deleted twice if nothing new is created.
const BODY* show(BODY*& preview, BlendRequest&& request)
{
  Base::deleteEntity(preview);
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
