// Tests that references to the faces and edges of surfaces stay valid when the surfaces are edited or built again.
#include "bodies.h"
#include "kelEntities.h"

#include "dbClass.h"
#include "dbCurves.h"
#include "dbDatabase.h"

#include <functional>

namespace {

// The result is a wire body with one straight edge, which serves as a sweep profile, a patch input
// or a network section.
BODY* line(const VxGePoint3d& start, const VxGePoint3d& end)
{
  VxArray<VxGePoint3d> points;
  points.append(start);
  points.append(end);
  return Create::wireFromPoints(points);
}

// Returns a sheet: a line of length 10 along y, extruded in this direction.
BODY* sheet(const VxGePoint3d& start, const VxGeVector3d& direction)
{
  BODY* made = nullptr;
  // The callers start at y = -5, so the sheet reaches from y = -5 to 5 and its borders along y
  // have their middle at y = 0. That is why the tests look for these borders at points such as
  // (10, 0, 0).
  EXPECT_EQ(VxApp::extrudeEntity(line(start, start + VxGeVector3d::kYAxis * 10), {}, direction, false, made), Velt::Ok);
  return made;
}

bool isNamed(const BodyPtr& body)
{
  return SolidReevaluateUtils::doesBodyHaveMandatoryExplicitIds(body.get());
}

// Splits the first word of the border's only id: the top 8 bits hold the role and the low 24 bits
// the number. A word of (Role::border << 24) | 1 thus gives 1.
uint32_t numberOf(const EDGE* border)
{
  ExplicitIds names;
  KELInterface::getExplicitIdsFromEntity(border, names);
  EXPECT_EQ(names.size(), 1u);
  EXPECT_EQ(names.at(0).a >> 24, uint32_t(Role::border));
  return names.at(0).a & 0xffffff;
}

// A test uses the same two steps in each pass: first names the input sheets and second the result
// of the operation. Because the steps do not change, an id taken in one pass can be looked up in
// the body of the next.
struct Surfaces : Named
{
  uint32_t first = manager.createNewStep(), second = manager.createNewStep();

  // Lies in the plane z = 0, with x from 0 to length and y from -5 to 5, and is named under the
  // first step.
  BodyPtr floor(double length) { return primitive(first, BodyPtr(sheet({0, -5, 0}, {length, 0, 0}))); }
};

}   // namespace

TEST(NamingSurfaces, ExtendedBorders)
{
  Surfaces names;
  uint32_t moved = 0, other = 0;
  // Each pass extends a fresh floor. The ids are taken at distance 2, where the border lies at x =
  // 12, and must then lead to the border at x = 13 of the second floor.
  for (const double distance : {2.0, 3.0})
  {
    const BodyPtr body = names.floor(10);
    // The positions have to be read before extendSurface, which changes this body in place.
    // Afterwards the old ends and middles of the borders could no longer be had from it, and
    // reevaluateExtend needs them.
    std::vector<EdgeStartMidEndPublic> before(4);
    std::vector<EDGE*> edges;
    KELInterface::getAllBodyFacesEdgesVertices(body.get(), nullptr, &edges, nullptr);
    ASSERT_EQ(edges.size(), 4u);
    for (size_t i = 0; i < 4; ++i)
      KELInterface::getEdgeStartMidEnd(edges[i], before[i]);
    VxArray<EDGE*> extended;
    extended.append(at<EDGE>(body, {10, 0, 0}));
    BODY* extension = nullptr;
    ASSERT_EQ(VxApp::extendSurface(body.get(), extended, distance, 0, extension), Velt::Ok);
    SurfaceReevaluate::reevaluateExtend(&names.manager, names.second, body.get(), before);
    EXPECT_TRUE(isNamed(body));
    EDGE *now = at<EDGE>(body, {10 + distance, 0, 0}), *opposite = at<EDGE>(body, {0, 0, 0});
    // Zero means that no id has been taken yet, so only the first pass stores one. Later passes
    // keep it, which makes the lookups below a test of the old reference and not of a new one.
    moved = moved ? moved : names.idOf(body, now);
    other = other ? other : names.idOf(body, opposite);
    EXPECT_EQ(names.find(moved, body), std::vector<ENTITY*>{now});
    EXPECT_EQ(names.find(other, body), std::vector<ENTITY*>{opposite});
  }
}

