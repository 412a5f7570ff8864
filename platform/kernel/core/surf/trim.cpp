#include "trim.h"

#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "neighbour.h"
#include "tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepAlgoAPI_Splitter.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Vertex.hxx>

#include <algorithm>

namespace kel {

namespace {

// The sheet that a curve sweeps, long enough to pass the blank on both sides.
TopoDS_Shape knifeOf(const TrimTool& tool, const TopoDS_Shape& blank)
{
  if (!tool.isCurve)
    return tool.shape;
  if (tool.projection.Magnitude() < Precision::Confusion())
    throw Standard_Failure("a curve is projected nowhere");
  const gp_Vec reach =
    tool.projection.Normalized() * (sizeOf(blank) + sizeOf(tool.shape) + boxOf(blank).Distance(boxOf(tool.shape)));
  gp_Trsf back;
  back.SetTranslation(-reach);
  const TopoDS_Shape start = BRepBuilderAPI_Transform(tool.shape, back, true).Shape();
  return BRepPrimAPI_MakePrism(start, reach * 2).Shape();
}

gp_Pnt middleOf(const TopoDS_Edge& edge)
{
  const BRepAdaptor_Curve curve(edge);
  return curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2);
}

// The face of a shape on which a point lies, and the normal there; null when it lies beside it.
TopoDS_Face faceAt(const TopoDS_Shape& shape, const gp_Pnt& point, gp_Vec& normal)
{
  const TopoDS_Vertex vertex = BRepBuilderAPI_MakeVertex(point);
  for (const TopoDS_Shape& face : entitiesOf(shape, TopAbs_FACE))
  {
    const BRepExtrema_DistShapeShape distance(vertex, face);
    if (!distance.IsDone() || distance.Value() > kJoinGap)
      continue;
    const BRepAdaptor_Surface surface(TopoDS::Face(face), false);
    double u = 0, v = 0;
    if (distance.SupportTypeShape2(1) == BRepExtrema_IsInFace)
      distance.ParOnFaceS2(1, u, v);
    else
    {
      u = (surface.FirstUParameter() + surface.LastUParameter()) / 2;
      v = (surface.FirstVParameter() + surface.LastVParameter()) / 2;
    }
    gp_Pnt at;
    gp_Vec du, dv;
    surface.D1(u, v, at, du, dv);
    normal = du.Crossed(dv) * (face.Orientation() == TopAbs_REVERSED ? -1 : 1);
    return TopoDS::Face(face);
  }
  return {};
}

}   // namespace

namespace {

struct Cut
{
  size_t tool;
  TopoDS_Face face;
  gp_Vec normal;
};

// The tools on which an edge lies. Most are too far away to be asked.
std::vector<Cut> cutsAt(const TopoDS_Edge& edge, const std::vector<TopoDS_Shape>& knives,
                        const std::vector<Bnd_Box>& boxes)
{
  std::vector<Cut> cuts;
  const gp_Pnt middle = middleOf(edge);
  for (size_t tool = 0; tool < knives.size(); tool++)
  {
    if (knives[tool].IsNull() || boxes[tool].IsOut(middle))
      continue;
    Cut cut{tool, {}, {}};
    cut.face = faceAt(knives[tool], middle, cut.normal);
    if (!cut.face.IsNull())
      cuts.push_back(cut);
  }
  return cuts;
}

Outcome split(const TopoDS_Shape& sheet, const std::vector<TopoDS_Shape>& knives)
{
  Outcome result;
  result.shape = sheet;
  if (knives.empty())
    return result;
  BRepAlgoAPI_Splitter splitter;
  splitter.SetArguments(listOf({sheet}));
  splitter.SetTools(listOf(knives));
  splitter.SetNonDestructive(true);
  splitter.Build();
  if (splitter.HasErrors())
    return failure("the surface cannot be cut");
  result.shape = bodyForm(splitter.Shape());
  result.history = splitter.History();
  return accept(std::move(result), {sheet});
}

}   // namespace

