/*
 * Saves a surface as a byte for its kind, followed by the data of that kind, and builds it again
 * from these. Offset and trimmed surfaces contain another surface and are handled by recursion,
 * while extrusions and revolutions contain a curve in the curve format. Each branch of the reader
 * must take its fields in the order of the matching branch of the writer. A surface that has no
 * kind of its own is turned into a spline first, so the reader needs no case for it.
 */
#include "geometryFormat.h"

#include <BRepTools.hxx>
#include <GeomConvert.hxx>
#include <GeomConvert_ApproxSurface.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_BezierSurface.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_OffsetSurface.hxx>
#include <Geom_Plane.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Geom_SphericalSurface.hxx>
#include <Geom_SurfaceOfLinearExtrusion.hxx>
#include <Geom_SurfaceOfRevolution.hxx>
#include <Geom_ToroidalSurface.hxx>
#include <Precision.hxx>
#include <TColStd_Array2OfReal.hxx>
#include <TColgp_Array2OfPnt.hxx>

namespace kel {
namespace {

// The values are stored in the data, so existing ones must keep their numbers. The reader also
// relies on the kinds up to kTorus being those that consist of a frame and numbers.
enum SurfaceKind { kPlane, kCylinder, kCone, kSphere, kTorus, kExtrusion, kRevolution, kSpline, kOffset, kPatch };

void writeSpline(ByteWriter& out, const Geom_BSplineSurface& spline)
{
  out.byte(kSpline);
  writeKnots(out, spline.UDegree(), spline.IsUPeriodic(), spline.UKnots(), spline.UMultiplicities());
  writeKnots(out, spline.VDegree(), spline.IsVPeriodic(), spline.VKnots(), spline.VMultiplicities());

  // One flag serves both directions. If either is rational, each pole is followed by its weight;
  // otherwise all weights are equal and are left out.
  const bool rational = spline.IsURational() || spline.IsVRational();
  out.byte(rational);
  for (int i = 1; i <= spline.NbUPoles(); ++i)
    for (int k = 1; k <= spline.NbVPoles(); ++k)
    {
      write(out, spline.Pole(i, k));
      if (rational)
        out.number(spline.Weight(i, k));
    }
}

Handle(Geom_Surface) readSpline(ByteReader& in)
{
  const Knots u = readKnots(in), v = readKnots(in);
  const bool rational = in.flag();
  // Checked before the arrays are allocated, because a few knots with high multiplicities can
  // claim a huge grid. A grid of 1000 by 1000 poles needs 24,000,000 bytes of points alone. The
  // factors are widened first, so that the product does not overflow an int.
  if (size_t(u.poles) * size_t(v.poles) > in.bytesLeft() / sizeof(gp_Pnt))
    throw Standard_Failure("a spline has more poles than the data");
  TColgp_Array2OfPnt poles(1, u.poles, 1, v.poles);
  // Without weights this is a single unused element, since the array needs some valid range.
  TColStd_Array2OfReal weights(1, rational ? u.poles : 1, 1, rational ? v.poles : 1);
  for (int i = 1; i <= u.poles; ++i)
    for (int k = 1; k <= v.poles; ++k)
    {
      read(in, poles(i, k));
      if (rational)
        weights(i, k) = readWeight(in);
    }
  if (rational)
    return new Geom_BSplineSurface(poles, weights, u.values, v.values, u.multiplicities, v.multiplicities, u.degree,
                                   v.degree, u.periodic, v.periodic);
  return new Geom_BSplineSurface(poles, u.values, v.values, u.multiplicities, v.multiplicities, u.degree, v.degree,
                                 u.periodic, v.periodic);
}

Handle(Geom_BSplineSurface) approximated(const Handle(Geom_Surface) & surface, const TopoDS_Face& user)
{
  constexpr double kSurfaceError = 1e-6;
  constexpr int kDegree = 9, kSegments = 100, kPrecision = 1;
  double u1, u2, v1, v2;
  // The surface itself may be infinite, so only the range that the face uses is approximated.
  // Trimming keeps the parameters, and pcurves of the face remain valid.
  BRepTools::UVBounds(user, u1, u2, v1, v2);
  const Handle(Geom_Surface) patch = new Geom_RectangularTrimmedSurface(surface, u1, u2, v1, v2);
  const GeomConvert_ApproxSurface spline(patch, kSurfaceError, GeomAbs_C1, GeomAbs_C1, kDegree, kDegree, kSegments,
                                         kPrecision);
  if (!spline.HasResult())
    throw Standard_Failure("a surface cannot be saved");
  return spline.Surface();
}

void writeWhole(ByteWriter& out, const Handle(Geom_Curve) & curve)
{
  // The range of a face says nothing direct about a basis curve, so the curve's own full range is
  // given as the one in use.
  writeCurve(out, curve, {curve->FirstParameter(), curve->LastParameter()});
}

// Writes the bounds of a trimmed surface in one direction, if both are finite.
void writeBounds(ByteWriter& out, double first, double last)
{
  const bool bounded = !Precision::IsInfinite(first) && !Precision::IsInfinite(last);
  out.byte(bounded);
  if (bounded)
  {
    out.number(first);
    out.number(last);
  }
}

// Returns false and leaves both bounds untouched if the surface is not bounded in this direction.
bool readBounds(ByteReader& in, double& first, double& last)
{
  if (!in.flag())
    return false;
  first = in.number();
  last = in.number();
  // Written as a negation so that NaN is refused along with empty and reversed ranges.
  if (!(first < last))
    throw Standard_Failure("a piece of a surface has no range");
  return true;
}

Handle(Geom_Surface) readSurface(ByteReader& in, int depth)
{
  // Enough for a trimmed offset of a trimmed surface. The engine merges what would be deeper.
  constexpr int kDeepest = 3;
  // The outermost surface has depth 0. A patch of an offset of a patch of a plane puts the plane
  // at depth 3, which is still accepted. The limit keeps damaged data from causing endless
  // recursion.
  if (depth > kDeepest)
    throw Standard_Failure("a surface is built upon too many others");
  const unsigned kind = in.byte();
  switch (kind)
  {
  case kExtrusion: {
    // Only the direction counts; the writer fills the location with the origin. The axis is read
    // in its own statement, because it precedes the curve in the data.
    const gp_Ax1 along = read<gp_Ax1>(in);
    return new Geom_SurfaceOfLinearExtrusion(readCurve(in), along.Direction());
  }
  case kRevolution: {
    const gp_Ax1 axis = read<gp_Ax1>(in);
    return new Geom_SurfaceOfRevolution(readCurve(in), axis);
  }
  case kSpline: return readSpline(in);
  case kOffset: {
    const double distance = in.number();
    // The last argument turns off the engine's check of the basis surface's continuity, which
    // would throw for one that is only C0.
    return new Geom_OffsetSurface(readSurface(in, depth + 1), distance, true);
  }
  case kPatch: {
    double u1 = 0, u2 = 0, v1 = 0, v2 = 0;
    // The bounds of both directions come before the surface that they trim.
    const bool inU = readBounds(in, u1, u2), inV = readBounds(in, v1, v2);
    const Handle(Geom_Surface) whole = readSurface(in, depth + 1);
    if (inU && inV)
      return new Geom_RectangularTrimmedSurface(whole, u1, u2, v1, v2);
    // Trimmed in one direction only. The last argument tells the engine whether that is u.
    if (inU || inV)
      return new Geom_RectangularTrimmedSurface(whole, inU ? u1 : v1, inU ? u2 : v2, inU);
    // Bounded in neither direction, so a trimmed surface would add nothing.
    return whole;
  }
  }
  // The elementary kinds have no case above and go on below. Any other number that gets here is
  // unknown.
  if (kind > kTorus)
    throw Standard_Failure("no such kind of surface");

  const gp_Ax3 frame = read<gp_Ax3>(in);
  if (kind == kPlane)
    return new Geom_Plane(frame);
  const double radius = in.number();
  if (kind == kCylinder)
    return new Geom_CylindricalSurface(frame, radius);
  if (kind == kSphere)
    return new Geom_SphericalSurface(frame, radius);
  // The second number is the half angle of a cone or the minor radius of a torus. The engine's
  // constructor for cones takes the angle before the radius, the reverse of the order in the data.
  const double other = in.number();
  if (kind == kCone)
    return new Geom_ConicalSurface(frame, other, radius);
  return new Geom_ToroidalSurface(frame, radius, other);
}

}   // namespace

// Tries the elementary kinds first, then those built on curves or other surfaces. Bezier surfaces
// are converted to splines exactly, and whatever remains is approximated over the range of `user`.
void writeSurface(ByteWriter& out, const Handle(Geom_Surface) & surface, const TopoDS_Face& user)
{
  using Cone = Geom_ConicalSurface;
  using Torus = Geom_ToroidalSurface;
  // An attempt that does not match writes nothing, so the next can follow. The first match ends
  // the chain.
  if (writeIfOfType<Geom_Plane>(out, kPlane, surface) ||
      writeIfOfType<Geom_CylindricalSurface>(out, kCylinder, surface, &Geom_CylindricalSurface::Radius) ||
      writeIfOfType<Cone>(out, kCone, surface, &Cone::RefRadius, &Cone::SemiAngle) ||
      writeIfOfType<Geom_SphericalSurface>(out, kSphere, surface, &Geom_SphericalSurface::Radius) ||
      writeIfOfType<Torus>(out, kTorus, surface, &Torus::MajorRadius, &Torus::MinorRadius))
    return;
  if (const auto extrusion = Handle(Geom_SurfaceOfLinearExtrusion)::DownCast(surface); !extrusion.IsNull())
  {
    out.byte(kExtrusion);
    // An extrusion has no location. The origin fills the place, so that the format for axes can be
    // used.
    write(out, gp_Ax1(gp::Origin(), extrusion->Direction()));
    writeWhole(out, extrusion->BasisCurve());
  }
  else if (const auto revolution = Handle(Geom_SurfaceOfRevolution)::DownCast(surface); !revolution.IsNull())
  {
    out.byte(kRevolution);
    write(out, revolution->Axis());
    writeWhole(out, revolution->BasisCurve());
  }
  else if (const auto spline = Handle(Geom_BSplineSurface)::DownCast(surface); !spline.IsNull())
    writeSpline(out, *spline);
  else if (const auto offset = Handle(Geom_OffsetSurface)::DownCast(surface); !offset.IsNull())
  {
    out.byte(kOffset);
    out.number(offset->Offset());
    // An offset surface has the same (u, v) as its basis, so the face still gives the right range
    // if the basis must be approximated.
    writeSurface(out, offset->BasisSurface(), user);
  }
  else if (const auto patch = Handle(Geom_RectangularTrimmedSurface)::DownCast(surface); !patch.IsNull())
  {
    double u1, u2, v1, v2;
    // A direction that is not trimmed yields the bounds of the basis. For a plane trimmed only in
    // u from 0 to 5, u is written with its bounds, and v as unbounded.
    patch->Bounds(u1, u2, v1, v2);
    out.byte(kPatch);
    writeBounds(out, u1, u2);
    writeBounds(out, v1, v2);
    writeSurface(out, patch->BasisSurface(), user);
  }
  else if (surface->IsKind(STANDARD_TYPE(Geom_BezierSurface)))
    writeSpline(out, *GeomConvert::SurfaceToBSplineSurface(surface));
  else
    writeSpline(out, *approximated(surface, user));
}

// Starts the count of nested surfaces at zero.
Handle(Geom_Surface) readSurface(ByteReader& in)
{
  return readSurface(in, 0);
}

}   // namespace kel
