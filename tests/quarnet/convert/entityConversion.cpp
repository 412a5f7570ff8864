// Tests of converting entities of the drawing to kernel entities and back.
#include "convert/entityConversion.h"
#include "body/entityFromKernel.h"

#include "body/dbBody.h"
#include "dbFaces.h"
#include "dbSpline.h"
#include "kelSurf.h"
#include "kernelTest.h"
#include "region/dbRegion.h"
#include "solid/db3dSolid.h"
#include "surfaces/dbSurface.h"

namespace {

using kelclient::BodyPtr;
using EntityPtr = std::unique_ptr<VxDbEntity>;

// Converts without allowing solids and hands the result to an owner. If consume is true, the
// conversion takes the kernel entity over and the caller must not touch it again.
EntityPtr back(ENTITY* entity, bool consume, const VxGeVector3d* normal = nullptr)
{
  return EntityPtr(kelEntity2VxDbEntity(entity, consume, false, normal, true));
}

BodyPtr wire(std::initializer_list<VxGePoint3d> points)
{
  return BodyPtr(VxModeler::Create::wireFromPoints(pointsOf(points)));
}

class EntityConversion : public KernelTest
{};

}   // namespace

TEST_F(EntityConversion, CurvesThereAndBack)
{
  auto* polyline = new VxDbPolyline;
  polyline->addVertexAt(0, {0, 0});
  // A bulge is the tangent of a quarter of the arc's angle, so 1 is a half circle. It runs from
  // (4, 0) to (4, 4) through (6, 2), and the extents compared below reach x = 6 only if the arc
  // survives both conversions.
  polyline->addVertexAt(1, {4, 0}, 1);
  polyline->addVertexAt(2, {4, 4});
  const struct
  {
    VxDbEntity* entity;
    // A face returns as a polyline because its outline is what gets converted; the other kinds
    // keep their class.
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
      EXPECT_EQ(one.entity->getGeomExtents(before), returned->getGeomExtents(after));
      EXPECT_TRUE(before.minPoint().isEqualTo(after.minPoint(), VxGeTol(1e-6)));
      EXPECT_TRUE(before.maxPoint().isEqualTo(after.maxPoint(), VxGeTol(1e-6)));
      // Whether the curve is closed is compared just for entities that are curves themselves. The
      // face and the point are not, so the cast of the result isn't reached for them.
      const VxDbCurve* const curve = VxDbCurve::cast(one.entity);
      EXPECT_TRUE(!curve || static_cast<VxDbCurve*>(returned.get())->isClosed() == curve->isClosed());
      // What was not consumed still belongs to the test and has to be deleted here. In the other
      // pass the conversion has already taken it.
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
  // Going round from (0, 0, 0) to (4, 0, 0), (4, 3, 0) and back, the first segment runs along the
  // way, the second and third against it. The conversion has to turn these two round to get one
  // closed loop.
  const BodyPtr first = wire({{0, 0, 0}, {4, 0, 0}}), second = wire({{4, 3, 0}, {4, 0, 0}}),
                third = wire({{0, 0, 0}, {4, 3, 0}});
  // The flag true appends, so the edges of the three wires gather in one list.
  for (const BodyPtr* one : {&first, &second, &third})
    VxModeler::Query::getAllEdges(one->get(), edges, true);
  const BodyPtr chain(VxModeler::Create::wireFromEdges(edges));
  // Seen from above the loop runs counterclockwise, which suggests a normal that points up. The
  // normal asked for must win.
  const VxGeVector3d down(0, 0, -1);
  const EntityPtr triangle = back(chain.get(), false, &down);
  const VxDbPolyline* const polyline = VxDbPolyline::cast(triangle.get());
  ASSERT_NE(polyline, nullptr);
  EXPECT_TRUE(polyline->isClosed());
  // The closing point is not repeated as a fourth vertex.
  EXPECT_EQ(polyline->numVerts(), 3);
  EXPECT_TRUE(polyline->normal().isEqualTo(down));
}

namespace {

ENTITY* box()
{
  return kelclient::box(10, 10, 10).release();
}
ENTITY* sheet()
{
  return VxModeler::Create::planarSheet(pointsOf({{0, 0, 0}, {2, 0, 0}, {2, 2, 0}, {0, 2, 0}, {0, 0, 0}}));
}
// Returns a copy of the first face. It has to be a copy because the callers pass a temporary body,
// which is gone as soon as they return.
ENTITY* looseFace(const BodyPtr& body)
{
  VxArray<FACE*> faces;
  VxModeler::Query::getAllFaces(body.get(), faces, false);
  ENTITY* copy = nullptr;
  VxModeler::Base::copyWithOwner(faces[0], copy);
  return copy;
}
ENTITY* sideOfBox()
{
  return looseFace(kelclient::box(10, 10, 10));
}
ENTITY* skinOfBall()
{
  BODY* ball = nullptr;
  VxModeler::VxApp::sphere({0, 0, 0}, 1, ball);
  return looseFace(BodyPtr(ball));
}

// An entity of another class gives 0, which matches none of the expected areas.
double areaOf(const VxDbEntity* entity)
{
  double area = 0;
  if (const VxDb3dSolid* const solid = VxDb3dSolid::cast(entity))
    solid->getArea(area);
  else if (const VxDbRegion* const region = VxDbRegion::cast(entity))
    region->getArea(area);
  else if (const VxDbSurface* const surface = VxDbSurface::cast(entity))
    surface->getArea(area);
  return area;
}

}   // namespace

TEST_F(EntityConversion, WhatHasFaces)
{
  const struct
  {
    ENTITY* (*make)();
    bool allowSolid;
    const wchar_t* becomes;
    // The sheet measures 2 by 2, the side of the box 10 by 10, the ball of radius 1 has 4 pi, and
    // the box six sides of 100. A single flat face becomes a region and a curved one a surface. A
    // closed box becomes a solid only if that is allowed, otherwise a surface with the same area.
    double area;
  } cases[] = {
    {sheet, false, L"VxDbRegion", 4},
    {sideOfBox, false, L"VxDbRegion", 100},
    {skinOfBall, false, L"VxDbSurface", 4 * M_PI},
    {box, true, L"VxDb3dSolid", 600},
    {box, false, L"VxDbSurface", 600},
  };
  for (const auto& one : cases)
    for (const bool consume : {false, true})
    {
      SCOPED_TRACE(testing::PrintToString(one.becomes));
      ENTITY* const source = one.make();
      const EntityPtr made(kelEntity2VxDbEntity(source, consume, one.allowSolid, nullptr, true));
      ASSERT_NE(made, nullptr);
      EXPECT_STREQ(made->isA()->name(), one.becomes);
      EXPECT_NEAR(areaOf(made.get()), one.area, 1e-3 * one.area);
      // A consumed source must not be looked at any more. One that was kept must be unchanged: the
      // box is still a closed solid, and the sheet and loose faces are still none.
      if (consume)
        continue;
      EXPECT_EQ(VxModeler::Topo::VxKelBody(source).isClosedSolid(), one.make == box);
      VxModeler::Base::deleteEntity(source);
    }
}

TEST_F(EntityConversion, BodiesOfEntities)
{
  VxDb3dSolid solid;
  ASSERT_EQ(solid.createBox(1, 1, 1), 0);
  // A solid has no kernel entity to give in this direction, while the body made from a line below
  // gives its wire back.
  EXPECT_EQ(vxdbEntity2KelEntity(&solid), nullptr);
  const VxDbLine line({0, 0, 0}, {1, 0, 0});
  const std::unique_ptr<VxDbBody> body(vxdbVxDbEntity2VxDbBody(&line));
  ASSERT_NE(body, nullptr);
  const BodyPtr copy(static_cast<BODY*>(vxdbEntity2KelEntity(body.get())));
  EXPECT_TRUE(VxModeler::Query::isEntityLine(copy.get()));
}

TEST_F(EntityConversion, ColoursOnDemand)
{
  const BodyPtr line = wire({{0, 0, 0}, {4, 0, 0}});
  VxDbKel::setColor(line.get(), VxCmEntityColor(255, 0, 0));
  for (const bool copy : {false, true})
  {
    const EntityPtr entity(kelEntity2VxDbEntity2(line.get(), false, false, nullptr, copy, true));
    ASSERT_NE(entity, nullptr);
    // Both directions count: with the flag the red must arrive, and without it the entity must not
    // be red. The wire isn't consumed, so it serves both passes.
    EXPECT_EQ(entity->entityColor() == VxCmEntityColor(255, 0, 0), copy);
  }
}
