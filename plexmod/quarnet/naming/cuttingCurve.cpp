/*
 * Follows a curve from one cut to the next by means of a record kept with its owner. The curve is
 * reduced to its sense of turning and the points of its outline, and both are compared with the
 * kept state. Where the points differ, the old outline is moved along and matched with the new
 * one, which carries the edge numbers over and shows a reversal. Record and numbers are written
 * together, so that the next call starts from a matching pair.
 */
#include "cuttingCurve.h"

#include "body/namedXData.h"
#include "kelTopo.h"
#include "namingKel.h"
#include "profileOutlines.h"

namespace {

constexpr const wchar_t* kRecord = L"VxDbCuttingLine";

struct Line
{
  double turn = 0;   // 1: closed, and counter-clockwise as seen along the projection; -1: clockwise; 0: open
  std::vector<VxGePoint3d> points;
  bool operator==(const Line& o) const { return turn == o.turn && points == o.points; }
};

double turnOf(const BODY* curve, const VxGeVector3d& projection)
{
  std::vector<EDGE*> edges;
  std::vector<bool> reversed;
  PersSubentNaming::KELInterface::getProfileEdgesFromProfileBody(curve, edges, reversed);
  std::vector<VxGePoint3d> points;
  for (size_t i = 0; i < edges.size(); ++i)
  {
    constexpr int kSteps = 8;
    const VxModeler::Topo::VxKelEdge edge(edges[i]);
    double first = 0, last = 0;
    edge.getParamRange(first, last);
    // The points must run in the direction of the profile. Otherwise neighbouring edges would not
    // join, and the area below would be wrong.
    if (reversed[i])
      std::swap(first, last);
    for (int step = 0; step <= kSteps; ++step)
      edge.evaluate(first + (last - first) * step / kSteps, points.emplace_back());
  }
  if (points.empty() || points.front().distanceTo(points.back()) > 1e-6)
    return 0;
  // The sum of the cross products is twice the enclosed area, as a vector. A unit square that runs
  // counter-clockwise seen from above gives (0, 0, 2). With the projection (0, 0, -1), along is -2
  // and the result is 1.
  VxGeVector3d area;
  for (size_t i = 1; i < points.size(); ++i)
    area += (points[i - 1] - points[0]).crossProduct(points[i] - points[0]);
  const double along = area.dotProduct(projection);
  return along < 0 ? 1 : along > 0 ? -1 : 0;
}

Line keptLine(const VxDbObject& owner)
{
  const NamedXData data(owner, kRecord);
  Line line;
  line.turn = data.at<double>(0);
  for (size_t at = 1; at + 2 < data.count(); at += 3)
    line.points.emplace_back(data.at<double>(at), data.at<double>(at + 1), data.at<double>(at + 2));
  return line;
}

void keep(VxDbObject& owner, const Line& line)
{
  // The turn comes first, then three reals per point, as keptLine expects. If the points are left
  // out, the next call has no old outline to match and compares only the turn.
  std::vector<VxResValue> values = {line.turn};
  if (3 * line.points.size() <=
      NamedXData::kMostReals)   // edges of longer curves are identified by their indices alone
    for (const VxGePoint3d& point : line.points)
      values.insert(values.end(), {point.x, point.y, point.z});
  NamedXData::write(owner, kRecord, values);
}

// True if the curve has as many corners as before, at least one of them has stayed, and none has taken the former place
// of another. Then they are the same corners, however far the others have moved.
bool haveSameCorners(const ProfileOutlines::Points& before, const ProfileOutlines::Points& now)
{
  constexpr double kSamePlace = 1e-6;
  bool hasOneStayed = false;
  for (size_t i = 0; i < now.size() && before.size() == now.size(); i += 2)
    if (now[i].distanceTo(before[i]) < kSamePlace)
      hasOneStayed = true;
    else
      for (size_t other = 0; other < before.size(); other += 2)
        if (now[i].distanceTo(before[other]) < kSamePlace)
          return false;
  return hasOneStayed;
}

}   // namespace

CuttingCurve followCuttingCurve(VxDbObject& owner, const BODY* curve, const VxGeVector3d& projection, bool isSample,
                                const VxGeMatrix3d& moves)
{
  CuttingCurve result;
  const ProfileOutlines outlines(curve);
  const std::vector<ProfileOutlines::Points> lines = outlines.lines();
  const Line before = keptLine(owner),
             now{turnOf(curve, projection), lines.size() == 1 ? lines[0] : ProfileOutlines::Points()};
  ProfileEdgeNumbers numbers(owner);
  const bool isInMirror = moves.det() < 0;
  // A mirrored curve is examined even if its points are unchanged, because mirroring alone swaps
  // its sides.
  if (!before.points.empty() && (isInMirror || before.points != now.points))
  {
    ProfileOutlines::Points there = before.points;
    for (VxGePoint3d& point : there)
      point.transformBy(moves);
    const ProfileOutlines old({there});
    if (!haveSameCorners(there, now.points))
      numbers.follow(old, outlines);
    const std::vector<OutlineMatch> matches = matchOutlines(old, outlines);
    const bool isReversed = !matches.empty() && matches[0].isReversed;
    // Reversal and mirroring cancel each other out, so an open curve is turned only if exactly one
    // of them applies.
    result.isTurned = !before.turn && !now.turn && isReversed != isInMirror;
  }
  result.isTurned |= before.turn * now.turn < 0;
  if (!isSample && !(before == now))
  {
    keep(owner, now);
    numbers.write(owner);
  }
  const VxArray<UInt32> ids = numbers.ids(curve);
  result.numbers.resize(outlines.edgeCount());
  // Ids are dealt out to the edges in rounds: with 4 edges, the ids at 1 and 5 both go to edge 1.
  for (int at = 0; at < ids.length(); ++at)
    if (VxArray<UInt32>& ofEdge = result.numbers[size_t(at) % result.numbers.size()];
        !(ids[at] & PersSubentNaming::kProfileCorner) && !ofEdge.contains(ids[at]))
      ofEdge.append(ids[at]);
  return result;
}
