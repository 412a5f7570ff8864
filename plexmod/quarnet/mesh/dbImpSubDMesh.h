// dbImpSubDMesh.h
//
// The implementation of a mesh entity. It owns two objects of the subdivision library: the polygon mesh that users edit (the plain
// mesh) and the smoothed mesh that is computed from it. It also holds what that library does not know: the smoothness level and its
// limits, the properties of single faces, edges and vertices, and entities made from these parts on request. Both mesh objects
// exist or neither does; without them the entity has no mesh data.
//
// Every edit runs through `change`: it edits a copy of the plain mesh, which replaces the mesh once it has been smoothed. If an
// edit is refused, the entity stays as it was.
//
// A mesh that is being dragged keeps a copy of itself from before the drag. Each step of the drag starts from that copy and records
// no undo. At the end of the drag the mesh is restored, and the caller then makes the change once more, with undo.
#pragma once

#include "dbImpEntity.h"
#include "dbSubDMesh.h"
#include "kernel/kelOwner.h"
#include "sdSubDMesh.h"
#include "subDMeshDrawables.h"
#include "subDMeshSubentGrip.h"
#include "subDMeshSubentProperties.h"

#include <functional>
#include <memory>
#include <tuple>

class VxDbImpSubDMesh : public VxDbImpEntity
{
public:
  explicit VxDbImpSubDMesh(VxDbSubDMesh* self);
  ~VxDbImpSubDMesh() override;

  bool hasMeshData() const { return m_mesh && m_smoothMesh; }
  // False also for a mesh with too many faces to be smoothed at its level.
  bool hasShape() const { return hasMeshData() && m_smoothMesh->vertexCount() > 0; }
  const ZqSdPolygonMesh* mesh() const { return m_mesh.get(); }
  const ZqSdSubDMesh* smoothMesh() const { return m_smoothMesh.get(); }
  int level() const { return m_level; }
  // NoMeshData without a mesh, InvalidInput if the mesh has no such part.
  Velt::ErrorStatus checkSubent(const VxDbSubentId& id) const;
  static bool isPartOf(const ZqSdPolygonMesh& mesh, const VxDbSubentId& id);

  // --- the whole mesh

  using Builder = std::function<Velt::ErrorStatus(ZqSdPolygonMesh&)>;

  // Replaces the whole mesh by what the builder makes. Changes nothing if the builder fails or the level is refused.
  Velt::ErrorStatus create(int level, const Builder& build);
  // NotApplicable for a level beyond the host's limit, SizeOutOfRange if the smooth mesh would have too many faces.
  Velt::ErrorStatus checkSubdLevel(const ZqSdPolygonMesh& mesh, int level) const;

