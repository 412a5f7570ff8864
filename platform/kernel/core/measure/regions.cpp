// Flat bodies: where they lie and which way they look.
#include "kelMeasure.h"
#include "kelTopo.h"

#include "guarded.h"
#include "planar.h"
#include "shape/shapes.h"
#include "topology.h"

#include "geOcct.h"

#include <BRep_Builder.hxx>
#include <TopoDS_Shell.hxx>

#include <algorithm>

using namespace kel;

namespace VxModeler::Geom {
namespace {

// Finds the common plane of a body's faces and notes which of them look against it. One caller
// only reports origin and normal of that plane; another uses the marks to make all faces look the
// same way. Turning rebuilds the shells with the marked faces reversed and commits them to the
// body.
struct Sides
{
  gp_Pln plane;                // of the first face
  std::vector<bool> against;   // faces that look the other way
};

// Empty when there is no body, it has no faces, or these share no plane. The marks follow the
// order of the body's faces.
std::optional<Sides> sidesOf(const char* operation, const BODY* entity)
{
  const Body* body = asBody(entity);
  if (!body || body->faces.empty())
    return {};
  return tried<Sides>(operation, [&]() -> std::optional<Sides> {
    std::vector<TopoDS_Face> faces;
    for (const Face* face : body->faces)
      faces.push_back(face->shape);
    const std::optional<gp_Pln> plane = commonPlane(faces);
    if (!plane)
      return {};
    Sides sides{*plane, {}};
    for (const TopoDS_Face& face : faces)
      sides.against.push_back(planeOf(face)->Axis().Direction().Dot(plane->Axis().Direction()) < 0);
    return sides;
  });
}

// Turns the marked faces round.
bool turn(const char* operation, BODY* entity, const std::vector<bool>& marked)
{
  Body& body = *asBody(entity);
  return commit(body, guarded(operation, [&] {
                  const BRep_Builder builder;
                  std::vector<TopoDS_Shape> shells;
                  for (const Shell* shell : body.shells)
                  {
                    TopoDS_Shell turned;
                    builder.MakeShell(turned);
                    for (const Face* face : shell->faces)
                      builder.Add(turned,
                                  marked[KelAccess::index(*face)] ? face->shape.Reversed() : TopoDS_Shape(face->shape));
                    // A new shell knows nothing of being closed, so the flag is carried over.
                    turned.Closed(shell->closed);
                    shells.push_back(turned);
                  }
                  Outcome result;
                  result.shape = compoundOf(shells);
                  result.sameEntities = true;
                  return result;
                })) == Velt::Ok;
}

}   // namespace

int getRegionOriginAndNormal(const BODY* body, VxGePoint3d& origin, VxGeVector3d& normal)
{
  const std::optional<Sides> sides = sidesOf("getRegionOriginAndNormal", body);
  if (!sides)
    return 0;
  origin = fromGp(sides->plane.Location());
  normal = fromGp(sides->plane.Axis().Direction());
  return 1;
}

// Faces that disagree are brought round to the first one; if all agree, all are turned. Marks of
// no, yes, no turn only the second face, while no, no, no turn all three. A second call therefore
// reverses what the first made uniform.
bool orientRegionBody(BODY* body)
{
  const std::optional<Sides> sides = sidesOf("orientRegionBody", body);
  if (!sides || !Topo::VxKelBody(body).isSheetBody())
    return false;
  const bool mixed = std::find(sides->against.begin(), sides->against.end(), true) != sides->against.end();
  return turn("orientRegionBody", body, mixed ? sides->against : std::vector<bool>(sides->against.size(), true));
}

// Needs no common plane, unlike the function above: every face is turned, so bent sheets will do.
bool reverseBodyFaceNormal(BODY* body)
{
  const Topo::VxKelBody view(body);
  return view.isSheetBody() &&
         turn("reverseBodyFaceNormal", body, std::vector<bool>(size_t(view.getFaceCount()), true));
}

}   // namespace VxModeler::Geom
