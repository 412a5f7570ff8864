// What curves and surfaces of the save form are made of: points, directions, frames and knots.
#pragma once

#include "bytes.h"

#include <TColStd_Array1OfInteger.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <gp_Ax22d.hxx>
#include <gp_Ax3.hxx>

namespace kel {

void write(ByteWriter&, const gp_XY&);
void write(ByteWriter&, const gp_XYZ&);
void write(ByteWriter&, const gp_Ax2d&);
void write(ByteWriter&, const gp_Ax1&);
void write(ByteWriter&, const gp_Ax22d&);
void write(ByteWriter&, const gp_Ax2&);
void write(ByteWriter&, const gp_Ax3&);

void read(ByteReader&, gp_XY&);
void read(ByteReader&, gp_XYZ&);
void read(ByteReader&, gp_Ax2d&);
void read(ByteReader&, gp_Ax1&);
void read(ByteReader&, gp_Ax22d&);
void read(ByteReader&, gp_Ax2&);
void read(ByteReader&, gp_Ax3&);

inline void write(ByteWriter& out, const gp_Pnt2d& point)
{
  write(out, point.XY());
}
inline void write(ByteWriter& out, const gp_Pnt& point)
{
  write(out, point.XYZ());
}
inline void read(ByteReader& in, gp_Pnt2d& point)
{
  read(in, point.ChangeCoord());
}
inline void read(ByteReader& in, gp_Pnt& point)
{
  read(in, point.ChangeCoord());
}

template<class Part>
Part read(ByteReader& in)
{
  Part part;
  read(in, part);
  return part;
}

// A curve or surface of this form: its place and a few numbers. False for any other.
template<class Form, class Geometry, class... Numbers>
bool writeForm(ByteWriter& out, unsigned kind, const opencascade::handle<Geometry>& geometry, Numbers... numbers)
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
