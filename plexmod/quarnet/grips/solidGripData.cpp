/*
 * Connects the module's grip records with the host's grips. appendGrip makes a host grip that
 * points to a record and names drawPrimitiveGrip as its drawing function; when the host draws the
 * grip, that function gets the record back through the same pointer. Other modules read the
 * geometry of a record through vxdbiShPrimitiveGripAppData.
 */
#include "solidGripData.h"

#include "dbServices.h"
#include "giDraw.h"
#include "giGlyphs.h"

QUARNET_DEFINE_CLASS(SolidGripAppData)
QUARNET_DEFINE_CLASS(ShPrimitiveAppData)
QUARNET_DEFINE_CLASS(BoxAppData)
QUARNET_DEFINE_CLASS(ConeAppData)
QUARNET_DEFINE_CLASS(TorusAppData)
QUARNET_DEFINE_CLASS(PyramidAppData)
QUARNET_DEFINE_CLASS(HistoryGripAppData)

VxDbGripData& appendGrip(ShPrimitiveAppData& own, VxArray<VxDbGripData*>& grips)
{
  // The array takes the new grip, which keeps a plain pointer to the record. The record must
  // therefore outlive the grip.
  auto* const grip = new VxDbGripData;
  grips.append(grip);
  grip->point = own.point;
  grip->appData = &own;
  // Asked of the record, because it may be of a derived class such as BoxAppData.
  grip->appDataClass = own.isA();
  grip->viewportDraw = drawPrimitiveGrip;
  return *grip;
}

void drawPrimitiveGrip(VxDbGripData* grip, VxGiViewportDraw* draw, const VxDbObjectId&, int drawType,
                       VxGePoint3d* image, int sizePx)
{
  constexpr int kDisabledColor = 252;
  constexpr double kCornerSize = 0.7, kEdgeWidth = 0.4, kEdgeHeight = 1.5;   // for a grip of size 1
  // The cast is not checked, so this function suits just those grips whose data is a
  // ShPrimitiveAppData. Directions come from the record, in world coordinates, and not from
  // own.grip, which holds those of the shape.
  const auto& own = *static_cast<const ShPrimitiveAppData*>(grip->appData);
  const bool isDisabled = grip->flags & VxDbGripData::kDriven;
  const int color = isDisabled ? kDisabledColor : VxDbPrefs::get<Int16>(VxDbPrefs::gripColor);
  const VxGePoint3d& point = image ? *image : grip->point;
  const int part = own.path.subentId().type();
  if (part == VxDb::kFaceSubentType || part == VxDb::kVertexSubentType)
    Pellora::drawCircleGrip(draw, drawType, point, part == VxDb::kVertexSubentType ? kCornerSize * sizePx : sizePx,
                            own.direction, own.side, color, isDisabled);
  else if (part == VxDb::kEdgeSubentType)
    Pellora::drawRectangleGrip(draw, drawType, point, sizePx, own.direction, own.side, color, isDisabled, kEdgeWidth,
                               kEdgeHeight);
  else if (own.grip.isArrow)
    Pellora::drawArrowGrip(draw, drawType, point, sizePx, own.direction, own.side, color, true, isDisabled);
  else
    Pellora::drawRectangleGrip(draw, drawType, point, sizePx, own.direction, own.side, color, isDisabled);
}

Velt::ErrorStatus vxdbiShPrimitiveGripAppData(const VxRxObject* data, VxGeVector3d& direction, VxGeVector3d& side,
                                              VxDbFullSubentPath& path, VxGePoint3d& point)
{
  const auto* const own = vxrxCast<ShPrimitiveAppData>(data);
  if (!own)
    return Velt::InvalidInput;
  // Reached only by data of the right class; otherwise the caller's variables stay unchanged.
  direction = own->direction;
  side = own->side;
  path = own->path;
  point = own->point;
  return Velt::Ok;
}
