/*
 * Checks what is asked for and moves or thickens whole bodies. offsetBody does the moving through
 * parallelBody; offsetSheet calls it and reports the moved faces and borders as newly made, while
 * thickenSheet builds walls with thickenSkin and tests them afterwards.
 */
#include "offsets.h"

#include "collisions.h"
#include "descent.h"
#include "edgeSides.h"
#include "lengths.h"
#include "parallel.h"
#include "skins.h"

#include "../magnifier.h"
#include "../solid/shapes.h"
#include "../solid/soundness.h"

namespace kel {

Outcome offsetBody(const TopoDS_Shape& body, double distance)
{
  if (!isDistance(distance))
    return failure("the distance makes no sense", Velt::InvalidInput);
  const BodyKind kind = kindOf(body);
  if (kind != BodyKind::solid && kind != BodyKind::sheet)
    return failure("only solids and sheets have an offset", Velt::NotApplicable);
  // Body and distance have to be scaled by the same factor; `back` returns the outcome to the old
  // size.
  const Magnifier lens({body});
  return lens.back(parallelBody(lens(body), distance * lens.factor()));
}

Outcome offsetSheet(const TopoDS_Shape& sheet, double distance)
{
  Outcome moved = offsetBody(sheet, distance);
  if (moved.status != Velt::Ok)
    return moved;
  Outcome result;
  result.shape = moved.shape;
  // The parts are counted anew for each entity: a face that has split in two gives parts 0 and 1.
  const auto take = [&](const TopoDS_Shape& entity) {
    uint32_t part = 0;
    for (const TopoDS_Shape& now : heirsOf(moved.history, entity))
      result.made.push_back({now, Role::offset, 0, part++, {entity}});
  };
  for (const TopoDS_Shape& face : entitiesOf(sheet, TopAbs_FACE))
    take(face);
  // An edge with a single face is a border. Inner edges are not reported.
  const FacesAtEdges faces = facesAtEdges(sheet);
  for (int i = 1; i <= faces.Extent(); i++)
    if (faces(i).Extent() == 1)
      take(faces.FindKey(i));
  return result;
}

Outcome thickenSheet(const TopoDS_Shape& sheet, double thickness)
{
  if (!isDistance(thickness))
    return failure("the thickness makes no sense", Velt::InvalidInput);
  if (kindOf(sheet) != BodyKind::sheet)
    return failure("only sheets can be thickened", Velt::NotApplicable);
  // Refused before anything is built: a fillet of radius 2 on its hollow side would be left with 2
  // - 3 = -1 at thickness 3.
  if (!swallowedFaces(sheet, thickness).empty())
    return failure("the sheet bends too tightly for this thickness");
  Outcome result = accept(thickenSkin(sheet, thickness));
  if (result.status != Velt::Ok)
    return result;
  std::vector<TopoDS_Shape> moved;
  for (const Made& made : result.made)
    if (made.role == Role::offset)
      moved.push_back(made.what);
  // Faces may come too near without touching, so the distance to the old sheet is tested as well.
  if (facesCollide(result.shape, sheet) || !keepsDistance(moved, entitiesOf(sheet, TopAbs_FACE), thickness))
    return failure("the sheet would run into itself");
  return result;
}

}   // namespace kel
