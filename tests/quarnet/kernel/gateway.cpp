/*
 * Exercises the VxDbKel functions on small solids, sheets and wires whose sizes can be worked out
 * by hand. The helpers make a body, hold it in a BodyPtr that deletes it, and pick faces and edges
 * by direction or adjacency rather than by list position. Each test then changes or queries the
 * body and compares volume, area, length, extents or counts with the calculated value. Functions
 * that consume or replace a body take bare pointers, so the tests release ownership before such
 * calls and take it back afterwards.
 */
#include "kernel/gateway.h"
#include "dbColor.h"
#include "dbCurves.h"
#include "dbDatabase.h"
#include "dbTypes.h"
#include "gePlane.h"
#include "kelAttribs.h"
#include "kelMeasure.h"
#include "kernel/gatewayEdit.h"
#include "kernel/gatewayGeometry.h"
#include "kernel/gatewaySolid.h"
#include "kernel/gatewayTopology.h"
#include "kernelTest.h"
#include "surfaces/gatewaySurface.h"

#include <cmath>

namespace {

using Gateway = KernelTest;
using kelclient::BodyPtr;
// Used where results are compared more loosely than the 1e-9 applied to plain boxes and simple
// cuts.
constexpr double closeBy = 1e-6;

// The box is centred on the origin, so a length of 2 spans x from -1 to 1. The check is an EXPECT
// because a fatal ASSERT cannot be used in a function that returns a value.
BodyPtr box(double length, double width, double height)
{
  BODY* body = nullptr;
  EXPECT_EQ(VxDbKel::box(length, width, height, body), 0);
  return BodyPtr(body);
}

VxArray<FACE*> facesOf(const BodyPtr& body)
{
  VxArray<FACE*> faces;
  EXPECT_EQ(VxDbKel::getAllFaces(body.get(), faces, false), 0);
  return faces;
}

// Compares directions only, so the length of the given vector does not matter. The result is null
// if no planar face points that way, and it belongs to the body, which must outlive it.
FACE* faceTowards(const BodyPtr& body, const VxGeVector3d& direction)
{
  for (FACE* face : facesOf(body))
  {
    VxGeVector3d normal;
    if (VxDbKel::isPlanarFace(face, &normal, nullptr) && normal.isCodirectionalTo(direction))
      return face;
  }
  return nullptr;
}

// Walks the edges of the first face and asks each one for its neighbours. Opposite faces of a box
// share no edge and give null.
EDGE* edgeBetween(FACE* first, FACE* second)
{
  VxArray<EDGE*> edges;
  EXPECT_EQ(VxDbKel::getAllFaceEdges(first, edges, false), 0);
  for (EDGE* edge : edges)
  {
    VxArray<FACE*> faces;
    VxDbKel::getAllEdgeFaces(edge, faces, false);
    if (faces.contains(second))
      return edge;
  }
  return nullptr;
}

void expectPoint(const VxGePoint3d& found, const VxGePoint3d& expected)
{
  EXPECT_LT(found.distanceTo(expected), 1e-9) << found.x << ' ' << found.y << ' ' << found.z;
}

// Returns a cylinder along the z axis with radius 1 and height 4.
BodyPtr cylinder()
{
  BODY* made = nullptr;
  EXPECT_EQ(VxDbKel::frustum(4, 1, 1, 1, made), 0);
  return BodyPtr(made);
}

// Gives the first face that is not planar, which for the cylinder is its wall, since both ends are
// planar.
FACE* curvedFace(const BodyPtr& body)
{
  for (FACE* face : facesOf(body))
    if (!VxDbKel::isPlanarFace(face, nullptr, nullptr))
      return face;
  return nullptr;
}

// Checks the size and the centre of the body, and deletes it. The size is the volume of a solid, the area of a sheet or
// the length of wires.
void expectMade(Velt::ErrorStatus status, BODY*& made, double size, const VxGePoint3d& middle = {})
{
  // A failed ASSERT leaves only this helper, so the calling test goes on with its next body.
  ASSERT_EQ(status, 0);
  // Clearing the caller's pointer lets the same variable receive the next body, while the BodyPtr
  // deletes this one.
  const BodyPtr body(std::exchange(made, nullptr));
  double found = volumeOf(body.get());
  // A sheet has no volume and a wire has no area either, so each zero leads on to the next lower
  // measure.
  if (found == 0)
    VxModeler::Analyze::area(body.get(), found, 1e-9);
  if (found == 0)
    VxModeler::Analyze::length(body.get(), found);
  EXPECT_NEAR(found, size, closeBy);
  VxDbExtents extents;
  EXPECT_EQ(VxDbKel::getBodyExtents(body.get(), extents, false), 0);
  // Compares the middle of the bounding box, not the centre of mass. The two differ for a wedge or
  // a pyramid.
  EXPECT_TRUE((extents.minPoint() + (extents.maxPoint() - extents.minPoint()) / 2).isEqualTo(middle, VxGeTol(closeBy)));
}

}   // namespace

