/*
 * Turns a set of entities into regions. Collector converts them to wires, sorts these into closed
 * and open ones and settles the plane of the open ones; traceLoops then links open curves into
 * loops, and makeRegion builds a sheet for each loop and puts it into a new region. Loops only
 * point to the curves that the Collector owns, so it must outlive them. A loop that fails is
 * counted and the others are still made, so an error status can come with regions. The flag
 * isCalledFromApi is shared by all calls and decides whether source curves may be erased at the
 * end.
 */
#include "regionsFromCurves.h"

#include "convert/curveLoops.h"
#include "convert/wireBodies.h"
#include "dbConvert.h"
#include "dbFaces.h"
#include "dbOpen.h"
#include "dbRegion.h"
#include "hostHelpers.h"
#include "kelMeasure.h"
#include "kelSurf.h"
#include "kelTopo.h"
#include "rxRegistry.h"
#include "vxText.h"

#include <algorithm>
#include <tuple>

using Velt::ErrorStatus;

namespace {

// Keeps its value between calls. The entry points for programs set it to true and do not restore
// it, so a command must call setIsCalledFromApi(false) before each run that should erase its
// curves.
bool isCalledFromApi = true;

// Resource numbers that count up from 8062 to 8078 in this order. A new entry in the middle would
// shift all later ones to the wrong texts.
enum TextId {
  OneLoop = 8062,
  SeveralLoops,
  NotCoplanar,
  Skipped,
  OneObject,
  SeveralObjects,
  AllOnOneLine,
  LoopsFound,
  LoopsFailed,
  CrossingLoops,
  BranchingLoops,
  BentLoops,
  UnfilledLoops,
  UncopiedLoops,
  RegionsMade,
  OneRegion,
  SeveralRegions
};

// Only a count of 1 takes the singular; 0 takes the plural.
void print(TextId text, int count, TextId one, TextId several)
{
  printText(text, count, loadResourceString(count == 1 ? one : several));
}

// An input entity with its wire. The wire is owned, the source is not. isInRegion is set only once
// a region has really been made from the curve.
struct Curve
{
  KelOwner<BODY> wire;
  WireShape shape;
  VxDbEntity* source = nullptr;
  bool isInRegion = false;

  // Returns how far the curve deviates from the line between its ends.
  double deviationFromChord() const
  {
    // Samples the seven inner points at eighths of the parameter range. The cross product with the
    // unit chord gives the distance from the line: for a chord from (0,0,0) to (10,0,0), the point
    // (5,2,0) gives 2.
    constexpr int kParts = 8;
    const auto* const curve = VxDbCurve::cast(source);
    const VxGeVector3d along = (shape.end - shape.start).normal();
    double first = 0, last = 0, farthest = 0;
    // Without a parameter range the deviation counts as 0, so such a curve has the least say in
    // the choice of the plane.
    if (!curve || curve->getStartParam(first) || curve->getEndParam(last))
      return 0;
    for (int i = 1; i < kParts; ++i)
      if (VxGePoint3d point; !curve->getPointAtParam(first + (last - first) * i / kParts, point))
        farthest = std::max(farthest, along.crossProduct(point - shape.start).length());
    return farthest;
  }
};
// One curve of a loop; isReversed means that the loop runs through it from its end to its start.
struct Piece
{
  Curve* curve = nullptr;
  bool isReversed = false;
};
using Loop = std::vector<Piece>;

// --- collecting

constexpr double kOffPlane = 1e-7;   // distance by which a curve may leave the plane of the others

// Holds the usable curves behind unique_ptr, so that their addresses stay valid for the loops
// while the vectors grow.
class Collector
{
public:
  explicit Collector(bool showMessages) : m_showMessages(showMessages) {}

  std::vector<std::unique_ptr<Curve>> closed, open;
  VxGeVector3d normal;   // normal of the plane of the open curves; zero if they do not determine it

