/*
 * Carries edge numbers over from old curves to new ones by comparing kernel bodies with numbered
 * edges. The old curve is taken back to where the body was built, numbered there, and then moved
 * to where the new curve lies.
 */
#include "inputEdgeNumbers.h"

#include "convert/ownEntity.h"
#include "kernel/gateway.h"
#include "profileBodies.h"

namespace {

bool areMoves(const VxGeMatrix3d& matrix)
{
  // A singular matrix has no inverse, so it counts as no move, like one within 1e-7 of the
  // identity.
  return !matrix.isEqualTo(VxGeMatrix3d::kIdentity, VxGeTol(1e-7, 1e-7)) && !matrix.isSingular();
}

}   // namespace

KelOwner<BODY> numberedCurveAsBuilt(const VxDbEntity* curve, const VxGeMatrix3d& moves)
{
  // The clone is moved, not the caller's curve.
  OwnEntity own(curve ? VxDbEntity::cast(curve->clone()) : nullptr);
  if (own && areMoves(moves))
    own.transformBy(moves.inverse());
  return own ? numberedProfileOf(own.get()) : KelOwner<BODY>();
}

InputEdgeNumbers::InputEdgeNumbers(const VxDbObject& owner, const InputCurves& present) : InputEdgeNumbers(owner)
{
  // Without kinks there is no undivided spline, and the stored numbers stay. They also stay if
  // they already fit the pieces.
  if (const KelOwner<BODY> whole = undividedSpline(present.profile))
    if (const KelOwner<BODY> pieces = numberedProfileOf(present.profile); pieces && !profile.areFor(pieces.get()))
      profile.follow(whole.get(), pieces.get());
}

Velt::ErrorStatus InputEdgeNumbers::write(VxDbObject& owner) const
{
  const Velt::ErrorStatus status = profile.write(owner);
  return status ? status : path.write(owner);
}

void InputEdgeNumbers::follow(const InputCurves& before, const VxGeMatrix3d& moves, const InputCurves& after,
                              const VxGeMatrix3d& mirror)
{
  for (const auto& [numbers, curve] : {std::pair(&profile, &InputCurves::profile), {&path, &InputCurves::path}})
  {
    const KelOwner<BODY> old = numberedCurveAsBuilt(before.*curve, moves),
                         next = numberedCurveAsBuilt(after.*curve, VxGeMatrix3d());
    // The product applies `moves` first, then `mirror`.
    const VxGeMatrix3d there = numbers == &profile ? mirror * moves : moves;   // two curves are compared where they lie
    if (old && next && (!areMoves(there) || !VxDbKel::transformBody(old.get(), there)))
      numbers->follow(old.get(), next.get());
  }
}
