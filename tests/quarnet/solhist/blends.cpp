// Tests of fillets and chamfers as steps of a history. They must follow changes of the steps before them.
#include "../modelledSolids.h"
#include "../naming/namedSolids.h"
#include "recordedSolids.h"

#include "dbUndo.h"
#include "solhist/nodes/dbShChamfer.h"
#include "solhist/nodes/dbShFillet.h"
#include "solhist/nodes/dbShSubentDisplay.h"
#include "solhist/primitiveIndex.h"
#include "surfaces/options/dbSweepOptions.h"
#include "throughFile.h"

namespace {

// Returns the volume that a fillet removes along an edge between perpendicular faces.
double fillet(double length, double radius)
{
  return (1 - M_PI / 4) * radius * radius * length;
}

class Blends : public RecordedSolids
{
protected:
  static Velt::ErrorStatus round(const VxDbObjectId& solid, const VxGePoint3d& edge, double radius)
  {
    const VxDbObjectPointer<VxDb3dSolid> opened(solid, VxDb::kForWrite);
    VxArray<double> radii, none;
    radii.append(radius);
    return opened->filletEdges(edgesAt(*opened.object(), &edge), radii, none, none);
  }
  template<class Step, class Change>
  static void change(const VxDbObjectId& solid, int step, const Change& edit)
  {
    {
      const VxDbObjectPointer<Step> node(stepsOf(solid)[step], VxDb::kForWrite);
      ASSERT_TRUE(node);
      edit(*node.object());
    }
    EXPECT_EQ(rebuild(solid), 0);
  }
  // Makes the change in drawings that are read from a binary and a text file, and in this drawing, where it is also undone and
  // redone.
  template<class Change>
  void expectAnywhere(const VxDbObjectId& solid, double before, double after, const Change& change)
  {
    for (const bool isText : {false, true})
    {
      VxDbDatabase read(false);
      ASSERT_EQ(throughFile(*drawing, file(isText ? "anywhere.dxf" : "anywhere.dwg"), isText, read), 0);
      const VxDbObjectId there = counterpart(read, solid);
      change(there);
      EXPECT_NEAR(volumeAt(there), after, 1e-3);
    }
    vxdbBeginUndoGroup(drawing.get());
    change(solid);
    vxdbEndUndoGroup(drawing.get());
    EXPECT_NEAR(volumeAt(solid), after, 1e-3);
    EXPECT_EQ(vxdbUndo(drawing.get()), 0);
    EXPECT_NEAR(volumeAt(solid), before, 1e-3);
    EXPECT_EQ(vxdbRedo(drawing.get()), 0);
    EXPECT_EQ(rebuild(solid), 0);
    EXPECT_NEAR(volumeAt(solid), after, 1e-3);
  }
};

const VxGePoint3d upperEdge(5, 0, 5);   // of a cube of side 10, between the faces with normals +x and +z

TEST_F(Blends, filletFollows)
{
  const VxDbObjectId cube = box(10, 10, 10);
  ASSERT_EQ(round(cube, upperEdge, 1), 0);
  EXPECT_EQ(stepsOf(cube).length(), 2);
  EXPECT_NEAR(volumeAt(cube), 1000 - fillet(10, 1), 1e-6);
  {
    VxGePoint3d point;
    VxGeVector3d first, second;
    const VxDbObjectPointer<VxDbShFillet> step(stepsOf(cube)[1]);
    ASSERT_TRUE(step);
    EXPECT_EQ(step->getFilletHandleData(1, point, first, second), Velt::InvalidInput);
    EXPECT_EQ(step->getFilletHandleData(0, point, first, second), 0);
    EXPECT_LT(point.distanceTo(upperEdge), 1e-9);
    EXPECT_EQ(first + second, VxGeVector3d(-1, 0, -1));
  }
  change<VxDbShBox>(cube, 0, [](VxDbShBox& box) { box.setWidth(20); });
  EXPECT_NEAR(volumeAt(cube), 2000 - fillet(20, 1), 1e-6);
  change<VxDbShFillet>(cube, 1, [](VxDbShFillet& step) { step.setRadius(2); });
  EXPECT_NEAR(volumeAt(cube), 2000 - fillet(20, 2), 1e-6);

  // Scaling the solid by 2 also scales the radius, which files keep.
  VxDbObjectPointer<VxDb3dSolid>(cube, VxDb::kForWrite)->transformBy(VxGeMatrix3d::scaling(2));
  EXPECT_EQ(rebuild(cube), 0);
  EXPECT_NEAR(volumeAt(cube), 8 * (2000 - fillet(20, 2)), 1e-5);
  for (const bool isText : {false, true})
  {
    VxDbDatabase read(false);
    const VxString path = file(isText ? "blend.dxf" : "blend.dwg");
    ASSERT_EQ(throughFile(*drawing, path, isText, read), 0);
    const VxDbObjectId there = counterpart(read, cube);
    change<VxDbShFillet>(there, 1, [](VxDbShFillet& step) { step.setRadius(2); });
    EXPECT_NEAR(volumeAt(there), 16000 - fillet(40, 2), 1e-5);
  }
}

// Both fillets are one face until one of them gets another radius. A third one, at the end of the second, must survive that.
TEST_F(Blends, filletThatContinuesAnEarlierOne)
{
  const VxDbObjectId bar = box(10, 10, 10), added = box(10, 10, 10);
  ASSERT_EQ(VxDbObjectPointer<VxDb3dSolid>(added, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({0, 10, 0})),
            0);
  ASSERT_EQ(round(bar, upperEdge, 2), 0);
  ASSERT_EQ(combine(bar, VxDb::kBoolUnite, added), 0);
  ASSERT_EQ(round(bar, {5, 10, 5}, 2), 0);
  const KelOwner<BODY> joined = copyOf<BODY>(VxDbObjectPointer<VxDb3dSolid>(bar)->getLockedKELBody());
  EXPECT_EQ(VxModeler::Topo::VxKelBody(joined.get()).getFaces().size(), 7u);
  const auto atEnd = [](double radius) {
    return VxGePoint3d(5 - radius * (1 - M_SQRT1_2), 15, 5 - radius * (1 - M_SQRT1_2));
  };
  ASSERT_EQ(round(bar, atEnd(2), 0.5), 0);
  const int later = stepsOf(bar).length() - 2;
  for (const double radius : {1.5, 2.})
  {
    change<VxDbShFillet>(bar, later, [&](VxDbShFillet& step) { step.setRadius(radius); });
    EvaluationLog log;
    EXPECT_EQ(rebuild(bar, &log), 0);
    EXPECT_EQ(log.calls.find("failed"), std::string::npos) << log.calls;
  }
}

// The notch in the cone leaves two edges between the same faces. Only the side on which they lie distinguishes them.
TEST_F(Blends, filletsOfSymmetricBodiesStayAtTheirEdgeInAMirror)
{
  const VxDbObjectPointer<VxDb3dSolid> solid(post(*drawing, new VxDb3dSolid), VxDb::kForWrite);
  VxDb3dSolid step;
  ASSERT_EQ(solid->setRecordHistory(true), 0);
  ASSERT_EQ(solid->createFrustum(10, 5, 5, 4), 0);
  ASSERT_EQ(step.createBox(20, 4, 4), 0);
  ASSERT_EQ(step.transformBy(VxGeMatrix3d::translation({0, 5, 5})), 0);
  ASSERT_EQ(solid->booleanOper(VxDb::kBoolSubtract, &step), 0);
  const auto middle = [&] {
    double volume = 0, moments[3], products[3], principalMoments[3], radii[3];
    VxGePoint3d centroid;
    VxGeVector3d axes[3];
    VxDbExtents extents;
    EXPECT_EQ(solid->getMassProp(volume, centroid, moments, products, principalMoments, axes, radii, extents), 0);
    return centroid;
  };
  const auto rebuildMirrored = [&](const VxGeVector3d& across) {
    ASSERT_EQ(solid->transformBy(VxGeMatrix3d::mirroring(VxGePlane({}, across))), 0);
    ASSERT_EQ(solid->imp()->reevaluateHistory(true, nullptr), 0);
  };
  const auto roundUpright = [&](double side) {
    const VxGePoint3d place(side * std::sqrt(4.1 * 4.1 - 9), middle().y < 0 ? 3 : -3, 4);
    SubentIds edge;
    VxArray<double> radii, none;
    edge.add(edgeThrough(*solid.object(), place));
    radii.append(0.5);
    ASSERT_EQ(solid->filletEdges(edge, radii, none, none), 0);
  };
  roundUpright(1);
  const double aside = middle().x;
  ASSERT_LT(aside, -1e-6);
  rebuildMirrored(VxGeVector3d::kYAxis);
  EXPECT_NEAR(middle().x, aside, 1e-9);
  rebuildMirrored(VxGeVector3d::kXAxis);
  EXPECT_NEAR(middle().x, -aside, 1e-9);

  // A fillet that is made on the mirrored solid must stay at its edge when the solid is mirrored again.
  rebuildMirrored(VxGeVector3d::kXAxis);
  roundUpright(-1);
  EXPECT_NEAR(middle().x, 0, 1e-6);
  rebuildMirrored(VxGeVector3d::kYAxis);
  EXPECT_NEAR(middle().x, 0, 1e-6);
}

// Making a fillet is undone and redone, and so are changes that rebuild it.
TEST_F(Blends, undoneAndRedone)
{
  const VxDbObjectId cube = box(10, 10, 10);
  const auto expectBothWays = [&](double before, double after, const auto& edit) {
    vxdbBeginUndoGroup(drawing.get());
    edit();
    vxdbEndUndoGroup(drawing.get());
    EXPECT_NEAR(volumeAt(cube), after, 1e-6);
    EXPECT_EQ(vxdbUndo(drawing.get()), 0);
    EXPECT_NEAR(volumeAt(cube), before, 1e-6);
    EXPECT_EQ(vxdbRedo(drawing.get()), 0);
    EXPECT_NEAR(volumeAt(cube), after, 1e-6);
    EXPECT_EQ(rebuild(cube), 0);
    EXPECT_NEAR(volumeAt(cube), after, 1e-6);
  };
  expectBothWays(1000, 1000 - fillet(10, 1), [&] { EXPECT_EQ(round(cube, upperEdge, 1), 0); });
  expectBothWays(1000 - fillet(10, 1), 2000 - fillet(20, 1),
                 [&] { change<VxDbShBox>(cube, 0, [](VxDbShBox& box) { box.setWidth(20); }); });
  expectBothWays(2000 - fillet(20, 1), 2000 - fillet(20, 2),
                 [&] { change<VxDbShFillet>(cube, 1, [](VxDbShFillet& step) { step.setRadius(2); }); });
}

TEST_F(Blends, chamferFollows)
{
  const VxDbObjectId cube = box(10, 10, 10);
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(cube, VxDb::kForWrite);
    ASSERT_EQ(
      solid->chamferEdges(edgesAt(*solid.object(), &upperEdge), facesTowards(*solid.object(), {1, 0, 0})[0], 1, 2), 0);
  }
  EXPECT_NEAR(volumeAt(cube), 990, 1e-6);
  change<VxDbShChamfer>(cube, 1, [](VxDbShChamfer& chamfer) { chamfer.setOtherDistance(4); });
  EXPECT_NEAR(volumeAt(cube), 980, 1e-6);
  ASSERT_EQ(VxDbObjectPointer<VxDb3dSolid>(cube, VxDb::kForWrite)->transformBy(VxGeMatrix3d::scaling(2, {})), 0);
  EXPECT_EQ(rebuild(cube), 0);
  EXPECT_NEAR(volumeAt(cube), 8 * 980, 1e-6);
}

