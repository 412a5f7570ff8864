// dbImpModelerGeometry.h
//
// What all entities with a kernel body have in common: solids, regions, bodies and surfaces. It files the body, moves and
// draws it, and knows its faces and edges by their places in it.
//
// Where the body lies and who holds it is known to keptBody.h: a body comes into memory when somebody first locks it, and
// null from a lock means an empty entity, or one whose record cannot be read.
//
// A change of the body goes through changeBody. Where it cannot: assertWriteEnabled first, since the undo image is made in
// it and needs the body as it was, then the write lock, then `modified`.
#pragma once

#include "dbImpEntity.h"
#include "dbRevision.h"
#include "keptBody.h"
#include "quarnetApi.h"

#include <atomic>
#include <map>
#include <memory>
#include <optional>
#include <utility>

class VxDbAssocPersSubentManagerCloner;
class VxDbSection;
class VxGiCommonDraw;
struct CurrentLook;
struct VxGiMapper;

class VxDbImpModelerGeometry : public VxDbImpEntity
{
public:
  explicit VxDbImpModelerGeometry(VxDbEntity* self);
  ~VxDbImpModelerGeometry() override;

  // Null for null and for everything that is neither solid, surface, region nor body.
  static VxDbImpModelerGeometry* getImpModelerGeometry(const VxDbObject* object);

  // --- the body

  const BODY* getLockedKELBody() { return m_kept.lockToRead(); }
  void unlockKELBody() { m_kept.unlockToRead(); }
  BODY* getLockedWritableKELBody() { return m_kept.lockToWrite(); }
  void commitWritableKELBody();
  void unlockWritableKELBody() { m_kept.unlockToWrite(false); }   // the body was consumed, or stayed as it was
  bool isNull() { return m_kept.isEmpty(); }
  KelOwner<BODY> copyBody() { return m_kept.copyBody(); }
  void setBody(KelOwner<BODY> body);        // null empties the entity. The undo image is made here
  void keepEdit(bool isMadeAnew = false);   // the end of every edit by hand: actions would take it back
  void dropKelBody();                       // forgets a body that somebody else has deleted or taken
  // For a body from outside, which each kind of entity looks at: one that it refuses stays the caller's.
  virtual Velt::ErrorStatus setKELBody(BODY* body) = 0;
  // Changes the body where it is, so what is left of its parts keeps its address. The operation gets null from an empty
  // entity. It may use the body up, and leave null or a new one in its place. What it refuses, it leaves as it was.
  using BodyChange = std::function<Velt::ErrorStatus(BODY*& body)>;
  Velt::ErrorStatus changeBody(const BodyChange& change);
  // Unites two solids that stand apart: costs what the other one has, which is empty then. False, and nothing is changed,
  // when they are no such solids, or this one does not look like what is new in the drawing.
  bool takeBeside(VxDbImpModelerGeometry& other);

  void modified(bool withGraphics, bool, bool newRevision);
  UInt32 changeCount() const { return m_changeCount; }
  VxDbRevisionGuid& revisionGuid() { return m_revisionGuid; }

  // An embedded entity is part of another object's data, and its body stays with it.
  void setEmbedded(bool embedded) { m_embedded = embedded; }

  // A copy outside all drawings knows where it came from.
  const VxDbObjectId& originalObject() const { return m_originalObject; }
  void setOriginalObject(const VxDbObjectId& original) { m_originalObject = original; }
  const VxGeMatrix3d& movesAsCopy() const { return m_movesAsCopy; }   // by which it has left its original
  VxDbDatabase* originalObjectDatabase() const;                       // its own, when it is in one
  // While the entity is dragged: a copy from before all edits by actions, or null.
  const VxDbEntity* stateBackupEntity() const { return m_stateBackup.get(); }
  void setStateBackupEntity(VxDbEntity* backup);   // takes it

  // The copy that an action keeps of an entity moves only with that.
  bool staysInPlace() const;

  // The next close makes sure that the new body can be referred to.
  void setNamingCheckMark() { m_namingCheck = true; }
  bool hasNamingCheckMark() const { return m_namingCheck; }
  void insureNamingDataOnClose();
  // Ids of the naming manager on the body and the entity: steps, and what stands for single faces and edges. Appended.
  virtual void collectPersSubentNamingData(VxArray<UInt32>& stepIds, VxArray<UInt32>& persSubentIds);
  virtual void clonePersSubentNamingData(VxDbAssocPersSubentManagerCloner* cloner);   // a copy gets its own
  // True when the body was made anew from what the entity knows of it, and all its parts have names by that.
  virtual bool rebuildWithNames() { return false; }

