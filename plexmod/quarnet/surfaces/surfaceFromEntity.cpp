// What other entities are as surfaces.

#include "dbImpSurface.h"

using Velt::ErrorStatus;

// There is no way from an entity to a surface yet.
ErrorStatus VxDbImpSurface::createFrom(const VxDbEntity*, VxDbSurface*& surface)
{
  surface = nullptr;
  return Velt::KernelFailure;
}