// If a step is given new edges or faces and one of them is invalid, it must keep its previous ones.
TEST_F(Blends, InvalidEdgesAndFacesChangeNothing)
{
  const VxDbObjectId cube = box(10, 10, 10);
  const VxGePoint3d otherEdge(-5, 0, 5);
  ASSERT_EQ(round(cube, upperEdge, 1), 0);
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(cube, VxDb::kForWrite);
    ASSERT_EQ(
      solid->chamferEdges(edgesAt(*solid.object(), &otherEdge), facesTowards(*solid.object(), {-1, 0, 0})[0], 1, 2), 0);
    ASSERT_EQ(solid->setSubentColor(facesTowards(*solid.object(), {0, 1, 0})[0], VxCmColor::fromIndex(1)), 0);
  }
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(cube);
    BODY* const body = const_cast<BODY*>(solid->getLockedKELBody());
    VxArray<EDGE*> edges;
    edges.append(VxModeler::Topo::VxKelBody(body).getEdges()[0].entity());
    edges.append(nullptr);
    const VxDbObjectPointer<VxDbShFillet> fillet(stepsOf(cube)[1], VxDb::kForWrite);
    const VxDbObjectPointer<VxDbShChamfer> chamfer(stepsOf(cube)[2], VxDb::kForWrite);
    const VxDbObjectPointer<VxDbShSubentColor> color(stepsOf(cube)[3], VxDb::kForWrite);
    EXPECT_EQ(fillet->setEdges(body, edges), Velt::InvalidInput);
    EXPECT_EQ(chamfer->setEdges(body, edges), Velt::InvalidInput);
    EXPECT_EQ(chamfer->setFace(body, nullptr), Velt::InvalidInput);
    EXPECT_EQ(color->setSubent(body, nullptr, true), Velt::InvalidInput);
    solid->unlockKELBody();
  }
  EXPECT_EQ(rebuild(cube), 0);
  EXPECT_NEAR(volumeAt(cube), 1000 - fillet(10, 1) - 10, 1e-6);
  const VxDbObjectPointer<VxDb3dSolid> solid(cube);
  VxCmColor color;
  EXPECT_EQ(solid->getSubentColor(facesTowards(*solid.object(), {0, 1, 0})[0], color), 0);
  EXPECT_EQ(color.colorIndex(), 1);
}

