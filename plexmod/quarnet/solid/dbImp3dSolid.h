// dbImp3dSolid.h
//
// Implementation of VxDb3dSolid. Beside its body, a solid may own a history (solhist/dbShHistory.h). Then primitives, booleans and
// blends become steps of the history, and the body is the result of its evaluation. Setting a body from elsewhere ends the history.
//
// Operations have the same results with and without a history. A solid outside a database keeps its history by pointer, one in a
// database owns it by id.
#pragma once

#include "body/dbImpModelerGeometry.h"
#include "body/solidCheck.h"
#include "db3dSolid.h"
#include "dbOpen.h"
#include "grips/solidGripData.h"
#include "kernel/kelOwner.h"
#include "solhist/stepChanges.h"

#include <functional>
#include <map>
#include <memory>
#include <vector>

class VxDbLoftProfileData;
class VxDbShEvaluateCallback;
class VxDbShHistory;
class VxDbShHistoryNode;
class VxDbShSubentDisplayData;
enum class HistorySections;
struct PartMove;

// The user's choice at the gizmo on selected parts: how the adjacent faces follow when these parts are moved. It takes precedence
// over the mode chosen at grips (solidGripModes.h).
struct SolidGizmo
{
  enum Mode : UInt32 { None, Extend, Move, Divide };

  UInt32 mode = None;
  bool hasOnlyVertices = false;
};

class VxDbImp3dSolid : public VxDbImpModelerGeometry, public StepOwner
{
public:
  using VxDbImpModelerGeometry::VxDbImpModelerGeometry;

  // --- primitives (dbImp3dSolidPrimitives.cpp)

  Velt::ErrorStatus createBox(double length, double width, double height);
  Velt::ErrorStatus createWedge(double length, double width, double height);
  Velt::ErrorStatus createFrustum(double height, double xRadius, double yRadius, double topXRadius);
  Velt::ErrorStatus createCone(double height, double xRadius, double yRadius, double topXRadius);
  Velt::ErrorStatus createSphere(double radius);
  Velt::ErrorStatus createTorus(double majorRadius, double minorRadius);
  Velt::ErrorStatus createPyramid(double height, int sides, double radius, double topRadius);

  // --- from profiles (dbImp3dSolidProfiles.cpp)

  Velt::ErrorStatus extrude(const VxDbRegion* region, double height, double taper);
  Velt::ErrorStatus extrudeAlongPath(const VxDbRegion* region, const VxDbCurve* path, double taper);
  Velt::ErrorStatus revolve(const VxDbRegion* region, const VxGePoint3d& axisPoint, const VxGeVector3d& axis,
                            double angle);
  Velt::ErrorStatus createRevolvedSolid(VxDbEntity* entity, const VxDbSubentId& face, const VxGePoint3d& axisPoint,
                                        const VxGeVector3d& axis, double angle, double startAngle,
                                        VxDbRevolveOptions& options);
  Velt::ErrorStatus createRevolvedSolid(VxDbEntity* profile, const VxGePoint3d& axisPoint, const VxGeVector3d& axis,
                                        double angle, double startAngle, VxDbRevolveOptions& options);
  Velt::ErrorStatus createSweptSolid(VxDbEntity* entity, const VxDbSubentId& face, VxDbEntity* path,
                                     VxDbSweepOptions& options);
  Velt::ErrorStatus createSweptSolid(VxDbEntity* profile, VxDbEntity* path, VxDbSweepOptions& options);
  Velt::ErrorStatus createExtrudedSolid(VxDbEntity* entity, const VxDbSubentId& face, double height,
                                        VxDbSweepOptions& options);
  Velt::ErrorStatus createExtrudedSolid(VxDbEntity* entity, const VxDbSubentId& face, const VxGeVector3d& direction,
                                        VxDbSweepOptions& options);
  Velt::ErrorStatus createExtrudedSolid(VxDbEntity* profile, const VxGeVector3d& direction, VxDbSweepOptions& options);
  Velt::ErrorStatus createLoftedSolid(const VxArray<VxDbEntity*>& sections, const VxArray<VxDbEntity*>& guides,
                                      VxDbEntity* path, VxDbLoftOptions& options);
  Velt::ErrorStatus createLoftedSolid(const VxArray<VxDbLoftProfileData*>& sections,
                                      const VxArray<VxDbLoftProfileData*>& guides, VxDbLoftProfileData* path,
                                      VxDbLoftOptions& options);
  Velt::ErrorStatus createFrom(const VxDbEntity* entity);
  Velt::ErrorStatus createSculptedSolid(const VxArray<VxDbEntity*>& limits, const VxArray<int>& flags);