TEST(NamingSurfaces, OffsetFacesAndBordersAreKnownByTheirSources)
{
  Surfaces names;
  uint32_t face = 0, border = 0;
  // Both the offset and the size of the source change: the sheet is 9 long in the first pass and
  // 10 in the second.
  for (const double distance : {1.0, 2.0})
  {
    const BodyPtr source = names.floor(8 + distance);
    OffsetAnnoCallback callback(1);
    BODY* made = nullptr;
    ASSERT_EQ(VxApp::offsetSheet(source.get(), distance, made, false, &callback), Velt::Ok);
    const BodyPtr body(made);
    // The data now belongs to the test. It has to live until reevaluateOffset has read it, and
    // deleteAnnotationData then also resets the pointer to null.
    AnnotationData* data = callback.releaseAnnotationData();
    ASSERT_TRUE(data);
    SurfaceReevaluate::reevaluateOffset(&names.manager, names.second, {made}, data);
    deleteAnnotationData(data);
    EXPECT_FALSE(data);
    EXPECT_TRUE(isNamed(body));
    // The height is read from a vertex, so the test does not depend on the side of the source to
    // which a positive distance leads.
    const double z = Topo::VxKelBody(made).getVertices()[0].getPoint().z;
    EDGE* now = at<EDGE>(body, {8 + distance, 0, z});
    face = face ? face : names.idOf(body, Topo::VxKelBody(made).getFaceAt(0).entity());
    border = border ? border : names.idOf(body, now);
    EXPECT_EQ(names.find(face, body).size(), 1u);
    EXPECT_EQ(names.find(border, body), std::vector<ENTITY*>{now});
    // One face and four borders make five names. All must come from the second step, so none
    // inherited from the source may remain.
    EXPECT_EQ(stepsOf(body), std::vector<uint32_t>(5, names.second));
  }
  // A new source is still named under the first step, even after the offsets were named under the
  // second.
  EXPECT_EQ(stepsOf(names.floor(3)), std::vector<uint32_t>(5, names.first));
}

