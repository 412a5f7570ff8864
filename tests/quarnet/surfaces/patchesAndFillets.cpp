// Tests of patches, and of surfaces and curves between other surfaces.
#include "../modelledSolids.h"
#include "drawnSurfaces.h"

#include "assocGeomRef.h"
#include "dbPolyline.h"
#include "dbSpline.h"
#include "dbSymbolTables.h"
#include "kernel/gatewayGeometry.h"
#include "surfaces/fromSurfaces/blendCurves.h"
#include "surfaces/fromSurfaces/filletSurfaces.h"
#include "surfaces/fromSurfaces/patchSurfaces.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/profiles/db3dProfileData.h"
#include "surfaces/sweeps/dbExtrudedSurface.h"
#include "throughFile.h"

#include <functional>
#include <tuple>
#include <utility>

namespace {

using Ids = VxArray<VxDbObjectId>;
const Ids none;
const VxGeVector3d up = VxGeVector3d::kZAxis;

class Patches : public SurfacesFromSurfaces
{
protected:
  // Returns the edges of a surface whose midpoint meets the condition.
  static VxDbPathRef edgesOf(const VxDbObjectId& id, const std::function<bool(const VxGePoint3d&)>& isWanted)
  {
    VxArray<VxDbEdgeRef> edges;
    const VxDbObjectPointer<VxDbSurface> surface(id);
    const VxModeler::Topo::VxKelBody body(surface->getLockedKELBody());
    for (const auto& edge : body.getEdges())
      if (isWanted(edge.getMidPoint()))
        edges.append(VxDbEdgeRef(VxDbFullSubentPath(id, surface->internalSubentId(edge.entity()))));
    surface->unlockKELBody();
    return VxDbPathRef(edges);
  }
  static VxDbPathRef pathOf(const Ids& curves)
  {
    VxArray<VxDbEdgeRef> edges;
    for (const VxDbObjectId& curve : curves)
      edges.append(VxDbEdgeRef(VxDbCompoundObjectId(curve), VxDbSubentId(), VxDbSubentId()));
    return VxDbPathRef(edges);
  }
  VxDbObjectId addPoint(const VxGePoint3d& position) { return add(std::make_unique<VxDbPoint>(position)); }
  VxDbPathRef rimOfTube()
  {
    return edgesOf(add(tube()), [](const VxGePoint3d& middle) { return middle.z > 4.9; });
  }
  static double highestOf(const VxDbSurface& surface)
  {
    VxDbExtents box;
    EXPECT_EQ(surface.getGeomExtents(box), 0);
    return box.maxPoint().z;
  }
};

}   // namespace

TEST_F(Patches, FillTheirBoundary)
{
  SurfacePtr plate = square();
  {
    const SolidPtr hole = box(4, 4, 4, {5, 5, 0});
    VxDbSurface* made = nullptr;
    ASSERT_EQ(plate->subtractSolid(hole.get(), made), 0);
  }
  const VxDbPathRef hole = edgesOf(add(std::move(plate)), [](const VxGePoint3d& middle) {
    return middle.distanceTo({5, 5, 0}) < 3;
  });
  const VxDbPathRef rim = rimOfTube(), circle = pathOf(listOf({addCircle({}, 2)}));
  const struct
  {
    const VxDbPathRef& boundary;
    int continuity;
    double bulge, area, highest;
  } cases[] = {
    {circle, 0, 0, 4 * pi, 0}, {hole, 0, 0, 16, 0},      {hole, 1, 0.5, 16, 0},       {hole, 2, 1, 16, 0},
    {rim, 0, 0.5, 4 * pi, 5},  {rim, 1, 0.5, 8 * pi, 7}, {circle, 2, 0.5, 4 * pi, 0},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(&one - cases);
    VxDbSurface* made = nullptr;
    ASSERT_EQ(VxDbSurface::createPatchSurface(one.boundary, none, one.continuity, one.bulge, made), 0);
    const SurfacePtr patch(made);
    EXPECT_NEAR(areaOf(*patch), one.area, 0.01);
    EXPECT_NEAR(highestOf(*patch), one.highest, 0.01);
  }
  double highest = 0;
  for (const double bulge : {0., 0.5, 1.})
  {
    VxDbSurface* made = nullptr;
    ASSERT_EQ(VxDbSurface::createPatchSurface(rim, none, 1, bulge, made), 0);
    const SurfacePtr dome(made);
    EXPECT_GT(highestOf(*dome), highest + 0.5);
    highest = highestOf(*dome);
  }
}

