// Tests that faces and edges of solids are found again after modelling operations.
#include "assocPersSubent.h"
#include "kelEdit.h"
#include "namedSolids.h"
#include "solid/edgeBlendData.h"
#include "throughFile.h"

namespace {

using Places = std::vector<VxGePoint3d>;

const VxGePoint3d edgeOfBox(5, 0, 5);   // between the faces with normals +x and +z

}   // namespace

TEST_F(NamedSolids, AreNamedWhenTheyAreClosed)
{
  auto* solid = new VxDb3dSolid;
  ASSERT_EQ(vxdbPostToDb(solid, &drawing), 0);
  // The solid gets its body only after it was added to the drawing. So the names are there once it
  // is closed, and id is fetched before, while the pointer may still be used.
  ASSERT_EQ(solid->createBox(10, 10, 10), 0);
  const VxDbObjectId id = solid->objectId();
  ASSERT_EQ(solid->close(), 0);

  const std::vector<UInt32> own{stepOf(id)};
  ASSERT_NE(own[0], 0u);
  const BodyOf box(id);
  EXPECT_TRUE(Manager::doesBodyHaveAllMandatoryPersSubentNamingData(box.body));
  EXPECT_EQ(managerOf(drawing)->auditBody(box.body, nullptr), 0);
  // Only faces carry the step themselves. Edges and vertices have none of their own, and show that
  // of the faces around them if these are included.
  for (const bool around : {false, true})
  {
    VxArray<KelEntityStepIds> faces, edges, vertices;
    Manager::getStepIdsFromEntities(box.body, around, &faces, &edges, &vertices);
    ASSERT_EQ(faces.length(), 6);
    ASSERT_EQ(edges.length(), 12);
    ASSERT_EQ(vertices.length(), 8);
    for (const KelEntityStepIds& face : faces)
      EXPECT_EQ(listed(face.stepIds), own);
    for (const auto* others : {&edges, &vertices})
      for (const KelEntityStepIds& one : *others)
        EXPECT_EQ(listed(one.stepIds), around ? own : std::vector<UInt32>());
  }
}

TEST_F(NamedSolids, ACutEdgeIsFoundAfterEveryRebuild)
{
  const VxDbObjectId id = post(new VxDb3dSolid);
  // Each rebuild uses the same step of the fixture, so the faces of the new box get the names of
  // the old ones.
  rebuild(id, 10);
  const UInt32 whole = idOfEdge(id, edgeOfBox);
  ASSERT_NE(whole, 0u);
  EXPECT_EQ(midpointsOf(whole, id), Places{edgeOfBox});

  // The tool spans y = -1 to 1 and cuts the edge from y = -5 to 5 in two. The remaining pieces
  // have their midpoints at y = -3 and 3.
  subtract(id, box(4, 2, 20, {5, 0, 0}));
  EXPECT_EQ(midpointsOf(whole, id), (Places{{5, -3, 5}, {5, 3, 5}}));
  const UInt32 half = idOfEdge(id, {5, 3, 5});

  // The new box has no slot at first, and its edge lies at x = 6 instead of 5. After the same cut,
  // the id of the whole edge must find both pieces again, and the id of one half only this half.
  rebuild(id, 12);
  subtract(id, box(4, 2, 20, {6, 0, 0}));
  EXPECT_EQ(midpointsOf(whole, id), (Places{{6, -3, 5}, {6, 3, 5}}));
  EXPECT_EQ(midpointsOf(half, id), (Places{{6, 3, 5}}));

  // The ids are looked up through the manager of the drawing that was read, so the names must have
  // been written to the file, as text and as binary.
  for (const bool isText : {false, true})
  {
    const VxString path = file("named");
    VxDbDatabase read(false);
    ASSERT_EQ(throughFile(drawing, path, isText, read), 0);
    EXPECT_EQ(midpointsOf(whole, counterpart(read, id)), (Places{{6, -3, 5}, {6, 3, 5}}));
    EXPECT_EQ(midpointsOf(half, counterpart(read, id)), (Places{{6, 3, 5}}));
  }

  // This tool takes away everything beyond x = 4 over the whole width. The box then has a new edge
  // at x = 4, which must not be taken for the old one.
  subtract(id, box(4, 20, 20, {6, 0, 0}));
  EXPECT_EQ(midpointsOf(whole, id), Places());
}

// The end of a pocket is cut away by a wider one, whose floor and walls are new. None of these may pass for the old end.
TEST_F(NamedSolids, AnEdgeThatWasCutAwayIsNotFoundElsewhere)
{
  const VxDbObjectId id = postBox(drawing, 20, 20, 10);
  // The pocket reaches from x = -6 to 0 and from y = -4 to 4, so its end at the top of the box has
  // the midpoint (0, 0, 5).
  subtract(id, box(6, 8, 4, {-3, 0, 5}));
  const UInt32 end = idOfEdge(id, {0, 0, 5});
  ASSERT_NE(end, 0u);
  // Written and read before the second cut, so that this cut can be made in both drawings, with
  // the names in memory and with those from the file.
  VxDbDatabase read(false);
  ASSERT_EQ(throughFile(drawing, file("pocket"), false, read), 0);
  for (const VxDbObjectId& solid : {id, counterpart(read, id)})
  {
    EXPECT_EQ(midpointsOf(end, solid), (Places{{0, 0, 5}}));
    // The wider pocket starts at x = 0, exactly where the old one ends, and reaches from y = -6 to
    // 6. It opens the whole end wall, but leaves new walls at x = 0 on both sides of it.
    subtract(solid, box(6, 12, 4, {3, 0, 5}));
    EXPECT_EQ(midpointsOf(end, solid), Places());
  }
}

