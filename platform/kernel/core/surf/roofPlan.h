// The plan of a roof of even slope: how the parallels of an outline meet themselves on their way in.
//
//     +-------------------------+        Each piece of the outline moves along its normals, and between two pieces goes a
//    /  '.                   .'  \       border. Up to the distance of the radius there it leads straight in; from there on
//   |     +-----------------+     |      it is a ridge, where the parallels of both meet. Ridges begin where the outline bends
//   |     +-----------------+     |      most, so there it is divided; at corners they begin at once. Where two of them meet,
//    \  .'                   '.  /       the piece between them is used up, and one goes on between its neighbours.
//     +-------------------------+
#pragma once

#include "bentOutline.h"

#include <cmath>
#include <optional>
#include <vector>

namespace kel {

// The parallels of two places meet at a distance.
struct Meeting
{
  double before = 0, after = 0, distance = 0;

  double apart() const { return after - before; }
};

// All meetings from one on inwards. Both places move apart on the outline, or towards each other from beyond a corner. Half of
// that is the way by which the ridge is measured.
class Ridge
{
public:
  Ridge(const BentOutline& outline, const Meeting& start, double farthest);   // ends earlier where it cannot go on

  Meeting at(double way) const;
  Meeting atDistance(double distance) const;
  double wayTo(const Meeting& meeting) const { return std::abs(meeting.apart() - m_known.front().apart()) / 2; }
  std::optional<double> wayOver(double place, bool arriving) const;   // nothing for places that it does not pass
  double start() const { return m_known.front().distance; }
  double end() const { return m_known.back().distance; }

private:
  std::optional<Meeting> meetingAt(double way, double leastMiddle, double mostMiddle) const;
  std::optional<Meeting> meetingBetween(const Meeting& one, const Meeting& other, double way) const;

  const BentOutline* m_outline;
  double m_sense;   // 1 for places that move apart
  std::vector<Meeting> m_known;
  double m_clear = 0;   // way from which on the places are far enough apart to tell how their normals cross
};

struct RoofPlan
{
  struct Piece
  {
    size_t edge;
    double first, last;   // places
    double radius;        // of an arc that comes to its centre; otherwise infinite
    size_t left, right;   // the borders between which it ends, at the distance or before
    bool isUsedUp = false;
  };
  struct Border
  {
    size_t before, after;   // pieces
    Meeting from, to;
    std::optional<Ridge> ridge;   // straight up to where it starts; without one all the way
    size_t start = 0, end = 0;    // corners of the plan, the same for a border that comes to nothing
  };

  std::vector<Piece> pieces;     // as they follow each other
  std::vector<Border> borders;   // first those that begin at the outline, each where the piece with its number does
  size_t corners = 0;
};

// Up to the outline's distance. Throws where nothing is left before, or where the outline would fall apart.
RoofPlan roofPlan(const BentOutline& outline);

}   // namespace kel
