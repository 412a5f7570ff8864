/*
 * Gives a network of associative actions something simple to work on: entities that hold a text,
 * and action bodies that read one text and write another, so that a test can judge an evaluation
 * by strings. Creating an action posts it with its body and ties it to the result by a write
 * dependency, and in two of the three kinds to an input by a read dependency. Evaluation borrows
 * these words through the current callback, writes the new text and adds the action's letter to
 * eventLog, which Writers::run empties beforehand and returns.
 */
#include "words.h"

#include "dbClone.h"
#include "dbOpen.h"

#include <mutex>

VXDB_DEFINE_CLASS_WITH_IMP(Word, ImpWord)
VXDB_DEFINE_CLASS_WITH_IMP(Writer, ImpWriter)
VXDB_DEFINE_CLASS(Restorer)

std::string eventLog;

Velt::ErrorStatus ImpWord::dwgOutFields(VxDbDwgFiler* filer)
{
  VxDbImpEntity::dwgOutFields(filer);
  return filer->writeString(text);
}

Velt::ErrorStatus ImpWord::dwgInFields(VxDbDwgFiler* filer)
{
  VxDbImpEntity::dwgInFields(filer);
  return filer->readString(text);
}

// A moved word gets an exclamation mark.
Velt::ErrorStatus ImpWord::transformBy(const VxGeMatrix3d&)
{
  // The matrix is ignored, so even an identity transform leaves a mark: "ab" becomes "ab!" and
  // then "ab!!".
  static_cast<Word*>(self())->setText(VxString::format(L"%s!", text));
  return Velt::Ok;
}

void Word::setText(const VxString& text)
{
  assertWriteEnabled();
  static_cast<ImpWord*>(imp())->text = text;
}

VxDbObjectId Word::add(VxDbDatabase& database, const wchar_t* text)
{
  auto* word = new Word;
  word->setText(text);
  VxDbObjectId id;
  VxDbObjectPointer<VxDbBlockTableRecord>(database.modelSpaceId(), VxDb::kForWrite)->appendVxDbEntity(id, word);
  word->close();
  return id;
}

std::wstring textOf(const VxDbObjectId& word)
{
  const VxDbObjectPointer<Word> open(word);
  return open ? open->text().c_str() : L"(none)";
}

void write(const VxDbObjectId& word, const wchar_t* text)
{
  VxDbObjectPointer<Word>(word, VxDb::kForWrite)->setText(text);
}

// --- action bodies

namespace {
using Status = VxDbAssocStatus;

VxArray<VxDbObjectId> objectsOf(const VxDbAssocActionBody* body, bool readers, bool writers)
{
  VxArray<VxDbObjectId> ids, objects;
  body->getDependencies(readers, writers, ids);
  for (const VxDbObjectId& id : ids)
  {
    const VxDbObjectPointer<VxDbAssocDependency> dependency(id);
    // An appending action both reads and writes its result. This comparison counts such a
    // dependency as a writer, so a request for readers yields the tool and not the result.
    if (dependency->isWriteDependency() == writers)
      objects.append(dependency->dependentOnObject());
  }
  return objects;
}

// Opens an object for an action in the same way as the action bodies of the module do.
class InUse
{
public:
  InUse(const VxDbAssocActionBody* body, const VxDbObjectId& id, bool modified)
    : m_action(body->parentAction()), m_id(id), m_callback(body->currentEvaluationCallback())
  {
    VxDbObject* substitute = nullptr;
    // The callback may supply another object to work on. Only if it leaves the pointer null is the
    // real word opened from the database.
    m_callback->beginActionUseObject(m_action.object(), id, true, modified, substitute);
    word = static_cast<Word*>(substitute);
    if (!word)
      m_open.open(id, modified ? VxDb::kForWrite : VxDb::kForRead);
    word = word ? word : m_open.object();
  }
  // This runs before the members are destroyed, so an opened word is still open while the callback
  // hears that its use has ended.
  ~InUse() { m_callback->endActionUseObject(m_action.object(), m_id, word); }

