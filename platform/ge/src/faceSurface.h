// faceSurface.h
//
// The engine's surface that a VxGeFaceSurface holds. Copies share it, so it is never changed.
#pragma once

#include <Geom_Surface.hxx>

#include "geEntities.h"

struct VxGeFaceSurface::Shape
{
  Handle(Geom_Surface) surface;
};
