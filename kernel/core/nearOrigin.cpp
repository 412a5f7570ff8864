#include "nearOrigin.h"

#include "relocation.h"
#include "shape/shapes.h"

#include <Precision.hxx>
#include <gp_Ax1.hxx>
#include <gp_Trsf.hxx>

#include <algorithm>
#include <cmath>
#include <limits>

namespace kel {

gp_Trsf translationToOrigin(const gp_Pnt& middle)
{
  constexpr double kNear = 1000;
  gp_Trsf move;
  if (middle.XYZ().Modulus() >= kNear)
    move.SetTranslation({-std::round(middle.X()), -std::round(middle.Y()), -std::round(middle.Z())});
  return move;
}

Outcome runNearOrigin(const std::vector<TopoDS_Shape>& bodies, const Operation& operation)
{
  gp_XYZ low(-1e100, -1e100, -1e100), high = low * -1;   // bounds of the region common to all boxes
  bool isEndless = false;
  for (const TopoDS_Shape& body : bodies)
  {
    const Bnd_Box box = boxOf(body);
    if (box.IsVoid())
      return operation(bodies);
    isEndless |= box.IsOpen();
    if (box.IsOpen())
      continue;   // an infinite body reaches every region
    for (int i = 1; i <= 3; ++i)
    {
      low.SetCoord(i, std::max(low.Coord(i), box.CornerMin().Coord(i)));
      high.SetCoord(i, std::min(high.Coord(i), box.CornerMax().Coord(i)));
    }
  }
  // If a sheet is infinite, bodies are cut where they are: that is faster, and the halves fit together. Only if rounding errors at
  // their place exceed the engine's tolerance do they have to move.
  const gp_XYZ middle = (low + high) / 2;
  if (isEndless && middle.Modulus() < Precision::Confusion() / (8 * std::numeric_limits<double>::epsilon()))
    return operation(bodies);
  const gp_Trsf move = translationToOrigin(middle);
  return move.Form() == gp_Identity ? operation(bodies) : runMoved(bodies, move, operation);
}

Outcome runMoved(const std::vector<TopoDS_Shape>& bodies, const gp_Trsf& move, const Operation& operation)
{
  const TopLoc_Location there(move);
  std::vector<TopoDS_Shape> placed;
  for (const TopoDS_Shape& body : bodies)
    placed.push_back(body.Moved(there));
  // Both locations cancel each other, so entities that the operation has taken over come back as the very shapes that were given.
  Relocation back(there.Inverted());
  for (const TopoDS_Shape& body : bodies)
    for (TopAbs_ShapeEnum kind : {TopAbs_SOLID, TopAbs_SHELL, TopAbs_FACE, TopAbs_WIRE, TopAbs_EDGE, TopAbs_VERTEX})
      for (const TopoDS_Shape& entity : entitiesOf(body, kind))
        back.addImage(entity.Moved(there), entity);
  return back(operation(placed));
}

gp_Trsf obliqueRotation()
{
  gp_Trsf turn;
  turn.SetRotation(gp_Ax1(gp_Pnt(0.1, 0.2, 0.3), gp_Dir(0.3, 0.5, 0.7)), 0.7);
  return turn;
}

}   // namespace kel