TEST(NamingSurfaces, FilletBetweenSurfacesAndWhatItCut)
{
  Surfaces names;
  uint32_t blend = 0, rail = 0, end = 0, cut = 0, kept = 0;
  // Two passes trim the surfaces and the last does not. The blend must keep its names through all
  // three, including the change from trimmed to untrimmed.
  for (const auto& [radius, trim] : {std::pair(1.0, 3), {2.0, 3}, {3.0, 0}})
  {
    // The wall stands on the border of the floor at x = 0 and reaches up to z = 10, so the two
    // sheets meet at a right angle. The raw pointers go to the kernel calls, while floor and wall
    // below own the bodies.
    BODY *one = names.floor(10).release(),
         *two = names.primitive(names.first, BodyPtr(sheet({0, -5, 0}, {0, 0, 10}))).release(), *made = nullptr;
    const BodyPtr floor(one), wall(two);
    ASSERT_EQ(VxApp::filletSurfaces(one, nullptr, 0.5, 0.5, two, nullptr, 0.5, 0.5, radius, trim, made), Velt::Ok);
    const BodyPtr body(made);
    SurfaceReevaluate::reevaluateFilletChamfer(&names.manager, names.second, made, {one, two}, {trim != 0, trim != 0});
    // The two inputs are checked as well as the blend, because trimming gives them new borders.
    for (const BodyPtr* each : {&body, &floor, &wall})
      EXPECT_TRUE(isNamed(*each));
    // Stores the id on its first use and in later passes expects the stored id to lead to the
    // given entity alone.
    const auto check = [&names](uint32_t& id, const BodyPtr& in, ENTITY* entity) {
      id = id ? id : names.idOf(in, entity);
      EXPECT_EQ(names.find(id, in), std::vector<ENTITY*>{entity});
    };
    // The arc touches both sheets and has its centre at x = z = radius. Its middle lies one radius
    // from there towards the corner, at radius - radius * sqrt(0.5) in x and z: about 0.29 for
    // radius 1 and 0.59 for radius 2.
    const double bow = radius * (1 - std::sqrt(0.5));
    check(blend, body, at<FACE>(body, {bow, 0, bow}));
    check(rail, body, at<EDGE>(body, {radius, 0, 0}));
    check(end, body, at<EDGE>(body, {bow, 5, bow}));
    // The rail on the first surface has number 0 and the one on the second has 1. The two ends
    // share 2 and 3; only their sum is tested, so either end may have either number.
    EXPECT_EQ(numberOf(at<EDGE>(body, {radius, 0, 0})), 0u);
    EXPECT_EQ(numberOf(at<EDGE>(body, {0, 0, radius})), 1u);
    EXPECT_EQ(numberOf(at<EDGE>(body, {bow, 5, bow})) + numberOf(at<EDGE>(body, {bow, -5, bow})), 2u + 3);
    // Without trimming the floor still begins at x = 0 and has no border at x = radius to look
    // for.
    if (trim == 0)
      continue;
    check(cut, floor, at<EDGE>(floor, {radius, 0, 0}));
    // The top of the wall is far from the blend, so its name from the first step must outlast the
    // cut.
    check(kept, wall, at<EDGE>(wall, {0, 0, 10}));
  }
}

TEST(NamingSurfaces, PatchBordersAreKnownByTheirInputs)
{
  Surfaces names;
  uint32_t left = 0;
  for (const int turn : {0, 1})
  {
    const double size = 4 + turn;
    const VxGePoint3d corners[] = {{0, 0, 0}, {size, 0, 0}, {size, 3, 0}, {0, 3, 0}};
    PatchGroup group;
    // Owns the wires, whose edges group and inputs only point to, so it must outlive the calls
    // below.
    std::vector<BodyPtr> wires;
    std::vector<ENTITY*> inputs;
    for (int i = 0; i < 4; ++i)
    {
      wires.emplace_back(line(corners[i], corners[(i + 1) % 4]));
      EDGE* edge = Topo::VxKelBody(wires.back().get()).getEdges()[0].entity();
      // Whole wires and single edges alternate, as both are accepted as inputs. Their order stays
      // that of the corners in both passes, unlike the order in the group, so a name that followed
      // the kernel's order would change.
      inputs.push_back(i % 2 ? static_cast<ENTITY*>(edge) : wires.back().get());
      // The kernel receives the edges in another order each time.
      group.edges.insert(turn ? group.edges.begin() : group.edges.end(), edge);
    }
    VxArray<PatchGroup*> groups;
    groups.append(&group);
    BODY* made = nullptr;
    ASSERT_EQ(VxApp::patchSurface(made, groups, VxArray<PatchGroup*>()), Velt::Ok);
    const BodyPtr body(made);
    // An input that is null must not disturb the names of the others.
    inputs.push_back(nullptr);
    SurfaceReevaluate::reevaluateFromEdges(&names.manager, names.second, made, inputs);
    EXPECT_TRUE(isNamed(body));
    // This border comes from the last wire, from (0, 3, 0) to (0, 0, 0), and stays in place when
    // the size grows from 4 to 5.
    EDGE* now = at<EDGE>(body, {0, 1.5, 0});
    left = left ? left : names.idOf(body, now);
    EXPECT_EQ(names.find(left, body), std::vector<ENTITY*>{now});
  }
}

