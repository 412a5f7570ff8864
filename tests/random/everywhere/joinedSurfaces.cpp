// Surfaces that begin at the edges of others: blends, lofts, patches and extensions. Checks that they continue the other surfaces
// smoothly.
#include "facetChecks.h"
#include "stage.h"

#include "assocGeomRef.h"
#include "dbPolyline.h"
#include "dbSpline.h"
#include "kelMeasure.h"
#include "kelTopo.h"
#include "kernel/kelOwner.h"
#include "surfaces/options/dbBlendOptions.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/profiles/dbLoftProfile.h"
#include "surfaces/profiles/profileWires.h"
#include "surfaces/sweeps/dbExtrudedSurface.h"

#include <cmath>

namespace Topo = VxModeler::Topo;

namespace {

const VxGeVector3d up = VxGeVector3d::kZAxis;
const VxArray<VxDbObjectId> nothing;

// The edges of a wall at which another surface begins. They may form an open or a closed line.
struct Rim
{
  VxDbObjectId sheet;
  Parts edges;
  std::vector<std::unique_ptr<VxDbCurve>> curves;
  int continuity = 0;

  VxDbPathRef path() const
  {
    VxArray<VxDbEdgeRef> references;
    for (const VxDbSubentId* edge : static_cast<const VxArray<VxDbSubentId*>&>(edges))
      references.append(VxDbEdgeRef(VxDbFullSubentPath(sheet, *edge)));
    return VxDbPathRef(references);
  }
  VxDbLoftProfile profile(double bulge) const
  {
    VxDbLoftProfile profile(path());
    profile.setContinuity(Int16(continuity));
    profile.setMagnitude(bulge);
    return profile;
  }
  double length(const Stage& on) const
  {
    double length = 0;
    for (const auto& curve : curves)
      length += on.measured(*curve).length;
    return length;
  }
};

// Extrudes the line downwards into a wall that another surface will continue, or upwards if the depth is negative.
std::unique_ptr<VxDbSurface> wallBelow(Stage& on, const VxDbCurve& rim, double depth, double taper)
{
  VxDb3dProfile profile(&rim);
  VxDbSweepOptions options;
  options.setDraftAngle(taper);
  VxDbExtrudedSurface* wall = nullptr;
  on.attempt({}, [&] { return VxDbSurface::createExtrudedSurface(&profile, on.along(up * -depth), options, wall); });
  return std::unique_ptr<VxDbSurface>(wall);
}

Rim rimOf(Stage& on, std::unique_ptr<VxDbSurface> sheet, const VxGeMatrix3d& where)
{
  Rim rim;
  if (!sheet)
    return rim;
  for (const auto& [middle, id] : on.allParts(*sheet, VxDb::kEdgeSubentType))
    if (std::abs(middle.z) < 1e-6)
      rim.edges.add(id);
  sheet->transformBy(on.there(where));
  rim.sheet = on.post(std::move(sheet));
  for (const VxDbSubentId* edge : static_cast<const VxArray<VxDbSubentId*>&>(rim.edges))
  {
    VxDbEntity* curve = nullptr;
    vxdbExtractCurveFromEdge(VxDbFullSubentPath(rim.sheet, *edge), curve);
    rim.curves.emplace_back(VxDbCurve::cast(curve));
  }
  return rim;
}

// Returns the normal of the surface's face that is nearest to a place.
VxGeVector3d normalAt(const VxDbSurface& surface, const VxGePoint3d& place)
{
  const KelOwner<BODY> body(surface.KELBodyCopy());
  const auto faces = Topo::VxKelBody(body.get()).getFaces();
  VxGeVector3d normal;
  double nearest = INFINITY;
  for (const Topo::VxKelFace& face : faces)
  {
    double distance = 0;
    VxGePoint3d closest = place;
    if (faces.size() == 1 ||
        (VxModeler::Geom::distance(*face.entity(), place, distance, closest) && distance < nearest))
    {
      nearest = distance;
      face.evalNormalAtPoint(closest, normal);
    }
  }
  return normal;
}

// True if the line of the edges has a corner, where no surface can continue both sides of the wall smoothly.
bool hasCorner(const Rim& rim)
{
  VxGeVector3d first, last;
  if (rim.curves.size() != 1)
    return true;
  double start = 0, end = 0;
  const VxDbCurve& curve = *rim.curves.front();
  curve.getStartParam(start);
  curve.getEndParam(end);
  curve.getFirstDeriv(start, first);
  curve.getFirstDeriv(end, last);
  return !first.isCodirectionalTo(last, VxGeTol(1e-3, 1e-3));
}

// Sine of the largest angle between the surfaces: a patch may be off by three degrees.
constexpr double kBent = 0.02, kFittedBent = 0.05;

void expectSmoothJoint(Stage& on, const VxDbSurface& made, const Rim& rim, double mostBent = kBent)
{
  const VxDbObjectPointer<VxDbSurface> sheet(rim.sheet);
  constexpr int kPlaces = 9;
  double most = 0;
  for (const auto& curve : rim.curves)
  {
    expectAlong(on, made, *curve);
    double start = 0, end = 0;
    curve->getStartParam(start);
    curve->getEndParam(end);
    for (int i = 0; i < kPlaces && rim.continuity > 0; ++i)
    {
      VxGePoint3d place;
      curve->getPointAtParam(start + (end - start) * (i + 0.5) / kPlaces, place);
      const VxGeVector3d own = normalAt(made, place), other = normalAt(*sheet.object(), place);
      most = std::max(most, own.crossProduct(other).length());
    }
  }
  if (most > mostBent)
    on.complain("leaves an edge with a bend of " + std::to_string(most));
  // A surface that folds back at the edge covers the wall, so points of it lie on the wall away from the edge.
  const Facets wall = on.facetsOf(*sheet.object());
  const auto isAtRim = [&](const VxGePoint3d& place) {
    return std::any_of(rim.curves.begin(), rim.curves.end(), [&](const auto& curve) {
      VxGePoint3d nearest;
      return !curve->getClosestPointTo(on.place() * place, nearest) &&
             place.distanceTo(on.place().inverse() * nearest) < Facets::kDeviation;
    });
  };
  int back = 0;
  for (const Facets::Spot& spot : on.facetsOf(made).spots(200))
    back += wall.distanceTo(spot.place) < Facets::kDeviation / 4 && !isAtRim(spot.place);
  if (back > 20)
    on.complain("turns back over the sheet");
}

// Returns an open or closed line in the xy plane, around the origin.
std::unique_ptr<VxDbCurve> groundLine(Stage& on)
{
  if (on.pick(2))
    return on.outline();
  enum { line, corner, arc, spline, kinds };
  constexpr const char* names[] = {"line", "corner", "arc", "spline"};
  const int kind = on.pick(kinds);
  const double x = on.number(1, 5);
  on.say("open %s %g", names[kind], x);
  std::unique_ptr<VxDbCurve> curve;
  switch (kind)
  {
  case line: curve = std::make_unique<VxDbLine>(VxGePoint3d(-x, 0, 0), VxGePoint3d(x, 0, 0)); break;
  case corner:
    curve = std::make_unique<VxDb3dPolyline>(VxDb::kSimplePoly, pointsOf({{-x, 0, 0}, {0, 2, 0}, {x, 0, 0}}), false);
    break;
  case arc: curve = std::make_unique<VxDbArc>(VxGePoint3d(), up, x, 0, 2); break;
  default: curve = std::make_unique<VxDbSpline>(pointsOf({{-x, 0, 0}, {-1, 2, 0}, {1, 1, 0}, {x, 0, 0}}));
  }
  curve->transformBy(on.place());
  return curve;
}

// True if the straight surface between a flat line and its copy elsewhere may intersect itself. This is so if some points leave the
// plane of the line to one side and some to the other.
bool mayIntersectItself(const Stage& on, const VxDbCurve& line, const VxGeMatrix3d& over)
{
  double start = 0, end = 0;
  line.getStartParam(start);
  line.getEndParam(end);
  const VxGeMatrix3d back = on.place().inverse();
  constexpr int kSteps = 16, kPlaces = 64;
  bool isAhead = false, isBehind = false;
  for (int step = 0; step <= kSteps; ++step)
  {
    const double share = double(step) / kSteps;
    const auto between = [&](const VxGeVector3d& way) { return way * (1 - share) + over * way * share; };
    const VxGeVector3d normal = between(VxGeVector3d::kXAxis).crossProduct(between(VxGeVector3d::kYAxis));
    for (int i = 0; i <= kPlaces; ++i)
    {
      VxGePoint3d place;
      line.getPointAtParam(start + (end - start) * i / kPlaces, place);
      place = back * place;
      ((over * place - place).dotProduct(normal) > 0 ? isAhead : isBehind) = true;
    }
  }
  return isAhead && isBehind;
}

}   // namespace

