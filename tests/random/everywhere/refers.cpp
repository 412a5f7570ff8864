// A body is edited, and each of its faces, edges and vertices is referred to by its persistent name. Then its profile
// is redrawn, and the names must still lead to the right places.
#include "assoc/dbAssocSurfaceActionFactory.h"
#include "edits.h"
#include "outline.h"
#include "references.h"
#include "solhist/nodes/dbShPrimitive.h"
#include "solid/dbImp3dSolid.h"
#include "surfaces/fromSurfaces/dbSurfaceTrimInfo.h"

#include <cmath>

namespace {

// Kinds 1 and 2 share the box below; kinds 3 and 4 work on edges and return before a tool is used.
void editSolid(Stage& on, const VxDbObjectId& id)
{
  const int kind = on.pick(5);
  constexpr const char* names[] = {"drill", "notch", "unite", "round", "bevel"};
  on.say("%s", names[kind]);
  const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
  VxDb3dSolid tool;
  // Angle in radians and distance from the axis: 12 * 0.5 is 6, just under a full turn, and
  // `reach` ends at 3.6.
  const double turn = 0.5 * on.pick(13), reach = 0.4 * on.pick(10);
  switch (kind)
  {
  case 0: tool.createFrustum(20, 0.5, 0.5, 0.5); break;
  case 3: {
    const Parts edges = on.edges(*solid.object(), 1);
    on.attempt({}, [&] { return solid->filletEdges(edges, listOf({0.2}), VxArray<double>(), VxArray<double>()); });
    return;
  }
  case 4: {
    // `edge` is initialised first, because the base of the chamfer has to be a face beside it.
    const Parts edge = on.edges(*solid.object(), 1), base = on.faceBeside(*solid.object(), edge.first());
    on.attempt({}, [&] { return solid->chamferEdges(edge, base.first(), 0.2, 0.3); });
    return;
  }
  default: tool.createBox(0.7, 0.8, 0.9 + 2 * on.pick(5));
  }
  tool.transformBy(VxGeMatrix3d::translation({reach * std::cos(turn), reach * std::sin(turn), double(on.pick(9))}));
  on.attempt({}, [&] { return solid->booleanOper(kind == 2 ? VxDb::kBoolUnite : VxDb::kBoolSubtract, &tool); });
}

// Edits a surface by an action, which repeats the edit whenever the lines of the surface have changed.
void editSurface(Stage& on, const VxDbObjectId& id)
{
  if (on.pick(2) == 0)
  {
    const VxDbObjectPointer<VxDbSurface> surface(id, VxDb::kForWrite);
    on.say("round");
    // A surface without inner edges gives a null first edge and stays as it is.
    if (const Parts edges = on.innerEdges(*surface.object(), 1); !edges.first().isNull())
      surface->filletEdges(edges, 0.2, true);
    return;
  }
  const double turn = 0.5 * on.pick(7), height = 2 + on.pick(4);
  on.say("hole");
  const VxGeVector3d out(std::cos(turn), std::sin(turn), 0);
  // The circle stands 20 away from the axis with its normal pointing outwards, and is projected
  // back along -out onto the surface. It is in the drawing because the action refers to it by its
  // id.
  const VxDbObjectId circle = on.post(std::make_unique<VxDbCircle>(VxGePoint3d(0, 0, height) + out * 20, out, 0.5));
  VxArray<VxDbSurfaceTrimInfo> trims;
  trims.append(VxDbSurfaceTrimInfo());
  trims.last().setTrimInfo(VxDbCompoundObjectId(circle), -out, VxDbSurfaceTrimInfo::kKeepNormalSide);
  VxArray<VxDbObjectId> actions;
  VxDbAssocSurfaceActionFactory::createTrimSurfaceAction(id, trims, false, actions, true);
}

bool moveSomeStep(Stage& on, const VxDbObjectId& id)
{
  // Step 0 is left alone, so two steps are needed: with 3 steps, 1 + pick(2) gives 1 or 2.
  const VxArray<VxDbObjectId> steps = stepsOf(id);
  if (steps.length() < 2)
    return false;
  const int chosen = 1 + on.pick(steps.length() - 1);
  on.say("step %d moved", chosen);
  command(on, [&] {
    const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    // The step is closed again at the end of this `if`, before the history is evaluated.
    if (const VxDbObjectPointer<VxDbShPrimitive> step(steps[chosen], VxDb::kForWrite); step)
      step->transformBy(VxGeMatrix3d::translation({0.31, 0.17, 0.1}));
    solid->imp()->reevaluateHistory(true, nullptr);
  });
  return true;
}

}   // namespace

