/*
 * Builds a sheet or a solid through a row of sections. Wires are matched side by side, and each
 * side becomes a ribbon with one row of poles per section; a point at an end becomes a row whose
 * poles all coincide. The ribbons then turn into surfaces in one of three ways: carried along a
 * path, ruled, or smoothly through the rows with the derivatives that the take-offs ask for. These
 * surfaces are traced from the first wire, so that faces can be told by the edges they come from.
 * Unusable input is returned as a failure, while helpers throw when the geometry itself gives no
 * answer.
 */
#include "loft.h"

#include "carried.h"
#include "guides.h"
#include "region.h"
#include "trace.h"
#include "wires.h"
#include "../solid/shapes.h"
#include "../solid/soundness.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRep_Tool.hxx>
#include <Precision.hxx>
#include <Standard_Failure.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Vertex.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// What is known of a given section. Until guides change the ribbons, row i here is also row i of
// each ribbon.
struct Row
{
  // Points into the caller's list, so a row must not outlive the call of `loft`.
  const TakeOff* takeOff;
  TopoDS_Wire    wire;   // null at a point
  gp_Pnt         middle;
  gp_Vec         ahead;  // from the section before to the one after
};

gp_Pnt middleOf(const TopoDS_Shape& section)
{
  if (section.ShapeType() == TopAbs_VERTEX)
    return BRep_Tool::Pnt(TopoDS::Vertex(section));
  gp_XYZ sum;
  int count = 0;
  for (const TopoDS_Edge& edge : edgesAlong(section)) {
    const BRepAdaptor_Curve curve(edge);
    // Ten places per edge, at 0.05, 0.15 up to 0.95 of its parameters. Ends are left out, so
    // corners do not count twice. Each edge weighs the same, however long it is, so this is no
    // centre of area.
    for (int i = 0; i < 10; i++, count++)
      sum += curve.Value(curve.FirstParameter() + (i + 0.5) * (curve.LastParameter() - curve.FirstParameter()) / 10).XYZ();
  }
  return sum / count;
}

gp_Vec unit(const gp_Vec& vector)
{
  const double length = vector.Magnitude();
  if (length < gp::Resolution())
    throw Standard_Failure("a direction cannot be told");
  return vector / length;
}

// The normal of the section's plane that points ahead; straight ahead for a section without one.
gp_Vec axisOf(const Row& row)
{
  const std::optional<gp_Pln> plane = row.wire.IsNull() ? std::nullopt : planeOf(row.wire);
  if (!plane)
    return unit(row.ahead);
  const gp_Vec normal(plane->Axis().Direction());
  return normal.Dot(row.ahead) < 0 ? -normal : normal;
}

// What the take-off asks of one ribbon where it passes the row. `sign` is -1 at the last section, which the surface reaches
// instead of leaving it.
std::vector<Contact> contactsAt(const Ribbon& ribbon, size_t index, const Row& row, double sign)
{
  const TakeOff& takeOff = *row.takeOff;
  const double speed = takeOff.strength;
  if (takeOff.kind == TakeOff::free)
    return {};
  if (takeOff.kind == TakeOff::smooth) {
    // A strength scales the first derivative once and the second one twice: 2 gives 2 and 4. At
    // the last section the first turns to -2, but the second stays 4, as the square of the sign is
    // 1.
    std::vector<Contact> contacts = {contactAt(ribbon, index, 1, [&](const RowPoint& at) {
      return beyond(takeOff.neighbours, at.point).direction * (sign * speed); })};
    if (takeOff.withCurvature)
      contacts.push_back(contactAt(ribbon, index, 2, [&](const RowPoint& at) {
        return beyond(takeOff.neighbours, at.point).bend * (speed * speed); }));
    return contacts;
  }

  const gp_Vec axis = axisOf(row);
  // The angle is measured from the section's plane: at a quarter turn nothing goes aside, at 60
  // degrees and strength 1 it is 0.87 ahead and 0.5 outward. Since the axis points ahead at both
  // ends, only the part aside takes the sign.
  const double angle = takeOff.kind == TakeOff::across ? M_PI_2 : takeOff.radians;
  const gp_Vec straight = axis * (std::sin(angle) * speed);
  const double aside = sign * std::cos(angle) * speed;
  if (row.wire.IsNull()) {  // a point leaves towards its neighbour's poles
    // A point is only allowed at an end, so its one neighbour is row 1 at the start and the row
    // before at the end.
    const std::vector<Pole>& other = ribbon.rows[index ? index - 1 : 1];
    Contact contact{index, 1, {}};
    for (size_t i = 0; i < other.size(); i++) {
      const gp_Vec to(row.middle, gp_Pnt(other[i].weighted / other[i].weight));
      const gp_Vec outward = unit(to - axis * to.Dot(axis));
      // Poles are stored multiplied by their weights, so a derivative is too. The 0 keeps the
      // weight itself from changing there.
      contact.values.push_back({(straight + outward * aside).XYZ() * ribbon.rows[index][i].weight, 0});
    }
    return {contact};
  }
  // Along a closed outline that runs counterclockwise about the axis, tangent cross axis points
  // outward. One that runs clockwise is turned over, so that outward stays outward. An open
  // section has no inside and leans to the right of its direction, seen against the axis.
  const double side = isClosed(row.wire) && areaVector(row.wire).Dot(axis) < 0 ? -1 : 1;
  return {contactAt(ribbon, index, 1, [&](const RowPoint& at) {
    return straight + unit(at.along.Crossed(axis)) * (side * aside); })};
}