  // --- combined and taken apart (dbImp3dSolidBooleans.cpp), cut (dbImp3dSolidCuts.cpp)

  Velt::ErrorStatus booleanOper(VxDb::BoolOperType operation, VxDb3dSolid* other);
  Velt::ErrorStatus getSlice(VxDbSurface* surface, bool keepOther, VxDb3dSolid*& other);
  Velt::ErrorStatus getSlice(const VxGePlane& plane, bool keepOther, VxDb3dSolid*& other);
  Velt::ErrorStatus getSection(const VxGePlane& plane, VxDbRegion*& region);
  Velt::ErrorStatus checkInterference(const VxDb3dSolid* other, bool createNew, bool& interferes, VxDb3dSolid*& common);
  Velt::ErrorStatus separateBody(VxArray<VxDb3dSolid*>& others);

  // --- edits (dbImp3dSolidEdits.cpp). An empty solid has nothing to edit, which is no failure.

  Velt::ErrorStatus copyEdge(const VxDbSubentId& edge, VxDbEntity*& entity);
  Velt::ErrorStatus extrudeFaces(const VxArray<VxDbSubentId*>& faces, double height, double taper);
  Velt::ErrorStatus extrudeFacesAlongPath(const VxArray<VxDbSubentId*>& faces, const VxDbCurve* path);
  Velt::ErrorStatus imprintEntity(const VxDbEntity* entity);
  Velt::ErrorStatus cleanBody();
  Velt::ErrorStatus offsetBody(double distance);
  Velt::ErrorStatus offsetFaces(const VxArray<VxDbSubentId*>& faces, double distance);
  Velt::ErrorStatus removeFaces(const VxArray<VxDbSubentId*>& faces);
  Velt::ErrorStatus shellBody(const VxArray<VxDbSubentId*>& openFaces, double distance);
  Velt::ErrorStatus taperFaces(const VxArray<VxDbSubentId*>& faces, const VxGePoint3d& basePoint,
                               const VxGeVector3d& draft, double angle);
  Velt::ErrorStatus transformFaces(const VxArray<VxDbSubentId*>& faces, const VxGeMatrix3d& matrix);

  // --- blends (dbImp3dSolidBlends.cpp)

  Velt::ErrorStatus chamferEdges(const VxArray<VxDbSubentId*>& edges, const VxDbSubentId& baseFace, double baseDist,
                                 double otherDist, VxDbObjectId& node);
  Velt::ErrorStatus filletEdges(const VxArray<VxDbSubentId*>& edges, const VxArray<double>& radii,
                                const VxArray<double>& startSetbacks, const VxArray<double>& endSetbacks,
                                VxDbObjectId& node);
  // Fillets edges without recording a step; a history ends. If the pointers are not null, `blendFaces` returns the ids of the new
  // faces, and `faceOfEdge` the id of the new face for each edge that it replaces, by the edge's former address.
  QUARNET_API Velt::ErrorStatus filletEdgesTransient(const VxArray<VxDbSubentId*>& edges, const VxArray<double>& radii,
                                                     const VxArray<double>& startSetbacks,
                                                     const VxArray<double>& endSetbacks, VxArray<bool>& edgeFlags,
                                                     std::multimap<void*, VxDbSubentId>* faceOfEdge,
                                                     VxArray<VxDbSubentId>* blendFaces);

