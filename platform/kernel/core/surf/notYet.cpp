#include "notYet.h"

#include "kelSurf.h"
#include "kelBase.h"

using kel::notYet;

namespace VxModeler::VxApp {

ES trimSurfaceCollectTrimInfo(VxArray<BODY*>, VxArray<BODY*>, VxArray<BODY*>, const VxArray<VxArray<int>>&,
                              const VxArray<VxGeVector3d>&, const VxGePoint3d&, const VxGeVector3d&, bool, int, int&,
                              VxArray<TrimRecord>&)
{ return notYet<ES>("trimSurfaceCollectTrimInfo"); }

ES extendSplineCurve(BODY*, const VxArray<ENTITY*>&, const VxArray<ENTITY*>&, const VxGePlane*,
                     CurveUtils::ExtensionType, bool, bool)
{ return notYet<ES>("extendSplineCurve"); }

}  // namespace VxModeler::VxApp
