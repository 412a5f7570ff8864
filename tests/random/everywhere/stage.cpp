/*
 * Builds random shapes from a series of choices, hands them out moved to a given place, and
 * measures results as if they had stayed at the origin, so that runs with the same choices at
 * different places can be compared. The plain builders work at the origin, and their public
 * counterparts apply the place once at the end. An operation runs through attempt(), which records
 * its status and inputs; keep() then examines a result and adds it to the sums. On the way, say()
 * collects the story of the run and complain() holds the first fault.
 */
#include "stage.h"

#include "edits.h"
#include "facets.h"

#include "dbPolyline.h"
#include "dbServices.h"
#include "dbSpline.h"
#include "dbUndo.h"
#include "giRecorder.h"
#include "kelMeasure.h"
#include "kelSolid.h"
#include "kelTopo.h"
#include "kernel/kelOwner.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/profiles/db3dProfile.h"
#include "surfaces/sweeps/dbExtrudedSurface.h"
#include "surfaces/sweeps/dbRevolvedSurface.h"
#include "throughFile.h"
#include "vxText.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdarg>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <tuple>
#include <unistd.h>

using Velt::ErrorStatus;
namespace Topo = VxModeler::Topo;

namespace {

const VxGeVector3d up = VxGeVector3d::kZAxis;

// Returns a copy of the body that the caller owns, or an empty owner for entities without one,
// such as curves.
KelOwner<BODY> bodyOf(const VxDbEntity& entity)
{
  BODY* body = nullptr;
  if (const auto* const solid = VxDb3dSolid::cast(&entity))
    body = solid->KELBodyCopy();
  else if (const auto* const surface = VxDbSurface::cast(&entity))
    body = surface->KELBodyCopy();
  else if (const auto* const region = VxDbRegion::cast(&entity))
    body = region->KELBodyCopy();
  return KelOwner<BODY>(body);
}

// Counts the faces. Leaves out slivers close to the tolerance, which may exist at one place and not at another.
int facesOf(const BODY& body, double size)
{
  // The limit grows with the square of the scale: at a scale of 10, faces below an area of 0.001
  // are left out.
  constexpr double kSliver = 1e-5;
  int count = 0;
  for (const Topo::VxKelFace& face : Topo::VxKelBody(&body).getFaces())
  {
    FACE* const one = face.entity();
    KelOwner<BODY> alone;
    double area = 0;
    // Each face gets a body of its own, so that its area can be measured alone. A face for which
    // this fails isn't counted.
    VxModeler::VxApp::createBodyFromFaces(inOut(alone), &one, 1);
    count += alone && VxModeler::Analyze::area(alone.get(), area, 1e-6) && area > kSliver * size * size;
  }
  return count;
}

// If the curve can't answer, the values stay 0 and so does the length.
double lengthOf(const VxDbCurve& curve)
{
  double start = 0, end = 0, atStart = 0, atEnd = 0;
  curve.getStartParam(start);
  curve.getEndParam(end);
  curve.getDistAtParam(start, atStart);
  curve.getDistAtParam(end, atEnd);
  return atEnd - atStart;
}

// Area, volume and extents of triangles. The volume is measured from a point near them, so that it stays exact.
struct FacetSums
{
  VxGePoint3d from;
  double area = 0, volume = 0;
  VxDbExtents extents = {};

  void add(const VxGePoint3d& a, const VxGePoint3d& b, const VxGePoint3d& c)
  {
    for (const VxGePoint3d& corner : {a, b, c})
      extents.addPoint(corner);
    // Half the length of the cross product is the area, and a sixth of its product with the way
    // from `from` is the signed volume of a tetrahedron. For (1,0,0), (0,1,0), (0,0,1) seen from
    // the origin, `across` is (1,1,1), the area 0.866 and the volume 1/6. Facets turned towards
    // `from` count as negative, so the sum is the enclosed volume only if the triangles are closed
    // and turned alike.
    const VxGeVector3d across = (b - a).crossProduct(c - a);
    area += across.length() / 2;
    volume += across.dotProduct(a - from) / 6;
  }
};

// Returns how far lines lie from the faces, or 0 if that is at most `most`. Measures to the exact faces as well as to
// their facets, because slivers and narrow gaps may have no facets.
double deviationOf(const std::vector<VxGiRecord>& lines, const Facets& facets, const VxDbEntity& entity, double most)
{
  const KelOwner<BODY> body = bodyOf(entity);
  const auto distanceTo = [&](const VxGePoint3d& place) {
    // The facets are asked first, and the exact faces only if those are too far away, because
    // nearly all of the work would otherwise go into points that are fine.
    double nearest = facets.distanceTo(place);
    if (nearest <= most)
      return 0.;
    for (const Topo::VxKelFace& face : Topo::VxKelBody(body.get()).getFaces())
    {
      double distance = 0;
      VxGePoint3d closest;
      if (VxModeler::Geom::distance(*face.entity(), place, distance, closest))
        nearest = std::min(nearest, distance);
    }
    return nearest;
  };
  double stray = 0;
  for (const VxGiRecord& line : lines)
  {
    const size_t count = line.points.size();
    if (count < 2)
      continue;
    // Tests the middles of three segments rather than the points themselves. With 9 points these
    // are the segments from 2, 4 and 6; with 2 points it is the only segment three times, because
    // the indexes are held back.
    for (const size_t i : {count / 4, count / 2, 3 * count / 4})
    {
      const VxGePoint3d &start = line.points[std::min(i, count - 2)], &end = line.points[std::min(i + 1, count - 1)];
      stray = std::max(stray, distanceTo(start + (end - start) * 0.5));
    }
  }
  return stray;
}

// True if each side of a triangle coincides with a side of another one that runs in the opposite direction.
bool isClosed(const std::vector<VxGePoint3d>& corners)
{
  using Place = std::array<double, 3>;
  // A side is stored with its smaller end first, and its direction is kept in the sign: from
  // (0,0,0) to (1,0,0) adds one, the way back takes one away. Coordinates are compared exactly, so
  // a shared corner must be written alike in each triangle. An empty list counts as closed.
  std::map<std::pair<Place, Place>, int> sides;
  for (size_t i = 0; i < corners.size(); ++i)
  {
    // The third corner of a triangle leads back to its first: 5 is followed by 3.
    const VxGePoint3d &from = corners[i], &to = corners[i % 3 == 2 ? i - 2 : i + 1];
    const Place a{from.x, from.y, from.z}, b{to.x, to.y, to.z};
    // Sides of no length have no direction and are skipped.
    if (a != b)
      a < b ? ++sides[{a, b}] : --sides[{b, a}];
  }
  return std::all_of(sides.begin(), sides.end(), [](const auto& side) { return side.second == 0; });
}

// Exports the solid as STL and adds the triangles. Returns what is wrong with the file, or null.
const char* addFile(const VxDb3dSolid& solid, double deviation, FacetSums& facets)
{
  // The process number in the name keeps runs at the same time from overwriting each other's file.
  const std::filesystem::path path =
    std::filesystem::temp_directory_path() / ("everywhere." + std::to_string(getpid()) + ".stl");
  if (solid.stlOut(vxFromUtf8(path.c_str()), true, deviation))
    return "no file";
  std::ifstream file(path);
  file.imbue(std::locale::classic());   // the host's may have a decimal comma
  std::vector<VxGePoint3d> corners;
  // Reads word by word and takes the three numbers after each "vertex". Normals and other words
  // are passed over. This needs the text form of STL, which the second argument above asks for.
  for (std::string word; file >> word;)
    if (VxGePoint3d corner; word == "vertex" && file >> corner.x >> corner.y >> corner.z)
      corners.push_back(corner);
  facets.from = corners.empty() ? facets.from : corners.front();   // the coordinates in a file may be shifted
  for (size_t i = 2; i < corners.size(); i += 3)
    facets.add(corners[i - 2], corners[i - 1], corners[i]);
  std::filesystem::remove(path);
  return isClosed(corners) ? nullptr : "file with gaps";
}

// Levels of checks for a body, with and without a search for faces that cross.
constexpr int kAll = 70, kAllButCrossings = 60;

std::string numberText(double value)
{
  char text[40];
  std::snprintf(text, sizeof text, "%.7g", value);
  return text;
}

VxDbHostApplicationServices& hostServices()
{
  return **VxDbHostApplicationServices::getRefPtr();
}

// `share` is relative to the larger of the two values, and `least` is added so that values near 0
// can be compared as well. With a share of 0.01 and a least of 0, 100 and 101 are close, because 1
// is below 1.01.
bool areClose(double one, double other, double share, double least)
{
  return std::abs(one - other) <= share * std::max(std::abs(one), std::abs(other)) + least;
}

}   // namespace

