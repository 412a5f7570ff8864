// dbAssocPersSubentManager.h
//
// The naming manager of a drawing. By its names, faces, edges and vertices are found again after their body was rebuilt. It is
// created when it is first needed.
//
// It creates two kinds of ids. A step id stands for one modelling operation, and is a part of the names of everything that the
// operation has made. A persistent id stands for one face, edge or vertex, and is stored by other objects to refer to that part.
// Objects store the ids that they use as extended data or among their own data. When a drawing is opened, all purgeable ids that no
// object reports are removed.
//
// While associative persistence is off, there is no manager, and all functions behave as if nothing had a name.
#pragma once

#include "assocClass.h"
#include "dbObject.h"
#include "vxArray.h"
#include "vxString.h"

class BODY;
class COEDGE;
class EDGE;
class ENTITY;
class FACE;
class VxDbAssocPersSubentManagerCloner;
class VxDbAuditInfo;
class VxDbDwgFiler;
class VxDbDxfFiler;
class VxDbEntity;
class VxDbFields;
class VxDbImpAssocPersSubentManager;
struct resbuf;
namespace PersSubentNaming {
struct AnnotationData;
}
namespace VxDbKel {
class BlendAnnotations;
}

// A name of a face, edge or vertex: the step that made it, and two numbers that tell it from the other parts of this step.
struct VxDbAssocPersSubentManagerKelAttrib
{
  UInt32 stepId = 0, a = 0, b = 0;
};

struct KelEntityStepIds
{
  ENTITY* entity = nullptr;
  VxArray<UInt32> stepIds;
};

struct EdgeStartMidEnd
{
  VxGePoint3d start, mid, end;
};

class QUARNET_API VxDbAssocPersSubentManager : public VxDbObject
{
  QUARNET_ASSOC_CLASS(VxDbAssocPersSubentManager, VxDbObject, VxDbImpAssocPersSubentManager)
public:
  // --- the manager of a drawing. An empty key is the usual one.

  static VxDbObjectId getInstanceFromDatabase(VxDbDatabase* database, bool createIfNotFound,
                                              const VxString& key = VxString());
  static VxDbObjectId getInstanceFromObject(const VxDbObjectId& object, bool createIfNotFound,
                                            const VxString& key = VxString());
  static bool hasManager(const VxDbDatabase* database);   // also true if there is only the manager of earlier releases

  enum Status : UInt32 { kOff = 0, kNoNewIds = 1, kFull = 2 };
  UInt32 status() const;
  void setStatus(UInt32 status);

  // --- ids. A new one is 0 unless the status is full.

  UInt32 createNewStep(bool purgeable);
  // If the owner's body has no names yet, it gets them first. This may rebuild the body; `body` and `entity` are then the new ones.
  UInt32 createNewPersSubent(BODY*& body, ENTITY*& entity, VxDbEntity* owner, bool purgeable);
  // Does nothing while objects are being copied, or if a long transaction still needs the step. Names on bodies stay.
  void deleteStep(UInt32 id);
  void deletePersSubent(UInt32 id) { deleteStep(id); }
  void makeIdPurgeable(UInt32 id, bool purgeable);
  bool isIdPurgeable(UInt32 id) const;
  void reportSolidId(UInt32 stepId);   // the step belongs to the history of a solid
  bool isSolidId(UInt32 stepId) const;
  void insureStepIdExists(UInt32 stepId);
  void insureStepIdsInBodyExist(const BODY* body);
  bool isGeneratedId(UInt32 id) const;
  bool isValidStep(UInt32 id) const;   // like the next function, true for 0
  bool isValidPersSubent(UInt32 id) const;
  Velt::ErrorStatus auditStep(UInt32 id, VxDbAuditInfo* info) const;
  Velt::ErrorStatus auditPersSubent(UInt32 id, VxDbAuditInfo* info) const;
  Velt::ErrorStatus auditBody(const BODY* body, VxDbAuditInfo* info) const;

