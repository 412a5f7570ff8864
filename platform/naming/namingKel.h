// namingKel.h
//
// Names faces, edges and vertices of kernel bodies after a modelling operation, and finds the entities again for which a persistent
// id stands, however often the body was rebuilt.
//
// Every face has names. An edge or vertex between faces has none and is identified by the faces around it. Only a few have names of
// their own: an edge with fewer than two faces, an edge between two pieces of one face, and a vertex without edges. Names say how
// an entity was made and not where it lies, so they survive a change of size. They are not unique: the parts of a split entity all
// keep its names, and a merged entity has those of all its parents.
//
// The kernel must be loaded, which is always so if there is a body. Unsuitable input causes no failure, but less specific names.
//
// Parameters without a name are ignored. They are there because callers of the host pass them.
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

// An entity is found by its own names or by those of the faces around it. If it was the only one of its kind with this identity,
// all entities that have the identity now are pieces of it. Otherwise the names of entities further out distinguish it from the
// others. If these are equal as well, its rank among the others decides.
namespace SolidPersSubentManager {

inline void registerClasses(PersSubentManager*)
{}   // nothing to register: the kernel stores names itself

// Returns a new id at every call; 0 if neither the entity nor what lies around it has names. `fromOtherDatabase`: the steps on the
// body belong to another drawing's manager.
uint32_t createNewPersSubent(PersSubentManager* manager, const BODY* body, const ENTITY* entity, bool fromOtherDatabase,
                             int = 0);

// Returns the entities of the body that the id stands for, in body order: several after a split, none if it is gone.
void getEntitiesFromPersSubentId(PersSubentManager* manager, uint32_t id, const BODY* body, IsToBeHandedCallback*,
                                 std::vector<ENTITY*>& entities);
// Finds an entity again in another state of its body. Many entities in one call cost little more than a single one.
void findEntitiesInOtherBody(const ENTITY* entity, const BODY* other, std::vector<ENTITY*>& entities);
std::vector<std::vector<ENTITY*>> findEntitiesInOtherBody(const std::vector<const ENTITY*>& entities,
                                                          const BODY* other);

// Returns the steps in the names of an entity, each once. With `around`, those of the faces around an edge or vertex are included.
void getStepIdsFromEntity(const ENTITY* entity, bool around, std::vector<uint32_t>& steps);
void findEntitiesWithStepId(const BODY* body, uint32_t step, bool around, std::vector<ENTITY*>& entities);

// Gives the body names as if this step had made it, in addition to the names it has. If the step is 0, a new one is created.
void convertToPrimitive(PersSubentManager* manager, BODY* body, uint32_t step);

bool isValidBody(const PersSubentManager* manager, const BODY* body);   // every step on it was issued by this manager

}   // namespace SolidPersSubentManager

// --- naming what an operation made ---

// After each of these calls every entity that needs a name has one. `caps` is null or holds the two end faces, at the profile and
// opposite, each of which may be null; they override what the kernel reports.
//
// Profile edges are numbered in the order of getProfileEdgesFromProfileBody. `ids` may replace these numbers by a round of other
// ones: one for each edge. Further rounds may follow it: first more numbers for edges that were joined from several, then two
// rounds for the corners at which the edges begin and end (kProfileCorner). `pathIds` has such numbers for each piece of a sweep's
// path.
namespace SolidReevaluate {

// Names a body that was just built or, with `addToNamed`, one that was edited directly and keeps the names it has.
void reevaluatePrimitive(PersSubentManager*, uint32_t step, bool addToNamed, BODY* body);
void reevaluateExtrude(PersSubentManager* manager, uint32_t step, BODY* body, bool, FACE* const* caps,
                       const std::vector<EDGE*>& profile, const std::vector<uint32_t>& ids);
void reevaluateRevolve(PersSubentManager* manager, uint32_t step, BODY* body, bool, bool, const double[3],
                       FACE* const* caps, const std::vector<EDGE*>& profile, const std::vector<uint32_t>& ids);
void reevaluateSweep(PersSubentManager* manager, uint32_t step, BODY* body, bool, bool, FACE* const* caps,
                     const std::vector<EDGE*>& profile, const std::vector<bool>&, const std::vector<uint32_t>& ids,
                     const std::vector<std::vector<uint32_t>>& pathIds, const BODY*);
// The lists have one item for each section. The edges of the first section name the sides.
void reevaluateLoft(PersSubentManager* manager, uint32_t step, BODY* body, bool, bool, bool, FACE* const* caps,
                    const std::vector<std::vector<EDGE*>>& profiles, const std::vector<std::vector<bool>>&,
                    const std::vector<std::vector<uint32_t>>& ids);
void reevaluateTweak(PersSubentManager*, uint32_t step, BODY* body);   // moved faces keep their names

// To be called before and after edges of a body are filleted or chamfered. The name of the face that replaces an edge does not
// depend on the other edges that are blended in the same step.
void preReevaluateBlend(PersSubentManager* manager, uint32_t step, VxDbKel::BlendAnnotations* annotations);
void reevaluateBlend(PersSubentManager* manager, uint32_t step, VxDbKel::BlendAnnotations* annotations);

}   // namespace SolidReevaluate

