// Tests of passing curves and edges to the kernel.
#include "surfaces/profiles/profileWires.h"

#include "../../modelledSolids.h"
#include "../surfaceShapes.h"
#include "dbBlockReference.h"
#include "dbFaces.h"
#include "dbSpline.h"

namespace {

using Wires = DrawnSolids;

// Owns the wires that a function appends.
struct FoundWires
{
  // Deletes the wires alone. The edges and the fixed ones are taken to be parts of them, so
  // deleting those too would free them twice.
  ~FoundWires()
  {
    for (void* const wire : wires)
      VxModeler::Base::deleteEntity(static_cast<ENTITY*>(wire));
  }
  VxArray<void*> wires, edges, fixed;
};

// Collects the wires of a single entity. Success is expected for each kind of entity, also for one
// that yields nothing, so the callers just look at the arrays.
void findBoundary(VxDbEntity& entity, FoundWires& found, bool lengthenSplines = false)
{
  VxArray<VxDbEntity*> entities;
  entities.append(&entity);
  EXPECT_EQ(vxdbMakeWireListForExtendBoundary(entities, found.wires, found.edges, found.fixed, lengthenSplines), 0);
}

// The distance between the end points, which is the length for straight edges only. The tests keep
// to such edges.
double lengthOf(void* edge)
{
  const VxModeler::Topo::VxKelEdge view(static_cast<ENTITY*>(edge));
  return view.getStartPoint().distanceTo(view.getEndPoint());
}

}   // namespace

TEST_F(Wires, BoundariesOfExtensions)
{
  VxDbPolyline polyline;
  // The sides are 1, 2, 3 and 4 long, so a length tells which side was returned.
  const VxGePoint2d corners[] = {{0, 0}, {1, 0}, {1, 2}, {4, 2}, {4, 6}};
  for (const VxGePoint2d& corner : corners)
    polyline.addVertexAt(polyline.numVerts(), corner);
  {
    FoundWires open;
    findBoundary(polyline, open);
    // An open polyline can be extended at its first and last side, 1 and 4 long. The two in
    // between are fixed.
    ASSERT_EQ(open.edges.length(), 2);
    EXPECT_EQ(open.fixed.length(), 2);
    EXPECT_NEAR(lengthOf(open.edges[0]), 1, 1e-9);
    EXPECT_NEAR(lengthOf(open.edges[1]), 4, 1e-9);
  }
  // Without the last corner four remain, and closing adds a side from (4, 2) back to (0, 0). There
  // is no free end any more, so all four sides are fixed.
  polyline.removeVertexAt(4);
  polyline.setClosed(true);
  FoundWires closed, line, band, none;
  findBoundary(polyline, closed);
  EXPECT_EQ(closed.edges.length(), 0);
  EXPECT_EQ(closed.fixed.length(), 4);
  VxDbLine straight({0, 0, 0}, {5, 0, 0});
  findBoundary(straight, line);
  EXPECT_EQ(line.edges.length(), 1);
  VxDbMline mline;
  mline.appendVertex({0, 0, 0});
  mline.appendVertex({5, 0, 0});
  findBoundary(mline, band);
  // The multiline is drawn as two parallel lines, and each of them can be extended.
  EXPECT_EQ(band.edges.length(), 2);
  VxDbPoint point;
  findBoundary(point, none);
  EXPECT_EQ(none.wires.length(), 0);
}

TEST_F(Wires, SplinesAreLengthenedInACopy)
{
  VxGeKnotVector knots;
  for (const double knot : {0., 0., 1., 1.})
    knots.append(knot);
  // A spline of degree 1 with two control points is a straight piece, 3 long, so the distance
  // between its ends is its true length.
  VxDbSpline spline(1, false, false, false, pointsOf({{0, 0, 0}, {3, 0, 0}}), knots, VxArray<double>());
  FoundWires found, asItIs;
  // The lengthened wire is made first and gives 5 * 3 = 15. If that had changed the spline itself,
  // the second call would not find 3.
  findBoundary(spline, found, true);
  findBoundary(spline, asItIs);
  ASSERT_EQ(found.edges.length(), 1);
  EXPECT_NEAR(lengthOf(found.edges[0]), 15, 1e-6) << "five times as long";
  EXPECT_NEAR(lengthOf(asItIs.edges[0]), 3, 1e-9);
}