Stage::Stage(Choices choices, const VxGeMatrix3d& place, std::vector<VxGePoint3d> chosen)
  : m_choices(std::move(choices)), m_place(place), m_wanted(std::move(chosen)),
    m_drawingBefore(hostServices().workingDatabase())
{
  // The former working database has already been stored by the initializer above; setting the new
  // one first would lose it.
  hostServices().setWorkingDatabase(&m_drawing);
}

Stage::~Stage()
{
  // This happens before the members are destroyed, so the host isn't left with a working database
  // that is gone.
  hostServices().setWorkingDatabase(m_drawingBefore);
}

// --- choices

double Stage::number(double low, double high, double step)
{
  // The 1.5 counts both ends and makes up for rounding in the division. From 0.25 to 0.75 by 0.25
  // there are int(2 + 1.5) = 3 choices: 0.25, 0.5 and 0.75.
  return low + step * pick(int((high - low) / step + 1.5));
}

double Stage::shift(int reach)
{
  const int choice = pick(2 * reach + 1);   // 0 1 -1 2 -2 …
  // An odd choice goes up and an even one down: 3 gives 2, and 4 gives -2. Small choices thus stay
  // close to 0.
  return choice % 2 ? (choice + 1) / 2 : -choice / 2;
}

VxGePoint3d Stage::point(int reach)
{
  // Separate variables fix the order in which the three choices are used up.
  const double x = shift(reach), y = shift(reach), z = shift(reach);
  return {x, y, z};
}

VxGeVector3d Stage::direction()
{
  const VxGeVector3d directions[] = {{0, 0, 1}, {1, 0, 0}, {0, 1, 0}, {0, 0, -1}, {1, 1, 0}, {0, 1, 2}, {2, -1, 3}};
  return directions[pick(int(std::size(directions)))].normal();
}

VxGeVector3d Stage::about(const VxGeVector3d& axis) const
{
  // A mirrored place reverses the sense of rotation. Turning the axis round makes a positive angle
  // about it the mirror image of the same angle at the origin.
  return along(axis) * (m_place.det() < 0 ? -1 : 1);
}

// --- input

template<class Entity>
std::unique_ptr<Entity> Stage::placed(std::unique_ptr<Entity> entity) const
{
  // May be applied only once to an entity. That is why builders that use other builders call the
  // plain ones and place the finished result.
  entity->transformBy(m_place);
  return entity;
}

std::unique_ptr<VxDbCurve> Stage::outline(double height)
{
  return placed(flatOutline(height));
}

