// dbAssocImpliedSurfaceOrSolidActionBody.h
//
// The action that represents how an entity builds itself: a surface from the profiles that it stores, or a solid from
// its history. If no action makes an entity that others are to edit in place, it gets one of these, so that it can be
// rebuilt before the edits run again.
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
  // --- which entities need this action

  static bool isLegacySurface(const VxDbEntity* entity);   // a surface that stores its profiles
  static bool isLegacySurface(const VxDbObjectId& entity);
  static bool isLegacySurfaceOrSolidWithHistory(const VxDbObjectId& entity);
  static bool needsToAddToEntity(const VxDbObjectId& entity);
  static Velt::ErrorStatus addToEntityIfNeeded(const VxDbObjectId& entity);
  static void removeIfIdle(const VxDbObjectId& entity);   // if the entity cannot build itself any more
  static Velt::ErrorStatus createAndPostToDatabase(const VxDbObjectId& entity, VxDbObjectId& action);

  // Must be called when an entity has built itself, so that the next evaluation does not do it again.
  static void notifyAboutControlledEntityJustEvaluated(const VxDbObject* object);

  // --- one action

  VxDbObjectId controlledEntityDep(bool createIfNone);
  VxDbObjectId controlledEntity() const;
  Velt::ErrorStatus setControlledEntity(const VxDbObjectId& entity);
};
