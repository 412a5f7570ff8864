// A drawing saved and read again, in either form of files. Answers the first failure.
#pragma once

#include "dbDatabase.h"

template<class... Release>
Velt::ErrorStatus throughFile(VxDbDatabase& drawing, const VxString& path, bool asText, VxDbDatabase& read,
                              Release... release)
{
  const Velt::ErrorStatus saved = asText ? drawing.saveDxf(path, release...) : drawing.saveDrawing(path, release...);
  return saved ? saved : asText ? read.readDxf(path) : read.readDrawing(path);
}
