// faceSurface.h
//
// What stands behind a VxGeFaceSurface: the engine's surface, shared and never changed.
#pragma once

#include <Geom_Surface.hxx>

#include "geEntities.h"

struct VxGeFaceSurface::Shape
{
  Handle(Geom_Surface) surface;
};
