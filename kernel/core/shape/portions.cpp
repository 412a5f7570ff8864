#include "portions.h"

#include "disjointSets.h"
#include "facePatch.h"
#include "planar.h"
#include "shapes.h"

#include "../tolerances.h"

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
#include <map>
#include <optional>

namespace kel {

namespace {

constexpr size_t kHolesAtOnce = 12;

struct Loop
{
  TopoDS_Shape wire;
  double low[2], high[2];   // in the parameters of the face

  bool surrounds(const Loop& other) const
  {
    return low[0] <= other.low[0] && low[1] <= other.low[1] && high[0] >= other.high[0] && high[1] >= other.high[1];
  }
  bool touches(const Loop& other) const
  {
    return low[0] <= other.high[0] && other.low[0] <= high[0] && low[1] <= other.high[1] && other.low[1] <= high[1];
  }
};

// Returns the loops of a face, the outer one first. Empty if this does not surround the others, or if the face contains anything
// but loops.
std::vector<Loop> loopsOf(const TopoDS_Face& forward)
{
  std::vector<Loop> loops;
  for (TopoDS_Iterator child(forward); child.More(); child.Next())
  {
    Bnd_Box2d box;
    if (child.Value().ShapeType() == TopAbs_WIRE)
      BRepTools::AddUVBounds(forward, TopoDS::Wire(child.Value()), box);
    if (box.IsVoid())
      return {};
    Loop& loop = loops.emplace_back();
    loop.wire = child.Value();
    box.Get(loop.low[0], loop.low[1], loop.high[0], loop.high[1]);
  }
  const auto widest = std::max_element(loops.begin(), loops.end(), [](const Loop& a, const Loop& b) {
    return a.high[0] - a.low[0] < b.high[0] - b.low[0];
  });
  std::iter_swap(loops.begin(), widest);
  const bool isOutline =
    std::all_of(loops.begin(), loops.end(), [&](const Loop& loop) { return loops[0].surrounds(loop); });
  return isOutline ? loops : std::vector<Loop>();
}

// Returns groups of holes whose boxes touch, directly or through others, by the index of their first hole. The holes are sorted
// along the longer side of the face, so that each is only compared with those that begin before it ends.
std::map<int, std::vector<const Loop*>> groupsOf(const Loop& outline, std::vector<Loop>& holes)
{
  const int along = outline.high[0] - outline.low[0] >= outline.high[1] - outline.low[1] ? 0 : 1;
  std::sort(holes.begin(), holes.end(), [=](const Loop& a, const Loop& b) { return a.low[along] < b.low[along]; });
  DisjointSets sets(holes.size());
  for (size_t i = 0; i < holes.size(); ++i)
    for (size_t k = i + 1; k < holes.size() && holes[k].low[along] <= holes[i].high[along]; ++k)
      if (holes[i].touches(holes[k]))
        sets.join(int(i), int(k));
  std::map<int, std::vector<const Loop*>> groups;
  for (size_t i = 0; i < holes.size(); ++i)
    groups[sets.setOf(int(i))].push_back(&holes[i]);
  return groups;
}

// Returns the face itself, or several with its outer loop and some of its holes each. Groups of holes are added up to kHolesAtOnce;
// a larger group gets a face of its own.
std::vector<TopoDS_Shape> inPortions(const TopoDS_Face& face)
{
  const TopoDS_Face forward = TopoDS::Face(face.Oriented(TopAbs_FORWARD));
  if (forward.NbChildren() <= int(kHolesAtOnce) + 1)
    return {face};
  std::vector<Loop> holes = loopsOf(forward);
  if (holes.empty())
    return {face};
  const Loop outline = holes.front();
  holes.erase(holes.begin());

  const BRep_Builder builder;
  std::vector<TopoDS_Shape> portions;
  size_t held = 0;
  for (const auto& [first, group] : groupsOf(outline, holes))
  {
    if (portions.empty() || held + group.size() > kHolesAtOnce)
    {
      portions.push_back(forward.EmptyCopied());
      builder.Add(portions.back(), outline.wire);
      held = 0;
    }
    for (const Loop* hole : group)
      builder.Add(portions.back(), hole->wire);
    held += group.size();
  }
  return portions;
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

// Returns the face without the holes that need no check. These were in one face of an input, on the same surface, and no new edge
// comes near them or has passed them. Null if nothing is new. If a plate gets one more hole, or its border changes somewhere, only
// the holes around are left.
TopoDS_Shape withoutKnownHoles(const TopoDS_Face& face, const std::vector<TopoDS_Shape>& inputs)
{
  const TopoDS_Shape forward = face.Oriented(TopAbs_FORWARD);
  struct Border
  {
    TopoDS_Shape wire;
    Bnd_Box box;
    bool isKnown = false;
  };
  std::vector<Border> loops;
  for (TopoDS_Iterator child(forward); child.More(); child.Next())
  {
    if (child.Value().ShapeType() != TopAbs_WIRE)
      return face;
    loops.push_back({child.Value(), boxOf(child.Value())});
  }
  if (loops.size() <= kHolesAtOnce + 1)
    return face;

  // Note which face of the inputs each edge has bounded.
  NCollection_DataMap<TopoDS_Shape, int, TopTools_OrientedShapeMapHasher> sources;   // number of that face
  int source = 0;
  for (const TopoDS_Shape& input : inputs)
    for (const TopoDS_Shape& old : entitiesOf(input, TopAbs_FACE))
      if (haveSameGround(TopoDS::Face(forward), TopoDS::Face(old.Oriented(TopAbs_FORWARD))) && ++source)
        for (TopExp_Explorer edge(old.Oriented(TopAbs_FORWARD), TopAbs_EDGE); edge.More(); edge.Next())
          sources.Bind(edge.Current(), source);

  // A loop is known if all its edges come from the same face. All other edges are new.
  std::vector<Bnd_Box> fresh;
  for (Border& loop : loops)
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
  const auto outline = std::max_element(loops.begin(), loops.end(), [](const Border& a, const Border& b) {
    return a.box.SquareExtent() < b.box.SquareExtent();
  });
  // Keep the outer loop, all new holes, and those old holes that a new edge comes near.
  TopoDS_Shape rest = forward.EmptyCopied();
  const BRep_Builder builder;
  builder.Add(rest, outline->wire);
  bool isNew = !outline->isKnown;
  std::vector<TopoDS_Shape> far;
  for (const Border& loop : loops)
  {
    const bool isFar =
      loop.isKnown && std::all_of(fresh.begin(), fresh.end(), [&](const Bnd_Box& box) { return box.IsOut(loop.box); });
    if (&loop == &*outline)
      continue;
    if (isFar)
      far.push_back(loop.wire);
    else
      builder.Add(rest, loop.wire);
    isNew |= !isFar;
  }
  if (!isNew)
    return {};
  // Also keep old holes that are outside now: a border that has moved past a hole may end up far from it.
  const FacePatch ground(TopoDS::Face(rest));
  const auto isInside = [&](const TopoDS_Shape& hole) {
    const auto foot = ground.foot(BRep_Tool::Pnt(TopoDS::Vertex(entitiesOf(hole, TopAbs_VERTEX)[0])));
    return foot && ground.contains(*foot);
  };
  far.erase(std::remove_if(far.begin(), far.end(), isInside), far.end());
  for (const TopoDS_Shape& hole : far)
    builder.Add(rest, hole);
  return rest;
}

}   // namespace

std::vector<TopoDS_Shape> portionsToExamine(const TopoDS_Face& face, const std::vector<TopoDS_Shape>& inputs)
{
  const TopoDS_Shape rest = withoutKnownHoles(face, inputs);
  return rest.IsNull() ? std::vector<TopoDS_Shape>() : inPortions(TopoDS::Face(rest));
}

}   // namespace kel
