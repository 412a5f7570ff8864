// The members that all surfaces have. The members of the actions that make surfaces are in surfaceActionProperties.cpp.

#include "assoc/actions/dbAssocTrimSurfaceActionBody.h"
#include "assocActionBody.h"
#include "dbOpen.h"
#include "hostHelpers.h"
#include "moduleProperty.h"
#include "surfaceKinds.h"
#include "valueTypes.h"

using Velt::ErrorStatus;

namespace {

constexpr const wchar_t *kGeometry = L"Geometry", *kAssociativity = L"Surface Associativity", *kTrims = L"Trims";
using namespace MemberUnit;
using Surface = VxDbSurface;

// --- how it is drawn

bool hasFixedWireframe(const VxRxObject* object)
{
  return object->isA() != vxrxFindVxRxClass(L"VxDbNurbSurface");
}

bool showsIsolines(const VxRxObject* object)
{
  const auto* const surface = vxrxCast<Surface>(object);
  return !surface || surface->getWireframeType() == Surface::kIsolines;
}

template<auto write>
ErrorStatus setDensity(Surface& surface, const Int16& density)
{
  constexpr int kMost = 200;
  return density >= 0 && density <= kMost ? std::invoke(write, surface, static_cast<UInt16>(density))
                                          : Velt::InvalidInput;
}

// --- the action that has made the surface, and its associativity

using OpenAction = VxDbObjectPointer<VxDbAssocSurfaceActionBody>;

ErrorStatus creationActionType(const Surface& surface, int& type)
{
  const VxDbObjectId action = surface.creationActionBodyId();
  type = creationActionTypeOf(action);
  return action.isNull() || OpenAction(action) ? Velt::Ok : Velt::InvalidInput;
}

ErrorStatus showsAssociativity(const Surface& surface, bool& shows)
{
  const OpenAction action(activeCreationActionBody(surface));
  if (!action || action->isSemiAssociative() || action->status() == VxDbAssocStatus::suppressed)
    return Velt::NotApplicable;
  shows = VxDbImpAssocActionBody::inputHighlighting(action->objectId(), true) != VxDbImpAssocActionBody::kNoInputs;
  return Velt::Ok;
}

ErrorStatus showAssociativity(Surface& surface, const bool& show)
{
  return VxDbImpAssocActionBody::setInputHighlighting(
    surface.objectId(), show ? VxDbImpAssocActionBody::kDirectInputs : VxDbImpAssocActionBody::kNoInputs, true);
}

ErrorStatus maintainsAssociativity(const Surface& surface, MaintainAssociativityTypeEnum& maintains)
{
  const VxDbObjectId id = activeCreationActionBody(surface);
  const OpenAction action(id);
  maintains = action && !action->isSemiAssociative() ? kMaintainAssocYes : kMaintainAssocNo;
  return id.isNull() || action ? Velt::Ok : Velt::NotApplicable;
}

ErrorStatus maintainAssociativity(Surface& surface, const MaintainAssociativityTypeEnum& maintain)
{
  return maintain == kMaintainAssocYes ? Velt::Ok : VxDbAssocAction::removeActionsControllingObject(surface.objectId());
}

// --- trims

using Trim = VxDbAssocTrimSurfaceActionBody;

ErrorStatus getTrims(const Surface& surface, VxArray<VxDbObjectId>& trims)
{
  VxArray<VxDbObjectId> edits;
  const ErrorStatus status = VxDbAssocActionBodyUtils::getModificationActionBodiesOnObject(&surface, edits);
  for (const VxDbObjectId& edit : edits)
    if (isObjectOfClass(edit, L"VxDbAssocTrimSurfaceActionBody"))
      trims.append(edit);
  return status;
}

ErrorStatus trimCount(const Surface& surface, int& count)
{
  VxArray<VxDbObjectId> trims;
  const ErrorStatus status = getTrims(surface, trims);
  count = trims.length();
  return status;
}
ErrorStatus isTrimmed(const Surface& surface, bool& trimmed)
{
  int count = 0;
  const ErrorStatus status = trimCount(surface, count);
  trimmed = count > 0;
  return status;
}
ErrorStatus trimmedArea(const Surface& surface, double& area)
{
  return getTrimmedArea(&surface, area);
}

struct TrimCollection : VxRxIndexedProperty
{
  explicit TrimCollection(const wchar_t* name)
    : VxRxIndexedProperty(name, VxRxValueType::Desc<VxDbSurfaceTrimEdgeElement>::value())
  {}

protected:
  ErrorStatus subTryGetCount(const VxRxObject* object, int& count) const override
  {
    const auto* const surface = vxrxCast<Surface>(object);
    if (!surface)
      return Velt::WrongClass;
    const ErrorStatus status = trimCount(*surface, count);
    return status || count ? status : Velt::NotApplicable;
  }

