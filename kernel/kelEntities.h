// Conversions between entities of the drawing and entities of the kernel.
//
// The kernel converts only curves and points itself. The classes of regions, solids, surfaces and bodies belong to the add-in
// module, which registers functions that give access to their bodies.
//
// Parameters without a name are ignored. They are there because callers of the host pass them.
#pragma once

#include "kelTypes.h"

class VxDbCurve;
class VxDbEntity;
class VxDbObjectId;
class VxDbPolyline;
class VxGeCurve3d;
class VxGeHelix;

namespace VxModeler {

using ES = Velt::ErrorStatus;

struct EntityBridge
{
  BODY* (*copyBody)(const VxDbEntity*) = nullptr;   // a new body, or null
  // Copies the body of a surface in the drawing. While an associative action is evaluated, this may be the body of an object that
  // stands in for the surface.
  ES (*copyBodyOf)(const VxDbObjectId& surface, BODY*&) = nullptr;
  // Adopts the body; CannotOpenForWrite when the surface cannot be written.
  ES (*installBody)(const VxDbObjectId& surface, BODY*) = nullptr;
};

KEL_API int registerEntityBridge(const EntityBridge& bridge);

namespace KelUtils {

KEL_API ES dbToKelEntity(const VxDbEntity* entity, ENTITY*& result, bool reverse = false, bool = true);
KEL_API ES wireFromCompositeCurve(const VxDbEntity* entity, ENTITY*& result, bool = true);
KEL_API ES getWireForCurveEntity(const VxDbEntity* entity, BODY*& wire, bool = false);
KEL_API ES getGeCurveFromDbCurve(const VxDbCurve* curve, VxGeCurve3d*& geometry);   // belongs to the caller

// Edges become lines, circles, arcs, ellipses and splines. The edge stays the caller's.
KEL_API ES kelToDbEntity(const ENTITY* entity, VxDbEntity*& result, const VxGeVector3d* normal = nullptr, bool = false,
                         bool = false);

KEL_API ES getGelibHelix(const HelixParams& params, VxGeHelix& helix);

}   // namespace KelUtils

namespace VxApp {
KEL_API ES wireFromVxDbCurve(const VxDbCurve* curve, BODY*& wire);
KEL_API ES wireFromVxDbPolyline(const VxDbPolyline* polyline, BODY*& wire, bool = false);
KEL_API ES createCurveOnSurface(const FACE* face, const VxArray<VxGePoint2d>& parameters, VxDbCurve*& curve);
}   // namespace VxApp

}   // namespace VxModeler
