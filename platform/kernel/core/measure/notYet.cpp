/*
 * Answers getCurvesLoops through notYet, and leaves the caller's list of loops untouched.
 */
#include "notYet.h"

#include "kelTopo.h"
#include "kelMeasure.h"

using kel::notYet;

namespace VxModeler::Topo {

bool VxKelFace::getCurvesLoops(std::vector<std::vector<VxGeCurve3d*>>&, bool) const
{ return notYet<bool>("getCurvesLoops"); }

}  // namespace VxModeler::Topo
