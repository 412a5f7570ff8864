#include "inputNumbers.h"

#include "convert/ownEntity.h"
#include "profileBodies.h"

namespace {

KelOwner<BODY> asBuilt(const VxDbEntity* line, const VxGeMatrix3d& moves)
{
  OwnEntity own(line ? VxDbEntity::cast(line->clone()) : nullptr);
  if (own && !moves.isEqualTo(VxGeMatrix3d::kIdentity, VxGeTol(1e-7, 1e-7)) && !moves.isSingular())
    own.transformBy(moves.inverse());
  return own ? numberedProfileOf(own.get()) : KelOwner<BODY>();
}

}   // namespace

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
    const KelOwner<BODY> old = asBuilt(before.*line, beforeMoves), next = asBuilt(after.*line, afterMoves);
    if (old && next)
      numbers->follow(old.get(), next.get());
  }
}
