#include "subDMeshSubentGrip.h"

#include "giDraw.h"
#include "giGlyphs.h"

QUARNET_DEFINE_CLASS(VxDbSubDMeshSubentGrip)

namespace {

constexpr int kUsualColor = 0;

// Draws a disc on a face, a bar along an edge, a smaller disc at a vertex.
void drawMark(VxDbGripData* grip, VxGiViewportDraw* draw, const VxDbObjectId&, int drawType, VxGePoint3d* image,
              int size)
{
  const auto* const own = static_cast<const VxDbSubDMeshSubentGrip*>(grip->appData);
  if (!own)
    return;
  const VxGePoint3d& point = image ? *image : grip->point;
  const VxGeVector3d towardsViewer = draw->viewport().viewDir();
  switch (own->subentId().type())
  {
  case VxDb::kFaceSubentType:
    Pellora::drawCircleGrip(draw, drawType, point, size, own->direction(), kUsualColor, false);
    break;
  case VxDb::kEdgeSubentType:
    Pellora::drawRectangleGrip(draw, drawType, point, size, towardsViewer.crossProduct(own->direction()).normal(),
                               own->direction().normal(), kUsualColor, false, 0.4, 1.5);
    break;
  default: Pellora::drawCircleGrip(draw, drawType, point, 0.7 * size, towardsViewer, kUsualColor, false);
  }
}

}   // namespace

VxDbSubDMeshSubentGrip::VxDbSubDMeshSubentGrip(VxDbGripData& grip, const VxDbSubentId& id,
                                               const VxGeVector3d& direction)
  : m_id(id), m_direction(direction)
{
  grip.appData = this;
  grip.appDataClass = desc();
  grip.viewportDraw = drawMark;
}
