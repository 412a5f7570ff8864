// dsRecord.h
//
// A record of the data store as it lies in memory: the interfaces of dbDataStore.h over one StoredBytes for each field.
#pragma once

#include "dbDataStore.h"
#include "storedBytes.h"

class VxDsRecord final : public IVxDsRecord
{
public:
  explicit VxDsRecord(const VxDsSchema* schema) : m_schema(schema) {}

  const VxDsSchema* schema() const override { return m_schema; }
  bool isNull() const override { return !m_attached; }
  Velt::ErrorStatus openData(int mode, IVxDsData*& data) override;
  Velt::ErrorStatus getWriteAccess(IVxDsData*& data) override;
  Velt::ErrorStatus returnToRead() override;
  void close() override;

  VxDsRecord* copy() const;   // attached to no object
  bool isWritable() const { return m_writers > 0; }
  void setAttached(bool attached) { m_attached = attached; }
  // Empty for a field that was never written.
  const StoredBytes& field(size_t index) const;
  StoredBytes& field(size_t index);
  bool isEmptyMarked = false;

private:
  const VxDsSchema* m_schema = nullptr;
  std::vector<StoredBytes> m_fields;
  int m_readers = 0;
  int m_writers = 0;
  bool m_attached = false;
};
