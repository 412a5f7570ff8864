// Tests of surfaces of kinds that earlier releases do not know. They must be restored from a drawing of such a release,
// unless it has changed them.
#include "edgeRefs.h"
#include "nurbShapes.h"

#include "costs.h"
#include "dbCurves.h"
#include "dbDictionary.h"
#include "dbGroup.h"
#include "dbImpObject.h"
#include "dbPolyline.h"
#include "dbResbuf.h"
#include "dbSymbolTables.h"
#include "geEntities.h"
#include "surfaces/dbImpSurface.h"
#include "surfaces/lofts/dbLoftedSurface.h"
#include "surfaces/options/dbBlendOptions.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/profiles/db3dProfile.h"
#include "surfaces/profiles/dbLoftProfile.h"
#include "surfaces/sweeps/dbExtrudedSurface.h"
#include "surfaces/sweeps/dbRevolvedSurface.h"
#include "surfaces/sweeps/dbSweptSurface.h"
#include "throughFile.h"

#include <deque>
#include <fstream>
#include <functional>

namespace {

using EarlierReleases = DrawnSolids;
// The saves and decompose() share this constant, so that tests of the conversion alone and tests
// through files aim at the same release.
constexpr auto earlier = VxDb::VxDbDwgVersion(29);

// Raises one control point of a flat surface to z = 1. The tests look for this point after reading
// or undoing, since it shows that the shape has survived and not just the class.
NurbSurfacePtr hill()
{
  NurbSurfacePtr surface = flatNurbs();
  EXPECT_EQ(surface->setControlPointAt(2, 2, {2, 2, 1}), 0);
  return surface;
}

// Takes an rvalue, so that a caller can pass a profile made on the spot; such a temporary lives
// until the end of the calling expression and thus outlasts createExtrudedSurface. The caller gets
// a raw pointer, which the tests hand on to post.
VxDbExtrudedSurface* extruded(VxDbEntity&& profile)
{
  auto* const surface = new VxDbExtrudedSurface;
  VxDbSweepOptions options;
  EXPECT_EQ(surface->createExtrudedSurface(&profile, {0, 0, 5}, options), 0);
  return surface;
}

// Returns a non-planar surface, 10 units long as seen from above.
VxDbExtrudedSurface* bentWall()
{
  // From above, the segments measure 3, 4 and 3. The last one also climbs by 4, which takes the
  // profile out of a common plane but adds nothing to the area when it is extruded straight up: (3
  // + 4 + 3) * 5 = 50.
  return extruded(VxDb3dPolyline(VxDb::kSimplePoly, pointsOf({{0, 0, 0}, {3, 0, 0}, {3, 4, 0}, {6, 4, 4}})));
}

// Converts the object under this id in the open drawing itself, whereas a save for the earlier
// release leaves the open drawing untouched. Tests can therefore alter the converted surface
// before it is written, undo the conversion, or check its status.
Velt::ErrorStatus decompose(const VxDbObjectId& id)
{
  const VxDbObjectPointer<VxDbObject> surface(id);
  return surface->imp()->decomposeForEarlierRelease(earlier);
}

template<class Surface>
bool isA(const VxDbObjectId& id)
{
  // The class must match exactly. Converted surfaces are of the base class VxDbSurface, so a
  // pointer to that class would also accept a derived surface that was never converted. An id that
  // cannot be opened gives false.
  const VxDbObjectPointer<VxDbObject> object(id);
  return object && object->isA() == Surface::desc();
}

}   // namespace

