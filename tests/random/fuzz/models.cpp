/*
 * Fills a drawing with sample objects, one function for each theme, and offers these functions by
 * name in the table that models() returns. Objects usually enter through post(), which takes a raw
 * pointer and returns an id; later changes go through a pointer opened from that id. Statuses are
 * checked with EXPECT_EQ, which notes a failure but goes on, so a model is filled as far as it can
 * be. Surfaces that depend on curves or on each other are made inside Commands::command, in an
 * order where later commands find what earlier ones have made.
 */
#include "models.h"

#include "../../platform/db/brick.h"
#include "../../platform/db/kinds.h"
#include "../../quarnet/assoc/followedCurves.h"
#include "../../quarnet/modelledSolids.h"
#include "assoc/actions/dbAssocCloneAndPositionEntityActionBody.h"
#include "assoc/actions/dbAssocImpliedSurfaceOrSolidActionBody.h"
#include "assoc/actions/dbAssocPositionEntityActionBody.h"
#include "assocVariable.h"
#include "body/dbBody.h"
#include "dbBlockReference.h"
#include "dbResbuf.h"
#include "dbSymbolTables.h"
#include "giMapper.h"
#include "helix/dbHelix.h"
#include "mesh/dbSubDMesh.h"
#include "region/dbRegion.h"
#include "section/dbSection.h"
#include "section/dbSectionSettings.h"
#include "surfaces/nurbs/dbNurbSurface.h"
#include "surfaces/options/dbBlendOptions.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/profiles/dbLoftProfile.h"

void outsideObjects(VxDbDatabase& drawing);   // outsideModel.cpp