// Each of the 6 faces has one loop of 4 coedges, which makes 24, and two coedges share an edge,
// which leaves 12 edges.
TEST_F(Gateway, BoxIsCountedAndMeasured)
{
  const BodyPtr body = box(2, 3, 4);
  VxDbKel::BodyInfo info;
  ASSERT_TRUE(VxDbKel::getBodyInfo(body.get(), info));
  EXPECT_EQ(info.lumps, 1u);
  EXPECT_EQ(info.shells, 1u);
  EXPECT_EQ(info.wires, 0u);
  EXPECT_EQ(info.faces, 6u);
  EXPECT_EQ(info.loops, 6u);
  EXPECT_EQ(info.coedges, 24u);
  EXPECT_EQ(info.edges, 12u);
  EXPECT_TRUE(info.closedSolid && info.manifold);
  EXPECT_FALSE(info.sheet || info.wire || info.mixed);

  VxDbExtents extents;
  ASSERT_EQ(VxDbKel::getBodyExtents(body.get(), extents, false), 0);
  expectPoint(extents.minPoint(), {-1, -1.5, -2});
  expectPoint(extents.maxPoint(), {1, 1.5, 2});

  VxGePoint3d center;
  VxGeVector3d normal;
  ASSERT_EQ(VxDbKel::getFaceUVCenter(faceTowards(body, VxGeVector3d::kZAxis), center, normal), 0);
  expectPoint(center, {0, 0, 2});
  EXPECT_TRUE(normal.isEqualTo(VxGeVector3d::kZAxis));

  // Doubling x alone is not a uniform scale. The call must refuse it and leave the body as it was,
  // which the second look at the extents confirms.
  VxGeMatrix3d stretched;
  stretched(0, 0) = 2;
  EXPECT_EQ(VxDbKel::transformBody(body.get(), stretched), Velt::NotUniform);
  VxDbExtents after;
  ASSERT_EQ(VxDbKel::getBodyExtents(body.get(), after, false, true), 0);
  expectPoint(after.maxPoint(), extents.maxPoint());
}

// The tool lies wholly inside the blank, so its 6 faces join the 6 outer ones as a separate inner
// shell. The volume is 64 - 8 = 56.
TEST_F(Gateway, DifferenceHasTheHollowAsASecondShell)
{
  // The operation uses up the tool and sets its pointer to null, while the blank becomes the
  // result. Neither may still belong to a BodyPtr during the call.
  BODY* blank = box(4, 4, 4).release();
  BODY* tool = box(2, 2, 2).release();
  ASSERT_EQ(VxDbKel::booleanBodies(VxDb::kBoolSubtract, tool, blank), 0);
  EXPECT_EQ(tool, nullptr);
  const BodyPtr result(blank);
  VxDbKel::BodyInfo info;
  ASSERT_TRUE(VxDbKel::getBodyInfo(blank, info));
  EXPECT_EQ(info.faces, 12u);
  EXPECT_EQ(info.shells, 2u);
  EXPECT_NEAR(volumeOf(blank), 56, 1e-9);
}

