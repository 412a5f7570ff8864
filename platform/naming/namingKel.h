// namingKel.h
//
// Names on the faces, edges and vertices of kernel bodies: giving them after a modelling operation, and finding the
// entities again that a persistent id stands for, however often the body was rebuilt.
//
// Every face carries names. An edge or vertex between faces carries none and is known by the faces around it. Only free
// entities have names of their own: an edge that fewer than two faces share, a vertex without edges. Names say how an
// entity came to be and not where it lies, so they survive a change of size. They are not unique: the parts of a split
// entity all keep its names, a merged one has those of all its parents.
//
// Whoever calls this has a body and therefore a kernel. Unsuitable input never fails: it leads to plainer names.
#pragma once

#include "kelTypes.h"
#include "namingCore.h"

#include <set>
#include <utility>
#include <vector>

namespace VxDbKel {
class BlendAnnotations;
}

namespace PersSubentNaming {

struct EdgeStartMidEndPublic
{
  double start[3], mid[3], end[3];
};

// --- finding entities ---

// An entity is found by its names, or by those of the faces around it. When it was the only one of its kind with this
// identity, everything that has the identity now is a part of it. Otherwise the neighbours further out tell it from the
// others, and what they cannot tell apart is counted off.
namespace SolidPersSubentManager {

inline void registerClasses(PersSubentManager*)
{}   // the kernel knows names by itself

// A new id at every call; 0 when the entity has no name. `fromOtherDatabase`: the body's steps belong to another manager.
uint32_t createNewPersSubent(PersSubentManager*, const BODY*, const ENTITY*, bool fromOtherDatabase, int = 0);

// What the id stands for in this body, in body order: several after a split, nothing when it is gone.
void getEntitiesFromPersSubentId(PersSubentManager*, uint32_t id, const BODY*, IsToBeHandedCallback*,
                                 std::vector<ENTITY*>& entities);
// What has the same name as an entity of another state of the body. Of many, all at once costs little more than of one.
void findEntitiesInOtherBody(const ENTITY*, const BODY* other, std::vector<ENTITY*>& entities);
std::vector<std::vector<ENTITY*>> findEntitiesInOtherBody(const std::vector<const ENTITY*>&, const BODY* other);

// The steps in an entity's own names, each once; `around` adds for an edge or vertex those of the faces around it.
void getStepIdsFromEntity(const ENTITY*, bool around, std::vector<uint32_t>& steps);
void findEntitiesWithStepId(const BODY*, uint32_t step, bool around, std::vector<ENTITY*>& entities);

// Names the body as one made by this step, in addition to the names it has. Step 0 takes a new one.
void convertToPrimitive(PersSubentManager*, BODY*, uint32_t step);

bool isValidBody(const PersSubentManager*, const BODY*);   // every step on it was issued by this manager

}   // namespace SolidPersSubentManager

// --- naming what an operation made ---

// After each of these the body is fully named. `caps` is null, or the two end faces at the profile and opposite, each of
// which may be null; they count more than what the kernel says. Profile edges are numbered in the order of
// getProfileEdgesFromProfileBody, and `ids`, where given, replace these numbers. As many again give further names to edges
// that have come from several, or are those of their corners (kProfileCorner). Of a sweep, `pathIds` has such numbers for
// each piece of the path.
namespace SolidReevaluate {

// A body that was just built; or, with `addToNamed`, one that was changed by hand and keeps the names it has.
void reevaluatePrimitive(PersSubentManager*, uint32_t step, bool addToNamed, BODY*);
void reevaluateExtrude(PersSubentManager*, uint32_t step, BODY*, bool, FACE* const* caps,
                       const std::vector<EDGE*>& profile, const std::vector<uint32_t>& ids);
void reevaluateRevolve(PersSubentManager*, uint32_t step, BODY*, bool, bool fullTurn, const double axis[3],
                       FACE* const* caps, const std::vector<EDGE*>& profile, const std::vector<uint32_t>& ids);
void reevaluateSweep(PersSubentManager*, uint32_t step, BODY*, bool, bool, FACE* const* caps,
                     const std::vector<EDGE*>& profile, const std::vector<bool>& reversed,
                     const std::vector<uint32_t>& ids, const std::vector<std::vector<uint32_t>>& pathIds, const BODY*);
// The lists go by section; the first one's edges name the sides.
void reevaluateLoft(PersSubentManager*, uint32_t step, BODY*, bool, bool closed, bool ruled, FACE* const* caps,
                    const std::vector<std::vector<EDGE*>>& profiles, const std::vector<std::vector<bool>>& reversed,
                    const std::vector<std::vector<uint32_t>>& ids);
void reevaluateTweak(PersSubentManager*, uint32_t step, BODY*);   // moved faces keep their names

// Before and after edges of a body are rounded or bevelled. The face of an edge has the same name whatever other edges
// take part.
void preReevaluateBlend(PersSubentManager*, uint32_t step, VxDbKel::BlendAnnotations*);
void reevaluateBlend(PersSubentManager*, uint32_t step, VxDbKel::BlendAnnotations*);

}   // namespace SolidReevaluate

// The annotations of an offset. Where its faces come from is told by the bodies themselves.
struct AnnotationData;
void deleteAnnotationData(AnnotationData*&);

// Given to the kernel's offsetSheet, it makes the result remember its sources.
class OffsetAnnoCallback : public VxModeler::Anno::PointerTrackerOffset
{
public:
  explicit OffsetAnnoCallback(int);
  ~OffsetAnnoCallback();
  OffsetAnnoCallback(const OffsetAnnoCallback&) = delete;
  OffsetAnnoCallback& operator=(const OffsetAnnoCallback&) = delete;

