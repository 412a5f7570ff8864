#include "trim.h"

#include "neighbour.h"
#include "tolerances.h"
#include "workpiece.h"

#include "../boolean/bodyIntersection.h"
#include "../boolean/farFeatures.h"
#include "../boolean/healing.h"
#include "../measure/nearest.h"
#include "../shape/edgeSides.h"
#include "../shape/pointsOnFaces.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../shape/wires.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <IntCurvesFace_ShapeIntersector.hxx>
#include <NCollection_DataMap.hxx>
#include <Precision.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopTools_ShapeMapHasher.hxx>
#include <TopoDS.hxx>
#include <gp_Lin.hxx>

#include <algorithm>
#include <cmath>
#include <iterator>

namespace kel {

namespace {

// Returns the sheet that cuts. For a curve this is the surface that it sweeps over, long enough to pass the blank on both sides.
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

bool isAny(const std::vector<char>& flags)
{
  return std::find(flags.begin(), flags.end(), true) != flags.end();
}

// A face of a tool at an edge of the divided sheet.
struct Cut
{
  size_t tool, face;
  gp_Vec normal;
};

bool touches(const Cut& cut, const TopoDS_Edge& edge, const TopoDS_Face& face)
{
  const auto normal = normalAt(face, middleOf(edge));
  return normal && cut.normal.CrossMagnitude(*normal) < kSmoothAngle * cut.normal.Magnitude();
}

// A divided sheet, with the tools that have made each of its edges.
struct Division
{
  Outcome state;
  NCollection_DataMap<TopoDS_Shape, std::vector<Cut>, TopTools_ShapeMapHasher> cuts;

  const std::vector<Cut>& cutsAt(const TopoDS_Shape& edge) const
  {
    static const std::vector<Cut> none;
    const std::vector<Cut>* const here = cuts.Seek(edge);
    return here ? *here : none;
  }

