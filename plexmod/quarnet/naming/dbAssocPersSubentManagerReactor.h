// dbAssocPersSubentManagerReactor.h
//
// Notifies the naming manager when a drawing was read or is about to be saved, and when objects are copied. There is one reactor
// for the process, which is attached when the first naming manager is created.
#pragma once

#include "dbEvent.h"

#include <set>

class VxDbAssocPersSubentManagerReactor final : public VxRxEventReactor
{
public:
  static void attach();
  static void detach();
  static bool isAttached();

  // True while objects are being copied. No step is deleted then, because the copies still have the steps of their originals.
  static bool isCloning();

  // If `disable` is true, copied objects keep the ids of their originals during the lifetime of this object.
  class DeepCloningDisabler
  {
  public:
    explicit DeepCloningDisabler(bool disable);
    ~DeepCloningDisabler();
    DeepCloningDisabler(const DeepCloningDisabler&) = delete;
    DeepCloningDisabler& operator=(const DeepCloningDisabler&) = delete;

  private:
    bool m_before = false;
  };

  void databaseSaving(VxDbDatabase* database) override;
  void drawingOpened(VxDbDatabase* database) override;
  void dxfReadComplete(VxDbDatabase* database) override;
  void wblockNotice(VxDbDatabase* database) override;
  void deepCloneBegins(VxDbDatabase* database, VxDbIdMapping& mapping) override;
  void deepCloneAborted(VxDbIdMapping& mapping) override;
  void deepCloneEnds(VxDbIdMapping& mapping) override;

private:
  std::set<const VxDbIdMapping*> m_clonings;   // copies in progress, except those that began while cloning was disabled
};
