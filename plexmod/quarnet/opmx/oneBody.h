// oneBody.h
//
// The one body that an object has, among its data: read back whole, or not at all. Anything else that a damaged drawing may
// hold in its place is refused and deleted.
#pragma once

#include "kernel/kelOwner.h"

class VxDbDwgFiler;
class VxDbDxfFiler;

// Null for an object without a body. The filer keeps its own status.
Velt::ErrorStatus readOneBody(VxDbDwgFiler* filer, KelOwner<BODY>& body);
Velt::ErrorStatus readOneBody(VxDbDxfFiler* filer, KelOwner<BODY>& body);
