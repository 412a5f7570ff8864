/*
 * Builds bodies from the faces that the wires of a profile sweep over. sweepProfile asks its
 * callback for the sides of each wire; sweptSidesOf can supply them from a patchwork. The sides of
 * a face's wires go to solidInside, which orients them, closes the ends with caps and returns a
 * solid, while those of loose wires stay sheets. All parts end up in one body, which must pass
 * acceptIfSound. Orientation is what ties the steps together: caps, holes and sides must agree
 * before the shell is made.
 */
#include "sweptSides.h"

#include "region.h"

#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../shape/wires.h"

#include <BRep_Builder.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Shell.hxx>
#include <TopoDS_Solid.hxx>
#include <TopoDS_Vertex.hxx>

namespace kel {

namespace {

// Returns the wire at an end of the sides as a border of the cap there, which must use each edge in the opposite
// direction to the side beside it.
TopoDS_Wire forCap(const TopoDS_Shape& line, const SweptSides& sides)
{
  const TopoDS_Wire wire = TopoDS::Wire(line);
  if (wire.IsNull())
    return wire;
  // One edge is enough to decide for the whole wire, because the sides all face the same way.
  const TopoDS_Shape edge = TopoDS_Iterator(wire).Value();
  for (const TopoDS_Shape& face : sides.faces)
    for (TopExp_Explorer use(face, TopAbs_EDGE); use.More(); use.Next())
      if (use.Current().IsSame(edge))
        return use.Current().Orientation() == edge.Orientation() ? TopoDS::Wire(wire.Reversed()) : wire;
  return wire;
}

}   // namespace

SweptSides sweptSidesOf(const TopoDS_Wire& wire, const Patchwork& patchwork)
{
  SweptSides sides;
  for (const auto& side : patchwork.faces)
    sides.faces.insert(sides.faces.end(), side.begin(), side.end());
  TopoDS_Wire first, last;
  if (!patchwork.closedAlong)
  {
    first = patchwork.lineAcross(0);
    last = patchwork.lineAcross(patchwork.faces.front().size());
  }
  const std::vector<TopoDS_Edge> edges = edgesAlong(wire);
  const TopoDS_Vertex start = TopExp::FirstVertex(edges.front(), true);
  // The function outlives this call, so it holds copies of the patchwork, the edges and the start.
  // Any vertex other than the start is taken for the far end of the wire.
  sides.swept = {wire, first, last, [=](const TopoDS_Shape& part) {
                   TopTools_ListOfShape made;
                   if (part.ShapeType() == TopAbs_VERTEX)
                     for (const TopoDS_Edge& rail :
                          part.IsSame(start) ? patchwork.along.front() : patchwork.along.back())
                       made.Append(rail);
                   // The loop does not stop at the first match: an edge that occurs twice in the
                   // wire gets the faces of both its sides.
                   for (size_t i = 0; i < edges.size(); ++i)
                     if (part.IsSame(edges[i]))
                       for (const TopoDS_Face& face : patchwork.faces[i])
                         made.Append(face);
                   return made;
                 }};
  return sides;
}

Outcome solidInside(std::vector<SweptSides> sidesOfWires, const Profile& profile)
{
  Outcome result;
  const BRep_Builder builder{};
  TopoDS_Shell shell;
  builder.MakeShell(shell);

  std::vector<TopoDS_Wire> bottom, top;
  for (SweptSides& sides : sidesOfWires)
  {
    // Both borders must be read before they are cleared below, and while the faces still have the
    // orientation that forCap compares with.
    TopoDS_Wire first = forCap(sides.swept.first, sides), last = forCap(sides.swept.last, sides);
    sides.swept.first = sides.swept.last = {};   // these borders disappear under the caps
    appendMade(sides.swept, profile, result.made);
    // The first wire is the outer one and finds `bottom` empty, so it is never turned. If its area
    // vector is (0, 0, 4) and that of a hole is (0, 0, 1), the product is 4 and the hole is
    // turned.
    if (!bottom.empty() && areaVector(first).Dot(areaVector(bottom.front())) > 0)
    {   // a hole runs the other way
      for (TopoDS_Shape& face : sides.faces)
        face.Reverse();
      // The borders turn along with the faces, or the caps would use their edges in the same
      // direction as the sides.
      first.Reverse();
      last.Reverse();
    }
    if (!first.IsNull())
      bottom.push_back(first);
    if (!last.IsNull())
      top.push_back(last);
    for (const TopoDS_Shape& face : sides.faces)
      builder.Add(shell, face);
  }

  for (const auto& [wires, role] : {std::make_pair(&bottom, Role::bottom), std::make_pair(&top, Role::top)})
  {
    // A closed path has no ends, and an end that is a point needs no cap.
    if (wires->empty())
      continue;
    const TopoDS_Face cap = faceBoundedBy(*wires);
    if (cap.IsNull())
      return failure("an end of the body is not planar");
    builder.Add(shell, cap);
    result.made.push_back({cap, role, 0, 0, {}, role == Role::bottom ? 1 : 2});
  }
  // The builder does not work out whether the shell is closed, so the flag is set by hand.
  shell.Closed(true);
  // The sides may all face inwards, which gives a volume that is not positive. The shell is then
  // tried the other way round, and that second solid is kept without another test.
  for (const bool turned : {false, true})
  {
    TopoDS_Solid solid;
    builder.MakeSolid(solid);
    builder.Add(solid, turned ? shell.Reversed() : shell);
    result.shape = solid;
    if (hasPositiveVolume(solid))
      break;
  }
  return result;
}

Outcome sweepProfile(const Profile& profile, const SidesOfWire& sidesOf)
{
  Outcome result;
  std::vector<TopoDS_Shape> parts;
  for (const TopoDS_Face& face : profile.faces)
  {
    std::vector<SweptSides> sidesOfWires;
    // The order of the wires matters: solidInside takes the first one as the outer border.
    for (TopoDS_Iterator wire(face); wire.More(); wire.Next())
      sidesOfWires.push_back(sidesOf(TopoDS::Wire(wire.Value()), face));
    Outcome solid = solidInside(std::move(sidesOfWires), profile);
    // One face that fails makes the whole sweep fail, and solids already made are dropped.
    if (solid.status != Velt::Ok)
      return solid;
    parts.push_back(solid.shape);
    result.made.insert(result.made.end(), solid.made.begin(), solid.made.end());
  }
  for (const TopoDS_Wire& wire : profile.wires)
  {
    const SweptSides sides = sidesOf(wire, TopoDS_Face());
    appendMade(sides.swept, profile, result.made);
    parts.insert(parts.end(), sides.faces.begin(), sides.faces.end());
  }
  // Solids and loose faces are put together first, so the check for soundness sees the body as a
  // whole.
  result.shape = bodyForm(compoundOf(parts));
  return acceptIfSound(std::move(result));
}

}   // namespace kel
