/*
 * Turns entities into records that the manager stores under an id, and finds the entities again
 * from such a record, in the same body after a rebuild or in another one. `BodyNames` does both
 * halves: `describe` and `addDifferences` fill a record, `find` searches with it. Mirroring is
 * noted in the record at creation and compared with the present state at lookup. The remaining
 * functions collect, search and check the step ids in names.
 */
#include "bodyNames.h"
#include "entityNames.h"

#include <algorithm>

namespace PersSubentNaming {
namespace {

// True if the step that named the entity is marked as mirrored. If the entity has no names, the step that named a
// neighbour counts.
bool isInMirror(const PersSubentManager& manager, const PersSubentRecord& record)
{
  const ExplicitIds names = !record.own.empty() || record.around.empty() ? record.own : record.around.front();
  return !names.empty() && manager.isMirrored(names.front().step);
}

bool wasInMirror(const PersSubentRecord& record)
{
  // A list with a single name is the mark that `createNewPersSubent` appends for a mirrored
  // entity.
  return std::any_of(record.neighbourOrder.begin(), record.neighbourOrder.end(),
                     [](const ExplicitIds& names) { return names.size() == 1; });
}

}   // namespace

namespace SolidPersSubentManager {

uint32_t createNewPersSubent(PersSubentManager* manager, const BODY* body, const ENTITY* entity, bool fromOtherDatabase,
                             int)
{
  PersSubentRecord record;
  const BodyNames names(body);
  // An entity that cannot be described gets no record, and the id 0 tells the caller so.
  if (!names.describe(entity, record))
    return 0;
  names.addDifferences(entity, record);
  // Only the length of the added list matters to `wasInMirror`. The name in it is just the first
  // one at hand, which is why `neighbourOrder` must not be empty.
  if (!record.neighbourOrder.empty() && isInMirror(*manager, record))
    record.neighbourOrder.push_back({record.neighbourOrder.front().front()});
  record.otherDatabase = fromOtherDatabase;
  return manager->addPersSubent(std::move(record));
}

void getEntitiesFromPersSubentId(PersSubentManager* manager, uint32_t id, const BODY* body, IsToBeHandedCallback*,
                                 std::vector<ENTITY*>& entities)
{
  entities.clear();
  // Only a closed solid shows by the order of its faces that it was mirrored. The faces of a sheet may keep their
  // order, because its normals may be reversed as well.
  const bool hasOutside = VxModeler::Topo::VxKelBody(body).isClosedSolid();
  // The flag is true only if the mirroring has changed since the record was made: mirrored then
  // and now gives false, mirrored only now gives true. An unknown id leaves the list empty.
  if (const PersSubentRecord* record = manager->persSubent(id))
    entities = BodyNames(body).find(*record, hasOutside && isInMirror(*manager, *record) != wasInMirror(*record));
}

// All entities must belong to the body of the first one, because its names are gathered once for
// the whole list. Result `i` belongs to entity `i` and stays empty if that entity cannot be
// described.
std::vector<std::vector<ENTITY*>> findEntitiesInOtherBody(const std::vector<const ENTITY*>& entities, const BODY* other)
{
  std::vector<std::vector<ENTITY*>> found(entities.size());
  if (entities.empty())
    return found;
  const BodyNames names(KELInterface::getOwningBody(entities.front())), others(other);
  for (size_t i = 0; i < entities.size(); ++i)
    if (PersSubentRecord record; names.describe(entities[i], record))
    {
      names.addDifferences(entities[i], record);
      found[i] = others.find(record);
    }
  return found;
}

void findEntitiesInOtherBody(const ENTITY* entity, const BODY* other, std::vector<ENTITY*>& entities)
{
  entities = findEntitiesInOtherBody(std::vector<const ENTITY*>{entity}, other).front();
}

void getStepIdsFromEntity(const ENTITY* entity, bool around, std::vector<uint32_t>& steps)
{
  steps.clear();
  const auto addStepsOf = [&steps](const ENTITY* carrier) {
    for (const ExplicitId& name : namesOf(carrier))
      if (std::find(steps.begin(), steps.end(), name.step) == steps.end())
        steps.push_back(name.step);
  };
  addStepsOf(entity);
  if (!around)
    return;
  std::vector<FACE*> faces;
  if (const EDGE* edge = KELInterface::castToEdge(entity))
    KELInterface::getAllEdgeFaces(edge, faces);
  else if (const VERTEX* vertex = KELInterface::castToVertex(entity))
  {
    bool enclosed;
    KELInterface::getAllVertexFaces(vertex, faces, enclosed);
  }
  // For a face or a body the list is still empty here, so only its own steps count.
  std::for_each(faces.begin(), faces.end(), addStepsOf);
}

void findEntitiesWithStepId(const BODY* body, uint32_t step, bool around, std::vector<ENTITY*>& entities)
{
  entities.clear();
  std::vector<uint32_t> steps;
  for (ENTITY* entity : allEntities(body))
  {
    // The call clears `steps` first, so one vector can serve all entities.
    getStepIdsFromEntity(entity, around, steps);
    if (std::find(steps.begin(), steps.end(), step) != steps.end())
      entities.push_back(entity);
  }
}

void convertToPrimitive(PersSubentManager* manager, BODY* body, uint32_t step)
{
  // Step 0 asks for a new step. The `true` lets entities with earlier names get one of this step
  // as well.
  SolidReevaluate::reevaluatePrimitive(manager, step ? step : manager->createNewStep(), true, body);
}

bool isValidBody(const PersSubentManager* manager, const BODY* body)
{
  std::vector<uint32_t> steps;
  KELInterface::getAllStepIdsFromBody(body, steps);
  // A body without names is valid, since there is no step to object to.
  return std::all_of(steps.begin(), steps.end(),
                     [manager](uint32_t step) { return isFixedNumber(step) || manager->wasIssued(step); });
}

}   // namespace SolidPersSubentManager
}   // namespace PersSubentNaming
