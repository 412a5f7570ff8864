// The creators of lofts, networks and blends, as new surfaces in no drawing or in the working drawing.
//
// Points and edges of bodies can change while the curves that the surface stores stay the same. So a surface in a drawing
// that is made from any of them always gets an action that watches them, even if it is not associative. Outside a drawing,
// such a surface becomes a plain one.

#include "assoc/dbAssocSurfaceActionFactory.h"
#include "assocGeomRef.h"
#include "dbCurves.h"
#include "dbImpLoftedSurface.h"
#include "surfaces/profiles/dbLoftProfile.h"
#include "surfaces/profiles/dbLoftProfileData.h"
#include "surfaces/profiles/profileWires.h"
#include "surfaces/surfacePosting.h"

#include <algorithm>

using Velt::ErrorStatus;
using ActionFactory = VxDbAssocSurfaceActionFactory;

namespace {

// The result still belongs to the profile. It can be null if the profile holds data of another
// kind, and pathOf turns a null into an empty reference.
VxDbLoftProfileData* dataOf(const VxDb3dProfile* profile)
{
  return vxrxCast<VxDbLoftProfileData>(VxDb3dProfileData::profileData(profile));
}

// Gathers the profile data once, so that building the surface, the check for edges and points and
// the references for an action all see the same profiles in the same order. Networks use it too:
// their U profiles become the sections and their V profiles the guides, with no path. It owns
// nothing, so the caller's profiles must outlive it.
struct Given   // pointers to the caller's profiles
{
  Given(const VxArray<VxDbLoftProfile*>& sectionProfiles, const VxArray<VxDbLoftProfile*>& guideProfiles,
        const VxDbLoftProfile* pathProfile = nullptr)
    : path(dataOf(pathProfile))
  {
    for (const VxDbLoftProfile* profile : sectionProfiles)
      sections.append(dataOf(profile));
    for (const VxDbLoftProfile* profile : guideProfiles)
      guides.append(dataOf(profile));
  }
  // Decides two things. Outside a drawing, it tells handOut to convert the surface into a plain
  // one; in a drawing, it makes the creators add an action even if the caller did not ask for an
  // associative surface.
  bool needsAction() const { return hasEdgeOrPointProfile(sections, guides, path); }

  LoftProfiles sections, guides;
  VxDbLoftProfileData* path;
};

// The curves of a network as loft profiles, without continuity to neighbouring faces.
class NetworkProfiles
{
public:
  // Makes a loft profile from each network profile and keeps it in m_owners. The raw pointers in
  // m_profiles stay valid when m_owners grows, because growth moves the unique pointers and not
  // the profiles they own.
  explicit NetworkProfiles(const VxArray<VxDb3dProfile*>& profiles)
  {
    for (const VxDb3dProfile* profile : profiles)
    {
      m_owners.emplace_back(VxDbLoftProfileData::profileData(profile));
      m_profiles.append(m_owners.back().get());
    }
  }
  // The reference points into this object, so it must not be kept longer than the object. Passing
  // a temporary to a creator works because the temporary lives until that call has returned.
  operator const VxArray<VxDbLoftProfile*>&() const { return m_profiles; }

private:
  std::vector<std::unique_ptr<VxDbLoftProfile>> m_owners;
  VxArray<VxDbLoftProfile*> m_profiles;
};

using Loft = std::unique_ptr<VxDbLoftedSurface>;

// Fills made before the kernel work starts, so it holds a surface even if the status is an error.
// Callers must look at the status before they use it.
ErrorStatus loft(const Given& given, const VxDbLoftOptions& options, Loft& made)
{
  made = std::make_unique<VxDbLoftedSurface>();
  return made->imp()->createFromProfileData(given.sections, given.guides, given.path, options);
}

ErrorStatus loftNetwork(const Given& given, Loft& made)
{
  made = std::make_unique<VxDbLoftedSurface>();
  return made->imp()->createNetworkSurface(given.sections, given.guides);
}

// Takes over the surface and gives the caller one to own. If no edge or point is involved, that is
// the same object; otherwise it is the result of the conversion, and the loft is destroyed on
// return. An error of the conversion is reported as KernelFailure, whatever its own code was.
ErrorStatus handOut(const Given& given, Loft made, VxDbSurface*& surface)
{
  if (!given.needsAction())
    surface = made.release();
  else if (vxdbConvertToSurface(made.get(), surface))
    return Velt::KernelFailure;
  return Velt::Ok;
}

// Without a profile the path stays empty. That is how a loft without a path is passed to the
// action factory.
VxDbPathRef pathOf(const VxDbLoftProfileData* profile)
{
  VxDbPathRef path;
  if (profile)
    profile->getPathRef(path);
  return path;
}

// References to profiles, with the continuity and bulge of each.
struct References
{
  // Adds to the joints collected so far, while the paths go to the array of the caller. The order
  // of calls therefore fixes which joint belongs to which profile.
  void add(const LoftProfiles& profiles, VxArray<VxDbPathRef>& paths)
  {
    for (const VxDbLoftProfileData* profile : profiles)
    {
      paths.append(pathOf(profile));
      addJoint(*profile);
    }
  }
  void addJoint(const VxDbLoftProfileData& profile)
  {
    continuities.append(profile.continuity());
    bulges.append(profile.bulge());
  }

