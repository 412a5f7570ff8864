// Test actions that write words, as stand-ins for actions that make surfaces. One kind makes a word from another, one
// appends a word to an existing one, and one saves a word's state and restores it. All of them log their runs.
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

// Returns the current text of the word.
std::wstring textOf(const VxDbObjectId& word);
void write(const VxDbObjectId& word, const wchar_t* text);

class ImpWriter : public VxDbImpAssocActionBody
{
public:
  using VxDbImpAssocActionBody::VxDbImpAssocActionBody;

  enum Kind : Int32 { make, append, restore };
  Int32 kind = make;
  VxString backup;   // saved text, for restoring actions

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

// A restoring action. The framework recognises it by its class.
class Restorer : public Writer
{
  VXDB_CLASS(Restorer)
};

// Log of the tests: one letter for each action run, drag state or notification.
extern std::string eventLog;

struct Writers
{
  // Adds an action that writes the text of the input, between "<" and ">", into the result.
  static VxDbObjectId make(const VxDbObjectId& result, const VxDbObjectId& input, char name);
  // Appends the tool's text to the result, whose former state can be restored afterwards.
  static VxDbObjectId append(const VxDbObjectId& result, const VxDbObjectId& tool, char name);
  static VxDbObjectId restore(const VxDbObjectId& result, char name);

  static void enroll();
  static std::string run(VxDbDatabase& database, VxDbAssocEvaluationCallback* callback = nullptr);   // returns the log
};
