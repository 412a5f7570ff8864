/*
 * Collects the attributes stored on one face, edge or vertex into a single record. An attribute
 * that the part lacks stays empty or null, and material and style are looked up only when a
 * database is given.
 */
#include "partAppearance.h"

#include "kelAttribs.h"

#include "dbDatabase.h"

namespace kel {

PartAppearance appearanceOf(const ENTITY& part, VxDbDatabase* database)
{
  PartAppearance appearance;
  if (VxCmEntityColor color; VxDbKel::getColor(&part, color) == Velt::Ok)
    appearance.color = color;
  if (VxGiMapper mapper; VxDbKel::getMaterialMapper(&part, mapper) == Velt::Ok)
    appearance.mapper = mapper;
  VxDbHandle handle;
  if (database && VxDbKel::getMaterial(&part, handle) == Velt::Ok)
    database->getVxDbObjectId(appearance.material, false, handle);
  if (database && VxDbKel::getVisualStyle(&part, handle) == Velt::Ok)
    database->getVxDbObjectId(appearance.visualStyle, false, handle);
  return appearance;
}

}   // namespace kel
