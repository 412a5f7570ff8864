/*
 * Keeps a map from numbers to entries, where an entry is either a modelling step or the
 * description of a persistent subentity, and saves the map to files. New numbers come from the
 * counter m_next, which grows and is not set back by deletion or undo, so a stored name cannot
 * come to mean another entry. Editing methods such as add() and deleteStep() call saveForUndo()
 * before they touch an entry, because the undo record has to hold the former state. Between
 * beginUndoRecording() and endUndoRecording() these records go to the provider's stream, and
 * applyPartialUndo() plays them back one by one.
 */
#include "persSubentCoder.h"

#include <algorithm>

namespace PersSubentNaming {

bool isFixedNumber(uint32_t id)
{
  return id == kStepOutsideDatabase || id == kStepWhileNotIssuing || id == kProfileIdOfMirroredArc;
}

PersSubentManager::PersSubentManager(unsigned version) : m_version(version)
{}

// --- numbers ---

uint32_t PersSubentManager::drawNumber()
{
  // A fixed number has a meaning of its own and must not be given to an entry. The result 0 means
  // that there is no number; add() then stores nothing and passes the 0 on.
  if (isFixedNumber(m_next))
    ++m_next;
  return m_next < kStepWhileNotIssuing ? m_next++ : 0;
}

void PersSubentManager::neverIssue(uint32_t id)
{
  // Moves the counter past a number that came from elsewhere: with m_next at 5, id 9 makes it 10,
  // while id 3 leaves it at 5. Fixed and higher numbers are left out, since they would use up the
  // range at once.
  if (id < kStepWhileNotIssuing && !isFixedNumber(id))
    m_next = std::max(m_next, id + 1);
}

bool PersSubentManager::wasIssued(uint32_t id) const
{
  // Also true for numbers that neverIssue() jumped over or whose entry was deleted, so
  // isGeneratedId() looks for the entry as well.
  return id > 0 && id < m_next;
}

uint32_t PersSubentManager::add(Entry entry)
{
  const uint32_t id = drawNumber();
  if (id)
  {
    saveForUndo(id);
    m_entries[id] = std::move(entry);
  }
  return id;
}

// --- entries ---

uint32_t PersSubentManager::createNewStep()
{
  return add(Entry());
}

void PersSubentManager::insureStepIdExists(uint32_t id, bool)
{
  if (id == 0 || isFixedNumber(id) || m_entries.count(id))
    return;
  // Saved while the entry is still missing, so that undo erases it again.
  saveForUndo(id);
  m_entries[id];
  neverIssue(id);
}

bool PersSubentManager::isEmpty() const
{
  return m_entries.empty();
}

const PersSubentManager::Entry* PersSubentManager::find(uint32_t id) const
{
  // The pointer refers into the map. It survives the insertion of other entries, but not the
  // deletion of this one.
  const auto found = m_entries.find(id);
  return found == m_entries.end() ? nullptr : &found->second;
}

bool PersSubentManager::isValidStep(uint32_t id) const
{
  const Entry* entry = find(id);
  // Fixed numbers count as valid steps although they have no entry.
  return isFixedNumber(id) || (entry && entry->isStep);
}

bool PersSubentManager::isValidPersSubent(uint32_t id) const
{
  return persSubent(id) != nullptr;
}

bool PersSubentManager::isGeneratedId(uint32_t id) const
{
  return wasIssued(id) && find(id);
}

bool PersSubentManager::isMirrored(uint32_t step) const
{
  const Entry* entry = find(step);
  return entry && entry->mirrored;
}

bool PersSubentManager::countsProfileAsMirrored(uint32_t step) const
{
  const Entry* entry = find(step);
  // Only the difference between the two flags counts. mirrorStepIds() flips both and so keeps the
  // result; noteUnmirroredProfile() makes them equal, which ends it until they differ again.
  return entry && entry->mirrored != entry->mirroredSince;
}

void PersSubentManager::noteUnmirroredProfile(uint32_t step)
{
  if (!countsProfileAsMirrored(step))
    return;
  saveForUndo(step);
  Entry& entry = m_entries[step];
  entry.mirroredSince = entry.mirrored;
}

unsigned PersSubentManager::status() const
{
  return m_status;
}

void PersSubentManager::setStatus(unsigned status)
{
  if (status == m_status || status > kFullNaming)
    return;
  // The status shares the undo stream with the entries. It is told apart by this id alone, so no
  // entry may use it.
  saveForUndo(kStatusRecord);
  m_status = status;
}

void PersSubentManager::deleteStep(uint32_t id, bool)
{
  if (!m_entries.count(id))
    return;
  saveForUndo(id);
  m_entries.erase(id);
}

void PersSubentManager::getAllStepIds(std::vector<uint32_t>& ids) const
{
  ids.clear();
  for (const auto& [id, entry] : m_entries)
    ids.push_back(id);
}

size_t PersSubentManager::purgeUnusedIds(const std::vector<uint32_t>& used)
{
  // An empty list leaves everything in place instead of deleting all entries.
  if (used.empty())
    return 0;
  // Collects what can be reached from the used ids and then deletes the rest. With entries 2, 3
  // and 4, where 4 is used and has a name from step 2, the set becomes {4, 2}, entry 3 goes and
  // the result is 1.
  std::set<uint32_t> kept;
  std::vector<uint32_t> waiting = used;
  const auto needNames = [&waiting](const ExplicitIds& names) {
    for (const ExplicitId& name : names)
      waiting.push_back(name.step);
  };
  while (!waiting.empty())
  {
    const uint32_t id = waiting.back();
    waiting.pop_back();
    const Entry* entry = find(id);
    // Ids without an entry must stay out of the set, or the count returned below would be wrong.
    // Skipping those already in it ends the loop when entries refer to each other in a circle.
    if (!entry || !kept.insert(id).second)
      continue;
    std::for_each(entry->sources.begin(), entry->sources.end(), needNames);
    if (entry->subent.otherDatabase)
      continue;
    needNames(entry->subent.own);
    needNames(entry->subent.context);
    needNames(entry->subent.furtherContext);
    std::for_each(entry->subent.around.begin(), entry->subent.around.end(), needNames);
    std::for_each(entry->subent.neighbourOrder.begin(), entry->subent.neighbourOrder.end(), needNames);
    std::for_each(entry->subent.differences.begin(), entry->subent.differences.end(), needNames);
  }

  // Works on a copy of the ids, because deleteStep() erases from the map that would otherwise be
  // iterated.
  std::vector<uint32_t> all;
  getAllStepIds(all);
  for (uint32_t id : all)
    if (!kept.count(id))
      deleteStep(id);
  return all.size() - kept.size();
}

void PersSubentManager::takeOver(PersSubentManager& other)
{
  // Without this check the clear() below would empty the manager itself.
  if (&other == this)
    return;
  for (auto& [id, entry] : other.m_entries)
  {
    // Must come before the move, which would leave nothing useful to save. It is also needed for
    // entries that are not taken over, since they are cleared too.
    other.saveForUndo(id);
    // If both have the id, the entry of this manager stays and the other one is dropped.
    if (m_entries.count(id))
      continue;
    saveForUndo(id);
    m_entries[id] = std::move(entry);
  }
  other.m_entries.clear();
  m_next = std::max(m_next, other.m_next);
}

void PersSubentManager::mirrorStepIds(IsMirroredCallback* mirrored, IsToBeHandedCallback* filter)
{
  for (auto& [id, entry] : m_entries)
    if (entry.isStep && mirrored && mirrored->isMirrored(id) && (!filter || filter->isToBeHanded(id)))
    {
      saveForUndo(id);
      entry.mirrored = !entry.mirrored;
      entry.mirroredSince = !entry.mirroredSince;
    }
}

// --- for naming the entities of bodies ---

uint32_t PersSubentManager::sourceNumber(uint32_t step, ExplicitIds parents)
{
  // Sorted so that the same parents give the same number in whatever order they are passed.
  std::sort(parents.begin(), parents.end());
  if (const Entry* entry = find(step))
  {
    const auto found = std::find(entry->sources.begin(), entry->sources.end(), parents);
    if (found != entry->sources.end())
      return static_cast<uint32_t>(found - entry->sources.begin());
  }
  // The index is the number, so new lists may only be added at the end. With the lists {A} and {B,
  // C}, asking for {C, B} gives 1, and {D} is added as 2.
  saveForUndo(step);
  neverIssue(step);
  std::vector<ExplicitIds>& sources = m_entries[step].sources;
  sources.push_back(std::move(parents));
  return static_cast<uint32_t>(sources.size() - 1);
}

bool PersSubentManager::isNamedFrom(uint32_t step, bool (*isMeant)(const ExplicitId& parent)) const
{
  const Entry* entry = find(step);
  return entry && std::any_of(entry->sources.begin(), entry->sources.end(), [=](const ExplicitIds& parents) {
           return std::any_of(parents.begin(), parents.end(), isMeant);
         });
}

uint32_t PersSubentManager::addPersSubent(PersSubentRecord record)
{
  Entry entry;
  entry.isStep = false;
  entry.subent = std::move(record);
  return add(std::move(entry));
}

const PersSubentRecord* PersSubentManager::persSubent(uint32_t id) const
{
  const Entry* entry = find(id);
  return entry && !entry->isStep ? &entry->subent : nullptr;
}

void PersSubentManager::remapPersSubentIdToClones(uint32_t id, IdCloner* cloner)
{
  if (!persSubent(id) || !cloner)
    return;
  saveForUndo(id);
  // The entry is changed in place and keeps its id; only the names in it are handed to the cloner.
  cloner->remap(m_entries[id]);
}

// --- in files: version, number of words, next number, status, number of entries; then the id and content of each ---

void PersSubentManager::write(OutputStream* stream, IsToBeHandedCallback* filter) const
{
  // The third word counts the entries that pass the filter and is raised in the loop, as their
  // number is not known before.
  Words words{m_next, m_status, 0};
  for (const auto& [id, entry] : m_entries)
    if (!filter || filter->isToBeHanded(id))
    {
      words.push_back(id);
      Coder::append(words, entry);
      ++words[2];
    }
  stream->writeUInt32(m_version);
  writeWords(*stream, words);
}

void PersSubentManager::read(InputStream* stream)
{
  m_entries.clear();
  const uint32_t version = stream->readUInt32();
  const Words words = readWords(*stream);   // also if the version is unknown, so that the owner can read on behind them
  WordReader reader(words);
  const uint32_t next = reader.next();
  const uint32_t status = reader.next();
  // Read into a local map first, so that damaged data never gets into m_entries. After a failure
  // the manager has no entries, but keeps its former status and counter.
  std::map<uint32_t, Entry> entries;
  for (uint32_t left = reader.count(3); left > 0 && reader.isGood(); --left)
  {
    const uint32_t id = reader.next();
    // Id 0 means "no entry" elsewhere, and a duplicate would leave open which content holds, so
    // both make the data invalid.
    if (id == 0 || !entries.emplace(id, Coder::read(reader)).second)
      reader.fail();
  }
  const bool known = version == kPlainVersion || version == kNamingVersion;
  if (stream->isFailed() || !known || !reader.isComplete() || next > kStepWhileNotIssuing || status > kFullNaming)
  {
    stream->setFailed();
    return;
  }
  m_entries = std::move(entries);
  m_status = status;
  // The counter never goes back, as numbers may have been issued before reading. With m_next at
  // 12, a stored 8 and an entry 15, it ends at 16.
  m_next = std::max(m_next, next);
  for (const auto& [id, entry] : m_entries)
    neverIssue(id);
}

// --- undo records: id, number of words, the entry before the change; no words if there was no entry ---

void PersSubentManager::beginUndoRecording(UndoStreamProvider* provider)
{
  // Recordings can be nested. The outermost one decides on the provider, and its end stops the
  // recording.
  if (m_undoDepth++ > 0)
    return;
  m_undo = provider;
  m_saved.clear();
}

void PersSubentManager::endUndoRecording()
{
  if (m_undoDepth > 0 && --m_undoDepth == 0)
    m_undo = nullptr;
}

void PersSubentManager::saveForUndo(uint32_t id)
{
  // Only the first change of an id in a recording is saved, because undo must return to the state
  // before all of them. A step that is created and then given sources leaves one record without
  // words, and undo erases it.
  if (!m_undo || !m_saved.insert(id).second)
    return;
  if (OutputStream* stream = m_undo->outputStream())
    writeState(*stream, id);
}

void PersSubentManager::writeState(OutputStream& stream, uint32_t id) const
{
  Words words;
  // An id without an entry leaves the words empty. An encoded entry must therefore have at least
  // one word, or undo would erase it.
  if (id == kStatusRecord)
    words.push_back(m_status);
  else if (const Entry* entry = find(id))
    Coder::append(words, *entry);
  stream.writeUInt32(id);
  writeWords(stream, words);
}

void PersSubentManager::applyPartialUndo(UndoStreamProvider* provider)
{
  InputStream* input = provider ? provider->inputStream() : nullptr;
  if (!input)
    return;
  const uint32_t id = input->readUInt32();
  const Words words = readWords(*input);
  WordReader reader(words);
  // Decoded into local variables, so that a damaged record changes nothing.
  Entry entry;
  unsigned status = m_status;
  if (id == kStatusRecord)
    status = reader.next();
  else if (!words.empty())
    entry = Coder::read(reader);
  if (input->isFailed() || !reader.isComplete() || status > kFullNaming)
  {
    input->setFailed();
    return;
  }

  // Writes the present state in the same format before replacing it, so that applying that record
  // reverses this step. If writing fails, the state stays as it is.
  if (OutputStream* output = provider->outputStream())
  {
    writeState(*output, id);
    if (output->isFailed())
      return;
  }
  if (id == kStatusRecord)
    m_status = status;
  else if (words.empty())
    m_entries.erase(id);
  else
    m_entries[id] = std::move(entry);
}

}   // namespace PersSubentNaming
