// dbEntity.h
//
// An object that can be drawn. It has a layer, a colour and similar properties, a shape with extents, and functions for
// picking, snapping, grips and highlighting. The implementation does the work (dbImpEntity.h). Public classes can
// override only the functions that are virtual here.
#pragma once

#include "dbColor.h"
#include "dbObject.h"
#include "geMatrix.h"
#include "geUtil.h"
#include "giMapper.h"

class VxDbGripData;
class VxDbImpEntity;
class VxGePlane;

using VxDbVoidPtrArray = VxArray<void*>;

class VxDbEntity : public VxDbObject
{
  VXDB_CLASS(VxDbEntity)
public:
  VxDbImpEntity* impEntity() const;

  // --- properties. doSubents: also replaces the values that parts of the entity have of their own.

  VxCmColor color() const;
  UInt16 colorIndex() const;
  VxCmEntityColor entityColor() const;
  Velt::ErrorStatus setColor(const VxCmColor& color, bool doSubents = true, VxDbDatabase* database = nullptr);
  Velt::ErrorStatus setColorIndex(UInt16 index, bool doSubents = true);
  VxDbObjectId layerId() const;
  Velt::ErrorStatus setLayer(const VxDbObjectId& id, bool doSubents = true, bool allowHidden = false);
  Velt::ErrorStatus setLayer(const wchar_t* name, bool doSubents = true, bool allowHidden = false);
  VxDbObjectId linetypeId() const;
  Velt::ErrorStatus setLinetype(const VxDbObjectId& id, bool doSubents = true);
  Velt::ErrorStatus setLinetype(const wchar_t* name, bool doSubents = true);
  double linetypeScale() const;
  Velt::ErrorStatus setLinetypeScale(double scale, bool doSubents = true);
  VxDb::LineWeight lineWeight() const;
  Velt::ErrorStatus setLineWeight(VxDb::LineWeight weight, bool doSubents = true);
  VxString plotStyleName() const;
  Velt::ErrorStatus setPlotStyleName(const wchar_t* name, bool doSubents = true);
  VxCmTransparency transparency() const;
  Velt::ErrorStatus setTransparency(const VxCmTransparency& transparency, bool doSubents = true);
  VxDb::Visibility visibility() const;
  Velt::ErrorStatus setVisibility(VxDb::Visibility visibility, bool doSubents = true);
  VxDbObjectId materialId() const;
  Velt::ErrorStatus setMaterial(const VxDbObjectId& id, bool doSubents = true);
  Velt::ErrorStatus setMaterial(const wchar_t* name, bool doSubents = true);
  Velt::ErrorStatus setMaterialMapper(const VxGiMapper& mapper, bool doSubents = true);
  // Copies the properties above, except the material mapper. If the source is in another database, the layer, linetype
  // and material of the same name are used.
  Velt::ErrorStatus setPropertiesFrom(const VxDbEntity* source, bool doSubents = true);
  // Sets the database's current colour, layer, linetype and material.
  void setDatabaseDefaults(VxDbDatabase* database = nullptr);

