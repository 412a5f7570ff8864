// Entities of the drawing as kernel entities, and back.
#include "frame/entityConversion.h"

#include "dbFaces.h"
#include "dbSpline.h"
#include "entities/db3dSolid.h"
#include "entities/dbRegion.h"
#include "kelSurf.h"
#include "kernelTest.h"

namespace {

using kelclient::BodyPtr;
using EntityPtr = std::unique_ptr<VxDbEntity>;

// Solids are not allowed here, so this serves for curves. The caller owns the result; unless
// consume is set, it also keeps the kernel entity.
EntityPtr back(ENTITY* entity, bool consume, const VxGeVector3d* normal = nullptr)
{
  return EntityPtr(kelEntity2VxDbEntity(entity, consume, false, normal, true));
}

BodyPtr wire(std::initializer_list<VxGePoint3d> points)
{
  return BodyPtr(VxModeler::Create::wireFromPoints(pointsOf(points)));
}

class EntityConversion : public KernelTest {};

}   // namespace

TEST_F(EntityConversion, CurvesThereAndBack)
{
  auto* polyline = new VxDbPolyline;
  polyline->addVertexAt(0, {0, 0});
  polyline->addVertexAt(1, {4, 0}, 1);
  polyline->addVertexAt(2, {4, 4});
  // Most types come back as themselves. The face returns as a polyline, its outline. The four
  // points of the 3D polyline do not lie in one plane, so a flat polyline could not replace it.
  const struct
  {
    VxDbEntity* entity;
    const wchar_t* comesBackAs;
  } cases[] = {
    {new VxDbLine({1, 2, 3}, {4, 5, 6}), L"VxDbLine"},
    {new VxDbCircle({1, 2, 3}, {0, 0, 1}, 2), L"VxDbCircle"},
    {new VxDbArc({1, 2, 3}, 2, 0.5, 2), L"VxDbArc"},
    {new VxDbEllipse({1, 2, 3}, {0, 0, 1}, {4, 0, 0}, 0.5, 0.5, 2), L"VxDbEllipse"},
    {new VxDbSpline(pointsOf({{0, 0, 0}, {1, 2, 0}, {3, 0, 4}})), L"VxDbSpline"},
    {polyline, L"VxDbPolyline"},
    {new VxDb3dPolyline(VxDb::kSimplePoly, pointsOf({{0, 0, 0}, {1, 2, 0}, {3, 0, 4}, {0, 0, 4}}), true),
     L"VxDb3dPolyline"},
    {new VxDbFace({0, 0, 0}, {4, 0, 0}, {4, 3, 0}, {0, 3, 0}), L"VxDbPolyline"},
    {new VxDbPoint({1, 2, 3}), L"VxDbPoint"},
  };
  for (const auto& one : cases)
    for (const bool consume : {false, true})
    {
      SCOPED_TRACE(testing::PrintToString(one.comesBackAs));
      ENTITY* const made = vxdbEntity2KelEntity(one.entity);
      ASSERT_NE(made, nullptr);
      const EntityPtr returned = back(made, consume);
      ASSERT_NE(returned, nullptr);
      EXPECT_STREQ(returned->isA()->name(), one.comesBackAs);
      VxDbExtents before, after;
      // Compares the two statuses too, so an entity that has no extents must also come back
      // without them.
      EXPECT_EQ(one.entity->getGeomExtents(before), returned->getGeomExtents(after));
      EXPECT_TRUE(before.minPoint().isEqualTo(after.minPoint(), VxGeTol(1e-6)));
      EXPECT_TRUE(before.maxPoint().isEqualTo(after.maxPoint(), VxGeTol(1e-6)));
      const VxDbCurve* const curve = VxDbCurve::cast(one.entity);
      // Entities that are not curves pass unchecked. The cast of the returned entity is unchecked
      // as well and relies on the class name compared above.
      EXPECT_TRUE(!curve || static_cast<VxDbCurve*>(returned.get())->isClosed() == curve->isClosed());
      // The order of the rounds matters. The first does not consume, so the kernel entity is
      // deleted here and the source is kept for another conversion. The second hands the kernel
      // entity over, and the source is then no longer needed.
      if (!consume)
        VxModeler::Base::deleteEntity(made);
      else
        delete one.entity;
    }
  EXPECT_EQ(vxdbEntity2KelEntity(nullptr), nullptr);
  EXPECT_EQ(kelEntity2VxDbEntity(nullptr, true, true, nullptr, true), nullptr);
}