  AnnotationData* releaseAnnotationData();   // the caller's

private:
  AnnotationData* m_data;
};

namespace SurfaceReevaluate {

void reevaluateNetwork(PersSubentManager*, uint32_t step, BODY*, COEDGE* firstBorder);
// `faces`: for each cut edge the face that has made it, which names it. One that a curve has made bears the numbers of the
// curve's edge there as profiles have them.
void reevaluateTrim(PersSubentManager*, uint32_t step, BODY*, const std::vector<EDGE*>& cutEdges,
                    const std::vector<std::vector<FACE*>>& faces);
// The inputs that were trimmed get names for their new borders.
void reevaluateFilletChamfer(PersSubentManager*, uint32_t step, BODY*, const std::vector<BODY*>& inputs,
                             const std::vector<bool>& trimmed);
// `before`: the edges as they were. A new border takes over from the nearest one that is gone.
void reevaluateExtend(PersSubentManager*, uint32_t step, BODY*, const std::vector<EdgeStartMidEndPublic>& before);
void reevaluateOffset(PersSubentManager*, uint32_t step, const std::vector<BODY*>&, AnnotationData*);
// Borders are named by the input, an edge or a wire body, on which they lie. Where the edges of a wire bear numbers as
// profiles have them, these tell its borders apart. Inputs may be null.
void reevaluateFromEdges(PersSubentManager*, uint32_t step, BODY*, const std::vector<ENTITY*>& inputs);

}   // namespace SurfaceReevaluate

namespace SolidReevaluateUtils {

// Whether all faces and free entities have names.
bool doesBodyHaveMandatoryExplicitIds(const BODY*, bool = true);
// Names those without any by their order.
void assignMandatoryExplicitIdsToEntitiesWithoutAny(BODY*, uint32_t step, bool = true, bool = false,
                                                    const std::set<uint32_t>* = nullptr, bool = false, bool = false,
                                                    const std::set<EDGE*>* = nullptr,
                                                    const std::vector<EDGE*>* = nullptr, bool = true);
void assignGivenExplicitIdsToEntitiesWithoutAny(BODY*, const ExplicitId& faces, const ExplicitId& others);

// For each edge of the profile the number of that edge of `first` which the matrix (rows first) puts onto it; its own
// number when there is none.
void generateProfileEdgesIds(const BODY* first, const BODY* profile, const double matrix[4][4],
                             std::vector<uint32_t>& ids);

}   // namespace SolidReevaluateUtils

// --- copies ---

class SolidCloner : public IdCloner
{
public:
  using IdCloner::IdCloner;

  // Puts the clones in the place of the steps on the body. A second call changes nothing.
  void remapStepIdsInClonedBody(BODY*) override;
};

// --- a thin view of the kernel's topology ---

// Lists are emptied first unless it says otherwise, and follow body order.
namespace KELInterface {

// Each list may be null. Edges include those of wires.
void getAllBodyFacesEdgesVertices(const BODY*, std::vector<FACE*>*, std::vector<EDGE*>*, std::vector<VERTEX*>*,
                                  bool = false);
void getAllBodyWireEdges(const BODY*, std::vector<EDGE*>&);   // of wires only
ENTITY* getCorrespondingEntityInBodyCopy(const ENTITY*, const BODY* copy);

// The edges of a profile in the order in which sweeps number them: wire by wire, then the loops of the faces, outer
// ones first. A flag tells whether the edge runs against its wire or loop.
void getProfileEdgesFromProfileBody(const BODY* profile, std::vector<EDGE*>& edges, std::vector<bool>& reversed);
// The kernel's integer attribute that carries such a number to the body swept from the profile.
const char* getProfileEdgeIndexAttribName();

BODY* getOwningBody(const ENTITY*);   // null for a loose piece
EDGE* castToEdge(const ENTITY*);      // null for another kind
VERTEX* castToVertex(const ENTITY*);
ENTITY* castToEntity(const ENTITY*);

// By the edge's own direction, or as it runs around the face. Null on a closed edge without vertex.
void getEdgeVertices(const EDGE*, const FACE*, std::pair<VERTEX*, VERTEX*>&);
void getEdgeStartMidEnd(const EDGE*, EdgeStartMidEndPublic&);

void getAllFaceLoops(const FACE*, std::vector<LOOP*>&);   // outer ones first
void getAllFaceEdges(const FACE*, std::vector<EDGE*>&);
void getAllLoopEdges(const LOOP*, std::vector<EDGE*>&, bool = false);
void getAllEdgeFaces(const EDGE*, std::vector<FACE*>&);   // each once
COEDGE* getEdgeCoedgeInFace(const EDGE*, const FACE*);
FACE* getCoedgeFace(const COEDGE*);
EDGE* getCoedgeEdge(const COEDGE*);
COEDGE* getNextCoedge(const COEDGE*);
COEDGE* getPrevCoedge(const COEDGE*);

// Whether only one face ends at the edge, and which.
bool isEdgeBoundary(const EDGE*);
FACE* getBoundaryEdgeFace(const EDGE*);

// Each face once. enclosed: the faces go all the way round.
void getAllVertexFaces(const VERTEX*, std::vector<FACE*>& faces, bool& enclosed);
// Of faces; false when there are none.
bool getAllVertexCoedges(const VERTEX*, std::vector<COEDGE*>& starting, std::vector<COEDGE*>& ending);

// Appends the step of every name on the body, face by face, then edges, then vertices; as often as it occurs.
void getAllStepIdsFromBody(const BODY*, std::vector<uint32_t>& steps);
bool doesBodyHaveSomeExplicitIds(const BODY*);
void removeAllExplicitIdsFromBody(BODY*);
void getExplicitIdsFromEntity(const ENTITY*, ExplicitIds&, bool = false);

}   // namespace KELInterface
}   // namespace PersSubentNaming
