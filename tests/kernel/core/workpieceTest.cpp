/*
 * Checks that an operation on a solid gets the same input, bit for bit, wherever the body stands.
 * Bodies made from primitives and booleans are moved, turned, mirrored or scaled and given to
 * runInOwnPose, whose callback writes the Workpiece it receives into a stream of bytes for
 * comparison. Further tests look at what this handling must not disturb: faces that a boolean does
 * not reach remain the same objects, a failed attempt is repeated in the other pose, and offset
 * surfaces keep their poles when relocated.
 */
#include "workpiece.h"

#include "blend/blendSteps.h"
#include "boolean/booleans.h"
#include "guarded.h"
#include "kernelTest.h"
#include "relocation.h"
#include "shape/shapes.h"
#include "shape/soundness.h"
#include "solid/primitives.h"

#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCone.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakeTorus.hxx>
#include <BRep_Tool.hxx>
#include <BinTools.hxx>
#include <GeomConvert.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_OffsetSurface.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Geom_SphericalSurface.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>
#include <gtest/gtest.h>

#include <sstream>

using namespace kel;

namespace {

gp_Trsf moved(double x, double y, double z)
{
  gp_Trsf move;
  move.SetTranslation({x, y, z});
  return move;
}

gp_Trsf turned(const gp_Dir& axis, double angle)
{
  gp_Trsf turn;
  turn.SetRotation({gp::Origin(), axis}, angle);
  return turn;
}

// Mirrors at the YZ plane, so x changes its sign. OpenCASCADE stores such a transformation with a
// negative scale factor.
gp_Trsf mirrored()
{
  gp_Trsf mirror;
  mirror.SetMirror(gp::YOZ());
  return mirror;
}

gp_Trsf scaled(double factor)
{
  gp_Trsf scale;
  scale.SetScaleFactor(factor);
  return scale;
}

// Returns everything that an edit receives, exactly, as bytes.
std::string handed(const TopoDS_Shape& body, const gp_Trsf& place)
{
  std::ostringstream all;
  const Outcome there = transformed(body, place);
  runInOwnPose(there.shape, {}, [&](const Workpiece& piece) {
    BinTools::Write(piece.body, all);
    // The length grows with the body: at a scale of 25.4 it is 43.18, and the piece must turn it
    // back into the same bits as 1.7 gives unscaled. The absolute value is needed for mirrored
    // places, whose factor is negative.
    const double length = piece.length(1.7 * std::abs(place.ScaleFactor()));
    // Transforming a vector leaves out the translation, so the path turns and scales with the body
    // but does not move.
    const gp_Vec path = piece.path(gp_Vec(1, 2, 3).Transformed(place));
    for (const double value : {length, path.X(), path.Y(), path.Z()})
      all.write(reinterpret_cast<const char*>(&value), sizeof value);
    return Outcome{};
  });
  return all.str();
}

}   // namespace

TEST(Workpiece, IsTheSameToTheLastBitWhereverTheBodyStands)
{
  const TopoDS_Shape block = BRepPrimAPI_MakeBox(11, 7, 3.2).Shape(),
                     leaningBoss = BRepPrimAPI_MakeCylinder(gp_Ax2({5, 3, 1}, {1, 2, 7}), 1.1, 6).Shape(),
                     cone = BRepPrimAPI_MakeCone(gp_Ax2({5, 3, -1}, gp::DZ()), 6, 1, 5).Shape(),
                     ring = BRepPrimAPI_MakeTorus(gp_Ax2({11, 7, 1}, gp::DZ()), 2, 0.5).Shape();
  const TopoDS_Shape bodies[] = {block, ring, combine(Combine::unite, block, leaningBoss).shape,
                                 combine(Combine::subtract, block, ring).shape,
                                 combine(Combine::intersect, block, cone).shape};
  // In a product the rightmost transformation acts first, so the last place scales, mirrors, turns
  // and then moves.
  const std::pair<const char*, gp_Trsf> places[] = {
    {"moved", moved(100, 50, 0)},
    {"on its side", turned(gp::DX(), M_PI_2)},
    {"turned", turned({1, 2, 3}, 0.7)},
    {"mirrored", mirrored()},
    {"in inches", scaled(1 / 25.4)},
    {"in metres", scaled(1e-3)},
    {"all at once", moved(30, -70, 20) * turned({1, 2, 3}, 0.7) * mirrored() * scaled(25.4)},
  };
  // Each body is compared with itself under the identity. Comparing inside EXPECT_TRUE keeps the
  // binary data out of the message, which gives the place and the index of the body instead.
  for (const TopoDS_Shape& body : bodies)
    for (const auto& [name, place] : places)
      EXPECT_TRUE(handed(body, place) == handed(body, {})) << name << " body " << &body - bodies;
}

