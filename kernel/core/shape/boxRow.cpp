/*
 * Keeps the boxes and, for each run of kFew of them, a common box that lets isOut() skip the run.
 */
#include "boxRow.h"

#include <algorithm>

namespace kel {

static constexpr size_t kFew = 64;

void BoxRow::add(const Bnd_Box& box)
{
  if (size() % kFew == 0)
    m_groupBoxes.emplace_back();
  m_groupBoxes.back().Add(box);
  m_boxes.push_back(box);
}

void BoxRow::keepFirst(size_t count)
{
  m_boxes.resize(count);
  // Rounds up: 64 boxes need one group, 65 need two.
  m_groupBoxes.resize((count + kFew - 1) / kFew);
  // A box cannot shrink, so the last group's is built anew from the boxes that remain.
  m_groupBoxes.back().SetVoid();
  for (size_t i = (m_groupBoxes.size() - 1) * kFew; i < count; ++i)
    m_groupBoxes.back().Add(m_boxes[i]);
}

bool BoxRow::isOut(const Bnd_Box& box) const
{
  for (size_t few = 0; few < m_groupBoxes.size(); ++few)
    if (!m_groupBoxes[few].IsOut(box))
      for (size_t i = few * kFew; i < std::min(size(), (few + 1) * kFew); ++i)
        if (!m_boxes[i].IsOut(box))
          return false;
  return true;
}

}   // namespace kel
