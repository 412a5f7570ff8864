// Graphs of nodes that count: each computes one more than the sum of its operands.

#include "evalGraph.h"
#include "dbDatabase.h"
#include "dbDictionary.h"
#include "dbMemoryFiler.h"
#include "dbOpen.h"
#include "dbProxy.h"
#include "dbReactor.h"
#include "dbUndo.h"
#include "evalHost.h"

#include <cstdlib>
#include <filesystem>
#include <gtest/gtest.h>
#include <memory>

namespace {
using NodeId = VxDbEvalNodeId;
using Ids = std::vector<NodeId>;

// The edges of the graph decide when a node runs, while this list of operands decides what it adds
// up. Both name nodes by id, so tests must keep them in step, and merging has to renumber both.
class ImpCounter : public VxDbImpEvalExpr
{
public:
  using VxDbImpEvalExpr::VxDbImpEvalExpr;

  VxArray<NodeId> operands;
  Int32 sum = 0;
  Velt::ErrorStatus answer = Velt::Ok;

  // Called when the nodes get new ids. Without this, a node would go on adding the values of
  // whichever nodes now have the old numbers.
  void remappedNodeIds(VxDbEvalIdMap& map) override
  {
    assertWriteEnabled();
    for (NodeId& operand : operands)
      operand = map.find(operand);
  }

  Velt::ErrorStatus evaluate(const VxDbEvalContext* context) override
  {
    // Both flags are off here, unlike in remappedNodeIds. Evaluation must neither notify reactors
    // nor become an undo step, as the tests in a drawing check.
    assertWriteEnabled(false, false);
    VxDbEvalContextPair order(L"Order");
    // The value travels as an untyped pointer, so whoever inserts this name must pass the address
    // of an Ids. Without a context or this entry, the node computes without noting the order.
    if (context && context->getAt(order) == Velt::Ok)
      static_cast<Ids*>(order.value())->push_back(nodeId());
    VxDbEvalGraph* graph = nullptr;
    if (const auto status = getGraph(graph, VxDb::kForRead))
      return status;
    // A node without operands has the sum 1, and one that depends on it has 2. An operand that
    // cannot be opened adds nothing.
    sum = 1;
    for (const NodeId operand : operands)
    {
      VxDbEvalExpr* node = nullptr;
      if (graph->getNode(operand, VxDb::kForRead, node) != Velt::Ok)
        continue;
      sum += static_cast<ImpCounter*>(node->imp())->sum;
      node->close();
    }
    if (graph->evaluate(nullptr) != Velt::InvalidInput)
      sum = -1000;   // an evaluation within an evaluation must be refused
    graph->close();
    // The sum is already stored at this point, so a node that is told to fail still offers a value
    // to those after it.
    return answer;
  }

protected:
  void listFields(VxDbFields& fields) override
  {
    VxDbImpEvalExpr::listFields(fields);
    fields.beginClass(L"Counter");
    fields.list(91, operands, [&](NodeId& id) { fields.value(92, id); });
    // The sum is listed with the operands, so copies and saved graphs carry the last result
    // without being evaluated again.
    fields.value(93, sum);
  }
};

class Counter : public VxDbEvalExpr
{
  VXDB_CLASS_WITH_IMP(Counter)
public:
  Counter() { makeImp<ImpCounter>(this); }
  ImpCounter* counter() const { return static_cast<ImpCounter*>(imp()); }
};
VXDB_DEFINE_CLASS_WITH_IMP(Counter, ImpCounter)

Ids allNodes(const VxDbEvalGraph& graph)
{
  VxArray<NodeId> ids;
  graph.getAllNodes(ids);
  return Ids(ids.begin(), ids.end());
}

// Every test runs on a graph in memory and on one in a drawing.
struct Graphs : testing::TestWithParam<bool>
{
  // Declared before the graph because the constructor passes its address to newGraph. It is also
  // destroyed later, after the destructor has closed the graph.
  VxDbDatabase drawing;
  VxDbEvalGraph* graph = nullptr;

