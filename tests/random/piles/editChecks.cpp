/*
 * Judges edits of solids by sampling, without an expected shape to compare with. The checks take
 * bodies from before and after an edit, spread sample points over their faces, step a little to
 * one side and ask whether the edited body has material there. They return an empty string if
 * nothing is wrong, or else the first fault found and its place. Samples near borders, or where
 * neighbours decide the outcome, are mostly left out instead of judged. The generators start from
 * their default seed, so that runs use the same samples.
 */
#include "editChecks.h"

#include "shape/descent.h"
#include "shape/edgeSides.h"
#include "shape/shapes.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRep_Tool.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>
#include <sstream>

namespace kel::test {
namespace {

constexpr double kBeside = 6 * BodySurface::kDeviation;   // distance at which a point certainly lies beside a face
constexpr int kSamples = 8;                               // on each face
constexpr double kMitre = 4;   // how far sharp corners reach after an offset, as a multiple of it

std::string at(const char* what, const gp_Pnt& point)
{
  std::ostringstream text;
  text << what << " at " << point.X() << ' ' << point.Y() << ' ' << point.Z();
  return text.str();
}

// Returns the point at this distance from the surface. A positive step moves it farther away, a negative one nearer.
gp_Pnt beside(const SurfacePoint& sample, double distance, double step)
{
  // The step follows the sign of the distance: with a step of -0.1, distance 2 becomes 1.9 and
  // distance -2 becomes -1.9. Distance 0 counts as positive, so a negative step then goes against
  // the normal.
  return sample.point.Translated(sample.normal * (distance + (distance < 0 ? -step : step)));
}

// Returns the faces with all others that may move along: those that continue them smoothly, and the neighbours of both.
std::vector<TopoDS_Shape> takenAlong(const TopoDS_Shape& body, std::vector<TopoDS_Shape> faces)
{
  const FacesAtEdges facesAt = facesAtEdges(body);
  const auto addAcross = [&](const TopoDS_Shape& face, bool onlySmooth) {
    for (const TopoDS_Shape& shape : entitiesOf(face, TopAbs_EDGE))
    {
      const TopoDS_Edge& edge = TopoDS::Edge(shape);
      const TopoDS_Face next = faceAcross(facesAt, edge, face);
      if (!next.IsNull() && !contains(faces, next) && (!onlySmooth || meetSmoothly(TopoDS::Face(face), next, edge)))
        faces.push_back(next);
    }
  };
  // The size is read anew each time, so added faces are visited too and smooth chains are followed
  // to their ends. The face is passed as a copy because push_back may move the elements of the
  // vector.
  for (size_t i = 0; i < faces.size(); ++i)
    addAcross(TopoDS_Shape(faces[i]), true);
  // The count is fixed beforehand here, so one ring of neighbours is added, but not the neighbours
  // of these.
  for (size_t i = 0, count = faces.size(); i < count; ++i)
    addAcross(TopoDS_Shape(faces[i]), false);
  return faces;
}

// True if there is material just behind the sample and none just before it, so that the edited
// surface runs between these two points and faces the same way.
bool isOn(const BodySurface& edited, const SurfacePoint& sample)
{
  return edited.surrounds(beside(sample, 0, -kBeside)) && !edited.surrounds(beside(sample, 0, kBeside));
}

// Returns the edges with all others that continue them smoothly, also across gaps up to this width.
std::vector<TopoDS_Shape> continued(std::vector<TopoDS_Shape> some, const std::vector<TopoDS_Shape>& all, double gap)
{
  constexpr double kSmooth = 0.02;
  // Borrows SurfacePoint for the end of an edge: `normal` holds the tangent there.
  const auto endsOf = [](const TopoDS_Shape& edge) {
    const BRepAdaptor_Curve curve(TopoDS::Edge(edge));
    std::array<SurfacePoint, 2> ends;
    curve.D1(curve.FirstParameter(), ends[0].point, ends[0].normal);
    curve.D1(curve.LastParameter(), ends[1].point, ends[1].normal);
    return ends;
  };
  // Compares the sine of the angle with 0.02, which is about 1.1 degrees. Opposite directions pass
  // too, so it does not matter which way an edge runs.
  const auto areParallel = [](const gp_Vec& one, const gp_Vec& other) {
    return one.Crossed(other).Magnitude() <= kSmooth * one.Magnitude() * other.Magnitude();
  };
  // `some` grows while it is walked, so chains are followed. Edges join if their tangents agree
  // and their ends either touch or leave a short gap that lies in line with them.
  for (size_t i = 0; i < some.size(); ++i)
    for (const TopoDS_Shape& edge : all)
      for (const SurfacePoint& end : endsOf(some[i]))
        for (const SurfacePoint& start : endsOf(edge))
          if (const gp_Vec between(end.point, start.point);
              !contains(some, edge) && areParallel(end.normal, start.normal) &&
              (between.Magnitude() < kBeside || (between.Magnitude() < gap && areParallel(end.normal, between))))
            some.push_back(edge);
  return some;
}

}   // namespace

// A positive distance grows the body, a negative one shrinks it. The first loop looks just short
// of the new surface: for 2, the point 2 - kBeside outside has to be filled; for -2, the point as
// far inside has to be empty. The second loop measures from the new faces back to the old ones.
std::string faultOfOffset(const TopoDS_Shape& before, const TopoDS_Shape& after, double distance)
{
  const std::vector<TopoDS_Shape> faces = entitiesOf(before, TopAbs_FACE), made = entitiesOf(after, TopAbs_FACE);
  const BodySurface old(faces), edited(made);
  std::mt19937 random;
  for (size_t i = 0; i < faces.size(); ++i)
    for (const SurfacePoint& sample : old.samples(i, kSamples, random))
      if (const gp_Pnt near = beside(sample, distance, -kBeside); edited.surrounds(near) != (distance > 0))
        return at(distance > 0 ? "material is missing" : "material is left", near);
  for (size_t i = 0; i < made.size(); ++i)
  {
    // Stays at 1e100 for a face without samples, which the limit of 1e99 below then passes over.
    double nearest = 1e100;
    for (const SurfacePoint& sample : edited.samples(i, 4 * kSamples, random))
    {
      const double reach = old.distanceTo(sample.point);
      if (reach < std::abs(distance) - kBeside)
        return at("a face is too near", sample.point);
      nearest = std::min(nearest, reach);
    }
    constexpr double kOpened = 1.5;   // a corner that other faces had covered may appear
    // Only the nearest sample counts, as sharp corners reach far out. For distance 2 the limit is
    // 1.5 * 4 * 2 = 12, plus kBeside.
    if (nearest > kOpened * kMitre * std::abs(distance) + kBeside && nearest < 1e99)
      return at("a face is too far", edited.samples(i, 1, random)[0].point);
  }
  return {};
}

// With a positive thickness the walls lie outside the closed faces and the old body becomes the
// hollow; with a negative one they lie inside. For this reason the hollow is tested only if the
// thickness is positive.
std::string faultOfShell(const TopoDS_Shape& before, const TopoDS_Shape& after, const std::vector<TopoDS_Shape>& open,
                         double thickness)
{
  const std::vector<TopoDS_Shape> faces = entitiesOf(before, TopAbs_FACE);
  const std::vector<TopoDS_Shape> closed = without(faces, open);
  const BodySurface old(faces), walls(closed), openings(open), edited(entitiesOf(after, TopAbs_FACE));
  std::mt19937 random;
  const double reach = kMitre * std::abs(thickness) + kBeside;
  // A point counts as inside or outside the old body only if no face of that body is near.
  const auto isWithin = [&](const gp_Pnt& point) {
    return old.surrounds(point) && old.distanceTo(point) > kBeside / 2;
  };
  const auto isOutside = [&](const gp_Pnt& point) {
    return !old.surrounds(point) && old.distanceTo(point) > kBeside / 2;
  };
  // Tells whether a point is clearly on the side of the old surface where walls belong; others are
  // not judged.
  const auto mayHoldWalls = [&](const gp_Pnt& point) { return thickness < 0 ? isWithin(point) : isOutside(point); };
  for (size_t i = 0; i < faces.size(); ++i)
    for (const SurfacePoint& sample : old.samples(i, kSamples, random))
    {
      if (const gp_Pnt within = beside(sample, 0, -kBeside);
          thickness > 0 && isWithin(within) && edited.surrounds(within) &&
          // The wall of another part may fill this place.
          !(contains(open, faces[i]) && walls.distanceTo(within) < thickness))
        return at("the hollow is filled", within);
      if (contains(open, faces[i]))
      {
        // Steps off the open face to the side of the walls. Material there is a fault unless a
        // closed face is near enough for its wall to reach this place.
        const gp_Pnt through = beside(sample, 0, thickness > 0 ? kBeside : -kBeside);
        if (mayHoldWalls(through) && walls.distanceTo(through) > reach && edited.surrounds(through))
          return at("an open face is closed", through);
        continue;
      }
      // For thickness 1, `wall` is 1 - kBeside away from the face and has to be filled, while
      // `beyond` is 4 + kBeside away and has to be empty.
      const gp_Pnt wall = beside(sample, thickness, -kBeside), beyond = beside(sample, kMitre * thickness, kBeside);
      if (openings.distanceTo(wall) < 2 * reach)
        continue;
      if (mayHoldWalls(wall) && !edited.surrounds(wall))
        return at("a wall is too thin", wall);
      // The sample's own face is just `reach` away from `beyond`, so the limit is a little lower;
      // otherwise rounding could rule the point out.
      if (mayHoldWalls(beyond) && walls.distanceTo(beyond) > reach - kBeside / 2 && edited.surrounds(beyond))
        return at("a wall is too thick", beyond);
    }
  return {};
}

// `way` tells where a sample goes. Moved faces have to be found at their new place. Other faces
// have to be at the old one, but only if `othersStay` is set and takenAlong() does not count them
// among those that may move.
std::string faultOfMoved(const TopoDS_Shape& before, const TopoDS_Shape& after, const std::vector<TopoDS_Shape>& faces,
                         const Motion& way, bool othersStay)
{
  const std::vector<TopoDS_Shape> all = entitiesOf(before, TopAbs_FACE);
  const BodySurface old(all), moved(faces), edited(entitiesOf(after, TopAbs_FACE));
  std::mt19937 random;
  double farthest = 0;
  for (size_t i = 0; i < all.size(); ++i)
    for (const SurfacePoint& sample :
         contains(faces, all[i]) ? old.samples(i, kSamples, random) : std::vector<SurfacePoint>())
      farthest = std::max(farthest, way(sample).Distance(sample.point));
  const double reach = kMitre * farthest + 2 * kBeside;
  const std::vector<TopoDS_Shape> along = takenAlong(before, faces);
  for (size_t i = 0; i < all.size(); ++i)
  {
    const bool isMoved = contains(faces, all[i]);
    if (!isMoved && (!othersStay || contains(along, all[i])))
      continue;
    const BodySurface others(without(all, {all[i]}));
    // Neighbours may cut a face off near its borders, so samples there are skipped: within `reach`
    // for a moved face, within 2 * kBeside for one that stays. The latter must also be more than
    // `reach` from the moved faces.
    for (const SurfacePoint& sample : old.samples(i, kSamples, random))
      if (others.distanceTo(sample.point) > (isMoved ? reach : 2 * kBeside) &&
          (isMoved || moved.distanceTo(sample.point) > reach))
        if (const gp_Pnt to = isMoved ? way(sample) : sample.point; !isOn(edited, {to, sample.normal}))
          return at(isMoved ? "a face has not moved to its place" : "a face far away has moved", to);
  }
  return {};
}

// Returns the first fault of a face that had to stay where it was, as all faces except `some` have to.
static std::string faultOfOthers(const TopoDS_Shape& before, const TopoDS_Shape& after,
                                 const std::vector<TopoDS_Shape>& some)
{
  const std::vector<TopoDS_Shape> all = entitiesOf(before, TopAbs_FACE);
  const BodySurface old(all), edited(entitiesOf(after, TopAbs_FACE));
  std::mt19937 random;
  for (size_t i = 0; i < all.size(); ++i)
    if (!contains(some, all[i]))
    {
      // Closer to a border, the steps that isOn() takes could end up beyond a neighbouring face.
      const BodySurface others(without(all, {all[i]}));
      for (const SurfacePoint& sample : old.samples(i, kSamples, random))
        if (others.distanceTo(sample.point) > 2 * kBeside && !isOn(edited, sample))
          return at("a face that was to stay is gone", sample.point);
    }
  return {};
}

// Looks for the moved entity first and then checks that the rest of the body stayed. A degenerated
// edge has no curve in space to follow, so it passes unchecked.
std::string faultOfMovedBorder(const TopoDS_Shape& before, const TopoDS_Shape& after, const TopoDS_Shape& entity,
                               const gp_Trsf& motion)
{
  const TopAbs_ShapeEnum kind = entity.ShapeType();
  if (kind == TopAbs_EDGE && BRep_Tool::Degenerated(TopoDS::Edge(entity)))
    return {};
  gp_Pnt place;
  if (kind == TopAbs_VERTEX)
    place = BRep_Tool::Pnt(TopoDS::Vertex(entity));
  else
  {
    const BRepAdaptor_Curve curve(TopoDS::Edge(entity));
    place = curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2);
  }
  place.Transform(motion);
  const TopoDS_Shape point = BRepBuilderAPI_MakeVertex(place).Vertex();
  const std::vector<TopoDS_Shape> now = entitiesOf(after, kind);
  // The place may lie anywhere on an entity of the same kind, so an edge that has become longer
  // still counts.
  if (std::none_of(now.begin(), now.end(), [&](const TopoDS_Shape& one) {
        const BRepExtrema_DistShapeShape gap(point, one);
        return gap.IsDone() && gap.Value() < BodySurface::kDeviation;
      }))
    return at("nothing has moved there", place);
  // Faces that share even one corner with the entity have to change with it, and are therefore
  // exempt.
  std::vector<TopoDS_Shape> touched;
  const std::vector<TopoDS_Shape> all = entitiesOf(before, TopAbs_FACE), ends = entitiesOf(entity, TopAbs_VERTEX);
  for (const TopoDS_Shape& face : all)
    for (const TopoDS_Shape& corner : entitiesOf(face, TopAbs_VERTEX))
      if (contains(ends, corner) && !contains(touched, face))
        touched.push_back(face);
  return faultOfOthers(before, after, takenAlong(before, touched));
}

