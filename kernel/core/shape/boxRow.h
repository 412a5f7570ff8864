// A growing list of bounding boxes, for repeated tests whether another box intersects none of them.
//
// Neighbours in the list mostly lie near each other. So each group of them has a common box, and a search skips whole groups.
#pragma once

#include <Bnd_Box.hxx>

#include <vector>

namespace kel {

class BoxRow
{
public:
  size_t size() const { return m_boxes.size(); }
  const Bnd_Box& operator[](size_t at) const { return m_boxes[at]; }

  void add(const Bnd_Box&);
  void keepFirst(size_t count);   // drops the others; count is at least 1 and at most size()
  bool isOut(const Bnd_Box&) const;

private:
  std::vector<Bnd_Box> m_boxes, m_groupBoxes;
};

}   // namespace kel