// Connects the upper edges of a wall with those of another wall above it or with a point, or closes them by a patch.
void joinRims(Stage& on)
{
  enum { blend, loft, toPoint, patch, kinds };
  constexpr const char* names[] = {"blend", "loft", "loft to a point", "patch"};
  const int kind = on.pick(kinds);
  on.say("%s", names[kind]);
  const std::unique_ptr<VxDbCurve> line = kind < toPoint ? groundLine(on) : on.outline();
  const double taper = line->isClosed() ? on.pick(3) * -0.1 : 0, gap = on.number(2, 8, 1),
               bulge = on.number(0.5, 1, 0.25);
  Rim lower = rimOf(on, wallBelow(on, *line, 3, taper), {});
  lower.continuity = on.pick(3);
  on.say("taper %g, continuity %d, bulge %g, gap %g", taper, lower.continuity, bulge, gap);
  Rim upper;
  double size = 1, lean = 0;
  VxGeVector3d aside;
  bool mayCross = false;
  if (kind < toPoint)
  {
    size = on.number(1, 2, 0.25);
    lean = on.pick(4) * 0.15;
    aside = {double(on.shift(2)), double(on.shift(2)), gap};
    const std::unique_ptr<VxDbCurve> same(VxDbCurve::cast(line->clone()));
    const VxGeMatrix3d over = VxGeMatrix3d::translation(aside) * VxGeMatrix3d::rotation(lean, VxGeVector3d::kXAxis) *
                              VxGeMatrix3d::scaling(size);
    mayCross = mayIntersectItself(on, *line, over);
    upper = rimOf(on, wallBelow(on, *same, -3, taper), over);
    upper.continuity = on.pick(3);
    on.say("to the same scaled by %g, leaning by %g, %g %g aside, continuity %d", size, lean, aside.x, aside.y,
           upper.continuity);
  }
  if (on.status())
    return;
  // A surface that continues walls inclined inwards runs together where the line is curved most, so it may be refused.
  if (lower.continuity + upper.continuity > 0 && smallestRadius(on, *line) < gap * std::tan(-taper))
    mayCross = true;
  VxDbSurface* made = nullptr;
  VxDbLoftProfile start = lower.profile(bulge), end = kind < toPoint ? upper.profile(bulge) : VxDbLoftProfile();
  if (kind == toPoint)
  {
    end = VxDbLoftProfile(on.at(VxGePoint3d() + up * gap));
    end.setContinuity(Int16(on.pick(2)));
    on.say("its continuity %d", end.continuity());
  }
  VxDbBlendOptions blending;
  VxDbLoftOptions lofting;
  const VxArray<VxDbLoftProfile*> sections = listOf<VxDbLoftProfile*>({&start, &end}), guides;
  if (on.attempt({}, [&] {
        return kind == blend   ? VxDbSurface::createBlendSurface(&start, &end, &blending, made)
               : kind == patch ? VxDbSurface::createPatchSurface(lower.path(), nothing, lower.continuity, bulge, made)
                               : VxDbSurface::createLoftedSurface(sections, guides, nullptr, lofting, made);
      }))
    return !mayCross && (kind < toPoint || lower.continuity == 0 || !hasCorner(lower)) ? on.complain("refused")
                                                                                       : void();
  const std::unique_ptr<VxDbSurface> result(made);
  kind == patch ? on.keepFitted(result.get()) : on.keep(result.get());
  expectSmoothJoint(on, *result, lower, kind == patch ? kFittedBent : kBent);
  if (kind < toPoint)
    expectSmoothJoint(on, *result, upper);
  if (kind < toPoint && size == 1 && lean == 0 && taper == 0 && aside.x == 0 && aside.y == 0)
    on.expect("area of an upright wall", on.areaOf(*result), lower.length(on) * gap);
}

