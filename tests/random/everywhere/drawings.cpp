// Random cases of drawings with hidden lines, and of sections. At random points a formula says what must lie behind a
// section. The lines of a flat picture are compared with the places where the shaded bodies end or have a step in
// depth.
#include "depthImage.h"
#include "stage.h"

#include "dbPolyline.h"
#include "kelDraw.h"
#include "section/dbSection.h"
#include "section/dbSectionSettings.h"

#include <algorithm>
#include <cmath>
#include <random>

namespace {

using Settings = VxDbSectionSettings;
const VxGeVector3d up = VxGeVector3d::kZAxis;

// A section line, which may have jogs, and the region behind it, in the coordinates of the origin.
struct Cut
{
  // The points come in pairs, each pair being one straight stretch with a single y. The step from
  // the second point of a pair to the first of the next is a jog at a fixed x.
  std::vector<VxGePoint2d> line;   // from left to right, looking along y
  VxDbSection::State state;
  // The depth is a y coordinate, not a distance from the line. The heights are both positive
  // lengths, so the region reaches from -below to above. A plane leaves all three unused.
  double depth = 0, above = 0, below = 0;

  // Points on the border of the region fall to either side of the test without harm, since the
  // comparison of random points tolerates a few misses.
  bool isBehind(const VxGePoint3d& point) const
  {
    double front = line.front().y;
    // The last stretch that begins left of the point decides. With stretches from -11, -2 and 3, a
    // point at x = 0 takes the y of the second one. The first stretch also serves points left of
    // the whole line.
    for (size_t i = 0; i + 1 < line.size(); i += 2)
      if (i == 0 || point.x > line[i].x)
        front = line[i].y;
    if (point.y < front)
      return false;
    if (state == VxDbSection::kPlane)
      return true;
    // Boundary and volume both end at the sides and at the back. A boundary has no limit in
    // height, so z counts for a volume alone.
    return point.x > line.front().x && point.x < line.back().x && point.y < depth &&
           (state == VxDbSection::kBoundary || (point.z < above && point.z > -below));
  }
};

// Returns one to three solids. Each is cut by those before it, because overlapping solids have no edges where they
// cross, so the picture would lack lines there.
std::vector<std::unique_ptr<VxDb3dSolid>> someParts(Stage& on)
{
  std::vector<std::unique_ptr<VxDb3dSolid>> parts;
  for (int i = 1 + on.pick(3); i > 0; --i)
  {
    auto part = on.part();
    const VxGeVector3d aside(on.shift(3) * 4, on.shift(3) * 4, on.shift(2) * 3);
    on.say("moved by %g %g %g", aside.x, aside.y, aside.z);
    part->transformBy(on.there(VxGeMatrix3d::translation(aside)));
    for (const auto& other : parts)
    {
      // The subtraction works with a copy, so the earlier part stays whole whatever the operation
      // does to its tool.
      VxDb3dSolid tool;
      tool.copyFrom(other.get());
      // A part that lies wholly within earlier ones may become null. It is then cut no further and
      // is left out below, so fewer parts may come back than were picked.
      if (!part->isNull() && part->booleanOper(VxDb::kBoolSubtract, &tool))
        on.complain("parts cannot be fitted");
    }
    if (!part->isNull())
      parts.push_back(std::move(part));
  }
  return parts;
}

// Solids that are drawn together with hidden lines. They must outlive the model.
class Model
{
public:
  explicit Model(Stage& on) : m_on(on) {}
  // Gives back the lock that add() took on each solid, which is why the solids must still exist
  // here.
  ~Model()
  {
    for (VxDb3dSolid* solid : m_solids)
      solid->unlockKELBody();
  }
  // A copy would unlock the same bodies a second time.
  Model(const Model&) = delete;
  Model& operator=(const Model&) = delete;

  // The bodies, counts and places run in parallel, one entry of each for every solid. The place is
  // the identity, because the body already lies where it is drawn. The facets are collected for
  // the depth image.
  void add(VxDb3dSolid& solid)
  {
    for (const Triangle& triangle : m_on.pictureOf(solid))
      m_triangles.push_back(triangle);
    m_solids.push_back(&solid);
    m_bodies.append(solid.getLockedKELBody());
    m_counts.append(1);
    m_places.append(VxGeMatrix3d());
  }

  // Draws the solids in this direction of view, with visible and hidden lines. No line may be missing.
  void draw(const VxGeVector3d& view)
  {
    VxArray<VxDbEntity*> visible, hidden;
    m_on.attempt({}, [&] {
      return VxModeler::VxApp::flattenAHL(&m_on.drawing(), m_bodies, m_counts, m_places, view, false, true,
                                          VxGePlane(m_on.at({}), view), true, true, visible, true, hidden, nullptr);
    });
    // The image knows just the facets nearest to the viewer, so the visible lines alone are
    // compared with it. Up to 5 dots may lack a line, and a failed drawing is not blamed for gaps
    // as well.
    if (const int gaps = DepthImage(m_triangles, view).countMissingLines(visible); !m_on.status() && gaps > 5)
      m_on.complain("lines are missing at " + std::to_string(gaps) + " dots");
    m_on.keep(visible);
    m_on.keep(hidden);
  }

private:
  Stage& m_on;
  std::vector<VxDb3dSolid*> m_solids;
  std::vector<Triangle> m_triangles;
  VxArray<const BODY*> m_bodies;
  VxArray<int> m_counts;
  VxArray<VxGeMatrix3d> m_places;
};

}   // namespace

