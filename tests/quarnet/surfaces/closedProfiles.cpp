// A curve that touches itself where it closes, or where its segments meet, does not intersect itself.
#include "surfaceShapes.h"

#include "dbCurves.h"
#include "dbPolyline.h"
#include "dbSpline.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/options/dbSweepOptions.h"

#include <cmath>

using ClosedProfiles = KernelTest;

TEST_F(ClosedProfiles, DoNotCrossThemselves)
{
  VxGePoint3dArray round, corners = pointsOf({{8, 0, 0}, {12, 0, 0}, {12, 4, 0}, {8, 4, 0}, {8, 0, 0}});
  // Nine points from 0 to 360 degrees, so the last one falls on the first.
  for (int i = 0; i <= 8; ++i)
    round.append({10 + 2 * std::cos(i * pi / 4), 2 * std::sin(i * pi / 4), 0});
  // The sine of 2 * pi is not exactly 0 in floating point. Copying the first point closes the
  // curve exactly instead of nearly.
  round.last() = round.first();
  VxDbSpline open(round), smooth(round), cornered(corners, 2),
    crossed(pointsOf({{8, 0, 0}, {12, 4, 0}, {12, 0, 0}, {8, 4, 0}}));
  // Both splines go through the same points, but only this one is periodic. The other merely ends
  // where it starts.
  smooth.makePeriodic();
  VxDb3dPolyline outline(VxDb::kSimplePoly, corners, false);
  // Spans x from 8 to 12 like the other curves, so none of them comes near the y axis, about which
  // they are revolved below.
  VxDbEllipse ellipse({10, 0, 0}, {0, 0, 1}, {2, 0, 0}, 0.5);
  const struct
  {
    const char* name;
    VxDbEntity* curve;
    Velt::ErrorStatus status;
  } cases[] = {{"through points", &open, Velt::Ok},   {"periodic", &smooth, Velt::Ok},
               {"with corners", &cornered, Velt::Ok}, {"polyline", &outline, Velt::Ok},
               {"ellipse", &ellipse, Velt::Ok},       {"crossed", &crossed, Velt::InvalidInput}};
  for (const auto& one : cases)
  {
    VxDb::Planarity planarity = VxDb::kNonPlanar;
    VxGePoint3d point;
    VxGeVector3d normal;
    double length = 0;
    bool isClosed = false, endsOnAxis = false, isPlanar = false;
    EXPECT_EQ(VxDbSweepOptions().checkSweepCurve(one.curve, planarity, point, normal, isClosed, length, false),
              one.status)
      << one.name;
    // Ok is 0, so each accepted curve must be reported as closed, and the crossed one as not
    // closed.
    EXPECT_EQ(isClosed, !one.status) << one.name;
    EXPECT_EQ(VxDbSweepOptions().checkPathCurve(one.curve, false), one.status) << one.name;
    EXPECT_EQ(VxDbRevolveOptions().checkRevolveCurve(one.curve, {}, {0, 1, 0}, isClosed, endsOnAxis, isPlanar, false),
              one.status)
      << one.name;
  }
}
