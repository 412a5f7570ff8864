// dbHyperlink.h
//
// Links from entities to documents elsewhere. An entity keeps them in its extended data, where any application can put
// them: under kApplication, for each link three texts (1000): the address, a description, and a place within the
// document. The last two may be empty.
#pragma once

#include "vxString.h"

#include <vector>

// One link, which never changes. Equal links are one object and live as long as the process, so a link may be kept
// after its entity is closed.
class VxDbHyperlink
{
public:
  static constexpr const wchar_t* kApplication = L"VX_HYPERLINKS";

  static VxDbHyperlink* get(const wchar_t* name, const wchar_t* description, const wchar_t* subLocation);

  const wchar_t* name() const { return m_name; }
  const wchar_t* description() const { return m_description; }
  const wchar_t* subLocation() const { return m_subLocation; }

private:
  VxDbHyperlink(const wchar_t* name, const wchar_t* description, const wchar_t* subLocation)
    : m_name(name), m_description(description), m_subLocation(subLocation)
  {}

  VxString m_name, m_description, m_subLocation;
};

// The links of an entity. The caller of getHyperlinkCollection deletes it.
class VxDbHyperlinkCollection
{
public:
  explicit VxDbHyperlinkCollection(std::vector<VxDbHyperlink*> items = {}) : m_items(std::move(items)) {}

  int count() const { return int(m_items.size()); }
  VxDbHyperlink* item(int index) const { return index >= 0 && index < count() ? m_items[size_t(index)] : nullptr; }

private:
  std::vector<VxDbHyperlink*> m_items;
};
