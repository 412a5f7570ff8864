// Boxes in a row, asked again and again whether another one is away from them all, while the row grows.
//
// Neighbours in the row mostly lie near each other. So each few of them have a box around them, and each few of those again:
// a search leaves out whole stretches.
#pragma once

#include <Bnd_Box.hxx>

#include <vector>

namespace kel {

class BoxRow
{
public:
  size_t size() const { return m_levels.empty() ? 0 : m_levels.front().size(); }
  const Bnd_Box& operator[](size_t at) const { return m_levels.front()[at]; }

  void add(const Bnd_Box&);
  void leaveFirst(size_t count);   // no more than there are
  bool isOut(const Bnd_Box&) const;

private:
  bool isOut(const Bnd_Box&, size_t level, size_t at) const;

  std::vector<std::vector<Bnd_Box>> m_levels;   // the boxes, those around them, and so on up to a single one
};

}   // namespace kel
