// dbShHistory.h
//
// The history of a solid: a graph of steps (nodes/) that is evaluated to the body of the solid. Two switches say whether new
// operations are recorded as steps, and whether the bodies of the steps are shown. A history belongs to one solid
// (solid/dbImp3dSolid.h), which holds the resulting body. The implementation is solhist/dbImpShHistory.h.
#pragma once

#include "dbOpen.h"
#include "evalContext.h"
#include "moduleClass.h"

class BODY;
class ENTITY;
class VxCmColor;
class VxDbAssocPersSubentManagerCloner;
class VxDbEntity;
class VxDbEvalGraph;
class VxDbExtents;
class VxDbFullSubentPath;
class VxDbGripData;
class VxDbImpShHistory;
class VxDbShEvaluateCallback;
class VxDbLoftOptions;
class VxDbLoftProfileData;
class VxDbRevolveOptions;
class VxDbShHistoryNode;
class VxDbShSubentDisplayData;
class VxDbShSubents;
class VxDbSweepOptions;
class VxGiViewportDraw;
class VxGiWorldDraw;
struct PartMove;

class QUARNET_API VxDbShHistory : public VxDbObject
{
  QUARNET_CLASS_WITH_IMP(VxDbShHistory, VxDbObject, VxDbImpShHistory)
public:
  bool recordHistory() const;
  Velt::ErrorStatus setRecordHistory(bool record);
  bool showHistory() const;
  Velt::ErrorStatus setShowHistory(bool show);
  Velt::ErrorStatus postInDatabase(VxDbObjectId& id, VxDbDatabase* database);   // the history stays open for write

  // --- the steps

  int numNodes() const;
  bool isEmpty() const { return numNodes() == 0; }
  bool isEvaluable() const;   // every step can be read and is of a known class
  bool hasProxies() const { return !isEvaluable(); }
  bool showEntityLevelGrips() const;   // true if the history begins with a single primitive
  Velt::ErrorStatus getGraph(VxDbObjectId& id) const;
  Velt::ErrorStatus openGraph(VxDb::OpenMode mode, VxDbEvalGraph*& graph, bool openErased = false) const;
  VxDbEvalNodeId getSinkId() const;
  VxDbEvalNodeId getFirstSourceId() const;
  Velt::ErrorStatus purgeGraph();   // removes all steps

  // --- the body. Bodies that are returned are new and belong to the caller.

