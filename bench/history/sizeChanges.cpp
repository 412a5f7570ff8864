/*
 * Builds a drilled and pinned plate with recorded history, then times how long the solid takes to
 * follow when one cylinder's radius changes, once by setting it directly and once by dragging a
 * grip. The same booleans done from scratch by the bare engine give the measure. One index
 * identifies a cylinder throughout: it selects its place, decides between union and subtraction,
 * and picks its node in the history. The plate must therefore be complete before the nodes are
 * collected, and these must come in the order in which the cylinders were added.
 */
#include "sizeChanges.h"

#include "../limits.h"
#include "../timing.h"
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbOpen.h"
#include "dbServices.h"
#include "evalGraph.h"
#include "giGripSession.h"
#include "solhist/dbShHistory.h"
#include "solhist/nodes/dbShCylinder.h"
#include "solid/dbImp3dSolid.h"

#include <BRepAlgoAPI_Cut.hxx>
#include <BRepAlgoAPI_Fuse.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>

#include <cstdio>

namespace {

constexpr int count = 39, perRow = 8;
constexpr double radius = 3;

VxGeVector3d placeOf(int i)
{
  // The division is done in integers before the multiplication, so it yields the row. Cylinder 0
  // lies at (-42, -24) and cylinder 38 at (30, 24). With a pitch of 12 and a radius of 3, none
  // touch.
  return {i % perRow * 12.0 - 42, i / perRow * 12.0 - 24, 0};
}

// Recording is switched on before the caller creates any geometry, so the first shape becomes a
// step as well. The solid stays open, and the caller has to close it.
VxDbObjectId posted(VxDbDatabase& drawing, VxDb3dSolid& solid)
{
  vxdbPostToDb(&solid, &drawing);
  solid.setRecordHistory(true);
  return solid.objectId();
}

VxDbObjectId plate(VxDbDatabase& drawing)
{
  auto* const plate = new VxDb3dSolid;
  const VxDbObjectId id = posted(drawing, *plate);
  plate->createBox(100, 64, 10);
  for (int i = 0; i < count; ++i)
  {
    auto* const tool = new VxDb3dSolid;
    posted(drawing, *tool);
    tool->createFrustum(20, radius, radius, radius);
    tool->transformBy(VxGeMatrix3d::translation(placeOf(i)));
    // Even numbers become pins and odd ones holes; byEngine must use the same rule. A failure is
    // printed, and the loop goes on.
    if (plate->booleanOper(i % 2 ? VxDb::kBoolSubtract : VxDb::kBoolUnite, tool))
      std::printf("step %d failed\n", i);
    tool->close();
  }
  plate->close();
  return id;
}

// Returns the ids of the cylinder steps, or an empty array if the history cannot be opened. Boxes
// and booleans are skipped because the cast gives null for them.
VxArray<VxDbObjectId> cylindersOf(const VxDbObjectId& solid)
{
  VxArray<VxDbObjectId> cylinders;
  VxDbObjectId id;
  VxDbObjectPointer<VxDb3dSolid>(solid)->imp()->getHistoryId(id);
  const VxDbObjectPointer<VxDbShHistory> history(id);
  VxDbEvalGraph* graph = nullptr;
  VxArray<VxDbEvalNodeId> nodes;
  if (!history || history->openGraph(VxDb::kForRead, graph))
    return cylinders;
  graph->getAllNodes(nodes);
  for (const VxDbEvalNodeId node : nodes)
  {
    VxDbObject* step = nullptr;
    if (graph->getNode(node, VxDb::kForRead, step))
      continue;
    if (VxDbShCylinder::cast(step))
      cylinders.append(step->objectId());
    // Steps and graph are closed again because changeSizes later opens the cylinders for writing.
    step->close();
  }
  graph->close();
  return cylinders;
}

void byEngine()
{
  TopoDS_Shape made = BRepPrimAPI_MakeBox(gp_Pnt(-50, -32, -5), 100, 64, 10);
  for (int i = 0; i < count; ++i)
  {
    const VxGeVector3d place = placeOf(i);
    // Starting at z = -10 with height 20, the cylinder extends 5 beyond the plate on both sides,
    // like the frustums in plate().
    const TopoDS_Shape tool =
      BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(place.x, place.y, -10), gp::DZ()), radius, 20).Shape();
    made = i % 2 ? BRepAlgoAPI_Cut(made, tool).Shape() : BRepAlgoAPI_Fuse(made, tool).Shape();
  }
}

