// Tests for the graphics of entities, and for the properties of splines that palettes show.

#include "dbBlockReference.h"
#include "dbDatabase.h"
#include "dbExtensions.h"
#include "dbFaces.h"
#include "dbHatch.h"
#include "dbPolyline.h"
#include "dbSpline.h"
#include "geEntities.h"
#include "geMatrix.h"
#include "giRecorder.h"
#include "kinds.h"
#include "rxMember.h"
#include "rxQuery.h"

#include <gtest/gtest.h>

namespace {
// Collects what is drawn in one recorder. GoogleTest builds a new fixture for each test, so no
// records carry over from one test to the next, and TearDown makes a test fail if the recorder has
// complained about what it was given.
class Drawing : public testing::Test
{
protected:
  void TearDown() override { EXPECT_TRUE(picture.complaints().empty()); }

  // The index is not checked here, so a test must assert the number of records before it asks for
  // one.
  const VxGiRecord& record(int index) const { return picture.records()[size_t(index)]; }

  VxGiRecorder picture;
};

// The graphics of every bounded entity must fill its extents exactly.
TEST_F(Drawing, everyKindShowsItsExtents)
{
  for (const EntityKind& kind : entityKinds())
  {
    SCOPED_TRACE(kind.name);
    const auto entity = kind.make();
    VxDbExtents extents;
    // Any status but Ok counts as true, so a kind that cannot give its extents is skipped and not
    // drawn.
    if (entity->getGeomExtents(extents))
      continue;
    picture.clear();
    EXPECT_TRUE(picture.draw(entity.get()));
    const VxDbExtents drawn = picture.extents();
    const double size = extents.minPoint().distanceTo(extents.maxPoint());
    // The slack is a share of the diagonal of the extents. With a diagonal of 10, each corner may
    // be off by 0.02, or by 2 for a hatch.
    const double slack = kind.name == "hatch" ? 0.2 : 0.002;   // its lines end before its edge
    EXPECT_LE(drawn.minPoint().distanceTo(extents.minPoint()), slack * size);
    EXPECT_LE(drawn.maxPoint().distanceTo(extents.maxPoint()), slack * size);
  }
}

TEST_F(Drawing, linesWithoutEndGoAsFarAsTheDrawing)
{
  VxDbDatabase drawing;
  // The ray starts at the origin, and the right edge of the drawing is at x = 30. The drawn end
  // must lie beyond that edge, or the ray would seem to stop within the drawing.
  drawing.setExtmin({-10, -10, 0});
  drawing.setExtmax({30, 20, 0});
  picture.database(&drawing);
  VxDbRay ray;
  picture.draw(&ray);
  ASSERT_EQ(picture.records().size(), 1u);
  EXPECT_EQ(record(0).points[0], VxGePoint3d());
  EXPECT_GT(record(0).points[1].x, 30);
}

TEST_F(Drawing, segmentsOfPolylinesHaveTheirMarkers)
{
  VxDbPolyline polyline;
  // The second and third corners coincide, so the middle one of the three segments has no length.
  for (const VxGePoint2d& corner : {VxGePoint2d(0, 0), VxGePoint2d(1, 0), VxGePoint2d(1, 0), VxGePoint2d(1, 1)})
    polyline.addVertexAt(polyline.numVerts(), corner);
  picture.draw(&polyline);
  ASSERT_EQ(picture.records().size(), 2u);   // none for the segment without length
  EXPECT_EQ(record(0).baseMarker, 1);
  // Markers count from 1 and a skipped segment keeps its number. The last segment thus has marker
  // 3, not 2, and the marker still tells which segment of the polyline was drawn.
  EXPECT_EQ(record(1).baseMarker, 3);
}

TEST_F(Drawing, controlFrameInItsOwnColour)
{
  VxDbDatabase drawing;
  drawing.setCecolor(VxCmColor::fromIndex(2));
  picture.database(&drawing);
  VxGePoint3dArray fit;
  for (int i = 0; i < 4; ++i)
    fit.append({double(i), double(i % 2), 0});
  VxDbSpline spline(fit);
  picture.draw(&spline);
  EXPECT_EQ(picture.records().size(), 1u);
  drawing.setSplframe(true);
  picture.clear();
  // Colour 5 stands for what the caller has set. It differs from the drawing's current colour 2,
  // so the checks can tell whether the frame took its own colour and whether the caller's was put
  // back afterwards.
  picture.worldDraw().subEntityTraits().setColor(5);
  spline.worldDraw(&picture.worldDraw());
  ASSERT_EQ(picture.records().size(), 2u);
  EXPECT_EQ(record(1).points.size(), size_t(spline.numControlPoints()));
  EXPECT_EQ(record(1).traits.color.colorIndex(), 2);
  EXPECT_EQ(picture.worldDraw().subEntityTraits().color(), 5);
}

TEST_F(Drawing, filledFaces)
{
  VxDbFace face({0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0});
  // Without its first edge, the face shows three of its four edges as separate records. Once
  // shaded, it is a single filled face and the hidden edge makes no difference.
  face.makeEdgeInvisibleAt(0);
  picture.draw(&face);
  EXPECT_EQ(picture.records().size(), 3u);
  picture.clear();
  picture.regenType(VxGi::kShaded);
  picture.draw(&face);
  ASSERT_EQ(picture.records().size(), 1u);
  // A face list gives the number of corners first and then their indexes into the points.
  EXPECT_EQ(record(0).faceList, (std::vector<int>{4, 0, 1, 2, 3}));

  // Two rings, one within the other: each with its hole.
  VxDbHatch hatch;
  hatch.setPattern(VxDbHatch::kPreDefined, L"SOLID");
  // The radii are out of order, so how the circles nest must follow from their geometry and not
  // from the order of the loops. The filled rings lie between 4 and 3 and between 2 and 1.
  for (const double radius : {1.0, 4.0, 2.0, 3.0})
  {
    VxArray<void*> edges;
    edges.append(new VxGeCircArc3d({0, 0, 0}, {0, 0, 1}, radius));
    hatch.appendLoop(0, edges, VxArray<int>());
  }
  EXPECT_EQ(hatch.evaluateHatch(), Velt::Ok);
  picture.clear();
  picture.draw(&hatch);
  ASSERT_EQ(picture.records().size(), 2u);
  for (const VxGiRecord& ring : picture.records())
  {
    const int outer = ring.faceList[0];
    EXPECT_GT(outer, 0);
    // The outer boundary takes its count and as many indexes, so the entry after them, at outer +
    // 1, begins the hole. A hole has a negative count, and both circles have equally many points
    // here.
    EXPECT_EQ(ring.faceList[size_t(outer) + 1], -outer);
    // The first point lies on the outer circle and the last on the inner one. As both are centred
    // on the origin, the difference of their distances is the width of the ring: 4 - 3 or 2 - 1.
    EXPECT_NEAR(ring.points.front().asVector().length() - ring.points.back().asVector().length(), 1.0, 1e-9);
  }
}

TEST_F(Drawing, blocksDrawTheirEntitiesInPlace)
{
  VxDbDatabase drawing;
  VxDbObjectPointer<VxDbBlockTableRecord> block(drawing.paperSpaceId(), VxDb::kForWrite);
  auto* line = new VxDbLine({0, 0, 0}, {1, 0, 0});
  block->appendVxDbEntity(line);
  line->close();
  VxDbBlockReference reference({5, 0, 0}, drawing.paperSpaceId());
  // The quarter turn about the origin takes the insertion point from (5, 0, 0) to (0, 5, 0) and
  // also turns the contents. The line's end at (1, 0, 0) in the block must therefore appear at (0,
  // 6, 0).
  reference.transformBy(VxGeMatrix3d::rotation(M_PI_2, {0, 0, 1}));
  picture.draw(&reference);
  ASSERT_EQ(picture.records().size(), 1u);
  EXPECT_LT(record(0).points[1].distanceTo({0, 6, 0}), 1e-9);
}

TEST_F(Drawing, membersOfASpline)
{
  VxGePoint3dArray fit;
  for (int i = 0; i < 5; ++i)
    fit.append({double(i), double(i % 2), 0});
  VxDbSpline spline(fit, 4, 0.25);
  // Finds a member of the spline by its name. Callers cast the result to the kind of property they
  // expect, which static_cast does not check.
  const auto find = [&](const wchar_t* name) {
    return VxRxMemberQueryEngine::theEngine()->find(&spline, name, nullptr);
  };
  // The spline is made of five fit points with order 4, hence degree 3, and has two more control
  // points than fit points. No tangent was given, so the start tangent is a zero vector.
  const std::pair<const wchar_t*, VxRxValue> values[] = {{L"KnotParameterization", 0},
                                                         {L"SplineFrame", false},
                                                         {L"NumControlPoints", 7},
                                                         {L"NumFitPoints", 5},
                                                         {L"FitTolerance", 0.25},
                                                         {L"Degree", 3},
                                                         {L"Type", 0},
                                                         {L"IsPlanar", true},
                                                         {L"Closed", false},
                                                         {L"SplineIsPeriodic", false},
                                                         {L"StartFitTangent", VxGeVector3d()}};
  for (const auto& [name, expected] : values)
  {
    VxRxValue value;
    const auto* property = static_cast<VxRxProperty*>(find(name));
    ASSERT_TRUE(property);
    EXPECT_EQ(property->getValue(&spline, value), Velt::Ok);
    EXPECT_TRUE(value == expected) << name[0] << name[1];
  }
  EXPECT_EQ(static_cast<VxRxProperty*>(find(L"Degree"))->setValue(&spline, 5), Velt::NotApplicable);
  // Setting the tangent must reshape the curve itself, so the derivative at its end is checked.
  // Only the direction counts, as its length may differ.
  EXPECT_EQ(static_cast<VxRxProperty*>(find(L"EndFitTangent"))->setValue(&spline, VxGeVector3d(0, 1, 0)), Velt::Ok);
  double end = 0.0;
  VxGeVector3d ahead;
  spline.getEndParam(end);
  spline.getFirstDeriv(end, ahead);
  EXPECT_TRUE(ahead.isCodirectionalTo({0, 1, 0}));

  const auto* points = static_cast<VxRxIndexedProperty*>(find(L"FitPoints"));
  EXPECT_EQ(points->setValue(&spline, 2, VxGePoint3d(2, 0, 7)), Velt::Ok);
  VxRxValue value;
  int count = 0;
  // The caller owns the iterator, hence the unique_ptr. The loop runs through to the end to count
  // the points, and on its way keeps the third, which was changed just before.
  for (const std::unique_ptr<VxRxValueIterator> all(points->newValueIterator(&spline)); !all->done();
       all->next(), ++count)
    if (count == 2)
      all->getValue(value);
  EXPECT_EQ(count, 5);
  EXPECT_TRUE(value == VxRxValue(VxGePoint3d(2, 0, 7)));
  EXPECT_EQ(points->getValue(&spline, 9, value), Velt::OutOfRange);
}
}   // namespace
