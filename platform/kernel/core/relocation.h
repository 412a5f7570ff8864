// Takes a placement of shapes into their geometry: moved, turned, mirrored or in another size.
//
//   Relocation there(motion);
//   const TopoDS_Shape moved = there(body), edge = there(edgeOfBody);
//
// On demand numbers become round on the way (roundNumbers.h).
//
// On the way back from where work was done it knows what had been sent. What was only placed there and comes back unchanged is
// the very shape that was given.
//
// What parts share they go on sharing, and each keeps its curves on surfaces. The engine takes two faces for parts of one
// surface, or an edge for its seam, when both refer to the very same object; a body behaves like the one it was moved from
// only if that holds for it too.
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
  explicit Relocation(const gp_Trsf& way, std::optional<RoundNumbers> rounding = {}) : Relocation({}, way, rounding) {}
  // In two steps. Far bodies that come near the origin by a round move first are not rounded by a turn.
  Relocation(const gp_Trsf& first, const gp_Trsf& second, std::optional<RoundNumbers> rounding)
    : m_way(second * first), m_first(first), m_second(second), m_rounding(rounding)
  {}
  explicit Relocation(const TopLoc_Location& way) : m_way(way), m_second(way.Transformation()) {}

  // What stands there is the image of a given shape, to which the way leads back.
  void knows(const TopoDS_Shape& there, const TopoDS_Shape& given);
  // The same, and it is to come back as the very shape that was given.
  void keeps(const TopoDS_Shape& there, const TopoDS_Shape& given);

  TopoDS_Shape operator()(const TopoDS_Shape&);
  // The answer as if the work had been done on the given shapes.
  Outcome operator()(Outcome);

private:
  bool isMoved(TopLoc_Location place) const;
  template<class Geometry>
  Geometry placedAt(const TopLoc_Location& place, const Geometry& geometry) const;
  bool isMovedInside(const TopoDS_Shape& shape) const;
  bool forgetDrawnOn(const TopoDS_Shape& shape);
  TopoDS_Shape settled(const TopoDS_Shape& shape);
  void keepGapsBridged(const TopoDS_Shape& shape);
  void moveGeometry(const TopoDS_Shape& entity, const TopLoc_Location& place);
  void moveCurves(BRep_TEdge& edge, const TopLoc_Location& place);
  Handle(BRep_CurveRepresentation)
    moved(const Handle(BRep_CurveRepresentation) & curve, const TopLoc_Location& place, double stretch);
  Handle(Geom_Surface) moved(const Handle(Geom_Surface) & surface, TopLoc_Location& place);

  using PlacedSurface = std::pair<TopLoc_Location, Handle(Geom_Surface)>;   // where it was, and what it is there

  TopLoc_Location m_way;
  gp_Trsf m_first, m_second;
  std::optional<RoundNumbers> m_rounding;
  TopTools_IndexedDataMapOfShapeShape m_known;   // images and what was given
  TopTools_DataMapOfShapeShape m_settled;
  std::map<Handle(Geom_Surface), std::vector<PlacedSurface>> m_surfaces;
};

// Moved, turned, mirrored or in another size. Always new geometry: no shape in a tree carries a placement of its own.
Outcome transformed(const TopoDS_Shape&, const gp_Trsf&);

// The body again with faces, edges and vertices of its own, for algorithms of the engine that write into what they are given.
// Nodes of a body and other bodies share shapes, and nobody may change them. `withGeometry` is for algorithms that write into
// curves and surfaces, too.
Outcome copied(const TopoDS_Shape& body, bool withGeometry = false);

}   // namespace kel