  ErrorStatus collect(const VxRxSet& entities)
  {
    int skipped = 0;
    ErrorStatus status = Velt::Ok;
    const std::unique_ptr<VxRxSetIterator> next(entities.newIterator());
    for (; !status && !next->done() && next->object(); next->next())
      status = take(VxDbEntity::cast(next->object()), skipped);
    // The order matters: the bent curves set `normal` first, and checkLinesInPlane then measures
    // the straight ones against it.
    if (!status)
      status = findPlaneOfCurves();
    if (m_showMessages && skipped > 0)
      print(Skipped, skipped, OneObject, SeveralObjects);
    return status ? status : checkLinesInPlane();
  }

private:
  // Sorts one entity into `closed` or `open`, or counts it as skipped. Only a conversion error
  // other than Degenerate stops the whole collection.
  ErrorStatus take(VxDbEntity* entity, int& skipped)
  {
    auto curve = std::make_unique<Curve>();
    const WireShape& shape = curve->shape;
    curve->source = entity;
    // A null entity passes as Ok without a wire, so the test below skips it.
    const ErrorStatus status = entity ? entityToWireBody(entity, curve->wire, curve->shape) : Velt::Ok;
    if (status && status != Velt::Degenerate)
      return status;
    // A closed curve that is linear runs back over itself and encloses nothing. The wire is tested
    // first because the last condition uses it.
    if (!curve->wire || shape.planarity == VxDb::kNonPlanar || (shape.closed && shape.planarity == VxDb::kLinear) ||
        VxModeler::CurveUtils::intersectCurveWithSelf(curve->wire.get(), nullptr))
    {
      ++skipped;
      return Velt::Ok;
    }
    (shape.closed ? closed : open).push_back(std::move(curve));
    return Velt::Ok;
  }

  // Takes the common plane from the curve that deviates most from a straight line, because the normals of nearly
  // straight curves depend on rounding errors. Fails if another curve does not lie in this plane.
  ErrorStatus findPlaneOfCurves()
  {
    double farthest = 0;
    std::vector<std::pair<VxGeVector3d, double>> planes;   // normals, and how far the curves deviate from their chords
    for (const auto& curve : open)
      if (curve->shape.planarity == VxDb::kPlanar)
      {
        planes.emplace_back(curve->shape.normal, curve->deviationFromChord());
        // The first planar curve is taken even if its deviation is 0, so `normal` is set as soon
        // as there is any planar curve.
        if (normal.isZeroLength() || planes.back().second > farthest)
          std::tie(normal, farthest) = planes.back();
      }
    // Aligns the sign with the first planar curve, so that the direction does not depend on which
    // curve deviates most.
    if (!planes.empty() && normal.dotProduct(planes.front().first) < 0)
      normal.negate();
    // Accepts a normal that is parallel almost exactly, or a tilt too small to matter at the size
    // of the bend. With a tilt of 0.001, a curve that deviates by 0.00005 passes (5e-8), but one
    // that deviates by 1 fails (1e-3).
    const auto liesThere = [this](const auto& plane) {
      return liesInPlane(plane.first, 1e-14) || normal.crossProduct(plane.first).length() * plane.second <= kOffPlane;
    };
    return std::all_of(planes.begin(), planes.end(), liesThere) ? Velt::Ok : notCoplanar();
  }

  // Adopts the other normal if there is none yet, so a call can change `normal`. Opposite
  // directions count as equal. The tolerance applies to the cosine: 1e-7 allows an angle of about
  // 4.5e-4 radians, 1e-14 about 1.4e-7.
  bool liesInPlane(const VxGeVector3d& other, double tolerance)
  {
    if (normal.isZeroLength())
      normal = other;
    return std::abs(normal.dotProduct(other)) >= 1 - tolerance;
  }

  ErrorStatus notCoplanar() const
  {
    if (m_showMessages)
      printText(NotCoplanar);
    return Velt::NotCoplanar;
  }