std::unique_ptr<VxDbCurve> Stage::flatOutline(double height)
{
  enum { rectangle, circle, ellipse, angle, slot, drop, leaf, wave, kinds };
  constexpr const char* names[] = {"rectangle", "circle", "ellipse", "angle", "slot", "drop", "leaf", "wave"};
  const int kind = pick(kinds);
  // Both sizes are chosen for each kind, though a circle and an ellipse ignore the depth.
  const double width = number(2, 10, 1), depth = number(1, 8, 1), x = width / 2, y = depth / 2;
  say("%s %g x %g", names[kind], width, depth);
  const VxGePoint3d middle(0, 0, height);
  const auto polyline = [&](std::initializer_list<VxGePoint3d> corners) {   // z is the bulge
    auto line = std::make_unique<VxDbPolyline>();
    for (const VxGePoint3d& corner : corners)
      line->addVertexAt(line->numVerts(), {corner.x, corner.y}, corner.z);
    line->setClosed(true);
    line->setElevation(height);
    return line;
  };
  switch (kind)
  {
  case rectangle: return polyline({{-x, -y, 0}, {x, -y, 0}, {x, y, 0}, {-x, y, 0}});
  case circle: return std::make_unique<VxDbCircle>(middle, up, x);
  case ellipse: return std::make_unique<VxDbEllipse>(middle, up, VxGeVector3d(x, 0, 0), 0.6);
  case angle: return polyline({{-x, -y, 0}, {x, -y, 0}, {x, 0, 0}, {0, 0, 0}, {0, y, 0}, {-x, y, 0}});
  // A bulge of 1 is a half circle, so the round ends add half the depth on each side: 6 x 2
  // becomes 8 long.
  case slot: return polyline({{-x, -y, 0}, {x, -y, 1}, {x, y, 0}, {-x, y, 1}});
  }
  // A drop has one corner, and so has a leaf, though its curve is periodic. A wave has none.
  VxGePoint3dArray points;
  const int count = kind == drop ? 6 : 8;
  for (int i = 0; i < count; ++i)
  {
    // The reach of a drop grows from 0.2 at its corner to 1.2 on the opposite side. The others
    // alternate between 1 and 0.7.
    const double turn = 2 * M_PI * i / count, reach = kind == drop ? std::sin(turn / 2) + 0.2 : i % 2 ? 0.7 : 1;
    points.append(middle + VxGeVector3d(x * std::cos(turn), y * std::sin(turn), 0) * reach);
  }
  if (kind == wave)
  {
    VxGeFitData data;
    data.points = points;
    data.periodic = true;
    return std::make_unique<VxDbSpline>(VxGeNurbCurve3d(data, 3));
  }
  // The first point is copied before it is appended, because the array may move its elements while
  // it grows. The repeated point closes the curve.
  points.append(VxGePoint3d(points.first()));
  auto spline = std::make_unique<VxDbSpline>(points);
  if (kind == leaf)
    spline->makePeriodic();
  return spline;
}

std::unique_ptr<VxDbCurve> Stage::path()
{
  return placed(plainPath());
}

std::unique_ptr<VxDbCurve> Stage::plainPath()
{
  constexpr const char* names[] = {"line", "bent line", "arc", "spline"};
  const int kind = pick(int(std::size(names)));
  const double height = number(4, 20, 2), aside = number(2, 12, 2);
  say("along a %s %g, %g", names[kind], height, aside);
  // All paths start at the origin and set off upwards, so a profile in the xy plane lies across
  // them. They stay in the xz plane.
  const VxGePoint3d start, corner(0, 0, height), end(aside, 0, height + aside);
  switch (kind)
  {
  case 0: return std::make_unique<VxDbLine>(start, corner);
  case 1: return std::make_unique<VxDb3dPolyline>(VxDb::kSimplePoly, pointsOf({start, corner, end}), false);
  // With y as its normal, the arc's angles count from -x towards z. It therefore starts at the
  // origin and ends at (height, 0, height).
  case 2: return std::make_unique<VxDbArc>(VxGePoint3d(height, 0, 0), VxGeVector3d::kYAxis, height, 0, M_PI_2);
  }
  return std::make_unique<VxDbSpline>(pointsOf({start, corner, end, end + up * height}), up, up);
}

std::unique_ptr<VxDbRegion> Stage::region()
{
  return placed(plainRegion());
}

std::unique_ptr<VxDbRegion> Stage::plainRegion()
{
  const std::unique_ptr<VxDbCurve> curve = flatOutline(0);
  VxArray<VxDbRegion*> regions;
  VxDbRegion::createFromCurves(listOf<VxDbEntity*>({curve.get()}), regions);
  if (regions.isEmpty() || !regions[0])
    complain("no region");
  // Returns an empty region after a failure, so callers need no test for null.
  return std::unique_ptr<VxDbRegion>(regions.isEmpty() || !regions[0] ? new VxDbRegion : regions[0]);
}

std::unique_ptr<VxDb3dSolid> Stage::shape()
{
  enum { block, column, cone, ball, wedge, pyramid, ring, extruded, revolved, kinds };
  constexpr const char* names[] = {"block",   "column", "cone",     "ball",    "wedge",
                                   "pyramid", "ring",   "extruded", "revolved"};
  const int kind = pick(kinds);
  // Three sizes are chosen whatever the kind, even if it uses only one of them.
  const double a = number(2, 12, 1), b = number(2, 12, 1), c = number(2, 12, 1);
  auto solid = std::make_unique<VxDb3dSolid>();
  say("%s %g %g %g", names[kind], a, b, c);
  int status = 0;
  switch (kind)
  {
  case block: status = solid->createBox(a, b, c); break;
  case column: status = solid->createFrustum(a, b / 2, b / 2, b / 2); break;
  // The top has a radius of 0 for c = 2 and of 2.5 for c = 12, so the cone can end in a point or
  // widen upwards.
  case cone: status = solid->createFrustum(a, b / 2, b / 2, c / 4 - 0.5); break;
  case ball: status = solid->createSphere(a / 2); break;
  case wedge: status = solid->createWedge(a, b, c); break;
  // Has 3 to 7 sides. For c = 7 there are 3 + 7 % 5 = 5 and the top is cut off; up to c = 6 it
  // ends in a point.
  case pyramid: status = solid->createPyramid(a, 3 + int(c) % 5, b / 2, c > 6 ? b / 4 : 0); break;
  // The tube is limited to a / 2, so it stays at least 1 smaller than the ring's radius and the
  // ring can't run into itself.
  case ring: status = solid->createTorus(a / 2 + 1, std::min(b / 4, a / 2)); break;
  case extruded: status = solid->extrude(plainRegion().get(), a, 0); break;
  case revolved: {
    const auto profile = plainRegion();
    // Moves the profile clear of the y axis, around which it is turned. The longest slot reaches 5
    // + 4 = 9 from its middle, so 10 is enough.
    profile->transformBy(VxGeMatrix3d::translation({10, 0, 0}));
    status = solid->revolve(profile.get(), {}, VxGeVector3d::kYAxis, c > 6 ? 2 * M_PI : c / 2);
  }
  }
  if (status)
    complain(std::string("no ") + names[kind]);
  return solid;
}

