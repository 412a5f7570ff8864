// Tests for the conversion of geometry to the engine and back.
#include <gtest/gtest.h>

#include <Geom_BSplineCurve.hxx>
#include <Geom_Circle.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Ellipse.hxx>
#include <Geom_Line.hxx>
#include <Geom_Parabola.hxx>
#include <Geom_Plane.hxx>
#include <Precision.hxx>

#include "geCurve.h"
#include "geEntities.h"
#include "geOcct.h"

// Takes curves, matrices and surfaces through toGeom or toGp into Open CASCADE objects and through
// fromGeom or fromGp back again. Curves cross together with a parameter range: toGeom writes it
// into first and last, and fromGeom needs the same pair, because an engine curve alone does not
// say which part of it is meant. Results are compared by evaluating points on both sides. Input
// that has no counterpart must give a null result or false. The tests share no state.
TEST(Bridge, CurvesKeepTheirKindAndShape)
{
  VxGePoint3dArray corners;
  for (const VxGePoint3d& p : {VxGePoint3d(0, 0, 0), VxGePoint3d(4, 0, 0), VxGePoint3d(4, 3, 1)})
    corners.append(p);
  const VxGeCompositeCurve3d chain(corners);
  // The radii and angles survive reverseParam only if the conversion also carries the direction of
  // travel, so a reversed ellipse and a reversed arc get rows of their own.
  VxGeEllipArc3d reversed({1, 2, 3}, {1, 0, 0}, {0, 1, 0}, 3.0, 1.0, 0.5, 2.0);
  reversed.reverseParam();
  VxGeCircArc3d backwards({1, 2, 3}, {1, 1, 1}, {1, -1, 0}, 2.0, 5.0, 8.0);
  backwards.reverseParam();
  const struct
  {
    // The name shows up in failure messages through SCOPED_TRACE, while kind is the engine's class
    // name, compared as text with DynamicType()->Name().
    const char* name;
    std::unique_ptr<VxGeCurve3d> curve;
    const char* kind;
  } cases[] = {
    {"segment", std::make_unique<VxGeLineSeg3d>(VxGePoint3d(1, 2, 3), VxGePoint3d(4, 6, 3)), "Geom_Line"},
    {"circle", std::make_unique<VxGeCircArc3d>(VxGePoint3d(1, 2, 3), VxGeVector3d(1, 1, 1), 2.0), "Geom_Circle"},
    {"reversed arc", std::unique_ptr<VxGeCurve3d>(backwards.copy()), "Geom_Circle"},
    {"ellipse",
     std::make_unique<VxGeEllipArc3d>(VxGePoint3d(1, 2, 3), VxGeVector3d(1, 0, 0), VxGeVector3d(0, 1, 0), 1.0, 3.0, 0.5,
                                      2.0),
     "Geom_Ellipse"},
    {"reversed ellipse", std::unique_ptr<VxGeCurve3d>(reversed.copy()), "Geom_Ellipse"},
    {"spline", std::make_unique<VxGeNurbCurve3d>(chain), "Geom_BSplineCurve"},
    {"chain", std::unique_ptr<VxGeCurve3d>(chain.copy()), "Geom_BSplineCurve"},
  };
  // The checks run forward, back and then by position, so a wrong range shows up even where the
  // class of the engine curve is right.
  for (const auto& c : cases)
  {
    SCOPED_TRACE(c.name);
    double first = 0.0, last = 0.0;
    const Handle(Geom_Curve) engine = toGeom(*c.curve, first, last);
    // This has to be fatal, since the next line dereferences the handle.
    ASSERT_FALSE(engine.IsNull());
    EXPECT_STREQ(engine->DynamicType()->Name(), c.kind);
    const std::unique_ptr<VxGeCurve3d> back(fromGeom(engine, first, last));
    ASSERT_TRUE(back);
    // A chain becomes one B-spline, so what comes back is no longer a composite and only its
    // points can be compared. The other kinds must return equal to what was sent.
    EXPECT_TRUE(c.curve->type() == VxGe::kCompositeCurve3d || back->isEqualTo(*c.curve));
    VxGeInterval interval;
    c.curve->getInterval(interval);
    // Points are matched by their share of the range because the two parameters may run
    // differently. A Geom_Line has a unit direction, so the segment from (1, 2, 3) to (4, 6, 3),
    // of length 5, must span 5 units in the engine.
    for (const double share : {0.0, 0.2, 0.7, 1.0})
    {
      const VxGePoint3d ours = c.curve->evalPoint(interval.lowerBound() + share * interval.length());
      EXPECT_TRUE(ours.isEqualTo(fromGp(engine->Value(first + share * (last - first))))) << share;
    }
  }
}