  // Checks whether the straight curves, which have no plane of their own, lie in a common plane with the others.
  ErrorStatus checkLinesInPlane()
  {
    // Two lines can be coplanar only as a pair, so the end points of all lines are examined
    // together.
    VxGePoint3dArray ends;
    for (const auto& curve : open)
      if (curve->shape.planarity == VxDb::kLinear)
      {
        ends.append(curve->shape.start);
        ends.append(curve->shape.end);
      }
    if (ends.isEmpty())
      return Velt::Ok;
    VxGeVector3d ofLines;
    switch (planarityOfPoints(ends, ofLines))
    {
    // If no bent curve has set a plane, the plane of the lines becomes the common one here.
    case VxDb::kPlanar: return liesInPlane(ofLines, 1e-7) ? Velt::Ok : notCoplanar();
    case VxDb::kNonPlanar: return notCoplanar();
    default: break;
    }
    // The ends determine no plane of their own, so the first line stands for all. The dot product
    // is the height between its ends along the normal: a line from (0,0,0) to (0,0,5) in the xy
    // plane gives 5 and fails.
    if (!normal.isZeroLength())
      return std::abs((ends[0] - ends[1]).dotProduct(normal)) > kOffPlane ? Velt::Degenerate : Velt::Ok;
    printText(AllOnOneLine);
    // Lines on a single line enclose nothing. The status stays Ok so that the closed curves still
    // become regions.
    open.clear();
    return Velt::Ok;
  }

  bool m_showMessages = false;
};

// --- tracing

// Returns an end of a wire, with the tangent that leads into the wire and the curvature.
CurveLoops::End endAt(const ENTITY* edge, const VxGePoint3d& point)
{
  const VxModeler::Topo::VxKelEdge end(VxModeler::KelUtils::edgeFromEntity(edge));
  CurveLoops::End result{point, {}, {}};
  const bool isStart = end.getStartPoint().distanceTo(point) <= end.getEndPoint().distanceTo(point);
  result.tangent =
    isStart ? end.getStartTangent(false, &result.curvature) : -end.getEndTangent(false, &result.curvature);
  result.tangent.normalize();
  return result;
}

// Appends the loops of the open curves behind those already in `loops`. Any curve whose ends
// cannot be read or added fails the whole trace.
ErrorStatus traceLoops(const Collector& curves, std::vector<Loop>& loops)
{
  // The tolerance grows with the size of the curves: if a body was enlarged, so were the gaps between its curves.
  constexpr double kFit = 1e-7;
  VxDbExtents extents;
  for (const auto& curve : curves.open)
    for (const VxGePoint3d& end : {curve->shape.start, curve->shape.end})
      extents.addPoint(end);
  // Ends may lie apart by 1e-7 of the diagonal of the box around all ends: 1e-4 for a diagonal of
  // 1000. Without open curves there is no box to measure.
  const double reach = curves.open.empty() ? 0 : kFit * (extents.maxPoint() - extents.minPoint()).length();
  CurveLoops net(curves.normal.isZeroLength() ? VxGeVector3d::kZAxis : curves.normal, reach);
  // Curves must be added in the order of curves.open and none left out, because step.curve is used
  // below as an index into that vector.
  for (const auto& curve : curves.open)
  {
    EDGE *first = nullptr, *last = nullptr;
    if (VxModeler::KelUtils::getWireEntityEdges(curve->wire.get(), first, last) ||
        !net.add(endAt(first, curve->shape.start), endAt(last, curve->shape.end)))
      return Velt::KernelFailure;
  }
  std::vector<CurveLoops::Loop> found;
  if (!net.trace(found))
    return Velt::KernelFailure;
  for (const CurveLoops::Loop& one : found)
  {
    Loop& loop = loops.emplace_back();
    for (const CurveLoops::Step& step : one)
      loop.push_back({curves.open[step.curve].get(), step.isReversed});
  }
  return Velt::Ok;
}

// --- making regions

bool looksDown(const VxGeVector3d& normal)
{
  // The z component decides unless it is within 1e-7 of zero; then y decides, and last x. So (0,
  // -1, 0) looks down because of its y. The limit keeps rounding errors in z from flipping the
  // sheet.
  constexpr double kLevel = 1e-7;
  double inUcs[] = {normal.x, normal.y, normal.z};
  cvwtuv(inUcs);
  for (const int axis : {2, 1})
    if (std::abs(inUcs[axis]) > kLevel)
      return inUcs[axis] < 0;
  return inUcs[0] < 0;
}

// Gives the sheet the normal of its curve if it is bounded by a single closed one, otherwise a normal that points up in
// the user's coordinate system.
LoopErrorStatus orient(BODY* sheet, const Loop& loop)
{
  VxGePoint3d origin;
  VxGeVector3d normal;
  // A sheet whose normal cannot be determined is left as it is and does not count as a failure.
  if (!VxModeler::Geom::getRegionOriginAndNormal(sheet, origin, normal))
    return LoopErrorStatus::none;
  const bool isTurned = loop.size() == 1 ? normal.dotProduct(loop[0].curve->shape.normal) < 0 : looksDown(normal);
  return !isTurned || VxModeler::Geom::reverseBodyFaceNormal(sheet) ? LoopErrorStatus::none : LoopErrorStatus::noSheet;
}

// Joins the edges of the loop to one outline and fills it. Each step has its own error, which
// Failures later turns into a message.
LoopErrorStatus makeSheet(const Loop& loop, KelOwner<BODY>& sheet)
{
  VxArray<EDGE*> edges;
  for (const Piece& piece : loop)
  {
    // Marks where the edges of this piece begin, so that only they are reversed: after a and b, a
    // reversed piece with edges c and d gives a, b, d, c.
    const int first = edges.length();
    VxModeler::Query::getAllEdges(piece.curve->wire.get(), edges, true);
    if (piece.isReversed)
      std::reverse(edges.begin() + first, edges.end());
  }
  const KelOwner<BODY> outline(VxModeler::Create::wireFromEdges(edges));
  if (!outline)
    return LoopErrorStatus::notCopied;
  LoopErrorStatus error = LoopErrorStatus::none;
  wireSelfIntersects(outline.get(), error);
  if (error != LoopErrorStatus::none)
    return error;
  sheet.reset(VxModeler::Create::sheetFromWire(outline.get(), true, false));
  if (!sheet)
    return LoopErrorStatus::noSheet;
  // Orientation comes last, since it needs the plane of a sheet that is known to be flat.
  return VxModeler::Query::isEntityRegion(sheet.get()) ? orient(sheet.get(), loop) : LoopErrorStatus::notFlat;
}

// Returns null on failure. If setKELBody refuses the sheet, `error` stays none, and the failure is
// counted without a reason.
std::unique_ptr<VxDbRegion> makeRegion(const Loop& loop, LoopErrorStatus& error)
{
  KelOwner<BODY> sheet;
  error = makeSheet(loop, sheet);
  if (error != LoopErrorStatus::none)
    return nullptr;
  auto region = std::make_unique<VxDbRegion>();
  if (region->setKELBody(sheet.get()))
    return nullptr;
  // The region holds the body from here on; until then the sheet owner deletes it on each early
  // return.
  sheet.release();
  // Marked only after success, so that curves of failed loops are never erased.
  for (const Piece& piece : loop)
    piece.curve->isInRegion = true;
  return region;
}

// The number of loops that gave no region, in total and by reason. The reason of a failure may be unknown.
struct Failures
{
  // byReason is indexed by the value of LoopErrorStatus, so the rows in report() depend on the
  // order of that enum. Index 0 collects failures of unknown reason, which show up only in the
  // total.
  int all = 0, byReason[7] = {};

