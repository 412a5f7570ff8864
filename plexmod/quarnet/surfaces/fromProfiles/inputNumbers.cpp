/*
 * Passes the edge numbers of old lines on to the new lines that replace them. Each old line is
 * numbered at its place of building and then brought to the new line, profile and path separately.
 */
#include "inputNumbers.h"

#include "convert/ownEntity.h"
#include "kernel/gateway.h"
#include "profileBodies.h"

namespace {

// False for a singular matrix as well, so that lineAsBuilt never inverts one.
bool areMoves(const VxGeMatrix3d& matrix)
{
  return !matrix.isEqualTo(VxGeMatrix3d::kIdentity, VxGeTol(1e-7, 1e-7)) && !matrix.isSingular();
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

void InputNumbers::follow(const InputLines& before, const VxGeMatrix3d& moves, const InputLines& after,
                          const VxGeMatrix3d& mirror)
{
  for (const auto& [numbers, line] : {std::pair(&profile, &InputLines::profile), {&path, &InputLines::path}})
  {
    const KelOwner<BODY> old = lineAsBuilt(before.*line, moves), next = lineAsBuilt(after.*line, VxGeMatrix3d());
    const VxGeMatrix3d there = numbers == &profile ? mirror * moves : moves;   // two lines are compared where they lie
    // If either body is missing or the old one cannot be moved, the numbers of this line stay as
    // they were.
    if (old && next && (!areMoves(there) || !VxDbKel::transformBody(old.get(), there)))
      numbers->follow(old.get(), next.get());
  }
}
