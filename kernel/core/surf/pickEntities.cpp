// Exported functions for surfaces that the user has picked: fillets between two, and what bounds the piece that is to be trimmed
// away.
#include "geOcct.h"
#include "guarded.h"
#include "kelBase.h"
#include "kelSurf.h"
#include "surfaceFillet.h"
#include "tree/topology.h"
#include "trim.h"

#include "../shape/shapes.h"

#include <BRepAdaptor_Surface.hxx>

#include <functional>

using namespace kel;

namespace {

// Bits of the `trim` argument of both filletSurfaces functions. They combine: 3 trims both sheets,
// 0 leaves both as they are.
enum { kTrimFirst = 1, kTrimSecond = 2 };

// Makes the fillet between two sheets. `pick` returns the point at which each was picked.
SurfaceFillet rounded(const TopoDS_Shape (&sheets)[2], double radius, const std::function<gp_Pnt(int sheet)>& pick)
{
  // The picks are evaluated within the guarded call too, so trouble in finding a point on a sheet
  // is handled like trouble in the fillet itself.
  return guarded("filletSurfaces", SurfaceFillet{failure({}), {}, {}},
                 [&] { return filletBetween(sheets[0], pick(0), sheets[1], pick(1), radius); });
}

TopoDS_Shape shapeIn(const VxArray<BODY*>& bodies, int index)
{
  return shapeOf(static_cast<const ENTITY*>(bodies[index]));
}

// Returns the index of a face in its body, counted from 1 as for all sub-entities. 0 if the body does not have it.
uint32_t numberOf(const Body& body, const TopoDS_Shape& face)
{
  // IsSame ignores orientation, so a face is also found if it is reversed in the body. Adding 1 to
  // the index keeps 0 free for a face that is not there.
  for (const Face* node : body.faces)
    if (!face.IsNull() && node->shape.IsSame(face))
      return KelAccess::index(*node) + 1;
  return 0;
}

// Returns the index of the nearest body that is seen at the pick, and the point on it. -1 if there is none.
std::pair<int, gp_Pnt> pickedOf(const VxArray<BODY*>& bodies, const gp_Pnt& pick, const gp_Vec& view)
{
  // The point means nothing until the index is at least 0, which is why the comparison below tests
  // the index first.
  std::pair<int, gp_Pnt> picked = {-1, {}};
  for (int i = 0; i < bodies.length(); ++i)
  {
    const TopoDS_Shape shape = shapeIn(bodies, i);
    // Each body has its own guarded call, so one that fails counts as not seen and the search goes
    // on with the next.
    const std::optional<gp_Pnt> seen = shape.IsNull() ? std::nullopt
                                                      : guarded("trimSurfaceCollectTrimInfo", std::optional<gp_Pnt>(),
                                                                [&] { return pickedPointOn(shape, pick, view); });
    // At equal distances the earlier body stays: distances of 5, 3 and 3 give index 1.
    if (seen && (picked.first < 0 || seen->Distance(pick) < picked.second.Distance(pick)))
      picked = {i, *seen};
  }
  return picked;
}

}   // namespace

