// Tests for loading and starting the kernel, and for colours and materials in the drawing's own types.
#include "kernelClient.h"

#include "dbColor.h"
#include "dbTypes.h"
#include "giMapper.h"
#include "kelDraw.h"
#include "rxLinker.h"
#include "vxString.h"

#include <dlfcn.h>
#include <filesystem>
#include <fstream>
#include <link.h>

using namespace VxModeler;
using kelclient::BodyPtr;
using kelclient::box;

namespace {

// Filled by the print callback that SetUp registers. It is global because that lambda captures
// nothing.
std::vector<std::wstring> printed;

// Runs around the whole test program: the kernel is loaded, given its output functions and started
// before the first test, and the entities are counted after the last one.
struct Kernel : testing::Environment
{
  void SetUp() override
  {
    // Static, so that the library object outlives SetUp and the kernel remains loaded while the
    // tests run.
    static VxRxSharedObject library = VxRxSharedObject::tryLoad(L"brepk26", true);
    ASSERT_TRUE(library.isLoaded());
    ASSERT_EQ(registerAprintfFunc([](const wchar_t* text) {
                printed.push_back(text);
                return 0;
              }),
              0);
    ASSERT_EQ(registerErabtFunc([](const wchar_t*) {}), 0);
    ASSERT_EQ(modelerInit(), Velt::Ok);
  }
  // The count covers all tests together, so a test that takes a body out of its BodyPtr has to
  // delete it itself.
  void TearDown() override { EXPECT_EQ(liveEntities(), 0u) << "bodies that nobody deleted"; }
};

// Initializing this constant registers the environment before main starts. The test framework then
// owns the object and deletes it.
const testing::Environment* const kernel = testing::AddGlobalTestEnvironment(new Kernel);

}   // namespace

// The body is made before the modeler is stopped and examined after the restart, so its data must
// outlast modelerTerm. The environment's own start stays balanced, because each stop here is
// followed by a start.
TEST(KernelRuntime, StartsAgainAndKeepsBodies)
{
  const BodyPtr body = box(1, 2, 3);
  EXPECT_EQ(modelerTerm(), Velt::Ok);
  EXPECT_EQ(modelerInit(), Velt::Ok);
  EXPECT_EQ(Topo::VxKelBody(body.get()).getFaceCount(), 6);
  int version[4] = {};
  Base::getModelerVersion(version[0], version[1], version[2], version[3]);
  EXPECT_EQ(version[0], 231);
  EXPECT_TRUE(Base::isValidSaveVersion(2230));
  EXPECT_FALSE(Base::isValidSaveVersion(-1));
  // Compared exactly, not within a tolerance.
  EXPECT_EQ(Query::resabs(), 1e-6);
}

// Static thread-local storage is scarce and shared by all libraries that are loaded at run time, so the kernel must not
// use any.
TEST(KernelRuntime, TakesNoRoomThatIsShortForLibrariesOpenedLate)
{
  // RTLD_NOLOAD yields a handle only if the library is already in the process, so this relies on
  // SetUp and examines the very copy that the tests use. The call still adds a reference, which
  // dlclose gives back.
  void* const library = dlopen("libbrepk26.so", RTLD_NOW | RTLD_NOLOAD);
  link_map* map = nullptr;
  ASSERT_TRUE(library && dlinfo(library, RTLD_DI_LINKMAP, &map) == 0);
  // The dynamic section has no stored length; a DT_NULL entry ends it. The linker sets
  // DF_STATIC_TLS in the DT_FLAGS entry of a library that needs static thread-local storage.
  for (const ElfW(Dyn)* entry = map->l_ld; entry->d_tag != DT_NULL; ++entry)
    EXPECT_FALSE(entry->d_tag == DT_FLAGS && (entry->d_un.d_val & DF_STATIC_TLS));
  dlclose(library);
}

TEST(KernelRuntime, FailuresAreToldAndJournalled)
{
  // The process id keeps test programs that run at the same time out of each other's folders.
  const std::filesystem::path folder =
    std::filesystem::temp_directory_path() / ("kernelJournal" + std::to_string(getpid()));
  std::filesystem::create_directory(folder);
  Debug::setJournalPath(folder.c_str());
  EXPECT_EQ(Debug::getJournalPath(), folder.string());
  Debug::setJournaling(true);
  printed.clear();
  KelUtils::showError(7, L"a message");
  // outputErrorString returns the former setting. Error 12 is shown while output is off and must
  // leave no trace in `printed`; the second call, which returns false, turns output on again for
  // later tests.
  const bool before = outputErrorString(false);
  KelUtils::showError(12);
  EXPECT_TRUE(before);
  EXPECT_FALSE(outputErrorString(true));
  EXPECT_EQ(printed, std::vector<std::wstring>{L"a message\n"});

  const BodyPtr body = box(1, 1, 1);
  EXPECT_TRUE(Base::transformBody(body.get(), VxGeMatrix3d::translation({1, 0, 0})));
  // Journaling ends before the file is read, so the text that is searched no longer grows.
  Debug::setJournaling(false);
  std::ifstream journal(folder / "kernelJournal.txt");
  const std::string text((std::istreambuf_iterator<char>(journal)), {});
  EXPECT_NE(text.find("transformEntity\n"), std::string::npos) << text;
  Debug::setJournalPath("");
  std::filesystem::remove_all(folder);
}

