/*
 * Lengthens a sheet beyond chosen borders. extensionOf() checks the input and builds a strip
 * beyond each border. extend() starts with these strips, but for a single face it first tries to
 * grow the face itself: a flat one by moving its outline, another by lengthening its surface. If
 * that fails, or there are several faces, the strips are sewn to the sheet and the history is read
 * from the sewing.
 */
#include "extend.h"

#include "../solid/shapes.h"
#include "../solid/soundness.h"
#include "parallelWire.h"
#include "patchwork.h"
#include "region.h"
#include "splineSurfaces.h"
#include "takeOff.h"
#include "wires.h"

#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepLib.hxx>
#include <BRepTools.hxx>
#include <BRep_Builder.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// A strip beyond each border; where borders meet, the strips have an edge in common.
std::vector<TopoDS_Shape> stripsAt(const std::vector<Neighbour>& borders, double distance)
{
  std::vector<Ribbon> ribbons;
  std::vector<Joint> joints;
  for (size_t i = 0; i < borders.size(); i++)
  {
    ribbons.push_back(ribbonOf({curveAlong(borders[i].edge)}));
    // Joint (i, k) means that border i ends where k starts. A border that closes is joined to
    // itself, as k may equal i.
    for (size_t k = 0; k < borders.size(); k++)
      if (endOf(borders[i].edge).Distance(startOf(borders[k].edge)) < kJoinGap)
        joints.emplace_back(i, k);
  }
  const std::vector<RowContact> ways = waysBeyond(ribbons, borders, joints, distance);
  std::vector<TopoDS_Shape> strips;
  for (size_t i = 0; i < borders.size(); i++)
  {
    // The outer row starts as a copy of the border's, so it has the same weights; then each pole
    // moves by its way outward.
    ribbons[i].rows.push_back(ribbons[i].rows.front());
    for (size_t pole = 0; pole < ways[i].values.size(); pole++)
      ribbons[i].rows.back()[pole].weighted += ways[i].values[pole].weighted;
    strips.push_back(patchworkOf({ruledSurfaces(ribbons[i])}).faces[0][0]);
  }
  return strips;
}

// The flat face within an outline whose given borders moved out; its neighbours follow to the new corners.
Outcome growFlat(const TopoDS_Face& face, const std::vector<Neighbour>& borders, double distance)
{
  const TopoDS_Wire outline = BRepTools::OuterWire(face);
  std::vector<double> distances;
  for (const TopoDS_Edge& edge : edgesAlong(outline))
  {
    // Edges that are not to move get 0. The minus leads outward, as parallels go to the left,
    // where the face lies.
    const bool moves =
      std::any_of(borders.begin(), borders.end(), [&](const Neighbour& border) { return border.edge.IsSame(edge); });
    distances.push_back(moves ? -distance : 0);
  }
  const std::optional<gp_Dir> normal = normalOf(face);
  // Only the outer outline is searched, so a border on a hole is not counted: with two borders,
  // one of them on a hole, the count is 1 and this fails.
  if (std::count(distances.begin(), distances.end(), -distance) != int(borders.size()))
    return failure("a hole cannot be extended");
  // The caller has to make sure that the face has a normal; extend() comes here only then.
  const Outcome grown = parallelWire(outline, gp_Pln(startOf(edgesAlong(outline).front()), *normal), distances);
  if (grown.status != Velt::Ok)
    return grown;
  std::vector<TopoDS_Wire> wires = {TopoDS::Wire(grown.shape)};
  Outcome result;
  result.history = new BRepTools_History;
  result.history->Merge(grown.history);
  // The holes stay where they are. Their wires are made anew, and the histories of that are merged
  // so that their edges can still be followed.
  for (TopoDS_Iterator wire(face); wire.More(); wire.Next())
    if (!wire.Value().IsSame(outline))
    {
      const Outcome hole = wireOf(edgesAlong(wire.Value()));
      result.history->Merge(hole.history);
      wires.push_back(TopoDS::Wire(hole.shape));
    }
  const TopoDS_Face made = faceWithin(wires);
  result.history->AddModified(face, made);
  result.shape = bodyForm(made);
  return accept(std::move(result));
}

