/*
 * Remembers the curves from which a step was built as lists of points, writes them to the step's
 * extended data and reads them back, so that edge numbers can pass from old curves to new ones. An
 * object made from input has kernel bodies and points, one that was read has points alone.
 * Comparing and storing therefore use the points, while passOn takes outlines from whichever is
 * present.
 */
#include "latestLines.h"

#include "body/namedXData.h"

namespace {

// Holds for the profile, and then for the path: the number of curves, and for each curve the number of its points and
// the points.
constexpr const wchar_t* record = L"VxDbLatestLines";

}   // namespace

LatestLines::LatestLines(const InputLines& lines, const VxGeMatrix3d& moves)
{
  // An input that gives no body leaves both body and points empty, which passOn takes as absent.
  for (const auto& [line, entity] : {std::pair(&m_profile, lines.profile), {&m_path, lines.path}})
    if ((line->body = lineAsBuilt(entity, moves)))
      line->points = line->outlines().lines();
}

bool LatestLines::areSame(const LatestLines& other) const
{
  // The order of curves and of points counts, too.
  return m_profile.points == other.m_profile.points && m_path.points == other.m_path.points;
}

std::optional<LatestLines> LatestLines::keptBy(const VxDbObject& step)
{
  const NamedXData data(step, record);
  if (!data.isThere())
    return {};
  LatestLines kept;
  size_t at = 0;
  for (Line* const line : {&kept.m_profile, &kept.m_path})
    for (Int32 lines = data.at<Int32>(at++); lines > 0 && at < data.count(); --lines)
    {
      ProfileOutlines::Points& points = line->points.emplace_back();
      for (Int32 left = data.at<Int32>(at++); left > 0 && at < data.count(); --left, at += 3)
        points.emplace_back(data.at<double>(at), data.at<double>(at + 1), data.at<double>(at + 2));
    }
  return kept;
}

Velt::ErrorStatus LatestLines::keep(VxDbObject& step) const
{
  // One profile curve with 3 points and no path gives 1, 3, nine coordinates and 0, so 12 values.
  // The 0 must be written, because keptBy finds the path only by its position after the profile.
  std::vector<VxResValue> values;
  for (const Line* const line : {&m_profile, &m_path})
  {
    values.push_back(Int32(line->points.size()));
    for (const ProfileOutlines::Points& points : line->points)
    {
      values.push_back(Int32(points.size()));
      for (const VxGePoint3d& point : points)
        values.insert(values.end(), {point.x, point.y, point.z});
    }
  }
  // Curves with too many points for extended data are only known in memory.
  return values.size() > NamedXData::mostReals ? Velt::Ok : NamedXData::write(step, record, values);
}

Velt::ErrorStatus LatestLines::forget(VxDbObject& step)
{
  return NamedXData::write(step, record, {});
}

void LatestLines::passOn(InputNumbers& numbers, const LatestLines& next) const
{
  // Pointers to members pick the same input from both objects, so a profile never continues a
  // path.
  for (const auto& [own, line] :
       {std::pair(&numbers.profile, &LatestLines::m_profile), {&numbers.path, &LatestLines::m_path}})
    if (const Line& before = this->*line, &after = next.*line; !before.points.empty() && !after.points.empty())
      own->follow(before.outlines(), after.outlines());
}