// A fillet with fewer radii than edges cannot be built, but files must keep it and the other steps.
TEST_F(Blends, AStepThatLacksRadiiLastsInFiles)
{
  const VxDbObjectId cube = box(10, 10, 10);
  ASSERT_EQ(round(cube, upperEdge, 1), 0);
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(cube);
    BODY* const body = const_cast<BODY*>(solid->getLockedKELBody());
    const auto all = VxModeler::Topo::VxKelBody(body).getEdges();
    EXPECT_EQ((VxDbObjectPointer<VxDbShFillet>(stepsOf(cube)[1], VxDb::kForWrite)
                 ->setEdges(body, ::listOf<EDGE*>({all[0].entity(), all[1].entity()}))),
              0);
    solid->unlockKELBody();
  }
  VxDbDatabase read(false);
  ASSERT_EQ(throughFile(*drawing, file("radii.dwg"), false, read), 0);
  EXPECT_EQ(stepsOf(counterpart(read, cube)).length(), 2);
}

TEST_F(Blends, AToolThatWasRoundedAndCutAwayComesBack)
{
  const VxDbObjectId cube = box(10, 10, 10), tool = box(4, 4, 4);
  vxdbBeginUndoGroup(drawing.get());
  EXPECT_EQ(round(tool, {2, 0, 2}, 1), 0);
  EXPECT_EQ((VxDbObjectPointer<VxDb3dSolid>(tool, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({5, 0, 0}))),
            0);
  EXPECT_EQ(combine(cube, VxDb::kBoolSubtract, tool), 0);
  vxdbEndUndoGroup(drawing.get());
  EXPECT_EQ(vxdbUndo(drawing.get()), 0);
  EXPECT_NEAR(volumeAt(cube), 1000, 1e-6);
  EXPECT_NEAR(volumeAt(tool), 64, 1e-6);
  EXPECT_TRUE(extentsOf(tool).maxPoint().isEqualTo({2, 2, 2}, VxGeTol(1e-6)));
}

