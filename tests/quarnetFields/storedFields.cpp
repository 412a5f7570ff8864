// Drawings that earlier builds have stored must stay readable, but a test that writes and reads cannot tell if both have changed.
// So storedFields.txt lists the fields of each class: their group codes in text form, and their sizes in binary form, where i is an
// id and b a number of bytes. If a change is intended, replace the line with the one that was found.
#include "../quarnet/drawnSolids.h"
#include "../random/fuzz/models.h"
#include "dbDxf.h"
#include "dbMemoryFiler.h"
#include "dbResbuf.h"

#include <map>

namespace {

using Fields = std::vector<std::string>;

class SizeFiler : public VxDbMemoryDwgFiler
{
public:
  using VxDbMemoryDwgFiler::VxDbMemoryDwgFiler;
  Velt::ErrorStatus writeBytes(const void*, UInt32 count) override
  {
    sizes.push_back(count == 1 || count == 2 || count == 4 || count == 8 ? std::to_string(count) : "b");
    return Velt::Ok;
  }
  Velt::ErrorStatus writeId(VxDb::IdKind, const VxDbObjectId&) override
  {
    sizes.push_back("i");
    return Velt::Ok;
  }

  Fields sizes;
};

// Shortens sequences that repeat three times or more, so that lists of different lengths are equal. Numbers of 8 bytes in a row stay,
// because most of them are fields of their own.
std::string shortened(Fields fields)
{
  for (long length = 1; length <= 40; ++length)
    for (long i = 0; i + 3 * length <= long(fields.size());)
      if (const auto at = fields.begin() + i;
          std::equal(at, at + 2 * length, at + length) && std::count(at, at + length, "8") < length)
        fields.erase(at, at + length);
      else
        ++i;
  std::string text;
  for (const std::string& field : fields)
    text += ' ' + field;
  return text;
}

std::string fieldsOf(const VxDbObject& object, VxDbDatabase& drawing)
{
  SizeFiler binary(&drawing);
  VxLyDxfOutFiler text(&drawing);
  EXPECT_EQ(object.dwgOutFields(&binary), 0);
  EXPECT_EQ(object.dxfOutFields(&text), 0);
  const VxResbufOwner chain(text.getResbuf());
  Fields codes;
  for (const resbuf* item = chain.get(); item; item = item->next)
    codes.push_back(std::to_string(item->type));
  return shortened(codes) + " |" + shortened(binary.sizes);
}

}   // namespace

TEST(StoredFields, AreThoseOfEarlierBuilds)
{
  VxDbHostApplicationServices& host = **VxDbHostApplicationServices::getRefPtr();
  VxDbDatabase* const before = host.workingDatabase();
  std::map<std::string, std::string> found;   // of several objects, the one with most fields
  for (const Model& model : models())
  {
    VxDbDatabase drawing;
    host.setWorkingDatabase(&drawing);
    model.fill(drawing);
    for (VxDbHandleTableIterator walk(&drawing); !walk.done(); walk.step())
      if (const VxDbObjectPointer<VxDbObject> object(walk.id()); object)
        if (std::string& most = found[vxToUtf8(object->isA()->name())], fields = fieldsOf(*object.object(), drawing);
            fields.size() > most.size())
          most = fields;
    host.setWorkingDatabase(before);
  }
  std::map<std::string, std::string> stored;
  std::ifstream file(VX_TEST_FOLDER "/quarnetFields/storedFields.txt");
  for (std::string name, fields; file >> name && std::getline(file, fields);)
    stored[name] = fields;
  EXPECT_FALSE(stored.empty());
  for (const auto& [name, fields] : stored)
    EXPECT_EQ(found[name], fields) << name << " is stored with other fields";
  for (const auto& [name, fields] : found)
    EXPECT_TRUE(stored.count(name) || name.rfind("VxDb", 0)) << "missing in storedFields.txt: " << name << fields;
}
