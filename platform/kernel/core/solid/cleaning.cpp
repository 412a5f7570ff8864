#include "cleaning.h"

#include "shapes.h"
#include "soundness.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <ShapeUpgrade_UnifySameDomain.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopoDS.hxx>

#include <cmath>

namespace kel {

namespace {

// True when the engine can be trusted to join the face with another one across `edge`.
bool isSimpleAt(const TopoDS_Shape& face, const TopoDS_Shape& edge)
{
  const GeomAbs_SurfaceType surface = BRepAdaptor_Surface(TopoDS::Face(face), false).GetType();
  if (surface == GeomAbs_Plane)
    return true;
  if ((surface != GeomAbs_Cylinder && surface != GeomAbs_Cone) ||
      BRepAdaptor_Curve(TopoDS::Edge(edge)).GetType() > GeomAbs_Circle)
    return false;
  int edges = 0, wires = 0;
  for (TopExp_Explorer walk(face, TopAbs_EDGE); walk.More(); walk.Next())
    edges++;  // a seam counts twice
  for (TopExp_Explorer walk(face, TopAbs_WIRE); walk.More(); walk.Next())
    wires++;
  return edges <= 4 && wires == 1;
}

void keepWithEnds(const TopoDS_Shape& edge, TopTools_MapOfShape& keep)
{
  keep.Add(edge);
  for (TopExp_Explorer vertex(edge, TopAbs_VERTEX); vertex.More(); vertex.Next())
    keep.Add(vertex.Current());
}

Outcome unify(const TopoDS_Shape& body, bool faces, const TopTools_MapOfShape& keep)
{
  Outcome unchanged;
  unchanged.shape = body;
  unchanged.sameEntities = true;

  ShapeUpgrade_UnifySameDomain engine(body, true, faces, false);
  engine.KeepShapes(keep);
  engine.Build();
  if (engine.Shape().IsNull() || engine.Shape().IsSame(body))
    return unchanged;

  Outcome result;
  result.shape = engine.Shape();
  result.history = engine.History();
  result.sameEntities = true;
  constexpr double kNothing = 1e-7;  // planes and simple curves leave no room for errors
  const double size = sizeOf(body);
  const bool same = hasEntities(body, TopAbs_SOLID)
    ? std::abs(volumeChange(body, result.shape)) < kNothing * boxVolumeOf(body)
    : std::abs(areaOf(result.shape) - areaOf(body)) < kNothing * size * size;
  if (!same || !flawOf(result.shape, {body}).empty())
    return unchanged;
  return result;
}

}  // namespace

Outcome clean(const TopoDS_Shape& body, const TopTools_MapOfShape& keep)
{
  TopTools_IndexedDataMapOfShapeListOfShape facesAt;
  TopExp::MapShapesAndAncestors(body, TopAbs_EDGE, TopAbs_FACE, facesAt);
  TopTools_MapOfShape all = keep;
  for (int i = 1; i <= facesAt.Extent(); i++) {
    const TopoDS_Shape& edge = facesAt.FindKey(i);
    for (const TopoDS_Shape& face : facesAt(i))
      if (!isSimpleAt(face, edge)) {
        keepWithEnds(edge, all);
        break;
      }
  }
  return unify(body, true, all);
}

Outcome joinEdges(const TopoDS_Shape& body, const TopTools_MapOfShape& keep)
{
  return unify(body, false, keep);
}

}  // namespace kel
