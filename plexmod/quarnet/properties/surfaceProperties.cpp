// The members that all surfaces have. No action of the module makes or trims surfaces yet: what tells of such actions says
// that there are none.

#include "assoc/actions/dbAssocTrimSurfaceActionBody.h"
#include "assocAction.h"
#include "dbExtensions.h"
#include "moduleProperty.h"
#include "rxQuery.h"
#include "surfaceNames.h"
#include "surfaces/dbPlaneSurface.h"
#include "valueTypes.h"

using Velt::ErrorStatus;

namespace {

constexpr const wchar_t *geometry = L"Geometry", *associativity = L"Surface Associativity", *trims = L"Trims";
using namespace MemberUnit;
using Surface = VxDbSurface;

// --- how it is drawn

ErrorStatus setWireframeType(Surface& surface, const Surface::WireframeType& type)
{
  return surface.isA() == vxrxFindVxRxClass(L"VxDbNurbSurface") ? surface.setWireframeType(type) : Velt::NotApplicable;
}

bool showsIsolines(const VxRxObject* object)
{
  const auto* const surface = vxrxCast<Surface>(object);
  return !surface || surface->getWireframeType() == Surface::kIsolines;
}

template<auto write>
ErrorStatus setDensity(Surface& surface, const Int16& density)
{
  constexpr int most = 200;
  return density >= 0 && density <= most ? std::invoke(write, surface, static_cast<UInt16>(density))
                                         : Velt::InvalidInput;
}

ErrorStatus typeName(const Surface& surface, VxString& name)
{
  constexpr int planar = 654;
  return vxrxCast<VxDbPlaneSurface>(&surface) ? VxRxResourceLoader::loadString(Surface::desc(), planar, 0, name)
                                              : Velt::Ok;
}

// --- the actions behind it

ErrorStatus creationActionType(const Surface& surface, int& type)
{
  type = 0;
  return surface.creationActionBodyId().isNull() ? Velt::Ok : Velt::InvalidInput;
}

ErrorStatus showsAssociativity(const Surface&, bool&)
{
  return Velt::NotApplicable;
}
ErrorStatus showAssociativity(Surface&, const bool&)
{
  return Velt::NotApplicable;
}

ErrorStatus maintainsAssociativity(const Surface& surface, MaintainAssociativityTypeEnum& maintains)
{
  maintains = kMaintainAssocNo;
  return surface.creationActionBodyId().isNull() ? Velt::Ok : Velt::NotApplicable;
}

ErrorStatus maintainAssociativity(Surface& surface, const MaintainAssociativityTypeEnum& maintain)
{
  return maintain == kMaintainAssocYes ? Velt::Ok : VxDbAssocAction::removeActionsControllingObject(surface.objectId());
}

// --- trims

bool isTrimmed(const Surface&)
{
  return false;
}
int trimCount(const Surface&)
{
  return 0;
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
    if (!vxrxCast<Surface>(object))
      return Velt::WrongClass;
    count = 0;
    return Velt::NotApplicable;
  }
  ErrorStatus subGetValue(const VxRxObject* object, int, VxRxValue&) const override
  {
    return vxrxCast<Surface>(object) ? Velt::OutOfRange : Velt::WrongClass;
  }
  ErrorStatus subSetValue(VxRxObject* object, int, const VxRxValue&) const override
  {
    return vxrxCast<Surface>(object) ? Velt::InvalidInput : Velt::WrongClass;   // no trim of this surface
  }
};

VxRxMember* trimCollection(const wchar_t* name)
{
  return new TrimCollection(name);
}

const MemberRow members[] = {
  {L"CreationActionBodyId", member<Surface, &Surface::creationActionBodyId>},
  {L"CreationActionBodyType", member<Surface, creationActionType>},
  {L"Perimeter", member<Surface, &Surface::getPerimeter>},
  {L"WireframeType", member<Surface, &Surface::getWireframeType, setWireframeType>, none, 794, 2678, geometry, 14},
  {L"VIsoLineDensity",
   memberWhere<showsIsolines, Surface, &Surface::vIsolineDensity, setDensity<&Surface::setVIsolineDensity>, Int16>,
   none, 667, 2676, geometry, 16, nullptr, L"VIsolineDensity"},
  {L"UIsoLineDensity",
   memberWhere<showsIsolines, Surface, &Surface::uIsolineDensity, setDensity<&Surface::setUIsolineDensity>, Int16>,
   none, 665, 2674, geometry, 15, nullptr, L"UIsolineDensity"},
  {L"ShowAssociativity", member<Surface, showsAssociativity, showAssociativity>, none, 797, 7178, associativity, 25},
  {L"TrimmedSurface", member<Surface, isTrimmed>, none, 937, 7224, trims, 8},
  {L"TrimmingEdges", member<Surface, trimCount>, none, 938, 7225, trims, 9},
  {L"TrimmingEdgesElements", trimCollection, none, 816, 0, trims, 10},
  {L"SurfaceTypeName", member<Surface, typeName>, none, 664, 2677, geometry, 0, viewerMarker},
  {L"MaintainAssociativity", member<Surface, maintainsAssociativity, maintainAssociativity>, none, 796, 7177,
   associativity, 24},
  {L"TrimmedArea", member<Surface, trimmedArea>},
  {L"Area", member<Surface, &Surface::getArea>, area},
};

}   // namespace

void VxDbSurface::makeMembers(VxRxMemberCollectionBuilder& builder, void*)
{
  overruleSurfaceNames(builder);
  addMembers(builder, members);
}
