// sectionReactorService.h
//
// Tells reactors when the user starts and ends dragging a grip of a section. It does not own the reactors.
#pragma once

#include "giGrip.h"
#include "quarnetApi.h"
#include "vxArray.h"

class QUARNET_API VxDbSectionReactorService
{
public:
  static VxDbSectionReactorService& instance();

  void addReactor(VxDbSectionReactor* reactor);   // once, however often it is added
  void removeReactor(VxDbSectionReactor* reactor);

  void fireEventToStartOperateGrip(VxDbGripData* grip, const VxDbObjectId& section) const;
  void fireEventToEndOperateGrip(VxDbGripData* grip, const VxDbObjectId& section) const;

private:
  using Event = void (VxDbSectionReactor::*)(VxDbGripData* grip, const VxDbObjectId& section);
  void tellAll(Event event, VxDbGripData* grip, const VxDbObjectId& section) const;

  VxArray<VxDbSectionReactor*> m_reactors;
};