void refer(Stage& on)
{
  const DrawnBody::Kind kind = DrawnBody::Kind(on.pick(DrawnBody::kinds));
  const bool isSolid = on.pick(2) == 0;
  // At the corners of a path, the kernel divides circular edges.
  Outline outline(on, isSolid, kind != DrawnBody::swept);
  on.say("%s %s of %d corners", DrawnBody::nameOf(kind), isSolid ? "solid" : "surface", outline.count());
  // Reads the outline anew at each call, while the path stays the same, so a redraw changes the
  // profile alone.
  const auto drawn = [&] {
    Lines lines = outline.lines();
    lines.path = pointsOf({{0, 0, 0}, {0, 0, 7}, {0, 2, 12}});
    return lines;
  };
  DrawnBody body(on, kind, isSolid, drawn());
  // A solid gets up to 5 edits, a surface up to 2.
  for (int left = on.pick(isSolid ? 6 : 3); left > 0 && !on.status(); --left)
    command(on, [&] { isSolid ? editSolid(on, body.id()) : editSurface(on, body.id()); });
  if (on.status())
    return;

  References references(on, body.id());
  for (int left = 1 + on.pick(3); left > 0 && on.complaint().empty(); --left)
  {
    // Taken before the change, as follow() will overwrite the places.
    const std::vector<PartLocations> before = references.places();
    // Numbers below Outline::changes are changes of the line; four more kinds of change follow
    // them. A choice that does not suit the body uses up one of the rounds.
    constexpr int stepMoved = Outline::changes, thereAndBack = stepMoved + 1, trimmed = thereAndBack + 1,
                  editedOn = trimmed + 1;
    const int at = on.pick(outline.count()), change = on.pick(editedOn + 1);
    if (change < Outline::changes || (change == trimmed && !isSolid))
    {
      const auto measure = [&] { return on.measured(*VxDbObjectPointer<VxDbEntity>(body.id()).object()); };
      const Measures measures = measure();
      const bool isOther = outline.change(change == trimmed ? Outline::trimmed : Outline::Change(change), at);
      body.redraw(drawn());
      // If the outline reports that nothing changed, redrawing must give the same measures as
      // before.
      if (const std::string difference = isOther ? "" : differenceOf(measure(), measures); !difference.empty())
        on.complain("by the same line: " + difference);
    }
    else if (change == editedOn)
      command(on, [&] {
        // One undo step, even if the edit is refused.
        on.drawing().setPucsorg(on.drawing().pucsorg() + VxGeVector3d(1, 0, 0));
        isSolid ? editSolid(on, body.id()) : editSurface(on, body.id());
      });
    else if (!isSolid || change == trimmed || (change == stepMoved && !moveSomeStep(on, body.id())))
      continue;
    else if (change == thereAndBack)
    {
      // Change a size and change it back. The names of parts that were gone meanwhile must lead to them again.
      const Edit edit = anyStep(on, body.id().handle());
      on.say("and back");
      for (const Change& each : {edit.make, edit.back})
        command(on.drawing(), each);
      references.compare("there and back", before, body.id());
      continue;
    }
    // Has to come first, as it stores the new places that takeBackOrSave() expects after redo and
    // reading.
    references.follow("drawn anew");
    if (on.complaint().empty())
      references.takeBackOrSave(before);
  }
}
