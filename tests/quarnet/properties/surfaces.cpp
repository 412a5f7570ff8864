// The members that all surfaces have.
#include "../surfaces/surfaceShapes.h"

#include "dbExtensions.h"
#include "members.h"
#include "properties/valueTypes.h"

class SurfaceMembers : public KernelTest
{};

TEST_F(SurfaceMembers, ReadAndWriteAPlaneSurface)
{
  const auto surface = square<VxDbPlaneSurface>();
  EXPECT_NEAR(get<double>(*surface, L"Area"), 100, 1e-9);
  EXPECT_NEAR(get<double>(*surface, L"Perimeter"), 40, 1e-9);
  EXPECT_EQ(get<VxString>(*surface, L"SurfaceTypeName"), L"Planar");
  EXPECT_TRUE(get<VxDbObjectId>(*surface, L"CreationActionBodyId").isNull());
  EXPECT_EQ(get<int>(*surface, L"CreationActionBodyType"), 0);
  EXPECT_EQ(get<MaintainAssociativityTypeEnum>(*surface, L"MaintainAssociativity"), kMaintainAssocNo);
  VxRxValue value;
  EXPECT_EQ(get(*surface, L"ShowAssociativity", value), 2);

  EXPECT_EQ(set(*surface, L"UIsoLineDensity", Int16(200)), 0);
  EXPECT_EQ(get<Int16>(*surface, L"UIsoLineDensity"), 200);
  for (const Int16 refused : {Int16(201), Int16(-1)})
    EXPECT_EQ(set(*surface, L"UIsoLineDensity", refused), 3);
  EXPECT_EQ(set(*surface, L"WireframeType", VxDbSurface::kIsoparms), 2);

  VxArray<VxRxMember*> all;
  VxRxMemberQueryEngine::theEngine()->list(VxDbSurface::desc(), nullptr, all);
  for (const VxRxMember* member : all)
    if (member->owner() == VxDbSurface::desc())
      looks(*member);
}
