// Patches of a body that get new surfaces with the parameters of their old ones. So their borders keep their places on them, and
// neighbours that fit before still do, but for what fitting leaves.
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

  // The border of the first new patch at an edge, with the edge's parameters. Null where there is none.
  Handle(Geom_Curve) borderAt(const TopoDS_Edge& old, const TopTools_ListOfShape& faces) const;

  // Edges before their faces. A corner that has not moved yet goes to the first curve that comes there.
  void exchangeEdge(const TopoDS_Edge& old, const TopTools_ListOfShape& faces, const Handle(Geom_Curve) &, double first,
                    double last) const;
  void exchangeFace(const TopoDS_Face& old) const { m_rebuild.exchangeSurface(old, m_surfaces.Find(old)); }

private:
  Rebuild& m_rebuild;
  OfShape<Handle(Geom_BSplineSurface)> m_surfaces;
};

}   // namespace kel
