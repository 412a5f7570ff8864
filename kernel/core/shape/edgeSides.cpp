/*
 * Answers geometric and topological questions about edges and the faces beside them. sideAt()
 * measures one face at one edge, and the convexity and smoothness tests compare two such
 * measurements. The neighbourhood queries work on maps from each edge or vertex to the faces or
 * edges around it, which callers build once and pass in. Such a map lists a face once even if the
 * face uses the edge twice, so a seam has a single entry, and several functions here depend on
 * that.
 */
#include "edgeSides.h"

#include "../disjointSets.h"
#include "../tolerances.h"
#include "shapes.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <Geom_Curve.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Vertex.hxx>

#include <algorithm>
#include <map>
#include <utility>

namespace kel {

std::optional<EdgeSide> sideAt(const TopoDS_Face& face, const TopoDS_Edge& edge, double share, bool secondUse)
{
  for (TopExp_Explorer walk(face, TopAbs_EDGE); walk.More(); walk.Next())
  {
    // The edge is taken from the walk and not from the argument, because its orientation within
    // the face selects the right parameter curve at a seam and the direction of travel below.
    const TopoDS_Edge& use = TopoDS::Edge(walk.Current());
    // The exchange runs only on a match, so `secondUse` skips exactly one use of the edge.
    if (!use.IsSame(edge) || std::exchange(secondUse, false))
      continue;
    double first = 0, last = 0;
    const Handle(Geom_Curve) curve = BRep_Tool::Curve(use, first, last);
    const Handle(Geom2d_Curve) place = BRep_Tool::CurveOnSurface(use, face, first, last);
    if (curve.IsNull() || place.IsNull())
      return {};
    // The share follows the parameter of the curve, whatever the orientation, so equal shares on
    // two faces mean the same place on their common edge.
    const double t = first + share * (last - first);
    EdgeSide side;
    gp_Vec along;
    curve->D1(t, side.point, along);
    gp_Vec normal = tangentPlaneAt(*BRep_Tool::Surface(face), place->Value(t)).normal();
    // These checks must come before the conversions to gp_Dir, which throws for a vector of zero
    // length.
    if (along.Magnitude() < gp::Resolution() || normal.Magnitude() < Precision::SquareConfusion())
      return {};
    if (face.Orientation() == TopAbs_REVERSED)
      normal.Reverse();
    if (use.Orientation() == TopAbs_REVERSED)
      along.Reverse();
    side.normal = normal;
    // With the normal along +Z and the edge along +X, this gives +Y. Reversing the face flips both
    // normal and edge, so the product still points into the face.
    side.into = side.normal.Crossed(gp_Dir(along));   // a face lies to the left of its borders
    return side;
  }
  return {};
}

FacesAtEdges facesAtEdges(const TopoDS_Shape& body)
{
  FacesAtEdges faces;
  TopExp::MapShapesAndUniqueAncestors(body, TopAbs_EDGE, TopAbs_FACE, faces);
  return faces;
}

// Skips free edges and seams, which have one face in the map, and edges shared by three or more.
std::vector<EdgeWithFaces> edgesBetween(const FacesAtEdges& facesAt)
{
  std::vector<EdgeWithFaces> between;
  for (int i = 1; i <= facesAt.Extent(); ++i)
    if (const TopoDS_Edge& edge = TopoDS::Edge(facesAt.FindKey(i));
        facesAt(i).Extent() == 2 && !BRep_Tool::Degenerated(edge))
      between.push_back({edge, TopoDS::Face(facesAt(i).First()), TopoDS::Face(facesAt(i).Last())});
  return between;
}

// The edge must be in the map, or FindFromKey() throws. False also covers flat edges and sides
// that could not be measured, so it does not prove that an edge is concave.
bool isConvex(const FacesAtEdges& facesAt, const TopoDS_Edge& edge)
{
  const TopTools_ListOfShape& faces = facesAt.FindFromKey(edge);
  const auto one = sideAt(TopoDS::Face(faces.First()), edge);
  const auto other = sideAt(TopoDS::Face(faces.Last()), edge, 0.5, faces.Extent() == 1);
  // At the rim of a block, the top has normal +Z and the side runs down along -Z, giving -1. At
  // the foot of a boss, the wall runs up along +Z, giving +1.
  return one && other && one->normal.Dot(other->into) < 0;
}

EdgesAtVertices edgesAtVertices(const TopoDS_Shape& body)
{
  EdgesAtVertices edges;
  TopExp::MapShapesAndUniqueAncestors(body, TopAbs_VERTEX, TopAbs_EDGE, edges);
  return edges;
}

TopTools_IndexedDataMapOfShapeListOfShape facesAtVertices(const TopoDS_Shape& body)
{
  TopTools_IndexedDataMapOfShapeListOfShape faces;
  TopExp::MapShapesAndUniqueAncestors(body, TopAbs_VERTEX, TopAbs_FACE, faces);
  return faces;
}

gp_Vec tangentFromEnd(const TopoDS_Edge& edge, const TopoDS_Shape& end)
{
  const BRepAdaptor_Curve curve(edge);
  // An edge from x = 0 to x = 10 gives +X at its first vertex and -X at its last. On a closed edge
  // both ends are the same vertex, and the start is used.
  const bool isFirst = TopExp::FirstVertex(TopoDS::Edge(edge.Oriented(TopAbs_FORWARD))).IsSame(end);
  return curve.DN(isFirst ? curve.FirstParameter() : curve.LastParameter(), 1).Normalized() * (isFirst ? 1 : -1);
}

std::vector<TopoDS_Shape> bordersOf(const TopoDS_Shape& sheet)
{
  std::vector<TopoDS_Shape> borders;
  const FacesAtEdges faces = facesAtEdges(sheet);
  // A seam also has just one face, but it is closed on that face and therefore no border.
  for (int i = 1; i <= faces.Extent(); ++i)
    if (const TopoDS_Edge& edge = TopoDS::Edge(faces.FindKey(i));
        faces(i).Extent() == 1 && !BRep_Tool::Degenerated(edge) &&
        !BRep_Tool::IsClosed(edge, TopoDS::Face(faces(i).First())))
      borders.push_back(edge);
  return borders;
}

std::vector<std::vector<TopoDS_Shape>> connectedFaces(
  const TopoDS_Shape& body,
  const std::function<bool(const TopoDS_Edge&, const TopoDS_Face&, const TopoDS_Face&)>& connects)
{
  TopTools_IndexedMapOfShape faces;
  TopExp::MapShapes(body, TopAbs_FACE, faces);
  // One more than the number of faces, because the map counts from 1.
  DisjointSets sets(size_t(faces.Extent()) + 1);
  for (const auto& [edge, one, other] : edgesBetween(facesAtEdges(body)))
    if (connects(edge, one, other))
      sets.join(faces.FindIndex(one), faces.FindIndex(other));
  std::map<int, std::vector<TopoDS_Shape>> groups;   // by the index of the first face
  // If faces 2, 4 and 5 of five are joined under 2, the group starts when 4 is reached and becomes
  // 2, 4, 5. Faces 1 and 3 represent themselves and are left out.
  for (int i = 1; i <= faces.Extent(); ++i)
    if (const int first = sets.setOf(i); first != i)
    {
      std::vector<TopoDS_Shape>& group = groups[first];
      if (group.empty())
        group.push_back(faces(first));
      group.push_back(faces(i));
    }
  std::vector<std::vector<TopoDS_Shape>> result;
  for (auto& [first, group] : groups)
    result.push_back(std::move(group));
  return result;
}

// A seam, a free edge or an edge missing from the map gives a null face. If `face` is not at the
// edge, the last of its two faces is returned.
TopoDS_Face faceAcross(const FacesAtEdges& faces, const TopoDS_Edge& edge, const TopoDS_Shape& face)
{
  TopoDS_Face other;
  if (const int index = faces.FindIndex(edge); index && faces(index).Extent() == 2)
    for (const TopoDS_Shape& candidate : faces(index))
      if (!candidate.IsSame(face))
        other = TopoDS::Face(candidate);
  return other;
}

bool meetSmoothly(const TopoDS_Face& a, const TopoDS_Face& b, const TopoDS_Edge& edge)
{
  // Three samples stand for the whole edge. One that cannot be measured counts as not smooth.
  for (double share : {0.1, 0.5, 0.9})
  {
    const auto here = sideAt(a, edge, share), there = sideAt(b, edge, share);
    if (!here || !there || here->normal.Angle(there->normal) > kSmoothAngle)
      return false;
  }
  return true;
}

bool haveSmoothNeighbours(const FacesAtEdges& facesAt, const std::vector<TopoDS_Shape>& faces)
{
  const auto goesOn = [&](const TopoDS_Shape& face, const TopoDS_Edge& edge) {
    // Free edges and seams have no face across, so they never count as a continuation.
    const TopoDS_Face beside = faceAcross(facesAt, edge, face);
    return !beside.IsNull() &&
           std::none_of(faces.begin(), faces.end(), [&](const TopoDS_Shape& one) { return one.IsSame(beside); }) &&
           meetSmoothly(TopoDS::Face(face), beside, edge);
  };
  for (const TopoDS_Shape& face : faces)
    for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
      if (goesOn(face, TopoDS::Edge(edge)))
        return true;
  return false;
}

}   // namespace kel