TEST_F(Blends, aRefusedOneBeginsNoHistory)
{
  const VxDbObjectId cube = box(10, 10, 10, false);
  ASSERT_EQ(VxDbObjectPointer<VxDb3dSolid>(cube, VxDb::kForWrite)->setRecordHistory(true), 0);
  EXPECT_NE(round(cube, upperEdge, 20), 0);
  EXPECT_EQ(stepsOf(cube).length(), 0);
}

// An edge that was picked on a displayed step stands for the parts of it that are left on the solid.
TEST_F(Blends, edgesOfSteps)
{
  const VxDbObjectId cube = box(10, 10, 10), tool = box(4, 4, 20);
  ASSERT_EQ(combine(cube, VxDb::kBoolSubtract, tool), 0);
  const auto blend = [&](int edgeStep, int faceStep) {
    const VxDbObjectPointer<VxDb3dSolid> solid(cube, VxDb::kForWrite);
    SubentIds edges;
    edges.add(PrimitiveIndex::with(edgesAt(*::cube(), &upperEdge)[0], edgeStep));
    const VxDbSubentId face = PrimitiveIndex::with(facesTowards(*::cube(), {1, 0, 0})[0], faceStep);
    return solid->chamferEdges(edges, face, 1, 2);
  };
  EXPECT_EQ(blend(2, 1), Velt::InvalidInput);
  EXPECT_EQ(blend(3, 3), Velt::InvalidInput);
  EXPECT_NEAR(volumeAt(cube), 840, 1e-6);
  EXPECT_EQ(blend(1, 1), 0);
  EXPECT_NEAR(volumeAt(cube), 830, 1e-6);
  change<VxDbShBox>(cube, 0, [](VxDbShBox& box) { box.setWidth(20); });
  EXPECT_NEAR(volumeAt(cube), 2000 - 160 - 20, 1e-6);

  // The picked edge is whole, but the solid has only two parts of it.
  const VxDbObjectId cut = box(10, 10, 10), slot = box(16, 4, 4);
  VxDbObjectPointer<VxDb3dSolid>(slot, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({0, 0, 5}));
  ASSERT_EQ(combine(cut, VxDb::kBoolSubtract, slot), 0);
  {
    SubentIds edges;
    edges.add(PrimitiveIndex::with(edgesAt(*::cube(), &upperEdge)[0], 1));
    VxArray<double> radii, none;
    radii.append(1);
    EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(cut, VxDb::kForWrite)->filletEdges(edges, radii, none, none), 0);
  }
  EXPECT_NEAR(volumeAt(cut), 1000 - 80 - 2 * fillet(3, 1), 1e-6);
}