// How far sections are apart, summed up: even steps of the parameter are even steps through space.
std::vector<double> spacing(const std::vector<Ribbon>& ribbons)
{
  // Parameters add up the mean distance between matching poles of all ribbons: means of 10 and 30
  // give 0, 10 and 40. All ribbons share them, so that neighbouring surfaces run in step.
  std::vector<double> params = {0};
  for (size_t row = 1; row < ribbons.front().rows.size(); row++) {
    double sum = 0;
    int count = 0;
    for (const Ribbon& ribbon : ribbons)
      for (size_t i = 0; i < ribbon.rows[row].size(); i++, count++) {
        const Pole &a = ribbon.rows[row - 1][i], &b = ribbon.rows[row][i];
        sum += (a.weighted / a.weight - b.weighted / b.weight).Modulus();
      }
    // Two rows at the same parameter could not be interpolated.
    if (sum / count < Precision::Confusion())
      throw Standard_Failure("two sections lie in one place");
    params.push_back(params.back() + sum / count);
  }
  return params;
}

// The surfaces of sections that follow a path: each section is brought back to the start of the path, and from there on its
// way becomes the next one.
SurfaceGrid surfacesAlong(std::vector<TopoDS_Edge> path, std::vector<Ribbon> sections, const std::vector<Row>& rows)
{
  const auto lengthsOn = [&](const std::vector<TopoDS_Edge>& edges) {
    std::vector<double> lengths;
    for (const Row& row : rows)
      lengths.push_back(nearestLength(edges, row.middle));
    return lengths; };
  std::vector<double> lengths = lengthsOn(path);
  // The path may be drawn against the order of the sections. Then both the order of its edges and
  // each edge are turned, and the lengths have to be measured anew.
  if (lengths.back() < lengths.front()) {
    std::reverse(path.begin(), path.end());
    for (TopoDS_Edge& edge : path)
      edge.Reverse();
    lengths = lengthsOn(path);
  }
  for (size_t i = 1; i < lengths.size(); i++)
    if (lengths[i] - lengths[i - 1] < Precision::Confusion())
      throw Standard_Failure("the sections do not follow each other along the path");

  const std::vector<TopoDS_Edge> pieces = cutAt(path, lengths);
  std::vector<std::vector<PathStation>> strips;
  size_t piece = 0;
  // Pieces that go on smoothly share one strip; only a corner starts a new one. The first station
  // of an appended piece is dropped, since it stands where the piece before ended.
  for (std::vector<PathStation>& strip : stationsAlong(pieces, false, {})) {
    if (piece > 0 && !hasCorners({pieces[piece - 1], pieces[piece]}, false))
      strips.back().insert(strips.back().end(), strip.begin() + 1, strip.end());
    else
      strips.push_back(std::move(strip));
    piece++;
  }

  const double start = lengths.front();
  for (size_t i = 0; i < lengths.size(); i++) {
    // Stations count from the first section, because the path was cut there. So lengths of 5, 12
    // and 30 must become 0, 7 and 25 before the nearest station is looked for.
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
  return carriedAlong(sections, lengths, strips);
}

bool isPoint(const TopoDS_Shape& section) { return section.ShapeType() == TopAbs_VERTEX; }

// Edges as long as the sides of the first section, and from which edge of it each of them comes.
Profile profileOf(const TopoDS_Wire& section, const MatchedSection& sides)
{
  Profile profile;
  std::vector<TopoDS_Edge> pieces;
  for (const Handle(Geom_Curve)& side : sides.sides)
    pieces.push_back(edgeAlong(side, side->FirstParameter(), side->LastParameter()));
  const Outcome wire = wireOf(pieces);
  if (wire.status != Velt::Ok)
    throw Standard_Failure(wire.why.c_str());
  for (const TopoDS_Edge& edge : edgesAlong(section))
    profile.sources.push_back(edge);
  // Edge i along the new wire is taken to come from side i. Matching may split an edge, so several
  // of them can lead to the same source.
  const std::vector<TopoDS_Edge> edges = edgesAlong(wire.shape);
  for (size_t i = 0; i < edges.size(); i++)
    profile.indexOf.Bind(edges[i], sides.edges[i]);
  profile.wires.push_back(TopoDS::Wire(wire.shape));
  return profile;
}

}  // namespace

