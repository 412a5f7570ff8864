// Tests of extending edges of surfaces, and of converting surfaces to NURBS surfaces.
#include "nurbShapes.h"

#include "dbDictionary.h"
#include "dbSpline.h"
#include "dbStyle.h"
#include "dbSymbolTables.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/sweeps/dbRevolvedSurface.h"

#include <set>

namespace {

using ExtendedSurfaces = DrawnSolids;
using ConvertedSurfaces = DrawnSolids;

// A path holds the id of the surface and the number of one edge, counted from 1. A surface outside
// a drawing has no id, so the tests pass a null id for it, as in edgeOf(VxDbObjectId(), edge).
VxArray<VxDbFullSubentPath> edgeOf(const VxDbObjectId& surface, int index = 1)
{
  VxArray<VxDbFullSubentPath> paths;
  paths.append(VxDbFullSubentPath(surface, VxDb::kEdgeSubentType, index));
  return paths;
}

// The areas come in the order in which the iterator finds the entities, so a test can compare them
// by index with a list whose first item is the original surface.
std::vector<double> areasIn(VxDbDatabase& drawing)
{
  std::vector<double> areas;
  const VxDbObjectPointer<VxDbBlockTableRecord> space(drawing.modelSpaceId());
  VxDbBlockTableRecordIterator* found = nullptr;
  EXPECT_EQ(space->newIterator(found), 0);
  // The iterator arrives as a raw pointer that the caller must delete, so an owner takes it at
  // once.
  const std::unique_ptr<VxDbBlockTableRecordIterator> each(found);
  for (; !each->done(); each->step())
  {
    VxDbObjectId id;
    each->getEntityId(id);
    areas.push_back(areaOf(*VxDbObjectPointer<VxDbSurface>(id).object()));
  }
  return areas;
}

}   // namespace

TEST_F(ExtendedSurfaces, InPlaceOrBeside)
{
  // Combining two enumerators with | gives an integer, which must be converted back to the
  // enumeration before it can be passed as an option.
  constexpr auto stretchedApart = VxDbSurface::EdgeExtensionType(VxDbSurface::kStretchEdge | VxDbSurface::kNewSurface);
  const struct
  {
    SurfacePtr (*make)();
    VxDbSurface::EdgeExtensionType option;
    // The square has an area of 100 and sides of 10, so 3 more at one edge adds 30: 130 in place,
    // or 100 and 30 as two surfaces. The tube has 20 pi with a circumference of 4 pi, so it grows
    // by 12 pi to 32 pi.
    std::vector<double> areas;
  } cases[] = {
    {[] { return square(); }, VxDbSurface::kExtendEdge, {130}},
    {[] { return tube(); }, VxDbSurface::kExtendEdge, {32 * pi}},
    {[] { return square(); }, VxDbSurface::kNewSurface, {100, 30}},
    {[] { return square(); }, VxDbSurface::kStretchEdge, {130}},
    {[] { return square(); }, stretchedApart, {100, 30}},
  };
  for (const auto& one : cases)
  {
    WorkingDrawing working;
    const VxDbObjectId id = post(working.drawing, one.make().release());
    // Both refused inputs are prepared here: an empty list, and an edge whose path has a null id
    // although the surface is in a drawing.
    VxArray<VxDbFullSubentPath> edges = edgeOf(id), none, others = edgeOf(VxDbObjectId());
    {
      // The inner block closes the surface before areasIn opens it again for reading. The two
      // refused calls come first, so the areas also show that they changed nothing.
      const VxDbObjectPointer<VxDbSurface> surface(id, VxDb::kForWrite);
      EXPECT_EQ(surface->extendEdges(none, 3, one.option, false), Velt::InvalidInput);
      EXPECT_EQ(surface->extendEdges(others, 3, one.option, false), Velt::InvalidInput);
      EXPECT_EQ(surface->extendEdges(edges, 3, one.option, false), 0);
    }
    const std::vector<double> areas = areasIn(working.drawing);
    // This must stop the test on a mismatch, because the loop below uses the same index for both
    // lists.
    ASSERT_EQ(areas.size(), one.areas.size());
    for (size_t i = 0; i < areas.size(); ++i)
      EXPECT_NEAR(areas[i], one.areas[i], 1e-3);
  }
  VxArray<VxDbFullSubentPath> edges = edgeOf(VxDbObjectId());
  const SurfacePtr alone = square();
  // The extension would become an entity of its own, and without a drawing there is no place for
  // it. Extending in place needs no drawing, and the area of 130 afterwards shows that the refused
  // call added nothing.
  EXPECT_EQ(alone->extendEdges(edges, 3, VxDbSurface::kNewSurface, false), Velt::NoDatabase);
  EXPECT_EQ(alone->extendEdges(edges, 3, VxDbSurface::kExtendEdge, false), 0);
  EXPECT_NEAR(areaOf(*alone), 130, 1e-6);
}