  // --- colours and materials (dbImp3dSolidLooks.cpp)

  Velt::ErrorStatus setSubentColor(const VxDbSubentId& id, const VxCmColor& color) override;
  Velt::ErrorStatus setSubentMaterial(const VxDbSubentId& id, const VxDbObjectId& material) override;
  Velt::ErrorStatus setSubentMaterialMapper(const VxDbSubentId& id, const VxGiMapper& mapper) override;
  Velt::ErrorStatus getSubentColor(const VxDbSubentId& id, VxCmColor& color) override;
  Velt::ErrorStatus getSubentMaterial(const VxDbSubentId& id, VxDbObjectId& material) override;
  Velt::ErrorStatus getSubentMaterialMapper(const VxDbSubentId& id, VxGiMapper& mapper) override;
  Velt::ErrorStatus setColor(const VxCmColor& color, bool doSubents, VxDbDatabase* drawing) override;
  using VxDbImpModelerGeometry::setMaterial;
  Velt::ErrorStatus setMaterial(const VxDbObjectId& id, bool doSubents) override;

  // --- data (dbImp3dSolidData.cpp)

  // The accuracy is relative to the volume.
  Velt::ErrorStatus getMassProp(double& volume, VxGePoint3d& centroid, double* momInertia, double* prodInertia,
                                double* prinMoments, VxGeVector3d* prinAxes, double* radiiGyration,
                                VxDbExtents& extents, double& accuracy);
  // A deviation of 0 is replaced by one that depends on the size of the body and on the drawing's facetres. After a failure, an
  // existing file is as it was before.
  QUARNET_API Velt::ErrorStatus stlOut(const wchar_t* fileName, bool ascii, double deviation);
  QUARNET_API Int32 getNumberOfFaces() const;   // 0 while the body is not in memory: it is not loaded for this
  void list() override;

  // --- the body

  Velt::ErrorStatus area(double& area) override;
  // Fails unless the body is a closed solid.
  Velt::ErrorStatus setKELBody(BODY* body) override { return internalSetBody(body, false); }
  QUARNET_API Velt::ErrorStatus internalSetBody(BODY* body, bool keepHistory);
  // Every operation that makes a new body ends with one of these two. adoptBody fails unless the body is a closed solid. It ends
  // the history if the solid had a body before, unless keepHistory is set. replaceBody always ends the history; a null body empties
  // the solid.
  Velt::ErrorStatus adoptBody(KelOwner<BODY> body, bool keepHistory = false);
  void replaceBody(KelOwner<BODY> body);
  // Must be called after every edit: gives names to the body on closing, and keeps actions from undoing the edit.
  void shapeEdited();
  ENTITY* internalSubentPtr(const VxDbSubentId& id) override;
  FACE* faceAt(const VxDbSubentId* id);   // null for everything that is no face

  // --- history (dbImp3dSolidHistory.cpp). NoObject if there is none, or if it cannot be evaluated.

