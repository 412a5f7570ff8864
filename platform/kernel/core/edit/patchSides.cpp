#include "patchSides.h"

#include "../planar.h"
#include "../shape/edgeSides.h"
#include "../shape/shapes.h"
#include "../tolerances.h"

#include <BRep_Tool.hxx>
#include <Geom_BSplineSurface.hxx>
#include <TopoDS.hxx>
#include <gp_Pln.hxx>

#include <algorithm>

namespace kel {

namespace {

// Also where the patch has folded: there it shows its back.
bool isTangentAlong(const gp_Pln& plane, const TopoDS_Face& patch, const TopoDS_Edge& edge)
{
  for (const double share : {0.1, 0.5, 0.9})
    if (const auto side = sideAt(patch, edge, share);
        !side || !gp_Dir(side->normal).IsParallel(plane.Axis().Direction(), kSmoothAngle))
      return false;
  return true;
}

// A surface lies within what its control points span. So those beyond the plane are brought into it.
void keepOnOneSide(Geom_BSplineSurface& patch, const gp_Pln& plane)
{
  constexpr double kMostSway = 0.02;   // as a share of how far the patch reaches to its own side
  const gp_Vec up = plane.Axis().Direction();
  double lowest = 0, highest = 0;
  const auto forAll = [&](const auto& visit) {
    for (int i = 1; i <= patch.NbUPoles(); i++)
      for (int k = 1; k <= patch.NbVPoles(); k++)
        visit(i, k, gp_Vec(plane.Location(), patch.Pole(i, k)).Dot(up));
  };
  forAll([&](int, int, double height) {
    lowest = std::min(lowest, height);
    highest = std::max(highest, height);
  });
  if (std::min(highest, -lowest) > kMostSway * std::max(highest, -lowest))
    return;
  const bool isAbove = highest > -lowest;
  forAll([&](int i, int k, double height) {
    if (isAbove ? height < 0 : height > 0)
      patch.SetPole(i, k, patch.Pole(i, k).Translated(up * -height));
  });
}

}   // namespace

void keepBesideFlatFaces(const Outcome& blended)
{
  FacesAtEdges facesAt;
  for (const Made& made : blended.made)
  {
    const TopoDS_Face& patch = TopoDS::Face(made.what);
    TopLoc_Location place;
    const auto surface = Handle(Geom_BSplineSurface)::DownCast(BRep_Tool::Surface(patch, place));
    if (surface.IsNull() || !place.IsIdentity())
      continue;
    if (facesAt.IsEmpty())
      facesAt = facesAtEdges(blended.shape);
    for (const TopoDS_Shape& border : entitiesOf(patch, TopAbs_EDGE))
    {
      const TopoDS_Edge& edge = TopoDS::Edge(border);
      const TopoDS_Face beside = faceAcross(facesAt, edge, patch);
      if (const auto plane = beside.IsNull() ? std::nullopt : planeOf(beside);
          plane && isTangentAlong(*plane, patch, edge))
        keepOnOneSide(*surface, *plane);
    }
  }
}

}   // namespace kel
