/*
 * The trimming steps only pass their names to `notYet`, while the destructor deletes bodies.
 */
#include "notYet.h"

#include "kelSurf.h"
#include "kelBase.h"

using kel::notYet;

namespace VxModeler::VxApp {

TrimSurfaceWithTrimInfo::~TrimSurfaceWithTrimInfo()
{
  // Whatever is still in `m_bodies` goes with the object, so a body that is to outlive it must
  // leave the list first.
  for (BODY* body : m_bodies)
    Base::deleteEntity(body);
}
ES TrimSurfaceWithTrimInfo::start(const VxDbObjectId&, const VxArray<TrimRecord>&, bool, int, VxArray<EDGE*>&,
                                  VxArray<VxArray<FACE*>>&)
{ return notYet<ES>("start"); }
ES TrimSurfaceWithTrimInfo::getNewBlankBodies(VxArray<ENTITY*>&) { return notYet<ES>("getNewBlankBodies"); }
ES TrimSurfaceWithTrimInfo::end(const VxDbObjectId&, double&) { return notYet<ES>("end"); }

}  // namespace VxModeler::VxApp
