// dbImpAssocExtrudedSurfaceActionBody.h
//
// The working half of the action behind an extruded surface.
#pragma once

#include "assoc/dbImpAssocLegacySurfaceActionBody.h"
#include "dbAssocExtrudedSurfaceActionBody.h"

class VxDbImpAssocExtrudedSurfaceActionBody : public VxDbImpAssocLegacySurfaceActionBody
{
public:
  using VxDbImpAssocLegacySurfaceActionBody::VxDbImpAssocLegacySurfaceActionBody;

  Velt::ErrorStatus setSurfaceAndInputPath(const VxDbObjectId& surface, const VxDbPathRef& profile);
  Velt::ErrorStatus getBoundaryEntitiesFromSurface(VxArray<VxDbEntity*>& entities) override;

protected:
  std::optional<Velt::ErrorStatus> rebuild() override;
  void listFields(VxDbFields& fields) override;
};
