/*
 * Rebuilds lofted and network surfaces from the profiles that their actions refer to. Creation
 * goes through the factory. A rebuild collects the profiles, opens the resulting surface for
 * writing, takes over its step id and then has the surface create itself again inside
 * createAnew(). Both kinds share a base class and differ in the creating call and in what happens
 * when the profiles cannot be read. For lofts, the continuity and bulge at each end are also
 * reached through a small mapping from ends to profile types.
 */
#include "assoc/actionParamNames.h"
#include "assoc/assocEvaluationObjectPointer.h"
#include "assoc/dbAssocSurfaceActionFactory.h"
#include "dbImpAssocLoftedSurfaceBaseActionBody.h"
#include "hostHelpers.h"
#include "surfaces/lofts/dbImpLoftedSurface.h"
#include "surfaces/options/dbLoftOptions.h"

using Velt::ErrorStatus;
using Factory = VxDbAssocSurfaceActionFactory;
using Loft = VxDbAssocLoftedSurfaceActionBody;
using Network = VxDbAssocNetworkSurfaceActionBody;
using Surface = VxDbAssocEvaluationObjectPointer<VxDbLoftedSurface>;

QUARNET_DEFINE_ASSOC_CLASS(VxDbAssocLoftedSurfaceActionBody, VxDbImpAssocLoftedSurfaceActionBody)
QUARNET_DEFINE_ASSOC_CLASS(VxDbAssocNetworkSurfaceActionBody, VxDbImpAssocNetworkSurfaceActionBody)

#define LOFT_VALUES(Body)                                                                                              \
  QUARNET_FORWARD(ErrorStatus Body::getContinuity(ProfileType type, int& continuity, VxString& expression,             \
                                                  VxString& evaluatorId) const,                                        \
                  getContinuity(type, continuity, expression, evaluatorId))                                            \
  QUARNET_FORWARD(ErrorStatus Body::setContinuity(ProfileType type, int continuity, const VxString& expression,        \
                                                  const VxString& evaluatorId),                                        \
                  setContinuity(type, continuity, expression, evaluatorId))                                            \
  QUARNET_FORWARD(                                                                                                     \
    ErrorStatus Body::getBulge(ProfileType type, double& bulge, VxString& expression, VxString& evaluatorId) const,    \
    getBulge(type, bulge, expression, evaluatorId))                                                                    \
  QUARNET_FORWARD(ErrorStatus Body::setBulge(ProfileType type, double bulge, const VxString& expression,               \
                                             const VxString& evaluatorId),                                             \
                  setBulge(type, bulge, expression, evaluatorId))
LOFT_VALUES(Loft)
LOFT_VALUES(Network)

// --- lofts

ErrorStatus Loft::createInstance(const VxDbObjectId& surface, const VxArray<VxDbGeomRef*>& crossSections,
                                 const VxArray<VxDbPathRef>& guides, const VxDbPathRef& path,
                                 const VxDbLoftOptions& options, const VxArray<int>& continuities,
                                 const VxArray<double>& bulges, bool associative, VxDbObjectId& action)
{
  // The factory takes the action before the associative flag, the reverse of the order in this
  // signature.
  return Factory::createLoftedSurfaceAction(surface, crossSections, guides, path, options, continuities, bulges, action,
                                            associative);
}

// Sets the surface first, then adds the cross sections in the given order, then the guides and the
// path. It stops at the first error, and inputs added before that are not taken back here. A null
// section gives InvalidInput.
ErrorStatus VxDbImpAssocLoftedSurfaceActionBody::setSurfaceAndInputPath(const VxDbObjectId& surface,
                                                                        const VxArray<VxDbGeomRef*>& sections,
                                                                        const VxArray<VxDbPathRef>& guides,
                                                                        const VxDbPathRef& path)
{
  if (const ErrorStatus status = setResultingSurface(surface, true))
    return status;
  for (const VxDbGeomRef* const section : sections)
    if (const ErrorStatus status = section ? addInput(*section, ActionParam::kCrossSection) : Velt::InvalidInput)
      return status;
  return addInputs(guides, path);
}

