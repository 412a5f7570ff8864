// Chooses the faces that a loft continues if it starts or ends on edges of bodies. If an edge lies between two faces, the
// caller's preferred faces decide. Without them it is the side on which a loft without any continuity leaves the edges more
// smoothly.

#include "assocObjectInUse.h"
#include "body/dbImpModelerGeometry.h"
#include "kelSurf.h"
#include "namingKel.h"
#include "surfaces/fromProfiles/profileBodies.h"
#include "surfaces/options/dbImpLoftOptions.h"
#include "surfaces/profiles/dbLoftProfileData.h"
#include "surfaces/profiles/loftProfileSet.h"

#include <algorithm>
#include <array>
#include <utility>

namespace Kel = PersSubentNaming::KELInterface;
using Paths = VxArray<VxDbFullSubentPath>;

namespace {

// Consecutive edges of a profile that belong to one object and either all lie between two faces or all bound only one.
struct Run
{
  VxDbObjectId object;
  bool isBetweenFaces = false;
  std::vector<int> places;   // in the profile
  std::vector<EDGE*> edges;
};

// The loft without continuity, for comparison. It is made when it is first needed.
class TrialLoft
{
public:
  TrialLoft(const LoftProfiles& sections, const LoftProfiles& guides, const VxDbLoftProfileData* path, bool ofSections)
  {
    copyLoftProfileArrays(sections, guides, path, m_profiles.sections, m_profiles.guides, m_profiles.path);
    LoftProfiles& matched = ofSections ? m_profiles.sections : m_profiles.guides;
    for (VxDbLoftProfileData* const end : {matched.first(), matched.last()})
    {
      end->setSubentPathArray(Paths());
      end->setFaceSubentPathArray(Paths());
      end->setContinuity(0);
      end->setBulge(0);
    }
  }

