// plainNumbers.h
//
// While this object lives, numbers are listed as plain decimals. Otherwise, numbers such as factors would be listed like lengths,
// in the units of the drawing.
#pragma once

#include "dbHeader.h"
#include "hostHelpers.h"

class PlainNumbers
{
public:
  explicit PlainNumbers(const VxDbImpObject& listed) : m_globals(globalsOf(&listed))
  {
    constexpr Int16 kDecimal = 2;
    if (!m_globals)
      return;
    m_units = m_globals->linearUnits;
    m_precision = m_globals->linearPrecision;
    m_globals->linearUnits = kDecimal;
    if (const VxDbHeader* const header = databaseHeaderOf(&listed))
      m_globals->linearPrecision = header->luprec();
  }
  ~PlainNumbers()
  {
    if (!m_globals)
      return;
    m_globals->linearUnits = m_units;
    m_globals->linearPrecision = m_precision;
  }
  PlainNumbers(const PlainNumbers&) = delete;
  PlainNumbers& operator=(const PlainNumbers&) = delete;

private:
  VxDbGlobals* m_globals;
  Int16 m_units = 0, m_precision = 0;
};
