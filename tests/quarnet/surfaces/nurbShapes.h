// NURBS surfaces for tests, and helpers for them.
#pragma once

#include "surfaceShapes.h"

#include "surfaces/nurbs/dbNurbSurface.h"

using NurbSurfacePtr = std::unique_ptr<VxDbNurbSurface>;

// Converts a surface that must become exactly one NURBS surface.
inline NurbSurfacePtr nurbsOf(const SurfacePtr& surface)
{
  VxArray<VxDbNurbSurface*> made;
  EXPECT_EQ(surface->convertToNurbSurface(made), 0);
  EXPECT_EQ(made.length(), 1);
  return NurbSurfacePtr(made.isEmpty() ? new VxDbNurbSurface : made[0]);
}

// Returns a flat square surface of side 4 and degree 3, with a corner at the origin.
inline NurbSurfacePtr flatNurbs(int count = 5)
{
  NurbSurfacePtr surface = nurbsOf(surfaceAround({{0, 0, 0}, {4, 0, 0}, {4, 4, 0}, {0, 4, 0}}));
  EXPECT_EQ(surface->rebuild(3, 3, count, count, false), 0);
  return surface;
}

// Returns the point at the middle of both parameter ranges.
inline VxGePoint3d middleOf(const VxDbNurbSurface& surface)
{
  VxGeKnotVector u, v;
  VxGePoint3d middle;
  EXPECT_EQ(surface.getUKnots(u), 0);
  EXPECT_EQ(surface.getVKnots(v), 0);
  EXPECT_EQ(surface.evaluate((u.startParam() + u.endParam()) / 2, (v.startParam() + v.endParam()) / 2, middle), 0);
  return middle;
}

inline VxGePoint3d controlPointAt(const VxDbNurbSurface& surface, int u, int v)
{
  VxGePoint3d point;
  EXPECT_EQ(surface.getControlPointAt(u, v, point), 0);
  return point;
}

// Sets the form in which callers get periodic surfaces, and restores the default at the end.
class PeriodicVersion
{
public:
  explicit PeriodicVersion(int version) { EXPECT_TRUE(vxdbSetPeriodicNurbSurfaceVersion(version)); }
  ~PeriodicVersion() { vxdbSetPeriodicNurbSurfaceVersion(2); }
};