TEST_F(Blends, allEdges)
{
  // Area that a fillet of radius 1 removes from the cross section of an edge, and volume that it removes at a vertex.
  const double cut = 1 - M_PI / 4, corner = 1 - M_PI / 6;
  const auto expected = [&](double length) { return length * 100 - cut * 4 * (length - 2 + 8 + 8) - 8 * corner; };
  const VxDbObjectId cube = box(10, 10, 10);
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(cube, VxDb::kForWrite);
    VxArray<double> radii, none;
    radii.append(1);
    ASSERT_EQ(solid->filletEdges(edgesAt(*solid.object()), radii, none, none), 0);
  }
  EXPECT_NEAR(volumeAt(cube), expected(10), 1e-3);
  change<VxDbShBox>(cube, 0, [](VxDbShBox& box) { box.setLength(20); });
  EXPECT_NEAR(volumeAt(cube), expected(20), 1e-3);
  // A step whose number of radii does not match its edges makes no fillets.
  change<VxDbShFillet>(cube, 1, [](VxDbShFillet& step) {
    VxArray<double> one;
    one.append(1);
    step.setRadiuses(one);
  });
  EXPECT_NEAR(volumeAt(cube), 2000, 1e-6);
}

// While the tool changes, the name of the edge stands for one edge, for two, for none, and for two again.
TEST_F(Blends, edgeIsCutIntoTwo)
{
  const VxDbObjectId cube = box(10, 10, 10), tool = box(4, 4, 4);
  VxDbObjectPointer<VxDb3dSolid>(tool, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({0, 0, 5}));
  ASSERT_EQ(combine(cube, VxDb::kBoolSubtract, tool), 0);
  const double withSlot = 1000 - 32;
  ASSERT_EQ(round(cube, upperEdge, 1), 0);
  EXPECT_NEAR(volumeAt(cube), withSlot - fillet(10, 1), 1e-6);
  const auto resizeTool = [&](double length, double width) {
    change<VxDbShBox>(cube, 1, [=](VxDbShBox& box) {
      box.setLength(length);
      box.setWidth(width);
    });
  };
  resizeTool(16, 4);
  EXPECT_NEAR(volumeAt(cube), 1000 - 10 * 4 * 2 - 2 * fillet(3, 1), 1e-6);
  resizeTool(16, 12);
  EXPECT_NEAR(volumeAt(cube), 800, 1e-6);
  EvaluationLog log;
  EXPECT_EQ(rebuild(cube, &log), 0);
  EXPECT_NE(log.calls.find("node:20074 failed"), std::string::npos) << log.calls;
  resizeTool(16, 4);
  EXPECT_NEAR(volumeAt(cube), 1000 - 10 * 4 * 2 - 2 * fillet(3, 1), 1e-6);
}

