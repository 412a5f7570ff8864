// outline.h
//
// A line around the origin whose vertices are changed at random, as if a user had redrawn it.
#pragma once

#include "drawnBody.h"

#include <vector>

class Outline
{
public:
  Outline(Stage& on, bool isClosed, bool mayBend);

  int count() const { return int(m_corners.size()); }
  Lines lines(double size = 1) const;

  enum Change {
    withoutCorner,
    withCorner,
    cornerMoved,
    fromElsewhere,
    backwards,
    changes,
    trimmed
  };                                        // `trimmed` is for open lines only
  bool change(Change change, int corner);   // false if only start or direction of the line have changed

private:
  struct Corner
  {
    double turn, reach, bulge;
  };
  static VxGePoint3d placeOf(const Corner& corner);

  Stage& m_on;
  bool m_isClosed;
  std::vector<Corner> m_corners;
};