TEST_F(NamedSolids, MergedFacesHaveTheStepsOfBoth)
{
  const VxDbObjectId id = postBox(drawing, 10, 10, 10);
  SolidPtr neighbour = cube({10, 0, 0});
  const VxDbObjectId other = post(neighbour.release());
  const UInt32 first = stepOf(id), second = stepOf(other);
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite), tool(other, VxDb::kForWrite);
    ASSERT_EQ(solid->booleanOper(VxDb::kBoolUnite, tool.object()), 0);
    // The steps are compared before and after cleanBody, which must not change them. The two end
    // faces come from one box each, and the four long sides from both. A multiset is used because
    // the order of the faces does not matter.
    for (int cleaned = 0; cleaned < 2; ++cleaned)
    {
      VxArray<KelEntityStepIds> faces;
      Manager::getStepIdsFromEntities(solid->getLockedKELBody(), false, &faces, nullptr, nullptr);
      // The steps are already copied into faces, so the body is unlocked before cleanBody changes
      // it.
      solid->unlockKELBody();
      std::multiset<std::vector<UInt32>> steps;
      for (const KelEntityStepIds& face : faces)
        steps.insert(listed(face.stepIds));
      const std::vector<UInt32> both{first, second};
      EXPECT_EQ(steps, (std::multiset<std::vector<UInt32>>{{first}, {second}, both, both, both, both}));
      ASSERT_EQ(solid->cleanBody(), 0);
    }
  }
}

TEST_F(NamedSolids, ABlendKeepsItsNameWhateverItsSize)
{
  // Passes the calls of the fillet on to the manager, always with the same step, so blends of
  // separate computations can get the same names.
  struct Namer : IVxDbAssocPersSubentManagerReevaluateCallback
  {
    void preReevaluateBlend(VxDbKel::BlendAnnotations* annotations) override
    {
      manager->preReevaluateBlend(step, annotations);
    }
    void reevaluateBlend(VxDbKel::BlendAnnotations* annotations) override
    {
      manager->reevaluateBlend(step, annotations);
    }
    Manager* manager = nullptr;
    UInt32 step = 0;
  } namer;
  // Stays open until the end of the test, as namer keeps a plain pointer to the manager.
  const ManagerPtr manager = managerOf(drawing);
  namer.manager = manager.object();
  namer.step = manager->createNewStep(true);

  const auto rounded = [&](double radius, std::initializer_list<VxGePoint3d> edges) {
    kelclient::BodyPtr body = kelclient::box(10, 10, 10);
    // The box gets its names before the fillet is computed, under the step that the callbacks use
    // too.
    manager->reevaluatePrimitive(step, false, body.get());
    VxDbKel::VxGeFilletData fillet;
    fillet.setPersSubentManagerReevaluateCallback(&namer);
    for (const VxGePoint3d& middle : edges)
      for (const auto& edge : VxModeler::Topo::VxKelBody(body.get()).getEdges())
        if (edge.getMidPoint().isEqualTo(middle))
          fillet.addEdge(edge.entity());
    fillet.addRadius(radius);
    EXPECT_EQ(fillet.compute(), 0);
    return body;
  };
  const auto curvedFaceAt = [](const kelclient::BodyPtr& body, const VxGePoint3d& place) -> ENTITY* {
    for (const auto& face : VxModeler::Topo::VxKelBody(body.get()).getFaces())
      if (!face.isPlanar() && face.contains(place))
        return face.entity();
    return nullptr;
  };
  const auto onBlend = [](double radius) {
    // The middle of the arc around (5 - r, 5 - r) lies at 5 - r + r * sqrt(0.5) in x and z. That
    // is about 4.707 for radius 1 and 4.414 for radius 2.
    const double along = 5 - radius * (1 - std::sqrt(0.5));
    return VxGePoint3d(along, 0, along);
  };

  const kelclient::BodyPtr first = rounded(1, {edgeOfBox});
  // A blend of radius 1 removes a square of area 1 less a quarter circle along 10 units. As
  // atan(1) is a quarter of pi, about 997.85 remain.
  EXPECT_NEAR(volumeOf(first.get()), 1000 - 10 * (1 - std::atan(1)), 1e-6);
  BODY* body = first.get();
  ENTITY* blend = curvedFaceAt(first, onBlend(1));
  ASSERT_TRUE(blend);
  const UInt32 id = manager->createNewPersSubent(body, blend, nullptr, true);

  // Besides the larger radius, a second edge is rounded. The id must find only the blend at x = 5,
  // not the new one at x = -5.
  const kelclient::BodyPtr second = rounded(2, {edgeOfBox, {-5, 0, 5}});
  VxArray<ENTITY*> found;
  manager->getEntitiesFromPersSubentId(id, second.get(), nullptr, found);
  ASSERT_EQ(found.length(), 1);
  EXPECT_EQ(found[0], curvedFaceAt(second, onBlend(2)));
}
