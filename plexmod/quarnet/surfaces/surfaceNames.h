// surfaceNames.h
//
// How a surface that knows what it was made from names its parts. A drawing's register of names gives the surface a step of
// its own, and every shape that is built for it is named by that step: so faces and edges are found again afterwards.
// Outside a drawing, and where no names are kept, there is nothing to do.
#pragma once

#include "dbTypes.h"
#include "geMatrix.h"
#include "surfaces/fromProfiles/inputNumbers.h"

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

// The surface stands in a mirror, and the profile that it is built from does not. In drawings saved before these were told
// apart it counts as mirrored, too.
void keepArcs(VxDbImpObject& surface);

// By what numbers names know the lines that come in the place of others. The former lie where the surface has been moved
// to, the next ones where the shape is built.
InputNumbers followLines(const VxDbImpObject& surface, const InputLines& former, const VxGeMatrix3d& moves,
                         const InputLines& next);

// While it lives, the profile of the surface that is made anew has gone through a mirror, and the surface itself has not. An
// arc may run the other way there.
class MirroredProfile
{
public:
  explicit MirroredProfile(const VxGeMatrix3d& mirror);
  // What the present one is in front of a further mirror, in which all stands.
  static MirroredProfile inFrontOf(const VxGeMatrix3d& mirror);
  ~MirroredProfile();
  MirroredProfile(const MirroredProfile&) = delete;
  MirroredProfile& operator=(const MirroredProfile&) = delete;

private:
  VxGeMatrix3d m_before;
};

// Names the parts of a surface in a drawing that have no names. A shape made before the surface came there still knows how
// it came about; any other is built anew. False when that fails, where no names are kept, and when an edit would be lost:
// some parts have names already, or the new shape is another.
bool rebuild(VxDbImpSurface& surface, const std::function<void(BODY* body)>& nameParts);

}   // namespace SurfaceNames