  // --- shape

  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix);
  Velt::ErrorStatus getTransformedCopy(const VxGeMatrix3d& matrix, VxDbEntity*& copy) const;
  void getEcs(VxGeMatrix3d& matrix) const;
  Velt::ErrorStatus explode(VxDbVoidPtrArray& entities) const;   // appends new entities, which belong to the caller
  virtual Velt::ErrorStatus getPlane(VxGePlane& plane, VxDb::Planarity& planarity) const;
  virtual bool isPlanar() const;
  bool bounds(VxDbExtents& extents) const override;
  Velt::ErrorStatus getGeomExtents(VxDbExtents& extents) const;
  Velt::ErrorStatus geomExtents(VxDbExtents& extents) const { return getGeomExtents(extents); }
  Velt::ErrorStatus intersectWith(const VxDbEntity* other, VxDb::Intersect type, VxGePoint3dArray& points,
                                  Int64 thisMarker = 0, Int64 otherMarker = 0) const;
  Velt::ErrorStatus intersectWith(const VxDbEntity* other, VxDb::Intersect type, const VxGePlane& projectionPlane,
                                  VxGePoint3dArray& points, Int64 thisMarker = 0, Int64 otherMarker = 0) const;

  // --- parts

  VxDbEntity* subentPtr(const VxDbFullSubentPath& path) const;   // a new entity of the part's shape, or null
  // The array of paths comes from new[] and belongs to the caller.
  Velt::ErrorStatus getSubentPathsAtGsMarker(int type, Int64 marker, const VxGePoint3d& pick, const VxGeMatrix3d& view,
                                             int& count, VxDbFullSubentPath*& paths, int insertCount = 0,
                                             const VxDbObjectId* inserts = nullptr) const;
  Velt::ErrorStatus getGsMarkersAtSubentPath(const VxDbFullSubentPath& path, VxArray<Int64>& markers) const;
  Velt::ErrorStatus getSubentClassId(const VxDbFullSubentPath& path, GUID* id) const;
  Velt::ErrorStatus getSubentPathGeomExtents(const VxDbFullSubentPath& path, VxDbExtents& extents) const;
  Velt::ErrorStatus deleteSubentPaths(const VxArray<VxDbFullSubentPath>& paths);
  Velt::ErrorStatus transformSubentPathsBy(const VxArray<VxDbFullSubentPath>& paths, const VxGeMatrix3d& matrix);

  // A null sub-entity means the whole entity.
  Velt::ErrorStatus highlight(const VxDbFullSubentPath& path = VxDbFullSubentPath(), bool all = false) const;
  Velt::ErrorStatus unhighlight(const VxDbFullSubentPath& path = VxDbFullSubentPath(), bool all = false) const;
  Velt::ErrorStatus pushHighlight(const VxDbFullSubentPath& path, int style);   // counted for each path and style
  Velt::ErrorStatus popHighlight(const VxDbFullSubentPath& path);

  // --- snaps and grips

  // Modes: 1 end, 2 middle, 3 centre, 4 point, 5 quadrant, 8 perpendicular, 9 tangent, 10 nearest. Points are
  // appended.
  Velt::ErrorStatus getOsnapPoints(int mode, Int64 marker, const VxGePoint3d& pick, const VxGePoint3d& last,
                                   const VxGeMatrix3d& view, VxGePoint3dArray& points, VxArray<int>& geomIds,
                                   const VxGeMatrix3d& insertion = VxGeMatrix3d::kIdentity) const;

  Velt::ErrorStatus getGripPoints(VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                  const VxGeVector3d& viewDir, int flags) const;
  Velt::ErrorStatus getGripPoints(VxGePoint3dArray& points, VxArray<int>& snapModes, VxArray<int>& geomIds) const;
  Velt::ErrorStatus moveGripPointsAt(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags);
  Velt::ErrorStatus moveGripPointsAt(const VxArray<int>& indices, const VxGeVector3d& offset);
  Velt::ErrorStatus getStretchPoints(VxGePoint3dArray& points) const;
  Velt::ErrorStatus moveStretchPointsAt(const VxArray<int>& indices, const VxGeVector3d& offset);
  void gripStatus(VxDb::GripStat status);
  Velt::ErrorStatus getGripEntityUCS(const void* appData, VxGeVector3d& normal, VxGePoint3d& origin,
                                     VxGeVector3d& xAxis) const;
  Velt::ErrorStatus getGripPointsAtSubentPath(const VxDbFullSubentPath& path, VxArray<VxDbGripData*>& grips,
                                              double viewUnit, int gripSize, const VxGeVector3d& viewDir,
                                              int flags) const;
  Velt::ErrorStatus moveGripPointsAtSubentPaths(const VxArray<VxDbFullSubentPath>& paths, const VxArray<void*>& appData,
                                                const VxGeVector3d& offset, int flags);
  void subentGripStatus(VxDb::GripStat status, const VxDbFullSubentPath& path);
  virtual void dragStatus(VxDb::DragStat status);
  bool cloneMeForDragging() const;
  bool hideMeForDragging() const;

  // --- display

  virtual bool usesGraphicsCache() const;
  void list() const;   // prints what the entity is
  const wchar_t* descriptionText() const;
  void saveAs(VxGiWorldDraw* draw, int type) const;   // draws a stand-in for programs without the class
  void recordGraphicsModified(bool modified = true);

protected:
  VxDbEntity();
  explicit VxDbEntity(VxDbSystemInternals*);
};

// In this scope, changes of resident entities do not queue them for redrawing.
class VxDbDatabaseResidentEntitiesGraphicsUpdatesDisabler
{
public:
  explicit VxDbDatabaseResidentEntitiesGraphicsUpdatesDisabler(bool disable);
  ~VxDbDatabaseResidentEntitiesGraphicsUpdatesDisabler();
  VxDbDatabaseResidentEntitiesGraphicsUpdatesDisabler(const VxDbDatabaseResidentEntitiesGraphicsUpdatesDisabler&) =
    delete;
  VxDbDatabaseResidentEntitiesGraphicsUpdatesDisabler& operator=(
    const VxDbDatabaseResidentEntitiesGraphicsUpdatesDisabler&) = delete;

  static bool isDisabled();

private:
  bool m_disable = false;
};
