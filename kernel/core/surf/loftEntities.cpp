// Exported functions that make lofts, blends, networks and patches from kernel entities.
#include "guarded.h"
#include "kelSurf.h"
#include "loft.h"
#include "network.h"
#include "patch.h"
#include "sweepEntities.h"

#include "../shape/shapes.h"
#include "../shape/wires.h"

#include <BRep_Tool.hxx>
#include <TopTools_DataMapOfShapeShape.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

using namespace kel;
using VxModeler::LoftParams;
using VxModeler::LoftSection;

namespace {

// Turns the sections, guides, path and groups that callers pass as kernel entities into shapes and
// options for the lofting, network and patch functions, and wraps what these return as a new body.
// Lofts, blends and lofts along a path all run through loftInto, which reads the sections, settles
// their tangencies, joins them into wires and only then lofts. Networks use the same readers but
// fit a surface through two families of wires, and patches collect loose edges and points instead.
// The exported functions set the body to null before any input is checked, so a rejected call
// leaves no stale pointer behind.
constexpr double kNaturalBulge = 0.5;

// Returns the faces to which the coedges belong, each with the coedge's edge.
std::vector<Neighbour> neighboursOf(const std::vector<COEDGE*>& coedges)
{
  std::vector<Neighbour> neighbours;
  // Entries that yield no coedge, or one without a loop, are skipped. The result may be shorter
  // than the input or empty, and read then treats the section as having no neighbours.
  for (const COEDGE* entity : coedges)
    if (const Coedge* coedge = asCoedge(entity); coedge && coedge->loop)
      neighbours.push_back(neighbourAt(*coedge));
  return neighbours;
}

struct Section
{
  // If edges are given as well, wireOrPoint uses these and ignores the entity.
  TopoDS_Shape entity;   // null if the section is given by its edges
  std::vector<TopoDS_Edge> edges;
  Tangency tangency;
  // Kept apart from the tangency because it counts only if applyNormals finds the matching option;
  // otherwise the point stays as it is.
  double roundness = 0;   // how widely the surface bends around a point; 1 is natural, 0 leaves it sharp
};

// False for a section without entity and edges.
bool read(const LoftSection* given, Section& section)
{
  if (!given)
    return false;
  section.entity = shapeOf(given->entity);
  for (const EDGE* edge : given->edges)
    section.edges.push_back(TopoDS::Edge(shapeOf(edge)));
  section.tangency.neighbours = neighboursOf(given->coedges);
  // The strength is relative to the natural bulge: 0.5 gives 1, 0.25 gives 0.5, and zero or less
  // also gives 1.
  const double strength = given->bulge > 0 ? given->bulge / kNaturalBulge : 1;
  // Continuity has an effect in two cases only: beside neighbouring faces it asks for a smooth
  // join, and at a lone point it sets the roundness. A continuity of 2 beside faces also asks for
  // matching curvature. In other cases the tangency stays free, and applyNormals may still set it.
  if (given->continuity > 0 && !section.tangency.neighbours.empty())
  {
    section.tangency.kind = Tangency::smooth;
    section.tangency.withCurvature = given->continuity > 1;
    section.tangency.strength = strength;
  }
  else if (given->continuity > 0 && section.edges.empty() && !section.entity.IsNull() &&
           entitiesOf(section.entity, TopAbs_EDGE).empty())
    section.roundness = strength;
  return !section.edges.empty() || !section.entity.IsNull();
}

bool read(const VxArray<LoftSection*>& given, std::vector<Section>& sections)
{
  // An empty array succeeds, which is how a loft without guides gets through.
  for (const LoftSection* section : given)
    if (!read(section, sections.emplace_back()))
      return false;
  return true;
}

// Returns the section as a wire or a point: its edges joined, its only wire, the outline of a face without holes, or its only
// vertex.
Outcome wireOrPoint(const Section& section)
{
  if (!section.edges.empty())
    return wireOf(section.edges);
  // No history is set on this way. loftInto may still read the history of each wire, because it
  // does so only for sections with edges, and those have returned above.
  Outcome result;
  if (const std::vector<TopoDS_Wire> wires = wiresOf(section.entity); wires.size() == 1)
    result.shape = wires.front();
  else if (const auto borders = entitiesOf(section.entity, TopAbs_WIRE);
           borders.size() == 1 && hasEntities(section.entity, TopAbs_FACE))
    result.shape = borders.front();
  else if (const auto points = entitiesOf(section.entity, TopAbs_VERTEX, TopAbs_EDGE);
           points.size() == 1 && wires.empty())
    result.shape = points.front();
  else
    return failure("a section is not one line or one point", Velt::InvalidInput);
  return result;
}

// Appends the wires of several sections. Fails at the first that is no wire.
Outcome appendWires(const std::vector<Section>& sections, std::vector<TopoDS_Wire>& wires)
{
  for (const Section& section : sections)
  {
    const Outcome wire = wireOrPoint(section);
    if (wire.status != Velt::Ok)
      return wire;
    // Must come before the cast below, since wireOrPoint also succeeds with a single vertex.
    if (wire.shape.ShapeType() != TopAbs_WIRE)
      return failure("a point stands where a line is needed", Velt::InvalidInput);
    wires.push_back(TopoDS::Wire(wire.shape));
  }
  return {};
}

// Sets the tangencies that the options require. Sections that join neighbouring faces smoothly keep theirs.
void applyNormals(const LoftParams& params, std::vector<Section>& sections)
{
  // These are compared with params.normal by value, 0 to 5 in this order, so reordering them would
  // change what callers get.
  enum { kSmooth, kFirst, kLast, kEnds, kAll, kDraft };
  for (size_t i = 0; i < sections.size(); ++i)
  {
    Tangency& tangency = sections[i].tangency;
    const bool first = i == 0, last = i + 1 == sections.size();
    if (tangency.kind != Tangency::free)
      continue;
    if (params.normal == kSmooth && sections[i].roundness > 0)
    {   // the surface leaves the point outwards on all sides
      tangency.kind = Tangency::angle;
      tangency.radians = 0;
      tangency.strength = sections[i].roundness;
    }
    // For kEnds both the first and the last section become perpendicular, while those between stay
    // free. Only kAll reaches the inner ones.
    if (params.normal == kAll || (first && (params.normal == kFirst || params.normal == kEnds)) ||
        (last && (params.normal == kLast || params.normal == kEnds)))
      tangency.kind = Tangency::perpendicular;
    // Only the ends take a draft angle. A magnitude of zero or less keeps the default strength of
    // the tangency.
    if (params.normal == kDraft && (first || last))
    {
      tangency.kind = Tangency::angle;
      tangency.radians = first ? params.draftStart : params.draftEnd;
      if (const double strength = first ? params.draftStartMag : params.draftEndMag; strength > 0)
        tangency.strength = strength;
    }
  }
}

Status loftInto(BODY*& body, const VxArray<LoftSection*>& given, const VxArray<LoftSection*>& guides,
                const LoftSection* path, bool solid, LoftParams& params)
{
  body = nullptr;
  std::vector<Section> sections, followed;
  Section along;
  // One test covers all four numbers, because a sum with an infinite or undefined term is never
  // finite.
  if (given.length() < 2 || !read(given, sections) || !read(guides, followed) || (path && !read(path, along)) ||
      !std::isfinite(params.draftStart + params.draftEnd + params.draftStartMag + params.draftEndMag))
    return Velt::InvalidInput;
  applyNormals(params, sections);

  LoftOptions options;
  options.solid = solid;
  // A path overrides both options. loft would refuse a closed loft with a path, so the request is
  // dropped here rather than failing.
  options.ruled = params.ruled && !path;
  options.closed = params.closed && !path;
  options.smoothSeam = params.periodic;
  options.simplify = params.simplify;
  options.matching.mayChangeStart = params.noTwist;
  options.matching.mayReverse = params.alignDirection;
  options.matching.byLength = params.arcLengthParam;
  Outcome outcome = guarded("loftProfiles", [&] {
    std::vector<LoftRow> rows;
    // loft names the edges of the joined wires as sources, and the caller does not know these. The
    // map leads back from them after lofting. Sections given by an entity need no entries.
    TopTools_DataMapOfShapeShape givenEdges;   // the caller's edges, by their copies in the wires
    for (const Section& section : sections)
    {
      const Outcome wire = wireOrPoint(section);
      if (wire.status != Velt::Ok)
        return wire;
      rows.push_back({wire.shape, section.tangency});
      for (const TopoDS_Edge& edge : section.edges)
        for (const TopoDS_Shape& copy : wire.history->Modified(edge))
          givenEdges.Bind(copy, edge);
    }
    std::vector<TopoDS_Wire> guideWires;
    if (const Outcome read = appendWires(followed, guideWires); read.status != Velt::Ok)
      return read;
    // Without a path the empty outcome counts as success, and its null shape tells loft that there
    // is none.
    const Outcome pathWire = path ? wireOrPoint(along) : Outcome();
    if (pathWire.status != Velt::Ok)
      return pathWire;
    Outcome lofted = loft(rows, options, pathWire.shape, guideWires);
    for (Made& made : lofted.made)
      for (TopoDS_Shape& source : made.sources)
        if (const TopoDS_Shape* edge = givenEdges.Seek(source))
          source = *edge;
    return lofted;
  });

  // The names of the new faces refer to the edges of the first section that has any.
  const Body* first = nullptr;
  // Sections without edges, such as points, are passed over. The numbering by profile is needed
  // only if the chosen section is given by its entity, and it must happen before the outcome is
  // moved into create.
  for (const LoftSection* section : given)
    if (const Body* owner = bodyOf(section->edges.empty() ? section->entity : section->edges.front());
        !first && owner && !owner->edges.empty())
    {
      first = owner;
      if (section->edges.empty())
        numberByProfile(outcome, *owner);
    }
  const Status status = create(body, std::move(outcome), {first});
  if (status == Velt::Ok)
  {
    // Tells the caller what was really used: a closed loft requested along a path comes back as
    // not closed. After a failure both values stay as they were passed.
    params.closed = options.closed;
    params.ruled = options.ruled;
  }
  return status;
}

// Appends the edges of a group, then those of its wires that are not among them. Also the group's points if `points` is not null.
// False if an edge or a wire no longer exists.
bool readPatchGroup(const VxModeler::PatchGroup& group, std::vector<TopoDS_Edge>& edges, std::vector<gp_Pnt>* points)
{
  // Shapes count as equal here whatever their orientation. If a group lists edge E and a wire with
  // E and F, the result is E and F, not E twice.
  TopTools_MapOfShape known;
  for (const EDGE* entity : group.edges)
  {
    const TopoDS_Shape edge = shapeOf(entity);
    if (edge.IsNull())
      return false;
    known.Add(edge);
    edges.push_back(TopoDS::Edge(edge));
  }
  for (const BODY* wire : group.wires)
  {
    const TopoDS_Shape shape = shapeOf(static_cast<const ENTITY*>(wire));
    if (shape.IsNull())
      return false;
    for (const TopoDS_Shape& edge : entitiesOf(shape, TopAbs_EDGE))
      if (known.Add(edge))
        edges.push_back(TopoDS::Edge(edge));
    // Only constraints ask for points; for a boundary they are ignored.
    if (points)
      for (const TopoDS_Shape& point : entitiesOf(shape, TopAbs_VERTEX, TopAbs_EDGE))
        points->push_back(BRep_Tool::Pnt(TopoDS::Vertex(point)));
  }
  return true;
}

}   // namespace

