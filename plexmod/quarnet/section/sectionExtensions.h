// sectionExtensions.h
//
// What other modules ask of sections without knowing the class.
#pragma once

#include "dbExtensions.h"
#include "moduleClass.h"

// Returns the section plane as a coordinate system. Its origin is the first vertex, and the section looks against its z
// axis.
class SectionCoordinateSystemPE : public VxDbPlaneCoordinateSystemPE
{
  QUARNET_CLASS(SectionCoordinateSystemPE);
  Velt::ErrorStatus getPlaneCoordinateSystem(VxDbEntity* entity, VxGeMatrix3d& system) override;
};
