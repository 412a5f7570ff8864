// Sides without ends: what a closed wire leaves behind on its way, before caps make a solid of it.
#pragma once

#include <TopoDS_Face.hxx>
#include <TopoDS_Wire.hxx>

#include <vector>

namespace kel {

struct Tube
{
  std::vector<TopoDS_Shape> faces;        // all facing the same way, in or out
  TopoDS_Wire               first, last;  // of the faces' own edges; null at a point, and both where the tube runs into itself
};

struct CappedTube
{
  TopoDS_Shape solid;        // null when an end lies in no plane
  TopoDS_Face  bottom, top;  // null where there is none
};

// The solid inside the first tube and outside the others, which are holes through it.
CappedTube capped(std::vector<Tube> tubes);

}  // namespace kel