  // Evaluates all steps. On NoFinalBody, `body` is the union of what the sources still have. With checkEvaluable, fails if a step
  // is of an unknown class. `body` stays as it is if nothing is evaluated.
  Velt::ErrorStatus reevaluate(BODY*& body, bool checkEvaluable, VxDbShEvaluateCallback* callback);
  // Evaluates only the steps that work on others; primitives keep their bodies.
  Velt::ErrorStatus reevaluateUsers(BODY*& body);
  Velt::ErrorStatus reevaluateAllPrimitiveNodes(bool onlyWithoutBody);
  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix);

  // Each replaces all steps by a new one. The history is unchanged on failure.
  Velt::ErrorStatus createBox(double length, double width, double height, BODY*& body);
  Velt::ErrorStatus createWedge(double length, double width, double height, BODY*& body);
  Velt::ErrorStatus createFrustum(double height, double xRadius, double yRadius, double topXRadius, BODY*& body);
  Velt::ErrorStatus createCone(double height, double xRadius, double yRadius, double topXRadius, BODY*& body);
  Velt::ErrorStatus createSphere(double radius, BODY*& body);
  Velt::ErrorStatus createTorus(double majorRadius, double minorRadius, BODY*& body);
  Velt::ErrorStatus createPyramid(double height, int sides, double radius, double topRadius, BODY*& body);
  // NotPlanar unless the profile is planar. Without a path the profile is extruded along `direction`. Sweep options are returned
  // with the positions of profile and path, if they had none.
  Velt::ErrorStatus createSweptSolid(const VxDbEntity* profile, const VxDbEntity* path, const VxGeVector3d& direction,
                                     VxDbSweepOptions& options, BODY*& body);
  Velt::ErrorStatus createRevolvedSolid(const VxDbEntity* profile, const VxGePoint3d& axisPoint,
                                        const VxGeVector3d& axis, double angle, double startAngle,
                                        VxDbRevolveOptions& options, BODY*& body);
  // The first and the last section must be planar or a point. If the only step is a loft already, it gets the new profiles.
  Velt::ErrorStatus createLoftedSolid(const VxArray<VxDbLoftProfileData*>& sections,
                                      const VxArray<VxDbLoftProfileData*>& guides, const VxDbLoftProfileData* path,
                                      const VxDbLoftOptions& options, BODY*& body);
  Velt::ErrorStatus createLoftedSolid(const VxArray<VxDbEntity*>& sections, const VxArray<VxDbEntity*>& guides,
                                      VxDbEntity* path, const VxDbLoftOptions& options, BODY*& body);
  Velt::ErrorStatus createBrep(const VxCmColor& color, const VxDbObjectId& material, const BODY* body);

  // Adds the steps of the other history to this one, and a boolean of the two. `own` and `others` are the present bodies of the
  // solids. Both histories are unchanged on failure.
  Velt::ErrorStatus booleanOper(const BODY* own, const BODY* others, VxDb::BoolOperType operation, VxDbShHistory& other,
                                BODY*& body);

  // Makes ids of the selection refer to the steps of this history. InvalidInput if they cannot be resolved.
  Velt::ErrorStatus resolveSubents(VxDbShSubents& selection) const;
  // Both add a step that blends edges of the solid's own body, or those edges of a step of which something is left on the solid.
  // The new step finds its edges again after changes of earlier steps. Fillets have one value for each edge. NoBlend, with nothing
  // changed, if the blend cannot be made.
  Velt::ErrorStatus filletEdges(VxDbShSubents& edges, const VxArray<double>& radii,
                                const VxArray<double>& startSetbacks, const VxArray<double>& endSetbacks, BODY*& body,
                                VxDbObjectId& fillet);
  Velt::ErrorStatus chamferEdges(VxDbShSubents& edges, VxDbShSubents& baseFace, double baseDistance,
                                 double otherDistance, BODY*& body, VxDbObjectId& chamfer);

  // Sets the colour, material or mapper of the first part of the selection, which keeps it through every change of the history.
  // KernelFailure for a part of a step that is not a primitive.
  Velt::ErrorStatus setSubentDisplay(VxDbShSubents& part, const VxDbShSubentDisplayData& data, BODY*& body);
  // Reads colour, material or mapper of a part of a step, as found on the solid. If nothing is left of the part there, they can
  // only be read from explicit bodies. alsoErased: also returns an erased material.
  Velt::ErrorStatus getSubentDisplay(VxDbShSubents& part, VxDbShSubentDisplayData& data, bool alsoErased) const;

  // Four functions for histories from earlier releases. cleanupSubentDisplayHistory removes steps whose colour or material does not
  // show on the given body of the solid or, if it is null, on the result of an evaluation. replaceDisplayNodesAfterBreps moves
  // colours and materials from the steps after an explicit body into that body. addDravineMappers adds a step for each material
  // mapper on a face.
  Velt::ErrorStatus cleanupSubentDisplayHistory(const BODY* ofSolid = nullptr);
  Velt::ErrorStatus replaceDisplayNodesAfterBreps();
  bool hasMaterialMapper() const;
  Velt::ErrorStatus addDravineMappers(BODY* ofSolid);

  // Without `former`, both change all steps and remove colours or materials of single parts. With `former`, the previous value of
  // the solid, they change only steps that had the same value.
  Velt::ErrorStatus setColor(const VxCmColor& color, const VxCmColor* former = nullptr);
  Velt::ErrorStatus setMaterial(const VxDbObjectId& material, const VxDbObjectId* former = nullptr);

  // Both draw the bodies of all primitives, or of those with these indices. They draw nothing if the history is a single step.
  using VxDbObject::viewportDraw;
  using VxDbObject::worldDraw;
  bool worldDraw(VxGiWorldDraw* draw, const VxArray<Int64>* indices) const;   // always true
  void viewportDraw(VxGiViewportDraw* draw, const VxArray<Int64>* indices) const;

  // --- steps by their index, from 1. A sub-entity id of kClassSubentType means a whole step; with index 0, the primitive with
  // which the history begins.

  Velt::ErrorStatus convertToBrepAtSubentPaths(const VxArray<VxDbFullSubentPath>& paths, BODY*& body);
  // Returns the node that the latest conversion to an explicit body replaced, and its replacement.
  void getNodeReplacement(VxDbEvalNodeId& replaced, VxDbEvalNodeId& replacing) const;
  Velt::ErrorStatus getNodeAtSubentPath(const VxDbSubentId& id, VxDb::OpenMode mode, VxDbShHistoryNode*& node) const;
  ENTITY* internalSubentPtr(const VxDbSubentId& id) const;   // a part of the body of a step, or that body
  VxDbEntity* subentPtr(const VxDbFullSubentPath& path) const;
  void getAllPrimitiveIndices(VxArray<Int64>& indices) const;   // appended
  // Returns the id of the part of a step from which a part of the solid comes.
  VxDbSubentId subentIdOfEntity(const ENTITY* part) const;
  int primitiveIndexAtStepId(UInt32 stepId) const;   // 0: no step has it

  // Remove or move whole steps. CannotUnerase if no source would be left.
  Velt::ErrorStatus deleteSubentPaths(const VxArray<Int64>& indices, BODY*& body);
  Velt::ErrorStatus transformSubentPathsBy(const VxArray<Int64>& indices, const VxGeMatrix3d& matrix, BODY*& body);
  // Move or remove faces, edges and vertices of primitives, by ids that contain the index of the step. Primitives that are edited
  // become explicit bodies, and come last in the order of steps. Parts can only be removed from explicit bodies: other steps stay
  // as they are, and no body is returned.
  Velt::ErrorStatus tweakLeafNode(const VxArray<VxDbFullSubentPath>& paths, const PartMove& move, BODY*& body);
  Velt::ErrorStatus deleteAtLeafNode(const VxArray<VxDbFullSubentPath>& paths, BODY*& body);
  bool isSingleBrepWithDisplayNodes() const;   // one explicit body, and steps that only set its colours and materials

  Velt::ErrorStatus getSubentClassId(Int64 index, GUID* id) const;
  Velt::ErrorStatus getSubentPathGeomExtents(Int64 index, VxDbExtents& extents) const;   // NoNodeBody without a body
  // Returns the step, or the part of a step, that was drawn with this marker. `paths` is allocated by new[]. WrongSubentType if the
  // marker means something else.
  Velt::ErrorStatus getSubentPathsAtGsMarker(int type, Int64 marker, int& count, VxDbFullSubentPath*& paths) const;
  // Both append. The first returns the markers with which the step itself is drawn if it is a primitive, otherwise the same as the
  // second: those of the parts that it made on the solid's body.
  Velt::ErrorStatus getGsMarkersAtSubentPath(const VxDbFullSubentPath& path, VxArray<Int64>& markers,
                                             const BODY* ofSolid) const;
  Velt::ErrorStatus getGsMarkersFromStepId(const VxDbFullSubentPath& path, VxArray<Int64>& markers,
                                           const BODY* ofSolid) const;

  // --- grips of the primitive with which the history begins, or of the step with an index. The history owns their data until it is
  // told that the grips are gone. The arguments are as for grips of entities.

  Velt::ErrorStatus getGripPoints(VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                  const VxGeVector3d& viewDir, int flags);
  Velt::ErrorStatus getGripPointsAtSubentPath(Int64 index, VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                              const VxGeVector3d& viewDir, int flags);
  // Returns no body if nothing moves. The steps are unchanged on failure.
  Velt::ErrorStatus moveGripPointsAt(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags, BODY*& body);
  // Moves only those grips that belong to these steps.
  Velt::ErrorStatus moveGripPointsAtSubentPaths(const VxArray<Int64>& indices, const VxArray<void*>& appData,
                                                const VxGeVector3d& offset, int flags, BODY*& body);
  Velt::ErrorStatus getGripEntityUCS(const void* appData, VxGeVector3d& normal, VxGePoint3d& origin,
                                     VxGeVector3d& xAxis) const;
  void gripStatus(VxDb::GripStat status);
  void subentGripStatus(VxDb::GripStat status, const VxDbFullSubentPath& path);

  // Makes sure that the parts of a single primitive have names, for which its body may be built anew. False if the history is
  // anything else.
  bool insureSinglePrimitiveIsNamed();
  void collectPersSubentNamingData(VxArray<UInt32>& stepIds, VxArray<UInt32>& persistentIds) const;   // appended
  // Gives the steps of a copied history ids of their own.
  void clonePersSubentNamingData(VxDbAssocPersSubentManagerCloner* cloner);
  bool hasPeriodicLoft() const;   // releases 26 to 29 would build such a loft differently

  static bool isComplexIndex(const VxDbSubentId& id);
  static int primitiveIndex(const VxDbSubentId& id);
  static void stripPrimitiveIndex(VxDbSubentId& id);
  static void addPrimitiveIndex(VxDbSubentId& id, int primitive);
};

// Opens the history to which a solid refers, and closes it on destruction. Empty with NoObject if there is none or it cannot be
// evaluated, otherwise with the status of the failed opening.
class OpenedHistory
{
public:
  OpenedHistory(const VxDbOwnedObjectHolder& link, VxDb::OpenMode mode, bool openErased = false);
  ~OpenedHistory() { close(); }
  OpenedHistory(const OpenedHistory&) = delete;
  OpenedHistory& operator=(const OpenedHistory&) = delete;

  Velt::ErrorStatus status() const { return m_status; }
  explicit operator bool() const { return m_history; }
  VxDbShHistory* operator->() const { return m_history; }
  VxDbShHistory& operator*() const { return *m_history; }

private:
  void close();

  VxDbShHistory* m_history = nullptr;
  Velt::ErrorStatus m_status = Velt::NoObject;
};
