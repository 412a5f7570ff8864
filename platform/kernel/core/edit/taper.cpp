/*
 * Tilts chosen faces of a solid about the lines where they cross the neutral plane, which passes
 * through the draft's origin square to its direction. Two ways are handed to firstSound in order:
 * new planes built in by resurface, then the engine's own draft. Both work on the shape and faces
 * that alsoBetweenBlends passes in, so neither may use the outer body and faces.
 */
#include "taper.h"

#include "attempts.h"
#include "reblend.h"
#include "resurface.h"

#include "../planar.h"

#include <BRepOffsetAPI_DraftAngle.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>

#include <cmath>

namespace kel {

namespace {

// The plane of a flat face, turned about the line in which it crosses the neutral plane.
std::optional<gp_Pln> leaning(const gp_Pln& plane, const gp_Ax1& draft, double angle)
{
  const gp_Vec up = draft.Direction(), normal = plane.Axis().Direction();
  // The angle counts from the direction itself, so an earlier lean is replaced, not added to.
  const gp_Vec out = normal - up * normal.Dot(up);
  if (out.Magnitude() < Precision::Angular())
    return {};
  // From the origin of the draft straight towards the face.
  const gp_Vec way = out / out.Magnitude();
  // The way lies in the neutral plane, so this leads to a point on both planes. With an outward
  // normal and 10 degrees, the new plane has drawn back by 1.76 at a height of 10.
  const double distance = gp_Vec(draft.Location(), plane.Location()).Dot(normal) / way.Dot(normal);
  return gp_Pln(draft.Location().Translated(way * distance), way * std::cos(angle) + up * std::sin(angle));
}

}   // namespace

Outcome taperFaces(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces, const gp_Ax1& draft, double angle)
{
  // A NaN would pass the comparison, so it is asked for separately.
  if (faces.empty() || !std::isfinite(angle) || std::abs(angle) >= M_PI_2 - Precision::Angular())
    return failure("the faces or the angle make no sense", Velt::InvalidInput);

  return alsoBetweenBlends(body, faces, [&](const TopoDS_Shape& shape, const std::vector<TopoDS_Shape>& now) {
    const auto turnPlanes = [&] {
      std::vector<NewSurface> planes;
      for (const TopoDS_Shape& face : now)
      {
        const std::optional<gp_Pln> before = planeOf(TopoDS::Face(face));
        const std::optional<gp_Pln> after = before ? leaning(*before, draft, angle) : before;
        // One face that cannot lean ends this way for all of them.
        if (!after)
          return failure("a face cannot lean: it is bent, or lies across the direction");
        planes.push_back({face, flatSurface(TopoDS::Face(face), *after)});
      }
      return resurface(shape, planes);
    };
    const auto draftFaces = [&] {
      BRepOffsetAPI_DraftAngle engine(shape);
      for (const TopoDS_Shape& face : now)
      {
        engine.Add(TopoDS::Face(face), draft.Direction(), angle, gp_Pln(draft.Location(), draft.Direction()));
        if (!engine.AddDone())
          return failure("a face cannot lean: its form or a smooth neighbour does not allow it");
      }
      engine.Build();
      if (!engine.IsDone())
        return failure("the faces around do not follow this far");
      Outcome result;
      result.shape = engine.Shape();
      result.history = historyOfCopies(shape, engine);
      return result;
    };
    return firstSound(shape, {turnPlanes, draftFaces});
  });
}

}   // namespace kel
