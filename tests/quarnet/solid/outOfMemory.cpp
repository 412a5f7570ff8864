// Tests of commands that do not get enough memory: they must fail, and leave the drawing as it was.
#include "../modelledSolids.h"
#include "assocManager.h"
#include "dbClone.h"
#include "kelBase.h"
#include "mesh/dbSubDMesh.h"
#include "ownProcess.h"
#include "stepValues.h"
#include "surfaces/dbSurface.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/profiles/db3dProfile.h"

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

// Moves report a lack of memory like any other failure of the kernel, so the commands that move return OutOfMemory for any
// failure.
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
    return setStepValue(*VxDbObjectPointer<VxDb3dSolid>(solid, VxDb::kForWrite).object(), 2, L"Radius", 2.0);
  },
  [](VxDbDatabase&, const VxDbObjectId& solid, const VxDbObjectId&) {
    const VxDbObjectPointer<VxDb3dSolid> opened(solid, VxDb::kForWrite);
    return moveStep(*opened.object(), 2, VxGeMatrix3d::scaling(2)) ? Velt::OutOfMemory : Velt::Ok;
  },
  [](VxDbDatabase&, const VxDbObjectId& solid, const VxDbObjectId&) {
    const VxDbObjectPointer<VxDb3dSolid> opened(solid, VxDb::kForWrite);
    return opened->transformBy(VxGeMatrix3d::scaling(2)) ? Velt::OutOfMemory : Velt::Ok;
  },
  [](VxDbDatabase&, const VxDbObjectId& solid, const VxDbObjectId&) {
    VxDbVoidPtrArray pieces;
    const Velt::ErrorStatus status = VxDbObjectPointer<VxDb3dSolid>(solid)->explode(pieces);
    for (void* const piece : pieces)
      delete static_cast<VxDbEntity*>(piece);
    // Changes the drawing, because the test takes back what each command has done.
    return status ? status : VxDbObjectPointer<VxDb3dSolid>(solid, VxDb::kForWrite)->setColorIndex(1);
  },
  [](VxDbDatabase&, const VxDbObjectId&, const VxDbObjectId&) {
    VxDbCircle circle({0, 0, 0}, {0, 0, 1}, 1);
    VxDb3dProfile profile(&circle);
    VxDbSweepOptions options;
    VxDbObjectId surface;
    return VxDbSurface::createExtrudedSurface(&profile, {0, 0, 1}, options, false, surface);
  },
};

// Returns the volume of each solid and the radius of its drill, rounded, because a body that is built again may differ in the last
// digits.
std::vector<double> solidsIn(VxDbDatabase& drawing)
{
  std::vector<double> solids;
  for (VxDbHandleTableIterator each(&drawing); !each.done(); each.step())
    if (const VxDbObjectPointer<VxDb3dSolid> solid(each.id()); solid)
    {
      VxRxValue radius;
      getStepValue(*solid.object(), 2, L"Radius", radius);
      const double* const size = rxvalue_cast<double>(&radius);
      for (const double measure : {volumeAt(each.id()), size ? *size : 0})
        solids.push_back(std::round(1e6 * measure) / 1e6);
    }
  return solids;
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
  const std::vector<double> before = solidsIn(drawing);
  ASSERT_EQ(command(drawing, solid, mesh), 0);
  const std::vector<double> after = solidsIn(drawing);
  ASSERT_EQ(vxdbUndo(&drawing), 0);

  int refusals = 0;
  Velt::ErrorStatus status = Velt::OutOfMemory;
  for (size_t bytes = 1 << 14; status; bytes += bytes / 4)
  {
    {
      VxModeler::modelerTerm();   // forgets the results of earlier runs
      const MemoryLeft left(bytes);
      status = command(drawing, solid, mesh);
    }
    EXPECT_TRUE(!status || status == Velt::OutOfMemory) << status << " with " << bytes;
    EXPECT_EQ(solidsIn(drawing), status ? before : after) << bytes;
    refusals += status != Velt::Ok;
  }
  EXPECT_GT(refusals, 0);
  EXPECT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_EQ(solidsIn(drawing), before);
}

void followInShortMemory()
{
  WorkingDrawing working;
  const VxDbObjectId circle = post(working.drawing, new VxDbCircle({0, 0, 0}, {0, 0, 1}, 1));
  VxDbObjectId tube, inner;
  {
    VxDb3dProfile profile(VxDbObjectPointer<VxDbCircle>(circle).object());
    VxDbSweepOptions options;
    ASSERT_EQ(VxDbSurface::createExtrudedSurface(&profile, {0, 0, 1}, options, true, tube), 0);
    ASSERT_EQ(VxDbSurface::createOffsetSurface(VxDbObjectPointer<VxDbSurface>(tube).object(), 0.5, true, inner), 0);
  }
  for (int radius = 2; radius < 6; ++radius)
  {
    VxDbObjectPointer<VxDbCircle>(circle, VxDb::kForWrite)->setRadius(radius);
    {
      VxModeler::modelerTerm();
      const MemoryLeft left(size_t(radius) << 14);
      VxDbAssocManager::evaluateTopLevelNetwork(&working.drawing);
    }
    VxDbAssocManager::evaluateTopLevelNetwork(&working.drawing);
    double area = 0;
    VxDbObjectPointer<VxDbSurface>(inner)->getArea(area);
    EXPECT_NEAR(area, 2 * M_PI * (radius - 0.5), 1e-6);
  }
}

}   // namespace

TEST(OutOfMemory, CommandsAreRefusedAndChangeNothing)
{
  for (const Command command : commands)
    RUN_IN_OWN_PROCESS(runInShortMemory(command));
}

TEST(OutOfMemory, SurfacesFollowTheirCurvesWhenThereIsEnoughAgain)
{
  RUN_IN_OWN_PROCESS(followInShortMemory());
}

#endif
