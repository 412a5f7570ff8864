// What bodies of the save form are made of, as their writer and their reader agree on it.
//
// A list is its count and its items. A position is that of an item in an earlier list; where there may be none it is one
// higher, and 0 stands for none.
//
//   the kind of entity
//   curves, curves on surfaces, surfaces
//   vertices      point, tolerance
//   edges         position of the curve (or none), range, tolerance, EdgeFlag, positions of both vertices;
//                 list of the surfaces that it lies on: position, that of the curve there and of a seam's second one (or none),
//                   whether the range is the edge's, otherwise the range;
//                 list of surfaces that go on smoothly in each other: two positions, the continuity
//   faces         position of the surface, tolerance, FaceFlag, list of borders: each a list of edge uses
//   solids        list of shells: each a list of positions of faces
//   wires         list of edge uses
//   attributes    list of sets: AttribFlag, what that says is there, list of numbers with names, list of names;
//                 position of the entity's own set (or none); of a body lists of these for faces, edges and vertices
#pragma once

#include "bytes.h"

#include <TopAbs_Orientation.hxx>

#include <vector>

namespace kel {

enum EdgeFlag { kSameParameter = 1, kSameRange = 2, kNoLength = 4, kEdgeFlagsEnd = 8 };
enum FaceFlag { kReversedFace = 1, kNaturalBorders = 2, kFaceFlagsEnd = 4 };
enum AttribFlag { kColor = 1, kMaterial = 2, kMapper = 4, kVisualStyle = 8, kAttribFlagsEnd = 16 };

// Positions of the vertices of an edge.
struct FiledEnds
{
  int start, end;
};

// An edge in a border or a wire.
struct FiledUse
{
  int edge;   // its position
  TopAbs_Orientation orientation;

  bool isReversed() const { return orientation == TopAbs_REVERSED; }
  int start(const std::vector<FiledEnds>& ends) const { return isReversed() ? ends[edge].end : ends[edge].start; }
  int end(const std::vector<FiledEnds>& ends) const { return isReversed() ? ends[edge].start : ends[edge].end; }
};

void write(ByteWriter&, const std::vector<FiledUse>&);
std::vector<FiledUse> readUses(ByteReader&, size_t edges);   // of so many edges

// More edges at one point of a border, or more faces along one edge, are refused in both directions: the time for finding a
// way through them grows with the square of their number.
inline constexpr size_t kCrowd = 1000;
void refuseCrowds(const std::vector<FiledUse>& border, const std::vector<FiledEnds>&);
inline void refuseCrowd(size_t facesAtEdge)
{
  if (facesAtEdge > kCrowd)
    throw Standard_Failure("too many faces share an edge");
}

}   // namespace kel
