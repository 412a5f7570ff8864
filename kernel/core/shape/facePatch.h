// One face as a trimmed surface: its parameter range, which parameters lie within its loops, and the foot of a point.
//
// Objects of this class are made on the stack for one or a few questions. They do not change the face.
#pragma once

#include "pointsOnFaces.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <TopoDS_Face.hxx>
#include <gp_Pnt2d.hxx>
#include <gp_Vec.hxx>
#include <gp_Vec2d.hxx>

#include <array>
#include <optional>
#include <vector>

namespace kel {

// Returns the period of a surface in u or v; 0 if it is not periodic there.
double periodOf(const BRepAdaptor_Surface&, bool alongU);

// Returns the change of (u, v) that moves a point of the surface by `shift`, projected to the tangent plane. Nothing if the
// derivatives du and dv span no plane.
std::optional<gp_Vec2d> parameterStep(const gp_Vec& du, const gp_Vec& dv, const gp_Vec& shift);

class FacePatch
{
public:
  explicit FacePatch(const TopoDS_Face&);
  FacePatch(const FacePatch&) = delete;
  FacePatch& operator=(const FacePatch&) = delete;

  const TopoDS_Face& face() const { return m_face; }
  const BRepAdaptor_Surface& surface() const { return m_surface; }

  // The face's own range, not that of the whole surface.
  const std::array<double, 4>& range() const;   // u, then v
  double uFirst() const { return range()[0]; }
  double uLast() const { return range()[1]; }
  double vFirst() const { return range()[2]; }
  double vLast() const { return range()[3]; }
  double first(bool u) const { return range()[u ? 0 : 2]; }   // of u, or else of v
  double last(bool u) const { return range()[u ? 1 : 3]; }
  bool coversPeriod(bool u) const;

  // Shifts parameters of a periodic surface by whole periods into the face's range. False if that is not possible.
  bool wrap(double& u, double& v) const;

  bool contains(const gp_Pnt2d&) const;   // inside the loops or on one

  // Returns the normal of the face, which points out of a solid. Nothing if there is none, as at the apex of a cone.
  std::optional<gp_Dir> normal(double u, double v) const;

  // Returns the parameters of a point's foot on the surface, shifted into the face's range if possible. The foot may lie outside
  // the loops.
  std::optional<gp_Pnt2d> foot(const gp_Pnt&) const;

  // Returns values of u or v from one end of the range to the other that are dense enough to show the shape of the surface: about
  // `steps` intervals, but at least three in each span of a spline.
  std::vector<double> samples(bool u, int steps) const;

private:
  TopoDS_Face m_face;
  BRepAdaptor_Surface m_surface;
  // Expensive, so created on first use.
  mutable std::optional<std::array<double, 4>> m_range;
  mutable std::optional<BRepTopAdaptor_FClass2d> m_loops;
};

// Returns points all over the face: one well inside, and those of a grid that lie within the loops.
std::vector<FacePoint> samplePointsOn(const TopoDS_Face&);

}   // namespace kel