  // --- names for the result of an operation. Call these functions right after the operation (namingKel.h describes the arguments).
  // `caps` is null or an array of two faces, each of which may be null.

  void reevaluatePrimitive(UInt32 stepId, bool addToNamed, BODY* body);
  void preReevaluateBlend(UInt32 stepId, VxDbKel::BlendAnnotations* annotations);
  void reevaluateBlend(UInt32 stepId, VxDbKel::BlendAnnotations* annotations);
  void reevaluateTweak(UInt32 stepId, BODY* body);
  void reevaluateExtrude(UInt32 stepId, BODY* body, bool flag, FACE* const* caps, const VxArray<EDGE*>& profileEdges,
                         const VxArray<UInt32>& profileEdgeIds);
  void reevaluateRevolve(UInt32 stepId, BODY* body, bool flag, bool kFullTurn, const VxGeVector3d& axis,
                         FACE* const* caps, const VxArray<EDGE*>& profileEdges, const VxArray<UInt32>& profileEdgeIds);
  void reevaluateSweep(UInt32 stepId, BODY* body, bool flag, bool otherFlag, FACE* const* caps,
                       const VxArray<EDGE*>& profileEdges, const VxArray<bool>& reversed,
                       const VxArray<UInt32>& profileEdgeIds, const VxArray<VxArray<UInt32>>& idLists,
                       const BODY* other);
  void reevaluateLoft(UInt32 stepId, BODY* body, bool flag, bool closed, bool ruled, FACE* const* caps,
                      const VxArray<VxArray<EDGE*>>& profileEdges, const VxArray<VxArray<bool>>& reversed,
                      const VxArray<VxArray<UInt32>>& profileEdgeIds);
  void reevaluateNetworkSurface(UInt32 stepId, BODY* body, COEDGE* firstBorder);
  void reevaluateSurfaceTrim(UInt32 stepId, BODY* body, const VxArray<EDGE*>& cutEdges,
                             const VxArray<VxArray<FACE*>>& faces);
  void reevaluateSurfaceFilletChamfer(UInt32 stepId, BODY* body, const VxArray<BODY*>& inputs,
                                      const VxArray<bool>& trimmed);
  void reevaluateSurfaceExtend(UInt32 stepId, BODY* body, const VxArray<EdgeStartMidEnd>& edgesBefore);
  void reevaluateOffset(UInt32 stepId, const VxArray<BODY*>& bodies, PersSubentNaming::AnnotationData* annotations);
  void reevaluateSurfaceFromEdges(UInt32 stepId, BODY* body, const VxArray<ENTITY*>& edges);
  void convertToPrimitive(BODY* body, UInt32 stepId);   // creates a new step if the id is 0
  // Switches the mirrored mark of the given steps: either of those that belong to solids' histories, or of all others.
  void mirrorStepIds(const VxArray<UInt32>& stepIds, bool ofSolids);
  // Tells that the arcs of a mirrored step keep their directions, because only its body was mirrored, and not the profile from
  // which it is built. For drawings that were saved before the two cases were distinguished.
  void noteUnmirroredProfile(UInt32 stepId);

  // Returns the parts for which a persistent id stands now: several after a split, none if the part no longer exists.
  void getEntitiesFromPersSubentId(UInt32 id, const BODY* body, VxDbEntity* owner, VxArray<ENTITY*>& entities);
  // Returns the edges in the order in which the functions above number them, and for each edge whether it runs against its wire.
  void getProfileEdgesFromProfileBody(const BODY* profile, VxArray<EDGE*>& edges, VxArray<bool>& reversed) const;
  // True if the entity is an arc and the matrix mirrors it. `ids` then returns the id for this profile edge.
  static bool generateProfileEdgeIdForMirroredArc(const VxGeMatrix3d& matrix, const VxDbEntity* entity,
                                                  VxArray<UInt32>& ids);

