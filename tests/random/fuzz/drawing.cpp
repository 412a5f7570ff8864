// Reads damaged drawings: fuzz_dwg in binary form, fuzz_dxf in text form. Drawings that open are used as a user would use them:
// they are drawn, rebuilt, edited, undone, audited and saved. When a saved drawing is read again, all its objects must be there.
//
//   host fuzz_dwg.so [ROUNDS [FIRST]]   random damage; a fault prints its round, and the drawing is kept as fault.drawing
//   host fuzz_dwg.so DRAWING [ROUND]    uses such a drawing again
#include "../../platform/db/brick.h"
#include "../../quarnet/drawnSolids.h"
#include "assocManager.h"
#include "damage.h"
#include "dbClone.h"
#include "dbFile.h"
#include "dbSymbolTables.h"
#include "giRecorder.h"
#include "models.h"
#include "region/dbRegion.h"
#include "solid/dbImp3dSolid.h"
#include "surfaces/dbSurface.h"

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <map>

#include <sys/mman.h>
#include <sys/resource.h>

#include <fcntl.h>

namespace {

#ifdef FUZZ_TEXT
constexpr Form form = Form::Text;
#else
constexpr Form form = Form::Binary;
#endif

unsigned number = 0;   // number of the current round
std::string present;   // damaged drawing of the current round
const char* doing = "";

[[noreturn]] void fail(const std::string& what)
{
  std::fprintf(stderr, "%s\n", what.c_str());
  std::abort();
}

class MemoryFile
{
public:
  MemoryFile() : m_descriptor(::memfd_create("drawing", 0)), m_path(VxString::format(L"/proc/self/fd/%d", m_descriptor))
  {}
  ~MemoryFile() { ::close(m_descriptor); }
  MemoryFile(const MemoryFile&) = delete;
  MemoryFile& operator=(const MemoryFile&) = delete;

  const wchar_t* path() const { return m_path; }
  void write(const std::string& bytes)
  {
    if (::pwrite(m_descriptor, bytes.data(), bytes.size(), 0) != ssize_t(bytes.size()))
      std::abort();
  }

private:
  int m_descriptor = -1;
  VxString m_path;
};

// A temporary file on disk, which is deleted with this object.
class DiskFile
{
public:
  DiskFile() : m_path(std::filesystem::temp_directory_path() / ("fuzz." + std::to_string(::getpid()))) {}
  ~DiskFile() { std::filesystem::remove(m_path); }
  DiskFile(const DiskFile&) = delete;
  DiskFile& operator=(const DiskFile&) = delete;

