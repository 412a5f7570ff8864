/*
 * Passes values between a caller and one section type of a settings object, and holds no copy of
 * them, apart from the text that describes a hatch. Plain values have getters and setters
 * generated from a list: the getters first check whether the type has the property, the setters
 * leave that to the settings object. The hatch functions are written out, because the settings
 * object reads and writes the kind and the name of a pattern together, so whoever changes one must
 * read the other first.
 */
#include "dbSectionTypeSettings.h"

#include "dbImpSectionSettings.h"

#include <cwchar>

using Velt::ErrorStatus;
using Settings = VxDbSectionSettings;
using Imp = VxDbImpSectionSettings;

QUARNET_DEFINE_CLASS(VxDbSectionTypeSettings)

// An unknown section type has every property, with its default value. The exception are division lines, which only 2D
// sections have.
bool VxDbSectionTypeSettings::hasProperty(Settings::Geometry geometry, UInt32 property) const
{
  // For an unknown type, kColor makes this false, and the result is true without a look at the
  // supported bits. kDivisionLines makes it true for every type, so that the bits decide.
  const bool isKnown = Imp::isSectionType(m_type) || property == Imp::kDivisionLines;
  return !isKnown || vxdbGetSupportedProperties(m_type, geometry) & property;
}

// The check comes before the assignment, so that a default is not mistaken for a setting and
// `value` stays untouched.
#define SECTION_DEFINE(T, get, set, geometry, read, write, property)                                                   \
  ErrorStatus VxDbSectionTypeSettings::get(T& value) const                                                             \
  {                                                                                                                    \
    if (!m_settings)                                                                                                   \
      return Velt::InvalidInput;                                                                                       \
    if (!hasProperty(Settings::geometry, Imp::property))                                                               \
      return Velt::NotApplicable;                                                                                      \
    value = m_settings->read(m_type, Settings::geometry);                                                              \
    return Velt::Ok;                                                                                                   \
  }                                                                                                                    \
  ErrorStatus VxDbSectionTypeSettings::set(Argument<T> value)                                                          \
  {                                                                                                                    \
    return m_settings ? m_settings->write(m_type, Settings::geometry, value) : Velt::InvalidInput;                     \
  }
SECTION_TYPE_VALUES(SECTION_DEFINE)
#undef SECTION_DEFINE

// --- the hatch of the cut faces

namespace {

constexpr auto kFill = Settings::kIntersectionFill;
constexpr wchar_t kNoHatch[] = L"None";
// Indexed by VxDbHatch::HatchPatternType.
const wchar_t* const kHatchKinds[] = {L"User-defined", L"Predefined", L"Custom"};

}   // namespace

ErrorStatus VxDbSectionTypeSettings::intersectionFillFaceHatch(const wchar_t*& value) const
{
  if (!m_settings)
    return Velt::InvalidInput;
  // Set before the visibility is read, so that the early return already has its result.
  value = kNoHatch;
  if (!m_settings->hatchVisibility(m_type, kFill))
    return Velt::Ok;
  VxDbHatch::HatchPatternType type = {};
  const wchar_t* name = nullptr;
  m_settings->getHatchPattern(m_type, kFill, type, name);
  // `value` will point into this text, so it must outlive the call. Each thread has its own.
  thread_local VxString text;
  // Kind 1 with the name SOLID gives "Predefined/SOLID". The cast turns a negative kind into a
  // huge index, so that it, too, gets an empty kind instead of reading outside the table.
  text = VxString::format(L"%s/%s", size_t(type) < std::size(kHatchKinds) ? kHatchKinds[type] : L"", name);
  value = text;
  return Velt::Ok;
}

ErrorStatus VxDbSectionTypeSettings::setIntersectionFillFaceHatch(const wchar_t* value)
{
  if (!m_settings)
    return Velt::InvalidInput;
  const VxString text = value;
  const bool isHatched = text != kNoHatch;
  const ErrorStatus status = m_settings->setHatchVisibility(m_type, kFill, isHatched);
  if (status || !isHatched)
    return status;

  // Only the first slash separates: in "Predefined/SOLID" it is at index 10, so the kind is the
  // first 10 characters and the name is "SOLID". "Custom/A/B" has the name "A/B".
  const wchar_t* const slash = std::wcschr(text, L'/');
  const VxString kind = slash ? text.left(int(slash - text.c_str())) : text;
  // Only the present kind matters here. It remains if the loop below finds no match, as for
  // "SOLID".
  VxDbHatch::HatchPatternType type = {};
  const wchar_t* name = nullptr;
  m_settings->getHatchPattern(m_type, kFill, type, name);
  for (size_t known = 0; known < std::size(kHatchKinds); ++known)
    if (!kind.compareNoCase(kHatchKinds[known]))
      type = VxDbHatch::HatchPatternType(known);
  return m_settings->setHatchPattern(m_type, kFill, type, slash ? slash + 1 : text.c_str());
}

ErrorStatus VxDbSectionTypeSettings::intersectionFillHatchPatternType(VxDbHatch::HatchPatternType& value) const
{
  const wchar_t* name = nullptr;
  return m_settings ? m_settings->getHatchPattern(m_type, kFill, value, name) : Velt::InvalidInput;
}

ErrorStatus VxDbSectionTypeSettings::setIntersectionFillHatchPatternType(VxDbHatch::HatchPatternType value)
{
  VxDbHatch::HatchPatternType before = {};
  const wchar_t* name = nullptr;
  // The status is also the null check for the next line: without settings it is an error, and
  // m_settings is not used.
  const ErrorStatus status = m_settings ? m_settings->getHatchPattern(m_type, kFill, before, name) : Velt::InvalidInput;
  return status ? status : m_settings->setHatchPattern(m_type, kFill, value, name);
}

ErrorStatus VxDbSectionTypeSettings::intersectionFillHatchPatternName(const wchar_t*& value) const
{
  VxDbHatch::HatchPatternType type = {};
  return m_settings ? m_settings->getHatchPattern(m_type, kFill, type, value) : Velt::InvalidInput;
}

ErrorStatus VxDbSectionTypeSettings::setIntersectionFillHatchPatternName(const wchar_t* value)
{
  VxDbHatch::HatchPatternType type = {};
  const ErrorStatus status = intersectionFillHatchPatternType(type);
  return status ? status : m_settings->setHatchPattern(m_type, kFill, type, value);
}