// One surface gets a layer, extended data, an extension dictionary and a place in a group, to show
// that restoring keeps what hangs on it and what refers to it. Both passes save the same open
// drawing, so the first save must not alter what the second one writes.
TEST_F(EarlierReleases, BringDerivedSurfacesBack)
{
  WorkingDrawing working;
  VxDbDatabase& drawing = working.drawing;
  // The extruded circle is the counterexample: decompose() refuses such a surface as
  // NotApplicable, so it must pass through the file in its own class.
  const VxDbObjectId nurbs = post(drawing, hill().release()), wall = post(drawing, bentWall()),
                     round = post(drawing, extruded(VxDbCircle({}, VxGeVector3d::kZAxis, 2)));
  VxDbObjectId group, layer;
  {
    // The pointers of this block close their objects at its end, so that nothing is still open for
    // writing when the drawing is saved.
    const VxDbObjectPointer<VxDbLayerTable> layers(drawing.layerTableId(), VxDb::kForWrite);
    auto* const record = new VxDbLayerTableRecord;
    record->setName(L"Hills");
    ASSERT_EQ(layers->add(record, layer), 0);
    record->close();
    const VxDbObjectPointer<VxDbDictionary> groups(drawing.groupDictionaryId(), VxDb::kForWrite);
    auto* const made = new VxDbGroup;
    ASSERT_EQ(groups->setAt(L"Both", made, group), 0);
    made->append(nurbs);
    made->close();
    const VxDbObjectPointer<VxDbNurbSurface> surface(nurbs, VxDb::kForWrite);
    EXPECT_EQ(surface->setLayer(layer), 0);
    EXPECT_EQ(surface->createExtensionDictionary(), 0);
    regAppName(&drawing, L"NOTES");
    // The application name is registered before data is attached under it. The chain still belongs
    // to the test after setXData and is released here.
    resbuf* const note = vxutBuildList(1001, L"NOTES", 1070, Int16(7));
    EXPECT_EQ(surface->setXData(note), 0);
    vxutRelRb(note);
  }
  for (const bool asText : {false, true})
  {
    const VxString path = file("earlier");
    ASSERT_EQ(asText ? drawing.saveDxf(path, earlier) : drawing.saveDrawing(path, earlier), 0);
    EXPECT_TRUE(isA<VxDbNurbSurface>(nurbs)) << "the open drawing stays as it is";
    if (asText)
    {
      std::ifstream text(vxToUtf8(path.c_str()));
      const std::string all{std::istreambuf_iterator<char>(text), {}};
      const std::string entities = all.substr(all.find("OBJECTS"));
      EXPECT_EQ(entities.find("NURBSURFACE"), std::string::npos);
      EXPECT_NE(entities.find("EXTRUDEDSURFACE"), std::string::npos);
    }
    VxDbDatabase read(false);
    ASSERT_EQ(asText ? read.readDxf(path) : read.readDrawing(path), 0);
    const VxDbObjectPointer<VxDbNurbSurface> surface(counterpart(read, nurbs));
    ASSERT_TRUE(surface) << asText;
    EXPECT_EQ(controlPointAt(*surface.object(), 2, 2), VxGePoint3d(2, 2, 1));
    EXPECT_EQ(surface->layerId(), counterpart(read, layer));
    EXPECT_TRUE(surface->hasXData(L"NOTES"));
    EXPECT_FALSE(surface->extensionDictionary().isNull());
    // The group must hold the restored surface itself, so its reference has to survive the change
    // of class during reading.
    EXPECT_TRUE(VxDbObjectPointer<VxDbGroup>(counterpart(read, group))->has(surface->objectId()));
    const VxDbObjectPointer<VxDbExtrudedSurface> bent(counterpart(read, wall), VxDb::kForWrite);
    ASSERT_TRUE(bent) << asText;
    EXPECT_NEAR(areaOf(*bent.object()), 50, 1e-6);
    // A surface that had kept only its body could not follow a new height. With the profile
    // intact, the width of 10 times the new height of 10 gives 100.
    EXPECT_EQ(bent->setHeight(10), 0);
    EXPECT_NEAR(areaOf(*bent.object()), 100, 1e-6);
    EXPECT_TRUE(isA<VxDbExtrudedSurface>(counterpart(read, round)));
  }
}

