// assocPersSubent.h
//
// Persistent ids of faces, edges and vertices, which survive a rebuild of the entity.
//
// An id belongs to the object that stores it. Only the entity's class knows which sub-entities an id stands for. Its
// extension VxDbAssocPersSubentIdPE makes ids, finds their present sub-entities, and returns the geometry of these.
// Entities without this extension have ids by type and index.
//
// The order of the virtual functions must not change, because modules depend on their positions in the table of
// functions.
#pragma once

#include "dbClass.h"
#include "dbFields.h"
#include "vxArray.h"

class VxDbAssocPersSubentId;
class VxDbDwgFiler;
class VxDbDxfFiler;
class VxDbEntity;
class VxDbObject;
class VxGeCurve3d;
class VxGeSurface;
class VxGiViewport;

namespace VxDbKel {
class BlendAnnotations;
}

class VxDbAssocPersSubentId : public VxRxObject
{
  VXDB_CLASS(VxDbAssocPersSubentId)
public:
  VxRxObject* clone() const override;
  Velt::ErrorStatus copyFrom(const VxRxObject* other) override;

  // Called if the id is not needed any more. The base class passes it to the entity's extension, which may call this
  // again with a null entity.
  virtual Velt::ErrorStatus release(VxDbEntity* entity, VxDbDatabase* database);
  virtual Velt::ErrorStatus getTransientSubentIds(const VxDbEntity* entity, VxDbDatabase* database,
                                                  VxArray<VxDbSubentId>& ids) const;
  virtual int subentType(const VxDbEntity* entity, VxDbDatabase* database) const = 0;
  virtual int transientSubentCount(const VxDbEntity* entity, VxDbDatabase* database) const;
  virtual bool isNull() const = 0;
  using VxRxObject::isEqualTo;
  virtual bool isEqualTo(const VxDbEntity* entity, VxDbDatabase* database, const VxDbAssocPersSubentId* other) const;
  virtual Velt::ErrorStatus mirror(const VxDbEntity* entity, VxDbDatabase* database);
  virtual Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) const;
  virtual Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer);
  virtual Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer) const;
  virtual Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer);
  virtual Velt::ErrorStatus upgrade();   // does nothing by default

  // Write and read an id together with its class; it may be null. In files, ids by index have a simple form that every
  // release can read. The naming services convert it back.
  static Velt::ErrorStatus dwgOut(VxDbDatabase* database, VxDbDwgFiler* filer, const VxDbAssocPersSubentId* id);
  static Velt::ErrorStatus dxfOut(VxDbDatabase* database, VxDbDxfFiler* filer, const VxDbAssocPersSubentId* id);
  static Velt::ErrorStatus createObjectAndDwgInFields(VxDbDatabase* database, VxDbDwgFiler* filer,
                                                      VxDbAssocPersSubentId*& id);
  static Velt::ErrorStatus createObjectAndDxfInFields(VxDbDatabase* database, VxDbDxfFiler* filer,
                                                      VxDbAssocPersSubentId*& id);

protected:
  virtual void listFields(VxDbFields& fields);
};

// The form of ids by index in files: a number for class and type together (classConstant), and the index.
class VxDbAssocSimplePersSubentId : public VxDbAssocPersSubentId
{
  VXDB_CLASS(VxDbAssocSimplePersSubentId)
public:
  VxDbAssocSimplePersSubentId(Int32 type = 0, UInt32 index = 0) : m_type(type), m_index(index) {}

  Int32 type() const { return m_type; }
  UInt32 index() const { return m_index; }
  int subentType(const VxDbEntity*, VxDbDatabase*) const override { return m_type; }
  bool isNull() const override { return m_type == 0; }

protected:
  void listFields(VxDbFields& fields) override;

private:
  Int32 m_type = 0;
  UInt32 m_index = 0;
};

class VxDbAssocIndexPersSubentId : public VxDbAssocPersSubentId
{
  VXDB_CLASS(VxDbAssocIndexPersSubentId)
public:
  VxDbAssocIndexPersSubentId(UInt32 type = 0, UInt32 index = 0) : m_type(type), m_index(index) {}

  UInt32 index() const { return m_index; }
  Velt::ErrorStatus getTransientSubentIds(const VxDbEntity* entity, VxDbDatabase* database,
                                          VxArray<VxDbSubentId>& ids) const override;
  int subentType(const VxDbEntity*, VxDbDatabase*) const override { return int(m_type); }
  bool isNull() const override { return m_type == 0; }
  virtual Int32 classConstant() const { return 1000000; }   // added to the type in the simple form

protected:
  void listFields(VxDbFields& fields) override;