// A fillet must receive exactly the same body wherever that was made, so that a history that succeeded once also
// succeeds after its solid has been moved.
TEST(Workpiece, IsTheSameForABlendWhereverTheBodyWasMade)
{
  const TopoDS_Shape block = BRepPrimAPI_MakeBox(11, 7, 3.2).Shape(),
                     notch = BRepPrimAPI_MakeBox(gp_Ax2({5, 3, 1}, {0, 1, 2}, gp::DX()), 3, 2, 9).Shape();
  const auto handedOver = [&](const gp_Trsf& place, const TopoDS_Shape& tool) {
    std::ostringstream all;
    // Block and tool are placed before the cut, so the boolean itself runs at the distant place
    // and rounds differently there. The test above moves finished bodies instead.
    const Outcome made = combine(Combine::subtract, transformed(block, place).shape, transformed(tool, place).shape);
    runInOwnPose(made.shape, {}, [&](const Workpiece& piece) {
      // The edges are given a common direction before writing, so the comparison covers the form
      // in which they run.
      BinTools::Write(withEdgesReversed(piece.body, runsTowardsLowerX).shape, all);
      return Outcome{};
    });
    return all.str();
  };
  for (const gp_Trsf& place : {moved(100, 50, 0), turned({1, 2, 3}, 0.7), mirrored(), scaled(25.4)})
    EXPECT_TRUE(handedOver(place, notch) == handedOver({}, notch)) << "in size " << place.ScaleFactor();

  // A profile through vertices that have been far from the origin is slightly inclined because of rounding.
  const auto hole = [](double lean) {
    return BRepPrimAPI_MakeBox(gp_Ax2({5, 3, 1}, {lean, 0, 1}, gp::DX()), 3, 2, 9).Shape();
  };
  // Over a height of 9 a lean of 2e-12 shifts the top by about 2e-11, far below OpenCASCADE's
  // usual tolerance of 1e-7, and must vanish from the bytes altogether.
  EXPECT_TRUE(handedOver({}, hole(2e-12)) == handedOver({}, hole(0)));
}

TEST(Workpiece, BodiesThatMeetKeepTheFacesThatAreNotReached)
{
  // The tools start at z = 2 inside the block, whose top is at 3.2, and leave through that top.
  // The other five faces are not touched.
  const gp_Ax2 axis({5, 3, 2}, gp::DZ());
  const TopoDS_Shape cone = BRepPrimAPI_MakeCone(axis, 1, 2, 5).Shape(),
                     drill = BRepPrimAPI_MakeCylinder(axis, 1, 5).Shape();
  const gp_Trsf anyhow = moved(30, -70, 20) * turned({1, 2, 3}, 0.7) * mirrored() * scaled(25.4);
  for (const auto& one : {std::pair(cone, gp_Trsf()), {cone, anyhow}, {cone, scaled(500)}, {drill, scaled(500)}})
  {
    const gp_Trsf& place = one.second;
    const auto there = [&](const TopoDS_Shape& body) { return transformed(body, place).shape; };
    const TopoDS_Shape block = there(BRepPrimAPI_MakeBox(11, 7, 3.2).Shape());
    const Outcome dented = combine(Combine::subtract, block, there(one.first));
    ASSERT_EQ(dented.status, Velt::Ok);
    EXPECT_EQ(flawOf(dented.shape), "");
    const TopTools_MapOfShape now = mapOf(entitiesOf(dented.shape, TopAbs_FACE));
    const std::vector<TopoDS_Shape> before = entitiesOf(block, TopAbs_FACE);
    // The map compares by identity and not by geometry, so a face that was rebuilt with equal
    // coordinates would not be counted.
    EXPECT_EQ(std::count_if(before.begin(), before.end(), [&](const auto& face) { return now.Contains(face); }), 5);
  }
}

TEST(Workpiece, WhatFailsInOnePlaceIsTriedInTheOther)
{
  const TopoDS_Shape block = transformed(makeBox(3, 3, 3).shape, turned({1, 2, 3}, 0.7)).shape;
  // The flag says which attempt comes first: with the frustum the block is tried as it stands and
  // then in the other pose, with the sphere the other way round.
  for (const auto& [tool, isPlain] : {std::pair(makeFrustum(9, 1, 1, 1).shape, true), {makeSphere({}, 2).shape, false}})
  {
    std::vector<bool> stoodThere;
    // The tool is captured by an initialiser, because C++17 does not let a lambda capture a
    // structured binding directly.
    guarded("work", [&, &tool = tool] {
      return runInCommonPose(block, {tool}, [&](const Workpiece& piece) {
        stoodThere.push_back(piece.body.IsSame(block));
        // Failing each time forces the second attempt, so the list must hold exactly two entries.
        return internalFailure("not here");
      });
    });
    EXPECT_EQ(stoodThere, (std::vector<bool>{isPlain, !isPlain}));
  }
}

TEST(Relocation, OffsetsKeepTheirPoles)
{
  // A quarter of a sphere with its pole at the upper end of the second parameter. There the
  // derivative along the first parameter vanishes, so the offset has no normal from the plain
  // cross product.
  const Handle(Geom_Surface) dome = GeomConvert::SurfaceToBSplineSurface(
    new Geom_RectangularTrimmedSurface(new Geom_SphericalSurface(gp::XOY(), 5), 0, M_PI, 0, M_PI_2));
  const TopoDS_Shape sheet = BRepBuilderAPI_MakeFace(new Geom_OffsetSurface(dome, 1), Precision::Confusion()).Face();
  for (const gp_Trsf& way : {turned(gp::DX(), M_PI_2), mirrored(), scaled(2), turned(gp_Dir(1, 2, 3), 1)})
  {
    const TopoDS_Shape there = transformed(sheet, way).shape;
    const Handle(Geom_Surface) surface = BRep_Tool::Surface(TopoDS::Face(entitiesOf(there, TopAbs_FACE)[0]));
    double left = 0, right = 0, low = 0, high = 0;
    surface->Bounds(left, right, low, high);
    // The radius of 5 and the offset of 1 put the pole at (0, 0, 6). Scaling by 2 must take it to
    // (0, 0, 12), and the quarter turn about X to (0, -6, 0).
    EXPECT_LT(surface->Value((left + right) / 2, high).Distance(gp_Pnt(0, 0, 6).Transformed(way)), 1e-6);
  }
}
