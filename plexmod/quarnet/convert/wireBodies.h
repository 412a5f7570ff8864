// wireBodies.h
//
// Converts curves and flat faces of the drawing to wire bodies. Also returns what the functions that make regions and bodies of
// them need to know: where a curve begins and ends, whether it is closed, and in which plane it lies.
#pragma once

#include "geUtil.h"
#include "kernel/kelOwner.h"
#include "quarnetApi.h"

class VxDbEntity;
class VxDbPolyline;

struct WireShape
{
  VxGePoint3d start, end;
  bool closed = false;
  VxDb::Planarity planarity = VxDb::kNonPlanar;
  VxGeVector3d normal{0, 0, 1};   // only if planar
};

// Leaves `wire` empty and returns Ok for entities that have no wire, including curves without length. Velt::Degenerate for curves
// that are too small, or closed without enclosing an area.
Velt::ErrorStatus entityToWireBody(const VxDbEntity* entity, KelOwner<BODY>& wire, WireShape& shape);

// The same for other modules. The caller owns the wire; points and normal are arrays of three coordinates. If `entity` is null,
// converts the host's current entity.
QUARNET_API Velt::ErrorStatus currentEntityToWireBody(BODY*& wire, double* startPoint, double* endPoint, bool& closed,
                                                      VxDb::Planarity& planarity, double* normal,
                                                      const VxDbEntity* entity);

// The reason why a loop of curves gives no region. wireSelfIntersects returns only the first four.
enum class LoopErrorStatus : int {
  none = 0,
  crossing = 1,
  overlapping = 2,
  branching = 3,   // more than two edges at one vertex
  notFlat = 4,     // the sheet made from the loop is not flat
  noSheet = 5,
  notCopied = 6
};
QUARNET_API Velt::ErrorStatus wireSelfIntersects(BODY* wire, LoopErrorStatus& error);

// Appends the vertices in the polyline's own coordinate system, with their bulges; a closed polyline ends on its first
// vertex again. With mergeDuplicates a vertex replaces the one before it when both are in the same place.
QUARNET_API Velt::ErrorStatus scanLWPline(VxDbPolyline& polyline, int& count, VxArray<VxGePoint3d>& points,
                                          VxArray<double>& bulges, VxDb::Planarity& planarity, bool mergeDuplicates);
