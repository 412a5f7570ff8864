// faceExtrusion.h
//
// Flat faces of a solid drawn out to new volumes, which are added to the solid or taken away from it.
#pragma once

#include "kelTypes.h"
#include "quarnetApi.h"

class VxDb3dSolid;
class VxDbEntity;
class VxDbSubentId;

namespace VxDbKel {

// Along the normal: out of the solid by a positive height, into it by a negative one, narrower by a positive taper. Or
// along a path, which is moved to the face when it starts elsewhere: what runs into the solid is taken away.
//
// Faces that cannot be drawn out are passed over, and with none left the last one's reason is the answer: NotPlanar for
// one that is not flat. All volumes are merged, or the solid stays as it was.
QUARNET_API Velt::ErrorStatus extrudeFaces(VxDb3dSolid* solid, int count, VxDbSubentId* const* faces, double height,
                                           double taper, const VxDbEntity* path);

}   // namespace VxDbKel
