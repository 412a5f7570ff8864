/*
 * Checks how a body is saved to a blob field of a data store record and restored from it. The
 * fixture opens a new record and makes its own drawing the working one. Saving and restoring each
 * start at position 0 of the same field. The tests tell three cases apart: a whole body, an empty
 * field, and a damaged one.
 */
#include "opmx/bodyRecord.h"

#include "dbDatabase.h"
#include "dbServices.h"
#include "kernelTest.h"

namespace {

// A new record that is open for writing, and a working drawing.
class BodyRecord : public KernelTest
{
protected:
  void SetUp() override
  {
    KernelTest::SetUp();
    const VxDsSchema* schema = VxDbDs::getVxDsSchemaManager()->find(L"VxDb3DSolid_KEL_Data");
    ASSERT_NE(schema, nullptr);
    m_record = VxDsPtr<IVxDsRecord>(schema->createRecord());
    IVxDsData* data = nullptr;
    ASSERT_EQ(m_record->openData(2, data), 0);
    m_data = VxDsPtr<IVxDsData>(data);
    m_field = {data->layout(), data->layout()->fieldIndex(L"KEL_Data")};
    // restore() passes no drawing, yet the tests look for the counts of lost bodies in m_db, so it
    // has to be the working drawing.
    m_host->setWorkingDatabase(&m_db);
  }
  void TearDown() override
  {
    // The former drawing is put back while m_db still exists. The data is let go before its record
    // is closed.
    m_host->setWorkingDatabase(m_before);
    m_data = {};
    m_record->close();
    KernelTest::TearDown();
  }

  VxDsRecordBlobWrap blob() { return {m_data.get(), m_field, 0}; }

  Velt::ErrorStatus restore(kelclient::BodyPtr& body)
  {
    VxDsRecordBlobWrap start = blob();
    ENTITY* entity = nullptr;
    const Velt::ErrorStatus status = vxdbRestoreKelEntityFromVxDsRecord(&start, entity);
    body.reset(static_cast<BODY*>(entity));
    return status;
  }

  VxDbDatabase m_db;
  // Must stay above m_before, whose initial value is read through it. Both are set on
  // construction, before SetUp() changes the working drawing.
  VxDbHostApplicationServices* m_host = *VxDbHostApplicationServices::getRefPtr();
  VxDbDatabase* m_before = m_host->workingDatabase();
  VxDsPtr<IVxDsRecord> m_record;
  VxDsPtr<IVxDsData> m_data;
  VxDsFieldRef m_field;
};

}   // namespace

TEST_F(BodyRecord, HoldsOneStreamAndNothingElse)
{
  const kelclient::BodyPtr body = kelclient::box(2, 3, 4);
  VxDsRecordBlobWrap written = blob();
  ASSERT_EQ(m_data->setSize(m_field, 100000), 0);   // left by a larger body
  ASSERT_EQ(vxdbSaveKelEntityToVxDsRecord(body.get(), &m_db, &written, nullptr, 33), 0);
  // Saving must cut the field from 100000 bytes to the end of the new stream.
  EXPECT_EQ(m_data->blobSize(m_field), static_cast<UInt64>(written.position));
  kelclient::BodyPtr restored;
  ASSERT_EQ(restore(restored), 0);
  ASSERT_NE(restored, nullptr);
  EXPECT_NEAR(volumeOf(restored.get()), 24, 1e-9);
}

TEST_F(BodyRecord, EmptyOneIsNoLoss)
{
  kelclient::BodyPtr restored;
  EXPECT_EQ(restore(restored), 0);
  EXPECT_EQ(restored, nullptr);
  EXPECT_EQ(m_db.imp()->bodiesLostWithDataStore, 0u);
}

TEST_F(BodyRecord, DamagedOneIsCountedAsLost)
{
  const kelclient::BodyPtr body = kelclient::box(2, 3, 4);
  VxDsRecordBlobWrap written = blob();
  ASSERT_EQ(vxdbSaveKelEntityToVxDsRecord(body.get(), &m_db, &written, nullptr, 33), 0);
  UInt8 byte = 0;
  UInt64 got = 0;
  const UInt64 middle = m_data->blobSize(m_field) / 2;
  ASSERT_EQ(m_data->read(m_field, &byte, 1, middle, got), 0);
  byte ^= 1;
  ASSERT_EQ(m_data->write(m_field, &byte, 1, middle), 0);
  kelclient::BodyPtr restored;
  // Each failed attempt counts, even for the same record: two attempts raise both counters to 2.
  for (UInt32 lost = 1; lost <= 2; ++lost)
  {
    EXPECT_EQ(restore(restored), Velt::RestoreFailed);
    EXPECT_EQ(restored, nullptr);
    EXPECT_EQ(m_db.imp()->bodiesLostWithDataStore, lost);
    EXPECT_EQ(m_db.imp()->failedBodyRestores, lost);
  }
}