  // Returns the free edges of the loft, transformed into the coordinate system of the block to which the path leads. Empty
  // if the loft fails.
  VxArray<EDGE*> bordersFrom(const VxDbFullSubentPath& path)
  {
    if (!std::exchange(m_isTried, true))
      createLoftedBody(VxDbImpLoftOptions(), m_profiles.sections, m_profiles.guides, m_profiles.path, m_body);
    const VxDbCompoundObjectId place(path.objectIds());
    const BODY* body = m_body.get();
    if (body && !place.isSimple())
    {
      VxGeMatrix3d outward;
      m_views.push_back(copyOf(body));
      const bool isSeen = !place.getTransform(outward) && m_views.back() &&
                          VxModeler::Base::transformBody(m_views.back().get(), outward.inverse());
      body = isSeen ? m_views.back().get() : nullptr;
    }
    std::vector<EDGE*> edges;
    if (body)
      Kel::getAllBodyFacesEdgesVertices(body, nullptr, &edges, nullptr);
    VxArray<EDGE*> borders;
    for (EDGE* const edge : edges)
      if (Kel::isEdgeBoundary(edge))
        borders.append(edge);
    return borders;
  }

private:
  LoftProfileSet m_profiles;
  KelOwner<BODY> m_body;
  std::vector<KelOwner<BODY>> m_views;
  bool m_isTried = false;
};

bool contains(const std::vector<COEDGE*>& coedges, const COEDGE* coedge)
{
  return std::find(coedges.begin(), coedges.end(), coedge) != coedges.end();
}

// Returns the coedge of `next` that lies on the same side of the run as `coedge`, which belongs to `edge`. Goes from face
// to face around the vertex between the two edges. Null if that is not possible.
COEDGE* nextOnSameSide(const EDGE* edge, COEDGE* coedge, const EDGE* next)
{
  constexpr int kMostFaces = 25;
  std::pair<VERTEX*, VERTEX*> ends, nextEnds;
  Kel::getEdgeVertices(edge, nullptr, ends);
  Kel::getEdgeVertices(next, nullptr, nextEnds);
  const auto isEnd = [&](const VERTEX* vertex) { return vertex && (vertex == ends.first || vertex == ends.second); };
  const VERTEX* const shared = isEnd(nextEnds.first)    ? nextEnds.first
                               : isEnd(nextEnds.second) ? nextEnds.second
                                                        : nullptr;
  std::vector<COEDGE*> starting, ending;
  if (edge == next || !shared || !Kel::getAllVertexCoedges(shared, starting, ending))
    return nullptr;
  for (int i = 0; i < kMostFaces && coedge; ++i)
  {
    coedge = contains(starting, coedge) ? Kel::getPrevCoedge(coedge)
             : contains(ending, coedge) ? Kel::getNextCoedge(coedge)
                                        : nullptr;
    const EDGE* const reached = coedge ? Kel::getCoedgeEdge(coedge) : nullptr;
    if (!reached || reached == next)
      return coedge;
    std::vector<FACE*> faces;
    Kel::getAllEdgeFaces(reached, faces);
    const FACE* const here = Kel::getCoedgeFace(coedge);
    const auto beyond = std::find_if(faces.begin(), faces.end(), [here](const FACE* face) { return face != here; });
    coedge = beyond == faces.end() || faces.size() > 2 ? nullptr : Kel::getEdgeCoedgeInFace(reached, *beyond);
  }
  return nullptr;
}

// One side of a run: the coedges of its edges there, and their faces.
struct Side
{
  std::vector<COEDGE*> coedges;
  Paths faces;
};

// False if coedges and faces cannot be found for both sides.
bool findSides(const Run& run, const Paths& paths, std::array<Side, 2>& sides)
{
  std::vector<FACE*> faces;
  Kel::getAllEdgeFaces(run.edges[0], faces);
  for (const int side : {0, 1})
    sides[side].coedges.push_back(Kel::getEdgeCoedgeInFace(run.edges[0], faces[side]));
  for (size_t i = 1; i < run.edges.size(); ++i)
    for (Side& side : sides)
      side.coedges.push_back(side.coedges.back() ? nextOnSameSide(run.edges[i - 1], side.coedges.back(), run.edges[i])
                                                 : nullptr);

  const VxDbAssocObjectInUse object(run.object);
  VxDbImpModelerGeometry* const owner = VxDbImpModelerGeometry::getImpModelerGeometry(object.object());
  if (!owner)
    return false;
  for (size_t i = 0; i < run.edges.size(); ++i)
  {
    if (sides[0].coedges[i] == sides[1].coedges[i])
      return false;
    for (Side& side : sides)
    {
      const FACE* const face = side.coedges[i] ? Kel::getCoedgeFace(side.coedges[i]) : nullptr;
      const VxDbSubentId id = face ? owner->kelSubentId(face) : VxDbSubentId();
      if (id.type() != VxDb::kFaceSubentType)
        return false;
      side.faces.append({paths[run.places[i]].objectIds(), id});
    }
  }
  return true;
}

// Returns the side on which one of the preferred faces lies, or -1 if there is none.
int preferredSide(const std::array<Side, 2>& sides, const Paths& preferred)
{
  for (const VxDbFullSubentPath& face : preferred)
    for (const int side : {0, 1})
      if (std::find(sides[side].faces.begin(), sides[side].faces.end(), face) != sides[side].faces.end())
        return side;
  return -1;
}

int smootherSide(const Run& run, const std::array<Side, 2>& sides, const VxArray<EDGE*>& borders)
{
  double sums[2] = {};
  for (size_t i = 0; i < run.edges.size(); ++i)
  {
    double values[2] = {};
    if (VxModeler::VxApp::compareTakeoffVectors(run.edges[i], sides[0].coedges[i], sides[1].coedges[i], borders,
                                                values[0], values[1]))
      return -1;
    sums[0] += values[0];
    sums[1] += values[1];
  }
  return sums[0] > sums[1] ? 0 : 1;
}

// Divides the edges of a profile into runs. If an edge bounds only one face, enters that into `faces`. False if an edge
// does not exist any more, or if it bounds no face or more than two.
bool findRuns(const VxDbLoftProfileData& profile, std::vector<Run>& runs, Paths& faces)
{
  const Paths& paths = profile.getSubentPathArray();
  for (int i = 0; i < paths.length(); ++i)
  {
    const VxDbAssocObjectInUse object(paths[i].leafId());
    const VxDbEntity* const entity = object.as<VxDbEntity>();
    EDGE* edge = nullptr;
    if (!entity || VxDb3dProfileData::getEdgeFromSubent(entity, paths[i], edge))
      return false;
    std::vector<FACE*> beside;
    Kel::getAllEdgeFaces(edge, beside);
    if (beside.empty() || beside.size() > 2)
      return false;
    if (beside.size() == 1 && faces[i].objectIds().isEmpty())
      faces[i] = {paths[i].objectIds(), VxDbImpModelerGeometry::getImpModelerGeometry(entity)->kelSubentId(beside[0])};
    const bool isBetweenFaces = beside.size() == 2;
    if (runs.empty() || runs.back().isBetweenFaces != isBetweenFaces || runs.back().object != paths[i].leafId())
      runs.push_back({paths[i].leafId(), isBetweenFaces, {}, {}});
    runs.back().places.push_back(i);
    runs.back().edges.push_back(edge);
  }
  // A closed profile may begin in the middle of a run.
  if (runs.size() > 1 && profile.isClosed() && runs.front().object == runs.back().object &&
      runs.front().isBetweenFaces == runs.back().isBetweenFaces)
  {
    const Run& first = runs.front();
    runs.back().places.insert(runs.back().places.end(), first.places.begin(), first.places.end());
    runs.back().edges.insert(runs.back().edges.end(), first.edges.begin(), first.edges.end());
    runs.erase(runs.begin());
  }
  return true;
}

void matchFaces(VxDbLoftProfileData* profile, const Paths& preferred, TrialLoft& trial)
{
  if (!profile || !profile->isEdge())
    return;
  const Paths& paths = profile->getSubentPathArray();
  Paths faces = profile->getFaceSubentPathArray();
  const bool hasFaces = !faces.isEmpty();
  if (hasFaces && (faces.length() != paths.length() || preferred.isEmpty()))
    return;
  faces.setLogicalLength(paths.length());
  std::vector<Run> runs;
  if (!findRuns(*profile, runs, faces) ||
      std::none_of(runs.begin(), runs.end(), [](const Run& run) { return run.isBetweenFaces; }))
    return;
  for (const Run& run : runs)
  {
    if (!run.isBetweenFaces)
      continue;
    std::array<Side, 2> sides;
    if (!findSides(run, paths, sides))
      return;
    int chosen = preferredSide(sides, preferred);
    if (chosen < 0 && hasFaces)
      continue;
    if (chosen < 0)
      if (const VxArray<EDGE*> borders = trial.bordersFrom(paths[run.places[0]]); !borders.isEmpty())
        chosen = smootherSide(run, sides, borders);
    if (chosen < 0)
      return;
    for (size_t i = 0; i < run.places.size(); ++i)
      faces[run.places[i]] = sides[chosen].faces[static_cast<int>(i)];
  }
  profile->setFaceSubentPathArray(faces);
}

}   // namespace

void VxDbLoftProfileData::setProfileFaceSubents(const VxArray<VxDbLoftProfileData*>& sections,
                                                const VxArray<VxDbLoftProfileData*>& guides,
                                                const VxDbLoftProfileData* path, bool ofSections,
                                                const Paths& startFaces, const Paths& endFaces)
{
  const LoftProfiles& matched = ofSections ? sections : guides;
  if (matched.length() < 2 || !matched.first() || !matched.last())
    return;
  TrialLoft trial(sections, guides, path, ofSections);
  matchFaces(matched.first(), startFaces, trial);
  matchFaces(matched.last(), endFaces, trial);
}
