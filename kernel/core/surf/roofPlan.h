// The plan of a roof of constant slope: where the offsets of an outline meet each other on their way inwards.
//
//     +-------------------------+        Each piece of the outline is offset inwards. The border between two pieces is straight at
//    /  '.                   .'  \       first. From the distance at which the offset reaches the centre of curvature it is a
//   |     +-----------------+     |      ridge, in which the offsets of both pieces meet. So the outline is divided where its
//   |     +-----------------+     |      curvature is greatest. At corners, ridges begin at once. Where two ridges meet, the piece
//    \  .'                   '.  /       between them vanishes, and one ridge continues.
//     +-------------------------+
#pragma once

#include "outlineCurve.h"

#include <cmath>
#include <optional>
#include <vector>

namespace kel {

// Two places on the outline, and the distance at which their offsets meet.
struct Meeting
{
  double before = 0, after = 0, distance = 0;

  double separation() const { return after - before; }
};

// A ridge: all meetings from a first one inwards. On the way both places move apart on the outline, or towards each other on the
// extended edges of a corner. Points of the ridge are given by its progress, which is half the change of the distance between both
// places.
class Ridge
{
public:
  Ridge(const OutlineCurve& outline, const Meeting& start, double farthest);   // ends earlier if it cannot be continued

  Meeting at(double progress) const;
  Meeting atDistance(double distance) const;
  double progressTo(const Meeting& meeting) const
  {
    return std::abs(meeting.separation() - m_known.front().separation()) / 2;
  }
  // Returns the progress at which a meeting of the ridge has the given place on the outline: with `arriving` as Meeting::before,
  // otherwise as Meeting::after. Nothing if there is no such meeting.
  std::optional<double> progressAt(double place, bool arriving) const;
  double startDistance() const { return m_known.front().distance; }
  double endDistance() const { return m_known.back().distance; }

private:
  std::optional<Meeting> meetingAt(double progress, double leastMiddle, double mostMiddle) const;
  std::optional<Meeting> meetingBetween(const Meeting& one, const Meeting& other, double progress) const;

  const OutlineCurve* m_outline;
  double m_sense;   // 1 if both places move apart, -1 if they come together
  std::vector<Meeting> m_known;
  double m_clear = 0;   // from this progress on, both places are far enough apart to tell where their normals intersect
};

struct RoofPlan
{
  struct Piece
  {
    size_t edge;
    double first, last;   // where it begins and ends on the outline
    double radius;        // of an arc whose offsets shrink to its centre; otherwise infinite
    size_t left, right;   // the borders on both sides at its inner end
    bool isUsedUp = false;
  };
  struct Border
  {
    size_t before, after;   // pieces
    Meeting from, to;
    // The border is straight up to the start of the ridge, or all the way if there is none.
    std::optional<Ridge> ridge;
    size_t startCorner = 0, endCorner = 0;   // numbers of corners: equal if the border has no length
  };

  std::vector<Piece> pieces;     // as they follow each other
  std::vector<Border> borders;   // first those that begin at the outline: border i where piece i does
  size_t cornerCount = 0;
};

// Returns the plan up to the offset distance of the outline. Throws if the outline vanishes before this distance is reached, or
// would fall apart.
RoofPlan roofPlan(const OutlineCurve& outline);

}   // namespace kel