  Velt::ErrorStatus copyFrom(const VxRxObject* source) override;
  Velt::ErrorStatus geomExtents(VxDbExtents& extents) override;
  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix) override;
  void dragStatus(VxDb::DragStat status) override;

  // --- changes. kShape keeps the indices of all parts, kFaces may change them.

  enum ChangeKind { kShape, kFaces };
  enum DragUse { kNotInDrags, kAlsoInDrags };   // whether the change may be one step of a drag
  Velt::ErrorStatus change(ChangeKind kind, DragUse use, const Builder& edit)
  {
    return change(kind, use, m_level, edit);
  }
  // Selects the parts in the mesh before the edit.
  Velt::ErrorStatus changeSelected(const VxArray<VxDbFullSubentPath>& parts, ChangeKind kind, DragUse use,
                                   const Builder& edit);
  Velt::ErrorStatus raiseLevel();
  Velt::ErrorStatus lowerLevel();   // NotApplicable at level 0
  Velt::ErrorStatus refineAll();
  Velt::ErrorStatus refineFaces(const VxArray<VxDbFullSubentPath>& faces);
  Velt::ErrorStatus mergeFaces(const VxArray<VxDbFullSubentPath>& faces);
  int invalidSelectionCount() const { return m_invalidSelectionCount; }
  Velt::ErrorStatus getCrease(const VxDbSubentId& id, double& crease) const;

  // --- properties of parts

  const VxDbSubDMeshSubentProperties* findSubentProperties(Int64 key) const;
  template<class T>
  Velt::ErrorStatus getSubentProperty(const VxDbSubentId& id, std::optional<T> VxDbSubDMeshSubentProperties::*property,
                                      T& value) const
  {
    const VxDbSubDMeshSubentProperties* own = findSubentProperties(MeshKey::of(id));
    if (!own || !(own->*property))
      return Velt::NotApplicable;
    value = *(own->*property);
    return Velt::Ok;
  }
  // Sets the property of a part. A value equal to the entity's own removes the property, so that the part follows the entity.
  template<class T>
  Velt::ErrorStatus setSubentProperty(const VxDbSubentId& id, std::optional<T> VxDbSubDMeshSubentProperties::*property,
                                      const T& value, const T& ofEntity)
  {
    assertWriteEnabled();
    if (const Velt::ErrorStatus status = checkSubent(id))
      return status;
    shapeChanged();
    VxDbSubDMeshSubentProperties& own = m_records[MeshKey::of(id)];
    own.*property = value == ofEntity ? std::nullopt : std::optional<T>(value);
    if (own.count() == 0)
      m_records.erase(MeshKey::of(id));
    if (m_drawables && id.type() == kSdFace)
    {
      VxArray<int> changed;
      changed.append(int(id.index()));
      m_drawables->reportModified(changed);
    }
    return Velt::Ok;
  }

  using VxDbImpEntity::setMaterial;
  Velt::ErrorStatus setColor(const VxCmColor& color, bool doSubents, VxDbDatabase* database) override;
  Velt::ErrorStatus setColorIndex(UInt16 index, bool doSubents) override;
  Velt::ErrorStatus setMaterial(const VxDbObjectId& id, bool doSubents) override;

  // --- one value for each vertex: normals (vectors), texture coordinates (points) or colours. Each array is stored twice: in the
  // plain mesh, until its faces change, and in a record in the extension dictionary, which is saved and copied with the entity. The
  // record keeps its length when the number of vertices changes.

  template<class T>
  Velt::ErrorStatus setVertexArray(const VxArray<T>& values);
  template<class T>
  Velt::ErrorStatus getVertexArray(VxArray<T>& values) const;

  // --- measures of the smooth mesh

  Velt::ErrorStatus computeVolume(double& volume) const;
  Velt::ErrorStatus computeSurfaceArea(double& area) const;
  Velt::ErrorStatus computeRayIntersection(const VxGePoint3d& start, const VxGeVector3d& direction,
                                           VxArray<VxDbSubentId>& faces, VxArray<double>& parameters,
                                           VxArray<VxGePoint3d>& points) const;

  // --- entities made from parts. The mesh owns them until it changes, so callers that pass them on clone them.

  Velt::ErrorStatus getFacePlane(const VxDbSubentId& face, VxGePlane& plane) const;
  // A polyface mesh for a face, a polyline for an edge, a point for a vertex; all follow the smooth mesh.
  Velt::ErrorStatus getSubentEntity(const VxDbSubentId& id, VxDbEntity*& entity);
  VxDbEntity* subentPtr(const VxDbFullSubentPath& path) override;
  Velt::ErrorStatus getSubentPathGeomExtents(const VxDbFullSubentPath& path, VxDbExtents& extents) override;
  Velt::ErrorStatus getSubentClassId(const VxDbFullSubentPath& path, GUID* id) override;

  // --- snaps and intersections, computed on the entities made from parts (dbImpSubDMeshSnapping.cpp)

  Velt::ErrorStatus getOsnapPoints(int mode, Int64 marker, const VxGePoint3d& pick, const VxGePoint3d& last,
                                   const VxGeMatrix3d& view, VxGePoint3dArray& points, VxArray<int>& geomIds,
                                   const VxGeMatrix3d& insertion) override;
  void setOsnapOverride(const VxDbSubentId& edge) { m_osnapOverride = edge; }   // a null id removes the override
  Velt::ErrorStatus intersectWith(const VxDbEntity* other, VxDb::Intersect type, VxGePoint3dArray& points,
                                  Int64 thisMarker, Int64 otherMarker) override;
  Velt::ErrorStatus intersectWith(const VxDbEntity* other, VxDb::Intersect type, const VxGePlane& projectionPlane,
                                  VxGePoint3dArray& points, Int64 thisMarker, Int64 otherMarker) override;

  // --- conversion to solids and surfaces (dbImpSubDMeshConversion.cpp). The mesh owns the results until it changes.

  struct Conversion
  {
    bool toSolid = false;
    bool smooth = false;
    bool optimise = false;
    Int64 face = -1;   // -1: the whole mesh

    auto key() const { return std::tuple(toSolid, smooth, optimise, face); }
    bool operator<(const Conversion& other) const { return key() < other.key(); }
  };
  Velt::ErrorStatus convert(Conversion wanted, VxDbEntity*& entity);
  // The vertices at which a smooth conversion fails, because no smooth surface passes through them.
  Velt::ErrorStatus getSmoothConversionFailureVertices(VxArray<VxDbFullSubentPath>& paths) const;

  // --- drawing (dbImpSubDMeshDrawing.cpp)

  UInt32 setAttributes(VxGiDrawableTraits* traits) override;
  bool worldDraw(VxGiWorldDraw* draw) override;
  void drawFaceRange(VxGiWorldDraw& draw, const VxDbSubDMeshFacesDrawable& range) const;
  void list() override;

  // --- picking, highlighting and dragging parts (dbImpSubDMeshPicking.cpp)

  Velt::ErrorStatus getSubentPathsAtGsMarker(int type, Int64 marker, const VxGePoint3d& pick, const VxGeMatrix3d& view,
                                             int& count, VxDbFullSubentPath*& paths, int insertCount,
                                             const VxDbObjectId* inserts) override;
  Velt::ErrorStatus getGsMarkersAtSubentPath(const VxDbFullSubentPath& path, VxArray<Int64>& markers) override;
  Velt::ErrorStatus highlight(const VxDbFullSubentPath& path, bool all) override;
  Velt::ErrorStatus unhighlight(const VxDbFullSubentPath& path, bool all) override;
  using VxDbImpEntity::getGripPoints;
  Velt::ErrorStatus getGripPoints(VxGePoint3dArray& points, VxArray<int>& snapModes, VxArray<int>& geomIds) override;
  using VxDbImpEntity::moveGripPoints;
  Velt::ErrorStatus moveGripPoints(const VxArray<int>& indices, const VxGeVector3d& offset) override;
  Velt::ErrorStatus getGripPointsAtSubentPath(const VxDbFullSubentPath& path, VxArray<VxDbGripData*>& grips,
                                              double viewUnit, int gripSize, const VxGeVector3d& viewDir,
                                              int flags) override;
  void subentGripStatus(VxDb::GripStat status, const VxDbFullSubentPath& path) override;
  Velt::ErrorStatus moveGripPointsAtSubentPaths(const VxArray<VxDbFullSubentPath>& paths, const VxArray<void*>& appData,
                                                const VxGeVector3d& offset, int flags) override;
  Velt::ErrorStatus transformSubentPathsBy(const VxArray<VxDbFullSubentPath>& paths,
                                           const VxGeMatrix3d& matrix) override;
  Velt::ErrorStatus getStretchPoints(VxGePoint3dArray& points) override;
  Velt::ErrorStatus moveStretchPoints(const VxArray<int>& indices, const VxGeVector3d& offset) override;
  Velt::ErrorStatus deleteSubentPaths(const VxArray<VxDbFullSubentPath>& paths) override;
  Velt::ErrorStatus explode(VxDbVoidPtrArray& entities) override;
  bool cloneMeForDragging() override;   // if false, each step of a drag changes the mesh itself
  bool hideMeForDragging() override { return true; }

  // --- filing

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer) override;
  Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer) override;
  Velt::ErrorStatus decomposeForSave(VxDb::VxDbDwgVersion version, VxDbObject*& replacement,
                                     VxDbObjectId& replacementId, bool& exchangeXData) override;
  Velt::ErrorStatus preDecomposeToCurrentVersion(bool& changed) override;
  Velt::ErrorStatus preRecomposeFromCurrentVersion(bool& changed) override;
  Velt::ErrorStatus postDxfInObjectsFromVersion(VxDbDxfFiler* filer) override;

