/*
 * Answers a curve extension call by passing its name to notYet and returning that result as ES.
 */
#include "notYet.h"

#include "kelSurf.h"
#include "kelBase.h"

using kel::notYet;

namespace VxModeler::VxApp {

// The parameters are unnamed because none is read, so the body and both lists stay untouched.
ES extendSplineCurve(BODY*, const VxArray<ENTITY*>&, const VxArray<ENTITY*>&, const VxGePlane*,
                     CurveUtils::ExtensionType, bool, bool)
{ return notYet<ES>("extendSplineCurve"); }

}  // namespace VxModeler::VxApp
