/*
 * Replaces the surfaces of round faces by rotated copies and rebuilds the body on them. A rotated
 * surface is chosen first, either far from another body or between the vertices of the face. Then
 * relaid() covers the old face with a larger one on the new surface, splits it along the old
 * borders without the seam, and keeps the parts that lie inside the old face. Solids are put
 * together again from all faces and accepted only if their volume is unchanged; a single sheet is
 * checked by its area. The history from old to new entities is carried through every step.
 */
#include "movedSeams.h"

#include "alarm.h"
#include "budget.h"
#include "spans.h"

#include "../join/edgeJoin.h"
#include "../measure/nearest.h"
#include "../shape/pcurves.h"
#include "../shape/pointsOnFaces.h"
#include "../shape/shapes.h"
#include "../solid/sheets.h"
#include "../tolerances.h"

#include <BOPTools_AlgoTools2D.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepAlgoAPI_Splitter.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepTools.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <ElCLib.hxx>
#include <Geom2dAdaptor_Curve.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <Geom_ElementarySurface.hxx>
#include <Precision.hxx>
#include <ShapeAnalysis_Surface.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>

#include <algorithm>
#include <cmath>
#include <utility>

namespace kel {

namespace {

// Returns a face on the rotated surface that covers the old face and a little more.
TopoDS_Face groundFor(const BRepAdaptor_Surface& surface, const Handle(Geom_Surface) & turned)
{
  // Cylinders and cones are endless along v and need explicit limits; the other surfaces are taken
  // with their natural bounds.
  if (surface.GetType() != GeomAbs_Cylinder && surface.GetType() != GeomAbs_Cone)
    return BRepBuilderAPI_MakeFace(turned, Precision::Confusion());
  double low = surface.FirstVParameter(), high = surface.LastVParameter();
  const double margin = 0.1 * (high - low);
  // For v from 0 to 10 this gives -10, which both tests below reject, so the face reaches from -1
  // to 11.
  double apex = 2 * low - high;   // out of reach, for surfaces without an apex
  if (surface.GetType() == GeomAbs_Cone)
    apex = -surface.Cone().RefRadius() / std::sin(surface.Cone().SemiAngle());
  // A cone must not continue beyond its apex, where its other half begins. If the apex lies within
  // the margin, or inside the range by at most a hundredth of it, the face ends exactly there:
  // with low = 0 and the apex at 0, it starts at 0 instead of -1.
  const double lower = apex > low - margin && apex <= low + margin / 100 ? apex : low - margin;
  const double upper = apex < high + margin && apex >= high - margin / 100 ? apex : high + margin;
  return BRepBuilderAPI_MakeFace(turned, 0, 2 * M_PI, lower, upper, Precision::Confusion());
}

// True if a curve crosses the seam of a closed surface: the parameters of two neighbouring points lie at opposite ends.
bool passesSeam(const Handle(Geom_Surface) & surface, const Handle(Geom_Curve) & curve, double first, double last)
{
  constexpr int kSteps = 12;
  ShapeAnalysis_Surface places(surface);
  gp_Pnt2d before;
  for (int i = 0; i < kSteps; ++i)
  {
    // Samples lie in the middle of twelve equal stretches, never at the ends of the curve. An end
    // on the seam itself could be given either of two parameters and look like a crossing.
    const gp_Pnt2d here =
      places.ValueOfUV(curve->Value(first + (i + 0.5) / kSteps * (last - first)), Precision::Confusion());
    // A step from u = 6.2 to u = 0.1 changes it by 6.1, more than half of 6.283, though the points
    // are close together.
    if (i > 0 && ((surface->IsUPeriodic() && std::abs(here.X() - before.X()) > surface->UPeriod() / 2) ||
                  (surface->IsVPeriodic() && std::abs(here.Y() - before.Y()) > surface->VPeriod() / 2)))
      return true;
    before = here;
  }
  return false;
}

// Adds the pcurve of a border on the new surface. The engine would do so itself, but takes ten times as long. Borders that cross
// the seam are left to the engine, which divides them first.
void trace(const TopoDS_Edge& border, const TopoDS_Face& ground)
{
  const Handle(Geom_Surface) surface = BRep_Tool::Surface(ground);
  double first = 0, last = 0;
  const Handle(Geom_Curve) curve = BRep_Tool::Curve(border, first, last);
  if (passesSeam(surface, curve, first, last))
    return;
  Handle(Geom2d_Curve) line = projectedPcurve(surface, curve, first, last);
  if (line.IsNull())
    return;
  // Shifts the pcurve by whole periods into the range of the face, as the projection may have
  // placed it a turn away.
  BOPTools_AlgoTools2D::AdjustPCurveOnFace(ground, first, last, line, line);
  double low[2], high[2], miss = 0;
  surface->Bounds(low[0], high[0], low[1], high[1]);
  // The pcurve is only stored if all samples lie within the bounds of the surface. Otherwise the
  // border stays without one, as if it had crossed the seam.
  for (const double at : eachDivided(spansOf(Geom2dAdaptor_Curve(line, first, last)), 8))
  {
    const gp_Pnt2d place = line->Value(at);
    for (int i = 0; i < 2; ++i)
      if (place.Coord(i + 1) < low[i] - Precision::PConfusion() ||
          place.Coord(i + 1) > high[i] + Precision::PConfusion())
        return;
    miss = std::max(miss, surface->Value(place.X(), place.Y()).Distance(curve->Value(at)));
  }
  // The largest deviation found becomes the least tolerance of the edge. The border shares its
  // data with the old face, so the pcurve is added there too.
  BRep_Builder().UpdateEdge(border, line, ground, miss);
}

// Returns the parts of the rotated surface that together cover the old face. The result is empty
// if the engine fails or no part lies inside, so callers have to compare volume or area
// afterwards.
std::vector<TopoDS_Shape> relaid(const TopoDS_Face& face, const Handle(Geom_Surface) & turned)
{
  // The map ignores orientation, so the second, reversed use of a seam is found and removes it
  // again. Degenerated edges are left out, since they have no curve in space to split along.
  TopTools_MapOfShape once;   // edges that occur once; a seam occurs twice
  for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
    if (!BRep_Tool::Degenerated(TopoDS::Edge(edge.Current())) && !once.Add(edge.Current()))
      once.Remove(edge.Current());
  std::vector<TopoDS_Shape> borders;
  for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
    if (once.Contains(edge))
      borders.push_back(edge);
  const TopoDS_Face ground = groundFor(BRepAdaptor_Surface(face), turned);
  for (const TopoDS_Shape& border : borders)
    trace(TopoDS::Edge(border), ground);
  std::vector<TopoDS_Shape> parts = {ground};
  // A full sphere or torus has no borders except its seam and poles; its new face is kept whole.
  if (!borders.empty())
  {
    BRepAlgoAPI_Splitter engine;
    engine.SetArguments(listOf({ground}));
    engine.SetTools(listOf(borders));
    // Keeps the engine from changing the borders, which still belong to the old body.
    engine.SetNonDestructive(true);
    {
      const Alarm alarm;
      engine.Build();
    }
    if (engine.HasErrors() || engine.Shape().IsNull())
      return {};
    parts = entitiesOf(engine.Shape(), TopAbs_FACE);
  }
  // One inner point decides for a whole part, because the splitter has cut along all borders and
  // no part can lie on both sides. The point is projected onto the old surface and classified in
  // the old face, so the new parameters play no role. Parts without an inner point are dropped.
  const BRepTopAdaptor_FClass2d inside(face, Precision::PConfusion());
  ShapeAnalysis_Surface places(BRep_Tool::Surface(face));
  parts.erase(std::remove_if(parts.begin(), parts.end(),
                             [&](const TopoDS_Shape& part) {
                               const auto place = innerPoint(TopoDS::Face(part));
                               return !place || inside.Perform(
                                                  places.ValueOfUV(place->point, Precision::Confusion())) != TopAbs_IN;
                             }),
              parts.end());
  return parts;
}

}   // namespace

Handle(Geom_Surface) rotatedAboutOwnAxis(const Handle(Geom_Surface) & surface, double angle)
{
  const GeomAdaptor_Surface round(surface);
  gp_Ax1 axis;
  switch (round.GetType())
  {
  case GeomAbs_Sphere: {
    const gp_Ax3 axes = round.Sphere().Position();
    // A turn about the sphere's main axis would move the seam but leave both poles in place. This
    // inclined axis moves the poles as well.
    axis = gp_Ax1(axes.Location(),
                  gp_Vec(axes.XDirection()) * 0.3 + gp_Vec(axes.YDirection()) * 0.5 + gp_Vec(axes.Direction()) * 0.7);
    break;
  }
  case GeomAbs_Cylinder: axis = round.Cylinder().Axis(); break;
  case GeomAbs_Cone: axis = round.Cone().Axis(); break;
  case GeomAbs_Torus: axis = round.Torus().Axis(); break;
  case GeomAbs_SurfaceOfRevolution: axis = round.AxeOfRevolution(); break;
  default: return {};
  }
  return Handle(Geom_Surface)::DownCast(surface->Rotated(axis, angle));
}

Handle(Geom_Surface) surfaceWithSeamBetweenVertices(const TopoDS_Face& face, const TopTools_MapOfShape& whole)
{
  constexpr double kTurn = 2 * M_PI;
  const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
  // The turned surface is thrown away; the call only tells whether the surface has an axis to turn
  // about.
  if (rotatedAboutOwnAxis(surface, M_PI).IsNull() || GeomAdaptor_Surface(surface).GetType() == GeomAbs_Sphere)
    return {};
  std::vector<double> corners;
  std::vector<std::pair<double, double>> taken;
  for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
  {
    double first = 0, last = 0;
    const Handle(Geom2d_Curve) path = BRep_Tool::CurveOnSurface(TopoDS::Edge(edge), face, first, last);
    const auto [low, high] = std::minmax({path->Value(first).X(), path->Value(last).X()});
    // Angles are brought into one turn, so that ends on both sides of the old seam can be sorted
    // together.
    for (const double end : {low, high})
      corners.push_back(ElCLib::InPeriod(end, 0, kTurn));
    // The stretch keeps its original limits, which may go beyond a full turn.
    if (whole.Contains(edge))
      taken.emplace_back(low, high);
  }
  const auto isTaken = [&](double place) {
    return std::any_of(taken.begin(), taken.end(), [&](const std::pair<double, double>& stretch) {
      // Measures from the start of the stretch, so stretches across the seam work too. For 5.5 to
      // 7.0, a place at 0.3 is 1.08 behind the start and taken, whereas 1.0 is 1.78 behind it and
      // free.
      return ElCLib::InPeriod(place - stretch.first, 0, kTurn) < stretch.second - stretch.first;
    });
  };
  if (!isTaken(M_PI) &&
      std::none_of(corners.begin(), corners.end(), [](double corner) { return std::abs(corner - M_PI) < kSamePlace; }))
    return {};
  // There is at least one corner here: without any, nothing would be taken either, and the
  // function would have returned above. Repeating the first corner one turn later adds the gap
  // across the old seam.
  std::sort(corners.begin(), corners.end());
  corners.push_back(corners.front() + kTurn);
  double best = 0, middle = 0;
  for (size_t i = 1; i < corners.size(); ++i)
  {
    // No gap exceeds one turn, so the extra turn ranks every free gap above all taken ones. With
    // corners at 0, 1 and 3.14, where only the last gap is taken, the worths are 7.28, 8.42 and
    // 3.14, and the seam goes to 2.07. Gaps of almost no width get no such bonus.
    const double here = (corners[i] + corners[i - 1]) / 2, between = corners[i] - corners[i - 1];
    if (const double worth = between > kSamePlace && !isTaken(here) ? kTurn + between : between;
        worth > best + kSamePlace)
    {
      best = worth;
      middle = here;
    }
  }
  // Angles run the other way round on a mirrored surface.
  const auto form = Handle(Geom_ElementarySurface)::DownCast(surface);
  // The middle of the last gap may exceed a full turn, which makes no difference to a rotation.
  // Surfaces of revolution are not elementary and take the angle unchanged.
  return rotatedAboutOwnAxis(surface, form.IsNull() || form->Position().Direct() ? middle : -middle);
}

// Returns the surface of a face with its seam as far as possible from the given box. Null if the surface cannot be rotated.
static Handle(Geom_Surface) withSeamFarFrom(const Bnd_Box& there, const TopoDS_Face& face)
{
  double left = 0, right = 0, low = 0, high = 0, farthest = -1;
  BRepTools::UVBounds(face, left, right, low, high);
  Handle(Geom_Surface) best;
  for (const double angle : {0.7, 2.3, 3.9, 5.5})   // angles at which designers hardly place anything
  {
    const Handle(Geom_Surface) turned = rotatedAboutOwnAxis(BRep_Tool::Surface(face), angle);
    if (turned.IsNull())
      return {};
    double away = HUGE_VAL;
    // The seam lies at u = 0 and is represented by three points across the height of the face; the
    // nearest one counts.
    for (const double share : {0., 0.5, 1.})
    {
      Bnd_Box place;
      place.Set(turned->Value(0, low + (high - low) * share));
      away = std::min(away, place.Distance(there));
    }
    // Only a clear gain replaces the earlier choice, so rounding does not decide between equal
    // angles. If the box contains a point of every seam, all distances are 0 and the first angle
    // stays.
    if (away < farthest + kSamePlace)
      continue;
    farthest = away;
    best = turned;
  }
  return best;
}

Outcome withSeamsMoved(const TopoDS_Shape& body, const TopoDS_Shape& other)
{
  const Bnd_Box there = boxOf(other);
  NewSurfaces turned;
  // Faces out of reach of the other body keep their surfaces. Those that cannot be rotated are not
  // entered either, and if no entry remains, withNewSurfaces() reports the failure.
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    if (!boxOf(face).IsOut(there))
      if (const Handle(Geom_Surface) surface = withSeamFarFrom(there, TopoDS::Face(face)); !surface.IsNull())
        turned.Bind(face, surface);
  return withNewSurfaces(body, turned);
}

Outcome withNewSurfaces(const TopoDS_Shape& body, const NewSurfaces& newSurfaces)
{
  if (kindOf(body) != BodyKind::solid)
    return internalFailure("no solid");
  if (newSurfaces.IsEmpty())
    return internalFailure("no round faces");
  Outcome laid = sameEntities({}, new BRepTools_History);
  std::vector<TopoDS_Shape> faces;
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
  {
    const Handle(Geom_Surface)* const ground = newSurfaces.Seek(face);
    if (!ground)
    {
      faces.push_back(face);
      continue;
    }
    // A face that yields no parts is not reported at once; it is then missing from the compound,
    // and the building of the solid and the volume comparison have to notice.
    for (const TopoDS_Shape& part : relaid(TopoDS::Face(face.Oriented(TopAbs_FORWARD)), *ground))
    {
      faces.push_back(part);
      laid.history->AddModified(face, part);
    }
  }
  // Comes before the solid is built, so that running out of time is reported as such and not as a
  // failure to lay the faces.
  if (Budget::ofOperation().isSpent())
    return outOfTimeFailure();
  laid.shape = compoundOf(faces);
  Outcome solid = solidOf(laid.shape);
  if (solid.status != Velt::Ok)
    return internalFailure("the faces cannot be laid anew");
  Outcome result = then(std::move(laid), std::move(solid));
  // The slack grows with the size of the body, as rounding errors of volumes do.
  const double slack = kSameVolume * boxVolumeOf(body);
  return std::abs(volumeChange(body, result.shape)) < slack ? result : internalFailure("the faces cannot be laid anew");
}

// Completes the history of vertices and edges, of which sewing forgets a part.
static void findLostParts(const TopoDS_Shape& body, Outcome& laid)
{
  // Pairs old entities without an heir in the new shape with new entities that no old one accounts
  // for. Everything new starts as unknown and is struck off when an old entity survives or has it
  // as an heir.
  const auto missing = [&](TopAbs_ShapeEnum kind) {
    std::vector<TopoDS_Shape> lost, found = entitiesOf(laid.shape, kind);
    TopTools_MapOfShape unknown = mapOf(found);
    for (const TopoDS_Shape& old : entitiesOf(body, kind))
    {
      bool isKnown = unknown.Remove(old);
      // Every heir has to be struck off, even after the first is found; otherwise the second half
      // of a divided edge would count as unexplained.
      for (const TopoDS_Shape& heir : laid.history->Modified(old))
        isKnown |= unknown.Remove(heir);
      if (!isKnown)
        lost.push_back(old);
    }
    found.erase(std::remove_if(found.begin(), found.end(), [&](const auto& part) { return !unknown.Contains(part); }),
                found.end());
    return std::make_pair(lost, found);
  };
  // Vertices are matched by position alone. Replacing drops heirs that are recorded but no longer
  // occur in the shape.
  const auto [corners, newCorners] = missing(TopAbs_VERTEX);
  for (const TopoDS_Shape& old : corners)
    for (const TopoDS_Shape& now : newCorners)
      if (BRep_Tool::Pnt(TopoDS::Vertex(old)).Distance(BRep_Tool::Pnt(TopoDS::Vertex(now))) < kSamePlace)
        laid.history->ReplaceModified(old, now);
  const auto [edges, newEdges] = missing(TopAbs_EDGE);
  for (const TopoDS_Shape& old : edges)
  {
    bool isFirst = true;
    for (const TopoDS_Shape& now : newEdges)
    {
      if (BRep_Tool::Degenerated(TopoDS::Edge(old)) || BRep_Tool::Degenerated(TopoDS::Edge(now)))
        continue;
      const BRepAdaptor_Curve part(TopoDS::Edge(now));
      // The middle of the new edge is sought on the old one, not the reverse, because a new seam
      // may have cut the old edge into pieces that miss its middle.
      const gp_Pnt middle = part.Value((part.FirstParameter() + part.LastParameter()) / 2);
      if (nearestOn(BRepAdaptor_Curve(TopoDS::Edge(old)), middle).distance > kSamePlace)
        continue;
      // The first piece replaces outdated heirs and the others are added. For an edge cut in
      // three, replacing each time would leave only the last piece.
      if (std::exchange(isFirst, false))
        laid.history->ReplaceModified(old, now);
      else
        laid.history->AddModified(old, now);
    }
  }
}

Outcome withSeamsRotated(const TopoDS_Shape& body, const NewSurfaces& newSurfaces)
{
  // Collects the ends of old seams and poles from the old faces, as positions, because the rebuilt
  // solid may have other vertices there.
  std::vector<gp_Pnt> ends;
  for (NewSurfaces::Iterator face(newSurfaces); face.More(); face.Next())
    for (const TopoDS_Shape& edge : entitiesOf(face.Key(), TopAbs_EDGE))
      if (BRep_Tool::Degenerated(TopoDS::Edge(edge)) ||
          BRep_Tool::IsClosed(TopoDS::Edge(edge), TopoDS::Face(face.Key())))
        for (const TopoDS_Shape& vertex : entitiesOf(edge, TopAbs_VERTEX))
          ends.push_back(BRep_Tool::Pnt(TopoDS::Vertex(vertex)));
  Outcome laid = withNewSurfaces(body, newSurfaces);
  if (laid.status != Velt::Ok)
    return laid;
  // The history must be complete before the edges are joined, because the history of the joining
  // is appended to it.
  findLostParts(body, laid);
  // Only vertices away from the old seam ends are protected from joining. Those where the new
  // seams meet the borders are among them, unless they fall on an old end.
  TopTools_MapOfShape keep;
  for (const TopoDS_Shape& vertex : entitiesOf(laid.shape, TopAbs_VERTEX))
    if (std::none_of(ends.begin(), ends.end(), [&](const gp_Pnt& end) {
          return end.Distance(BRep_Tool::Pnt(TopoDS::Vertex(vertex))) < Precision::Confusion();
        }))
      keep.Add(vertex);
  Outcome joined = joinEdges(laid.shape, keep);
  return then(std::move(laid), std::move(joined));
}

Outcome sheetWithSeamMoved(const TopoDS_Shape& sheet)
{
  const std::vector<TopoDS_Shape> faces = entitiesOf(sheet, TopAbs_FACE);
  if (faces.size() != 1)
    return internalFailure("not one face");
  const TopoDS_Face face = TopoDS::Face(faces.front());
  const Handle(Geom_Surface) turned = rotatedAboutOwnAxis(BRep_Tool::Surface(face), M_PI_2);
  if (turned.IsNull())
    return internalFailure("no round face");
  std::vector<TopoDS_Shape> parts = relaid(TopoDS::Face(face.Oriented(TopAbs_FORWARD)), turned);
  Outcome laid = sameEntities({}, new BRepTools_History);
  for (TopoDS_Shape& part : parts)
  {
    // The parts were laid for the forward face, so a reversed sheet gets its side back here,
    // before history and compound take copies of the part.
    part.Orientation(face.Orientation());
    laid.history->AddModified(face, part);
  }
  laid.shape = bodyForm(compoundOf(parts));
  const double area = areaOf(sheet);
  // A sheet encloses no volume, so its area shows whether a part was lost or one too many was
  // kept.
  return std::abs(areaOf(laid.shape) - area) < kSameVolume * area ? laid
                                                                  : internalFailure("the face cannot be laid anew");
}

}   // namespace kel
