/*
 * Answers the conversions between database entities, kernel entities and curves through notYet,
 * which gets the name of the operation and supplies the returned status. The parameters are
 * unnamed, so the output references are not assigned here: callers should set their pointers
 * before the call and look at the status before using them.
 */
#include "notYet.h"

#include "kelEntities.h"

using kel::notYet;

namespace VxModeler::KelUtils {

ES dbToKelEntity(const VxDbEntity*, ENTITY*&, bool, bool) { return notYet<ES>("dbToKelEntity"); }
ES wireFromCompositeCurve(const VxDbEntity*, ENTITY*&, bool) { return notYet<ES>("wireFromCompositeCurve"); }
ES getWireForCurveEntity(const VxDbEntity*, BODY*&, bool) { return notYet<ES>("getWireForCurveEntity"); }
ES getGeCurveFromDbCurve(const VxDbCurve*, VxGeCurve3d*&) { return notYet<ES>("getGeCurveFromDbCurve"); }
ES kelToDbEntity(const ENTITY*, VxDbEntity*&, const VxGeVector3d*, bool, bool) { return notYet<ES>("kelToDbEntity"); }
ES getGelibHelix(const HelixParams&, VxGeHelix&) { return notYet<ES>("getGelibHelix"); }

}  // namespace VxModeler::KelUtils

namespace VxModeler::VxApp {

ES wireFromVxDbCurve(const VxDbCurve*, BODY*&) { return notYet<ES>("wireFromVxDbCurve"); }
ES wireFromVxDbPolyline(const VxDbPolyline*, BODY*&, bool) { return notYet<ES>("wireFromVxDbPolyline"); }
ES createCurveOnSurface(const FACE*, const VxArray<VxGePoint2d>&, VxDbCurve*&)
{ return notYet<ES>("createCurveOnSurface"); }

}  // namespace VxModeler::VxApp