  ErrorStatus subGetValue(const VxRxObject* object, int index, VxRxValue& value) const override
  {
    const auto* const surface = vxrxCast<Surface>(object);
    if (!surface)
      return Velt::WrongClass;
    VxArray<VxDbObjectId> trims;
    if (const ErrorStatus status = getTrims(*surface, trims))
      return status;
    if (index < 0 || index >= trims.length())
      return Velt::OutOfRange;
    const VxDbObjectPointer<Trim> trim(trims[index]);
    if (!trim)
      return Velt::InvalidInput;
    if (trim->status() == VxDbAssocStatus::suppressed)
      return Velt::NotApplicable;
    value = VxDbSurfaceTrimEdgeElement{trims[index], trim->isSemiAssociative() ? kMaintainAssocNo : kMaintainAssocYes};
    return Velt::Ok;
  }

  // The trim is identified by the object id in `value`, not by the index. A trim that is no longer associative cannot be made
  // associative again.
  ErrorStatus subSetValue(VxRxObject* object, int, const VxRxValue& value) const override
  {
    const auto* const surface = vxrxCast<Surface>(object);
    if (!surface)
      return Velt::WrongClass;
    const auto* const element = rxvalue_cast<VxDbSurfaceTrimEdgeElement>(&value);
    VxArray<VxDbObjectId> trims;
    if (!element || getTrims(*surface, trims) || !trims.contains(element->objectId))
      return Velt::InvalidInput;
    const bool becomesPermanent = element->associativity != kMaintainAssocYes;
    const VxDbObjectPointer<Trim> trim(element->objectId, becomesPermanent ? VxDb::kForWrite : VxDb::kForRead);
    if (!trim)
      return Velt::InvalidInput;
    if (becomesPermanent)
      return trim->makeTrimPermanent();
    return trim->status() == VxDbAssocStatus::suppressed ? Velt::NotApplicable : Velt::Ok;
  }
};

VxRxMember* trimCollection(const wchar_t* name)
{
  return new TrimCollection(name);
}

const MemberRow kMembers[] = {
  {L"CreationActionBodyId", member<Surface, &Surface::creationActionBodyId>},
  {L"CreationActionBodyType", member<Surface, creationActionType>},
  {L"Perimeter", member<Surface, &Surface::getPerimeter>},
  {L"WireframeType", memberUnless<hasFixedWireframe, Surface, &Surface::getWireframeType, &Surface::setWireframeType>,
   none, 794, 2678, kGeometry, 14},
  {L"VIsoLineDensity",
   memberWhere<showsIsolines, Surface, &Surface::vIsolineDensity, setDensity<&Surface::setVIsolineDensity>, Int16>,
   none, 667, 2676, kGeometry, 16, nullptr, L"VIsolineDensity"},
  {L"UIsoLineDensity",
   memberWhere<showsIsolines, Surface, &Surface::uIsolineDensity, setDensity<&Surface::setUIsolineDensity>, Int16>,
   none, 665, 2674, kGeometry, 15, nullptr, L"UIsolineDensity"},
  {L"ShowAssociativity", member<Surface, showsAssociativity, showAssociativity>, none, 797, 7178, kAssociativity, 25},
  {L"TrimmedSurface", member<Surface, isTrimmed>, none, 937, 7224, kTrims, 8},
  {L"TrimmingEdges", member<Surface, trimCount>, none, 938, 7225, kTrims, 9},
  {L"TrimmingEdgesElements", trimCollection, none, 816, 0, kTrims, 10},
  {L"SurfaceTypeName", member<Surface, surfaceTypeName>, none, 664, 2677, kGeometry, 0, viewerMarker},
  {L"MaintainAssociativity", member<Surface, maintainsAssociativity, maintainAssociativity>, none, 796, 7177,
   kAssociativity, 24},
  {L"TrimmedArea", member<Surface, trimmedArea>},
  {L"Area", member<Surface, &Surface::getArea>, area},
};

}   // namespace

void VxDbSurface::makeMembers(VxRxMemberCollectionBuilder& builder, void*)
{
  overruleSurfaceNames(builder);
  addMembers(builder, kMembers);
}
