// Curves and surfaces in the save form. Each kind keeps its own parameters, so edges, their curves on faces and places
// filed elsewhere as (u, v) mean the same after reading.
//
// Lines, conics, splines and pieces of these are filed as they are; planes, cylinders, cones, spheres, tori,
// extrusions, revolutions, splines, offsets and patches of these likewise. Any other kind becomes a spline with the
// same parameters, over the range in use.
#pragma once

#include "bytes.h"

#include <Geom2d_Curve.hxx>
#include <Geom_Surface.hxx>
#include <TopoDS_Face.hxx>

#include <algorithm>

namespace kel {

struct Range
{
  double first = INFINITY, last = -INFINITY;

  void add(double from, double to)
  {
    first = std::min(first, from);
    last = std::max(last, to);
  }
};

void writeCurve(ByteWriter&, const Handle(Geom_Curve) &, const Range& used);
void writeCurve2d(ByteWriter&, const Handle(Geom2d_Curve) &, const Range& used);
void writeSurface(ByteWriter&, const Handle(Geom_Surface) &, const TopoDS_Face& user);

// Never null; these throw where the data is no such curve or surface.
Handle(Geom_Curve) readCurve(ByteReader&);
Handle(Geom2d_Curve) readCurve2d(ByteReader&);
Handle(Geom_Surface) readSurface(ByteReader&);

}   // namespace kel
