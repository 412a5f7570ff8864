// namingStreams.h
//
// Streams by which the naming engine reads and writes its data as fields of a database object: integers under group
// code 90, reals under 40.
#pragma once

#include "dbFields.h"
#include "namingCore.h"

#include <cmath>
#include <memory>

class NamingOutputStream final : public PersSubentNaming::OutputStream
{
public:
  explicit NamingOutputStream(VxDbFields& fields) : m_fields(fields) {}

  void writeUInt32(uint32_t value) override { write(90, value); }
  void writeInt32(int32_t value) override { write(90, value); }
  void writeDouble(double value) override { write(40, value); }
  bool isFailed() const override { return m_failed || m_fields.status(); }
  void setFailed() override { m_failed = true; }

private:
  template<class T>
  void write(int code, T value)
  {
    if (!isFailed())
      m_fields.value(code, value);
  }

  VxDbFields& m_fields;
  bool m_failed = false;
};

class NamingInputStream final : public PersSubentNaming::InputStream
{
public:
  explicit NamingInputStream(VxDbFields& fields) : m_fields(fields) {}

  uint32_t readUInt32() override { return read<uint32_t>(90, UINT32_MAX); }
  int32_t readInt32() override { return read<int32_t>(90, INT32_MIN); }
  double readDouble() override { return read<double>(40, HUGE_VAL); }
  bool isFailed() const override { return m_failed || m_fields.status(); }
  void setFailed() override { m_failed = true; }

private:
  // A value may be missing in DXF data. It then keeps the given default, which the engine never writes.
  template<class T>
  T read(int code, const T missing)
  {
    T value = missing;
    if (!isFailed())
      m_fields.value(code, value);
    m_failed = m_failed || value == missing;
    return isFailed() ? T() : value;
  }

  VxDbFields& m_fields;
  bool m_failed = false;
};

// A stream together with the fields that it reads or writes.
template<class Stream>
struct NamingRecord
{
  explicit NamingRecord(std::unique_ptr<VxDbFields> record) : fields(std::move(record)), stream(*fields) {}
  std::unique_ptr<VxDbFields> fields;
  Stream stream;
};