void hiddenLines(Stage& on)
{
  const auto solid = on.solid();
  const VxGeVector3d view = on.direction();
  on.say("seen along %.2g %.2g %.2g", view.x, view.y, view.z);
  if (on.pick(2))
  {
    const Parts edges = on.edges(*solid, 1 + on.pick(3));
    const double radius = on.number(0.25, 2, 0.25);
    on.say("rounded by %g", radius);
    solid->filletEdges(edges, listOf({on.length(radius)}), VxArray<double>(), VxArray<double>());
  }
  // Declared before the model, so that it is destroyed after it. The model's destructor still
  // needs this solid to unlock its body.
  std::unique_ptr<VxDb3dSolid> inFront;
  Model model(on);
  model.add(*solid);
  if (on.pick(2))
  {
    on.say("and before it");
    inFront = on.tool();
    constexpr double kClear = 50;
    inFront->transformBy(VxGeMatrix3d::translation(on.along(view * kClear)));
    model.add(*inFront);
  }
  const VxGeVector3d there = on.along(view).normal();
  model.draw(there);
  // The length adds up over both drawings, so the second one's part is the difference. If it is
  // 120 after the first and 240 after both, 240 - 120 is compared with 120. Hidden lines are kept
  // too, so the opposite view should give the same total.
  const double length = on.results().length;
  model.draw(-there);
  if (!on.status())
    on.expect("length of all lines seen from behind", on.results().length - length, length, kLineShare);
}

// Draws some parts in several directions of view.
void views(Stage& on)
{
  const auto parts = someParts(on);
  Model model(on);
  for (const auto& part : parts)
    model.add(*part);
  // Three views along the axes, where faces may be seen edge-on, and an oblique one.
  for (const VxGeVector3d& view : {up, VxGeVector3d::kXAxis, VxGeVector3d::kYAxis, VxGeVector3d(1, -1, 1)})
    model.draw(on.along(view).normal());
}

