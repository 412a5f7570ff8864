// dbImpSectionManager.h
//
// The implementation of the section manager: a list of sections. In drawings of earlier releases, and in those with
// sections older than their manager, the list may be incomplete. It is then rebuilt after the drawing was read.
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
  SectionNames& names() const;   // names of the listed sections

  bool needsRebuild() const { return m_needsRebuild; }
  // Rebuilds the list from the sections of the drawing, in the order of their handles.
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