TEST_F(EarlierReleases, LoftsStayWhatTheyWere)
{
  VxDbDatabase drawing;
  // A deque does not move its elements when it grows at the end, so the pointers collected in
  // sections stay valid. The same holds for lines and profiles below.
  std::deque<VxDbCircle> circles;
  VxArray<VxDbEntity*> sections, none;
  for (int i = 0; i < 6; ++i)
  {
    circles.emplace_back(VxGePoint3d(10, 0, 0), VxGeVector3d::kYAxis, 1);
    // Each circle is turned 60 degrees further around the z axis, so the six stand at 0 to 300
    // degrees on a ring of radius 10.
    circles.back().transformBy(VxGeMatrix3d::rotation(i * pi / 3, VxGeVector3d::kZAxis, {}));
    sections.append(&circles.back());
  }
  VxDbLoftOptions options;
  // The sections end at 300 degrees; only the periodic option closes the gap back to the first
  // circle. If it were lost in the file, the ring would come back open.
  options.setPeriodic(true);
  auto* const ring = new VxDbLoftedSurface;
  ASSERT_EQ(ring->createLoftedSurface(sections, none, nullptr, options), 0);
  std::deque<VxDbLine> lines;
  std::deque<VxDb3dProfile> profiles;
  VxArray<VxDb3dProfile*> us, vs;
  for (const double at : {0, 5, 10})
    for (const bool isAlongX : {true, false})
    {
      // The lines of both directions must meet for a network. They do, as all lie on z = x * y /
      // 10: the line along x at y = 5 and the line along y at x = 10 both pass through (10, 5, 5).
      const VxGePoint3d start = isAlongX ? VxGePoint3d(0, at, 0) : VxGePoint3d(at, 0, 0),
                        end = isAlongX ? VxGePoint3d(10, at, at) : VxGePoint3d(at, 10, at);
      profiles.emplace_back(&lines.emplace_back(start, end));
      (isAlongX ? us : vs).append(&profiles.back());
    }
  VxDbSurface* network = nullptr;
  ASSERT_EQ(VxDbSurface::createNetworkSurface(us, vs, network), 0);
  const VxDbObjectId id = post(drawing, ring), networkId = post(drawing, network);
  for (const bool asText : {false, true})
  {
    const VxString path = file("ring");
    VxDbDatabase read(false);
    ASSERT_EQ(throughFile(drawing, path, asText, read, earlier), 0);
    const VxDbObjectPointer<VxDbLoftedSurface> surface(counterpart(read, id));
    ASSERT_TRUE(surface) << asText;
    VxDbLoftOptions found;
    surface->getLoftOptions(found);
    EXPECT_TRUE(found.periodic()) << asText;
    const VxDbObjectPointer<VxDbLoftedSurface> net(counterpart(read, networkId));
    ASSERT_TRUE(net) << asText;
    EXPECT_EQ(net->loftSurfaceType(), VxDbLoftedSurface::kLoftNetworkSurf) << asText;
    // Three of the six lines must come back as guide curves, so the second direction of the
    // network is kept as well as its type.
    EXPECT_EQ(net->numGuideCurves(), 3);
  }
}

