// dbSectionGripMenuContext.h
//
// The menu at the grip of a section, in which users select one of four kinds of section.
#pragma once

#include "dbTypes.h"
#include "giInteract.h"
#include "moduleClass.h"

class QUARNET_API VxDbSectionGripMenuContext : public VxDbGripMenuContext
{
  QUARNET_CLASS(VxDbSectionGripMenuContext);

public:
  enum State : Int32 { kPlane = 1, kSlice = 2, kBoundary = 4, kVolume = 8 };

  explicit VxDbSectionGripMenuContext(const VxDbObjectId& section) : m_section(section) {}
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  VxDbObjectId sectionId() const { return m_section; }
  State state() const;   // the present one, or the last known one if the section cannot be opened
  // The user is asked before the jogs of a line are lost.
  Velt::ErrorStatus setState(State state);

private:
  VxDbObjectId m_section;
  mutable State m_state = kBoundary;
};
