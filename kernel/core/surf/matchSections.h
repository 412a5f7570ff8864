// Divides the sections of a loft into the same number of sides, so that side i of one corresponds to side i of the
// next.
//
// The section with the most corners sets this number. From there towards both ends, the start and the direction of each
// section are chosen so that it is least twisted against its neighbour. Its corners are assigned to the nearest ones of
// the neighbour; further points of division lie between them in proportion. So no section is divided more than the one
// with the most corners.
#pragma once

#include <Geom_Curve.hxx>
#include <TopoDS_Wire.hxx>

#include <vector>

namespace kel {

struct MatchedSection
{
  std::vector<Handle(Geom_Curve)> sides;
  std::vector<int> edges;   // index in the wire of the edge to which each side belongs
};

struct MatchingOptions
{
  bool mayChangeStart = true;   // a closed section may start at another corner
  bool mayReverse = true;       // a section may run the other way
  bool byLength = false;        // points correspond by arc length, not by the parameters of the curves
};

// All sections are closed, or all are open. Throws for wires without length.
std::vector<MatchedSection> matchSections(const std::vector<TopoDS_Wire>& sections, const MatchingOptions& allowed);

}   // namespace kel