// The groove first ends within the plate. Then it divides the top, which is the base face of both chamfers, into two faces.
TEST_F(Blends, chamferWhoseBaseFaceIsDivided)
{
  const VxDbObjectId plate = box(60, 40, 10), groove = box(8, 30, 4);
  VxDbObjectPointer<VxDb3dSolid>(groove, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({0, 0, 5}));
  ASSERT_EQ(combine(plate, VxDb::kBoolSubtract, groove), 0);
  for (const double side : {1, -1})
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(plate, VxDb::kForWrite);
    const VxGePoint3d edge(30 * side, 0, 5);
    ASSERT_EQ(solid->chamferEdges(edgesAt(*solid.object(), &edge),
                                  facesTowards(*solid.object(), VxGeVector3d::kZAxis)[0], 1, 2),
              0);
  }
  expectAnywhere(plate, 24000 - 8 * 30 * 2 - 2 * 40, 24000 - 8 * 40 * 2 - 2 * 40, [](const VxDbObjectId& solid) {
    change<VxDbShBox>(solid, 1, [](VxDbShBox& box) { box.setWidth(50); });
  });
  VxGePoint3d point;
  VxGeVector3d first, second;
  for (const int step : {3, 4})
    EXPECT_EQ(VxDbObjectPointer<VxDbShChamfer>(stepsOf(plate)[step])->getChamferHandleData(0, point, first, second), 0);
}

// A round bar with a hole across it. The seams of both divide the rims of the hole, and do so in other places after the hole has
// moved aside.
TEST_F(Blends, filletsFollowRimsThatAreDividedElsewhere)
{
  const auto round = [&](double aside) {
    const auto rod = [&](double radius, const VxGeMatrix3d& place) {
      const VxDbObjectId id = post(*drawing, new VxDb3dSolid);
      const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
      EXPECT_EQ(solid->setRecordHistory(true), 0);
      EXPECT_EQ(solid->createFrustum(40, radius, radius, radius), 0);
      EXPECT_EQ(solid->transformBy(place), 0);
      return id;
    };
    const VxDbObjectId bar = rod(10, VxGeMatrix3d::kIdentity);
    const VxDbObjectId drill =
      rod(3, VxGeMatrix3d::translation({0, aside, 0}) * VxGeMatrix3d::rotation(M_PI_2, VxGeVector3d::kYAxis));
    EXPECT_EQ(combine(bar, VxDb::kBoolSubtract, drill), 0);
    const VxDbObjectPointer<VxDb3dSolid> solid(bar, VxDb::kForWrite);
    SubentIds rim;
    const VxModeler::Topo::VxKelBody body(solid->getLockedKELBody());
    for (const auto& edge : body.getEdges())
      if (const VxGePoint3d middle = edge.getMidPoint(); middle.x > 5 && std::abs(middle.z) < 5)
        rim.add(solid->internalSubentId(edge.entity()));
    solid->unlockKELBody();
    VxArray<double> radii, none;
    radii.append(0.5);
    EXPECT_EQ(solid->filletEdges(rim, radii, none, none), 0);
    return bar;
  };
  const VxDbObjectId bar = round(0);
  const double before = volumeAt(bar);
  const auto moveDrill = [](const VxDbObjectId& solid, double aside) {
    change<VxDbShHistoryNode>(solid, 1, [=](VxDbShHistoryNode& drill) {
      drill.transformBy(VxGeMatrix3d::translation({0, aside, 0}));
    });
  };
  expectAnywhere(bar, before, volumeAt(round(0.5)), [&](const VxDbObjectId& solid) { moveDrill(solid, 0.5); });
  moveDrill(bar, -0.5);
  EXPECT_NEAR(volumeAt(bar), before, 1e-3);
}

