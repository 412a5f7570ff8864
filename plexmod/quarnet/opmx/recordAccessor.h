// recordAccessor.h
//
// An open data-store record for as long as this lives, for reading, for writing, or changing between the two.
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

  Velt::ErrorStatus status() const { return m_status; }   // of the opening
  Velt::ErrorStatus upgradeToWrite();
  Velt::ErrorStatus downgradeToRead();               // closes the record when it cannot
  IVxDsData* data() const { return m_data.get(); }   // null when it is not open
  VxDsRecordBlobWrap bodyBlob() const;               // where the record keeps its body

private:
  void close();

  VxDsPtr<IVxDsRecord> m_record;
  VxDsPtr<IVxDsData> m_data;
  Mode m_mode = Closed;
  Velt::ErrorStatus m_status = Velt::Ok;
};
