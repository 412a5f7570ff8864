// Bodies as flat drawings: what is seen and what is hidden, laid on a plane as lines, arcs, ellipses and splines.
#include "kelDraw.h"

#include "guarded.h"
#include "measure/hiddenLines.h"
#include "shape/shapes.h"
#include "tolerances.h"

#include "dbConvert.h"
#include "geEntities.h"
#include "geOcct.h"
#include "gePlane.h"

#include <algorithm>
#include <memory>
#include <optional>

using namespace kel;

namespace VxModeler::VxApp {
namespace {

// Sheet uses it for distances, as a share of the bodies' overall size, and for parameters, as a
// share of a curve's range. Bodies 1000 across give a distance of 0.01.
constexpr double kSameInPicture = 1e-5;   // as a share of the picture: outlines are exact to that

using Curve = std::unique_ptr<VxGeCurve3d>;

// Onto the plane, along the direction.
VxGeMatrix3d projection(const VxGePlane& plane, const VxGeVector3d& direction)
{
  // A point p goes to p - v * ((p - p0) . n) / (v . n), where p0 lies on the plane. With v and n
  // both (0, 0, 1) and the plane at z = 5, the third row becomes 0, 0, 0, 5, so (1, 2, 9) lands on
  // (1, 2, 5). Length and sign of the direction cancel out. The slope must not be zero, which
  // canProject() ensures beforehand.
  const VxGeVector3d normal = plane.normal();
  const double slope = direction.dotProduct(normal);
  const double v[3] = {direction.x, direction.y, direction.z}, n[3] = {normal.x, normal.y, normal.z};
  const double offset = (plane.pointOnPlane() - VxGePoint3d()).dotProduct(normal);
  // The loops subtract from what is there, so this relies on a new matrix being the identity.
  VxGeMatrix3d matrix;
  for (int row = 0; row < 3; row++)
  {
    for (int column = 0; column < 3; column++)
      matrix(row, column) -= v[row] * n[column] / slope;
    matrix(row, 3) = v[row] * offset / slope;
  }
  return matrix;
}

struct Ends
{
  VxGePoint3d start, end;
};

// A flat drawing in which no line lies on another.
class Sheet
{
public:
  // Straight pieces are compared with straight ones only, and bent with bent ones. What comes
  // first stays whole; later curves lose the parts it covers.
  explicit Sheet(double tolerance) : m_same(tolerance) {}

  // What of the curve is not there yet.
  std::vector<Curve> add(Curve curve)
  {
    std::vector<Curve> fresh;
    // A straight piece is replaced by plain segments, whatever type of curve it was and however it
    // was parametrized.
    if (const std::optional<Ends> ends = endsOfStraight(*curve))
    {
      for (const Ends& part : uncovered(*ends))
      {
        m_segments.push_back(part);
        fresh.push_back(std::make_unique<VxGeLineSeg3d>(part.start, part.end));
      }
      return fresh;
    }
    VxGeInterval range;
    curve->getInterval(range);
    // Starts as the whole range; each stretch shared with an earlier curve is cut out of it.
    Ranges left{{range.lowerBound(), range.upperBound()}};
    const VxGeBoundBlock3d block = curve->boundBlock();
    // The boxes are compared first because commonRanges() evaluates the curve many times.
    for (const Bent& there : m_bent)
      if (canMeet(block, there.block))
        for (const auto& [from, to] : commonRanges(*curve, range, there))
          left = without(left, from, to, kSameInPicture * range.length());
    for (const auto& [from, to] : left)
    {
      // The exact comparison works because without() copies bounds it does not cut. A whole range
      // is also the only one in the list, so the curve may be moved away here.
      const bool isWhole = from == range.lowerBound() && to == range.upperBound();
      Curve part = isWhole ? std::move(curve) : Curve(curve->subCurve(from, to));
      if (!part)
        continue;
      // The sheet keeps a copy for later comparisons, as the part itself goes to the caller.
      m_bent.emplace_back(Curve(part->copy()));
      fresh.push_back(std::move(part));
    }
    return fresh;
  }

private:
  using Ranges = std::vector<std::pair<double, double>>;

  bool canMeet(const VxGeBoundBlock3d& one, const VxGeBoundBlock3d& other) const
  {
    VxGePoint3d low, high, otherLow, otherHigh;
    one.getMinMaxPoints(low, high);
    other.getMinMaxPoints(otherLow, otherHigh);
    // Each component is the gap between the boxes on one axis, negative where they overlap. Boxes
    // from 0 to 1 and from 3 to 4 in x have a gap of 2, and one gap above the tolerance is enough
    // to keep the curves apart.
    const VxGeVector3d above = otherLow - high, below = low - otherHigh;
    return std::max({above.x, above.y, above.z, below.x, below.y, below.z}) <= m_same;
  }