  // --- names on bodies (dbAssocPersSubentManagerBodies.cpp)

  // Names all parts of the body that need a name and have none. If the owner is a solid, surface, region or body, its own body is
  // named instead of the given one.
  static void assignMandatoryPersSubentNamingDataToEntitiesWithoutAny(BODY* body, const VxDbObjectId& owner,
                                                                      UInt32 stepId, bool flag);
  static void assignGivenPersSubentNamingDataToEntitiesWithoutAny(BODY* body, UInt32 stepId, UInt32 a1, UInt32 a2,
                                                                  UInt32 b1, UInt32 b2);
  // Names the parts of a body that an action uses. They get a new step, whose id is kept by `user`.
  static void insureBodyHasMandatoryPersSubentNamingData(BODY* body, const VxDbObjectId& owner,
                                                         const VxDbObjectId& user);
  // Names the parts of an entity's body under the entity's own step. With addImpliedAction, the entity also gets the actions that
  // it needs.
  static Velt::ErrorStatus insureBodyHasMandatoryPersSubentNamingData(VxDbDatabase* database, VxDbEntity* entity,
                                                                      bool addImpliedAction);
  static bool doesBodyHaveSomePersSubentNamingData(const BODY* body);
  static bool doesBodyHaveAllMandatoryPersSubentNamingData(const BODY* body);
  static void removePersSubentNamingDataFromBody(BODY* body);
  static void registerCustomAttribs();

  // `around` adds for an edge or vertex the steps of the faces around it.
  static void getStepIdsFromEntity(const ENTITY* entity, bool around, VxArray<UInt32>& ids);
  static void getStepIdsFromEntities(const BODY* body, bool around, VxArray<KelEntityStepIds>* faces,
                                     VxArray<KelEntityStepIds>* edges, VxArray<KelEntityStepIds>* vertices);
  static void findEntitiesWithStepId(const BODY* body, UInt32 stepId, bool around, VxArray<ENTITY*>& entities);
  static void findEntitiesInOtherBody(const ENTITY* entity, const BODY* other, VxArray<ENTITY*>& entities);
  static void getEdgeStartMidEndPoints(BODY* body, VxArray<EdgeStartMidEnd>& points);
  static void deleteAnnotationData(PersSubentNaming::AnnotationData*& annotations);

  static bool isMultipleEdgeProfile(const BODY* profile);
  // Returns for each edge of `profile` the number of the edge of `first` that the matrix moves onto it.
  static Velt::ErrorStatus generateProfileEdgesIds(BODY* first, BODY* profile, const VxGeMatrix3d& matrix,
                                                   VxArray<UInt32>& ids);
  // Appends a new wire body for each curve, which belongs to the caller. Null if the curve cannot be converted.
  static void makeWireBodyArrayFromVxDbEntityArray(const VxArray<VxDbEntity*>& curves, VxArray<ENTITY*>& wires);
  static void makeWireBodyArrayFromVxDbEntityArray(const VxArray<VxDbObjectId>& curves, VxArray<ENTITY*>& wires);

  // --- ids on objects, as extended data (dbAssocPersSubentManagerObjects.cpp). An empty application is the usual one.

  static Velt::ErrorStatus setUsedIdsToObject(VxDbObject* object, const VxArray<UInt32>& ids,
                                              const VxString& application);
  static Velt::ErrorStatus addUsedIdToObject(VxDbObject* object, UInt32 id, const VxString& application);
  static Velt::ErrorStatus removeUsedIdFromObject(VxDbObject* object, UInt32 id, const VxString& application);
  static Velt::ErrorStatus getUsedIdsAtObject(const VxDbObject* object, VxArray<UInt32>& ids,
                                              const VxString& application);
  // Returns the step that made the object, 0 if there is none. To create a step, the object must be open for write.
  static UInt32 getStepIdForObject(VxDbObject* object, bool create, bool purgeable);
  static Velt::ErrorStatus removeStepIdFromObject(VxDbObject* object);   // the step itself stays
  static Velt::ErrorStatus collectPersStepIdsFromObjectAndItsActions(const VxDbObjectId& object, VxArray<UInt32>& ids);

