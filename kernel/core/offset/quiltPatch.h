// A patch of a body that is smooth all over (see offsetSmoothPatches): finds its nearest point to another one, and tells in which
// directions its own points move.
#pragma once

#include "moveDirections.h"

#include "../outcome.h"
#include "../shape/facePatch.h"
#include "../shape/splineSearch.h"

#include <Geom_BSplineSurface.hxx>

#include <functional>

namespace kel {

// Replaces flat faces by spline patches with the given number of spans in both directions, which can be deformed: beyond a ridge no
// face stays flat. Fails if a face does not have four corners, or an edge is not parametrised evenly along a straight line.
Outcome withFlatFacesAsSplines(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& flat, int spans);

class QuiltPatch
{
public:
  explicit QuiltPatch(const TopoDS_Face&);   // the face is flat, or fills the bounds of its spline

  const TopoDS_Face& face() const { return m_range.face(); }
  const Handle(Geom_BSplineSurface) & spline() const { return m_spline; }
  bool isFlat() const { return m_spline.IsNull(); }
  // Returns the parameters at which the spans of a curved patch begin and end, in u (0) or in v (1).
  const std::vector<double>& spans(int direction) const { return m_search->spans(direction); }
  double spanSize() const;   // approximate length of the longest span
  // Returns the parameters scaled so that both are 0 or 1 at corners.
  gp_XY sharesOf(const gp_Pnt2d& place) const;

  gp_Vec normal(const gp_Pnt2d& place) const;
  gp_Pnt2d placeOf(const gp_Pnt&) const;
  // Returns the nearest point of the patch, or nothing if it is not nearer than `nearerThan`. Also returns nothing for points that
  // lie beside a flat patch, because other patches are nearer there.
  std::optional<gp_Pnt> nearestPointTo(const gp_Pnt& point, double nearerThan) const;
  // Divides the patch into pieces of about this size.
  void addPieces(std::vector<MoveDirections::Piece>& to, double size) const;

  // Sets the directions in which points move: at the four corners, or wherever spans meet. In between they are interpolated.
  void setMoveDirection(bool atEndOfU, bool atEndOfV, const gp_Vec& direction)
  {
    m_moveDirections[atEndOfU * 2 + atEndOfV] = direction;
  }
  void setMoveDirections(const std::function<gp_Vec(const gp_Pnt&)>& directionFrom);
  gp_Vec moveDirectionAt(const gp_Pnt2d& place) const;
  // False if a curved patch turns away from these directions between its corners.
  bool hasUsableDirections() const;

  // Patches that a moved point may come near to, including this one.
  std::vector<const QuiltPatch*> nearbyPatches = {this};

private:
  double firstParameter(int direction) const { return m_firstParameters[size_t(direction)]; }
  double lastParameter(int direction) const { return m_lastParameters[size_t(direction)]; }
  double extent() const;
  double distanceToBox(const gp_XYZ&) const;
  gp_Pnt2d placeOnPlane(const gp_Pnt&) const;

  FacePatch m_range;
  Handle(Geom_BSplineSurface) m_spline;                        // null for a flat patch
  std::array<double, 2> m_firstParameters, m_lastParameters;   // of u and v
  double m_boxMin[3], m_boxMax[3];                             // of x, y and z
  std::optional<SplineSearch> m_search;                        // on the spline
  // The parameters at which directions are known, and these directions.
  std::vector<double> m_bounds[2];
  std::vector<gp_Vec> m_moveDirections = std::vector<gp_Vec>(4);
};

}   // namespace kel