TEST(NamingSurfaces, NetworkBordersCountFromTheFirst)
{
  Surfaces names;
  uint32_t first = 0, opposite = 0;
  for (const double size : {4.0, 6.0})
  {
    const BodyPtr wires[] = {BodyPtr(line({0, 0, 0}, {size, 0, 0})), BodyPtr(line({0, 3, 0}, {size, 3, 0})),
                             BodyPtr(line({0, 0, 0}, {0, 3, 0})), BodyPtr(line({size, 0, 0}, {size, 3, 0}))};
    // The two lists hold pointers to these sections, so the sections have to stay in place until
    // the loft is made.
    LoftSection sections[4];
    VxArray<LoftSection*> along, across;
    for (int i = 0; i < 4; ++i)
    {
      sections[i].entity = wires[i].get();
      (i < 2 ? along : across).append(&sections[i]);
    }
    BODY* made = nullptr;
    COEDGE* border = nullptr;
    ASSERT_EQ(VxApp::networkLoft(made, along, across, border), Velt::Ok);
    const BodyPtr body(made);
    // The coedge returned by networkLoft marks the border at which the numbering starts.
    SurfaceReevaluate::reevaluateNetwork(&names.manager, names.second, made, border);
    EXPECT_TRUE(isNamed(body));
    first = first ? first : names.idOf(body, at<EDGE>(body, {size / 2, 0, 0}));
    opposite = opposite ? opposite : names.idOf(body, at<EDGE>(body, {size / 2, 3, 0}));
    EXPECT_EQ(names.find(first, body), std::vector<ENTITY*>{at<EDGE>(body, {size / 2, 0, 0})});
    EXPECT_EQ(names.find(opposite, body), std::vector<ENTITY*>{at<EDGE>(body, {size / 2, 3, 0})});
  }
}

namespace {

// Not owned. The callback below receives only an object id, so each pass sets this to its own
// floor before it starts the trim.
BODY* drawn = nullptr;   // body of the surface in the drawing

// Ignores the id and hands out a copy, so the operation does not work on the floor itself.
ES copyDrawn(const VxDbObjectId&, BODY*& body)
{
  ENTITY* copy = nullptr;
  Base::copyWithOwner(drawn, copy);
  body = static_cast<BODY*>(copy);
  return Velt::Ok;
}

}   // namespace

TEST(NamingSurfaces, TrimmedBordersAreKnownByTheirTool)
{
  vxdbStartHost();
  registerEntityBridge({nullptr, copyDrawn, nullptr});
  VxDbDatabase database;
  VxDbObjectId surface;
  // A plain line is enough here, since copyDrawn supplies the body and the object only has to
  // provide an id.
  VxDbLine* entity = new VxDbLine;
  ASSERT_EQ(database.addVxDbObject(entity, surface), Velt::Ok);
  entity->close();

  Surfaces names;
  uint32_t cut = 0, kept = 0;
  for (const double place : {6.0, 7.0})
  {
    const BodyPtr floor = names.floor(10);
    drawn = floor.get();
    // Both tools stand upright and cross the whole width of the floor, at x = place and at x = 2.
    // With their different relations the strip between them remains, so the middle of its side is
    // at x = 4 for place 6 and 4.5 for place 7.
    const BodyPtr tools[] = {BodyPtr(sheet({place, -5, -3}, {0, 0, 6})), BodyPtr(sheet({2, -5, -3}, {0, 0, 6}))};
    VxArray<TrimRecord> records;
    for (const int i : {0, 1})
    {
      TrimRecord record;
      record.tool = tools[i].get();
      record.relation = i;
      records.append(record);
    }
    VxApp::TrimSurfaceWithTrimInfo trim;
    VxArray<EDGE*> edges;
    VxArray<VxArray<FACE*>> faces;
    VxArray<ENTITY*> bodies;
    ASSERT_EQ(trim.start(surface, records, false, 7, edges, faces), Velt::Ok);
    trim.getNewBlankBodies(bodies);
    ASSERT_EQ(bodies.length(), 1);
    // Holds the body only because the helpers take a BodyPtr. It must be released at the end of
    // the pass, or the body would be deleted here as well.
    BodyPtr body(static_cast<BODY*>(bodies[0]));
    SurfaceReevaluate::reevaluateTrim(&names.manager, names.second, body.get(), {edges.begin(), edges.end()}, {});
    EXPECT_TRUE(isNamed(body));
    EDGE *now = at<EDGE>(body, {place, 0, 0}), *side = at<EDGE>(body, {(2 + place) / 2, 5, 0});
    cut = cut ? cut : names.idOf(body, now);
    kept = kept ? kept : names.idOf(body, side);
    EXPECT_EQ(names.find(cut, body), std::vector<ENTITY*>{now});
    EXPECT_EQ(names.find(kept, body), std::vector<ENTITY*>{side});
    body.release();   // now owned by the operation
  }
}

