// assocClone.h
//
// Copies objects together with the actions on them. An action is copied if its body asks for it. Bodies do so if
// everything that they depend on is copied too. The copied action then works on the copied objects.
#pragma once

#include "dbClone.h"

class VxDbAssocDeepCloning
{
public:
  // While an instance with `true` exists, objects are copied without their actions.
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

  // Returns the kind of copying in progress: 0 none, 1 plain, 2 a long transaction checks objects out, 3 it checks them
  // in. `contextObject` returns the transaction.
  static int currentContext(VxDbObjectId* contextObject = nullptr);

  // Returns the existing object that is used in place of a copy of the original, such as one of the same name in the
  // other drawing; null if there is none. Copies of objects that refer to the original then refer to the existing one,
  // and copied actions depend on it.
  static VxDbObjectId getExplicitlyMappedObject(const VxDbObjectId& original);
  static void mapExplicitly(const VxDbObjectId& original, const VxDbObjectId& existing);   // null removes the mapping

  static VxDbObjectId getCloneOf(const VxDbObjectId& original, const VxDbIdMapping& mapping, bool onlyIfCloned);
  // Adds the copy of an action to the network of the block that contains the copy of an entity, and returns this
  // network. `action` and `entity` are the originals.
  static Velt::ErrorStatus addClonedActionToSameBTRNetworkAsClonedEntity(const VxDbObjectId& action,
                                                                         const VxDbObjectId& entity,
                                                                         VxDbObjectId& network, VxDbIdMapping& mapping);
};
