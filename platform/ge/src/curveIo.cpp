// The format of packed curves: the kind, then the data of this kind. Each list begins with its length. A chain contains
// its pieces in the same format.
#include "geCurve.h"
#include "geEntities.h"

namespace {
// The largest depth of chains within chains. It is limited so that damaged numbers cannot exhaust the stack.
constexpr int kDeepest = 16;

// Appends values to the caller's array, which must outlive the writer. Points and vectors are
// passed back to `put` as three numbers, so everything ends up as plain doubles in argument order.
class Writer
{
public:
  explicit Writer(VxArray<double>& numbers) : m_numbers(numbers) {}

  template<class... Values>
  void put(const Values&... values)
  {
    (append(values), ...);
  }

private:
  void append(double value) { m_numbers.append(value); }
  void append(const VxGePoint3d& p) { put(p.x, p.y, p.z); }
  void append(const VxGeVector3d& v) { put(v.x, v.y, v.z); }

  VxArray<double>& m_numbers;
};

// Reads packed numbers. After an attempt to read beyond the end or a number that is not finite, `good` returns false,
// and all values from then on must be ignored.
class Reader
{
public:
  explicit Reader(const VxArray<double>& numbers) : m_numbers(numbers) {}

  bool good() const { return m_good; }
  bool atEnd() const { return m_next == m_numbers.length(); }

  double number()
  {
    // On failure the position stays where it is, and `m_good` is never set back to true. Callers
    // can therefore read a whole curve and check once at the end.
    if (m_next >= m_numbers.length() || !std::isfinite(m_numbers[m_next]))
    {
      m_good = false;
      return 0.0;
    }
    return m_numbers[m_next++];
  }
  // Reads the number of items that take `size` numbers each. Fails if the remaining numbers are too few for it.
  int count(int size)
  {
    const double value = number();
    const int left = m_numbers.length() - m_next;
    // The limit keeps a damaged length from causing a huge loop. With 10 numbers left and a size
    // of 3, at most 3 items are accepted. The value is checked before the cast, because a double
    // outside the range of int must not be converted.
    if (!(value >= 0.0 && value <= left / size && value == std::floor(value)))
    {
      m_good = false;
      return 0;
    }
    return static_cast<int>(value);
  }
  VxGePoint3d point()
  {
    // Three declarations in a row are evaluated from left to right, whereas the order of function
    // arguments is not fixed.
    const double x = number(), y = number(), z = number();
    return {x, y, z};
  }
  VxGeVector3d vector() { return point().asVector(); }

private:
  const VxArray<double>& m_numbers;
  int m_next = 0;
  bool m_good = true;
};
}   // namespace

