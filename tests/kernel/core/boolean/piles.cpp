/*
 * Turns lists of simple solids into shapes and checks the booleans that join them. A pile comes
 * from text or a random generator, and its steps apply in order, the first being the blank. The
 * same steps are also judged by plain formulas, which tell whether a point is inside and where a
 * vertical line crosses a solid. From these come the expected volume and the test of the facets.
 * Other checks need no formulas: they turn the tools about their own axes or join a body with a
 * slightly moved copy. A pile that fails can then be shortened while it still fails.
 */
#include "piles.h"

#include "boolean/booleans.h"
#include "boolean/cuts.h"
#include "guarded.h"
#include "kelMeasure.h"
#include "kelSolid.h"
#include "measure/facets.h"
#include "relocation.h"
#include "shape/edgeSides.h"
#include "shape/shapes.h"
#include "shape/soundness.h"
#include "solid/primitives.h"
#include "surf/loft.h"
#include "tree/topology.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepTools.hxx>
#include <BRep_Tool.hxx>
#include <ElSLib.hxx>
#include <TopoDS.hxx>
#include <gp.hxx>
#include <gp_Ax1.hxx>
#include <gp_Ax2.hxx>
#include <gp_Circ.hxx>
#include <gp_Trsf.hxx>

#include <algorithm>
#include <cmath>
#include <map>
#include <sstream>

