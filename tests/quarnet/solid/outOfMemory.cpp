// Tests of commands that do not get enough memory: they must fail, and leave the drawing as it was.
#include "../modelledSolids.h"
#include "dbClone.h"
#include "mesh/dbSubDMesh.h"
#include "ownProcess.h"
#include "stepValues.h"

#include <sys/resource.h>

#ifndef __SANITIZE_ADDRESS__   // the address sanitizer allocates memory itself

namespace {

// Limits the memory that the process can still allocate, as long as this object lives.
class MemoryLeft
{
public:
  explicit MemoryLeft(size_t bytes)
  {
    volatile char stack[1 << 18] = {};   // makes the stack grow now, because later it cannot
    (void)stack;
    constexpr size_t piece = 1 << 14;   // small enough to come from the heap
    std::vector<void*> left(bytes / piece);
    for (void*& block : left)
      block = std::malloc(piece);
    getrlimit(RLIMIT_AS, &m_usual);
    const rlimit none{0, m_usual.rlim_max};
    setrlimit(RLIMIT_AS, &none);
    for (size_t size = 1 << 20; size >= sizeof(void*); size /= 2)
      while (void** const block = static_cast<void**>(std::malloc(size)))
        *block = std::exchange(m_taken, block);
    for (void* const block : left)
      std::free(block);
  }
  ~MemoryLeft()
  {
    setrlimit(RLIMIT_AS, &m_usual);
    while (m_taken)
      std::free(std::exchange(m_taken, *static_cast<void**>(m_taken)));
  }
  MemoryLeft(const MemoryLeft&) = delete;
  MemoryLeft& operator=(const MemoryLeft&) = delete;

private:
  rlimit m_usual{};
  void* m_taken = nullptr;   // each block begins with the address of the next
};

using Command = Velt::ErrorStatus (*)(VxDbDatabase& drawing, const VxDbObjectId& solid, const VxDbObjectId& mesh);

const Command commands[] = {
  [](VxDbDatabase& drawing, const VxDbObjectId& solid, const VxDbObjectId& mesh) {
    VxDbIdMapping mapping;
    return drawing.deepClone(listOf({solid, mesh}), drawing.modelSpaceId(), mapping);
  },
  [](VxDbDatabase& drawing, const VxDbObjectId&, const VxDbObjectId& mesh) {
    VxDb3dSolid* made = nullptr;
    const Velt::ErrorStatus status = VxDbObjectPointer<VxDbSubDMesh>(mesh)->convertToSolid(false, false, made);
    return status ? status : vxdbPostToDb(made, &drawing) ? Velt::OutOfMemory : made->close();
  },
  [](VxDbDatabase&, const VxDbObjectId& solid, const VxDbObjectId&) {
    return setStepValue(*VxDbObjectPointer<VxDb3dSolid>(solid, VxDb::kForWrite).object(), 1, L"Length", 12.0);
  },
};

std::vector<double> volumesIn(VxDbDatabase& drawing)
{
  std::vector<double> volumes;
  for (VxDbHandleTableIterator each(&drawing); !each.done(); each.step())
    if (VxDbObjectPointer<VxDb3dSolid>(each.id()))
      volumes.push_back(volumeAt(each.id()));
  return volumes;
}

void runInShortMemory(Command command)
{
  WorkingDrawing working;
  VxDbDatabase& drawing = working.drawing;
  auto* const block = new VxDb3dSolid;
  VxDb3dSolid drill;
  auto* const ball = new VxDbSubDMesh;
  const VxDbObjectId solid = post(drawing, block), mesh = post(drawing, ball);
  {
    const VxDbObjectPointer<VxDb3dSolid> opened(solid, VxDb::kForWrite);
    ASSERT_TRUE(!opened->setRecordHistory(true) && !drill.setRecordHistory(true) && !opened->createBox(10, 10, 10) &&
                !drill.createFrustum(20, 1, 1, 1) && !opened->booleanOper(VxDb::kBoolSubtract, &drill));
    ASSERT_EQ(VxDbObjectPointer<VxDbSubDMesh>(mesh, VxDb::kForWrite)->setSphere(5, 12, 8, 1), 0);
  }
  const std::vector<double> before = volumesIn(drawing);
  ASSERT_EQ(command(drawing, solid, mesh), 0);
  const std::vector<double> after = volumesIn(drawing);
  ASSERT_EQ(vxdbUndo(&drawing), 0);

  int refusals = 0;
  Velt::ErrorStatus status = Velt::OutOfMemory;
  for (size_t bytes = 1 << 14; status; bytes += bytes / 4)
  {
    {
      const MemoryLeft left(bytes);
      status = command(drawing, solid, mesh);
    }
    EXPECT_EQ(volumesIn(drawing), status ? before : after) << bytes;
    refusals += status != Velt::Ok;
  }
  EXPECT_GT(refusals, 0);
  EXPECT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_EQ(volumesIn(drawing), before);
}

}   // namespace

TEST(OutOfMemory, CommandsAreRefusedAndChangeNothing)
{
  for (const Command command : commands)
    RUN_IN_OWN_PROCESS(runInShortMemory(command));
}

#endif
