#include "cuttingCurve.h"

#include "body/namedXData.h"
#include "namingKel.h"
#include "profileOutlines.h"

namespace {

constexpr const wchar_t* record = L"VxDbCuttingLine";
constexpr size_t mostPoints = 400;   // extended data has no room for more: then edges are known by their places

std::vector<VxGePoint3d> keptLine(const VxDbObject& owner)
{
  const NamedXData data(owner, record);
  std::vector<VxGePoint3d> points;
  for (size_t at = 0; at + 2 < data.count(); at += 3)
    points.emplace_back(data.at<double>(at), data.at<double>(at + 1), data.at<double>(at + 2));
  return points;
}

void keepLine(VxDbObject& owner, const std::vector<VxGePoint3d>& points)
{
  std::vector<VxResValue> values;
  if (points.size() <= mostPoints)
    for (const VxGePoint3d& point : points)
      values.insert(values.end(), {point.x, point.y, point.z});
  NamedXData::write(owner, record, values);
}

}   // namespace

std::vector<VxArray<UInt32>> numbersOfCuttingCurve(VxDbObject& owner, const BODY* curve, bool isSample)
{
  const ProfileOutlines line(curve);
  const std::vector<VxGePoint3d> before = keptLine(owner), now = line.line();
  ProfileEdgeNumbers numbers(owner);
  if (!before.empty() && before != now)
    numbers.follow(ProfileOutlines(before), line);
  if (!isSample && before != now && (!before.empty() || line.edgeCount() > 1))
  {
    keepLine(owner, now);
    numbers.write(owner);
  }
  const VxArray<UInt32> ids = numbers.ids(curve);
  std::vector<VxArray<UInt32>> ofEdges(line.edgeCount());
  for (size_t at = 0; at < size_t(ids.length()); ++at)
    if (!(ids[int(at)] & PersSubentNaming::kProfileCorner) && !ofEdges[at % ofEdges.size()].contains(ids[int(at)]))
      ofEdges[at % ofEdges.size()].append(ids[int(at)]);
  return ofEdges;
}