// Connects the edges of two surfaces tangentially, by a blend and by a loft. Both must still follow the edges when they
// are restored.
TEST_F(EarlierReleases, BlendsStayTiedToTheirBorders)
{
  WorkingDrawing working;
  VxDbDatabase& drawing = working.drawing;
  const VxDbObjectId floor = post(drawing, surfaceAround({{0, 0, 0}, {5, 0, 0}, {5, 4, 0}, {0, 4, 0}}).release()),
                     wall = post(drawing, surfaceAround({{8, 0, 3}, {8, 4, 3}, {8, 4, 9}, {8, 0, 9}}).release());
  // The profiles refer to edges by the ids of their surfaces: the border of the floor at x = 5 and
  // the lower border of the wall at z = 3. These references must find the counterparts of floor
  // and wall in the drawing that is read.
  VxDbLoftProfile first(pathRef(edgeAt<VxDbSurface>(floor, {5, 2, 0}))),
    last(pathRef(edgeAt<VxDbSurface>(wall, {8, 2, 3})));
  VxArray<VxDbLoftProfile*> sections, none;
  for (VxDbLoftProfile* const section : {&first, &last})
  {
    section->setContinuity(1);
    sections.append(section);
  }
  VxDbBlendOptions blendOptions;
  VxDbLoftOptions loftOptions;
  VxDbObjectId ids[2];
  ASSERT_EQ(VxDbSurface::createBlendSurface(&first, &last, &blendOptions, true, ids[0]), 0);
  ASSERT_EQ(VxDbSurface::createLoftedSurface(sections, none, nullptr, loftOptions, true, ids[1]), 0);
  for (const bool asText : {false, true})
  {
    const VxString path = file("blends");
    ASSERT_EQ(asText ? drawing.saveDxf(path, earlier) : drawing.saveDrawing(path, earlier), 0);
    if (asText)
    {
      std::ifstream text(vxToUtf8(path.c_str()));
      const std::string all{std::istreambuf_iterator<char>(text), {}};
      EXPECT_EQ(all.find("\nLOFTEDSURFACE\n", all.find("OBJECTS")), std::string::npos);
    }
    VxDbDatabase read(false);
    ASSERT_EQ(asText ? read.readDxf(path) : read.readDrawing(path), 0);
    VxDbHostApplicationServices& host = **VxDbHostApplicationServices::getRefPtr();
    // The drawing that was read is the working one while its surfaces are rebuilt. It must be
    // replaced again before the pass ends, because read is destroyed there and the next pass saves
    // the first drawing.
    host.setWorkingDatabase(&read);
    for (const VxDbObjectId& id : ids)
    {
      // A blend is opened as a lofted surface too, so the class alone does not tell the two apart
      // and loftSurfaceType has to be compared.
      const VxDbObjectPointer<VxDbLoftedSurface> surface(counterpart(read, id), VxDb::kForWrite), before(id);
      ASSERT_TRUE(surface) << asText;
      EXPECT_EQ(surface->loftSurfaceType(), before->loftSurfaceType());
      // Rebuilding uses the stored profiles instead of the body from the file, so equal areas show
      // that the references to the edges still work.
      EXPECT_EQ(surface->imp<VxDbImpSurface>()->regenerateBody(), 0);
      EXPECT_NEAR(areaOf(*surface.object()), areaOf(*before.object()), 1e-6);
    }
    host.setWorkingDatabase(&drawing);
  }
}

// After they are restored, the surfaces must be rebuilt from their bent profiles.
TEST_F(EarlierReleases, SurfacesKeepTheirBentProfiles)
{
  VxDbDatabase drawing;
  // The last segment leaves the plane y = 0, so the profile does not lie in one plane with the z
  // axis around which it is revolved.
  VxDb3dPolyline bent(VxDb::kSimplePoly, pointsOf({{3, 0, 0}, {3, 0, 4}, {4, 1, 6}}));
  VxDbLine path({}, {0, 10, 0});
  VxDbRevolveOptions turn;
  VxDbSweepOptions sweep;
  auto* const vase = new VxDbRevolvedSurface;
  auto* const wing = new VxDbSweptSurface;
  auto* const sail = new VxDbLoftedSurface;
  ASSERT_EQ(vase->createRevolvedSurface(&bent, {}, VxGeVector3d::kZAxis, pi, 0, turn), 0);
  ASSERT_EQ(wing->createSweptSurface(&bent, &path, sweep), 0);
  VxDbLoftOptions loft;
  const VxArray<VxDbEntity*> none;
  ASSERT_EQ(sail->createLoftedSurface(listOf<VxDbEntity*>({&bent, &path}), none, nullptr, loft), 0);
  const VxDbObjectId ids[] = {post(drawing, vase), post(drawing, wing), post(drawing, sail)};
  for (const bool asText : {false, true})
  {
    const VxString path = file("bent");
    VxDbDatabase read(false);
    ASSERT_EQ(throughFile(drawing, path, asText, read, earlier), 0);
    EXPECT_TRUE(isA<VxDbRevolvedSurface>(counterpart(read, ids[0])));
    EXPECT_TRUE(isA<VxDbSweptSurface>(counterpart(read, ids[1])));
    EXPECT_TRUE(isA<VxDbLoftedSurface>(counterpart(read, ids[2])));
    for (const VxDbObjectId& id : ids)
    {
      const VxDbObjectPointer<VxDbSurface> surface(counterpart(read, id), VxDb::kForWrite), before(id);
      ASSERT_TRUE(surface);
      // The area of the body as read would prove little about the profiles. It is compared only
      // after the body has been made anew from them.
      EXPECT_EQ(surface->imp()->regenerateBody(), 0);
      EXPECT_NEAR(areaOf(*surface.object()), areaOf(*before.object()), 1e-6);
    }
  }
}

