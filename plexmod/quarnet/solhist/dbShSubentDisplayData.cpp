/*
 * Carries a colour, a material or a mapper between the attributes of a kernel part and the steps
 * of a history. Reading fills the public member of the property, and creating puts it into a new
 * step; the material and the mapper share one class of step, of which each sets only its own half.
 */
#include "dbShSubentDisplayData.h"

#include "body/faceStyles.h"
#include "dbStyle.h"
#include "kelAttribs.h"
#include "nodes/dbImpShSubentDisplay.h"

using Velt::ErrorStatus;

ErrorStatus VxDbShColorProperty::readFromEntity(const ENTITY* part, VxDbDatabase*, bool)
{
  return VxDbKel::getColor(part, color);
}

ErrorStatus VxDbShColorProperty::createDisplayNode(VxDbDatabase*, std::unique_ptr<VxDbShHistoryNode>& node) const
{
  auto step = std::make_unique<VxDbShSubentColor>();
  step->setColorValue(color);
  node = std::move(step);
  return Velt::Ok;
}

ErrorStatus VxDbShMaterialProperty::readFromEntity(const ENTITY* part, VxDbDatabase* drawing, bool alsoErased)
{
  VxDbHandle handle;
  const ErrorStatus status = VxDbKel::getMaterial(part, handle);
  // The part holds just a handle, which has to be looked up in the drawing. If it cannot be read,
  // material keeps its former value.
  return status ? status : findFaceStyle(drawing, VxDbMaterial::desc(), handle, alsoErased, material);
}

ErrorStatus VxDbShMaterialProperty::createDisplayNode(VxDbDatabase*, std::unique_ptr<VxDbShHistoryNode>& node) const
{
  auto step = std::make_unique<VxDbShSubentMaterial>();
  const ErrorStatus status = material.isNull() ? Velt::Ok : step->setMaterial(material);
  // Handed over even if setMaterial() failed, so callers have to go by the status, not by the
  // pointer.
  node = std::move(step);
  return status;
}

ErrorStatus VxDbShMaterialMapperProperty::readFromEntity(const ENTITY* part, VxDbDatabase*, bool)
{
  return VxDbKel::getMaterialMapper(part, mapper);
}

ErrorStatus VxDbShMaterialMapperProperty::createDisplayNode(VxDbDatabase* drawing,
                                                            std::unique_ptr<VxDbShHistoryNode>& node) const
{
  auto step = std::make_unique<VxDbShSubentMaterial>();
  const ErrorStatus status = step->imp()->setMapper(mapper, drawing);
  node = std::move(step);
  return status;
}
