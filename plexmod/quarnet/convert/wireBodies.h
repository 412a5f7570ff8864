// wireBodies.h
//
// Curves and flat faces of the drawing as wires, with what the makers of regions and bodies ask about them: where they
// begin and end, whether they are closed, and in which plane they lie.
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
  VxGeVector3d normal{0, 0, 1};   // of planar ones
};

// No wire with status 0 for entities that have none, also for curves without length; Velt::Degenerate for closed ones
// that enclose nothing.
Velt::ErrorStatus entityToWireBody(const VxDbEntity* entity, KelOwner<BODY>& wire, WireShape& shape);

// The same for other modules. The wire is the caller's, points and normal have three coordinates. Without an entity it is
// the host's current one.
QUARNET_API Velt::ErrorStatus currentEntityToWireBody(BODY*& wire, double* startPoint, double* endPoint, bool& closed,
                                                      VxDb::Planarity& planarity, double* normal,
                                                      const VxDbEntity* entity);

// Why a loop of curves gives no region. Wires are tested for the first four.
enum class LoopErrorStatus : int {
  none = 0,
  crossing = 1,
  overlapping = 2,
  branching = 3,   // more than two edges at one vertex
  noRegion = 4,    // its sheet is not flat
  noSheet = 5,
  notCopied = 6
};
QUARNET_API Velt::ErrorStatus wireSelfIntersects(BODY* wire, LoopErrorStatus& error);

// Appends the vertices in the polyline's own coordinate system, with their bulges; a closed polyline ends on its first
// vertex again. With mergeDuplicates a vertex replaces the one before it when both are in the same place.
QUARNET_API Velt::ErrorStatus scanLWPline(VxDbPolyline& polyline, int& count, VxArray<VxGePoint3d>& points,
                                          VxArray<double>& bulges, VxDb::Planarity& planarity, bool mergeDuplicates);
