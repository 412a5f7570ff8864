/*
 * Audits a database, tells reactors about decomposition for a save, and validates object ids. An
 * audit first looks at the data store and then opens each object in two passes, adding up errors
 * and fixes in the caller's VxDbAuditInfo, from which the result follows. The decomposition
 * manager is a single list of reactors for the whole process, which the code that saves for
 * earlier releases notifies. The id checks stand alone and share no state with the rest.
 */
#include "dbFile.h"

#include "dbDatabase.h"
#include "dbDictionary.h"
#include "dbSymbolTables.h"
#include "dbUndoLog.h"
#include "eachObject.h"
#include "openedDrawing.h"
#include "vxText.h"

#include <algorithm>
#include <unordered_map>

// --- audits

void VxDbAuditInfo::printError(const VxDbObject* object, const wchar_t* name, const wchar_t* value,
                               const wchar_t* validation, const wchar_t* defaultValue)
{
  const VxString handle = object ? object->objectId().handle().toString() : VxString();
  aprintf(L"%s(%s) %s %s %s %s\n", object ? object->isA()->name() : L"", handle, name, value, validation, defaultValue);
}

namespace {
// True if erasing this object loses nothing else. What most objects own is useless without them, but tables, blocks and
// dictionaries hold objects that would be lost.
bool mayBeErased(VxDbDatabase& database, const VxDbStub& stub)
{
  // An object whose class is unknown does not count as a holder and may be erased.
  bool isHolder = false;
  for (const VxRxClass* const holder : {VxDbSymbolTable::desc(), VxDbBlockTableRecord::desc(), VxDbDictionary::desc()})
    isHolder = isHolder || (stub.objectClass && stub.objectClass->isDerivedFrom(holder));
  if (!isHolder)
    return true;
  // A holder that cannot be read cannot list its contents, so they are found through the owner
  // noted in each stub. One owned object that is not erased is enough to keep it.
  const std::vector<VxDbStub*>& all = database.handleTable().inHandleOrder();
  return std::none_of(all.begin(), all.end(), [&](const VxDbStub* one) { return one->owner == &stub && !one->erased; });
}

void auditUnreadable(VxDbDatabase& database, const VxDbObjectId& id, VxDbAuditInfo& info)
{
  VxDbStub* const stub = id.stub();
  const bool isErased = info.fixErrors() && mayBeErased(database, *stub);
  info.errorsFound(1);
  aprintf(L"%s(%s) %s\n", stub->objectClass ? stub->objectClass->name() : L"", stub->handle.toString(),
          isErased ? L"cannot be read: erased" : L"cannot be read");
  if (!isErased)
    return;
  // Flipping the flag is its own inverse, so the same function can undo the erasure and redo it.
  const auto exchange = [stub] { stub->erased = !stub->erased; };
  database.undoLog().recordExchange(exchange);
  exchange();
  info.errorsFixed(1);
}

// Reports a data store that could not be read in full. Objects without their data are audited as they are.
void auditDataStore(VxDbDatabase& database, VxDbAuditInfo& info)
{
  OpenedDrawing* const drawing = OpenedDrawing::of(&database);
  if (!drawing || !drawing->fileWithUnreadData())
    return;
  info.errorsFound(1);
  if (!info.fixErrors())
    return;
  // Gives up the unread data. While this file is set, save() refuses to write over it.
  drawing->fileWithUnreadData().reset();
  info.errorsFixed(1);
}
}   // namespace

