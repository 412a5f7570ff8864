// namedXData.h
//
// Lists of numbers that objects store under a name in the extended data of the application "VELT". Other data of this
// application is left as it is.
#pragma once

#include "vxResbuf.h"

class VxDbObject;

class NamedXData
{
public:
  NamedXData(const VxDbObject& object, const wchar_t* name);

  bool isThere() const { return m_isThere; }
  size_t count() const { return m_values.size(); }
  template<class T>
  T at(size_t place) const   // 0 if there is no number of this type
  {
    const T* const value = place < m_values.size() ? std::get_if<T>(&m_values[place]) : nullptr;
    return value ? *value : T();
  }

  static constexpr size_t kMostReals = 1200;   // an object has no room for more

  // Replaces the numbers under the name. Without values, the name is removed.
  static Velt::ErrorStatus write(VxDbObject& object, const wchar_t* name, const std::vector<VxResValue>& values);

private:
  bool m_isThere = false;
  std::vector<VxResValue> m_values;
};
