// The format in which curves and surfaces are saved. They keep their parameters, so that ranges of edges, pcurves, and
// (u, v) stored elsewhere remain valid.
//
// Lines, conics, splines and trimmed curves on these are saved as such. So are planes, cylinders, cones, spheres, tori,
// extrusions, revolutions, splines, offset surfaces and trimmed surfaces. Any other kind is approximated by a spline
// with the same parameters, over the range in use.
#pragma once

#include "bytes.h"

#include <Geom2d_Curve.hxx>
#include <Geom_Surface.hxx>
#include <TColStd_Array1OfInteger.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TopoDS_Face.hxx>
#include <gp_Ax22d.hxx>
#include <gp_Ax3.hxx>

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

// These never return null. They throw if the data is no valid curve or surface.
Handle(Geom_Curve) readCurve(ByteReader&);
Handle(Geom2d_Curve) readCurve2d(ByteReader&);
Handle(Geom_Surface) readSurface(ByteReader&);

// --- parts of curves and surfaces: points, directions, frames and knots ---

void write(ByteWriter&, const gp_Pnt2d&);
void write(ByteWriter&, const gp_Pnt&);
void write(ByteWriter&, const gp_Ax2d&);
void write(ByteWriter&, const gp_Ax1&);
void write(ByteWriter&, const gp_Ax22d&);
void write(ByteWriter&, const gp_Ax2&);
void write(ByteWriter&, const gp_Ax3&);

void read(ByteReader&, gp_Pnt2d&);
void read(ByteReader&, gp_Pnt&);
void read(ByteReader&, gp_Ax2d&);
void read(ByteReader&, gp_Ax1&);
void read(ByteReader&, gp_Ax22d&);
void read(ByteReader&, gp_Ax2&);
void read(ByteReader&, gp_Ax3&);

template<class Part>
Part read(ByteReader& in)
{
  Part part;
  read(in, part);
  return part;
}

// Writes a curve or surface of type `Form`: its position and some numbers. False if it is of another type.
template<class Form, class Geometry, class... Numbers>
bool writeIfOfType(ByteWriter& out, unsigned kind, const opencascade::handle<Geometry>& geometry, Numbers... numbers)
{
  const auto form = opencascade::handle<Form>::DownCast(geometry);
  if (form.IsNull())
    return false;
  out.byte(kind);
  write(out, form->Position());
  (out.number((form.get()->*numbers)()), ...);
  return true;
}

// Degree, knots and multiplicities of a spline in one direction.
struct Knots
{
  int degree;
  bool periodic;
  TColStd_Array1OfReal values;
  TColStd_Array1OfInteger multiplicities;
  int poles = 0;
};

void writeKnots(ByteWriter&, int degree, bool isPeriodic, const TColStd_Array1OfReal& values,
                const TColStd_Array1OfInteger& multiplicities);
Knots readKnots(ByteReader&);

double readWeight(ByteReader&);

}   // namespace kel
