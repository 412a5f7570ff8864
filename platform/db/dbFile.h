// dbFile.h
//
// Drawings on disk, as the rest of the system sees them. Saving and reading themselves are members of VxDbDatabase
// (saveDrawing, readDrawing, saveDxf, readDxf).
//
// An opened drawing keeps the bytes of its file, from which the records of its objects and their large data are read
// when they are first needed. Files above 256 MB stay on disk: other programs may replace or delete them meanwhile, but
// not overwrite them. Saving writes a file beside the target and renames it at the end, so that the target is always
// the old drawing or the new one, and a drawing can be saved over the file it was read from.
//
// There is one exception: if that file has data that could not be read, saving over it would destroy them, so it fails
// with BadRecord. The drawing can be saved elsewhere, or an audit that fixes errors gives up the data.
#pragma once

#include "dbTypes.h"
#include "rxObject.h"

#include <vector>

class VxDbDatabase;
class VxDbObject;
class VxRxClass;

// The errors that were found by an audit, or while a damaged drawing was read. Audits run in two passes.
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

// Is notified when a drawing's objects are converted for an earlier release. All three notifications come before
// anything is written.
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
  void addReactor(VxDbDecompositionReactor* reactor);      // does nothing if it was added before
  void removeReactor(VxDbDecompositionReactor* reactor);   // also from within a notification

  // Called by the code that saves drawings.
  void notify(void (VxDbDecompositionReactor::*notification)(VxDbDatabase*), VxDbDatabase* scratch);

private:
  std::vector<VxDbDecompositionReactor*> m_reactors;
};
VxDbDecompositionManager* vxdbGetDecompositionManager();

namespace DbUtil {
// Returns 0 if the id is that of an object of the class, otherwise NullId, NoDatabase, WrongClass or Erased. Erased
// objects are refused only if `flags` includes 8.
Velt::ErrorStatus validateId(const VxDbObjectId& id, const VxRxClass* cls, int flags);
// True if the object belongs to another drawing, so that objects of this one must not refer to it. Always false without
// a drawing.
bool isOfOtherDrawing(const VxDbObjectId& id, const VxDbDatabase* drawing);
}   // namespace DbUtil
