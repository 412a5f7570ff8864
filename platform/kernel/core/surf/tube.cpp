/*
 * Closes tubes to one solid: their sides and a planar cap at each open end are gathered in a
 * single shell, which is then turned so that its volume is positive. The first tube is the outer
 * one and sets the direction by which the others are turned as holes, so the order of the tubes
 * matters.
 */
#include "tube.h"

#include "region.h"
#include "../solid/shapes.h"

#include <BRep_Builder.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Shell.hxx>
#include <TopoDS_Solid.hxx>

namespace kel {

namespace {

// The wire as a cap must use it: each edge the other way than the side beside it.
TopoDS_Wire forCap(const TopoDS_Wire& wire, const Tube& tube)
{
  if (wire.IsNull())
    return wire;
  // One edge answers for the whole wire, whose edges run on in one direction. A closed shell uses
  // each edge once forward and once reversed.
  const TopoDS_Shape edge = TopoDS_Iterator(wire).Value();
  for (const TopoDS_Shape& face : tube.faces)
    for (TopExp_Explorer use(face, TopAbs_EDGE); use.More(); use.Next())
      if (use.Current().IsSame(edge))
        return use.Current().Orientation() == edge.Orientation() ? TopoDS::Wire(wire.Reversed()) : wire;
  return wire;
}

}  // namespace

CappedTube capped(std::vector<Tube> tubes)
{
  CappedTube result;
  const BRep_Builder builder{};
  TopoDS_Shell shell;
  builder.MakeShell(shell);

  std::vector<TopoDS_Wire> bottom, top;
  for (Tube& tube : tubes) {
    TopoDS_Wire first = forCap(tube.first, tube), last = forCap(tube.last, tube);
    // With area vectors (0,0,4) outside and (0,0,1) for the hole the product is 4, so the hole is
    // turned. Sides and wires turn together, which keeps them opposed along their shared edges.
    if (!bottom.empty() && areaVector(first).Dot(areaVector(bottom.front())) > 0) {  // a hole runs the other way
      for (TopoDS_Shape& face : tube.faces)
        face.Reverse();
      first.Reverse();
      last.Reverse();
    }
    if (!first.IsNull())
      bottom.push_back(first);
    if (!last.IsNull())
      top.push_back(last);
    for (const TopoDS_Shape& face : tube.faces)
      builder.Add(shell, face);
  }

  for (const auto& [wires, cap] : {std::make_pair(&bottom, &result.bottom), std::make_pair(&top, &result.top)}) {
    if (wires->empty())
      continue;
    *cap = faceWithin(*wires);
    // A single end that no plane holds gives up the whole result, sides included.
    if (cap->IsNull())
      return {};
    builder.Add(shell, *cap);
  }
  shell.Closed(true);
  // A shell that faces inward measures negative, say -8 for a cube of side 2, and is then taken
  // reversed.
  for (const bool turned : {false, true}) {
    TopoDS_Solid solid;
    builder.MakeSolid(solid);
    builder.Add(solid, turned ? shell.Reversed() : shell);
    result.solid = solid;
    if (volumeOf(solid) > 0)
      break;
  }
  return result;
}

}  // namespace kel