void sections(Stage& on)
{
  // The solids stay owned by this vector while the section is generated from bare pointers to
  // them. They are handed to the drawing near the end, for the live section.
  auto solids = someParts(on);
  VxArray<VxDbEntity*> entities;
  for (const auto& solid : solids)
    entities.append(solid.get());

  Cut cut;
  constexpr VxDbSection::State states[] = {VxDbSection::kPlane, VxDbSection::kBoundary, VxDbSection::kVolume};
  constexpr const char* names[] = {"plane", "boundary", "volume"};
  const int kind = on.pick(3), jogs = on.pick(3);
  cut.state = states[kind];
  const double front = on.shift(5) + 0.25 * on.pick(3);
  cut.line = {{-11, front}, {-2, front}, {-2, front + 2.5}, {3, front + 2.5}, {3, front + 1}, {12, front + 1}};
  // No jog leaves 2 points, one jog 4 and two jogs all 6. With fewer than two jogs the last point
  // is then moved to x = 12, so the line ends there in each case.
  cut.line.resize(size_t(2 + 2 * jogs));
  if (jogs < 2)
    cut.line.back().x = 12;
  on.say("%s section at %g with %d jogs", names[kind], front, jogs);
  VxGePoint3dArray points;
  for (const VxGePoint2d& point : cut.line)
    points.append(on.at({point.x, point.y, 0}));
  const VxDbObjectId id =
    on.post(std::make_unique<VxDbSection>(points, on.along(up).normal(), on.along(VxGeVector3d::kYAxis).normal()));
  const VxDbObjectPointer<VxDbSection> section(id, VxDb::kForWrite);
  if (cut.state != VxDbSection::kPlane)
  {
    section->setState(cut.state);
    const double depth = 4 + on.pick(8);
    // The back is measured from the farther end of the line. With two jogs that end is at front +
    // 1, so even the least depth of 4 puts the back at front + 5, behind the middle stretch at
    // front + 2.5.
    cut.depth = std::max(cut.line.front().y, cut.line.back().y) + depth;
    VxGePoint3dArray all = points;
    // The outline runs on from the right end of the line to the back right corner and then to the
    // back left one, so it goes round without crossing itself.
    all.append(on.at({cut.line.back().x, cut.depth, 0}));
    all.append(on.at({cut.line.front().x, cut.depth, 0}));
    if (section->setVertices(all))
      on.complain("no outline");
    cut.above = on.number(1, 5), cut.below = on.number(1, 5);
    section->setHeight(VxDbSection::kHeightAboveSectionLine, on.length(cut.above));
    section->setHeight(VxDbSection::kHeightBelowSectionLine, on.length(cut.below));
    on.say("%g deep, %g up, %g down", depth, cut.above, cut.below);
  }

  const auto make = [&](Settings::SectionType type, VxArray<VxDbEntity*>(&made)[5]) {
    {
      // The inner block lets go of the settings before the section reads them to generate its
      // geometry.
      const VxDbObjectPointer<Settings> settings(section->getSettings(), VxDb::kForWrite);
      settings->setCurrentSectionType(type);
      for (const auto geometry : {Settings::kForegroundLines, Settings::kBackgroundLines})
        settings->setVisibility(type, geometry, true);
    }
    return on.attempt(
      {}, [&] { return section->generateSectionGeometry(entities, made[0], made[1], made[2], made[3], made[4]); });
  };
  VxArray<VxDbEntity*> inSpace[5], flat[5];
  if (make(Settings::k3dSection, inSpace) || make(Settings::k2dSection, flat))
    return;

  std::vector<Triangle> behind;
  std::vector<Facets> bodies, backs;
  // Random points are drawn in these coordinates because isBehind() expects them, and are then
  // moved to the place of the bodies.
  VxDbExtents around;   // in the coordinates of the origin
  for (const auto& solid : solids)
  {
    const std::vector<Triangle> picture = on.pictureOf(*solid);
    for (const Triangle& triangle : picture)
      for (const VxGePoint3d& corner : triangle)
        around.addPoint(on.place().inverse() * corner);
    bodies.emplace_back(picture);
  }
  for (VxDbEntity* const back : inSpace[2])
  {
    const std::vector<Triangle> picture = on.pictureOf(*back);
    behind.insert(behind.end(), picture.begin(), picture.end());
    backs.emplace_back(picture);
  }

  const auto isIn = [](const std::vector<Facets>& all, const VxGePoint3d& point) {
    // Counts the bodies around the point instead of asking whether there is one, so a piece that
    // was made twice is noticed as well.
    return int(std::count_if(all.begin(), all.end(), [&](const Facets& one) { return one.surrounds(point); }));
  };
  const auto compare = [&](const char* what, const std::vector<Facets>& left) {
    // The fixed seed gives both comparisons the same points and draws nothing from the random
    // numbers of the stage.
    std::mt19937 random(1);
    std::uniform_real_distribution<double> share(0, 1);
    const VxGeVector3d diagonal = around.maxPoint() - around.minPoint();
    int wrong = 0;
    VxGePoint3d where;
    constexpr int kPoints = 400, kMayMiss = 4;   // near their faces, the facets of two bodies may disagree
    for (int i = 0; i < kPoints; ++i)
    {
      // Drawn in separate initialisers, because C++ does not fix the order in which function
      // arguments are evaluated.
      const double x = share(random), y = share(random), z = share(random);
      const VxGePoint3d here = around.minPoint() + VxGeVector3d(x * diagonal.x, y * diagonal.y, z * diagonal.z);
      const VxGePoint3d there = on.at(here);
      // Before the section nothing may be left. Behind it, a point within one part must be within
      // exactly one piece: a count of 0 means a missing piece, 2 a doubled one.
      if (isIn(left, there) != (cut.isBehind(here) ? isIn(bodies, there) : 0))
      {
        ++wrong;
        where = here;
      }
    }
    char text[120];
    std::snprintf(text, sizeof text, "%s is wrong at %d points, such as %.2f %.2f %.2f", what, wrong, where.x, where.y,
                  where.z);
    if (wrong > kMayMiss)
      on.complain(text);
  };
  compare("what lies behind", backs);

  VxArray<VxDbEntity*> lines = flat[0];
  lines.append(flat[2]);
  // Looks at the pieces from the side of the section line, where the viewer is towards negative y.
  // Without pieces there is no image to compare.
  if (!behind.empty())
    if (const int gaps = DepthImage(behind, on.along(-VxGeVector3d::kYAxis).normal()).countMissingLines(lines);
        gaps > 5)
      on.complain("lines are missing at " + std::to_string(gaps) + " dots");
  for (auto* const made : {&inSpace, &flat})
    for (const int i : {0, 2, 3})
      on.keep((*made)[i]);
  // These two groups are not passed to keep(), so they are deleted here. Together the loops deal
  // with each of the five groups once.
  for (auto* const made : {&inSpace, &flat})
    for (const int i : {1, 4})
      for (const VxDbEntity* const entity : (*made)[i])
        delete entity;

  std::vector<VxDbObjectId> ids;
  for (auto& solid : solids)
    ids.push_back(on.post(std::move(solid)));
  VxDbObjectPointer<Settings>(section->getSettings(), VxDb::kForWrite)
    ->setVisibility(Settings::kLiveSection, Settings::kIntersectionFill, false);   // its hatching has facets as well
  section->enableLiveSection(true);
  std::vector<Facets> live;
  // One entry for each solid, as in the list of whole bodies, so the same comparison serves.
  for (const VxDbObjectId& id : ids)
    live.emplace_back(on.pictureOf(*VxDbObjectPointer<VxDb3dSolid>(id).object()));
  compare("the live section", live);
}