// A patch must be tangent to a vertical wall along its whole rim, whatever the outline.
TEST_F(Patches, StandOnSmoothRims)
{
  const double quarter = std::tan(pi / 8);   // bulge of a quarter circle
  VxDbEllipse ellipse({}, up, {4, 0, 0}, 0.4), narrow({}, up, {4, 0, 0}, 0.05);
  VxDbPolyline slot, rounded;
  for (const auto& [x, y, bulge] : {std::tuple{-4., -1., 0.}, {4., -1., 1.}, {4., 1., 0.}, {-4., 1., 1.}})
    slot.addVertexAt(slot.numVerts(), {x, y}, bulge);
  for (const auto& [x, y, bulge] : {std::tuple{-2., -3., 0.},
                                    {2., -3., quarter},
                                    {3., -2., 0.},
                                    {3., 2., quarter},
                                    {2., 3., 0.},
                                    {-2., 3., quarter},
                                    {-3., 2., 0.},
                                    {-3., -2., quarter}})
    rounded.addVertexAt(rounded.numVerts(), {x, y}, bulge);
  slot.setClosed(true);
  rounded.setClosed(true);
  VxArray<VxGePoint3d> corners;
  for (int i = 0; i < 18; ++i)
  {
    const double angle = i * pi / 9, radius = 4 + 0.8 * std::cos(3 * angle);
    corners.append({radius * std::cos(angle), radius * std::sin(angle), 0});
  }
  VxDbSpline wave(corners);
  ASSERT_EQ(wave.setPeriodicFit(corners, 3, 1e-6, VxGe::kChord), 0);
  // Makes a wall of height 5 over the outline, which widens upwards by this angle, and a tangent patch on its rim.
  const auto coverWall = [&](VxDbEntity& outline, double lean, VxDbExtents& below, VxDbExtents& above) {
    VxDbSweepOptions options;
    options.setDraftAngle(-lean);
    auto wall = std::make_unique<VxDbExtrudedSurface>();
    ASSERT_EQ(wall->createExtrudedSurface(&outline, {0, 0, 5}, options), 0);
    EXPECT_EQ(wall->getGeomExtents(below), 0);
    const VxDbPathRef rim = edgesOf(add(std::move(wall)), [](const VxGePoint3d& middle) { return middle.z > 4.9; });
    VxDbSurface* made = nullptr;
    ASSERT_EQ(VxDbSurface::createPatchSurface(rim, none, 1, 0.5, made), 0);
    const SurfacePtr dome(made);
    EXPECT_EQ(dome->getGeomExtents(above), 0);
  };
  for (VxDbEntity* const outline : listOf<VxDbEntity*>({&ellipse, &narrow, &slot, &rounded, &wave}))
  {
    SCOPED_TRACE(vxToUtf8(outline->isA()->name()));
    VxDbExtents below, above;
    coverWall(*outline, 0, below, above);
    EXPECT_GT(above.maxPoint().z, 6.5);
    EXPECT_NEAR(above.maxPoint().x, below.maxPoint().x, 1e-6);
  }

  // On walls that widen upwards, the patch must first continue outwards, and not fold back into the wall.
  for (const double lean : {0.2, 0.6})
    for (const double ratio : {0.2, 1.})
    {
      VxDbEllipse outline({}, up, {4, 0, 0}, ratio);
      VxDbExtents below, above;
      coverWall(outline, lean, below, above);
      EXPECT_GT(above.maxPoint().x, below.maxPoint().x + 0.01);
      EXPECT_GT(above.maxPoint().z, 8);
      EXPECT_GT(above.minPoint().z, 4.9);
    }
}

