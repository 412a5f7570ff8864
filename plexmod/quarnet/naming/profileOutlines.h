// profileOutlines.h
//
// The closed lines that a profile consists of, and which of them, corner by corner, go on from those of another profile
// that was drawn in its place. What lies where it lay is the same; then neighbours count, and how far things have moved. A line
// in other sizes keeps its corners.
#pragma once

#include "geBase.h"

#include <vector>

class BODY;
class EDGE;

struct ClosedOutline
{
  struct Side
  {
    int edge = -1;                    // its place in the profile; -1: closes a line that is open
    const EDGE* entity = nullptr;     // none of a line that was kept: each side of it counts as straight or an arc
    VxGePoint3d start, middle, end;   // as the outline runs

    double length() const { return start.distanceTo(middle) + middle.distanceTo(end); }
    VxGeVector3d sag() const { return middle - (start + (end - start) / 2); }   // zero for a straight one
    bool liesOn(const Side& other) const;

  private:
    bool passes(const VxGePoint3d& point) const;
  };

  ClosedOutline reversed() const;
  VxGePoint3d centre() const;
  double size() const;   // from corner to corner of a box around it

  std::vector<Side> sides;   // each begins at the corner of the same number
};

class ProfileOutlines
{
public:
  explicit ProfileOutlines(const BODY* profile);
  // A line as points: its corners, and the middles of its sides between them.
  using Points = std::vector<VxGePoint3d>;
  explicit ProfileOutlines(const std::vector<Points>& kept);
  std::vector<Points> lines() const;

  const std::vector<ClosedOutline>& all() const { return m_all; }   // the outer one first, then the holes
  size_t edgeCount() const { return m_edgeCount; }

private:
  void add(ClosedOutline::Side side);
  void close();

  std::vector<ClosedOutline> m_all;
  size_t m_edgeCount = 0;
};

struct OutlineMatch
{
  int before = 0, after = 0;   // which outlines
  bool isReversed = false;     // the new one runs the other way; corners count along the old one
  std::vector<int> partners;   // for each new corner the old one; -1 for none
};

// Outlines that have no counterpart are left out.
std::vector<OutlineMatch> matchOutlines(const ProfileOutlines& before, const ProfileOutlines& after);
