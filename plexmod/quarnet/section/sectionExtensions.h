// sectionExtensions.h
//
// What other modules ask of sections without knowing the class.
#pragma once

#include "dbExtensions.h"
#include "moduleClass.h"

// The section's plane as a coordinate system: it starts at the first vertex, and one looks at it against the z axis.
class SectionCoordinateSystemPE : public VxDbPlaneCoordinateSystemPE
{
  QUARNET_CLASS(SectionCoordinateSystemPE);
  Velt::ErrorStatus getPlaneCoordinateSystem(VxDbEntity* entity, VxGeMatrix3d& system) override;
};
