// dbAssocPositionEntityActionBody.h
//
// The action that positions entities: it applies to them the transformation from a source coordinate system to a target coordinate
// system. If the source system belongs to the entity itself, the entity stays where it is once the two coincide. In mirror mode, an
// entity is instead mirrored about the target's xy plane whenever the entity or a system has changed.
//
// DXF files keep neither the entities nor the mirror mode. In a drawing that was read from one, the entities stay where they are,
// and no longer follow.
#pragma once

#include "assocActionBody.h"
#include "assocClass.h"

class VxDbCoordSystemRef;
class VxDbImpAssocPositionEntityActionBody;

class QUARNET_API VxDbAssocPositionEntityActionBody : public VxDbAssocActionBody
{
  QUARNET_ASSOC_CLASS(VxDbAssocPositionEntityActionBody, VxDbAssocActionBody, VxDbImpAssocPositionEntityActionBody)
public:
  int positionedEntityCount() const;
  VxDbObjectId getPositionedEntity(int index) const;
  Velt::ErrorStatus addPositionedEntity(const VxDbObjectId& entity, int& index);
  Velt::ErrorStatus removePositionedEntity(int index);

  // Identity when none was set.
  Velt::ErrorStatus getSourceCoordSystem(VxGeMatrix3d& matrix) const;
  Velt::ErrorStatus getTargetCoordSystem(VxGeMatrix3d& matrix) const;
  Velt::ErrorStatus setSourceCoordSystem(const VxDbCoordSystemRef& reference);
  Velt::ErrorStatus setTargetCoordSystem(const VxDbCoordSystemRef& reference);
  bool isMirror() const;
  Velt::ErrorStatus setIsMirror(bool mirror);

  // `entities` must not be erased or occur twice. After a failure, no action remains.
  static Velt::ErrorStatus createInstance(const VxArray<VxDbObjectId>& entities, const VxDbCoordSystemRef& source,
                                          const VxDbCoordSystemRef& target, VxDbObjectId& action);
};
