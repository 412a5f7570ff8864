// Tests for spline surfaces: their data, and edits that keep the face and its trimming.
#include "../kernelTest.h"

#include "kelSurf.h"
#include "shape/shapes.h"

#include "geBase.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <gp_Vec.hxx>

#include <cmath>
#include <functional>

using namespace kel;
using namespace kel::test;
using namespace VxModeler;

namespace {

// Wraps the raw pointer that the modeler's calls return. A refused surface has to come out as an
// empty BodyPtr, because the tests of refusals check just that.
BodyPtr own(BODY* body)
{
  return BodyPtr(asBody(body));
}

VxGeKnotVector knotsOf(std::initializer_list<double> list)
{
  VxGeKnotVector knots;
  for (const double knot : list)
    knots.append(knot);
  return knots;
}

// Input for one surface. Points run with v fastest, so point (i, j) is at i * vCount + j. Weights
// are either empty or one per point.
struct Data
{
  int uDegree, vDegree, uCount, vCount;
  VxGeKnotVector uKnots, vKnots;
  VxArray<VxGePoint3d> points;
  VxArray<double> weights;
};

// Returns a hilly surface over the square from 0 to 10.
Data field()
{
  // An open direction needs count + degree + 1 knots: 5 + 3 + 1 = 9 in u and 4 + 2 + 1 = 7 in v.
  // Parameters run from 0 to 1 in u and from 0 to 2 in v.
  Data data{3,
            2,
            5,
            4,
            knotsOf({0, 0, 0, 0, 0.5, 1, 1, 1, 1}),
            knotsOf({0, 0, 0, 1, 2, 2, 2}),
            VxArray<VxGePoint3d>(),
            VxArray<double>()};
  for (int i = 0; i < 5; ++i)
    for (int j = 0; j < 4; ++j)
      data.points.append({i * 2.5, j * 10 / 3.0, std::sin(i + j)});
  return data;
}

BodyPtr bodyOfData(const Data& d)
{
  return own(VxApp::makeNurbsSurface(d.points, d.weights, d.uKnots, d.vKnots, 0, 0, d.uDegree, d.vDegree, d.uCount,
                                     d.vCount, 0, 0));
}

Geom::VxNurbsSurfaceData dataIn(const Body& body, bool oldForm = false)
{
  Geom::VxNurbsSurfaceData data;
  EXPECT_TRUE(Topo::VxKelSplineFace(body.faces[0]).getNurbsData(data, oldForm));
  return data;
}

// Evaluates the underlying surface at parameters on the scale of the knots; false keeps the
// adaptor from restricting itself to the bounds of the face.
gp_Pnt valueAt(const Body& body, double u, double v)
{
  return BRepAdaptor_Surface(body.faces[0]->shape, false).Value(u, v);
}

}   // namespace

TEST(Nurbs, NumbersComeBackAsTheyWentIn)
{
  Data data = field();
  for (const bool rational : {false, true})
  {
    // The second pass adds weights 1, 1.1 and 1.2 in turn to the same data. They must differ,
    // since equal weights describe the same surface as none.
    if (rational)
      for (int i = 0; i < 20; ++i)
        data.weights.append(1 + 0.1 * (i % 3));
    const BodyPtr body = bodyOfData(data);
    ASSERT_TRUE(body);
    const Geom::VxNurbsSurfaceData back = dataIn(*body);
    EXPECT_EQ(back.uDegree, 3);
    EXPECT_EQ(back.vDegree, 2);
    EXPECT_EQ(back.rational, rational);
    ASSERT_EQ(back.uCount * back.vCount, 20);
    for (int i = 0; i < 20; ++i)
    {
      EXPECT_EQ(back.points[i].distanceTo(data.points[i]), 0) << i;
      EXPECT_TRUE(!rational || back.weights[i] == data.weights[i]);
    }
    ASSERT_EQ(back.uKnots.length(), 9);
    ASSERT_EQ(back.vKnots.length(), 7);
    EXPECT_EQ(back.uKnots[4], 0.5);
  }
}