// Reads and writes each kind of curve. Their classes declare it a friend.
struct VxGeCurveNumbers
{
  // Appends the kind and then its data, in exactly the order in which the matching branch of
  // `readKind` takes them, so both must change together. After false the array may hold an
  // incomplete curve, which `pack` removes.
  static bool write(const VxGeCurve3d& curve, Writer& out, int depth)
  {
    if (!curve.isValid() || depth > kDeepest)
      return false;
    // The kind is stored as the number of its enumerator, so renumbering the enumeration would
    // make existing packed curves unreadable.
    out.put(double(curve.type()));
    switch (curve.type())
    {
    case VxGe::kLineSeg3d: {
      const auto& segment = static_cast<const VxGeLineSeg3d&>(curve);
      out.put(segment.startPoint(), segment.endPoint());
      return true;
    }
    case VxGe::kLine3d:
    case VxGe::kRay3d: {
      VxGePoint3d point;
      VxGeVector3d along;
      // The point at parameter 0 and the derivative there are what the constructors of lines and
      // rays receive on reading.
      curve.evaluate(0.0, point, &along, 1);
      out.put(point, along);
      return true;
    }
    case VxGe::kCircArc3d:
    case VxGe::kEllipArc3d: {
      const auto& arc = static_cast<const VxGeArcEnt3d&>(curve);
      // Circular and elliptical arcs share this layout of 14 numbers after the kind: three
      // triples, then five single values.
      out.put(arc.m_centre, arc.m_major, arc.m_minor, arc.m_majorRadius, arc.m_minorRadius, arc.m_start, arc.m_end,
              arc.m_phase);
      return true;
    }
    case VxGe::kHelix: {
      const auto& helix = static_cast<const VxGeHelix&>(curve);
      out.put(helix.m_origin, helix.m_rise, helix.m_x, helix.m_y, helix.m_radius, helix.m_radiusGrowth, helix.m_angle,
              helix.m_lower, helix.m_upper);
      return true;
    }
    case VxGe::kCompositeCurve3d: {
      const auto& chain = static_cast<const VxGeCompositeCurve3d&>(curve);
      // A chain has one more bound than pieces. The first bound stands alone, and the others each
      // precede their piece: with the bounds 0, 2 and 5 the order is 2, 0, 2, first piece, 5,
      // second piece.
      out.put(double(chain.count()), chain.m_bounds.front());
      for (int i = 0; i < chain.count(); ++i)
      {
        out.put(chain.m_bounds[static_cast<size_t>(i) + 1]);
        if (!write(*chain.at(i), out, depth + 1))
          return false;
      }
      return true;
    }
    case VxGe::kSplineEnt3d: {
      const auto& spline = static_cast<const VxGeNurbCurve3d&>(curve);
      const VxGeKnotVector knots = spline.knots();
      const VxArray<double> weights = spline.weights();
      out.put(double(spline.degree()), double(knots.length()));
      for (int i = 0; i < knots.length(); ++i)
        out.put(knots[i]);
      out.put(double(spline.numControlPoints()));
      for (int i = 0; i < spline.numControlPoints(); ++i)
        out.put(spline.controlPointAt(i));
      // The length is written even if there are no weights, since the reader expects it in this
      // place.
      out.put(double(weights.length()));
      for (const double weight : weights)
        out.put(weight);
      return true;
    }
    default: return false;
    }
  }

  // Used for the outermost curve and for the pieces of chains alike, so all of them pass the same
  // checks. Failed reads deliver zeros from which a curve may still be built, and `good` is what
  // discards it.
  static std::unique_ptr<VxGeCurve3d> read(Reader& in, int depth)
  {
    std::unique_ptr<VxGeCurve3d> curve = depth > kDeepest ? nullptr : readKind(in, depth);
    return curve && in.good() && curve->isValid() ? std::move(curve) : nullptr;
  }

private:
  static std::unique_ptr<VxGeCurve3d> readKind(Reader& in, int depth)
  {
    const double kind = in.number();
    if (kind == VxGe::kLineSeg3d)
    {
      // The start is read in a statement of its own, because two calls of `point` as arguments
      // could run in either order and swap the ends.
      const VxGePoint3d start = in.point();
      return std::make_unique<VxGeLineSeg3d>(start, in.point());
    }
    if (kind == VxGe::kLine3d || kind == VxGe::kRay3d)
    {
      const VxGePoint3d point = in.point();
      const VxGeVector3d along = in.vector();
      if (kind == VxGe::kLine3d)
        return std::make_unique<VxGeLine3d>(point, along);
      return std::make_unique<VxGeRay3d>(point, along);
    }
    if (kind == VxGe::kCircArc3d || kind == VxGe::kEllipArc3d)
      return readArc(in, kind == VxGe::kCircArc3d);
    if (kind == VxGe::kHelix)
      return readHelix(in);
    if (kind == VxGe::kCompositeCurve3d)
      return readChain(in, depth);
    if (kind == VxGe::kSplineEnt3d)
      return readSpline(in);
    return nullptr;
  }

