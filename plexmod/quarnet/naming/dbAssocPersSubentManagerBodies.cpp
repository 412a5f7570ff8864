// Gives names to the parts of kernel bodies, reads these names, and returns what else callers need to know about such
// bodies.

#include "dbAssocPersSubentManager.h"

#include "body/dbImpModelerGeometry.h"
#include "convert/wireBodies.h"
#include "dbImpAssocPersSubentManager.h"
#include "dbOpen.h"
#include "engineArrays.h"
#include "namingKel.h"
#include "openNamingManager.h"

using Velt::ErrorStatus;
using Manager = VxDbAssocPersSubentManager;
namespace Kel = PersSubentNaming::KELInterface;
namespace Names = PersSubentNaming::SolidReevaluateUtils;
namespace Subents = PersSubentNaming::SolidPersSubentManager;

// --- giving names

void Manager::assignMandatoryPersSubentNamingDataToEntitiesWithoutAny(BODY* body, const VxDbObjectId& owner,
                                                                      UInt32 stepId, bool flag)
{
  // Step 0 means that no step exists, for example because the manager gives no new ids, so there
  // is nothing to name the parts with.
  if (associativePersistenceIsOff() || !body || stepId == 0)
    return;
  const auto name = [&](BODY* named) {
    Names::assignMandatoryExplicitIdsToEntitiesWithoutAny(named, stepId, true, flag);
  };
  const VxDbObjectPointer<VxDbObject> object(owner);
  // A holder means that the owner keeps a body of its own. That body is named and the given one is
  // left as it is; without a holder, the given body is named.
  if (VxDbImpModelerGeometry* const holder = VxDbImpModelerGeometry::getImpModelerGeometry(object.object()))
  {
    // End the write access here. If it lasted until all readers have closed the object, naming would count as a change
    // of its shape.
    const VxDbWriteAccessGuard writing(object.object(), true, true);
    holder->assertWriteEnabled();   // names are undone with the body
    // Declared after the write guard, so it is destroyed first: the body is unlocked before the
    // write access ends.
    const VxDbKelBodyLockGuard lock(*holder, false);
    name(lock.writableBody());
  }
  else
    name(body);
}

void Manager::assignGivenPersSubentNamingDataToEntitiesWithoutAny(BODY* body, UInt32 stepId, UInt32 a1, UInt32 a2,
                                                                  UInt32 b1, UInt32 b2)
{
  // Both triples share the step and differ only in their numbers. Step 7 with 1, 2, 3, 4 gives the
  // names {7, 1, 2} and {7, 3, 4}.
  if (!associativePersistenceIsOff() && body && stepId != 0)
    Names::assignGivenExplicitIdsToEntitiesWithoutAny(body, {stepId, a1, a2}, {stepId, b1, b2});
}

void Manager::insureBodyHasMandatoryPersSubentNamingData(BODY* body, const VxDbObjectId& owner,
                                                         const VxDbObjectId& user)
{
  // A fully named body returns here. Otherwise each call would create another step that names
  // nothing.
  if (associativePersistenceIsOff() || !body || owner.isNull() || user.isNull() ||
      doesBodyHaveAllMandatoryPersSubentNamingData(body))
    return;
  const OpenNamingManager manager(owner.database());
  // Under any other status createNewStep would return 0, and no part could be named.
  if (!manager || manager->status() != kFull)
    return;
  const UInt32 step = manager->createNewStep(true);
  assignMandatoryPersSubentNamingDataToEntitiesWithoutAny(body, owner, step, false);
  // The step was created purgeable, so this record on the user is what keeps it from being removed
  // when the drawing is opened again.
  if (const VxDbObjectPointer<VxDbObject> object(user, VxDb::kForWrite); object)
    addUsedIdToObject(object.object(), step, VxString());
}

