// giInteract.h
//
// Extensions by which the class of an entity takes part in interaction: modes of grips and of the gizmo, planes under
// the cursor, menus of grips, and tools. The base classes here do nothing; modules attach derived ones.
//
// VxGiScopedViewport makes a view the current one for a while.
#pragma once

#include "dbClass.h"
#include "dbTypes.h"
#include "rxValue.h"

#include <vector>

class VxDbDatabase;
class VxDbEntity;
class VxDbGripData;
class VxGePlane;
class VxGiViewport;
class VxRxMember;

// While an instance exists, `view` is the current view of the database, or of the host if `database` is null. If `view`
// is null, there is no current view. The view must exist as long as the instance.
class VxGiScopedViewport
{
public:
  VxGiScopedViewport(VxDbDatabase* database, const VxGiViewport* view);
  ~VxGiScopedViewport();
  VxGiScopedViewport(const VxGiScopedViewport&) = delete;
  VxGiScopedViewport& operator=(const VxGiScopedViewport&) = delete;

private:
  const VxGiViewport*& m_current;
  const VxGiViewport* m_before = nullptr;
};

// --- modes of grips

struct VxDbGripMode
{
  UInt32 mode = 0;
  VxString texts[5];   // for the menu and the command line
  UInt32 values[2] = {0, 0};
  VxString lastText;
};

class VxDbMultiModesGripPE : public VxRxObject
{
  VXDB_CLASS(VxDbMultiModesGripPE)
  virtual bool availableGripModes(VxDbEntity*, VxDbGripData*, VxArray<VxDbGripMode>&, UInt32&) { return false; }
  virtual UInt32 currentGripMode(VxDbEntity*, VxDbGripData*) { return 0; }
  virtual VxDbGripMode currentGripModeRecord(VxDbEntity*, VxDbGripData*) { return {}; }
  virtual bool setCurrentGripMode(VxDbEntity*, VxDbGripData*, UInt32) { return false; }
  virtual UInt32 gripTypeOf(VxDbEntity*, VxDbGripData*) { return 0; }
  virtual void resetGripMode(VxDbEntity*) {}
};

// Notifies code that keeps something for each database, such as the current mode, when a database is destroyed. Each
// callback is called once for every database that was attached.
class VxDbMultiModesGripCurrModesSweeper
{
public:
  using Callback = void (*)(VxDbDatabase*);

  static VxDbMultiModesGripCurrModesSweeper* sweeper();
  void attachTo(VxDbDatabase* database);
  void registerSweepCallbacks(Callback callback);

private:
  class Listener;
  VxDbMultiModesGripCurrModesSweeper();

  Listener& m_listener;
};

class VxDbMultiModesGizmoPE : public VxRxObject
{
  VXDB_CLASS(VxDbMultiModesGizmoPE)
  virtual void cycleGizmoMode(VxDbEntity*) {}
  virtual void setDefaultGizmoMode(VxDbEntity*) {}
  virtual void updateGizmoForGrips(VxDbEntity*, const VxArray<VxDbGripData*>&) {}
  virtual void clearGizmoMode(VxDbEntity*) {}
};

// --- the plane under the cursor

class VxDbDynamicUCSPE : public VxRxObject
{
  VXDB_CLASS(VxDbDynamicUCSPE)
  virtual Velt::ErrorStatus candidatePlanes(VxArray<VxGePlane>& planes, double& distanceToEdge, double& objectWidth,
                                            double& objectHeight, VxDbEntity* entity, const VxDbSubentId& subent,
                                            const VxGePlane& view, int flags);
};

// --- the menu of a grip

// The entries of the menu are the members of the derived class (rxMember.h).
class VxDbGripMenuContext : public VxRxObject
{
  VXDB_CLASS(VxDbGripMenuContext)
public:
  class MemberIterator
  {
  public:
    explicit MemberIterator(VxArray<VxRxMember*> members) : m_members(std::move(members)) {}
    bool done() const { return m_index >= m_members.length(); }
    void next() { ++m_index; }
    VxRxMember* member() const { return done() ? nullptr : m_members[m_index]; }

  private:
    VxArray<VxRxMember*> m_members;
    int m_index = 0;
  };

  virtual MemberIterator* newMemberIterator() const;   // the caller deletes it
  virtual Velt::ErrorStatus getValue(const VxRxMember* member, VxRxValue& value) const;
  virtual Velt::ErrorStatus setValue(const VxRxMember* member, const VxRxValue& value);
  virtual bool isReadOnly(const VxRxMember* member) const;
  // False, because members are values. A class whose menu has commands overrides this and `invoke`.
  virtual bool isExecutable(const VxRxMember*) const { return false; }
  virtual Velt::ErrorStatus invoke(const VxRxMember*) { return Velt::NotApplicable; }
};

// --- tools

class VxDbEntityToolsProviderPE : public VxRxObject
{
  VXDB_CLASS(VxDbEntityToolsProviderPE)
  // Appends the items of the tools that fit the entity and its selected parts, which may be null.
  virtual Velt::ErrorStatus getTools(VxDbEntity*, const VxArray<VxDbFullSubentPath>*, std::vector<VxRxObject*>&)
  {
    return Velt::Ok;
  }
};

// A tool that the editor shows on an entity. It only stores what is set here; commands change the entity.
class VxDbEntManipTool : public VxRxObject
{
  VXDB_CLASS(VxDbEntManipTool)
public:
  enum ManipType { kControlFrame = 1, kLoftStart = 3, kLoftEnd = 4, kBulge = 5, kChamfer = 6, kFillet = 7 };
  using Ids = VxArray<VxDbObjectId>;
  using Paths = VxArray<VxDbFullSubentPath>;

  explicit VxDbEntManipTool(int kind = 0) : m_kind(kind) {}

  // The order of the virtual functions must not change, because other modules call them by their positions in the table
  // of functions.
  virtual VxRxObject* item() { return this; }
  virtual void setSubents(const VxDbSubentId& id) { m_subent = id; }
  virtual void setSubents(const Paths& paths) { m_paths = paths; }
  virtual void finish(bool finished) { m_finished = finished; }
  virtual void setEdgeFillets(const Ids& actionBodies, const VxArray<Paths>& edges) { setEdges(actionBodies, edges); }
  virtual void setEdgeChamfers(const Ids& actionBodies, const VxArray<Paths>& edges) { setEdges(actionBodies, edges); }
  virtual void show(bool shown) { m_shown = shown; }

  int kind() const { return m_kind; }
  const VxDbSubentId& subent() const { return m_subent; }
  const Paths& paths() const { return m_paths; }
  const Ids& actionBodies() const { return m_actionBodies; }
  const VxArray<Paths>& edges() const { return m_edges; }   // for each action body
  bool isFinished() const { return m_finished; }
  bool isShown() const { return m_shown; }

private:
  void setEdges(const Ids& actionBodies, const VxArray<Paths>& edges)
  {
    m_actionBodies = actionBodies;
    m_edges = edges;
  }

  int m_kind = 0;
  VxDbSubentId m_subent;
  Paths m_paths;
  Ids m_actionBodies;
  VxArray<Paths> m_edges;
  bool m_finished = false;
  bool m_shown = false;
};

// Returns the tool of a kind on an entity of a database. Every entity has one tool of each kind, which is made on the
// first request and deleted with the database. InvalidInput and null for an entity without database, for an unknown
// kind, and if there is no tool yet and `create` is false.
Velt::ErrorStatus vxdbGetManipTool(const VxDbEntity* entity, int kind, VxDbEntManipTool*& tool, bool create);
