// dbImpSurface.h
//
// Implementation of VxDbSurface, and the base class for the implementations of all surface kinds. A kind that stores what
// it was made from overrides regenerateBody and getCreationEntities, and files additional fields.
//
// New bodies are set by setDoubleSidedBody. It makes the sheet double-sided: visible from both sides, with its area counted
// once.
#pragma once

#include "body/dbImpModelerGeometry.h"
#include "dbFiler.h"
#include "dbSurface.h"

class IVxDbAssocPersSubentManagerReevaluateCallback;
class VxDbLoftProfileData;
class VxDbLoftedSurface;

class VxDbImpSurface : public VxDbImpModelerGeometry
{
public:
  explicit VxDbImpSurface(VxDbEntity* self);

  VxDbSurface* publicSelf() const { return static_cast<VxDbSurface*>(self()); }

  // --- booleans, interference and imprints with other entities (dbImpSurfaceBooleans.cpp)

  virtual Velt::ErrorStatus collectInterference(VxArray<VxDbEntity*>& results, const VxDbEntity* other);
  virtual Velt::ErrorStatus unionWith(const VxDbEntity* other, VxDbSurface*& newSurface);
  virtual Velt::ErrorStatus subtract(const VxDbEntity* other, VxDbSurface*& newSurface);
  virtual Velt::ErrorStatus intersect(const VxDbEntity* other, VxArray<VxDbEntity*>& results);
  virtual Velt::ErrorStatus imprintEntity(const VxDbEntity* entity);

  // --- cuts and conversions (dbImpSurfaceCuts.cpp)

  virtual Velt::ErrorStatus sectionWithPlane(const VxGePlane& plane, VxArray<VxDbEntity*>& results);
  virtual Velt::ErrorStatus splitByPlane(const VxGePlane& plane, VxDbSurface*& otherHalf, VxDbSurface*& newSurface);
  virtual Velt::ErrorStatus splitBySurface(const VxDbEntity* cutter, VxDbSurface*& otherHalf, VxDbSurface*& newSurface);
  virtual Velt::ErrorStatus convertToRegion(VxArray<VxDbEntity*>& regions);
  virtual Velt::ErrorStatus thicken(double thickness, bool, VxDb3dSolid*& solid);
  static Velt::ErrorStatus createFrom(const VxDbEntity* entity, VxDbSurface*& surface);   // surfaceFromEntity.cpp

  // --- extending edges (dbImpSurfaceExtending.cpp). `option` combines values of VxDbSurface::EdgeExtensionType. Paths that
  // lead to other entities are ignored.

  // With kNewSurface the extension is returned as newSurface, and this surface does not change.
  virtual Velt::ErrorStatus extendEdges(const VxArray<VxDbFullSubentPath>& edges, double distance, int option,
                                        VxDbSurface*& newSurface);
  static Velt::ErrorStatus extendEdgesAssociative(const VxDbObjectId& surface, const VxArray<VxDbFullSubentPath>& edges,
                                                  int option, double distance, VxDbObjectId& action);
  // The following three functions do not change the surface. They return, in this order, a copy of its body with extended edges,
  // the body of the extension alone, and the extension as a new surface. The last two accept paths to any entity, and need
  // kNewSurface in `option`.
  Velt::ErrorStatus extendedBodyCopy(const VxArray<VxDbFullSubentPath>& edges, int option, double distance,
                                     KelOwner<BODY>& body);
  Velt::ErrorStatus extensionBody(const VxArray<VxDbFullSubentPath>& edges, int option, double distance,
                                  KelOwner<BODY>& body);
  Velt::ErrorStatus createExtendedSurface(const VxArray<VxDbFullSubentPath>& edges, int option, double distance,
                                          VxDbSurface*& newSurface);

  // --- fillets and chamfers on edges (dbImpSurfaceBlends.cpp)

  // The callback is called before and after the blend, to keep the names of faces and edges. The base face is an array
  // because it may have been split into several faces.
  virtual Velt::ErrorStatus chamferEdges(const VxArray<VxDbSubentId*>& edges, const VxArray<VxDbSubentId>& baseFace,
                                         double baseDistance, double otherDistance,
                                         IVxDbAssocPersSubentManagerReevaluateCallback* callback);
  virtual Velt::ErrorStatus filletEdges(const VxArray<VxDbSubentId*>& edges, const VxArray<double>& radii,
                                        const VxArray<double>& startSetbacks, const VxArray<double>& endSetbacks,
                                        IVxDbAssocPersSubentManagerReevaluateCallback* callback);
  // associative: the surface is edited by an action, and does not change before that action is evaluated.
  Velt::ErrorStatus chamferEdges(const VxArray<VxDbSubentId*>& edges, const VxDbSubentId& baseFace, double baseDistance,
                                 double otherDistance, bool associative);
  Velt::ErrorStatus filletEdges(const VxArray<VxDbSubentId*>& edges, double radius, bool associative);

