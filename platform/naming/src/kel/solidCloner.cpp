/*
 * Moves the names in a cloned body to the steps that `cloneOfStep` returns, unless `isRemapped` is
 * true for the steps found.
 */
#include "entityNames.h"

namespace PersSubentNaming {

void SolidCloner::remapStepIdsInClonedBody(BODY* body)
{
  std::vector<uint32_t> steps;
  KELInterface::getAllStepIdsFromBody(body, steps);
  if (isRemapped(steps))
    return;
  std::vector<ENTITY*> named = allEntities(body);
  // The body has a name too, but `allEntities` leaves it out.
  named.push_back(body);
  for (ENTITY* entity : named)
    if (ExplicitIds names = namesOf(entity); !names.empty())
    {
      for (ExplicitId& name : names)
        name.step = cloneOfStep(name.step);
      setNames(entity, names);
    }
}

}   // namespace PersSubentNaming
