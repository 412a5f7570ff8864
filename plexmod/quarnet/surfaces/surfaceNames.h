// surfaceNames.h
//
// Gives persistent names to the faces and edges of surfaces that store what they were made from. The drawing's name manager has a
// step for each such surface. Every new shape is named by this step, so its faces and edges can be found again after a rebuild.
// There are no names for surfaces in no drawing, or in a drawing that keeps none.
#pragma once

#include "dbTypes.h"
#include "geMatrix.h"
#include "surfaces/fromProfiles/inputEdgeNumbers.h"

#include <functional>

class BODY;
class VxDbAssocPersSubentManager;
class VxDbEntity;
class VxDbImpObject;
class VxDbImpSurface;

namespace SurfaceNames {

bool areKept(const VxDbImpObject& surface);

// The surface must be open for write.
using GiveNames = std::function<void(VxDbAssocPersSubentManager& manager, UInt32 step)>;
void give(VxDbImpObject& surface, BODY* body, const GiveNames& giveNames);

// Notes that the surface is mirrored, but the profile from which it is built is not. Drawings of earlier releases do not
// tell these apart: there the profile counts as mirrored, too.
void noteUnmirroredProfile(VxDbImpObject& surface);

// Adapts the numbers of a surface's edges when new curves replace the former profile and path (InputEdgeNumbers::follow). The
// former curves lie where the surface was moved to, the new ones where the shape is built.
void followNewCurves(InputEdgeNumbers& numbers, const VxDbImpObject& surface, const InputCurves& former,
                     const VxGeMatrix3d& moves, const InputCurves& next);

// Declares, as long as it exists, that the profile of a surface which is being rebuilt has been mirrored, but not the
// surface itself. An arc may run in the other direction after that, so old and new edges could not be matched otherwise.
class MirroredProfile
{
public:
  explicit MirroredProfile(const VxGeMatrix3d& mirror);
  // Converts the current mirroring for a surface that is mirrored itself, and is rebuilt unmirrored.
  static MirroredProfile forMirroredSurface(const VxGeMatrix3d& mirror);
  ~MirroredProfile();
  MirroredProfile(const MirroredProfile&) = delete;
  MirroredProfile& operator=(const MirroredProfile&) = delete;

private:
  VxGeMatrix3d m_before;
};

// Gives names to the faces and edges of a surface in a drawing that has none. If it was made before it was added to the
// drawing, its body still has the records that this needs. Otherwise the surface is rebuilt. False if that fails, if the
// drawing keeps no names, or if an edit would be lost: some parts have names already, or the rebuilt shape differs.
bool addMissing(VxDbImpSurface& surface, const std::function<void(BODY* body)>& nameParts);

}   // namespace SurfaceNames