namespace kel::test {
namespace {

// The order must match PileStep::Kind, because pileFrom turns an index of this list into a kind
// and textOf does the reverse.
constexpr const char* kNames[] = {"box", "column", "cone", "ball", "ring", "wedge", "loft"};
// How many sizes the text has for each kind, in the same order. A cone has 3, two radii and a
// height, and a ring has 2, its own radius and that of its tube.
constexpr int kSizes[] = {3, 2, 3, 1, 2, 3, 3};

bool isTapered(const PileStep& step)
{
  return step.kind == PileStep::cone || step.kind == PileStep::loft;
}

bool isAlong(const PileStep& step)
{
  return step.kind == PileStep::column || step.kind == PileStep::ring || isTapered(step);
}

// Tapered kinds keep their second radius in size[1], so their height moves to size[2]. For kinds
// other than column, cone and loft the result is no height, and callers leave it unused.
double heightOf(const PileStep& step)
{
  return step.size[isTapered(step) ? 2 : 1];
}

// Returns the height of a box or wedge at a distance x from its lowest corner.
double heightAt(const PileStep& step, double x)
{
  // A wedge of length 4 and height 3 has 3 * (1 - 1 / 4) = 2.25 left at x = 1.
  return step.size[2] * (step.kind == PileStep::wedge ? 1 - x / step.size[0] : 1);
}

// Points on the border count as outside, so callers test points that lie clearly off it.
bool contains(const PileStep& step, const gp_XYZ& point)
{
  const gp_XYZ p(point.X() - step.place[0], point.Y() - step.place[1], point.Z() - step.place[2]);
  if (step.kind == PileStep::box || step.kind == PileStep::wedge)
    return p.X() > 0 && p.Y() > 0 && p.Z() > 0 && p.X() < step.size[0] && p.Y() < step.size[1] &&
           p.Z() < heightAt(step, p.X());
  if (step.kind == PileStep::ball)
    return p.SquareModulus() < step.size[0] * step.size[0];
  const double along = p.Coord(step.axis + 1), height = heightOf(step);
  // The root is the distance from the axis. For a ring of 10 and 2 along z, the point (11, 0, 1)
  // is 11 from the axis, and hypot(1, 1) = 1.41 is less than 2, so it is inside.
  if (step.kind == PileStep::ring)
    return std::hypot(std::sqrt(p.SquareModulus() - along * along) - step.size[0], along) < step.size[1];
  if (along <= 0 || along >= height)
    return false;
  // The radius changes evenly along the axis. From 4 to 2 over a height of 8, it is 3.5 at a
  // distance of 2.
  const double radius =
    step.kind == PileStep::column ? step.size[0] : step.size[0] + (step.size[1] - step.size[0]) * along / height;
  return p.SquareModulus() - along * along < radius * radius;
}

// Follows the point through the steps in order, starting outside. A point in the block, in a
// column cut from it and in a ball added later goes in, out and in again.
bool contains(const Pile& pile, const gp_XYZ& point)
{
  bool in = false;
  for (const PileStep& step : pile)
    if (in != (step.operation == '+'))   // otherwise the step cannot change this point
    {
      const bool here = contains(step, point);
      in = step.operation == '+' ? here : step.operation == '-' ? !here : here;
    }
  return in;
}

// Appends the heights at which the vertical line through (x, y) may enter or leave the solid.
void appendCrossings(const PileStep& step, double x, double y, std::vector<double>& heights)
{
  // Too many heights do no harm, because volumeOf tests the middle of each interval with contains.
  // A missing one would let a single test speak for two different stretches.
  const double dx = x - step.place[0], dy = y - step.place[1], z = step.place[2];
  const auto addRoots = [&](double a, double b, double c) {   // a t² + 2 b t + c
    if (std::abs(a) < 1e-12)
    {
      if (b != 0)
        heights.push_back(z - c / (2 * b));
      return;
    }
    // The middle coefficient is passed halved, so the usual factors 4 and 2 drop out. A line that
    // only touches gives no heights, as it has no length inside.
    if (const double root = b * b - a * c; root > 0)
      for (double sign : {-1, 1})
        heights.push_back(z + (-b + sign * std::sqrt(root)) / a);
  };
  if (step.kind == PileStep::box || step.kind == PileStep::wedge)
  {
    if (dx > 0 && dy > 0 && dx < step.size[0] && dy < step.size[1])
      heights.insert(heights.end(), {z, z + heightAt(step, dx)});
    return;
  }
  if (step.kind == PileStep::ring)
  {
    // The ring is searched in steps instead of solving its equation of fourth degree. Its extent
    // in every direction is at most the sum of both radii, so the search covers it for any axis.
    constexpr int kParts = 64;
    const double reach = step.size[0] + step.size[1];
    const auto isIn = [&](double height) { return contains(step, {x, y, height}); };
    for (int i = 0; i < kParts; ++i)
    {
      double from = z - reach + 2 * reach * i / kParts, to = from + 2 * reach / kParts;
      const bool atStart = isIn(from);
      if (isIn(to) == atStart)
        continue;
      // from stays on the side where the part began and to on the other. After 40 halvings the
      // interval is about 1e12 times shorter.
      for (int halving = 0; halving < 40; ++halving)
        (isIn((from + to) / 2) == atStart ? from : to) = (from + to) / 2;
      heights.push_back(from);
    }
    return;
  }
  if (step.kind == PileStep::ball)
    return addRoots(1, 0, dx * dx + dy * dy - step.size[0] * step.size[0]);
  const double height = heightOf(step), first = step.size[0],
               slope = isTapered(step) ? (step.size[1] - first) / height : 0;
  if (step.axis == 2)
  {
    heights.insert(heights.end(), {z, z + height});
    // The line meets the side where its squared distance from the axis equals (first + slope t)².
    // With radii 4 and 2, height 8 and distance 3, the roots are t = 4, where the radius is 3, and
    // t = 28 on the mirrored cone, which contains rejects. A column has no roots here, as its side
    // is parallel to the line.
    if (slope != 0)
      addRoots(-slope * slope, -slope * first, dx * dx + dy * dy - first * first);
    return;
  }
  // At a fixed distance along a lying axis the line crosses a circle, whose radius depends on that
  // distance for tapered kinds.
  const double along = step.axis == 0 ? dx : dy, across = step.axis == 0 ? dy : dx, radius = first + slope * along;
  if (along > 0 && along < height)
    addRoots(1, 0, across * across - radius * radius);
}

// Adds up the lengths inside the pile on 320 by 320 vertical lines. Only added steps widen the
// box, since the others cannot put material outside it. The fixed seed gives the same answer on
// every run.
double volumeOf(const Pile& pile)
{
  Bnd_Box box;
  for (const PileStep& step : pile)
    if (step.operation == '+')
      box.Add(boxOf(shapeOf(step)));
  constexpr int kLines = 320;   // in each direction
  const gp_XYZ low = box.CornerMin().XYZ(), size = box.CornerMax().XYZ() - low;
  std::mt19937 random(1);
  // The share lies strictly between 0 and 1, so each line stays inside its own cell and off the
  // sides of the box.
  const auto within = [&] { return (random() % 4096 + 0.5) / 4096; };
  double sum = 0;
  std::vector<double> heights;
  for (int i = 0; i < kLines; ++i)
    for (int j = 0; j < kLines; ++j)
    {
      const double x = low.X() + size.X() * (i + within()) / kLines, y = low.Y() + size.Y() * (j + within()) / kLines;
      heights.clear();
      for (const PileStep& step : pile)
        appendCrossings(step, x, y, heights);
      std::sort(heights.begin(), heights.end());
      // No step begins or ends between neighbouring heights, so the middle speaks for the
      // interval. A block from 0 to 12 with a box cut out from 3 to 5 gives 3 + 7 = 10.
      for (size_t k = 1; k < heights.size(); ++k)
        if (heights[k] - heights[k - 1] > 1e-9 && contains(pile, {x, y, (heights[k] + heights[k - 1]) / 2}))
          sum += heights[k] - heights[k - 1];
    }
  return sum * size.X() * size.Y() / (kLines * kLines);
}

std::string facetFault(const Pile& pile, const Body& body)
{
  const Facets facets = facetsOf(body, {0.05, 0.3});
  std::map<std::pair<int, int>, int> sides;
  double wrong = 0, areaOfWrong = 0;
  for (size_t i = 0; i < facets.faces.size(); ++i)
  {
    const FaceFacets& face = facets.faces[i];
    const BRepAdaptor_Surface surface(body.faces[i]->shape, false);
    // The surface normal of a reversed face points into the body. With this sign it points
    // outwards for every face.
    const double side = body.faces[i]->shape.Orientation() == TopAbs_REVERSED ? -1 : 1;
    for (const auto& triangle : face.triangles)
    {
      gp_XY places[3];
      gp_XYZ corners[3];
      for (int k = 0; k < 3; ++k)
      {
        const int a = face.points[size_t(triangle[k])], b = face.points[size_t(triangle[(k + 1) % 3])];
        // Neighbouring triangles must run along their common edge in opposite directions, so a
        // closed skin brings each balance back to 0. This needs faces to share point numbers along
        // their borders.
        a < b ? sides[{a, b}]++ : sides[{b, a}]--;
        places[k] = face.places[size_t(triangle[k])].XY();
        corners[k] = facets.points[size_t(a)].XYZ();
      }
      const double area = (corners[1] - corners[0]).Crossed(corners[2] - corners[0]).Modulus() / 2;
      // Facets deviate from curved edges, and a wedge between tangent faces is thinner than the step used here. So a facet only
      // counts as wrong if most of its samples are.
      constexpr int kParts = 6;
      int samples = 0, misses = 0;
      const double longest =
        std::sqrt(std::max({(corners[1] - corners[0]).SquareModulus(), (corners[2] - corners[1]).SquareModulus(),
                            (corners[0] - corners[2]).SquareModulus()}));
      // Facets no higher than twice the chord tolerance over their longest side get no samples and
      // cannot count as wrong. The others get 21 samples, all strictly inside the triangle.
      for (int i = 0; i < kParts && area > facets.chord * longest; ++i)
        for (int j = 0; i + j < kParts; ++j)
        {
          const double second = (i + 1 / 3.) / kParts, third = (j + 1 / 3.) / kParts;
          gp_XY place = places[0] * (1 - second - third) + places[1] * second + places[2] * third;
          if (surface.GetType() == GeomAbs_Sphere)   // a facet may lie across its seam or a pole
            ElSLib::Parameters(surface.Sphere(),
                               corners[0] * (1 - second - third) + corners[1] * second + corners[2] * third,
                               place.ChangeCoord(1), place.ChangeCoord(2));
          gp_Pnt at;
          gp_Vec du, dv;
          surface.D1(place.X(), place.Y(), at, du, dv);
          const gp_XYZ normal = du.Crossed(dv).XYZ() * side;
          // Where the surface has no usable normal, as at a pole or an apex, there is no direction
          // to step in, so the sample does not count.
          if (normal.Modulus() < 1e-9)
            continue;
          // The step starts from the surface itself, not from the facet. Just inside must belong
          // to the pile and just outside must not.
          const gp_XYZ step = normal * (2e-4 / normal.Modulus());
          ++samples;
          misses += !contains(pile, at.XYZ() - step) || contains(pile, at.XYZ() + step);
        }
      // With 21 samples, 15 misses make a facet wrong and 14 do not.
      if (10 * misses > 7 * samples)
      {
        ++wrong;
        areaOfWrong += area;
      }
    }
  }
  for (const auto& [edge, balance] : sides)
    if (balance != 0)
      return "open facets";
  std::ostringstream fault;
  if (areaOfWrong > 0.3)
    fault << wrong << " facets where no border should be, area " << areaOfWrong;
  return fault.str();
}

// A ruled loft between two circles on one axis has straight sides, so the cone formulas in
// contains hold for it as well.
Outcome loftOf(double radius, double topRadius, double height)
{
  const auto circle = [](double z, double size) {
    return BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(gp_Circ(gp_Ax2({0, 0, z}, gp::DZ()), size))).Wire();
  };
  LoftOptions shape;
  shape.solid = shape.ruled = true;
  return loft({{circle(0, radius), {}}, {circle(height, topRadius), {}}}, shape);
}

}   // namespace

