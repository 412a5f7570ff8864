#include "portions.h"

#include "../tolerances.h"
#include "planar.h"
#include "shapes.h"

#include <BRepTools.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Bnd_Box2d.hxx>
#include <Precision.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_OrientedShapeMapHasher.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

#include <algorithm>
#include <optional>

namespace kel {

namespace {

constexpr size_t kHolesAtOnce = 12;

struct Hole
{
  TopoDS_Shape wire;
  double low[2], high[2];
};

bool contains(const Hole& outer, const Hole& inner)
{
  return outer.low[0] <= inner.low[0] && outer.low[1] <= inner.low[1] && outer.high[0] >= inner.high[0] &&
         outer.high[1] >= inner.high[1];
}

// Appends the face, or faces that have its outline and some of its holes each. Holes whose boxes touch may cross, so
// they come into one portion. They are found by a sweep across the face: holes are taken in the order of their near
// sides, and `open` holds the groups that still reach the place where the sweep is.
void appendPortions(const TopoDS_Face& face, std::vector<TopoDS_Shape>& portions)
{
  const TopoDS_Face forward = TopoDS::Face(face.Oriented(TopAbs_FORWARD));
  std::vector<Hole> wires;
  for (TopoDS_Iterator child(forward); child.More(); child.Next())
  {
    if (child.Value().ShapeType() != TopAbs_WIRE)
      return portions.push_back(face);
    wires.push_back({child.Value(), {}, {}});
  }
  if (wires.size() <= kHolesAtOnce + 1)
    return portions.push_back(face);

  // The outline is the widest wire, and has to surround the others.
  for (Hole& wire : wires)
  {
    Bnd_Box2d box;
    BRepTools::AddUVBounds(forward, TopoDS::Wire(wire.wire), box);
    if (box.IsVoid())
      return portions.push_back(face);
    box.Get(wire.low[0], wire.low[1], wire.high[0], wire.high[1]);
  }
  const auto widest = std::max_element(wires.begin(), wires.end(), [](const Hole& a, const Hole& b) {
    return a.high[0] - a.low[0] < b.high[0] - b.low[0];
  });
  std::iter_swap(wires.begin(), widest);
  const Hole outline = wires.front();
  if (!std::all_of(wires.begin(), wires.end(), [&](const Hole& wire) { return contains(outline, wire); }))
    return portions.push_back(face);

  // Holes in the order of their left sides: those whose boxes touch a common strip stand side by side.
  const int across = outline.high[0] - outline.low[0] >= outline.high[1] - outline.low[1] ? 0 : 1;
  std::sort(wires.begin() + 1, wires.end(),
            [=](const Hole& a, const Hole& b) { return a.low[across] < b.low[across]; });

  std::vector<std::vector<const Hole*>> groups;
  std::vector<size_t> open;   // groups that may still touch what follows
  const auto touch = [&](const Hole& a, const Hole& b) {
    return a.low[0] <= b.high[0] && b.low[0] <= a.high[0] && a.low[1] <= b.high[1] && b.low[1] <= a.high[1];
  };
  for (size_t i = 1; i < wires.size(); i++)
  {
    const Hole& hole = wires[i];
    // The hole and all groups that it touches become one.
    std::vector<const Hole*> group = {&hole};
    std::vector<size_t> still;
    for (size_t index : open)
    {
      auto& other = groups[index];
      if (std::any_of(other.begin(), other.end(), [&](const Hole* one) { return touch(*one, hole); }))
      {
        group.insert(group.end(), other.begin(), other.end());
        other.clear();
      }
      else if (std::any_of(other.begin(), other.end(),
                           [&](const Hole* one) { return one->high[across] >= hole.low[across]; }))
        still.push_back(index);
    }
    still.push_back(groups.size());
    groups.push_back(std::move(group));
    open = std::move(still);
  }

  // Groups are filled into portions up to the measure; a larger group is one of its own.
  BRep_Builder builder;
  TopoDS_Shape portion;
  size_t held = 0;
  for (const auto& group : groups)
  {
    if (group.empty())
      continue;
    if (portion.IsNull() || held + group.size() > kHolesAtOnce)
    {
      if (!portion.IsNull())
        portions.push_back(portion);
      portion = forward.EmptyCopied();
      builder.Add(portion, outline.wire);
      held = 0;
    }
    for (const Hole* hole : group)
      builder.Add(portion, hole->wire);
    held += group.size();
  }
  portions.push_back(portion);
}

bool haveSameGround(const TopoDS_Face& one, const TopoDS_Face& other)
{
  TopLoc_Location place, otherPlace;
  if (BRep_Tool::Surface(one, place) == BRep_Tool::Surface(other, otherPlace) && place == otherPlace)
    return true;
  const std::optional<gp_Pln> plane = planeOf(one), otherPlane = planeOf(other);
  return plane && otherPlane && plane->Axis().Direction().IsEqual(otherPlane->Axis().Direction(), kNothing) &&
         plane->Distance(otherPlane->Location()) < Precision::Confusion();
}

// The face without the holes of which nothing has to be examined: they were in one face of the inputs, on the same ground,
// and no new edge comes near them. Null when nothing is new. With one more hole in a plate, or a piece more at its border,
// only the holes around are left.
TopoDS_Shape withoutKnownHoles(const TopoDS_Face& face, const std::vector<TopoDS_Shape>& inputs)
{
  const TopoDS_Shape forward = face.Oriented(TopAbs_FORWARD);
  struct Loop
  {
    TopoDS_Shape wire;
    Bnd_Box box;
    bool isKnown = false;
  };
  std::vector<Loop> loops;
  for (TopoDS_Iterator child(forward); child.More(); child.Next())
  {
    if (child.Value().ShapeType() != TopAbs_WIRE)
      return face;
    loops.push_back({child.Value(), boxOf(child.Value())});
  }
  if (loops.size() <= kHolesAtOnce + 1)
    return face;

  // Which edges have bounded one face of the inputs together.
  NCollection_DataMap<TopoDS_Shape, int, TopTools_OrientedShapeMapHasher> sources;   // of the inputs' edges
  int source = 0;
  for (const TopoDS_Shape& input : inputs)
    for (const TopoDS_Shape& old : entitiesOf(input, TopAbs_FACE))
      if (haveSameGround(TopoDS::Face(forward), TopoDS::Face(old.Oriented(TopAbs_FORWARD))) && ++source)
        for (TopExp_Explorer edge(old.Oriented(TopAbs_FORWARD), TopAbs_EDGE); edge.More(); edge.Next())
          sources.Bind(edge.Current(), source);

  // A loop is known when all its edges come from the same one; the others are new places.
  std::vector<Bnd_Box> fresh;
  for (Loop& loop : loops)
  {
    std::optional<int> only;
    loop.isKnown = true;
    for (TopExp_Explorer edge(loop.wire, TopAbs_EDGE); edge.More(); edge.Next())
    {
      const int* known = sources.Seek(edge.Current());
      if (!known)
        fresh.push_back(boxOf(edge.Current()));
      loop.isKnown &= known && *known == only.value_or(*known);
      if (known)
        only = *known;
    }
  }
  const auto outline = std::max_element(loops.begin(), loops.end(), [](const Loop& a, const Loop& b) {
    return a.box.SquareExtent() < b.box.SquareExtent();
  });
  // The outline always stays, and of the known holes those that a new edge comes near.
  TopoDS_Shape rest = forward.EmptyCopied();
  const BRep_Builder builder;
  builder.Add(rest, outline->wire);
  bool isNew = !outline->isKnown;
  for (const Loop& loop : loops)
  {
    const bool isFar =
      loop.isKnown && std::all_of(fresh.begin(), fresh.end(), [&](const Bnd_Box& box) { return box.IsOut(loop.box); });
    if (&loop == &*outline || isFar)
      continue;
    builder.Add(rest, loop.wire);
    isNew = true;
  }
  return isNew ? rest : TopoDS_Shape();
}

}   // namespace

std::vector<TopoDS_Shape> portionsToExamine(const TopoDS_Face& face, const std::vector<TopoDS_Shape>& inputs)
{
  std::vector<TopoDS_Shape> portions;
  if (const TopoDS_Shape rest = withoutKnownHoles(face, inputs); !rest.IsNull())
    appendPortions(TopoDS::Face(rest), portions);
  return portions;
}

}   // namespace kel