TEST_F(Gateway, EdgesAreRoundedAndCutOff)
{
  const VxCmColor color;
  const VxDbObjectId material;
  for (const bool round : {true, false})
  {
    const BodyPtr body = box(2, 3, 4);
    FACE* base = faceTowards(body, VxGeVector3d::kXAxis);
    VxArray<EDGE*> edges;
    edges.append(edgeBetween(base, faceTowards(body, VxGeVector3d::kYAxis)));   // 4 long
    // The radius list runs parallel to the edge list, with one entry for the one edge. The empty
    // list serves for both other number lists.
    VxArray<double> radii, none;
    radii.append(0.5);
    bool changed = false;
    // Made before the blend, because the blend records in it which face came from which edge.
    // Being declared after the body, it is also destroyed before it.
    VxDbKel::BlendAnnotations annotations(body.get(), 1);
    const Velt::ErrorStatus status =
      round ? VxDbKel::filletEdges(edges, radii, none, none, color, color, material, material, changed, nullptr,
                                   &annotations)
            : VxDbKel::chamferEdges(edges, base, 0.5, 0.5, color, color, material, material, changed, &annotations);
    ASSERT_EQ(status, 0);
    // Area cut from the cross-section at the edge. Rounding removes a square of side 0.5 less a
    // quarter circle, 0.25 - 0.196 = 0.054, and the chamfer removes a triangle of 0.5 * 0.5 / 2 =
    // 0.125. Times the edge length of 4, the chamfered box keeps 23.5.
    const double corner = round ? 0.25 - pi * 0.25 / 4 : 0.125;
    EXPECT_NEAR(volumeOf(body.get()), 24 - 4 * corner, 1e-9);
    EXPECT_EQ(facesOf(body).length(), 7);

    VxArray<FACE*> blended;
    VxArray<EDGE*> originals;
    ASSERT_EQ(annotations.getAllBlendFaces(blended), 0);
    ASSERT_EQ(blended.length(), 1);
    ASSERT_EQ(annotations.getOriginalEdgesForBlendFace(blended[0], originals), 0);
    ASSERT_EQ(originals.length(), 1);
    // Compares pointers only, so it does not matter whether the edge is still part of the body.
    EXPECT_EQ(originals[0], edges[0]);
  }
}

// The sizes follow from the usual formulas. The wedge is half of a 2 by 3 by 4 box, and the
// pyramid has a square base with corners 2 from the axis, so 8 * 3 / 3 = 8.
TEST_F(Gateway, BodiesOfNumbersCurvesAndSheets)
{
  BODY* made = nullptr;
  const VxDbCircle circle({1, 2, 3}, VxGeVector3d::kZAxis, 2);
  // The body is passed by reference, so expectMade sees what the first argument made, in whatever
  // order the arguments are evaluated.
  expectMade(VxDbKel::wedge(2, 3, 4, made), made, 12);
  expectMade(VxDbKel::sphere({1, 2, 3}, 3, made), made, 36 * pi, {1, 2, 3});
  expectMade(VxDbKel::torus({1, 2, 3}, 5, 2, made), made, 40 * pi * pi, {1, 2, 3});
  expectMade(VxDbKel::pyramid(3, 2, 2, 0, 4, made), made, 8);
  expectMade(VxDbKel::wireFromVxDbCurve(&circle, made), made, 4 * pi, {1, 2, 3});

  const BodyPtr tube = cylinder(), cube = box(2, 2, 2);
  FACE* const wall = curvedFace(tube);
  BODY* skin = nullptr;
  // Takes the wall of the cylinder alone, with radius 1 and height 4. Offset by 1 it has radius 2
  // and area 2 * pi * 2 * 4 = 16 pi. Thickened by 1 it fills the ring between both radii, (4 - 1)
  // * pi * 4 = 12 pi.
  ASSERT_EQ(VxDbKel::createBodyFromFaces(skin, &wall, 1, false, true), 0);
  expectMade(VxDbKel::offsetSheet(skin, 1, made, false, nullptr), made, 16 * pi);
  // Thickening changes the skin in place, so it must come after the offset, which still needs the
  // thin sheet.
  expectMade(VxDbKel::thickenSheet(skin, 1, false), skin, 12 * pi);

  std::vector<BODY*> sides;
  ASSERT_EQ(VxDbKel::explodeBody(cube.get(), sides), 0);
  ASSERT_EQ(sides.size(), 6u);
  // Five sides of area 4 leave the cube open, so the result is a sheet measured as 20. All six
  // close it to a volume of 8. The same sides serve again below, so stitching must leave them
  // usable.
  expectMade(VxDbKel::stitchSurfaces(made, sides.data(), 5, false), made, 20);
  expectMade(VxDbKel::stitchToSolid(made, sides.data(), 6, false), made, 8);
  VxArray<void*> consumed;
  for (BODY* const side : sides)
    consumed.append(side);
  expectMade(VxDbKel::sculptWithSheets(nullptr, true, false, 0, consumed, VxArray<int>(), made), made, 8);
}

