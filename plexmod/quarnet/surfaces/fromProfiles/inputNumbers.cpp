#include "inputNumbers.h"

#include "convert/ownEntity.h"
#include "kernel/gateway.h"
#include "profileBodies.h"

namespace {

bool areMoves(const VxGeMatrix3d& matrix)
{
  return !matrix.isEqualTo(VxGeMatrix3d::kIdentity, VxGeTol(1e-7, 1e-7)) && !matrix.isSingular();
}

// Brought to where it lies: two lines are compared there. Not through a mirror: in one an arc runs the other way, and whoever
// mirrors it has its names mirrored.
KelOwner<BODY> asNumbered(const VxDbEntity* line, const VxGeMatrix3d& moves)
{
  KelOwner<BODY> profile = lineAsBuilt(line, moves);
  if (profile && areMoves(moves) && moves.det() > 0 && VxDbKel::transformBody(profile.get(), moves))
    profile.reset();
  return profile;
}

}   // namespace

KelOwner<BODY> lineAsBuilt(const VxDbEntity* line, const VxGeMatrix3d& moves)
{
  OwnEntity own(line ? VxDbEntity::cast(line->clone()) : nullptr);
  if (own && areMoves(moves))
    own.transformBy(moves.inverse());
  return own ? numberedProfileOf(own.get()) : KelOwner<BODY>();
}

Velt::ErrorStatus InputNumbers::write(VxDbObject& owner) const
{
  const Velt::ErrorStatus status = profile.write(owner);
  return status ? status : path.write(owner);
}

void InputNumbers::follow(const InputLines& before, const VxGeMatrix3d& beforeMoves, const InputLines& after,
                          const VxGeMatrix3d& afterMoves)
{
  for (const auto& [numbers, line] : {std::pair(&profile, &InputLines::profile), {&path, &InputLines::path}})
  {
    const KelOwner<BODY> old = asNumbered(before.*line, beforeMoves), next = asNumbered(after.*line, afterMoves);
    if (old && next)
      numbers->follow(old.get(), next.get());
  }
}
