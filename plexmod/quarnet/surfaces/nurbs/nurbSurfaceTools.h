// nurbSurfaceTools.h
//
// Functions for the tools with which the user edits a NURBS surface. A row "in U" runs along u, at a parameter in v.
#pragma once

#include "dbNurbSurface.h"

// Returns the row of control points nearest to the parameter, and its index.
QUARNET_API Velt::ErrorStatus vxdbiGetClosestCtrlPtsOnNurbsSurfaceInU(const VxDbNurbSurface* surface, double v,
                                                                      int& row, VxArray<VxGePoint3d>& points);
QUARNET_API Velt::ErrorStatus vxdbiGetClosestCtrlPtsOnNurbsSurfaceInV(const VxDbNurbSurface* surface, double u,
                                                                      int& row, VxArray<VxGePoint3d>& points);
// Returns the points of a row exactly at the parameter, interpolated between the rows of control points on both sides.
QUARNET_API Velt::ErrorStatus vxdbiGetHullPointsOnNurbsSurfaceInU(const VxDbNurbSurface* surface, double v,
                                                                  VxArray<VxGePoint3d>& points);
QUARNET_API Velt::ErrorStatus vxdbiGetHullPointsOnNurbsSurfaceInV(const VxDbNurbSurface* surface, double u,
                                                                  VxArray<VxGePoint3d>& points);

QUARNET_API bool vxdbiGetNurbsSurfaceCVHullDisplay(const VxDbNurbSurface* surface);
QUARNET_API void vxdbiSetNurbsSurfaceCVHullDisplay(VxDbNurbSurface* surface, bool on);

// Returns the largest distance between points with equal parameters, and these parameters. Only compares where control
// points have most effect. InvalidInput if the surfaces do not have the same parameter range.
QUARNET_API Velt::ErrorStatus vxdbiGetNurbsSurfaceMaximumDeviation(const VxDbNurbSurface* first,
                                                                   const VxDbNurbSurface* second, double& u, double& v,
                                                                   double& deviation);
// True if knots are so dense somewhere that moving control points can make a crease.
QUARNET_API bool vxdbiHasPotentialG1Discontinuity(const VxDbNurbSurface* surface);