std::unique_ptr<VxDb3dSolid> Stage::shapeNear()
{
  auto solid = shape();
  const VxGePoint3d middle = point(6);
  constexpr const char* names[] = {"upright", "lying", "leaning"};
  const int pose = pick(3);
  say("%s at %g %g %g", names[pose], middle.x, middle.y, middle.z);
  // Turns first and moves afterwards, because the rotation is about the origin and would carry a
  // moved solid elsewhere.
  if (pose)
    solid->transformBy(VxGeMatrix3d::rotation(pose == 1 ? M_PI_2 : 0.5, VxGeVector3d::kXAxis));
  solid->transformBy(VxGeMatrix3d::translation(middle - VxGePoint3d()));
  return solid;
}

std::unique_ptr<VxDb3dSolid> Stage::tool()
{
  return placed(shapeNear());
}

std::unique_ptr<VxDb3dSolid> Stage::solid()
{
  auto solid = shape();
  for (int more = pick(3); more > 0; --more)
  {
    const int operation = pick(2) ? VxDb::kBoolUnite : VxDb::kBoolSubtract;
    say(operation == VxDb::kBoolUnite ? "with" : "without");
    const auto other = shapeNear();
    // A boolean that fails or leaves nothing is taken back without a complaint, since this only
    // prepares input. The solid then stays as it was before that step.
    const auto before = std::make_unique<VxDb3dSolid>();
    before->copyFrom(solid.get());
    if (solid->booleanOper(VxDb::BoolOperType(operation), other.get()) || solid->isNull())
      solid->copyFrom(before.get());
    else if (!measured(*solid).isSound)
      complain("input is not sound");
  }
  return placed(std::move(solid));
}

// A plate, a flange or an angle, a pipe or a hood, with holes, pockets, bosses and ribs, some of them in rows, and with
// rounded edges.
std::unique_ptr<VxDb3dSolid> Stage::part()
{
  enum { plate, flange, angle, pipe, hood, kinds };
  constexpr const char* names[] = {"plate", "flange", "angle", "pipe", "hood"};
  const int kind = pick(kinds);
  const double length = number(10, 18, 1), width = number(6, 14, 1), height = number(1, 6);
  say("%s %g %g %g", names[kind], length, width, height);
  auto solid = std::make_unique<VxDb3dSolid>();
  // For a round piece x is the diameter and y is ignored.
  const auto made = [](double x, double y, double z, bool isRound) {
    auto one = std::make_unique<VxDb3dSolid>();
    isRound ? one->createFrustum(z, x / 2, x / 2, x / 2) : one->createBox(x, y, z);
    return one;
  };
  // Works on a copy of the other solid and restores the earlier state if the boolean fails or
  // leaves nothing, so a feature that doesn't fit is simply missing.
  const auto join = [&](VxDb::BoolOperType operation, const VxDb3dSolid& other, const VxGeVector3d& at) {
    VxDb3dSolid tool, before;
    tool.copyFrom(&other);
    before.copyFrom(solid.get());
    tool.transformBy(VxGeMatrix3d::translation(at));
    if (solid->booleanOper(operation, &tool) || solid->isNull())
      solid->copyFrom(&before);
  };
  if (kind == pipe)
  {
    VxDbCircle profile({}, up, width / 5);
    VxDbSweepOptions options;
    solid->createSweptSolid(&profile, plainPath().get(), options);
  }
  else if (kind == hood)
  {
    VxDbCircle above({0, 0, height + 2}, up, width / 4);
    VxDbPolyline below;
    for (const VxGePoint2d& corner : {VxGePoint2d(-1, -1), {1, -1}, {1, 1}, {-1, 1}})
      below.addVertexAt(below.numVerts(), {corner.x * length / 3, corner.y * width / 3});
    below.setClosed(true);
    VxArray<VxDbEntity*> sections = listOf<VxDbEntity*>({&below, &above}), guides;
    VxDbLoftOptions options;
    solid->createLoftedSolid(sections, guides, nullptr, options);
  }
  else
    solid->copyFrom(made(length, width, height, kind == flange).get());
  // The width across which the ring of holes is spread. For a flange of 10, the holes lie 4 from
  // the middle and have a radius of at most 0.75, which keeps them inside the rim at 5.
  const double reach = kind == flange ? length : width;
  // Stands flush with the end and the underside of the plate: for a height of 2, its middle is at
  // 3 and it runs from -1 to 7.
  if (kind == angle)
    join(VxDb::kBoolUnite, *made(1.5, width, 8, false), {-length / 2 + 0.75, 0, 4 - height / 2});
  for (int features = pick(5); features > 0; --features)
  {
    // These names hide those of the part in the loop, so whatever depends on the kind of part has
    // to be settled before it.
    enum { holes, pocket, boss, rib, ring, kinds };
    constexpr const char* names[] = {"holes", "pocket", "boss", "rib", "holes around"};
    const int kind = pick(kinds);
    const double size = number(0.5, 3), x = shift(4), y = shift(3);
    say("%s %g at %g %g", names[kind], size, x, y);
    switch (kind)
    {
    case holes:
      // Two rows of two, 6 apart in x and 5 in y: the first is at (-3, -2.5) from the chosen point
      // and the last at (3, 2.5). A length of 30 takes them through the plate.
      for (int i = 0; i < 4; ++i)
        join(VxDb::kBoolSubtract, *made(size, size, 30, true), {x + (i % 2 - 0.5) * 6, y + (i / 2 - 0.5) * 5, 0});
      break;
    case ring:
      for (int i = 0; i < 6; ++i)
        join(VxDb::kBoolSubtract, *made(size / 2, size / 2, 30, true),
             {0.4 * reach * std::cos(M_PI * i / 3), 0.4 * reach * std::sin(M_PI * i / 3), 0});
      break;
    // Cuts from a tenth of the height above the middle to beyond the top. For a height of 5 it
    // starts at 0.5 and leaves 3 below it.
    case pocket: join(VxDb::kBoolSubtract, *made(2 * size, 1.5 * size, height, pick(2)), {x, y, 0.6 * height}); break;
    // A boss and a rib both begin 0.5 below the top of the plate, so that they overlap it instead
    // of only touching it.
    case boss: join(VxDb::kBoolUnite, *made(size + 1, size + 1, 3, pick(2)), {x, y, height / 2 + 1}); break;
    case rib: join(VxDb::kBoolUnite, *made(0.5, width * 0.8, size + 1, false), {x, 0, height / 2 + size / 2}); break;
    }
  }
  if (pick(2) && !solid->isNull())   // it is null if a pipe is too wide for a sharp bend
  {
    const double radius = number(0.25, 0.75, 0.25);
    say("rounded by %g", radius);
    for (int i = 1 + pick(4); i > 0; --i)
    {
      Parts edge;
      // The body is fetched anew each time, because a rounded edge changes the numbers of the
      // others. The plain number will do here, since the solid isn't placed yet and is built alike
      // for each place. An edge that can't be rounded is left as it is.
      const KelOwner<BODY> body = bodyOf(*solid);
      edge.add(VxDbSubentId(VxDb::kEdgeSubentType, 1 + pick(int(Topo::VxKelBody(body.get()).getEdges().size()))));
      solid->filletEdges(edge, listOf({radius}), VxArray<double>(), VxArray<double>());
    }
  }
  return placed(std::move(solid));
}

