// Sharp edges and corners whose faces do not meet again at a distance. There a corner would go on for ever: it would close the
// mouth of a round groove, cut through the neck of a boss, or bring back the edge of a block where a ball has taken it off.
#pragma once

#include "../rebuild/grounds.h"
#include "../shape/edgeSides.h"

#include <gp_Pnt.hxx>

#include <optional>
#include <vector>

namespace kel {

// Strips that cut the corner over sharp edges off, as far from these as the faces beside them are moved. Each comes from such a
// face. Edges that go on in each other have one strip. None at all where an edge is too intricate for one.
std::vector<Ground> stripsOver(const std::vector<EdgeWithFaces>& edges, double distance);

struct Parted
{
  std::vector<Ground> strips;
  // Places with room all around. Where it goes on, `beyond` is on its other side: no corner reaches as far, not even that of the
  // tangent planes. `past` lies right behind the strips.
  std::vector<gp_Pnt> beyond, past;
};

// All such edges that have room for a strip, together. Faces in `still` stay where they are.
std::optional<Parted> partedEdges(const TopoDS_Shape& body, double distance, const Shapes& still);

// Each corner at which an edge would go on.
std::vector<Parted> partedCorners(const TopoDS_Shape& body, double distance, const Shapes& still);

}   // namespace kel