TEST(Nurbs, OneKnotMoreThanPointsCloses)
{
  // In u, 6 points come with 7 knots, which asks for a closed direction of period 6 - 0. In v, 2
  // points of degree 1 have the 4 knots of an open one.
  Data data{
    3, 1, 6, 2, knotsOf({0, 1, 2, 3, 4, 5, 6}), knotsOf({0, 0, 1, 1}), VxArray<VxGePoint3d>(), VxArray<double>()};
  for (int i = 0; i < 6; ++i)
    for (const double z : {0., 4.})
      data.points.append({5 * std::cos(i * M_PI / 3), 5 * std::sin(i * M_PI / 3), z});
  const BodyPtr tube = bodyOfData(data);
  ASSERT_TRUE(tube);
  const Topo::VxKelSplineFace face(tube->faces[0]);
  EXPECT_TRUE(face.isPeriodicU());
  EXPECT_FALSE(face.isPeriodicV());
  EXPECT_EQ(face.paramPeriodU(), 6);
  EXPECT_EQ(face.getNumberOfControlPointsInU(), 6);
  EXPECT_EQ(face.getNumberOfKnotsInU(), 7);
  // Six spans of degree 3 with clamped ends take 6 + 3 = 9 points.
  EXPECT_EQ(face.getNumberOfControlPointsInU(true), 9) << "the old form begins and ends in a point";
  EXPECT_EQ(dataIn(*tube).points[3].distanceTo(data.points[3]), 0);
  EXPECT_EQ(tube->edges.size(), 2u) << "the seam is no edge";
}

TEST(Nurbs, RefuseNumbersThatDoNotFit)
{
  // Each case spoils a fresh copy of valid data, so that a refusal is due to that one change.
  const auto refused = [](const std::function<void(Data&)>& spoil) {
    Data data = field();
    spoil(data);
    return !bodyOfData(data);
  };
  EXPECT_TRUE(refused([](Data& d) { d.points.removeAt(0); }));
  EXPECT_TRUE(refused([](Data& d) { d.uCount = 6; }));
  EXPECT_TRUE(refused([](Data& d) { d.uDegree = 0; }));
  EXPECT_TRUE(refused([](Data& d) { d.vDegree = -5; }));
  // The product of the counts, 2^60, does not fit into an int and could wrap around to a
  // harmless-looking number.
  EXPECT_TRUE(refused([](Data& d) { d.uCount = d.vCount = 1 << 30; }));
  EXPECT_TRUE(refused([](Data& d) { d.uKnots[4] = 7; }));
  // NaN is neither less nor greater than its neighbours, so a mere search for decreasing knots
  // would miss it.
  EXPECT_TRUE(refused([](Data& d) { d.vKnots[3] = std::nan(""); }));
  EXPECT_TRUE(refused([](Data& d) { d.points[3].x = std::nan(""); }));
  EXPECT_TRUE(refused([](Data& d) { d.weights.append(2); }));
  // The number of weights is right here; only the sign of the first is wrong.
  EXPECT_TRUE(refused([](Data& d) {
    for (int i = 0; i < 20; ++i)
      d.weights.append(i ? 1 : -1);
  }));
}