namespace {

std::vector<Topo::VxKelEdge> edgesOf(const KelOwner<BODY>& body)
{
  return Topo::VxKelBody(body.get()).getEdges();
}

// Returns how far the corner of a closed edge moves if the edge is offset by 1 and the corner stays sharp. 1 if the edge has no
// corner.
double cornerFactor(const Topo::VxKelEdge& edge)
{
  const bool isClosed = edge.getStartPoint().isEqualTo(edge.getEndPoint());
  return isClosed ? 1 / std::cos(edge.getStartTangent().angleTo(edge.getEndTangent()) / 2) : 1;
}

// Complains if any part of a closed boundary edge has moved outwards by less than the distance.
void expectMovedOut(Stage& on, const Topo::VxKelEdge& border, const VxDbSurface& extended, double distance)
{
  constexpr int kPlaces = 50;
  constexpr double kLeast = 0.99;   // of the distance
  const KelOwner<BODY> body(extended.KELBodyCopy());
  for (const Topo::VxKelEdge& edge : edgesOf(body))
  {
    if (edge.getFaces().size() != 1)
      continue;
    double first = 0, last = 0;
    edge.getParamRange(first, last);
    for (int i = 0; i < kPlaces; ++i)
    {
      VxGePoint3d place, nearest;
      double moved = 0;
      edge.evaluate(first + (last - first) * i / kPlaces, place);
      if (border.distance(place, moved, nearest) && moved < kLeast * on.length(distance))
        return on.complain("a border has only moved by " + std::to_string(moved / on.length(1)));
    }
  }
}

}   // namespace