TEST_F(Gateway, SolidsGrowAndShrinkAtTheirFaces)
{
  // Every change gets a fresh box and its face towards +x, so the changes do not add up.
  const auto volumeAfter = [](const auto& change) {
    const BodyPtr body = box(2, 3, 4);
    BODY* solid = body.get();
    EXPECT_EQ(change(solid, faceTowards(body, VxGeVector3d::kXAxis)), 0);
    return volumeOf(solid);
  };
  // Each face moves out by 0.5, so each dimension grows by 1.
  EXPECT_NEAR(volumeAfter([](BODY* solid, FACE*) { return VxDbKel::offsetBody(solid, 0.5); }), 3 * 4 * 5, closeBy);
  EXPECT_NEAR(volumeAfter([](BODY*, FACE* side) { return VxDbKel::offsetFaces(&side, 1, 1, false); }), 3 * 3 * 4,
              closeBy);
  // The +x face is left open and the other walls are 0.5 thick. The hollow is therefore 2 - 0.5 by
  // 3 - 1 by 4 - 1.
  EXPECT_NEAR(volumeAfter([](BODY*& solid, FACE* side) { return VxDbKel::shellBody(solid, &side, 1, -0.5); }),
              24 - 1.5 * 2 * 3, closeBy);
  // The face tilts about its line at z = -2 and leans inwards by 4 * tan(0.1) at the top. The
  // wedge lost is 4 * 4 * tan(0.1) / 2 * 3 = 24 * tan(0.1).
  EXPECT_NEAR(volumeAfter([](BODY*, FACE* side) {
                return VxDbKel::taperFaces(&side, 1, VxGeVector3d::kZAxis, {0, 0, -2}, 0.1, false, nullptr);
              }),
              24 * (1 - std::tan(0.1)), closeBy);
  // Offsets within one session add up: 1 and then 0.5 make the length 2 + 1.5 = 3.5.
  EXPECT_NEAR(volumeAfter([](BODY*, FACE* side) {
                VxDbKel::OffsetReblend steps;
                EXPECT_EQ(steps.start(listOf({side})), 0);
                EXPECT_EQ(steps.doOffset(1), 0);
                EXPECT_EQ(steps.doOffset(0.5), 0);
                return steps.stop(true);
              }),
              3.5 * 3 * 4, closeBy);
}

TEST_F(Gateway, PlaneCutsWithAndWithoutKeepingTheRest)
{
  for (const bool keep : {true, false})
  {
    BODY* body = box(2, 2, 2).release();
    BODY* rest = nullptr;
    bool cut = false;
    // The body keeps the part on the side that the normal points to, 2 * 2 * 0.5 = 2. The rest, 2
    // * 2 * 1.5 = 6, is handed out only on request.
    ASSERT_EQ(VxDbKel::sectionByPlane(body, VxGePlane({0, 0, 0.5}, VxGeVector3d::kZAxis), keep, cut, rest), 0);
    const BodyPtr kept(body), other(rest);
    EXPECT_TRUE(cut);
    EXPECT_NEAR(volumeOf(body), 2, 1e-9);
    EXPECT_EQ(rest != nullptr, keep);
    if (keep)
    {
      EXPECT_NEAR(volumeOf(rest), 6, 1e-9);
      EXPECT_EQ(VxDbKel::sectionByPlane(body, VxGePlane(), true, cut, rest), Velt::InvalidInput)
        << "the section holds a body already";
    }
  }
}