// Reads steps such as "+box 24 24 12 @ 0 0 0; -column 3 8 z @ 5 5 0". Each name must come from
// kNames, because its index is used to look up the number of sizes.
Pile pileFrom(const std::string& text)
{
  Pile pile;
  std::istringstream steps(text);
  for (std::string part; std::getline(steps, part, ';');)
  {
    std::istringstream line(part);
    PileStep step{};
    std::string name, at;
    line >> step.operation >> name;
    step.kind = PileStep::Kind(std::find(std::begin(kNames), std::end(kNames), name) - std::begin(kNames));
    for (int i = 0; i < kSizes[step.kind]; ++i)
      line >> step.size[i];
    step.axis = 2;
    // The kind is checked before reading, or the '@' of a box would be taken for its axis.
    if (char axis; isAlong(step) && line >> axis)
      step.axis = axis - 'x';
    line >> at >> step.place[0] >> step.place[1] >> step.place[2];
    pile.push_back(step);
  }
  return pile;
}

// Writes the form that pileFrom reads, so a failing pile can be run again from its text.
std::string textOf(const Pile& pile)
{
  std::ostringstream text;
  for (const PileStep& step : pile)
  {
    text << (&step == &pile.front() ? "" : "; ") << step.operation << kNames[step.kind];
    for (int i = 0; i < kSizes[step.kind]; ++i)
      text << ' ' << step.size[i];
    if (isAlong(step))
      text << ' ' << char('x' + step.axis);
    text << " @ " << step.place[0] << ' ' << step.place[1] << ' ' << step.place[2];
  }
  return text.str();
}

