/*
 * Saves curves in space and curves on a surface as bytes, and builds them again from such bytes.
 * The templates are written once and take their types from Space or OnSurface. A saved curve is a
 * kind byte followed by the data of that kind, and the reader must take these fields in exactly
 * the order in which they were written. Lines, conics, splines and trimmed pieces keep their kind,
 * while other curves are turned into splines. Reading throws on an unknown kind and on impossible
 * counts or ranges.
 */
#include "geometryFormat.h"

#include <Geom2dConvert.hxx>
#include <Geom2dConvert_ApproxCurve.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <Geom2d_BezierCurve.hxx>
#include <Geom2d_Circle.hxx>
#include <Geom2d_Ellipse.hxx>
#include <Geom2d_Hyperbola.hxx>
#include <Geom2d_Line.hxx>
#include <Geom2d_Parabola.hxx>
#include <Geom2d_TrimmedCurve.hxx>
#include <GeomConvert.hxx>
#include <GeomConvert_ApproxCurve.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_BezierCurve.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Ellipse.hxx>
#include <Geom_Hyperbola.hxx>
#include <Geom_Line.hxx>
#include <Geom_Parabola.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <TColgp_Array1OfPnt.hxx>
#include <TColgp_Array1OfPnt2d.hxx>

namespace kel {
namespace {

// These values are stored as the first byte of a curve. A new kind must go at the end, since a
// changed value would make saved data read as another curve.
enum CurveKind { kLine, kCircle, kEllipse, kParabola, kHyperbola, kSpline, kPiece };

// Types for curves in space and for pcurves. Both have the same kinds of curves and share the code below.
struct Space
{
  using Curve = Geom_Curve;
  using Line = Geom_Line;
  using Circle = Geom_Circle;
  using Ellipse = Geom_Ellipse;
  using Parabola = Geom_Parabola;
  using Hyperbola = Geom_Hyperbola;
  using Spline = Geom_BSplineCurve;
  using Bezier = Geom_BezierCurve;
  using Piece = Geom_TrimmedCurve;
  using Axis = gp_Ax1;
  using Frame = gp_Ax2;
  using Point = gp_Pnt;
  using Points = TColgp_Array1OfPnt;
  using Approximation = GeomConvert_ApproxCurve;

  static Handle(Spline) splineOf(const Handle(Curve) & curve) { return GeomConvert::CurveToBSplineCurve(curve); }
};

struct OnSurface
{
  using Curve = Geom2d_Curve;
  using Line = Geom2d_Line;
  using Circle = Geom2d_Circle;
  using Ellipse = Geom2d_Ellipse;
  using Parabola = Geom2d_Parabola;
  using Hyperbola = Geom2d_Hyperbola;
  using Spline = Geom2d_BSplineCurve;
  using Bezier = Geom2d_BezierCurve;
  using Piece = Geom2d_TrimmedCurve;
  using Axis = gp_Ax2d;
  using Frame = gp_Ax22d;
  using Point = gp_Pnt2d;
  using Points = TColgp_Array1OfPnt2d;
  using Approximation = Geom2dConvert_ApproxCurve;