  Velt::ErrorStatus ensureHistory();
  QUARNET_API Velt::ErrorStatus getHistoryId(VxDbObjectId& id);
  int historyNodeCount();
  bool hasHistory() { return historyNodeCount() >= 2; }
  bool historyShown();
  Velt::ErrorStatus getHistoryGraphId(VxDbObjectId& id);
  // These find a step by its id (see solhist/dbShHistory.h). The caller closes the step that getNodeAtSubentPath has opened.
  Velt::ErrorStatus getNodeAtSubentPath(const VxDbSubentId& id, VxDb::OpenMode mode, VxDbShHistoryNode*& node);
  QUARNET_API Velt::ErrorStatus getNodeIdAtSubentPath(const VxDbSubentId& id, VxDbObjectId& node);
  const VxDbOwnedObjectHolder& historyLink() const { return m_history; }
  bool historyUsable();   // false only if there is a history that cannot be evaluated
  bool recordHistory();
  Velt::ErrorStatus setRecordHistory(bool record);
  bool showHistory();
  Velt::ErrorStatus setShowHistory(bool show);
  Velt::ErrorStatus convertToBrepAtSubentPaths(const VxArray<VxDbFullSubentPath>& paths);
  QUARNET_API Velt::ErrorStatus reevaluateHistory(bool checkEvaluable, VxDbShEvaluateCallback* callback);
  bool isBuiltByHistory() override
  {
    VxDbObjectId history;
    return !getHistoryId(history) && !history.isNull();
  }
  Velt::ErrorStatus regenerateBody() override { return reevaluateHistory(true, nullptr); }
  bool isReproducible() override { return historyNodeCount() > 0; }   // false without recorded steps
  Velt::ErrorStatus stopRecordingAndPurgeHistory();
  Velt::ErrorStatus purgeHistoryGraph();
  void eraseHistory();
  Velt::ErrorStatus cleanupHistoryAfterLoad();   // for histories that an earlier release has written
  void getAllPrimitiveIndices(VxArray<Int64>& indices);
  void getPrimitiveDrawArray(VxArray<Int64>& indices);
  const VxArray<VxDbSubentId>& highlightedSubentities() const { return m_highlightedSubents; }
  // HistoryFull, after a message, when a history of so many steps would be too large.
  static Velt::ErrorStatus checkHistoryNodeLimit(int own, int others);
  // True if operations are recorded as steps of the history, which then makes the body.
  bool recordsSteps();
  bool recordsStepsOnParts();   // the same for steps that refer to faces and edges: these need persistent names
  // Adds a step to the history, and takes the body that it makes.
  Velt::ErrorStatus createByHistory(const std::function<Velt::ErrorStatus(VxDbShHistory&, BODY*&)>& create,
                                    bool keepHistory = false);
  void collectPersSubentNamingData(VxArray<UInt32>& stepIds, VxArray<UInt32>& persSubentIds) override;
  void clonePersSubentNamingData(VxDbAssocPersSubentManagerCloner* cloner) override;
  bool rebuildWithNames() override;

  // --- grips (dbImp3dSolidGrips.cpp). A solid made from a single shape has the grips of that shape. One made from several has one
  // grip, which moves it. For a path to a step, the grips of the step are returned.

