/*
 * Looks up the resource text for a continuity value and lists a surface given by its id.
 */
#include "surfaceListing.h"

#include "dbOpen.h"
#include "hostHelpers.h"
#include "surfaces/dbImpSurface.h"

VxString continuityText(int continuity)
{
  constexpr int kFirstText = 15746, kCount = 3;
  // Continuity 2 loads string 15748.
  return continuity >= 0 && continuity < kCount ? loadResourceString(kFirstText + continuity) : VxString();
}

bool listResultingSurface(const VxDbObjectId& id)
{
  const VxDbObjectPointer<VxDbSurface> surface(id);
  if (surface)
    surface->imp()->listSurfaceCommon();
  return bool(surface);
}
