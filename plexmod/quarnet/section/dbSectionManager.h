// dbSectionManager.h
//
// The section manager of a drawing. It lists the sections in the order in which they were added, keeps their names
// unique, and makes sure that at most one of them is live. It is stored in the drawing's named-objects dictionary, and
// VxDbDatabase::getSectionManager returns it.
//
// Names are compared without regard to case.
#pragma once

#include "dbObject.h"
#include "moduleClass.h"

class VxDbIdMapping;
class VxDbImpSectionManager;
class VxDbSection;
class VxDbSectionManagerIterator;

class QUARNET_API VxDbSectionManager : public VxDbObject
{
  QUARNET_CLASS_WITH_IMP(VxDbSectionManager, VxDbObject, VxDbImpSectionManager)
  QUARNET_CLASS_ID(0x751064c2, 0xc7e5, 0x4999, {0xa3, 0x32, 0x35, 0x29, 0xac, 0xa8, 0x39, 0x69})
public:
  Velt::ErrorStatus getSection(const wchar_t* name, VxDbObjectId& id) const;
  Velt::ErrorStatus getSection(const wchar_t* name, VxDbSection*& section, VxDb::OpenMode mode) const;
  Velt::ErrorStatus getLiveSection(VxDbObjectId& id) const;   // Velt::NotFound if there is none
  Velt::ErrorStatus getLiveSection(VxDbSection*& section, VxDb::OpenMode mode) const;
  int numSections() const;
  Velt::ErrorStatus newIterator(VxDbSectionManagerIterator*& iterator) const;   // the caller deletes it
  // "Section", "Section (2)" and so on. Null or an empty base means the usual one. SizeOutOfRange if all numbers are in
  // use.
  Velt::ErrorStatus getUniqueSectionName(const wchar_t* baseName, VxString& name) const;

  // --- for the module

  // Names the section and adds it to the list. If another section has the name, a number is appended or, without
  // makeUnique, the name is refused.
  Velt::ErrorStatus addSection(VxDbSection* section, const wchar_t* name, bool makeUnique, bool addToList);
  Velt::ErrorStatus registerSection(VxDbSection* section);   // does nothing if the section is listed already
  Velt::ErrorStatus setLiveSection(VxDbSection* section, bool enable);
  Velt::ErrorStatus sectionsCloned(const VxDbIdMapping& mapping);
};

// Iterates over the sections that existed when it was created, without those that have been erased since.
class QUARNET_API VxDbSectionManagerIterator
{
public:
  explicit VxDbSectionManagerIterator(const VxDbSectionManager* manager);

  void start();
  void step();
  bool done() const { return m_next >= m_sections.length(); }
  Velt::ErrorStatus getSection(VxDbObjectId& id) const;
  Velt::ErrorStatus getSection(VxDbSection*& section, VxDb::OpenMode mode) const;

private:
  void skipErased();

  VxDbObjectIdArray m_sections;
  int m_next = 0;
};
