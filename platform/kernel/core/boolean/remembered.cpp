#include "remembered.h"

#include <algorithm>
#include <list>
#include <mutex>

namespace kel {
namespace {

constexpr size_t most = 100'000;   // shapes in all questions

struct Entry
{
  Question question;
  size_t hash;
  Outcome answer;
};

struct Memory
{
  std::mutex mutex;
  std::list<Entry> entries;   // the latest first
  size_t shapes = 0;

  std::list<Entry>::iterator find(const Question& question, size_t hash)
  {
    return std::find_if(entries.begin(), entries.end(), [&](const Entry& entry) {
      const std::vector<TopoDS_Shape>&known = entry.question.shapes, &asked = question.shapes;
      return entry.hash == hash && entry.question.operation == question.operation &&
             std::equal(known.begin(), known.end(), asked.begin(), asked.end(),
                        [](const TopoDS_Shape& a, const TopoDS_Shape& b) { return a.IsEqual(b); });
    });
  }
};

Memory& memory()
{
  static Memory& all = *new Memory;   // the engine may be gone at the end of the process
  return all;
}

size_t hashOf(const Question& question)
{
  size_t hash = size_t(question.operation);
  for (const TopoDS_Shape& shape : question.shapes)
    hash = hash * 31 + std::hash<const void*>()(shape.TShape().get());
  return hash;
}

}   // namespace

std::optional<Outcome> recall(const Question& question)
{
  const size_t hash = hashOf(question);
  Memory& all = memory();
  const std::lock_guard lock(all.mutex);
  const auto found = all.find(question, hash);
  if (found == all.entries.end())
    return std::nullopt;
  all.entries.splice(all.entries.begin(), all.entries, found);
  return found->answer;
}

void remember(Question question, const Outcome& answer)
{
  const size_t hash = hashOf(question);
  Memory& all = memory();
  std::list<Entry> forgotten;   // freed without the lock
  const std::lock_guard lock(all.mutex);
  if (question.shapes.size() > most || all.find(question, hash) != all.entries.end())
    return;
  all.shapes += question.shapes.size();
  all.entries.push_front({std::move(question), hash, answer});
  while (all.shapes > most)
  {
    all.shapes -= all.entries.back().question.shapes.size();
    forgotten.splice(forgotten.begin(), all.entries, std::prev(all.entries.end()));
  }
}

}   // namespace kel
