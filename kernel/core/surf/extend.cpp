#include "extend.h"

#include "guarded.h"
#include "patchwork.h"
#include "profileOffset.h"
#include "region.h"
#include "roof.h"
#include "spans.h"
#include "splineFaces.h"
#include "tangency.h"
#include "tolerances.h"

#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../shape/wires.h"
#include "../solid/sheets.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepLib.hxx>
#include <BRepTools.hxx>
#include <BRep_Tool.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

#include <algorithm>
#include <cmath>
#include <iterator>

namespace kel {

namespace {

constexpr char kTooFar[] = "the surface cannot go on so far";

// True if a strip reaches beyond the apex of a cone: its far edge then runs against its near edge.
bool passesApex(const Ribbon& strip)
{
  const Handle(Geom_BSplineCurve) near = rowCurve(strip, 0), far = rowCurve(strip, 1);
  if (near.IsNull() || far.IsNull())
    return false;
  const std::vector<double> params = sampleParams(GeomAdaptor_Curve(near), 8);
  return std::all_of(params.begin(), params.end(), [&](double param) {
    const gp_Vec before = near->DN(param, 1);
    return before.Dot(far->DN(param, 1)) < -kParallel * before.SquareMagnitude();
  });
}

// Returns the border as the first row of a strip. Where the face twists along a straight border, the row gets more poles: with only
// two, the strip would be too narrow in the middle.
Ribbon ribbonAt(const Neighbour& border)
{
  constexpr int kSpans = 8;
  const Handle(Geom_Curve) curve = curveAlong(border.edge);
  const Ribbon ribbon = ribbonOf({curve});
  const auto directionAt = [&](double param) {
    return continuationAt({border}, curve->Value(param), curve->DN(param, 1)).direction;
  };
  const bool isStraight = ribbon.rows[0].size() == 2;
  return isStraight &&
             !directionAt(curve->FirstParameter()).IsParallel(directionAt(curve->LastParameter()), kSmoothAngle)
           ? refined(ribbon, kSpans)
           : ribbon;
}

// Returns a strip beyond each border. The strips of two borders that meet share an edge.
std::vector<TopoDS_Shape> stripsAt(const std::vector<Neighbour>& borders, double distance)
{
  std::vector<Ribbon> ribbons;
  std::vector<Joint> joints;
  for (size_t i = 0; i < borders.size(); ++i)
  {
    ribbons.push_back(ribbonAt(borders[i]));
    for (size_t k = 0; k < borders.size(); ++k)
      if (endOf(borders[i].edge).Distance(startOf(borders[k].edge)) < kJoinGap)
        joints.emplace_back(i, k);
  }
  const std::vector<RowDerivative> extensions = extensionVectors(ribbons, borders, joints, distance);
  std::vector<TopoDS_Shape> strips;
  for (size_t i = 0; i < borders.size(); ++i)
  {
    ribbons[i].rows.push_back(ribbons[i].rows.front());
    for (size_t pole = 0; pole < extensions[i].values.size(); ++pole)
      ribbons[i].rows.back()[pole].weighted += extensions[i].values[pole].weighted;
    if (passesApex(ribbons[i]))
      throw Standard_Failure(kTooFar);
    strips.push_back(patchworkOf({ruledSurfaces(ribbons[i])}).faces[0][0]);
  }
  return strips;
}

// Enlarges a planar face by moving the given borders of its outline outwards. The edges beside them are lengthened or shortened to
// the new corners.
Outcome growFlat(const TopoDS_Face& face, const std::vector<Neighbour>& borders, double distance)
{
  const TopoDS_Wire outline = BRepTools::OuterWire(face);
  std::vector<double> distances;
  for (const TopoDS_Edge& edge : edgesAlong(outline))
  {
    const bool moves =
      std::any_of(borders.begin(), borders.end(), [&](const Neighbour& border) { return border.edge.IsSame(edge); });
    distances.push_back(moves ? -distance : 0);
  }
  const std::optional<gp_Dir> normal = normalOf(face);
  if (std::count(distances.begin(), distances.end(), -distance) != int(borders.size()))
    return failure("a hole cannot be extended");
  const gp_Pln plane(startOf(edgesAlong(outline).front()), *normal);
  Outcome grown = offsetEdgeByEdge(outline, plane, distances);
  // A concave border may be curved more tightly than the distance allows. Its offset then gets a corner.
  if (grown.status != Velt::Ok && distances.size() == borders.size())
    grown = trimmedOffset(outline, plane, -distance);
  if (grown.status != Velt::Ok)
    return grown;
  // At an acute corner the moved borders may intersect in the wrong place, which makes the outline smaller.
  if (areaVector(TopoDS::Wire(grown.shape)).Magnitude() < areaVector(outline).Magnitude())
    return failure("the borders would cross each other");
  std::vector<TopoDS_Wire> wires = {TopoDS::Wire(grown.shape)};
  Outcome result;
  result.history = grown.history;
  for (TopoDS_Iterator wire(face); wire.More(); wire.Next())
    if (!wire.Value().IsSame(outline))
    {
      const Outcome hole = wireOf(edgesAlong(wire.Value()));
      result.history->Merge(hole.history);
      wires.push_back(TopoDS::Wire(hole.shape));
    }
  const TopoDS_Face made = faceBoundedBy(wires);
  result.history->AddModified(face, made);
  result.shape = bodyForm(made);
  return acceptIfSound(std::move(result));
}

// True if the parameter range of a conical face reaches beyond the apex.
bool passesApex(const TopoDS_Face& face, const double (&bounds)[4])
{
  const BRepAdaptor_Surface surface(face, false);
  if (surface.GetType() != GeomAbs_Cone)
    return false;
  const gp_Cone cone = surface.Cone();
  const double tip = -cone.RefRadius() / std::sin(cone.SemiAngle());
  return bounds[2] < tip - Precision::Confusion() && bounds[3] > tip + Precision::Confusion();
}

// Extends a face around a surface that is periodic, at most until the face closes, and clears `grows` for the bounds that it has
// moved. The engine's own function would stop at the seam.
TopoDS_Face growRound(const TopoDS_Face& face, bool grows[4], double distance)
{
  const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
  double bounds[4];
  BRepTools::UVBounds(face, bounds[0], bounds[1], bounds[2], bounds[3]);
  const double old[4] = {bounds[0], bounds[1], bounds[2], bounds[3]};
  for (int side = 0; side < 4; ++side)
  {
    const bool isU = side < 2;
    if (!grows[side] || !(isU ? surface->IsUPeriodic() : surface->IsVPeriodic()))
      continue;
    constexpr int kPlaces = 8;
    double speed = 0;
    for (int i = 0; i <= kPlaces; ++i)
    {
      const double* const across = isU ? old + 2 : old;
      const double beside = across[0] + (across[1] - across[0]) * i / kPlaces;
      const TangentPlane there = tangentPlaneAt(*surface, isU ? old[side] : beside, isU ? beside : old[side]);
      speed = std::max(speed, (isU ? there.du : there.dv).Magnitude());
    }
    const double period = isU ? surface->UPeriod() : surface->VPeriod(), *const range = isU ? bounds : bounds + 2;
    const double step = std::min(distance / speed, period - (range[1] - range[0]));
    bounds[side] += side % 2 ? step : -step;
    grows[side] = false;
  }
  if (std::equal(old, old + 4, bounds))
    return face;
  const TopoDS_Face grown =
    BRepBuilderAPI_MakeFace(surface, bounds[0], bounds[1], bounds[2], bounds[3], Precision::Confusion());
  return grown;
}

// True if all extended borders have moved by the distance. Only spline surfaces are examined: where they narrow, the engine extends
// them by another length.
bool goesAsFar(const TopoDS_Face& face, const double (&before)[4], const double (&after)[4], const bool (&grows)[4],
               double distance)
{
  constexpr int kPlaces = 8;
  constexpr double kMiss = 0.01;
  const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
  if (BRepAdaptor_Surface(face, false).GetType() != GeomAbs_BSplineSurface)
    return true;
  for (int side = 0; side < 4; ++side)
    for (int i = 0; i <= kPlaces && grows[side]; ++i)
    {
      const double* const across = side < 2 ? before + 2 : before;
      const double beside = across[0] + (across[1] - across[0]) * i / kPlaces;
      const auto at = [&](double bound) {
        return side < 2 ? surface->Value(bound, beside) : surface->Value(beside, bound);
      };
      if (std::abs(at(before[side]).Distance(at(after[side])) - distance) > kMiss * distance)
        return false;
    }
  return true;
}

// Extends a face together with its surface. Fails for trimmed faces, whose edges do not all run along bounds of the parameters.
Outcome growSurface(const TopoDS_Face& face, const std::vector<Neighbour>& borders, double distance)
{
  if (!fillsParameterRange(face))
    return failure("the face is trimmed");
  bool grows[4] = {};
  for (const Neighbour& border : borders)
    grows[parameterBoundOf(border.edge, face)] = true;

  const TopoDS_Face round = growRound(TopoDS::Face(face.Oriented(TopAbs_FORWARD)), grows, distance);
  TopoDS_Face made = round;
  if (std::find(std::begin(grows), std::end(grows), true) != std::end(grows))
    BRepLib::ExtendFace(round, distance, grows[0], grows[1], grows[2], grows[3], made);
  if (made.IsNull())
    return failure("the surface cannot be extended");
  double before[4], after[4];
  BRepTools::UVBounds(round, before[0], before[1], before[2], before[3]);
  BRepTools::UVBounds(made, after[0], after[1], after[2], after[3]);
  for (int side = 0; side < 4; ++side)
    if (grows[side] &&
        !((side % 2 ? after[side] - before[side] : before[side] - after[side]) > Precision::PConfusion()))
      return failure("the surface ends at a border");   // a surface of revolution, for example, ends with its profile
  if (passesApex(made, after))
    return failure(kTooFar);
  if (!goesAsFar(made, before, after, grows, distance))
    return internalFailure("the engine does not go as far on this surface");
  made.Orientation(face.Orientation());
  Outcome result;
  result.shape = bodyForm(made);
  result.history = new BRepTools_History;
  result.history->AddModified(face, made);
  return acceptIfSound(std::move(result));
}

// Refuses an extension that crosses itself, as it may beyond concave borders.
Outcome withoutCrossings(Outcome extended)
{
  return extended.status == Velt::Ok && crossesItself(extended.shape) ? failure("the extension would cross itself")
                                                                      : extended;
}

}   // namespace

Outcome extensionStrips(const std::vector<Neighbour>& borders, double distance)
{
  if (borders.empty() || !std::isfinite(distance) || distance < Precision::Confusion())
    return failure("there is nothing to extend", Velt::InvalidInput);
  Outcome result;
  const std::vector<TopoDS_Shape> strips = stripsAt(borders, distance);
  for (size_t i = 0; i < strips.size(); ++i)
    result.made.push_back({strips[i], Role::side, uint32_t(i), 0, {borders[i].edge}});
  result.shape = bodyForm(compoundOf(strips));
  return withoutCrossings(acceptIfSound(std::move(result)));
}

Outcome extend(const TopoDS_Shape& sheet, const std::vector<Neighbour>& borders, double distance)
{
  const Outcome strips = guarded("strips", [&] { return extensionStrips(borders, distance); });
  if (strips.status == Velt::InvalidInput)
    return strips;
  const std::vector<TopoDS_Shape> faces = entitiesOf(sheet, TopAbs_FACE);
  if (faces.size() == 1)
  {
    const TopoDS_Face& face = TopoDS::Face(faces.front());
    const Outcome grown = guarded("one face grown", [&] {
      return withoutCrossings(normalOf(face) ? growFlat(face, borders, distance)
                                             : growSurface(face, borders, distance));
    });
    if (grown.status == Velt::Ok)
      return grown;
  }
  if (strips.status != Velt::Ok)
    return strips;

  BRepBuilderAPI_Sewing sewing(kJoinGap);
  for (const TopoDS_Shape& face : faces)
    sewing.Add(face);
  for (const Made& made : strips.made)
    sewing.Add(made.what);
  sewing.Perform();
  Outcome result;
  result.shape = bodyForm(sewing.SewedShape());
  result.history = historyOfSewing(sheet, sewing);
  for (Made made : strips.made)
  {
    made.what = sewing.Modified(made.what);
    result.made.push_back(std::move(made));
  }
  return withoutCrossings(acceptIfSound(std::move(result), {sheet}));
}

}   // namespace kel
