/*
 * Joins neighbouring pieces of a surface into single faces. Edges with a different piece on either
 * side become needless and put both into one set; each set is then bounded anew by the edges that
 * are left. The whole takes the place of the first piece, the others go, and the history leads
 * from every joined piece to the whole.
 */
#include "pieceJoin.h"

#include "../sets.h"
#include "../shape/edgeSides.h"
#include "../shape/pieces.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "descent.h"

#include <BOPAlgo_BuilderFace.hxx>
#include <BRep_Tool.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopTools_DataMapOfShapeShape.hxx>
#include <TopoDS.hxx>

#include <map>

namespace kel {

namespace {

// Null when the borders enclose none or several.
TopoDS_Shape wholeOf(const Shapes& pieces, const TopTools_MapOfShape& needless)
{
  // All pieces are turned forward, as is the face that lends its surface, so that their edges run
  // the same way around the material. The explorer gives an edge as often as a piece uses it, so a
  // seam comes with both its directions.
  TopTools_ListOfShape borders;
  for (const TopoDS_Shape& piece : pieces)
    for (TopExp_Explorer edge(piece.Oriented(TopAbs_FORWARD), TopAbs_EDGE); edge.More(); edge.Next())
      if (!needless.Contains(edge.Current()))
        borders.Append(edge.Current());
  BOPAlgo_BuilderFace engine;
  engine.SetFace(TopoDS::Face(pieces[0].Oriented(TopAbs_FORWARD)));
  engine.SetShapes(borders);
  engine.Perform();
  return engine.HasErrors() || engine.Areas().Extent() != 1 ? TopoDS_Shape() : engine.Areas().First();
}

}   // namespace

Outcome joinPieces(const TopoDS_Shape& body, const Shapes& given)
{
  const Shapes pieces = asTheyStand(body, given);
  TopTools_DataMapOfShapeInteger places;
  for (size_t i = 0; i < pieces.size(); i++)
    places.Bind(pieces[i], int(i));
  Sets sets(pieces.size());
  TopTools_MapOfShape needless;
  const FacesAtEdges facesAt = facesAtEdges(body);
  for (int i = 1; i <= facesAt.Extent(); i++)
  {
    const TopTools_ListOfShape& beside = facesAt(i);
    const int* const one = places.Seek(beside.First());
    const int* const other = places.Seek(beside.Last());
    const TopoDS_Edge& edge = TopoDS::Edge(facesAt.FindKey(i));
    // An edge stays when a face beside it is not among the pieces, when it has the same piece on
    // both sides, or when it is a seam.
    if (beside.Extent() != 2 || !one || !other || *one == *other ||
        BRep_Tool::IsClosed(edge, TopoDS::Face(beside.First())))
      continue;
    needless.Add(edge);
    // Joining goes on through neighbours: if A meets B and B meets C, all three are one set,
    // though A and C share no edge.
    sets.join(*one, *other);
  }
  std::map<int, Shapes> groups;
  for (size_t i = 0; i < pieces.size(); i++)
    groups[sets.of(int(i))].push_back(pieces[i]);

  Outcome result;
  result.history = new BRepTools_History;
  result.sameEntities = true;
  TopTools_DataMapOfShapeShape wholes;   // null for all but the first piece of each
  for (const auto& [first, group] : groups)
  {
    const TopoDS_Shape whole = group.size() > 1 ? wholeOf(group, needless) : TopoDS_Shape();
    // A piece without neighbours, or a group that does not enclose exactly one area, stays as it
    // was.
    if (whole.IsNull())
      continue;
    for (const TopoDS_Shape& piece : group)
    {
      // The whole was built forward, so it gets the orientation of the piece it replaces. The null
      // shape marks the others for removal, while faces with no entry are kept.
      wholes.Bind(piece, piece.IsSame(group[0]) ? whole.Oriented(piece.Orientation()) : TopoDS_Shape());
      result.history->AddModified(piece, whole);
    }
  }
  result.shape = withFaces(body, [&](const TopoDS_Shape& face) -> Shapes {
    const TopoDS_Shape* const whole = wholes.Seek(face);
    return !whole ? Shapes{face} : whole->IsNull() ? Shapes{} : Shapes{*whole};
  });
  return accept(std::move(result), {body});
}

}   // namespace kel