  using VxDbImpModelerGeometry::getGripPoints;
  Velt::ErrorStatus getGripPoints(VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                  const VxGeVector3d& viewDir, int flags) override;
  using VxDbImpModelerGeometry::moveGripPoints;
  Velt::ErrorStatus moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags) override;
  Velt::ErrorStatus getGripEntityUCS(const void* appData, VxGeVector3d& normal, VxGePoint3d& origin,
                                     VxGeVector3d& xAxis) override;
  void gripStatus(VxDb::GripStat status) override;
  Velt::ErrorStatus getGripPointsAtSubentPath(const VxDbFullSubentPath& path, VxArray<VxDbGripData*>& grips,
                                              double viewUnit, int gripSize, const VxGeVector3d& viewDir,
                                              int flags) override;
  Velt::ErrorStatus moveGripPointsAtSubentPaths(const VxArray<VxDbFullSubentPath>& paths, const VxArray<void*>& appData,
                                                const VxGeVector3d& offset, int flags) override;
  void subentGripStatus(VxDb::GripStat status, const VxDbFullSubentPath& path) override;
  Velt::ErrorStatus moveStretchPoints(const VxArray<int>& indices, const VxGeVector3d& offset) override;
  Velt::ErrorStatus reshape(const StepChanges& changes) override;
  void keepDimensionRecord(VxRxObject* record) override { m_dimensionRecords.emplace_back(record); }
  void takeTypedValue(const ShPrimitiveAppData& grip, double value) override;   // for grips of steps with profiles

  // --- steps and parts (dbImp3dSolidParts.cpp), by the ids described in solidParts.h. In a solid with several steps, parts are
  // those of a step. Otherwise they are changed on the solid's body, which ends the history.

  Velt::ErrorStatus deleteSubentPaths(const VxArray<VxDbFullSubentPath>& paths) override;
  Velt::ErrorStatus transformSubentPathsBy(const VxArray<VxDbFullSubentPath>& paths,
                                           const VxGeMatrix3d& matrix) override
  {
    return transformSubentPaths(paths, matrix, false);
  }
  Velt::ErrorStatus transformSubentPaths(const VxArray<VxDbFullSubentPath>& paths, const VxGeMatrix3d& matrix,
                                         bool byGrip);
  SolidGizmo& gizmo() { return m_gizmo; }

  // --- picking and highlighting (dbImp3dSolidPicking.cpp). A step is drawn while it or a part of it is highlighted.

  VxDbEntity* subentPtr(const VxDbFullSubentPath& path) override;
  Velt::ErrorStatus getSubentClassId(const VxDbFullSubentPath& path, GUID* id) override;
  Velt::ErrorStatus getSubentPathGeomExtents(const VxDbFullSubentPath& path, VxDbExtents& extents) override;
  Velt::ErrorStatus getSubentPathsAtGsMarker(int type, Int64 marker, const VxGePoint3d& pick, const VxGeMatrix3d& view,
                                             int& count, VxDbFullSubentPath*& paths, int insertCount,
                                             const VxDbObjectId* inserts) override;
  Velt::ErrorStatus getGsMarkersAtSubentPath(const VxDbFullSubentPath& path, VxArray<Int64>& markers) override;
  Velt::ErrorStatus highlight(const VxDbFullSubentPath& path, bool all) override;
  Velt::ErrorStatus unhighlight(const VxDbFullSubentPath& path, bool all) override;

  // --- what the database calls

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer) override;
  Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer) override;
  Velt::ErrorStatus preDwgToVersion(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus preDxfToVersion(VxDbDxfFiler* filer) override;
  Velt::ErrorStatus postDxfInObjectsFromVersion(VxDbDxfFiler* filer) override;
  Int32 trevokRoundTripCode(void*, void*, void*) override;
  Velt::ErrorStatus prepareTrevokRoundTrip(void*, void*, void*) override;
  Velt::ErrorStatus audit(VxDbAuditInfo* info) override;
  Velt::ErrorStatus copyFrom(const VxRxObject* source) override;
  VxDbObject* clone() override;
  void connectToStub(VxDbStub* stub, bool) override;
  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix) override;
  Velt::ErrorStatus subSwapIdWith(const VxDbObjectId& other, bool swapXData, bool swapExtDict) override;
  Velt::ErrorStatus subClose() override;
  UInt32 setAttributes(VxGiDrawableTraits* traits) override;
  bool prepareForParallelDraw(VxDbDwgFiler* record) override;
  bool worldDraw(VxGiWorldDraw* draw) override;
  void viewportDraw(VxGiViewportDraw* draw) override;