TEST_F(Patches, PassThroughConstraints)
{
  const VxDbObjectId above = addPoint({0, 0, 1}), beside = addPoint({1, 0.5, 0.4});
  VxDbObjectId gone = addPoint({0, 0, 50});
  VxDbObjectPointer<VxDbEntity>(gone, VxDb::kForWrite)->erase();
  // An arc of radius 5 across the circle, with its highest point at z = 1.
  const double half = std::asin(0.6);
  const VxDbObjectId arc =
    add(std::make_unique<VxDbArc>(VxGePoint3d(0, 0, -4), VxGeVector3d(0, 1, 0), 5, pi / 2 - half, pi / 2 + half));
  const struct
  {
    double radius;
    Ids constraints;
    std::vector<VxGePoint3d> places;
  } cases[] = {
    {2, listOf({above}), {{0, 0, 1}}},
    {2, listOf({above, beside}), {{0, 0, 1}, {1, 0.5, 0.4}}},
    {2, listOf({gone}), {{0, 0, 0}}},
    {3, listOf({arc}), {{0, 0, 1}, {1.4, 0, 0.8}, {-3, 0, 0}}},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(&one - cases);
    VxDbSurface* made = nullptr;
    ASSERT_EQ(vxdbCreatePatchSurface(listOf({addCircle({}, one.radius)}), one.constraints, made), 0);
    const SurfacePtr patch(made);
    const BODY* const body = patch->getLockedKELBody();
    for (const VxGePoint3d& place : one.places)
    {
      double distance = 9;
      VxGePoint3d nearest;
      EXPECT_EQ(VxDbKel::pointToEntityDistance(*body, place, distance, nearest), 0);
      EXPECT_LT(distance, 0.003);
    }
    patch->unlockKELBody();
  }
}

