/*
 * Separates loops that share no more than a vertex with the loops of the given faces, runs the
 * caller's edit on that body, and joins the edges there afterwards. Each such vertex is doubled,
 * and the edges that merely touch are rebuilt on the double. The histories of the division and of
 * the edit are chained, so that the result can be traced back to the original body.
 */
#include "partedLoops.h"

#include "../attempts.h"
#include "../join/faceJoin.h"
#include "../shape/descent.h"
#include "../shape/shapes.h"

#include <BRepTools_ReShape.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Vertex.hxx>

namespace kel {

namespace {

// Returns the edges that only touch the faces at this vertex: they end there, but no loop through the vertex connects
// them with edges of the faces.
Shapes onlyTouching(const TopoDS_Shape& corner, const Shapes& loops, const Shapes& faces)
{
  const auto edgesAt = [&](const Shapes& of) {
    return withAnyVertexOf(mapOf({corner}), entitiesOf(compoundOf(of), TopAbs_EDGE));
  };
  // Starts with the edges of the faces and adds the edges here that a loop links to them, until a
  // pass adds nothing. If the faces have a, one loop has a and b, and another b and c, then b and
  // c both count as connected, whatever the order of the loops.
  Shapes own = edgesAt(faces);
  for (size_t known = 0; known != own.size();)
  {
    known = own.size();
    for (const TopoDS_Shape& loop : loops)
      if (const Shapes edges = edgesAt({loop}); !commonShapes(mapOf(own), edges).empty())
      {
        const Shapes fresh = without(edges, own);
        own.insert(own.end(), fresh.begin(), fresh.end());
      }
  }
  return without(edgesAt(loops), own);
}

// A vertex that is divided: `own` is the new one for the edges that only touch the faces there.
struct Touch
{
  TopoDS_Shape corner;
  TopoDS_Vertex own;
  Shapes edges;
};

TopoDS_Edge withOwnEnds(const TopoDS_Edge& edge, const std::vector<Touch>& touches)
{
  const BRep_Builder builder;
  // The copy keeps the curves and their ranges but has no vertices, so both must be added below.
  TopoDS_Edge same = TopoDS::Edge(edge.EmptyCopied());
  for (const bool isStart : {true, false})
  {
    TopoDS_Vertex end = isStart ? TopExp::FirstVertex(edge) : TopExp::LastVertex(edge);
    // An edge may end at two divided corners, or twice at the same one, so each end is looked up
    // by itself.
    for (const Touch& touch : touches)
      if (touch.corner.IsSame(end) && contains(touch.edges, edge))
      {
        end = touch.own;
        break;
      }
    builder.Add(same, end.Oriented(isStart ? TopAbs_FORWARD : TopAbs_REVERSED));
  }
  return same;
}

}   // namespace

Outcome editWithPartedLoops(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces, const PartedEdit& edit)
{
  const Shapes corners = entitiesOf(compoundOf(faces), TopAbs_VERTEX),
               loops = withAnyVertexOf(mapOf(corners), entitiesOf(body, TopAbs_WIRE));
  std::vector<Touch> touches;
  Shapes touching, between;
  for (const TopoDS_Shape& corner : corners)
    if (const Shapes edges = onlyTouching(corner, withAnyVertexOf(mapOf({corner}), loops), faces); !edges.empty())
    {
      const TopoDS_Vertex& old = TopoDS::Vertex(corner);
      TopoDS_Vertex own;
      BRep_Builder().MakeVertex(own, BRep_Tool::Pnt(old), BRep_Tool::Tolerance(old));
      touches.push_back({corner, own, edges});
      touching.insert(touching.end(), edges.begin(), edges.end());
      between.insert(between.end(), {corner, own});
    }
  if (touches.empty())
    return internalFailure("no loops only touch those of the faces");

  const Handle(BRepTools_ReShape) exchange = new BRepTools_ReShape;
  Outcome parted;
  parted.history = new BRepTools_History;
  for (const TopoDS_Shape& edge : entitiesOf(compoundOf(touching), TopAbs_EDGE))
  {
    const TopoDS_Edge old = TopoDS::Edge(edge.Oriented(TopAbs_FORWARD)), now = withOwnEnds(old, touches);
    exchange->Replace(old, now);
    parted.history->AddModified(old, now);
  }
  parted.shape = exchange->Apply(body);
  // The edit is given the heirs of the faces, so faces rebuilt around new edges must be in the
  // history too.
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    if (const TopoDS_Shape now = exchange->Value(face); !now.IsSame(face))
      parted.history->AddModified(face, now);
  Outcome result = edit(parted.shape, orientedAsIn(parted.shape, heirsOfAll(parted.history, faces)));
  if (result.status != Velt::Ok)
    return result;
  // The old vertex and its double are both followed through the edit, because it may have replaced
  // either.
  const Shapes left = heirsOfAll(result.history, between);
  return withEdgesJoinedAt(mapOf(left), then(std::move(parted), std::move(result)));
}

}   // namespace kel
