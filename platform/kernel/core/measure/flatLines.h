// The lines of a flat drawing, in which none lies on another.
//
// Lines in space may look the same, and one may run to and fro on itself, as a circle does from its side. Whether two run
// together is asked of them as wholes. So it does not matter which parts of them are drawn, and in which order.
#pragma once

#include "crossedLines.h"

#include <map>
#include <utility>
#include <vector>

namespace kel {

class FlatLines
{
public:
  using Range = std::pair<double, double>;

  // Keeps a reference to the lines.
  explicit FlatLines(const std::vector<PictureLine>&);

  // Draws what of a part of a line shows nowhere yet: in pieces, none of which turns back.
  std::vector<Range> draw(size_t line, const Range& part);

private:
  // A line up to where it turns back or has gone once around.
  struct Stretch
  {
    const PictureLine* line;
    Range range;
    bool goesOn;   // as the next one does
    Bnd_Box2d box;
    bool isStraight;
    std::vector<size_t> beside;   // stretches that it may run together with
    std::vector<Range> drawn;
  };

  const std::vector<Range>& together(size_t one, size_t other);   // on the first of them
  std::vector<Range> uncovered(size_t stretch, const Range& part);

  std::vector<Stretch> m_stretches;
  std::vector<std::vector<size_t>> m_ofLine;
  std::map<std::pair<size_t, size_t>, std::vector<Range>> m_together;
};

}   // namespace kel
