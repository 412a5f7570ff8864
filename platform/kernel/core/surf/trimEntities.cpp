// What bounds the piece of a surface that a user picked.
#include "kelSurf.h"

#include "../shape/shapes.h"
#include "guarded.h"
#include "pick.h"
#include "topology.h"
#include "trim.h"

#include "geOcct.h"

#include <cmath>
#include <limits>

using namespace kel;

namespace {

TopoDS_Shape shapeIn(const VxArray<BODY*>& bodies, int index)
{
  return shapeOf(static_cast<const ENTITY*>(bodies[index]));
}

// The place of a face in its body, counted from 1 as sub-entities are; 0 without one.
uint32_t numberOf(const Body& body, const TopoDS_Shape& face)
{
  for (const Face* node : body.faces)
    if (!face.IsNull() && node->shape.IsSame(face))
      return KelAccess::index(*node) + 1;
  return 0;
}

}   // namespace

namespace VxModeler::VxApp {

// Works in two steps: the blank seen nearest to the pick is chosen, then it alone is cut by all
// tools, and the bounds of the piece under the picked point become the records. Where no blank is
// seen, `blank` stays -1, the records stay empty and the status is still Ok.
ES trimSurfaceCollectTrimInfo(VxArray<BODY*> blanks, VxArray<BODY*> tools, VxArray<BODY*> curves,
                              const VxArray<VxArray<int>>& curveIndices, const VxArray<VxGeVector3d>& projections,
                              const VxGePoint3d& pick, const VxGeVector3d& view, bool, int, int& blank,
                              VxArray<TrimRecord>& records)
{
  blank = -1;
  records.removeAll();
  double nearest = std::numeric_limits<double>::infinity();
  gp_Pnt point;
  for (int i = 0; i < blanks.length(); i++)
  {
    const TopoDS_Shape shape = shapeIn(blanks, i);
    const std::optional<gp_Pnt> seen = shape.IsNull() ? std::nullopt
                                                      : guarded("trimSurfaceCollectTrimInfo", std::optional<gp_Pnt>(),
                                                                [&] { return seenAt(shape, toGp(pick), toGp(view)); });
    // Strictly nearer, so of two blanks at the same distance the earlier one stays.
    if (seen && seen->Distance(toGp(pick)) < nearest)
    {
      nearest = seen->Distance(toGp(pick));
      point = *seen;
      blank = i;
    }
  }
  if (blank < 0)
    return Velt::Ok;

  std::vector<TrimTool> knives;
  // Runs parallel to `knives`, since a bound knows its tool only by the place there. Null shapes
  // are left out of both: with tools A, null, B and one curve, place 1 is B and place 2 the curve.
  std::vector<TrimRecord> found;
  for (int i = 0; i < tools.length(); i++)
    if (const TopoDS_Shape shape = shapeIn(tools, i); !shape.IsNull())
    {
      knives.push_back({shape, false, {}});
      found.emplace_back().tool = tools[i];
    }
  for (int i = 0; i < curves.length(); i++)
  {
    // A curve with no list, or an empty one, cuts whichever blank was picked; one listed for
    // blanks 0 and 2 is left out when blank 1 was. Without a projection a curve cannot cut at all.
    const bool everywhere = i >= curveIndices.length() || curveIndices[i].isEmpty();
    const TopoDS_Shape shape = shapeIn(curves, i);
    if (shape.IsNull() || i >= projections.length() || !(everywhere || curveIndices[i].contains(blank)))
      continue;
    knives.push_back({shape, true, toGp(projections[i])});
    TrimRecord& record = found.emplace_back();
    record.isCurve = true;
    record.projection = projections[i];
    record.tool = curves[i];
  }

  const TopoDS_Shape shape = shapeIn(blanks, blank);
  const Outcome picked = guarded("trimSurfaceCollectTrimInfo", [&] {
    return cutApart(shape, knives, [&](const TrimPieces& cut, const gp_Trsf& there) {
      // The point was found on the blank where it stands, so it takes the same transformation as
      // the pieces before the nearest one is sought.
      for (const TrimBound& bound : cut.pieces[pieceAt(cut, point.Transformed(there))].bounds)
      {
        TrimRecord record = found[bound.tool];
        record.relation = bound.onNormalSide ? 0 : 1;
        // The bound gives a place among the knife's faces, which is turned into the face's number
        // in its own body. A curve has no such face.
        if (!record.isCurve)
          record.toolFace =
            numberOf(*asBody(record.tool), entitiesOf(knives[bound.tool].shape, TopAbs_FACE)[bound.face]);
        records.append(record);
      }
      return Outcome();
    });
  });
  if (picked.status != Velt::Ok)
    reportFailure(picked);
  return picked.status;
}

}   // namespace VxModeler::VxApp
