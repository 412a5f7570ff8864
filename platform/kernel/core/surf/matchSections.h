// Brings sections to as many sides each, so that side i of one belongs to side i of the next.
//
// The section with the most corners sets the number. Going from it to both ends, each section is turned and reversed to
// lie as little twisted as possible against its neighbour; its own corners take the nearest of the neighbour's, and the
// others fall between them in proportion. So no section gets more corners than the richest one has.
#pragma once

#include <Geom_Curve.hxx>
#include <TopoDS_Wire.hxx>

#include <vector>

namespace kel {

struct MatchedSection
{
  std::vector<Handle(Geom_Curve)> sides;
  std::vector<int> edges;   // the place of the edge, along the wire, of which each side is a piece
};

struct Matching
{
  bool turn = true;        // a closed section may start at another corner
  bool reverse = true;     // a section may run the other way
  bool byLength = false;   // half of a side's length lies beside half of the next one's, however their curves run
};

// All sections are closed, or all are open. Throws for wires without length.
std::vector<MatchedSection> matchSections(const std::vector<TopoDS_Wire>& sections, const Matching& allowed);

}   // namespace kel
