/*
 * Looks up section names and makes new ones. A wanted name is trimmed and split into base and
 * number; the base alone is used if it is free, otherwise numbers are tried upwards from the
 * remembered one. Making a name does not register it.
 */
#include "sectionNames.h"

#include "hostHelpers.h"

#include <cerrno>
#include <cwchar>

using Velt::ErrorStatus;

namespace {

constexpr int kFirstNumber = 2, kLastNumber = 10000;

// Removes a number such as "(5)" from the end of a name, and returns it.
int splitNumber(VxString& base)
{
  const wchar_t* const text = base;
  const wchar_t* const open = std::wcschr(text, L'(');
  const wchar_t* const close = std::wcschr(text, L')');
  // The brackets must enclose something and end the name. "Cut (5)" becomes "Cut" and 5, while
  // "Cut (5) b" stays whole and starts at 2.
  if (!open || !close || close <= open + 1 || close[1])
    return kFirstNumber;
  errno = 0;
  const long number = std::wcstol(open + 1, nullptr, 10);
  if (errno || number <= 0 || number > INT32_MAX)
    return kFirstNumber;
  base = base.left(int(open - text)).trim();
  return int(number);
}

}   // namespace

void SectionNames::remove(const VxString& name, const VxDbObjectId& section)
{
  const auto [first, last] = m_sections.equal_range(name);
  for (auto one = first; one != last; ++one)
    if (one->second == section)
    {
      m_sections.erase(one);
      return forgetNumbers();
    }
}

VxDbObjectId SectionNames::find(const VxString& name) const
{
  const auto [first, last] = m_sections.equal_range(name);
  for (auto one = first; one != last; ++one)
    if (!one->second.isEffectivelyErased())
      return one->second;
  return VxDbObjectId();
}

ErrorStatus SectionNames::getUnique(const wchar_t* baseName, VxString& name)
{
  constexpr int kUsualName = 9251;
  name.setEmpty();
  VxString base = VxString(baseName && *baseName ? baseName : loadResourceString(kUsualName).c_str()).trim();
  const int wanted = splitNumber(base);
  if (find(base).isNull())
  {
    name = base;
    return Velt::Ok;
  }
  int& free = m_freeNumbers.try_emplace(base, kFirstNumber).first->second;
  for (int number = wanted > kLastNumber ? free : std::max(wanted, free); number <= kLastNumber; ++number)
  {
    VxString candidate = VxString::format(L"%s (%d)", base, number);
    if (!find(candidate).isNull())
      continue;
    // Starting at a wanted 7 while 3 is remembered leaves 3 to 6 untested, so 3 must stay. The
    // number itself is stored, not its successor, as the caller may not use the name.
    if (wanted <= free)
      free = number;
    name = std::move(candidate);
    return Velt::Ok;
  }
  return Velt::SizeOutOfRange;
}
