// A small entity class for tests. Like the classes of modules, it consists of a public object and its implementation,
// which records what the database does with it.
#pragma once

#include "dbDatabase.h"
#include "dbImpEntity.h"
#include "dbOpen.h"
#include "dbRevision.h"

class ImpPart : public VxDbImpEntity
{
public:
  explicit ImpPart(VxDbEntity* self) : VxDbImpEntity(self) {}

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus applyPartialUndo(VxDbDwgFiler* filer, VxRxClass* recordClass) override;
  Velt::ErrorStatus subClose() override;
  Velt::ErrorStatus subErase(bool erasing) override;

  int size = 0;
  VxDbRevisionGuid revision;
  int closes = 0;
  UInt32 flagsAtClose = 0;
  VxDbObjectId openInClose;   // subClose opens this object for writing and closes it again
  Velt::ErrorStatus eraseAnswer = Velt::Ok;
  // Number of times that parts can be saved or read before memory runs out in the middle; negative for no limit.
  static int filingsUntilOutOfMemory;

  void grow(int by);   // records only this change for undo
};

class Part : public VxDbEntity
{
  VXDB_CLASS_WITH_IMP(Part)
public:
  Part() { makeImp<ImpPart>(this); }

  ImpPart* part() const { return static_cast<ImpPart*>(imp()); }
  int size() const { return part()->size; }
  void setSize(int size)
  {
    assertWriteEnabled();
    part()->size = size;
  }
  void grow(int by) { part()->grow(by); }
};

void registerPart();

// Adds a new part to the database and closes it.
VxDbObjectId addPart(VxDbDatabase& database, int size = 0);
