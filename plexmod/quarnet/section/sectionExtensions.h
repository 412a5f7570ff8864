// sectionExtensions.h
//
// The protocol extension by which other modules query a section without knowing its class.
#pragma once

#include "dbExtensions.h"
#include "moduleClass.h"

// Returns the section plane as a coordinate system. Its origin is the first vertex, and its z axis is opposite to the
// viewing direction.
class SectionCoordinateSystemPE : public VxDbPlaneCoordinateSystemPE
{
  QUARNET_CLASS(SectionCoordinateSystemPE);
  Velt::ErrorStatus getPlaneCoordinateSystem(VxDbEntity* entity, VxGeMatrix3d& system) override;
};