TEST(Nurbs, EditsGiveNewBodies)
{
  const BodyPtr old = bodyOfData(field());
  FACE* const face = old->faces[0];
  const gp_Pnt before = valueAt(*old, 0.3, 0.7);
  BODY* made = nullptr;

  ASSERT_TRUE(SurfUtils::nurbsSurfaceSetControlPointAndWeight(face, 2, 1, {5, 3, 9}, 2, made, true));
  const BodyPtr pulled = own(made);
  // The point comes back without its weight multiplied in: z is 9, not 18.
  EXPECT_EQ(dataIn(*pulled).points[2 * 4 + 1].z, 9);
  EXPECT_EQ(dataIn(*pulled).weights[2 * 4 + 1], 2);
  EXPECT_EQ(valueAt(*old, 0.3, 0.7).Distance(before), 0) << "the old body stays";

  ASSERT_TRUE(SurfUtils::nurbsSurfaceInsertKnotAtU(face, 0.25, 1, made));
  const BodyPtr finer = own(made);
  EXPECT_EQ(dataIn(*finer).uCount, 6);
  // Inserting a knot adds a row of points but leaves the shape alone, hence the tolerance of mere
  // rounding.
  EXPECT_LT(valueAt(*finer, 0.3, 0.7).Distance(before), 1e-12);
  EXPECT_FALSE(SurfUtils::nurbsSurfaceInsertKnotAtU(face, 1.5, 1, made));
  // The knot 1 is already there once, and two more would make three at degree 2.
  EXPECT_FALSE(SurfUtils::nurbsSurfaceInsertKnotAtV(face, 1, 2, made)) << "more often than the degree";

  VxArray<VxGePoint3d> row;
  for (int j = 0; j < 4; ++j)
    row.append({4, j * 10 / 3.0, 5});
  ASSERT_TRUE(SurfUtils::nurbsSurfaceInsertControlPointsAtU(face, 2, 0.4, row, VxArray<double>(), made, true));
  const BodyPtr more = own(made);
  EXPECT_EQ(dataIn(*more).uCount, 6);
  EXPECT_EQ(dataIn(*more).points[2 * 4 + 3].z, 5);
  // This edit starts from the body with the added row, not from the old face, and should bring
  // back the original row 2.
  ASSERT_TRUE(SurfUtils::nurbsSurfaceRemoveControlPointsAtU(more->faces[0], 2, made, true));
  const BodyPtr less = own(made);
  EXPECT_EQ(dataIn(*less).uCount, 5);
  EXPECT_EQ(dataIn(*less).points[2 * 4 + 3].distanceTo(field().points[2 * 4 + 3]), 0);
  EXPECT_FALSE(SurfUtils::nurbsSurfaceRemoveControlPointsAtU(face, 9, made, true));
  // Before the refused call, made still pointed to the body that less holds. It must be cleared,
  // or a caller could take the same body twice.
  EXPECT_FALSE(made);

  ASSERT_TRUE(SurfUtils::nurbsSurfaceRebuild(face, 3, 3, knotsOf({0, 0, 0, 0, 0.25, 0.5, 0.75, 1, 1, 1, 1}),
                                             knotsOf({0, 0, 0, 0, 1, 2, 2, 2, 2}), made));
  const BodyPtr rebuilt = own(made);
  // 11 knots less degree 3 less 1 leave 7 points.
  EXPECT_EQ(dataIn(*rebuilt).uCount, 7);
  EXPECT_EQ(dataIn(*rebuilt).vDegree, 3);
  // Only close, not equal: at v = 1 the old quadratic has a jump in its second derivative, which a
  // cubic with a single knot there cannot follow.
  EXPECT_LT(valueAt(*rebuilt, 0.3, 0.7).Distance(before), 0.1);

  const VxGeVector3d along(12, 0, 3);
  ASSERT_EQ(VxApp::nurbsSurfaceEditPoint(face, 0.3, 0.7, {3, 3, 4}, &along, nullptr, made), Velt::Ok);
  const BodyPtr bent = own(made);
  gp_Pnt point;
  gp_Vec u, v;
  BRepAdaptor_Surface(bent->faces[0]->shape, false).D1(0.3, 0.7, point, u, v);
  EXPECT_LT(point.Distance({3, 3, 4}), 1e-9);
  // The derivative must match in length too, not only in direction.
  EXPECT_LT((u - gp_Vec(12, 0, 3)).Magnitude(), 1e-9);
}

TEST(Nurbs, ATrimmedFaceKeepsItsTrim)
{
  const BodyPtr whole = bodyOfData(field());
  const TopoDS_Shape drill = BRepPrimAPI_MakeCylinder(gp_Ax2({5, 5, -9}, {0, 0, 1}), 2, 20).Shape();
  const BodyPtr holed = bodyFrom(engineBoolean(Combine::subtract, shapeOf(*whole), drill).shape);
  ASSERT_EQ(holed->faces[0]->loops.size(), 2u);
  VxArray<VxGePoint3d> points;
  // Only the heights change. As x and y stay the same functions of u and v, the trimming curves
  // still outline a circle of radius 2 in the plane, which leaves 100 - 4 * pi.
  for (const VxGePoint3d& point : field().points)
    points.append({point.x, point.y, 0});
  BODY* made = nullptr;
  ASSERT_TRUE(SurfUtils::nurbsSurfaceSetControlPoints(holed->faces[0], 5, 4, points, made, true));
  const BodyPtr flat = own(made);
  EXPECT_EQ(flat->faces[0]->loops.size(), 2u);
  EXPECT_NEAR(areaOf(shapeOf(*flat)), 100 - 4 * M_PI, 0.2);
}

TEST(Nurbs, ConversionKeepsEntities)
{
  const BodyPtr box = bodyFrom(BRepPrimAPI_MakeBox(1, 2, 3).Shape());
  // The conversion works on the body in place, so the pointers noted here must still be its faces
  // afterwards.
  const std::vector<Face*> faces = box->faces;
  const std::string before = describe(*box);
  ASSERT_EQ(VxApp::convertToSpline(box.get()), Velt::Ok);
  EXPECT_EQ(box->faces, faces);
  EXPECT_EQ(describe(*box), before);
  EXPECT_EQ(Topo::VxKelSplineFace(faces[0]).degreeU(), 1);
  EXPECT_NEAR(volumeOf(shapeOf(*box)), 6, 1e-9);
  EXPECT_EQ(VxApp::convertToSpline(box.get()), Velt::Ok) << "of splines";
  EXPECT_EQ(VxApp::convertToSpline(nullptr), Velt::InvalidInput);
}
