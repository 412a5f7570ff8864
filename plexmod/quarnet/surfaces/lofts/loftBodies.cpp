// Creates the bodies of lofts, networks and blends from profiles.

#include "convert/entityConversion.h"
#include "dbPolyline.h"
#include "dbSpline.h"
#include "geCurve.h"
#include "kelAttribs.h"
#include "kelSurf.h"
#include "kernel/kernelRuntime.h"
#include "naming/dbAssocPersSubentManager.h"
#include "surfaces/fromProfiles/profileBodies.h"
#include "surfaces/kernelRecords.h"
#include "surfaces/options/dbImpLoftOptions.h"
#include "surfaces/profiles/dbLoftProfileData.h"
#include "surfaces/profiles/profileChecks.h"

#include <algorithm>

using Velt::ErrorStatus;
using Profiles = VxArray<VxDbLoftProfileData*>;
namespace VxApp = VxModeler::VxApp;

namespace {

bool isPartOfEntity(const VxDbLoftProfileData* profile)
{
  return profile->isEdge() || profile->isPolylineEdge() || profile->isFace();
}

// A polyline counts as a spline here as soon as its type is anything but kSimplePoly. The answer
// only matters for scaling: profiles without a spline among them keep their size, however large
// they are.
bool isSpline(const VxDbLoftProfileData* profile)
{
  const VxDb2dPolyline* const flat = VxDb2dPolyline::cast(profile->entity());
  const VxDb3dPolyline* const inSpace = VxDb3dPolyline::cast(profile->entity());
  return VxDbSpline::cast(profile->entity()) || (flat && flat->polyType() != VxDb::kSimplePoly) ||
         (inSpace && inSpace->polyType() != VxDb::kSimplePoly);
}

// Provides profiles with kernel entities as long as this object exists. The kernel works best with splines of moderate size near
// the origin, so the profiles are moved and scaled if necessary. They stay in place if one is a part of another entity.
class KernelForms
{
public:
  // Frees the kernel entities on every way out of the functions that use this class, including
  // early returns after an error. The profiles themselves are not owned, so they must outlive this
  // object.
  ~KernelForms()
  {
    for (VxDbLoftProfileData* profile : m_profiles)
      profile->deleteKelEntity();
  }

  // Adds profiles without moving them.
  ErrorStatus add(const Profiles& profiles)
  {
    ErrorStatus status = Velt::Ok;
    // Stops at the first failure. The profiles added until then stay registered, so the destructor
    // still cleans them up.
    for (int i = 0; i < profiles.length() && !status; ++i)
      status = add(profiles[i]);
    return status;
  }

  // Adds all profiles before it decides about the move, because a single profile that is part of
  // an entity keeps all of them in place, and a move has to apply the same matrix to each.
  ErrorStatus make(const Profiles& sections, const Profiles& guides, VxDbLoftProfileData* path = nullptr)
  {
    ErrorStatus status = add(sections);
    if (!status)
      status = add(guides);
    if (!status && path)
      status = add(path);
    if (!status && std::none_of(m_profiles.begin(), m_profiles.end(), isPartOfEntity))
      status = moveToWhereKernelWorksBest(sections);
    return status;
  }

  // Transforms the body that was made from the profiles back to their real position and size.
  ErrorStatus bringBack(BODY* body) const
  {
    // A missing body or unmoved profiles need no work and count as success. Otherwise the inverse
    // of m_move undoes both the translation and the scaling.
    return !body || !m_isMoved || VxModeler::Base::transformBody(body, m_move.inverse()) ? Velt::Ok
                                                                                         : Velt::KernelFailure;
  }

private:
  ErrorStatus add(VxDbLoftProfileData* profile)
  {
    KelOwner<ENTITY> entity = loftProfileOf(profile ? profile->entity() : nullptr);
    // A missing profile or one without an entity is the caller's mistake and gives InvalidInput.
    // An entity that could not be converted gives KernelFailure.
    if (!entity)
      return profile && profile->entity() ? Velt::KernelFailure : Velt::InvalidInput;
    // Registered before the kernel entity is handed over, so that the destructor also covers a
    // profile whose setKelEntity fails.
    m_profiles.push_back(profile);
    const ErrorStatus status = profile->setKelEntity(entity.release());
    return profile->isEdge() ? status : Velt::Ok;   // points and faces have no wire, and need none
  }