  UInt32 m_type = 0;   // of the sub-entity
  UInt32 m_index = 0;
};

// An id that was issued by another object than the entity. That object also keeps what the id stands for.
class VxDbAssocExternalIndexPersSubentId : public VxDbAssocIndexPersSubentId
{
  VXDB_CLASS(VxDbAssocExternalIndexPersSubentId)
public:
  using VxDbAssocIndexPersSubentId::VxDbAssocIndexPersSubentId;
  Int32 classConstant() const override { return 2000000; }
};

// Provides the viewport for silhouettes of faces, which depend on the direction of view.
class VxDbAssocGeometryProjector
{
public:
  virtual VxGiViewport* viewport() const = 0;
  virtual ~VxDbAssocGeometryProjector();
};

// The extension through which an entity's class gives access to sub-entities.
class VxDbAssocPersSubentIdPE : public VxRxObject
{
  VXDB_CLASS(VxDbAssocPersSubentIdPE)
public:
  using Ids = VxArray<VxDbSubentId>;

  virtual VxDbAssocPersSubentId* createNewPersSubent(VxDbEntity* entity, VxDbDatabase* database,
                                                     const VxDbCompoundObjectId& compoundId, const VxDbSubentId& id);
  virtual Velt::ErrorStatus releasePersSubent(VxDbEntity* entity, VxDbDatabase* database,
                                              const VxDbAssocPersSubentId* id);
  virtual Velt::ErrorStatus transferPersSubent(VxDbEntity* entity, VxDbDatabase* database, VxDbEntity* to,
                                               VxDbDatabase* toDatabase, VxDbAssocPersSubentId* id);
  virtual Velt::ErrorStatus makePersSubentPurgeable(VxDbEntity* entity, VxDbDatabase* database,
                                                    const VxDbAssocPersSubentId* id, bool purgeable);
  virtual Velt::ErrorStatus getTransientSubentIds(const VxDbEntity* entity, VxDbDatabase* database,
                                                  const VxDbAssocPersSubentId* id, Ids& ids);
  // NothingToOffer by default.
  virtual Velt::ErrorStatus getSubentRelations(const VxDbEntity* entity, const VxDbSubentId& id);
  virtual Velt::ErrorStatus getAllSubentities(const VxDbEntity* entity, int type, Ids& ids);
  virtual Velt::ErrorStatus getEdgeVertexSubentities(const VxDbEntity* entity, const VxDbSubentId& edge,
                                                     VxDbSubentId& start, VxDbSubentId& end, Ids& others);
  virtual Velt::ErrorStatus getSplineEdgeVertexSubentities(const VxDbEntity* entity, const VxDbSubentId& edge,
                                                           VxDbSubentId& start, VxDbSubentId& end, Ids& controlPoints,
                                                           Ids& fitPoints);
  virtual Velt::ErrorStatus getVertexSubentityGeometry(const VxDbEntity* entity, const VxDbSubentId& id,
                                                       VxGePoint3d& point);
  // The caller owns returned geometry.
  virtual Velt::ErrorStatus getEdgeSubentityGeometry(const VxDbEntity* entity, const VxDbSubentId& id,
                                                     VxGeCurve3d*& curve);
  virtual Velt::ErrorStatus getFaceSubentityGeometry(const VxDbEntity* entity, const VxDbSubentId& id,
                                                     VxGeSurface*& surface);
  virtual Velt::ErrorStatus setVertexSubentityGeometry(VxDbEntity* entity, const VxDbSubentId& id,
                                                       const VxGePoint3d& point);
  virtual Velt::ErrorStatus setEdgeSubentityGeometry(VxDbEntity* entity, const VxDbSubentId& id,
                                                     const VxGeCurve3d* curve);
  virtual Velt::ErrorStatus setFaceSubentityGeometry(VxDbEntity* entity, const VxDbSubentId& id,
                                                     const VxGeSurface* surface);
  // The same for all types: depending on its type, a sub-entity has a point, a curve or a surface.
  virtual Velt::ErrorStatus getSubentityGeometry(const VxDbEntity* entity, const VxDbSubentId& id, VxGePoint3d& point,
                                                 VxGeCurve3d*& curve, VxGeSurface*& surface);
  virtual Velt::ErrorStatus setSubentityGeometry(VxDbEntity* entity, const VxDbSubentId& id, const VxGePoint3d& point,
                                                 const VxGeCurve3d* curve, const VxGeSurface* surface);
  // Silhouettes are the lines along which a curved face turns away from the viewer. They are no sub-entities, but have
  // numbers: from 1 if the entity's class computes them, others if a registered evaluator does. `matrix` is the
  // placement of the entity in the view; null means its own place. If `silhouettes` is empty, all are returned together
  // with their numbers. Otherwise there is a curve for each number, null if there is no such silhouette. The caller
  // owns the curves.
  virtual Velt::ErrorStatus getFaceSilhouetteGeometry(const VxDbEntity* entity, const VxDbObject* context,
                                                      const VxDbSubentId& face, const VxGeMatrix3d* matrix,
                                                      const VxDbAssocGeometryProjector* projector,
                                                      VxArray<Int32>& silhouettes, VxArray<VxGeCurve3d*>& curves);
  virtual VxDbAssocPersSubentId* createNewPersFaceSilhouetteId(VxDbEntity* entity, VxDbDatabase* database,
                                                               const VxDbObject* context,
                                                               const VxDbCompoundObjectId& compoundId,
                                                               const VxDbSubentId& face, const VxGeMatrix3d* matrix,
                                                               const VxDbAssocGeometryProjector* projector,
                                                               Int32 silhouette);
  virtual Velt::ErrorStatus getTransientFaceSilhouetteIds(const VxDbEntity* entity, VxDbDatabase* database,
                                                          const VxDbObject* context, const VxDbSubentId& face,
                                                          const VxGeMatrix3d* matrix,
                                                          const VxDbAssocGeometryProjector* projector,
                                                          const VxDbAssocPersSubentId* id, VxArray<Int32>& silhouettes);
  virtual Velt::ErrorStatus getSubentGeometryTransform(const VxDbEntity* entity, const VxDbSubentId& id,
                                                       VxGeMatrix3d& matrix);
  virtual Velt::ErrorStatus prepareSubents(VxDbEntity* entity);                              // does nothing by default
  virtual Velt::ErrorStatus setSubentTransform(VxDbEntity* entity, const VxGeMatrix3d& m);   // NotApplicable by default
  virtual Velt::ErrorStatus getEntityTransform(const VxDbEntity* entity, VxGeMatrix3d& matrix);
  virtual Velt::ErrorStatus transformEntity(VxDbEntity* entity, const VxGeMatrix3d& matrix);
};

