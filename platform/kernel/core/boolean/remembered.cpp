/*
 * Keeps questions with their answers in one list for the whole process, the last used in front,
 * and finds them by hash. `recall` moves what it finds to the front; `remember` adds there and
 * drops entries from the back when the questions grow too large. Both hold the same lock while
 * they touch the list.
 */
#include "remembered.h"

#include <algorithm>
#include <list>
#include <mutex>
#include <unordered_map>

namespace kel {
namespace {

constexpr size_t most = 20'000;   // the size of all questions

struct Entry
{
  // It shares ownership of its shapes. So the addresses that the hash is made of cannot pass to
  // new shapes while the entry lives.
  Question question;
  size_t hash;
  Outcome answer;
};

struct Memory
{
  std::mutex mutex;
  std::list<Entry> entries;                                             // the latest first
  std::unordered_multimap<size_t, std::list<Entry>::iterator> places;   // by hash
  size_t size = 0;

  std::list<Entry>::iterator find(const Question& question, size_t hash)
  {
    const auto [first, last] = places.equal_range(hash);
    // An equal hash is not enough: it leaves out location and orientation, which `IsEqual`
    // compares.
    const auto found = std::find_if(first, last, [&](const auto& place) {
      const Question& known = place.second->question;
      return known.operation == question.operation && known.numbers == question.numbers &&
             std::equal(known.shapes.begin(), known.shapes.end(), question.shapes.begin(), question.shapes.end(),
                        [](const TopoDS_Shape& a, const TopoDS_Shape& b) { return a.IsEqual(b); });
    });
    return found == last ? entries.end() : found->second;
  }
  void forgetPlace(std::list<Entry>::iterator entry)
  {
    const auto [first, last] = places.equal_range(entry->hash);
    places.erase(std::find_if(first, last, [&](const auto& place) { return place.second == entry; }));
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
  for (const double number : question.numbers)
    hash = hash * 31 + std::hash<double>()(number);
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
  // Splicing keeps iterators valid, so `places` needs no change.
  all.entries.splice(all.entries.begin(), all.entries, found);
  return found->answer;
}

void remember(Question question, const Outcome& answer)
{
  const size_t hash = hashOf(question);
  Memory& all = memory();
  // Declared before the lock, so it is destroyed after the lock is released.
  std::list<Entry> forgotten;   // freed without the lock
  const std::lock_guard lock(all.mutex);
  // A question above the limit would push out all others and then itself. The same one may have
  // been added by another thread since `recall`, as no lock is held while an answer is worked out.
  if (question.size() > most || all.find(question, hash) != all.entries.end())
    return;
  all.size += question.size();
  all.entries.push_front({std::move(question), hash, answer});
  all.places.emplace(hash, all.entries.begin());
  while (all.size > most)
  {
    all.size -= all.entries.back().question.size();
    all.forgetPlace(std::prev(all.entries.end()));
    forgotten.splice(forgotten.begin(), all.entries, std::prev(all.entries.end()));
  }
}

}   // namespace kel
