// The borders of a face as curves of the host.
#include "kelTopo.h"

#include "guarded.h"
#include "surf/hostCurves.h"
#include "topology.h"

#include "geEntities.h"
#include "geOcct.h"

#include <BRep_Tool.hxx>
#include <TopoDS.hxx>

using namespace kel;

namespace {

// As the loop runs. Lines and splines end exactly where the next curve begins; arcs keep their shape and miss the vertex
// by no more than its tolerance.
HostCurve curveOf(const Coedge& use)
{
  const Edge& edge = *use.edge;
  const TopoDS_Shape along = edge.shape.Oriented(use.reversed ? TopAbs_REVERSED : TopAbs_FORWARD);
  HostCurve curve = hostCurveOf(TopoDS::Edge(along));
  if (!curve || !edge.start || !edge.end)
    return curve;
  const VxGePoint3d from = fromGp(BRep_Tool::Pnt((use.reversed ? edge.end : edge.start)->shape));
  const VxGePoint3d to = fromGp(BRep_Tool::Pnt((use.reversed ? edge.start : edge.end)->shape));
  if (curve->type() == VxGe::kLineSeg3d)
    return std::make_unique<VxGeLineSeg3d>(from, to);
  if (auto* spline = curve->type() == VxGe::kSplineEnt3d ? static_cast<VxGeNurbCurve3d*>(curve.get()) : nullptr;
      spline && !spline->isPeriodic())
  {
    spline->setControlPointAt(0, from);
    spline->setControlPointAt(spline->numControlPoints() - 1, to);
  }
  return curve;
}

}   // namespace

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
      const Coedge* use = loop->first;
      do
      {
        curves.push_back(curveOf(*use));
        if (!curves.back())
          return false;
        use = use->next;
      } while (use != loop->first);
    }
    return true;
  });
  loops.clear();
  if (!complete)
    return false;
  for (std::vector<HostCurve>& curves : found)
  {
    loops.emplace_back();
    for (HostCurve& curve : curves)
      loops.back().push_back(curve.release());
  }
  return true;
}