  // Needs from <= to. Cutting 4 to 6 out of 0 to 10 leaves 0 to 4 and 6 to 10; remnants no longer
  // than `least` are dropped. A range that the cut misses comes through unchanged if it is longer
  // than that.
  static Ranges without(const Ranges& ranges, double from, double to, double least)
  {
    Ranges rest;
    for (const auto& [first, last] : ranges)
    {
      if (std::min(from, last) - first > least)
        rest.push_back({first, std::min(from, last)});
      if (last - std::max(to, first) > least)
        rest.push_back({std::max(to, first), last});
    }
    return rest;
  }

  // Of what looks like a straight line, as any flat curve does from its side. It may run to and fro between them.
  std::optional<Ends> endsOfStraight(const VxGeCurve3d& curve) const
  {
    // On a line, the place farthest from any point is an end, and the place farthest from that end
    // is the other one. A curve that runs along x from 0 to 5 and back to -2 first gives 5, then
    // -2.
    constexpr int kSteps = 32;
    VxGeInterval range;
    curve.getInterval(range);
    const auto paramAt = [&](double step) { return range.lowerBound() + step / kSteps * range.length(); };
    std::vector<VxGePoint3d> points;
    for (int i = 0; i <= kSteps; i++)
      points.push_back(curve.evalPoint(paramAt(i)));
    // Between two places, as it may turn back there.
    const auto farthestFrom = [&](const VxGePoint3d& point) {
      const auto farthest = std::max_element(points.begin(), points.end(), [&](const auto& a, const auto& b) {
        return a.distanceTo(point) < b.distanceTo(point);
      });
      const double step = double(farthest - points.begin());
      // The true extreme may lie up to one step to either side of the best sample; at the ends of
      // the range the search stays within it.
      double from = paramAt(std::max(step - 1, 0.0)), to = paramAt(std::min(step + 1, double(kSteps)));
      // Each round drops the third next to the nearer of two inner places. After 60 rounds about
      // 3e-11 of the interval is left. This expects a single farthest place between the two
      // bounds.
      for (int third = 0; third < 60; third++)
      {
        const double low = from + (to - from) / 3, high = to - (to - from) / 3;
        (curve.evalPoint(low).distanceTo(point) < curve.evalPoint(high).distanceTo(point) ? from : to) =
          curve.evalPoint(low).distanceTo(point) < curve.evalPoint(high).distanceTo(point) ? low : high;
      }
      return curve.evalPoint((from + to) / 2);
    };
    const VxGePoint3d end = farthestFrom(points.front()), start = farthestFrom(end);
    const VxGeVector3d along = end - start;
    // Too short to have a direction. It still counts as straight, and uncovered() then returns
    // nothing for it, so it vanishes from the drawing. A closed curve such as a circle does not
    // end up here, as its farthest points are a diameter apart.
    if (along.length() <= m_same)
      return Ends{start, end};
    const VxGeVector3d direction = along.normal();
    const auto isBeside = [&](const VxGePoint3d& point) {
      const VxGeVector3d there = point - start;
      return (there - direction * there.dotProduct(direction)).length() > m_same;
    };
    // One sample beside the line is enough to treat the curve as bent.
    return std::none_of(points.begin(), points.end(), isBeside) ? std::optional(Ends{start, end}) : std::nullopt;
  }

  std::vector<Ends> uncovered(const Ends& whole) const
  {
    const VxGeVector3d along = whole.end - whole.start;
    const double length = along.length();
    if (length <= m_same)
      return {};
    const VxGeVector3d direction = along / length;
    // Ranges are distances from whole.start along the unit direction. If the whole is 10 long and
    // an earlier segment covers 4 to 15, only 0 to 4 is left.
    Ranges left{{0, length}};
    for (const Ends& segment : m_segments)
    {
      const VxGeVector3d toStart = segment.start - whole.start, toEnd = segment.end - whole.start;
      const double from = toStart.dotProduct(direction), to = toEnd.dotProduct(direction);
      // Both ends must lie near the endless line through the whole; otherwise a segment that
      // merely crosses it would cut a piece out. The earlier segment may run the other way, hence
      // min and max below.
      if ((toStart - direction * from).length() <= m_same && (toEnd - direction * to).length() <= m_same)
        left = without(left, std::min(from, to), std::max(from, to), m_same);
    }
    std::vector<Ends> parts;
    for (const auto& [first, last] : left)
      parts.push_back({whole.start + direction * first, whole.start + direction * last});
    return parts;
  }