// Drags the grip at the foot of a cylinder, so that each sample gives the cylinder another radius. Returns the time for
// one sample.
double drag(const VxDbObjectId& solid, const VxArray<VxDbObjectId>& cylinders, int step)
{
  const Int64 node = VxDbObjectPointer<VxDbShCylinder>(cylinders[step])->nodeId();
  const VxGiViewport view = VxGiViewport::along({1, 1, 1}, {0, 0, 1}, 0.01);
  VxArray<VxDbFullSubentPath> path;
  path.append(VxDbFullSubentPath(solid, VxDbSubentId(VxDb::kClassSubentType, node, VxDbShHistoryNode::desc())));
  VxGripSession session(path, &view);
  // The grip is sought at the original radius, for step 0 at (-42, -21, -10). Earlier changes
  // shrank the cylinder by less than 0.02, well within the tolerance of 0.1.
  const VxGePoint3d foot = VxGePoint3d::kOrigin + placeOf(step) + VxGeVector3d(0, radius, -10);
  int grip = 0;
  while (grip < session.grips().length() && !session.grips()[grip]->point.isEqualTo(foot, VxGeTol(0.1, 0.1)))
    ++grip;
  double growth = 0;
  // The first sample is sent here, outside the timing. Any failure returns a time so large that
  // the limit breaks.
  if (grip == session.grips().length() || session.pick(grip) || session.drag({0, growth -= 1e-3, 0}))
    return 1e9;
  // The offset goes on from -0.002 to -0.006, so no sample repeats the one before.
  return shortestOf(5, [&] { session.drag({0, growth -= 1e-3, 0}); });
}

}   // namespace

void changeSizes()
{
  VxDbDatabase drawing;
  auto& host = **VxDbHostApplicationServices::getRefPtr();
  host.setWorkingDatabase(&drawing);
  const VxDbObjectId solid = plate(drawing);
  const VxArray<VxDbObjectId> cylinders = cylindersOf(solid);
  // Shared by all steps and only ever reduced, so every change sets a radius that the cylinder has
  // not had.
  double size = radius;
  const auto change = [&](int step) {
    size -= 1e-3;
    {
      // The inner block closes the cylinder before the solid is rebuilt from its history.
      const VxDbObjectPointer<VxDbShCylinder> cylinder(cylinders[step], VxDb::kForWrite);
      cylinder->setXRadius(size);
      cylinder->setYRadius(size);
    }
    VxDbObjectPointer<VxDb3dSolid>(solid, VxDb::kForWrite)->imp()->reevaluateHistory(true, nullptr);
  };
  for (const int step : {0, count / 2, count - 1})
  {
    const double first = milliseconds([&] { change(step); }), engine = milliseconds(byEngine);
    const double next = shortestOf(5, [&] { change(step); }), dragged = drag(solid, cylinders, step);
    // The box is step 1, so cylinder 0 is step 2 and cylinder 38 is step 40.
    std::printf("step %d of 40 changed: %.0f ms, again %.0f ms, dragged %.0f ms, engine %.0f ms\n", step + 2, first,
                next, dragged, engine);
    expectAtMost(0.4, "changed step against the engine's booleans", first / engine);
    expectAtMost(0.4, "sample of a drag against them", dragged / engine);
  }
  // The drawing is destroyed on return, so the host must not keep pointing to it.
  host.setWorkingDatabase(nullptr);
}