TEST_F(Patches, Refusals)
{
  const VxDbPathRef rim = rimOfTube(), circle = pathOf(listOf({addCircle({}, 2)}));
  VxDbSurface* made = nullptr;
  for (const bool curveFirst : {false, true})
  {
    VxArray<VxDbEdgeRef> mixed;
    mixed.append((curveFirst ? circle : rim).edgeRefs()[0]);
    mixed.append((curveFirst ? rim : circle).edgeRefs()[0]);
    EXPECT_EQ(VxDbSurface::createPatchSurface(VxDbPathRef(mixed), none, 0, 0, made), Velt::InvalidInput);
  }
  EXPECT_EQ(VxDbSurface::createPatchSurface(VxDbPathRef(), none, 0, 0, made), Velt::InvalidInput);

  struct Impatient : VxDbHostApplicationServices
  {
    bool userBreak(bool) override { return true; }
  } impatient;
  VxDbHostApplicationServices* const before =
    std::exchange(*VxDbHostApplicationServices::getRefPtr(), static_cast<VxDbHostApplicationServices*>(&impatient));
  EXPECT_EQ(VxDbSurface::createPatchSurface(circle, none, 0, 0, made), Velt::Cancelled);
  *VxDbHostApplicationServices::getRefPtr() = before;
  EXPECT_EQ(made, nullptr);

  // At a corner of the boundary no surface can be tangent to both neighbouring faces.
  VxDb3dSolid block;
  ASSERT_EQ(block.createBox(4, 4, 4), 0);
  VxDbSurface* skin = nullptr;
  ASSERT_EQ(VxDbSurface::createFrom(&block, skin), 0);
  SurfacePtr open(skin);
  ASSERT_EQ(open->splitByPlane(VxGePlane({0, 0, 1}, -up), made, skin), 0);
  delete made;
  const VxDbPathRef top =
    edgesOf(add(std::move(open)), [](const VxGePoint3d& middle) { return std::abs(middle.z - 1) < 1e-6; });
  ASSERT_EQ(top.edgeRefs().length(), 4);
  made = nullptr;
  EXPECT_EQ(VxDbSurface::createPatchSurface(top, none, 1, 0.5, made), Velt::KernelFailure);
  ASSERT_EQ(VxDbSurface::createPatchSurface(top, none, 0, 0.5, made), 0);
  const SurfacePtr lid(made);
  EXPECT_NEAR(areaOf(*lid), 16, 1e-6);

  // Updating with unsuitable curves must leave the patch as it was. Otherwise the update returns the wires from which
  // the new patch was made.
  VxDbCircle curve({}, up, 3);
  VxDbLine line({}, {1, 0, 0});
  const VxArray<VxDbEntity*> nothing;
  VxArray<ENTITY*> wires;
  EXPECT_EQ(vxdbUpdatePatchSurface(nullptr, nothing, nothing, 0, 0, lid.get()), Velt::InvalidInput);
  EXPECT_EQ(vxdbUpdatePatchSurface(nullptr, listOf<VxDbEntity*>({&line}), nothing, 0, 0, lid.get()),
            Velt::InvalidInput);
  EXPECT_NEAR(areaOf(*lid), 16, 1e-6);
  EXPECT_EQ(vxdbUpdatePatchSurface(nullptr, listOf<VxDbEntity*>({&curve}), nothing, 2, 0.5, lid.get(), &wires), 0);
  EXPECT_NEAR(areaOf(*lid), 9 * pi, 1e-6);
  ASSERT_EQ(wires.length(), 1);
  EXPECT_TRUE(VxModeler::Base::deleteEntity(wires[0]));

  // Edges that no longer exist are ignored.
  const VxDbEdgeRef mouth = rimOfTube().edgeRefs()[0];
  const VxDbObjectId pipe = mouth.entity().leafId();
  VxDb3dProfileData profile;
  profile.setSubentPathArray(listOf<VxDbFullSubentPath>({{pipe, mouth.subentId()}, {pipe, VxDb::kEdgeSubentType, 99}}));
  VxArray<ENTITY*> edges;
  EXPECT_EQ(vxdbUpdatePatchSurface(&profile, nothing, nothing, 0, 0, lid.get(), &edges), 0);
  EXPECT_EQ(edges.length(), 1);
}

namespace {

class Fillets : public SurfacesFromSurfaces
{
protected:
  // A floor and a wall of 10 x 10 that share the edge along the y axis.
  void SetUp() override
  {
    SurfacesFromSurfaces::SetUp();
    floor = add(square());
    upright = add(sideWall());
  }
  VxDbObjectId floor, upright;
  const VxGePoint3d onFloor{6, 5, 0}, onWall{0, 5, 6};
};

}   // namespace

