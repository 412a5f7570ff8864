#include "surfaceListing.h"

#include "dbOpen.h"
#include "hostHelpers.h"
#include "surfaces/dbImpSurface.h"

VxString continuityText(int continuity)
{
  constexpr int firstText = 15746, count = 3;
  return continuity >= 0 && continuity < count ? loadResourceString(firstText + continuity) : VxString();
}

bool listResultingSurface(const VxDbObjectId& id)
{
  const VxDbObjectPointer<VxDbSurface> surface(id);
  if (surface)
    surface->imp()->listSurfaceCommon();
  return bool(surface);
}
