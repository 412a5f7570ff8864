// Time to cut threads: a bolt, relative to the bare engine and to a bolt with half the turns; and a nut, whose thread runs out at
// both ends, relative to a bolt. And time to draw the lines of the bolt, relative to cutting it.
//
// Runs in the host: host bench_screws.so
#include "../limits.h"
#include "../timing.h"
#include "dbPolyline.h"
#include "gePlane.h"
#include "helix/dbHelix.h"
#include "kernel/gatewayFlatten.h"
#include "kernel/kernelRuntime.h"
#include "solid/db3dSolid.h"
#include "surfaces/options/dbSweepOptions.h"

#include <BRepAlgoAPI_Cut.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepLib.hxx>
#include <BRepOffsetAPI_MakePipeShell.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <Geom2d_Line.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <TopoDS_Edge.hxx>
#include <gp.hxx>

#include <cmath>

namespace {

constexpr double radius = 10, pitch = 2;

// Makes a groove along a helix. Its sharp edge lies outside the helix by `depth`, or inside if that is negative.
bool makeGroove(VxDb3dSolid& groove, double turns, double depth)
{
  VxDbHelix path;
  path.setConstrain(VxDbHelix::kTurns);
  path.setStartPoint({radius, 0, 0});
  path.setTopRadius(radius);
  path.setTurns(turns);
  path.setHeight(turns * pitch);
  VxDbPolyline section;
  section.setNormal({0, -1, 0});
  section.addVertexAt(0, {radius - depth / 2, -0.9});
  section.addVertexAt(1, {radius - depth / 2, 0.9});
  section.addVertexAt(2, {radius + depth, 0});
  section.setClosed(true);
  VxDbSweepOptions options;
  return !path.createHelix() && !groove.createSweptSolid(&section, &path, options);
}

// Returns the time to cut the thread into a new part. NaN if that fails.
double cut(bool isNut, double turns, VxDb3dSolid& part)
{
  VxDb3dSolid groove, hole;
  if (!makeGroove(groove, turns, isNut ? 1 : -1))
    return NAN;
  const double height = turns * pitch + (isNut ? -4 : 4) * pitch, outer = isNut ? 2 * radius : radius;
  part.createFrustum(height, outer, outer, outer);
  if (isNut)
  {
    hole.createFrustum(2 * height, radius, radius, radius);
    part.booleanOper(VxDb::kBoolSubtract, &hole);
  }
  part.transformBy(VxGeMatrix3d::translation({0, 0, turns * pitch / 2}));
  bool isCut = false;
  const double time = milliseconds([&] { isCut = !part.booleanOper(VxDb::kBoolSubtract, &groove); });
  return isCut ? time : NAN;
}

// Returns the time to find the visible and hidden lines of a part from its side.
double draw(VxDb3dSolid& part)
{
  VxArray<const BODY*> bodies;
  VxArray<int> counts;
  VxArray<VxGeMatrix3d> places;
  VxArray<VxDbEntity*> visible, hidden;
  bodies.append(part.getLockedKELBody());
  counts.append(1);
  places.append(VxGeMatrix3d());
  const VxGeVector3d view = VxGeVector3d::kYAxis;
  const double time = milliseconds([&] {
    VxDbKel::flattenAHL(nullptr, bodies, counts, places, view, false, false, VxGePlane({}, view), false, visible,
                        hidden, nullptr);
  });
  part.unlockKELBody();
  const bool isDrawn = !visible.isEmpty();
  for (const auto& lines : {visible, hidden})
    for (VxDbEntity* const line : lines)
      delete line;
  return isDrawn ? time : NAN;
}

// Returns the time to cut the same bolt as a bare shape of the engine.
double cutByEngine(double turns)
{
  const Handle(Geom_CylindricalSurface) wall = new Geom_CylindricalSurface(gp::XOY(), radius);
  const double slope = pitch / (2 * M_PI), length = turns * std::hypot(2 * M_PI, pitch);
  const TopoDS_Edge helix =
    BRepBuilderAPI_MakeEdge(new Geom2d_Line(gp::Origin2d(), gp_Dir2d(1, slope)), wall, 0, length);
  BRepLib::BuildCurve3d(helix);
  BRepOffsetAPI_MakePipeShell groove(BRepBuilderAPI_MakeWire(helix).Wire());
  groove.SetMode(gp::DZ());
  groove.Add(
    BRepBuilderAPI_MakePolygon({radius + 0.5, 0, -0.9}, {radius + 0.5, 0, 0.9}, {radius - 1, 0, 0}, true).Wire());
  groove.Build();
  if (!groove.MakeSolid())
    return NAN;
  const TopoDS_Shape bolt =
    BRepPrimAPI_MakeCylinder(gp_Ax2({0, 0, -2 * pitch}, gp::DZ()), radius, (turns + 4) * pitch).Shape();
  return milliseconds([&] { BRepAlgoAPI_Cut(bolt, groove.Shape()); });
}

}   // namespace

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  modelerStart();
  VxDb3dSolid bolt, shortBolt, nut;
  const double time = cut(false, 15, bolt);
  expectAtMost(4, "a bolt against the bare engine", time / cutByEngine(15));
  expectAtMost(4, "a bolt of 15 turns against one of 7.5", time / cut(false, 7.5, shortBolt));
  expectAtMost(2, "a nut against a bolt", cut(true, 15, nut) / time);
  expectAtMost(2, "a drawing of the bolt against the bolt", draw(bolt) / time);
  return brokenLimits;
}
