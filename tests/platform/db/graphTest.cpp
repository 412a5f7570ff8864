// Tests for graphs within an object: undo, redo and every form of file must restore their nodes and edges after any
// change.

#include "dbDatabase.h"
#include "dbDxfText.h"
#include "dbGraph.h"
#include "dbImpFieldsObject.h"
#include "dbMemoryFiler.h"
#include "dbOpen.h"
#include "dbUndo.h"

#include <gtest/gtest.h>

#include <random>

namespace {
// The default argument lets the factory registered below make an empty town, whose fields are then
// filled by reading.
class Town : public VxGraphNode
{
  VXDB_CLASS(Town)
public:
  explicit Town(Int32 people = 0) : people(people) {}

  Int32 people = 0;

protected:
  void listFields(VxDbFields& fields) override
  {
    // One listing serves both writing and reading, so the order here is the order of the stored
    // data. The fields of the base class come first.
    VxGraphNode::listFields(fields);
    fields.value(90, people);
  }
};
VXDB_DEFINE_CLASS(Town)

class ImpMap : public VxDbImpFieldsObject
{
public:
  explicit ImpMap(VxDbObject* self) : VxDbImpFieldsObject(self) { roads.setOwningObject(self); }

  VxGraph roads;

  Velt::ErrorStatus applyPartialUndo(VxDbDwgFiler* filer, VxRxClass* recordClass) override;

protected:
  void listFields(VxDbFields& fields) override
  {
    fields.beginClass(L"Map");
    roads.listFields(fields);
  }
};

class Map : public VxDbObject
{
  VXDB_CLASS_WITH_IMP(Map)
public:
  Map() { makeImp<ImpMap>(this); }
  VxGraph& roads() const { return static_cast<ImpMap*>(imp())->roads; }
};
VXDB_DEFINE_CLASS_WITH_IMP(Map, ImpMap)

Velt::ErrorStatus ImpMap::applyPartialUndo(VxDbDwgFiler* filer, VxRxClass* recordClass)
{
  UInt16 change = 0;
  UInt32 graph = 0;
  // The order of the conditions matters: nothing is read from a record of another class, and the
  // graph number is compared only after both reads succeeded. The filer then stands behind the two
  // numbers, where the graph continues reading.
  if (recordClass != Map::desc() || filer->readUInt16(change) || filer->readUInt32(graph) || graph != roads.graphId())
    return Velt::InvalidInput;
  return roads.applyPartialUndo(filer, change);
}

// Every town with its neighbours in their order.
using Roads = std::vector<std::vector<Int64>>;
// A row holds the number of a node, its people and then the numbers of its neighbours. Node 3 with
// 5 people, joined first to 4 and then to 2, gives {3, 5, 4, 2}. Comparing rows therefore also
// compares the order of the edges.
Roads shown(const VxGraph& roads)
{
  Roads all;
  for (const auto& [id, node] : roads.nodes())
  {
    all.push_back({Int64(id), static_cast<Town*>(node)->people});
    for (const VxGraphNode* neighbour : roads.adjacentNodes(node))
      all.back().push_back(neighbour->nodeId());
  }
  return all;
}

class Graph : public testing::Test
{
protected:
  static void SetUpTestSuite()
  {
    vxdbStartHost();
    newVxRxClass(
      L"Town", L"VxGraphNode", 0, []() -> VxRxObject* { return new Town; }, nullptr, nullptr);
    newVxRxClass(
      L"Map", L"VxDbObject", 19, 0, 0, []() -> VxRxObject* { return new Map; }, L"MAP", L"Tests", nullptr);
  }
  void SetUp() override
  {
    auto* made = new Map;
    // The number must match the one in the undo records, since applyPartialUndo refuses records of
    // any other graph.
    made->roads().setGraphId(7);
    drawing.addVxDbObject(made, map);
    made->close();
  }

  Roads now() const { return shown(VxDbObjectPointer<Map>(map)->roads()); }
  template<class Edit>
  void edit(const Edit& change)
  {
    // The object is open for writing until the end of this call. The tests rely on one call being
    // one step of undo, however many changes it makes.
    const VxDbObjectPointer<Map> open(map, VxDb::kForWrite);
    change(open->roads());
  }
  static Town* town(const VxGraph& roads, unsigned place)
  {
    // The modulo maps any random number to an existing node, but the graph must not be empty, or
    // it would divide by zero.
    return static_cast<Town*>(std::next(roads.nodes().begin(), place % roads.nodes().size())->second);
  }

