// Strips that cut the corner over sharp edges off, as far from these as the faces beside them are moved.
#pragma once

#include "../shape/edgeSides.h"

#include <TopoDS_Face.hxx>

#include <vector>

namespace kel {

struct Strip
{
  TopoDS_Face sheet;
  TopoDS_Shape source;   // a face beside it
};

// Edges that go on in each other have one strip. None at all where an edge is too intricate for one.
std::vector<Strip> stripsOver(const std::vector<EdgeWithFaces>& edges, double distance);

}   // namespace kel
