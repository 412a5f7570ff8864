// A round solid that is rotated about its own axis is the same solid, but the seams of its faces lie elsewhere. The same booleans
// and cuts must have the same results, down to the number of edges.
#include "stage.h"

#include "dbPolyline.h"
#include "dbSpline.h"
#include "kelTopo.h"
#include "kernel/kelOwner.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/profiles/db3dProfile.h"
#include "surfaces/sweeps/dbRevolvedSurface.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace {

const VxGeVector3d up = VxGeVector3d::kZAxis;

using Solid = std::unique_ptr<VxDb3dSolid>;

// A solid of revolution around the z axis, between heights of about -5 and 5.
class RoundSolid
{
public:
  // The attempt gets no input entities, so it only records the status. A caller has to ask the
  // stage for it before using the solid.
  explicit RoundSolid(Stage& on) : m_on(on)
  {
    constexpr const char* names[] = {"column", "cone", "ball", "ring", "turned outline", "bulb", "vase"};
    const int kind = on.pick(kinds);
    on.say("%s", names[kind]);
    // May fail: outlines can cross the axis, and vases can be curved too sharply.
    on.attempt({}, [&] { return make(kind); });
  }

  // Turns a copy, so each angle counts from the same unturned solid and errors of several
  // rotations don't add up.
  Solid spun(double angle) const
  {
    auto solid = std::make_unique<VxDb3dSolid>();
    solid->copyFrom(m_solid.get());
    solid->transformBy(VxGeMatrix3d::rotation(angle, up));
    return solid;
  }

private:
  enum Kind { column, cone, ball, ring, turned, bulb, vase, kinds };

  Velt::ErrorStatus make(int kind)
  {
    switch (kind)
    {
    case column:
    case cone: {
      // A cone's top may be 0, which gives it a point, or larger than its radius, for instance 3
      // above 2, so that it widens upwards. A column makes no choice for the top.
      const double height = m_on.number(4, 12, 1), radius = m_on.number(2, 6),
                   top = kind == cone ? m_on.number(0, 3) : radius;
      m_on.say("%g high from %g to %g", height, radius, top);
      return m_solid->createFrustum(height, radius, radius, top);
    }
    case ball: return m_solid->createSphere(said(m_on.number(3, 6)));
    case ring: {
      // The ring's radius is at least 4 and its tube at most 3, so the tube doesn't reach the
      // axis.
      const double radius = said(m_on.number(4, 8)), tube = said(m_on.number(1, 3));
      return m_solid->createTorus(radius, tube);
    }
    // At a distance of 0 the straight side lies on the axis and the solid is full. At 3 it leaves
    // a hole.
    case turned: return turn(*outline(m_on.pick(2) ? 3 : 0));
    case bulb: return turn(*bulbOutline());
    default: return thicken();
    }
  }

  double said(double size)
  {
    m_on.say("%g", size);
    return size;
  }

  // The outline lies in the xy plane, but the axis is z. A quarter turn about x raises the region,
  // so that (3, 5, 0) becomes (3, 0, 5) and heights of the outline become heights of the solid.
  Velt::ErrorStatus turn(VxDbCurve& outline)
  {
    VxArray<VxDbRegion*> regions;
    if (const Velt::ErrorStatus status = VxDbRegion::createFromCurves(listOf<VxDbEntity*>({&outline}), regions))
      return status;
    const std::unique_ptr<VxDbRegion> region(regions[0]);
    region->transformBy(VxGeMatrix3d::rotation(M_PI_2, VxGeVector3d::kXAxis));
    return m_solid->revolve(region.get(), {}, up, 2 * M_PI);
  }

  // Returns an outline that goes up along a random line and down again along a straight one at this distance from the axis.
  std::unique_ptr<VxDbCurve> outline(double inside)
  {
    auto line = std::make_unique<VxDbPolyline>();
    line->addVertexAt(0, {inside, -5});
    const int corners = 2 + m_on.pick(4);
    m_on.say("from %g by", inside);
    for (int i = 0; i < corners; ++i)
    {
      // The outline runs counterclockwise, so a positive bulge swells away from the axis and a
      // negative one towards it. The last corner gets no bulge, because the side after it is the
      // flat top. With three corners the heights are -5, 0 and 5; at least two are needed for the
      // division.
      const double reach = inside + m_on.number(1, 4), bulge = (m_on.pick(3) - 1) * 0.4;
      m_on.say("%g%s", reach, bulge > 0 ? ")" : bulge < 0 ? "(" : "");
      line->addVertexAt(line->numVerts(), {reach, -5 + 10. * i / (corners - 1)}, i + 1 < corners ? bulge : 0);
    }
    line->addVertexAt(line->numVerts(), {inside, 5});
    line->setClosed(true);
    return line;
  }

  std::unique_ptr<VxDbCurve> bulbOutline()
  {
    VxGeFitData data;
    const double middle = said(m_on.number(4, 8));
    for (int i = 0; i < 5; ++i)
    {
      // The points lie 72 degrees apart around the middle. The one closest to the axis is at 4 +
      // 3.5 * cos(144°), about 1.2, so the points stay on one side of it. The first point isn't
      // repeated at the end, because the curve is periodic.
      const double angle = 2 * M_PI * i / 5, reach = said(m_on.number(1.5, 3.5));
      data.points.append({middle + reach * std::cos(angle), reach * std::sin(angle), 0});
    }
    data.periodic = true;
    return std::make_unique<VxDbSpline>(VxGeNurbCurve3d(data, 3));
  }