// Both rims of a hole through a ball lie between the same two faces. The fillet must stay at its own rim when the hole moves: in
// drawings from files, in copies and mirror images, where the seam of the ball may lie elsewhere, and after undo.
TEST_F(Blends, oneOfTwoEqualRims)
{
  const auto bodyOf = [&](const auto& make, const VxGeMatrix3d& place) {
    const VxDbObjectId id = post(*drawing, new VxDb3dSolid);
    const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    EXPECT_EQ(solid->setRecordHistory(true), 0);
    EXPECT_EQ(make(*solid.object()), 0);
    EXPECT_EQ(solid->transformBy(place), 0);
    return id;
  };
  const VxDbObjectId ball = bodyOf([](VxDb3dSolid&solid) { return solid.createSphere(10); }, {}),
                     drill = bodyOf([](VxDb3dSolid&solid) { return solid.createFrustum(40, 3, 3, 3); },
                                    VxGeMatrix3d::translation({0, -0.5, 0}) *
                                      VxGeMatrix3d::rotation(M_PI_2, VxGeVector3d::kYAxis));
  ASSERT_EQ(combine(ball, VxDb::kBoolSubtract, drill), 0);
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(ball, VxDb::kForWrite);
    SubentIds rim;
    VxArray<double> radii, none;
    rim.add(edgeThrough(*solid.object(), {std::sqrt(100 - 2.5 * 2.5), 2.5, 0}));
    radii.append(0.5);
    ASSERT_EQ(solid->filletEdges(rim, radii, none, none), 0);
  }
  const auto moveAround = [](const VxDbObjectId& solid, double way) {
    for (const double aside : {1, -1})
    {
      change<VxDbShHistoryNode>(solid, 1, [=](VxDbShHistoryNode& node) {
        node.transformBy(VxGeMatrix3d::translation({0, aside, 0}));
      });
      VxGePoint3d centre;
      EXPECT_TRUE(BodyOf(solid).topology().getCentroid(centre, 1e-9));
      EXPECT_LT(way * centre.x, -1e-4);
    }
  };
  for (const bool isText : {false, true})
  {
    VxDbDatabase read(false);
    ASSERT_EQ(throughFile(*drawing, file(isText ? "rims.dxf" : "rims.dwg"), isText, read), 0);
    moveAround(counterpart(read, ball), 1);
  }
  const VxDbObjectId copy = post(*drawing, VxDb3dSolid::cast(VxDbObjectPointer<VxDb3dSolid>(ball)->clone()));
  moveAround(copy, 1);
  EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(copy, VxDb::kForWrite)
              ->transformBy(VxGeMatrix3d::mirroring(VxGePlane({}, VxGeVector3d::kXAxis))),
            0);
  moveAround(copy, -1);
  vxdbBeginUndoGroup(drawing.get());
  moveAround(ball, 1);
  vxdbEndUndoGroup(drawing.get());
  EXPECT_EQ(vxdbUndo(drawing.get()), 0);
  moveAround(ball, 1);
}

// Between the turns of the flute, the seam of the drill divides its side, and this edge has no name. So what is known of a vertex
// at its end matches other vertices better. The fillet must be rebuilt on the same rim nevertheless.
TEST_F(Blends, besideAFluteWithMoreThanOneTurn)
{
  const VxDbObjectPointer<VxDb3dSolid> drill(post(*drawing, new VxDb3dSolid), VxDb::kForWrite);
  VxDb3dSolid flute, shank;
  VxDbCircle profile({5, 0, -5}, VxGeVector3d::kZAxis, 0.5);
  VxDbLine path({0, 0, -5}, {0, 0, 5});
  VxDbSweepOptions options;
  options.setTwistAngle(7);
  options.setBasePoint({0, 0, -5});
  ASSERT_EQ(drill->setRecordHistory(true), 0);
  ASSERT_EQ(drill->createFrustum(10, 5, 5, 5), 0);
  ASSERT_EQ(flute.createSweptSolid(&profile, &path, options), 0);
  ASSERT_EQ(drill->booleanOper(VxDb::kBoolSubtract, &flute), 0);
  ASSERT_EQ(shank.createFrustum(5, 5, 5, 5), 0);
  ASSERT_EQ(shank.transformBy(VxGeMatrix3d::translation({0, 0, -7.5})), 0);
  ASSERT_EQ(drill->booleanOper(VxDb::kBoolUnite, &shank), 0);
  const double before = volumeOf(*drill.object());
  SubentIds rim;
  VxArray<double> radii, none;
  rim.add(edgeThrough(*drill.object(), {0, 5, -10}));
  radii.append(0.5);
  ASSERT_EQ(drill->filletEdges(rim, radii, none, none), 0);
  const double after = before - fillet(2 * M_PI * (5 - 0.5 * (10 - 3 * M_PI) / (12 - 3 * M_PI)), 0.5);
  EXPECT_NEAR(volumeOf(*drill.object()), after, 1e-4);
  EXPECT_EQ(imp(drill).reevaluateHistory(true, nullptr), 0);
  EXPECT_NEAR(volumeOf(*drill.object()), after, 1e-4);
}

