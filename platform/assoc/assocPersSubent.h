// assocPersSubent.h
//
// Faces, edges and vertices of entities by names that survive a rebuild.
//
// A persistent id belongs to whoever keeps it. What it names is known to the entity's class: an extension makes ids,
// turns them back into what they name now, and answers for the geometry of sub-entities. Entities without such an
// extension have ids by type and index.
//
// The order of the operations is binding: modules fill them by slot.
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

  // Nobody keeps it any more. The base hands it to the entity's extension, which may call back without an entity.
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
  virtual Velt::ErrorStatus upgrade();   // needs nothing

  // An id with its class. In drawings ids by index are kept in a simple form that every release reads; the naming
  // adaptor turns it back. Null is allowed.
  static Velt::ErrorStatus dwgOut(VxDbDatabase* database, VxDbDwgFiler* filer, const VxDbAssocPersSubentId* id);
  static Velt::ErrorStatus dxfOut(VxDbDatabase* database, VxDbDxfFiler* filer, const VxDbAssocPersSubentId* id);
  static Velt::ErrorStatus createObjectAndDwgInFields(VxDbDatabase* database, VxDbDwgFiler* filer,
                                                      VxDbAssocPersSubentId*& id);
  static Velt::ErrorStatus createObjectAndDxfInFields(VxDbDatabase* database, VxDbDxfFiler* filer,
                                                      VxDbAssocPersSubentId*& id);

protected:
  virtual void listFields(VxDbFields& fields);
};

// The form in drawings: the class's constant together with the type, and the index.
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
  virtual Int32 classConstant() const { return 1000000; }   // tells the class in the simple form

protected:
  void listFields(VxDbFields& fields) override;

  UInt32 m_type = 0;   // of the sub-entity
  UInt32 m_index = 0;
};

// Handed out by somebody else than the entity, who keeps what it stands for.
class VxDbAssocExternalIndexPersSubentId : public VxDbAssocIndexPersSubentId
{
  VXDB_CLASS(VxDbAssocExternalIndexPersSubentId)
public:
  using VxDbAssocIndexPersSubentId::VxDbAssocIndexPersSubentId;
  Int32 classConstant() const override { return 2000000; }
};

// Outlines of faces depend on where they are seen from.
class VxDbAssocGeometryProjector
{
public:
  virtual VxGiViewport* viewport() const = 0;
  virtual ~VxDbAssocGeometryProjector();
};

// What an entity's class knows of its sub-entities.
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
  virtual Velt::ErrorStatus getSubentRelations(const VxDbEntity* entity, const VxDbSubentId& id);   // nothing to offer
  virtual Velt::ErrorStatus getAllSubentities(const VxDbEntity* entity, int type, Ids& ids);
  virtual Velt::ErrorStatus getEdgeVertexSubentities(const VxDbEntity* entity, const VxDbSubentId& edge,
                                                     VxDbSubentId& start, VxDbSubentId& end, Ids& others);
  virtual Velt::ErrorStatus getSplineEdgeVertexSubentities(const VxDbEntity* entity, const VxDbSubentId& edge,
                                                           VxDbSubentId& start, VxDbSubentId& end, Ids& controlPoints,
                                                           Ids& fitPoints);
  virtual Velt::ErrorStatus getVertexSubentityGeometry(const VxDbEntity* entity, const VxDbSubentId& id,
                                                       VxGePoint3d& point);
  // New geometry is the caller's.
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
  // One form for all types: by its type a sub-entity has a point, a curve or a surface.
  virtual Velt::ErrorStatus getSubentityGeometry(const VxDbEntity* entity, const VxDbSubentId& id, VxGePoint3d& point,
                                                 VxGeCurve3d*& curve, VxGeSurface*& surface);
  virtual Velt::ErrorStatus setSubentityGeometry(VxDbEntity* entity, const VxDbSubentId& id, const VxGePoint3d& point,
                                                 const VxGeCurve3d* curve, const VxGeSurface* surface);
  // Silhouettes: the lines along which a curved face turns away from the viewer. They are no sub-entities; whoever
  // computes them numbers them, from 1 or, with other numbers, in ways of his own. The matrix is where the entity is
  // seen, null for its own place. Without numbers all silhouettes are answered, and their numbers; else one curve for
  // each, null where there is none. New curves are the caller's.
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
  virtual Velt::ErrorStatus prepareSubents(VxDbEntity* entity);                              // needs nothing
  virtual Velt::ErrorStatus setSubentTransform(VxDbEntity* entity, const VxGeMatrix3d& m);   // not applicable
  virtual Velt::ErrorStatus getEntityTransform(const VxDbEntity* entity, VxGeMatrix3d& matrix);
  virtual Velt::ErrorStatus transformEntity(VxDbEntity* entity, const VxGeMatrix3d& matrix);
};

// The geometry of a sub-entity as somebody has answered it: a point, a curve or a surface. Copies freely. Of surfaces
// only planes are filed; any other has to be asked for again.
class VxDbAssocSubentGeomCache
{
public:
  int subentType() const { return m_type; }   // as in VxDbSubentId; 0 when nothing is known
  void invalidate() { *this = VxDbAssocSubentGeomCache(); }

  void setPoint(const VxGePoint3d& point);
  void setCurve(const VxGeCurve3d& curve);
  void setSurface(const VxGeSurface& surface);
  // What it holds, which stays its own; null when that is something else.
  const VxGeCurve3d* curve() const { return m_curve.get(); }
  const VxGeSurface* surface() const { return m_surface.get(); }
  // False, and null, when it holds something else. New geometry is the caller's.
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

// Called around a blend. Implementations are not deleted through it: no virtual destructor.
class IVxDbAssocPersSubentManagerReevaluateCallback
{
public:
  virtual void preReevaluateBlend(VxDbKel::BlendAnnotations* annotations) = 0;   // the edges are still there
  virtual void reevaluateBlend(VxDbKel::BlendAnnotations* annotations) = 0;      // it has worked

protected:
  ~IVxDbAssocPersSubentManagerReevaluateCallback() = default;
};
