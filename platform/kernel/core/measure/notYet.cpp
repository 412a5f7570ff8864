#include "notYet.h"

#include "kelTopo.h"
#include "kelMeasure.h"

using kel::notYet;

namespace VxModeler::Topo {

bool VxKelFace::getCurvesLoops(std::vector<std::vector<VxGeCurve3d*>>&, bool) const
{ return notYet<bool>("getCurvesLoops"); }

}  // namespace VxModeler::Topo

namespace VxModeler {

bool Analyze::interferesWith(const BODY*, const BODY*, void*, bool) { return notYet<bool>("interferesWith"); }
VxApp::ES VxApp::projectCurveOnBody(BODY*, BODY*, const VxGeVector3d&, ENTITY*&)
{ return notYet<ES>("projectCurveOnBody"); }

}  // namespace VxModeler
