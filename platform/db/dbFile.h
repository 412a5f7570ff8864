// dbFile.h
//
// Drawings on disk, as the rest of the system sees them. Saving and reading themselves are members of VxDbDatabase
// (saveDrawing, readDrawing, saveDxf, readDxf).
//
// A drawing that was opened keeps its file open: the records of its objects and their large data are read when
// somebody first asks for them. Saving writes a file beside the target and renames it at the end, so that the target
// is always the old drawing or the new one, and a drawing can be saved over the file it was read from. But while that
// file has bodies that could not be read, only an audit that fixes errors gives them up; until then BadRecord is
// answered, and the drawing can be saved elsewhere.
#pragma once

#include "dbTypes.h"
#include "rxObject.h"

#include <vector>

class VxDbDatabase;
class VxDbObject;
class VxRxClass;

// What an audit or a recovering read found. Audits run in two passes.
class VxDbAuditInfo
{
public:
  explicit VxDbAuditInfo(bool fixErrors = false) : m_fixErrors(fixErrors) {}

  bool fixErrors() const { return m_fixErrors; }
  int pass() const { return m_pass; }
  void setPass(int pass) { m_pass = pass; }
  void errorsFound(int count) { m_found += count; }
  void errorsFixed(int count) { m_fixed += count; }
  int numErrors() const { return m_found; }
  int numFixes() const { return m_fixed; }
  void printError(const VxDbObject* object, const wchar_t* name, const wchar_t* value, const wchar_t* validation,
                  const wchar_t* defaultValue);

private:
  bool m_fixErrors = false;
  int m_pass = 1;
  int m_found = 0;
  int m_fixed = 0;
};

// Hears of the conversion of a drawing's objects for an earlier release. All three come before anything is written.
class VxDbDecompositionReactor
{
public:
  virtual ~VxDbDecompositionReactor();
  virtual void decompositionBegins(VxDbDatabase* scratch);
  virtual void objectsDecomposed(VxDbDatabase* scratch);
  virtual void decompositionOver(VxDbDatabase* scratch);
};

class VxDbDecompositionManager
{
public:
  void addReactor(VxDbDecompositionReactor* reactor);      // adding twice counts once
  void removeReactor(VxDbDecompositionReactor* reactor);   // also from within a notification

  // For the writer of drawings.
  void notify(void (VxDbDecompositionReactor::*notification)(VxDbDatabase*), VxDbDatabase* scratch);

private:
  std::vector<VxDbDecompositionReactor*> m_reactors;
};
VxDbDecompositionManager* vxdbGetDecompositionManager();

namespace DbUtil {
// 0 for the id of a living object of the class; else NullId, NoDatabase, WrongClass, or Erased, which is tested only
// when the flags have bit 8.
Velt::ErrorStatus validateId(const VxDbObjectId& id, const VxRxClass* cls, int flags);
// True if the object belongs to another drawing, so that objects of this one must not refer to it. Always false without
// a drawing.
bool isOfOtherDrawing(const VxDbObjectId& id, const VxDbDatabase* drawing);
}   // namespace DbUtil
