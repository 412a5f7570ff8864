#include "notYet.h"

#include "kelSurf.h"
#include "kelBase.h"

using kel::notYet;

namespace VxModeler::VxApp {

ES filletSurfaces(BODY*&, const VxGePoint3d&, BODY*&, const VxGePoint3d&, double, int, const VxGeVector3d&, BODY*&)
{ return notYet<ES>("filletSurfaces"); }
ES filletSurfaces(BODY*&, FACE*, double, double, BODY*&, FACE*, double, double, double, int, BODY*&)
{ return notYet<ES>("filletSurfaces"); }
ES trimSurfaceCollectTrimInfo(VxArray<BODY*>, VxArray<BODY*>, VxArray<BODY*>, const VxArray<VxArray<int>>&,
                              const VxArray<VxGeVector3d>&, const VxGePoint3d&, const VxGeVector3d&, bool, int, int&,
                              VxArray<TrimRecord>&)
{ return notYet<ES>("trimSurfaceCollectTrimInfo"); }
ES extendSurface(BODY*, const VxArray<EDGE*>&, double, unsigned, BODY*&) { return notYet<ES>("extendSurface"); }

}  // namespace VxModeler::VxApp

namespace VxModeler::VxApp {

ES extendSplineCurve(BODY*, const VxArray<ENTITY*>&, const VxArray<ENTITY*>&, const VxGePlane*,
                     CurveUtils::ExtensionType, bool, bool)
{ return notYet<ES>("extendSplineCurve"); }
ES createBlendCurve(const EDGE*, const EDGE*, int, bool, bool, int&, bool&, bool&, bool&, VxArray<VxGePoint3d>&,
                    VxArray<double>&, VxArray<double>&)
{ return notYet<ES>("createBlendCurve"); }
ES compareTakeoffVectors(const EDGE*, const COEDGE*, const COEDGE*, const VxArray<EDGE*>&, double&, double&)
{ return notYet<ES>("compareTakeoffVectors"); }
ES getDraftAngleVector(const BODY*, const VxGePoint3d&, bool, const VxGeVector3d&, const VxGeVector3d&, VxGeVector3d&,
                       VxGeVector3d&)
{ return notYet<ES>("getDraftAngleVector"); }

}  // namespace VxModeler::VxApp
