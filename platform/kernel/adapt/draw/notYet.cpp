#include "notYet.h"

#include "kelDraw.h"

using kel::notYet;

namespace VxModeler {

Velt::ErrorStatus getKelVertexData(BodySubentIds*, const BODY*, const VxDbSubentId&, VxArray<VxGePoint3d>&,
                                   VxArray<Int64>&)
{ return notYet<Velt::ErrorStatus>("getKelVertexData"); }

}  // namespace VxModeler

namespace VxModeler::Draw::BodyGraphicsCacheManager {

void insure(BodyGraphicsCache*&) { notYet<void>("insure"); }
void invalidate(BodyGraphicsCache*&) { notYet<void>("invalidate"); }
void dispose(BodyGraphicsCache*&) { notYet<void>("dispose"); }
void copyFrom(BodyGraphicsCache*&, const BodyGraphicsCache*, const BODY*, const BODY*) { notYet<void>("copyFrom"); }
void setColor(BodyGraphicsCache*, const VxCmEntityColor&) { notYet<void>("setColor"); }
void transform(BodyGraphicsCache*, const VxGeMatrix3d&, bool) { notYet<void>("transform"); }
Velt::ErrorStatus dwgOut(const BodyGraphicsCache*, VxDbDwgFiler*, bool, VxDbDatabase*)
{ return notYet<Velt::ErrorStatus>("dwgOut"); }
Velt::ErrorStatus dwgIn(BodyGraphicsCache*&, VxDbDwgFiler*) { return notYet<Velt::ErrorStatus>("dwgIn"); }
void setIsOverridingIsolines(BodyGraphicsCache*, bool, int, int) { notYet<void>("setIsOverridingIsolines"); }
void setWireframeType(BodyGraphicsCache*, int) { notYet<void>("setWireframeType"); }

}  // namespace VxModeler::Draw::BodyGraphicsCacheManager

namespace VxModeler::Draw {

bool worldDrawBody(const BODY*, VxGiWorldDraw*, const VxCmEntityColor&, const VxDbObjectId&, BodyGraphicsCache*,
                   BodySubentIds*, bool, int, bool, UInt32, VxDbDatabase*, const VxDbObjectId&, int)
{ return notYet<bool>("worldDrawBody"); }
bool worldDrawBodyEdges(const BODY*, VxGiWorldDraw*) { return notYet<bool>("worldDrawBodyEdges"); }
bool vportDrawBody(const BODY*, VxGiViewportDraw*, const VxCmEntityColor&, BodyGraphicsCache*, bool, int, bool,
                   VxDbDatabase*, const VxDbObjectId&)
{ return notYet<bool>("vportDrawBody"); }
bool disableDrawingVertexMarkers(bool) { return notYet<bool>("disableDrawingVertexMarkers"); }

}  // namespace VxModeler::Draw

namespace VxModeler {

bool modelerSurfaceAnalysisGetMaxMinCurvature(double&, double&)
{ return notYet<bool>("modelerSurfaceAnalysisGetMaxMinCurvature"); }
bool modelerSurfaceAnalysisGetStandardDeviation(double&)
{ return notYet<bool>("modelerSurfaceAnalysisGetStandardDeviation"); }
void modelerSurfaceAnalysisResetCurvCalculation() { notYet<void>("modelerSurfaceAnalysisResetCurvCalculation"); }

}  // namespace VxModeler

namespace VxModeler::VxApp {

ES evaluateFaceSilhouettes(const FACE*, const VxGeMatrix3d*, const VxGiViewport&, VxArray<VxGeCurve3d*>&)
{ return notYet<ES>("evaluateFaceSilhouettes"); }
ES flattenAHL(VxDbDatabase*, const VxArray<const BODY*>&, const VxArray<int>&, const VxArray<VxGeMatrix3d>&,
              const VxGeVector3d&, bool, bool, const VxGePlane&, bool, bool, VxArray<VxDbEntity*>&, bool,
              VxArray<VxDbEntity*>&, std::map<VxDbEntity*, int>*)
{ return notYet<ES>("flattenAHL"); }
ES tangentialEdgesAHL(VxDbDatabase*, const VxArray<BODY*>&, const VxGeVector3d&, bool, bool, const VxGePlane&,
                      VxArray<VxDbEntity*>&)
{ return notYet<ES>("tangentialEdgesAHL"); }
ES solprofAHL(VxDbDatabase*, const VxArray<BODY*>&, const VxGeVector3d&, bool, bool, bool, bool, const VxGePlane&,
              const VxDbObjectId&, const VxDbObjectId&, VxArray<VxDbObjectId>&, VxArray<VxDbObjectId>&)
{ return notYet<ES>("solprofAHL"); }

}  // namespace VxModeler::VxApp