std::unique_ptr<VxDbSurface> Stage::surface()
{
  enum { flat, extruded, revolved, open, kinds };
  const int kind = pick(kinds);
  VxDbSurface* made = nullptr;
  if (kind == flat)
  {
    say("flat");
    VxDbSurface::createFrom(flatOutline(0).get(), made);
  }
  else if (kind == extruded || kind == revolved)
  {
    const auto curve = plainPath();
    VxDb3dProfile profile(curve.get());
    if (kind == extruded)
    {
      const double width = number(2, 10, 1);
      say("drawn out by %g", width);
      VxDbSweepOptions options;
      VxDbExtrudedSurface* surface = nullptr;
      // The path lies in the xz plane, so drawing it out along y is straight across it.
      VxDbSurface::createExtrudedSurface(&profile, VxGeVector3d::kYAxis * width, options, surface);
      made = surface;
    }
    else
    {
      const double distance = number(2, 10, 1), angle = number(1, 6, 1);
      say("turned by %g at a distance of %g", angle, distance);
      VxDbRevolveOptions options;
      VxDbRevolvedSurface* surface = nullptr;
      // The axis is parallel to z on the far side of the path, at least 2 away from its start. The
      // angle is in radians and at most 6, a little less than a whole turn.
      VxDbSurface::createRevolvedSurface(&profile, {-distance, 0, 0}, up, angle, 0, options, surface);
      made = surface;
    }
  }
  else
    return openShell();
  if (!made)
    complain("no surface");
  return placed(std::unique_ptr<VxDbSurface>(made ? made : new VxDbSurface));
}

std::unique_ptr<VxDbSurface> Stage::openShell()
{
  return placed(plainShell());
}

// Returns a surface that consists of all faces of a solid but one.
std::unique_ptr<VxDbSurface> Stage::plainShell()
{
  const auto solid = shape();
  KelOwner<BODY> body = bodyOf(*solid);
  std::vector<FACE*> faces;
  // These pointers lead into `body`, which has to live until the new sheet has been made from
  // them.
  for (const Topo::VxKelFace& face : Topo::VxKelBody(body.get()).getFaces())
    faces.push_back(face.entity());
  // A solid with a single face, such as a ball, keeps it, because nothing would be left otherwise.
  if (faces.size() > 1)
    faces.erase(faces.begin() + pick(int(faces.size())));
  BODY* sheet = nullptr;
  VxModeler::VxApp::createBodyFromFaces(sheet, faces.data(), faces.size());
  say("open");
  auto made = std::make_unique<VxDbSurface>();
  made->setKELBody(sheet);
  return made;
}

// Returns the faces or edges sorted by their position, because their order in the body may differ from place to place.
Stage::PlacedParts Stage::allParts(VxDbEntity& entity, int type, Int64 besideEdge) const
{
  const KelOwner<BODY> body = bodyOf(entity);
  const Topo::VxKelBody view(body.get());
  // Positions are taken back to the origin, so that order and comparisons don't depend on the
  // place.
  const VxGeMatrix3d back = m_place.inverse();
  const std::vector<Topo::VxKelEdge> edges = view.getEdges();
  struct Sized
  {
    VxGePoint3d middle;
    VxDbSubentId id;
    double hollow = 0;   // distance of a face from its centroid, which several faces around one axis may share

    auto order() const
    {
      // Rounds to thousandths, so that tiny errors from the place don't decide the order. Two
      // round faces of radius 2 and 3 about one axis may share their centroid, and then the last
      // value sorts them.
      const auto rounded = [](double value) { return std::round(value * 1e3); };
      return std::tuple(rounded(middle.z), rounded(middle.x), rounded(middle.y), rounded(hollow));
    }
  };
  std::vector<Sized> found;
  Int64 index = 0;
  if (type == VxDb::kEdgeSubentType)
    for (const Topo::VxKelEdge& edge : edges)
      found.push_back({back * edge.getMidPoint(), VxDbSubentId(type, ++index)});
  else
    for (const Topo::VxKelFace& face : view.getFaces())
    {
      // Counts faces that are skipped as well, because the id has to be the face's number in the
      // whole body, starting from 1. An edge number of 0 means that no face is skipped.
      ++index;
      if (besideEdge && edges[size_t(besideEdge - 1)].getCoedge(face).isNull())
        continue;
      VxGePoint3d middle, closest;
      double hollow = 0;
      VxModeler::Analyze::centroid(face.entity(), middle, 1e-6);
      VxModeler::Geom::distance(*face.entity(), middle, hollow, closest);
      // The centroid is moved back by the matrix, but a distance has to be divided by the scale.
      found.push_back({back * middle, VxDbSubentId(type, index), hollow / m_place.scale()});
    }
  std::stable_sort(found.begin(), found.end(), [](const Sized& a, const Sized& b) { return a.order() < b.order(); });
  PlacedParts parts;
  for (const Sized& part : found)
    parts.emplace_back(part.middle, part.id);
  return parts;
}

// Finds a part again by its position at the origin after its number may have changed. Returns an
// empty id if the entity can't be opened or nothing lies within 0.0001 of the position.
VxDbSubentId Stage::partAt(const VxDbObjectId& entity, int type, const VxGePoint3d& middle) const
{
  if (const VxDbObjectPointer<VxDbEntity> opened(entity); opened)
    for (const auto& [place, id] : allParts(*opened.object(), type))
      if (place.distanceTo(middle) < 1e-4)
        return id;
  return VxDbSubentId();
}

