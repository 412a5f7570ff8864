/*
 * Keeps a short list of edited bodies and finds the one that matches a given body but for
 * rounding. Bodies are compared part by part: the same number, kinds and orientations in the same
 * order, and places that differ by less than kSamePlace. The match is returned with a history that
 * leads from each part of the given body to its counterpart. The list is shared by all threads and
 * touched only under its mutex.
 */
#include "editedLately.h"

#include "tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRep_Tool.hxx>
#include <TopExp.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <deque>
#include <mutex>
#include <optional>

namespace kel {

namespace {

constexpr size_t kMost = 32;
constexpr int kLargest = 5000;   // parts: so none of them weighs much

struct Entry
{
  // The count is kept so that a body of another size is passed over without listing its parts.
  TopoDS_Shape body;
  int parts;
};

struct Memory
{
  std::mutex mutex;
  std::deque<Entry> entries;   // the latest first
};

Memory& memory()
{
  static Memory& all = *new Memory;   // the engine may be gone at the end of the process
  return all;
}

// Each part once, counted from 1, in the order in which the engine walks through the body. Indices
// of two bodies can be paired only because of this order.
TopTools_IndexedMapOfShape partsOf(const TopoDS_Shape& body)
{
  TopTools_IndexedMapOfShape parts;
  TopExp::MapShapes(body, parts);
  return parts;
}

// A corner, or the middle of an edge or a face. None where the engine has none.
std::optional<gp_Pnt> placeOf(const TopoDS_Shape& part)
{
  if (part.ShapeType() == TopAbs_VERTEX)
    return BRep_Tool::Pnt(TopoDS::Vertex(part));
  // An edge without length has no curve in space to take a middle from.
  if (part.ShapeType() == TopAbs_EDGE && !BRep_Tool::Degenerated(TopoDS::Edge(part)))
  {
    const BRepAdaptor_Curve curve(TopoDS::Edge(part));
    return curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2);
  }
  if (part.ShapeType() != TopAbs_FACE)
    return {};
  const BRepAdaptor_Surface surface(TopoDS::Face(part));
  return surface.Value((surface.FirstUParameter() + surface.LastUParameter()) / 2,
                       (surface.FirstVParameter() + surface.LastVParameter()) / 2);
}

// What was made in the same steps lists its parts in the same order.
bool differInLastDigits(const TopTools_IndexedMapOfShape& some, const TopTools_IndexedMapOfShape& others)
{
  // Both lists must be equally long, which the caller sees to. The walk stops at the first place
  // that is too far off.
  double most = 0;
  for (int i = 1; i <= some.Extent() && most < kSamePlace; i++)
  {
    if (some(i).ShapeType() != others(i).ShapeType() || some(i).Orientation() != others(i).Orientation())
      return false;
    const std::optional<gp_Pnt> one = placeOf(some(i)), other = placeOf(others(i));
    if (one.has_value() != other.has_value())
      return false;
    if (one)
      most = std::max(most, one->Distance(*other));
  }
  // A body with no difference at all is turned down too: it would offer nothing new to try.
  return most > 0 && most < kSamePlace;
}

}   // namespace

void rememberEdited(const TopoDS_Shape& body)
{
  const int parts = partsOf(body).Extent();
  if (parts > kLargest)
    return;
  Memory& all = memory();
  const std::lock_guard lock(all.mutex);
  // Nothing looks for duplicates, so a body remembered twice takes two of the 32 places.
  all.entries.push_front({body, parts});
  if (all.entries.size() > kMost)
    all.entries.pop_back();
}

Outcome asEditedLately(const TopoDS_Shape& body)
{
  std::deque<Entry> known;
  {
    Memory& all = memory();
    const std::lock_guard lock(all.mutex);
    // Copied, so that the slow comparison runs without holding up other threads.
    known = all.entries;
  }
  const TopTools_IndexedMapOfShape own = partsOf(body);
  for (const Entry& entry : known)
  {
    const TopTools_IndexedMapOfShape theirs =
      entry.parts == own.Extent() ? partsOf(entry.body) : TopTools_IndexedMapOfShape();
    // An empty list stands for a different number of parts. The first match wins, which is the
    // latest one.
    if (theirs.IsEmpty() || !differInLastDigits(own, theirs))
      continue;
    Outcome result;
    result.shape = entry.body;
    result.history = new BRepTools_History;
    for (int i = 1; i <= own.Extent(); i++)
      if (BRepTools_History::IsSupportedType(own(i)))
        result.history->AddModified(own(i), theirs(i));
    return result;
  }
  return noWay("no such body was edited lately");
}

}   // namespace kel
