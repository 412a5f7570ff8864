// Cuts piles by planes and checks the halves. The expected results follow from the whole part and the plane alone.
#include "piles.h"

#include "boolean/cuts.h"
#include "boolean/planeSides.h"
#include "guarded.h"
#include "planar.h"
#include "shape/shapes.h"
#include "shape/soundness.h"
#include "tolerances.h"

#include <TopoDS.hxx>
#include <gp_Pln.hxx>

#include <algorithm>
#include <array>
#include <cmath>
#include <sstream>

namespace kel::test {
namespace {

// Coordinates along x, y and z at which a step has faces, axes or tangent planes.
using Marks = std::array<std::vector<double>, 3>;

// Boxes and wedges start at their place, balls and rings are centred on it, and the other kinds
// start there along their axis but are centred across it. The marks serve both the test planes and
// the placing of later steps in randomPart.
void addMarks(const PileStep& step, Marks& marks)
{
  const auto add = [&](int axis, std::initializer_list<double> distances) {
    for (const double distance : distances)
      marks[size_t(axis)].push_back(step.place[axis] + distance);
  };
  const double* const size = step.size;
  for (int axis = 0; axis < 3; ++axis)
    switch (step.kind)
    {
    case PileStep::box:
    case PileStep::wedge: add(axis, {0, size[axis]}); break;
    case PileStep::ball: add(axis, {-size[0], 0, size[0]}); break;
    case PileStep::ring:
      // A ring of radius 10 with a tube of radius 2, placed at 0, gives -2, 0, 2 along its axis
      // and -12, -8, 0, 8, 12 across it.
      if (const double wide = size[0] + size[1], narrow = size[0] - size[1]; axis == step.axis)
        add(axis, {-size[1], 0, size[1]});
      else
        add(axis, {-wide, -narrow, 0, narrow, wide});
      break;
    default:
      // Column, cone and loft end here. A column has its height in size[1], the other two in
      // size[2], because size[1] is their second radius.
      const bool isColumn = step.kind == PileStep::column;
      if (axis == step.axis)
        add(axis, {0, size[isColumn ? 1 : 2]});
      else
        add(axis, {-size[0], 0, size[0]});
      if (axis != step.axis && !isColumn)
        add(axis, {-size[1], size[1]});
    }
}

std::vector<gp_Pln> planesAlong(const Pile& pile)
{
  std::vector<gp_Pln> planes;
  Marks marks;
  for (const PileStep& step : pile)
  {
    addMarks(step, marks);
    const gp_Pnt place(step.place[0], step.place[1], step.place[2]);
    // The slope falls from size[2] at x = 0 to 0 at x = size[0]. With 3 and 4 the normal is (3, 0,
    // 4), and both (0, 0, 3) and (4, 0, 0) give the product 12 with it.
    if (step.kind == PileStep::wedge)
      planes.emplace_back(place.Translated({0, 0, step.size[2]}), gp_Dir(step.size[2], 0, step.size[0]));
    else if (step.kind == PileStep::column)   // a diagonal plane through its axis
      planes.emplace_back(place, gp_Dir(step.axis != 0, step.axis != 1, step.axis == 2 ? 0 : 1));
  }
  for (int axis = 0; axis < 3; ++axis)
  {
    std::vector<double>& all = marks[size_t(axis)];
    std::sort(all.begin(), all.end());
    all.erase(std::unique(all.begin(), all.end()), all.end());
    gp_XYZ along;
    along.SetCoord(axis + 1, 1);
    for (const double mark : all)
      planes.emplace_back(gp_Pnt(along * mark), gp_Dir(along));
  }
  return planes;
}

// Sums the flat faces that lie in the plane, whichever way they face. A face counts if it is
// parallel and reaches less than aside from the plane on both sides.
double areaIn(const gp_Pln& plane, const TopoDS_Shape& shape, double aside)
{
  double area = 0;
  for (const TopoDS_Shape& face : entitiesOf(shape, TopAbs_FACE))
    if (const std::optional<gp_Pln> own = planeOf(TopoDS::Face(face));
        own && own->Axis().IsParallel(plane.Axis(), kParallel))
      if (const Reach reach = reachFromPlane(plane, face); std::max(reach.behind, reach.before) < aside)
        area += areaOf(face);
  return area;
}

std::string faultOfCut(const TopoDS_Shape& body, double volume, double area, const gp_Pln& plane)
{
  // A plane that touches round faces may have to be moved slightly before the engine can cut with it.
  constexpr double kAsideShare = 1e-6;
  const double aside = kJoinGap + kAsideShare * sizeOf(body);
  std::ostringstream fault;
  Halves halves;
  const Outcome cut = guarded("slice", [&] {
    halves = cutByPlane(body, plane);
    return halves.front;
  });
  // The section is computed apart from the cut, so its area can be held against the faces that the
  // cut left in the plane.
  const Outcome section = guarded("section", [&] { return combine(Combine::intersect, unboundedFace(plane), body); });
  if (cut.status != Velt::Ok || section.status != Velt::Ok)
    return "refused: " + (cut.status != Velt::Ok ? cut.why : "section, " + section.why);

  const TopoDS_Shape &front = halves.front.shape, &back = halves.back.shape;
  const Reach reach = reachFromPlane(plane, body);
  // The back half must have faces exactly when the body reaches more than aside to both sides. If
  // the plane only touches or misses the body, the front alone must have the full volume.
  const bool isAcross = std::min(reach.behind, reach.before) > aside, isCut = hasEntities(back, TopAbs_FACE);
  if (isAcross != isCut)
    return isCut ? "cut where it ends" : "left whole";
  const double parts = volumeOf(front) + (isCut ? volumeOf(back) : 0);
  if (std::abs(parts - volume) > 1e-6 * volume)
    fault << "halves of " << parts << " instead of " << volume;
  else if (isCut && (reachFromPlane(plane, front).behind > aside || reachFromPlane(plane, back).before > aside))
    fault << "a half on both sides";
  else if (const std::string flaw = flawOf(front, {body}) + (isCut ? flawOf(back, {body}) : ""); !flaw.empty())
    fault << "a half is not sound: " << flaw;
  else
  {
    // The cut adds the same area to both halves. All other faces in the plane belong to the part itself.
    const double added = isCut ? (areaOf(front) + areaOf(back) - area) / 2 : 0,
                 common = areaIn(plane, front, aside) + (isCut ? areaIn(plane, back, aside) : 0) - added;
    // A cube of side 2 cut in the middle has area 24 and halves of 16 each, so added is (32 - 24)
    // / 2 = 4. The halves have 4 + 4 in the plane, and common is 8 - 4 = 4, the section area. The
    // + 1 keeps a tolerance when common is 0.
    if (std::abs(areaOf(section.shape) - common) > 1e-5 * (common + 1))
      fault << "section of " << areaOf(section.shape) << " instead of " << common;
  }
  return fault.str();
}

}   // namespace

Pile randomPart(std::mt19937& random)
{
  const auto pick = [&](int low, int high) { return low + int(random() % unsigned(high - low + 1)); };
  constexpr double kGrid = 5, kFineGrid = 2.5;
  Pile pile;
  Marks marks;
  for (int steps = pick(2, 5); steps > 0; --steps)
  {
    PileStep step{};
    const bool isFirst = pile.empty(), isApart = !isFirst && pick(0, 9) == 0;
    // A step that stands apart is always added, since a cut there would meet nothing. Each draw
    // shifts those after it, so a changed order of picks gives other parts for the same seed.
    step.operation = isFirst || isApart || pick(0, 1) ? '+' : '-';
    constexpr PileStep::Kind kKinds[] = {PileStep::box,    PileStep::box,  PileStep::column, PileStep::column,
                                         PileStep::column, PileStep::cone, PileStep::ring,   PileStep::wedge,
                                         PileStep::loft,   PileStep::ball};
    step.kind = kKinds[pick(0, int(std::size(kKinds)) - 1)];
    step.axis = isFirst || pick(0, 1) ? 2 : pick(0, 1);
    const auto length = [&](int most) { return isFirst ? kGrid * pick(4, 2 * most) : kFineGrid * pick(1, 2 * most); };
    for (double& size : step.size)
      size = length(step.kind == PileStep::box || step.kind == PileStep::wedge ? 8 : 4);
    // The tube of a ring stays thinner than half the ring radius, so the hole remains open. A
    // radius of 2.5 allows at most (2.5 - 1.25) / 2 = 0.625.
    if (step.kind == PileStep::column)
      step.size[1] = length(10);
    else if (step.kind == PileStep::ring)
      step.size[1] = std::min(step.size[1], step.size[0] - kFineGrid / 2) / 2;
    else if (step.kind == PileStep::cone || step.kind == PileStep::loft)
    {
      step.size[1] = step.size[0] == step.size[1] ? step.size[0] + kFineGrid : step.size[1];
      step.size[2] = length(8);
    }
    for (int axis = 0; axis < 3 && !isFirst; ++axis)
    {
      const std::vector<double>& known = marks[size_t(axis)];
      // A step apart goes 60 beyond the largest x mark, more than any later step reaches back from
      // its place. Two of three other coordinates repeat a known mark, which makes faces and axes
      // line up. The first step must skip this, as there are no marks yet.
      step.place[axis] = isApart && axis == 0 ? *std::max_element(known.begin(), known.end()) + 12 * kGrid
                         : pick(0, 2)         ? known[size_t(pick(0, int(known.size()) - 1))]
                                              : kGrid * pick(-4, 8);
    }
    addMarks(step, marks);
    pile.push_back(step);
  }
  return pile;
}

std::string cutFaultOf(const Pile& pile)
{
  // A refused boolean, or one that leaves no solid, is passed over by returning the blank in a
  // fresh Outcome. With the failed status kept, shapeOf would give up the pile. The lambda must
  // not capture anything, because shapeOf takes a plain function pointer.
  const auto joinIfPossible = [](Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool) {
    Outcome joined = guarded("boolean", [&] { return combine(operation, blank, tool); });
    if (joined.status != Velt::Ok || !hasEntities(joined.shape, TopAbs_SOLID))
    {
      joined = {};
      joined.shape = blank;
    }
    return joined;
  };
  const TopoDS_Shape body = shapeOf(pile, joinIfPossible);
  // Only sound bodies are cut, so that a flaw of the booleans is not reported as one of the cut.
  if (!flawOf(body).empty())
    return {};
  const double volume = volumeOf(body), area = areaOf(body);
  for (const gp_Pln& plane : planesAlong(pile))
    if (const std::string fault = faultOfCut(body, volume, area, plane); !fault.empty())
    {
      const gp_Dir normal = plane.Axis().Direction();
      std::ostringstream text;
      text << fault << ", cut across " << normal.X() << ' ' << normal.Y() << ' ' << normal.Z() << " at "
           << gp_Vec(plane.Location().XYZ()).Dot(normal);
      return text.str();
    }
  return {};
}

}   // namespace kel::test
