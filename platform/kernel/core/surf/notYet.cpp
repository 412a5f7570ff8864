#include "notYet.h"

#include "kelSurf.h"
#include "kelBase.h"

using kel::notYet;

namespace VxModeler::VxApp {

ES networkLoft(BODY*&, const VxArray<LoftSection*>&, const VxArray<LoftSection*>&, COEDGE*&, bool)
{ return notYet<ES>("networkLoft"); }
ES blendSurface(BODY*&, const VxArray<LoftSection*>&, const BlendParams&, bool) { return notYet<ES>("blendSurface"); }
ES patchSurface(BODY*&, const VxArray<PatchGroup*>&, const VxArray<PatchGroup*>&, bool)
{ return notYet<ES>("patchSurface"); }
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

namespace VxModeler::Topo {

bool VxKelSplineFace::getNurbsData(Geom::VxNurbsSurfaceData&, bool) const { return notYet<bool>("getNurbsData"); }
int VxKelSplineFace::degreeU() const { return notYet<int>("degreeU"); }
int VxKelSplineFace::degreeV() const { return notYet<int>("degreeV"); }
bool VxKelSplineFace::isRational() const { return notYet<bool>("isRational"); }
int VxKelSplineFace::getNumberOfControlPointsInU(bool) const { return notYet<int>("getNumberOfControlPointsInU"); }
int VxKelSplineFace::getNumberOfControlPointsInV(bool) const { return notYet<int>("getNumberOfControlPointsInV"); }
int VxKelSplineFace::getNumberOfKnotsInU(bool) const { return notYet<int>("getNumberOfKnotsInU"); }
int VxKelSplineFace::getNumberOfKnotsInV(bool) const { return notYet<int>("getNumberOfKnotsInV"); }
int VxKelSplineFace::getNumberSpansInU() const { return notYet<int>("getNumberSpansInU"); }
int VxKelSplineFace::getNumberSpansInV() const { return notYet<int>("getNumberSpansInV"); }
bool VxKelSplineFace::isPeriodicU(bool) const { return notYet<bool>("isPeriodicU"); }
bool VxKelSplineFace::isPeriodicV(bool) const { return notYet<bool>("isPeriodicV"); }
double VxKelSplineFace::paramPeriodU() const { return notYet<double>("paramPeriodU"); }
double VxKelSplineFace::paramPeriodV() const { return notYet<double>("paramPeriodV"); }

}  // namespace VxModeler::Topo

namespace VxModeler::VxApp {

ES createNurbsSurface(int, int, bool, int, int, const VxArray<VxGePoint3d>&, const VxArray<double>&,
                      const VxGeKnotVector&, const VxGeKnotVector&, FACE*&)
{ return notYet<ES>("createNurbsSurface"); }
BODY* makeNurbsSurface(const VxArray<VxGePoint3d>&, const VxArray<double>&, const VxGeKnotVector&,
                       const VxGeKnotVector&, double, double, int, int, int, int, int, int)
{ return notYet<BODY*>("makeNurbsSurface"); }
ES nurbsSurfaceEditPoint(FACE*, double, double, const VxGePoint3d&, const VxGeVector3d*, const VxGeVector3d*, BODY*&)
{ return notYet<ES>("nurbsSurfaceEditPoint"); }
ES convertToSpline(ENTITY*) { return notYet<ES>("convertToSpline"); }

}  // namespace VxModeler::VxApp

namespace VxModeler::SurfUtils {

bool nurbsSurfaceSetControlPointAndWeight(FACE*, int, int, const VxGePoint3d&, double, BODY*&, bool)
{ return notYet<bool>("nurbsSurfaceSetControlPointAndWeight"); }
bool nurbsSurfaceSetControlPoints(FACE*, int, int, const VxArray<VxGePoint3d>&, BODY*&, bool)
{ return notYet<bool>("nurbsSurfaceSetControlPoints"); }
bool nurbsSurfaceInsertKnotAtU(FACE*, double, int, BODY*&) { return notYet<bool>("nurbsSurfaceInsertKnotAtU"); }
bool nurbsSurfaceInsertKnotAtV(FACE*, double, int, BODY*&) { return notYet<bool>("nurbsSurfaceInsertKnotAtV"); }
bool nurbsSurfaceInsertControlPointsAtU(FACE*, int, double, const VxArray<VxGePoint3d>&, const VxArray<double>&,
                                        BODY*&, bool)
{ return notYet<bool>("nurbsSurfaceInsertControlPointsAtU"); }
bool nurbsSurfaceInsertControlPointsAtV(FACE*, int, double, const VxArray<VxGePoint3d>&, const VxArray<double>&,
                                        BODY*&, bool)
{ return notYet<bool>("nurbsSurfaceInsertControlPointsAtV"); }
bool nurbsSurfaceRemoveControlPointsAtU(FACE*, int, BODY*&, bool)
{ return notYet<bool>("nurbsSurfaceRemoveControlPointsAtU"); }
bool nurbsSurfaceRemoveControlPointsAtV(FACE*, int, BODY*&, bool)
{ return notYet<bool>("nurbsSurfaceRemoveControlPointsAtV"); }
bool nurbsSurfaceRebuild(FACE*, int, int, const VxGeKnotVector&, const VxGeKnotVector&, BODY*&)
{ return notYet<bool>("nurbsSurfaceRebuild"); }

}  // namespace VxModeler::SurfUtils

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