void extendEdges(Stage& on)
{
  const auto surface = on.surface();
  const Parts edges = on.borderEdges(*surface, 1);
  const double distance = on.number(0.5, 3);
  const int option = on.pick(2);
  on.say("by %g, option %d", distance, option);
  const Facets before = on.facetsOf(*surface);
  const double area = on.areaOf(*surface);
  const KelOwner<BODY> sheet(surface->KELBodyCopy());
  VxArray<VxDbFullSubentPath> paths;
  paths.append(VxDbFullSubentPath(VxDbObjectId(), edges.first()));
  if (on.attempt({surface.get()}, [&] {
        return surface->extendEdges(paths, on.length(distance), VxDbSurface::EdgeExtensionType(option), false);
      }))
    return;
  on.keep(surface.get());
  if (on.areaOf(*surface) < area * (1 + kShare))
    on.complain("nothing was added");
  expectCovered(on, before, *surface, [](const VxGePoint3d&) { return 1; });
  const std::vector<Topo::VxKelEdge> edgesBefore = edgesOf(sheet);
  const Topo::VxKelEdge border = edgesBefore[size_t(edges.first().index() - 1)];
  if (edgesBefore.size() == 1)
    expectMovedOut(on, border, *surface, distance);
  // At a corner, the neighbouring edge is extended as well, by at most so many times the distance.
  constexpr double kBesideCorner = 4;
  const double farthest = distance * std::max(kBesideCorner, 1.1 * cornerFactor(border));
  for (const Facets::Spot& spot : on.facetsOf(*surface).spots(80))
    if (before.distanceTo(spot.place) > farthest)
      on.complain("reaches farther than the distance");
}