Pile randomPile(std::mt19937& random, int booleans)
{
  const auto pick = [&](int low, int high) { return low + int(random() % unsigned(high - low + 1)); };
  constexpr int kBlock[] = {24, 24, 12};
  Pile pile = {{'+', PileStep::box, {double(kBlock[0]), double(kBlock[1]), double(kBlock[2])}, 2, {0, 0, 0}}};
  for (int i = 0; i < booleans; ++i)
  {
    PileStep step{};
    step.operation = pick(0, 9) < 6 ? '-' : '+';
    const int kind = pick(0, 9);
    step.kind = kind < 4 ? PileStep::box : kind < 7 ? PileStep::column : kind < 8 ? PileStep::cone : PileStep::ball;
    step.axis = pick(0, 2);
    // Whole coordinates from 2 before the block to 1 beyond it make many steps share its faces,
    // stick out or miss it.
    for (int k = 0; k < 3; ++k)
      step.place[k] = pick(-2, kBlock[k] + 1);
    if (step.kind == PileStep::box)
      for (double& side : step.size)
        side = pick(1, 8);
    else if (step.kind == PileStep::ball)
      step.size[0] = pick(4, 16) / 4.;
    else
    {
      step.size[0] = pick(1, 4);
      // The top radius of a cone is drawn until it differs from the other one, since equal radii
      // would make a column. It may be 0, which gives an apex.
      step.size[step.kind == PileStep::cone ? 2 : 1] = pick(1, 8);
      if (step.kind == PileStep::cone)
        for (step.size[1] = step.size[0]; step.size[1] == step.size[0];)
          step.size[1] = pick(0, 4);
    }
    pile.push_back(step);
  }
  return pile;
}

