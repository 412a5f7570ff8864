// Tests of edges of faces as curves of the drawing, and of the extension that drops the cached picture of a body.
#include "convert/edgeCurves.h"
#include "surfaces/hatchBoundaries.h"

#include "../drawnSolids.h"
#include "body/dbBody.h"
#include "dbCurves.h"
#include "dbExtensions.h"
#include "dbHatch.h"
#include "dbSpline.h"
#include "geCurve.h"
#include "region/dbRegion.h"
#include "surfaces/dbSurface.h"

#include <cmath>

namespace {

using kelclient::BodyPtr;
using VxDbKel::GapClosureType;
// The index follows the order in which the kernel lists the faces and isn't checked against their
// number. The face still belongs to the body, so it may be used just as long as the body lives.
FACE* faceOf(const BodyPtr& body, int index)
{
  VxArray<FACE*> faces;
  VxModeler::Query::getAllFaces(body.get(), faces, false);
  return faces[index];
}

// Makes a region of the curve and returns its area. The curve stays with the caller. The area
// starts at -1, so if no region comes out, the comparison in the test fails as well. Regions are
// deleted here even if their number is wrong.
double enclosedArea(VxDbEntity* curve)
{
  VxArray<VxDbEntity*> curves;
  curves.append(curve);
  VxArray<VxDbRegion*> regions;
  double area = -1;
  EXPECT_TRUE(!VxDbRegion::createFromCurves(curves, regions) && regions.length() == 1);
  for (VxDbRegion* region : regions)
  {
    region->getArea(area);
    delete region;
  }
  return area;
}

class EdgeCurves : public DrawnSolids
{};

}   // namespace

TEST_F(EdgeCurves, BordersOfFacesMovedInTheirPlane)
{
  const BodyPtr box = kelclient::box(10, 10, 10);
  const struct
  {
    double distance;
    bool flip;
    // The border of the face is a square of side 10. Moved inwards by 2 it has side 10 - 4 = 6 and
    // area 36, moved outwards side 14 and area 196. A distance of 1e-11 must be accepted and leave
    // the area at 100.
    double area;
  } cases[] = {{2, true, 36}, {2, false, 196}, {1e-11, false, 100}};
  for (const auto& one : cases)
  {
    VxDbEntity* curve = nullptr;
    ASSERT_EQ(
      vxdbiCreateOffsetEdgesEntity(faceOf(box, 0), {}, {}, one.distance, one.flip, GapClosureType::extended, curve), 0);
    const std::unique_ptr<VxDbEntity> owned(curve);
    EXPECT_NEAR(enclosedArea(curve), one.area, 1e-6);
  }
}

TEST_F(EdgeCurves, RoundBordersKeepTheirCorners)
{
  VxDbLine base({-3, 0, 0}, {3, 0, 0});
  VxDbArc arc({}, 3, 0, pi);
  VxDbEllipse ellipse({}, {0, 0, 1}, {3, 0, 0}, 0.5, 0, pi);
  const double border = 6 + 6 * std::comp_ellint_2(std::sqrt(0.75));
  const struct
  {
    VxDbCurve& curve;
    // The half disc of radius 3 grows to radius 4 and its base moves to y = -1. The arc is
    // extended along its circle, so the area is the half disc 8 pi plus the strip of the circle
    // between y = -1 and 0. The ellipse is extended along its tangents instead: to its area of
    // 2.25 pi come border times 1, pi / 2 for the half turn of the arc, and two unit squares at
    // the corners.
    double area;   // area within the border after it was offset by 1
  } cases[] = {{arc, 8 * pi + std::sqrt(15) + 16 * std::asin(0.25)}, {ellipse, 2.25 * pi + border + pi / 2 + 2}};
  for (const auto& one : cases)
  {
    VxArray<VxDbRegion*> regions;
    ASSERT_EQ(VxDbRegion::createFromCurves(listOf<VxDbEntity*>({&base, &one.curve}), regions), 0);
    const std::unique_ptr<VxDbRegion> region(regions[0]);
    const BodyPtr body(region->KELBodyCopy());
    VxDbEntity* moved = nullptr;
    ASSERT_EQ(vxdbiCreateOffsetEdgesEntity(faceOf(body, 0), {}, {}, 1, false, GapClosureType::extended, moved), 0);
    const std::unique_ptr<VxDbEntity> owned(moved);
    EXPECT_NEAR(enclosedArea(moved), one.area, 1e-4);
  }
}

