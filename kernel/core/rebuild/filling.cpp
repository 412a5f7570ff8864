#include "offsetSheets.h"
#include "removal.h"

#include "../boolean/booleans.h"
#include "../boolean/cuts.h"
#include "../budget.h"
#include "../join/cleaning.h"
#include "../join/faceJoin.h"
#include "../measure/rays.h"
#include "../planar.h"
#include "../shape/descent.h"
#include "../shape/edgeSides.h"
#include "../shape/faceReach.h"
#include "../shape/pointsOnFaces.h"
#include "../shape/shapes.h"
#include "../tolerances.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRep_Tool.hxx>
#include <IntAna_IntConicQuad.hxx>
#include <IntAna_Quadric.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <optional>

namespace kel {

namespace {

Shapes facesBeside(const TopoDS_Shape& body, const Shapes& faces)
{
  return withAnyVertexOf(mapOf(entitiesOf(compoundOf(faces), TopAbs_VERTEX)),
                         without(entitiesOf(body, TopAbs_FACE), faces));
}

// True if a line crosses the unbounded surface of a face at the parameter `from` or later. Always true for surfaces other than
// planes, cylinders, cones and spheres.
bool meetsSurface(const gp_Lin& line, double from, const TopoDS_Face& face)
{
  const BRepAdaptor_Surface surface(face, false);
  const auto isMet = [&](const IntAna_IntConicQuad& places) {
    if (!places.IsDone() || places.IsInQuadric())
      return true;
    for (int i = 1; !places.IsParallel() && i <= places.NbPoints(); ++i)
      if (places.ParamOnConic(i) >= from)
        return true;
    return false;
  };
  switch (surface.GetType())
  {
  case GeomAbs_Plane: return isMet({line, surface.Plane(), kParallel, kSamePlace});
  case GeomAbs_Cylinder: return isMet({line, IntAna_Quadric(surface.Cylinder())});
  case GeomAbs_Cone: return isMet({line, IntAna_Quadric(surface.Cone())});
  case GeomAbs_Sphere: return isMet({line, IntAna_Quadric(surface.Sphere())});
  default: return true;
  }
}

// Returns the space behind the planes of the faces in `flat`, as far as `reach` around the removed `faces`. A plane does not count
// if a removed face reaches in front of it, as with the top of a rib that ends at a fillet.
Outcome spaceBehind(const Shapes& flat, const Shapes& faces, double reach)
{
  Bnd_Box box = boxOf(compoundOf(faces));
  box.Enlarge(reach);
  Outcome space;
  space.shape = BRepPrimAPI_MakeBox(box.CornerMin(), box.CornerMax()).Shape();
  for (const TopoDS_Shape& face : flat)
  {
    if (Budget::ofOperation().isSpent())
      return outOfTimeFailure();
    const std::optional<gp_Pln> plane = planeOf(TopoDS::Face(face));
    const gp_Dir out = plane->Axis().Direction();
    const double end = plane->Location().XYZ().Dot(out.XYZ()) + kSamePlace;
    if (std::any_of(faces.begin(), faces.end(), [&](const TopoDS_Shape& gone) {
          return FaceReach(TopoDS::Face(gone)).extentAlong(out).high > end;
        }))
      continue;
    space = cutByPlane(space.shape, gp_Pln(plane->Location(), plane->Axis().Direction().Reversed())).front;
    if (space.status != Velt::Ok)
      break;
  }
  return space;
}

// Returns the part of a space that lies on the same side of a cylindrical face as the solid.
Outcome behindWall(const TopoDS_Shape& space, const TopoDS_Face& wall)
{
  const std::optional<FacePoint> place = innerPoint(wall);
  if (!place)
    return internalFailure("a face around is bent");
  const gp_Pnt behind = place->point.Translated(gp_Vec(place->normal) * -kStepAside * sizeOf(wall));
  const Halves halves = cutBySheet(space, sheetAround(BRep_Tool::Surface(wall), wall, space, sizeOf(space)));
  for (const Outcome& half : {halves.front, halves.back})
    if (half.status == Velt::Ok && PointClassifier(half.shape).classify(behind) == TopAbs_IN)
      return half;
  return internalFailure("a face around does not divide the space");
}

}   // namespace

bool mayCloseGap(const TopoDS_Shape& solid, const std::vector<TopoDS_Shape>& faces)
{
  const Shapes all = entitiesOf(solid, TopAbs_FACE), beside = facesBeside(solid, faces);
  const double far = 2 * sizeOf(solid);
  return std::all_of(faces.begin(), faces.end(), [&](const TopoDS_Shape& gone) {
    const std::optional<FacePoint> place = innerPoint(TopoDS::Face(gone));
    if (!place)
      return true;
    const gp_Lin line(place->point, place->normal);
    double end = -far;   // where the line leaves the solid behind the face
    for (const TopoDS_Shape& face : all)
      if (!boxOf(face).IsOut(line))
        for (const RayCrossing& crossing : FaceTarget(TopoDS::Face(face)).hits(line, end, far))
        {
          if (crossing.t > kSamePlace || (crossing.t < -kSamePlace && contains(faces, face)))
            return true;
          if (crossing.t < -kSamePlace)
            end = std::max(end, crossing.t);
        }
    return std::any_of(beside.begin(), beside.end(), [&](const TopoDS_Shape& face) {
      return meetsSurface(line, end - kSamePlace, TopoDS::Face(face));
    });
  });
}

Outcome removeFacesBetweenPlanes(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces)
{
  // Curved faces only count if they share an edge with a removed face: a hole that just touches the edge of a fillet has nothing to
  // do with it.
  const FacesAtEdges facesAt = facesAtEdges(body);
  Shapes flat, round;
  for (const TopoDS_Shape& face : facesBeside(body, faces))
    if (planeOf(TopoDS::Face(face)))
      flat.push_back(face);
    else
      for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
        if (const TopoDS_Face gone = faceAcross(facesAt, TopoDS::Edge(edge), face); contains(faces, gone))
        {
          if (BRepAdaptor_Surface(TopoDS::Face(face), false).GetType() != GeomAbs_Cylinder ||
              !meetSmoothly(gone, TopoDS::Face(face), TopoDS::Edge(edge)))
            return internalFailure("a face around is bent");
          if (std::none_of(round.begin(), round.end(), [&](const TopoDS_Shape& wall) {
                return lieOnOneSurface(TopoDS::Face(wall), TopoDS::Face(face));
              }))
            round.push_back(face);
        }
  Outcome space = spaceBehind(flat, faces, sizeOf(body));
  for (const TopoDS_Shape& wall : round)
    if (space.status == Velt::Ok)
      space = behindWall(space.shape, TopoDS::Face(wall));
  if (space.status != Velt::Ok)
    return space;
  const Outcome gaps = combineInGivenPose(Combine::subtract, space.shape, body);
  if (gaps.status != Velt::Ok)
    return gaps;
  const Shapes walls = heirsOfAll(gaps.history, faces);
  const auto isWall = [&](const TopoDS_Shape& face) { return contains(walls, face); };
  Shapes filling;
  for (const TopoDS_Shape& gap : entitiesOf(gaps.shape, TopAbs_SOLID))
    if (const Shapes around = entitiesOf(gap, TopAbs_FACE); std::any_of(around.begin(), around.end(), isWall))
      filling.push_back(gap);
  if (filling.empty())
    return internalFailure("the faces bound no gap");

  const TopoDS_Shape volume = bodyForm(compoundOf(filling));
  Outcome filled = combineInGivenPose(Combine::unite, body, volume);
  if (filled.status != Velt::Ok)
    return filled;
  Outcome joined = joinFacesAcross(filled.shape, flushEdges(filled, body, volume));
  filled = then(std::move(filled), std::move(joined));
  // All other old faces must still be there, and no new ones.
  const TopTools_MapOfShape after = mapOf(entitiesOf(filled.shape, TopAbs_FACE));
  TopTools_MapOfShape known;
  for (const TopoDS_Shape& face : without(entitiesOf(body, TopAbs_FACE), faces))
  {
    const Shapes now = commonShapes(after, heirsOf(filled.history, face));
    if (now.empty())
      return internalFailure("another face would go as well");
    known.Unite(mapOf(now));
  }
  return known.Extent() == after.Extent() ? filled : internalFailure("the faces around do not close the gap");
}

}   // namespace kel