ErrorStatus Manager::insureBodyHasMandatoryPersSubentNamingData(VxDbDatabase* database, VxDbEntity* entity,
                                                                bool addActions)
{
  if (associativePersistenceIsOff())
    return Velt::NotApplicable;
  if (!database || !entity)
    return Velt::NullBody;
  VxDbImpModelerGeometry* const holder = VxDbImpModelerGeometry::getImpModelerGeometry(entity);
  BODY* body = holder ? const_cast<BODY*>(VxDbKelBodyLockGuard(*holder).body()) : nullptr;
  // Reached both by entities that hold no kernel body at all and by those whose body is empty.
  if (!body)
    return Velt::WrongClass;
  const OpenNamingManager manager(database);
  // insureEntityIsNamed takes the part by reference and can replace it after a rebuild. Here the
  // whole body is meant, so a null variable stands in for the part.
  ENTITY* noPart = nullptr;
  const auto means = addActions ? VxDbImpAssocPersSubentManager::AddActions : VxDbImpAssocPersSubentManager::MayRebuild;
  // If the manager cannot be opened, the caller gets the status of that attempt.
  return manager ? manager->imp()->insureEntityIsNamed(entity, body, noPart, means) : manager.status();
}

bool Manager::doesBodyHaveSomePersSubentNamingData(const BODY* body)
{
  return !associativePersistenceIsOff() && Kel::doesBodyHaveSomeExplicitIds(body);
}

bool Manager::doesBodyHaveAllMandatoryPersSubentNamingData(const BODY* body)
{
  // False also while persistence is off, so a caller that names parts after a false result must
  // test the switch itself, as insureBodyHasMandatoryPersSubentNamingData does.
  return !associativePersistenceIsOff() && Names::doesBodyHaveMandatoryExplicitIds(body, true);
}

void Manager::removePersSubentNamingDataFromBody(BODY* body)
{
  if (!associativePersistenceIsOff())
    Kel::removeAllExplicitIdsFromBody(body);
}

void Manager::registerCustomAttribs()
{
  if (!associativePersistenceIsOff())
    PersSubentNaming::PersSubentManager::registerCustomAttribs();
}

// --- reading names

void vxdbGetAssocPersSubentManagerKelAttribsFromEntity(const ENTITY* entity,
                                                       VxArray<VxDbAssocPersSubentManagerKelAttrib>& attribs)
{
  // Emptied first, so a null entity gives an empty list and not the names of an earlier call. The
  // switch is not tested here: names are read from the entity even while persistence is off.
  attribs.removeAll();
  PersSubentNaming::ExplicitIds names;
  if (entity)
    Kel::getExplicitIdsFromEntity(entity, names);
  for (const PersSubentNaming::ExplicitId& name : names)
    attribs.append({name.step, name.a, name.b});
}

void Manager::getStepIdsFromEntity(const ENTITY* entity, bool around, VxArray<UInt32>& ids)
{
  ids.removeAll();
  if (associativePersistenceIsOff() || !entity)
    return;
  std::vector<uint32_t> steps;
  Subents::getStepIdsFromEntity(entity, around, steps);
  append(ids, steps);
}

namespace {

// `records` may be null only if `entities` is empty, because then the loop never touches it.
// getStepIdsFromEntities keeps this rule.
template<class T>
void listSteps(const std::vector<T*>& entities, bool around, VxArray<KelEntityStepIds>* records)
{
  for (T* entity : entities)
  {
    KelEntityStepIds record;
    record.entity = entity;
    Manager::getStepIdsFromEntity(entity, around, record.stepIds);
    records->append(record);
  }
}

}   // namespace

void Manager::getStepIdsFromEntities(const BODY* body, bool around, VxArray<KelEntityStepIds>* faces,
                                     VxArray<KelEntityStepIds>* edges, VxArray<KelEntityStepIds>* vertices)
{
  // The lists are emptied before the early return, so that they hold no old records when
  // persistence is off or the body is null.
  for (VxArray<KelEntityStepIds>* records : {faces, edges, vertices})
    if (records)
      records->removeAll();
  if (associativePersistenceIsOff() || !body)
    return;
  std::vector<FACE*> allFaces;
  std::vector<EDGE*> allEdges;
  std::vector<VERTEX*> allVertices;
  // A null argument tells the kernel not to collect that kind. The matching vector stays empty,
  // which is why a null list can be passed to listSteps below.
  Kel::getAllBodyFacesEdgesVertices(body, faces ? &allFaces : nullptr, edges ? &allEdges : nullptr,
                                    vertices ? &allVertices : nullptr);
  // Faces always get only their own steps; `around` matters just for edges and vertices.
  listSteps(allFaces, false, faces);
  listSteps(allEdges, around, edges);
  listSteps(allVertices, around, vertices);
}