  // GoogleTest calls this once for each instantiated suite, so it runs several times in one
  // process. The class is registered with a factory, through which objects can be made from its
  // name.
  static void SetUpTestSuite()
  {
    vxevalStartHost();
    newVxRxClass(
      L"Counter", L"VxDbEvalExpr", 0, []() -> VxRxObject* { return new Counter; }, L"COUNTER", L"Tests");
  }
  Graphs() : graph(newGraph(GetParam() ? &drawing : nullptr)) {}
  ~Graphs() override { vxdbCloseOrDelete(graph); }

  // Without a database, the graph exists only in memory. Otherwise it is posted and stays open, so
  // callers hand either kind to vxdbCloseOrDelete. The handle in the dictionary name keeps several
  // graphs in one drawing from replacing each other.
  static VxDbEvalGraph* newGraph(VxDbDatabase* database)
  {
    auto* made = new VxDbEvalGraph;
    if (!database)
      return made;
    VxDbObjectId id;
    EXPECT_EQ(made->postInDatabase(id, database), Velt::Ok);
    VxDbObjectPointer<VxDbDictionary>(database->namedObjectsDictionaryId(), VxDb::kForWrite)
      ->setAt(VxString::format(L"Graph%s", id.handle().toString()), made, id);
    return made;
  }

  // Adds a counter and an edge from each operand to it. The operands must be in the graph already,
  // since an edge to an unknown node is refused. The node is still open after addNode and must be
  // closed here.
  static NodeId add(VxDbEvalGraph& graph, std::initializer_list<NodeId> operands = {})
  {
    auto* node = new Counter;
    NodeId id = 0;
    EXPECT_EQ(graph.addNode(node, id), Velt::Ok);
    for (const NodeId operand : operands)
    {
      node->counter()->operands.append(operand);
      EXPECT_EQ(graph.addEdge(operand, id), Velt::Ok);
    }
    node->close();
    return id;
  }

  // Evaluates the graph from these nodes, and returns the nodes in the order in which they were computed.
  static Ids run(const VxDbEvalGraph& graph, std::initializer_list<NodeId> active,
                 Velt::ErrorStatus expected = Velt::Ok)
  {
    VxArray<NodeId> ids;
    for (const NodeId id : active)
      ids.append(id);
    Ids order;
    VxDbEvalContext context;
    // The context holds only the address of the local list, so both must live until the evaluation
    // is over.
    context.insertAt(VxDbEvalContextPair(L"Order", &order));
    EXPECT_EQ(graph.activate(ids), Velt::Ok);
    EXPECT_EQ(graph.evaluate(&context), expected);
    return order;
  }

