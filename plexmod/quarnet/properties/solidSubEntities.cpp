/*
 * Gives the parts of a solid their colour, material and name by passing each request to the solid
 * that holds them. Faces and edges address the solid directly by their subentity id, and their
 * getters fall back if the part has no value of its own. A history step is instead opened through
 * AddressedStep, and a change to it is followed by a rebuild of the solid. That rebuild must wait
 * until the step is closed.
 */
#include "solidSubEntities.h"

#include "memberOverrules.h"
#include "solid/db3dSolid.h"
#include "stepProperty.h"

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS(VxDb3dSolidFaceSubEntity)
QUARNET_DEFINE_CLASS(VxDb3dSolidEdgeSubEntity)
QUARNET_DEFINE_CLASS(VxDb3dSolidVertexSubEntity)
QUARNET_DEFINE_CLASS(VxDb3dSolidHistoryNodeSubEntity)

namespace {

// True if the part has no such property of its own. Solids with a history report that by another status than those
// without.
bool meansNoOwnValue(ErrorStatus status)
{
  return status == Velt::NotApplicable || status == Velt::NoMapper;
}

}   // namespace

// --- faces and edges

ErrorStatus ColoredPartOfSolid::getColor(VxCmColor& color) const
{
  const auto* const solid = VxDb3dSolid::cast(entity());
  // WrongClass is not among the statuses that meansNoOwnValue accepts, so a part whose entity is
  // no solid reports the error instead of a fallback colour.
  const ErrorStatus status = solid ? solid->getSubentColor(subentId(), color) : Velt::WrongClass;
  return meansNoOwnValue(status) ? VxDbModelerGeometrySubEntity::getColor(color) : status;
}

ErrorStatus ColoredPartOfSolid::setColor(const VxCmColor& color)
{
  auto* const solid = VxDb3dSolid::cast(entity());
  return solid ? solid->setSubentColor(subentId(), color) : Velt::WrongClass;
}

ErrorStatus VxDb3dSolidFaceSubEntity::getMaterial(VxDbObjectId& id) const
{
  const auto* const solid = VxDb3dSolid::cast(entity());
  const ErrorStatus status = solid ? solid->getSubentMaterial(subentId(), id) : Velt::WrongClass;
  // Past this test the solid cannot be null: without one the status is WrongClass, which has just
  // been returned.
  if (!meansNoOwnValue(status))
    return status;
  id = solid->materialId();
  return Velt::Ok;
}

ErrorStatus VxDb3dSolidFaceSubEntity::setMaterial(const VxDbObjectId& id)
{
  auto* const solid = VxDb3dSolid::cast(entity());
  return solid ? solid->setSubentMaterial(subentId(), id) : Velt::WrongClass;
}

void VxDb3dSolidFaceSubEntity::makeMembers(VxRxMemberCollectionBuilder& builder, void*)
{
  using Face = VxDb3dSolidFaceSubEntity;
  addMember(builder, {L"Material", member<Face, &Face::getMaterial, &Face::setMaterial>, MemberUnit::none, 663, 7001,
                      L"3D Visualization", 0, nullptr, L"Material", L"/MaterialDictionaryId/Items", L"Name"});
}

// --- steps

ErrorStatus VxDb3dSolidHistoryNodeSubEntity::getColor(VxCmColor& color) const
{
  const AddressedStep step(this, VxDb::kForRead);
  // Without a solid, object() would be the part itself and status() would be Ok, so solid() has to
  // be tested as well.
  const auto* const node = step.solid() ? vxrxCast<VxDbShHistoryNode>(step.object()) : nullptr;
  if (node)
    color = node->color();
  return step.solid() ? step.status() : Velt::NotApplicable;
}

ErrorStatus VxDb3dSolidHistoryNodeSubEntity::setColor(const VxCmColor& color)
{
  VxDb3dSolid* solid = nullptr;
  {
    const AddressedStep step(this, VxDb::kForWrite);
    solid = step.solid();
    if (!solid)
      return Velt::NotApplicable;
    if (step.status())
      return step.status();
    // Leaving this block closes the step. Only the pointer to the solid is kept for the rebuild.
    vxrxCast<VxDbShHistoryNode>(step.object())->setColor(color);
  }
  return rebuildByHistory(*solid);
}

namespace {

ErrorStatus nameOfStep(const VxDb3dSolidHistoryNodeSubEntity& part, VxString& name)
{
  const AddressedStep step(&part, VxDb::kForRead);
  // Any failure to open the step becomes NotApplicable here, whereas getColor passes the status
  // on.
  if (!step.solid() || step.status())
    return Velt::NotApplicable;
  return VxRxResourceLoader::loadString(step.object(), textIdOfStep(*step.object()), 0, name);
}

}   // namespace

void VxDb3dSolidHistoryNodeSubEntity::makeMembers(VxRxMemberCollectionBuilder& builder, void*)
{
  overruleInherited(builder, L"LocalizedName", new ComputedText<VxDb3dSolidHistoryNodeSubEntity, nameOfStep>);
}
