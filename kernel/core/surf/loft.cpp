#include "loft.h"

#include "attempts.h"
#include "guides.h"
#include "pathFrames.h"
#include "region.h"
#include "sweptSides.h"
#include "tolerances.h"
#include "workpiece.h"

#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../shape/wires.h"

#include <BRep_Tool.hxx>
#include <ElCLib.hxx>
#include <Geom_Circle.hxx>
#include <Precision.hxx>
#include <Standard_Failure.hxx>
#include <TopoDS.hxx>
#include <gp_Circ.hxx>

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>

namespace kel {

namespace {

gp_Pnt middleOf(const TopoDS_Shape& section)
{
  if (section.ShapeType() == TopAbs_VERTEX)
    return BRep_Tool::Pnt(TopoDS::Vertex(section));
  gp_XYZ sum;
  double length = 0;
  for (const TopoDS_Edge& edge : edgesAlong(section))
  {
    const std::vector<gp_Pnt> points = pointsAlong(edge, 16);
    for (size_t i = 1; i < points.size(); ++i)
    {
      const double step = points[i].Distance(points[i - 1]);
      sum += (points[i].XYZ() + points[i - 1].XYZ()) * (step / 2);
      length += step;
    }
  }
  return sum / length;
}

// Returns a parameter for each section: the sum of the distances between the sections up to there.
std::vector<double> spacing(const std::vector<Ribbon>& ribbons)
{
  std::vector<double> params = {0};
  for (size_t row = 1; row < ribbons.front().rows.size(); ++row)
  {
    const double apart = distanceBetween(ribbons, row - 1, row);
    if (apart < Precision::Confusion())
      throw Standard_Failure("two sections lie in one place");
    params.push_back(params.back() + apart);
  }
  return params;
}

// Makes the surfaces of a loft along a path. The sections are first moved back to the start of the path. From there one section is
// moved along the path, and changes from each given section into the next on the way.
SurfaceGrid surfacesAlong(std::vector<TopoDS_Edge> path, std::vector<Ribbon> sections,
                          const std::vector<SectionRow>& rows)
{
  if (nearestLength(path, rows.back().middle) < nearestLength(path, rows.front().middle))
    path = reversedPath(path);
  std::vector<double> lengths;
  for (const SectionRow& row : rows)
    lengths.push_back(nearestLength(path, row.middle));
  for (size_t i = 1; i < lengths.size(); ++i)
    if (lengths[i] - lengths[i - 1] < Precision::Confusion())
      throw Standard_Failure("the sections do not follow each other along the path");

  const std::vector<TopoDS_Edge> pieces = cutAt(path, lengths);
  std::vector<std::vector<PathStation>> strips;
  size_t piece = 0;
  for (std::vector<PathStation>& strip : stationsAlong(pieces, false, {}))
  {
    if (piece > 0 && !hasCorners({pieces[piece - 1], pieces[piece]}, false))
      strips.back().insert(strips.back().end(), strip.begin() + 1, strip.end());
    else
      strips.push_back(std::move(strip));
    ++piece;
  }

  const double start = lengths.front();
  for (size_t i = 0; i < lengths.size(); ++i)
  {
    lengths[i] -= start;
    const PathStation* here = &strips.front().front();
    for (const auto& strip : strips)
      for (const PathStation& station : strip)
        if (std::abs(station.length - lengths[i]) < std::abs(here->length - lengths[i]))
          here = &station;
    gp_GTrsf back = here->motion;
    back.Invert();
    for (Ribbon& ribbon : sections)
      ribbon.rows[i] = moved(ribbon.rows[i], back);
  }
  return sweptSurfaces(sections, lengths, strips);
}

bool isPoint(const TopoDS_Shape& section)
{
  return section.ShapeType() == TopAbs_VERTEX;
}

// Returns a profile with one edge for each side of the first section, and the index of the section's edge from which it comes.
Profile profileOf(const TopoDS_Wire& section, const MatchedSection& sides)
{
  Profile profile;
  std::vector<TopoDS_Edge> pieces;
  for (const Handle(Geom_Curve) & side : sides.sides)
    pieces.push_back(edgeAlong(side));
  const Outcome wire = wireOf(pieces);
  if (wire.status != Velt::Ok)
    throw Standard_Failure(wire.why.c_str());
  for (const TopoDS_Edge& edge : edgesAlong(section))
    profile.sources.push_back(edge);
  const std::vector<TopoDS_Edge> edges = edgesAlong(wire.shape);
  for (size_t i = 0; i < edges.size(); ++i)
    profile.indexOf.Bind(edges[i], sides.edges[i]);
  profile.wires.push_back(TopoDS::Wire(wire.shape));
  return profile;
}

// Returns the circle that passes through the centres of two sections at right angles to their planes, starting at the first. The
// loft then becomes a ring. Nothing if there is no such circle.
std::optional<gp_Circ> ringThrough(const std::vector<LoftRow>& rows)
{
  if (rows.size() != 2)
    return {};
  const std::optional<gp_Pln> planes[] = {planeOf(rows[0].section), planeOf(rows[1].section)};
  const gp_Pnt start = middleOf(rows[0].section), end = middleOf(rows[1].section);
  if (!planes[0] || !planes[1] || start.Distance(end) < Precision::Confusion())
    return {};
  const gp_Vec chord = gp_Vec(start, end).Normalized(), leaving = planes[0]->Axis().Direction(),
               arriving = chord * (2 * leaving.Dot(chord)) - leaving, axis = leaving.Crossed(chord);
  constexpr double kFlattest = 0.01, kSlack = 1e-4;
  if (axis.Magnitude() < kFlattest || !arriving.IsParallel(planes[1]->Axis().Direction(), kSlack))
    return {};
  const double radius = start.Distance(end) / (2 * axis.Magnitude());
  const gp_Vec inward = axis.Normalized().Crossed(leaving) * radius;
  return gp_Circ(gp_Ax2(start.Translated(inward), axis, -inward), radius);
}

// Returns why these sections cannot be lofted; empty if they can.
const char* flawOf(const std::vector<LoftRow>& rows, const LoftOptions& options)
{
  if (rows.size() < 2)
    return "there are too few sections";
  int open = 0, closed = 0;
  for (size_t i = 0; i < rows.size(); ++i)
  {
    const TopoDS_Shape& section = rows[i].section;
    if (section.IsNull() || (section.ShapeType() != TopAbs_WIRE && !isPoint(section)))
      return "a section is neither a wire nor a point";
    if (isPoint(section) && ((i > 0 && i + 1 < rows.size()) || options.closed))
      return "only an end of a loft may be a point";
    if (!isPoint(section))
      (isClosed(TopoDS::Wire(section)) ? closed : open)++;
  }
  if (open + closed == 0)
    return "there are only points";
  if (open && closed)
    return "open and closed sections do not go together";
  return options.solid && open ? "open sections enclose nothing" : "";
}

// Drops the last section of a closed loft if it only repeats the first.
std::vector<LoftRow> withoutRepetition(std::vector<LoftRow> rows, bool closed)
{
  if (!closed || rows.size() < 2 || rows.front().section.IsNull() || rows.back().section.IsNull())
    return rows;
  const Bnd_Box first = boxOf(rows.front().section), last = boxOf(rows.back().section);
  if (first.CornerMin().Distance(last.CornerMin()) + first.CornerMax().Distance(last.CornerMax()) < kJoinGap)
    rows.pop_back();
  return rows;
}

std::vector<SectionRow> rowsOf(const std::vector<LoftRow>& given)
{
  std::vector<SectionRow> rows;
  for (const LoftRow& row : given)
    rows.push_back(
      {&row.tangency, isPoint(row.section) ? TopoDS_Wire() : TopoDS::Wire(row.section), middleOf(row.section), {}});
  for (size_t i = 0; i < rows.size(); ++i)
    rows[i].ahead = gp_Vec(rows[i ? i - 1 : 0].middle, rows[std::min(i + 1, rows.size() - 1)].middle);
  return rows;
}

// Returns a ribbon for each side, with a row for each section. If the loft is closed, the first row is repeated at the end.
std::vector<Ribbon> ribbonsThrough(const std::vector<MatchedSection>& sections, const std::vector<SectionRow>& rows,
                                   bool closed)
{
  std::vector<Ribbon> ribbons;
  const auto pointRow = [](const gp_Pnt& point, std::vector<Pole> like) {
    for (Pole& pole : like)
      pole.weighted = point.XYZ() * pole.weight;
    return like;
  };
  for (size_t side = 0; side < sections.front().sides.size(); ++side)
  {
    std::vector<Handle(Geom_Curve)> curves;
    for (const MatchedSection& section : sections)
      curves.push_back(section.sides[side]);
    Ribbon& ribbon = ribbons.emplace_back(ribbonOf(curves, kSamePlace / 10));
    if (rows.front().wire.IsNull())
      ribbon.rows.insert(ribbon.rows.begin(), pointRow(rows.front().middle, ribbon.rows.front()));
    if (rows.back().wire.IsNull())
      ribbon.rows.push_back(pointRow(rows.back().middle, ribbon.rows.back()));
    if (closed)
      ribbon.rows.push_back(ribbon.rows.front());
  }
  return ribbons;
}

// Returns a derivative between two others: their harmonic mean if they are parallel, zero if they differ by a right angle or more.
gp_Vec steady(const gp_Vec& arriving, const gp_Vec& leaving)
{
  const gp_Vec both = arriving + leaving;
  return arriving.Dot(leaving) > 0 ? both * (2 * arriving.Dot(leaving) / both.SquareMagnitude()) : gp_Vec();
}

// Returns derivatives at a row with which the surface does not swing out beyond the neighbouring rows.
RowDerivative steadyPassage(const Ribbon& ribbon, const std::vector<double>& params, size_t row, const gp_Vec& ahead)
{
  const gp_Dir forward(ahead);
  RowDerivative derivative{row, 1, {}};
  for (size_t i = 0; i < ribbon.rows[row].size(); ++i)
  {
    const auto speedAfter = [&](size_t start) {
      const Pole &a = ribbon.rows[start][i], &b = ribbon.rows[start + 1][i];
      return gp_Vec((b.weighted / b.weight - a.weighted / a.weight) / (params[start + 1] - params[start]));
    };
    const gp_Vec arriving = speedAfter(row ? row - 1 : 0), leaving = speedAfter(std::min(row, params.size() - 2));
    const gp_Vec arrivingOn = gp_Vec(forward) * arriving.Dot(forward),
                 leavingOn = gp_Vec(forward) * leaving.Dot(forward);
    const gp_Vec passing = steady(arrivingOn, leavingOn) + steady(arriving - arrivingOn, leaving - leavingOn);
    derivative.values.push_back({passing.XYZ() * ribbon.rows[row][i].weight, 0});
  }
  return derivative;
}

// Ribbons, and the derivatives that each must have where it passes the rows.
struct Passages
{
  std::vector<Ribbon> ribbons;
  std::vector<double> params;   // of the rows
  std::vector<std::vector<RowDerivative>> derivatives;
};

// Refines the ribbons until they can have the derivatives that the sections require.
Passages passagesOf(const std::vector<Ribbon>& ribbons, const std::vector<SectionRow>& rows, bool closed)
{
  constexpr int kLeastSpans = 8, kMostSpans = 32;
  constexpr double kExact = 1e-4;   // relative to the length of the loft
  Passages passages{ribbons, spacing(ribbons), {}};
  const double whole = passages.params.back();
  for (int spans = kLeastSpans;; spans *= 2)
  {
    passages.derivatives.assign(ribbons.size(), {});
    for (size_t row = 0; row < rows.size(); ++row)
    {
      const std::vector<std::vector<RowDerivative>> asked =
        tangencyDerivatives(passages.ribbons, row, rows[row], !closed && row + 1 == rows.size() ? -1 : 1);
      for (size_t i = 0; i < ribbons.size(); ++i)
        passages.derivatives[i].insert(passages.derivatives[i].end(), asked[i].begin(), asked[i].end());
    }
    bool isExact = true;
    for (size_t i = 0; i < ribbons.size() && spans <= kMostSpans; ++i)
      if (std::any_of(passages.derivatives[i].begin(), passages.derivatives[i].end(),
                      [&](const RowDerivative& derivative) {
                        return derivative.miss * std::pow(whole, derivative.order) > kExact * whole;
                      }))
      {
        isExact = false;
        passages.ribbons[i] = refined(passages.ribbons[i], spans);
      }
    if (isExact)
      return passages;
  }
}

// True if a surface arrives at one of its ends from beyond: it has passed this end and returns to it.
bool arrivesFromBeyond(const Geom_BSplineSurface& surface, double end, double neighbour)
{
  constexpr int kPlaces = 8;
  constexpr double kNotAtAll = 0.01;
  double u0, u1, v0, v1;
  surface.Bounds(u0, u1, v0, v1);
  for (int i = 0; i <= kPlaces; ++i)
  {
    const double u = u0 + (u1 - u0) * i / kPlaces;
    const auto [point, along, onward] = tangentPlaneAt(surface, u, end);
    const gp_Vec approach(surface.Value(u, neighbour), point);
    if (approach.Dot(onward) * (end - neighbour) < -kNotAtAll * std::abs(end - neighbour) * approach.Magnitude())
      return true;
  }
  return false;
}

// True if the surface passes a free end and then returns to it. This happens if it keeps the direction required at the neighbouring
// row for too long.
bool passesAnEnd(const Geom_BSplineSurface& surface, const std::vector<SectionRow>& rows,
                 const std::vector<double>& params)
{
  const auto passes = [&](size_t end, size_t neighbour) {
    return rows[end].tangency->kind == Tangency::free && rows[neighbour].tangency->kind != Tangency::free &&
           arrivesFromBeyond(surface, params[end], params[neighbour]);
  };
  return passes(0, 1) || passes(rows.size() - 1, rows.size() - 2);
}

// Makes smooth surfaces through the rows. They may swing out wide where a section is close to a very different one; `calm` prevents
// that. `hold` shortens the stretch on which the surfaces keep the directions required at the sections.
SurfaceGrid smoothSurfaces(const Passages& passages, const std::vector<SectionRow>& rows, const LoftOptions& options,
                           bool calm, double hold)
{
  const auto& [ribbons, params, asked] = passages;
  SurfaceGrid surfaces;
  for (size_t i = 0; i < ribbons.size(); ++i)
  {
    std::vector<RowDerivative> derivatives = asked[i];
    for (RowDerivative& derivative : derivatives)
      for (Pole& value : derivative.values)
        value.weighted *= std::pow(hold, derivative.order);
    for (size_t row = options.closed ? 1 : 0; row < rows.size() && calm; ++row)
      if (rows[row].tangency->kind == Tangency::free)
        derivatives.push_back(steadyPassage(ribbons[i], params, row, rows[row].ahead));
    const Handle(Geom_BSplineSurface) surface =
      surfaceThrough(ribbons[i], params, derivatives, options.closed && options.smoothSeam);
    if (!options.closed && passesAnEnd(*surface, rows, params))
      throw Standard_Failure("the loft would pass a section and come back to it");
    surfaces.push_back({surface});
  }
  return surfaces;
}

// Matches the two sections of a ring. The second is rotated back to the place of the first, and stays there.
std::vector<MatchedSection> matchedAround(const gp_Circ& ring, const std::vector<TopoDS_Wire>& wires,
                                          const MatchingOptions& matching)
{
  // For the comparison, the second section is shifted ahead of the first: matchSections needs this to find the sense in which both
  // run.
  gp_Trsf back, ahead;
  back.SetRotation(ring.Axis(), -ElCLib::Parameter(ring, middleOf(wires[1])));
  ahead.SetTranslation(gp_Vec(ring.YAxis().Direction()) * ring.Radius());
  std::vector<MatchedSection> sections =
    matchSections({wires[0], TopoDS::Wire(wires[1].Moved(TopLoc_Location(ahead * back)))}, matching);
  for (Handle(Geom_Curve) & side : sections[1].sides)
    side = Handle(Geom_Curve)::DownCast(side->Transformed(ahead.Inverted()));
  return sections;
}

// Makes the surfaces of a ring that changes smoothly from the first section to the second and back.
SurfaceGrid surfacesAround(const gp_Circ& ring, const std::vector<MatchedSection>& sections, const gp_Pnt& second)
{
  std::vector<Ribbon> ribbons;
  for (size_t side = 0; side < sections[0].sides.size(); ++side)
  {
    Ribbon& ribbon = ribbons.emplace_back(ribbonOf({sections[0].sides[side], sections[1].sides[side]}));
    const std::vector<Pole> one = ribbon.rows[0], other = ribbon.rows[1];
    ribbon.rows = {other, one, other, one, other};   // the rows before and after the full turn make the seam smooth
  }
  const double whole = 2 * M_PI * ring.Radius(), length = ElCLib::Parameter(ring, second) * ring.Radius();
  return sweptSurfaces(ribbons, {length - whole, 0, length, whole, length + whole},
                       stationsAlong({edgeAlong(new Geom_Circle(ring), 0, 2 * M_PI)}, true, {}));
}

SurfaceGrid straightSurfaces(const std::vector<Ribbon>& ribbons)
{
  spacing(ribbons);   // throws if two sections are in one place
  SurfaceGrid surfaces;
  std::transform(ribbons.begin(), ribbons.end(), std::back_inserter(surfaces), ruledSurfaces);
  return surfaces;
}

Outcome loftHere(const std::vector<LoftRow>& all, const LoftOptions& options, const TopoDS_Shape& path,
                 const std::vector<TopoDS_Wire>& guides)
{
  const std::vector<LoftRow> given = withoutRepetition(all, options.closed);
  if (const std::string flaw = flawOf(given, options); !flaw.empty())
    return failure(flaw, Velt::InvalidInput);
  const std::optional<gp_Circ> ring = options.closed && !options.ruled ? ringThrough(given) : std::nullopt;
  if (options.closed && !ring && given.size() < 3)
    return failure("a loft without ends needs three sections", Velt::InvalidInput);
  const std::vector<TopoDS_Wire> paths = wiresOf(path);
  if (!path.IsNull() && paths.size() != 1)
    return failure("the path is not one line", Velt::InvalidInput);
  if (options.closed && (!path.IsNull() || !guides.empty()))
    return failure("a loft without ends follows neither path nor guides", Velt::InvalidInput);

  const std::vector<SectionRow> rows = rowsOf(given);
  std::vector<TopoDS_Wire> wires;
  for (const SectionRow& row : rows)
    if (!row.wire.IsNull())
      wires.push_back(row.wire);
  const std::vector<MatchedSection> sections =
    ring ? matchedAround(*ring, wires, options.matching) : matchSections(wires, options.matching);
  const Profile profile = profileOf(wires.front(), sections.front());
  const auto bodyOf = [&](const SurfaceGrid& surfaces) {
    SweptSides sides = sweptSidesOf(profile.wires.front(), patchworkOf(surfaces, options.simplify));
    Outcome result;
    if (options.solid)
      result = solidInside({std::move(sides)}, profile);
    else
    {
      appendMade(sides.swept, profile, result.made);
      result.shape = bodyForm(compoundOf(sides.faces));
    }
    result = acceptIfSound(std::move(result));
    // A sheet may cross itself where its sections do.
    const bool runsThroughItself =
      result.status == Velt::Ok && crossesItself(result.shape) &&
      (options.solid || std::none_of(wires.begin(), wires.end(), [](const auto& wire) { return crossesItself(wire); }));
    return runsThroughItself ? failure("the loft runs through itself") : result;
  };
  if (ring)
    return bodyOf(surfacesAround(*ring, sections, rows[1].middle));
  const std::vector<Ribbon> ribbons = ribbonsThrough(sections, rows, options.closed);
  if (!path.IsNull())
    return bodyOf(surfacesAlong(smoothPieces(edgesAlong(paths.front())), ribbons, rows));
  if (!guides.empty())
    return bodyOf(guidedSurfaces(ribbons, spacing(ribbons), guides, isClosed(wires.front())));
  if (options.ruled)
    return bodyOf(straightSurfaces(ribbons));
  const Passages passages = passagesOf(ribbons, rows, options.closed);
  const auto smooth = [&](bool calm, double hold) {
    return bodyOf(smoothSurfaces(passages, rows, options, calm, hold));
  };
  std::vector<Way> ways = {{"smooth", [&] { return smooth(false, 1); }},
                           {"smooth and calm", [&] { return smooth(true, 1); }}};
  // A surface folds if it keeps the directions required at its sections for longer than these are apart. The further attempts keep
  // them for a shorter distance.
  if (std::any_of(given.begin(), given.end(), [](const LoftRow& row) { return row.tangency.kind != Tangency::free; }))
    ways.insert(ways.end(), {{"turning sooner", [&] { return smooth(false, 0.5); }},
                             {"turning soon", [&] { return smooth(false, 0.2); }},
                             {"turning at once", [&] { return smooth(false, 0.05); }}});
  return tryWays(ways);
}

}   // namespace

Outcome loft(const std::vector<LoftRow>& rows, const LoftOptions& options, const TopoDS_Shape& path,
             const std::vector<TopoDS_Wire>& guides)
{
  std::vector<TopoDS_Shape> all;
  const auto add = [&](const TopoDS_Shape& given) {
    if (!given.IsNull())
      all.push_back(given);
  };
  for (const LoftRow& row : rows)
  {
    add(row.section);
    for (const Neighbour& neighbour : row.tangency.neighbours)
      add(neighbour.face);
  }
  add(path);
  std::for_each(guides.begin(), guides.end(), add);
  return runInOwnPose(compoundOf(all), {}, [&](const Workpiece& piece) {
    std::vector<LoftRow> there = rows;
    for (LoftRow& row : there)
    {
      row.section = piece.image(row.section);
      for (Neighbour& neighbour : row.tangency.neighbours)
        neighbour = imageOf(neighbour, piece.image);
    }
    std::vector<TopoDS_Wire> guidesThere;
    for (const TopoDS_Wire& guide : guides)
      guidesThere.push_back(TopoDS::Wire(piece.image(guide)));
    return loftHere(there, options, piece.image(path), guidesThere);
  });
}

}   // namespace kel