  Word* word = nullptr;

private:
  VxDbObjectPointer<VxDbAssocAction> m_action;
  VxDbObjectPointer<Word> m_open;
  VxDbObjectId m_id;
  VxDbAssocEvaluationCallback* m_callback = nullptr;
};
}   // namespace

void ImpWriter::evaluateOverride()
{
  if (publicSelf()->hasAnyErasedOrBrokenDependencies())
  {
    publicSelf()->setStatus(Status::toErase);
    return;
  }
  // This letter holds the place of the action's name: "x" if the first parameter is null,
  // otherwise "p". The name replaces it below, so a run adds one character to the log.
  eventLog += static_cast<char>(publicSelf()->paramAtIndex(0).isNull() ? 'x' : 'p');
  VxDbEvalVariant name;
  VxString expression, evaluator;
  publicSelf()->getValueParam(L"Name", name, expression, evaluator);
  eventLog.back() = static_cast<char>(*name.get<Int32>());
  publicSelf()->evaluateDependencies();
  const VxDbObjectId result = objectsOf(publicSelf(), false, true)[0];
  if (kind == restore)
  {
    // A restoring action has no input, so it must not ask for readers and take the first entry as
    // the other kinds do.
    const InUse target(publicSelf(), result, true);
    target.word->setText(backup);
  }
  else
  {
    // The first edit of a word adds an action that saves its former state.
    if (kind == append && VxDbAssocActionBodyUtils::getCreationActionBodyOnObject(result, false, false).isNull())
      Writers::restore(result, 'r');
    // The restoring action above has to come first, since it opens the word by itself and must
    // save the text as it was before this edit.
    const InUse input(publicSelf(), objectsOf(publicSelf(), true, false)[0], false), target(publicSelf(), result, true);
    if (input.word->text() == L"bad")
    {
      // The result keeps its text and the status is not set to upToDate, though the letter is
      // already in the log.
      reportEvaluationError(Velt::NotPlanar);
      return;
    }
    // Some operations on a surface remove the actions that control it.
    if (input.word->text() == L"free")
      VxDbAssocAction::removeActionsControllingObject(result);
    constexpr int longest = 40;   // keeps the texts in long chains short
    const VxString text = kind == make ? VxString::format(L"<%s>", input.word->text())
                                       : VxString::format(L"%s%s", target.word->text(), input.word->text());
    // Cutting takes from the right: an input of 39 characters grows to 41 in angle brackets and
    // loses the closing one.
    target.word->setText(text.left(longest));
  }
  publicSelf()->setStatus(Status::upToDate);
}

// Only a restoring action that is about to run again answers here. It walks along the dependencies
// on its word that follow its own, since restoring the text upsets what later actions read or
// wrote.
Velt::ErrorStatus ImpWriter::getDependentActionsToEvaluateOverride(VxDbAssocMarkCallback* callback)
{
  if (kind != restore || publicSelf()->status() != Status::runAgain)
    return Velt::NothingToOffer;
  VxArray<VxDbObjectId> ids;
  publicSelf()->getDependencies(false, true, ids);
  for (VxDbObjectId next = VxDbObjectPointer<VxDbAssocDependency>(ids[0])->nextDependencyOnObject(); !next.isNull();)
  {
    const VxDbObjectPointer<VxDbAssocDependency> dependency(next);
    // Readers that are not up to date and the next writer are marked, and the walk ends at that
    // writer. With a current reader, a stale reader and two writers in the chain, the stale reader
    // and the first writer are marked.
    if (dependency->isWriteDependency() || dependency->status() != Status::upToDate)
      callback->needsToEvaluate(next, Status::runAgain, true);
    next = dependency->isWriteDependency() ? VxDbObjectId() : dependency->nextDependencyOnObject();
  }
  return Velt::Ok;
}

