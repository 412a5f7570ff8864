/*
 * Decides whether faces hide a point from the viewer, testing boxes before it shoots a ray.
 */
#include "occluders.h"

#include "shape/shapes.h"

#include <gp_Lin.hxx>

#include <algorithm>

namespace kel {

void Occluders::add(const TopoDS_Face& face)
{
  // A face whose box is void or open is left out and hides nothing.
  const Bnd_Box box = boxOf(face);
  if (box.IsVoid() || box.IsOpen())
    return;
  Screen screen{face, {}, -INFINITY, nullptr};
  const gp_Pnt low = box.CornerMin(), high = box.CornerMax();
  for (int corner = 0; corner < 8; corner++)
  {
    const gp_Pnt point(corner & 1 ? low.X() : high.X(), corner & 2 ? low.Y() : high.Y(),
                       corner & 4 ? low.Z() : high.Z());
    // Corners of the box stand in for the face, so outline and top may be too large but miss
    // nothing.
    screen.outline.Add(m_view(point));
    screen.top = std::max(screen.top, m_view.height(point));
  }
  m_screens.push_back(std::move(screen));
}

bool Occluders::hide(const gp_Pnt& point)
{
  const gp_Pnt2d seen = m_view(point);
  const double height = m_view.height(point);
  return std::any_of(m_screens.begin(), m_screens.end(), [&](Screen& screen) {
    if (screen.top < height || screen.outline.IsOut(seen))
      return false;
    if (!screen.target)
      screen.target = std::make_unique<FaceTarget>(screen.face);
    // The ray starts at the point itself and ends 1 beyond the top: from height 2 to a top of 5 it
    // is 4 long.
    const IntCurvesFace_Intersector& search =
      screen.target->hit(gp_Lin(point, m_view.toViewer()), 0, screen.top - height + 1);
    return search.IsDone() && search.NbPnt() > 0;
  });
}

}   // namespace kel
