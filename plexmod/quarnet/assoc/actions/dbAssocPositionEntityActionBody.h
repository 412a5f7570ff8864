// dbAssocPositionEntityActionBody.h
//
// Keeps entities where a target coordinate system is: each is moved by what carries the source system onto it. When the
// source is tied to the entity itself, the entity comes to rest once the two coincide. In mirror mode an entity is mirrored
// about the target's xy plane instead, each time that it or a system has changed.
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

  // Living entities, each once. A failure leaves nothing behind.
  static Velt::ErrorStatus createInstance(const VxArray<VxDbObjectId>& entities, const VxDbCoordSystemRef& source,
                                          const VxDbCoordSystemRef& target, VxDbObjectId& action);
};
