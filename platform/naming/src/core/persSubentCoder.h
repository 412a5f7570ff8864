// persSubentCoder.h
//
// Entries as unsigned words, for files and for undo records alike. Every word lies below 2^31, so it survives a filer
// with signed items. What is read is bounded by the words that are there, never by a count among them.
//
//   entry          bits, then the content
//   a step         its lists of parents
//   persistent id  kind, count, ties, rank, own names, context names, the lists of neighbours' names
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
  uint32_t count(size_t wordsEach);   // of items that follow, each at least that long
  bool isComplete() const { return m_good && m_at == m_words.size(); }
  bool isGood() const { return m_good; }
  void fail() { m_good = false; }

private:
  const Words& m_words;
  size_t m_at = 0;
  bool m_good = true;
};

// Their number, then the words.
void writeWords(OutputStream&, const Words&);
Words readWords(InputStream&);   // as far as the stream goes

struct PersSubentManager::Coder
{
  static void append(Words&, const Entry&);
  static Entry read(WordReader&);
};

}   // namespace PersSubentNaming
