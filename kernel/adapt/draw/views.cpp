/*
 * Brings the view of a viewport into a body's own coordinates, and from that computes the
 * silhouette curves of a single face.
 */
#include "views.h"

#include "kelDraw.h"

#include "guarded.h"
#include "tree/topology.h"

#include "geCurveBase.h"
#include "geOcct.h"
#include "giViewport.h"

using namespace kel;

Viewer kel::viewerOf(const VxGiViewport& viewport, const VxGeMatrix3d& placement)
{
  // The inverse leads from world back to body coordinates, so callers must exclude a singular
  // placement first, as evaluateFaceSilhouettes does by its determinant.
  const VxGeMatrix3d back = placement.inverse();
  Viewer viewer{toGp(back * viewport.viewDir()), {}};
  if (viewport.isPerspective())
    viewer.eye = toGp(back * (viewport.target() + viewport.viewDir() * viewport.eyeDistance()));
  return viewer;
}

Velt::ErrorStatus VxModeler::VxApp::evaluateFaceSilhouettes(const FACE* entity, const VxGeMatrix3d* placement,
                                                            const VxGiViewport& viewport, VxArray<VxGeCurve3d*>& curves)
{
  const Face* face = asFace(entity);
  curves.removeAll();
  if (!face || (placement && placement->det() == 0))
    return Velt::InvalidInput;
  const Viewer viewer = viewerOf(viewport, placement ? *placement : VxGeMatrix3d::kIdentity);
  // The empty optional stands for a failure of the engine. A face that merely has no silhouettes
  // gives an empty list and ends in Ok.
  const auto pieces = guarded("evaluateFaceSilhouettes", std::optional<std::vector<CurvePiece>>(), [&] {
    return std::optional<std::vector<CurvePiece>>(silhouettesOf(FacePatch(face->shape), viewer));
  });
  if (!pieces)
    return Velt::KernelFailure;
  for (const CurvePiece& piece : *pieces)
    if (VxGeCurve3d* curve = fromGeom(piece.curve, piece.first, piece.last))
      curves.append(curve);
  return Velt::Ok;
}
