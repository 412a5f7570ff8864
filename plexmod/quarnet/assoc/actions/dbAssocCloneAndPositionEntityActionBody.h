// dbAssocCloneAndPositionEntityActionBody.h
//
// The action that keeps copies of entities equal to their sources, and positions them as VxDbAssocPositionEntityActionBody does.
// Its creator also makes the copies. A copy is erased together with its source.
#pragma once

#include "assocActionBody.h"
#include "assocClass.h"

class VxDbCoordSystemRef;
class VxDbImpAssocCloneAndPositionEntityActionBody;

class QUARNET_API VxDbAssocCloneAndPositionEntityActionBody : public VxDbAssocActionBody
{
  QUARNET_ASSOC_CLASS(VxDbAssocCloneAndPositionEntityActionBody, VxDbAssocActionBody,
                      VxDbImpAssocCloneAndPositionEntityActionBody)
public:
  int entityPairCount() const;
  Velt::ErrorStatus getEntityPair(int index, VxDbObjectId& source, VxDbObjectId& clone) const;
  Velt::ErrorStatus addEntityPair(const VxDbObjectId& source, const VxDbObjectId& clone, int& index);
  Velt::ErrorStatus removeEntityPair(int index);   // both entities stay in the drawing

  Velt::ErrorStatus getSourceCoordSystem(VxGeMatrix3d& matrix) const;
  Velt::ErrorStatus getTargetCoordSystem(VxGeMatrix3d& matrix) const;
  Velt::ErrorStatus setSourceCoordSystem(const VxDbCoordSystemRef& reference);
  Velt::ErrorStatus setTargetCoordSystem(const VxDbCoordSystemRef& reference);
  bool isMirror() const;
  Velt::ErrorStatus setIsMirror(bool mirror);

  // Each source needs one clone, and neither list may contain an entity twice. After a failure, no action remains.
  static Velt::ErrorStatus createInstance(const VxArray<VxDbObjectId>& sources, const VxArray<VxDbObjectId>& clones,
                                          const VxDbCoordSystemRef& source, const VxDbCoordSystemRef& target,
                                          bool mirror, VxDbObjectId& action);
};
