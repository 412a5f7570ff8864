// profileSurfaces.h
//
// Which surfaces keep the profiles that they were made from, and can build themselves again without an action: extruded,
// revolved, swept and lofted ones.
#pragma once

#include "rxClass.h"

inline bool isProfileSurface(const VxRxClass* cls)
{
  if (cls)
    for (const wchar_t* name :
         {L"VxDbExtrudedSurface", L"VxDbRevolvedSurface", L"VxDbSweptSurface", L"VxDbLoftedSurface"})
      if (const VxRxClass* known = vxrxFindVxRxClass(name); known && cls->isDerivedFrom(known))
        return true;
  return false;
}