Velt::ErrorStatus VxDbDatabase::audit(VxDbAuditInfo* info)
{
  if (!info)
    return Velt::InvalidInput;
  auditDataStore(*this, *info);
  // Errors that the first pass could not fix; the second pass finds them again and must not count them.
  std::unordered_map<const VxDbStub*, int> left;
  // The objects are listed anew for the second pass, so those that fixes have added are audited
  // too.
  for (int pass = 1; pass <= 2; ++pass)
  {
    info->setPass(pass);
    for (const VxDbObjectId& id : vxdbAllObjects(*this))
    {
      if (id.isErased())
        continue;
      VxDbObject* object = nullptr;
      const auto status = info->fixErrors() ? vxdbOpenObjectOnLockedLayerForWrite(object, id, VxDbObject::desc())
                                            : vxdbOpenObject(object, id, VxDb::kForRead);
      // Counted in the first pass only. If the object was kept, the second pass meets it again.
      if (status == Velt::BadRecord && pass == 1)
        auditUnreadable(*this, id, *info);
      if (!object)
        continue;
      const int found = info->numErrors(), fixed = info->numFixes();
      object->imp()->audit(info);
      vxdbCloseWhereItIs(object, id);
      const int isNew = info->numErrors() - found;
      // If an object reports 3 errors and 1 is fixed, 2 are left. When the second pass finds those
      // 2 again, they are taken off the count; a third one would be new and stay.
      if (pass == 1)
        left[id.stub()] = std::max(0, isNew - (info->numFixes() - fixed));
      else
        info->errorsFound(-std::min(isNew, left[id.stub()]));
    }
  }
  return info->numErrors() == 0                  ? Velt::Ok
         : info->numFixes() >= info->numErrors() ? Velt::AllErrorsFixed
                                                 : Velt::ErrorsLeft;
}

// --- decomposition

VxDbDecompositionReactor::~VxDbDecompositionReactor() = default;
void VxDbDecompositionReactor::decompositionBegins(VxDbDatabase*)
{}
void VxDbDecompositionReactor::objectsDecomposed(VxDbDatabase*)
{}
void VxDbDecompositionReactor::decompositionOver(VxDbDatabase*)
{}

VxDbDecompositionManager* vxdbGetDecompositionManager()
{
  // Never destroyed, so that reactors can still be removed while the process shuts down.
  static VxDbDecompositionManager& manager = *new VxDbDecompositionManager;
  return &manager;
}

void VxDbDecompositionManager::addReactor(VxDbDecompositionReactor* reactor)
{
  // A reactor is listed once however often it is added, so one removal is enough.
  if (reactor && std::find(m_reactors.begin(), m_reactors.end(), reactor) == m_reactors.end())
    m_reactors.push_back(reactor);
}

void VxDbDecompositionManager::removeReactor(VxDbDecompositionReactor* reactor)
{
  m_reactors.erase(std::remove(m_reactors.begin(), m_reactors.end(), reactor), m_reactors.end());
}

void VxDbDecompositionManager::notify(void (VxDbDecompositionReactor::*notification)(VxDbDatabase*),
                                      VxDbDatabase* scratch)
{
  // Reactors may add or remove others while they are called, hence the copy. The second look at
  // the live list skips those removed meanwhile, which may no longer exist.
  for (VxDbDecompositionReactor* reactor : std::vector<VxDbDecompositionReactor*>(m_reactors))
    if (std::find(m_reactors.begin(), m_reactors.end(), reactor) != m_reactors.end())
      (reactor->*notification)(scratch);
}

// --- ids

bool DbUtil::isOfOtherDrawing(const VxDbObjectId& id, const VxDbDatabase* drawing)
{
  // Without a drawing to compare with, or with a null id, nothing counts as foreign.
  return drawing && !id.isNull() && id.database() != drawing;
}

// The first failing check decides: an erased object of the wrong class yields WrongClass. Erased
// objects pass unless the flag asks to refuse them; other flags have no effect.
Velt::ErrorStatus DbUtil::validateId(const VxDbObjectId& id, const VxRxClass* cls, int flags)
{
  constexpr int kRefuseErased = 8;
  if (id.isNull())
    return Velt::NullId;
  if (!id.isValid())
    return Velt::NoDatabase;
  if (cls && (!id.objectClass() || !id.objectClass()->isDerivedFrom(cls)))
    return Velt::WrongClass;
  return flags & kRefuseErased && id.isErased() ? Velt::Erased : Velt::Ok;
}