void Manager::findEntitiesWithStepId(const BODY* body, UInt32 stepId, bool around, VxArray<ENTITY*>& entities)
{
  entities.removeAll();
  if (associativePersistenceIsOff() || !body)
    return;
  std::vector<ENTITY*> found;
  Subents::findEntitiesWithStepId(body, stepId, around, found);
  // The entries are pointers to parts of `body`, not copies, so they must not be used after that
  // body is deleted or rebuilt.
  append(entities, found);
}

void Manager::findEntitiesInOtherBody(const ENTITY* entity, const BODY* other, VxArray<ENTITY*>& entities)
{
  entities.removeAll();
  if (associativePersistenceIsOff() || !entity || !other)
    return;
  std::vector<ENTITY*> found;
  Subents::findEntitiesInOtherBody(entity, other, found);
  // The result holds parts of `other`, not of the body to which `entity` belongs.
  append(entities, found);
}

// --- what operations need beside names

void Manager::getEdgeStartMidEndPoints(BODY* body, VxArray<EdgeStartMidEnd>& points)
{
  points.removeAll();
  if (associativePersistenceIsOff() || !body)
    return;
  std::vector<EDGE*> edges;
  Kel::getAllBodyFacesEdgesVertices(body, nullptr, &edges, nullptr);
  const auto point = [](const double(&p)[3]) { return VxGePoint3d(p[0], p[1], p[2]); };
  // There is one record for each edge, in the order in which the kernel lists them.
  // reevaluateSurfaceExtend expects the places from before the operation, so call this before the
  // body is extended.
  for (const EDGE* edge : edges)
  {
    PersSubentNaming::EdgeStartMidEndPublic places;
    Kel::getEdgeStartMidEnd(edge, places);
    points.append({point(places.start), point(places.mid), point(places.end)});
  }
}

void Manager::deleteAnnotationData(PersSubentNaming::AnnotationData*& annotations)
{
  // VxDbPersSubentNamingAnnotationDataDeleter calls this from its destructor, so it runs on every
  // way out of the scope that holds the deleter.
  if (!associativePersistenceIsOff())
    PersSubentNaming::deleteAnnotationData(annotations);
}

bool Manager::isMultipleEdgeProfile(const BODY* profile)
{
  std::vector<EDGE*> edges;
  if (!associativePersistenceIsOff())
    Kel::getAllBodyWireEdges(profile, edges);
  // While persistence is off, the vector stays empty and the answer is false. One edge also gives
  // false, two give true.
  return edges.size() > 1;
}

ErrorStatus Manager::generateProfileEdgesIds(BODY* first, BODY* profile, const VxGeMatrix3d& matrix,
                                             VxArray<UInt32>& ids)
{
  ids.removeAll();
  // Ok does not promise a filled list: while persistence is off, `ids` comes back empty.
  if (associativePersistenceIsOff())
    return Velt::Ok;
  if (!profile)
    return Velt::NullOutput;
  // The engine takes a plain array. Rows and columns keep their places, so matrix(0, 3) becomes
  // rows[0][3]; transposing them would move the edges wrongly, and they would not be matched.
  double rows[4][4];
  for (int row = 0; row < 4; ++row)
    for (int column = 0; column < 4; ++column)
      rows[row][column] = matrix(row, column);
  std::vector<uint32_t> numbers;
  Names::generateProfileEdgesIds(first, profile, rows, numbers);
  append(ids, numbers);
  return Velt::Ok;
}

namespace {

ENTITY* wireOf(const VxDbEntity* curve)
{
  KelOwner<BODY> wire;
  WireShape shape;
  // A nonzero status from the conversion means failure. Only on success does release() hand the
  // body to the caller; otherwise `wire` still owns whatever was made and deletes it.
  return curve && !entityToWireBody(curve, wire, shape) ? wire.release() : nullptr;
}

}   // namespace

void Manager::makeWireBodyArrayFromVxDbEntityArray(const VxArray<VxDbEntity*>& curves, VxArray<ENTITY*>& wires)
{
  if (!associativePersistenceIsOff())
    for (const VxDbEntity* curve : curves)
      wires.append(wireOf(curve));
}

void Manager::makeWireBodyArrayFromVxDbEntityArray(const VxArray<VxDbObjectId>& curves, VxArray<ENTITY*>& wires)
{
  if (!associativePersistenceIsOff())
    for (const VxDbObjectId& id : curves)
      wires.append(wireOf(VxDbObjectPointer<VxDbEntity>(id).object()));
}