TEST_F(Wires, OfObjects)
{
  VxDbDatabase drawing;
  const VxDbObjectId line = post(drawing, new VxDbLine({0, 0, 0}, {5, 0, 0}));
  const VxDbObjectId erased = post(drawing, new VxDbLine({0, 0, 0}, {5, 0, 0}));
  // The temporary pointer closes the line at the end of the statement, so it is erased but no
  // longer open when the wires are made.
  VxDbObjectPointer<VxDbLine>(erased, VxDb::kForWrite)->erase();
  const VxDbObjectId reference = post(drawing, new VxDbBlockReference);
  VxArray<VxDbObjectId> ids;
  FoundWires found;
  EXPECT_EQ(vxdbMakeWireList(ids, found.wires, found.edges), Velt::InvalidInput);
  ids.append(erased);
  ids.append(line);
  // The erased line is skipped without an error, which leaves one edge.
  EXPECT_EQ(vxdbMakeWireList(ids, found.wires, found.edges), 0);
  ids.append(reference);
  // The block reference makes the call fail, but the good line before it has already been appended
  // again. The arrays are added to and not rolled back, hence 1 + 1 = 2 edges below.
  EXPECT_EQ(vxdbMakeWireList(ids, found.wires, found.edges), Velt::KernelFailure);
  EXPECT_EQ(found.edges.length(), 2) << "one line twice";
}

TEST_F(Wires, EdgesInsideBlocks)
{
  VxDbDatabase drawing;
  auto* const block = new VxDbBlockTableRecord;
  block->setName(L"Cube");
  VxDbObjectId blockId;
  {
    // The inner scope closes the block table again as soon as the block is in it.
    const VxDbObjectPointer<VxDbBlockTable> table(drawing.blockTableId(), VxDb::kForWrite);
    ASSERT_EQ(table->add(block, blockId), 0);
  }
  auto* const solid = new VxDb3dSolid;
  solid->createBox(10, 10, 10);
  VxDbObjectId solidId;
  ASSERT_EQ(block->appendVxDbEntity(solidId, solid), 0);
  // Read while the solid is still open. Both the solid and the block are closed before the path is
  // used, since the functions open them by their ids.
  const VxDbSubentId edge = edgesAt(*solid)[0];
  solid->close();
  block->close();
  auto* const reference = new VxDbBlockReference({100, 0, 0}, blockId);
  // Scaled about its own insertion point, so the reference stays at (100, 0, 0) and just doubles
  // the size of the cube.
  ASSERT_EQ(reference->transformBy(VxGeMatrix3d::scaling(2, {100, 0, 0})), 0);
  // The path goes from the outside in: first the reference in the drawing, then the solid inside
  // the block.
  VxArray<VxDbObjectId> path;
  path.append(post(drawing, reference));
  path.append(solidId);

  VxDbEntity* curve = nullptr;
  ASSERT_EQ(vxdbExtractCurveFromEdge(VxDbFullSubentPath(path, edge), curve), 0);
  const std::unique_ptr<VxDbEntity> owner(curve);
  const VxDbLine* const line = VxDbLine::cast(curve);
  ASSERT_TRUE(line);
  // The edge is 10 long in the block and 20 in the drawing, so the transformation of the reference
  // was applied.
  EXPECT_NEAR(line->startPoint().distanceTo(line->endPoint()), 20, 1e-9);
  // The cube reaches 5 to each side of its centre, doubled to 10, so the corners are at x = 90 or
  // 110.
  EXPECT_NEAR(std::abs(line->startPoint().x - 100), 10, 1e-9);
  EXPECT_EQ(vxdbExtractCurveFromEdge(VxDbFullSubentPath(path, VxDbSubentId(1, 1)), curve), Velt::InvalidInput);

  // The solid must also be found in a block reference.
  VxArray<VxDbFullSubentPath> edges;
  edges.append(VxDbFullSubentPath(path, edge));
  VxDbFullSubentPath face;
  // An edge lies on two faces. This picks one of them and gives it the same path through the
  // reference.
  ASSERT_EQ(vxdbGetDefaultFaceIdPath(edges[0], face), 0);
  EXPECT_EQ(face.subentId().type(), 1);
  VxArray<void*> found, coedges;
  // No faces are given, yet a coedge is found for the edge, so a face is chosen by default.
  EXPECT_EQ(vxdbMakeEdgeList(edges, VxArray<VxDbFullSubentPath>(), found, coedges), 0);
  EXPECT_EQ(found.length(), 1);
  EXPECT_EQ(coedges.length(), 1);
  EXPECT_EQ(vxdbGetDefaultFaceIdPath(face, face), Velt::InvalidInput);
}

TEST_F(Wires, PlainSurfaces)
{
  const auto plane = square<VxDbPlaneSurface>();
  VxDbSurface* made = nullptr;
  ASSERT_EQ(vxdbConvertToSurface(plane.get(), made), 0);
  const SurfacePtr plain(made);
  // Compares the exact class: the result must be a plain surface and not one derived from it.
  EXPECT_EQ(plain->isA(), VxDbSurface::desc());
  EXPECT_NEAR(areaOf(*plain), 100, 1e-6);
  // A surface that is already plain has nothing to convert, which is reported differently from a
  // missing one.
  EXPECT_EQ(vxdbConvertToSurface(plain.get(), made), Velt::InvalidInput);
  EXPECT_EQ(vxdbConvertToSurface(nullptr, made), Velt::NoObject);
}