  // A curve already on the sheet, with a polyline along it that spares most calls of the costly
  // exact test.
  struct Bent
  {
    Curve curve;
    VxGeBoundBlock3d block;
    std::vector<VxGePoint3d> nodes;   // along it
    double slack = 0;                 // by which it may leave the straight ways between them

    // The block is computed from the member `curve`, as `made` is already empty by then; `curve`
    // must therefore stay declared before `block`.
    Bent(Curve made) : curve(std::move(made)), block(curve->boundBlock())
    {
      constexpr int kNodes = 64;
      VxGeInterval range;
      curve->getInterval(range);
      const auto at = [&](double step) {
        return curve->evalPoint(range.lowerBound() + step / kNodes * range.length());
      };
      for (int i = 0; i <= kNodes; i++)
        nodes.push_back(at(i));
      // Measures how far the curve is from the middle of each chord, halfway in parameter, and
      // doubles the largest distance as a margin: 0.03 gives a slack of 0.06.
      for (int i = 0; i < kNodes; i++)
        slack =
          std::max(slack, 2 * at(i + 0.5).distanceTo(nodes[size_t(i)] + (nodes[size_t(i) + 1] - nodes[size_t(i)]) / 2));
    }

    // Quickly told for most points that are not.
    bool contains(const VxGePoint3d& point, double tolerance) const
    {
      for (size_t i = 1; i < nodes.size(); i++)
      {
        const VxGeVector3d way = nodes[i] - nodes[i - 1], there = point - nodes[i - 1];
        const double square = way.lengthSqrd();
        // Clamping gives the nearest place on the chord itself, not on its extension. Where two
        // nodes coincide, share 0 avoids a division by zero.
        const double share = square > 0 ? std::clamp(there.dotProduct(way) / square, 0.0, 1.0) : 0;
        // The first chord that is near enough decides, as isOn() asks the entire curve and not
        // just this stretch.
        if ((there - way * share).length() <= slack + tolerance)
          return curve->isOn(point, VxGeTol(tolerance));
      }
      return false;
    }
  };

  // Where the curve runs on another one. It may do so several times, when it turns back.
  Ranges commonRanges(const VxGeCurve3d& curve, const VxGeInterval& range, const Bent& other) const
  {
    constexpr int kSteps = 32;
    constexpr double kBeyond = 1e-2, kCrossing = 30;
    std::vector<double> params;
    for (int i = 0; i <= kSteps; i++)
      params.push_back(range.lowerBound() + range.length() * i / kSteps);
    // The even steps could miss a short overlap, so the places nearest to the other curve's ends
    // and middle are tried as well.
    for (const VxGePoint3d& known : {other.nodes.front(), other.nodes.back(), other.nodes[other.nodes.size() / 2]})
      curve.closestPointTo(known, &params.emplace_back());
    // Has to be read before the sort below, while the last three entries are still the other
    // curve's start, end and middle.
    const double ends[] = {params[params.size() - 3], params[params.size() - 2]};   // of the other one, on the curve
    std::sort(params.begin(), params.end());
    const auto isOn = [&](double param) { return other.contains(curve.evalPoint(param), m_same); };
    // Halves the interval between a parameter on the other curve and one off it. `on` only ever
    // moves to places that pass the test, so the result is on the other curve.
    const auto borderBetween = [&](double on, double off) {
      for (int halving = 0; halving < 30; halving++)
        (isOn((on + off) / 2) ? on : off) = (on + off) / 2;
      // A little beyond its end it still seems to be there.
      for (const double end : ends)
        if (std::abs(end - on) < kBeyond * range.length() &&
            curve.evalPoint(end).distanceTo(curve.evalPoint(on)) < 2 * m_same)
          return end;
      return on;
    };
    Ranges common;
    double start = 0;
    bool wasOn = false;
    // Curves that only touch are near each other as well, but part little by little.
    const auto onlyTouch = [&](double end) {
      // Looks a quarter of the way in from both ends with a tenth of the tolerance. Curves that
      // touch midway part with the square of the distance: one tolerance apart at the ends, they
      // are still a quarter of it apart here, and so are told from curves that coincide.
      constexpr double kMuchNearer = 0.1;
      const double quarter = (end - start) / 4;
      return !other.contains(curve.evalPoint(start + quarter), kMuchNearer * m_same) ||
             !other.contains(curve.evalPoint(end - quarter), kMuchNearer * m_same);
    };
    const auto finish = [&](double end) {
      // Where they only cross they are near each other for a little while.
      const bool isWhole = end - start > (1 - kSameInPicture) * range.length();
      if (isWhole || (curve.evalPoint(start).distanceTo(curve.evalPoint(end)) > kCrossing * m_same && !onlyTouch(end)))
        common.push_back({start, end});
    };
    // Walks the sorted parameters and notes each change between on and off. The border lies
    // between the two neighbours, and borderBetween() wants the one that is on first.
    for (size_t i = 0; i < params.size(); i++)
    {
      const bool is = isOn(params[i]);
      if (is && !wasOn)
        start = i > 0 ? borderBetween(params[i], params[i - 1]) : params[i];
      else if (!is && wasOn)
        finish(borderBetween(params[i - 1], params[i]));
      wasOn = is;
    }
    // A run still open after the last parameter ends there.
    if (wasOn)
      finish(params.back());
    return common;
  }