TEST_F(Fillets, TrimTheChosenSurfaces)
{
  const struct
  {
    VxDb::FilletTrimMode mode;
    double floor, wall;
  } cases[] = {{VxDb::kTrimNone, 100, 100}, {VxDb::kTrimSecond, 100, 80}, {VxDb::kTrimBoth, 80, 80}};
  for (const auto& one : cases)
    for (const bool isPosted : {false, true})
    {
      SCOPED_TRACE(testing::Message() << one.mode << isPosted);
      vxdbBeginUndoGroup(&drawing());
      VxDbSurface* made = nullptr;
      VxDbObjectId id;
      if (isPosted)
      {
        ASSERT_EQ(VxDbSurface::createFilletSurface(floor, onFloor, upright, onWall, 2, one.mode, {}, false, id), 0);
        EXPECT_NEAR(areaAt(id), 10 * pi, 1e-3);
      }
      else
      {
        ASSERT_EQ(VxDbSurface::createFilletSurface(floor, onFloor, upright, onWall, 2, one.mode, {}, made), 0);
        const SurfacePtr fillet(made);
        EXPECT_NEAR(areaOf(*fillet), 10 * pi, 1e-3);
        VxGePoint3d start, center;
        VxGeVector3d toCenter, normal;
        ASSERT_EQ(vxdbGetFilletSurfaceData(fillet.get(), start, toCenter, center, normal), 0);
        EXPECT_NEAR(start.distanceTo(center), 2, 1e-6);
        EXPECT_TRUE(center.isEqualTo({2, center.y, 2}, VxGeTol(1e-4))) << center.x << ' ' << center.z;
        EXPECT_TRUE((start + toCenter * 2).isEqualTo(center, VxGeTol(1e-4)));
        EXPECT_TRUE(normal.isParallelTo({0, 1, 0}));
      }
      vxdbEndUndoGroup(&drawing());
      EXPECT_NEAR(areaAt(floor), one.floor, 1e-3);
      EXPECT_NEAR(areaAt(upright), one.wall, 1e-3);
      if (one.mode != VxDb::kTrimNone || isPosted)
        vxdbUndo(&drawing());
      EXPECT_NEAR(areaAt(floor) + areaAt(upright), 200, 1e-6);
    }
}

// An existing surface takes the shape of the fillet.
TEST_F(Fillets, ReshapeSurfaces)
{
  const SurfacePtr ground = square(), side = sideWall(), fillet = square();
  EXPECT_EQ(vxdbUpdateFilletSurface(ground.get(), onFloor, side.get(), onWall, 3, VxDb::kTrimBoth, {}, fillet.get()),
            0);
  EXPECT_NEAR(areaOf(*fillet), 15 * pi, 1e-3);
  EXPECT_NEAR(areaOf(*ground), 70, 1e-3);
  EXPECT_EQ(vxdbUpdateFilletSurface(ground.get(), onFloor, side.get(), onWall, 20, VxDb::kTrimNone, {}, fillet.get()),
            Velt::KernelFailure);
  EXPECT_NEAR(areaOf(*fillet), 15 * pi, 1e-3);
}

// A refused fillet must make no surface and leave its inputs as they were.
TEST_F(Fillets, Refusals)
{
  VxDbSurface* made = nullptr;
  VxDbObjectId id;
  const double notANumber = std::nan("");
  for (const double radius : {0., -1., notANumber})
    EXPECT_EQ(VxDbSurface::createFilletSurface(floor, onFloor, upright, onWall, radius, VxDb::kTrimBoth, {}, made),
              Velt::InvalidInput);
  EXPECT_EQ(VxDbSurface::createFilletSurface(floor, onFloor, floor, onWall, 2, VxDb::kTrimBoth, {}, false, id),
            Velt::InvalidInput);
  EXPECT_EQ(VxDbSurface::createFilletSurface(floor, onFloor, upright, onWall, 11, VxDb::kTrimBoth, {}, made),
            Velt::KernelFailure);
  EXPECT_EQ(
    VxDbSurface::createFilletSurface(floor, onFloor, postBox(drawing(), 1), onWall, 2, VxDb::kTrimBoth, {}, made),
    Velt::InvalidInput);
  // The wall is on a locked layer and cannot be trimmed. Then the floor must not be trimmed either.
  {
    auto* const layer = new VxDbLayerTableRecord;
    layer->setName(L"Fixed");
    const VxDbObjectPointer<VxDbLayerTable> layers(drawing().layerTableId(), VxDb::kForWrite);
    ASSERT_EQ(layers->add(layer), 0);
    EXPECT_EQ(VxDbObjectPointer<VxDbSurface>(upright, VxDb::kForWrite)->setLayer(L"Fixed"), 0);
    layer->setIsLocked(true);
    layer->close();
  }
  EXPECT_EQ(VxDbSurface::createFilletSurface(floor, onFloor, upright, onWall, 2, VxDb::kTrimBoth, {}, made),
            Velt::LayerLocked);
  EXPECT_EQ(VxDbSurface::createFilletSurface(floor, onFloor, upright, onWall, 2, VxDb::kTrimBoth, {}, false, id),
            Velt::LayerLocked);
  EXPECT_EQ(made, nullptr);
  EXPECT_TRUE(id.isNull());
  EXPECT_NEAR(areaAt(floor), 100, 1e-6);
  EXPECT_NEAR(areaAt(upright), 100, 1e-6);

  VxGePoint3d start(7, 7, 7), center;
  VxGeVector3d toCenter, normal;
  const SurfacePtr skin = [] {
    VxDb3dSolid block;
    EXPECT_EQ(block.createBox(1, 1, 1), 0);
    VxDbSurface* of = nullptr;
    EXPECT_EQ(VxDbSurface::createFrom(&block, of), 0);
    return SurfacePtr(of);
  }();
  EXPECT_EQ(vxdbGetFilletSurfaceData(skin.get(), start, toCenter, center, normal), Velt::InvalidInput);
  EXPECT_EQ(start, VxGePoint3d(7, 7, 7));
}

