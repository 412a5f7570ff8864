// Everyday parts: a plate, a flange or a pipe with holes, bosses, ribs, pockets and grooves, in rows and circles. After each
// feature the part is compared with the part before and with the tool that was used.
#include "facetChecks.h"
#include "stage.h"

#include "dbPolyline.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/options/dbSweepOptions.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <tuple>

namespace {

const VxGeVector3d up = VxGeVector3d::kZAxis;

std::unique_ptr<VxDbRegion> plate(double width, double depth, double corner)
{
  // The radius is at most a quarter of either side, so that straight edges remain between the
  // arcs: a 12 by 6 plate with corner 2 gets 1.5. A bulge is the tangent of a quarter of the arc's
  // angle, here 90 degrees.
  const double x = width / 2, y = depth / 2, r = std::min({corner, x / 2, y / 2}), bulge = std::tan(M_PI / 8);
  VxDbPolyline line;
  for (const auto& [atX, atY, isBent] : {std::tuple(-x + r, -y, false),
                                         {x - r, -y, true},
                                         {x, -y + r, false},
                                         {x, y - r, true},
                                         {x - r, y, false},
                                         {-x + r, y, true},
                                         {-x, y - r, false},
                                         {-x, -y + r, true}})
    line.addVertexAt(line.numVerts(), {atX, atY}, isBent ? bulge : 0);
  line.setClosed(true);
  VxArray<VxDbRegion*> regions;
  VxDbRegion::createFromCurves(listOf<VxDbEntity*>({&line}), regions);
  // The single closed line gives one region, which the caller then owns.
  return std::unique_ptr<VxDbRegion>(regions[0]);
}

void column(VxDb3dSolid& solid, double radius, double height, double top)
{
  solid.createFrustum(height, radius, radius, top);
}

void pipe(VxDb3dSolid& solid, double radius, double bore, double height)
{
  VxDb3dSolid inside;
  column(solid, radius, height, radius);
  column(inside, bore, height, bore);
  solid.booleanOper(VxDb::kBoolSubtract, &inside);
}

void move(VxDb3dSolid& solid, const VxGeVector3d& way)
{
  solid.transformBy(VxGeMatrix3d::translation(way));
}

enum Feature { hole, boss, rib, pocket, drill, dome, bowl, sink, groove, tube, features };

// Makes the tool for a feature, centred at the origin.
void shape(VxDb3dSolid& tool, Feature feature, double size)
{
  // Longer than any part is wide or high, so that holes and drills leave it on both sides.
  constexpr double kThrough = 80;
  switch (feature)
  {
  case hole: return column(tool, size / 2, kThrough, size / 2);
  case boss: return column(tool, size, 2 * size, size / 2);
  case rib: tool.createBox(kThrough / 8, size / 2, 2 * size); return;
  case pocket:
    tool.extrude(plate(2 * size + 2, size + 1, size / 4).get(), 2 * size, 0);
    // The extrusion starts at z = 0, so it is lowered by half its height to be centred like the
    // other tools.
    return move(tool, {0, 0, -size});
  case drill:
    column(tool, size / 2, kThrough, size / 2);
    tool.transformBy(VxGeMatrix3d::rotation(M_PI / 2, VxGeVector3d::kXAxis));
    return;
  // Widens upwards: for size 2 the radius grows from 1 to 2, and is 1.5 at the middle, which
  // addFeatures() puts level with the top face.
  case sink: return column(tool, size / 2, size, size);
  case groove: tool.createTorus(2 * size, size / 4); return;
  case tube:
    pipe(tool, size, size * 0.75, kThrough / 8);
    tool.transformBy(VxGeMatrix3d::rotation(M_PI / 2, VxGeVector3d::kYAxis));
    return;
  // Dome and bowl are the same sphere; they differ only in whether addFeatures() unites or
  // subtracts it.
  default: tool.createSphere(size);
  }
}

// Holds a body that has already been moved by on.place(), while features are shaped and arranged
// in unplaced coordinates around the origin. apply() therefore has to place each tool before it
// can be combined with the body.
class Part
{
public:
  explicit Part(Stage& on) : m_on(on)
  {
    // Must keep the order of the cases below, as the same number selects both.
    constexpr const char* names[] = {"block", "flange", "pipe", "rounded plate"};
    const int kind = on.pick(int(std::size(names)));
    m_width = on.number(12, 24, 2);
    m_height = on.number(2, 8, 1);
    on.say("%s %g x %g", names[kind], m_width, m_height);
    switch (kind)
    {
    case 0: m_body.createBox(m_width, m_width / 2, m_height); break;
    case 1: column(m_body, m_width / 2, m_height, m_width / 2); break;
    case 2: pipe(m_body, m_width / 2, m_width / 4, m_height); break;
    default: m_body.extrude(plate(m_width, m_width / 2, 2).get(), m_height, 0); move(m_body, {0, 0, -m_height / 2});
    }
    m_body.transformBy(on.place());
  }

