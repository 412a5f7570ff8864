// New surfaces for patches of a body, with the same parametrisation as the old ones. So pcurves of edges stay valid, and patches
// that met before still meet, up to the error of approximation.
#pragma once

#include "../rebuild/rebuild.h"

#include <Geom_BSplineSurface.hxx>
#include <Geom_Curve.hxx>
#include <TopTools_ListOfShape.hxx>

namespace kel {

class NewPatches
{
public:
  explicit NewPatches(Rebuild& rebuild) : m_rebuild(rebuild) {}

  void add(const TopoDS_Shape& face, const Handle(Geom_BSplineSurface) & surface) { m_surfaces.Bind(face, surface); }

  // Returns the curve of an edge on the first new surface beside it, with the parameters of the edge. Null if no face beside the
  // edge has a new surface, or if the edge is not isoparametric there.
  Handle(Geom_Curve) newCurveOf(const TopoDS_Edge& old, const TopTools_ListOfShape& faces) const;

  // Replaces an edge; to be called before exchangeFace for the faces beside it. A vertex that has not moved yet moves to the end of
  // the curve.
  void exchangeEdge(const TopoDS_Edge& old, const TopTools_ListOfShape& faces, const Handle(Geom_Curve) &, double first,
                    double last) const;
  void exchangeFace(const TopoDS_Face& old) const { m_rebuild.exchangeSurface(old, m_surfaces.Find(old)); }

private:
  Rebuild& m_rebuild;
  OfShape<Handle(Geom_BSplineSurface)> m_surfaces;
};

}   // namespace kel
