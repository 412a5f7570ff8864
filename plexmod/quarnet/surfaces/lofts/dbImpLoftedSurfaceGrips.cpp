// Grips of lofted surfaces and networks: the points of their curves.

#include "dbImpLoftedSurface.h"
#include "surfaces/fromProfiles/openedDrivingAction.h"
#include "surfaces/profiles/dbLoftProfileData.h"

#include <algorithm>
#include <utility>

using Velt::ErrorStatus;
using Surface = VxDbLoftedSurface;

namespace {

// Turns profiles into inputs with their own copies of the curves. The options come separately,
// because the set of profiles does not contain them.
LoftInputs inputsOf(const LoftProfileSet& profiles, const VxDbImpLoftOptions& options)
{
  LoftInputs inputs;
  inputs.take(profiles.sections, profiles.guides, profiles.path);
  inputs.options = options;
  return inputs;
}

}   // namespace

LoftInputs VxDbImpLoftedSurface::presentInputs() const
{
  // The set lasts only for this call; the result stays valid because it holds copies.
  LoftProfileSet profiles;
  getProfiles(profiles);
  return inputsOf(profiles, m_inputs.options);
}

ErrorStatus VxDbImpLoftedSurface::getGrips(const GripView& view, GripRecords& grips) const
{
  const Surface::LoftSurfaceType type = loftSurfaceType();
  // A blend succeeds with no grips added, before any profiles are fetched.
  if (type == Surface::kLoftBlendSurf)
    return Velt::Ok;
  const LoftInputs inputs = presentInputs();
  return type == Surface::kLoftNetworkSurf ? inputs.getNetworkGrips(grips) : inputs.getGrips(view, grips);
}

ErrorStatus VxDbImpLoftedSurface::getGripSystem(const ShPrimitiveAppData& grip, Frame& frame) const
{
  return presentInputs().getGripSystem(grip.profile, frame);
}

// Moves the curves in a copy of the inputs, puts them into the profiles and builds from these.
// Profiles and copy have the same order, so one index serves both. The stored inputs are replaced
// only after the new shape has been set.
ErrorStatus VxDbImpLoftedSurface::moveGrips(const GripDrag& drag)
{
  LoftProfileSet profiles;
  getProfiles(profiles);
  LoftInputs next = inputsOf(profiles, m_inputs.options);
  ErrorStatus status =
    loftSurfaceType() == Surface::kLoftNetworkSurf ? next.moveNetworkGrips(drag) : next.moveGrips(drag);
  if (status)
    return status;
  // In a loft with guides, moving any grip counts as moving every curve. This is worked out now
  // because next is emptied into m_inputs before hasMoved is used for the last time.
  const bool isWhole = loftSurfaceType() == Surface::kLoftSurf && !next.guides.isEmpty();
  // In a loft without guides, dragging a grip of section 1 gives true for section 1 and false for
  // section 0, which then keeps its reference to an edge.
  const auto hasMoved = [&](ProfileGrip::Kind kind, int place) {
    return isWhole || std::any_of(drag.grips.begin(), drag.grips.end(), [=](const ShPrimitiveAppData* grip) {
             return grip->profile.kind == kind && grip->profile.place == place;
           });
  };
  const auto replace = [&](VxDbLoftProfileData& profile, const OwnEntity& entity, ProfileGrip::Kind kind, int place) {
    if (hasMoved(kind, place))   // the moved curve has left the edge to which the profile refers
      profile.nullify();
    // The profile gets a copy of its own, because next keeps its curves to become the stored
    // inputs.
    profile.setEntity(entity.copy(), false);
  };
  for (int i = 0; i < profiles.sections.length(); ++i)
    replace(*profiles.sections[i], next.sections[i], ProfileGrip::Section, i);
  for (int i = 0; i < profiles.guides.length(); ++i)
    replace(*profiles.guides[i], next.guides[i], ProfileGrip::Guide, i);
  if (profiles.path)
    replace(*profiles.path, next.path, ProfileGrip::LoftPath, 0);
  KelOwner<BODY> body;
  // build may move the profiles back to where the surface was made, but the curves in next stay in
  // their present place. That is why they can be stored below with m_transform unchanged.
  status = build(next.options, profiles, body);
  if (!status)
    status = setOwnShape(std::move(body));
  if (status)
    return status;
  m_inputs = std::move(next);

  // An action that does not follow the curves of the drawing stores copies of its own, which must change as well.
  if (const OpenedDrivingAction<LoftDrivingAction> action(self(), VxDb::kForWrite);
      action && !action->isFullyAssociative())
  {
    // Reads the curves from m_inputs, which has just received the moved ones. The loops stop at
    // the first failure, and its status is returned.
    for (int i = 0; i < m_inputs.sections.length() && !status; ++i)
      if (hasMoved(ProfileGrip::Section, i))
        status = action->updateCrossSection(i, m_inputs.sections[i].get());
    for (int i = 0; i < m_inputs.guides.length() && !status; ++i)
      if (hasMoved(ProfileGrip::Guide, i))
        status = action->updateGuide(i, m_inputs.guides[i].get());
    if (m_inputs.path && !status && hasMoved(ProfileGrip::LoftPath, 0))
      status = action->updatePath(m_inputs.path.get());
  }
  return status;
}
