// Surfaces as entities of the drawing.
#include "surfaces/dbSurface.h"

#include "dbDatabase.h"
#include "dbOpen.h"
#include "kelSurf.h"
#include "kernelTest.h"

namespace {

using kelclient::BodyPtr;

// Checks that a surface in a drawing rejects a missing body and can be trimmed through its id.
// SetUp posts one square, and the tests reach it only by m_id, measuring it with area(), which
// opens it anew each time.
class Surfaces : public KernelTest
{
protected:
  // Adds a square of side 4 to the drawing.
  void SetUp() override
  {
    KernelTest::SetUp();
    auto* surface = new VxDbSurface;
    EXPECT_EQ(surface->setKELBody(sheet({{0, 0, 0}, {4, 0, 0}, {4, 4, 0}, {0, 4, 0}, {0, 0, 0}}).release()), 0);
    // From here on the drawing owns the surface, which must be closed before others can open it.
    ASSERT_EQ(m_db->addVxDbObject(surface, m_id), 0);
    surface->close();
  }
  void TearDown() override
  {
    m_db.reset();
    KernelTest::TearDown();
  }

  static BodyPtr sheet(std::initializer_list<VxGePoint3d> outline)
  {
    return BodyPtr(VxModeler::Create::planarSheet(pointsOf(outline)));
  }
  double area() const
  {
    const VxDbObjectOpenGuard surface(m_id, VxDb::kForRead);
    double area = 0;
    EXPECT_EQ(VxDbSurface::cast(surface.object())->getArea(area), 0);
    return area;
  }

  std::unique_ptr<VxDbDatabase> m_db = std::make_unique<VxDbDatabase>();
  VxDbObjectId m_id;
};

}   // namespace

TEST_F(Surfaces, RefuseWhatIsNoBody)
{
  const VxDbObjectOpenGuard surface(m_id, VxDb::kForWrite);
  EXPECT_EQ(VxDbSurface::cast(surface.object())->setKELBody(nullptr), Velt::InvalidInput);
  EXPECT_NEAR(area(), 16, 1e-6);
}

// The kernel finds the body by the id of the surface, and replaces it by the trimmed one.
TEST_F(Surfaces, AreTrimmedInPlace)
{
  // The wall at x = 1 sticks out beyond the square on every side, so it cuts right across. The
  // record only borrows it.
  const BodyPtr wall = sheet({{1, -1, -1}, {1, 5, -1}, {1, 5, 1}, {1, -1, 1}, {1, -1, -1}});
  VxModeler::TrimRecord record;
  record.tool = wall.get();
  VxArray<VxModeler::TrimRecord> records;
  records.append(record);
  VxModeler::VxApp::TrimSurfaceWithTrimInfo trim;
  VxArray<EDGE*> cuts;
  VxArray<VxArray<FACE*>> faces;
  // Starting the trim leaves the stored surface alone; only end() changes it.
  ASSERT_EQ(trim.start(m_id, records, false, 7, cuts, faces), 0);
  EXPECT_NEAR(area(), 16, 1e-6);
  double left = 0;
  EXPECT_EQ(trim.end(m_id, left), 0);
  EXPECT_NEAR(area(), left, 1e-6);
  // The pieces have areas 1 * 4 = 4 and 3 * 4 = 12, both 4 away from 8.
  EXPECT_NEAR(std::abs(left - 8), 4, 1e-6) << "one side of the wall or the other";
}
