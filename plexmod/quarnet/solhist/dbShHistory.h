// dbShHistory.h
//
// How a solid was made: a graph of steps (nodes/) that comes to a body, and two switches, whether new operations become
// steps and whether the bodies of the steps are shown. It belongs to one solid (solid/dbImp3dSolid.h), which keeps the body
// and changes it through here (solhist/dbImpShHistory.h).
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
  Velt::ErrorStatus postInDatabase(VxDbObjectId& id, VxDbDatabase* database);   // stays open for write

  // --- the steps

  int numNodes() const;
  bool isEmpty() const { return numNodes() == 0; }
  bool isEvaluable() const;   // every step can be read, and is of a class that somebody here knows
  bool hasProxies() const { return !isEvaluable(); }
  bool showEntityLevelGrips() const;   // all begins with a single primitive
  Velt::ErrorStatus getGraph(VxDbObjectId& id) const;
  Velt::ErrorStatus openGraph(VxDb::OpenMode mode, VxDbEvalGraph*& graph, bool openErased = false) const;
  VxDbEvalNodeId getSinkId() const;
  VxDbEvalNodeId getFirstSourceId() const;
  Velt::ErrorStatus purgeGraph();   // takes all steps out

  // --- the body. Every body that comes out is new, and the caller's.

  // NoFinalBody comes with what could be saved of it. checkEvaluable refuses a history with unknown steps. Where
  // nothing is evaluated, the caller's pointer stays.
  Velt::ErrorStatus reevaluate(BODY*& body, bool checkEvaluable, VxDbShEvaluateCallback* callback);
  // The same from bodies of primitives that are right as they are: only the steps that use them are evaluated.
  Velt::ErrorStatus reevaluateUsers(BODY*& body);
  Velt::ErrorStatus reevaluateAllPrimitiveNodes(bool onlyWithoutBody);
  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix);

  // Each becomes the only step. A failure leaves the history as it was.
  Velt::ErrorStatus createBox(double length, double width, double height, BODY*& body);
  Velt::ErrorStatus createWedge(double length, double width, double height, BODY*& body);
  Velt::ErrorStatus createFrustum(double height, double xRadius, double yRadius, double topXRadius, BODY*& body);
  Velt::ErrorStatus createCone(double height, double xRadius, double yRadius, double topXRadius, BODY*& body);
  Velt::ErrorStatus createSphere(double radius, BODY*& body);
  Velt::ErrorStatus createTorus(double majorRadius, double minorRadius, BODY*& body);
  Velt::ErrorStatus createPyramid(double height, int sides, double radius, double topRadius, BODY*& body);
  // Flat profiles, else NotPlanar; without a path along the direction. The options come back with the places that they
  // found.
  Velt::ErrorStatus createSweptSolid(const VxDbEntity* profile, const VxDbEntity* path, const VxGeVector3d& direction,
                                     VxDbSweepOptions& options, BODY*& body);
  Velt::ErrorStatus createRevolvedSolid(const VxDbEntity* profile, const VxGePoint3d& axisPoint,
                                        const VxGeVector3d& axis, double angle, double startAngle,
                                        VxDbRevolveOptions& options, BODY*& body);
  // Through flat sections, or points at the ends; a loft that is the only step takes the new ones.
  Velt::ErrorStatus createLoftedSolid(const VxArray<VxDbLoftProfileData*>& sections,
                                      const VxArray<VxDbLoftProfileData*>& guides, const VxDbLoftProfileData* path,
                                      const VxDbLoftOptions& options, BODY*& body);
  Velt::ErrorStatus createLoftedSolid(const VxArray<VxDbEntity*>& sections, const VxArray<VxDbEntity*>& guides,
                                      VxDbEntity* path, const VxDbLoftOptions& options, BODY*& body);
  Velt::ErrorStatus createBrep(const VxCmColor& color, const VxDbObjectId& material, const BODY* body);

  // Joins the other history behind this one, and a step that combines the two. The bodies are those that the solids have
  // now. After a failure both histories are as they were.
  Velt::ErrorStatus booleanOper(const BODY* own, const BODY* others, VxDb::BoolOperType operation, VxDbShHistory& other,
                                BODY*& body);

  // From here on the selection's steps are those of this history. InvalidInput when it cannot be resolved.
  Velt::ErrorStatus resolveSubents(VxDbShSubents& selection) const;
  // Edges of the solid's own body, or what is left of those of a step, rounded or cut off by a step that finds them again
  // after every change before it. One value for each edge. NoBlend, and nothing has changed, when that cannot be.
  Velt::ErrorStatus filletEdges(VxDbShSubents& edges, const VxArray<double>& radii,
                                const VxArray<double>& startSetbacks, const VxArray<double>& endSetbacks, BODY*& body,
                                VxDbObjectId& fillet);
  Velt::ErrorStatus chamferEdges(VxDbShSubents& edges, VxDbShSubents& baseFace, double baseDistance,
                                 double otherDistance, BODY*& body, VxDbObjectId& chamfer);

  // The first part of the selection. It keeps its look through every change. Only steps with a body of their own have
  // parts, else KernelFailure.
  Velt::ErrorStatus setSubentDisplay(VxDbShSubents& part, const VxDbShSubentDisplayData& data, BODY*& body);
  // Of a part of a step: as what is left of it on the solid looks. Explicit bodies know it also of parts that are gone.
  Velt::ErrorStatus getSubentDisplay(VxDbShSubents& part, VxDbShSubentDisplayData& data, bool alsoErased) const;

  // What programs of earlier releases left to do. Looks that nobody sees on the solid's body, or without one on that which
  // the history comes to, go; those right behind an explicit body go into that; mappers of a body's faces become steps.
  Velt::ErrorStatus cleanupSubentDisplayHistory(const BODY* ofSolid = nullptr);
  Velt::ErrorStatus replaceDisplayNodesAfterBreps();
  bool hasMaterialMapper() const;
  Velt::ErrorStatus addDravineMappers(BODY* ofSolid);

  // Of all steps and single parts; or, when the solid's former look is given, only of what had no other on the solid.
  Velt::ErrorStatus setColor(const VxCmColor& color, const VxCmColor* former = nullptr);
  Velt::ErrorStatus setMaterial(const VxDbObjectId& material, const VxDbObjectId* former = nullptr);

  // The bodies of all primitives, or of those with these places; nothing unless other steps stand on them.
  using VxDbObject::viewportDraw;
  using VxDbObject::worldDraw;
  bool worldDraw(VxGiWorldDraw* draw, const VxArray<Int64>* places) const;   // always true
  void viewportDraw(VxGiViewportDraw* draw, const VxArray<Int64>* places) const;

  // --- steps by their places. An id of type 5 means a whole step; 0 the primitive that all begins with.

  Velt::ErrorStatus convertToBrepAtSubentPaths(const VxArray<VxDbFullSubentPath>& paths, BODY*& body);
  // What the latest conversion replaced, and by what.
  void getNodeReplacement(VxDbEvalNodeId& replaced, VxDbEvalNodeId& replacing) const;
  Velt::ErrorStatus getNodeAtSubentPath(const VxDbSubentId& id, VxDb::OpenMode mode, VxDbShHistoryNode*& node) const;
  ENTITY* internalSubentPtr(const VxDbSubentId& id) const;   // in the body of a step, or that body
  VxDbEntity* subentPtr(const VxDbFullSubentPath& path) const;
  void getAllPrimitiveIndices(VxArray<Int64>& indices) const;   // appended
  // Of the part of a step that a part of the solid comes from.
  VxDbSubentId subentIdOfEntity(const ENTITY* part) const;
  int primitiveIndexAtStepId(UInt32 stepId) const;   // 0: no step has it

  // Whole steps taken out, or moved. CannotUnerase when none would be left to begin with.
  Velt::ErrorStatus deleteSubentPaths(const VxArray<Int64>& places, BODY*& body);
  Velt::ErrorStatus transformSubentPathsBy(const VxArray<Int64>& places, const VxGeMatrix3d& matrix, BODY*& body);
  // Faces, edges and corners of primitives, by ids with their places. They are explicit bodies from then on, last in the
  // order. Removing is for explicit bodies only: a shape keeps its faces, and nothing comes out.
  Velt::ErrorStatus tweakLeafNode(const VxArray<VxDbFullSubentPath>& paths, const PartMove& move, BODY*& body);
  Velt::ErrorStatus deleteAtLeafNode(const VxArray<VxDbFullSubentPath>& paths, BODY*& body);
  bool isSingleBrepWithDisplayNodes() const;   // such a history has nothing more to tell

  Velt::ErrorStatus getSubentClassId(Int64 place, GUID* id) const;
  Velt::ErrorStatus getSubentPathGeomExtents(Int64 place, VxDbExtents& extents) const;   // NoNodeBody without a body
  // Of a step as it is drawn itself; the array comes from new[]. WrongSubentType for a marker of something else.
  Velt::ErrorStatus getSubentPathsAtGsMarker(int type, Int64 marker, int& count, VxDbFullSubentPath*& paths) const;
  // Appended. The first are those of the step's own picture, if it has one; the others those of what it left on the body.
  Velt::ErrorStatus getGsMarkersAtSubentPath(const VxDbFullSubentPath& path, VxArray<Int64>& markers,
                                             const BODY* ofSolid) const;
  Velt::ErrorStatus getGsMarkersFromStepId(const VxDbFullSubentPath& path, VxArray<Int64>& markers,
                                           const BODY* ofSolid) const;

  // --- grips: of the primitive that all begins with, or of the step in a place. Their data stay the history's until it is
  // told that they are gone. Arguments are those of the operations of entities.

  Velt::ErrorStatus getGripPoints(VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                  const VxGeVector3d& viewDir, int flags);
  Velt::ErrorStatus getGripPointsAtSubentPath(Int64 place, VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                              const VxGeVector3d& viewDir, int flags);
  // No body comes out where nothing moves. After a failure the steps are as they were.
  Velt::ErrorStatus moveGripPointsAt(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags, BODY*& body);
  // Those that are of these steps.
  Velt::ErrorStatus moveGripPointsAtSubentPaths(const VxArray<Int64>& places, const VxArray<void*>& appData,
                                                const VxGeVector3d& offset, int flags, BODY*& body);
  Velt::ErrorStatus getGripEntityUCS(const void* appData, VxGeVector3d& normal, VxGePoint3d& origin,
                                     VxGeVector3d& xAxis) const;
  void gripStatus(VxDb::GripStat status);
  void subentGripStatus(VxDb::GripStat status, const VxDbFullSubentPath& path);

  // False unless there is one step alone, a primitive. Its body may be another one afterwards.
  bool insureSinglePrimitiveIsNamed();
  void collectPersSubentNamingData(VxArray<UInt32>& stepIds, VxArray<UInt32>& persistentIds) const;   // appended
  void clonePersSubentNamingData(VxDbAssocPersSubentManagerCloner* cloner);   // the steps of a copy get their own
  bool hasPeriodicLoft() const;   // which releases 26 to 29 would build otherwise

  static bool isComplexIndex(const VxDbSubentId& id);
  static int primitiveIndex(const VxDbSubentId& id);
  static void stripPrimitiveIndex(VxDbSubentId& id);
  static void addPrimitiveIndex(VxDbSubentId& id, int primitive);
};

// The history behind a solid's link for as long as this lives. None: NoObject when there is none or it cannot be
// evaluated, else the status of the open.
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