  // Anew from what the entity keeps of how it was made; nothing happens when it does not know.
  virtual Velt::ErrorStatus regenerateBody() { return Velt::Ok; }
  virtual bool isAsItBuildsItself() { return true; }   // else that would undo edits made for good
  virtual bool isMadeAnewBySteps() { return false; }

  // --- faces, edges and vertices

  virtual VxDbSubentId kelSubentId(const ENTITY* entity);
  virtual ENTITY* kelSubentPtr(const VxDbSubentId& id);
  virtual ENTITY* internalSubentPtr(const VxDbSubentId& id) { return kelSubentPtr(id); }   // also of a history's steps
  // One walk at a time for each entity: what is done to the parts comes after it.
  virtual void startIter(UInt32 type);
  virtual VxDbSubentId nextSubentId(UInt32 type, bool = false);
  int getFaceCount() const;   // of a body in memory
  virtual Velt::ErrorStatus getVertexData(const VxDbSubentId& id, VxArray<VxGePoint3d>& points,
                                          VxArray<Int64>& markers);

  // Looks of single faces, and colours of edges. A face gives its colour to its edges.
  virtual Velt::ErrorStatus setSubentColorIndex(const VxDbSubentId& id, UInt16 index);
  virtual Velt::ErrorStatus getSubentColorIndex(const VxDbSubentId& id, UInt16& index);
  virtual Velt::ErrorStatus setSubentColor(const VxDbSubentId& id, const VxCmColor& color);
  virtual Velt::ErrorStatus getSubentColor(const VxDbSubentId& id, VxCmColor& color);
  virtual Velt::ErrorStatus setSubentMaterial(const VxDbSubentId& id, const VxDbObjectId& material);
  virtual Velt::ErrorStatus getSubentMaterial(const VxDbSubentId& id, VxDbObjectId& material);
  virtual Velt::ErrorStatus setSubentMaterialMapper(const VxDbSubentId& id, const VxGiMapper& mapper);
  virtual Velt::ErrorStatus getSubentMaterialMapper(const VxDbSubentId& id, VxGiMapper& mapper);
  virtual Velt::ErrorStatus setSubentVisualStyle(const VxDbSubentId& id, const VxDbObjectId& style);
  virtual Velt::ErrorStatus getSubentVisualStyle(const VxDbSubentId& id, VxDbObjectId& style);

  // --- shape

  virtual Velt::ErrorStatus area(double& area);
  virtual double length();
  // New entities, the caller's.
  virtual Velt::ErrorStatus copyFace(const VxDbSubentId& id, VxDbEntity*& entity);
  virtual Velt::ErrorStatus getFaceAndCopy(const VxDbSubentId& id, FACE*& face, VxDbEntity*& copy);
  // In the order of the ray; parameters count in lengths of the direction.
  virtual Velt::ErrorStatus rayTest(const VxGePoint3d& base, const VxGeVector3d& direction, double radius,
                                    VxArray<VxDbSubentId>& hits, VxArray<double>& params);
  // Of regions and surfaces: loop by loop, one curve for each edge.
  Velt::ErrorStatus getAllLoopsCurves(VxArray<int>& loopsPerFace, VxArray<int>& edgesPerLoop,
                                      VxArray<int>& edgesPerFace, VxArray<VxDbEntity*>& curves);
  Velt::ErrorStatus collectLoopCurves(VxArray<int>& loopsPerFace, VxArray<int>& edgesPerLoop,
                                      VxArray<int>& edgesPerFace, VxArray<VxDbEntity*>& curves, VxArray<EDGE*>& edges);

  // From which side the edges of a flat entity are seen as curves; others have none.
  virtual std::optional<VxGeVector3d> sideSeen() { return std::nullopt; }

  // --- drawing

  void bodyChanged() { m_kept.inMemory().changed(); }
  void setDrawOption(UInt8 option) { m_drawOption = option; }
  UInt8 drawOption() const { return m_drawOption; }
  // As sections cut it (section/liveCuts.cpp). False when the entity is to be drawn whole.
  bool drawLiveCut(VxGiWorldDraw* draw, int gripSize);
  bool drawCutBy(const VxDbSection& section, VxGiWorldDraw* draw, int gripSize);
  bool isDrawnAsLiveSection() const { return m_drawnAsLiveSection; }   // then no part can be picked
  void setAnalysisType(UInt32 type) { m_analysisType = type; }
  UInt32 analysisType() const { return m_analysisType; }

