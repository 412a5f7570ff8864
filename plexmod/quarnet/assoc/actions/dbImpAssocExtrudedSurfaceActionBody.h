// dbImpAssocExtrudedSurfaceActionBody.h
//
// The implementation class of the action behind an extruded surface.
#pragma once

#include "assoc/dbImpAssocLegacySurfaceActionBody.h"
#include "dbAssocExtrudedSurfaceActionBody.h"
#include "surfaces/fromProfiles/profileGrips.h"

// Ties one surface to one profile path, and overrides the base's calls for rebuilding, listing
// fields and grips. The grip records are a member of this body, so they last beyond a single grip
// call.
class VxDbImpAssocExtrudedSurfaceActionBody : public VxDbImpAssocLegacySurfaceActionBody
{
public:
  using VxDbImpAssocLegacySurfaceActionBody::VxDbImpAssocLegacySurfaceActionBody;

  Velt::ErrorStatus setSurfaceAndInputPath(const VxDbObjectId& surface, const VxDbPathRef& profile);
  Velt::ErrorStatus getBoundaryEntitiesFromSurface(VxArray<VxDbEntity*>& entities) override;

  // Returns the grips of the surface.
  using VxDbImpAssocLegacySurfaceActionBody::getGripPoints;
  // Without the using declaration above, this override would hide the base's other overloads of
  // getGripPoints.
  Velt::ErrorStatus getGripPoints(VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                  const VxGeVector3d& viewDir, int flags) override;
  void gripStatus(VxDb::GripStat status) override;

protected:
  std::optional<Velt::ErrorStatus> rebuild() override;
  void listFields(VxDbFields& fields) override;

private:
  GripRecords m_grips;
};
