// offsetSurfaces.h
//
// Creates surfaces at a distance from others: on the side of the normal or, if the distance is negative, on the other side.
// They are new plain surfaces with the properties of their sources. They are in no drawing and belong to the caller.
//
// annotation, if not null, returns the origins of the new faces. The caller owns it, and needs it to name the faces.
#pragma once

#include "quarnetApi.h"
#include "veltStatus.h"
#include "vxArray.h"

class VxDbEntity;
class VxDbSurface;
namespace PersSubentNaming {
struct AnnotationData;
}

constexpr int kOffsetOfSurfaces = 5;   // the kind of operation, for the annotation

// offsetSurface must be null.
QUARNET_API Velt::ErrorStatus vxdbCreateOffsetSurface(const VxDbSurface* surface, double distance,
                                                      VxDbSurface*& offsetSurface, bool kernelFlag,
                                                      PersSubentNaming::AnnotationData** annotation);
// Returns one entry for each surface, null if the surface has no offset.
QUARNET_API Velt::ErrorStatus vxdbCreateOffsetSurfaces(const VxArray<VxDbSurface*>& surfaces, double distance,
                                                       VxArray<VxDbEntity*>& offsetSurfaces, bool kernelFlag,
                                                       PersSubentNaming::AnnotationData** annotation);