// Result of tracking an offset. It is empty, because the kernel keeps the sources of the new faces on the body.
struct AnnotationData;
void deleteAnnotationData(AnnotationData*& data);

// If passed to the kernel's offsetSheet, makes it record on the result from which entities the faces come.
class OffsetAnnoCallback : public VxModeler::Anno::PointerTrackerOffset
{
public:
  explicit OffsetAnnoCallback(int);
  ~OffsetAnnoCallback();
  OffsetAnnoCallback(const OffsetAnnoCallback&) = delete;
  OffsetAnnoCallback& operator=(const OffsetAnnoCallback&) = delete;

  AnnotationData* releaseAnnotationData();   // to be deleted by the caller

private:
  AnnotationData* m_data;
};

namespace SurfaceReevaluate {

void reevaluateNetwork(PersSubentManager*, uint32_t step, BODY* body, COEDGE* firstBorder);
// Names the borders that a trim has made. `faces` has for each cut edge the face that cut it, whose names become part of the name.
// A border that was cut by a curve has the profile edge numbers of the curve instead (getProfileEdgeIndexAttribName).
void reevaluateTrim(PersSubentManager* manager, uint32_t step, BODY* body, const std::vector<EDGE*>& cutEdges,
                    const std::vector<std::vector<FACE*>>& faces);
// The inputs that were trimmed get names for their new borders.
void reevaluateFilletChamfer(PersSubentManager*, uint32_t step, BODY* body, const std::vector<BODY*>& inputs,
                             const std::vector<bool>& trimmed);
// `before`: positions of the edges before the extension. A new border is named after the nearest edge that is gone.
void reevaluateExtend(PersSubentManager*, uint32_t step, BODY* body, const std::vector<EdgeStartMidEndPublic>& before);
void reevaluateOffset(PersSubentManager* manager, uint32_t step, const std::vector<BODY*>& bodies, AnnotationData*);
// Names each border by the input on which it lies: an edge or a wire body. If the edges of a wire have profile edge numbers
// (getProfileEdgeIndexAttribName), these tell its borders apart. Inputs may be null.
void reevaluateFromEdges(PersSubentManager*, uint32_t step, BODY* body, const std::vector<ENTITY*>& inputs);

}   // namespace SurfaceReevaluate

namespace SolidReevaluateUtils {

// True if all faces have names, and all edges and vertices that need names of their own.
bool doesBodyHaveMandatoryExplicitIds(const BODY* body, bool = true);
// Names the entities without any name by their order in the body.
void assignMandatoryExplicitIdsToEntitiesWithoutAny(BODY* body, uint32_t step, bool = true, bool = false,
                                                    const std::set<uint32_t>* = nullptr, bool = false, bool = false,
                                                    const std::set<EDGE*>* = nullptr,
                                                    const std::vector<EDGE*>* = nullptr, bool = true);
void assignGivenExplicitIdsToEntitiesWithoutAny(BODY* body, const ExplicitId& faces, const ExplicitId& others);

// Returns for each edge of `profile` the number of the edge of `first` that the matrix moves onto it, or its own number if there is
// none. The matrix is indexed by row, then column.
void generateProfileEdgesIds(const BODY* first, const BODY* profile, const double matrix[4][4],
                             std::vector<uint32_t>& ids);

}   // namespace SolidReevaluateUtils

