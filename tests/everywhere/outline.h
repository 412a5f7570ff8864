// outline.h
//
// A line around the origin, which is drawn anew with other corners.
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
  };                                        // the last one only for lines that are open
  bool change(Change change, int corner);   // whether it is another line now, and not the same told otherwise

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
