// oneBody.h
//
// Reads the only body that an object stores in its data. If a damaged drawing contains anything else in its place, that is deleted,
// and the functions fail.
#pragma once

#include "kernel/kelOwner.h"

class VxDbDwgFiler;
class VxDbDxfFiler;

// `body` is null if the object has none. A failure is returned, but not reported to the filer.
Velt::ErrorStatus readOneBody(VxDbDwgFiler* filer, KelOwner<BODY>& body);
Velt::ErrorStatus readOneBody(VxDbDxfFiler* filer, KelOwner<BODY>& body);
