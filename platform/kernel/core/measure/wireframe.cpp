/*
 * Draws a body as polylines: one for each edge, then lines of constant u and v across its faces.
 * The rules decide at which parameters a face gets lines, and each line is cut into the pieces
 * that lie on the face. Edges and lines share one fineness.
 */
#include "wireframe.h"

#include "isoCurves.h"
#include "shape/shapes.h"

#include <BRepAdaptor_Curve.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <Geom_BSplineSurface.hxx>

namespace kel {
namespace {

std::vector<double> parametersOf(const FacePatch& patch, bool constantU, const LineRules& rules)
{
  const GeomAbs_SurfaceType type = patch.surface().GetType();
  if (type == GeomAbs_Plane && !rules.flatToo)
    return {};
  if (type == GeomAbs_BSplineSurface && rules.alongKnots)
  {
    const Handle(Geom_BSplineSurface) spline = patch.surface().BSpline();
    std::vector<double> knots;
    for (int i = 1; i <= (constantU ? spline->NbUKnots() : spline->NbVKnots()); i++)
    {
      const double knot = constantU ? spline->UKnot(i) : spline->VKnot(i);
      // Knots on the limits of the patch are left out. With knots 0, 1, 2, 3 and a patch from 0 to
      // 3, lines run at 1 and 2.
      if (knot > (constantU ? patch.uFirst() : patch.vFirst()) && knot < (constantU ? patch.uLast() : patch.vLast()))
        knots.push_back(knot);
    }
    return knots;
  }
  // On these surfaces lines of constant u are straight and show the form; those across them come
  // only with flatToo.
  const bool ruled = type == GeomAbs_Cylinder || type == GeomAbs_Cone || type == GeomAbs_SurfaceOfExtrusion;
  if (!constantU && ruled && !rules.flatToo)
    return {};
  return isoParameters(patch, constantU, constantU ? rules.uCount : rules.vCount);
}

}   // namespace

Wireframe wireframeOf(const Body& body, const LineRules& rules, FacetSize asked)
{
  const FacetSize size = usable(asked, sizeOf(body.shape));
  Wireframe wireframe;
  for (const Edge* edge : body.edges)
    wireframe.edges.push_back(polylineOf(BRepAdaptor_Curve(edge->shape), size));
  for (size_t face = 0; face < body.faces.size(); face++)
  {
    const FacePatch patch(body.faces[face]->shape);
    for (bool constantU : {true, false})
      for (double parameter : parametersOf(patch, constantU, rules))
        for (const CurvePiece& piece : isoPieces(patch, constantU, parameter))
          wireframe.lines.push_back(
            {int(face), polylineOf(GeomAdaptor_Curve(piece.curve, piece.first, piece.last), size)});
  }
  return wireframe;
}

}   // namespace kel
