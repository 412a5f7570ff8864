// Profiles joined end to end.

#include "db3dProfileData.h"
#include "dbConvert.h"
#include "geCurve.h"
#include "kernel/gatewayGeometry.h"

#include <algorithm>

using Velt::ErrorStatus;

namespace {

// How another curve is joined to a profile: at its end or its start, and reversed or not.
struct Junction
{
  // With `append`, the other curve follows the end of the profile, otherwise it precedes its
  // start. `reverse` turns the other curve around first.
  bool append = false;
  bool reverse = false;

  // Appending without reversal needs the start of the other curve, and so does prepending with
  // reversal. In the two remaining cases its end is the one that touches.
  bool meetsStartOfOther() const { return append != reverse; }
};

// If several ends coincide, the first entry that fits is used. It decides the order of the edges, and thus their names.
constexpr Junction kJunctions[] = {{false, true}, {false, false}, {true, false}, {true, true}};

std::unique_ptr<VxGeCurve3d> geometryOf(const VxDbCurve& curve)
{
  VxGeCurve3d* geometry = nullptr;
  vxdbConvertVxDbCurveToGelibCurve(&curve, geometry);
  return std::unique_ptr<VxGeCurve3d>(geometry);
}

// Returns null if a curve cannot be converted or the two cannot be joined.
std::unique_ptr<VxDbCurve> joinCurves(const VxDbCurve& own, const VxDbCurve& other, Junction junction,
                                      const VxGeTol& tol)
{
  std::unique_ptr<VxGeCurve3d> first = geometryOf(own), second = geometryOf(other);
  if (!first || !second)
    return nullptr;
  if (junction.reverse)
    second->reverseParam();
  // joinWith adds its argument at the end, so a curve to be prepended has to become the first. If
  // the own curve runs from 0 to 1 and the other from 0 to -1, the other is reversed to run from
  // -1 to 0, and the result runs from -1 to 1.
  if (!junction.append)
    first.swap(second);
  const std::unique_ptr<VxGeCurve3d> joined(first->joinWith(*second, tol));
  VxDbCurve* made = nullptr;
  if (joined)
    vxdbConvertGelibCurveToVxDbCurve(joined.get(), made);
  return std::unique_ptr<VxDbCurve>(made);
}

// Appends the other profile's list or puts it in front, in the order of the joined curve.
void joinLists(VxArray<VxDbFullSubentPath>& own, VxArray<VxDbFullSubentPath> other, Junction junction)
{
  // Own paths a, b and other paths c, d become d, c, a, b if the other curve is reversed and
  // prepended.
  if (junction.reverse)
    std::reverse(other.begin(), other.end());
  own = junction.append ? VxArray<VxDbFullSubentPath>(own).append(other) : other.append(own);
}

}   // namespace

