// sectionNames.h
//
// The names of a drawing's sections, in which their manager finds them without regard to case. It also keeps the next free number
// behind each name, so that naming the thousandth section takes no longer than naming the first. Erased sections stay in the list,
// but are ignored.
#pragma once

#include "dbTypes.h"
#include "veltStatus.h"
#include "vxString.h"

#include <map>

class SectionNames
{
public:
  void add(const VxString& name, const VxDbObjectId& section) { m_sections.emplace(name, section); }
  void remove(const VxString& name, const VxDbObjectId& section);
  void forgetNumbers() { m_freeNumbers.clear(); }   // numbers may be free again after a section was erased or renamed

  VxDbObjectId find(const VxString& name) const;   // null if the name is not used
  // Returns the base, or "base (2)" and so on. Null or an empty base means the usual one. SizeOutOfRange if all numbers are in use.
  Velt::ErrorStatus getUnique(const wchar_t* baseName, VxString& name);

private:
  struct Less
  {
    bool operator()(const VxString& a, const VxString& b) const { return a.compareNoCase(b) < 0; }
  };
  std::multimap<VxString, VxDbObjectId, Less> m_sections;
  std::map<VxString, int, Less> m_freeNumbers;   // next free number for each name
};
