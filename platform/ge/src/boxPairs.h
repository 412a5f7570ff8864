// boxPairs.h
//
// Finds all pairs of boxes that overlap without comparing each with each: passes over the boxes in order along the axis
// on which they spread widest.
#pragma once

#include <algorithm>
#include <cmath>
#include <vector>

#include "curvePieces.h"

namespace vxge {
// Calls `visit(i, j)` if the boxes of part i of the first list and part j of the second are no farther apart than
// `reach`.
template<class Visit>
void forEachBoxPair(const std::vector<Part>& first, const std::vector<Part>& second, double reach, const Visit& visit)
{
  double low[3] = {INFINITY, INFINITY, INFINITY}, high[3] = {-INFINITY, -INFINITY, -INFINITY};
  for (const std::vector<Part>* row : {&first, &second})
  {
    for (const Part& part : *row)
    {
      for (int i = 0; i < 3; ++i)
      {
        low[i] = std::min(low[i], part.box.low[i]);
        high[i] = std::max(high[i], part.box.high[i]);
      }
    }
  }
  int axis = 0;
  for (int i = 1; i < 3; ++i)
  {
    if (high[i] - low[i] > high[axis] - low[axis])
      axis = i;
  }

  struct Entry
  {
    const Part* part;
    int index;
    int row;
  };
  std::vector<Entry> entries;
  for (size_t i = 0; i < first.size(); ++i)
    entries.push_back({&first[i], static_cast<int>(i), 0});
  for (size_t i = 0; i < second.size(); ++i)
    entries.push_back({&second[i], static_cast<int>(i), 1});
  std::sort(entries.begin(), entries.end(),
            [&](const Entry& a, const Entry& b) { return a.part->box.low[axis] < b.part->box.low[axis]; });

  std::vector<Entry> open[2];
  for (const Entry& entry : entries)
  {
    const Box& box = entry.part->box;
    for (std::vector<Entry>& row : open)
    {
      row.erase(std::remove_if(row.begin(), row.end(),
                               [&](const Entry& old) { return old.part->box.high[axis] < box.low[axis] - reach; }),
                row.end());
    }
    for (const Entry& other : open[1 - entry.row])
    {
      if (other.part->box.meets(box, reach))
        entry.row == 0 ? visit(entry.index, other.index) : visit(other.index, entry.index);
    }
    open[entry.row].push_back(entry);
  }
}
}   // namespace vxge
