// dbImpAssocPositionEntityActionBody.h
//
// The implementation class of the action that positions entities.
#pragma once

#include "assoc/dbAssocDependencyArray.h"

#include <set>

class VxDbCoordSystemRef;

class VxDbImpAssocPositionEntityActionBody : public VxDbImpAssocActionBody
{
public:
  using VxDbImpAssocActionBody::VxDbImpAssocActionBody;

  int positionedEntityCount() const { return m_positioned.count(); }
  const VxArray<VxDbObjectId>& positionedEntityDepIds() const { return m_positioned.dependencyIds(); }
  VxDbObjectId getPositionedEntity(int index) const { return m_positioned.getObject(index); }
  // Write-only: the action makes the entity and does not only move it.
  Velt::ErrorStatus addPositionedEntity(const VxDbObjectId& entity, bool writeOnly, int& index);
  virtual Velt::ErrorStatus removePositionedEntity(int index);

  enum System { kSource = 0, kTarget = 1 };
  Velt::ErrorStatus getCoordSystem(System which, VxGeMatrix3d& matrix) const;
  Velt::ErrorStatus setCoordSystem(System which, const VxDbCoordSystemRef& reference);
  Velt::ErrorStatus setCoordSystems(const VxDbCoordSystemRef& source, const VxDbCoordSystemRef& target);
  bool isMirror() const { return m_isMirror; }
  Velt::ErrorStatus setIsMirror(bool mirror);
  virtual bool hasTransformChanged() const;   // true if it has changed since the action ran

  void evaluateOverride() override;
  Velt::ErrorStatus addMoreObjectsToDeepCloneOverride(VxDbIdMapping& mapping, VxArray<VxDbObjectId>& ids) override;

  // InvalidInput unless the id is that of an entity that is neither erased nor in `seen`, to which it is added.
  static Velt::ErrorStatus checkEntity(const VxDbObjectId& id, std::set<VxDbObjectId>& seen);

protected:
  void listFields(VxDbFields& fields) override;

private:
  VxDbAssocDependencyArray m_positioned;
  bool m_isMirror = false;
};

// Defines the functions for coordinate systems and mirroring that the public classes of both kinds have.
#define QUARNET_FORWARD_COORD_SYSTEMS(Body)                                                                            \
  QUARNET_FORWARD(Velt::ErrorStatus Body::getSourceCoordSystem(VxGeMatrix3d& matrix) const,                            \
                  getCoordSystem(VxDbImpAssocPositionEntityActionBody::kSource, matrix))                               \
  QUARNET_FORWARD(Velt::ErrorStatus Body::getTargetCoordSystem(VxGeMatrix3d& matrix) const,                            \
                  getCoordSystem(VxDbImpAssocPositionEntityActionBody::kTarget, matrix))                               \
  QUARNET_FORWARD(Velt::ErrorStatus Body::setSourceCoordSystem(const VxDbCoordSystemRef& reference),                   \
                  setCoordSystem(VxDbImpAssocPositionEntityActionBody::kSource, reference))                            \
  QUARNET_FORWARD(Velt::ErrorStatus Body::setTargetCoordSystem(const VxDbCoordSystemRef& reference),                   \
                  setCoordSystem(VxDbImpAssocPositionEntityActionBody::kTarget, reference))                            \
  QUARNET_FORWARD(bool Body::isMirror() const, isMirror())                                                             \
  QUARNET_FORWARD(Velt::ErrorStatus Body::setIsMirror(bool mirror), setIsMirror(mirror))
