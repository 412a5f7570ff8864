// Profiles of extrusions, sweeps and revolutions: the regions or wires of a body, copied so that the engine may write
// into them.
#pragma once

#include "outcome.h"

#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopTools_ListOfShape.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Wire.hxx>

#include <functional>
#include <vector>

namespace kel {

// Returns the wires of a shape, and the borders of its faces.
std::vector<TopoDS_Wire> outlinesOf(const TopoDS_Shape& shape);

struct Profile
{
  Outcome state;                    // a failure says why there is no profile
  std::vector<TopoDS_Face> faces;   // to sweep into solids
  std::vector<TopoDS_Wire> wires;   // to sweep into sheets

  std::vector<TopoDS_Shape> sources;        // the edges of the original
  TopTools_DataMapOfShapeInteger indexOf;   // from a copied edge to its source
};

// Returns the parts of a shape that are to be swept. With `solid` these are its faces, or the regions inside its wires
// if all of them are closed. Otherwise they are its wires and the outlines of its faces, which give sheets.
Profile profileOf(const TopoDS_Shape& shape, bool solid);

// What an algorithm of the engine made of one face or wire of a profile.
struct SweepResult
{
  TopoDS_Shape from;
  TopoDS_Shape first, last;   // start and end of the sweep; null if it closes
  // What was made from an edge or vertex, in the order of the path.
  std::function<TopTools_ListOfShape(const TopoDS_Shape&)> generated;
};

// Appends the sides, caps and free borders of a sweep to `made`. A side is numbered by its edge of the profile and its
// segment of the path.
void appendMade(const SweepResult&, const Profile&, std::vector<Made>&);

template<class Algorithm>
SweepResult sweepResultOf(Algorithm& algorithm, const TopoDS_Shape& from)
{
  return {from, algorithm.FirstShape(), algorithm.LastShape(),
          [&algorithm](const TopoDS_Shape& part) { return algorithm.Generated(part); }};
}

}   // namespace kel
