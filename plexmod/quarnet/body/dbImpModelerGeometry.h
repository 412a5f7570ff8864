// dbImpModelerGeometry.h
//
// The common base of the entities with a kernel body: solids, regions, bodies and surfaces. It saves, loads, moves and draws the
// body, and identifies faces and edges by their index in it.
//
// StoredBody (storedBody.h) stores the body and counts its locks. The first lock loads the body into memory. A lock returns null if
// the entity is empty, or if its record cannot be read.
//
// Change the body by changeBody. If that is impossible, first call assertWriteEnabled, because the undo image that it makes needs
// the unchanged body; then lock the body for writing; then call `modified`.
#pragma once

#include "dbImpEntity.h"
#include "dbRevision.h"
#include "quarnetApi.h"
#include "storedBody.h"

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

  const BODY* getLockedKELBody() { return m_stored.lockToRead(); }
  void unlockKELBody() { m_stored.unlockToRead(); }
  BODY* getLockedWritableKELBody() { return m_stored.lockToWrite(); }
  void commitWritableKELBody();
  void unlockWritableKELBody() { m_stored.unlockToWrite(false); }   // the body was consumed, or stayed as it was
  bool isNull() { return m_stored.isEmpty(); }
  KelOwner<BODY> copyBody() { return m_stored.copyBody(); }
  void setBody(KelOwner<BODY>&& body);      // null empties the entity. The undo image is made here
  Velt::ErrorStatus takeOver(BODY* body);   // the same for a body that still belongs to the caller after a failure
  // Must be called after every edit by the user, otherwise actions would undo it.
  void keepEdit(bool isMadeAnew = false);
  void dropKelBody();   // call this after the body was deleted or taken over elsewhere
  // Takes over a body that the caller has made, if this kind of entity accepts it. A refused body still belongs to the caller.
  virtual Velt::ErrorStatus setKELBody(BODY* body) = 0;
  // Changes the body in place, so that its remaining parts keep their addresses. The operation gets null if the entity is empty. It
  // may consume the body, and leave null or a new one in its place. If it fails, it must leave the body as it was.
  using BodyChange = std::function<Velt::ErrorStatus(BODY*& body)>;
  Velt::ErrorStatus changeBody(const BodyChange& change);
  // Unites this solid with another one that lies apart from it, and leaves the other one empty. The time depends only on the size of
  // the other solid. False, with nothing changed, if the bounding boxes of their lumps overlap, if parts of them have no names yet, or
  // if this solid's colour or material is not the current one of the drawing.
  bool uniteDisjoint(VxDbImpModelerGeometry& other);

  void modified(bool withGraphics, bool, bool newRevision);
  UInt32 changeCount() const { return m_changeCount; }
  VxDbRevisionGuid& revisionGuid() { return m_revisionGuid; }

  // An embedded entity is part of another object's data, and its body stays with it.
  void setEmbedded(bool embedded) { m_embedded = embedded; }

  // For a copy outside all drawings: the entity from which it was made, and all transformations of the copy since then.
  const VxDbObjectId& originalObject() const { return m_originalObject; }
  void setOriginalObject(const VxDbObjectId& original) { m_originalObject = original; }
  const VxGeMatrix3d& transformSinceCopy() const { return m_transformSinceCopy; }
  VxDbDatabase* originalObjectDatabase() const;   // the entity's own drawing if it has one
  // While the entity is dragged: a copy from before all edits by actions, or null.
  const VxDbEntity* stateBackupEntity() const { return m_stateBackup.get(); }
  void setStateBackupEntity(VxDbEntity* backup);   // takes ownership

  // True for the copy of an entity that an action keeps as its former state: it moves only together with the entity.
  bool staysInPlace() const;

  // The next close gives names to the parts of the body, so that others can refer to them.
  void setNamingCheckMark() { m_namingCheck = true; }
  bool hasNamingCheckMark() const { return m_namingCheck; }
  void insureNamingDataOnClose();
  // Appends the ids of the naming manager that the body and the entity use: those of steps, and those of single faces and edges.
  virtual void collectPersSubentNamingData(VxArray<UInt32>& stepIds, VxArray<UInt32>& persSubentIds);
  virtual void clonePersSubentNamingData(VxDbAssocPersSubentManagerCloner* cloner);   // gives new ids to a copy
  // Rebuilds the body from the data from which the entity was made, which gives names to all its parts. False if that is not
  // possible.
  virtual bool rebuildWithNames() { return false; }

  // Rebuilds the body from the data from which the entity was made. Does nothing if there is no such data.
  virtual Velt::ErrorStatus regenerateBody() { return Velt::Ok; }
  virtual bool isReproducible() { return true; }   // false if a rebuild would undo edits
  virtual bool isBuiltByHistory() { return false; }

  // --- faces, edges and vertices

  virtual VxDbSubentId kelSubentId(const ENTITY* entity);
  virtual ENTITY* kelSubentPtr(const VxDbSubentId& id);
  // Also finds parts of the steps of a history.
  virtual ENTITY* internalSubentPtr(const VxDbSubentId& id) { return kelSubentPtr(id); }
  // Enumerates the parts. There is only one enumeration at a time for each entity, so change parts only after it.
  virtual void startIter(UInt32 type);
  virtual VxDbSubentId nextSubentId(UInt32 type, bool = false);
  int getFaceCount() const;   // 0 while the body is not in memory
  virtual Velt::ErrorStatus getVertexData(const VxDbSubentId& id, VxArray<VxGePoint3d>& points,
                                          VxArray<Int64>& markers);

  // Colours, materials and styles of single faces, and colours of edges. A colour that is set on a face also goes to its edges.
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
  // These return new entities, which belong to the caller.
  virtual Velt::ErrorStatus copyFace(const VxDbSubentId& id, VxDbEntity*& entity);
  virtual Velt::ErrorStatus getFaceAndCopy(const VxDbSubentId& id, FACE*& face, VxDbEntity*& copy);
  // Returns the parts that the ray meets, in this order. Parameters are multiples of the direction's length.
  virtual Velt::ErrorStatus rayTest(const VxGePoint3d& base, const VxGeVector3d& direction, double radius,
                                    VxArray<VxDbSubentId>& hits, VxArray<double>& params);
  // Returns the edges of a region or surface as curves, loop by loop.
  Velt::ErrorStatus getAllLoopsCurves(VxArray<int>& loopsPerFace, VxArray<int>& edgesPerLoop,
                                      VxArray<int>& edgesPerFace, VxArray<VxDbEntity*>& curves);
  Velt::ErrorStatus collectLoopCurves(VxArray<int>& loopsPerFace, VxArray<int>& edgesPerLoop,
                                      VxArray<int>& edgesPerFace, VxArray<VxDbEntity*>& curves, VxArray<EDGE*>& edges);

  // Returns the normal for curves that are made from the edges of the entity. Nothing if the entity need not be planar.
  virtual std::optional<VxGeVector3d> curveNormal() { return std::nullopt; }

  // --- drawing

  void bodyChanged() { m_stored.inMemory().changed(); }
  void discardPicture() { m_stored.inMemory().discardPicture(); }
  void setDrawOption(UInt8 option) { m_drawOption = option; }
  UInt8 drawOption() const { return m_drawOption; }
  // Draws the entity as live sections cut it (section/liveCuts.cpp). False if it is to be drawn whole.
  bool drawLiveCut(VxGiWorldDraw* draw, int gripSize);
  bool drawCutBy(const VxDbSection& section, VxGiWorldDraw* draw, int gripSize);
  bool isDrawnAsLiveSection() const { return m_drawnAsLiveSection; }   // if true, no part can be picked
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
  bool isShapeLoaded() const override;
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

  // Nothing: the settings of the drawing apply.
  virtual std::optional<BodyLines> ownLines() const { return std::nullopt; }

  // Ends a listing with the bounding box in the user's coordinate system, all zeros without a body. BoxTexts holds the numbers of
  // the texts.
  struct BoxTexts
  {
    int box, low, lowCorner, high, highCorner;
  };
  void listBox(const BoxTexts& texts);

  // Returns the record that prepareForParallelDraw has written, if this draw runs on another thread. Otherwise null.
  static VxDbDwgFiler* parallelRecord(VxGiCommonDraw& draw);