TEST_F(Patches, PostedOnesAndFilletsSurviveFiles)
{
  VxDbObjectId patch, dome, fillet;
  ASSERT_EQ(VxDbSurface::createPatchSurface(pathOf(listOf({addCircle({}, 2)})), listOf({addPoint({0, 0, 1})}), 0, 0,
                                            false, patch),
            0);
  ASSERT_EQ(VxDbSurface::createPatchSurface(rimOfTube(), none, 1, 0.5, false, dome), 0);
  ASSERT_EQ(VxDbSurface::createFilletSurface(add(square()), {6, 5, 0}, add(wall(3)), {3, 5, 3}, 1, VxDb::kTrimBoth, {},
                                             false, fillet),
            0);
  for (const bool asText : {false, true})
  {
    const VxString path = file(asText ? "made.dxf" : "made.dwg");
    VxDbDatabase read(false);
    ASSERT_EQ(throughFile(drawing(), path, asText, read), 0);
    for (const VxDbObjectId& id : {patch, dome, fillet})
      EXPECT_NEAR(areaAt(counterpart(read, id)), areaAt(id), 1e-6);
  }
}

TEST(BlendCurves, JoinEnds)
{
  VxDbLine first({0, 0, 0}, {1, 0, 0});
  for (const int continuity : {0, 1, 2})
    for (const bool isTurned : {false, true})
    {
      VxDbLine last({3, 2, 0}, {4, 2, 0});
      if (isTurned)
        last.reverseCurve();
      VxDbSpline* made = nullptr;
      ASSERT_EQ(vxdbCreateBlendCurve(&first, &last, continuity, true, isTurned, made), 0);
      const std::unique_ptr<VxDbSpline> spline(made);
      VxGePoint3d start, end;
      EXPECT_EQ(spline->getStartPoint(start), 0);
      EXPECT_EQ(spline->getEndPoint(end), 0);
      EXPECT_TRUE(start.isEqualTo({1, 0, 0}) && end.isEqualTo({3, 2, 0}));
      EXPECT_EQ(spline->degree(), 5);
      for (const VxGePoint3d& place : {start, end})
      {
        VxGeVector3d way;
        EXPECT_EQ(spline->getFirstDeriv(place, way), 0);
        EXPECT_EQ(way.isCodirectionalTo(VxGeVector3d::kXAxis), continuity > 0);
      }
    }
  VxDbSpline* made = nullptr;
  EXPECT_EQ(vxdbCreateBlendCurve(&first, nullptr, 1, true, false, made), Velt::InvalidInput);
  EXPECT_EQ(made, nullptr);
}
