/*
 * Checks the result of an edit for faces that have run into or past each other, and drops skins
 * that a changed one has passed. soundEdit makes the check that edits run their results through:
 * general soundness first, then isTurnedInsideOut and facesCollide, and on success
 * withoutSkinsPassed. Faces count as old when they are also in the body before the edit; the rest
 * are new, and the tests are limited to what these may have done. A result that fails has the body
 * restored before it is returned.
 */
#include "collisions.h"

#include "descent.h"

#include "../budget.h"
#include "../restorable.h"
#include "../shape/places.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../spans.h"

#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <functional>
#include <memory>
#include <vector>

namespace kel {

namespace {

// A face may also pass those behind it without touching any, far aside. Then those that stay do not tell which side is outside.
bool isTurnedInsideOut(const TopoDS_Shape& body, const TopoDS_Shape& before)
{
  const TopTools_MapOfShape old = mapOf(entitiesOf(before, TopAbs_FACE));
  const std::vector<TopoDS_Shape> solids = entitiesOf(body, TopAbs_SOLID);
  return std::any_of(solids.begin(), solids.end(), [&](const TopoDS_Shape& solid) {
    const std::vector<TopoDS_Shape> faces = entitiesOf(solid, TopAbs_FACE);
    // At least one old face is needed, since its side is known from before and shows whether the
    // skin has turned.
    const bool isNew = std::none_of(faces.begin(), faces.end(), [&](const auto& face) { return old.Contains(face); });
    return !isNew && !looksOut(solid);   // of new ones that is known (soundness.h)
  });
}

Bnd_Box boxOfChange(const Shapes& before, const Shapes& after)
{
  // Lost and new faces both count, so the box spans where the skin was and where it is now. Faces
  // present in both are left out.
  const TopTools_MapOfShape old = mapOf(before), now = mapOf(after);
  Bnd_Box box;
  for (const TopoDS_Shape& face : before)
    if (!now.Contains(face))
      box.Add(boxOf(face));
  for (const TopoDS_Shape& face : after)
    if (!old.Contains(face))
      box.Add(boxOf(face));
  return box;
}

TopoDS_Shape solidOf(const TopoDS_Shape& solid, Shapes::const_iterator skin, Shapes::const_iterator end)
{
  TopoDS_Shape some = solid.EmptyCopied();
  for (; skin != end; ++skin)
    BRep_Builder().Add(some, *skin);
  return some;
}

}   // namespace

TopoDS_Shape withoutSkinsPassed(const TopoDS_Shape& body, const TopoDS_Shape& before)
{
  // With a single skin there is no other that could have been passed.
  if (!hasEntities(body, TopAbs_SOLID) || entitiesOf(body, TopAbs_SHELL).size() == 1)
    return body;
  const Shapes old = entitiesOf(before, TopAbs_FACE);
  const TopTools_MapOfShape known = mapOf(old);
  const Bnd_Box change = boxOfChange(old, entitiesOf(body, TopAbs_FACE));
  const auto isChanged = [&](const TopoDS_Shape& part) {
    const Shapes faces = entitiesOf(part, TopAbs_FACE);
    return !std::all_of(faces.begin(), faces.end(), [&](const TopoDS_Shape& face) { return known.Contains(face); });
  };
  // One corner speaks for the whole skin. That holds only while no skin crosses another, which is
  // why soundEdit calls facesCollide before this.
  const auto placeOf = [](const TopoDS_Shape& skin, const Locator& solids) {
    return solids.locate(BRep_Tool::Pnt(TopoDS::Vertex(TopExp_Explorer(skin, TopAbs_VERTEX).Current())));
  };
  Shapes changed = entitiesOf(body, TopAbs_SOLID), left;
  changed.erase(std::remove_if(changed.begin(), changed.end(), std::not_fn(isChanged)), changed.end());
  const Locator material(compoundOf(changed));

  bool isAnyPassed = false;
  for (const TopoDS_Shape& part : partsOf(body))
  {
    // Only those that have changed may have passed others.
    Shapes skins = part.ShapeType() == TopAbs_SOLID ? entitiesOf(part, TopAbs_SHELL) : Shapes();
    // Changed skins come first, from begin to others, and are never dropped themselves. They alone
    // form the solid against which the unchanged ones are placed.
    const auto others = std::partition(skins.begin(), skins.end(), isChanged);
    const Locator around(others == skins.begin() ? TopoDS_Shape() : solidOf(part, skins.begin(), others));
    bool isBuried = false;
    // An unchanged skin goes in one of two ways. If it looks out, it bounds a lump, and a lump
    // inside changed material is buried with its whole part. If it looks in, it bounds a hollow,
    // and a hollow outside the changed skin has no material round it any more.
    const auto end = std::remove_if(others, skins.end(), [&](const TopoDS_Shape& skin) {
      if (!mayLieWithin(skin, change))
        return false;
      const bool isLump = looksOut(skin);
      // A skin of a changed solid lies on the border of that material and not in it, so it does
      // not bury itself.
      isBuried |= isLump && placeOf(skin, material) == TopAbs_IN;
      return !isLump && others != skins.begin() && placeOf(skin, around) == TopAbs_OUT;
    });
    isAnyPassed |= isBuried || end != skins.end();
    // A part that lost nothing is passed on as it is and keeps its identity; only the others are
    // put together anew.
    if (!isBuried)
      left.push_back(end == skins.end() ? part : solidOf(part, skins.begin(), end));
  }
  return !isAnyPassed ? body : left.size() == 1 ? left[0] : compoundOf(left);
}

bool facesCollide(const TopoDS_Shape& body, const TopoDS_Shape& before)
{
  const TopTools_MapOfShape old = mapOf(entitiesOf(before, TopAbs_FACE));
  std::vector<TopoDS_Shape> changed, rest;
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    (old.Contains(face) ? rest : changed).push_back(face);
  const TopoDS_Shape fresh = compoundOf(changed);
  // New faces are tested among themselves and against the old ones. Old against old is left out,
  // as the edit has not touched them.
  return crossesItself(fresh, kBlendShare) || crossEachOther(fresh, compoundOf(rest), false);
}

Check soundEdit(const TopoDS_Shape& before)
{
  constexpr double kStepsPerSpan = 150;   // several looks at the whole body
  Budget::ofOperation().allowFor(countSpansPassed(before), kStepsPerSpan);
  // The state of the body is taken when the check is made, before any attempt runs, and copies of
  // the check share it.
  return [before, given = std::make_shared<Restorable>(before)](Outcome result) {
    result = accept(std::move(result), {before});
    // The order matters: the tests for crossing run only on a shape that accept has let through.
    if (result.status == Velt::Ok && (isTurnedInsideOut(result.shape, before) || facesCollide(result.shape, before)))
      result = failure("faces would pass each other");
    if (result.status != Velt::Ok)
      given->restore();
    else
      result.shape = withoutSkinsPassed(result.shape, before);
    return result;
  };
}

}   // namespace kel
