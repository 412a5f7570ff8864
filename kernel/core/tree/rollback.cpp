/*
 * Keeps what is needed to undo changes to bodies on this thread, in a stack of scopes of which
 * only the innermost records. The first change to a body stores its state there, and each new body
 * is listed. When the guard object at the end of the file goes, its scope is either undone or, if
 * the changes are kept, handed to the scope around it.
 */
#include "rollback.h"

#include "kelBase.h"

#include <memory>
#include <unordered_map>

namespace kel {
namespace {

struct State
{
  Body* body;
  Tree tree;
  std::shared_ptr<const KelAttribs> attribs;
  std::vector<BlendRecord> blends;
  TopoDS_Shape shape;
  std::tuple<std::vector<Lump>, std::vector<Shell>, std::vector<Face>, std::vector<Loop>, std::vector<Coedge>,
             std::vector<Edge>, std::vector<Vertex>, std::vector<Wire>>
    nodes;   // copies of the nodes, in the order of the tree

  explicit State(Body& from)
    : body(&from), tree(from), attribs(KelAccess::attribs(from)), blends(from.blends), shape(from.shape)
  {
    forEachKind(
      [&](const auto& list) {
        auto& saved = savedOf(list);
        saved.reserve(list.size());
        for (const auto* node : list)
          saved.push_back(*node);
      },
      tree);
  }

  // Can run only once, as it moves the saved data out. Retiring comes first because the copies
  // bring back the old flags: if faces A and B were saved and the body now has A and C, all of A
  // and C are retired, then A and B come back to life and C stays retired.
  void restore()
  {
    forEachKind(retire, *body);
    forEachKind(
      [&](const auto& list) {
        for (size_t i = 0; i < list.size(); ++i)
          *list[i] = std::move(savedOf(list)[i]);
      },
      tree);
    static_cast<Tree&>(*body) = std::move(tree);
    KelAccess::attribs(*body) = std::move(attribs);
    body->blends = std::move(blends);
    body->shape = shape;
    // Not saved, so it is reset: boxes of the later solids would not fit the restored ones.
    body->known = {};
  }

private:
  template<class Node>
  std::vector<Node>& savedOf(const std::vector<Node*>&)
  {
    return std::get<std::vector<Node>>(nodes);
  }
};

struct Scope
{
  std::unordered_map<uint64_t, State> saved;   // by the body's serial number
  std::vector<std::pair<Body*, uint64_t>> made;
};

thread_local std::vector<std::unique_ptr<Scope>> t_scopes;
// A count rather than a flag, so that pauses can nest.
thread_local int t_pauses = 0;

}   // namespace

bool isRollbackOpen()
{
  return !t_scopes.empty() && t_pauses == 0;
}

RollbackPause::RollbackPause()
{
  ++t_pauses;
}
RollbackPause::~RollbackPause()
{
  --t_pauses;
}

void saveForRollback(Body& body)
{
  // The first state saved in a scope must win, since later ones already contain its changes.
  if (isRollbackOpen() && !t_scopes.back()->saved.count(body.serial))
    t_scopes.back()->saved.emplace(body.serial, State(body));
}

void deleteOnRollback(const Body& body)
{
  if (isRollbackOpen())
    t_scopes.back()->made.emplace_back(const_cast<Body*>(&body), body.serial);
}

}   // namespace kel

namespace VxModeler {

AutoKelRollback::AutoKelRollback(bool active) : m_active(active)
{
  if (active)
    kel::t_scopes.push_back(std::make_unique<kel::Scope>());
}

AutoKelRollback::~AutoKelRollback()
{
  if (!m_active)
    return;
  const std::unique_ptr<kel::Scope> scope = std::move(kel::t_scopes.back());
  kel::t_scopes.pop_back();
  if (m_keeps)
  {
    // No outer scope can undo the changes any more, so the saved states are dropped.
    if (kel::t_scopes.empty())
      return;
    kel::Scope& around = *kel::t_scopes.back();
    around.saved.merge(scope->saved);   // if both have saved a body, the state in `around` is older and stays
    around.made.insert(around.made.end(), scope->made.begin(), scope->made.end());
    return;
  }
  // The serial number guards against a body that was deleted since, even if another now has its
  // address.
  for (auto& [serial, state] : scope->saved)
    if (kel::isAlive(state.body, serial))
      state.restore();
  for (const auto& [body, serial] : scope->made)
    if (kel::isAlive(body, serial))
      kel::deleteBody(body);
}

}   // namespace VxModeler
