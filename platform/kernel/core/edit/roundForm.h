// Free forms that round an edge, as beside walls that lean or bend. The engine comes near to them only: their arcs are exact, but
// they meet their neighbours at some hundredths.
#pragma once

#include "../shape/edgeSides.h"

#include <TopoDS_Face.hxx>

#include <optional>

namespace kel {

// Arcs of one radius across the edge, all along it.
struct RoundForm
{
  double radius;
  bool acrossU;     // they run along u, else along v
  bool bulgesOut;   // out of the solid
};

// None for other faces, also for those that are straight along the edge: these are cylinders, or have rounded nothing. The round
// corners of a loft are none either: its walls end there.
std::optional<RoundForm> roundFormOf(const FacesAtEdges&, const TopoDS_Face&);

}   // namespace kel