// A parabola with focal length 1 has the point (u²/4, u), so u = 2 gives (1, 2, 0). It has to keep
// its parameter although it arrives as another kind of curve.
TEST(Bridge, CurvesThatOnlyTheEngineHas)
{
  const gp_Ax2 axes(gp_Pnt(0, 0, 0), gp_Dir(0, 0, 1));
  const std::unique_ptr<VxGeCurve3d> parabola(fromGeom(new Geom_Parabola(axes, 1.0), -1.0, 2.0));
  ASSERT_TRUE(parabola);
  EXPECT_TRUE(parabola->evalPoint(2.0).isEqualTo(VxGePoint3d(1, 2, 0)));

  const Handle(Geom_Curve) line = new Geom_Line(gp_Pnt(1, 0, 0), gp_Dir(0, 1, 0));
  // The engine writes an endless range with this large finite number, so it must be taken for
  // infinity just as a true INFINITY is in the last row.
  const double far = Precision::Infinite();
  const struct
  {
    double first, last;
    VxGe::EntityId kind;
  } lines[] = {{-far, far, VxGe::kLine3d},
               {2, far, VxGe::kRay3d},
               {-far, 2, VxGe::kRay3d},
               {1, 2, VxGe::kLineSeg3d},
               {-INFINITY, INFINITY, VxGe::kLine3d}};
  // An endless range at both ends gives a line, at one end a ray, whichever end it is, and at
  // neither a segment. What was made must also convert to the engine again.
  for (const auto& l : lines)
  {
    const std::unique_ptr<VxGeCurve3d> made(fromGeom(line, l.first, l.last));
    ASSERT_TRUE(made);
    EXPECT_EQ(made->type(), l.kind);
    double first = 0.0, last = 0.0;
    EXPECT_FALSE(toGeom(*made, first, last).IsNull());
  }
  // A range that runs backwards is refused, not swapped.
  EXPECT_EQ(fromGeom(line, 2, 1), nullptr);
  EXPECT_EQ(fromGeom(nullptr, 0, 1), nullptr);
  double first = 0.0, last = 0.0;
  EXPECT_TRUE(toGeom(VxGeNurbCurve3d(), first, last).IsNull());
  EXPECT_TRUE(toGeom(VxGeLineSeg3d({1, 1, 1}, {1, 1, 1}), first, last).IsNull());   // no direction to give it
}

TEST(Bridge, PeriodicSplinesStayPeriodicAsAWhole)
{
  VxGePoint3dArray points;
  for (int i = 0; i < 6; ++i)
    points.append(VxGePoint3d(std::cos(i), std::sin(i), 0));
  // Seven knots for six points: a periodic spline has one knot more than points here, and its
  // period is 6 - 0 = 6.
  const double knots[] = {0, 1, 2, 3, 4, 5, 6};
  const VxGeNurbCurve3d closed(3, VxGeKnotVector(7, knots), points, true);
  double first = 0.0, last = 0.0;
  const Handle(Geom_Curve) engine = toGeom(closed, first, last);
  const std::unique_ptr<VxGeCurve3d> whole(fromGeom(engine, first, last));
  EXPECT_TRUE(static_cast<VxGeNurbCurve3d&>(*whole).isPeriodic());
  // An edge may begin anywhere on a periodic curve, and run across the point where the curve closes.
  const std::unique_ptr<VxGeCurve3d> part(fromGeom(engine, 4.5, 7.5));
  // The piece from 4.5 to 7.5 crosses the closing point at 6. It is open, yet it keeps the
  // parameters of the edge, so 7.5 on the piece must match 7.5 on the closed curve, which wraps
  // round to 1.5.
  ASSERT_TRUE(part);
  EXPECT_FALSE(static_cast<VxGeNurbCurve3d&>(*part).isPeriodic());
  for (const double t : {4.5, 5.5, 6.5, 7.5})
    EXPECT_TRUE(part->evalPoint(t).isEqualTo(closed.evalPoint(t))) << t;
}

TEST(Bridge, MatricesAndSurfaces)
{
  // Rotation, translation, mirroring and uniform scaling are all that a gp_Trsf can hold, so their
  // product must pass through it unchanged.
  const VxGeMatrix3d matrix = VxGeMatrix3d::rotation(1.0, {1, 2, 3}) * VxGeMatrix3d::translation({1, 2, 3}) *
                              VxGeMatrix3d::mirroring(VxGePlane()) * VxGeMatrix3d::scaling(2.5);
  gp_Trsf transform;
  ASSERT_TRUE(toGp(matrix, transform));
  EXPECT_TRUE(fromGp(transform).isEqualTo(matrix));
  VxGeMatrix3d shear;
  shear(0, 1) = 1.0;
  // A shear changes angles, which gp_Trsf cannot express, so the conversion reports false and
  // toGpGeneral is the way to carry it. With 1 in row 0, column 1, the point (1, 2, 3) gets x = 1
  // + 2 = 3.
  EXPECT_FALSE(toGp(shear, transform));
  gp_XYZ point(1, 2, 3);
  toGpGeneral(shear).Transforms(point);
  EXPECT_EQ(point.X(), 3.0);

  const VxGePlane plane(VxGePoint3d(1, 2, 3), VxGeVector3d(0, 1, 1), VxGeVector3d(1, 0, 0));
  const std::unique_ptr<VxGeSurface> same(fromGeom(toGeom(plane)));
  ASSERT_EQ(same->type(), VxGe::kPlane);
  EXPECT_TRUE(static_cast<VxGePlane&>(*same).normal().isEqualTo(plane.normal()));

  const std::unique_ptr<VxGeSurface> face(
    fromGeom(new Geom_CylindricalSurface(gp_Ax3(gp_Pnt(0, 0, 0), gp_Dir(0, 0, 1)), 2.0)));
  // The cylinder comes back as a face surface, and moving it must move the geometry that isOn
  // consults. After the shift its axis stands at x = 5, so (7, 0, 9) lies at the radius of 2,
  // while (2, 0, 9), which was on it before, is now 3 away.
  ASSERT_EQ(face->type(), VxGe::kFaceSurface);
  ASSERT_TRUE(face->transformBy(VxGeMatrix3d::translation({5, 0, 0})));
  EXPECT_TRUE(face->isOn({7, 0, 9}));
  EXPECT_FALSE(face->isOn({2, 0, 9}));
}