  VxDbDatabase drawing{false};
  VxDbObjectId map;
};

TEST_F(Graph, ComesBackFromUndoAndRedoAsItWas)
{
  // The fixed seed gives the same sequence of edits in each run, so a failure can be repeated.
  std::mt19937 random(32);
  std::vector<Roads> states{now()};
  for (int group = 0; group < 200; ++group)
  {
    edit([&](VxGraph& roads) {
      for (int i = 0; i < 6; ++i)
      {
        const unsigned kind = random() % 10, one = random(), other = random();
        // With fewer than three nodes a town is added whatever was drawn. Otherwise 0 and 1 add, 2
        // to 5 connect, 6 disconnects, 7 removes, and the rest change a town. The results of
        // connecting and disconnecting are not checked, because the two picks may be the same
        // town.
        if (roads.nodes().size() < 3 || kind < 2)
          EXPECT_EQ(roads.add(new Town(Int32(random() % 1000))), 0);
        else if (kind < 6)
          roads.connect(town(roads, one), town(roads, other));
        else if (kind == 6)
          roads.disconnect(town(roads, one), town(roads, other));
        else if (kind == 7)
          EXPECT_EQ(roads.remove(town(roads, one), true), 0);
        else if (kind == 8 && other % 10 == 0)
          roads.owningObject()->assertWriteEnabled();   // records a full image among records of single changes
        else
        {
          // The field is changed directly, behind the back of the graph, so the node must be
          // recorded first or undo would not know the old number.
          town(roads, one)->backup();
          town(roads, one)->people += 1;
        }
      }
    });
    states.push_back(now());
  }
  // The second round undoes changes that redo has made, so it also tests the records written
  // during redo.
  for (int round = 0; round < 2; ++round)
  {
    // There is one state more than there are steps. With 201 states the first undo is compared
    // with states[199] and the last with the empty graph in states[0].
    for (size_t i = states.size() - 1; i-- > 0;)
    {
      ASSERT_EQ(vxdbUndo(&drawing), 0);
      ASSERT_EQ(now(), states[i]) << i;
    }
    for (size_t i = 1; i < states.size(); ++i)
    {
      ASSERT_EQ(vxdbRedo(&drawing), 0);
      ASSERT_EQ(now(), states[i]) << i;
    }
  }
}

// A node that is added without an undo record, as a cache, must neither clear the redo history nor use the node numbers
// that redo needs.
TEST_F(Graph, RedoFindsItsNumbersFree)
{
  edit([](VxGraph& roads) {
    roads.add(new Town(1));
    roads.add(new Town(2));
    roads.connect(town(roads, 0), town(roads, 1));
  });
  const Roads before = now();
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_TRUE(now().empty());
  edit([](VxGraph& roads) {
    // Recording is off only while this guard lives, so it has to be declared before the node is
    // added.
    const VxGraph::Unrecorded remembering(roads);
    roads.add(new Town(3));
  });
  ASSERT_EQ(vxdbRedo(&drawing), 0);
  Roads after = now();
  ASSERT_EQ(after.size(), 3u);
  // Nodes are listed by number, and the unrecorded town must have got a number above those of the
  // two that redo brings back. So it is the last row.
  after.pop_back();
  EXPECT_EQ(after, before);
}

TEST_F(Graph, IsFiledWithItsOwner)
{
  edit([](VxGraph& roads) {
    for (int people : {5, 6, 7, 8})
      roads.add(new Town(people));
    // The edges are made out of numeric order, and removing a town afterwards leaves a gap in the
    // numbers. Filing must keep both as they are.
    for (int end : {3, 1, 2})
      roads.connect(town(roads, 0), town(roads, end));
    roads.remove(town(roads, 1), true);
  });
  const VxDbObjectPointer<Map> open(map);
  const std::unique_ptr<Map> copy(Map::cast(open->clone()));
  EXPECT_EQ(shown(copy->roads()), now());

  std::string text;
  VxDbDxfTextWriter writer(&drawing, text, VxDb::kCurrentDwgVersion, 0);
  ASSERT_EQ(open->roads().dxfOutFields(&writer), 0);
  VxGraph read;
  VxDbDxfTextReader reader(&drawing, text, VxDb::kCurrentDwgVersion, 0);
  ASSERT_EQ(read.dxfInFields(&reader), 0);
  EXPECT_EQ(shown(read), now());
  EXPECT_EQ(read.add(new Town), 0);
  // A graph that was read must go on numbering above its highest node, or a new town would take
  // the number of an existing one.
  EXPECT_GT(read.nodes().rbegin()->first, now().back().front());

  // Damaged data must be refused as a whole, wherever the damage is.
  VxDbMemoryDwgFiler filer(&drawing);
  ASSERT_EQ(open->roads().dwgOutFields(&filer), 0);
  const std::vector<UInt8> whole = filer.buffer().bytes();
  int refused = 0;
  for (size_t place = 0; place < whole.size(); ++place)
  {
    std::vector<UInt8> bytes = whole;
    bytes[place] ^= 0x55;
    VxDbMemoryDwgFiler damaged(&drawing);
    damaged.writeBytes(bytes.data(), UInt32(bytes.size()));
    damaged.seek(0, 0);
    // The same graph is used for each damaged copy, so it may still hold towns from the round
    // before. A refused read must leave it empty, neither with those nor with half of the new
    // ones.
    if (read.dwgInFields(&damaged))
    {
      ++refused;
      EXPECT_TRUE(read.nodes().empty());
    }
  }
  // Not all damage can be noticed: a changed byte in the people of a town is just another valid
  // number. So only more than half of the changes must be refused.
  EXPECT_GT(refused, int(whole.size() / 2));
}

TEST_F(Graph, GivesNodesBack)
{
  VxGraph roads, others;
  auto* const first = new Town(1);
  auto* const second = new Town(2);
  ASSERT_EQ(roads.add(first), 0);
  // A node belongs to one graph at a time. The refused call leaves it with roads, which still has
  // to delete it.
  EXPECT_EQ(others.add(first), Velt::InvalidInput);
  EXPECT_EQ(roads.connect(first, second), Velt::InvalidInput);
  EXPECT_EQ(roads.connect(first, first), Velt::InvalidInput);
  ASSERT_EQ(roads.add(second), 0);
  ASSERT_EQ(roads.connect(first, second), 0);
  // With false the node is taken out but not deleted, and the caller owns it until it is added to
  // another graph. Its edges go at both ends, as the check of second shows.
  ASSERT_EQ(roads.remove(first, false), 0);
  EXPECT_TRUE(roads.adjacentNodes(second).isEmpty());
  EXPECT_EQ(others.add(first), 0);
}
}   // namespace
