/*
 * Appends the class of the step that an object addresses to the facets; without a solid or on a
 * failed status it adds nothing.
 */
#include "dbShFacetProvider.h"

#include "stepProperty.h"

void VxDbShFacetProvider::getFacets(const VxRxObject* object, const VxRxMemberQueryContext*,
                                    VxArray<VxRxClass*>& facets)
{
  const AddressedStep step(object, VxDb::kForRead);
  if (step.solid() && !step.status())
    facets.append(step.object()->isA());
}
