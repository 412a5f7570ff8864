// Several threads open the same objects for reading. Each record must be read only once, whichever thread needs it
// first.

#include "part.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

namespace {
struct Records : VxDbRecordSource
{
  std::atomic<int>& reads;

  explicit Records(std::atomic<int>& counter) : reads(counter) {}

  Velt::ErrorStatus load(const VxDbObjectId& id) override
  {
    ++reads;
    Part* part = new Part;
    part->imp()->attachToStub(id.stub());
    // The size repeats the handle, so record 7 yields a part of size 7 and a reader can tell
    // whether it got the right object.
    part->part()->size = int(id.stub()->handle);
    return Velt::Ok;
  }
};

TEST(Threads, recordsAreReadOnceAndNoOpenIsLost)
{
  constexpr int objects = 200, threads = 4;
  std::atomic<int> reads{0}, wrong{0};
  VxDbDatabase database(false);
  registerPart();
  database.setRecordSource(std::make_unique<Records>(reads));
  for (int handle = 1; handle <= objects; ++handle)
  {
    VxDbObjectId id;
    database.getVxDbObjectId(id, true, VxDbHandle(UInt64(handle)));
    id.stub()->record = 0;
  }

  std::vector<std::thread> all;
  for (int t = 0; t < threads; ++t)
    all.emplace_back([&] {
      for (VxDbHandleTableIterator it(&database); !it.done(); it.step())
      {
        // Each thread holds two opens of the same object at once, so opens nest within a thread as
        // well as overlap between threads.
        VxDbObjectPointer<Part> outer(it.id()), inner(it.id());
        wrong += !outer || outer->size() != int(it.id().handle());
      }
    });
  for (std::thread& thread : all)
    thread.join();

  // Four threads visit 200 objects and open each twice, which makes 1600 opens, yet load may run
  // only 200 times.
  EXPECT_EQ(reads, objects);
  EXPECT_EQ(wrong, 0);
  // An open or close that got lost between threads would leave a wrong count behind.
  for (VxDbHandleTableIterator it(&database); !it.done(); it.step())
    EXPECT_FALSE(it.id().stub()->isOpen());
}
}   // namespace