// The returned lists have an entry for each face, or none if no face has a colour or material.
TEST_F(Gateway, ColoursAndMaterialsOfFaces)
{
  const BodyPtr body = box(1, 1, 1);
  VxDbDatabase db;
  VxArray<VxCmEntityColor> colors;
  VxArray<VxDbObjectId> materials;
  // An entry put in beforehand shows that the list is emptied and not merely left alone.
  materials.append(VxDbObjectId());
  ASSERT_EQ(VxDbKel::getAllFaceColorsMaterials(body.get(), &db, colors, materials), 0);
  EXPECT_TRUE(colors.isEmpty() && materials.isEmpty());

  const VxCmEntityColor red(255, 0, 0);
  FACE* const colored = facesOf(body)[2];
  ASSERT_EQ(VxDbKel::setColor(colored, red), 0);
  ASSERT_EQ(VxDbKel::setMaterial(colored, VxDbHandle(0xABCDEF)), 0);   // a handle that the database does not have
  ASSERT_EQ(VxDbKel::getAllFaceColorsMaterials(body.get(), &db, colors, materials), 0);
  ASSERT_EQ(colors.length(), 6);
  for (int i = 0; i < 6; ++i)
    EXPECT_EQ(colors[i], i == 2 ? red : VxCmEntityColor(VxCmEntityColor::kNone));
  // The unresolved handle counts as no material, so this list stays empty although the colour list
  // is filled.
  EXPECT_TRUE(materials.isEmpty());

  // The layer table merely supplies an id that the database can resolve. Nothing here requires the
  // handle to be that of a material.
  const VxDbObjectId known = db.layerTableId();
  ASSERT_EQ(VxDbKel::setMaterial(colored, known.handle()), 0);
  ASSERT_EQ(VxDbKel::getAllFaceColorsMaterials(body.get(), &db, colors, materials), 0);
  ASSERT_EQ(materials.length(), 6);
  EXPECT_EQ(materials[2], known);
  EXPECT_TRUE(materials[0].isNull());
}

TEST_F(Gateway, FacesAndEdgesAnswerAboutTheirShape)
{
  const BodyPtr body = cylinder();
  FACE* const top = faceTowards(body, VxGeVector3d::kZAxis);
  ASSERT_NE(top, nullptr);

  // Only the top face is planar, whichever face the edge lists first.
  VxArray<EDGE*> edges;
  ASSERT_EQ(VxDbKel::getRealEdges(top, edges), 0);
  ASSERT_EQ(edges.length(), 1);
  VxGeVector3d first, second;
  ASSERT_TRUE(VxDbKel::getAdjacentFaceNormal(edges[0], first, second));
  EXPECT_TRUE(first.isEqualTo(VxGeVector3d::kZAxis));
  // The curved wall has no single normal, so the second vector stays zero.
  EXPECT_TRUE(second.isZeroLength());

  VxGeVector3d tangent, curvature;
  const VxGePoint3d start = VxDbKel::getStart(edges[0], &tangent, &curvature);
  EXPECT_NEAR(start.z, 2, 1e-9);
  EXPECT_NEAR(curvature.length(), 1, 1e-9) << "of a circle with radius 1";
  double from = 0, to = 0;
  VxDbKel::getCurveParams(edges[0], from, to);
  VxGePoint3d point;
  std::vector<VxGeVector3d> derivatives;
  // Half the parameter range of a circle leads to the opposite point, a diameter of 2 away. The
  // result 1 is the number of derivatives delivered.
  EXPECT_EQ(VxDbKel::evaluate(edges[0], (from + to) / 2, point, &derivatives, 1), 1);
  EXPECT_NEAR(point.distanceTo(start), 2, 1e-9);

  double u = 0, v = 0;
  ASSERT_EQ(VxDbKel::surfaceGetParameter(top, {0.25, 0.5, 2}, u, v), 0);
  ASSERT_EQ(VxDbKel::surfaceEvaluatePoint(top, u, v, point), 0);
  expectPoint(point, {0.25, 0.5, 2});
  // NaN fails every comparison, so a range check that only looks for values too small or too large
  // would let it through.
  for (const double nowhere : {1000., std::nan("")})
  {
    EXPECT_EQ(VxDbKel::surfaceEvaluatePoint(top, nowhere, v, point), Velt::InvalidInput);
    EXPECT_FALSE(VxDbKel::paramOf(edges[0], {nowhere, 0, 2}, from, 1e-6));
  }

  VxArray<void*> isolines;
  // The face is put in beforehand to show that the list is replaced and not extended.
  isolines.append(top);
  ASSERT_EQ(VxDbKel::getIsoCurvesAtU(top, u, isolines), 0);
  ASSERT_EQ(isolines.length(), 1);
  ENTITY* isoline = static_cast<ENTITY*>(isolines[0]);
  // The line passes the axis at a distance of 0.25, so its chord in the unit circle is 2 * sqrt(1
  // - 0.25 * 0.25).
  EXPECT_NEAR(VxDbKel::getStart(isoline, nullptr, nullptr).distanceTo(VxDbKel::getEnd(isoline, nullptr, nullptr)),
              2 * std::sqrt(1 - 0.0625), 1e-6);
  EXPECT_EQ(VxDbKel::deleteEntity(isoline), 0);
}