Outcome loft(const std::vector<LoftRow>& given, const LoftShape& shape, const TopoDS_Shape& path,
             const std::vector<TopoDS_Wire>& guides)
{
  std::vector<TopoDS_Wire> wires;
  std::vector<Row> rows;
  for (size_t i = 0; i < given.size(); i++) {
    const TopoDS_Shape& section = given[i].section;
    if (section.IsNull() || (section.ShapeType() != TopAbs_WIRE && !isPoint(section)))
      return failure("a section is neither a wire nor a point", Velt::InvalidInput);
    if (isPoint(section) && ((i > 0 && i + 1 < given.size()) || shape.closed))
      return failure("only an end of a loft may be a point", Velt::InvalidInput);
    rows.push_back({&given[i].takeOff, {}, middleOf(section), {}});
    if (!isPoint(section)) {
      rows.back().wire = TopoDS::Wire(section);
      wires.push_back(rows.back().wire);
    }
  }
  // Checked before `wires.front()` is used. A closed loft needs three sections, and two points
  // alone have no sides to match.
  if (given.size() < (shape.closed ? 3 : 2) || wires.empty())
    return failure("there are too few sections", Velt::InvalidInput);
  const bool closedSections = isClosed(wires.front());
  if (shape.solid && !closedSections)
    return failure("open sections enclose nothing", Velt::InvalidInput);
  for (const TopoDS_Wire& wire : wires)
    if (isClosed(wire) != closedSections)
      return failure("open and closed sections do not go together", Velt::InvalidInput);
  // Needs the middles of all rows, hence a loop of its own. At the ends, the section itself stands
  // in for the missing neighbour.
  for (size_t i = 0; i < rows.size(); i++)
    rows[i].ahead = gp_Vec(rows[i ? i - 1 : 0].middle, rows[std::min(i + 1, rows.size() - 1)].middle);

  const std::vector<MatchedSection> sections = matchSections(wires, shape.matching);
  const bool startsAtPoint = isPoint(given.front().section), endsAtPoint = isPoint(given.back().section);
  std::vector<Ribbon> ribbons;
  for (size_t side = 0; side < sections.front().sides.size(); side++) {
    std::vector<Handle(Geom_Curve)> curves;
    for (const MatchedSection& section : sections)
      curves.push_back(section.sides[side]);
    Ribbon& ribbon = ribbons.emplace_back(ribbonOf(curves));
    // Keeps the number of poles and the weights of the neighbouring row, so that the rows still
    // fit together. `like` is a copy, so the ribbon it comes from can be extended with the result.
    const auto pointRow = [&](const gp_Pnt& point, std::vector<Pole> like) {
      for (Pole& pole : like)
        pole.weighted = point.XYZ() * pole.weight;
      return like; };
    if (startsAtPoint)
      ribbon.rows.insert(ribbon.rows.begin(), pointRow(rows.front().middle, ribbon.rows.front()));
    if (endsAtPoint)
      ribbon.rows.push_back(pointRow(rows.back().middle, ribbon.rows.back()));
    // The first row comes again as the last, so three sections give four rows and four parameters;
    // the last parameter closes the round.
    if (shape.closed)
      ribbon.rows.push_back(ribbon.rows.front());
  }

  const std::vector<TopoDS_Wire> paths = wiresOf(path);
  if (!path.IsNull() && (paths.size() != 1 || shape.closed))
    return failure("the path is not one line, or the loft does not end", Velt::InvalidInput);
  std::vector<double> params = spacing(ribbons);
  if (!guides.empty()) {
    if (shape.closed)
      return failure("a loft without ends has no room for guides", Velt::InvalidInput);
    // Ribbons and parameters are replaced together, as each row needs its own parameter. Take-offs
    // go by the index of a given section, so they are asked only without guides.
    GuidedRibbons bent = guided(ribbons, params, guides, closedSections);
    ribbons = std::move(bent.ribbons);
    params = std::move(bent.params);
  }
  SurfaceGrid surfaces;
  // Along a path neither `ruled` nor the take-offs have a say.
  if (!path.IsNull())
    surfaces = surfacesAlong(edgesAlong(paths.front()), ribbons, rows);
  else for (const Ribbon& ribbon : ribbons) {
    if (shape.ruled && guides.empty()) {
      surfaces.push_back(ruledSurfaces(ribbon));
      continue;
    }
    std::vector<Contact> contacts;
    // Only the last section of a loft that ends is arrived at. In a closed one the surface leaves
    // every section, so the sign stays 1.
    for (size_t i = 0; guides.empty() && i < rows.size(); i++)
      for (Contact& contact : contactsAt(ribbon, i, rows[i], !shape.closed && i + 1 == rows.size() ? -1 : 1))
        contacts.push_back(std::move(contact));
    surfaces.push_back({surfaceThrough(ribbon, params, contacts, shape.closed && shape.smoothSeam)});
  }

  // Taken from the first wire, for the first section may be a point. Its edges are those of the
  // matched sides, so that there is one for each column of surfaces.
  const Profile profile = profileOf(wires.front(), sections.front());
  Trace trace = traceOf(profile.wires.front(), patchworkOf(surfaces));
  if (shape.solid)
    return accept(solidInside({std::move(trace)}, profile));
  Outcome result;
  describe(trace.swept, profile, result.made);
  result.shape = bodyForm(compoundOf(trace.faces));
  return accept(std::move(result));
}

}  // namespace kel
