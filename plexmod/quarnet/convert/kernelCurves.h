// kernelCurves.h
//
// Curves that the geometry library cannot compute and the kernel can, for the spline and 2D functions of the host. Returned curves
// are new and owned by the caller.
#pragma once

#include "geCurve.h"
#include "veltStatus.h"

class ENTITY;

// Makes the fillet arc of a given radius between two curves that were picked at the parameters pick1 and pick2. Returns 1 if there
// is an arc, with the parameters at which it touches the curves in param1 and param2; otherwise 0, or 3 if a curve is missing and
// splineFallback is true. On entry, splineFallback allows the use of the kernel for curves other than lines and arcs; on return it
// tells whether the kernel made the fillet.
int filletTwoCurves(const VxGeCurve3d* curve1, double pick1, const VxGeCurve3d* curve2, double pick2,
                    const VxGeVector3d& normal, double radius, VxGeCurve3d*& fillet, double& param1, double& param2,
                    bool& splineFallback);

// Fits a closed spline through points. InvalidInput for fewer than three points, KernelFailure if the fit fails.
Velt::ErrorStatus fitPeriodicSpline(const VxArray<VxGePoint3d>& points, int degree, double fitTolerance,
                                    VxGe::KnotParameterization knotParam, VxGeNurbCurve3d*& curve);

VxGeNurbCurve3d* nurbCurveFromKelSpline(const ENTITY* spline);   // null if `spline` is null or not a spline
