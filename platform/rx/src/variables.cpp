/*
 * Keeps named settings of fixed type in one dictionary for the whole program. Callers look up a
 * variable by name, then read or write it through the returned pointer. One lock guards the table
 * of names and another one in each variable guards its value.
 */
#include "rxVariables.h"

#include <mutex>

Velt::ErrorStatus VxRxVariable::getValue(resbuf& value) const
{
  std::shared_lock lock(m_lock);
  value = resbuf(m_value);
  return Velt::Ok;
}

Velt::ErrorStatus VxRxVariable::setValue(const resbuf& value, int, const wchar_t*, bool)
{
  std::unique_lock lock(m_lock);
  // A variable keeps the type it was defined with: a string for GRIPSIZE, which holds a 16-bit
  // integer, is refused and the 5 stays.
  if (value.value.index() != m_value.index())
    return Velt::InvalidInput;
  m_value = value.value;
  return Velt::Ok;
}

VxRxVariablesDictionary::VxRxVariablesDictionary()
{
  define(L"KFVERSION", VxString());   // what the modelling kernel calls itself, once it is loaded
  static constexpr struct
  {
    const wchar_t* name;
    std::int16_t value;
  } kShorts[] = {
    {L"KFJOURNAL", 0},  {L"KELRESTORE", 1},           {L"KELOUTVER", 70},
    {L"SOLIDCHECK", 1}, {L"RECOVER3DSOLIDS", 0},      {L"RECOVERSOLIDSWEEPS", 0},
    {L"GRIPSIZE", 5},   {L"SURFACEASSOCIATIVITY", 1}, {L"SURFACEASSOCIATIVITYDRAG", 1},
  };
  for (const auto& variable : kShorts)
    define(variable.name, variable.value);
}

VxRxVariablesDictionary* VxRxVariablesDictionary::get()
{
  // Never deleted, so the variables can still be read while the program shuts down.
  static VxRxVariablesDictionary& variables = *new VxRxVariablesDictionary;
  return &variables;
}

VxRxVariable* VxRxVariablesDictionary::getVariable(const wchar_t* name) const
{
  if (!name)
    return nullptr;
  std::shared_lock lock(m_lock);
  const auto found = m_variables.find(name);
  return found == m_variables.end() ? nullptr : found->second;
}

std::int16_t VxRxVariablesDictionary::getInt16(const VxRxVariable* variable, std::int16_t fallback)
{
  resbuf value;
  if (!variable || variable->getValue(value) != Velt::Ok)
    return fallback;
  // Null if the variable has another type, so KFVERSION, a string, gives the fallback.
  const Int16* number = value.get<Int16>();
  return number ? *number : fallback;
}

Velt::ErrorStatus VxRxVariablesDictionary::setInt16(VxRxVariable* variable, std::int16_t value)
{
  return variable ? variable->setValue(resbuf(value), 0, nullptr, false) : Velt::InvalidInput;
}

void VxRxVariablesDictionary::define(const wchar_t* name, VxResValue value)
{
  std::unique_lock lock(m_lock);
  m_variables[name] = new VxRxVariable(std::move(value));
}

void VxRxVariablesDictionary::remove(const wchar_t* name)
{
  // Only the entry goes. The variable itself is not deleted, so pointers that getVariable returned
  // earlier stay valid.
  std::unique_lock lock(m_lock);
  m_variables.erase(name);
}
