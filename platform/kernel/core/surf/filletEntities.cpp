// Fillets between surfaces of callers.
#include "kelSurf.h"

#include "guarded.h"
#include "pick.h"
#include "surfaceFillet.h"
#include "topology.h"

#include "geOcct.h"

#include <BRepAdaptor_Surface.hxx>

#include <functional>

using namespace kel;

namespace {

// Bits of `trim`: 3 trims both bodies, 0 leaves both as they are and makes only the fillet.
enum { kTrimFirst = 1, kTrimSecond = 2 };

// The picks come as functions so that they are worked out inside the guarded call, together with
// the fillet itself, and not before it.
SurfaceFillet rounded(const TopoDS_Shape& first, const TopoDS_Shape& second, double radius,
                      const std::function<gp_Pnt()>& firstPick, const std::function<gp_Pnt()>& secondPick)
{
  SurfaceFillet failed;
  // The result handed over for a failure must not look like a success: callers look at `fillet`
  // first and then leave `first` and `second` alone.
  failed.fillet = failure({});
  return guarded("filletSurfaces", failed,
                 [&] { return filletBetween(first, firstPick(), second, secondPick(), radius); });
}

// With `false` the surface is not restricted to the bounds of the face, so u and v are parameters
// of the whole surface.
gp_Pnt pointOn(const Face& face, double u, double v)
{
  return BRepAdaptor_Surface(face.shape, false).Value(u, v);
}

}   // namespace

namespace VxModeler::VxApp {

ES filletSurfaces(BODY*& first, const VxGePoint3d& firstPick, BODY*& second, const VxGePoint3d& secondPick,
                  double radius, int trim, const VxGeVector3d& view, BODY*& fillet)
{
  // Cleared before the checks, so that an early return never leaves an old pointer with the
  // caller.
  fillet = nullptr;
  const Body *one = asBody(first), *other = asBody(second);
  if (!one || !other || one == other)
    return Velt::InvalidInput;
  const TopoDS_Shape shapes[] = {shapeOf(*one), shapeOf(*other)};
  // Each pick is looked for along the view; where nothing is found, the picked point itself
  // serves.
  SurfaceFillet made = rounded(
    shapes[0], shapes[1], radius,
    [&] { return seenAt(shapes[0], toGp(firstPick), toGp(view)).value_or(toGp(firstPick)); },
    [&] { return seenAt(shapes[1], toGp(secondPick), toGp(view)).value_or(toGp(secondPick)); });
  // Trimmed bodies are collected here first. The caller's pointers change only when every step has
  // succeeded.
  BODY *made1 = nullptr, *made2 = nullptr;
  ES status = create(fillet, std::move(made.fillet), {one, other});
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
  if (made1)
    first = made1;
  if (made2)
    second = made2;
  return Velt::Ok;
}

ES filletSurfaces(BODY*& first, FACE* firstFace, double firstU, double firstV, BODY*& second, FACE* secondFace,
                  double secondU, double secondV, double radius, int trim, BODY*& fillet)
{
  fillet = nullptr;
  Body *one = asBody(first), *other = asBody(second);
  if (!one || !other || one == other || one->faces.empty() || other->faces.empty())
    return Velt::InvalidInput;
  // Without a face the first one of the body is taken, which is why bodies without faces are
  // refused above.
  const Face *face = firstFace ? asFace(firstFace) : one->faces.front(),
             *otherFace = secondFace ? asFace(secondFace) : other->faces.front();
  if (!face || !otherFace)
    return Velt::InvalidInput;
  SurfaceFillet made = rounded(
    shapeOf(*one), shapeOf(*other), radius, [&] { return pointOn(*face, firstU, firstV); },
    [&] { return pointOn(*otherFace, secondU, secondV); });
  ES status = create(fillet, std::move(made.fillet), {one, other});
  // Unlike the variant with picks, this one trims the bodies in place, so the caller's pointers
  // stay the same.
  if (status == Velt::Ok && (trim & kTrimFirst))
    status = commit(*one, std::move(made.first));
  if (status == Velt::Ok && (trim & kTrimSecond))
    status = commit(*other, std::move(made.second));
  if (status != Velt::Ok)
    consume(fillet);
  return status;
}

}   // namespace VxModeler::VxApp