  ErrorStatus moveToWhereKernelWorksBest(const Profiles& sections)
  {
    constexpr double kLargestSpline = 100, kFarthest = 5000;
    VxDbExtents all;
    // Only the sections are measured. Guides and path have no influence on the matrix but are
    // transformed with it.
    for (const VxDbLoftProfileData* section : sections)
    {
      VxDbExtents extents;
      if (const ErrorStatus status = section->entity()->getGeomExtents(extents))
        return status;
      all.addExt(extents);
    }
    const VxGeVector3d diagonal = all.maxPoint() - all.minPoint();
    const VxGePoint3d middle = all.minPoint() + diagonal / 2;
    // Both conditions are needed for scaling. With a diagonal of 400 and at least one spline among
    // all the profiles, the factor becomes 100 / 400 = 0.25.
    const bool isLarge =
      diagonal.length() > kLargestSpline && std::any_of(m_profiles.begin(), m_profiles.end(), isSpline);
    // The sum is the radius of a sphere around the origin that encloses the extents. A middle 4900
    // away with a diagonal of 300 gives 4900 + 150 = 5050, which is beyond 5000, so the profiles
    // are moved even if they are not scaled.
    m_isMoved = isLarge || middle.asVector().length() + diagonal.length() / 2 > kFarthest;
    if (!m_isMoved)
      return Velt::Ok;
    // The translation acts first and brings the middle to the origin, and the scaling about the
    // origin then leaves it there. In the opposite order, the unscaled offset would miss the
    // origin.
    m_move = VxGeMatrix3d::translation(-middle.asVector());
    if (isLarge)
      m_move.preMultBy(VxGeMatrix3d::scaling(kLargestSpline / diagonal.length(), {}));
    for (VxDbLoftProfileData* profile : m_profiles)
      profile->transformKelEntity(m_move);
    return Velt::Ok;
  }

  // Not owned; only their kernel entities are deleted here.
  std::vector<VxDbLoftProfileData*> m_profiles;
  // Leads from the real position to the one used by the kernel. It only counts while m_isMoved is
  // true.
  VxGeMatrix3d m_move;
  bool m_isMoved = false;
};

}   // namespace

// Prefers the result of undividedSpline and uses the general conversion only if there is none. The
// caller owns the entity and has to check it for null, as KernelForms::add does.
KelOwner<ENTITY> loftProfileOf(const VxDbEntity* profile)
{
  KelOwner<ENTITY> spline = undividedSpline(profile);
  return spline ? std::move(spline) : KelOwner<ENTITY>(vxdbEntity2KelEntity(profile));
}

ErrorStatus createLoftedBody(const VxDbImpLoftOptions& options, const Profiles& sections, const Profiles& guides,
                             VxDbLoftProfileData* path, KelOwner<BODY>& body, KelOwner<BODY>* numberedProfile)
{
  if (!kernelReady())
    return Velt::KernelFailure;
  if (sections.length() < 2)
    return Velt::InvalidInput;
  // Lives until the function returns, so the kernel entities exist while the loft is made and
  // m_move is still known when the body is brought back.
  KernelForms forms;
  KernelSections kelSections, kelGuides;
  VxModeler::LoftSection kelPath;
  ErrorStatus status = forms.make(sections, guides, path);
  // The kernel entity of the first section exists only after make, and it is deleted when forms
  // goes out of scope. The caller therefore gets a copy, which nameLoftedBody needs later.
  if (!status && numberedProfile)
    *numberedProfile = numberedCopy(sections[0]->kelEntity());
  if (!status)
    status = kelSections.take(sections);
  if (!status)
    status = kelGuides.take(guides);
  if (!status && path)
    status = toKernel(*path, kelPath);
  if (status)
    return status;
  VxModeler::LoftParams params;
  toKernel(options, params);
  BODY* made = nullptr;
  const bool option = kernelOptionOfHost();
  // A path takes precedence: guides given beside it are converted but not passed on to the kernel.
  status = path
             ? VxApp::loftProfilesAlongPath(made, kelSections.pointers(), kelPath, options.solid, params, option)
             : VxApp::loftProfiles(made, kelSections.pointers(), kelGuides.pointers(), options.solid, params, option);
  // Takes ownership before the status is examined, so a body that comes with an error is not
  // leaked. The pointer in made stays valid for bringBack.
  body.reset(made);
  return status ? status : forms.bringBack(made);
}

// Expects the numbered copy of the first section that createLoftedBody returns. Since only this
// one profile is named, the outer arrays for edges, directions and ids have one element each.
void nameLoftedBody(VxDbAssocPersSubentManager& manager, UInt32 step, BODY* body, const VxDbImpLoftOptions& options,
                    const BODY* numberedProfile, const VxArray<UInt32>& edgeIds)
{
  VxArray<VxArray<EDGE*>> edges(1);
  VxArray<VxArray<bool>> reversed(1);
  VxArray<VxArray<UInt32>> ids;
  ids.append(edgeIds);
  // Element 0 of both arrays must exist before it is passed on to be filled.
  edges.setLogicalLength(1);
  reversed.setLogicalLength(1);
  manager.getProfileEdgesFromProfileBody(numberedProfile, edges[0], reversed[0]);
  FACE* caps[2] = {};
  const bool hasCaps = VxApp::getLoftBodyEndcapFaces(body, caps[0], caps[1]);
  manager.reevaluateLoft(step, body, hasCaps, options.closed, options.ruled, hasCaps ? caps : nullptr, edges, reversed,
                         ids);
  // Comes last, after the end caps have been looked up and named.
  VxApp::removeLoftEndcapAttributes(body);
}

// --- networks