TEST_F(Gateway, AnswersFailuresAsStatuses)
{
  // Starts as true because a null entity must leave the flag untouched. It is set to false before
  // the second call, which must write it.
  bool valid = true;
  EXPECT_EQ(VxDbKel::checkEntity(nullptr, valid, true), Velt::NullBody);
  EXPECT_TRUE(valid);
  const BodyPtr body = box(1, 1, 1);
  valid = false;
  EXPECT_EQ(VxDbKel::checkEntity(body.get(), valid, false), 0);
  EXPECT_TRUE(valid);

  VxArray<EDGE*> edges;
  EXPECT_EQ(VxDbKel::getRealEdges(nullptr, edges), Velt::NullBody);
  VxDbExtents extents;
  EXPECT_EQ(VxDbKel::getBodyExtents(nullptr, extents, true), Velt::NullBody);
  VxDbKel::BodyInfo info;
  EXPECT_FALSE(VxDbKel::getBodyInfo(nullptr, info));

  VxDbKel::TrimSurfaceWithTrimInfo trim;
  trim.setDeleteBlank(true);
  VxArray<ENTITY*> blanks;
  double area = 0;
  // No trim was started, so there is nothing to end or to hand out. Setting an option beforehand
  // does not change that.
  EXPECT_EQ(trim.end(VxDbObjectId(), area), Velt::KernelFailure);
  EXPECT_EQ(trim.getNewBlankBodies(blanks), Velt::KernelFailure);
}

// Sweeps read the index of each edge of a profile, which must follow the outline.
TEST_F(Gateway, ProfileEdgesAreNumbered)
{
  // The first corner is repeated to close the outline, so four points make three edges.
  VxArray<VxGePoint3d> corners;
  for (const VxGePoint3d& corner :
       {VxGePoint3d(0, 0, 0), VxGePoint3d(4, 0, 0), VxGePoint3d(4, 3, 0), VxGePoint3d(0, 0, 0)})
    corners.append(corner);
  const BodyPtr sheet(VxDbKel::planarSheet(corners, false));
  ASSERT_NE(sheet, nullptr);
  tagProfileEdgeIndices(sheet.get());
  VxArray<EDGE*> edges;
  ASSERT_EQ(VxDbKel::getAllEdges(sheet.get(), edges, false), 0);
  ASSERT_EQ(edges.length(), 3);
  for (int i = 0; i < 3; ++i)
  {
    VxArray<ENTITY*> found;
    // Each index must be found exactly once, and on the edge at the same place in the edge list.
    VxDbKel::findEntitiesWithIntAttrib(sheet.get(), VxModeler::profileEdgeIndexAttribName(), i, found);
    ASSERT_EQ(found.length(), 1);
    EXPECT_EQ(found[0], edges[i]);
  }
}
