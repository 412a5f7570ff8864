// Faces, hatches, multilines and references to blocks.

#include "dbAdaptors.h"
#include "dbBlockReference.h"
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbFaces.h"
#include "dbImpFaces.h"
#include "dbImpHatch.h"
#include "geEntities.h"
#include "geMatrix.h"
#include "kinds.h"

#include <gtest/gtest.h>

namespace {
constexpr double tiny = 1e-9;

class Areas : public testing::Test
{
protected:
  // Also inherited by Hatching and Blocks. It runs before a fixture is constructed, which matters
  // because their members are a hatch and a database, and once for each of the suites, so
  // vxdbStartHost is called more than once.
  static void SetUpTestSuite() { vxdbStartHost(); }
};

struct Pieces
{
  // The entities that explode hands over belong to the caller, and deleting them here also covers
  // tests that stop early at a failed ASSERT. Do not copy a Pieces, as both copies would delete
  // the same entities.
  ~Pieces()
  {
    for (void* entity : list)
      delete static_cast<VxDbEntity*>(entity);
  }
  VxDbVoidPtrArray list;
};

double totalLength(const VxDbVoidPtrArray& lines)
{
  double sum = 0.0;
  for (void* entity : lines)
  {
    const VxDbLine* line = VxDbLine::cast(static_cast<VxDbEntity*>(entity));
    // An entity other than a line turns the sum into NAN, and no comparison with NAN succeeds, so
    // the test fails instead of passing over it.
    sum += line ? line->startPoint().distanceTo(line->endPoint()) : NAN;
  }
  return sum;
}

// --- faces

TEST_F(Areas, solidTakesItsPlaneFromItsCorners)
{
  VxDbSolid solid;
  // A solid that is read as part of another entity gets its elevation first, and then its corners.
  static_cast<VxDbImpSolid*>(solid.imp())->setElevation(1.0);
  // The corners lie on the plane z = 1 + y, so its normal points along (0, -1, 1).
  const VxGePoint3d corners[] = {{0, 0, 1}, {2, 0, 1}, {0, 2, 3}, {2, 2, 3}};
  for (int i = 0; i < 4; ++i)
    EXPECT_EQ(solid.setPointAt(i, corners[i]), Velt::Ok);
  EXPECT_TRUE(solid.normal().isEqualTo(VxGeVector3d(0, -1, 1).normal()));
  EXPECT_EQ(solid.setPointAt(4, {}), Velt::OutOfRange);
  VxGePoint3dArray ends;
  VxArray<int> ids;
  // The edges run through corners 0, 1, 3, 2. The third joins (2, 2, 3) and (0, 2, 3), with its
  // middle at (1, 2, 3).
  solid.getOsnapPoints(2, 0, {}, {}, VxGeMatrix3d(), ends, ids);
  ASSERT_EQ(ends.length(), 4);
  EXPECT_LT(ends[2].distanceTo({1, 2, 3}), tiny);   // opposite corners are 0 and 3
}

TEST_F(Areas, polyFaceMeshInPieces)
{
  VxDbPolyFaceMesh mesh;
  for (const VxGePoint3d& corner :
       {VxGePoint3d(0, 0, 0), VxGePoint3d(4, 0, 0), VxGePoint3d(4, 4, 0), VxGePoint3d(0, 4, 0), VxGePoint3d(2, 2, 4)})
    mesh.appendVertex(VxDbPolyFaceMeshVertex(corner));
  VxDbFaceRecord record;
  for (int i = 0; i < 4; ++i)
    EXPECT_EQ(record.setVertexAt(i, i + 1), Velt::Ok);
  EXPECT_EQ(record.setVertexAt(0, 40000), Velt::OutOfRange);
  mesh.appendFaceRecord(record);
  // A minus sign hides the edge that starts at that vertex, here the one from 2 to 5.
  mesh.appendFaceRecord(VxDbFaceRecord(1, -2, 5));
  mesh.appendFaceRecord(VxDbFaceRecord(1, 2, 99));   // an index without a vertex

  int vertices = 0, faces = 0;
  for (auto parts = mesh.vertexIterator(); !parts->done(); parts->step())
    (VxDbFaceRecord::cast(parts->entity()) ? faces : vertices)++;
  EXPECT_EQ(vertices, 5);
  EXPECT_EQ(faces, 3);

  VxGePoint3dArray middles;
  VxArray<int> ids;
  // Asks for the centre of the second face. Its corners (0, 0, 0), (4, 0, 0) and (2, 2, 4) average
  // to (2, 2/3, 4/3).
  mesh.getOsnapPoints(3, 2, {}, {}, VxGeMatrix3d(), middles, ids);
  ASSERT_EQ(middles.length(), 1);
  EXPECT_LT(middles[0].distanceTo({2, 2.0 / 3.0, 4.0 / 3.0}), tiny);

  VxGePoint3dArray points;
  const VxDbLine line({2, -1, 0}, {2, 9, 0});
  // The line crosses the base at y = 0 and y = 4. The edge at y = 0 belongs to the side face too,
  // but the point is counted once.
  EXPECT_EQ(mesh.intersectWith(&line, VxDb::kOnBothOperands, points), Velt::Ok);
  EXPECT_EQ(points.length(), 2);
  points.removeAll();
  EXPECT_EQ(line.intersectWith(&mesh, VxDb::kOnBothOperands, points), Velt::Ok);
  EXPECT_EQ(points.length(), 2);

  Pieces pieces;
  EXPECT_EQ(mesh.explode(pieces.list), Velt::Ok);
  // The record with vertex 99 stays in the mesh but yields no face, so three records give two
  // pieces.
  ASSERT_EQ(pieces.list.length(), 2);
  bool visible = true;
  VxDbFace::cast(static_cast<VxDbEntity*>(pieces.list[1]))->isEdgeVisibleAt(1, visible);
  EXPECT_FALSE(visible);
}

TEST_F(Areas, multilineRunsBesideItsVertices)
{
  VxDbMline mline;
  for (const VxGePoint3d& corner :
       {VxGePoint3d(0, 0, 0), VxGePoint3d(10, 0, 0), VxGePoint3d(10, 10, 0), VxGePoint3d(0, 10, 0)})
    mline.appendVertex(corner);
  mline.setClosed(true);
  VxArray<double> offsets;
  for (const double offset : {1.0, 0.0, -1.0})
    offsets.append(offset);
  mline.setOffsets(offsets);
  Pieces pieces;
  ASSERT_EQ(mline.explode(pieces.list), Velt::Ok);
  EXPECT_EQ(pieces.list.length(), 12);
  // Each side has three lines. On a square of side 10 an offset of 1 shortens or lengthens a side
  // by 1 at both corners, giving 8, 10 and 12, and four sides make 120.
  EXPECT_NEAR(totalLength(pieces.list), 4 * (8 + 10 + 12), tiny);
}

// --- hatch

struct Hatching : Areas
{
  VxDbHatch hatch;

