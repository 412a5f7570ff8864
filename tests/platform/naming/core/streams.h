// Streams and undo records in memory. They hold unsigned words alone, which is all that the manager writes.
#pragma once

#include "namingCore.h"

#include <deque>

using Words = std::vector<uint32_t>;

class WordsOut : public PersSubentNaming::OutputStream
{
public:
  void writeUInt32(uint32_t word) override { words.push_back(word); }
  void writeDouble(double) override { setFailed(); }
  void writeInt32(int32_t) override { setFailed(); }
  bool isFailed() const override { return m_failed; }
  void setFailed() override { m_failed = true; }

  Words words;

private:
  bool m_failed = false;
};

class WordsIn : public PersSubentNaming::InputStream
{
public:
  explicit WordsIn(Words words) : m_words(std::move(words)) {}

  uint32_t readUInt32() override
  {
    m_failed = m_failed || m_at == m_words.size();
    return m_failed ? 0 : m_words[m_at++];
  }
  double readDouble() override { return setFailed(), 0; }
  int32_t readInt32() override { return setFailed(), 0; }
  bool isFailed() const override { return m_failed; }
  void setFailed() override { m_failed = true; }

  size_t left() const { return m_words.size() - m_at; }

private:
  Words m_words;
  size_t m_at = 0;
  bool m_failed = false;
};

// Keeps all undo records in the order in which they were begun.
class UndoLog : public PersSubentNaming::UndoStreamProvider
{
public:
  PersSubentNaming::InputStream* inputStream() override { return nullptr; }
  PersSubentNaming::OutputStream* outputStream() override { return &records.emplace_back(); }

  std::deque<WordsOut> records;
};

// Applies one undo record, and adds the reverse one to the log.
class Replay : public PersSubentNaming::UndoStreamProvider
{
public:
  Replay(Words record, UndoLog& reverse) : input(std::move(record)), m_reverse(reverse) {}
  PersSubentNaming::InputStream* inputStream() override { return &input; }
  PersSubentNaming::OutputStream* outputStream() override { return m_reverse.outputStream(); }

  WordsIn input;

private:
  UndoLog& m_reverse;
};
