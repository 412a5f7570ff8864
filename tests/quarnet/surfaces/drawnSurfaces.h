// Surfaces and curves in the working drawing.
#pragma once

#include "surfaceShapes.h"

#include "dbCurves.h"

#include <optional>

class SurfacesFromSurfaces : public DrawnSolids
{
protected:
  void TearDown() override
  {
    m_working.reset();
    DrawnSolids::TearDown();
  }
  template<class Entity>
  VxDbObjectId add(std::unique_ptr<Entity> entity)
  {
    return post(m_working->drawing, entity.release());
  }
  VxDbObjectId addCircle(const VxGePoint3d& center, double radius)
  {
    return add(std::make_unique<VxDbCircle>(center, VxGeVector3d::kZAxis, radius));
  }
  VxDbDatabase& drawing() { return m_working->drawing; }

private:
  std::optional<WorkingDrawing> m_working{std::in_place};
};

template<class T>
VxArray<T> listOf(std::initializer_list<T> values)
{
  VxArray<T> list;
  for (const T& value : values)
    list.append(value);
  return list;
}