std::string faultOfRemoved(const TopoDS_Shape& before, const TopoDS_Shape& after,
                           const std::vector<TopoDS_Shape>& faces)
{
  // Features next to the removed faces may end with these, or extend over their place.
  return faultOfOthers(before, after, takenAlong(before, takenAlong(before, faces)));
}

// A blend may run on along smooth edges, even across gaps up to `reach`, so these count as blended
// too. Samples have to stay in place only if they are farther than `reach` from the points taken
// on these edges.
std::string faultOfBlended(const TopoDS_Shape& before, const TopoDS_Shape& after,
                           const std::vector<TopoDS_Shape>& edges, double reach)
{
  const std::vector<TopoDS_Shape> all = entitiesOf(before, TopAbs_FACE);
  std::vector<gp_Pnt> places;
  for (const TopoDS_Shape& edge : continued(edges, entitiesOf(before, TopAbs_EDGE), reach))
  {
    constexpr int kSteps = 40;
    const BRepAdaptor_Curve curve(TopoDS::Edge(edge));
    for (int i = 0; i <= kSteps; ++i)
      places.push_back(
        curve.Value(curve.FirstParameter() + (curve.LastParameter() - curve.FirstParameter()) * i / kSteps));
  }
  const BodySurface old(all), edited(entitiesOf(after, TopAbs_FACE));
  std::mt19937 random;
  for (size_t i = 0; i < all.size(); ++i)
  {
    const BodySurface others(without(all, {all[i]}));
    for (const SurfacePoint& sample : old.samples(i, kSamples, random))
      if (others.distanceTo(sample.point) > 2 * kBeside &&
          std::all_of(places.begin(), places.end(),
                      [&](const gp_Pnt& place) { return place.Distance(sample.point) > reach; }) &&
          !isOn(edited, sample))
        return at("a face far away has changed", sample.point);
  }
  return {};
}

