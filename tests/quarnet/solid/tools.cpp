// Tests of the tools that surfaces and solids offer to the host.
#include "../modelledSolids.h"
#include "../solhist/recordedSolids.h"
#include "../surfaces/edgeRefs.h"
#include "../surfaces/surfaceShapes.h"

#include "assoc/surfaceToolsProvider.h"
#include "dbCurves.h"
#include "giInteract.h"
#include "solhist/nodes/dbShHistoryNode.h"
#include "solid/toolsProviders.h"
#include "surfaces/dbPlaneSurface.h"
#include "surfaces/lofts/dbLoftedSurface.h"
#include "surfaces/options/dbLoftOptions.h"

namespace {

using Paths = VxArray<VxDbFullSubentPath>;

// Asks surfaces and solids which tools they offer and compares the kinds as a list, so their order
// counts too. The provider is looked up through the class of the entity, and what it answers
// depends on how the entity was made and on the selected paths. Edits are made in inner blocks, so
// that the entity is closed before kinds() opens it for reading.
class Tools : public RecordedSolids
{
protected:
  template<class Provider>
  std::vector<int> kinds(const VxDbObjectId& id, const Paths* selected = nullptr, int expected = 0)
  {
    const VxDbObjectPointer<VxDbEntity> entity(id);
    auto* const provider = static_cast<VxDbEntityToolsProviderPE*>(entity->isA()->queryX(Provider::desc()));
    std::vector<VxRxObject*> tools;
    EXPECT_EQ(provider->getTools(entity.object(), selected, tools), expected);
    std::vector<int> kinds;
    for (VxRxObject* const tool : tools)
      kinds.push_back(static_cast<VxDbEntManipTool*>(tool)->kind());
    return kinds;
  }
  static Paths stepsAt(const VxDbObjectId& solid, std::initializer_list<int> steps)
  {
    Paths paths;
    for (const int step : steps)
      paths.append(VxDbFullSubentPath(solid, VxDbSubentId(VxDb::kClassSubentType, step, VxDbShHistoryNode::desc())));
    return paths;
  }
};

using Kinds = std::vector<int>;

}   // namespace

// Nothing is selected, so the making of the whole surface decides. A loft offers three tools and a
// plane surface none, which is still a success.
TEST_F(Tools, OfSurfacesByTheirMaking)
{
  VxDbCircle low({}, VxGeVector3d::kZAxis, 1), high({0, 0, 5}, VxGeVector3d::kZAxis, 2);
  VxArray<VxDbEntity*> sections, none;
  sections.append(&low);
  sections.append(&high);
  VxDbLoftOptions options;
  auto* const loft = new VxDbLoftedSurface;
  ASSERT_EQ(loft->createLoftedSurface(sections, none, nullptr, options), 0);
  const VxDbObjectId lofted = post(*drawing, loft), plain = post(*drawing, new VxDbPlaneSurface);
  EXPECT_EQ(kinds<VxDbSurfaceToolsProviderPE>(lofted), (Kinds{3, 4, 5}));
  EXPECT_EQ(kinds<VxDbSurfaceToolsProviderPE>(plain), Kinds());
}

// Selecting the faces or edges of a blend must offer the action that made it.
TEST_F(Tools, OfBlendedEdges)
{
  // The same edge is blended as a fillet, then on a new surface as a chamfer. The two must offer
  // different tools.
  for (const bool isChamfer : {false, true})
  {
    SurfacePtr corner = square();
    VxDbSurface* made = nullptr;
    ASSERT_EQ(corner->unionWith(surfaceAround({{0, 0, 0}, {0, 10, 0}, {0, 10, 10}, {0, 0, 10}}).get(), made), 0);
    const VxDbObjectId id = post(*drawing, corner.release());
    vxdbBeginUndoGroup(drawing.get());
    {
      SubentIds edge;
      // The two squares meet along x = 0, z = 0, and this is the middle of that edge.
      edge.add(edgeAt<VxDbSurface>(id, {0, 5, 0}).subentId());
      const VxDbObjectPointer<VxDbSurface> surface(id, VxDb::kForWrite);
      EXPECT_EQ(isChamfer ? surface->chamferEdges(edge, VxDbSubentId(1, 1), 2, 2, true)
                          : surface->filletEdges(edge, 2, true),
                0);
    }
    vxdbEndUndoGroup(drawing.get());
    Paths blended, other;
    // The blend has size 2, so it ends on the flat square at x = 2. The edge at x = 10 is the far
    // border, which the blend does not touch and which must offer nothing.
    blended.append(edgeAt<VxDbSurface>(id, {2, 5, 0}));
    other.append(edgeAt<VxDbSurface>(id, {10, 5, 0}));
    EXPECT_EQ(kinds<VxDbSurfaceToolsProviderPE>(id, &blended), Kinds{isChamfer ? 6 : 7});
    EXPECT_EQ(kinds<VxDbSurfaceToolsProviderPE>(id, &other), Kinds());
  }
}

TEST_F(Tools, OfSolidsByTheirSteps)
{
  const VxDbObjectId cube = box(10, 10, 10);
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(cube, VxDb::kForWrite);
    // The middles of the upper edges at x = 5 and x = -5. The blends lie on opposite sides and do
    // not meet.
    const VxGePoint3d first(5, 0, 5), second(-5, 0, 5);
    VxArray<double> radii, none;
    radii.append(1);
    ASSERT_EQ(solid->filletEdges(edgesAt(*solid.object(), &first), radii, none, none), 0);
    // The chamfer needs a base face that borders the edge, here the side facing -x.
    ASSERT_EQ(solid->chamferEdges(edgesAt(*solid.object(), &second),
                                  facesTowards(*solid.object(), -VxGeVector3d::kXAxis)[0], 1, 1),
              0);
  }
  EXPECT_EQ(kinds<VxDb3dSolidToolsProviderPE>(cube), Kinds()) << "its first step is a box";
  const VxDbObjectId steps = historyOf(cube);
  ASSERT_FALSE(steps.isNull());
  // Step 1 is the box, 2 the fillet and 3 the chamfer. The box adds no tool, which leaves one for
  // each of the two blends.
  const Paths both = stepsAt(cube, {1, 2, 3});
  EXPECT_EQ(kinds<VxDb3dSolidToolsProviderPE>(cube, &both), (Kinds{6, 7}));
}
