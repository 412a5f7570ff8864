/*
 * Tells whether a gap left by removed faces could close, by sending a line through each of them
 * along its normal. The line has to meet the solid again, or the surface of a face around, however
 * far that goes on. One removed face whose line finds nothing makes the answer no.
 */
#include "gaps.h"

#include "descent.h"

#include "../measure/rays.h"
#include "../shape/places.h"
#include "../shape/shapes.h"
#include "../tolerances.h"

#include <BRepAdaptor_Surface.hxx>
#include <IntAna_IntConicQuad.hxx>
#include <IntAna_Quadric.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <optional>

namespace kel {

namespace {

// Whether a line comes through the surface of a face, however far that goes on. One without a formula is taken to be anywhere.
bool meetsSurface(const gp_Lin& line, double from, const TopoDS_Face& face)
{
  const BRepAdaptor_Surface surface(face, false);
  const auto isMet = [&](const IntAna_IntConicQuad& places) {
    if (!places.IsDone() || places.IsInQuadric())
      return true;
    // Parallel is asked first because NbPoints has no answer then. The line's direction has length
    // 1, so the parameter is a distance that can be held against `from`.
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

}   // namespace

bool mayClose(const TopoDS_Shape& solid, const std::vector<TopoDS_Shape>& faces)
{
  const Shapes all = entitiesOf(solid, TopAbs_FACE);
  const TopTools_MapOfShape gone = mapOf(faces), corners = mapOf(entitiesOf(compoundOf(faces), TopAbs_VERTEX));
  const auto isBeside = [&](const TopoDS_Shape& face) {
    // Being removed rules a face out; otherwise one common corner is enough.
    return !gone.Contains(face) && corners.HasIntersection(mapOf(entitiesOf(face, TopAbs_VERTEX)));
  };
  const double far = 2 * sizeOf(solid);
  return std::all_of(faces.begin(), faces.end(), [&](const TopoDS_Shape& one) {
    const std::optional<FacePoint> place = innerPoint(TopoDS::Face(one));
    // Without a point inside the face there is no line to send, so this face does not speak
    // against closing.
    if (!place)
      return true;
    const gp_Lin line(place->point, place->normal);
    double end = -far;   // of the solid under the place
    for (const TopoDS_Shape& face : all)
      if (!boxOf(face).IsOut(line))
        for (const RayCrossing& crossing : FaceTarget(TopoDS::Face(face)).hits(line, end, far))
        {
          if (crossing.t > kSamePlace || (crossing.t < -kSamePlace && gone.Contains(face)))
            return true;
          // `end` rises to the nearest kept face below: -8, then -3, leaves -3, and surfaces met
          // further down do not count.
          if (crossing.t < -kSamePlace)
            end = std::max(end, crossing.t);
        }
    return std::any_of(all.begin(), all.end(), [&](const TopoDS_Shape& face) {
      return isBeside(face) && meetsSurface(line, end - kSamePlace, TopoDS::Face(face));
    });
  });
}

}   // namespace kel
