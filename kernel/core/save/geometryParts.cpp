/*
 * Writes and reads the points, axes, frames and knots of which curves and surfaces are composed.
 * The larger parts are built from the smaller ones: a frame holds an axis, and an axis holds a
 * point. The data carries no field names, so each read() must take the fields in the order in
 * which its write() put them. Readers throw Standard_Failure on values that could not form a valid
 * part.
 */
#include "geometryFormat.h"

#include <BSplCLib.hxx>

namespace kel {
namespace {

constexpr double kUnit = 1e-6;   // how far directions may be from length one and from a right angle

template<class Direction, class Point>
Direction readDirection(ByteReader& in)
{
  // The squared length is compared: 1.0000004 gives 1.0000008 and passes, 1.000001 gives 1.000002
  // and is refused. The negated test also refuses NaN.
  const auto d = read<Point>(in).Coord();
  if (!(std::abs(d.SquareModulus() - 1) < kUnit))
    throw Standard_Failure("a direction has not the length one");
  return Direction(d);
}

}   // namespace

void write(ByteWriter& out, const gp_Pnt2d& point)
{
  out.number(point.X());
  out.number(point.Y());
}

void write(ByteWriter& out, const gp_Pnt& point)
{
  out.number(point.X());
  out.number(point.Y());
  out.number(point.Z());
}

void write(ByteWriter& out, const gp_Ax2d& axis)
{
  write(out, axis.Location());
  // The coordinates convert to a point, so a direction is stored like one.
  write(out, axis.Direction().XY());
}

void write(ByteWriter& out, const gp_Ax1& axis)
{
  write(out, axis.Location());
  write(out, axis.Direction().XYZ());
}

void write(ByteWriter& out, const gp_Ax22d& frame)
{
  write(out, frame.XAxis());
  // The Y direction is at a right angle to X, so its side is all that must be kept.
  out.byte(frame.XDirection().Crossed(frame.YDirection()) > 0);
}

void write(ByteWriter& out, const gp_Ax2& frame)
{
  write(out, frame.Axis());
  write(out, frame.XDirection().XYZ());
}

void write(ByteWriter& out, const gp_Ax3& frame)
{
  write(out, frame.Axis());
  write(out, frame.XDirection().XYZ());
  out.byte(frame.Direct());
}

void read(ByteReader& in, gp_Pnt2d& point)
{
  // Read in a statement of its own, because the order in which arguments are evaluated is not
  // fixed.
  const double x = in.number();
  point.SetCoord(x, in.number());
}

void read(ByteReader& in, gp_Pnt& point)
{
  const double x = in.number(), y = in.number();
  point.SetCoord(x, y, in.number());
}

void read(ByteReader& in, gp_Ax2d& axis)
{
  const gp_Pnt2d location = read<gp_Pnt2d>(in);
  axis = gp_Ax2d(location, readDirection<gp_Dir2d, gp_Pnt2d>(in));
}

void read(ByteReader& in, gp_Ax1& axis)
{
  const gp_Pnt location = read<gp_Pnt>(in);
  axis = gp_Ax1(location, readDirection<gp_Dir, gp_Pnt>(in));
}

void read(ByteReader& in, gp_Ax22d& frame)
{
  const gp_Ax2d xAxis = read<gp_Ax2d>(in);
  frame = gp_Ax22d(xAxis, in.flag());
}

void read(ByteReader& in, gp_Ax2& frame)
{
  const gp_Ax1 axis = read<gp_Ax1>(in);
  const gp_Dir x = readDirection<gp_Dir, gp_Pnt>(in);
  // For directions of length one, the dot product is the cosine of the angle between them.
  if (!(std::abs(axis.Direction().Dot(x)) < kUnit))
    throw Standard_Failure("the axes of a frame are not at right angles");
  frame = gp_Ax2(axis.Location(), axis.Direction(), x);
}

void read(ByteReader& in, gp_Ax3& frame)
{
  // A gp_Ax2 is always right-handed. The flag restores a left-handed frame by turning Y round.
  frame = gp_Ax3(read<gp_Ax2>(in));
  if (!in.flag())
    frame.YReverse();
}

void writeKnots(ByteWriter& out, int degree, bool isPeriodic, const TColStd_Array1OfReal& values,
                const TColStd_Array1OfInteger& multiplicities)
{
  out.byte(degree);
  out.byte(isPeriodic);
  out.whole(values.Length());
  for (int i = 1; i <= values.Length(); ++i)
  {
    out.number(values(i));
    out.byte(multiplicities(i));
  }
}

Knots readKnots(ByteReader& in)
{
  const int degree = int(in.byte());
  const bool periodic = in.flag();
  const int count = in.count(9);
  if (degree < 1 || degree > BSplCLib::MaxDegree() || count < 2)
    throw Standard_Failure("a spline has an impossible degree or too few knots");
  Knots knots{degree, periodic, TColStd_Array1OfReal(1, count), TColStd_Array1OfInteger(1, count)};
  for (int i = 1; i <= count; ++i)
  {
    knots.values(i) = in.number();
    knots.multiplicities(i) = int(in.byte());
    // Equal knots are expressed by multiplicity, so values must strictly rise. A NaN fails here
    // too, even as the first knot, because there are at least two.
    if (i > 1 && !(knots.values(i) > knots.values(i - 1)))
      throw Standard_Failure("the knots of a spline do not rise");
  }
  // For example, degree 3 with multiplicities 4, 1, 4 gives 9 - 4 = 5 poles. Impossible
  // multiplicities give 0.
  knots.poles = BSplCLib::NbPoles(degree, periodic, knots.multiplicities);
  if (knots.poles < 2)
    throw Standard_Failure("the knots of a spline have impossible multiplicities");
  return knots;
}

double readWeight(ByteReader& in)
{
  const double weight = in.number();
  if (!(weight > gp::Resolution()))
    throw Standard_Failure("a weight is not above zero");
  return weight;
}

}   // namespace kel
