// Collects the lines of a flat drawing so that none is drawn on top of another.
//
// Different curves in space may coincide in the projection, and a curve may run back over itself, as a circle does that is seen
// edge-on. Where two lines coincide is determined for whole stretches of them. So the answer does not depend on which parts are
// drawn, or in which order.
#pragma once

#include "pictureLine.h"

#include <map>
#include <utility>
#include <vector>

namespace kel {

class LineOverlaps
{
public:
  using Range = std::pair<double, double>;

  // Keeps a reference to the lines.
  explicit LineOverlaps(const std::vector<PictureLine>&);

  // Marks a part of a line as drawn. Returns those pieces of it that nothing drawn before covers. None of them reverses its
  // direction.
  std::vector<Range> claimUncovered(size_t line, const Range& part);

private:
  // A piece of a line that does not reverse its direction, and makes no more than one full turn.
  struct Stretch
  {
    const PictureLine* line;
    Range range;
    bool isContinued;   // true if the next stretch continues it without a reversal
    Bnd_Box2d box;
    bool isStraight;
    std::vector<size_t> beside;   // stretches that may coincide with this one in places
    std::vector<Range> drawn;
  };

  const std::vector<Range>& commonRanges(size_t one, size_t other);   // ranges of the first one
  std::vector<Range> uncovered(size_t stretch, const Range& part);

  std::vector<Stretch> m_stretches;
  std::vector<std::vector<size_t>> m_ofLine;
  std::map<std::pair<size_t, size_t>, std::vector<Range>> m_commonRanges;
};

}   // namespace kel
