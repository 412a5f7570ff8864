// Records of the data store: schemas, counted opens and contents.

#include "dbDataStore.h"

#include <gtest/gtest.h>

namespace {
// Returns the committed schema, or null when newSchema hands out no editor. In a new schema Number
// gets field index 0 and Data index 1, because that is the order in which they are added.
VxDsSchema* makeSchema(const wchar_t* name)
{
  IVxDsSchemaEditor* editor = nullptr;
  VxDsSchema* schema = nullptr;
  VxDbDs::getVxDsSchemaManager()->newSchema(name, editor);
  if (!editor)
    return nullptr;
  VxDbDs::setSchemaTreatedAsObjectDataAttribute(editor);
  editor->addProperty(L"Number", 3, 0);
  editor->addProperty(L"Data", VxDsSchema::kBlob, 0);
  editor->commit(schema);
  return schema;
}

TEST(DataStore, aSchemaStandsOnceCommitted)
{
  // If a drawing with such records is read before the module defines their schema, a plain schema is made from the
  // drawing. The module's definition must then complete that schema.
  VxDsSchemaManager& manager = *VxDbDs::getVxDsSchemaManager();
  // The adopted schema starts with Data alone, at index 0. The later definition keeps the same
  // object and that index and puts Number behind it, so the indexes are the reverse of those in a
  // schema that makeSchema creates alone.
  VxDsSchema* adopted = manager.findOrAdopt(L"late", {{L"Data", VxDsSchema::kBlob, 0}});
  EXPECT_EQ(makeSchema(L"late"), adopted);
  EXPECT_EQ(adopted->layout().fieldIndex(L"Data"), 0);
  EXPECT_EQ(adopted->layout().fieldIndex(L"Number"), 1);
  EXPECT_TRUE(adopted->isObjectDataAttribute());
  EXPECT_EQ(makeSchema(L"late"), nullptr);
}

TEST(DataStore, recordsHoldWhatWasWrittenWhileOpenForWrite)
{
  const VxDsSchema* schema = makeSchema(L"contents");
  VxDsRecordSet object;
  VxDsPtr<IVxDsRecord> record(schema->createRecord());
  EXPECT_TRUE(record->isNull());
  EXPECT_EQ(object.attach(record.get()), Velt::Ok);
  EXPECT_EQ(object.attach(record.get()), Velt::AlreadyInDatabase);

  IVxDsData* opened = nullptr;
  ASSERT_EQ(record->openData(1, opened), Velt::Ok);
  VxDsPtr<IVxDsData> data(opened);
  // The field is looked up by name, as its index depends on how the schema came about.
  const VxDsFieldRef field{data->layout(), data->layout()->fieldIndex(L"Data")};
  // The data were opened for reading, so writing is refused until getWriteAccess has handed out a
  // writable opening.
  EXPECT_EQ(data->write(field, "abc", 3, 0), Velt::NotOpenForWrite);
  ASSERT_EQ(record->getWriteAccess(opened), Velt::Ok);
  data = VxDsPtr<IVxDsData>(opened);
  // Three bytes at offset 2 of an empty blob make it 5 bytes long, with zeros in the gap: 0 0 a b
  // c. Reading from offset 1 therefore gets 4 bytes, although the buffer has room for 8.
  EXPECT_EQ(data->write(field, "abc", 3, 2), Velt::Ok);
  EXPECT_EQ(data->write({data->layout(), 0}, "abc", 3, 0), Velt::OutOfRange);   // the field does not hold bytes
  char read[8] = {};
  UInt64 got = 0;
  EXPECT_EQ(data->read(field, read, sizeof read, 1, got), Velt::Ok);
  EXPECT_EQ(got, 4u);
  // The length must be given, as the text begins with a zero byte and would otherwise count as
  // empty.
  EXPECT_EQ(std::string(read, 4), std::string("\0abc", 4));
  EXPECT_EQ(data->setSize(field, 3), Velt::Ok);
  EXPECT_EQ(data->blobSize(field), 3u);
  EXPECT_EQ(record->returnToRead(), Velt::Ok);
  // The pointer outlives the write access, but it can no longer change anything.
  EXPECT_EQ(data->setEmpty(true), Velt::NotOpenForWrite);
  record->close();

  VxDsRecordSet other;
  // The copy is made before the record is detached from the first object. Detaching makes the
  // record null again, so a second attempt finds nothing.
  other.copyFrom(object);
  EXPECT_EQ(other.ofSchema(L"contents").size(), 1u);
  EXPECT_EQ(object.detach(record.get()), Velt::Ok);
  EXPECT_TRUE(record->isNull());
  EXPECT_EQ(object.detach(record.get()), Velt::NotFound);
}
}   // namespace