  // Returns -1 if the node cannot be opened, so that the comparison in the test fails instead of
  // the access.
  static int sum(const VxDbEvalGraph& graph, NodeId id)
  {
    VxDbEvalExpr* node = nullptr;
    if (graph.getNode(id, VxDb::kForRead, node) != Velt::Ok)
      return -1;
    const int sum = static_cast<Counter*>(node)->counter()->sum;
    node->close();
    return sum;
  }
};
INSTANTIATE_TEST_SUITE_P(Memory, Graphs, testing::Values(false));
INSTANTIATE_TEST_SUITE_P(Drawing, Graphs, testing::Values(true));

TEST_P(Graphs, OperandsRunFirstAndNothingUpstreamRuns)
{
  // A graph in the shape of a diamond, whose last node comes first in the list, and then a chain.
  const NodeId last = add(*graph), first = add(*graph);
  const NodeId left = add(*graph, {first}), right = add(*graph, {first});
  for (const NodeId operand : {left, right})
    EXPECT_EQ(graph->addEdge(operand, last), Velt::Ok);
  const NodeId after = add(*graph, {last});

  // The last node was created before its operands, so the order must follow the edges and not the
  // ids.
  EXPECT_EQ(run(*graph, {first}), (Ids{first, left, right, last, after}));
  // Starting from the right node must not run the first or the left one again. The id 77 does not
  // exist and is ignored.
  EXPECT_EQ(run(*graph, {right, 77}), (Ids{right, last, after}));
  EXPECT_EQ(run(*graph, {}), Ids());
  // The first node counts 1, so this one counts 1 + 1 = 2.
  EXPECT_EQ(sum(*graph, right), 2);

  EXPECT_EQ(graph->addEdge(after, first), Velt::InvalidInput) << "a circle";
  EXPECT_EQ(graph->addEdge(first, first), Velt::InvalidInput);
  EXPECT_EQ(graph->addEdge(first, 77), Velt::InvalidInput);
  EXPECT_EQ(graph->addEdge(first, left), Velt::Ok) << "there already";
  VxArray<VxDbEvalEdgeInfo*> edges;
  ASSERT_EQ(graph->getOutgoingEdges(first, edges), Velt::Ok);
  // Adding an edge that exists succeeds but must not create a second one, so there are still two.
  // The caller owns the returned descriptions and deletes them.
  ASSERT_EQ(edges.length(), 2);
  EXPECT_EQ(edges[1]->to(), right);
  for (VxDbEvalEdgeInfo* edge : edges)
    delete edge;
  EXPECT_EQ(graph->removeEdge(first, left), Velt::Ok);
  EXPECT_EQ(graph->removeEdge(first, left), Velt::InvalidInput);
}

TEST_P(Graphs, AFailingNodeDoesNotStopTheOthers)
{
  const NodeId first = add(*graph), second = add(*graph, {first}), third = add(*graph, {second});
  // The third node gets its error first, but the second is computed first. The result must be
  // Cancelled, the first error in the order of evaluation.
  for (const auto& [id, answer] : {std::pair(third, Velt::NotPlanar), std::pair(second, Velt::Cancelled)})
  {
    VxDbEvalExpr* node = nullptr;
    ASSERT_EQ(graph->getNode(id, VxDb::kForWrite, node), Velt::Ok);
    static_cast<Counter*>(node)->counter()->answer = answer;
    node->close();
  }
  EXPECT_EQ(run(*graph, {first}, Velt::Cancelled), (Ids{first, second, third}));
  // The second node has stored 2 despite its error, so the third still counts 1 + 2 = 3.
  EXPECT_EQ(sum(*graph, third), 3);
}

TEST_P(Graphs, ARemovedNodeLeavesNoTraceAndNoId)
{
  const NodeId first = add(*graph), second = add(*graph, {first}), third = add(*graph, {second});
  VxDbEvalExpr* node = nullptr;
  // The node is opened before it is removed, so the test can still look at the object afterwards.
  ASSERT_EQ(graph->getNode(second, VxDb::kForRead, node), Velt::Ok);
  EXPECT_EQ(graph->removeNode(second), Velt::Ok);
  EXPECT_EQ(node->nodeId(), 0u);   // the object lives on until it is closed
  VxDbEvalGraph* none = nullptr;
  if (!GetParam())
  {
    EXPECT_EQ(static_cast<Counter*>(node)->counter()->getGraph(none, VxDb::kForRead), Velt::NoObject);
  }
  node->close();
  EXPECT_EQ(allNodes(*graph), (Ids{first, third}));
  EXPECT_EQ(run(*graph, {first}), Ids{first});
  EXPECT_EQ(graph->getNode(second, VxDb::kForRead, node), Velt::InvalidInput);
  EXPECT_EQ(node, nullptr);
  // A new node gets a higher id than the last one, so the number of the removed node is not given
  // out again.
  EXPECT_GT(add(*graph), third);
}

TEST_P(Graphs, ACopyLivesInMemoryUnderTheSameNumbers)
{
  // Removing the node with the lowest id leaves a gap. A copy that numbered its nodes afresh would
  // not have the same ids.
  const NodeId gone = add(*graph), first = add(*graph), second = add(*graph, {first});
  graph->removeNode(gone);
  run(*graph, {first});
  const std::unique_ptr<VxDbEvalGraph> copy(VxDbEvalGraph::cast(graph->clone()));
  ASSERT_TRUE(copy);
  EXPECT_TRUE(copy->objectId().isNull());
  EXPECT_EQ(allNodes(*copy), (Ids{first, second}));
  // The copy has not been evaluated yet, so this value must have come along from the original.
  EXPECT_EQ(sum(*copy, second), 2);
  add(*copy, {second});
  EXPECT_EQ(run(*copy, {first}).size(), 3u);
  EXPECT_EQ(allNodes(*graph).size(), 2u);
}

// Adds the nodes of another graph, which exists only in memory, or belongs to the same drawing or to another one.
TEST_P(Graphs, MergingRenumbersEveryNodeOnce)
{
  enum Place { memory, here, elsewhere };
  for (const Place place : {memory, here, elsewhere})
  {
    SCOPED_TRACE(place);
    VxDbDatabase second;
    const Ids before = allNodes(*graph);
    // This is the newest node, so the merged nodes must get the numbers that follow it. If it is 1
    // and the other graph also counts from 1, a changes from 1 to 2 and b from 2 to 3. Renumbering
    // in place one by one could then change the same reference twice.
    const NodeId mine = add(*graph);
    VxDbEvalGraph* other = newGraph(place == memory ? nullptr : place == here ? &drawing : &second);
    // The merged graph gives these nodes new ids, some of which another of them had before.
    const NodeId a = add(*other), b = add(*other, {a}), c = add(*other, {a, b}), d = add(*other);
    // This edge has no matching operand in d and is marked as invertible. It shows that edges are
    // carried over with their flag.
    EXPECT_EQ(other->addEdge(c, d, true), Velt::Ok);
    VxDbEvalIdMap* made = nullptr;
    ASSERT_EQ(graph->addGraph(other, made), Velt::Ok);
    // The map belongs to the caller and is released by this pointer.
    const std::unique_ptr<VxDbEvalIdMap> map(made);

    Ids expected = before;
    expected.insert(expected.end(), {mine, mine + 1, mine + 2, mine + 3, mine + 4});
    EXPECT_EQ(allNodes(*graph), expected);
    EXPECT_EQ(map->find(c), mine + 3);
    EXPECT_EQ(map->find(0), 0u);
    EXPECT_EQ(run(*graph, {map->find(a)}), (Ids{mine + 1, mine + 2, mine + 3, mine + 4}));
    VxArray<VxDbEvalEdgeInfo*> edges;
    EXPECT_EQ(graph->getIncomingEdges(map->find(d), edges), Velt::Ok);
    ASSERT_EQ(edges.length(), 1);
    EXPECT_TRUE(std::unique_ptr<VxDbEvalEdgeInfo>(edges[0])->isInvertible());
    // c counts 1 + 1 for a + 2 for b. This comes out right only if its operands were renumbered
    // along with the edges.
    EXPECT_EQ(sum(*graph, map->find(c)), 4);
    // Nodes move if the other graph is in memory, or if both graphs are in the same drawing. In
    // the other cases they are copied, and the other graph keeps its four. This includes merging a
    // graph from the drawing into one in memory.
    const bool moved = place == memory || (place == here && GetParam());
    EXPECT_EQ(allNodes(*other).size(), moved ? 0u : 4u);
    if (place == here && GetParam())
    {
      EXPECT_EQ(other->erase(), Velt::Ok);   // must not erase nodes that have moved
      EXPECT_EQ(sum(*graph, map->find(c)), 4);
    }
    vxdbCloseOrDelete(other);
  }
}

// --- in a drawing

struct ResidentGraph : Graphs
{
  // Gives the database id of a node, or a null id if it cannot be opened. With it, tests can open
  // the object without the graph, even after the node has been removed.
  VxDbObjectId idOf(NodeId id) const
  {
    VxDbObject* node = nullptr;
    if (graph->getNode(id, VxDb::kForRead, node, true) != Velt::Ok)
      return VxDbObjectId();
    node->close();
    return node->objectId();
  }
};
INSTANTIATE_TEST_SUITE_P(Drawing, ResidentGraph, testing::Values(true));

TEST_P(ResidentGraph, PostingTakesTheNodesAlong)
{
  auto* made = new VxDbEvalGraph;
  const NodeId first = add(*made), second = add(*made, {first});
  VxDbObjectId id;
  ASSERT_EQ(made->postInDatabase(id, &drawing), Velt::Ok);
  // Posting leaves the graph open for writing but closes its nodes, so one that is then opened for
  // reading must not be writable.
  EXPECT_TRUE(made->isWriteEnabled());
  EXPECT_EQ(made->postInDatabase(id, &drawing), Velt::AlreadyInDatabase);
  VxDbEvalExpr* node = nullptr;
  ASSERT_EQ(made->getNode(second, VxDb::kForRead, node), Velt::Ok);
  EXPECT_EQ(node->ownerId(), made->objectId());
  EXPECT_FALSE(node->isWriteEnabled());
  node->close();
  EXPECT_EQ(run(*made, {first}), (Ids{first, second}));
  made->close();
}

TEST_P(ResidentGraph, EvaluatingChangesNothingForTheDrawing)
{
  struct Listener : VxDbObjectReactor
  {
    int notices = 0;
    void notify(int, bool, VxDbObject*, VxDbObject*) override { ++notices; }
  } listener;
  const NodeId first = add(*graph);
  VxDbObjectPointer<VxDbObject>(idOf(first), VxDb::kForWrite)->addReactor(&listener);
  vxdbBeginUndoGroup(&drawing);
  run(*graph, {first});
  vxdbEndUndoGroup(&drawing);
  // Checked before the listener is removed, because that opens the node for writing again and
  // could cause a notice of its own.
  EXPECT_EQ(listener.notices, 0);
  VxDbObjectPointer<VxDbObject>(idOf(first), VxDb::kForWrite)->removeReactor(&listener);
}

TEST_P(ResidentGraph, UndoBringsBackNodesEdgesAndNumbers)
{
  vxdbBeginUndoGroup(&drawing);
  const NodeId first = add(*graph), second = add(*graph, {first}), third = add(*graph, {second});
  vxdbEndUndoGroup(&drawing);
  // Taken before the removal, since afterwards the graph no longer finds the node under its
  // number.
  const VxDbObjectId object = idOf(second);
  vxdbBeginUndoGroup(&drawing);
  ASSERT_EQ(graph->removeNode(second), Velt::Ok);
  // The object is erased in the same group as its removal from the graph, so that a single undo
  // brings back both.
  VxDbObjectPointer<VxDbObject>(object, VxDb::kForWrite)->erase();
  vxdbEndUndoGroup(&drawing);

  // The second round shows that redo leaves a step that can be undone again. The evaluations in
  // between must not count as changes, or they would clear the redo history.
  for (int round = 0; round < 2; ++round)
  {
    ASSERT_EQ(vxdbUndo(&drawing), Velt::Ok);
    EXPECT_EQ(run(*graph, {first}), (Ids{first, second, third}));
    EXPECT_EQ(VxDbObjectPointer<VxDbEvalExpr>(object)->nodeId(), second);
    ASSERT_EQ(vxdbRedo(&drawing), Velt::Ok);
    EXPECT_EQ(run(*graph, {first}), Ids{first});
  }
}

TEST_P(ResidentGraph, ErasingAndUnerasingTakesTheNodesAlong)
{
  const NodeId first = add(*graph), second = add(*graph, {first});
  const VxDbObjectId object = idOf(second);
  vxdbBeginUndoGroup(&drawing);
  EXPECT_EQ(graph->erase(), Velt::Ok);
  vxdbEndUndoGroup(&drawing);
  EXPECT_TRUE(object.isErased());
  // The graph is still open after it was erased, so the same pointer can bring it back, together
  // with its nodes and edges.
  EXPECT_EQ(graph->erase(false), Velt::Ok);
  EXPECT_FALSE(object.isErased());
  EXPECT_EQ(run(*graph, {first}), (Ids{first, second}));
}

// One node of the graph is a proxy for an object of an unknown class. It must survive saving and reading, although it
// cannot be evaluated.
TEST_P(ResidentGraph, ANodeOfUnknownClassKeepsItsPlace)
{
  const NodeId first = add(*graph), second = add(*graph, {first}), third = add(*graph, {second});
  const NodeId aside = add(*graph);
  // Computes the sums before saving. The third node cannot be reached through the proxy later, so
  // the 3 expected after reading is the value that was stored here.
  run(*graph, {first});
  // The graph keeps its handle in the file, so this finds it again in the other database.
  const VxDbHandle handle = graph->objectId().handle();
  // Replace the second node by a proxy, as is done when a drawing with an unknown class is read.
  VxDbObjectPointer<VxDbObject> known(idOf(second), VxDb::kForWrite);
  ASSERT_TRUE(known);
  auto* proxy = new VxDbProxyObject;
  ASSERT_EQ(known->handOverTo(proxy, true, true), Velt::Ok);

  const auto folder = std::filesystem::temp_directory_path() / "evalGraphTest";
  std::filesystem::create_directories(folder);
  for (const bool dxf : {false, true})
  {
    const VxString path((folder / (dxf ? "graph.dxf" : "graph.dwg")).wstring().c_str());
    ASSERT_EQ(dxf ? drawing.saveDxf(path) : drawing.saveDrawing(path), Velt::Ok);
    VxDbDatabase read(false);
    ASSERT_EQ(dxf ? read.readDxf(path) : read.readDrawing(path), Velt::Ok);
    VxDbObjectId id;
    read.getVxDbObjectId(id, false, handle);
    VxDbObjectPointer<VxDbEvalGraph> again(id, VxDb::kForWrite);
    ASSERT_TRUE(again) << dxf;
    EXPECT_EQ(allNodes(*again.object()), (Ids{first, second, third, aside}));
    VxDbEvalExpr* node = nullptr;
    EXPECT_EQ(again->getNode(second, VxDb::kForRead, node), Velt::WrongKind);
    // The path from the first node ends at the proxy, so the third does not run. The node aside
    // has no operands and is not affected.
    EXPECT_EQ(run(*again.object(), {first, aside}), (Ids{first, aside}));
    EXPECT_EQ(sum(*again.object(), third), 3);

    VxDbEvalIdMap* map = nullptr;
    // A graph with a proxy cannot be merged, and the refusal must come before any node is added,
    // so there are still four.
    EXPECT_EQ(graph->addGraph(again.object(), map), Velt::WrongKind);
    EXPECT_EQ(allNodes(*graph).size(), 4u);
  }
  std::filesystem::remove_all(folder);
}

TEST(EvalContext, TellsAMissingNameFromOneWithoutValue)
{
  int one = 1, two = 2;
  VxDbEvalContext context;
  context.insertAt(VxDbEvalContextPair(L"Value", &one));
  // A second value under the same name replaces the first, so the lookup below must give the
  // address of two.
  context.insertAt(VxDbEvalContextPair(L"Value", &two));
  context.insertAt(VxDbEvalContextPair(L"Empty"));
  VxDbEvalContextPair value(L"Value"), empty(L"Empty", &one), other(L"value", &one);
  EXPECT_EQ(context.getAt(value), Velt::Ok);
  EXPECT_EQ(value.value(), &two);
  // The name exists without a value. The lookup succeeds and overwrites the address of one with
  // null, whereas a missing name gives NotFound. Names differ by case, so the lower-case one
  // counts as missing.
  EXPECT_EQ(context.getAt(empty), Velt::Ok);
  EXPECT_EQ(empty.value(), nullptr);
  EXPECT_EQ(context.getAt(other), Velt::NotFound);
}
}   // namespace
