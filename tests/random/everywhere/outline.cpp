/*
 * Keeps each vertex as an angle around the origin, a distance from it and the bulge of the segment
 * that follows. The constructor spreads the vertices over a full turn, or half a turn for an open
 * line. Edits alter this list in place, and lines() computes points from its current state.
 */
#include "outline.h"

#include <algorithm>
#include <cmath>

Outline::Outline(Stage& on, bool isClosed, bool mayBend) : m_on(on), m_isClosed(isClosed)
{
  // Two straight segments enclose no area, so a closed line starts with three corners, or with two
  // whose segments are both bent.
  const int corners = (isClosed && !mayBend ? 3 : 2) + on.pick(5);
  for (int i = 0; i < corners; ++i)
    m_corners.push_back({(isClosed ? 2 : 1) * M_PI * i / corners + 0.3 + 0.05 * on.pick(3), 3 + 0.5 * on.pick(3),
                         mayBend && ((isClosed && corners == 2) || on.pick(4) == 3) ? 0.3 + 0.1 * i : 0});
}

VxGePoint3d Outline::placeOf(const Corner& corner)
{
  return {corner.reach * std::cos(corner.turn), corner.reach * std::sin(corner.turn), 0};
}

Lines Outline::lines(double size) const
{
  Lines lines;
  for (const Corner& corner : m_corners)
  {
    lines.profile.append(VxGePoint3d() + placeOf(corner).asVector() * size);
    lines.bulges.push_back(corner.bulge);
  }
  return lines;
}

bool Outline::change(Change change, int at)
{
  if (change == withoutCorner && count() <= (m_isClosed ? 3 : 2))
    change = withCorner;
  switch (change)
  {
  case withoutCorner:
    m_on.say("without corner %d", at);
    m_corners.erase(m_corners.begin() + at);
    break;
  case withCorner: {
    m_on.say("corner before %d", at);
    const Corner& next = m_corners[size_t(at)];
    // Before the first corner of a closed line, the last one counts a full turn back: with corners
    // at 0.3 and 3.44, last is -2.84 and the new angle about -1.58.
    const double last = at           ? m_corners[size_t(at - 1)].turn
                        : m_isClosed ? m_corners.back().turn - 2 * M_PI
                                     : next.turn - 0.6;
    m_corners.insert(m_corners.begin() + at, {last + (next.turn - last) * 0.4, 4.5, 0});
    break;
  }
  case cornerMoved:
    m_on.say("corner %d moved", at);
    m_corners[size_t(at)].reach += 0.4;
    break;
  case fromElsewhere:
    m_on.say("from corner %d", at);
    if (m_isClosed)
      std::rotate(m_corners.begin(), m_corners.begin() + at, m_corners.end());
    break;
  case trimmed: {
    m_on.say("trimmed");
    Corner& end = 2 * at < count() ? m_corners.front() : m_corners.back();
    const Corner& next = 2 * at < count() ? m_corners[1] : m_corners[size_t(count() - 2)];
    // A bulge belongs to the vertex where its segment starts, for the final segment the last but
    // one. Bent segments stay, as a point on the chord would leave the arc.
    if ((2 * at < count() ? end : next).bulge != 0)
      break;
    const VxGePoint3d from = placeOf(end), to = from + (placeOf(next) - from) * 0.3;
    end.turn = std::atan2(to.y, to.x);
    end.reach = std::hypot(to.x, to.y);
    break;
  }
  default: {
    m_on.say("backwards");
    std::reverse(m_corners.begin(), m_corners.end());
    std::vector<double> bulges;
    for (const Corner& corner : m_corners)
      bulges.push_back(-corner.bulge);
    // Each segment now starts at its former end, so it takes the negated bulge of the next vertex:
    // 0, 0.4, 0 becomes -0.4, 0, 0.
    for (size_t i = 0; i < m_corners.size(); ++i)
      m_corners[i].bulge = bulges[(i + 1) % m_corners.size()];
  }
  }
  return change != fromElsewhere && change != backwards;
}
