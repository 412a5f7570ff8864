/*
 * Runs an operation on bodies shifted close to the origin if they meet far away from it, and
 * brings its shape, its list of made shapes and its history back to the old place. One function
 * chooses the shift, the other applies and undoes it.
 */
#include "nearOrigin.h"

#include "relocation.h"
#include "shape/shapes.h"

#include <TopTools_IndexedMapOfShape.hxx>
#include <gp_Trsf.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

constexpr double kNear = 1000;

}   // namespace

Outcome nearOrigin(const std::vector<TopoDS_Shape>& bodies, const Operation& operation)
{
  // Boxes from 0 to 10 and 6 to 20 share 6 to 10, with the middle at 8. For boxes apart, low
  // exceeds high, but the middle is still that of the gap.
  gp_XYZ low(-1e100, -1e100, -1e100), high = low * -1;   // of what their boxes have in common
  for (const TopoDS_Shape& body : bodies)
  {
    const Bnd_Box box = boxOf(body);
    if (box.IsVoid() || box.IsOpen())
      return operation(bodies);
    for (int i = 1; i <= 3; i++)
    {
      low.SetCoord(i, std::max(low.Coord(i), box.CornerMin().Coord(i)));
      high.SetCoord(i, std::min(high.Coord(i), box.CornerMax().Coord(i)));
    }
  }
  const gp_XYZ middle = (low + high) / 2;
  if (middle.Modulus() < kNear)
    return operation(bodies);
  // In whole steps: what lies at round places stays there.
  gp_Trsf move;
  // A middle at 1234.4 moves by -1234.
  move.SetTranslation({-std::round(middle.X()), -std::round(middle.Y()), -std::round(middle.Z())});
  return elsewhere(bodies, move, operation);
}

Outcome elsewhere(const std::vector<TopoDS_Shape>& bodies, const gp_Trsf& move, const Operation& operation)
{
  const TopLoc_Location there(move);
  std::vector<TopoDS_Shape> placed;
  for (const TopoDS_Shape& body : bodies)
    placed.push_back(body.Moved(there));
  Outcome result = operation(placed);
  if (result.status != Velt::Ok)
    return result;

  // Placements only undo each other, so whatever the operation took over comes out as it went in.
  Relocation back(there.Inverted());
  // Also the list of old shapes from which the history is rebuilt below.
  back.keep(bodies);
  result.shape = back(result.shape);
  for (Made& made : result.made)
  {
    made.what = back(made.what);
    for (TopoDS_Shape& source : made.sources)
      source = back(source);
  }
  if (result.history.IsNull())
    return result;
  const Handle(BRepTools_History) history = new BRepTools_History;
  for (int i = 1; i <= back.kept().Extent(); i++)
  {
    const TopoDS_Shape& old = back.kept()(i);
    if (!BRepTools_History::IsSupportedType(old))
      continue;
    // The operation's history knows only the moved shapes, so each old one is looked up as moved.
    // An heir that comes back as the old shape itself is no modification.
    const TopoDS_Shape near = old.Moved(there);
    if (result.history->IsRemoved(near))
      history->Remove(old);
    for (const TopoDS_Shape& heir : result.history->Modified(near))
      if (const TopoDS_Shape now = back(heir); !now.IsSame(old))
        history->AddModified(old, now);
    for (const TopoDS_Shape& child : result.history->Generated(near))
      history->AddGenerated(old, back(child));
  }
  result.history = history;
  return result;
}

}   // namespace kel
