/*
 * Keeps the points of the profile and path curves from which a step was last built, so a later
 * build can be compared with them and its edge numbers carried on. They come from freshly numbered
 * curve bodies or from extended data on the step; a record read back has points but no bodies.
 */
#include "lastBuiltCurves.h"

#include "body/namedXData.h"

namespace {

// Holds for the profile, and then for the path: the number of curves, and for each curve the number of its points and
// the points.
constexpr const wchar_t* kRecord = L"VxDbLatestLines";

}   // namespace

LastBuiltCurves::LastBuiltCurves(const InputCurves& curves, const VxGeMatrix3d& moves)
{
  for (const auto& [input, entity] : {std::pair(&m_profile, curves.profile), {&m_path, curves.path}})
    if ((input->body = numberedCurveAsBuilt(entity, moves)))
      input->points = input->outlines().lines();
}

bool LastBuiltCurves::areSame(const LastBuiltCurves& other) const
{
  return m_profile.points == other.m_profile.points && m_path.points == other.m_path.points;
}

std::optional<LastBuiltCurves> LastBuiltCurves::storedIn(const VxDbObject& step)
{
  const NamedXData data(step, kRecord);
  if (!data.isThere())
    return {};
  LastBuiltCurves kept;
  size_t at = 0;
  for (Input* const input : {&kept.m_profile, &kept.m_path})
    for (Int32 curves = data.at<Int32>(at++); curves > 0 && at < data.count(); --curves)
    {
      ProfileOutlines::Points& points = input->points.emplace_back();
      for (Int32 left = data.at<Int32>(at++); left > 0 && at < data.count(); --left, at += 3)
        points.emplace_back(data.at<double>(at), data.at<double>(at + 1), data.at<double>(at + 2));
    }
  return kept;
}

Velt::ErrorStatus LastBuiltCurves::store(VxDbObject& step) const
{
  // A flat list with each count before what it counts. One profile curve of two points and no path
  // gives 1, 2, six coordinates and 0, nine values in all. storedIn has to read in the same order.
  std::vector<VxResValue> values;
  for (const Input* const input : {&m_profile, &m_path})
  {
    values.push_back(Int32(input->points.size()));
    for (const ProfileOutlines::Points& points : input->points)
    {
      values.push_back(Int32(points.size()));
      for (const VxGePoint3d& point : points)
        values.insert(values.end(), {point.x, point.y, point.z});
    }
  }
  // Curves with too many points for extended data are only kept in memory.
  return values.size() > NamedXData::kMostReals ? Velt::Ok : NamedXData::write(step, kRecord, values);
}

Velt::ErrorStatus LastBuiltCurves::removeFrom(VxDbObject& step)
{
  return NamedXData::write(step, kRecord, {});
}

void LastBuiltCurves::continueNumbers(InputEdgeNumbers& numbers, const LastBuiltCurves& next) const
{
  // Profile and path are followed separately, so a path missing on one side does not stop the
  // numbers of the profile.
  for (const auto& [own, input] :
       {std::pair(&numbers.profile, &LastBuiltCurves::m_profile), {&numbers.path, &LastBuiltCurves::m_path}})
    if (const Input& before = this->*input, &after = next.*input; !before.points.empty() && !after.points.empty())
      own->follow(before.outlines(), after.outlines());
}