  // Both arrays run in step over all profiles, first the sections or U profiles, then the guides
  // or V profiles. With three sections and two guides, entries 0 to 2 belong to the sections and 3
  // and 4 to the guides. The path of a loft has no entry.
  VxArray<Int32> continuities;
  VxArray<double> bulges;
};

}   // namespace

// --- lofts

ErrorStatus VxDbImpSurface::createLoftedSurfaceImp(const VxArray<VxDbLoftProfile*>& sections,
                                                   const VxArray<VxDbLoftProfile*>& guides, VxDbLoftProfile* path,
                                                   VxDbLoftOptions& options, VxDbSurface*& surface)
{
  surface = nullptr;
  const Given given(sections, guides, path);
  Loft made;
  const ErrorStatus status = loft(given, options, made);
  return status ? status : handOut(given, std::move(made), surface);
}

ErrorStatus VxDbImpSurface::createLoftedSurfaceImp(const VxArray<VxDbLoftProfile*>& sections,
                                                   const VxArray<VxDbLoftProfile*>& guides, VxDbLoftProfile* path,
                                                   VxDbLoftOptions& options, bool associative, VxDbObjectId& surface)
{
  surface.setNull();
  const Given given(sections, guides, path);
  // To be followed, a profile must be a reference and must also have an entity.
  const auto canFollow = [](const VxDbLoftProfileData* profile) { return isReferenced(profile) && profile->entity(); };
  // A section may also be a point entity, even if it is not a reference. Guides and the path have
  // no such exception.
  const auto canFollowSection = [&](const VxDbLoftProfileData* profile) {
    return canFollow(profile) || (profile && VxDbPoint::cast(profile->entity()));
  };
  // Tested before anything is built, so a refused request leaves the drawing as it was. An empty
  // list of guides passes, since all_of is true for an empty range, and the path is tested only if
  // the caller gave one.
  if (associative &&
      !(std::all_of(given.sections.begin(), given.sections.end(), canFollowSection) &&
        std::all_of(given.guides.begin(), given.guides.end(), canFollow) && (!path || canFollow(given.path))))
    return Velt::InvalidInput;
  Loft made;
  ErrorStatus status = loft(given, options, made);
  if (!status)
    status = postToDatabaseAndClose(std::move(made), surface);
  // Only a posted surface that must be watched goes on. A loft of plain curves that is not
  // associative ends here without an action; one that uses an edge of a body continues even if
  // associative is false.
  if (status || (!associative && !given.needsAction()))
    return status;

  // The factory takes raw pointers, so this vector keeps the section references alive until the
  // function returns, and frees them on the early return in the loop too.
  std::vector<std::unique_ptr<VxDbGeomRef>> owners;
  VxArray<VxDbGeomRef*> sectionRefs;
  VxArray<VxDbPathRef> guideRefs;
  References references;
  for (const VxDbLoftProfileData* profile : given.sections)
  {
    VxDbGeomRef* const reference = profile->geomRef();
    if (!reference)
      return Velt::Ok;   // an area, which no action can follow
    owners.emplace_back(reference);
    sectionRefs.append(reference);
    references.addJoint(*profile);
  }
  // Must follow the loop over the sections, because the joints of the guides are expected after
  // those of the sections.
  references.add(given.guides, guideRefs);
  VxDbObjectId action;
  status = ActionFactory::createLoftedSurfaceAction(surface, sectionRefs, guideRefs, pathOf(given.path), options,
                                                    references.continuities, references.bulges, action, associative);
  // The surface is already in the drawing at this point, so its id goes along with the status of
  // the action.
  return evaluateOrErase(status, action, surface);
}

