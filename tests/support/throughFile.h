// Saves a drawing, as text (DXF) or binary, and reads it into another. Returns the first failure.
#pragma once

#include "dbDatabase.h"

template<class... Release>
Velt::ErrorStatus throughFile(VxDbDatabase& drawing, const VxString& path, bool asText, VxDbDatabase& read,
                              Release... release)
{
  const Velt::ErrorStatus saved = asText ? drawing.saveDxf(path, release...) : drawing.saveDrawing(path, release...);
  return saved ? saved : asText ? read.readDxf(path) : read.readDrawing(path);
}
