// liveSection.h
//
// The one section of a drawing that cuts what is shown while it is switched on. No drawing has sections yet.
#pragma once

class VxDbDatabase;

inline bool hasLiveSection(const VxDbDatabase*)
{
  return false;
}