// A surface is converted as for an earlier release, changed, saved and read. It must be restored only if it was at most
// moved, rotated or mirrored.
TEST_F(EarlierReleases, LeaveSurfacesPlainThatTheyChanged)
{
  using Change = std::function<void(VxDbSurface&)>;
  const auto moved = [](const VxGeMatrix3d& matrix) {
    // The matrix is captured by value, because the argument is a temporary that is gone when the
    // change is finally applied.
    return [matrix](VxDbSurface& plain) { EXPECT_EQ(plain.transformBy(matrix), 0); };
  };
  const struct
  {
    const char* what;
    // Chooses the surface to start from: bentWall() if true, hill() if false.
    bool isWall;
    Change change;
    // Whether reading must give back the derived class. Otherwise the surface must stay a
    // VxDbSurface with the shape that the change gave it.
    bool comesBack;
  } cases[] = {
    {"as it was", true, [](VxDbSurface&) {}, true},
    {"moved", true, moved(VxGeMatrix3d::translation({10, 0, 0})), true},
    {"turned", true, moved(VxGeMatrix3d::rotation(1, {1, 2, 3}, {4, 0, 0})), true},
    {"mirrored", true, moved(VxGeMatrix3d::mirroring(VxGePlane({7, 0, 0}, {1, 0, 0}))), true},
    {"scaled", true, moved(VxGeMatrix3d::scaling(2, {})), false},
    {"cut", true,
     [](VxDbSurface& plain) {
       VxDbSurface *half = nullptr, *made = nullptr;
       EXPECT_EQ(plain.splitByPlane(VxGePlane({0, 0, 2.5}, {0, 0, 1}), half, made), 0);
       delete half;
     },
     false},
    {"bent a little", false,
     [](VxDbSurface& plain) {
       const NurbSurfacePtr other = hill();
       // The point rises from 1 to 1.01 only, so even a change this small must keep the old data
       // from being used.
       EXPECT_EQ(other->setControlPointAt(2, 2, {2, 2, 1.01}), 0);
       VxModeler::Base::deleteEntity(plain.KELBodyCopy());
       BODY* const old = plain.getLockedWritableKELBody();
       plain.commitWritableKELBody();
       // The surface gets a copy, since other deletes its own body at the end of this function.
       // The previous body is deleted by hand, and only after the new one has taken its place.
       EXPECT_EQ(plain.setKELBody(other->KELBodyCopy()), 0);
       VxModeler::Base::deleteEntity(old);
     },
     false},
    {"robbed of data", true,
     [](VxDbSurface& plain) {
       resbuf* chain = nullptr;
       ASSERT_EQ(VxXrecRoundTrip::yankSection(&plain, L"VeltExtrudedSurfaceData", chain), 0);
       resbuf* last = chain;
       // Stops at the last buffer but one, which needs a chain of at least two. With a, b and c it
       // stops at b; c is then unlinked before its release, and the shortened chain a, b is put
       // back.
       while (last->next->next)
         last = last->next;
       vxutRelRb(std::exchange(last->next, nullptr));
       EXPECT_EQ(VxXrecRoundTrip::putSection(&plain, L"VeltExtrudedSurfaceData", chain), 0);
       vxutRelRb(chain);
     },
     false},
  };
  for (const auto& one : cases)
    for (const bool asText : {false, true})
    {
      VxDbDatabase drawing;
      const VxDbObjectId id = one.isWall ? post(drawing, bentWall()) : post(drawing, hill().release());
      ASSERT_EQ(decompose(id), 0) << one.what;
      ASSERT_TRUE(isA<VxDbSurface>(id)) << one.what;
      double area = 0;
      VxDbExtents extents, found;
      {
        const VxDbObjectPointer<VxDbSurface> plain(id, VxDb::kForWrite);
        one.change(*plain.object());
        // Area and extents are taken after the change, so they describe what the file must
        // reproduce whether or not the class comes back.
        area = areaOf(*plain.object());
        plain->getGeomExtents(extents);
      }
      const VxString path = file("touched");
      VxDbDatabase read(false);
      // No release is named here, as the surface has been converted already. What is tested is the
      // decision made on reading.
      ASSERT_EQ(throughFile(drawing, path, asText, read), 0);
      const VxDbObjectPointer<VxDbSurface> surface(counterpart(read, id), VxDb::kForWrite);
      ASSERT_TRUE(surface) << one.what;
      EXPECT_EQ(surface->isA() != VxDbSurface::desc(), one.comesBack) << one.what << asText;
      EXPECT_NEAR(areaOf(*surface.object()), area, 1e-6) << one.what;
      surface->getGeomExtents(found);
      EXPECT_TRUE(found.minPoint().isEqualTo(extents.minPoint(), VxGeTol(1e-6))) << one.what;
      // The cast gives null for plain surfaces and for the hill, so only restored walls go through
      // the following checks.
      if (VxDbExtrudedSurface* const wall = VxDbExtrudedSurface::cast(surface.object()))
      {
        EXPECT_EQ(wall->setHeight(10), 0);
        EXPECT_NEAR(areaOf(*wall), 100, 1e-6);
        wall->getGeomExtents(found);
        // The taller wall must still contain the lowest corner of the old one, so the creation
        // data has to have moved along with the body. After the shift by 10 that corner is at x =
        // 10, while a wall rebuilt at its first place would reach only from 0 to 6.
        EXPECT_TRUE(VxGeBoundBlock3d(found.minPoint(), found.maxPoint()).isOn(extents.minPoint(), VxGeTol(1e-3)))
          << one.what;
      }
    }
}

