/*
 * Finds the part of an object that holds a body by a checked cast of its imp().
 */
#include "dbImpModelerGeometry.h"

VxDbImpModelerGeometry* VxDbImpModelerGeometry::getImpModelerGeometry(const VxDbObject* object)
{
  return object ? dynamic_cast<VxDbImpModelerGeometry*>(object->imp()) : nullptr;
}
