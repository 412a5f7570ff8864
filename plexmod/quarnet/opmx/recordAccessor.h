// recordAccessor.h
//
// Keeps a data-store record open during its lifetime, for reading or writing, and can change between the two.
#pragma once

#include "bodyRecord.h"

class VxDsRecordAccessor
{
public:
  enum Mode { Closed = 0, Read = 1, Write = 2 };

  VxDsRecordAccessor(IVxDsRecord* record, Mode mode);
  ~VxDsRecordAccessor() { close(); }
  VxDsRecordAccessor(const VxDsRecordAccessor&) = delete;
  VxDsRecordAccessor& operator=(const VxDsRecordAccessor&) = delete;

  Velt::ErrorStatus status() const { return m_status; }   // result of opening the record
  Velt::ErrorStatus upgradeToWrite();
  Velt::ErrorStatus downgradeToRead();               // closes the record if that fails
  IVxDsData* data() const { return m_data.get(); }   // null if the record is not open
  VxDsRecordBlobWrap bodyBlob() const;               // the place of the body in the record

private:
  void close();

  VxDsPtr<IVxDsRecord> m_record;
  VxDsPtr<IVxDsData> m_data;
  Mode m_mode = Closed;
  Velt::ErrorStatus m_status = Velt::Ok;
};
