/*
 * Opens a data-store record, hands out its data and closes it again. m_mode tells what is open: it
 * leaves Closed only if opening succeeds, and close() does nothing while it is Closed.
 */
#include "recordAccessor.h"

#include <algorithm>

using Velt::ErrorStatus;

VxDsRecordAccessor::VxDsRecordAccessor(IVxDsRecord* record, Mode mode) : m_record(VxDsPtr<IVxDsRecord>::share(record))
{
  IVxDsData* data = nullptr;
  m_status = record ? record->openData(mode, data) : Velt::NullRecord;
  m_data = VxDsPtr<IVxDsData>(data);
  if (!m_status)
    m_mode = mode;
}

void VxDsRecordAccessor::close()
{
  if (m_mode == Closed)
    return;
  m_mode = Closed;
  // The data is released before its record is closed.
  m_data = {};
  m_record->close();
}

ErrorStatus VxDsRecordAccessor::upgradeToWrite()
{
  if (m_mode != Read)
    return Velt::NotOpenForRead;
  IVxDsData* data = nullptr;
  const ErrorStatus status = m_record->getWriteAccess(data);
  // The record then stays open for reading with its old data.
  if (status)
    return status;
  m_data = VxDsPtr<IVxDsData>(data);
  m_mode = Write;
  return Velt::Ok;
}

ErrorStatus VxDsRecordAccessor::downgradeToRead()
{
  if (m_mode != Write)
    return Velt::RecordNotWritable;
  const ErrorStatus status = m_record->returnToRead();
  if (status)
    close();
  else
    m_mode = Read;
  return status;
}

VxDsRecordBlobWrap VxDsRecordAccessor::bodyBlob() const
{
  // The record must be open here, as m_data is dereferenced. A negative field index becomes 0.
  const VxDsLayout* const layout = m_data->layout();
  return {m_data.get(), {layout, layout ? std::max(0, layout->fieldIndex(L"KEL_Data")) : 0}, 0};
}
