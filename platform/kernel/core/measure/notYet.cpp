#include "notYet.h"

#include "kelTopo.h"
#include "kelMeasure.h"

using kel::notYet;

namespace VxModeler::Topo {

bool VxKelFace::isPlanar(VxGePoint3d*, VxGeVector3d*) const { return notYet<bool>("isPlanar"); }
bool VxKelFace::getPlane(VxGePlane&) const { return notYet<bool>("getPlane"); }
bool VxKelFace::getPlanarFaceNormal(VxGeVector3d&) const { return notYet<bool>("getPlanarFaceNormal"); }
bool VxKelFace::isSpline() const { return notYet<bool>("isSpline"); }
bool VxKelFace::isDegenerate() const { return notYet<bool>("isDegenerate"); }
bool VxKelFace::contains(const VxGePoint3d&) const { return notYet<bool>("contains"); }
bool VxKelFace::getSnapCenter(VxGePoint3d&) const { return notYet<bool>("getSnapCenter"); }
bool VxKelFace::paramOf(const VxGePoint3d&, double&, double&) const { return notYet<bool>("paramOf"); }
int VxKelFace::evaluate(double, double, VxGePoint3d&, std::vector<VxGeVector3d>*, int) const
{ notYet<void>("evaluate"); return -1; }
bool VxKelFace::evalNormal(double, double, VxGeVector3d&) const { return notYet<bool>("evalNormal"); }
bool VxKelFace::evalNormalAtPoint(const VxGePoint3d&, VxGeVector3d&, VxGePoint3d*) const
{ return notYet<bool>("evalNormalAtPoint"); }
bool VxKelFace::isClosedInU() const { return notYet<bool>("isClosedInU"); }
bool VxKelFace::isClosedInV() const { return notYet<bool>("isClosedInV"); }
bool VxKelFace::isC1ContinuousInU() const { return notYet<bool>("isC1ContinuousInU"); }
bool VxKelFace::isC1ContinuousInV() const { return notYet<bool>("isC1ContinuousInV"); }
double VxKelFace::getPeriodU() const { return notYet<double>("getPeriodU"); }
double VxKelFace::getPeriodV() const { return notYet<double>("getPeriodV"); }
VxGeSurface* VxKelFace::getSurface() const { return notYet<VxGeSurface*>("getSurface"); }
bool VxKelFace::getCurvesLoops(std::vector<std::vector<VxGeCurve3d*>>&, bool) const
{ return notYet<bool>("getCurvesLoops"); }
VxGePoint3d VxKelEdge::getStartPoint(bool) const { return notYet<VxGePoint3d>("getStartPoint"); }
VxGePoint3d VxKelEdge::getEndPoint(bool) const { return notYet<VxGePoint3d>("getEndPoint"); }
VxGePoint3d VxKelEdge::getMidPoint() const { return notYet<VxGePoint3d>("getMidPoint"); }
VxGeVector3d VxKelEdge::getStartTangent(bool, VxGeVector3d*) const { return notYet<VxGeVector3d>("getStartTangent"); }
VxGeVector3d VxKelEdge::getEndTangent(bool, VxGeVector3d*) const { return notYet<VxGeVector3d>("getEndTangent"); }
bool VxKelEdge::getParamRange(double&, double&) const { return notYet<bool>("getParamRange"); }
int VxKelEdge::evaluate(double, VxGePoint3d&, std::vector<VxGeVector3d>*, size_t) const
{ notYet<void>("evaluate"); return -1; }
bool VxKelEdge::paramOf(const VxGePoint3d&, double&, double) const { return notYet<bool>("paramOf"); }
bool VxKelEdge::getPerpPoint(const VxGePoint3d&, VxGePoint3d&, double&, bool, bool) const
{ return notYet<bool>("getPerpPoint"); }
bool VxKelEdge::distance(const VxGePoint3d&, double&, VxGePoint3d&) const { return notYet<bool>("distance"); }

}  // namespace VxModeler::Topo