namespace {

// Returns the vertices of a polyline that has a corner, and the midpoints of its arcs. Empty for any other curve.
VxGePoint3dArray pointsOfAngularPolyline(const VxDbEntity* entity)
{
  VxGePoint3dArray points;
  const VxDb2dPolyline* const flat = VxDb2dPolyline::cast(entity);
  const VxDb3dPolyline* const inSpace = VxDb3dPolyline::cast(entity);
  // Polylines of other types are left out, so they get no curve and the result is empty.
  const bool isPolyline = VxDbPolyline::cast(entity) || (flat && flat->polyType() == VxDb::kSimplePoly) ||
                          (inSpace && inSpace->polyType() == VxDb::kSimplePoly);
  const std::unique_ptr<VxGeCurve3d> curve = isPolyline ? curveOf(entity) : nullptr;
  const auto* const chain = dynamic_cast<const VxGeCompositeCurve3d*>(curve.get());
  if (!chain)
    return points;
  bool hasCorner = false;
  VxGeVector3d before;
  for (int i = 0; i < chain->count(); ++i)
  {
    const VxGeCurve3d& piece = *chain->at(i);
    VxGeInterval interval;
    piece.getInterval(interval);
    const double start = interval.lowerBound(), end = interval.upperBound();
    VxArray<VxGeVector3d> slopes;
    const VxGePoint3d first = piece.evalPoint(start, 1, slopes);
    // Compares the direction in which this piece starts with the one in which the previous piece
    // ended. The first piece has no predecessor to compare with.
    hasCorner = hasCorner || (i > 0 && !slopes[0].isCodirectionalTo(before));
    points.append(first);
    // Without this point the spline would cut straight past the arc. A line and an arc that meet
    // at a corner give four points: the start, the corner, the middle of the arc and the end.
    if (piece.type() == VxGe::kCircArc3d)
      points.append(piece.evalPoint((start + end) / 2));
    const VxGePoint3d last = piece.evalPoint(end, 1, slopes);
    before = slopes[0];
    // Each piece ends where the next one starts, so only the last piece adds its end.
    if (i == chain->count() - 1)
      points.append(last);
  }
  return hasCorner ? points : VxGePoint3dArray();
}

}   // namespace

// A v curve with corners would break the surface, so such a polyline is replaced by a spline through its vertices.
ErrorStatus createNetworkBody(const Profiles& uCurves, const Profiles& vCurves, KelOwner<BODY>& body)
{
  if (!kernelReady())
    return Velt::KernelFailure;
  if (uCurves.length() < 2 || vCurves.length() < 2)
    return Velt::InvalidInput;
  // Owns the replacement profiles. Declared before forms so that it is destroyed after it, because
  // the destructor of forms still uses these profiles.
  std::vector<std::unique_ptr<VxDbLoftProfileData>> smoothed;
  // Copies the pointers only, so replacing some of them leaves the caller's array as it was. A
  // null curve stays in the array and makes forms.add fail with InvalidInput.
  Profiles smooth = vCurves;
  for (VxDbLoftProfileData*& curve : smooth)
    if (const VxGePoint3dArray points = pointsOfAngularPolyline(curve ? curve->entity() : nullptr); !points.isEmpty())
      curve = smoothed.emplace_back(std::make_unique<VxDbLoftProfileData>(new VxDbSpline(points), false)).get();

  // The curves stay in place, because the kernel reports where two of them miss each other.
  KernelForms forms;
  KernelSections kelUCurves, kelVCurves;
  // Calls add instead of make, so nothing is moved and the finished body needs no bringBack.
  ErrorStatus status = forms.add(uCurves);
  if (!status)
    status = forms.add(smooth);
  if (!status)
    status = kelUCurves.take(uCurves);
  if (!status)
    status = kelVCurves.take(smooth);
  if (status)
    return status;
  BODY* made = nullptr;
  COEDGE* first = nullptr;
  status = VxApp::networkLoft(made, kelUCurves.pointers(), kelVCurves.pointers(), first, kernelOptionOfHost());
  body.reset(made);
  return status;
}

// --- blends

ErrorStatus createBlendedBody(const Profiles& profiles, const VxDbBlendOptions& options, KelOwner<BODY>& body)
{
  if (!kernelReady())
    return Velt::KernelFailure;
  // A blend connects exactly two profiles, while a loft accepts more.
  if (profiles.length() != 2)
    return Velt::InvalidInput;
  KernelForms forms;
  KernelSections sections;
  VxModeler::BlendParams params;
  ErrorStatus status = forms.make(profiles, Profiles());
  if (!status)
    status = sections.take(profiles);
  if (status)
    return status;
  // Has to precede the change to params.solid, which overrides the value from the options.
  toKernel(options, params);
  params.solid = false;   // a blend is always a sheet, whatever the options say
  BODY* made = nullptr;
  status = VxApp::blendSurface(made, sections.pointers(), params, kernelOptionOfHost());
  body.reset(made);
  return status ? status : forms.bringBack(made);
}