// Stores the geometry of a sub-entity: a point, a curve or a surface. Can be copied freely. Of surfaces, only planes
// are written to files; others have to be computed again.
class VxDbAssocSubentGeomCache
{
public:
  int subentType() const { return m_type; }   // as in VxDbSubentId; 0 if nothing is stored
  void invalidate() { *this = VxDbAssocSubentGeomCache(); }

  void setPoint(const VxGePoint3d& point);
  void setCurve(const VxGeCurve3d& curve);
  void setSurface(const VxGeSurface& surface);
  // The stored geometry, which the cache owns; null if it is of another type.
  const VxGeCurve3d* curve() const { return m_curve.get(); }
  const VxGeSurface* surface() const { return m_surface.get(); }
  // Return a copy of the stored geometry, which the caller owns. False, and null, if it is of another type.
  bool getPoint(VxGePoint3d& point) const;
  bool getCurve(VxGeCurve3d*& curve) const;
  bool getSurface(VxGeSurface*& surface) const;

  void listFields(VxDbFields& fields);

private:
  Int16 m_type = 0;
  VxGePoint3d m_point;
  std::shared_ptr<const VxGeCurve3d> m_curve;
  std::shared_ptr<const VxGeSurface> m_surface;
};

// Called before and after a fillet or chamfer. Implementations are not deleted through this interface, so it has no
// virtual destructor.
class IVxDbAssocPersSubentManagerReevaluateCallback
{
public:
  virtual void preReevaluateBlend(VxDbKel::BlendAnnotations* annotations) = 0;   // the edges still exist
  virtual void reevaluateBlend(VxDbKel::BlendAnnotations* annotations) = 0;      // the blend has succeeded

protected:
  ~IVxDbAssocPersSubentManagerReevaluateCallback() = default;
};