// --- copies ---

class SolidCloner : public IdCloner
{
public:
  using IdCloner::IdCloner;

  // Replaces the steps in the names on the body by their clones. A second call changes nothing.
  void remapStepIdsInClonedBody(BODY* body) override;
};

// --- a thin view of the kernel's topology ---

// Lists are emptied first, unless stated otherwise, and are in the order of the body.
namespace KELInterface {

// Each list may be null. Edges include those of wires.
void getAllBodyFacesEdgesVertices(const BODY* body, std::vector<FACE*>* faces, std::vector<EDGE*>* edges,
                                  std::vector<VERTEX*>* vertices, bool = false);
void getAllBodyWireEdges(const BODY* body, std::vector<EDGE*>& edges);   // of wires only
ENTITY* getCorrespondingEntityInBodyCopy(const ENTITY* entity, const BODY* copy);

// The edges of a profile in the order in which sweeps number them: wire by wire, then the loops of the faces, outer
// ones first. A flag tells whether the edge runs against its wire or loop.
void getProfileEdgesFromProfileBody(const BODY* profile, std::vector<EDGE*>& edges, std::vector<bool>& reversed);
// Returns the name of the kernel's integer attribute that carries the number of a profile edge to the swept body.
const char* getProfileEdgeIndexAttribName();

BODY* getOwningBody(const ENTITY* entity);   // null if it belongs to no body
EDGE* castToEdge(const ENTITY* entity);      // null for any other kind of entity
VERTEX* castToVertex(const ENTITY* entity);
ENTITY* castToEntity(const ENTITY* entity);

// Returns the start and the end of the edge: along the edge itself or, if a face is given, along its coedge there. Null for a
// closed edge without vertex.
void getEdgeVertices(const EDGE* edge, const FACE* face, std::pair<VERTEX*, VERTEX*>& ends);
void getEdgeStartMidEnd(const EDGE* edge, EdgeStartMidEndPublic& place);

void getAllFaceLoops(const FACE* face, std::vector<LOOP*>& loops);   // outer ones first
void getAllFaceEdges(const FACE* face, std::vector<EDGE*>& edges);
void getAllLoopEdges(const LOOP* loop, std::vector<EDGE*>& edges, bool = false);
void getAllEdgeFaces(const EDGE* edge, std::vector<FACE*>& faces);   // each once
COEDGE* getEdgeCoedgeInFace(const EDGE* edge, const FACE* face);
FACE* getCoedgeFace(const COEDGE* coedge);
EDGE* getCoedgeEdge(const COEDGE* coedge);
COEDGE* getNextCoedge(const COEDGE* coedge);
COEDGE* getPrevCoedge(const COEDGE* coedge);

// True if only one face ends at the edge; and that face, or null.
bool isEdgeBoundary(const EDGE* edge);
FACE* getBoundaryEdgeFace(const EDGE* edge);

// Returns each face once. `enclosed` returns whether the faces surround the vertex completely.
void getAllVertexFaces(const VERTEX* vertex, std::vector<FACE*>& faces, bool& enclosed);
// Returns the coedges of faces that start and end at the vertex. False if there are none.
bool getAllVertexCoedges(const VERTEX* vertex, std::vector<COEDGE*>& starting, std::vector<COEDGE*>& ending);

// Appends the step of every name on the body, face by face, then edges, then vertices; as often as it occurs.
void getAllStepIdsFromBody(const BODY* body, std::vector<uint32_t>& steps);
bool doesBodyHaveSomeExplicitIds(const BODY* body);
void removeAllExplicitIdsFromBody(BODY* body);
void getExplicitIdsFromEntity(const ENTITY* entity, ExplicitIds& names, bool = false);

}   // namespace KELInterface
}   // namespace PersSubentNaming