private:
  // Materials or visual styles of faces. The kernel keeps them by handle, but in another drawing a handle may belong to another
  // object. So their ids are filed beside the body, and when the body is in memory again, its faces get the handles that belong to
  // these ids.
  enum class StyleKind { Material, VisualStyle };
  struct FaceStyles
  {
    std::map<UInt64, VxDbObjectId> ids;   // keys: handles on the faces
    bool isWaiting = false;               // read, but not yet applied: the body is not in memory
    bool clearUnresolved = false;         // faces lose a style that cannot be found
  };

  // Unions of solids that do not touch (dbImpModelerGeometryUnions.cpp)
  struct BoxChange
  {
    VxDbExtents before, after;
  };
  bool hasNamedParts(const BODY* body);
  Velt::ErrorStatus applyUnion(const BoxChange& box, bool newRevision, const BodyChange& unite);
  void updateAfterUnion(const VxDbExtents& extents, bool newRevision);
  // Undo and redo a union by its record in the undo log.
  Velt::ErrorStatus undoUnion(VxDbDwgFiler* filer);
  Velt::ErrorStatus redoUnion(VxDbDwgFiler* filer);

  void takeBody(ShownBody body);   // also discards styles that were to be applied to the former body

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

  StoredBody m_stored;
  std::optional<VxDbExtents> m_extents;   // nothing until computed
  FaceStyles m_materials;
  FaceStyles m_visualStyles;
  bool m_xdataFollowsTransform = true;
  UInt8 m_drawOption = 0;
  std::atomic<bool> m_drawnAsLiveSection{false};
  bool m_embedded = false;
  bool m_namingCheck = false;
  UInt32 m_analysisType = 0;
  bool m_copyingOwnFields = false;   // true while copyFrom copies only the fields of derived classes
  VxDbObjectId m_originalObject;
  VxGeMatrix3d m_transformSinceCopy;
  std::unique_ptr<VxDbEntity> m_stateBackup;
  UInt32 m_changeCount = 0;
  std::optional<UInt32> m_namedAt;   // value of m_changeCount at which all parts had names
  VxDbRevisionGuid m_revisionGuid;
};

// Locks the body of an entity during its own lifetime, to read it or, with readOnly false, to change it.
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

// Settings of the whole process: whether entities delete their bodies in their destructors, and whether bodies are loaded while a
// drawing is read instead of at the first lock. The latter function returns the former value.
QUARNET_API bool vxdbKELGetDeleteBodies();
QUARNET_API void vxdbKELSetDeleteBodies(bool on);
QUARNET_API bool vxdbSetForceKELResolveOnOpen(bool on);
// Whether the extents of bodies have to be as tight as they can be.
QUARNET_API bool vxdbIsEnabledTightExtents();
QUARNET_API void vxdbSetEnableTightExtents(bool on);
