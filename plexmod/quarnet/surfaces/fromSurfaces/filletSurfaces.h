// filletSurfaces.h
//
// Fillets between two surfaces or regions: the surface that an arc of the given radius sweeps when it rolls along both. If the
// picked parts meet in several lines, as a mug and its handle do, it rolls along each of these. For each of the two, a pick point
// says on which side of the other surface the fillet touches it; the points are projected onto the surfaces along
// projectionDirection. trimMode, a VxDb::FilletTrimMode, says which of the two are cut back to the fillet. If one of these cannot
// be opened for write, the functions fail before anything changes.
#pragma once

#include "dbTypes.h"
#include "quarnetApi.h"

class VxDbEntity;
class VxDbSurface;

// Creates the fillet as a new surface, which the caller owns, and trims the inputs.
QUARNET_API Velt::ErrorStatus vxdbCreateFilletSurface(VxDbEntity* first, const VxGePoint3d& firstPick,
                                                      VxDbEntity* second, const VxGePoint3d& secondPick, double radius,
                                                      int trimMode, const VxGeVector3d& projectionDirection,
                                                      VxDbSurface*& surface);
// Adds the fillet to the working drawing. If it gets an action, that trims the inputs.
//
// A fillet that is not associative loses its action as soon as an input is moved, and trims made by that action would be lost with
// it. So it gets no action, and the inputs are trimmed directly. The exceptions are fillets that trim nothing, and inputs that are
// written by actions themselves: these would undo a direct change.
QUARNET_API Velt::ErrorStatus vxdbCreateFilletSurface(const VxDbObjectId& first, const VxGePoint3d& firstPick,
                                                      const VxDbObjectId& second, const VxGePoint3d& secondPick,
                                                      double radius, int trimMode,
                                                      const VxGeVector3d& projectionDirection, bool associative,
                                                      VxDbObjectId& surface);
// Rebuilds the fillet in an existing surface, and trims the inputs.
QUARNET_API Velt::ErrorStatus vxdbUpdateFilletSurface(VxDbEntity* first, const VxGePoint3d& firstPick,
                                                      VxDbEntity* second, const VxGePoint3d& secondPick, double radius,
                                                      int trimMode, const VxGeVector3d& projectionDirection,
                                                      VxDbSurface* surface);

// Returns the arc across the middle of a fillet: its start, the unit vector from there to the centre, the centre, and the
// normal of its plane. InvalidInput if the surface does not consist of one face.
QUARNET_API Velt::ErrorStatus vxdbGetFilletSurfaceData(VxDbSurface* surface, VxGePoint3d& start, VxGeVector3d& toCenter,
                                                       VxGePoint3d& center, VxGeVector3d& normal);
