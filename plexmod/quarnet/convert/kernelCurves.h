// kernelCurves.h
//
// Curves that the geometry library leaves to the kernel, for the spline and 2D sides of the host. What comes out is a new
// curve, the caller's.
#pragma once

#include "geCurve.h"
#include "veltStatus.h"

class ENTITY;

// The arc of a radius between two curves picked at parameters; param1 and param2 tell where it touches them. 1 when there
// is one. On entry splineFallback asks for the kernel's help with curves other than lines and arcs; on return it tells
// whether the kernel made the fillet. 3 when a curve is missing and the fallback asked for.
int filletTwoCurves(const VxGeCurve3d* curve1, double pick1, const VxGeCurve3d* curve2, double pick2,
                    const VxGeVector3d& normal, double radius, VxGeCurve3d*& fillet, double& param1, double& param2,
                    bool& splineFallback);

// A closed spline through points. InvalidInput for fewer than three, KernelFailure when there is none.
Velt::ErrorStatus fitPeriodicSpline(const VxArray<VxGePoint3d>& points, int degree, double fitTolerance,
                                    VxGe::KnotParameterization knotParam, VxGeNurbCurve3d*& curve);

VxGeNurbCurve3d* nurbCurveFromKelSpline(const ENTITY* spline);   // null for null and what is no spline