ErrorStatus VxDb3dProfileData::join(VxDb3dProfileData* other, bool edges, bool curves, bool notAtEnd, bool notAtStart)
{
  if (!other || other == this)
    return Velt::InvalidInput;
  const VxDbCurve *const ownCurve = VxDbCurve::cast(m_entity), *const otherCurve = VxDbCurve::cast(other->m_entity);
  // Closed profiles have no free end. Edges of polylines may be joined whatever the two flags say.
  const auto isAllowed = [&](const VxDb3dProfileData& profile) {
    return (edges || !profile.isEdge()) && (curves || profile.isEdge() || profile.isPolylineEdge()) &&
           !profile.isClosed();
  };
  VxGePoint3d own[2], theirs[2];
  if (!ownCurve || !otherCurve || !isAllowed(*this) || !isAllowed(*other) || !getEndPoints(own[0], own[1]) ||
      !other->getEndPoints(theirs[0], theirs[1]))
    return Velt::NotApplicable;
  // The lists are matched by index. Unlike NotApplicable, this error makes mergeProfileData give
  // up altogether.
  for (const VxDb3dProfileData* const profile : {this, other})
    if (!profile->m_facePaths.isEmpty() && profile->m_facePaths.length() != profile->m_paths.length())
      return Velt::InvalidInput;

  const VxGeTol tol(VxDbKel::resabs());
  const Junction* const junction = std::find_if(std::begin(kJunctions), std::end(kJunctions), [&](Junction one) {
    // Index 0 is a start and 1 an end, so `append` selects the own end directly.
    return !(one.append ? notAtEnd : notAtStart) && own[one.append].isEqualTo(theirs[!one.meetsStartOfOther()], tol);
  });
  if (junction == std::end(kJunctions))
    return Velt::NotApplicable;
  std::unique_ptr<VxDbCurve> joined = joinCurves(*ownCurve, *otherCurve, *junction, tol);
  if (!joined)
    return Velt::InvalidInput;

  // A list that covered only one of the two parts would no longer match the edges of the joined
  // curve, so it is dropped unless both profiles have one.
  const bool havePaths = !m_paths.isEmpty() && !other->m_paths.isEmpty();
  const bool haveFaces = havePaths && !m_facePaths.isEmpty() && !other->m_facePaths.isEmpty();
  VxArray<VxDbFullSubentPath> paths, faces;
  if (havePaths)
    joinLists(paths = m_paths, other->m_paths, *junction);
  if (haveFaces)
    joinLists(faces = m_facePaths, other->m_facePaths, *junction);
  setEntity(joined.release(), false);
  // Set after setEntity, so that the previous flag still applies to the entity being replaced.
  m_ownsEntity = true;
  m_paths = paths;
  m_facePaths = faces;
  forgetShape();
  m_mergedFrom.append(other);
  return Velt::Ok;
}

// Each chain starts as a clone of the first profile that is left and absorbs others until none
// fits. The sources are not changed, but the results refer to them. On failure `merged` keeps its
// contents.
ErrorStatus VxDb3dProfileData::mergeProfileData(const VxArray<VxDb3dProfileData*>& profiles, bool edges, bool curves,
                                                VxArray<VxDb3dProfileData*>& merged)
{
  std::vector<VxDb3dProfileData*> left(profiles.begin(), profiles.end());
  Owners chains;
  for (size_t i = 0; i < left.size(); ++i)
  {
    Owner chain(left[i] ? vxrxCast<VxDb3dProfileData>(left[i]->clone()) : nullptr);
    if (!chain)
      continue;
    chain->m_mergedFrom.append(left[i]);
    for (bool hasGrown = edges || curves; hasGrown;)
    {
      hasGrown = false;
      // Going backwards, erase moves only entries that were already visited. With four entries and
      // i = 0, the order is 3, 2, 1. Null entries are removed without counting as growth.
      for (size_t next = left.size(); --next > i;)
      {
        const ErrorStatus status = left[next] ? chain->join(left[next], edges, curves, false, false) : Velt::Ok;
        if (status == Velt::NotApplicable)
          continue;
        if (status)
          return status;
        hasGrown |= left[next] != nullptr;
        left.erase(left.begin() + static_cast<std::ptrdiff_t>(next));
      }
    }
    chains.push_back(std::move(chain));
  }
  merged.removeAll();
  for (Owner& chain : chains)
    merged.append(chain.release());
  return Velt::Ok;
}

ErrorStatus VxDb3dProfileData::mergeIntoOne(Owners profiles, Owner& merged)
{
  // A single profile is passed through without a check of its type.
  if (profiles.size() < 2)
  {
    merged = profiles.empty() ? nullptr : std::move(profiles.front());
    return merged ? Velt::Ok : Velt::InvalidInput;
  }
  VxArray<VxDb3dProfileData*> given, made;
  for (const Owner& profile : profiles)
    given.append(profile.get());
  // Plain curves are not joined here, so two or more of them end as separate chains and thus as
  // InvalidInput.
  if (const ErrorStatus status = mergeProfileData(given, true, false, made))
    return status;
  Owners chains(made.begin(), made.end());
  if (chains.size() != 1)
    return Velt::InvalidInput;
  merged = std::move(chains.front());
  merged->m_mergedFrom.removeAll();   // they are deleted with `profiles`
  return Velt::Ok;
}
