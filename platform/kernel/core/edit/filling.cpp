/*
 * Closes the gap left by removed faces by building the missing material between the planes of the
 * faces around it. A box about the gap is cut back to what lies behind those planes, the body is
 * taken from it, and the pieces that touch the removed faces are united with the body. The result
 * counts when its faces come from the kept ones. A separate test with rays tells whether a gap
 * could close at all.
 */
#include "removal.h"

#include "cleanBeside.h"
#include "descent.h"

#include "../boolean/booleans.h"
#include "../boolean/cuts.h"
#include "../budget.h"
#include "../measure/rays.h"
#include "../planar.h"
#include "../shape/places.h"
#include "../shape/shapes.h"
#include "../tolerances.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <IntAna_IntConicQuad.hxx>
#include <IntAna_Quadric.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <optional>

namespace kel {

namespace {

Shapes facesBeside(const TopoDS_Shape& body, const Shapes& faces)
{
  // One shared corner is enough to be beside; a common edge is not needed.
  return withAnyOf(mapOf(entitiesOf(compoundOf(faces), TopAbs_VERTEX)), without(entitiesOf(body, TopAbs_FACE), faces));
}

// Whether a line comes through the surface of a face, however far that goes on. One without a formula is taken to be anywhere.
bool meetsSurface(const gp_Lin& line, double from, const TopoDS_Face& face)
{
  // Given false, the adaptor does not hold to the bounds of the face, so the surfaces with a
  // formula are met at their full extent.
  const BRepAdaptor_Surface surface(face, false);
  const auto isMet = [&](const IntAna_IntConicQuad& places) {
    if (!places.IsDone() || places.IsInQuadric())
      return true;
    for (int i = 1; !places.IsParallel() && i <= places.NbPoints(); i++)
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

// All that lies behind flat faces, as far as it may matter to the others.
Outcome spaceBehind(const Shapes& flat, const Shapes& faces, double reach)
{
  Bnd_Box box = boxOf(compoundOf(faces));
  // Without room around the faces, planes that meet beyond them would be cut off by the box.
  box.Enlarge(reach);
  if (!std::all_of(flat.begin(), flat.end(), [](const TopoDS_Shape& face) { return planeOf(TopoDS::Face(face)); }))
    return noWay("a face around is bent");
  Outcome space;
  space.shape = BRepPrimAPI_MakeBox(box.CornerMin(), box.CornerMax()).Shape();
  for (const TopoDS_Shape& face : flat)
  {
    if (Budget::ofOperation().isSpent())
      return noTimeLeft();
    const std::optional<gp_Pln> plane = planeOf(TopoDS::Face(face));
    // With the normal reversed, the front is the side behind the face, and the next cut starts
    // from what this one leaves.
    space = cutByPlane(space.shape, gp_Pln(plane->Location(), plane->Axis().Direction().Reversed())).front;
    if (space.status != Velt::Ok)
      break;
  }
  return space;
}

}   // namespace

bool mayClose(const TopoDS_Shape& solid, const std::vector<TopoDS_Shape>& faces)
{
  const Shapes all = entitiesOf(solid, TopAbs_FACE), beside = facesBeside(solid, faces);
  const double far = 2 * sizeOf(solid);
  return std::all_of(faces.begin(), faces.end(), [&](const TopoDS_Shape& gone) {
    const std::optional<FacePoint> place = innerPoint(TopoDS::Face(gone));
    if (!place)
      return true;
    const gp_Lin line(place->point, place->normal);
    double end = -far;   // of the solid under the place
    for (const TopoDS_Shape& face : all)
      if (!boxOf(face).IsOut(line))
        for (const RayCrossing& crossing : FaceTarget(TopoDS::Face(face)).hits(line, end, far))
        {
          // In front, the solid itself stops the filling; below, a face that goes as well is a way
          // out.
          if (crossing.t > kSamePlace || (crossing.t < -kSamePlace && contains(faces, face)))
            return true;
          // Kept faces hit below the place move `end` up: hits at -8 and then -3 leave -3, and
          // nothing further down is looked at after that.
          if (crossing.t < -kSamePlace)
            end = std::max(end, crossing.t);
        }
    return std::any_of(beside.begin(), beside.end(), [&](const TopoDS_Shape& face) {
      return meetsSurface(line, end - kSamePlace, TopoDS::Face(face));
    });
  });
}

Outcome filledBetweenPlanes(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces)
{
  const Shapes beside = facesBeside(body, faces);
  const Outcome space = spaceBehind(beside, faces, sizeOf(body));
  if (space.status != Velt::Ok)
    return space;
  const Outcome gaps = combineAsLaid(Combine::subtract, space.shape, body);
  if (gaps.status != Velt::Ok)
    return gaps;
  // The box may leave other gaps behind the planes that have nothing to do with the faces. Walls
  // are recognised as heirs, since the cut may have replaced the faces themselves.
  const Shapes walls = heirsOfAll(gaps.history, faces);
  const auto isWall = [&](const TopoDS_Shape& face) { return contains(walls, face); };
  Shapes filling;
  for (const TopoDS_Shape& gap : entitiesOf(gaps.shape, TopAbs_SOLID))
    if (const Shapes around = entitiesOf(gap, TopAbs_FACE); std::any_of(around.begin(), around.end(), isWall))
      filling.push_back(gap);
  if (filling.empty())
    return noWay("the faces bound no gap");

  const TopoDS_Shape volume = bodyForm(compoundOf(filling));
  Outcome filled = combineAsLaid(Combine::unite, body, volume);
  if (filled.status != Velt::Ok)
    return filled;
  Outcome joined = joinOver(filled.shape, flushEdges(filled, body, volume));
  filled = then(std::move(filled), std::move(joined));
  // Only the old faces may be there, and all of them.
  const Shapes after = entitiesOf(filled.shape, TopAbs_FACE);
  size_t count = 0;
  for (const TopoDS_Shape& face : without(entitiesOf(body, TopAbs_FACE), faces))
  {
    const Shapes now = heirsOf(filled.history, face);
    const auto lives = std::count_if(now.begin(), now.end(), [&](const auto& heir) { return contains(after, heir); });
    if (lives == 0)
      return noWay("another face would go as well");
    count += size_t(lives);
  }
  // A leftover face of the filling raises the number of faces but not `count`: with nine living
  // heirs and ten faces the gap is not closed.
  return count == after.size() ? filled : noWay("the faces around do not close the gap");
}

}   // namespace kel