TEST(KernelLook, ColoursMaterialsAndMappers)
{
  const BodyPtr body = box(1, 2, 3);
  VxArray<FACE*> faces;
  ASSERT_EQ(Query::getAllFaces(body.get(), faces, false), Velt::Ok);
  VxCmColor color;
  EXPECT_EQ(VxDbKel::getColor(faces[0], color), Velt::NoMapper);
  const VxCmColor red(VxCmEntityColor(255, 0, 0)), green(VxCmEntityColor(0, 255, 0));
  ASSERT_EQ(VxDbKel::setColor(faces[0], red), Velt::Ok);
  // One coloured face is enough for the body to count as coloured.
  EXPECT_TRUE(VxDbKel::hasColor(body.get()));

  // Before bodies are united, faces without a colour take that of their solid, unless it is the current colour.
  ASSERT_EQ(VxDbKel::addColor(body.get(), green, green), Velt::Ok);
  // Green was passed as both the solid's colour and the current one, so the uncoloured face stayed
  // without a colour.
  EXPECT_EQ(VxDbKel::getColor(faces[1], color), Velt::NoMapper);
  // Now the current colour is red, so green is handed down. Face 0 keeps the red it already had,
  // and only faces without a colour, such as face 1, turn green.
  ASSERT_EQ(VxDbKel::addColor(body.get(), green, red), Velt::Ok);
  ASSERT_EQ(VxDbKel::getColor(faces[0], color), Velt::Ok);
  EXPECT_EQ(color, red);
  ASSERT_EQ(VxDbKel::getColor(faces[1], color), Velt::Ok);
  EXPECT_EQ(color, green);
  ASSERT_EQ(VxDbKel::removeColor(body.get()), Velt::Ok);
  EXPECT_FALSE(VxDbKel::hasColor(body.get()));

  // Starts with a value other than null, so that a null handle afterwards proves that getMaterial
  // wrote to it.
  VxDbHandle handle(5);
  ASSERT_EQ(VxDbKel::setMaterial(faces[0], VxDbHandle()), Velt::Ok);
  ASSERT_EQ(VxDbKel::getMaterial(faces[0], handle), Velt::Ok);
  EXPECT_TRUE(handle.isNull()) << "no material is a value too";
  EXPECT_TRUE(VxDbKel::hasMaterial(faces[0]));

  VxGiMapper mapper, found;
  mapper.projection = 2;
  mapper.vTiling = 3;
  mapper.transform = VxGeMatrix3d::translation({1, 2, 3});
  ASSERT_EQ(VxDbKel::setMaterialMapper(faces[2], mapper), Velt::Ok);
  ENTITY* copy = nullptr;
  // The copy of a single face belongs to the caller, who must delete it, and it brings the mapper
  // along.
  ASSERT_TRUE(Base::copyWithOwner(faces[2], copy));
  ASSERT_EQ(VxDbKel::getMaterialMapper(copy, found), Velt::Ok);
  EXPECT_EQ(found, mapper);
  EXPECT_TRUE(Base::deleteEntity(copy));
}

// Walks the edges (type 2) by id and checks both directions of the mapping against the order of
// getAllEdges. A null id ends the walk.
TEST(KernelSubentIds, FollowBodyOrder)
{
  const BodyPtr body = box(1, 2, 3), other = box(1, 1, 1);
  BodySubentIds ids(body.get());
  VxArray<EDGE*> edges;
  ASSERT_EQ(Query::getAllEdges(body.get(), edges, false), Velt::Ok);
  int count = 0;
  ids.startIter(2);
  for (VxDbSubentId id = ids.nextSubentId(2); !id.isNull(); id = ids.nextSubentId(2))
  {
    // `count` moves on in this line, so the next one uses `count - 1` to name the same edge.
    EXPECT_EQ(ids.kelSubentPtr(id), edges[count++]);
    EXPECT_EQ(ids.kelSubentId(edges[count - 1]), id);
  }
  EXPECT_EQ(count, 12);
  // Indices start at 1, so 0 is refused, as are face 7 of 6 and the unknown type 7. The low 24
  // bits of 0x1000001 are 1, so an index cut to that width would wrongly find the first edge.
  for (const VxDbSubentId& id :
       {VxDbSubentId(1, 0), VxDbSubentId(1, 7), VxDbSubentId(7, 1), VxDbSubentId(2, 0x1000001)})
    EXPECT_EQ(ids.kelSubentPtr(id), nullptr);
  // A face of another body gets a null id instead of one that happens to fit.
  EXPECT_TRUE(ids.kelSubentId(Topo::VxKelBody(other.get()).getFaceAt(0).entity()).isNull());
  ids.invalidate();
  EXPECT_EQ(ids.getNumberOfFaces(), 6);
}
