// Boxes in a row, asked again and again whether another one is away from them all, while the row grows.
//
// Neighbours in the row mostly lie near each other. So each few of them have a box around them, and a search leaves out whole
// stretches.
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
  void leaveFirst(size_t count);   // at least one, and no more than there are
  bool isOut(const Bnd_Box&) const;

private:
  std::vector<Bnd_Box> m_boxes, m_around;   // the second ones each around a few of the first
};

}   // namespace kel