  void add(LoopErrorStatus reason)
  {
    ++all;
    ++byReason[static_cast<int>(reason)];
  }
  void report() const
  {
    const struct
    {
      TextId text;
      int count;
    } rows[] = {{LoopsFailed, all},
                {CrossingLoops, byReason[1] + byReason[2]},
                {BranchingLoops, byReason[3]},
                {BentLoops, byReason[4]},
                {UnfilledLoops, byReason[5]},
                {UncopiedLoops, byReason[6]}};
    for (const auto& row : rows)
      if (row.count > 0)
        print(row.text, row.count, OneLoop, SeveralLoops);
  }
};

// Erases only curves that became part of a region, and only if the flag and the host's setting
// both allow it. A source that cannot be opened for writing is left alone.
void eraseUsedSources(const std::vector<std::unique_ptr<Curve>>& curves)
{
  if (isCalledFromApi || !hostAppServices() || !hostAppServices()->eraseSource())
    return;
  for (const auto& curve : curves)
    if (curve->isInRegion)
      if (const VxDbObjectOpenGuard source(curve->source->objectId(), VxDb::kForWrite); !source.status())
        source->erase(true);
}

// --- 2D solids whose outline crosses itself

bool meetOnce(const VxDbLine& one, const VxDbLine& other, VxGePoint3d& point)
{
  // Fails on an error and when the lines share no point or more than one; `point` is then
  // unchanged.
  VxGePoint3dArray points;
  if (one.intersectWith(&other, VxDb::kOnBothOperands, points) || points.length() != 1)
    return false;
  point = points[0];
  return true;
}

// Returns InvalidInput if the solid does not have this shape, and the caller then treats it like
// any other entity.
ErrorStatus splitCrossedSolid(const VxDbSolid* solid, VxRxSet& regions)
{
  VxGePoint3d corner[4], crossing, none;
  for (int i = 0; i < 4; ++i)
    solid->getPointAt(i, corner[i]);
  // The outline runs through corners 0, 1, 3, 2, so the sides 0-2 and 1-3 are the ones tested for
  // a crossing. Corners (0,0), (2,0), (2,2), (0,2) cross at (1,1) and give the triangles (0,0),
  // (2,0), (1,1) and (1,1), (2,2), (0,2). Equal corners 2 and 3 make a triangle, which cannot
  // cross itself.
  if (corner[2] == corner[3] || !meetOnce(VxDbLine(corner[0], corner[2]), VxDbLine(corner[1], corner[3]), crossing) ||
      meetOnce(VxDbLine(corner[0], corner[1]), VxDbLine(corner[2], corner[3]), none))
    return Velt::InvalidInput;
  const VxDbSolid halves[] = {{corner[0], corner[1], crossing, crossing}, {crossing, corner[2], corner[3], corner[3]}};
  // The set points to solids on the stack, so it must not be used beyond this function.
  VxRxSet triangles, made;
  for (const VxDbSolid& half : halves)
    triangles.add(const_cast<VxDbSolid*>(&half));
  std::multimap<VxDbObject*, VxDbObject*> sources;
  const ErrorStatus status = createRegionsFromEntities(&triangles, false, made, sources);
  // All or nothing: the caller gets both triangles or none, and a lone region is deleted. The
  // count is checked as well as the status because a skipped half leaves the status Ok with one
  // region.
  const std::unique_ptr<VxRxSetIterator> next(made.newIterator());
  for (; !next->done(); next->next())
    if (!status && made.count() == 2)
      regions.add(next->object());
    else
      delete next->object();
  return status || made.count() == 2 ? status : Velt::InvalidInput;
}

ErrorStatus copyRegion(const VxDbRegion* region, VxRxSet& regions)
{
  KelOwner<BODY> body(region->KELBodyCopy(false));
  auto copy = std::make_unique<VxDbRegion>();
  if (const ErrorStatus status = copy->setKELBody(body.get()))
    return status;
  // Given up only after setKELBody has succeeded; on an error the owner still deletes the copy.
  body.release();
  regions.add(copy.release());
  return Velt::Ok;
}

}   // namespace