TEST_F(EntityConversion, ChainsOfSegmentsWhateverWayTheyRun)
{
  VxArray<EDGE*> edges;
  // Only the first segment runs the way round the triangle from (0, 0) by (4, 0) to (4, 3); the
  // second and third run against it and have to be turned when they are joined.
  const BodyPtr first = wire({{0, 0, 0}, {4, 0, 0}}), second = wire({{4, 3, 0}, {4, 0, 0}}), third = wire({{0, 0, 0}, {4, 3, 0}});
  for (const BodyPtr* one : {&first, &second, &third})
    VxModeler::Query::getAllEdges(one->get(), edges, true);
  const BodyPtr chain(VxModeler::Create::wireFromEdges(edges));
  // The points lie in the XY plane, where both Z directions would do. Asking for the unusual one
  // shows that the given normal decides.
  const VxGeVector3d down(0, 0, -1);
  const EntityPtr triangle = back(chain.get(), false, &down);
  const VxDbPolyline* const polyline = VxDbPolyline::cast(triangle.get());
  ASSERT_NE(polyline, nullptr);
  EXPECT_TRUE(polyline->isClosed());
  // The closed flag stands for the last side, so the first vertex is not repeated.
  EXPECT_EQ(polyline->numVerts(), 3);
  EXPECT_TRUE(polyline->normal().isEqualTo(down));
}

TEST_F(EntityConversion, Bodies)
{
  // The first point is repeated at the end to close the outline.
  const VxGePoint3dArray square = pointsOf({{0, 0, 0}, {2, 0, 0}, {2, 2, 0}, {0, 2, 0}, {0, 0, 0}});
  for (const bool consume : {false, true})
  {
    // Both bodies are raw pointers, because the conversion takes them over in one round and not in
    // the other.
    BODY* const sheet = VxModeler::Create::planarSheet(square);
    BODY* box = kelclient::box(10, 10, 10).release();
    VxArray<FACE*> faces;
    VxModeler::Query::getAllFaces(box, faces, false);
    const struct
    {
      ENTITY* entity;
      bool allowSolid;
      const wchar_t* becomes;
      // The sheet measures 2 * 2 = 4, the box 6 * 10 * 10 = 600.
      double area;
    } cases[] = {
      {sheet, false, L"VxDbRegion", 4},
      {box, true, L"VxDb3dSolid", 600},
    };
    // Must come before the loop, which consumes or deletes the box that owns the face. A single
    // face gives a region even where solids are allowed.
    const EntityPtr side(kelEntity2VxDbEntity(faces[0], false, true, nullptr, true));
    EXPECT_STREQ(side->isA()->name(), L"VxDbRegion");
    for (const auto& one : cases)
    {
      const EntityPtr made(kelEntity2VxDbEntity(one.entity, consume, one.allowSolid, nullptr, true));
      ASSERT_NE(made, nullptr);
      EXPECT_STREQ(made->isA()->name(), one.becomes);
      // Takes the body back if the conversion did not consume it, so that it is deleted exactly
      // once.
      const BodyPtr source(consume ? nullptr : static_cast<BODY*>(one.entity));
      double area = 0;
      const VxDb3dSolid* const solid = VxDb3dSolid::cast(made.get());
      EXPECT_EQ(solid ? solid->getArea(area) : static_cast<VxDbRegion*>(made.get())->getArea(area), 0);
      EXPECT_NEAR(area, one.area, 1e-6);
    }
  }
}

TEST_F(EntityConversion, ColoursOnDemand)
{
  const BodyPtr line = wire({{0, 0, 0}, {4, 0, 0}});
  VxDbKel::setColor(line.get(), VxCmEntityColor(255, 0, 0));
  for (const bool copy : {false, true})
  {
    // The line is not consumed, so the same coloured wire serves both rounds; only the copy
    // argument differs.
    const EntityPtr entity(kelEntity2VxDbEntity2(line.get(), false, false, nullptr, copy, true));
    ASSERT_NE(entity, nullptr);
    // Without copying, the entity must not be red; with it, it must.
    EXPECT_EQ(entity->entityColor() == VxCmEntityColor(255, 0, 0), copy);
  }
}
