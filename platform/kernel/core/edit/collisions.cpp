#include "collisions.h"

#include "passedSkins.h"

#include "../budget.h"
#include "../restorable.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../spans.h"

#include <TopTools_MapOfShape.hxx>

#include <algorithm>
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
    const bool isNew = std::none_of(faces.begin(), faces.end(), [&](const auto& face) { return old.Contains(face); });
    return !isNew && !looksOut(solid);   // of new ones that is known (soundness.h)
  });
}

}   // namespace

bool facesCollide(const TopoDS_Shape& body, const TopoDS_Shape& before)
{
  const TopTools_MapOfShape old = mapOf(entitiesOf(before, TopAbs_FACE));
  std::vector<TopoDS_Shape> changed, rest;
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    (old.Contains(face) ? rest : changed).push_back(face);
  const TopoDS_Shape fresh = compoundOf(changed);
  return crossesItself(fresh, kBlendShare) || crossEachOther(fresh, compoundOf(rest), false);
}

Check soundEdit(const TopoDS_Shape& before)
{
  constexpr double kStepsPerSpan = 150;   // several looks at the whole body
  Budget::ofOperation().allowFor(countSpansPassed(before), kStepsPerSpan);
  return [before, given = std::make_shared<Restorable>(before)](Outcome result) {
    result = accept(std::move(result), {before});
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