// Extending a revolved surface must work at every edge, also where its parameters start, and at the ends of the
// revolved curve.
TEST_F(ExtendedSurfaces, RevolvedOnesAreExtendedAtEveryEdge)
{
  VxGePoint3dArray points;
  for (const double x : {3, 4, 3, 4})
    points.append({x, 0, 5.0 * points.length()});
  // The line is at distance 3 from the axis and 5 long. Turned by 2 radians it gives arcs of
  // length 6, so extending by 1 adds 5 at the straight edges and 6 at the arcs. The values for the
  // spline are only lower limits.
  VxDbLine straight({3, 0, 0}, {3, 0, 5});
  VxDbSpline bent(points);
  const struct
  {
    VxDbCurve& curve;
    std::vector<double> grownBy;   // least increase of the area, for each edge
  } cases[] = {{straight, {5, 6, 5, 6}}, {bent, {11, 5, 11, 7}}};
  for (const auto& one : cases)
    for (int edge = 1; edge <= 4; ++edge)
    {
      SCOPED_TRACE(edge);
      // The surface is made anew for each edge, so that the growth measured is that of one
      // extension.
      VxDbRevolvedSurface surface;
      VxDbRevolveOptions options;
      ASSERT_EQ(surface.createRevolvedSurface(&one.curve, {}, {0, 0, 1}, 2, 0, options), 0);
      const double before = areaOf(surface);
      VxArray<VxDbFullSubentPath> edges = edgeOf(VxDbObjectId(), edge);
      EXPECT_EQ(surface.extendEdges(edges, 1, VxDbSurface::kExtendEdge, false), 0);
      EXPECT_GT(areaOf(surface) - before, one.grownBy[edge - 1] - 1e-3);
    }
}

TEST_F(ConvertedSurfaces, ATubeIsOnePeriodicSurface)
{
  const SurfacePtr original = tube();
  // The color is set before the conversion to check below that the new surface takes it over.
  original->setColorIndex(3);
  const NurbSurfacePtr surface = nurbsOf(original);
  int uDegree = 0, vDegree = 0, vCount = 0;
  bool isRational = false, isPeriodic = false;
  EXPECT_EQ(surface->getDegreeInU(uDegree), 0);
  EXPECT_EQ(surface->getDegreeInV(vDegree), 0);
  EXPECT_EQ(surface->getNumberOfControlPointsInV(vCount), 0);
  EXPECT_EQ(surface->isRational(isRational), 0);
  EXPECT_EQ(surface->isPeriodicInU(isPeriodic), 0);
  // An exact circle needs a rational curve, here of degree 2. Along the height the tube is
  // straight, so degree 1 with two control points is enough.
  EXPECT_TRUE(uDegree == 2 && vDegree == 1 && vCount == 2 && isRational && isPeriodic);
  EXPECT_NEAR(areaOf(*surface), 20 * pi, 1e-6);
  EXPECT_EQ(surface->colorIndex(), 3);
  VxArray<VxDbNurbSurface*> again;
  // A surface that is already of this class is refused, and so is one without any geometry.
  // Neither call may add to the list.
  EXPECT_EQ(surface->convertToNurbSurface(again), Velt::InvalidInput);
  EXPECT_EQ(VxDbSurface().convertToNurbSurface(again), Velt::InvalidInput);
  EXPECT_TRUE(again.isEmpty());
}

TEST_F(ConvertedSurfaces, FacesKeepTheirLook)
{
  WorkingDrawing working;
  VxDbObjectId steel;
  {
    const VxDbObjectPointer<VxDbDictionary> materials(working.drawing.materialDictionaryId(), VxDb::kForWrite);
    auto* const material = new VxDbMaterial;
    ASSERT_EQ(materials->setAt(L"Steel", material, steel), 0);
    // The material is still open after it was added to the dictionary, and must be closed before
    // others can use it.
    material->close();
  }
  VxDb3dSolid cube;
  ASSERT_EQ(cube.createBox(10, 10, 10), 0);
  VxDbSurface* made = nullptr;
  ASSERT_EQ(VxDbSurface::createFrom(&cube, made), 0);
  const SurfacePtr surface(made);
  for (int face = 1; face <= 6; ++face)
  {
    VxCmColor color;
    // The number of the face serves as its color, so that each converted surface can be traced
    // back to its face.
    color.setColorIndex(UInt16(face));
    EXPECT_EQ(surface->setSubentColor(VxDbSubentId(VxDb::kFaceSubentType, face), color), 0);
  }
  EXPECT_EQ(surface->setSubentMaterial(VxDbSubentId(VxDb::kFaceSubentType, 4), steel), 0);
  VxArray<VxDbNurbSurface*> converted;
  ASSERT_EQ(surface->convertToNurbSurface(converted), 0);
  ASSERT_EQ(converted.length(), 6);
  std::set<int> colors;
  double area = 0;
  for (VxDbNurbSurface* one : converted)
  {
    const NurbSurfacePtr owner(one);
    colors.insert(one->colorIndex());
    // Only face 4 was given the material, so a surface must have it exactly if its color is 4.
    EXPECT_EQ(one->materialId() == steel, one->colorIndex() == 4);
    area += areaOf(*one);
  }
  // Six different colors from six surfaces mean that no face was lost or converted twice. Together
  // they cover 6 * 100 = 600.
  EXPECT_EQ(colors, (std::set<int>{1, 2, 3, 4, 5, 6}));
  EXPECT_NEAR(area, 600, 1e-6);
}