TEST_F(EarlierReleases, TakingApartCanBeTakenBack)
{
  VxDbDatabase drawing;
  const VxDbObjectId id = post(drawing, hill().release());
  ASSERT_EQ(decompose(id), 0);
  // No undo group is opened around the conversion, yet one step must take back all of it and leave
  // the surface in the drawing.
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  ASSERT_TRUE(isA<VxDbNurbSurface>(id));
  EXPECT_EQ(controlPointAt(*VxDbObjectPointer<VxDbNurbSurface>(id).object(), 2, 2).z, 1);
  ASSERT_EQ(vxdbRedo(&drawing), 0);
  EXPECT_TRUE(isA<VxDbSurface>(id));
}

TEST_F(EarlierReleases, OrdinarySurfacesAreLeftAlone)
{
  VxDbDatabase drawing;
  const VxDbObjectId round = post(drawing, extruded(VxDbCircle({}, VxGeVector3d::kZAxis, 2)));
  EXPECT_EQ(decompose(round), Velt::NotApplicable);
  // This surface was never added to a drawing, which is reported by a status of its own.
  EXPECT_EQ(hill()->imp<VxDbImpObject>()->decomposeForEarlierRelease(earlier), Velt::NoDatabase);
  for (int i = 0; i < 500; ++i)
    post(drawing, square(i).release());
  ASSERT_EQ(drawing.saveDrawing(file("ordinary")), 0);
  // Counted after the save, so that bodies held by the first drawing are included on both sides.
  // The drawing that is read is still alive at the second count, so any body made for it would
  // show.
  const size_t before = VxModeler::liveEntities();
  VxDbDatabase read(false);
  ASSERT_EQ(read.readDrawing(file("ordinary")), 0);
  EXPECT_EQ(VxModeler::liveEntities(), before) << "no body was restored";
}

TEST_F(EarlierReleases, TimeGrowsWithTheNumberOfSurfaces)
{
  const NurbSurfacePtr surface = hill();
  const auto withCopies = [&](int count) {
    auto drawing = std::make_unique<VxDbDatabase>();
    for (int i = 0; i < count; ++i)
      post(*drawing, VxDbEntity::cast(surface->clone()));
    return drawing;
  };
  // Both drawings are built beforehand, so only saving is timed. Their sizes differ by the factor
  // 10 that is passed to growsLinearly.
  const auto few = withCopies(20), many = withCopies(200);
  const auto save = [&](VxDbDatabase& drawing) { EXPECT_EQ(drawing.saveDrawing(file("many"), earlier), 0); };
  EXPECT_TRUE(growsLinearly(
    10, [&] { save(*many); }, [&] { save(*few); }));
}
