// dbImpSectionManager.h
//
// The list behind a section manager. Drawings of earlier releases, and those whose manager came into being after their
// sections, have a list that is not trusted: it is made anew from the drawing after reading.
#pragma once

#include "dbImpFieldsObject.h"
#include "dbSectionManager.h"
#include "sectionNames.h"

class VxDbImpSectionManager : public VxDbImpFieldsObject
{
public:
  using VxDbImpFieldsObject::VxDbImpFieldsObject;

  VxDbSectionManager* self() const { return static_cast<VxDbSectionManager*>(VxDbImpObject::self()); }

  VxDbObjectIdArray sections() const;   // without erased ones
  bool contains(const VxDbObjectId& section) const { return m_sections.contains(section); }
  void append(const VxDbObjectId& section);
  void removeErased();
  SectionNames& names() const;   // of the sections that are listed

  bool needsRebuild() const { return m_needsRebuild; }
  // Lists the sections that the drawing has, by their handles.
  void rebuild();

  Velt::ErrorStatus applyPartialUndo(VxDbDwgFiler* filer, VxRxClass* recordClass) override;

protected:
  void listFields(VxDbFields& fields) override;

private:
  // Writes an undo record: the section was appended to the list, or removed from its end.
  void recordLast(bool isAppended, const VxDbObjectId& section);

  VxDbObjectIdArray m_sections;
  bool m_needsRebuild = true;
  mutable SectionNames m_names;
  mutable UInt32 m_namesAsOf = 0;   // value of VxDbImpSection::nameReadCount at the last listing; 0: outdated
};
