// Sharp edges and corners whose faces do not meet again at a distance. There a corner would go on for ever: it would close the
// mouth of a round groove, cut through the neck of a boss, or bring back the edge of a block where a ball has taken it off.
#pragma once

#include "cornerStrips.h"
#include "descent.h"

#include <gp_Pnt.hxx>

#include <optional>
#include <vector>

namespace kel {

struct Parted
{
  std::vector<Strip> strips;   // cut it off; none where an edge is too intricate
  // Places with room all around. Where it goes on, `beyond` is on its other side: no corner reaches as far, not even that of the
  // tangent planes. `past` lies right behind the strips.
  std::vector<gp_Pnt> beyond, past;
};

// All such edges that have room for a strip, together. Faces in `still` stay where they are.
std::optional<Parted> partedEdges(const TopoDS_Shape& body, double distance, const Shapes& still);

// Each corner at which an edge would go on.
std::vector<Parted> partedCorners(const TopoDS_Shape& body, double distance, const Shapes& still);

}   // namespace kel
