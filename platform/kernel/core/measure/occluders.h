// What stands between a point and a viewer who looks along parallel lines.
#pragma once

#include "rays.h"

#include <Bnd_Box2d.hxx>
#include <TopoDS_Face.hxx>
#include <gp_Ax3.hxx>
#include <gp_Pnt2d.hxx>

#include <memory>
#include <vector>

namespace kel {

// The picture plane: x and y lie in it, z leads to the viewer. What is seen may be drawn in another size.
class View
{
public:
  explicit View(const gp_Dir& toViewer, double scale = 1) : m_axes(gp::Origin(), toViewer), m_scale(scale) {}

  const gp_Dir& toViewer() const { return m_axes.Direction(); }
  gp_Pnt2d operator()(const gp_Pnt& point) const
  {
    return {m_scale * point.XYZ().Dot(m_axes.XDirection().XYZ()), m_scale * point.XYZ().Dot(m_axes.YDirection().XYZ())};
  }
  double height(const gp_Pnt& point) const { return point.XYZ().Dot(toViewer().XYZ()); }

private:
  gp_Ax3 m_axes;
  double m_scale;
};

class Occluders
{
public:
  explicit Occluders(const View& view) : m_view(view) {}

  void add(const TopoDS_Face&);

  // The point must lie on no face.
  bool hide(const gp_Pnt&);

private:
  struct Screen
  {
    TopoDS_Face face;
    Bnd_Box2d outline;                    // in the picture
    double top;                           // nearest to the viewer
    std::unique_ptr<FaceTarget> target;   // costly, so made at the first question
    std::vector<Screen> holes;            // of a flat face, which is without them then: few of many are in the way
  };

  Screen screenOf(const TopoDS_Face&) const;
  bool hides(Screen&, const gp_Pnt&, const gp_Pnt2d& seen, double height) const;

  const View& m_view;
  std::vector<Screen> m_screens;
};

}   // namespace kel
