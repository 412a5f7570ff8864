// filletSurfaces.h
//
// An arc of a radius rolled along two surfaces or regions, as a surface between them. The points pick on which side of each
// other they are rounded; they are looked for along the direction of projection. The trim mode, a VxDb::FilletTrimMode, says
// which of the two are cut back to the fillet. An input that cannot be written is told before anything changes.
#pragma once

#include "dbTypes.h"
#include "quarnetApi.h"

class VxDbEntity;
class VxDbSurface;

// A new surface, the caller's.
QUARNET_API Velt::ErrorStatus vxdbCreateFilletSurface(VxDbEntity* first, const VxGePoint3d& firstPick,
                                                      VxDbEntity* second, const VxGePoint3d& secondPick, double radius,
                                                      int trimMode, const VxGeVector3d& projectionDirection,
                                                      VxDbSurface*& surface);
// Posts the surface. Where an action keeps it, that also trims its inputs. A fillet that is not associative would take its
// trims along as soon as an input is moved; so it trims them for good and gets no action, unless others write them.
QUARNET_API Velt::ErrorStatus vxdbCreateFilletSurface(const VxDbObjectId& first, const VxGePoint3d& firstPick,
                                                      const VxDbObjectId& second, const VxGePoint3d& secondPick,
                                                      double radius, int trimMode,
                                                      const VxGeVector3d& projectionDirection, bool associative,
                                                      VxDbObjectId& surface);
// Gives a surface the shape of the fillet.
QUARNET_API Velt::ErrorStatus vxdbUpdateFilletSurface(VxDbEntity* first, const VxGePoint3d& firstPick,
                                                      VxDbEntity* second, const VxGePoint3d& secondPick, double radius,
                                                      int trimMode, const VxGeVector3d& projectionDirection,
                                                      VxDbSurface* surface);

// The arc across the middle of a fillet: where it begins, the unit way from there to its centre, the centre, and the normal
// of its plane. InvalidInput for a surface that has not one face.
QUARNET_API Velt::ErrorStatus vxdbGetFilletSurfaceData(VxDbSurface* surface, VxGePoint3d& start, VxGeVector3d& toCenter,
                                                       VxGePoint3d& center, VxGeVector3d& normal);
