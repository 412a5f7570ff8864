/*
 * Tests whether faces from different lists lie on one surface, and puts the faces of a body in an
 * order chosen by the caller. The reordering runs in a rollback scope: the body is saved before
 * its face list and the index in each face are rewritten, and the change is kept only if the
 * commit succeeds.
 */
#include "kelBase.h"
#include "kelFaceOrder.h"
#include "rollback.h"
#include "topology.h"

#include "../guarded.h"
#include "../join/cleaning.h"
#include "../shape/shapes.h"

#include <TopoDS.hxx>

#include <algorithm>
#include <set>

using namespace kel;

namespace VxModeler {

bool Query::areFlush(const std::vector<std::vector<FACE*>>& lists)
{
  struct Placed
  {
    TopoDS_Face face;
    size_t list;
    Bnd_Box box;
  };
  std::vector<Placed> all;
  for (size_t list = 0; list < lists.size(); ++list)
    for (const TopoDS_Shape& face : shapesOf(lists[list].data(), lists[list].size()))
      all.push_back({TopoDS::Face(face), list, {}});
  return guarded("areFlush", false, [&] {
    for (auto next = all.begin(); next != all.end(); ++next)
    {
      // The loop compares a face only with those before it, whose boxes are filled by then.
      next->box = boxOf(next->face);
      if (std::any_of(all.begin(), next, [&](const Placed& other) {
            return other.list != next->list && !other.box.IsOut(next->box) && lieOnOneSurface(other.face, next->face);
          }))
        return true;
    }
    return false;
  });
}

Velt::ErrorStatus VxApp::arrangeFaces(BODY* entity, const std::vector<FACE*>& order)
{
  return reportingExceptions([&]() -> Status {
    Body* const body = asBody(entity);
    std::vector<Face*> faces;
    for (const FACE* one : order)
      if (Face* const face = asFace(one); face && bodyOf(one) == body)
        faces.push_back(face);
    // Null, foreign and non-face entries were dropped above, so a size mismatch reveals them. The
    // set catches repeats: A, A, B for a body of three faces has the right size but only two
    // distinct faces.
    if (!body || faces.size() != order.size() || faces.size() != body->faces.size() ||
        std::set(faces.begin(), faces.end()).size() != faces.size())
      return Velt::InvalidInput;
    AutoKelRollback changes(true);
    saveForRollback(*body);
    body->faces = std::move(faces);
    for (size_t i = 0; i < order.size(); ++i)
      KelAccess::index(*body->faces[i]) = uint32_t(i);
    const Status status = commit(*body, sameEntities(shapeOf(*body)));
    if (status == Velt::Ok)
      changes.keep();
    return status;
  });
}

}   // namespace VxModeler
