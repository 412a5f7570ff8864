// The members of solids, regions and bodies. The dimensions of a solid are members of the step that has made it
// (stepProperties.cpp).

#include "assoc/actions/dbAssocTrimSurfaceActionBody.h"
#include "body/dbBody.h"
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbExtensions.h"
#include "dbHeader.h"
#include "region/dbRegion.h"
#include "rxQuery.h"
#include "solhist/dbShHistory.h"
#include "solhist/nodes/dbImpShFromProfile.h"
#include "solhist/nodes/dbShBrep.h"
#include "solhist/nodes/dbShLoft.h"
#include "solid/dbImp3dSolid.h"
#include "stepProperty.h"
#include "surfaceKinds.h"

using Velt::ErrorStatus;

namespace {

constexpr const wchar_t *kGeometry = L"Geometry", *kSolidHistory = L"Solid History";
using namespace MemberUnit;

using Solid = VxDb3dSolid;
using Region = VxDbRegion;
using Body = VxDbBody;

// --- settings of the history

// `editable` is true if the solid has a history, and the drawing leaves it to each solid whether to show it.
ErrorStatus showHistoryEditable(const Solid& solid, bool& editable)
{
  const VxDbDatabase* const drawing = solid.database();
  if (!drawing)
    return Velt::NotApplicable;
  enum { Never, AsTheSolidSays, Always };
  VxDbObjectId history;
  solid.imp()->getHistoryId(history);
  editable = !history.isNull() && drawing->showHist() == AsTheSolidSays;
  return Velt::Ok;
}

bool historyShown(const Solid& solid)
{
  return solid.imp()->historyShown();
}

// False for a solid outside a drawing.
bool isShowHistoryFixed(const VxRxObject* object)
{
  const Solid* const solid = Solid::cast(object);
  bool editable = true;
  return solid && !showHistoryEditable(*solid, editable) && !editable;
}

// True if the history begins with a single primitive.
bool isPrimitive(const Solid& solid)
{
  const OpenedHistory history(solid.imp()->historyLink(), VxDb::kForRead);
  return history && history->showEntityLevelGrips();
}
bool isPrimitiveSolid(const VxRxObject* object)
{
  const Solid* const solid = Solid::cast(object);
  return solid && isPrimitive(*solid);
}

// Without recording, the steps of a longer history would no longer be updated, so the history is deleted. That of a
// single primitive is kept, and its dimensions can still be changed.
ErrorStatus recordHistory(Solid& solid, const bool& record)
{
  const ErrorStatus status = solid.setRecordHistory(record);
  return status || record || isPrimitive(solid) ? status : solid.imp()->purgeHistoryGraph();
}

// --- solids made of one primitive

ErrorStatus solidType(const Solid& solid, VxString& type)
{
  const AddressedStep step(&solid, VxDb::kForRead);
  if (step.status())
    return step.status();
  const auto* const loft = vxrxCast<VxDbShLoft>(step.object());
  const bool isAsItCame = vxrxCast<VxDbShBrep>(step.object()) != nullptr;
  const int text = isAsItCame ? 0
                   : loft
                     ? textIdOfLoft(loft->numCrossSections(), loft->numGuideCurves(), loft->getPathEntity() != nullptr)
                     : textIdOfStep(*step.object());
  return text ? VxRxResourceLoader::loadString(Solid::desc(), text, 0, type) : Velt::Ok;
}

// Returns the primitive that the solid is made of. Null if its position is that of its profile.
VxDbImpShPrimitive* placedPrimitive(const AddressedStep& step)
{
  const auto* const primitive = vxrxCast<VxDbShPrimitive>(step.object());
  return primitive && !dynamic_cast<VxDbImpShProfileStep*>(primitive->imp()) ? primitive->imp() : nullptr;
}

ErrorStatus solidPosition(const Solid& solid, VxGePoint3d& position)
{
  const AddressedStep step(&solid, VxDb::kForRead);
  if (step.status())
    return step.status();
  const VxDbImpShPrimitive* const primitive = placedPrimitive(step);
  if (!primitive)
    return Velt::NotApplicable;
  vxdbWcs2Ucs(primitive->basePoint(), position, false);
  return Velt::Ok;
}

ErrorStatus moveSolid(Solid& solid, const VxGePoint3d& position)
{
  {
    const AddressedStep step(&solid, VxDb::kForWrite);
    if (step.status())
      return step.status();
    VxDbImpShPrimitive* const primitive = placedPrimitive(step);
    if (!primitive)
      return Velt::NotApplicable;
    VxGePoint3d target;
    vxdbUcs2Wcs(position, target, false);
    const VxGeMatrix3d move = VxGeMatrix3d::translation(target - primitive->basePoint());
    if (const ErrorStatus status = primitive->transformBy(move))
      return status;
  }
  return rebuildByHistory(solid);
}

const MemberRow kSolidMembers[] = {
  {L"Area", member<Solid, &Solid::getArea>, area},
  {L"IsNull", member<Solid, &Solid::isNull>},
  {L"NumChanges", member<Solid, &Solid::numChanges, nullptr, int>},
  {L"ShowHistoryEditable", member<Solid, showHistoryEditable>},
  {L"ShowHistory", memberUnless<isShowHistoryFixed, Solid, historyShown, &Solid::setShowHistory>, none, 657, 6065,
   kSolidHistory, 85},
  {L"RecordHistory", member<Solid, &Solid::recordHistory, recordHistory>, none, 1254, 6063, kSolidHistory, 80, nullptr,
   L"History"},
  {L"IsPrimitive", member<Solid, isPrimitive>},
  {L"SolidType", memberWhere<isPrimitiveSolid, Solid, solidType>, none, 640, 6061, kGeometry, 0, viewerMarker},
  {L"SolidPosition", memberWhere<isPrimitiveSolid, Solid, solidPosition, moveSolid>, none, 31, 6060, kGeometry, 1},
};

// --- regions and bodies

ErrorStatus trimmedArea(const Region& region, double& area)
{
  return getTrimmedArea(&region, area);
}

const MemberRow kRegionMembers[] = {
  {L"Area", member<Region, &Region::getArea>, area, 253, 1012, kGeometry, 1, viewerMarker},
  {L"Perimeter", member<Region, &Region::getPerimeter>, length, 277, 1020, kGeometry, 2, viewerMarker},
  {L"IsNull", member<Region, &Region::isNull>},
  {L"NumChanges", member<Region, &Region::numChanges, nullptr, int>},
  {L"Normal", member<Region, &Region::getNormal>},
  {L"TrimmedArea", member<Region, trimmedArea>},
};

const MemberRow kBodyMembers[] = {
  {L"IsNull", member<Body, &Body::isNull>},
  {L"NumChanges", member<Body, &Body::numChanges, nullptr, int>},
};

}   // namespace

QUARNET_MEMBERS(VxDb3dSolid, kSolidMembers)
QUARNET_MEMBERS(VxDbRegion, kRegionMembers)
QUARNET_MEMBERS(VxDbBody, kBodyMembers)
