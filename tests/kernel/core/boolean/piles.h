// Piles: bodies built from simple solids, written as text, with a reference implementation that does not need the engine.
//
//   +box 4 4 2 @ 0 0 1; -column 1 3 z @ 2 2 0; +cone 2 1 3 y @ 0 0 0; -ball 2.25 @ 1 1 1; &box 9 9 9 @ 0 0 0
//
// A step adds (+), subtracts (-) or intersects (&) a solid, or imprints its outline on the faces that it crosses (/).
// The position after the @ is the lowest corner of a box or wedge, the centre of the first end of a column, cone or loft, and the
// centre of a ball or ring. A wedge gets lower along x. A loft is a cone whose side is a spline surface.
#pragma once

#include "boolean/booleans.h"

#include "outcome.h"

#include <gp_Dir.hxx>
#include <gp_Pnt.hxx>

#include <random>
#include <string>
#include <vector>

namespace kel::test {

struct PileStep
{
  char operation;   // + - & /
  enum Kind { box, column, cone, ball, ring, wedge, loft } kind;
  // Box, wedge: sides; column: radius, height; cone, loft: radii, height; ball: radius; ring: radii of ring and tube.
  double size[3];
  int axis;   // 0 to 2 for x to z
  double place[3];
};

using Pile = std::vector<PileStep>;

Pile pileFrom(const std::string& text);
std::string textOf(const Pile&);

// Returns a block with random booleans at whole-number coordinates, so that many faces are coplanar.
Pile randomPile(std::mt19937&, int booleans);

TopoDS_Shape shapeOf(const PileStep&);
TopoDS_Shape shapeOf(const Pile&, decltype(&combine) = combine);   // null if a step is refused

// Returns a random part whose faces, axes and tangent planes often coincide. Some of these parts have several lumps.
Pile randomPart(std::mt19937&);

// Builds the pile through the kernel's exported functions and compares it with the reference: the volume, and for every facet on
// which side of it material lies. Returns the first fault, or nothing.
std::string faultOf(const Pile&);

// Builds the pile a second time with its round tools rotated about their own axes, which only moves their seams. Returns a text if
// the number of faces or edges differs, otherwise nothing.
std::string seamFaultOf(const Pile&);

// Cuts the pile by planes that contain or touch faces of its steps, and by planes through their axes. The halves must add up to the
// whole and lie on their sides of the plane, and the section must have the expected area. Returns the first fault. Nothing if there
// is none, or if the part itself is not sound.
std::string cutFaultOf(const Pile&);

// Combines the pile with copies that are displaced or rotated by very little, from rounding errors up to a visible step. The volumes
// must differ from those of equal bodies by no more than the displacement explains. Returns the first wrong result, or else the first
// refusal.
std::string nearFaultOf(const Pile&);

// Removes steps as long as the pile still has a fault.
Pile reduced(Pile, std::string (*fault)(const Pile&) = faultOf);

}   // namespace kel::test
