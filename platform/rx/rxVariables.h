// Host variables: named settings of the session, read by the host's parts and by modules.
//
// Callers keep the pointer to a variable for the life of the process, so none is ever freed. Each keeps the type of
// its first value. Values may be read from any thread.
#pragma once

#include "vxResbuf.h"

#include <cstdint>
#include <map>
#include <shared_mutex>
#include <string>

class VxRxVariable
{
public:
  explicit VxRxVariable(VxResValue value) : m_value(std::move(value)) {}

  Velt::ErrorStatus getValue(resbuf& value) const;
  // A value of another type is refused. The other arguments are ignored.
  Velt::ErrorStatus setValue(const resbuf& value, int moduleId, const wchar_t* reason, bool);

private:
  mutable std::shared_mutex m_lock;
  VxResValue m_value;
};

class VxRxVariablesDictionary
{
public:
  static VxRxVariablesDictionary* get();

  VxRxVariable* getVariable(const wchar_t* name) const;   // null when there is none
  // Returns `fallback` if the variable is null or not an Int16.
  static std::int16_t getInt16(const VxRxVariable* variable, std::int16_t fallback);
  static Velt::ErrorStatus setInt16(VxRxVariable* variable, std::int16_t value);

  // For tests: define or remove variables before any module looks them up. Pointers that were returned earlier still
  // lead to the old variable.
  void define(const wchar_t* name, VxResValue value);
  void remove(const wchar_t* name);

private:
  VxRxVariablesDictionary();

  mutable std::shared_mutex m_lock;
  std::map<std::wstring, VxRxVariable*, std::less<>> m_variables;
};