  // --- what the database calls

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer) override;
  Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer) override;
  Velt::ErrorStatus decomposeForSave(VxDb::VxDbDwgVersion version, VxDbObject*& replacement,
                                     VxDbObjectId& replacementId, bool& exchangeXData) override;
  Velt::ErrorStatus postDxfInObjectsFromVersion(VxDbDxfFiler* filer) override;
  Velt::ErrorStatus applyPartialUndo(VxDbDwgFiler* filer, VxRxClass* recordClass) override;
  Velt::ErrorStatus subClose() override;
  Velt::ErrorStatus subErase(bool erasing) override;
  Velt::ErrorStatus copyFrom(const VxRxObject* source) override;
  void connectToStub(VxDbStub* stub, bool flag) override;
  virtual Velt::ErrorStatus decomposeForR12Save(VxDbObject*& replacement, VxDbObjectId& replacementId,
                                                bool& exchangeXData);
  Velt::ErrorStatus audit(VxDbAuditInfo* info) override;
  void list() override;
  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix) override;
  Velt::ErrorStatus explode(VxDbVoidPtrArray& entities) override;
  Velt::ErrorStatus geomExtents(VxDbExtents& extents) override;
  bool isShapeAtHand() const override;
  void dragStatus(VxDb::DragStat) override {}
  bool subUsesGraphicsCache() override { return true; }

  Velt::ErrorStatus setColor(const VxCmColor& color, bool doSubents, VxDbDatabase* drawing) override;
  Velt::ErrorStatus setColorIndex(UInt16 index, bool doSubents) override;
  using VxDbImpEntity::setMaterial;
  Velt::ErrorStatus setMaterial(const VxDbObjectId& id, bool doSubents) override;

  UInt32 setAttributes(VxGiDrawableTraits* traits) override;
  bool prepareForParallelDraw(VxDbDwgFiler* record) override;
  bool worldDraw(VxGiWorldDraw* draw) override;
  void viewportDraw(VxGiViewportDraw* draw) override;

  VxDbEntity* subentPtr(const VxDbFullSubentPath& path) override;
  Velt::ErrorStatus getSubentPathsAtGsMarker(int type, Int64 marker, const VxGePoint3d& pick, const VxGeMatrix3d& view,
                                             int& count, VxDbFullSubentPath*& paths, int insertCount,
                                             const VxDbObjectId* inserts) override;
  Velt::ErrorStatus getGsMarkersAtSubentPath(const VxDbFullSubentPath& path, VxArray<Int64>& markers) override;
  Velt::ErrorStatus getOsnapPoints(int mode, Int64 marker, const VxGePoint3d& pick, const VxGePoint3d& last,
                                   const VxGeMatrix3d& view, VxGePoint3dArray& points, VxArray<int>& geomIds,
                                   const VxGeMatrix3d& insertion) override;
  using VxDbImpEntity::getGripPoints;
  Velt::ErrorStatus getGripPoints(VxGePoint3dArray& points, VxArray<int>& snapModes, VxArray<int>& geomIds) override;

protected:
  // Runs a move that leaves extended data as they are.
  template<class Move>
  Velt::ErrorStatus withoutExtendedData(const Move& move)
  {
    const bool followed = std::exchange(m_xdataFollowsTransform, false);
    const Velt::ErrorStatus status = move();
    m_xdataFollowsTransform = followed;
    return status;
  }

  virtual std::optional<BodyLines> ownLines() const { return std::nullopt; }   // else those of the drawing

  // The end of a listing: the box in the user's coordinate system, all zeros without a body. Numbers of texts.
  struct BoxTexts
  {
    int box, low, lowCorner, high, highCorner;
  };
  void listBox(const BoxTexts& texts);

  // What prepareForParallelDraw wrote, for a draw beside others; null for any other.
  static VxDbDwgFiler* parallelRecord(VxGiCommonDraw& draw);

