// dbAssocPersSubentManagerReactor.h
//
// What the naming manager hears of drawings: that one was read, is about to be saved, and that objects are being copied.
// There is one reactor for the process. It listens from the first moment that any drawing has something to name.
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

  // While one of these with `true` lives, objects are copied with the ids that they have.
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
  std::set<const VxDbIdMapping*> m_clonings;   // in progress, except those that began while it was disabled
};
