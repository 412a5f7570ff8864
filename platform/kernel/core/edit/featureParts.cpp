/*
 * Grows faces to the hole, pocket or boss they belong to, and lengthens a feature cut out as a
 * solid at the faces that are not its own.
 */
#include "featureParts.h"

#include "collisions.h"
#include "descent.h"
#include "offsetSurface.h"
#include "resurface.h"

#include "../shape/shapes.h"
#include "../tolerances.h"

#include <TopoDS.hxx>

namespace kel {

Shapes grown(const FacesAtEdges& facesAt, const Shapes& faces, Over corners)
{
  Shapes all = faces;
  for (size_t i = 0; i < all.size(); i++)
    for (const TopoDS_Shape& shape : entitiesOf(all[i], TopAbs_EDGE))
    {
      const TopoDS_Edge& edge = TopoDS::Edge(shape);
      const TopoDS_Face next = faceAcross(facesAt, edge, all[i]);
      if (next.IsNull() || contains(all, next))
        continue;
      const auto here = sideAt(TopoDS::Face(all[i]), edge), there = sideAt(next, edge);
      // From the top of a boss, with its normal up, the side leads down: -1 times -1 is 1, so it
      // is taken over outer corners. Smooth joints give about 0 and are followed in both modes.
      if (here && there && here->normal.Dot(there->into) * (corners == Over::innerCorners ? 1 : -1) > -kSmoothAngle)
        all.push_back(next);
    }
  return all;
}

Outcome reachingOut(const Outcome& feature, const Shapes& faces, double reach)
{
  if (reach <= 0)
    return feature;
  const Shapes own = heirsOfAll(feature.history, faces);
  std::vector<NewSurface> lids;
  for (const TopoDS_Shape& face : entitiesOf(feature.shape, TopAbs_FACE))
    if (!contains(own, face))
    {
      lids.push_back({face, offsetSurface(TopoDS::Face(face), reach)});
      // offsetSpline is asked just where offsetSurface gives nothing; the feature fails if both
      // do.
      if (lids.back().surface.IsNull())
        lids.back().surface = offsetSpline(TopoDS::Face(face), reach);
      if (lids.back().surface.IsNull())
        return failure("an opening has no room");
    }
  return then(feature, soundEdit(feature.shape)(resurface(feature.shape, lids)));
}

}   // namespace kel
