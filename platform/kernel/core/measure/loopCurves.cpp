// The borders of a face as curves of the host.
#include "kelTopo.h"

#include "guarded.h"
#include "surf/hostCurves.h"
#include "topology.h"

#include <TopoDS.hxx>

using namespace kel;

// Curves are gathered in `found` first, so the caller gets all loops or an empty list. If the
// entity is no face, `loops` stays as it was.
bool VxModeler::Topo::VxKelFace::getCurvesLoops(std::vector<std::vector<VxGeCurve3d*>>& loops, bool) const
{
  const Face* face = asFace(m_entity);
  if (!face)
    return false;
  std::vector<std::vector<HostCurve>> found;
  const bool complete = guarded("getCurvesLoops", false, [&] {
    for (const Loop* loop : face->loops)
    {
      std::vector<HostCurve>& curves = found.emplace_back();
      for (const Coedge* use : *loop)
      {
        // Each edge is turned the way its loop runs through it.
        const TopoDS_Shape along = use->edge->shape.Oriented(use->reversed ? TopAbs_REVERSED : TopAbs_FORWARD);
        curves.push_back(hostCurveOf(TopoDS::Edge(along)));
        // One edge without a curve fails the whole face.
        if (!curves.back())
          return false;
      }
    }
    return true;
  });
  loops.clear();
  if (!complete)
    return false;
  // Nothing can fail for want of a curve any more, so the raw pointers are handed over here.
  for (std::vector<HostCurve>& curves : found)
  {
    loops.emplace_back();
    for (HostCurve& curve : curves)
      loops.back().push_back(curve.release());
  }
  return true;
}
