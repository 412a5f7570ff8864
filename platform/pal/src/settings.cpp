/*
 * Keeps two sets of settings, profile and product, each read once from the file that an
 * environment variable names. A set maps section paths to keys and values. Containers are views of
 * one section, and set changes the maps in memory without writing the files.
 */
#include "vxSystem.h"
#include "vxText.h"

#include <cerrno>
#include <cstdlib>
#include <cwchar>
#include <fstream>

using PAL::Settings::Scope;
using Sections = std::map<VxString, std::map<VxString, VxString>>;

static Sections readSettings(const char* variable)
{
  Sections sections;
  VxString section;
  sections[section];   // the root is always there
  const char* name = std::getenv(variable);
  // A file that cannot be opened leaves just the root section.
  std::ifstream file(name ? name : "");
  for (std::string bytes; std::getline(file, bytes);)
  {
    const VxString line = vxFromUtf8(bytes.c_str()).trim();
    const int length = line.length();
    // An empty line fails the first test, so the index length - 1 is not used for it.
    if (line[0] == L'[' && line[length - 1] == L']')
    {
      section = VxString(line.c_str() + 1, length - 2).trim();
      // Makes a section exist even if no keys follow; a repeated heading continues the earlier
      // section.
      sections[section];
    }
    else if (const wchar_t* equals = std::wcschr(line, L'='); equals && line[0] != L'#' && line[0] != L';')
      sections[section][line.left(static_cast<int>(equals - line)).trim()] = VxString(equals + 1).trim();
  }
  return sections;
}

static Sections& settings(Scope scope)
{
  static Sections& profile = *new Sections(readSettings("VX_PROFILE_SETTINGS"));
  static Sections& product = *new Sections(readSettings("VX_PRODUCT_SETTINGS"));
  return scope == Scope::profile ? profile : product;
}

// The pointer refers into the map and ends with the entry, for instance when set removes the key.
const VxString* PAL::Settings::Container::find(const wchar_t* key) const
{
  if (!m_values)
    return nullptr;
  const auto found = m_values->find(key);
  return found == m_values->end() ? nullptr : &found->second;
}

VxString PAL::Settings::Container::getString(const wchar_t* key, const wchar_t* otherwise) const
{
  const VxString* value = find(key);
  return value ? *value : VxString(otherwise);
}

UInt32 PAL::Settings::Container::getUInt32(const wchar_t* key, UInt32 otherwise) const
{
  const VxString* value = find(key);
  // Demands a leading digit, because wcstoull would also accept blanks and signs.
  if (!value || !((*value)[0] >= L'0' && (*value)[0] <= L'9'))
    return otherwise;
  const bool hexadecimal = value->left(2).compareNoCase(L"0x") == 0;
  wchar_t* end = nullptr;
  const unsigned long long number = std::wcstoull(*value, &end, hexadecimal ? 16 : 10);
  // The whole value must be a number in range: "0x1F" gives 31, while "12 mm" and 4294967296 give
  // the fallback.
  return *end || number > UINT32_MAX ? otherwise : static_cast<UInt32>(number);
}

PAL::Settings::Container PAL::Settings::container(Scope scope, const wchar_t* path)
{
  const Sections& sections = settings(scope);
  const auto found = sections.find(path);
  Container container;
  // Stays valid when other sections are added, because a map does not move its elements.
  if (found != sections.end())
    container.m_values = &found->second;
  return container;
}

void PAL::Settings::visitProduct(const wchar_t* path, const std::function<bool(const Container&)>& visitor)
{
  // The visitor runs once, even for a missing section, and its result is not used.
  visitor(product(path));
}

void PAL::Settings::set(Scope scope, const wchar_t* path, const wchar_t* key, const wchar_t* value)
{
  // Creates a missing section, also when the call is meant to remove a key.
  auto& section = settings(scope)[path];
  if (value)
    section[key] = value;
  else
    section.erase(key);
}