ErrorStatus VxDbSurface::createLoftedSurface(const VxArray<VxDbLoftProfile*>& sections,
                                             const VxArray<VxDbLoftProfile*>& guides, VxDbLoftProfile* path,
                                             VxDbLoftOptions& options, VxDbSurface*& surface)
{
  return vxStatusOf([&] { return VxDbImpSurface::createLoftedSurfaceImp(sections, guides, path, options, surface); });
}
ErrorStatus VxDbSurface::createLoftedSurface(const VxArray<VxDbLoftProfile*>& sections,
                                             const VxArray<VxDbLoftProfile*>& guides, VxDbLoftProfile* path,
                                             VxDbLoftOptions& options, bool associative, VxDbObjectId& surface)
{
  return vxStatusOf(
    [&] { return VxDbImpSurface::createLoftedSurfaceImp(sections, guides, path, options, associative, surface); });
}

// --- networks

ErrorStatus VxDbImpSurface::createNetworkSurfaceImp(const VxArray<VxDbLoftProfile*>& uProfiles,
                                                    const VxArray<VxDbLoftProfile*>& vProfiles, VxDbSurface*& surface)
{
  surface = nullptr;
  const Given given(uProfiles, vProfiles);
  Loft made;
  const ErrorStatus status = loftNetwork(given, made);
  return status ? status : handOut(given, std::move(made), surface);
}

ErrorStatus VxDbImpSurface::createNetworkSurfaceImp(const VxArray<VxDbLoftProfile*>& uProfiles,
                                                    const VxArray<VxDbLoftProfile*>& vProfiles, bool associative,
                                                    VxDbObjectId& surface)
{
  surface.setNull();
  const Given given(uProfiles, vProfiles);
  // Unlike a loft, a network asks only that its profiles be references; there is no test for an
  // entity and no exception for points.
  if (associative && !(std::all_of(given.sections.begin(), given.sections.end(), isReferenced) &&
                       std::all_of(given.guides.begin(), given.guides.end(), isReferenced)))
    return Velt::InvalidInput;
  Loft made;
  ErrorStatus status = loftNetwork(given, made);
  if (!status)
    status = postToDatabaseAndClose(std::move(made), surface);
  if (status || (!associative && !given.needsAction()))
    return status;
  // Both directions are passed as paths, and they share one list of joints. With three U and two V
  // profiles, the V joints start at entry 3, so U must be added first.
  VxArray<VxDbPathRef> uRefs, vRefs;
  References references;
  references.add(given.sections, uRefs);
  references.add(given.guides, vRefs);
  VxDbObjectId action;
  status = ActionFactory::createNetworkSurfaceAction(surface, uRefs, vRefs, references.continuities, references.bulges,
                                                     action, associative);
  return evaluateOrErase(status, action, surface);
}