// Takes its own copy of the list and removes what it has chosen, so no part comes twice and the
// caller's list stays whole. If the list runs out, fewer parts are returned.
Parts Stage::choose(PlacedParts from, int count)
{
  Parts parts;
  for (; count > 0 && !from.empty(); --count)
  {
    // The pick is made even if a wanted position overrules it below, so that the following choices
    // stay in step with the run at the origin.
    auto chosen = from.begin() + pick(int(from.size()));
    // An edge may have another parametrisation at this place, and so another midpoint and rank. Then take the one that
    // is nearest to the choice at the origin.
    if (m_chosen.size() < m_wanted.size() && chosen->first.distanceTo(m_wanted[m_chosen.size()]) > 1e-4)
      chosen = std::min_element(from.begin(), from.end(), [&](const auto& a, const auto& b) {
        const VxGePoint3d& wanted = m_wanted[m_chosen.size()];
        // The margin lets the earlier one win if two are equally near, whatever the rounding.
        return a.first.distanceTo(wanted) < b.first.distanceTo(wanted) - 1e-9;
      });
    const auto& [middle, id] = *chosen;
    m_chosen.push_back(middle);
    const auto rounded = [](double value) { return std::round(value * 100) / 100 + 0.0; };   // without -0
    say("%s at %g %g %g", id.type() == VxDb::kFaceSubentType ? "face" : "edge", rounded(middle.x), rounded(middle.y),
        rounded(middle.z));
    parts.add(id);
    // Has to come last, because `middle` and `id` refer to the element that is erased.
    from.erase(chosen);
  }
  return parts;
}

Parts Stage::faces(VxDbEntity& entity, int count)
{
  return choose(allParts(entity, VxDb::kFaceSubentType), count);
}

Parts Stage::flatFace(VxDbEntity& entity, bool isUpright)
{
  const KelOwner<BODY> body = bodyOf(entity);
  // This copy of the body and the one inside allParts() must list the faces in the same order,
  // because numbers from there are looked up here.
  const std::vector<Topo::VxKelFace> faces = Topo::VxKelBody(body.get()).getFaces();
  PlacedParts parts = allParts(entity, VxDb::kFaceSubentType);
  const auto isOther = [&](const auto& part) {
    VxGeVector3d normal;
    // A face is upright if its normal is at right angles to the z axis as the place has turned it.
    return !faces[size_t(part.second.index() - 1)].isPlanar(nullptr, &normal) ||
           (isUpright && !normal.isPerpendicularTo(along(VxGeVector3d::kZAxis)));
  };
  parts.erase(std::remove_if(parts.begin(), parts.end(), isOther), parts.end());
  return choose(parts, 1);
}

Parts Stage::faceBeside(VxDbEntity& entity, const VxDbSubentId& edge)
{
  return choose(allParts(entity, VxDb::kFaceSubentType, edge.index()), 1);
}

Parts Stage::edges(VxDbEntity& entity, int count)
{
  return choose(allParts(entity, VxDb::kEdgeSubentType), count);
}

// Sorts out edges by the number of faces that meet there: 2 inside a sheet and 1 at its border. A
// box without one face has 8 of the first kind and 4 of the second.
Stage::PlacedParts Stage::edgesBetween(VxDbEntity& sheet, size_t faces) const
{
  const KelOwner<BODY> body = bodyOf(sheet);
  const std::vector<Topo::VxKelEdge> edges = Topo::VxKelBody(body.get()).getEdges();
  PlacedParts parts = allParts(sheet, VxDb::kEdgeSubentType);
  parts.erase(
    std::remove_if(parts.begin(), parts.end(),
                   [&](const auto& part) { return edges[size_t(part.second.index() - 1)].getFaces().size() != faces; }),
    parts.end());
  return parts;
}

Parts Stage::innerEdges(VxDbEntity& sheet, int count)
{
  return choose(edgesBetween(sheet, 2), count);
}

Parts Stage::borderEdges(VxDbEntity& sheet, int count)
{
  return choose(edgesBetween(sheet, 1), count);
}

// Chooses one border edge and adds those connected to it, so a sheet with several holes gives the
// border of only one.
Parts Stage::border(VxDbEntity& sheet)
{
  PlacedParts left = edgesBetween(sheet, 1);
  Parts border = choose(left, 1);
  const KelOwner<BODY> body = bodyOf(sheet);
  const std::vector<Topo::VxKelEdge> edges = Topo::VxKelBody(body.get()).getEdges();
  const auto edgeOf = [&](const VxDbSubentId& id) { return edges[size_t(id.index() - 1)]; };
  std::vector<VxDbSubentId> chain;
  // Without border edges nothing has been chosen, and there is no first edge to start from.
  if (!left.empty())
    chain.push_back(border.first());
  const auto isInChain = [&](const VxDbSubentId& id) {
    return std::find(chain.begin(), chain.end(), id) != chain.end();
  };
  // The chain grows while it is walked through, hence the index instead of iterators. It ends when
  // no edge has brought in a new one. The chosen edge is still in `left`, and the test for the
  // chain keeps it from being added again.
  for (size_t i = 0; i < chain.size(); ++i)
    for (const auto& [middle, id] : left)
      for (const VxGePoint3d& end : {edgeOf(id).getStartPoint(), edgeOf(id).getEndPoint()})
        if (!isInChain(id) && (end.distanceTo(edgeOf(chain[i]).getStartPoint()) < length(1e-6) ||
                               end.distanceTo(edgeOf(chain[i]).getEndPoint()) < length(1e-6)))
        {
          chain.push_back(id);
          border.add(id);
        }
  return border;
}

VxDbObjectId Stage::post(std::unique_ptr<VxDbEntity> entity)
{
  VxDbEntity* const posted = entity.release();
  vxdbPostToDb(posted, &m_drawing);
  const VxDbObjectId id = posted->objectId();
  // The drawing owns the entity from here on. It has to be closed, or it couldn't be opened again
  // through its id.
  posted->close();
  return id;
}

// --- the operation and its results

