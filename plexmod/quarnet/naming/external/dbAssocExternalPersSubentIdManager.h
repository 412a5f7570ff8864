// dbAssocExternalPersSubentIdManager.h
//
// Access to an external object, which is not a part of the drawing, so that dimensions, constraints and actions can refer to its
// faces, edges and vertices. Modules with such objects derive a class from this one and register it. A holder
// (dbAssocExternalPersSubentIdHolder.h) creates, owns and calls the manager. This base class only stores the name of the object.
//
// The manager is open for write whenever the holder calls it.
#pragma once

#include "assocClass.h"
#include "assocPersSubent.h"
#include "dbImpFieldsObject.h"

class VxDbImpAssocExternalPersSubentIdManager;

class QUARNET_API VxDbAssocExternalPersSubentIdManager : public VxDbObject
{
  QUARNET_BASE_CLASS(VxDbAssocExternalPersSubentIdManager, VxDbObject, VxDbImpAssocExternalPersSubentIdManager)
protected:
  // A derived class with a larger implementation object passes kVxDbAssocDoNotCreateImpObject, and creates its own.
  explicit VxDbAssocExternalPersSubentIdManager(VxDbAssocCreateImpObject create = kVxDbAssocCreateImpObject);

public:
  static void* operator new(size_t size);
  static void operator delete(void* block) noexcept { vxFreeWithImp(block); }

  using PersId = VxDbAssocExternalIndexPersSubentId;
  using Ids = VxArray<VxDbSubentId>;

  virtual const VxString& externalObjectName() const;
  virtual Velt::ErrorStatus setExternalObjectName(const VxString& name);   // InvalidInput for an empty one

  // Returns the present revision of the object. Holders with another revision are out of sync; a null GUID keeps all of them in
  // sync.
  virtual GUID externalObjectRevisionGuid() const = 0;

  virtual PersId createNewPersSubent(const VxDbSubentId& id) = 0;   // type 0 if the part cannot be named
  virtual Velt::ErrorStatus releasePersSubent(const PersId& id) = 0;
  // The parts for which the id stands now.
  virtual Velt::ErrorStatus getTransientSubentIds(const PersId& id, Ids& ids) = 0;
  virtual Velt::ErrorStatus getAllSubentities(int type, Ids& ids) = 0;
  // Returns a point, a curve or a surface, depending on the type of the sub-entity, in the object's own coordinate system. Curve
  // and surface are new and belong to the caller.
  virtual Velt::ErrorStatus getSubentityGeometry(const VxDbSubentId& id, VxGePoint3d& point, VxGeCurve3d*& curve,
                                                 VxGeSurface*& surface) = 0;
  virtual Velt::ErrorStatus getEdgeVertexSubentities(const VxDbSubentId& edge, VxDbSubentId& start, VxDbSubentId& end,
                                                     Ids& others, Ids& controlPoints, Ids& fitPoints) = 0;
  // Silhouettes work as in VxDbAssocPersSubentIdPE, but the curves are in the object's own coordinate system, and `matrix`
  // transforms from there to that of the viewport. Must return as many numbers as curves. No number may be 0, and no curve null.
  virtual Velt::ErrorStatus getFaceSilhouetteGeometry(const VxDbSubentId& face, const VxDbObject* context,
                                                      const VxGeMatrix3d* matrix,
                                                      const VxDbAssocGeometryProjector* projector,
                                                      VxArray<Int32>& silhouettes, VxArray<VxGeCurve3d*>& curves) = 0;
  virtual PersId createNewPersFaceSilhouetteId(const VxDbSubentId& face, const VxDbObject* context,
                                               const VxGeMatrix3d* matrix, const VxDbAssocGeometryProjector* projector,
                                               Int32 silhouette) = 0;
  virtual Velt::ErrorStatus getTransientFaceSilhouetteIds(const VxDbSubentId& face, const VxDbObject* context,
                                                          const VxGeMatrix3d* matrix,
                                                          const VxDbAssocGeometryProjector* projector, const PersId& id,
                                                          VxArray<Int32>& silhouettes) = 0;
};

class QUARNET_API VxDbImpAssocExternalPersSubentIdManager : public VxDbImpFieldsObject
{
public:
  using VxDbImpFieldsObject::VxDbImpFieldsObject;

  const VxString& externalObjectName() const { return m_name; }
  Velt::ErrorStatus setExternalObjectName(const VxString& name);

protected:
  void listFields(VxDbFields& fields) override;

private:
  VxString m_name;
};
