// persSubentCoder.h
//
// Encodes entries as unsigned words, for files and for undo records. Every word lies below 2^31, so it survives a filer with signed
// items. Reading never goes beyond the last word, even if a count among the words is damaged.
//
//   entry          flags, then the content
//   step           its lists of parent names
//   persistent id  kind, count, ties, rank, (runs, rankOfRun), own, context, around, (furtherContext), (neighbourOrder),
//                  (differences), (line); flags tell which of those in brackets are there
//   lists          their number, then each
//   names          their number, then each: step, a, b
#pragma once

#include "namingCore.h"

namespace PersSubentNaming {

using Words = std::vector<uint32_t>;

class WordReader
{
public:
  explicit WordReader(const Words& words) : m_words(words) {}

  uint32_t next();
  // Reads the number of items that follow, each at least so many words long. Fails if the rest is too short for them.
  uint32_t count(size_t wordsEach);
  bool isComplete() const { return m_good && m_at == m_words.size(); }
  bool isGood() const { return m_good; }
  void fail() { m_good = false; }

private:
  const Words& m_words;
  size_t m_at = 0;
  bool m_good = true;
};

// Write and read the number of words, then the words.
void writeWords(OutputStream&, const Words&);
Words readWords(InputStream&);   // ends early if the stream fails

struct PersSubentManager::Coder
{
  static void append(Words&, const Entry&);
  static Entry read(WordReader&);
};

}   // namespace PersSubentNaming