  double m_same;
  std::vector<Ends> m_segments;
  std::vector<Bent> m_bent;
};

// The diagonal of the box around all placed bodies. With nothing to measure, or with an endless
// body, 1 keeps the tolerance made from it positive and finite.
double sizeOfAll(const std::vector<PlacedBody>& bodies)
{
  Bnd_Box box;
  for (const PlacedBody& one : bodies)
    box.Add(boxOf(one.body->shape).Transformed(one.placement));
  return box.IsVoid() || box.IsOpen() ? 1 : std::sqrt(box.SquareExtent());
}

// Lays pieces on the plane as new entities of the caller.
class Drawing
{
public:
  // Needs a view that canProject() accepts. The tolerance comes from the bodies' size in space, so
  // it is the same for every view.
  Drawing(const VxGePlane& plane, const VxGeVector3d& view, const std::vector<PlacedBody>& bodies)
    : m_projection(projection(plane, view)), m_normal(plane.normal()), m_sheet(kSameInPicture * sizeOfAll(bodies))
  {}

  // False when a piece has no place in a drawing.
  template<class F>
  bool add(const SeenPiece& piece, F&& take)
  {
    // A piece that cannot be converted counts as a failure, whereas one without an image on the
    // plane below is simply not drawn.
    const Curve curve(fromGeom(piece.curve.curve, piece.curve.first, piece.curve.last));
    if (!curve)
      return false;
    Curve flat(curve->affineImage(m_projection));
    if (!flat)
      return true;   // seen end on
    for (const Curve& part : m_sheet.add(std::move(flat)))
    {
      // Each new entity passes to `take`, which must keep or delete it. Parts taken before a
      // failure stay with the caller.
      VxDbCurve* entity = nullptr;
      if (vxdbConvertGelibCurveToVxDbCurve(part.get(), entity, &m_normal) != Velt::Ok || !entity)
        return false;
      take(entity);
    }
    return true;
  }

private:
  VxGeMatrix3d m_projection;
  VxGeVector3d m_normal;
  Sheet m_sheet;
};

using Pieces = std::optional<std::vector<SeenPiece>>;

// An empty optional means that the search failed; an empty list means that nothing was seen.
Pieces search(const char* operation, const std::vector<PlacedBody>& bodies, const VxGeVector3d& toViewer)
{
  return guarded(operation, Pieces(), [&] { return Pieces(piecesSeen(bodies, gp_Dir(toGp(toViewer)))); });
}

// Refuses a zero, infinite or NaN direction and one that runs almost along the plane, where
// projection() would divide by nearly nothing.
bool canProject(const VxGePlane& plane, const VxGeVector3d& view)
{
  const double length = view.length();
  return length > 0 && std::isfinite(length) && std::abs(view.dotProduct(plane.normal())) > kParallel * length;
}

}   // namespace

// counts[i] says how many consecutive transforms belong to body i: counts 2 and 1 give the first
// body transforms 0 and 1, the second transform 2. New entities are appended to the lists and
// belong to the caller. Degenerate means that something was left out, but the lists hold the rest.
ES flattenAHL(VxDbDatabase*, const VxArray<const BODY*>& bodies, const VxArray<int>& counts,
              const VxArray<VxGeMatrix3d>& transforms, const VxGeVector3d& view, bool, bool, const VxGePlane& plane,
              bool, bool wantVisible, VxArray<VxDbEntity*>& visible, bool wantHidden, VxArray<VxDbEntity*>& hidden,
              std::map<VxDbEntity*, int>* sources)
{
  int placements = 0;
  for (int count : counts)
  {
    // Comparing with what is left of the transforms, not with a sum, keeps huge counts from
    // overflowing.
    if (count < 0 || count > transforms.length() - placements)
      return Velt::InvalidInput;
    placements += count;
  }
  if (bodies.isEmpty() || counts.length() != bodies.length() || placements != transforms.length() ||
      !canProject(plane, view))
    return Velt::InvalidInput;

  std::vector<PlacedBody> placed;
  std::vector<int> indices;
  bool complete = true;
  // `next` advances for bodies that are skipped too, so the later ones keep their own transforms.
  for (int i = 0, next = 0; i < bodies.length(); i++)
    for (int j = 0; j < counts[i]; j++, next++)
    {
      const Body* body = asBody(bodies[i]);
      gp_Trsf placement;
      if (body && toGp(transforms[next], placement))
      {
        placed.push_back({body, placement});
        // Runs parallel to `placed`, leading from a piece's body number back to the place in
        // `bodies`.
        indices.push_back(i);
      }
      else
        complete = false;
    }

  Pieces pieces = search("flattenAHL", placed, view);
  if (!pieces)
  {
    // Leave out those that cannot be drawn even alone.
    std::vector<PlacedBody> sound;
    std::vector<int> soundIndices;
    for (size_t i = 0; i < placed.size(); i++)
      if (search("flattenAHL", {placed[i]}, view))
      {
        sound.push_back(placed[i]);
        soundIndices.push_back(indices[i]);
      }
    complete = false;
    // The pieces of the second search count within `sound`, so the indices have to change along
    // with it.
    indices = soundIndices;
    // If every body can be drawn alone, the same list would be searched again, so the operation
    // gives up instead.
    pieces = sound.size() < placed.size() ? search("flattenAHL", sound, view) : Pieces();
    if (!pieces)
      return Velt::KernelFailure;
  }

  // Hidden lines under visible ones would only thicken them, so the visible ones come first.
  Drawing drawing(plane, view, placed);
  for (bool seen : {true, false})
    for (const SeenPiece& piece : *pieces)
      if (piece.visible == seen && piece.kind != SeenPiece::smoothEdge)
        complete &= drawing.add(piece, [&](VxDbEntity* entity) {
          // Unwanted visible lines are laid on the sheet all the same: they must cover the hidden
          // ones beneath them even when only hidden lines are asked for.
          if (!(seen ? wantVisible : wantHidden))
          {
            delete entity;
            return;
          }
          (seen ? visible : hidden).append(entity);
          // Several placements of one body share the same number.
          if (sources)
            (*sources)[entity] = indices[piece.body];
        });
  return complete ? Velt::Ok : Velt::Degenerate;
}

// Draws only the visible smooth edges, which flattenAHL skips. Bodies are taken where they stand,
// and a single one that cannot be used refuses the whole call.
ES tangentialEdgesAHL(VxDbDatabase*, const VxArray<BODY*>& bodies, const VxGeVector3d& view, bool, bool,
                      const VxGePlane& plane, VxArray<VxDbEntity*>& edges)
{
  std::vector<PlacedBody> placed;
  Bnd_Box box;
  for (const BODY* entity : bodies)
  {
    const Body* body = asBody(entity);
    if (!body)
      return Velt::InvalidInput;
    placed.push_back({body, gp_Trsf()});
    box.Add(boxOf(body->shape));
  }
  if (placed.empty() || box.IsVoid() || !canProject(plane, view))
    return Velt::InvalidInput;

  // The viewer stands on the other side of the plane, whichever way the direction is given.
  const VxGePoint3d middle = fromGp(gp_Pnt((box.CornerMin().XYZ() + box.CornerMax().XYZ()) / 2));
  // With the plane at z = 0 and the bodies around z = 5, a view of (0, 0, 1) is reversed and (0,
  // 0, -1) is kept, so both put the viewer below the plane.
  const bool ahead = (middle - plane.pointOnPlane()).dotProduct(view) > 0;
  const Pieces pieces = search("tangentialEdgesAHL", placed, ahead ? -view : view);
  if (!pieces)
    return Velt::KernelFailure;
  // The view can go in unreversed, as its sign cancels out in the projection.
  Drawing drawing(plane, view, placed);
  bool complete = true;
  for (const SeenPiece& piece : *pieces)
    if (piece.visible && piece.kind == SeenPiece::smoothEdge)
      complete &= drawing.add(piece, [&](VxDbEntity* entity) { edges.append(entity); });
  return complete ? Velt::Ok : Velt::Degenerate;
}

// Refuses every call and leaves the lists of ids as they are.
ES solprofAHL(VxDbDatabase*, const VxArray<BODY*>&, const VxGeVector3d&, bool, bool, bool, bool, const VxGePlane&,
              const VxDbObjectId&, const VxDbObjectId&, VxArray<VxDbObjectId>&, VxArray<VxDbObjectId>&)
{
  return Velt::NotApplicable;
}

}   // namespace VxModeler::VxApp
