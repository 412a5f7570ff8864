/*
 * Thickens a sheet of one fully turned face by drawing its cross-section in a plane and revolving
 * that about the same axis. The borders are first reduced to two heights on the outline, which fix
 * the four corners of the section. After the turn, each corner has become a circle and each side a
 * face, and the result's history and made faces are read off by these corner numbers.
 */
#include "thickWays.h"

#include "../shape/edgeSides.h"
#include "../shape/shapes.h"
#include "../tolerances.h"
#include "offsetSurface.h"

#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <Geom_SurfaceOfRevolution.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

Outcome thickenTurned(const TopoDS_Shape& sheet, double thickness)
{
  const std::vector<TopoDS_Shape> faces = entitiesOf(sheet, TopAbs_FACE);
  std::vector<TopoDS_Shape> borders = bordersOf(sheet);
  const TopoDS_Face face = TopoDS::Face(faces.front());
  const auto surface = Handle(Geom_SurfaceOfRevolution)::DownCast(BRep_Tool::Surface(face));
  // The thickness counts along the face's normal, and a reversed face has its normal against that
  // of its surface, so the sign turns.
  const Handle(Geom_Surface) parallel =
    surface.IsNull() ? nullptr : parallelSwept(surface, face.Orientation() == TopAbs_REVERSED ? -thickness : thickness);
  // Two border circles and the seam make the three edges of a face that closes around the axis.
  if (faces.size() != 1 || borders.size() != 2 || entitiesOf(face, TopAbs_EDGE).size() != 3 || parallel.IsNull())
    return noWay("it is not turned all around");
  double height[2];
  for (const int i : {0, 1})
  {
    double first = 0, last = 0;
    const Handle(Geom2d_Curve) path = BRep_Tool::CurveOnSurface(TopoDS::Edge(borders[size_t(i)]), face, first, last);
    // On a surface of revolution the second parameter is that of the outline, so a circle around
    // the axis keeps one value all along.
    height[i] = path->Value(first).Y();
    for (const double share : {0.3, 0.6, 1.})
      if (std::abs(path->Value(first + (last - first) * share).Y() - height[i]) > kSamePlace)
        return noWay("its borders are no circles");
  }
  // The edges below need rising parameters. The borders change places too, so that border i still
  // belongs to corner i.
  if (height[0] > height[1])
  {
    std::swap(height[0], height[1]);
    std::swap(borders[0], borders[1]);
  }

  // Around the area: the outline, across, back along the parallel and across again.
  TopoDS_Vertex corners[4];
  const auto curveOf = [](const Handle(Geom_Surface) & turned) {
    return Handle(Geom_SurfaceOfRevolution)::DownCast(turned)->BasisCurve();
  };
  // Corners 0 and 1 lie on the sheet, 2 and 3 on the parallel; 1 and 2 are at the upper height, 0
  // and 3 at the lower one.
  for (const int i : {0, 1, 2, 3})
    corners[i] = BRepBuilderAPI_MakeVertex(curveOf(i < 2 ? surface : parallel)->Value(height[i == 1 || i == 2]));
  const TopoDS_Edge sides[] = {BRepBuilderAPI_MakeEdge(curveOf(surface), corners[0], corners[1], height[0], height[1]),
                               BRepBuilderAPI_MakeEdge(corners[1], corners[2]),
                               BRepBuilderAPI_MakeEdge(curveOf(parallel), corners[3], corners[2], height[0], height[1]),
                               BRepBuilderAPI_MakeEdge(corners[3], corners[0])};
  BRepBuilderAPI_MakeWire outline(sides[0], sides[1], sides[2], sides[3]);
  BRepPrimAPI_MakeRevol engine(BRepBuilderAPI_MakeFace(outline.Wire(), true).Face(), surface->Axis());

  Outcome result;
  result.shape = engine.Shape();
  // Which way the section runs decides whether the solid comes out inside out. This has to come
  // before the faces are looked up, as they are taken from the result with their orientation.
  if (volumeOf(result.shape) < 0)
    result.shape.Reverse();
  result.history = new BRepTools_History;
  const auto circleAt = [&](int corner) { return engine.Generated(corners[corner]).First(); };
  const auto faceBetween = [&](int one, int other) {
    const std::vector<TopoDS_Shape> turned = entitiesOf(result.shape, TopAbs_FACE);
    // Neighbouring corners share just one face, so two circles are enough to name it.
    return *std::find_if(turned.begin(), turned.end(), [&](const TopoDS_Shape& wall) {
      const TopTools_MapOfShape edges = mapOf(entitiesOf(wall, TopAbs_EDGE));
      return edges.Contains(circleAt(one)) && edges.Contains(circleAt(other));
    });
  };
  result.history->AddModified(face, faceBetween(0, 1));
  result.made.push_back({faceBetween(2, 3), Role::offset, 0, 0, {face}});
  for (const int i : {0, 1})
  {
    result.history->AddModified(borders[size_t(i)], circleAt(i));
    // Border 0 gets the wall between corners 0 and 3, border 1 the one between 1 and 2.
    result.made.push_back({faceBetween(i, 3 - i), Role::side, 0, 0, {borders[size_t(i)]}});
  }
  return result;
}

}   // namespace kel