namespace VxModeler::Analyze {

Velt::ErrorStatus entityRayTest(const VxGePoint3d&, const VxGeVector3d&, double, const ENTITY*, std::vector<ENTITY*>&,
                                std::vector<double>&)
{ return notYet<Velt::ErrorStatus>("entityRayTest"); }
bool interferesWith(const BODY*, const BODY*, void*, bool) { return notYet<bool>("interferesWith"); }

}  // namespace VxModeler::Analyze

namespace VxModeler::Geom {

int getRegionOriginAndNormal(const BODY*, VxGePoint3d&, VxGeVector3d&)
{ return notYet<int>("getRegionOriginAndNormal"); }
bool orientRegionBody(BODY*) { return notYet<bool>("orientRegionBody"); }
bool reverseBodyFaceNormal(BODY*) { return notYet<bool>("reverseBodyFaceNormal"); }
int intersectEdgeEdge(const EDGE&, const EDGE&, CurveIntxnPtList&, double) { return notYet<int>("intersectEdgeEdge"); }
int intersectEdgeCurve(const EDGE*, const VxGeCurve3d&, CurveIntxnPtList&, double)
{ return notYet<int>("intersectEdgeCurve"); }
bool getClosestPointOnEdge(const VxGePoint3d&, const EDGE*, VxGePoint3d&, double&)
{ return notYet<bool>("getClosestPointOnEdge"); }
bool distance(const ENTITY&, const VxGePoint3d&, double&, VxGePoint3d&) { return notYet<bool>("distance"); }
bool getFaceHelpPoint(const BODY*, VxGePoint3d&, FACE*&) { return notYet<bool>("getFaceHelpPoint"); }
void getBodyEdgesOnPlane(const BODY*, const VxGePlane*, VxArray<EDGE*>&) { notYet<void>("getBodyEdgesOnPlane"); }

}  // namespace VxModeler::Geom

namespace VxModeler::VxApp {

ES surfaceGetParamRange(const FACE*, VxGeInterval&, VxGeInterval&) { return notYet<ES>("surfaceGetParamRange"); }
ES getSmoothEdgeChain(const EDGE*, VxArray<EDGE*>&) { return notYet<ES>("getSmoothEdgeChain"); }
ES getSamplePointAboutEntity(const ENTITY*, VxGePoint3d&) { return notYet<ES>("getSamplePointAboutEntity"); }
ES getGripPoints(const BODY*, VxArray<VxGePoint3d>&, VxArray<int>&) { return notYet<ES>("getGripPoints"); }
ES projectCurveOnBody(BODY*, BODY*, const VxGeVector3d&, ENTITY*&) { return notYet<ES>("projectCurveOnBody"); }
ES getNearestFaceAndUVPoint(const BODY*, const VxGePoint3d&, const VxGeVector3d&, FACE*&, double&, double&)
{ return notYet<ES>("getNearestFaceAndUVPoint"); }
ES getIsoCurvesAtU(const FACE*, double, std::vector<EDGE*>&) { return notYet<ES>("getIsoCurvesAtU"); }
ES getIsoCurvesAtV(const FACE*, double, std::vector<EDGE*>&) { return notYet<ES>("getIsoCurvesAtV"); }
ES getIsoLinesAtUV(int, int, const FACE*, std::vector<EDGE*>&) { return notYet<ES>("getIsoLinesAtUV"); }
ES getSurfaceControlPoints(const FACE*, VxArray<VxGePoint3d>&) { return notYet<ES>("getSurfaceControlPoints"); }
ES getNURBSKnotPoints(const FACE*, VxArray<VxGePoint3d>&) { return notYet<ES>("getNURBSKnotPoints"); }
ES getEdgeEndPoints(const EDGE*, const FACE*, VxGePoint3d&, VxGePoint3d&, VxGeVector3d&, VxGeVector3d&, bool&, bool&)
{ return notYet<ES>("getEdgeEndPoints"); }
ES getParamOnAdjSurf(double, const VxGePoint3d&, const EDGE*, const FACE*, const EDGE*, const FACE*, double&, double&,
                     bool&)
{ return notYet<ES>("getParamOnAdjSurf"); }
bool isSameSurfaceOrientation(const EDGE*, const FACE*, const EDGE*, const FACE*)
{ return notYet<bool>("isSameSurfaceOrientation"); }

}  // namespace VxModeler::VxApp