private:
  // Materials or visual styles of faces: the kernel keeps them by handle, and another drawing may have given that handle
  // to something else. So their ids travel beside the body and turn the handles when they meet it again.
  enum class StyleKind { Material, VisualStyle };
  struct FaceStyles
  {
    std::map<UInt64, VxDbObjectId> ids;   // by the handle on the face
    bool isWaiting = false;               // was read, and the body is not in memory yet
    bool clearUnresolved = false;         // faces lose a style that leads nowhere
  };

  // Unions of solids that stand apart (dbImpModelerGeometryUnions.cpp)
  struct BoxChange
  {
    VxDbExtents before, after;
  };
  bool hasNamedParts(const BODY* body);
  Velt::ErrorStatus putBeside(const BoxChange& box, bool newRevision, const BodyChange& unite);
  void besideChanged(const VxDbExtents& extents, bool newRevision);
  Velt::ErrorStatus takeUnionBack(VxDbDwgFiler* filer);   // from the undo log, as the next
  Velt::ErrorStatus uniteAgain(VxDbDwgFiler* filer);

  void takeBody(ShownBody body);   // with everything that belongs to the one before

  // Filing (dbImpModelerGeometryFiling.cpp)
  bool keepsBodyInRecord(int filerType, int version) const;
  Velt::ErrorStatus writePicture(VxDbDwgFiler& filer);
  Velt::ErrorStatus readBody(VxDbDwgFiler* filer);
  void readBodyOfSource(VxDbDwgFiler* filer);

  // Styles of faces (dbImpModelerGeometryStyles.cpp)
  FaceStyles& stylesOf(StyleKind kind) { return kind == StyleKind::Material ? m_materials : m_visualStyles; }
  VxDbDatabase* styleDrawing() const;
  Velt::ErrorStatus checkStyle(StyleKind kind, const VxDbObjectId& id) const;
  Velt::ErrorStatus findStyle(StyleKind kind, const VxDbHandle& handle, VxDbObjectId& id) const;
  VxDbObjectId styleUnder(StyleKind kind, const VxDbHandle& handle) const;
  std::map<UInt64, VxDbObjectId> collectFaceStyles(StyleKind kind);
  void writeFaceStyles(StyleKind kind, VxDbDwgFiler* filer);
  void readFaceStyles(StyleKind kind, VxDbDwgFiler* filer);
  void applyFaceStyles(StyleKind kind, const FaceStyles& styles);
  void applyWaitingStyles();
  void findStylesAgain(VxDbDatabase* before);

  // Looks (dbImpModelerGeometryLooks.cpp)
  template<class Ask, class Set, class Remove>
  Velt::ErrorStatus setLook(bool doSubents, Ask partsHaveOwn, Set set, Remove remove);
  template<class Change>
  Velt::ErrorStatus changePart(const VxDbSubentId& id, bool isRightType, Change change);
  template<class Read>
  Velt::ErrorStatus readPart(const VxDbSubentId& id, bool isRightType, Read read);

  // Drawing (dbImpModelerGeometryDrawing.cpp)
  BodyLook settledLook() const;
  BodyLook drawnLook() const;

  KeptBody m_kept;
  std::optional<VxDbExtents> m_extents;   // of the body, once somebody asked
  FaceStyles m_materials;
  FaceStyles m_visualStyles;
  bool m_xdataFollowsTransform = true;
  UInt8 m_drawOption = 0;
  std::atomic<bool> m_drawnAsLiveSection{false};
  bool m_embedded = false;
  bool m_namingCheck = false;
  UInt32 m_analysisType = 0;
  bool m_copyingOwnFields = false;   // only those of derived classes are copied
  VxDbObjectId m_originalObject;
  VxGeMatrix3d m_movesAsCopy;
  std::unique_ptr<VxDbEntity> m_stateBackup;
  UInt32 m_changeCount = 0;
  std::optional<UInt32> m_namedAt;   // the change since which all parts are known to have names
  VxDbRevisionGuid m_revisionGuid;
};

// The body of an entity for as long as this lives, to read or, with readOnly false, to change.
class VxDbKelBodyLockGuard
{
public:
  explicit VxDbKelBodyLockGuard(VxDbImpModelerGeometry& entity, bool readOnly = true)
    : m_entity(entity), m_readOnly(readOnly),
      m_body(readOnly ? const_cast<BODY*>(entity.getLockedKELBody()) : entity.getLockedWritableKELBody())
  {}
  ~VxDbKelBodyLockGuard() { release(); }
  VxDbKelBodyLockGuard(const VxDbKelBodyLockGuard&) = delete;
  VxDbKelBodyLockGuard& operator=(const VxDbKelBodyLockGuard&) = delete;

  const BODY* body() const { return m_body; }
  BODY* writableBody() const { return m_readOnly ? nullptr : m_body; }
  void release()
  {
    if (!m_held)
      return;
    m_held = false;
    m_readOnly ? m_entity.unlockKELBody() : m_entity.commitWritableKELBody();
  }

private:
  VxDbImpModelerGeometry& m_entity;
  bool m_readOnly = true;
  bool m_held = true;
  BODY* m_body = nullptr;
};

// For the whole process: whether entities delete their bodies in the end, and whether a drawing's bodies are loaded
// while it is read instead of at the first lock. The second answers the value before.
QUARNET_API bool vxdbKELGetDeleteBodies();
QUARNET_API void vxdbKELSetDeleteBodies(bool on);
QUARNET_API bool vxdbSetForceKELResolveOnOpen(bool on);
// Whether the extents of bodies have to be as tight as they can be.
QUARNET_API bool vxdbIsEnabledTightExtents();
QUARNET_API void vxdbSetEnableTightExtents(bool on);