// Profiles that cannot be read end the rebuild with their error, before the surface is opened for
// writing.
std::optional<ErrorStatus> VxDbImpAssocLoftedSurfaceActionBody::rebuild()
{
  LoftProfileSet profiles;
  if (const ErrorStatus status = getProfiles(profiles.sections, profiles.guides, profiles.path))
    return status;
  const Surface surface(resultingSurface(), VxDb::kForWrite);
  if (!surface)
    return surface.status();
  takeStepIdOf(surface.object());
  // The options are kept by the surface, not by this action. They are read before the surface is
  // created anew, and handed back to it unchanged.
  VxDbLoftOptions options;
  surface->getLoftOptions(options);
  // The lambda refers to the local profiles, options and surface, so it must run before this
  // function returns.
  return createAnew(*surface->imp(), profiles, [&] {
    return surface->imp()->createFromProfileData(profiles.sections, profiles.guides, profiles.path, options);
  });
}

namespace {

// Translates an end into the profile type under which its values are stored. For example,
// ofSections true with atStart false gives kEndCrossSection, and both false gives kEndGuide.
VxDbAssocLoftedSurfaceActionBody::ProfileType typeOf(LoftDrivingAction::End end)
{
  if (end.ofSections)
    return end.atStart ? Loft::kStartCrossSection : Loft::kEndCrossSection;
  return end.atStart ? Loft::kStartGuide : Loft::kEndGuide;
}

}   // namespace

int VxDbImpAssocLoftedSurfaceActionBody::endContinuity(End end) const
{
  // The status of getContinuity() is dropped, so 0 is the answer whenever the call leaves the
  // value untouched. The expression and the evaluator id are not wanted, so one string takes both.
  int continuity = 0;
  VxString text;
  getContinuity(typeOf(end), continuity, text, text);
  return continuity;
}

ErrorStatus VxDbImpAssocLoftedSurfaceActionBody::setEndContinuity(End end, int continuity)
{
  // Unlike the getter, this passes the status on, so the caller learns if the value was refused.
  return setContinuity(typeOf(end), continuity, VxString(), VxString());
}

double VxDbImpAssocLoftedSurfaceActionBody::endBulge(End end) const
{
  // Starts from 0 for the same reason as the continuity above.
  double bulge = 0;
  VxString text;
  getBulge(typeOf(end), bulge, text, text);
  return bulge;
}

ErrorStatus VxDbImpAssocLoftedSurfaceActionBody::setEndBulge(End end, double bulge)
{
  return setBulge(typeOf(end), bulge, VxString(), VxString());
}

void VxDbImpAssocLoftedSurfaceActionBody::listFields(VxDbFields& fields)
{
  // The base class lists its fields before this level. Swapping the two calls would change the
  // layout of the stored data.
  VxDbImpAssocLoftedSurfaceBaseActionBody::listFields(fields);
  listLevel(fields, L"VxDbAssocLoftedSurfaceActionBody");
}

// --- networks

ErrorStatus Network::createInstance(const VxDbObjectId& surface, const VxArray<VxDbPathRef>& first,
                                    const VxArray<VxDbPathRef>& second, const VxArray<int>& continuities,
                                    const VxArray<double>& bulges, bool associative, VxDbObjectId& action)
{
  // As with lofts, the action goes before the associative flag here.
  return Factory::createNetworkSurfaceAction(surface, first, second, continuities, bulges, action, associative);
}

std::optional<ErrorStatus> VxDbImpAssocNetworkSurfaceActionBody::rebuild()
{
  LoftProfileSet profiles;
  // Unlike a loft, a network gives no status at all if its profiles cannot be read: the empty
  // optional leaves it to the caller what to do. A surface that cannot be opened is still reported
  // as an error.
  if (getProfiles(profiles.sections, profiles.guides, profiles.path))
    return std::nullopt;
  const Surface surface(resultingSurface(), VxDb::kForWrite);
  if (!surface)
    return surface.status();
  takeStepIdOf(surface.object());
  // The two sets of curves travel as sections and guides. The path is collected with them but
  // plays no part in a network, and no loft options are read.
  return createAnew(*surface->imp(), profiles,
                    [&] { return surface->imp()->createNetworkSurface(profiles.sections, profiles.guides); });
}

void VxDbImpAssocNetworkSurfaceActionBody::listHeading()
{
  enum TextId { Heading = 15773 };
  printText(Heading, L"");
}

void VxDbImpAssocNetworkSurfaceActionBody::listFields(VxDbFields& fields)
{
  VxDbImpAssocLoftedSurfaceBaseActionBody::listFields(fields);
  // The class name differs from that of the loft, so each kind has a level of its own on top of
  // the shared base fields.
  listLevel(fields, L"VxDbAssocNetworkSurfaceActionBody");
}