// A face that ends where its surface does, on a longer surface. Fails for trimmed faces.
Outcome growSurface(const TopoDS_Face& face, const std::vector<Neighbour>& borders, double distance)
{
  if (!fillsItsBounds(face))
    return failure("the face is trimmed");
  bool grows[4] = {};
  // boundOf() has to number the bounds as ExtendFace() takes them: lowest u, highest u, lowest v,
  // highest v. Several borders on one bound set it once.
  for (const Neighbour& border : borders)
    grows[boundOf(border.edge, face)] = true;

  TopoDS_Face made;
  // Extended as a forward face; its own orientation is given back below.
  BRepLib::ExtendFace(TopoDS::Face(face.Oriented(TopAbs_FORWARD)), distance, grows[0], grows[1], grows[2], grows[3],
                      made);
  if (made.IsNull())
    return failure("the surface cannot be extended");
  made.Orientation(face.Orientation());
  Outcome result;
  result.shape = bodyForm(made);
  result.history = new BRepTools_History;
  result.history->AddModified(face, made);
  return accept(std::move(result));
}

}   // namespace

Outcome extensionOf(const std::vector<Neighbour>& borders, double distance)
{
  // Besides zero this refuses negative distances and those that are no number.
  if (borders.empty() || !std::isfinite(distance) || distance < Precision::Confusion())
    return failure("there is nothing to extend", Velt::InvalidInput);
  Outcome result;
  const std::vector<TopoDS_Shape> strips = stripsAt(borders, distance);
  // Strip i belongs to border i, and its record names that border's edge as the source.
  for (size_t i = 0; i < strips.size(); i++)
    result.made.push_back({strips[i], Role::side, uint32_t(i), 0, {borders[i].edge}});
  result.shape = bodyForm(compoundOf(strips));
  return accept(std::move(result));
}

Outcome extend(const TopoDS_Shape& sheet, const std::vector<Neighbour>& borders, double distance)
{
  Outcome strips = extensionOf(borders, distance);
  if (strips.status != Velt::Ok)
    return strips;
  const std::vector<TopoDS_Shape> faces = entitiesOf(sheet, TopAbs_FACE);
  if (faces.size() == 1)
  {
    const TopoDS_Face& face = TopoDS::Face(faces.front());
    // A failure here is not reported: the strips below are the other way to the same end.
    const Outcome grown = normalOf(face) ? growFlat(face, borders, distance) : growSurface(face, borders, distance);
    if (grown.status == Velt::Ok)
      return grown;
  }

  // The strips share no edges with the sheet yet; sewing joins those that lie within this
  // tolerance.
  BRepBuilderAPI_Sewing sewing(1e-5);
  for (const TopoDS_Shape& face : faces)
    sewing.Add(face);
  for (const Made& made : strips.made)
    sewing.Add(made.what);
  sewing.Perform();
  Outcome result;
  result.shape = bodyForm(sewing.SewedShape());
  result.history = new BRepTools_History;
  // Faces and their parts are asked for by different calls. What came through unchanged gets no
  // entry.
  for (const TopAbs_ShapeEnum kind : {TopAbs_FACE, TopAbs_EDGE, TopAbs_VERTEX})
    for (const TopoDS_Shape& old : entitiesOf(sheet, kind))
      if (const TopoDS_Shape now = kind == TopAbs_FACE ? sewing.Modified(old) : sewing.ModifiedSubShape(old);
          !now.IsNull() && !now.IsSame(old))
        result.history->AddModified(old, now);
  for (Made made : strips.made)
  {
    // The records have to name the faces as they are after sewing; their role, index and source
    // stay.
    made.what = sewing.Modified(made.what);
    result.made.push_back(std::move(made));
  }
  return accept(std::move(result), {sheet});
}

}   // namespace kel
