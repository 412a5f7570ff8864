// Applies a transformation to the geometry of shapes: moves, turns, mirrors or scales them.
//
//   Relocation there(motion);
//   const TopoDS_Shape moved = there(body), edge = there(edgeOfBody);
//
// If asked for, numbers are rounded at the same time (roundNumbers.h).
//
// A relocation also takes results back from where an operation worked, if it is told which shapes are images of given ones. What
// the operation left unchanged can then come back as the very object that was given.
//
// Parts that were shared are still shared afterwards, and edges keep their pcurves. The engine recognises two faces on one surface,
// or the seam of a face, by references to the same object. So a moved body only behaves like the original if it shares its parts
// likewise.
#pragma once

#include "outcome.h"
#include "roundNumbers.h"

#include <BRep_CurveRepresentation.hxx>
#include <Geom_Surface.hxx>
#include <TopLoc_Location.hxx>
#include <TopTools_DataMapOfShapeShape.hxx>
#include <TopTools_IndexedDataMapOfShapeShape.hxx>

#include <map>
#include <optional>
#include <utility>
#include <vector>

class BRep_TEdge;

namespace kel {

class Relocation
{
public:
  explicit Relocation(const gp_Trsf& transform, std::optional<RoundNumbers> rounding = {})
    : Relocation({}, transform, rounding)
  {}
  // Applies two transformations one after the other. A distant body is first moved near the origin by a round distance, because a
  // rotation out there would cost digits.
  Relocation(const gp_Trsf& first, const gp_Trsf& second, std::optional<RoundNumbers> rounding)
    : m_transform(second * first), m_first(first), m_second(second), m_rounding(rounding)
  {}
  explicit Relocation(const TopLoc_Location& transform) : m_transform(transform), m_second(transform.Transformation())
  {}

  // Registers a shape, which results may contain, as the image of a given one.
  void addImage(const TopoDS_Shape& there, const TopoDS_Shape& given);
  // Does the same, and lets the image come back as the very object that was given.
  void addUntouched(const TopoDS_Shape& there, const TopoDS_Shape& given);

  TopoDS_Shape operator()(const TopoDS_Shape&);
  // Takes back the outcome of an operation on the images, as if it had been done on the given shapes.
  Outcome operator()(Outcome);

private:
  bool isMoved(TopLoc_Location place) const;
  template<class Geometry>
  Geometry placedAt(const TopLoc_Location& place, const Geometry& geometry) const;
  bool isMovedInside(const TopoDS_Shape& shape) const;
  bool forgetIfOnNewSurface(const TopoDS_Shape& shape);
  TopoDS_Shape relocated(const TopoDS_Shape& shape);
  void keepGapsBridged(const TopoDS_Shape& shape);
  void moveGeometry(const TopoDS_Shape& entity, const TopLoc_Location& place);
  void moveCurves(BRep_TEdge& edge, const TopLoc_Location& place);
  Handle(BRep_CurveRepresentation)
    moved(const Handle(BRep_CurveRepresentation) & curve, const TopLoc_Location& place, double stretch);
  Handle(Geom_Surface) moved(const Handle(Geom_Surface) & surface, TopLoc_Location& place);

  // The location it had, and the moved surface.
  using PlacedSurface = std::pair<TopLoc_Location, Handle(Geom_Surface)>;

  TopLoc_Location m_transform;
  gp_Trsf m_first, m_second;
  std::optional<RoundNumbers> m_rounding;
  TopTools_IndexedDataMapOfShapeShape m_known;   // given shapes by their images
  TopTools_DataMapOfShapeShape m_relocated;
  std::map<Handle(Geom_Surface), std::vector<PlacedSurface>> m_surfaces;
};

// Returns the moved, turned, mirrored or scaled shape. It has new geometry, because no shape in a tree carries a location of its
// own.
Outcome transformed(const TopoDS_Shape&, const gp_Trsf&);

// Returns a copy of the body with faces, edges and vertices of its own, for algorithms of the engine that write into their
// arguments. Shapes are shared between bodies and must never change. `withGeometry` copies curves and surfaces as well, for
// algorithms that write into these.
Outcome copied(const TopoDS_Shape& body, bool withGeometry = false);

}   // namespace kel