Velt::ErrorStatus ImpWriter::addMoreObjectsToDeepCloneOverride(VxDbIdMapping& mapping, VxArray<VxDbObjectId>& ids)
{
  VxArray<VxDbObjectId> objects;
  VxDbObjectPointer<VxDbAssocAction>(publicSelf()->parentAction())->getDependentObjects(true, true, objects);
  for (const VxDbObjectId& object : objects)
  {
    VxDbIdPair pair(object);
    // One object outside the copied set is enough to leave the action behind, which is no error.
    // The action is added only if all it reads and writes is cloned too.
    if (!mapping.compute(pair) || !pair.isCloned())
      return Velt::Ok;
  }
  ids.append(publicSelf()->parentAction());
  return Velt::Ok;
}

Velt::ErrorStatus ImpWriter::dragStatusOverride(VxDb::DragStat status)
{
  eventLog += static_cast<char>('0' + status);
  return Velt::Ok;
}

Velt::ErrorStatus ImpWriter::notificationOverride(VxDbAssocNotificationData* notification)
{
  if (dynamic_cast<VxDbAssocTransformByNotificationData*>(notification) && notification->isForObjectItself())
    eventLog += '~';
  return Velt::Ok;
}

Velt::ErrorStatus ImpWriter::subErase(bool erasing)
{
  if (erasing && !isUndoing())
  {
    // During an evaluation the controlled entities are remembered for the purging callback;
    // otherwise the dependent actions are marked. Both happen before the base class erases the
    // body.
    if (VxDbAssocManager::isActionEvaluationInProgress(database()))
      VxDbAssocPurgeRedundantNoOpActionsEvaluationCallback::rememberEntitiesControlledByAction(
        publicSelf()->parentAction());
    else
      VxDbAssocAction::markDependentActionsToEvaluate(publicSelf()->parentAction());
  }
  return VxDbImpAssocActionBody::subErase(erasing);
}

void ImpWriter::listFields(VxDbFields& fields)
{
  VxDbImpAssocActionBody::listFields(fields);
  fields.beginClass(L"Writer");
  fields.value(90, kind);
  fields.value(1, backup);
}

// --- creating actions

