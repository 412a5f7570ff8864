// dbImpEntity.h
//
// The implementation of an entity. It keeps the properties that every entity has and files them. Derived classes
// override shape, drawing, parts, snaps and grips. This base class has no parts and no grips, and moves the whole
// entity when one of its points is dragged.
//
// Setters are virtual: classes whose parts have colours and materials of their own override them and call upwards.
#pragma once

#include "dbEntity.h"
#include "dbImpObject.h"

class VxDbCurve;
class VxGeCurve3d;

class VxDbImpEntity : public VxDbImpObject
{
public:
  explicit VxDbImpEntity(VxDbEntity* self);
  ~VxDbImpEntity() override;

  VxDbEntity* self() const { return static_cast<VxDbEntity*>(VxDbImpObject::self()); }

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer) override;
  Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer) override;
  Velt::ErrorStatus subClose() override;
  void connectToStub(VxDbStub* stub, bool) override;
  Velt::ErrorStatus applyPartialUndo(VxDbDwgFiler* filer, VxRxClass* recordClass) override;
  Velt::ErrorStatus audit(VxDbAuditInfo* info) override;

  // --- properties

  VxCmColor color() const;   // with the names of a colour book entry, if it is one
  UInt16 colorIndex() const { return m_color.colorIndex(); }
  virtual Velt::ErrorStatus setColor(const VxCmColor& color, bool doSubents, VxDbDatabase* database);
  virtual Velt::ErrorStatus setColorIndex(UInt16 index, bool doSubents);
  VxDbObjectId layerId() const { return m_layer; }
  virtual Velt::ErrorStatus setLayer(const VxDbObjectId& id, bool doSubents, bool allowHidden);
  VxDbObjectId linetypeId() const { return m_linetype; }
  virtual Velt::ErrorStatus setLinetype(const VxDbObjectId& id, bool doSubents);
  double linetypeScale() const { return m_linetypeScale; }
  virtual Velt::ErrorStatus setLinetypeScale(double scale, bool doSubents);
  VxDb::LineWeight lineWeight() const { return m_lineWeight; }
  virtual Velt::ErrorStatus setLineWeight(VxDb::LineWeight weight, bool doSubents);
  const VxString& plotStyleName() const;
  virtual Velt::ErrorStatus setPlotStyleName(const wchar_t* name, bool doSubents);
  VxCmTransparency transparency() const { return m_transparency; }
  virtual Velt::ErrorStatus setTransparency(const VxCmTransparency& transparency, bool doSubents);
  VxDb::Visibility visibility() const { return m_visibility; }
  virtual Velt::ErrorStatus setVisibility(VxDb::Visibility visibility, bool doSubents);
  VxDbObjectId materialId() const { return m_material; }
  virtual Velt::ErrorStatus setMaterial(const VxDbObjectId& id, bool doSubents);
  virtual Velt::ErrorStatus setMaterial(const wchar_t* name, bool doSubents);
  virtual Velt::ErrorStatus setMaterialMapper(const VxGiMapper& mapper, bool doSubents);
  virtual Velt::ErrorStatus setPropertiesFrom(const VxDbEntity* source, bool doSubents);
  void setDatabaseDefaults(VxDbDatabase& database);

  // --- shape

  virtual Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix);
  virtual Velt::ErrorStatus getTransformedCopy(const VxGeMatrix3d& matrix, VxDbEntity*& copy);
  virtual void getEcs(VxGeMatrix3d& matrix);
  // For a block reference: the transformation from the block's space to the space in which the reference lies.
  virtual Velt::ErrorStatus getBlockTransform(VxGeMatrix3d& matrix);
  virtual Velt::ErrorStatus explode(VxDbVoidPtrArray& entities);
  virtual Velt::ErrorStatus getPlane(VxGePlane& plane, VxDb::Planarity& planarity);
  virtual bool isPlanar();   // as getPlane says
  virtual Velt::ErrorStatus geomExtents(VxDbExtents& extents);
  // False if the shape has not been read from the drawing's file yet. Saving such an entity must not read it.
  virtual bool isShapeLoaded() const { return true; }
  // The thickness: how far a planar entity is extruded along its normal. InvalidInput for entities that have none.
  virtual Velt::ErrorStatus getThickness(double& thickness, VxGeVector3d& normal);
  virtual Velt::ErrorStatus setThickness(double thickness);
  virtual Velt::ErrorStatus intersectWith(const VxDbEntity* other, VxDb::Intersect type, VxGePoint3dArray& points,
                                          Int64 thisMarker, Int64 otherMarker);
  virtual Velt::ErrorStatus intersectWith(const VxDbEntity* other, VxDb::Intersect type,
                                          const VxGePlane& projectionPlane, VxGePoint3dArray& points, Int64 thisMarker,
                                          Int64 otherMarker);

  // Returns the entity's curve as new geometry of the type that dbConvert.h lists. NotApplicable for entities that are
  // not curves.
  virtual Velt::ErrorStatus getGelibCurve(VxGeCurve3d*& curve, const VxGeTol& tol = VxGeContext::gTol);
  static Velt::ErrorStatus vxGeToVxDbCurve(const VxGeCurve3d* curve, VxDbCurve*& out, const VxGeVector3d* normal,
                                           const VxGeTol& tol = VxGeContext::gTol);

  // --- parts

  virtual VxDbEntity* subentPtr(const VxDbFullSubentPath& path);
  virtual Velt::ErrorStatus getSubentPathsAtGsMarker(int type, Int64 marker, const VxGePoint3d& pick,
                                                     const VxGeMatrix3d& view, int& count, VxDbFullSubentPath*& paths,
                                                     int insertCount, const VxDbObjectId* inserts);
  virtual Velt::ErrorStatus getGsMarkersAtSubentPath(const VxDbFullSubentPath& path, VxArray<Int64>& markers);
  virtual Velt::ErrorStatus getSubentClassId(const VxDbFullSubentPath& path, GUID* id);
  virtual Velt::ErrorStatus getSubentPathGeomExtents(const VxDbFullSubentPath& path, VxDbExtents& extents);
  virtual Velt::ErrorStatus deleteSubentPaths(const VxArray<VxDbFullSubentPath>& paths);
  virtual Velt::ErrorStatus transformSubentPathsBy(const VxArray<VxDbFullSubentPath>& paths,
                                                   const VxGeMatrix3d& matrix);
  virtual Velt::ErrorStatus highlight(const VxDbFullSubentPath& path, bool all);
  virtual Velt::ErrorStatus unhighlight(const VxDbFullSubentPath& path, bool all);

  // --- snaps and grips

  virtual Velt::ErrorStatus getOsnapPoints(int mode, Int64 marker, const VxGePoint3d& pick, const VxGePoint3d& last,
                                           const VxGeMatrix3d& view, VxGePoint3dArray& points, VxArray<int>& geomIds,
                                           const VxGeMatrix3d& insertion);
  virtual Velt::ErrorStatus getGripPoints(VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                          const VxGeVector3d& viewDir, int flags);
  virtual Velt::ErrorStatus getGripPoints(VxGePoint3dArray& points, VxArray<int>& snapModes, VxArray<int>& geomIds);
  virtual Velt::ErrorStatus moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags);
  virtual Velt::ErrorStatus moveGripPoints(const VxArray<int>& indices, const VxGeVector3d& offset);
  virtual Velt::ErrorStatus getStretchPoints(VxGePoint3dArray& points);
  virtual Velt::ErrorStatus moveStretchPoints(const VxArray<int>& indices, const VxGeVector3d& offset);
  virtual void gripStatus(VxDb::GripStat status);
  virtual Velt::ErrorStatus getGripEntityUCS(const void* appData, VxGeVector3d& normal, VxGePoint3d& origin,
                                             VxGeVector3d& xAxis);
  virtual Velt::ErrorStatus getGripPointsAtSubentPath(const VxDbFullSubentPath& path, VxArray<VxDbGripData*>& grips,
                                                      double viewUnit, int gripSize, const VxGeVector3d& viewDir,
                                                      int flags);
  virtual Velt::ErrorStatus moveGripPointsAtSubentPaths(const VxArray<VxDbFullSubentPath>& paths,
                                                        const VxArray<void*>& appData, const VxGeVector3d& offset,
                                                        int flags);
  virtual void subentGripStatus(VxDb::GripStat status, const VxDbFullSubentPath& path);
  virtual void dragStatus(VxDb::DragStat status);
  virtual bool cloneMeForDragging();
  virtual bool hideMeForDragging();

  // --- display

  UInt32 setAttributes(VxGiDrawableTraits* traits) override;
  bool subUsesGraphicsCache() override;
  virtual void list();
  virtual const wchar_t* descriptionText();
  virtual void saveAs(VxGiWorldDraw* draw, int type);
  void recordGraphicsModified(bool modified);
  void clearGraphicsCache();

private:
  void keepColor(const VxCmColor& color);
  void keepPlotStyle(const VxString& name);
  void growDrawingExtents();
  void useStylesOfDatabase();

  VxCmEntityColor m_color{VxCmEntityColor::kByLayer};
  VxCmTransparency m_transparency;
  VxDb::LineWeight m_lineWeight = VxDb::kLnWtByLayer;
  VxDb::Visibility m_visibility = VxDb::kVisible;
  double m_linetypeScale = 1.0;
  VxDbObjectId m_layer;
  VxDbObjectId m_linetype;
  VxDbObjectId m_material;

  struct Names;   // of a colour book entry and a plot style: hardly any entity has them
  std::unique_ptr<Names> m_names;
};