  // --- surfaces from profiles (sweptSurfaceCreators.cpp, loftedSurfaceCreators.cpp): the implementation of the creators of
  // VxDbSurface. The curves of a network are loft profiles here, which can also require continuity with adjacent faces.

  QUARNET_API static Velt::ErrorStatus createExtrudedSurfaceImp(VxDb3dProfile* profile, const VxGeVector3d& direction,
                                                                VxDbSweepOptions& options,
                                                                VxDbExtrudedSurface*& surface);
  QUARNET_API static Velt::ErrorStatus createExtrudedSurfaceImp(VxDb3dProfile* profile, const VxGeVector3d& direction,
                                                                VxDbSweepOptions& options, bool associative,
                                                                VxDbObjectId& surface);
  QUARNET_API static Velt::ErrorStatus createRevolvedSurfaceImp(VxDb3dProfile* profile, const VxGePoint3d& axisPoint,
                                                                const VxGeVector3d& axis, double revolveAngle,
                                                                double startAngle, VxDbRevolveOptions& options,
                                                                VxDbRevolvedSurface*& surface);
  QUARNET_API static Velt::ErrorStatus createRevolvedSurfaceImp(VxDb3dProfile* profile, const VxGePoint3d& axisPoint,
                                                                const VxGeVector3d& axis, double revolveAngle,
                                                                double startAngle, VxDbRevolveOptions& options,
                                                                bool associative, VxDbObjectId& surface);
  QUARNET_API static Velt::ErrorStatus createRevolvedSurfaceImp(VxDb3dProfile* profile, VxDb3dProfile* axis,
                                                                bool reverseAxis, double revolveAngle,
                                                                double startAngle, VxDbRevolveOptions& options,
                                                                VxDbRevolvedSurface*& surface);
  QUARNET_API static Velt::ErrorStatus createRevolvedSurfaceImp(VxDb3dProfile* profile, VxDb3dProfile* axis,
                                                                bool reverseAxis, double revolveAngle,
                                                                double startAngle, VxDbRevolveOptions& options,
                                                                bool associative, VxDbObjectId& surface);
  QUARNET_API static Velt::ErrorStatus createSweptSurfaceImp(VxDb3dProfile* profile, VxDb3dProfile* path,
                                                             VxDbSweepOptions& options, VxDbSweptSurface*& surface);
  QUARNET_API static Velt::ErrorStatus createSweptSurfaceImp(VxDb3dProfile* profile, VxDb3dProfile* path,
                                                             VxDbSweepOptions& options, bool associative,
                                                             VxDbObjectId& surface);
  QUARNET_API static Velt::ErrorStatus createLoftedSurfaceImp(const VxArray<VxDbLoftProfile*>& sections,
                                                              const VxArray<VxDbLoftProfile*>& guides,
                                                              VxDbLoftProfile* path, VxDbLoftOptions& options,
                                                              VxDbSurface*& surface);
  QUARNET_API static Velt::ErrorStatus createLoftedSurfaceImp(const VxArray<VxDbLoftProfile*>& sections,
                                                              const VxArray<VxDbLoftProfile*>& guides,
                                                              VxDbLoftProfile* path, VxDbLoftOptions& options,
                                                              bool associative, VxDbObjectId& surface);
  QUARNET_API static Velt::ErrorStatus createNetworkSurfaceImp(const VxArray<VxDbLoftProfile*>& uProfiles,
                                                               const VxArray<VxDbLoftProfile*>& vProfiles,
                                                               VxDbSurface*& surface);
  QUARNET_API static Velt::ErrorStatus createNetworkSurfaceImp(const VxArray<VxDbLoftProfile*>& uProfiles,
                                                               const VxArray<VxDbLoftProfile*>& vProfiles,
                                                               bool associative, VxDbObjectId& surface);

  // --- patches, fillets between surfaces and blends, and the actions that keep them up to date (dbImpSurfaceFactories.cpp,
  // loftedSurfaceCreators.cpp)