private:
  template<class ByHistory, class ByKernel>
  Velt::ErrorStatus createPrimitive(ByHistory byHistory, ByKernel byKernel);
  template<class Step>
  Velt::ErrorStatus createConical(Step step, double height, double xRadius, double yRadius, double topXRadius);
  Velt::ErrorStatus setClosedBody(BODY* body, bool keepHistory);
  // These carry out an edit on the body, or on given faces of it. With isChecked, a result that is not sound is refused.
  using FaceChange = std::function<Velt::ErrorStatus(BODY*& body, FACE* const* faces, size_t count)>;
  Velt::ErrorStatus edit(bool isChecked, const BodyChange& change);
  Velt::ErrorStatus editFaces(const VxArray<VxDbSubentId*>& ids, bool isChecked, const FaceChange& change);
  Velt::ErrorStatus createFromSurface(VxDbImpModelerGeometry& surface);
  Velt::ErrorStatus createSweptFrom(const VxDbEntity* profile, const VxDbEntity* path, const VxGeVector3d& direction,
                                    VxDbSweepOptions& options);
  // Appends a step to the history that changes the present body.
  using AddStep = std::function<Velt::ErrorStatus(VxDbShHistory& history, BODY* own, BODY*& made)>;
  Velt::ErrorStatus addStep(const AddStep& add);
  Velt::ErrorStatus setSubentLook(const VxDbSubentId& id, bool isRightType, const VxDbShSubentDisplayData& look);
  Velt::ErrorStatus getSubentLook(const VxDbSubentId& id, bool isRightType, VxDbShSubentDisplayData& look);
  template<class Read>
  Velt::ErrorStatus readStep(const VxDbSubentId& id, const Read& read);
  Velt::ErrorStatus filletInPlace(const VxArray<VxDbSubentId*>& edges, const VxArray<double>& radii,
                                  const VxArray<double>& startSetbacks, const VxArray<double>& endSetbacks,
                                  const VxArray<bool>* edgeFlags, std::multimap<void*, VxDbSubentId>* faceOfEdge,
                                  VxArray<VxDbSubentId>* blendFaces);
  Velt::ErrorStatus postHistory();
  using HistoryChange = std::function<Velt::ErrorStatus(VxDbShHistory& history, BODY*& made)>;
  Velt::ErrorStatus changeByHistory(const HistoryChange& change);
  PartMove partMove(const VxArray<VxDbFullSubentPath>& paths, const VxGeMatrix3d& matrix, bool byGrip) const;
  Velt::ErrorStatus getStepsAtGsMarker(Int64 marker, int& count, VxDbFullSubentPath*& paths);
  void highlightAgain();
  // Records the present body as the first step of a history that has none. Steps that exist already take on the solid's colour and
  // material instead. A solid outside a drawing has no material; `materialOfPlace` is used for it.
  Velt::ErrorStatus recordPresentBody(const VxDbObjectId& materialOfPlace = {});
  Velt::ErrorStatus booleanByHistory(VxDb::BoolOperType operation, VxDbImp3dSolid& tool);
  bool listSingleStep();
  template<class Draw>
  void drawHistory(Draw& draw, bool withHighlighted);
  bool isOfAnotherSolid(const VxDbObjectId& history) const;
  void adoptHistory(const VxDbObjectId& history);
  bool takeHistoryFromSections(int version);
  Velt::ErrorStatus sendHistoryInSections(int version);
  bool takeHistoryFrom(HistorySections sections);
  bool isWorthRecovering();
  Velt::ErrorStatus auditBody(VxDbAuditInfo& info);
  Velt::ErrorStatus recoverFromOldSweep(VxDbAuditInfo& info);

  VxRxClass* kindOfOnlyShape();
  VxDbGripData& addGrip(ShPrimitiveAppData* own, VxArray<VxDbGripData*>& grips);
  Velt::ErrorStatus offerPositionGrip(VxArray<VxDbGripData*>& grips);
  Velt::ErrorStatus offerPartGrip(const VxDbFullSubentPath& path, VxArray<VxDbGripData*>& grips,
                                  const VxGeVector3d& viewDir, bool withToolTip);
  void forgetGrips(VxDb::GripStat status, const VxDbSubentId& part);

  VxDbOwnedObjectHolder m_history;
  GripRecords m_gripData;
  std::vector<std::unique_ptr<VxRxObject>> m_dimensionRecords;
  VxArray<Int64> m_highlightedPrimitives;
  VxArray<VxDbSubentId> m_highlightedSubents;
  bool m_primitivesHighlighted = false;
  SolidGizmo m_gizmo;
};