void setIsCalledFromApi(bool fromApi)
{
  isCalledFromApi = fromApi;
}

ErrorStatus createRegionsFromEntities(const VxRxSet* entities, bool showMessages, VxRxSet& regions,
                                      std::multimap<VxDbObject*, VxDbObject*>& sourcesOfRegion)
{
  // Declared before the loops, which point into it, so that it is destroyed after them.
  Collector curves(showMessages);
  std::vector<Loop> loops;
  std::vector<std::unique_ptr<VxDbRegion>> made;
  Failures failures;
  ErrorStatus status = entities ? curves.collect(*entities) : Velt::Ok;
  // Each closed curve is a loop of its own, with no need for tracing.
  for (const auto& curve : curves.closed)
    loops.push_back({{curve.get()}});
  if (!status)
    status = traceLoops(curves, loops);
  if (!status && showMessages)
    print(LoopsFound, static_cast<int>(loops.size()), OneLoop, SeveralLoops);
  // An error in collecting or tracing discards the closed curves too. With nothing made, the
  // function then returns InvalidInput, not the original status.
  if (status)
    loops.clear();
  // Runs backwards, so regions of traced loops are made before those of closed curves.
  for (auto loop = loops.rbegin(); loop != loops.rend(); ++loop)
  {
    LoopErrorStatus error = LoopErrorStatus::none;
    std::unique_ptr<VxDbRegion> region = makeRegion(*loop, error);
    if (!region)
    {
      failures.add(error);
      continue;
    }
    // Sources without an object id are left out of the map. The key stays valid after the move
    // below, since only ownership moves.
    for (const Piece& piece : *loop)
      if (!piece.curve->source->objectId().isNull())
        sourcesOfRegion.emplace(region.get(), piece.curve->source);
    made.push_back(std::move(region));
  }
  if (showMessages)
  {
    failures.report();
    print(RegionsMade, static_cast<int>(made.size()), OneRegion, SeveralRegions);
  }
  // Must follow the loop above, which sets isInRegion.
  eraseUsedSources(curves.closed);
  eraseUsedSources(curves.open);
  // If one of three loops fails, the caller gets two regions together with InvalidInput, and owns
  // them all the same.
  const bool isComplete = !made.empty() && failures.all == 0;
  for (auto& region : made)
    regions.add(region.release());
  return isComplete ? Velt::Ok : Velt::InvalidInput;
}

