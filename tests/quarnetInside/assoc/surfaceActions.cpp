// Tests of what surface actions offer only within the module: positions and directions of grips beside edges, and
// whether an action depends on one that has failed.
#include "../../quarnet/assoc/followedCurves.h"

#include "assoc/actions/dbImpAssocEdgeBlendActionBody.h"
#include "assoc/actions/dbImpAssocPatchSurfaceActionBody.h"

namespace {

using Factory = VxDbAssocSurfaceActionFactory;
using SurfaceActions = FollowedCurves;

// Builds small chains of associative surfaces and asks their action bodies where grips belong and
// whether something they depend on has failed. Edges are picked by their midpoint, since their ids
// are not known beforehand: edgeAt searches the body while it is locked and returns a null id if
// no edge fits. Actions are created inside command(), and the tests then look at their bodies.
VxDbSubentId edgeAt(const VxDbObjectId& id, const VxGePoint3d& middle)
{
  const VxDbObjectPointer<VxDbSurface> surface(id);
  VxDbSubentId found;
  for (const auto& edge : VxModeler::Topo::VxKelBody(surface->getLockedKELBody()).getEdges())
    if (edge.getMidPoint().isEqualTo(middle, VxGeTol(1e-6)))
      found = surface->internalSubentId(edge.entity());
  surface->unlockKELBody();
  return found;
}

}   // namespace

TEST_F(SurfaceActions, HandlesBesideEdges)
{
  SurfacePtr corner = square();
  VxDbSurface* apart = nullptr;
  // The wall joins the square along the y axis, which makes the shared edge with midpoint (0, 5,
  // 0) that is blended below.
  ASSERT_EQ(corner->unionWith(surfaceAround({{0, 0, 0}, {0, 10, 0}, {0, 10, 10}, {0, 0, 10}}).get(), apart), 0);
  const VxDbObjectId surface = post(drawing, corner.release()), patch = post(drawing, new VxDbSurface),
                     pipe = post(drawing, tube().release());
  VxArray<VxDbFullSubentPath> edges;
  edges.append(VxDbFullSubentPath(surface, edgeAt(surface, {0, 5, 0})));
  VxDbSubentId rim;
  // The rim is a closed circle, and its midpoint depends on where the edge starts, so both sides
  // are tried and the first hit is kept.
  for (const double x : {-2.0, 2.0})
    rim = rim.isNull() ? edgeAt(pipe, {x, 0, 5}) : rim;
  VxDbObjectId fillet, action;
  command([&] {
    EXPECT_EQ(Factory::createEdgeFilletAction(edges, 2, fillet, true), 0);
    EXPECT_EQ(Factory::createPatchSurfaceAction(patch, pathOf(pipe, rim).edgeRefs(), VxArray<VxDbEdgeRef>(),
                                                VxArray<VxDbVertexRef>(), action, true),
              0);
  });
  VxGePoint3d point;
  VxGeVector3d first, second;
  const VxDbObjectPointer<VxDbAssocEdgeFilletActionBody> blend(VxDbAssocAction::actionBody(fillet));
  EXPECT_EQ(blend->imp()->getEdgeBlendHandleData(0, point, first, second), 0);
  EXPECT_TRUE(point.isEqualTo({0, 5, 0}, VxGeTol(1e-6)));
  EXPECT_NEAR(first.dotProduct(second), 0, 1e-6);
  // The fillet has a single edge, so 0 is the only valid index.
  for (const int outside : {-1, 1})
    EXPECT_EQ(blend->imp()->getEdgeBlendHandleData(outside, point, first, second), Velt::InvalidInput);

  const VxDbObjectPointer<VxDbAssocPatchSurfaceActionBody> over(makerOf(patch));
  EXPECT_EQ(over->imp()->getBulgeHandleData(point, first), 0);
  // The grip sits on the rim, at radius 2 from its centre, and points along the axis of the tube.
  EXPECT_NEAR(point.distanceTo({0, 0, 5}), 2, 1e-6);
  EXPECT_EQ(first, VxGeVector3d::kZAxis);
}

TEST_F(SurfaceActions, AFailureIsFoundAlongTheChain)
{
  const VxDbObjectId line = post(drawing, new VxDbLine({}, {10, 0, 0})), surface = extrude(line);
  VxDbObjectId offsets[2], actions[2];
  for (const int i : {0, 1})
  {
    // These squares only provide surfaces for the actions to fill.
    offsets[i] = post(drawing, square(0, i + 1).release());
    command([&] {
      // The first offset follows the extruded surface and the second follows the first, which
      // gives a chain of three.
      EXPECT_EQ(Factory::createOffsetSurfaceAction(offsets[i], i ? offsets[0] : surface, 1, actions[i], true), 0);
    });
  }
  const auto dependsOnFailure = [&](int i, bool transitively) {
    return VxDbImpAssocSurfaceActionBody::dependsOnActionThatFailedToEvaluate(actions[i], transitively);
  };
  EXPECT_FALSE(dependsOnFailure(1, true));
  // Turns the line upright, which makes the extrusion at the head of the chain fail.
  edit<VxDbLine>(line, [](VxDbLine& line) { line.setEndPoint({0, 0, 10}); });
  EXPECT_TRUE(dependsOnFailure(0, false));
  // The second offset depends directly only on the first, so the failed extrusion is found only
  // when the search goes further up.
  EXPECT_FALSE(dependsOnFailure(1, false));
  EXPECT_TRUE(dependsOnFailure(1, true));
}
