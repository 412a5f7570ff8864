// What the display must know of resident entities: which have to be drawn anew, and which parts are highlighted.

#include "dbImpEntity.h"

#include <unordered_map>
#include <unordered_set>
#include <utility>

namespace {
int graphicsUpdatesOff = 0;

struct RegenQueue
{
  std::vector<VxDbObjectId> ids;
  std::unordered_set<VxDbObjectId> known;
};
RegenQueue& regenQueue()
{
  static RegenQueue& queue = *new RegenQueue;
  return queue;
}

using Highlights = std::unordered_map<VxDbObjectId, std::vector<VxGiHighlight>>;
Highlights& highlights()
{
  static Highlights& all = *new Highlights;
  return all;
}

constexpr int kOrdinaryStyle = 0;

VxGiHighlight* findHighlight(const VxDbObjectId& id, const VxDbFullSubentPath& path, int style)
{
  for (VxGiHighlight& one : highlights()[id])
    if (one.path == path && (style < 0 || one.style == style))
      return &one;
  return nullptr;
}

void addHighlight(VxDbImpEntity& entity, const VxDbFullSubentPath& path, int style, bool counted)
{
  VxGiHighlight* one = findHighlight(entity.objectId(), path, style);
  if (!one)
  {
    std::vector<VxGiHighlight>& list = highlights()[entity.objectId()];
    one = &list.emplace_back();
    one->path = path;
    one->style = style;
    entity.getGsMarkersAtSubentPath(path, one->markers);
  }
  one->count = counted ? one->count + 1 : 1;
}

bool dropHighlight(const VxDbObjectId& id, const VxDbFullSubentPath& path, int style)
{
  VxGiHighlight* one = findHighlight(id, path, style);
  if (one && --one->count == 0)
  {
    std::vector<VxGiHighlight>& list = highlights()[id];
    list.erase(list.begin() + (one - list.data()));
  }
  return one;
}
}   // namespace

void vxdbQueueForRegen(const VxDbObjectId* ids, int count)
{
  if (graphicsUpdatesOff)
    return;
  RegenQueue& queue = regenQueue();
  for (const VxDbObjectId* id = ids; id != ids + count; ++id)
    if (queue.known.insert(*id).second)
      queue.ids.push_back(*id);
}

std::vector<VxDbObjectId> vxgiTakeRegenQueue()
{
  return std::exchange(regenQueue(), {}).ids;
}

std::vector<VxGiHighlight> vxgiHighlights(const VxDbObjectId& id)
{
  auto found = highlights().find(id);
  return found == highlights().end() ? std::vector<VxGiHighlight>() : found->second;
}

VxDbDatabaseResidentEntitiesGraphicsUpdatesDisabler::VxDbDatabaseResidentEntitiesGraphicsUpdatesDisabler(bool disable)
  : m_disable(disable)
{
  graphicsUpdatesOff += m_disable;
}

VxDbDatabaseResidentEntitiesGraphicsUpdatesDisabler::~VxDbDatabaseResidentEntitiesGraphicsUpdatesDisabler()
{
  graphicsUpdatesOff -= m_disable;
}

bool VxDbDatabaseResidentEntitiesGraphicsUpdatesDisabler::isDisabled()
{
  return graphicsUpdatesOff;
}

// --- the entity's side

void VxDbImpEntity::recordGraphicsModified(bool modified)
{
  setFlags(kGeometryModified, modified);
  if (modified)
    clearGraphicsCache();
}

void VxDbImpEntity::clearGraphicsCache()
{
  const VxDbObjectId id = objectId();
  if (!id.isNull())
    vxdbQueueForRegen(&id, 1);
}

Velt::ErrorStatus VxDbImpEntity::highlight(const VxDbFullSubentPath& path, bool)
{
  addHighlight(*this, path, kOrdinaryStyle, false);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpEntity::unhighlight(const VxDbFullSubentPath& path, bool)
{
  dropHighlight(objectId(), path, kOrdinaryStyle);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbEntity::pushHighlight(const VxDbFullSubentPath& path, int style)
{
  addHighlight(*impEntity(), path, style, true);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbEntity::popHighlight(const VxDbFullSubentPath& path)
{
  constexpr int kAnyStyle = -1;
  return dropHighlight(objectId(), path, kAnyStyle) ? Velt::Ok : Velt::NotFound;
}