// Makes the solid around the origin, then up brings it to the position from which contains
// measures: the lowest corner for a box, the base for a column.
TopoDS_Shape shapeOf(const PileStep& step)
{
  const double* size = step.size;
  const double height = heightOf(step);
  gp_Trsf up, turn, move;
  Outcome made;
  switch (step.kind)
  {
  case PileStep::box:
  case PileStep::wedge:
    made = step.kind == PileStep::box ? makeBox(size[0], size[1], size[2]) : makeWedge(size[0], size[1], size[2]);
    up.SetTranslation({size[0] / 2, size[1] / 2, size[2] / 2});
    break;
  case PileStep::ball: made = makeSphere({}, size[0]); break;
  case PileStep::ring: made = makeTorus({}, size[0], size[1]); break;
  case PileStep::loft: made = loftOf(size[0], size[1], height); break;
  default:
    // A cone that begins with its apex is built upside down.
    const double top = step.kind == PileStep::cone ? size[1] : size[0];
    made = size[0] > 0 ? makeFrustum(height, size[0], size[0], top) : makeFrustum(height, top, top, 0);
    if (size[0] == 0)
      up.SetRotation(gp::OX(), M_PI);
    gp_Trsf lift;
    lift.SetTranslation({0, 0, height / 2});
    // PreMultiply applies the lift after the rotation. In the other order, an upside-down cone
    // would end up below its base.
    up.PreMultiply(lift);
  }
  // Turn the z axis to x or y.
  if (isAlong(step) && step.axis == 0)
    turn.SetRotation(gp::OY(), M_PI / 2);
  else if (isAlong(step) && step.axis == 1)
    turn.SetRotation(gp::OX(), -M_PI / 2);
  move.SetTranslation({step.place[0], step.place[1], step.place[2]});
  // The product works from right to left. Turning before moving lets the step turn about its own
  // place instead of swinging around the origin.
  return transformed(made.shape, move * turn * up).shape;
}

// The first step is taken as it is, whatever its operation. Callers can pass their own join to
// change or forgive single booleans, but '/' goes to imprint without it. A refused step makes the
// result null.
TopoDS_Shape shapeOf(const Pile& pile, decltype(&combine) join)
{
  Outcome made;
  for (const PileStep& step : pile)
    if (made.shape.IsNull())
      made.shape = shapeOf(step);
    else if (made = step.operation == '/' ? imprint(made.shape, shapeOf(step))
                                          : join(step.operation == '+'   ? Combine::unite
                                                 : step.operation == '&' ? Combine::intersect
                                                                         : Combine::subtract,
                                                 made.shape, shapeOf(step));
             made.status != Velt::Ok)
      return {};
  return made.shape;
}

std::string faultOf(const Pile& pile)
{
  BODY* body = nullptr;
  // Holds a reference to the pointer, so every return deletes the body that is current at that
  // moment, or nothing if it is null.
  const struct Guard
  {
    BODY*& body;
    ~Guard()
    {
      if (body)
        deleteBody(asBody(body));
    }
  } guard{body};
  const auto named = [](const std::string& what, size_t step) { return what + " in step " + std::to_string(step); };

  for (size_t i = 0; i < pile.size(); ++i)
  {
    Outcome outcome;
    outcome.shape = shapeOf(pile[i]);
    BODY* tool = nullptr;
    create(tool, std::move(outcome));
    if (!body)
    {
      body = tool;
      continue;
    }
    const double before = kel::volumeOf(asBody(body)->shape);
    if (VxModeler::VxApp::booleanBodies(pile[i].operation == '+'   ? 0
                                        : pile[i].operation == '&' ? 1
                                                                   : 2,
                                        tool, body) != Velt::Ok)
    {
      // After a refusal the tool is still separate and must be deleted here. The guard takes care
      // of the body.
      deleteBody(asBody(tool));
      return named("refused", i);
    }
    // An empty result is accepted only after the last step, as later steps need a body to work on.
    if (!body)
      return i + 1 < pile.size() ? named("nothing left", i) : "";
    const double after = kel::volumeOf(asBody(body)->shape);
    // Adding must not shrink the body, and the other operations must not let it grow. This names
    // the step at fault, which the final volume cannot do.
    if (pile[i].operation == '+' ? after < before - 1e-3 : after > before + 1e-3)
      return named("volume went the wrong way", i);
  }

  const Body& made = *asBody(body);
  const double volume = kel::volumeOf(made.shape), expected = volumeOf(pile);
  std::ostringstream fault;
  // The expected volume is itself sampled, hence the wide margin. A plain block of 24 by 24 by 12
  // has volume 6912 and may be off by about 14.3.
  if (std::abs(volume - expected) > 2e-3 * expected + 0.5)
    fault << "volume " << volume << " instead of " << expected;
  else if (const std::string flaw = flawOf(made.shape); !flaw.empty())
    fault << flaw;
  else if (!VxModeler::Repair::checkEntity(body, 70))
    fault << "crosses itself";
  else
    fault << facetFault(pile, made);
  return fault.str();
}