  VxString path() const { return vxFromUtf8(m_path.c_str()); }
  std::string bytes() const
  {
    std::ifstream file(m_path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }

private:
  std::filesystem::path m_path;
};

class Working
{
public:
  explicit Working(VxDbDatabase* drawing) { host().setWorkingDatabase(drawing); }
  ~Working() { host().setWorkingDatabase(nullptr); }
  Working(const Working&) = delete;
  Working& operator=(const Working&) = delete;

private:
  static VxDbHostApplicationServices& host() { return **VxDbHostApplicationServices::getRefPtr(); }
};

// --- what a user does

template<class Visit>
void forEachObject(VxDbDatabase& drawing, VxDb::OpenMode mode, const Visit& visit)
{
  std::vector<VxDbObjectId> ids;
  for (VxDbHandleTableIterator walk(&drawing); !walk.done(); walk.step())
    ids.push_back(walk.id());
  for (const VxDbObjectId& id : ids)
    if (!id.isEffectivelyErased())
      if (const VxDbObjectPointer<VxDbObject> object(id, mode); object)
        visit(*object.object());
}

void draw(VxDbDatabase& drawing, int regenType)
{
  forEachObject(drawing, VxDb::kForRead, [&](VxDbObject& object) {
    VxDbEntity* const entity = VxDbEntity::cast(&object);
    if (!entity)
      return;
    VxGiRecorder picture;
    VxDbExtents extents;
    picture.database(&drawing).regenType(regenType).draw(entity);
    entity->getGeomExtents(extents);
  });
}

void evaluate(VxDbDatabase& drawing)
{
  forEachObject(drawing, VxDb::kForWrite, [](VxDbObject& object) {
    if (VxDb3dSolid* const solid = VxDb3dSolid::cast(&object))
      solid->imp()->reevaluateHistory(true, nullptr);
  });
  VxDbAssocManager::evaluateTopLevelNetwork(&drawing);
}

void edit(VxDbDatabase& drawing, std::mt19937& random)
{
  const VxGeMatrix3d moves[] = {VxGeMatrix3d::translation({1, 2, 3}), VxGeMatrix3d::scaling(2),
                                VxGeMatrix3d::rotation(0.5, {1, 1, 1}),
                                VxGeMatrix3d::mirroring(VxGePlane({7, 0, 0}, {1, 0, 0}))};
  const VxGeMatrix3d& move = moves[random() % std::size(moves)];
  VxArray<VxDbObjectId> all;
  vxdbBeginUndoGroup(&drawing);
  forEachObject(drawing, VxDb::kForWrite, [&](VxDbObject& object) {
    VxDbEntity* const entity = VxDbEntity::cast(&object);
    if (!entity)
      return;
    entity->transformBy(move);
    entity->setColorIndex(UInt16(random() % 8));
    if (VxDb3dSolid* const solid = VxDb3dSolid::cast(entity); solid && random() % 2)
    {
      VxDb3dSolid tool;
      tool.createBox(3, 3, 3);
      solid->booleanOper(random() % 2 ? VxDb::kBoolUnite : VxDb::kBoolSubtract, &tool);
    }
    VxDbVoidPtrArray pieces;
    if (random() % 4 == 0 && !entity->explode(pieces))
      for (void* const piece : pieces)
        delete static_cast<VxDbEntity*>(piece);
    if (random() % 8 == 0)
      entity->erase();
    else
      all.append(entity->objectId());
  });
  VxDbIdMapping mapping;
  drawing.deepClone(all, drawing.modelSpaceId(), mapping);
  vxdbEndUndoGroup(&drawing);
  vxdbUndo(&drawing);
  if (random() % 2)
    vxdbRedo(&drawing);
}

void audit(VxDbDatabase& drawing)
{
  for (const bool mends : {false, true})
  {
    VxDbAuditInfo info(mends);
    drawing.audit(&info);
  }
}

// --- nothing is lost

// Returns the properties of each object that must be the same in every drawing: its class, and whether it has a body.
std::map<UInt64, std::string> inventory(VxDbDatabase& drawing)
{
  std::map<UInt64, std::string> all;
  for (VxDbHandleTableIterator walk(&drawing); !walk.done(); walk.step())
  {
    const VxDbObjectId id = walk.id();
    if (id.isEffectivelyErased() || (!id.stub()->object && id.stub()->record == VxDbStub::kNoRecord))
      continue;
    std::string& facts = all[id.handle()];
    const VxDbObjectPointer<VxDbObject> object(id);
    facts = object ? vxToUtf8(object->isA()->name()) : "unreadable";
    if (VxDb3dSolid* const solid = VxDb3dSolid::cast(object.object()))
      facts += solid->isNull() ? " without body" : " with body";
    else if (VxDbRegion* const region = VxDbRegion::cast(object.object()))
      facts += region->isNull() ? " without body" : " with body";
    else if (VxDbSurface* const surface = VxDbSurface::cast(object.object()))
    {
      facts += surface->getLockedKELBody() ? " with body" : " without body";
      surface->unlockKELBody();
    }
  }
  return all;
}

void expectSame(const std::pair<const UInt64, std::string>& one, const std::map<UInt64, std::string>& after)
{
  const auto found = after.find(one.first);
  if (found == after.end() || found->second != one.second)
    fail("object " + vxToUtf8(VxDbHandle(one.first).toString()) + " was " + one.second + " and is " +
         (found == after.end() ? "lost" : found->second));
}

void saveAndCompare(VxDbDatabase& drawing, bool asText, int version)
{
  const DiskFile file;
  const std::map<UInt64, std::string> before = inventory(drawing);
  if (asText ? drawing.saveDxf(file.path(), version) : drawing.saveDrawing(file.path(), version))
    return;   // a failure that is reported loses nothing
  VxDbDatabase read(false);
  if (const int status = asText ? read.readDxf(file.path()) : read.readDrawing(file.path()))
    fail("a saved drawing does not open: " + std::to_string(status));
  if (version != VxDb::kCurrentDwgVersion)
    return;   // earlier releases keep some objects as other classes
  const std::map<UInt64, std::string> after = inventory(read);
  // Leave out proxies. If the class of a proxy is known after reading, the object takes back the records that were kept for it, so
  // these may be gone. A plain surface may also become again what it was before it was saved for an earlier release.
  const auto isProxy = [](const auto& one) { return one.second.rfind("VxDbProxy", 0) == 0; };
  const bool hasProxies = std::any_of(before.begin(), before.end(), isProxy);
  for (const auto& one : before)
    if (!isProxy(one) && !(hasProxies && (one.second == "VxDbXrecord" || one.second == "VxDbSurface with body")))
      expectSame(one, after);
}

// --- rounds

struct GoodDrawing
{
  std::string bytes;
  std::map<UInt64, std::string> entities;
};

std::map<UInt64, std::string> entitiesOf(VxDbDatabase& drawing)
{
  std::map<UInt64, std::string> all = inventory(drawing);
  for (auto one = all.begin(); one != all.end();)
  {
    VxDbObjectId id;
    drawing.getVxDbObjectId(id, false, one->first);
    one = id.objectClass()->isDerivedFrom(VxDbEntity::desc()) ? std::next(one) : all.erase(one);
  }
  return all;
}

// A damaged record may cost its own object. No other object may be lost, or lose its body.
void compareWithGood(VxDbDatabase& drawing, const GoodDrawing& good)
{
  std::set<UInt64> hit;
  if (!onlyRecordsWereHit(good.bytes, present, hit))
    return;
  const std::map<UInt64, std::string> all = inventory(drawing);
  for (const auto& one : good.entities)
  {
    const auto found = all.find(one.first);
    const auto hasBody = [](const std::string& facts) { return facts.find(" with body") != std::string::npos; };
    if (!hit.count(one.first) && (found == all.end() || (hasBody(one.second) && !hasBody(found->second))))
      expectSame(one, all);
  }
}

bool use(const GoodDrawing* good = nullptr)
{
  std::mt19937 random(number);
  MemoryFile file;
  file.write(present);
  VxDbDatabase drawing(false);
  doing = "reading";
  if (form == Form::Text ? drawing.readDxf(file.path()) : drawing.readDrawing(file.path()))
    return false;
  const Working working(&drawing);
  doing = "comparing";
  if (good && form == Form::Binary)
    compareWithGood(drawing, *good);
  const bool savesFirst = random() % 2;
  doing = "saving unchanged";
  if (savesFirst)
    saveAndCompare(drawing, random() % 2, VxDb::kCurrentDwgVersion);
  doing = "drawing";
  draw(drawing, random() % 2 ? VxGi::kWireframe : VxGi::kShaded);
  doing = "evaluating";
  evaluate(drawing);
  doing = "editing";
  edit(drawing, random);
  doing = "auditing";
  audit(drawing);
  doing = "saving";
  constexpr int releases[] = {VxDb::kCurrentDwgVersion, VxDb::kCurrentDwgVersion, 29, 24};
  saveAndCompare(drawing, random() % 2, releases[random() % std::size(releases)]);
  return true;
}

// Returns every model as it is saved for several releases.
std::vector<GoodDrawing> goodDrawings()
{
  std::vector<GoodDrawing> all;
  for (const Model& model : models())
  {
    VxDbDatabase drawing;
    const Working working(&drawing);
    model.fill(drawing);
    for (const int version : {33, 33, 29, 24})
    {
      const DiskFile file;
      if (form == Form::Text ? drawing.saveDxf(file.path(), version) : drawing.saveDrawing(file.path(), version))
        fail(std::string("the model cannot be saved: ") + model.name);
      VxDbDatabase read(false);
      if (form == Form::Text ? read.readDxf(file.path()) : read.readDrawing(file.path()))
        fail(std::string("the model cannot be read: ") + model.name);
      all.push_back({file.bytes(), entitiesOf(read)});
    }
  }
  return all;
}

void listenForFaults()
{
  for (const int fault : {SIGSEGV, SIGABRT, SIGFPE, SIGBUS, SIGALRM})
    std::signal(fault, [](int signal) {
      const int kept = ::creat("fault.drawing", 0666);
      const bool isKept = ::write(kept, present.data(), present.size()) == ssize_t(present.size());
      std::fprintf(stderr, "signal %d in round %u, %s%s\n", signal, number, doing, isKept ? ": see fault.drawing" : "");
      std::signal(signal, SIG_DFL);
      std::raise(signal);
    });
}

// Fails if a round has taken too much memory: a drawing may state any size, but memory must not be allocated for it unchecked.
void checkMemory(size_t drawingSize)
{
  constexpr long most = 1 << 20;   // kilobytes in one round
  static long before = 0;
  rusage used = {};
  ::getrusage(RUSAGE_SELF, &used);
  if (before && used.ru_maxrss - before > most)
    fail("too much memory for a drawing of " + std::to_string(drawingSize) + " bytes");
  before = used.ru_maxrss;
}

}   // namespace

extern "C" __attribute__((visibility("default"))) int clientMain(int argc, char** argv)
{
  constexpr unsigned longest = 600;       // seconds for a round, which only a hanging one reaches
  testing::InitGoogleTest(&argc, argv);   // for the helpers of other tests
  modelerStart();
  vxdbiOutputErrorString(false);
  Brick::enroll();
  listenForFaults();
  if (argc > 2 && !std::isdigit(static_cast<unsigned char>(argv[2][0])))
  {
    std::ifstream file(argv[2], std::ios::binary);
    present.assign(std::istreambuf_iterator<char>(file), {});
    number = argc > 3 ? unsigned(std::atoi(argv[3])) : 0;
    return use() ? 0 : 1;
  }
  const unsigned rounds = argc > 2 ? unsigned(std::atoi(argv[2])) : 400;
  const unsigned first = argc > 3 ? unsigned(std::atoi(argv[3])) : 0;
  const std::vector<GoodDrawing> drawings = goodDrawings();
  if (testing::Test::HasFailure())
    return 1;
  unsigned readable = 0;
  for (number = first; number < first + rounds; ++number)
  {
    std::mt19937 random(number);
    const GoodDrawing& good = drawings[number % drawings.size()];
    present = damaged(good.bytes, form, random);
    ::alarm(longest);
    readable += use(&good);
    checkMemory(present.size());
  }
  ::alarm(0);
  std::fprintf(stderr, "%u damaged drawings, %u of them readable\n", rounds, readable);
  return readable > 0 ? 0 : 1;
}