// Divides the sheet by all tools at once and tells what bounds each piece. A tool counts only when its cut goes
// through: one that ends within a face is reported and left out, and the sheet is divided again without it. A piece is
// what hangs together across edges that are no cut, so faces that the sheet had before are not taken apart.
TrimPieces cutApart(const TopoDS_Shape& sheet, const std::vector<TrimTool>& tools)
{
  TrimPieces result;
  std::vector<TopoDS_Shape> knives;
  std::vector<Bnd_Box> boxes;
  for (const TrimTool& tool : tools)
  {
    knives.push_back(knifeOf(tool, sheet));
    boxes.push_back(boxOf(knives.back()));
    boxes.back().Enlarge(kJoinGap);
  }
  result.misses.assign(tools.size(), true);
  result.ends.assign(tools.size(), false);
  result.state = split(sheet, knives);
  if (result.state.status != Velt::Ok)
    return result;

  // An edge that hangs inside a face belongs to a cut without end. Without its tools the others cut as well.
  bool again = false;
  for (TopExp_Explorer edge(result.state.shape, TopAbs_EDGE); edge.More(); edge.Next())
    for (const Cut& cut : cutsAt(TopoDS::Edge(edge.Current()), knives, boxes))
    {
      result.misses[cut.tool] = false;
      if (edge.Current().Orientation() == TopAbs_INTERNAL)
      {
        result.ends[cut.tool] = true;
        again = true;
      }
    }
  if (again)
  {
    std::vector<TopoDS_Shape> whole;
    for (size_t tool = 0; tool < knives.size(); tool++)
      if (result.ends[tool])
        knives[tool].Nullify();
      else
        whole.push_back(knives[tool]);
    result.state = split(sheet, whole);
    if (result.state.status != Velt::Ok)
      return result;
  }

  // Across any edge that is no cut a piece goes on.
  TopTools_IndexedDataMapOfShapeListOfShape facesAt;
  TopExp::MapShapesAndAncestors(result.state.shape, TopAbs_EDGE, TopAbs_FACE, facesAt);
  std::vector<std::vector<Cut>> cuts;
  for (int i = 1; i <= facesAt.Extent(); i++)
    cuts.push_back(cutsAt(TopoDS::Edge(facesAt.FindKey(i)), knives, boxes));
  // Pieces grow from face to face; where a cut stops them it becomes one of their bounds.
  TopTools_MapOfShape seen;
  for (const TopoDS_Shape& start : entitiesOf(result.state.shape, TopAbs_FACE))
  {
    if (!seen.Add(start))
      continue;
    TrimPiece& piece = result.pieces.emplace_back();
    piece.faces.push_back(start);
    for (size_t i = 0; i < piece.faces.size(); i++)
      for (TopExp_Explorer use(piece.faces[i], TopAbs_EDGE); use.More(); use.Next())
      {
        const TopoDS_Edge& edge = TopoDS::Edge(use.Current());
        const std::vector<Cut>& here = cuts[size_t(facesAt.FindIndex(edge)) - 1];
        if (here.empty())
          for (const TopoDS_Shape& next : facesAt.FindFromKey(edge))
            if (seen.Add(next))
              piece.faces.push_back(next);
        for (const Cut& cut : here)
        {
          const gp_Vec into = -beyond({{edge, TopoDS::Face(piece.faces[i])}}, middleOf(edge)).direction;
          TrimBound bound{cut.tool, {}, into.Dot(cut.normal) > 0, {edge}};
          if (!tools[cut.tool].isCurve)
            bound.face = cut.face;
          const auto known = std::find_if(piece.bounds.begin(), piece.bounds.end(),
                                          [&](const TrimBound& one) { return one.tool == cut.tool; });
          if (known == piece.bounds.end())
            piece.bounds.push_back(bound);
          else
            known->edges.push_back(edge);
        }
      }
  }
  return result;
}

Outcome keepSides(const TrimPieces& pieces, const std::vector<bool>& onNormalSide)
{
  Outcome result;
  result.history = pieces.state.history;
  std::vector<TopoDS_Shape> faces;
  std::vector<std::vector<TopoDS_Shape>> cuts(onNormalSide.size());
  for (const TrimPiece& piece : pieces.pieces)
  {
    if (std::any_of(piece.bounds.begin(), piece.bounds.end(),
                    [&](const TrimBound& bound) { return bound.onNormalSide != onNormalSide[bound.tool]; }))
      continue;
    faces.insert(faces.end(), piece.faces.begin(), piece.faces.end());
    for (const TrimBound& bound : piece.bounds)
      cuts[bound.tool].insert(cuts[bound.tool].end(), bound.edges.begin(), bound.edges.end());
  }
  if (faces.empty())
    return failure("nothing of the surface would be left");
  result.shape = bodyForm(compoundOf(faces));
  for (size_t tool = 0; tool < cuts.size(); tool++)
    for (size_t part = 0; part < cuts[tool].size(); part++)
      result.made.push_back({cuts[tool][part], Role::cut, uint32_t(tool), uint32_t(part), {}});
  return result;
}

size_t pieceAt(const TrimPieces& pieces, const gp_Pnt& point)
{
  const TopoDS_Vertex vertex = BRepBuilderAPI_MakeVertex(point);
  size_t found = 0;
  double nearest = Precision::Infinite();
  for (size_t i = 0; i < pieces.pieces.size(); i++)
    for (const TopoDS_Shape& face : pieces.pieces[i].faces)
      if (const double distance = BRepExtrema_DistShapeShape(vertex, face).Value(); distance < nearest)
      {
        nearest = distance;
        found = i;
      }
  return found;
}

}   // namespace kel
