/*
 * Turns entries into a flat list of words and back, and passes such lists through streams. The
 * words carry no field marks besides the flags at the front, so append and read must handle the
 * fields in the same order. A failure while decoding stays in the WordReader: later reads yield
 * zeros and empty lists, and the entry counts only if the reader is still good at the end.
 */
#include "persSubentCoder.h"

namespace PersSubentNaming {
namespace {

// kAllBits is the sum of the flags, 1 + 2 + 4 up to 256. A further flag must be added to it, or
// read rejects the entry.
constexpr uint32_t kPersSubent = 1, kMirrored = 2, kOtherDatabase = 4, kHasRuns = 8, kHasFurtherContext = 16,
                   kHasNeighbourOrder = 32, kHasDifferences = 64, kHasLine = 128, kMirroredSince = 256, kAllBits = 511;

constexpr size_t kWordsPerName = 3;

void appendNames(Words& words, const ExplicitIds& names)
{
  words.push_back(static_cast<uint32_t>(names.size()));
  for (const ExplicitId& name : names)
    words.insert(words.end(), {name.step, name.a, name.b});
}

ExplicitIds readNames(WordReader& reader)
{
  // The count is checked against the remaining words before the list is allocated, so a damaged
  // one cannot demand a huge list.
  ExplicitIds names(reader.count(kWordsPerName));
  for (ExplicitId& name : names)
  {
    name.step = reader.next();
    name.a = reader.next();
    name.b = reader.next();
  }
  return names;
}

void appendLists(Words& words, const std::vector<ExplicitIds>& lists)
{
  words.push_back(static_cast<uint32_t>(lists.size()));
  for (const ExplicitIds& names : lists)
    appendNames(words, names);
}

std::vector<ExplicitIds> readLists(WordReader& reader)
{
  // Even an empty list takes one word, its own count, hence the minimum of 1.
  std::vector<ExplicitIds> lists(reader.count(1));
  for (ExplicitIds& names : lists)
    names = readNames(reader);
  return lists;
}

}   // namespace

void OutputStream::writeExplicitId(const ExplicitId& id)
{
  writeUInt32(id.step);
  writeUInt32(id.a);
  writeUInt32(id.b);
}

ExplicitId InputStream::readExplicitId()
{
  ExplicitId id;
  id.step = readUInt32();
  id.a = readUInt32();
  id.b = readUInt32();
  return id;
}

uint32_t WordReader::next()
{
  // Once m_good is false it stays so, and m_at no longer moves.
  m_good = m_good && m_at < m_words.size();
  return m_good ? m_words[m_at++] : 0;
}

uint32_t WordReader::count(size_t wordsEach)
{
  const uint32_t count = next();
  // With 10 words of which one is read, 9 are left: at 3 words each, a count of 3 passes and 4
  // fails. Dividing avoids the overflow that multiplying a damaged count could cause.
  m_good = m_good && count <= (m_words.size() - m_at) / wordsEach;
  return m_good ? count : 0;
}

void writeWords(OutputStream& stream, const Words& words)
{
  stream.writeUInt32(static_cast<uint32_t>(words.size()));
  for (uint32_t word : words)
    stream.writeUInt32(word);
}

Words readWords(InputStream& stream)
{
  Words words;
  // The list grows word by word, since the announced number is unchecked and may exceed what the
  // stream holds.
  for (uint32_t left = stream.readUInt32(); left > 0 && !stream.isFailed(); --left)
    words.push_back(stream.readUInt32());
  return words;
}

void PersSubentManager::Coder::append(Words& words, const Entry& entry)
{
  const PersSubentRecord& subent = entry.subent;
  // A persistent id with runs and a line, and nothing else optional, gets 1 + 8 + 128 = 137.
  words.push_back((entry.isStep ? 0 : kPersSubent) | (entry.mirrored ? kMirrored : 0) |
                  (entry.mirroredSince ? kMirroredSince : 0) | (subent.otherDatabase ? kOtherDatabase : 0) |
                  (subent.runs ? kHasRuns : 0) | (subent.furtherContext.empty() ? 0 : kHasFurtherContext) |
                  (subent.neighbourOrder.empty() ? 0 : kHasNeighbourOrder) |
                  (subent.differences.empty() ? 0 : kHasDifferences) | (subent.line ? kHasLine : 0));
  if (entry.isStep)
  {
    appendLists(words, entry.sources);
    return;
  }
  words.insert(words.end(), {static_cast<uint32_t>(subent.kind), subent.count, subent.ties, subent.rank});
  // rankOfRun is stored only along with runs; if runs is 0, it comes back with its default.
  if (subent.runs)
    words.insert(words.end(), {subent.runs, subent.rankOfRun});
  appendNames(words, subent.own);
  appendNames(words, subent.context);
  appendLists(words, subent.around);
  if (!subent.furtherContext.empty())
    appendNames(words, subent.furtherContext);
  if (!subent.neighbourOrder.empty())
    appendLists(words, subent.neighbourOrder);
  if (!subent.differences.empty())
    appendLists(words, subent.differences);
  if (subent.line)
    words.push_back(subent.line);
}

PersSubentManager::Entry PersSubentManager::Coder::read(WordReader& reader)
{
  Entry entry;
  const uint32_t bits = reader.next();
  if (bits > kAllBits)
    reader.fail();
  entry.isStep = !(bits & kPersSubent);
  entry.mirrored = bits & kMirrored;
  entry.mirroredSince = bits & kMirroredSince;
  if (entry.isStep)
  {
    entry.sources = readLists(reader);
    return entry;
  }
  PersSubentRecord& subent = entry.subent;
  subent.otherDatabase = bits & kOtherDatabase;
  const uint32_t kind = reader.next();
  // Checked as a number before the cast, so that a value outside the range from face to vertex
  // marks the reader as failed.
  if (kind < static_cast<uint32_t>(SubentKind::face) || kind > static_cast<uint32_t>(SubentKind::vertex))
    reader.fail();
  subent.kind = static_cast<SubentKind>(kind);
  subent.count = reader.next();
  subent.ties = reader.next();
  subent.rank = reader.next();
  if (bits & kHasRuns)
  {
    subent.runs = reader.next();
    subent.rankOfRun = reader.next();
  }
  subent.own = readNames(reader);
  subent.context = readNames(reader);
  subent.around = readLists(reader);
  if (bits & kHasFurtherContext)
    subent.furtherContext = readNames(reader);
  if (bits & kHasNeighbourOrder)
    subent.neighbourOrder = readLists(reader);
  if (bits & kHasDifferences)
    subent.differences = readLists(reader);
  if (bits & kHasLine)
    subent.line = reader.next();
  return entry;
}

}   // namespace PersSubentNaming
