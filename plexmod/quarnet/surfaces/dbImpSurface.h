// dbImpSurface.h
//
// The working half of a surface, and the base of those of all surface kinds. A kind that keeps how it was made overrides
// what follows from that: regenerateBody, getCreationEntities and its fields.
//
// Every new body goes in through setDoubleSidedBody: a sheet is seen from both sides, and its area counts once.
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

  // --- together with others (dbImpSurfaceBooleans.cpp)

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

  // --- edges that go on (dbImpSurfaceExtending.cpp). Options are those of VxDbSurface::EdgeExtensionType. Paths to other
  // entities are passed over.

  // newSurface: the extension, where it is to be one of its own. The surface stays as it is then.
  virtual Velt::ErrorStatus extendEdges(const VxArray<VxDbFullSubentPath>& edges, double distance, int option,
                                        VxDbSurface*& newSurface);
  static Velt::ErrorStatus extendEdgesAssociative(const VxDbObjectId& surface, const VxArray<VxDbFullSubentPath>& edges,
                                                  int option, double distance, VxDbObjectId& action);
  // The surface stays in all of these: a copy with longer edges, the extension alone, and that as a surface. The last two
  // take paths to any entity, and need an option with kNewSurface.
  Velt::ErrorStatus extendedBodyCopy(const VxArray<VxDbFullSubentPath>& edges, int option, double distance,
                                     KelOwner<BODY>& body);
  Velt::ErrorStatus extensionBody(const VxArray<VxDbFullSubentPath>& edges, int option, double distance,
                                  KelOwner<BODY>& body);
  Velt::ErrorStatus createExtendedSurface(const VxArray<VxDbFullSubentPath>& edges, int option, double distance,
                                          VxDbSurface*& newSurface);

  // --- edges rounded and cut off (dbImpSurfaceBlends.cpp)

  // The callback hears of the blend before and after it, to keep names of faces and edges.
  // The base face may have come in pieces.
  virtual Velt::ErrorStatus chamferEdges(const VxArray<VxDbSubentId*>& edges, const VxArray<VxDbSubentId>& baseFace,
                                         double baseDistance, double otherDistance,
                                         IVxDbAssocPersSubentManagerReevaluateCallback* callback);
  virtual Velt::ErrorStatus filletEdges(const VxArray<VxDbSubentId*>& edges, const VxArray<double>& radii,
                                        const VxArray<double>& startSetbacks, const VxArray<double>& endSetbacks,
                                        IVxDbAssocPersSubentManagerReevaluateCallback* callback);
  // associative: an action makes the edit, and the surface stays as it is until that is evaluated.
  Velt::ErrorStatus chamferEdges(const VxArray<VxDbSubentId*>& edges, const VxDbSubentId& baseFace, double baseDistance,
                                 double otherDistance, bool associative);
  Velt::ErrorStatus filletEdges(const VxArray<VxDbSubentId*>& edges, double radius, bool associative);

  // --- made from profiles (sweptSurfaceCreators.cpp, loftedSurfaceCreators.cpp): what the creators of VxDbSurface do. A
  // network also takes over how smoothly its curves are joined.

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

  // --- patches, fillets between surfaces and blends, with the actions that keep them (dbImpSurfaceFactories.cpp,
  // loftedSurfaceCreators.cpp)

  // post: into the working drawing, and the surface comes out as an id alone.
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

  // Before a surface is made from this one. True when the action that keeps it will run for that (dbImpSurfaceInputs.cpp).
  QUARNET_API static bool refreshInputSurface(const VxDbObjectId& id);

  // One for each face, appended; the caller's (dbImpSurfaceToNurbs.cpp).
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
                                       bool deleteOld);   // false: the old one was deleted by others, or is theirs
  Velt::ErrorStatus setDoubleSidedBody(KelOwner<BODY> body);
  Velt::ErrorStatus setRebuiltBody(KelOwner<BODY> body);   // made anew in place of the former, whose looks it gets
  Velt::ErrorStatus setOwnShape(KelOwner<BODY> body);      // what the surface has built from its inputs
  bool isAsItBuildsItself() override;
  // Ends an edit by hand: the actions that make the surface would take it back, so they go. Nothing while an action runs.
  Velt::ErrorStatus editedByHand(Velt::ErrorStatus status);
  // Ends a change of what is below all live edits: they go on from the new shape.
  Velt::ErrorStatus reshaped(Velt::ErrorStatus status);
  static std::unique_ptr<VxDbSurface> plainSurfaceOf(KelOwner<BODY> body);
  std::unique_ptr<VxDbSurface> plainCopy();   // of the same shape and look

  // --- how it was made. A plain surface does not know.

  virtual void getCreationEntities(VxArray<VxDbEntity*>& entities) { entities.removeAll(); }   // new ones, the caller's

  // --- what the database calls

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer) override;
  Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer) override;
  Velt::ErrorStatus preRecomposeFromCurrentVersion(bool& changed) override;
  Velt::ErrorStatus subClose() override;
  Velt::ErrorStatus getSubentClassId(const VxDbFullSubentPath& path, GUID* id) override;
  void list() override;
  void listSurfaceCommon();   // without what is special to a kind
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

  Int32 decompositionType() const;   // which kind of surface that an earlier release does not know; 0 for others
  Velt::ErrorStatus decomposeForEarlierRelease(const VxDb::VxDbDwgVersion& version) override;

protected:
  static bool carriesFields(VxDb::FilerType type);   // false where only references are collected
  std::optional<BodyLines> ownLines() const override { return BodyLines{m_uDensity, m_vDensity, m_wireframeType}; }
  void listAssociativity();

private:
  Velt::ErrorStatus readPackedData(const std::vector<UInt8>& bytes, VxDbDatabase* drawing);
  Velt::ErrorStatus recomposeFromPlainSurface();

  // Whether results become the surface's own shape, rather than a new surface's.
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
  bool m_isPacking = false;   // only what the surface has beside its body and its looks is filed
  VxArray<VxDbObjectId> m_highlightedInputs;
};