// Works out from the two inputs whether a point should be in material: in `before` but not in
// `drawn` if that is removed, otherwise in either. The result is sampled too, which finds faces
// where neither input has one.
std::string faultOfMerged(const TopoDS_Shape& before, const TopoDS_Shape& drawn, const TopoDS_Shape& after,
                          bool isRemoved)
{
  const BodySurface old(entitiesOf(before, TopAbs_FACE)), tool(entitiesOf(drawn, TopAbs_FACE)),
    edited(entitiesOf(after, TopAbs_FACE));
  std::mt19937 random;
  for (const auto& [shape, own] : {std::pair(before, &old), {drawn, &tool}, {after, &edited}})
    for (size_t i = 0, count = entitiesOf(shape, TopAbs_FACE).size(); i < count; ++i)
      for (const SurfacePoint& sample : own->samples(i, kSamples, random))
        for (const double side : {-kBeside, kBeside})
        {
          const gp_Pnt point = beside(sample, 0, side);
          // This close to an input surface, it is uncertain on which side the point lies.
          if (std::min(old.distanceTo(point), tool.distanceTo(point)) < kBeside / 2)
            continue;
          const bool isIn =
            isRemoved ? old.surrounds(point) && !tool.surrounds(point) : old.surrounds(point) || tool.surrounds(point);
          if (edited.surrounds(point) != isIn)
            return at(isIn ? "material is missing" : "material is left", point);
        }
  return {};
}