  static Velt::ErrorStatus cloneUsedIdsAtObject(VxDbObject* object, VxDbAssocPersSubentManagerCloner* cloner,
                                                const VxString& application);
  static Velt::ErrorStatus cloneStepIdAtObject(VxDbObject* object, VxDbAssocPersSubentManagerCloner* cloner);

  // --- after objects were copied. Cloners are kept on request, for callers that later have to refer to the copies.

  static bool keepPreviouslyUsedCloners();
  static VxArray<VxDbAssocPersSubentManagerCloner*> getPreviouslyUsedCloners();
  // Switches the keeping of cloners on or off. Of the present cloners only keepThese stay; with deleteOthers, the others are
  // deleted.
  static void setKeepClonersForFutureUse(bool keep, bool deleteOthers,
                                         const VxArray<VxDbAssocPersSubentManagerCloner*>* keepThese);
  // Makes the persistent id refer to the copy from now on. Only for copies within a drawing.
  static Velt::ErrorStatus remapPersSubentIdToReferToClones(UInt32 id, const VxDbAssocPersSubentManagerCloner* cloner);

  // --- ids while a drawing is opened (dbAssocFileReadPersIdsCollector.h). An object that files an id must read it with readId, or
  // report it afterwards: ids that are not reported are removed.

  static UInt32 readId(VxDbDatabase* database, VxDbDwgFiler* filer);
  static UInt32 readId(VxDbDatabase* database, VxDbDxfFiler* filer, const resbuf* group = nullptr);
  static Velt::ErrorStatus writeId(VxDbDwgFiler* filer, UInt32 id);
  static Velt::ErrorStatus writeId(VxDbDxfFiler* filer, short groupCode, UInt32 id);
  static void notifyAboutReadId(VxDbDatabase* database, VxDbDwgFiler* filer, UInt32 id);
  static void notifyAboutReadId(VxDbDatabase* database, VxDbDxfFiler* filer, UInt32 id);
  static void notifyAboutReadId(VxDbDatabase* database, const VxDbFields& fields, UInt32 id);
  static void addToFileReadIdCollector(VxDbDatabase* database, UInt32 id);
  static void notifyAboutObjectWithUsedIdsDuringFileOpen(VxDbDatabase* database, const VxDbObject* object);
  // Moves the names that earlier releases keep in other objects back into the manager. fileReadCompleted calls it first.
  static Velt::ErrorStatus recomposeAfterFileRead(VxDbDatabase* database);
  // Ends the collecting of ids, and with `purge` removes the unused ones.
  static Velt::ErrorStatus fileReadCompleted(VxDbDatabase* database, bool purge);
};

// Deletes the annotations of an offset in its destructor.
class VxDbPersSubentNamingAnnotationDataDeleter
{
public:
  explicit VxDbPersSubentNamingAnnotationDataDeleter(PersSubentNaming::AnnotationData*& annotations)
    : m_annotations(annotations)
  {}
  ~VxDbPersSubentNamingAnnotationDataDeleter() { VxDbAssocPersSubentManager::deleteAnnotationData(m_annotations); }
  VxDbPersSubentNamingAnnotationDataDeleter(const VxDbPersSubentNamingAnnotationDataDeleter&) = delete;
  VxDbPersSubentNamingAnnotationDataDeleter& operator=(const VxDbPersSubentNamingAnnotationDataDeleter&) = delete;

private:
  PersSubentNaming::AnnotationData*& m_annotations;
};

QUARNET_API void vxdbGetAssocPersSubentManagerKelAttribsFromEntity(
  const ENTITY* entity, VxArray<VxDbAssocPersSubentManagerKelAttrib>& attribs);
