// Actions that write words, in place of those that make surfaces: one makes a word from another, one appends a word to
// a word in place, one keeps a word's state and brings it back. They log that they have run.
#pragma once

#include "assocActionBody.h"
#include "assocHost.h"
#include "assocManager.h"
#include "dbAdaptors.h"
#include "dbDatabase.h"
#include "dbImpEntity.h"
#include "dbSymbolTables.h"

#include <string>

class ImpWord : public VxDbImpEntity
{
public:
  using VxDbImpEntity::VxDbImpEntity;
  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix) override;

  VxString text;
};

class Word : public VxDbEntity
{
  VXDB_CLASS_WITH_IMP(Word)
public:
  Word() { makeImp<ImpWord>(this); }
  const VxString& text() const { return static_cast<ImpWord*>(imp())->text; }
  void setText(const VxString& text);

  static VxDbObjectId add(VxDbDatabase& database, const wchar_t* text);
};

// What a word says now.
std::wstring says(const VxDbObjectId& word);
void write(const VxDbObjectId& word, const wchar_t* text);

class ImpWriter : public VxDbImpAssocActionBody
{
public:
  using VxDbImpAssocActionBody::VxDbImpAssocActionBody;

  enum Kind : Int32 { make, append, restore };
  Int32 kind = make;
  VxString backup;   // of a restoring action

  void evaluateOverride() override;
  Velt::ErrorStatus getDependentActionsToEvaluateOverride(VxDbAssocMarkCallback* callback) override;
  Velt::ErrorStatus addMoreObjectsToDeepCloneOverride(VxDbIdMapping& mapping, VxArray<VxDbObjectId>& ids) override;
  Velt::ErrorStatus dragStatusOverride(VxDb::DragStat status) override;
  Velt::ErrorStatus notificationOverride(VxDbAssocNotificationData* notification) override;
  Velt::ErrorStatus subErase(bool erasing) override;

protected:
  void listFields(VxDbFields& fields) override;
};

class Writer : public VxDbAssocParamBasedActionBody
{
  VXDB_CLASS_WITH_IMP(Writer)
public:
  Writer() : VxDbAssocParamBasedActionBody(kVxDbAssocDoNotCreateImpObject) { makeImp<ImpWriter>(this); }
  ImpWriter* writer() const { return static_cast<ImpWriter*>(imp()); }
};

// Of a class of its own, by which the framework knows it.
class Restorer : public Writer
{
  VXDB_CLASS(Restorer)
};

// Actions that have run, dragging states and notices, as letters.
extern std::string events;

struct Writers
{
  // The result is "<" input ">".
  static VxDbObjectId make(const VxDbObjectId& result, const VxDbObjectId& input, char name);
  // The result gets the tool's text behind its own; it can be restored afterwards.
  static VxDbObjectId append(const VxDbObjectId& result, const VxDbObjectId& tool, char name);
  static VxDbObjectId restore(const VxDbObjectId& result, char name);

  static void enroll();
  static std::string run(VxDbDatabase& database, VxDbAssocEvaluationCallback* callback = nullptr);   // what has run
};
