/*
 * Holds what interactive editing keeps between calls: the current viewport for a scope, the
 * databases to sweep, the manipulation tools of entities, and access to the properties of a grip
 * menu. The sweeper's listener and the tool table are each created on first use, listen for the
 * end of databases and are not deleted. Both use database pointers or object ids as keys, so they
 * must drop their entries when a database goes.
 */
#include "giInteract.h"

#include "dbDatabase.h"
#include "dbEntity.h"
#include "dbEvent.h"
#include "dbServices.h"
#include "gePlane.h"
#include "rxQuery.h"

#include <algorithm>
#include <map>
#include <memory>

VXDB_DEFINE_CLASS(VxDbMultiModesGripPE)
VXDB_DEFINE_CLASS(VxDbMultiModesGizmoPE)
VXDB_DEFINE_CLASS(VxDbDynamicUCSPE)
VXDB_DEFINE_CLASS(VxDbGripMenuContext)
VXDB_DEFINE_CLASS(VxDbEntityToolsProviderPE)
VXDB_DEFINE_CLASS(VxDbEntManipTool)

VxGiScopedViewport::VxGiScopedViewport(VxDbDatabase* database, const VxGiViewport* view)
  : m_current((database ? database->globals() : hostServicesGlobals())->viewport), m_before(m_current)
{
  m_current = view;
}

// Puts back the viewport found at construction. Nested scopes on the same database must therefore
// end in reverse order, or an outer value is lost.
VxGiScopedViewport::~VxGiScopedViewport()
{
  m_current = m_before;
}

// The base version offers no planes and leaves the array and the three numbers as they came.
Velt::ErrorStatus VxDbDynamicUCSPE::candidatePlanes(VxArray<VxGePlane>&, double&, double&, double&, VxDbEntity*,
                                                    const VxDbSubentId&, const VxGePlane&, int)
{
  return Velt::NotApplicable;
}

// --- data that are deleted with a database

class VxDbMultiModesGripCurrModesSweeper::Listener : public VxRxEventReactor
{
public:
  void databaseToBeDestroyed(VxDbDatabase* database) override
  {
    const auto place = std::find(databases.begin(), databases.end(), database);
    if (place == databases.end())
      return;
    // The entry must go, since a later database could get the same address and would then pass for
    // one already attached.
    databases.erase(place);
    // Counting by index survives a push_back that moves the storage, and as size() is read again
    // on each turn, a callback added meanwhile runs too.
    for (size_t i = 0; i < callbacks.size(); ++i)   // a callback may register another
      callbacks[i](database);
  }

  std::vector<VxDbDatabase*> databases;
  std::vector<Callback> callbacks;
};

VxDbMultiModesGripCurrModesSweeper::VxDbMultiModesGripCurrModesSweeper() : m_listener(*new Listener)
{
  VxDbEventImp::vxDbEventObj()->addReactor(&m_listener);
}

VxDbMultiModesGripCurrModesSweeper* VxDbMultiModesGripCurrModesSweeper::sweeper()
{
  static auto* const only = new VxDbMultiModesGripCurrModesSweeper;
  return only;
}

void VxDbMultiModesGripCurrModesSweeper::attachTo(VxDbDatabase* database)
{
  std::vector<VxDbDatabase*>& all = m_listener.databases;
  if (database && std::find(all.begin(), all.end(), database) == all.end())
    all.push_back(database);
}

// Callbacks are not tied to one database: with two attached, each callback runs once for either as
// it is destroyed. Null and repeated callbacks are ignored.
void VxDbMultiModesGripCurrModesSweeper::registerSweepCallbacks(Callback callback)
{
  std::vector<Callback>& all = m_listener.callbacks;
  if (callback && std::find(all.begin(), all.end(), callback) == all.end())
    all.push_back(callback);
}

namespace {
class Tools : public VxRxEventReactor
{
public:
  using Key = std::pair<VxDbObjectId, int>;

  static Tools& all()
  {
    static Tools& only = *new Tools;
    return only;
  }
  void databaseToBeDestroyed(VxDbDatabase* database) override
  {
    // Erasing an entry also deletes its tool, so pointers handed out by vxdbGetManipTool end with
    // the database. erase returns the next entry, which keeps the loop valid.
    for (auto tool = tools.begin(); tool != tools.end();)
      tool = tool->first.first.database() == database ? tools.erase(tool) : std::next(tool);
  }

  std::map<Key, std::unique_ptr<VxDbEntManipTool>> tools;

private:
  Tools() { VxDbEventImp::vxDbEventObj()->addReactor(this); }
};
}   // namespace

// The table keeps ownership of the tool, so callers must not delete it. The same entity and kind
// give the same tool again; without `create`, a tool that does not exist yet yields InvalidInput
// and null.
Velt::ErrorStatus vxdbGetManipTool(const VxDbEntity* entity, int kind, VxDbEntManipTool*& tool, bool create)
{
  tool = nullptr;
  const bool known = kind == VxDbEntManipTool::kControlFrame ||
                     (kind >= VxDbEntManipTool::kLoftStart && kind <= VxDbEntManipTool::kFillet);
  if (!entity || entity->objectId().isNull() || !known)
    return Velt::InvalidInput;
  auto& tools = Tools::all().tools;
  const Tools::Key key(entity->objectId(), kind);
  if (const auto found = tools.find(key); found != tools.end())
    tool = found->second.get();
  else if (create)
    tool = (tools[key] = std::make_unique<VxDbEntManipTool>(kind)).get();
  return tool ? Velt::Ok : Velt::InvalidInput;
}

// --- the menu of a grip

VxDbGripMenuContext::MemberIterator* VxDbGripMenuContext::newMemberIterator() const
{
  VxArray<VxRxMember*> members;
  VxRxMemberQueryEngine::theEngine()->list(this, nullptr, members);
  // The caller owns the iterator.
  return new MemberIterator(std::move(members));
}

static const VxRxProperty* propertyOf(const VxRxMember* member)
{
  // Null for a member that is not a property; getValue and setValue then answer InvalidInput, and
  // isReadOnly answers true.
  return vxrxCast<VxRxProperty>(member);
}

Velt::ErrorStatus VxDbGripMenuContext::getValue(const VxRxMember* member, VxRxValue& value) const
{
  const VxRxProperty* property = propertyOf(member);
  return property ? property->getValue(this, value) : Velt::InvalidInput;
}

Velt::ErrorStatus VxDbGripMenuContext::setValue(const VxRxMember* member, const VxRxValue& value)
{
  const VxRxProperty* property = propertyOf(member);
  return property ? property->setValue(this, value) : Velt::InvalidInput;
}

bool VxDbGripMenuContext::isReadOnly(const VxRxMember* member) const
{
  // Try to write an empty value: a read-only member returns NotApplicable for any value, others refuse this one as
  // invalid.
  const VxRxProperty* property = propertyOf(member);
  return !property || property->setValue(const_cast<VxDbGripMenuContext*>(this), VxRxValue()) == Velt::NotApplicable;
}
