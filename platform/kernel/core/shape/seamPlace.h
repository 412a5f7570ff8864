// Where the seam of a wall has to lie that goes all around, so that it does not divide the face. A bent pipe goes around its
// tube.
//
// Such a face has to begin somewhere. Where it is open on both sides of its seam, it falls in pieces there. So the seam leads
// through a corner, and to borders that have to begin somewhere, too.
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

// What ends at the corners of a body. Where nothing but a seam ends at a border, that may go on once the seam lies elsewhere. Those
// of settled faces stay.
struct SeamsAtCorners
{
  SeamsAtCorners() = default;
  explicit SeamsAtCorners(const TopoDS_Shape& body, const TopTools_MapOfShape& settled = {});

  EdgesAtCorners edges;
  TopTools_MapOfShape movable;   // the seams of faces that go around one way, and those and the poles of balls
  TopTools_MapOfShape between;   // the borders that two of them have in common
};

struct SeamPlace
{
  struct Crossing
  {
    TopoDS_Edge border;
    double parameter;
  };

  double angle;                      // by the surface of the faces
  std::vector<Crossing> crossings;   // borders that the seam divides
};

// The place where the fewest borders get a corner, for a face that is in pieces along its seam, or whose seam divides more of them.
// None when it has a border at a tip, or does not go all around. The corners are those of the whole body.
std::optional<SeamPlace> betterSeam(const std::vector<TopoDS_Shape>& pieces, const SeamsAtCorners&);

// The edges without length at the tip of a cone that the faces enclose all around.
std::vector<TopoDS_Shape> tipWithin(const std::vector<TopoDS_Shape>& pieces);

// Whether a face goes farther than once around, as walls do that were joined with their seams at different places.
bool isWound(const TopoDS_Face&);

// The seam of a face, when it divides a border where nothing else ends.
std::vector<TopoDS_Shape> seamBesideCorners(const TopoDS_Face&, const SeamsAtCorners&);

// The whole face with its seam at one of its corners where it crosses no border, or null. `enclosedOn` makes a face out of borders.
TopoDS_Shape withSeamAtCorner(
  const std::vector<TopoDS_Shape>& pieces, const SeamsAtCorners&,
  const std::function<TopoDS_Shape(const TopoDS_Face& ground, const std::vector<TopoDS_Shape>& borders)>& enclosedOn);

}   // namespace kel