namespace VxModeler::VxApp {

// Takes the picks as points in space and puts trimmed sheets into new bodies. `first` and `second`
// are redirected to these only after every step has succeeded.
ES filletSurfaces(BODY*& first, const VxGePoint3d& firstPick, BODY*& second, const VxGePoint3d& secondPick,
                  double radius, int trim, const VxGeVector3d& view, BODY*& fillet)
{
  fillet = nullptr;
  const Body *one = asBody(first), *other = asBody(second);
  if (!one || !other || one == other)
    return Velt::InvalidInput;
  const TopoDS_Shape shapes[] = {shapeOf(*one), shapeOf(*other)};
  SurfaceFillet made = rounded(shapes, radius, [&](int sheet) {
    const gp_Pnt pick = toGp(sheet ? secondPick : firstPick);
    // If the view through the pick does not meet the sheet, the pick itself is used.
    return pickedPointOn(shapes[sheet], pick, toGp(view)).value_or(pick);
  });
  BODY *made1 = nullptr, *made2 = nullptr;
  ES status = create(fillet, std::move(made.fillet), {one, other});
  // Each step runs only if all before it succeeded, so `status` keeps the first failure.
  if (status == Velt::Ok && (trim & kTrimFirst))
    status = create(made1, std::move(made.first), {one});
  if (status == Velt::Ok && (trim & kTrimSecond))
    status = create(made2, std::move(made.second), {other});
  if (status != Velt::Ok)
  {
    for (BODY** body : {&fillet, &made1, &made2})
      consume(*body);
    return status;
  }
  // A sheet that was not to be trimmed has no new body, and its pointer stays as the caller passed
  // it.
  if (made1)
    first = made1;
  if (made2)
    second = made2;
  return Velt::Ok;
}

// Takes the picks as parameters on a face of each body. Trimmed sheets are committed to the
// existing bodies, so `first` and `second` keep their values.
ES filletSurfaces(BODY*& first, FACE* firstFace, double firstU, double firstV, BODY*& second, FACE* secondFace,
                  double secondU, double secondV, double radius, int trim, BODY*& fillet)
{
  fillet = nullptr;
  Body *one = asBody(first), *other = asBody(second);
  if (!one || !other || one == other || one->faces.empty() || other->faces.empty())
    return Velt::InvalidInput;
  // Without a given face the first one of the body is taken, which is why bodies without faces
  // were turned away above.
  const Face *face = firstFace ? asFace(firstFace) : one->faces.front(),
             *otherFace = secondFace ? asFace(secondFace) : other->faces.front();
  if (!face || !otherFace)
    return Velt::InvalidInput;
  SurfaceFillet made = rounded({shapeOf(*one), shapeOf(*other)}, radius, [&](int sheet) {
    // With `false` the adaptor is not restricted to the bounds of the face, so the parameters may
    // also lie outside its borders.
    return sheet ? BRepAdaptor_Surface(otherFace->shape, false).Value(secondU, secondV)
                 : BRepAdaptor_Surface(face->shape, false).Value(firstU, firstV);
  });
  // Must exist before the first change to the model. If the second commit fails after the first
  // one succeeded, the first sheet must not stay trimmed, so keep() is called only at the very
  // end.
  AutoKelRollback untilAllFit(true);
  ES status = create(fillet, std::move(made.fillet), {one, other});
  if (status == Velt::Ok && (trim & kTrimFirst))
    status = commit(*one, std::move(made.first));
  if (status == Velt::Ok && (trim & kTrimSecond))
    status = commit(*other, std::move(made.second));
  if (status == Velt::Ok)
    untilAllFit.keep();
  else
    fillet = nullptr;
  return status;
}

// Cuts the picked blank with all tools that apply to it, and lists those that bound the picked piece.
ES trimSurfaceCollectTrimInfo(VxArray<BODY*> blanks, VxArray<BODY*> tools, VxArray<BODY*> curves,
                              const VxArray<VxArray<int>>& curveIndices, const VxArray<VxGeVector3d>& projections,
                              const VxGePoint3d& pick, const VxGeVector3d& view, bool, int, int& blank,
                              VxArray<TrimRecord>& records)
{
  // Set before anything can return, so the caller never reads old results. A pick that meets no
  // blank is not an error: it gives Ok, -1 and no records.
  blank = -1;
  records.removeAll();
  const std::pair<int, gp_Pnt> picked = pickedOf(blanks, toGp(pick), toGp(view));
  blank = picked.first;
  if (blank < 0)
    return Velt::Ok;

  // Entry k of `knives` and entry k of `found` belong to the same tool, because `bound.tool` below
  // indexes both. They must grow together. If tools[0] has no shape, tools[1] is entry 0 and the
  // first curve that applies follows as entry 1.
  std::vector<TrimTool> knives;
  std::vector<TrimRecord> found;
  for (int i = 0; i < tools.length(); ++i)
    if (const TopoDS_Shape shape = shapeIn(tools, i); !shape.IsNull())
    {
      knives.push_back({shape, false, {}});
      found.emplace_back().tool = tools[i];
    }
  for (int i = 0; i < curves.length(); ++i)
  {
    // A curve with a missing or empty list of indices applies to every blank, otherwise only to
    // those listed.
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

  // Cannot be null, since pickedOf() passes over bodies without a shape.
  const TopoDS_Shape shape = shapeIn(blanks, blank);
  const Outcome divided = guarded("trimSurfaceCollectTrimInfo", [&] {
    return cutApart(shape, knives, [&](const TrimPieces& cut, const gp_Trsf& there) {
      // The picked point lies on the blank as given, so it is moved by `there` before its piece is
      // looked up. Each bound gives a record, so a tool that bounds the piece twice is listed
      // twice.
      for (const TrimBound& bound : cut.pieces[pieceAt(cut, picked.second.Transformed(there))].bounds)
      {
        // A copy, since other bounds may need the same entry of `found` again.
        TrimRecord record = found[bound.tool];
        record.relation = bound.isOnNormalSide() ? 0 : 1;
        // `bound.face` counts from 0 among the faces of the tool's shape, whereas the record needs
        // the number within the body. A curve keeps the initial value of `toolFace`.
        if (!record.isCurve)
          record.toolFace =
            numberOf(*asBody(record.tool), entitiesOf(knives[bound.tool].shape, TopAbs_FACE)[bound.face]);
        records.append(record);
      }
      return Outcome();
    });
  });
  if (divided.status != Velt::Ok)
    reportFailure(divided);
  return divided.status;
}

}   // namespace VxModeler::VxApp
