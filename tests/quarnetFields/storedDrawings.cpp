// Opens the drawings that earlier builds have stored in drawings/, in binary and in text form, and expects every object to have the
// values in the text form. Objects may have got more fields since then. Never store these drawings anew: only old ones show whether
// the drawings of users can still be read. For a new model, the first run stores the drawings, and fails.
#include "../quarnet/drawnSolids.h"
#include "../random/fuzz/models.h"

#include <filesystem>
#include <fstream>
#include <map>

#include <unistd.h>

namespace {

using Groups = std::vector<std::string>;
using Objects = std::map<std::string, Groups>;   // by handle

// Reads the groups of all objects, without the versions that stand behind the names of classes.
Objects objectsIn(const std::string& path)
{
  Objects objects;
  Groups* object = nullptr;
  std::ifstream file(path);
  std::string kind, versionCode;
  for (std::string code, value; std::getline(file, code) && std::getline(file, value);)
  {
    const bool isVersion = code == versionCode;
    versionCode = code == "100" ? "90" : isVersion && code == "90" ? "91" : "";
    if (code == "0")
    {
      kind = value;
      object = nullptr;
    }
    else if (code == "5" && !object)
      (object = &objects[value])->push_back(kind);
    else if (object && !isVersion)
      object->push_back(code + " = " + value);
  }
  return objects;
}

void expectValues(const Objects& stored, Objects found)
{
  EXPECT_FALSE(stored.empty());
  for (const auto& [handle, groups] : stored)
  {
    const Groups& now = found[handle];
    auto at = now.begin();
    for (const std::string& group : groups)
    {
      at = std::find(at, now.end(), group);
      if (at == now.end())
      {
        ADD_FAILURE() << groups[0] << ' ' << handle << " has lost group " << group;
        break;
      }
      ++at;
    }
  }
}

}   // namespace

TEST(StoredDrawings, OpenWithTheirValues)
{
  VxDbHostApplicationServices& host = **VxDbHostApplicationServices::getRefPtr();
  VxDbDatabase* const before = host.workingDatabase();
  const std::string again = "/tmp/again-" + std::to_string(::getpid()) + ".dxf";
  const auto wide = [](const std::string& path) { return vxFromUtf8(path.c_str()); };
  for (const Model& model : models())
  {
    if (model.name == std::string("bricks"))   // their class belongs to the tests
      continue;
    VxDbDatabase made;
    host.setWorkingDatabase(&made);
    model.fill(made);   // registers classes, too
    host.setWorkingDatabase(before);
    const std::string path = VX_TEST_FOLDER "/quarnetFields/drawings/" + std::string(model.name);
    const std::string binary = path + ".dwg", text = path + ".dxf";
    if (!std::filesystem::exists(binary))
    {
      VxDbDatabase read(false);
      EXPECT_EQ(made.saveDrawing(wide(binary)), 0);
      EXPECT_EQ(read.readDrawing(wide(binary)), 0);
      EXPECT_EQ(read.saveDxf(wide(text)), 0);
      ADD_FAILURE() << binary << " was missing, and has now been stored";
    }
    for (const std::string& file : {binary, text})
    {
      SCOPED_TRACE(file);
      VxDbDatabase read(false);
      EXPECT_EQ(file == text ? read.readDxf(wide(file)) : read.readDrawing(wide(file)), 0);
      const VxGePoint3d min = read.extmin(), max = read.extmax();
      EXPECT_EQ(read.saveDxf(wide(again)), 0);   // computes the extents anew, from the bodies
      EXPECT_TRUE(read.extmin().isEqualTo(min) && read.extmax().isEqualTo(max));
      expectValues(objectsIn(text), objectsIn(again));
    }
  }
  std::filesystem::remove(again);
}