TEST(NamingSurfaces, UnsuitableInputLeadsToPlainNames)
{
  Surfaces names;
  PersSubentManager* manager = &names.manager;
  const BodyPtr gone = names.floor(3);
  // This pointer is taken before its body is extended, and it never belongs to the bodies that are
  // named below.
  EDGE* stale = at<EDGE>(gone, {3, 0, 0});
  VxArray<EDGE*> extended;
  extended.append(stale);
  BODY* extension = nullptr;
  ASSERT_EQ(VxApp::extendSurface(gone.get(), extended, 1, 0, extension), Velt::Ok);
  const std::vector<EDGE*> edges = {nullptr, stale};
  FACE* const caps[2] = {};
  // Each call lacks something: null caps, edges or bodies, empty lists, or fewer ids or flags than
  // there are entries. The functions must then still name the body.
  const std::function<void(BODY*)> calls[] = {
    [&](BODY* body) { SolidReevaluate::reevaluatePrimitive(manager, 9, true, body); },
    [&](BODY* body) { SolidReevaluate::reevaluateExtrude(manager, 9, body, true, caps, edges, {5}); },
    [&](BODY* body) { SolidReevaluate::reevaluateLoft(manager, 9, body, true, false, false, nullptr, {}, {}, {}); },
    [&](BODY* body) { SolidReevaluate::reevaluateTweak(manager, 9, body); },
    [&](BODY* body) { SurfaceReevaluate::reevaluateNetwork(manager, 9, body, nullptr); },
    [&](BODY* body) { SurfaceReevaluate::reevaluateTrim(manager, 9, body, edges, {}); },
    [&](BODY* body) {
      SurfaceReevaluate::reevaluateFilletChamfer(manager, 9, body, {nullptr, gone.get()}, {true});
    },
    [&](BODY* body) { SurfaceReevaluate::reevaluateExtend(manager, 9, body, {}); },
    [&](BODY* body) {
      SurfaceReevaluate::reevaluateOffset(manager, 9, {nullptr, body}, nullptr);
    },
    [&](BODY* body) {
      SurfaceReevaluate::reevaluateFromEdges(manager, 9, body, {nullptr, stale});
    },
  };
  for (const auto& call : calls)
  {
    // The sheet does not go through primitive, so the names found afterwards come from the call
    // under test.
    const BodyPtr body(sheet({0, -5, 0}, {4, 0, 0}));
    call(body.get());
    EXPECT_TRUE(isNamed(body)) << &call - calls;
    // A null body must be accepted too; the test passes this point if the call returns.
    call(nullptr);
  }
  const BodyPtr body = names.floor(3);
  // Zero reports that no id was made, for an edge of another body as for null. The tests above
  // rely on this when they use zero for an id not yet taken.
  EXPECT_EQ(SolidPersSubentManager::createNewPersSubent(manager, body.get(), stale, false), 0u);
  EXPECT_EQ(SolidPersSubentManager::createNewPersSubent(manager, body.get(), nullptr, false), 0u);
  EXPECT_TRUE(names.find(names.first, body).empty()) << "a step is no persistent id";
}
