#include "bodyMerging.h"

#include "dbHeader.h"
#include "hostHelpers.h"
#include "kelAttribs.h"
#include "kelSolid.h"
#include "kelTopo.h"

using Velt::ErrorStatus;

CurrentLook::CurrentLook(const VxDbImpEntity& entity) : color(entity.color()), material(entity.materialId())
{
  if (const VxDbHeader* const header = databaseHeaderOf(&entity))
  {
    color = header->cecolor();
    material = header->cmaterial();
  }
}

void CurrentLook::giveTo(VxDbImpEntity& entity) const
{
  entity.setColor(color, false, nullptr);
  entity.setMaterial(material, false);
}

void keepLook(BODY* body, const VxDbImpEntity& entity, const CurrentLook& receiver)
{
  VxDbKel::addColor(body, entity.color(), receiver.color);
  VxDbKel::addMaterial(body, entity.materialId(), receiver.material);
}

KelOwner<BODY> copyWithLook(VxDbImpModelerGeometry& entity, const CurrentLook& receiver)
{
  KelOwner<BODY> copy = entity.copyBody();
  if (copy)
    keepLook(copy.get(), entity, receiver);
  return copy;
}

ErrorStatus intersectBodyCopies(const BODY* first, const BODY* second, KelOwner<BODY>& common)
{
  KelOwner<BODY> used = copyOf(first);
  common = copyOf(second);
  if (!VxModeler::VxApp::booleanBodies(VxDb::kBoolIntersect, inOut(used), inOut(common)))
    return Velt::Ok;
  common.reset();
  return Velt::KernelFailure;
}