  Velt::ErrorStatus thicken()
  {
    VxGePoint3dArray points;
    const int count = 3 + m_on.pick(3);
    // These points already stand in the xz plane, so this profile needs no quarter turn as in
    // turn().
    for (int i = 0; i < count; ++i)
      points.append({said(m_on.number(2, 6)), 0, -5 + 10. * i / (count - 1)});
    const double thickness = said(m_on.number(0.25, 1, 0.25) * (m_on.pick(2) ? -1 : 1));
    VxDbSpline line(points);
    VxDb3dProfile profile(&line);
    VxDbRevolveOptions options;
    VxDbRevolvedSurface* made = nullptr;
    if (const Velt::ErrorStatus status =
          VxDbSurface::createRevolvedSurface(&profile, {}, up, 2 * M_PI, 0, options, made))
      return status;
    const std::unique_ptr<VxDbSurface> surface(made);
    VxDb3dSolid* thick = nullptr;
    const Velt::ErrorStatus status = surface->thicken(thickness, false, thick);
    // An empty solid takes the place of a missing result, so that m_solid is never null and spun()
    // can copy from it even after a failure.
    m_solid.reset(thick ? thick : new VxDb3dSolid);
    return status;
  }

  Stage& m_on;
  Solid m_solid = std::make_unique<VxDb3dSolid>();
};

struct Step
{
  enum Kind { subtract, unite, intersect, slice, kinds } kind;
  Solid tool;        // none for a slice
  VxGePlane plane;   // the side behind it is kept
};

Step anyStep(Stage& on)
{
  constexpr const char* names[] = {"without", "with", "within", "sliced"};
  // Half of the entries are subtractions, so these come up three times as often as each other
  // kind.
  constexpr Step::Kind often[] = {Step::subtract, Step::subtract, Step::subtract,
                                  Step::unite,    Step::slice,    Step::intersect};
  Step step{often[on.pick(int(std::size(often)))], nullptr, {}};
  on.say("%s", names[step.kind]);
  if (step.kind != Step::slice)
  {
    step.tool = on.tool();
    return step;
  }
  const VxGePoint3d point = on.point(3);
  const VxGeVector3d normal = on.direction();
  on.say("at %g %g %g across %.2g %.2g %.2g", point.x, point.y, point.z, normal.x, normal.y, normal.z);
  step.plane = VxGePlane(point, normal);
  return step;
}

// Returns the error status as a number, 0 for success. The tool is copied for each call, because
// the same step is applied to several solids and must give each of them the unchanged tool.
int apply(const Step& step, VxDb3dSolid& solid)
{
  if (step.kind == Step::slice)
  {
    VxDb3dSolid* other = nullptr;
    return solid.getSlice(step.plane, false, other);
  }
  VxDb3dSolid tool;
  tool.copyFrom(step.tool.get());
  return solid.booleanOper(step.kind == Step::unite      ? VxDb::kBoolUnite
                           : step.kind == Step::subtract ? VxDb::kBoolSubtract
                                                         : VxDb::kBoolIntersect,
                           &tool);
}

size_t countEdges(const VxDb3dSolid& solid)
{
  const KelOwner<BODY> body(solid.KELBodyCopy());
  // A solid without a body counts as having no edges, so emptied solids can be compared too.
  return body ? VxModeler::Topo::VxKelBody(body.get()).getEdges().size() : 0;
}

}   // namespace

void spin(Stage& on)
{
  const RoundSolid round(on);
  // A round solid that can't be made ends the run without a complaint.
  if (on.status())
    return;
  std::vector<Step> steps;
  for (int more = 1 + on.pick(3); more > 0; --more)
    steps.push_back(anyStep(on));
  std::vector<Solid> solids;
  // In radians. The first solid stays unturned and is the standard for the others. Apart from 0,
  // none is a multiple of a quarter turn.
  const double angles[] = {0, 0.9, 2.3, 3.9, 5.5};
  for (const double angle : angles)
    solids.push_back(round.spun(angle));
  // Steps build on each other: each is applied to what the earlier ones have left. The loop ends
  // after the first step with a difference, because later ones would only carry it on.
  for (size_t number = 0; number < steps.size() && on.complaint().empty(); ++number)
  {
    const int status = apply(steps[number], *solids[0]);
    const Measures measures = on.measured(*solids[0]);
    for (size_t i = 1; i < solids.size(); ++i)
    {
      const int spun = apply(steps[number], *solids[i]);
      std::string difference = differenceOf(on.measured(*solids[i]), measures);
      // A different status outranks different measures, and edges are counted only if everything
      // else agrees. A step that fails with the same status everywhere is no difference.
      if (spun != status)
        difference = "status " + std::to_string(spun) + " instead of " + std::to_string(status);
      else if (const size_t edges = countEdges(*solids[i]), same = countEdges(*solids[0]);
               difference.empty() && edges != same)
        difference = "edges " + std::to_string(edges) + " instead of " + std::to_string(same);
      // Three characters of the angle are enough: 0.900000 becomes 0.9.
      if (!difference.empty())
        on.complain(difference + " spun by " + std::to_string(angles[i]).substr(0, 3) + " in step " +
                    std::to_string(number + 1));
    }
  }
  on.keep(solids[0].get());
}