namespace {

using Factory = VxDbAssocSurfaceActionFactory;
using Profiles = VxArray<VxDb3dProfile*>;
using LoftProfiles = VxArray<VxDbLoftProfile*>;

VxDbObjectId line(VxDbDatabase& drawing, const VxGePoint3d& from, const VxGePoint3d& to)
{
  return post(drawing, new VxDbLine(from, to));
}

// Refers to a whole curve; joints() uses the form with a second argument, which picks one edge of
// a surface.
VxDbPathRef pathOf(const VxDbObjectId& id)
{
  return FollowedCurves::pathOf(id);
}

// The order of steps matters: the solid is posted, recording is switched on, and only then does
// `make` give it a shape, so that this first step is already recorded. `make` gets the solid open
// for writing and returns a status, where 0 means success.
template<class Make>
VxDbObjectId recorded(VxDbDatabase& drawing, const Make& make, bool records = true)
{
  auto* const solid = new VxDb3dSolid;
  const VxDbObjectId id = post(drawing, solid);
  const VxDbObjectPointer<VxDb3dSolid> opened(id, VxDb::kForWrite);
  EXPECT_EQ(opened->setRecordHistory(records), 0);
  EXPECT_EQ(make(*opened.object()), 0);
  return id;
}

// Returns a closed rectangle from (3, 0) to (5, 1). It keeps clear of the y axis, so profiles()
// can turn it around that axis into a ring from radius 3 to 5.
std::unique_ptr<VxDbPolyline> outline()
{
  auto made = std::make_unique<VxDbPolyline>();
  int corners = 0;
  for (const VxGePoint2d& corner : {VxGePoint2d(3, 0), {5, 0}, {5, 1}, {3, 1}})
    made->addVertexAt(corners++, corner);
  // Adds the fourth side, from (3, 1) back to (3, 0), without a fifth vertex.
  made->setClosed(true);
  return made;
}

// --- classes of the database itself

void entities(VxDbDatabase& drawing)
{
  for (const EntityKind& kind : entityKinds())
    post(drawing, kind.make().release());
}

// Makes bricks whose links run in loops: `first` is the partner of all three and `third` the
// reactor of all three, themselves included. All are added before one is opened, since each needs
// the ids of others.
void bricks(VxDbDatabase& drawing)
{
  const VxDbObjectId first = Brick::add(drawing, 1, L"first"), second = Brick::add(drawing, 2, L"second"),
                     third = Brick::add(drawing, 3, L"third");
  for (const auto& [id, behaviour] : {std::pair(first, ImpBrick::opensPartner), std::pair(second, ImpBrick::normal),
                                      std::pair(third, ImpBrick::findsSuccessor)})
  {
    const VxDbObjectPointer<Brick> brick(id, VxDb::kForWrite);
    brick->brick()->behaviour = behaviour;
    brick->brick()->partner = first;
    brick->brick()->setBody("a body");
    // `first` gets a null owner, and the other two are owned by `first`.
    brick->setOwnerId(id == first ? VxDbObjectId() : first);
    brick->addPersistentReactor(third);
    // The arguments are pairs of a code and its value, up to the lone 0 that ends the list. The
    // binary value carries its own length, 3 for "abc".
    const VxResbufOwner chain(vxutBuildList(1001, L"APP", 1000, L"text", 1005, first, 1010, VxGePoint3d(1, 2, 3), 1004,
                                            vds_binary{3, "abc"}, 0));
    brick->setXData(chain.get());
  }
}

// --- solids

void shapes(VxDbDatabase& drawing)
{
  recorded(drawing, [](VxDb3dSolid& solid) { return solid.createWedge(2, 3, 4); });
  // The two frustums differ only in the last argument: 2, equal to the radii before it, gives a
  // cylinder, and 0 gives a cone.
  recorded(drawing, [](VxDb3dSolid& solid) { return solid.createFrustum(4, 2, 2, 2); });
  recorded(drawing, [](VxDb3dSolid& solid) { return solid.createFrustum(4, 2, 2, 0); });
  recorded(drawing, [](VxDb3dSolid& solid) { return solid.createSphere(2); });
  recorded(drawing, [](VxDb3dSolid& solid) { return solid.createTorus(4, 1); });
  recorded(drawing, [](VxDb3dSolid& solid) { return solid.createPyramid(4, 5, 2, 1); });
}

// The curves stay on the stack and are not posted, so the drawing keeps only the solids. The
// lambdas may refer to them because recorded() runs each one before it returns.
void profiles(VxDbDatabase& drawing)
{
  VxDbCircle circle({}, {0, 0, 1}, 1);
  VxDbLine path({0, 0, 0}, {0, 0, 10});
  VxDbPoint tip(VxGePoint3d(0, 0, 3));
  const auto flat = outline();
  VxDbSweepOptions sweep;
  VxDbRevolveOptions turn;
  VxDbLoftOptions loft;
  recorded(drawing, [&](VxDb3dSolid& solid) { return solid.createExtrudedSolid(flat.get(), {0, 0, 10}, sweep); });
  recorded(drawing, [&](VxDb3dSolid& solid) { return solid.createSweptSolid(&circle, &path, sweep); });
  recorded(drawing, [&](VxDb3dSolid& solid) {
    return solid.createRevolvedSolid(flat.get(), {}, {0, 1, 0}, 2 * M_PI, 0, turn);
  });
  recorded(drawing, [&](VxDb3dSolid& solid) {
    VxArray<VxDbEntity*> sections = listOf<VxDbEntity*>({&circle, &tip}), none;
    return solid.createLoftedSolid(sections, none, nullptr, loft);
  });
}

// Makes a solid with every kind of step that can follow another one.
void history(VxDbDatabase& drawing)
{
  // The box is centred on the origin and reaches from -5 to 5, so (5, 0, 5) and (-5, 0, 5) below
  // are the middles of two of its upper edges.
  const VxDbObjectId cube = recorded(drawing, [](VxDb3dSolid& solid) { return solid.createBox(10, 10, 10); });
  // The pin is 20 long and so passes right through the box, leaving a hole from -2 to 2 in x and
  // y. It keeps no record of its own.
  const VxDbObjectId pin = recorded(
    drawing, [](VxDb3dSolid& solid) { return solid.createBox(4, 4, 20); }, false);
  const VxDbObjectPointer<VxDb3dSolid> solid(cube, VxDb::kForWrite);
  EXPECT_EQ(solid->booleanOper(VxDb::kBoolSubtract, VxDbObjectPointer<VxDb3dSolid>(pin, VxDb::kForWrite).object()), 0);
  const VxGePoint3d first(5, 0, 5), second(-5, 0, 5);
  const VxArray<double> radii = listOf({1.0}), none;
  VxGiMapper mapper;
  mapper.projection = 3;
  // Edges and faces are looked up before each step on the solid as the last step left it. The
  // fillet of radius 1 stays between x = 4 and 5, so the edge at x = -5 is still whole for the
  // chamfer.
  EXPECT_EQ(solid->filletEdges(edgesAt(*solid.object(), &first), radii, none, none), 0);
  // The chamfer is uneven, 1 and 2, so it needs a face to tell which side gets which distance.
  EXPECT_EQ(solid->chamferEdges(edgesAt(*solid.object(), &second), facesTowards(*solid.object(), {-1, 0, 0})[0], 1, 2),
            0);
  EXPECT_EQ(solid->setSubentColor(facesTowards(*solid.object(), {0, 1, 0})[0], VxCmColor::fromIndex(1)), 0);
  EXPECT_EQ(solid->setSubentMaterialMapper(facesTowards(*solid.object(), {0, 1, 0})[0], mapper), 0);
  solid->setShowHistory(true);
}

// --- surfaces

void freeSurfaces(VxDbDatabase& drawing)
{
  // The profiles below hold the addresses of these curves, which therefore have to be declared
  // first. They are not in the drawing, so the surfaces cannot follow them.
  VxDbLine side({10, 0, 0}, {10, 0, 10}), rail({0, 0, 0}, {0, 30, 0});
  VxDbCircle circle({}, {0, 0, 1}, 1), above({0, 0, 5}, {0, 0, 1}, 2);
  VxDbSweepOptions sweep;
  VxDbRevolveOptions turn;
  VxDbLoftOptions loft;
  VxDb3dProfile profile(&side), path(&rail);
  VxDbLoftProfile low(&circle), high(&above);
  // These start as null, so that a pointer which a failed call leaves alone is skipped by the loop
  // below.
  VxDbExtrudedSurface* extruded = nullptr;
  VxDbRevolvedSurface* revolved = nullptr;
  VxDbSweptSurface* swept = nullptr;
  VxDbSurface* lofted = nullptr;
  EXPECT_EQ(VxDbSurface::createExtrudedSurface(&profile, {0, 5, 0}, sweep, extruded), 0);
  // Half a turn of a line that is 10 away from the z axis gives half a cylinder of radius 10.
  EXPECT_EQ(VxDbSurface::createRevolvedSurface(&profile, {}, {0, 0, 1}, M_PI, 0, turn, revolved), 0);
  EXPECT_EQ(VxDbSurface::createSweptSurface(&profile, &path, sweep, swept), 0);
  EXPECT_EQ(VxDbSurface::createLoftedSurface(listOf({&low, &high}), LoftProfiles(), nullptr, loft, lofted), 0);
  for (VxDbEntity* const surface : {reinterpret_cast<VxDbEntity*>(extruded), reinterpret_cast<VxDbEntity*>(revolved),
                                    reinterpret_cast<VxDbEntity*>(swept), static_cast<VxDbEntity*>(lofted)})
    if (surface)
      post(drawing, surface);

  VxArray<VxDbNurbSurface*> nurbs;
  EXPECT_EQ(square()->convertToNurbSurface(nurbs), 0);
  for (VxDbNurbSurface* const surface : nurbs)
    post(drawing, surface);
  VxArray<VxDbEntity*> regions;
  EXPECT_EQ(square()->convertToRegion(regions), 0);
  for (VxDbEntity* const region : regions)
    post(drawing, region);
  post(drawing, square<VxDbPlaneSurface>().release());
  // The body is posted while still empty and gets its shape through the id afterwards.
  const VxDbObjectId body = post(drawing, new VxDbBody);
  EXPECT_EQ(VxDbObjectPointer<VxDbBody>(body, VxDb::kForWrite)->setKELBody(kelclient::box(1, 1, 1).release()), 0);
}

// Surfaces that follow curves, one of which has a height given by an expression.
void followers(VxDbDatabase& drawing)
{
  // The surfaces refer to this line by its id, unlike those in freeSurfaces(). It starts on the y
  // axis, so half a turn about that axis gives half a disc of radius 10.
  const VxDbObjectId profile = line(drawing, {0, 0, 0}, {10, 0, 0});
  const VxDbObjectId surface = FollowedCurves::extrude(drawing, profile);
  // The variable gets a command of its own, ahead of the one that uses its name in an expression.
  Commands::command(drawing, [&] {
    auto* const variable = new VxDbAssocVariable;
    VxDbObjectId id;
    drawing.addVxDbObject(variable, id);
    VxDbObjectPointer<VxDbAssocNetwork>(VxDbAssocNetwork::getInstanceFromDatabase(&drawing, true))->addAction(id);
    EXPECT_EQ(variable->setName(L"h"), 0);
    EXPECT_EQ(variable->setValue(4.0), 0);
    variable->close();
  });
  Commands::command(drawing, [&] {
    // With h at 4 the expression h*2 comes to 8, not to the plain 1 that is passed beside it.
    EXPECT_EQ(VxDbObjectPointer<VxDbAssocExtrudedSurfaceActionBody>(FollowedCurves::makerOf(surface), VxDb::kForWrite)
                ->setHeight(1, L"h*2"),
              0);
  });
  VxDbObjectId made;
  const VxDbObjectId rail = line(drawing, {0, 0, 0}, {0, 30, 0});
  VxDb3dProfile curve(pathOf(profile)), path(pathOf(rail));
  VxDbSweepOptions sweep;
  VxDbRevolveOptions turn;
  Commands::command(drawing, [&] {
    EXPECT_EQ(VxDbSurface::createRevolvedSurface(&curve, {}, {0, 1, 0}, M_PI, 0, turn, true, made), 0);
    EXPECT_EQ(VxDbSurface::createSweptSurface(&curve, &path, sweep, true, made), 0);
  });
}

void lofts(VxDbDatabase& drawing)
{
  // The four lines frame an upright rectangle, 10 wide and 5 high, and share its corners. The loft
  // takes `low` and `high`; the network surface crosses these with `left` and `right`.
  const VxDbObjectId low = line(drawing, {0, 0, 0}, {10, 0, 0}), high = line(drawing, {0, 0, 5}, {10, 0, 5}),
                     left = line(drawing, {0, 0, 0}, {0, 0, 5}), right = line(drawing, {10, 0, 0}, {10, 0, 5});
  VxDb3dProfile first(pathOf(low)), second(pathOf(high)), third(pathOf(left)), fourth(pathOf(right));
  VxDbLoftProfile start(pathOf(low)), end(pathOf(high));
  VxDbLoftOptions loft;
  VxDbObjectId made, action;
  Commands::command(drawing, [&] {
    EXPECT_EQ(VxDbSurface::createLoftedSurface(listOf({&start, &end}), LoftProfiles(), nullptr, loft, true, made), 0);
    EXPECT_EQ(VxDbSurface::createNetworkSurface(listOf({&first, &second}), listOf({&third, &fourth}), true, made), 0);
  });
  const VxDbObjectId rim = post(drawing, new VxDbCircle({0, 0, 20}, {0, 0, 1}, 3));
  Commands::command(drawing, [&] {
    EXPECT_EQ(VxDbSurface::createPatchSurface(pathOf(rim), VxArray<VxDbObjectId>(), 0, 0, true, made), 0);
    // The plane surface is posted without a shape, since the action needs the id of an entity to
    // fill.
    made = post(drawing, new VxDbPlaneSurface);
    EXPECT_EQ(Factory::createPlaneSurfaceAction(made, pathOf(rim), action, true), 0);
  });
}

// Surfaces that are changed by actions, one after the other.
void edits(VxDbDatabase& drawing)
{
  // `fillet` and `offset` are plain squares only to begin with: they are the entities that receive
  // the results of the actions named after them.
  const VxDbObjectId floor = post(drawing, square().release()), wall = post(drawing, sideWall().release()),
                     fillet = post(drawing, square().release()), offset = post(drawing, square(0, 1).release()),
                     circle = post(drawing, new VxDbCircle({8, 5, 4}, {0, 0, 1}, 1)),
                     edged = post(drawing, squareWithWall().release()), cut = post(drawing, square(20).release()),
                     tool = postBox(drawing, 4, 4, 4);
  VxDbObjectId action, extended;
  VxArray<VxDbObjectId> actions;
  Commands::command(drawing, [&] {
    // The points lie on the floor and on the wall, 6 away from the corner where these meet, and so
    // well outside the part that a fillet of radius 2 replaces.
    EXPECT_EQ(Factory::createFilletSurfaceAction(fillet, floor, {6, 5, 0}, wall, {0, 5, 6}, 2, VxDb::kTrimBoth, {},
                                                 action, true),
              0);
  });
  Commands::command(drawing, [&] {
    VxArray<VxDbSurfaceTrimInfo> trims;
    trims.append(VxDbSurfaceTrimInfo());
    // Seen straight down, the circle covers x from 7 to 9 and y from 4 to 6, a part of the floor
    // that the fillet has not trimmed away.
    trims.last().setTrimInfo(VxDbCompoundObjectId(circle), {0, 0, -1}, VxDbSurfaceTrimInfo::kKeepNormalSide);
    EXPECT_EQ(Factory::createTrimSurfaceAction(floor, trims, false, actions, true), 0);
    // The offset starts from the wall that the fillet has already trimmed, so one action builds on
    // another.
    EXPECT_EQ(Factory::createOffsetSurfaceAction(offset, wall, 1, action, true), 0);
  });
  Commands::command(drawing, [&] {
    const VxDbObjectPointer<VxDbSurface> surface(edged, VxDb::kForWrite);
    EXPECT_EQ(surface->filletEdges(edgesAt(*surface.object(), &innerEdge), 1, true), 0);
  });
  Commands::command(drawing, [&] {
    const VxArray<VxDbObjectId> operands[2] = {listOf({cut}), listOf({tool})};
    // Brings the tool to `cut`, which begins at x = 20. The temporary pointer closes it again
    // before the action is made.
    VxDbObjectPointer<VxDbEntity>(tool, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({20, 0, 0}));
    EXPECT_EQ(Factory::createBoolOperAction(VxDb::kBoolSubtract, operands, actions), 0);
  });
}

// Surfaces that connect or extend edges of others, edits by actions, and an action that only records how a solid was
// made.
void joints(VxDbDatabase& drawing)
{
  // The number given to square() is where it begins in x, and it is 10 wide: `first` covers 0 to
  // 10, `second` 15 to 25, and `trimmed` 40 to 50, which `cutter` crosses at 45.
  const VxDbObjectId first = post(drawing, square().release()), second = post(drawing, square(15).release()),
                     edged = post(drawing, squareWithWall().release()), trimmed = post(drawing, square(40).release()),
                     cutter = post(drawing, wall(45).release());
  // Picks an edge by its middle. The index [0] needs a hit, so the points below have to change
  // along with the squares.
  const auto edgeAtMiddle = [](const VxDbObjectId& id, const VxGePoint3d& middle) {
    return edgesAt(*VxDbObjectPointer<VxDbSurface>(id).object(), &middle)[0];
  };
  // The blend spans the gap of 5 between x = 10 and x = 15.
  VxDbLoftProfile start(FollowedCurves::pathOf(first, edgeAtMiddle(first, {10, 5, 0}))),
    end(FollowedCurves::pathOf(second, edgeAtMiddle(second, {15, 5, 0})));
  VxDbBlendOptions options;
  VxDbObjectId made;
  Commands::command(drawing,
                    [&] { EXPECT_EQ(VxDbSurface::createBlendSurface(&start, &end, &options, true, made), 0); });
  Commands::command(drawing, [&] {
    // Extends the far edge of `second`, as the near one already carries the blend; 3 more bring it
    // to x = 28.
    EXPECT_EQ(VxDbSurface::createExtendSurface(second, listOf({edgeAtMiddle(second, {25, 5, 0})}), 3,
                                               VxDbSurface::kExtendEdge, true, made),
              0);
  });
  Commands::command(drawing, [&] {
    const VxDbObjectPointer<VxDbSurface> surface(edged, VxDb::kForWrite);
    const VxDbSubentId face(VxDb::kFaceSubentType, 1);
    EXPECT_EQ(surface->chamferEdges(edgesAt(*surface.object(), &innerEdge), face, 1, 2, true), 0);
  });
  Commands::command(drawing, [&] {
    VxArray<VxDbObjectId> actions;
    VxArray<VxDbSurfaceTrimInfo> trims;
    trims.append(VxDbSurfaceTrimInfo());
    // A surface does the cutting here, so no direction of projection is given, unlike for the
    // circle in edits().
    trims.last().setTrimInfo(VxDbCompoundObjectId(cutter), VxDbSurfaceTrimInfo::kKeepNormalSide, VxDbSubentId());
    EXPECT_EQ(Factory::createTrimSurfaceAction(trimmed, trims, false, actions, true), 0);
  });
  const VxDbObjectId cube = recorded(drawing, [](VxDb3dSolid& solid) { return solid.createBox(1, 2, 3); });
  Commands::command(drawing,
                    [&] { EXPECT_EQ(VxDbAssocImpliedSurfaceOrSolidActionBody::addToEntityIfNeeded(cube), 0); });
}

void positions(VxDbDatabase& drawing)
{
  // The clone is posted beforehand, just as large as its source, since the action takes ids for
  // both.
  const VxDbObjectId moved = postBox(drawing, 1), source = postBox(drawing, 2), clone = postBox(drawing, 2);
  const VxDbCoordSystemRef origin(VxGeMatrix3d::kIdentity), there(VxGeMatrix3d::translation({10, 0, 0}));
  VxDbObjectId action;
  Commands::command(drawing, [&] {
    EXPECT_EQ(VxDbAssocPositionEntityActionBody::createInstance(listOf({moved}), origin, there, action), 0);
    EXPECT_EQ(VxDbAssocCloneAndPositionEntityActionBody::createInstance(listOf({source}), listOf({clone}), origin,
                                                                        there, false, action),
              0);
  });
}

// --- the rest

void sections(VxDbDatabase& drawing)
{
  postBox(drawing, 10, 10, 10);
  for (const bool isLive : {true, false})
  {
    // `isLive` counts as 1 or 0 in the product: the live section slants from (-9, 2) to (9, 0),
    // while the other runs along the x axis.
    const VxDbObjectId id = post(drawing, new VxDbSection(pointsOf({{-9, isLive * 2.0, 0}, {9, 0, 0}}), {0, 0, 1}));
    const VxDbObjectPointer<VxDbSection> section(id, VxDb::kForWrite);
    EXPECT_EQ(section->enableLiveSection(isLive), 0);
    const VxDbObjectPointer<VxDbSectionSettings> settings(section->getSettings(), VxDb::kForWrite);
    EXPECT_EQ(settings->setColor(VxDbSectionSettings::kLiveSection, VxDbSectionSettings::kIntersectionFill,
                                 VxCmColor::fromIndex(4)),
              0);
    if (!isLive)
      section->setState(VxDbSection::kVolume);
  }
}

void meshes(VxDbDatabase& drawing)
{
  for (const int level : {0, 2})
  {
    auto* const mesh = new VxDbSubDMesh;
    EXPECT_EQ(mesh->setBox(1, 1, 1, 2, 1, 1, level), 0);
    const VxDbObjectId id = post(drawing, mesh);
    const VxDbObjectPointer<VxDbSubDMesh> opened(id, VxDb::kForWrite);
    const VxDbSubentId face(VxDb::kFaceSubentType, 1), edge(VxDb::kEdgeSubentType, 1);
    VxArray<VxDbFullSubentPath> paths;
    // The path contains the id of the mesh, which exists only once the mesh has been posted.
    paths.append(VxDbFullSubentPath(id, edge));
    EXPECT_EQ(opened->setSubentColor(face, VxCmColor::fromIndex(1)), 0);
    EXPECT_EQ(opened->setCrease(paths, 1.5), 0);
  }
  auto* const helix = new VxDbHelix;
  EXPECT_EQ(helix->setStartPoint({4, 0, 0}), 0);
  // Builds the curve from the values set so far, so the start point has to come first.
  EXPECT_EQ(helix->createHelix(), 0);
  post(drawing, helix);
}

// Blocks that hold references to each other, references with different scales, and attributes.
void blocks(VxDbDatabase& drawing)
{
  VxDbObjectId outer, inner;
  // Outer comes first because Inner holds a reference to it and needs its id. Despite the names,
  // Inner is the block that contains the other.
  for (const auto& [name, id] : {std::pair(L"Outer", &outer), std::pair(L"Inner", &inner)})
  {
    auto* const block = new VxDbBlockTableRecord;
    block->setName(name);
    EXPECT_EQ(VxDbObjectPointer<VxDbBlockTable>(drawing.blockTableId(), VxDb::kForWrite)->add(block, *id), 0);
    std::vector<std::unique_ptr<VxDbEntity>> held;
    held.push_back(box(2, 3, 4));
    held.push_back(square());
    held.push_back(std::make_unique<VxDbCircle>(VxGePoint3d(), VxGeVector3d(0, 0, 1), 2));
    if (id == &inner)
      held.push_back(std::make_unique<VxDbBlockReference>(VxGePoint3d(5, 0, 0), outer));
    for (auto& entity : held)
    {
      // The block takes over the entity, so the unique_ptr has to let go of it. The entity is
      // still open after it has been appended and must be closed.
      VxDbEntity* const appended = entity.release();
      EXPECT_EQ(block->appendVxDbEntity(appended), 0);
      appended->close();
    }
    block->close();
  }
  for (const double height : {1, 3})
  {
    const VxDbObjectId id = post(drawing, new VxDbBlockReference({0, 0, 0}, inner));
    const VxDbObjectPointer<VxDbBlockReference> reference(id, VxDb::kForWrite);
    // Only z is scaled, by 1 and then by 3, so the second reference is stretched instead of
    // enlarged evenly.
    reference->setBlockTransform(VxGeScale3d(1, 1, height).getMatrix());
    auto* const attribute = new VxDbAttribute({1, 1, 0}, L"text", L"TAG");
    EXPECT_EQ(reference->appendAttribute(attribute), 0);
    attribute->close();
  }
}

}   // namespace

const std::vector<Model>& models()
{
  // The vector is made at the first call and not destroyed at exit, so the reference stays valid
  // for as long as the program runs.
  static const std::vector<Model>& all = *new std::vector<Model>{
    {"entities", entities}, {"bricks", bricks},         {"shapes", shapes},          {"profiles", profiles},
    {"history", history},   {"surfaces", freeSurfaces}, {"followers", followers},    {"lofts", lofts},
    {"edits", edits},       {"joints", joints},         {"outside", outsideObjects}, {"positions", positions},
    {"sections", sections}, {"meshes", meshes},         {"blocks", blocks}};
  return all;
}
