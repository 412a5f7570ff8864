// faceExtrusion.h
//
// Extrudes planar faces of a solid to volumes, which are added to the solid or subtracted from it.
#pragma once

#include "kelTypes.h"
#include "quarnetApi.h"

class VxDb3dSolid;
class VxDbEntity;
class VxDbSubentId;

namespace VxDbKel {

// Extrudes faces along their normals, or along the path if there is one. A positive height leads out of the solid and
// adds to it, a negative one leads into it and subtracts; a positive taper narrows the volume. A path that starts
// elsewhere is moved to the face, and a volume that runs into the solid is subtracted.
//
// Faces that cannot be extruded are skipped. If no other face is left, the status of the last one is returned:
// NotPlanar for a curved face. Either all volumes are merged, or the solid stays as it was.
QUARNET_API Velt::ErrorStatus extrudeFaces(VxDb3dSolid* solid, int count, VxDbSubentId* const* faces, double height,
                                           double taper, const VxDbEntity* path);

}   // namespace VxDbKel