  void addCircle(double radius)
  {
    VxArray<void*> edges;
    edges.append(new VxGeCircArc3d({0, 0, 0}, {0, 0, 1}, radius));
    EXPECT_EQ(hatch.appendLoop(VxDbHatch::kDefault, edges, VxArray<int>()), Velt::Ok);
  }
  double filled()
  {
    EXPECT_EQ(hatch.evaluateHatch(), Velt::Ok);
    Pieces lines;
    hatch.explode(lines.list);
    // Each line stands for a strip as wide as the spacing, so length times spacing approaches the
    // area. Lines of total length 100 at a spacing of 0.5 cover 50.
    return totalLength(lines.list) * hatch.patternSpace();
  }
};

// Measures the hatched area by means of very dense lines.
TEST_F(Hatching, linesCoverWhatTheStyleSays)
{
  for (const double radius : {3.0, 2.0, 1.0})
    addCircle(radius);
  hatch.setPatternSpace(0.001);
  hatch.setPatternAngle(0.3);
  // Areas in units of pi for radii 3, 2 and 1: kNormal alternates and gives 6, kOuter stops at the
  // second circle and gives 5, kIgnore fills the largest circle and gives 9.
  const struct
  {
    VxDbHatch::HatchStyle style;
    double area;
  } cases[] = {{VxDbHatch::kNormal, 9 - 4 + 1}, {VxDbHatch::kOuter, 9 - 4}, {VxDbHatch::kIgnore, 9}};
  for (const auto& one : cases)
  {
    hatch.setHatchStyle(one.style);
    EXPECT_NEAR(filled(), M_PI * one.area, 1e-4);
  }
  const int estimate = hatch.impHatch()->estimateNumHatchLines();
  EXPECT_TRUE(estimate >= 6000 && estimate <= 6001);
}

TEST_F(Hatching, everyLineEndsOnTheLoop)
{
  addCircle(2.0);
  hatch.setPatternSpace(0.7);
  ASSERT_EQ(hatch.evaluateHatch(), Velt::Ok);
  // A circle of radius 2 has room for a line through the centre and for two each at distances of
  // 0.7 and 1.4; 2.1 would be outside.
  EXPECT_EQ(hatch.numHatchLines(), 5);
  for (int i = 0; i < hatch.numHatchLines(); ++i)
  {
    VxGePoint3d start, end;
    hatch.getHatchLineAt(i, start, end);
    EXPECT_NEAR(start.asVector().length(), 2.0, tiny);
    EXPECT_NEAR(end.asVector().length(), 2.0, tiny);
  }
  // The hatch moves with its plane.
  hatch.setElevation(5.0);
  VxGePoint3d start, end;
  hatch.getHatchLineAt(0, start, end);
  EXPECT_EQ(start.z, 5.0);
}

TEST_F(Hatching, bricksAreHalfAsLongUpAsAcross)
{
  VxGePoint3dArray corners;
  for (const VxGePoint3d& corner :
       {VxGePoint3d(0.5, 0.5, 0), VxGePoint3d(8.5, 0.5, 0), VxGePoint3d(8.5, 4.5, 0), VxGePoint3d(0.5, 4.5, 0)})
    corners.append(corner);
  VxArray<void*> edges;
  for (int i = 0; i < 4; ++i)
    edges.append(i % 2 ? new VxGeLineSeg3d(corners[(i + 1) % 4], corners[i])
                       : new VxGeLineSeg3d(corners[i], corners[(i + 1) % 4]));
  // Some edges run in the opposite direction.
  ASSERT_EQ(hatch.appendLoop(VxDbHatch::kExternal, edges, VxArray<int>()), Velt::Ok);
  hatch.setPattern(VxDbHatch::kPreDefined, L"bricks");
  hatch.setPatternSpace(1.0);
  // Four rows fit into the height of 4, each 8 long, which makes 32. The upright joints add half
  // as much, 16, so the whole is 48.
  EXPECT_NEAR(filled(), 8 * 4 + 8 * 4 / 2, tiny);
}

// The edges of cut faces may miss each other slightly, and come in any order and direction.
TEST_F(Hatching, edgesMayMissEachOther)
{
  // The ends miss each other by 5e-5 at every corner, one part in 80 million of a side, yet the
  // loop must count as closed.
  constexpr double size = 4000, gap = 5e-5;
  VxArray<void*> edges;
  edges.append(new VxGeLineSeg3d({size, gap, 0}, {0, 0, 0}));
  edges.append(new VxGeLineSeg3d({size, 0, 0}, {size, size, 0}));
  edges.append(new VxGeLineSeg3d({0, size, 0}, {size, size - gap, 0}));
  edges.append(new VxGeLineSeg3d({gap, size, 0}, {gap, 0, 0}));
  ASSERT_EQ(hatch.appendLoop(VxDbHatch::kExternal, edges, VxArray<int>()), Velt::Ok);
  EXPECT_NEAR(filled(), size * size, size * hatch.patternSpace());
}

TEST_F(Hatching, whatIsRefused)
{
  EXPECT_EQ(hatch.evaluateHatch(), Velt::InvalidInput);
  VxArray<void*> open;
  open.append(new VxGeLineSeg3d({0, 0, 0}, {1, 0, 0}));
  EXPECT_EQ(hatch.appendLoop(0, open, VxArray<int>()), Velt::InvalidInput);
  addCircle(1.0);
  // Across a circle of diameter 2 this would take two thousand million lines.
  hatch.setPatternSpace(1e-9);
  EXPECT_EQ(hatch.evaluateHatch(), Velt::SizeOutOfRange);
  hatch.setPattern(VxDbHatch::kPreDefined, L"nobody knows");
  EXPECT_EQ(hatch.evaluateHatch(), Velt::NotFound);
  VxArray<int> counts, loopTypes, edgeTypes;
  VxArray<void*> edges;
  VxDbFace face;
  EXPECT_EQ(VxDbHatchUtil::makeEdgesFromDbEntity(&face, {0, 0, 1}, counts, loopTypes, edgeTypes, edges),
            Velt::NotApplicable);
}

TEST_F(Hatching, loopsFromAndToEntities)
{
  VxDbPolyline outline;
  // A bulge of 1 is the tangent of a quarter of 180 degrees, so the outline is a half circle
  // closed by a straight edge, and two edges are expected.
  outline.addVertexAt(0, {-1, 0}, 1.0);
  outline.addVertexAt(1, {1, 0});
  outline.setClosed(true);
  VxArray<int> counts, loopTypes, edgeTypes;
  VxArray<void*> edges;
  ASSERT_EQ(VxDbHatchUtil::makeEdgesFromDbEntity(&outline, {0, 0, 1}, counts, loopTypes, edgeTypes, edges), Velt::Ok);
  ASSERT_EQ(counts.length(), 1);
  EXPECT_EQ(counts[0], 2);
  EXPECT_EQ(edgeTypes[0], VxDbHatch::kCircArc);
  ASSERT_EQ(hatch.appendLoop(loopTypes[0], edges, edgeTypes), Velt::Ok);
  Pieces curves;
  EXPECT_EQ(VxDbHatchUtil::explodeHatchLoop(&hatch, 0, curves.list), Velt::Ok);
  EXPECT_EQ(curves.list.length(), 2);
  EXPECT_EQ(VxDbHatchUtil::explodeHatchLoop(&hatch, 1, curves.list), Velt::OutOfRange);
}

// --- references to blocks

struct Blocks : Areas
{
  VxDbDatabase drawing;
  // Its initializer uses drawing, so drawing must stay declared before it.
  VxDbObjectId block = newBlock(L"part");