  void add(const TopoDS_Edge& edge, size_t tool, size_t face, const TopoDS_Face& part)
  {
    double first = 0, last = 0;
    const Handle(Geom2d_Curve) line = BRep_Tool::CurveOnSurface(edge, part, first, last);
    if (line.IsNull())
      return;
    if (!cuts.IsBound(edge))
      cuts.Bind(edge, {});
    std::vector<Cut>& here = cuts(edge);
    if (!here.empty() && here.back().tool == tool)
      return;
    const gp_Pnt2d middle = line->Value((first + last) / 2);
    const gp_Vec normal = tangentPlaneAt(BRepAdaptor_Surface(part, false), middle).normal();
    here.push_back({tool, face, normal * (part.Orientation() == TopAbs_REVERSED ? -1 : 1)});
  }
};

// The tools are divided along with the sheet, so both share the edges in which they meet. Null tools are passed over.
Division divide(const TopoDS_Shape& sheet, const std::vector<TopoDS_Shape>& knives)
{
  Division result;
  result.state.shape = sheet;
  std::vector<TopoDS_Shape> whole;
  std::copy_if(knives.begin(), knives.end(), std::back_inserter(whole),
               [](const TopoDS_Shape& knife) { return !knife.IsNull(); });
  if (whole.empty())
    return result;
  std::vector<TopoDS_Shape> bodies = {sheet};
  bodies.insert(bodies.end(), whole.begin(), whole.end());
  result.state = failure("the surface cannot be cut");
  const BodyIntersection meetings(bodies);
  if (!meetings.hasAllCurves())
    return result;
  BodySplitter splitter(sheet, whole, meetings);
  if (!splitter.isDone())
    return result;
  result.state = {};
  result.state.shape = bodyForm(splitter.Shape());
  result.state.history = splitter.History();
  result.state = acceptIfSound(std::move(result.state), {sheet});

  for (size_t tool = 0; tool < knives.size(); ++tool)
  {
    if (knives[tool].IsNull())
      continue;
    const std::vector<TopoDS_Shape> faces = entitiesOf(knives[tool], TopAbs_FACE);
    for (size_t face = 0; face < faces.size(); ++face)
    {
      const TopTools_ListOfShape* const parts = splitter.Images().Seek(faces[face]);
      for (const TopoDS_Shape& part : parts ? *parts : listOf({faces[face]}))
        for (TopExp_Explorer edge(part, TopAbs_EDGE); edge.More(); edge.Next())
          result.add(TopoDS::Edge(edge.Current()), tool, face, TopoDS::Face(part.Oriented(faces[face].Orientation())));
    }
  }
  return result;
}

// Divides the sheet. If it has many holes that no tool comes near, they are taken out before and put back afterwards.
Division split(const TopoDS_Shape& sheet, const std::vector<TopoDS_Shape>& knives)
{
  Bnd_Box place;
  for (const TopoDS_Shape& knife : knives)
    if (!knife.IsNull())
      place.Add(boxOf(knife));
  if (const FarFeatures others(sheet, place); !place.IsVoid() && others.areMany())
  {
    Division nearby = divide(others.restOfBody(), knives);
    nearby.state = others.putBack(std::move(nearby.state), true);
    if (nearby.state.status == Velt::Ok)
      return nearby;
  }
  return divide(sheet, knives);
}

// Finds the tools that cut into the sheet, and those of them that end inside a face. Such a tool leaves an edge that has the same
// face on both sides. A tool that only touches the face does so too, and does not count.
void findEnds(const Division& division, TrimPieces& result)
{
  for (const TopoDS_Shape& face : entitiesOf(division.state.shape, TopAbs_FACE))
    for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
      for (const Cut& cut : division.cutsAt(edge.Current()))
      {
        const bool hangs = edge.Current().Orientation() == TopAbs_INTERNAL;
        if (hangs && touches(cut, TopoDS::Edge(edge.Current()), TopoDS::Face(face)))
          continue;
        result.missesSheet[cut.tool] = false;
        if (hangs)
          result.endsInside[cut.tool] = true;
      }
}

// Adds a cut to the bounds of a piece, at an edge of one of its faces. At a short edge where the tool nearly touches the face, the
// side may be found wrongly. So each edge counts by its length.
void addBound(TrimPiece& piece, const Cut& cut, const TopoDS_Edge& edge, const TopoDS_Face& face)
{
  const gp_Vec into = -continuationAt({{edge, face}}, middleOf(edge)).direction;
  const double side = into.Dot(cut.normal);
  if (std::abs(side) < kSmoothAngle * cut.normal.Magnitude())
    return;   // a face that lies in the tool is on neither side of it
  auto known = std::find_if(piece.bounds.begin(), piece.bounds.end(),
                            [&](const TrimBound& bound) { return bound.tool == cut.tool; });
  if (known == piece.bounds.end())
    known = piece.bounds.insert(known, {cut.tool, cut.face, 0, {}});
  known->side += std::copysign(sizeOf(edge), side);
  known->edges.push_back({edge, cut.face});
}

// Pieces grow from face to face, across any edge that is no cut. So faces that the sheet had before are not taken apart.
std::vector<TrimPiece> piecesBetweenCuts(const Division& division)
{
  std::vector<TrimPiece> pieces;
  const FacesAtEdges facesAt = facesAtEdges(division.state.shape);
  TopTools_MapOfShape seen;
  for (const TopoDS_Shape& start : entitiesOf(division.state.shape, TopAbs_FACE))
  {
    if (!seen.Add(start))
      continue;
    TrimPiece& piece = pieces.emplace_back();
    piece.faces.push_back(start);
    for (size_t i = 0; i < piece.faces.size(); ++i)
      for (TopExp_Explorer edge(piece.faces[i], TopAbs_EDGE); edge.More(); edge.Next())
      {
        const std::vector<Cut>& cuts = division.cutsAt(edge.Current());
        if (cuts.empty())
          for (const TopoDS_Shape& next : facesAt.FindFromKey(edge.Current()))
            if (seen.Add(next))
              piece.faces.push_back(next);
        for (const Cut& cut : cuts)
          addBound(piece, cut, TopoDS::Edge(edge.Current()), TopoDS::Face(piece.faces[i]));
      }
  }
  return pieces;
}

// Divides the sheet by all tools at once and tells what bounds each piece. A tool that ends within a face would divide
// nothing: it is reported and left out, so that the others cut alone.
TrimPieces piecesOf(const TopoDS_Shape& sheet, const std::vector<TrimTool>& tools)
{
  TrimPieces result;
  result.missesSheet.assign(tools.size(), true);
  result.endsInside.assign(tools.size(), false);
  std::vector<TopoDS_Shape> knives;
  for (const TrimTool& tool : tools)
    knives.push_back(knifeOf(tool, sheet));

  Division division = split(sheet, knives);
  if (division.state.status == Velt::Ok)
    findEnds(division, result);
  if (isAny(result.endsInside))
  {
    for (size_t tool = 0; tool < knives.size(); ++tool)
      if (result.endsInside[tool])
        knives[tool].Nullify();
    division = split(sheet, knives);
  }
  if (division.state.status == Velt::Ok)
  {
    if (division.state.history)
      removeContactEdges(division.state.shape, {sheet}, *division.state.history);
    result.pieces = piecesBetweenCuts(division);
  }
  result.state = std::move(division.state);
  return result;
}

}   // namespace

// If a surface ends in the direction of a projection, the engine may lose the end of a cut, which then seems to stop inside the
// sheet. In another position this seldom happens again. So a cut that stops is only accepted when it comes for the second time.
Outcome cutApart(const TopoDS_Shape& sheet, const std::vector<TrimTool>& tools,
                 const std::function<Outcome(const TrimPieces&, const gp_Trsf& there)>& use)
{
  std::vector<TopoDS_Shape> shapes;
  for (const TrimTool& tool : tools)
    shapes.push_back(tool.shape);
  enum { unseen, seen, taken } end = unseen;
  const auto cut = [&] {
    return runInCommonPose(sheet, shapes, [&](const Workpiece& piece) {
      std::vector<TrimTool> placed = tools;
      for (size_t i = 0; i < tools.size(); ++i)
      {
        placed[i].shape = piece.parts[i];
        if (placed[i].projection.Magnitude() >= Precision::Confusion())
        {
          placed[i].projection = piece.axis({{}, placed[i].projection}).Direction();
          if (piece.transform.IsNegative())   // the left side of a curve must remain its left side
            placed[i].projection.Reverse();
        }
      }
      const TrimPieces pieces = piecesOf(piece.body, placed);
      if (pieces.state.status != Velt::Ok)
        return pieces.state;
      if (isAny(pieces.endsInside) || isAny(pieces.missesSheet))
      {
        end = end == unseen ? seen : taken;
        if (end == seen)
          return internalFailure("a cut does not go through");
      }
      return use(pieces, piece.transform);
    });
  };
  const Outcome whole = cut();
  // No position gave a better result, so this one is accepted.
  return whole.status != Velt::Ok && end == seen ? cut() : whole;
}

Outcome keepPiecesOnSides(const TrimPieces& pieces, const std::vector<bool>& onNormalSide)
{
  Outcome result;
  result.history = pieces.state.history;
  std::vector<TopoDS_Shape> faces;
  for (const TrimPiece& piece : pieces.pieces)
  {
    if (std::any_of(piece.bounds.begin(), piece.bounds.end(),
                    [&](const TrimBound& bound) { return bound.isOnNormalSide() != onNormalSide[bound.tool]; }))
      continue;
    faces.insert(faces.end(), piece.faces.begin(), piece.faces.end());
    for (const TrimBound& bound : piece.bounds)
      for (const TrimBound::Edge& edge : bound.edges)
        result.made.push_back({edge.shape, Role::cut, uint32_t(bound.tool), uint32_t(edge.face), {}});
  }
  if (faces.empty())
    return failure("nothing of the surface would be left");
  result.shape = bodyForm(compoundOf(faces));
  return result;
}

size_t pieceAt(const TrimPieces& pieces, const gp_Pnt& point)
{
  size_t found = 0;
  double nearest = Precision::Infinite();
  for (size_t i = 0; i < pieces.pieces.size(); ++i)
    for (const TopoDS_Shape& face : pieces.pieces[i].faces)
      if (const auto place = nearestOn(face, point); place && place->distance < nearest)
      {
        nearest = place->distance;
        found = i;
      }
  return found;
}

std::optional<gp_Pnt> pickedPointOn(const TopoDS_Shape& sheet, const gp_Pnt& pick, const gp_Vec& view)
{
  const double length = view.Magnitude();
  if (length < Precision::Confusion() || !std::isfinite(length + pick.XYZ().Modulus()))
    return {};   // the intersector would search for ever
  IntCurvesFace_ShapeIntersector hits;
  hits.Load(sheet, Precision::Confusion());
  hits.Perform(gp_Lin(pick, gp_Dir(view)), -Precision::Infinite(), Precision::Infinite());
  std::optional<gp_Pnt> found;
  double place = 0;   // along the line of sight
  for (int i = 1; hits.IsDone() && i <= hits.NbPnt(); ++i)
  {
    const double here = hits.WParameter(i), farther = std::abs(here) - std::abs(place);
    if (!found || farther < -kSamePlace || (farther < kSamePlace && here > place))
    {
      place = here;
      found = hits.Pnt(i);
    }
  }
  return found;
}

}   // namespace kel
