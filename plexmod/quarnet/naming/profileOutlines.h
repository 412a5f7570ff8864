// profileOutlines.h
//
// The closed outlines of a profile, and a comparison of two profiles, the second of which was drawn in place of the first. It finds
// the corners that correspond to each other. Corners in the same place do; the others are matched by their neighbours and by how
// far they have moved. An outline that only has other sizes keeps all its corners.
#pragma once

#include "geBase.h"

#include <vector>

class BODY;
class EDGE;

struct ClosedOutline
{
  struct Side
  {
    int edge = -1;                    // index in the profile; -1: a side that closes an open line
    const EDGE* entity = nullptr;     // null if read from extended data: then the side counts as straight or an arc
    VxGePoint3d start, middle, end;   // in the direction of the outline

    double length() const { return start.distanceTo(middle) + middle.distanceTo(end); }
    VxGeVector3d sag() const { return middle - (start + (end - start) / 2); }   // zero for a straight one
    bool liesOn(const Side& other) const;

  private:
    bool passes(const VxGePoint3d& point) const;
  };

  ClosedOutline reversed() const;
  VxGePoint3d centre() const;
  double size() const;   // diagonal of its bounding box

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
  int before = 0, after = 0;   // indices of the two outlines
  bool isReversed = false;     // the new one runs the other way; its corners are then numbered in the old direction
  std::vector<int> partners;   // old corner for each new one; -1: none
};

// Outlines that have no counterpart are left out.
std::vector<OutlineMatch> matchOutlines(const ProfileOutlines& before, const ProfileOutlines& after);