  VxDbObjectId newBlock(const wchar_t* name)
  {
    VxDbObjectPointer<VxDbBlockTable> table(drawing.blockTableId(), VxDb::kForWrite);
    auto* record = new VxDbBlockTableRecord;
    VxDbObjectId id;
    record->setName(name);
    table->add(record, id);
    record->close();
    return id;
  }
  VxDbObjectId add(const VxDbObjectId& owner, VxDbEntity* entity)
  {
    VxDbObjectId id;
    EXPECT_EQ(VxDbObjectPointer<VxDbBlockTableRecord>(owner, VxDb::kForWrite)->appendVxDbEntity(id, entity), Velt::Ok);
    entity->close();
    return id;
  }
};

TEST_F(Blocks, answerFromTheEntitiesOfTheBlock)
{
  add(block, new VxDbCircle({0, 0, 0}, {0, 0, 1}, 1.0));
  add(block, new VxDbLine({-1, 0, 0}, {1, 0, 0}));
  auto* reference = new VxDbBlockReference({10, 0, 0}, block);
  VxGeMatrix3d placement = reference->blockTransform();
  // Only x is scaled: the circle of radius 1 around x = 10 reaches from 7 to 13, while y stays
  // between -1 and 1.
  placement(0, 0) = 3.0;   // stretched
  reference->setBlockTransform(placement);
  const VxDbObjectId id = add(drawing.modelSpaceId(), reference);

  VxDbObjectPointer<VxDbBlockReference> opened(id);
  VxDbExtents extents;
  ASSERT_EQ(opened->getGeomExtents(extents), Velt::Ok);
  EXPECT_LT(extents.minPoint().distanceTo({7, -1, 0}), tiny);
  EXPECT_LT(extents.maxPoint().distanceTo({13, 1, 0}), tiny);
  EXPECT_LT(drawing.extmax().distanceTo({13, 1, 0}), tiny);

  Pieces pieces;
  ASSERT_EQ(opened->explode(pieces.list), Velt::Ok);
  ASSERT_EQ(pieces.list.length(), 2);
  const VxDbEllipse* ellipse = VxDbEllipse::cast(static_cast<VxDbEntity*>(pieces.list[0]));
  ASSERT_TRUE(ellipse);   // the circle has become an ellipse
  EXPECT_NEAR(ellipse->majorRadius(), 3.0, tiny);

  VxGePoint3dArray points;
  const VxDbLine line({11.5, -5, 0}, {11.5, 5, 0});
  EXPECT_EQ(line.intersectWith(opened.object(), VxDb::kOnBothOperands, points), Velt::Ok);
  // At x = 11.5, which is 0.5 in the block, the line crosses the ellipse twice, at y near 0.87 and
  // -0.87, and the straight line once at 0.
  EXPECT_EQ(points.length(), 3);
  points.removeAll();
  VxArray<int> ids;
  opened->getOsnapPoints(1, 0, {}, {}, VxGeMatrix3d(), points, ids);
  ASSERT_EQ(points.length(), 2);
  EXPECT_LT(points[1].distanceTo({13, 0, 0}), tiny);

  VxArray<VxDbObjectId> references;
  VxDbObjectPointer<VxDbBlockTableRecord>(block)->getBlockReferenceIds(references);
  EXPECT_EQ(references.length(), 1);
}

TEST_F(Blocks, withinThemselvesAreShownOnce)
{
  const VxDbObjectId other = newBlock(L"other");
  add(block, new VxDbLine({0, 0, 0}, {1, 0, 0}));
  add(block, new VxDbBlockReference({0, 1, 0}, other));
  add(other, new VxDbBlockReference({0, 2, 0}, block));
  const VxDbBlockReference reference({0, 0, 0}, block);
  VxDbExtents extents;
  EXPECT_EQ(reference.getGeomExtents(extents), Velt::Ok);
  // The block contains itself by way of the other one. Following it once more would bring the line
  // to y = 1 + 2 = 3 and the extents with it.
  EXPECT_LT(extents.maxPoint().distanceTo({1, 0, 0}), tiny);
}

TEST_F(Blocks, attributesBelongToTheReference)
{
  const VxDbObjectId id = add(drawing.modelSpaceId(), new VxDbBlockReference({0, 0, 0}, block));
  {
    VxDbObjectPointer<VxDbBlockReference> reference(id, VxDb::kForWrite);
    for (const wchar_t* tag : {L"one", L"two"})
    {
      auto* attribute = new VxDbAttribute({1, 2, 3}, L"text", tag);
      EXPECT_EQ(reference->appendAttribute(attribute), Velt::Ok);
      EXPECT_EQ(attribute->ownerId(), id);
      attribute->close();
    }
    // Moves the attributes along, from (1, 2, 3) to (2, 2, 3), which the copy must show as well.
    reference->transformBy(VxGeMatrix3d::translation({1, 0, 0}));
  }
  VxDbObjectPointer<VxDbBlockReference> reference(id);
  const VxDbObjectId copyId =
    add(drawing.modelSpaceId(), VxDbEntity::cast(reference->clone()));   // has attributes of its own
  int count = 0;
  // The pointer is a temporary that closes the copy as soon as the iterator exists, so the
  // iterator must work without it.
  for (auto all = VxDbObjectPointer<VxDbBlockReference>(copyId)->attributeIterator(); !all->done();
       all->step(), ++count)
  {
    VxDbObjectPointer<VxDbAttribute> attribute(all->objectId());
    ASSERT_TRUE(attribute);
    EXPECT_EQ(attribute->ownerId(), copyId);
    EXPECT_EQ(attribute->tag(), count ? L"two" : L"one");
    EXPECT_LT(attribute->position().distanceTo({2, 2, 3}), tiny);
  }
  EXPECT_EQ(count, 2);
}
}   // namespace