namespace VxModeler::VxApp {

ES loftProfiles(BODY*& body, const VxArray<LoftSection*>& sections, const VxArray<LoftSection*>& guides, bool solid,
                LoftParams& params, bool)
{
  return loftInto(body, sections, guides, nullptr, solid, params);
}

// A blend is a loft between two borders. The sections say how smoothly it joins the faces there.
ES blendSurface(BODY*& body, const VxArray<LoftSection*>& edges, const BlendParams& blend, bool)
{
  // Needed here too, because the length check returns before loftInto could clear it.
  body = nullptr;
  if (edges.length() != 2)
    return Velt::InvalidInput;
  // Local, so the values that loftInto writes back are dropped. Apart from simplify, the blend
  // uses the defaults.
  LoftParams params;
  params.simplify = blend.simplify;
  return loftInto(body, edges, VxArray<LoftSection*>(), nullptr, blend.solid, params);
}

ES networkLoft(BODY*& body, const VxArray<LoftSection*>& uCurves, const VxArray<LoftSection*>& vCurves, COEDGE*& first,
               bool)
{
  body = nullptr;
  first = nullptr;
  std::vector<Section> sections[2];
  if (!read(uCurves, sections[0]) || !read(vCurves, sections[1]))
    return Velt::InvalidInput;
  Outcome outcome = guarded("networkLoft", [&] {
    std::vector<TopoDS_Wire> wires[2];
    for (const int family : {0, 1})
      if (const Outcome read = appendWires(sections[family], wires[family]); read.status != Velt::Ok)
        return read;
    return surfaceThroughGrid(wires[0], wires[1]);
  });
  // The border must be looked up and copied before the outcome is moved into create.
  const auto border =
    std::find_if(outcome.made.begin(), outcome.made.end(), [](const Made& made) { return made.role == Role::border; });
  const TopoDS_Shape firstBorder = border == outcome.made.end() ? TopoDS_Shape() : border->what;
  const Status status = create(body, std::move(outcome));
  // Finds the edge of the new body that carries the border's shape and returns its first use. If
  // there is no body or no such edge, `first` stays null.
  if (body)
    for (const Edge* edge : asBody(body)->edges)
      if (edge->shape.IsSame(firstBorder))
        first = edge->uses.front();
  return status;
}

ES patchSurface(BODY*& body, const VxArray<PatchGroup*>& boundary, const VxArray<PatchGroup*>& constraints, bool)
{
  body = nullptr;
  std::vector<PatchBorder> borders;
  PatchInside inside;
  for (const PatchGroup* group : boundary)
  {
    std::vector<TopoDS_Edge> edges;
    if (!group || !readPatchGroup(*group, edges, nullptr))
      return Velt::InvalidInput;
    for (const TopoDS_Edge& edge : edges)
      borders.push_back({edge, {}});
    // Neighbours are matched by edge with all borders read so far, including those of earlier
    // groups. If two coedges share an edge, the later one wins.
    if (group->continuity > 0)
      for (const Neighbour& neighbour : neighboursOf(group->coedges))
        for (PatchBorder& border : borders)
          if (border.edge.IsSame(neighbour.edge))
            border.neighbours = {neighbour};
    // These settings hold for the whole patch. The bulge comes from the last group with
    // continuity, but one group above 1 is enough for curvature: continuity 2 with bulge 0.3, then
    // continuity 1 with bulge 0.6, gives 0.6 with curvature.
    if (group->continuity > 0)
      inside.bulge = group->bulge;
    inside.withCurvature = inside.withCurvature || group->continuity > 1;
  }
  // Constraints contribute only edges and points; their continuity and coedges are not read.
  for (const PatchGroup* group : constraints)
    if (!group || !readPatchGroup(*group, inside.edges, &inside.points))
      return Velt::InvalidInput;
  return create(body, guarded("patchSurface", [&] { return patch(borders, inside); }));
}

ES loftProfilesAlongPath(BODY*& body, const VxArray<LoftSection*>& sections, const LoftSection& path, bool solid,
                         LoftParams& params, bool)
{
  // Since a path is passed, `ruled` and `closed` in the parameters have no effect and are false
  // after a success.
  return loftInto(body, sections, VxArray<LoftSection*>(), &path, solid, params);
}

}   // namespace VxModeler::VxApp
