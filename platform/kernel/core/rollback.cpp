/*
 * Keeps what bodies were before their first change in a scope, and brings it back when the scope
 * ends without being kept. Scopes form a stack for each thread; saving and noting go to the
 * innermost one. A body has to be saved before it is changed, since later calls for it do nothing
 * in that scope. At the end saved bodies get their old tree, nodes and shape back, and bodies made
 * in the scope are deleted.
 */
#include "rollback.h"

#include "kelBase.h"

#include <memory>
#include <unordered_map>

namespace kel {
namespace {

template<class Node>
struct SavedNodes
{
  std::vector<std::pair<Node*, Node>> nodes;
};

struct State
{
  Body* body;
  Tree tree;
  std::shared_ptr<const KelAttribs> attribs;
  std::vector<BlendRecord> blends;
  TopoDS_Shape shape;
  std::tuple<SavedNodes<Lump>, SavedNodes<Shell>, SavedNodes<Face>, SavedNodes<Loop>, SavedNodes<Coedge>,
             SavedNodes<Edge>, SavedNodes<Vertex>, SavedNodes<Wire>>
    nodes;

  explicit State(Body& from)
    : body(&from), tree(from), attribs(KelAccess::attribs(from)), blends(from.blends), shape(from.shape)
  {
    // Nodes are copied by value beside their addresses, so that restoring writes into the same
    // objects and pointers to them stay good.
    tree.forEachKind([&](auto& list) {
      using Node = std::remove_pointer_t<typename std::remove_reference_t<decltype(list)>::value_type>;
      auto& saved = std::get<SavedNodes<Node>>(nodes).nodes;
      saved.reserve(list.size());
      for (Node* node : list)
        saved.emplace_back(node, *node);
    });
  }

  void restore()
  {
    body->forEachKind([&](auto& list) {
      using Node = std::remove_pointer_t<typename std::remove_reference_t<decltype(list)>::value_type>;
      // First all present nodes are retired, then the saved ones are overwritten, their old flag
      // included. So only nodes that came later stay retired.
      for (Node* node : list)
        KelAccess::retired(*node) = true;
      for (auto& [node, saved] : std::get<SavedNodes<Node>>(nodes).nodes)
        *node = std::move(saved);
    });
    static_cast<Tree&>(*body) = std::move(tree);
    KelAccess::attribs(*body) = std::move(attribs);
    body->blends = std::move(blends);
    body->shape = shape;
    body->known = {};
  }
};

struct Scope
{
  std::unordered_map<uint64_t, State> saved;   // by the body's serial number
  std::vector<std::pair<Body*, uint64_t>> made;
};

thread_local std::vector<std::unique_ptr<Scope>> t_scopes;
thread_local int t_pauses = 0;

}   // namespace

bool isRollbackOpen()
{
  return !t_scopes.empty() && t_pauses == 0;
}

RollbackPause::RollbackPause()
{
  t_pauses++;
}
RollbackPause::~RollbackPause()
{
  t_pauses--;
}

void saveForRollback(Body& body)
{
  if (isRollbackOpen() && !t_scopes.back()->saved.count(body.serial))
    t_scopes.back()->saved.emplace(body.serial, State(body));
}

void noteForRollback(const Body& body)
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
  // Taken off the stack first, so that nothing done while restoring and deleting is noted in the
  // scope that ends.
  const std::unique_ptr<kel::Scope> scope = std::move(kel::t_scopes.back());
  kel::t_scopes.pop_back();
  if (m_keeps)
  {
    if (kel::t_scopes.empty())
      return;
    kel::Scope& around = *kel::t_scopes.back();
    around.saved.merge(scope->saved);   // what it has saved itself is older
    around.made.insert(around.made.end(), scope->made.begin(), scope->made.end());
    return;
  }
  // The serial number tells whether the body at this address is still the one that was saved.
  for (auto& [serial, state] : scope->saved)
    if (kel::isAlive(state.body, serial))
      state.restore();
  for (const auto& [body, serial] : scope->made)
    if (kel::isAlive(body, serial))
      kel::deleteBody(body);
}

}   // namespace VxModeler