ErrorStatus VxDbSurface::createNetworkSurface(const VxArray<VxDb3dProfile*>& uProfiles,
                                              const VxArray<VxDb3dProfile*>& vProfiles, VxDbSurface*& surface)
{
  return vxStatusOf([&] {
    return VxDbImpSurface::createNetworkSurfaceImp(NetworkProfiles(uProfiles), NetworkProfiles(vProfiles), surface);
  });
}
ErrorStatus VxDbSurface::createNetworkSurface(const VxArray<VxDb3dProfile*>& uProfiles,
                                              const VxArray<VxDb3dProfile*>& vProfiles, bool associative,
                                              VxDbObjectId& surface)
{
  return vxStatusOf([&] {
    return VxDbImpSurface::createNetworkSurfaceImp(NetworkProfiles(uProfiles), NetworkProfiles(vProfiles), associative,
                                                   surface);
  });
}

// --- blends

ErrorStatus VxDbImpSurface::createNonAssocBlendSurface(VxDbLoftProfileData* start, VxDbLoftProfileData* end,
                                                       VxDbBlendOptions* options, bool post,
                                                       VxDbLoftedSurface*& surface, VxDbObjectId& surfaceId)
{
  // Both results are cleared because only one of them gets filled: the id if the surface is
  // posted, the pointer if it is not.
  surface = nullptr;
  surfaceId.setNull();
  // The options are dereferenced below, so they must be checked before the surface is built.
  if (!options)
    return Velt::InvalidInput;
  auto made = std::make_unique<VxDbLoftedSurface>();
  if (const ErrorStatus status = made->imp()->createBlendSurface(start, end, *options))
    return status;
  if (post)
    return postToDatabaseAndClose(std::move(made), surfaceId);
  // From here on the caller owns the surface.
  surface = made.release();
  return Velt::Ok;
}

// Works on a blend that is already in the drawing, since the action refers to it by id. The new
// action is evaluated here, but the status returned is that of its creation alone.
ErrorStatus VxDbImpSurface::createAssocBlendActionBody(const VxDbObjectId& surfaceId, VxDbLoftProfileData* start,
                                                       VxDbLoftProfileData* end, VxDbBlendOptions* options,
                                                       bool associative)
{
  if (surfaceId.isNull() || !options)
    return Velt::InvalidInput;
  VxDbObjectId action;
  const ErrorStatus status =
    ActionFactory::createBlendSurfaceAction(surfaceId, start, end, *options, action, associative);
  evaluateNewAction(action);
  return status;
}

ErrorStatus VxDbSurface::createBlendSurface(VxDbLoftProfile* start, VxDbLoftProfile* end, VxDbBlendOptions* options,
                                            VxDbSurface*& surface)
{
  return vxStatusOf([&]() -> ErrorStatus {
    surface = nullptr;
    VxDbLoftedSurface* made = nullptr;
    VxDbObjectId none;
    if (const ErrorStatus status =
          VxDbImpSurface::createNonAssocBlendSurface(dataOf(start), dataOf(end), options, false, made, none))
      return status;
    // The blend is already built. These profiles only let handOut find out whether the start or
    // the end is an edge or point; both count as sections, and there are no guides.
    VxArray<VxDbLoftProfile*> profiles;
    profiles.append(start);
    profiles.append(end);
    return handOut(Given(profiles, VxArray<VxDbLoftProfile*>()), Loft(made), surface);
  });
}

// Always creates an action, because only that identifies the surface as a blend.
ErrorStatus VxDbSurface::createBlendSurface(VxDbLoftProfile* start, VxDbLoftProfile* end, VxDbBlendOptions* options,
                                            bool associative, VxDbObjectId& surface)
{
  return vxStatusOf([&]() -> ErrorStatus {
    VxDbLoftedSurface* none = nullptr;
    if (const ErrorStatus status =
          VxDbImpSurface::createNonAssocBlendSurface(dataOf(start), dataOf(end), options, true, none, surface))
      return status;
    const ErrorStatus status =
      VxDbImpSurface::createAssocBlendActionBody(surface, dataOf(start), dataOf(end), options, associative);
    // The action id is null because createAssocBlendActionBody has already evaluated the action.
    return evaluateOrErase(status, VxDbObjectId(), surface);
  });
}