ErrorStatus createRegionsFromCurves(const VxRxSet& curves, VxRxSet& regions)
{
  isCalledFromApi = true;
  // The special cases apply only to a set of one. If splitting or copying fails, the entity goes
  // on to the general path below.
  if (curves.count() == 1)
  {
    VxRxObject* const only = std::unique_ptr<VxRxSetIterator>(curves.newIterator())->object();
    if (const VxDbSolid* const solid = VxDbSolid::cast(only); solid && !splitCrossedSolid(solid, regions))
      return Velt::Ok;
    if (const VxDbRegion* const region = VxDbRegion::cast(only); region && !copyRegion(region, regions))
      return Velt::Ok;
  }
  std::multimap<VxDbObject*, VxDbObject*> sources;
  return createRegionsFromEntities(&curves, false, regions, sources);
}

ErrorStatus createRegionsFromCurves(const std::vector<const VxDbEntity*>& curves, RegionOwners& regions)
{
  VxRxSet given, made;
  for (const VxDbEntity* const curve : curves)
    given.add(const_cast<VxDbEntity*>(curve));
  const ErrorStatus status = createRegionsFromCurves(given, made);
  // cast() gives null for an object of another class, so users of the vector have to allow for
  // null elements.
  for (const std::unique_ptr<VxRxSetIterator> next(made.newIterator()); !next->done(); next->next())
    regions.emplace_back(VxDbRegion::cast(next->object()));
  return status;
}

ErrorStatus createRegionFromCurve(const VxDbEntity& curve, std::unique_ptr<VxDbRegion>& region)
{
  RegionOwners regions;
  const ErrorStatus status = createRegionsFromCurves({&curve}, regions);
  const auto first = std::find_if(regions.begin(), regions.end(), [](const auto& one) { return one != nullptr; });
  // On an error, regions that were made are dropped as well; those after the first are deleted
  // with the vector.
  region = status || first == regions.end() ? nullptr : std::move(*first);
  return status;
}

ErrorStatus convertEntity2Region(VxDbEntity* entity, bool postToDatabase, bool, VxDbRegion*& region)
{
  // Cleared first, so that the caller finds null after every early return.
  region = nullptr;
  if (!entity)
    return Velt::InvalidInput;
  // The source stays null, which is fine here because makeRegion and what it calls use only the
  // wire, the shape and the mark.
  Curve curve;
  if (const ErrorStatus status = entityToWireBody(entity, curve.wire, curve.shape))
    return status;
  if (!curve.wire || !curve.shape.closed || curve.shape.planarity != VxDb::kPlanar)
    return Velt::KernelFailure;
  if (VxModeler::CurveUtils::intersectCurveWithSelf(curve.wire.get(), nullptr))
    return Velt::Ok;
  isCalledFromApi = true;
  LoopErrorStatus error = LoopErrorStatus::none;
  // A loop of a single piece, so the region takes over the direction of the curve's normal.
  std::unique_ptr<VxDbRegion> made = makeRegion({{&curve}}, error);
  if (!made)
    return Velt::KernelFailure;
  // If posting fails, `made` still owns the region and deletes it; the caller receives the pointer
  // only after this step.
  if (postToDatabase)
    if (const ErrorStatus status = vxdbPostToDb(made.get()))
      return status;
  region = made.release();
  return Velt::Ok;
}