ErrorStatus Stage::attempt(std::initializer_list<VxDbEntity*> entities, const std::function<ErrorStatus()>& operation)
{
  std::vector<Measures> before;
  for (const VxDbEntity* entity : entities)
  {
    // Measured before the operation, because a refused one must leave its input as it was. A
    // successful one may change it.
    before.push_back(measured(*entity));
    m_given.add(before.back());
  }
  const ErrorStatus status = operation();
  // The first failure stays, even if later attempts succeed.
  m_status = m_status ? m_status : int(status);
  size_t i = 0;
  // The index moves on for each entity, whether or not the operation was refused.
  for (const VxDbEntity* entity : entities)
    if (const Measures& was = before[i++]; status)
      if (const std::string difference = differenceOf(measured(*entity), was); !difference.empty())
        complain("changed although refused: " + difference);
  return status;
}

void Stage::keep(const VxDbEntity* entity)
{
  // A failed operation may have made nothing, so null is accepted and adds nothing.
  if (!entity)
    return;
  const Measures measures = measured(*entity);
  examine(*entity, measures);
  m_results.add(measures);
}

void Stage::keepFitted(const VxDbEntity* entity)
{
  // The mark applies to the sum of all results, which differenceOf() then compares 30 times less
  // strictly.
  m_results.isFitted = true;
  keep(entity);
}

// Takes over the entities: they are deleted after the check, and the list is emptied so that
// nobody deletes them again.
void Stage::keep(VxArray<VxDbEntity*>& entities)
{
  for (const VxDbEntity* entity : entities)
  {
    keep(entity);
    delete entity;
  }
  entities.removeAll();
}

void Stage::keep(const VxDbObjectId& id)
{
  if (const VxDbObjectPointer<VxDbEntity> entity(id); entity)
    keep(entity.object());
}

double Stage::size()
{
  Measures all = m_results;
  // Without results, the input and whatever is in the drawing give the size instead. Adding area
  // and length has no geometric meaning, but the sum is 0 only if there is neither.
  if (all.area + all.length == 0)
  {
    all = m_given;
    for (const VxDbObjectId& id : entitiesIn(m_drawing))
      all.add(measured(*VxDbObjectPointer<VxDbEntity>(id).object()));
  }
  return all.area + all.length;
}

void Stage::expect(const char* what, double found, double wanted, double share)
{
  // The share also serves as an absolute tolerance, so a wanted value of 0 can be met.
  if (!areClose(found, wanted, share, share))
    complain(std::string(what) + ' ' + numberText(found) + " instead of " + numberText(wanted));
}

bool Stage::hasHistoryThroughRelease(const VxDbObjectId& solid, int version)
{
  const std::filesystem::path path =
    std::filesystem::temp_directory_path() / ("everywhere." + std::to_string(getpid()) + ".dwg");
  VxDbDatabase read(false);
  const bool isRead = !throughFile(m_drawing, vxFromUtf8(path.c_str()), false, read, version);
  std::filesystem::remove(path);
  VxDbObjectId id;
  // The handle is kept in the file, while the object id belongs to the old database. If nothing is
  // found, the id stays null and the answer is no.
  read.getVxDbObjectId(id, false, solid.handle());
  const VxDbObjectPointer<VxDb3dSolid> again(id);
  return isRead && again && again->recordHistory();
}

void Stage::say(const char* format, ...)
{
  // Longer texts are cut off at 199 characters.
  char text[200];
  va_list values;
  va_start(values, format);
  std::vsnprintf(text, sizeof text, format, values);
  va_end(values);
  m_story += (m_story.empty() ? "" : ", ") + std::string(text);
}

void Stage::complain(const std::string& what)
{
  // Later complaints are dropped, since they often only follow from the first.
  if (m_complaint.empty())
    m_complaint = what;
}

// Measures the entity and takes the scale out again. At a scale of 2, a unit cube has an area of
// 24 and a volume of 8; divided by 4 and 8 these become 6 and 1. Curves have only a length, and
// the function ends early for them.
Measures Stage::measured(const VxDbEntity& entity) const
{
  Measures measures;
  const double size = m_place.scale();
  if (const auto* const curve = VxDbCurve::cast(&entity))
    measures.length = lengthOf(*curve) / size;
  const KelOwner<BODY> body = bodyOf(entity);
  if (!body)
    return measures;
  BODY* const bodies[] = {body.get()};
  VxGePoint3d centroid;
  VxGeVector3d moments, products, principalMoments, axes[3];
  measures.faces = facesOf(*body, size);
  measures.bodies = measures.faces > 0;
  // The check of the body runs only if its mass properties could be found. If either fails, the
  // entity is not sound.
  measures.isSound = VxModeler::Analyze::massProps(bodies, 1, measures.area, measures.volume, centroid, moments,
                                                   products, principalMoments, axes, 1e-6) &&
                     VxModeler::Repair::checkEntity(body.get(), m_facesMayCross ? kAllButCrossings : kAll);
  const VxGePoint3d middle = m_place.inverse() * centroid;
  measures.area /= size * size;
  measures.volume /= size * size * size;
  // A centroid can't be added to another one, but centroids times weights can, so add() is able to
  // sum up several entities.
  measures.moment = (middle - VxGePoint3d()) * measures.weight();
  return measures;
}

