/*
 * Asks a history for removal before changes, because an empty list of changes alone would read as
 * an entity left as it was.
 */
#include "descent.h"

namespace kel {

std::vector<TopoDS_Shape> heirsOf(const Handle(BRepTools_History)& history, const TopoDS_Shape& entity)
{
  if (history.IsNull())
    return {entity};
  if (history->IsRemoved(entity))
    return {};
  const TopTools_ListOfShape& now = history->Modified(entity);
  return now.IsEmpty() ? std::vector<TopoDS_Shape>{entity} : std::vector<TopoDS_Shape>(now.begin(), now.end());
}

}  // namespace kel