  // Adds one feature, or several in a row or around the centre.
  void addFeatures()
  {
    constexpr const char* names[] = {"hole", "boss", "rib",  "pocket", "drill",
                                     "dome", "bowl", "sink", "groove", "tube"};
    const auto feature = Feature(m_on.pick(features));
    const double size = m_on.number(0.5, 3), turn = m_on.pick(4) * M_PI / 6;
    // The height is that of the top face, so that half of each tool lies below it and half above.
    const VxGeVector3d place(m_on.shift(int(m_width / 2)), m_on.shift(int(m_width / 4)), m_height / 2);
    const int count = 1 + m_on.pick(5);
    const bool isRing = m_on.pick(2);
    m_on.say("%d x %s of %g %s %g %g turned by %.2g", count, names[feature], size, isRing ? "around from" : "from",
             place.x, place.y, turn);
    for (int i = 0; i < count; ++i)
    {
      VxDb3dSolid tool;
      shape(tool, feature, size);
      // The order matters: the tool turns about its own axis while it is still at the origin, then
      // moves, and only then goes around the centre. Four in a ring stand at 0, 90, 180 and 270
      // degrees. In a row the step is 1.5 sizes, so holes stay half a size apart while bosses
      // overlap.
      tool.transformBy(VxGeMatrix3d::rotation(turn, up));
      move(tool, isRing ? place : place + VxGeVector3d(1.5 * size * i, 0, 0));
      if (isRing)
        tool.transformBy(VxGeMatrix3d::rotation(2 * M_PI * i / count, up));
      const bool isAdded = feature == boss || feature == rib || feature == dome || feature == tube;
      apply(isAdded ? VxDb::kBoolUnite : VxDb::kBoolSubtract, tool);
    }
  }

  const VxDb3dSolid& body() const { return m_body; }

private:
  void apply(VxDb::BoolOperType operation, VxDb3dSolid& tool)
  {
    // After a failure the loops of the callers still run on, but the body is no longer changed.
    if (m_on.status())
      return;
    tool.transformBy(m_on.place());
    // Facets and volumes must be taken now, because the operation below changes the body.
    const Facets before = m_on.facetsOf(m_body), used = m_on.facetsOf(tool);
    const double own = m_on.volumeOf(m_body), other = m_on.volumeOf(tool);
    VxDb3dSolid common, mine;
    // The overlap is found with copies, so that the body and the tool are still whole for the real
    // operation.
    common.copyFrom(&m_body);
    mine.copyFrom(&tool);
    if (m_on.attempt({&common, &mine}, [&] { return common.booleanOper(VxDb::kBoolIntersect, &mine); }) ||
        m_on.attempt({&m_body, &tool}, [&] { return m_body.booleanOper(operation, &tool); }))
      return;
    const Measures now = m_on.measured(m_body);
    // The overlap counts once in a union and is lost in a subtraction. A body of 100 and a tool of
    // 30 that share 12 give 118 or 88.
    m_on.expect("volume with a feature", now.volume,
                own - m_on.volumeOf(common) + (operation == VxDb::kBoolUnite ? other : 0));
    if (!now.isSound)
      m_on.complain("not sound with a feature");
    expectCombined(m_on, operation, before, used, m_on.facetsOf(m_body));
  }

  Stage& m_on;
  VxDb3dSolid m_body;
  // Sizes before placing. The width is also the outer diameter of a flange or pipe, and the other
  // side of a block or plate is half of it.
  double m_width, m_height;
};

}   // namespace

// Combines a solid with a swept or lofted one.
void carve(Stage& on)
{
  const auto solid = on.solid();
  enum { swept, lofted, kinds };
  const int kind = on.pick(kinds);
  const auto profile = on.outline(), other = kind == swept ? on.path() : on.outline(8);
  VxDb3dSolid tool;
  VxDbSweepOptions sweep;
  VxDbLoftOptions loft;
  // Only the sections are filled; the guides stay empty. The list holds plain pointers, so profile
  // and other must live until the tool is made.
  VxArray<VxDbEntity*> sections = listOf<VxDbEntity*>({profile.get(), other.get()}), guides;
  const auto make = [&] {
    return kind == swept ? tool.createSweptSolid(profile.get(), other.get(), sweep)
                         : tool.createLoftedSolid(sections, guides, nullptr, loft);
  };
  // Without a tool there is nothing to combine, so the run ends here.
  if (on.attempt({}, make))
    return;
  const VxGePoint3d aside = on.point(4);
  on.say("moved by %g %g %g", aside.x, aside.y, aside.z);
  tool.transformBy(on.there(VxGeMatrix3d::translation(aside - VxGePoint3d())));
  combineAll(on, *solid, tool);
}

void build(Stage& on)
{
  Part part(on);
  // One to five rounds with one to five tools each, so a part gets at most 25. Later rounds cut
  // into what earlier ones left, and every tool is checked against the body as it was just before.
  for (int more = 1 + on.pick(5); more > 0; --more)
    part.addFeatures();
  on.keep(&part.body());
}