  // Reads the members directly: a constructor would normalise the axes again, and change them a little every time.
  static std::unique_ptr<VxGeCurve3d> readArc(Reader& in, bool circular)
  {
    std::unique_ptr<VxGeArcEnt3d> arc;
    if (circular)
      arc = std::make_unique<VxGeCircArc3d>();
    else
      arc = std::make_unique<VxGeEllipArc3d>();
    arc->m_centre = in.point();
    arc->m_major = in.vector();
    arc->m_minor = in.vector();
    arc->m_majorRadius = in.number();
    arc->m_minorRadius = in.number();
    arc->m_start = in.number();
    arc->m_end = in.number();
    arc->m_phase = in.number();
    const VxGeTol rounding(1e-9, 1e-9);
    const double sweep = arc->m_end - arc->m_start;
    // Skipping the constructor also skips its checks, so the axes must prove to be perpendicular
    // unit vectors here. The sweep must be positive and at most one full turn, with a little room
    // for rounding: 0 to 7 is refused. A circle also needs equal radii and no phase.
    const bool usable = arc->m_major.isPerpendicularTo(arc->m_minor, rounding) && sweep > 0.0 &&
                        sweep <= 6.283185307179586 + 1e-9 && std::fabs(arc->m_major.length() - 1.0) < 1e-9 &&
                        std::fabs(arc->m_minor.length() - 1.0) < 1e-9 &&
                        (!circular || (arc->m_majorRadius == arc->m_minorRadius && arc->m_phase == 0.0));
    return usable ? std::move(arc) : nullptr;
  }

  static std::unique_ptr<VxGeCurve3d> readHelix(Reader& in)
  {
    auto helix = std::make_unique<VxGeHelix>();
    helix->m_origin = in.point();
    helix->m_rise = in.vector();
    helix->m_x = in.vector();
    helix->m_y = in.vector();
    helix->m_radius = in.number();
    helix->m_radiusGrowth = in.number();
    helix->m_angle = in.number();
    helix->m_lower = in.number();
    helix->m_upper = in.number();
    const VxGeTol rounding(1e-9, 1e-9);
    // This flag is not packed but derived from the numbers: the range must not be empty, the angle
    // not negative, and the two axes must be perpendicular unit vectors.
    helix->m_valid = helix->m_angle >= 0.0 && helix->m_lower < helix->m_upper &&
                     helix->m_x.isPerpendicularTo(helix->m_y, rounding) &&
                     std::fabs(helix->m_x.length() - 1.0) < 1e-9 && std::fabs(helix->m_y.length() - 1.0) < 1e-9;
    return helix;
  }

  static std::unique_ptr<VxGeCurve3d> readChain(Reader& in, int depth)
  {
    auto chain = std::make_unique<VxGeCompositeCurve3d>();
    // A piece takes at least two numbers, its bound and its kind.
    const int count = in.count(2);
    std::vector<double> bounds{in.number()};
    for (int i = 0; i < count; ++i)
    {
      bounds.push_back(in.number());
      std::unique_ptr<VxGeCurve3d> piece = read(in, depth + 1);
      // Bounds may repeat but not fall: 0, 2, 2 passes, 0, 2, 1 does not. On return, the pieces
      // read so far are deleted with the chain.
      if (!piece || !(bounds[bounds.size() - 2] <= bounds.back()))
        return nullptr;
      chain->m_pieces.push_back(std::move(piece));
    }
    chain->m_bounds = std::move(bounds);
    return chain;
  }

  static std::unique_ptr<VxGeCurve3d> readSpline(Reader& in)
  {
    // The degree is not the length of a list, but the same check makes it a whole number that is
    // not negative and not larger than the amount of data left.
    const int degree = in.count(1);
    VxGeKnotVector knots(0.0);   // no tolerance: knots that were distinct when the curve was made stay distinct
    for (int left = in.count(1); left > 0; --left)
      knots.append(in.number());
    VxGePoint3dArray points;
    for (int left = in.count(3); left > 0; --left)
      points.append(in.point());
    VxArray<double> weights;
    for (int left = in.count(1); left > 0; --left)
      weights.append(in.number());
    return std::make_unique<VxGeNurbCurve3d>(degree, knots, points, weights);
  }
};

// The array is emptied first, and again on failure, so the caller gets either a complete curve or
// nothing.
bool VxGeIO::pack(const VxGeCurve3d& curve, VxArray<double>& numbers)
{
  numbers.removeAll();
  Writer out(numbers);
  if (VxGeCurveNumbers::write(curve, out, 0))
    return true;
  numbers.removeAll();
  return false;
}

// The caller owns the result. Numbers left over after a complete curve count as damage and give
// null, and the curve is then deleted here.
VxGeCurve3d* VxGeIO::unpack(const VxArray<double>& numbers)
{
  Reader in(numbers);
  std::unique_ptr<VxGeCurve3d> curve = VxGeCurveNumbers::read(in, 0);
  return curve && in.atEnd() ? curve.release() : nullptr;
}
