// dbAssocImpliedSurfaceOrSolidActionBody.h
//
// The action that stands for how an entity builds itself: a surface from the profiles that it keeps, a solid from its
// history. An entity that no action makes gets one when others edit it in place, so that it can go back to what it was
// before.
#pragma once

#include "assocActionBody.h"
#include "assocClass.h"

class VxDbEntity;
class VxDbImpAssocImpliedSurfaceOrSolidActionBody;

class QUARNET_API VxDbAssocImpliedSurfaceOrSolidActionBody : public VxDbAssocActionBody
{
  QUARNET_ASSOC_CLASS(VxDbAssocImpliedSurfaceOrSolidActionBody, VxDbAssocActionBody,
                      VxDbImpAssocImpliedSurfaceOrSolidActionBody)
public:
  // --- who gets one

  static bool isLegacySurface(const VxDbEntity* entity);   // one that keeps its profiles
  static bool isLegacySurface(const VxDbObjectId& entity);
  static bool isLegacySurfaceOrSolidWithHistory(const VxDbObjectId& entity);
  static bool needsToAddToEntity(const VxDbObjectId& entity);
  static Velt::ErrorStatus addToEntityIfNeeded(const VxDbObjectId& entity);
  static void removeIfIdle(const VxDbObjectId& entity);   // where the entity cannot build itself any more
  static Velt::ErrorStatus createAndPostToDatabase(const VxDbObjectId& entity, VxDbObjectId& action);

  // The entity has built itself by its own means: the next evaluation need not do it again.
  static void notifyAboutControlledEntityJustEvaluated(const VxDbObject* object);

  // --- one action

  VxDbObjectId controlledEntityDep(bool createIfNone);
  VxDbObjectId controlledEntity() const;
  Velt::ErrorStatus setControlledEntity(const VxDbObjectId& entity);
};
