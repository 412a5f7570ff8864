// dbAssocExternalPersSubentIdManager.h
//
// What a drawing needs to know of an object that lives elsewhere, so that dimensions, constraints and actions can refer
// to its faces, edges and vertices. Whoever provides such objects derives a class from this one and registers it; a
// holder (dbAssocExternalPersSubentIdHolder.h) makes the manager, owns it and asks it. Here are only the object's name
// and its filing.
//
// The holder has the manager open for write whenever it asks.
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

  virtual PersId createNewPersSubent(const VxDbSubentId& id) = 0;   // of type 0 when it cannot be named
  virtual Velt::ErrorStatus releasePersSubent(const PersId& id) = 0;
  virtual Velt::ErrorStatus getTransientSubentIds(const PersId& id, Ids& ids) = 0;   // what it stands for now
  virtual Velt::ErrorStatus getAllSubentities(int type, Ids& ids) = 0;
  // In the object's own space; by its type a sub-entity has a point, a curve or a surface. New geometry is the caller's.
  virtual Velt::ErrorStatus getSubentityGeometry(const VxDbSubentId& id, VxGePoint3d& point, VxGeCurve3d*& curve,
                                                 VxGeSurface*& surface) = 0;
  virtual Velt::ErrorStatus getEdgeVertexSubentities(const VxDbSubentId& edge, VxDbSubentId& start, VxDbSubentId& end,
                                                     Ids& others, Ids& controlPoints, Ids& fitPoints) = 0;
  // Silhouettes as in VxDbAssocPersSubentIdPE, curves in the object's own space, too; the matrix leads from there to the
  // viewport's. Answers as many numbers as curves, none of them 0 or null.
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