  static Handle(Spline) splineOf(const Handle(Curve) & curve) { return Geom2dConvert::CurveToBSplineCurve(curve); }
};

template<class Spline>
void writeSpline(ByteWriter& out, const Spline& spline)
{
  out.byte(kSpline);
  writeKnots(out, spline.Degree(), spline.IsPeriodic(), spline.Knots(), spline.Multiplicities());
  out.byte(spline.IsRational());
  for (int i = 1; i <= spline.NbPoles(); ++i)
  {
    write(out, spline.Pole(i));
    if (spline.IsRational())
      out.number(spline.Weight(i));
  }
}

template<class In>
Handle(typename In::Curve) readSpline(ByteReader& in)
{
  const Knots knots = readKnots(in);
  const bool rational = in.flag();
  // The pole count comes with the knots, so it is compared with the remaining data before the
  // arrays are allocated. A point in space takes 24 bytes, so 240 remaining bytes admit 10 poles,
  // or 15 on a surface. A negative count becomes huge in the cast and is refused too.
  if (size_t(knots.poles) > in.bytesLeft() / sizeof(typename In::Point))
    throw Standard_Failure("a spline has more poles than the data");
  typename In::Points poles(1, knots.poles);
  // Without weights in the data, a single unused element stands in, and the constructor without
  // weights is called below.
  TColStd_Array1OfReal weights(1, rational ? knots.poles : 1);
  for (int i = 1; i <= knots.poles; ++i)
  {
    read(in, poles(i));
    if (rational)
      weights(i) = readWeight(in);
  }
  if (rational)
    return new typename In::Spline(poles, weights, knots.values, knots.multiplicities, knots.degree, knots.periodic);
  return new typename In::Spline(poles, knots.values, knots.multiplicities, knots.degree, knots.periodic);
}

template<class In>
Handle(typename In::Spline) approximated(const Handle(typename In::Curve) & curve, const Range& used)
{
  constexpr double kCurveError = 1e-8;
  constexpr int kSegments = 1000, kDegree = 9;
  // Trimming comes first, so that the approximation covers only the part in use and not a basis
  // that may be far longer or infinite.
  const Handle(typename In::Curve) piece = new typename In::Piece(curve, used.first, used.last);
  const typename In::Approximation spline(piece, kCurveError, GeomAbs_C1, kSegments, kDegree);
  if (!spline.HasResult())
    throw Standard_Failure("a curve cannot be saved");
  return spline.Curve();
}

template<class In>
void writeAny(ByteWriter& out, const Handle(typename In::Curve) & curve, const Range& used)
{
  using Ellipse = typename In::Ellipse;
  using Hyperbola = typename In::Hyperbola;
  if (writeIfOfType<typename In::Line>(out, kLine, curve) ||
      writeIfOfType<typename In::Circle>(out, kCircle, curve, &In::Circle::Radius) ||
      writeIfOfType<Ellipse>(out, kEllipse, curve, &Ellipse::MajorRadius, &Ellipse::MinorRadius) ||
      writeIfOfType<typename In::Parabola>(out, kParabola, curve, &In::Parabola::Focal) ||
      writeIfOfType<Hyperbola>(out, kHyperbola, curve, &Hyperbola::MajorRadius, &Hyperbola::MinorRadius))
    return;
  // The down cast gives null for another type, which leads on to the next branch.
  if (const auto spline = Handle(typename In::Spline)::DownCast(curve); !spline.IsNull())
    writeSpline(out, *spline);
  else if (const auto piece = Handle(typename In::Piece)::DownCast(curve); !piece.IsNull())
  {
    // A circle trimmed to 0 to 1.5 becomes the byte 6, two numbers of 8 bytes each, and then the
    // circle with its own kind byte 1.
    out.byte(kPiece);
    out.number(piece->FirstParameter());
    out.number(piece->LastParameter());
    // The range of the piece replaces the caller's, because the basis is needed only there if it
    // must be approximated. Geom keeps no trimmed curve as the basis of another, so this goes one
    // level deep.
    writeAny<In>(out, piece->BasisCurve(), {piece->FirstParameter(), piece->LastParameter()});
  }
  else if (curve->IsKind(In::Bezier::get_type_descriptor()))
    writeSpline(out, *In::splineOf(curve));
  else
    writeSpline(out, *approximated<In>(curve, used));
}

// `piece` is true while the basis of a piece is read. A piece within a piece is refused, which
// keeps data with a long chain of them from exhausting the stack.
template<class In>
Handle(typename In::Curve) readAny(ByteReader& in, bool piece = false)
{
  const unsigned kind = in.byte();
  switch (kind)
  {
  case kLine: return new typename In::Line(read<typename In::Axis>(in));
  case kSpline: return readSpline<In>(in);
  case kPiece: {
    // Separate declarators are evaluated from left to right, so `first` is read first. As
    // arguments of one call, the two reads would have no fixed order.
    const double first = in.number(), last = in.number();
    if (piece || !(first < last))
      throw Standard_Failure("a piece of a curve has no range");
    return new typename In::Piece(readAny<In>(in, true), first, last);
  }
  case kCircle:
  case kEllipse:
  case kParabola:
  case kHyperbola: {
    const typename In::Frame frame = read<typename In::Frame>(in);
    const double radius = in.number();
    if (kind == kCircle)
      return new typename In::Circle(frame, radius);
    if (kind == kParabola)
      return new typename In::Parabola(frame, radius);
    // Only ellipses and hyperbolas have a second radius. Reading it for the other two would
    // consume bytes of whatever follows the curve.
    const double other = in.number();
    if (kind == kEllipse)
      return new typename In::Ellipse(frame, radius, other);
    return new typename In::Hyperbola(frame, radius, other);
  }
  }
  throw Standard_Failure("no such kind of curve");
}

}   // namespace

void writeCurve(ByteWriter& out, const Handle(Geom_Curve) & curve, const Range& used)
{
  writeAny<Space>(out, curve, used);
}

void writeCurve2d(ByteWriter& out, const Handle(Geom2d_Curve) & curve, const Range& used)
{
  writeAny<OnSurface>(out, curve, used);
}

// A Bezier or approximated curve comes back as a spline, so callers can't expect the type that was
// passed to writeCurve.
Handle(Geom_Curve) readCurve(ByteReader& in)
{
  return readAny<Space>(in);
}

Handle(Geom2d_Curve) readCurve2d(ByteReader& in)
{
  return readAny<OnSurface>(in);
}

}   // namespace kel