// Turning a round tool about its own axis moves its seam but not its shape, so the numbers of
// faces and edges must stay the same. The first step is not turned.
std::string seamFaultOf(const Pile& pile)
{
  const auto joinTurned = [](Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool) {
    gp_Trsf turn;
    for (const TopoDS_Shape& face : entitiesOf(tool, TopAbs_FACE))
    {
      const BRepAdaptor_Surface surface(TopoDS::Face(face), false);
      if (surface.GetType() == GeomAbs_Cylinder)
        turn.SetRotation(surface.Cylinder().Axis(), 1);
      else if (surface.GetType() == GeomAbs_Cone)
        turn.SetRotation(surface.Cone().Axis(), 1);
      else if (surface.GetType() == GeomAbs_Sphere)
        turn.SetRotation(gp_Ax1(surface.Sphere().Location(), gp_Dir(1, 2, 3)), 1);
    }
    return combine(operation, blank, transformed(tool, turn).shape);
  };
  // If both ways are refused, the texts match and no fault is reported.
  const auto described = [](const TopoDS_Shape& shape) {
    if (shape.IsNull())
      return std::string("refused");
    size_t edges = 0;
    const FacesAtEdges facesAt = facesAtEdges(shape);
    for (int i = 1; i <= facesAt.Extent(); ++i)   // an edge of a single face is a seam or degenerate
      edges += facesAt(i).Extent() > 1;
    return std::to_string(entitiesOf(shape, TopAbs_FACE).size()) + " faces, " + std::to_string(edges) + " edges";
  };
  const std::string plain = described(shapeOf(pile)), turned = described(shapeOf(pile, joinTurned));
  return plain == turned ? "" : plain + "; turned: " + turned;
}

std::string nearFaultOf(const Pile& pile)
{
  constexpr double kRough = 1e-5;   // error of volumes, because curves are only accurate to that
  const TopoDS_Shape body = shapeOf(pile);
  if (body.IsNull() || !flawOf(body).empty())
    return {};
  const double volume = kel::volumeOf(body), area = areaOf(body), size = sizeOf(body);
  // A wrong volume is returned at once, while the first refusal is kept and reported only if no
  // volume is wrong.
  std::string refusal;
  for (const double gap : {3e-7, 1e-5, 3e-4, 4e-3, 0.05})
    for (const bool isTurned : {false, true})
    {
      gp_Trsf move;
      // The angle moves a point at distance size from the axis by about gap. The shift below is
      // also about one gap long, and oblique so that faces along the axes do not stay in their
      // planes.
      if (isTurned)
        move.SetRotation(gp_Ax1(gp_Pnt(), gp_Dir(1, 2, 1.5)), gap / size);
      else
        move.SetTranslation(gp_Vec(0.6, 0.5, 0.62) * gap);
      const TopoDS_Shape copy = transformed(body, move).shape;
      for (const Combine operation : {Combine::unite, Combine::intersect, Combine::subtract})
      {
        const Outcome made = guarded("boolean", [&] { return combine(operation, body, copy); });
        std::ostringstream where;
        where << " in operation " << int(operation) << " with a copy " << (isTurned ? "rotated" : "moved") << " by "
              << gap;
        // The copy nearly equals the body, so uniting and intersecting must give about its volume
        // and subtracting about 0. A surface moved by gap sweeps at most about area * gap, and
        // twice that is allowed. A cube of side 10 with gap 0.05 may be off by 60.01.
        if (made.status != Velt::Ok)
          refusal = refusal.empty() ? "refused" + where.str() : refusal;
        else if (const double error =
                   std::abs(kel::volumeOf(made.shape) - (operation == Combine::subtract ? 0 : volume));
                 error > 2 * area * gap + kRough * volume)
          return "volume wrong by " + std::to_string(error) + where.str();
      }
    }
  return refusal;
}

// Shortens a failing pile by leaving out portions, first half of it, then ever smaller ones down
// to single steps. For 10 steps the portions are 5, 3, 2 and 1. The first step stays, as the
// others build on it. Any fault counts, so the one left may differ from the first.
Pile reduced(Pile pile, std::string (*fault)(const Pile&))
{
  for (size_t portion = pile.size() / 2; portion > 0; portion = portion > 1 ? (portion + 1) / 2 : 0)
    for (size_t i = 1; i < pile.size();)
    {
      Pile fewer = pile;
      // The last portion may be shorter than the rest. After a successful removal i stays, because
      // the next steps have moved up to it.
      fewer.erase(fewer.begin() + long(i), fewer.begin() + long(std::min(pile.size(), i + portion)));
      if (fewer.size() > 1 && !fault(fewer).empty())
        pile = std::move(fewer);
      else
        i += portion;
    }
  return pile;
}

}   // namespace kel::test
