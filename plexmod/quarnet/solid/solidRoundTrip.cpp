/*
 * Saves the link from a solid to its history in extra sections of the solid, and restores it on
 * reading. The solid's handle is saved along with the link, so that yankHistorySections can tell
 * whether the sections really belong to this solid. Histories cannot be examined while the drawing
 * is still incomplete, so checkHistoryAfterRead and tidyHistoryAfterRead only queue the solid.
 * AfterRead works through the queue when the event for the end of reading arrives.
 */
#include "solidRoundTrip.h"

#include "dbDatabase.h"
#include "dbDictionary.h"
#include "dbEvent.h"
#include "dbImp3dSolid.h"
#include "kelBase.h"
#include "kernel/gatewayTopology.h"
#include "solhist/dbShHistory.h"

#include <utility>
#include <vector>

namespace {

// Names of the sections for the history's id and for the upper and lower half of the solid's
// handle.
struct Names
{
  const wchar_t *id, *high, *low;
};

const Names& namesOf(HistorySections which)
{
  static const Names earlier = {L"VELT_SOLID_HIST", L"VELT_SOLID_HIST1", L"VELT_SOLID_HIST2"};
  static const Names trevok = {L"VELT_TREVOK_RNDTRIP_SOLID_HIST", L"VELT_TREVOK_RNDTRIP_SOLID_HIST1",
                               L"VELT_TREVOK_RNDTRIP_SOLID_HIST2"};
  return which == HistorySections::EarlierRelease ? earlier : trevok;
}

// True if the history evaluates to the solid's present body. Also true if that body could not be read, because then only the
// history can restore it.
bool isInStep(const VxDb3dSolid& solid, VxDbShHistory& history)
{
  if (history.numNodes() == 0 || solid.isNull())
    return true;
  BODY* body = nullptr;
  const Velt::ErrorStatus status = history.reevaluate(body, true, nullptr);
  const VxDbKelBodyLockGuard lock(*VxDbImpModelerGeometry::getImpModelerGeometry(&solid));
  // A failed evaluation counts as a difference, and so does a missing body on either side.
  const bool same = !status && body && lock.body() && VxDbKel::areIdenticalBodies(body, lock.body());
  // The evaluated body belongs to this function and is deleted whatever the result.
  VxModeler::Base::deleteEntity(body);
  return same;
}

// Checks and converts histories once their drawing has been read completely. Only one drawing is read at a time, and events are
// listened to only while there is work.
class AfterRead final : public VxRxEventReactor
{
public:
  using Duty = void (*)(const VxDbObjectId& solid);

  static AfterRead& instance()
  {
    static auto& only = *new AfterRead;
    return only;
  }
  void add(VxDbDatabase* database, const VxDbObjectId& solid, Duty duty)
  {
    // The first duty starts listening. Until the queue is cleared, duties for any other drawing
    // are not accepted.
    if (!m_database)
    {
      m_database = database;
      VxDbEventImp::vxDbEventObj()->addReactor(this);
    }
    if (m_database == database)
      m_duties.emplace_back(solid, duty);
  }

  static void check(const VxDbObjectId& id)
  {
    // Opened for read first, so that a solid whose history fits is not changed.
    VxDbObjectPointer<VxDb3dSolid> solid(id);
    if (!solid)
      return;
    auto& imp = *solid->imp();
    VxDbOwnedObjectHolder link;
    VxDbObjectId historyId;
    imp.getHistoryId(historyId);
    link.set(historyId);
    {
      // The inner block closes the history before it is purged and erased below. A history that
      // cannot be opened is removed like one that does not fit.
      const OpenedHistory history(link, VxDb::kForWrite);
      if (history && isInStep(*solid.object(), *history.operator->()))
        return;
    }
    if (solid.upgrade())
      return;
    imp.purgeHistoryGraph();
    imp.eraseHistory();
  }
  static void tidy(const VxDbObjectId& id)
  {
    if (const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite); solid)
      solid->imp()->cleanupHistoryAfterLoad();
  }

  void drawingOpened(VxDbDatabase* database) override { finish(database); }
  void dxfReadComplete(VxDbDatabase* database) override { finish(database); }
  // The queued ids would be useless once their drawing is gone.
  void databaseToBeDestroyed(VxDbDatabase* database) override
  {
    if (database == m_database)
      forget();
  }

private:
  using Duties = std::vector<std::pair<VxDbObjectId, Duty>>;

  void finish(VxDbDatabase* database)
  {
    // The duties are copied because forget empties the queue. It runs before them, so that they
    // start with a clean state and can queue new work.
    const Duties duties = database == m_database ? m_duties : Duties();
    forget();
    if (duties.empty())
      return;
    const VxAxDocLock lock(database);
    for (const auto& [solid, duty] : duties)
      duty(solid);
  }

  void forget()
  {
    VxDbEventImp::vxDbEventObj()->removeReactor(this);
    m_database = nullptr;
    m_duties.clear();
  }

  VxDbDatabase* m_database = nullptr;
  Duties m_duties;
};

}   // namespace

Velt::ErrorStatus putHistorySections(VxDbObject& solid, HistorySections which, const VxDbObjectId& history)
{
  // Without sections, yankHistorySections later returns false.
  if (history.isNull())
    return Velt::Ok;
  const VxDbHandle own = solid.objectId().handle();
  const Names& names = namesOf(which);
  Velt::ErrorStatus status = VxXrecRoundTrip::putSectionHardOwnershipId(&solid, names.id, history);
  // The first error stops the writing. A handle of 0x10000002A is saved as 1 and 42.
  status = status ? status : VxXrecRoundTrip::putSectionInt32(&solid, names.high, static_cast<Int32>(own.high()));
  return status ? status : VxXrecRoundTrip::putSectionInt32(&solid, names.low, static_cast<Int32>(own.low()));
}

bool yankHistorySections(VxDbObject& solid, HistorySections which, VxDbObjectId& history)
{
  const Names& names = namesOf(which);
  Int32 low = 0, high = 0;
  history.setNull();
  // The id is taken last, only if both halves of the handle were found.
  if (VxXrecRoundTrip::yankSectionInt32(&solid, names.low, low) ||
      VxXrecRoundTrip::yankSectionInt32(&solid, names.high, high) ||
      VxXrecRoundTrip::yankSectionHardOwnershipId(&solid, names.id, history))
    return false;
  const VxDbHandle own = solid.objectId().handle();
  // Another handle means that the sections came from a different solid, such as the original of a
  // copy, whose history this one must not claim. The result is still true, with a null id. The
  // casts restore halves that were saved as negative numbers.
  if (static_cast<UInt32>(low) != own.low() || static_cast<UInt32>(high) != own.high())
    history.setNull();
  return true;
}

void checkHistoryAfterRead(VxDbDatabase* database, const VxDbObjectId& solid)
{
  AfterRead::instance().add(database, solid, AfterRead::check);
}

void tidyHistoryAfterRead(VxDbDatabase* database, const VxDbObjectId& solid)
{
  AfterRead::instance().add(database, solid, AfterRead::tidy);
}
