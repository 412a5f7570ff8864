/*
 * Ties a grip on a control point to the record of which point it moves. The constructor makes the
 * record the grip's application data and installs the two callbacks here: one draws the mark, the
 * other can refuse a pick.
 */
#include "dbNurbSurfaceCVGrip.h"

#include "dbOpen.h"
#include "giDraw.h"
#include "giGlyphs.h"
#include "hostHelpers.h"
#include "nurbSurfaceTools.h"

QUARNET_DEFINE_CLASS(VxDbNurbSurfaceCVGrip)

namespace {

void drawMark(VxDbGripData* grip, VxGiViewportDraw* draw, const VxDbObjectId&, int drawType, VxGePoint3d*, int size)
{
  constexpr int kUsualColor = 0;
  Pellora::drawCircleGrip(draw, drawType, grip->point, 0.7 * size, draw->viewport().viewDir(), kUsualColor, false);
}

// Called when the user picks up a grip. Refuses if moving control points could make a crease.
int pickUp(VxDbGripData*, const VxDbObjectId& id, int)
{
  const VxDbObjectPointer<VxDbNurbSurface> surface(id);
  // A surface that does not open does not block the grip; only dense knots lead to a refusal.
  if (!surface || !vxdbiHasPotentialG1Discontinuity(surface.object()))
    return VxDbGripData::kGoOn;
  if (VeltInternalServices* const services = hostInternalServices())
    services->nurbsEditNotice();
  return VxDbGripData::kRefused;
}

}   // namespace

VxDbNurbSurfaceCVGrip::VxDbNurbSurfaceCVGrip(VxDbGripData& grip, const VxDbSubentId& id, int u, int v)
  : m_id(id), m_u(u), m_v(v), m_point(grip.point)
{
  grip.appData = this;
  grip.appDataClass = desc();
  grip.viewportDraw = drawMark;
  grip.hotGrip = pickUp;
  grip.flags |= VxDbGripData::kMoves;
}