// The wall grows along the normals of the sheet if the thickness is positive and against them if
// it is negative. The sheet need not enclose anything, so it is asked only for distances.
std::string faultOfThickened(const TopoDS_Shape& sheet, const TopoDS_Shape& after, double thickness)
{
  const std::vector<TopoDS_Shape> faces = entitiesOf(sheet, TopAbs_FACE), made = entitiesOf(after, TopAbs_FACE);
  const BodySurface old(faces), edited(made);
  std::mt19937 random;
  const double reach = kMitre * std::abs(thickness) + kBeside;
  // Normals of facets are off by up to this angle, and so are the points beside an edge.
  constexpr double kLean = 0.35;
  for (size_t i = 0; i < faces.size(); ++i)
  {
    const BodySurface others(without(faces, {faces[i]}));
    // A point without material is a fault only if it is also clear of the new surface, for
    // thickness 2 by 0.35 * 2 = 0.7 plus kDeviation, and if no other part of the sheet is nearer
    // than its own sample.
    for (const SurfacePoint& sample : old.samples(i, kSamples, random))
    {
      // Leave out points beyond the other side of a sharp corner or of a cone's apex.
      for (const gp_Pnt& within : {beside(sample, thickness, -kBeside), beside(sample, thickness / 2, 0)})
        if (!edited.surrounds(within) &&
            edited.distanceTo(within) > kLean * std::abs(thickness) + BodySurface::kDeviation &&
            others.distanceTo(within) > within.Distance(sample.point) + BodySurface::kDeviation &&
            old.distanceTo(within) > within.Distance(sample.point) - BodySurface::kDeviation)
          return at("the wall is too thin", within);
      // Tests a point past the outer side of the wall and one behind the sheet. At distance 0
      // beside() cannot see the sign of the thickness, so the step is chosen here.
      if (others.distanceTo(sample.point) > reach)
        for (const gp_Pnt& beyond :
             {beside(sample, thickness, kBeside), beside(sample, 0, thickness < 0 ? kBeside : -kBeside)})
          if (edited.surrounds(beyond) && old.distanceTo(beyond) > beyond.Distance(sample.point) - kBeside / 2)
            return at("the wall is too thick", beyond);
    }
  }
  for (size_t i = 0; i < made.size(); ++i)
  {
    const std::vector<SurfacePoint> samples = edited.samples(i, 4 * kSamples, random);
    // One sample within `reach` clears the whole face. The test for empty samples comes first,
    // since all_of would hold for none and samples[0] would not exist.
    if (!samples.empty() && std::all_of(samples.begin(), samples.end(), [&](const SurfacePoint& sample) {
          return old.distanceTo(sample.point) > reach;
        }))
      return at("a face is too far", samples[0].point);
  }
  return {};
}

}   // namespace kel::test
