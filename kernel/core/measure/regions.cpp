// Exported functions for flat sheets: their plane, and the orientation of their faces.
#include "geOcct.h"
#include "guarded.h"
#include "kelMeasure.h"
#include "kelTopo.h"
#include "planar.h"
#include "shape/pieces.h"
#include "tree/topology.h"

#include <TopTools_MapOfShape.hxx>

using namespace kel;

namespace VxModeler::Geom {
namespace {

struct Sides
{
  gp_Pln plane;                  // of the first face
  // The map compares shapes without regard to their orientation, so a face is found in it
  // whichever way it is turned.
  TopTools_MapOfShape against;   // faces with the opposite normal
};

// An empty result covers all failures alike: no body, no faces, no common plane, or an error in
// the engine.
std::optional<Sides> sidesOf(const char* operation, const BODY* entity)
{
  const Body* body = asBody(entity);
  if (!body || body->faces.empty())
    return {};
  return guardedOptional<Sides>(operation, [&]() -> std::optional<Sides> {
    std::vector<TopoDS_Face> faces;
    for (const Face* face : body->faces)
      faces.push_back(face->shape);
    const std::optional<gp_Pln> plane = commonPlane(faces);
    if (!plane)
      return {};
    Sides sides{*plane, {}};
    // Normals in a common plane are parallel, so the sign decides. If the first face has the
    // normal (0, 0, 1), one with (0, 0, -1) gives -1 and is recorded.
    for (const TopoDS_Face& face : faces)
      if (planeOf(face)->Axis().Direction().Dot(plane->Axis().Direction()) < 0)
        sides.against.Add(face);
    return sides;
  });
}

// Reverses the normals of these faces, or of all faces if none are given.
bool turn(const char* operation, BODY* entity, const TopTools_MapOfShape& faces)
{
  Body& body = *asBody(entity);
  return commit(body, guarded(operation, [&] {
                  Outcome turned;
                  turned.shape = withReplacedFaces(body.shape, [&](const TopoDS_Shape& face) {
                    return std::vector{faces.IsEmpty() || faces.Contains(face) ? face.Reversed() : face};
                  });
                  // `Reversed` shares the geometry and the borders and flips only the orientation,
                  // so the body consists of the same entities as before.
                  turned.sameEntities = true;
                  return turned;
                })) == Velt::Ok;
}

}   // namespace

int getRegionOriginAndNormal(const BODY* body, VxGePoint3d& origin, VxGeVector3d& normal)
{
  const std::optional<Sides> sides = sidesOf("getRegionOriginAndNormal", body);
  if (!sides)
    return 0;
  // This is the location of the plane, which need not lie inside the region. Without a plane both
  // outputs stay unchanged.
  origin = fromGp(sides->plane.Location());
  normal = fromGp(sides->plane.Axis().Direction());
  return 1;
}

bool orientRegionBody(BODY* body)
{
  const std::optional<Sides> sides = sidesOf("orientRegionBody", body);
  return sides && Topo::VxKelBody(body).isSheetBody() && turn("orientRegionBody", body, sides->against);
}

bool reverseBodyFaceNormal(BODY* body)
{
  // All faces turn together, so their orientations relative to each other remain, and a second
  // call restores the first state.
  return Topo::VxKelBody(body).isSheetBody() && turn("reverseBodyFaceNormal", body, {});
}

}   // namespace VxModeler::Geom
