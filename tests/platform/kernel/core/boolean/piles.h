// Piles: simple solids put on and taken away one after another, written as text, with a reference that needs no engine.
//
//   +box 4 4 2 @ 0 0 1; -column 1 3 z @ 2 2 0; +cone 2 1 3 y @ 0 0 0; -ball 2.25 @ 1 1 1; &box 9 9 9 @ 0 0 0
//
// A box has its lowest corner at its place, a column and a cone the middle of their (first) end, a ball and a ring their centre.
// A wedge falls from its corner along x, a loft is a cone of free form. A step with / only draws its outline on the faces that it
// crosses.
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
  double size[3];   // sides; radius, height; radii, height; radius; of its middle and its tube; sides; as a cone
  int axis;         // 0 … 2
  double place[3];
};

using Pile = std::vector<PileStep>;

Pile pileFrom(const std::string& text);
std::string textOf(const Pile&);

// Whole-number places, many flush faces.
Pile randomPile(std::mt19937&, int booleans);

TopoDS_Shape shapeOf(const PileStep&);
TopoDS_Shape shapeOf(const Pile&, decltype(&combine) = combine);   // null when a step is refused

// Parts with round numbers whose faces, axes and tangents often coincide; some are in several pieces.
Pile randomPart(std::mt19937&);

// Builds the pile as a caller of the kernel does and compares it with the reference: its volume, and for every facet
// which side of it is solid. Empty when all is well.
std::string faultOf(const Pile&);

// What depends on where round solids begin, which nobody sees: a pile whose tools are turned in themselves has as many faces
// and edges. Empty when all is well.
std::string seamFaultOf(const Pile&);

// Cuts by planes along the faces of all steps, through their axes and along their tangents: both halves make up the whole, each
// lies on its side to the last corner, and the section has the area that they share. Empty when all is well, or when the part
// itself is not sound.
std::string cutFaultOf(const Pile&);

// The fewest of its steps that still have a fault.
Pile reduced(Pile, std::string (*fault)(const Pile&) = faultOf);

}   // namespace kel::test
