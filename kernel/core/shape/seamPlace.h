// The best place for the seam of a face that goes all around, such as the side of a cylinder or the tube of a bent pipe.
//
// Such a face needs a seam somewhere. Where this meets an opening, it divides the face or a border of it. So the seam should run
// through vertices that exist anyway, or through closed edges, which need a vertex somewhere.
#pragma once

#include "edgeSides.h"

#include <Geom_Surface.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>

#include <functional>
#include <optional>
#include <vector>

namespace kel {

// The edges that end at the vertices of a body, and which of them are seams that can be moved. If nothing but such a seam ends at a
// border, the border continues there once the seam is elsewhere. The seams of the faces in `settled` stay.
struct SeamsAtVertices
{
  SeamsAtVertices() = default;
  explicit SeamsAtVertices(const TopoDS_Shape& body, const TopTools_MapOfShape& settled = {});

  EdgesAtVertices edges;
  // Seams of faces that go around in one direction; seams and degenerate edges of spheres.
  TopTools_MapOfShape movable;
  TopTools_MapOfShape betweenMovable;   // edges where two faces with movable seams meet
};

struct SeamPlace
{
  struct Crossing
  {
    TopoDS_Edge border;
    double parameter;
  };

  double parameter;                  // u or v of the seam on the surface of the faces
  std::vector<Crossing> crossings;   // borders that the seam divides
};

// Returns the place where a seam divides the fewest borders. The pieces are a face that is divided along its present seam, or a
// single face whose seam divides more borders than necessary. Nothing if no place is better than the present one, if a border
// touches an apex or pole, or if the face does not go all around. SeamsAtVertices must be those of the whole body.
std::optional<SeamPlace> betterSeam(const std::vector<TopoDS_Shape>& pieces, const SeamsAtVertices&);

// Returns the degenerate edges at the apex of a cone that lies inside the faces. Empty if there is none.
std::vector<TopoDS_Shape> apexEdgesWithin(const std::vector<TopoDS_Shape>& pieces);

// True if a face covers more than a full turn, as it may if it was joined from faces with seams at different places.
bool exceedsFullTurn(const TopoDS_Face&);

// Returns the seam of a face if it divides a border where nothing else ends, or if the face covers more than a full turn. Empty
// otherwise.
std::vector<TopoDS_Shape> misplacedSeam(const TopoDS_Face&, const SeamsAtVertices&);

// Makes one face from the pieces, with its seam through one of their vertices and across no border. Null if there is no such place.
// `enclosedOn` makes a face from its borders.
TopoDS_Shape joinWithSeamAtCorner(
  const std::vector<TopoDS_Shape>& pieces, const SeamsAtVertices&,
  const std::function<TopoDS_Shape(const TopoDS_Face& ground, const std::vector<TopoDS_Shape>& borders)>& enclosedOn);

}   // namespace kel
