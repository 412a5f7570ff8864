// assocClone.h
//
// The copying of objects together with the actions on them. An action is copied when its body asks for it, which bodies
// do when everything they depend on is copied too; copies work on copies.
#pragma once

#include "dbClone.h"

class VxDbAssocDeepCloning
{
public:
  // While one of these with `true` exists, objects are copied alone.
  class Disable
  {
  public:
    explicit Disable(bool disable);
    ~Disable();
    Disable(const Disable&) = delete;
    Disable& operator=(const Disable&) = delete;

  private:
    bool m_disable = false;
  };

  static bool isDisabled();
  static bool isInProgress();

  // 0 none, 1 plain, 2 objects are checked out by a long transaction, 3 they come back; the object is the transaction.
  static int currentContext(VxDbObjectId* contextObject = nullptr);

  // An object that gets no copy because one is there already that takes its place, as one finds it by name in the other
  // drawing; else null. Copies of what uses the original use that one, and actions follow it.
  static VxDbObjectId getExplicitlyMappedObject(const VxDbObjectId& original);
  static void mapExplicitly(const VxDbObjectId& original, const VxDbObjectId& existing);   // null takes it back

  static VxDbObjectId getCloneOf(const VxDbObjectId& original, const VxDbIdMapping& mapping, bool onlyIfCloned);
  // All ids are those of the originals, but for the network, which is the clone's.
  static Velt::ErrorStatus addClonedActionToSameBTRNetworkAsClonedEntity(const VxDbObjectId& action,
                                                                         const VxDbObjectId& entity,
                                                                         VxDbObjectId& network, VxDbIdMapping& mapping);
};