// Compares the picture, the extents and the exported file of an entity with its exact measures. Facets of curved faces
// are a little smaller than the faces.
void Stage::examine(const VxDbEntity& entity, const Measures& measures)
{
  if (measures.faces == 0)
    return;
  if (!measures.isSound)
    complain("not sound");
  constexpr double kLeast = 0.02;   // tiny bodies may have coarse facets
  // Largest deviation of the facets. All around a disk, two thirds of it are lost.
  constexpr double kFileChord = 0.01;
  const double size = m_place.scale();
  const bool isSolid = VxDb3dSolid::cast(&entity);
  const auto compare = [&](const char* what, const FacetSums& facets, double share) {
    const double area = facets.area / (size * size), volume = facets.volume / (size * size * size);
    if (!areClose(area, measures.area, share, kLeast))
      complain(what + (" with area " + numberText(area)) + " instead of " + numberText(measures.area));
    else if (isSolid && !areClose(volume, measures.volume, 2 * share, share * measures.area + kLeast))
      complain(what + (" with volume " + numberText(volume)) + " instead of " + numberText(measures.volume));
  };
  const std::vector<Triangle> triangles = pictureOf(entity);
  FacetSums picture{at({})};
  for (const auto& [a, b, c] : triangles)
    picture.add(a, b, c);
  compare("picture", picture, 0.04);
  // Facets cut off a little of curved faces, and a sliver may be too thin to have any. So the lines count as well.
  VxDbExtents drawn = picture.extents, extents;
  VxGiRecorder lines;
  lines.database(&m_drawing).regenType(VxGi::kWireframe).draw(const_cast<VxDbEntity*>(&entity));
  for (const VxGiRecord& record : lines.visible())
    for (const VxGePoint3d& point : record.points)
      drawn.addPoint(point);
  if (const_cast<VxDbEntity&>(entity).getGeomExtents(extents))
    complain("no extents");
  const double wide = (extents.maxPoint() - extents.minPoint()).length();
  // Lines may stray by 0.4 percent of the diagonal. This is compared in the units of the drawing,
  // and only the message is scaled back.
  if (const double stray = deviationOf(lines.visible(), Facets(triangles), entity, 0.004 * wide); stray > 0.004 * wide)
    complain("a line is drawn " + numberText(stray / size) + " beside the faces");
  // Gaps are positive where the extents reach further than what is drawn. They may do so by 5
  // percent of the diagonal, for instance 1 for 20, but the drawing may hardly stick out of them.
  const VxGeVector3d below = (drawn.minPoint() - extents.minPoint()) / size,
                     above = (extents.maxPoint() - drawn.maxPoint()) / size;
  const double most = 0.05 * wide / size;
  for (const double gap : {below.x, below.y, below.z, above.x, above.y, above.z})
    if (gap < -0.001 || gap > most)
      complain("extents are off by " + numberText(gap));
  if (!isSolid)
    return;
  FacetSums file{at({})};
  if (const char* const fault = addFile(*VxDb3dSolid::cast(&entity), length(kFileChord), file))
    complain(fault);
  // Small bodies get a larger share, because the same chord costs them more: 0.05 for an area of
  // 1, but 0.01 from an area of 25 on.
  compare("file", file, std::max(0.01, 5 * kFileChord / std::sqrt(measures.area)));
}

std::vector<Triangle> Stage::pictureOf(const VxDbEntity& entity)
{
  std::vector<Triangle> triangles;
  VxGiRecorder picture;
  picture.database(&m_drawing).regenType(VxGi::kShaded).draw(const_cast<VxDbEntity*>(&entity));
  for (const VxGiRecord& record : picture.visible())
    if (record.kind == VxGiRecord::Shell)
      for (size_t i = 0; i < record.faceList.size(); i += size_t(std::abs(record.faceList[i])) + 1)
      {
        const auto corner = [&](int k) { return record.points[size_t(record.faceList[i + 1 + size_t(k)])]; };
        for (int k = 2; k < record.faceList[i]; ++k)
          triangles.push_back({corner(0), corner(k - 1), corner(k)});
      }
  return triangles;
}

// Returns the facets as they would lie at the origin, unlike pictureOf(), which leaves them in
// place.
Facets Stage::facetsOf(const VxDbEntity& entity)
{
  std::vector<Triangle> triangles = pictureOf(entity);
  const VxGeMatrix3d back = m_place.inverse();
  for (Triangle& triangle : triangles)
  {
    for (VxGePoint3d& corner : triangle)
      corner = back * corner;
    if (back.det() < 0)
      std::swap(triangle[1], triangle[2]);   // so that the normal still points outwards
  }
  return Facets(std::move(triangles));
}

Facets Stage::fineFacetsOf(const VxDbEntity& entity)
{
  constexpr double kFine = 4;
  // The resolution belongs to the drawing and would affect later pictures, so it is put back.
  const double usual = m_drawing.facetres();
  m_drawing.setFacetres(kFine);
  Facets facets = facetsOf(entity);
  m_drawing.setFacetres(usual);
  return facets;
}

// --- measures

void Measures::add(const Measures& other)
{
  bodies += other.bodies;
  faces += other.faces;
  length += other.length;
  area += other.area;
  volume += other.volume;
  moment += other.moment;
  // One unsound part makes the whole sum unsound. The mark for fitted results isn't taken over
  // from the other one.
  isSound = isSound && other.isSound;
}

// Returns the first difference in the order of the rows, or an empty text if there is none. Only
// the mark for fitted results in the first argument loosens the tolerance. Counts and soundness
// have a tolerance of 0 and must be equal.
std::string differenceOf(const Measures& measures, const Measures& expected)
{
  const double share = (measures.isFitted ? 30 : 1) * kShare;
  const struct
  {
    const char* name;
    double found, wanted, least;
  } rows[] = {
    {"volume", measures.volume, expected.volume, share},
    {"area", measures.area, expected.area, share},
    {"length", measures.length, expected.length, kLineShare},
    {"faces", double(measures.faces), double(expected.faces), 0},
    {"bodies", double(measures.bodies), double(expected.bodies), 0},
    {"soundness", double(measures.isSound), double(expected.isSound), 0},
  };
  for (const auto& row : rows)
    if (!areClose(row.found, row.wanted, row.least, row.least))
      return std::string(row.name) + ' ' + numberText(row.found) + " instead of " + numberText(row.wanted);
  // A moment grows with the weight, and so does its tolerance: for weights above 1, the same shift
  // of the centroid is allowed whatever the weight. The 1 keeps the tolerance from vanishing for
  // tiny entities.
  const double aside = (measures.moment - expected.moment).length();
  return aside > 30 * share * std::max(1., std::max(measures.weight(), expected.weight())) ? "another place" : "";
}

// Runs a change as a command of its own: the drawing is the working database meanwhile, and
// everything done belongs to one undo group. The former working database is put back afterwards,
// so commands can alternate between drawings.
void command(VxDbDatabase& drawing, const Change& change)
{
  VxDbHostApplicationServices& host = **VxDbHostApplicationServices::getRefPtr();
  VxDbDatabase* const before = host.workingDatabase();
  host.setWorkingDatabase(&drawing);
  vxdbBeginUndoGroup(&drawing);
  change(drawing);
  vxdbEndUndoGroup(&drawing);
  host.setWorkingDatabase(before);
}