private:
  // The plain mesh in the form in which it is saved and copied.
  struct MeshArrays
  {
    VxArray<VxGePoint3d> vertices;
    VxArray<int> faceList;
    VxArray<ZqSdEdge> edges;
    VxArray<double> creases;
  };

  Velt::ErrorStatus change(ChangeKind kind, DragUse use, int level, const Builder& edit);
  Velt::ErrorStatus refine(ZqSdPolygonMesh& mesh);
  void resetMesh();
  std::unique_ptr<ZqSdSubDMesh> newSmoothMesh() const;   // null if memory runs out
  MeshArrays meshArrays() const;
  const VxDbImpSubDMesh& stateBeforeDrag() const;
  Velt::ErrorStatus takeMesh(const MeshArrays& arrays);
  void removeFromAllSubents(VxDbSubDMeshSubentProperties::Kind kind);
  void transformVertexNormals(const VxGeMatrix3d& matrix);
  void reportAffectedFaces(ZqSdPolygonMesh& mesh, int rounds);
  void shapeChanged();   // discards all entities derived from the mesh

  bool drawLiveSection(VxGiWorldDraw& draw);
  // The input for drawing a set of faces. Which of the normals are used depends on the level.
  struct Shell
  {
    VxArray<VxGePoint3d> points;
    VxArray<int> faceList;
    VxArray<Int64> markers;   // one for each face
    VxArray<VxGeVector3d> vertexNormals;
    VxArray<VxGeVector3d> faceNormals;
  };
  void drawFaces(VxGiWorldDraw& draw);
  void setDrawFlags(VxGiWorldDraw& draw) const;
  bool isDrawnSmooth() const;
  void drawShell(VxGiWorldDraw& draw, const Shell& shell) const;
  bool drawAsBuffer(VxGiWorldDraw& draw, const Shell& shell) const;
  bool drawWithVertexArrays(VxGiWorldDraw& draw) const;
  void drawEdges(VxGiWorldDraw& draw) const;
  void drawVertices(VxGiWorldDraw& draw) const;
  Velt::ErrorStatus buildSurface(const Conversion& wanted, std::unique_ptr<VxDbEntity>& surface) const;
  Velt::ErrorStatus buildSolid(const Conversion& wanted, std::unique_ptr<VxDbEntity>& solid);
  Velt::ErrorStatus facetedBody(const Conversion& wanted, KelOwner<BODY>& body) const;
  Velt::ErrorStatus smoothBody(const Conversion& wanted, KelOwner<BODY>& body) const;
  Velt::ErrorStatus paintFace(FACE* face, int ofMesh) const;
  Velt::ErrorStatus paintFaceAndEdges(FACE* face, int ofMesh) const;
  // Gives an entity the properties of the mesh, but the colour and material of the part with this key if it has its own.
  void giveLooksOf(Int64 part, VxDbEntity& made) const;
  Velt::ErrorStatus buildFacePolyFaceMesh(Int64 face, std::unique_ptr<VxDbEntity>& entity) const;
  Velt::ErrorStatus buildEdgePolyline(Int64 edge, std::unique_ptr<VxDbEntity>& entity) const;
  Velt::ErrorStatus buildVertexPoint(Int64 vertex, std::unique_ptr<VxDbEntity>& entity) const;
  template<class Intersect>
  Velt::ErrorStatus intersectParts(const VxDbEntity* other, Int64 marker, VxGePoint3dArray& points,
                                   Intersect intersect);
  Velt::ErrorStatus decomposeToEdgeBlock(VxDbObject*& replacement, bool& exchangeXData);
  Velt::ErrorStatus saveMappersToRoundTrip();
  Velt::ErrorStatus restoreMappersFromRoundTrip();

  // Entities made from parts, by the key of the part.
  using PartEntities = std::map<Int64, std::unique_ptr<VxDbEntity>>;

  std::unique_ptr<ZqSdPolygonMesh> m_mesh;
  std::unique_ptr<ZqSdSubDMesh> m_smoothMesh;
  int m_level = 3;
  bool m_subdivisionFlag = false;   // saved, and passed to the subdivision library
  int m_invalidSelectionCount = 0;
  VxDbSubDMeshSubentRecords m_records;
  PartEntities m_partEntities;
  std::map<Conversion, std::unique_ptr<VxDbEntity>> m_conversions;
  std::unique_ptr<VxDbSubDMesh> m_dragStart;
  std::unique_ptr<VxDbSubentDrawableManager> m_drawables;   // only during a drag
  VxDbSubentId m_osnapOverride;
  std::vector<std::unique_ptr<VxDbSubDMeshSubentGrip>> m_grips;
  bool m_drawnAsLiveSection = false;   // if so, parts cannot be picked
};
