// Base class of tests with surfaces and curves in the working drawing.
#pragma once

#include "surfaceShapes.h"

#include "dbCurves.h"

class SurfacesFromSurfaces : public InWorkingDrawing
{
protected:
  template<class Entity>
  VxDbObjectId add(std::unique_ptr<Entity> entity)
  {
    return post(drawing(), entity.release());
  }
  VxDbObjectId addCircle(const VxGePoint3d& center, double radius)
  {
    return add(std::make_unique<VxDbCircle>(center, VxGeVector3d::kZAxis, radius));
  }
};