  // post: adds the surface to the working drawing and returns only its id. Otherwise the caller gets the surface itself.
  QUARNET_API static Velt::ErrorStatus createNonAssocPatchSurface(const VxArray<VxDbFullSubentPath>& edges,
                                                                  const VxArray<VxDbFullSubentPath>& faces,
                                                                  const VxArray<VxDbObjectId>& entityIds,
                                                                  const VxArray<VxDbObjectId>& constraintIds,
                                                                  int continuity, double bulge, bool post,
                                                                  VxDbSurface*& surface, VxDbObjectId& surfaceId);
  QUARNET_API static Velt::ErrorStatus createAssocPatchActionBody(const VxDbObjectId& surfaceId,
                                                                  const VxArray<VxDbFullSubentPath>& edges,
                                                                  const VxArray<VxDbFullSubentPath>& faces,
                                                                  const VxArray<VxDbObjectId>& entityIds,
                                                                  const VxArray<VxDbObjectId>& constraintIds,
                                                                  int continuity, double bulge, bool associative);
  QUARNET_API static Velt::ErrorStatus createNonAssocFilletSurface(
    const VxDbObjectId& first, const VxGePoint3d& firstPick, const VxDbObjectId& second, const VxGePoint3d& secondPick,
    double radius, int trimMode, const VxGeVector3d& projectionDirection, bool post, VxDbSurface*& surface,
    VxDbObjectId& surfaceId);
  QUARNET_API static Velt::ErrorStatus createAssocFilletActionBody(
    const VxDbObjectId& surfaceId, const VxDbObjectId& first, const VxGePoint3d& firstPick, const VxDbObjectId& second,
    const VxGePoint3d& secondPick, double radius, int trimMode, const VxGeVector3d& projectionDirection,
    bool associative);

  QUARNET_API static Velt::ErrorStatus createNonAssocBlendSurface(VxDbLoftProfileData* start, VxDbLoftProfileData* end,
                                                                  VxDbBlendOptions* options, bool post,
                                                                  VxDbLoftedSurface*& surface, VxDbObjectId& surfaceId);
  QUARNET_API static Velt::ErrorStatus createAssocBlendActionBody(const VxDbObjectId& surfaceId,
                                                                  VxDbLoftProfileData* start, VxDbLoftProfileData* end,
                                                                  VxDbBlendOptions* options, bool associative);

  // Brings a surface up to date before another one is made from it (dbImpSurfaceInputs.cpp). True if the action that made
  // it has been marked as changed: the caller must evaluate the drawing's actions to have it rebuilt.
  QUARNET_API static bool refreshInputSurface(const VxDbObjectId& id);

  // Appends a NURBS surface for each face (dbImpSurfaceToNurbs.cpp). The caller owns them.
  Velt::ErrorStatus convertToNurbSurface(VxArray<VxDbNurbSurface*>& surfaces);

  // --- settings

  virtual UInt16 uIsolineDensity() const { return m_uDensity; }
  virtual Velt::ErrorStatus setUIsolineDensity(UInt16 density);
  virtual UInt16 vIsolineDensity() const { return m_vDensity; }
  virtual Velt::ErrorStatus setVIsolineDensity(UInt16 density);
  virtual VxDbSurface::WireframeType getWireframeType() const { return m_wireframeType; }
  virtual Velt::ErrorStatus setWireframeType(VxDbSurface::WireframeType type);

  // --- shape

  virtual Velt::ErrorStatus getPerimeter(double& perimeter);
  bool isPlanar() override;
  Velt::ErrorStatus getPlane(VxGePlane& plane, VxDb::Planarity& planarity) override;
  Velt::ErrorStatus setKELBody(BODY* body) override { return setKELBody(body, true); }
  virtual Velt::ErrorStatus setKELBody(ENTITY* body,
                                       bool deleteOld);   // false if the caller owns the old body or it was consumed
  Velt::ErrorStatus setDoubleSidedBody(KelOwner<BODY> body);
  // Replaces the body and keeps the colours and materials of the old one.
  Velt::ErrorStatus setRebuiltBody(KelOwner<BODY> body);
  // Sets the body that the surface has built from its own inputs.
  Velt::ErrorStatus setOwnShape(KelOwner<BODY> body);
  bool isReproducible() override;
  // Ends a manual edit that returned `status`. If it succeeded, removes the actions that control the surface, because they
  // would undo the edit at their next evaluation. Does nothing more while an action is being evaluated.
  Velt::ErrorStatus finishManualEdit(Velt::ErrorStatus status);
  // Ends a change of the surface's initial shape, to which actions apply their edits: makes them start from the new shape.
  Velt::ErrorStatus finishShapeChange(Velt::ErrorStatus status);
  static std::unique_ptr<VxDbSurface> plainSurfaceOf(KelOwner<BODY> body);
  std::unique_ptr<VxDbSurface> plainCopy();   // with the same shape and properties

