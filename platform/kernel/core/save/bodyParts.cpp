/*
 * Packs each edge use into one number, the position above two bits of orientation, and takes it
 * apart again on reading. For borders, refuseCrowds counts how many uses start at the same vertex.
 */
#include "bodyParts.h"

#include <algorithm>

namespace kel {

void write(ByteWriter& out, const std::vector<FiledUse>& uses)
{
  out.whole(uses.size());
  // Edge 5 reversed becomes 5 << 2 | 1 = 21.
  for (const FiledUse& use : uses)
    out.whole(uint64_t(use.edge) << 2 | use.orientation);
}

std::vector<FiledUse> readUses(ByteReader& in, size_t edges)
{
  std::vector<FiledUse> uses;
  for (int count = in.count(1); count > 0; count--)
  {
    const int code = in.below(edges << 2);
    if ((code & 3) == TopAbs_EXTERNAL)
      throw Standard_Failure("an edge is used in no way that there is");
    uses.push_back({code >> 2, TopAbs_Orientation(code & 3)});
  }
  if (uses.empty())
    throw Standard_Failure("a border or wire has no edges");
  return uses;
}

void refuseCrowds(const std::vector<FiledUse>& border, const std::vector<FiledEnds>& ends)
{
  if (border.size() <= kCrowd)
    return;
  std::vector<int> vertices;
  for (const FiledUse& use : border)
    vertices.push_back(use.start(ends));
  // Sorting puts equal vertices side by side, so two equal ones kCrowd apart mean at least 1001
  // starts there; 1000 still pass.
  std::sort(vertices.begin(), vertices.end());
  for (size_t i = kCrowd; i < vertices.size(); i++)
    if (vertices[i] == vertices[i - kCrowd])
      throw Standard_Failure("too many edges meet at one point of a face");
}

}   // namespace kel