TEST_F(EdgeCurves, WhatHasNoSingleBorder)
{
  // The plate is released from its owner because the boolean operation changes it in place. It
  // gets a new owner afterwards, as the pierced body.
  BODY *plate = kelclient::box(10, 10, 2).release(), *pin = nullptr;
  ASSERT_EQ(VxModeler::VxApp::frustum(10, 2, 2, 2, pin), 0);
  ASSERT_EQ(VxModeler::VxApp::booleanBodies(2, pin, plate), 0);
  const BodyPtr pierced(plate);
  VxDbEntity* curve = nullptr;
  EXPECT_EQ(vxdbiCreateOffsetEdgesEntity(faceOf(pierced, 0), {}, {}, 1, false, GapClosureType::round, curve),
            Velt::NotApplicable);
  const int last = VxModeler::Topo::VxKelBody(pierced.get()).getFaceCount() - 1;
  EXPECT_EQ(vxdbiCreateOffsetEdgesEntity(faceOf(pierced, last), {}, {}, 1, false, GapClosureType::round, curve),
            Velt::InvalidInput);
  EXPECT_EQ(curve, nullptr);
  VxDbDatabase drawing;
  VxDbEntity* other = nullptr;
  // A new hatch has no loops, hence no boundary that could be moved. Which error is reported
  // doesn't matter here.
  EXPECT_NE(vxdbiMakeOffsetEdgesEntityFromHatchBoundary(post(drawing, new VxDbHatch), 10, curve, other), 0);
}

TEST_F(EdgeCurves, EdgesBecomeCurves)
{
  BODY* made = nullptr;
  ASSERT_EQ(VxModeler::VxApp::frustum(10, 4, 2, 4, made), 0);
  const BodyPtr tube(made);
  VxArray<EDGE*> edges, rim;
  VxModeler::Query::getAllEdges(tube.get(), edges, false);
  rim.append(edges[0]);
  // A null edge among the others must be skipped, whereas a list without edges, as tried below, is
  // an error.
  rim.append(static_cast<EDGE*>(nullptr));
  VxDbEntity* curve = nullptr;
  ASSERT_EQ(vxdbiExtractAndJoinEdges(rim, {}, {0, 0, 1}, curve), 0);
  const std::unique_ptr<VxDbEntity> owned(curve);
  EXPECT_TRUE(VxDbSpline::cast(curve)) << "an ellipse";
  // The rim is an ellipse with the half axes 4 and 2, so it encloses pi * 4 * 2 = 8 pi.
  EXPECT_NEAR(enclosedArea(curve), 8 * pi, 1e-3);
  VxDbEntity* none = nullptr;
  EXPECT_EQ(vxdbiExtractAndJoinEdges(VxArray<EDGE*>(), {}, {0, 0, 1}, none), Velt::KernelFailure);

  const BodyPtr box = kelclient::box(10, 10, 10);
  // With false the list is emptied first. It still holds the edges of the tube here, and the 12
  // lines expected below are those of the box alone.
  VxModeler::Query::getAllEdges(box.get(), edges, false);
  VxArray<VxDbEntity*> lines;
  ASSERT_EQ(vxdbiConvertKelEdgesToDbCurves(edges, {}, {0, 0, 1}, lines), 0);
  EXPECT_EQ(lines.length(), 12);
  for (VxDbEntity* line : lines)
  {
    EXPECT_TRUE(VxDbLine::cast(line));
    delete line;
  }
}

TEST_F(EdgeCurves, HostMayDropThePictureOfABody)
{
  VxDb3dSolid solid;
  VxDbBody body;
  VxDbRegion region;
  VxDbSurface surface;
  VxDbLine line;
  for (VxDbEntity* entity : std::initializer_list<VxDbEntity*>{&solid, &body, &region, &surface})
  {
    auto* const extension = static_cast<VxDbEntityCachePE*>(entity->queryX(VxDbEntityCachePE::desc()));
    ASSERT_TRUE(extension);
    EXPECT_EQ(extension->invalidateCache(entity), 0);
    // The extension was found through a body, yet it must look at the entity it is given: a line
    // or null is refused, not treated as a body.
    EXPECT_EQ(extension->invalidateCache(&line), Velt::NotApplicable);
    EXPECT_EQ(extension->invalidateCache(nullptr), Velt::NotApplicable);
  }
}
