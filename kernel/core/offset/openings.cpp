/*
 * Gives an offset sheet back the openings that the offset has closed, where a free edge vanished
 * though its face lives on. The moved sheet is offset back to get the original with these openings
 * filled, and subtracting the original face leaves the piece that fills each of them. That piece
 * is thickened through the moved face and cut out of it, and at the end all faces are sewn
 * together again. The histories are chained in the order of the steps, so that heirs can be traced
 * from the original sheet to the result.
 */
#include "faceOffsets.h"
#include "offsets.h"
#include "tolerances.h"

#include "../boolean/booleans.h"
#include "../shape/descent.h"
#include "../shape/edgeSides.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../shape/wires.h"
#include "../solid/sheets.h"
#include "../surf/extend.h"

#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRep_Tool.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

namespace kel {

namespace {

// Returns the free edges that the offset has lost though their faces survive, each with its face.
std::vector<std::pair<TopoDS_Shape, TopoDS_Shape>> lostBorders(const TopoDS_Shape& sheet, const Outcome& moved)
{
  const TopTools_MapOfShape edges = mapOf(entitiesOf(moved.shape, TopAbs_EDGE)),
                            faces = mapOf(entitiesOf(moved.shape, TopAbs_FACE));
  const auto livesOn = [&](const TopoDS_Shape& entity, const TopTools_MapOfShape& among) {
    return !heirsAmong(among, moved.history, entity).empty();
  };
  std::vector<std::pair<TopoDS_Shape, TopoDS_Shape>> lost;
  const FacesAtEdges facesAt = facesAtEdges(sheet);
  // A free edge is one with a single face. Degenerated edges bound no opening, and where the face
  // has vanished along with its edge there is nothing left to cut.
  for (int i = 1; i <= facesAt.Extent(); ++i)
    if (const TopoDS_Edge& edge = TopoDS::Edge(facesAt.FindKey(i));
        facesAt(i).Extent() == 1 && !BRep_Tool::Degenerated(edge) && !livesOn(edge, edges) &&
        livesOn(facesAt(i).First(), faces))
      lost.emplace_back(edge, facesAt(i).First());
  return lost;
}

// Returns the offset face without the part that lies over the opening.
Outcome cutOver(const TopoDS_Shape& opening, const TopoDS_Shape& borders, const TopoDS_Shape& movedFace,
                double distance)
{
  // In units of the distance: the thickness of the cutting tool, and how far it extends sideways, which is enough for
  // sharp folds.
  constexpr double kBeyond = 1.5, kAside = 4;
  Outcome cut;
  cut.shape = bodyForm(movedFace);
  // Compares places instead of identities, because offsetting back and subtracting may have made
  // new edges where the old borders ran.
  const auto isBorder = [&](const TopoDS_Shape& edge) {
    const gp_Pnt middle = middleOf(TopoDS::Edge(edge));
    return BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeVertex(middle).Vertex(), borders).Value() < kJoinGap;
  };
  std::vector<Neighbour> ends;   // edges of the opening at the fold
  for (TopExp_Explorer face(opening, TopAbs_FACE); face.More(); face.Next())
    for (TopExp_Explorer edge(face.Current(), TopAbs_EDGE); edge.More(); edge.Next())
      if (!isBorder(edge.Current()))
        ends.push_back({TopoDS::Edge(edge.Current()), TopoDS::Face(face.Current())});
  // With a distance of 2, the strips reach 8 to the side, and each tool is 3 thick: it starts at
  // the original sheet and passes the moved face at 2 with 1 to spare.
  const Outcome aside = extensionStrips(ends, kAside * std::abs(distance));
  if (aside.status != Velt::Ok)
    return aside;
  // The extension may be oriented either way, so it cuts to both sides.
  for (const auto& [part, side] : {std::pair(opening, 1), {aside.shape, 1}, {aside.shape, -1}})
  {
    const Outcome tool = thickenSheet(part, side * kBeyond * distance);
    if (tool.status != Velt::Ok)
      return tool;
    cut = then(std::move(cut), combineInGivenPose(Combine::subtract, cut.shape, tool.shape));
    if (cut.status != Velt::Ok)
      return cut;
  }
  return cut;
}

}   // namespace

Outcome restoreOpenings(const TopoDS_Shape& sheet, Outcome moved, double distance)
{
  const auto lost = lostBorders(sheet, moved);
  if (lost.empty())
    return moved;
  const Outcome closed = offsetAllFaces(moved.shape, -distance);   // the original sheet with these openings closed
  if (closed.status != Velt::Ok)
    return failure("an opening would close");
  Outcome cut;
  cut.history = new BRepTools_History;
  Shapes open = entitiesOf(moved.shape, TopAbs_FACE);
  for (const TopoDS_Shape& face : entitiesOf(sheet, TopAbs_FACE))
  {
    Shapes borders;
    for (const auto& [edge, own] : lost)
      if (own.IsSame(face))
        borders.push_back(edge);
    // A face that has lost no border gets an empty list here, so its heirs stay in `open` uncut.
    for (const TopoDS_Shape& there : borders.empty() ? Shapes() : heirsOf(moved.history, face))
    {
      const Outcome opening =
        combineInGivenPose(Combine::subtract, bodyForm(compoundOf(heirsOf(closed.history, there))), bodyForm(face));
      if (opening.status != Velt::Ok)
        return opening;
      const Outcome rest = cutOver(opening.shape, compoundOf(borders), there, distance);
      if (rest.status != Velt::Ok)
        return rest;
      open = without(open, {there});
      const Shapes left = entitiesOf(rest.shape, TopAbs_FACE);
      open.insert(open.end(), left.begin(), left.end());
      cut.history->Merge(rest.history);
    }
  }
  cut.shape = compoundOf(open);

  // Each face was cut by itself and may have new edges that its neighbours do not share, so the
  // sheet has to be joined anew.
  BRepBuilderAPI_Sewing sewing(kJoinGap);
  for (const TopoDS_Shape& face : open)
    sewing.Add(face);
  sewing.Perform();
  Outcome sewn;
  sewn.shape = bodyForm(sewing.SewedShape());
  sewn.history = historyOfSewing(cut.shape, sewing);
  // The inner call links cutting and sewing, the outer one puts the first offset before them.
  return acceptIfSound(then(std::move(moved), then(std::move(cut), std::move(sewn))));
}

}   // namespace kel
