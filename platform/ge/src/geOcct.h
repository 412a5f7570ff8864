// geOcct.h
//
// Converts between the geometry of this library and the engine's. Only the sources of this library and the kernel
// include it. Curves keep their kind in both directions. The interval of a curve is mapped linearly to [first, last]:
// parameters are equal for arcs, splines and most ellipses, while the engine's lines are parametrised by length.
#pragma once

#include <Geom_Curve.hxx>
#include <Geom_Surface.hxx>
#include <gp_GTrsf.hxx>
#include <gp_Pnt.hxx>
#include <gp_Trsf.hxx>
#include <gp_Vec.hxx>

#include "geMatrix.h"

class VxGeCurve3d;
class VxGeSurface;

inline gp_Pnt toGp(const VxGePoint3d& p)
{
  return {p.x, p.y, p.z};
}
inline gp_Vec toGp(const VxGeVector3d& v)
{
  return {v.x, v.y, v.z};
}
inline VxGePoint3d fromGp(const gp_Pnt& p)
{
  return {p.X(), p.Y(), p.Z()};
}
inline VxGeVector3d fromGp(const gp_Vec& v)
{
  return {v.X(), v.Y(), v.Z()};
}
inline VxGeVector3d fromGp(const gp_Dir& d)
{
  return {d.X(), d.Y(), d.Z()};
}

// False if the matrix shears or scales unevenly; use toGpGeneral for such a matrix.
bool toGp(const VxGeMatrix3d& matrix, gp_Trsf& transform);
gp_GTrsf toGpGeneral(const VxGeMatrix3d& matrix);
VxGeMatrix3d fromGp(const gp_Trsf& transform);

// Null for an invalid curve. An unbounded line has the engine's infinite bounds. A chain becomes a single spline whose
// joints keep their parameters, but not the points between them; callers that need an edge for each piece convert the
// pieces. A helix is approximated to 1e-6.
Handle(Geom_Curve) toGeom(const VxGeCurve3d& curve, double& first, double& last);
// Returns a new curve, or null if the engine's curve cannot be converted. Kinds that this library does not have become
// splines.
VxGeCurve3d* fromGeom(const Handle(Geom_Curve) & curve, double first, double last);

Handle(Geom_Surface) toGeom(const VxGeSurface& surface);
VxGeSurface* fromGeom(const Handle(Geom_Surface) & surface);   // a plane, or the opaque surface of a face
