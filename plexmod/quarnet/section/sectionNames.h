// sectionNames.h
//
// The names of a drawing's sections as their manager looks them up: without regard to case, and with the next free number
// behind a name at hand, so that the thousandth section costs no more than the first. Sections that are erased keep their
// place here and have no say.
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
  void forgetNumbers() { m_freeNumbers.clear(); }   // some may be free again

  VxDbObjectId find(const VxString& name) const;   // null for a free name
  // The base, or "base (2)" and so on; a null or empty base means the usual one. SizeOutOfRange when all are taken.
  Velt::ErrorStatus getUnique(const wchar_t* baseName, VxString& name);

private:
  struct Less
  {
    bool operator()(const VxString& a, const VxString& b) const { return a.compareNoCase(b) < 0; }
  };
  std::multimap<VxString, VxDbObjectId, Less> m_sections;
  std::map<VxString, int, Less> m_freeNumbers;   // behind a name: all below are taken
};
