// externalHolderExtensions.h
//
// Extensions by which others use a holder without knowing its class. They return ids and geometry of its parts, transformed into
// the drawing, and its revision, which is that of the external object.
#pragma once

#include "assocPersSubent.h"
#include "dbExtensions.h"
#include "moduleClass.h"

// Works also while associative persistence is off. A holder that is not open for write is opened for the duration of a call, so
// that it can cache results.
class QUARNET_API VxDbAssocExternalPersSubentIdHolderPE : public VxDbAssocPersSubentIdPE
{
  QUARNET_CLASS(VxDbAssocExternalPersSubentIdHolderPE);

public:
  VxDbAssocPersSubentId* createNewPersSubent(VxDbEntity* entity, VxDbDatabase*, const VxDbCompoundObjectId&,
                                             const VxDbSubentId& id) override;
  Velt::ErrorStatus releasePersSubent(VxDbEntity* entity, VxDbDatabase*, const VxDbAssocPersSubentId* id) override;
  Velt::ErrorStatus getTransientSubentIds(const VxDbEntity* entity, VxDbDatabase*, const VxDbAssocPersSubentId* id,
                                          Ids& ids) override;
  Velt::ErrorStatus getAllSubentities(const VxDbEntity* entity, int type, Ids& ids) override;
  // Control points and fit points are among the others.
  Velt::ErrorStatus getEdgeVertexSubentities(const VxDbEntity* entity, const VxDbSubentId& edge, VxDbSubentId& start,
                                             VxDbSubentId& end, Ids& others) override;
  Velt::ErrorStatus getSplineEdgeVertexSubentities(const VxDbEntity* entity, const VxDbSubentId& edge,
                                                   VxDbSubentId& start, VxDbSubentId& end, Ids& controlPoints,
                                                   Ids& fitPoints) override;
  Velt::ErrorStatus getVertexSubentityGeometry(const VxDbEntity* entity, const VxDbSubentId& id,
                                               VxGePoint3d& point) override;
  Velt::ErrorStatus getEdgeSubentityGeometry(const VxDbEntity* entity, const VxDbSubentId& id,
                                             VxGeCurve3d*& curve) override;
  Velt::ErrorStatus getFaceSubentityGeometry(const VxDbEntity* entity, const VxDbSubentId& id,
                                             VxGeSurface*& surface) override;
  Velt::ErrorStatus setVertexSubentityGeometry(VxDbEntity*, const VxDbSubentId&, const VxGePoint3d&) override;
  Velt::ErrorStatus setEdgeSubentityGeometry(VxDbEntity*, const VxDbSubentId&, const VxGeCurve3d*) override;
  Velt::ErrorStatus setFaceSubentityGeometry(VxDbEntity*, const VxDbSubentId&, const VxGeSurface*) override;
  Velt::ErrorStatus getFaceSilhouetteGeometry(const VxDbEntity* entity, const VxDbObject* context,
                                              const VxDbSubentId& face, const VxGeMatrix3d* matrix,
                                              const VxDbAssocGeometryProjector* projector, VxArray<Int32>& silhouettes,
                                              VxArray<VxGeCurve3d*>& curves) override;
  VxDbAssocPersSubentId* createNewPersFaceSilhouetteId(VxDbEntity* entity, VxDbDatabase*, const VxDbObject* context,
                                                       const VxDbCompoundObjectId&, const VxDbSubentId& face,
                                                       const VxGeMatrix3d* matrix,
                                                       const VxDbAssocGeometryProjector* projector,
                                                       Int32 silhouette) override;
  Velt::ErrorStatus getTransientFaceSilhouetteIds(const VxDbEntity* entity, VxDbDatabase*, const VxDbObject* context,
                                                  const VxDbSubentId& face, const VxGeMatrix3d* matrix,
                                                  const VxDbAssocGeometryProjector* projector,
                                                  const VxDbAssocPersSubentId* id,
                                                  VxArray<Int32>& silhouettes) override;
  // Fails: the external object cannot be moved.
  Velt::ErrorStatus transformEntity(VxDbEntity*, const VxGeMatrix3d&) override;
};

class VxDbAssocExternalPersSubentIdHolderRevisionGuidPE : public VxDbRevisionGuidPE
{
  QUARNET_CLASS(VxDbAssocExternalPersSubentIdHolderRevisionGuidPE);

  bool isEnabled(VxDbObject* object) override;
  GUID revisionGuid(VxDbObject* object) override;
  Velt::ErrorStatus enable(VxDbObject* object, bool on) override;
  // Fails: only the external object changes its revision.
  Velt::ErrorStatus generateDifferent(VxDbObject* object) override;
};
