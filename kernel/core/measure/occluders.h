// Tells whether faces hide a point from the viewer, in parallel projection.
#pragma once

#include "rays.h"

#include <Bnd_Box2d.hxx>
#include <TopoDS_Face.hxx>
#include <gp_Ax3.hxx>
#include <gp_Pnt2d.hxx>

#include <memory>
#include <vector>

namespace kel {

// A parallel projection. The picture plane is spanned by x and y, and z points to the viewer. Projected points may be
// scaled, heights are not.
class View
{
public:
  explicit View(const gp_Dir& toViewer, double scale = 1) : m_axes(gp::Origin(), toViewer), m_scale(scale) {}

  const gp_Dir& toViewer() const { return m_axes.Direction(); }
  gp_Pnt2d project(const gp_Pnt& point) const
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

  // True if a face lies between the point and the viewer. The point itself must not lie on a face.
  bool isHidden(const gp_Pnt&);

private:
  struct Screen
  {
    TopoDS_Face face;
    Bnd_Box2d outline;                    // bounding box in the projection
    double top;                           // height of the point nearest to the viewer
    std::unique_ptr<FaceTarget> target;   // expensive, so created on first use
    // The holes of a flat face, which are then left out of `face`. Of many holes only the few near a point need to be
    // tested.
    std::vector<Screen> holes;
  };

  Screen screenOf(const TopoDS_Face&) const;
  bool hides(Screen&, const gp_Pnt&, const gp_Pnt2d& seen, double height) const;

  const View& m_view;
  std::vector<Screen> m_screens;
};

}   // namespace kel
