// offsetSurfaces.h
//
// New plain surfaces at a distance from others, to the side of the normal or, below 0, to the other side. They look like
// their sources, are in no drawing and are the caller's.
//
// Who names the faces afterwards asks for the annotation, which is then the caller's, too.
#pragma once

#include "quarnetApi.h"
#include "veltStatus.h"
#include "vxArray.h"

class VxDbEntity;
class VxDbSurface;
namespace PersSubentNaming {
struct AnnotationData;
}

constexpr int offsetOfSurfaces = 5;   // as the annotation is told

// offsetSurface must be null.
QUARNET_API Velt::ErrorStatus vxdbCreateOffsetSurface(const VxDbSurface* surface, double distance,
                                                      VxDbSurface*& offsetSurface, bool kernelFlag,
                                                      PersSubentNaming::AnnotationData** annotation);
// One entry for each surface, null where it has no offset.
QUARNET_API Velt::ErrorStatus vxdbCreateOffsetSurfaces(const VxArray<VxDbSurface*>& surfaces, double distance,
                                                       VxArray<VxDbEntity*>& offsetSurfaces, bool kernelFlag,
                                                       PersSubentNaming::AnnotationData** annotation);