  // --- the entities that it was made from. A plain surface has none.

  // New entities, owned by the caller.
  virtual void getCreationEntities(VxArray<VxDbEntity*>& entities) { entities.removeAll(); }

  // --- what the database calls

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer) override;
  Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer) override;
  Velt::ErrorStatus preRecomposeFromCurrentVersion(bool& changed) override;
  Velt::ErrorStatus subClose() override;
  Velt::ErrorStatus getSubentClassId(const VxDbFullSubentPath& path, GUID* id) override;
  void list() override;
  void listSurfaceCommon();   // the properties that all kinds of surfaces have
  const wchar_t* descriptionText() override;
  void saveAs(VxGiWorldDraw* draw, int type) override;
  bool hideMeForDragging() override { return true; }
  bool subUsesGraphicsCache() override { return publicSelf()->usesGraphicsCache(); }

  // --- grips and parts (dbImpSurfaceGrips.cpp)

  Velt::ErrorStatus getGripPoints(VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                  const VxGeVector3d& viewDir, int flags) override;
  Velt::ErrorStatus getGripPoints(VxGePoint3dArray& points, VxArray<int>& snapModes, VxArray<int>& geomIds) override;
  Velt::ErrorStatus getGripEntityUCS(const void* appData, VxGeVector3d& normal, VxGePoint3d& origin,
                                     VxGeVector3d& xAxis) override;
  void gripStatus(VxDb::GripStat status) override;
  Velt::ErrorStatus moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags) override;
  Velt::ErrorStatus moveGripPoints(const VxArray<int>& indices, const VxGeVector3d& offset) override;
  Velt::ErrorStatus moveStretchPoints(const VxArray<int>& indices, const VxGeVector3d& offset) override;
  Velt::ErrorStatus highlight(const VxDbFullSubentPath& path, bool all) override;
  Velt::ErrorStatus unhighlight(const VxDbFullSubentPath& path, bool all) override;
  VxDbEntity* subentPtr(const VxDbFullSubentPath& path) override;
  Velt::ErrorStatus deleteSubentPaths(const VxArray<VxDbFullSubentPath>& paths) override;

  // --- earlier releases (dbImpSurfaceEarlierReleases.cpp)

  // Returns the number of the surface's kind if earlier releases do not know that kind, otherwise 0.
  Int32 decompositionType() const;
  Velt::ErrorStatus decomposeForEarlierRelease(const VxDb::VxDbDwgVersion& version) override;

protected:
  static bool carriesFields(VxDb::FilerType type);   // false for filers that only collect references
  std::optional<BodyLines> ownLines() const override { return BodyLines{m_uDensity, m_vDensity, m_wireframeType}; }
  void listAssociativity();

private:
  Velt::ErrorStatus readPackedData(const std::vector<UInt8>& bytes, VxDbDatabase* drawing);
  Velt::ErrorStatus recomposeFromPlainSurface();

  // True if the result of an edit replaces the shape of this surface. Otherwise it becomes a new surface.
  bool changesInPlace() const;
  bool changesInPlaceWith(const VxDbEntity* other);
  Velt::ErrorStatus install(KelOwner<BODY> body, bool inPlace, VxDbSurface*& newSurface);
  Velt::ErrorStatus combine(VxDb::BoolOperType operation, const VxDbEntity* other, KelOwner<BODY>& apart);
  Velt::ErrorStatus combine(VxDb::BoolOperType operation, const VxDbEntity* other, VxDbSurface*& newSurface);

  template<class T>
  Velt::ErrorStatus changeSetting(T& setting, T value);

  UInt16 m_uDensity = 0;
  UInt16 m_vDensity = 0;
  VxDbSurface::WireframeType m_wireframeType = VxDbSurface::kIsolines;
  // True while the surface files only its own fields and those of its kind, without body and entity properties.
  bool m_isPacking = false;
  VxArray<VxDbObjectId> m_highlightedInputs;
};