// The floor of a pocket that two boxes have cut keeps an edge between them, so that either box can still be resized. The fillet
// around the floor must be the same as without this edge.
TEST_F(Blends, theFloorOfAPocketInTwoRuns)
{
  const auto make = [&](bool records, double length) {
    const VxDbObjectId block = box(60, 60, 20, records);
    for (const bool isFirst : {true, false})
    {
      const VxDbObjectId run = isFirst ? box(length, 12, 20, records) : box(12, 40, 20, records);
      VxDbObjectPointer<VxDb3dSolid>(run, VxDb::kForWrite)
        ->transformBy(VxGeMatrix3d::translation(isFirst ? VxGeVector3d(0, -14, 10) : VxGeVector3d(-14, 0, 10)));
      EXPECT_EQ(combine(block, VxDb::kBoolSubtract, run), 0);
    }
    const VxDbObjectPointer<VxDb3dSolid> solid(block, VxDb::kForWrite);
    SubentIds foot;
    for (const auto& edge : VxModeler::Topo::VxKelBody(solid->getLockedKELBody()).getEdges())
      if (const auto faces = edge.getFaces(); edge.getStartPoint().z == 0 && edge.getEndPoint().z == 0)
      {
        VxGeVector3d one, other;
        if (faces[0].isPlanar(nullptr, &one) && faces[1].isPlanar(nullptr, &other) && !one.isParallelTo(other))
          foot.add(solid->internalSubentId(edge.entity()));
      }
    solid->unlockKELBody();
    VxArray<double> radii, none;
    radii.append(1);
    EXPECT_EQ(solid->filletEdges(foot, radii, none, none), 0);
    return block;
  };
  const VxDbObjectId block = make(true, 40);
  EXPECT_NEAR(volumeAt(block), volumeAt(make(false, 40)), 1e-3);
  change<VxDbShBox>(block, 1, [](VxDbShBox& box) { box.setLength(44); });
  EXPECT_NEAR(volumeAt(block), volumeAt(make(false, 44)), 1e-3);
}

#ifndef __SANITIZE_ADDRESS__   // the sanitizer handles these signals itself
// If a fillet ends exactly at a pocket, the engine dereferences a null pointer. The host must not notice that.
TEST_F(Blends, filletUpToAPocket)
{
  const VxDbObjectId block = box(20, 16, 12), pocket = box(3, 5, 7);
  VxDbObjectPointer<VxDb3dSolid>(pocket, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({7, 8, 2}));
  ASSERT_EQ(combine(block, VxDb::kBoolSubtract, pocket), 0);
  ASSERT_EQ(round(block, {0, 8, 6}, 0.5), 0);
  EXPECT_NEAR(volumeAt(block), 20 * 16 * 12 - 3 * 2.5 * 7 - fillet(20, 0.5), 1e-6);
}
#endif

TEST_F(Blends, filletThatDoesNotFit)
{
  const VxDbObjectId cube = box(10, 10, 10);
  const UInt32 before = managerOf(*drawing)->createNewStep(true);
  EXPECT_EQ(round(cube, upperEdge, 11), Velt::NoBlend);
  const UInt32 after = managerOf(*drawing)->createNewStep(true);
  for (UInt32 name = before + 1; name < after; ++name)
    EXPECT_FALSE(managerOf(*drawing)->isValidStep(name)) << "left over";
  EXPECT_NEAR(volumeAt(cube), 1000, 1e-6);
  EXPECT_EQ(stepsOf(cube).length(), 1);
  ASSERT_EQ(round(cube, upperEdge, 3), 0);
  const double rounded = 1000 - fillet(10, 3);
  EXPECT_NEAR(volumeAt(cube), rounded, 1e-6);
  change<VxDbShBox>(cube, 0, [](VxDbShBox& box) { box.setHeight(2); });
  EXPECT_NEAR(volumeAt(cube), 200, 1e-6);
  EvaluationLog log;
  EXPECT_EQ(rebuild(cube, &log), 0);
  EXPECT_EQ(log.calls, "started succeeded started message node:150 failed all:0 ");
  change<VxDbShBox>(cube, 0, [](VxDbShBox& box) { box.setHeight(10); });
  EXPECT_NEAR(volumeAt(cube), rounded, 1e-6);
  EXPECT_EQ(vxdbUndo(drawing.get()), 0);
}

}   // namespace