namespace {
VxDbObjectId newAction(VxRxClass* cls, ImpWriter::Kind kind, const VxDbObjectId& result, char name, bool readsResult,
                       Int32 order)
{
  VxDbObjectId action, body, dependency;
  VxDbAssocActionBody::createActionAndActionBodyAndPostToDatabase(cls, result, action, body);
  const VxDbObjectPointer<Writer> writer(body, VxDb::kForWrite);
  writer->writer()->kind = kind;
  VxString message;
  writer->setValueParam(L"Name", Int32(name), L"", L"", message, true);
  auto* made = new VxDbAssocDependency;
  // An action made during an evaluation, such as the restoring one that evaluateOverride adds,
  // starts as up to date, because the word already holds the text it saves.
  if (VxDbAssocManager::isActionEvaluationInProgress(result.database()))
    made->setStatus(Status::upToDate);
  made->setIsReadDependency(readsResult);
  made->setIsWriteDependency(true);
  made->setOrder(order);
  // Posting gives the dependency the id that the body needs, and makes the database its owner, so
  // it is closed below and not deleted.
  result.database()->addVxDbObject(made, dependency);
  writer->addDependency(dependency);
  made->attachToObject(result);
  made->close();
  return action;
}

void read(const VxDbObjectId& action, const VxDbObjectId& input)
{
  VxDbObjectId dependency;
  VxDbObjectPointer<VxDbAssocAction>(action, VxDb::kForWrite)
    ->addDependency(nullptr, nullptr, true, false, 0, dependency);
  VxDbObjectPointer<VxDbAssocDependency>(dependency, VxDb::kForWrite)->attachToObject(input);
}

// A stand-in for the surface module that implements only what the framework calls in these tests.
class SurfaceHost : public IVxDbCore2dAssocSurfaceHost
{
  VxRxClass* restoreEntityStateActionBodyClass() override { return Restorer::desc(); }
  VxRxClass* impliedSurfaceOrSolidActionBodyClass() override { return nullptr; }
  VxRxClass* surfaceActionBodyClass() override { return nullptr; }
  Velt::ErrorStatus moveGripPoints(VxDbObject*, const VxArray<void*>&, const VxGeVector3d&, int) override
  {
    return Velt::NotApplicable;
  }
  Velt::ErrorStatus moveGripPoints(VxDbObject* body, const VxArray<int>& indices, const VxGeVector3d&) override
  {
    // Expects at least one index, with the first below 10 to give a digit. The call is logged even
    // if there is no body.
    eventLog += static_cast<char>('0' + indices[0]);
    return body ? Velt::Ok : Velt::NotApplicable;
  }
  Velt::ErrorStatus moveStretchPoints(VxDbObject*, const VxArray<int>&, const VxGeVector3d&) override
  {
    return Velt::NotApplicable;
  }
  Velt::ErrorStatus insureLegacyBodiesHaveNamingData(VxDbDatabase*) override { return Velt::Ok; }
  bool isLegacySurface(const VxDbObjectId&) override { return false; }
  Velt::ErrorStatus convertToPlainSurface(const VxDbObjectId&) override { return Velt::NotApplicable; }
  Velt::ErrorStatus transformBackupEntity(VxDbObject*, const VxGeMatrix3d&) override
  {
    eventLog += 'b';
    return Velt::Ok;
  }
  void initializeVxDbAssocKelBasedEntityDragPE() override {}
  VxDbObjectId originalObjectId(const VxDbEntity*) override { return VxDbObjectId(); }
  bool isBackupEntity(const VxDbEntity*) override { return false; }
  bool isTransformingBackupEntity() override { return false; }
};
}   // namespace

VxDbObjectId Writers::make(const VxDbObjectId& result, const VxDbObjectId& input, char name)
{
  const VxDbObjectId action =
    newAction(Writer::desc(), ImpWriter::make, result, name, false, VxDbAssocDependency::kFirst);
  read(action, input);
  return action;
}

VxDbObjectId Writers::append(const VxDbObjectId& result, const VxDbObjectId& tool, char name)
{
  const VxDbObjectId action = newAction(Writer::desc(), ImpWriter::append, result, name, true, 0);
  read(action, tool);
  return action;
}

VxDbObjectId Writers::restore(const VxDbObjectId& result, char name)
{
  const VxDbObjectId action =
    newAction(Restorer::desc(), ImpWriter::restore, result, name, false, VxDbAssocDependency::kFirst);
  const VxDbObjectPointer<Writer> body(VxDbAssocAction::actionBody(action), VxDb::kForWrite);
  // The text is saved now, so this must be called before the word is edited.
  body->writer()->backup = textOf(result).c_str();
  return action;
}

void Writers::enroll()
{
  static std::once_flag once;
  std::call_once(once, [] {
    vxassocStartHost();
    newVxRxClass(
      L"Word", L"VxDbEntity", 0x80, []() -> VxRxObject* { return new Word; }, L"WORD", L"Tests");
    newVxRxClass(
      L"Writer", L"VxDbAssocParamBasedActionBody", 0, []() -> VxRxObject* { return new Writer; }, L"WRITER", L"Tests");
    newVxRxClass(
      L"Restorer", L"Writer", 0, []() -> VxRxObject* { return new Restorer; }, L"RESTORER", L"Tests");
    VxDbCore2dAssocSurfaceServices::setHost(new SurfaceHost);
  });
}

std::string Writers::run(VxDbDatabase& database, VxDbAssocEvaluationCallback* callback)
{
  // Letters logged since the last run, for instance by drags, are lost here.
  eventLog.clear();
  VxDbAssocManager::evaluateTopLevelNetwork(&database, callback);
  return eventLog;
}
