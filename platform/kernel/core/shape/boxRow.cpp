/*
 * Keeps boxes in a tree of levels: level 0 holds the boxes themselves, each box above encloses up
 * to eight below, and the top level has a single one from which the search descends.
 */
#include "boxRow.h"

#include <algorithm>

namespace kel {

namespace {

constexpr size_t kGroup = 8;

}   // namespace

void BoxRow::add(const Bnd_Box& box)
{
  size_t at = size();
  for (size_t level = 0; level == 0 || at > 0; level++)
  {
    if (level > 0)
      at /= kGroup;
    // A new level starts from the first box below, which encloses everything added before: the
    // ninth box (at = 8) opens level 2.
    if (level == m_levels.size())
      m_levels.push_back(level == 0 ? std::vector<Bnd_Box>() : std::vector<Bnd_Box>{m_levels[level - 1].front()});
    if (at == m_levels[level].size())
      m_levels[level].push_back(box);
    else
      m_levels[level][at].Add(box);
  }
}

void BoxRow::leaveFirst(size_t count)
{
  size_t level = 0;
  for (; count > 0; level++)
  {
    std::vector<Bnd_Box>& boxes = m_levels[level];
    boxes.resize(count);
    if (level > 0)
    {
      const std::vector<Bnd_Box>& below = m_levels[level - 1];
      // Boxes cannot shrink by taking one out, so the last group is enclosed anew from the level
      // already cut: with 20 left, the third covers 16 to 19.
      boxes.back().SetVoid();
      for (size_t i = (count - 1) * kGroup; i < below.size(); i++)
        boxes.back().Add(below[i]);
    }
    count = count == 1 ? 0 : (count - 1) / kGroup + 1;
  }
  m_levels.resize(level);
}

bool BoxRow::isOut(const Bnd_Box& box) const
{
  return size() == 0 || isOut(box, m_levels.size() - 1, 0);
}

bool BoxRow::isOut(const Bnd_Box& box, size_t level, size_t at) const
{
  if (m_levels[level][at].IsOut(box))
    return true;
  if (level == 0)
    return false;
  const size_t first = at * kGroup, last = std::min(first + kGroup, m_levels[level - 1].size());
  for (size_t i = first; i < last; i++)
    if (!isOut(box, level - 1, i))
      return false;
  return true;
}

}   // namespace kel
