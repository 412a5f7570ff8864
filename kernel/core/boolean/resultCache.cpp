#include "resultCache.h"

#include "../shape/shapes.h"

#include <BRep_Tool.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <list>
#include <mutex>
#include <unordered_map>

namespace kel {
namespace {

constexpr size_t kMost = 45 << 20;   // bytes as estimated by `Load`, up to a tenth too low

struct Entry
{
  CacheKey key;
  size_t hash;
  Outcome answer;

  std::vector<TopoDS_Shape> faces() const
  {
    std::vector<TopoDS_Shape> all = entitiesOf(answer.shape, TopAbs_FACE);
    std::copy_if(key.shapes.begin(), key.shapes.end(), std::back_inserter(all),
                 [](const TopoDS_Shape& shape) { return !shape.IsNull() && shape.ShapeType() == TopAbs_FACE; });
    return all;
  }
};

// Returns the memory for a face and its share of the edges. The constants are measured.
size_t bytesOf(const TopoDS_Face& face)
{
  constexpr size_t kFace = 300, kEdge = 350, kFacePole = 32, kEdgePole = 60;
  size_t bytes = kFace;
  TopLoc_Location place;
  if (const auto spline = Handle(Geom_BSplineSurface)::DownCast(BRep_Tool::Surface(face, place)); !spline.IsNull())
    bytes += kFacePole * spline->NbUPoles() * spline->NbVPoles();
  for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
  {
    double first = 0, last = 0;
    const Handle(Geom_Curve) curve = BRep_Tool::Curve(TopoDS::Edge(edge), place, first, last);
    const auto spline = Handle(Geom_BSplineCurve)::DownCast(curve);
    bytes += kEdge + (spline.IsNull() ? 0 : kEdgePole * spline->NbPoles());
  }
  return bytes;
}

// The memory that entries take. The results of successive steps have most faces in common, so each face counts once.
class Load
{
public:
  void add(const Entry& entry)
  {
    m_bytes += kEntry;
    for (const TopoDS_Shape& face : entry.faces())
    {
      Held& held = m_faces[face.TShape().get()];
      if (held.uses++ == 0)
        m_bytes += held.bytes = bytesOf(TopoDS::Face(face));
      m_bytes += kMention;
    }
  }
  void remove(const Entry& entry)
  {
    m_bytes -= kEntry;
    for (const TopoDS_Shape& face : entry.faces())
    {
      const auto held = m_faces.find(face.TShape().get());
      m_bytes -= kMention;
      if (--held->second.uses > 0)
        continue;
      m_bytes -= held->second.bytes;
      m_faces.erase(held);
    }
  }
  size_t bytes() const { return m_bytes; }

private:
  struct Held
  {
    size_t uses = 0, bytes = 0;
  };
  // Measured in bytes: an entry without its faces, and what lists and histories need for each face.
  static constexpr size_t kEntry = 3000, kMention = 100;

  std::unordered_map<const void*, Held> m_faces;
  size_t m_bytes = 0;
};

struct Memory
{
  std::mutex mutex;
  std::list<Entry> entries;                                             // the latest first
  std::unordered_multimap<size_t, std::list<Entry>::iterator> places;   // by hash
  Load load;

  std::list<Entry>::iterator find(const CacheKey& key, size_t hash)
  {
    const auto [first, last] = places.equal_range(hash);
    const auto found = std::find_if(first, last, [&](const auto& place) {
      const CacheKey& known = place.second->key;
      return known.operation == key.operation && known.numbers == key.numbers &&
             std::equal(known.shapes.begin(), known.shapes.end(), key.shapes.begin(), key.shapes.end(),
                        [](const TopoDS_Shape& a, const TopoDS_Shape& b) { return a.IsEqual(b); });
    });
    return found == last ? entries.end() : found->second;
  }
  void forgetPlace(std::list<Entry>::iterator entry)
  {
    const auto [first, last] = places.equal_range(entry->hash);
    places.erase(std::find_if(first, last, [&](const auto& place) { return place.second == entry; }));
  }
};

Memory& memory()
{
  static Memory& all = *new Memory;   // never destroyed: at the end of the process the engine may be gone already
  return all;
}

size_t hashOf(const CacheKey& key)
{
  size_t hash = size_t(key.operation);
  for (const TopoDS_Shape& shape : key.shapes)
    hash = hash * 31 + std::hash<const void*>()(shape.TShape().get());
  for (const double number : key.numbers)
    hash = hash * 31 + std::hash<double>()(number);
  return hash;
}

}   // namespace

std::optional<Outcome> findInCache(const CacheKey& key)
{
  const size_t hash = hashOf(key);
  Memory& all = memory();
  const std::lock_guard lock(all.mutex);
  const auto found = all.find(key, hash);
  if (found == all.entries.end())
    return std::nullopt;
  all.entries.splice(all.entries.begin(), all.entries, found);
  return found->answer;
}

void addToCache(CacheKey key, const Outcome& answer)
try
{
  const size_t hash = hashOf(key);
  Memory& all = memory();
  std::list<Entry> forgotten;   // freed without the lock
  const std::lock_guard lock(all.mutex);
  if (all.find(key, hash) != all.entries.end())
    return;
  all.entries.push_front({std::move(key), hash, answer});
  all.places.emplace(hash, all.entries.begin());
  all.load.add(all.entries.front());
  while (all.load.bytes() > kMost)
  {
    all.load.remove(all.entries.back());
    all.forgetPlace(std::prev(all.entries.end()));
    forgotten.splice(forgotten.begin(), all.entries, std::prev(all.entries.end()));
  }
}
catch (...)   // out of memory: the new entry may be missing in some of the lists
{
  clearResultCache();
}

void clearResultCache()
{
  Memory& all = memory();
  std::list<Entry> forgotten;
  const std::lock_guard lock(all.mutex);
  forgotten.swap(all.entries);
  all.places.clear();
  all.load = {};
}

}   // namespace kel
