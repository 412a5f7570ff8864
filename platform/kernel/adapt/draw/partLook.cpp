/*
 * Reads a part's own colour, mapper, material and visual style from its attributes. What it lacks
 * keeps the default of PartLook; material and style are stored as handles and need a database to
 * become ids.
 */
#include "partLook.h"

#include "kelAttribs.h"

#include "dbDatabase.h"

namespace kel {

PartLook lookOf(const ENTITY& part, VxDbDatabase* database)
{
  PartLook look;
  if (VxCmEntityColor color; VxDbKel::getColor(&part, color) == Velt::Ok)
    look.color = color;
  if (VxGiMapper mapper; VxDbKel::getMaterialMapper(&part, mapper) == Velt::Ok)
    look.mapper = mapper;
  VxDbHandle handle;
  if (database && VxDbKel::getMaterial(&part, handle) == Velt::Ok)
    database->getVxDbObjectId(look.material, false, handle);
  if (database && VxDbKel::getVisualStyle(&part, handle) == Velt::Ok)
    database->getVxDbObjectId(look.visualStyle, false, handle);
  return look;
}

}   // namespace kel
