// Tests of references to parts of an object that lives outside of the drawing.
#include "../assoc/followedCurves.h"
#include "assocDependency.h"
#include "costs.h"
#include "dbClone.h"
#include "dbExtensions.h"
#include "externalCube.h"
#include "geEntities.h"
#include "gePlane.h"
#include "naming/external/dbAssocExternalPersSubentIdHolder.h"
#include "naming/external/dbAssocExternalPersSubentIdManager.h"
#include "naming/external/dbAssocSubentIdTable.h"
#include "throughFile.h"

#include <map>

namespace {

// Checks how a holder in the drawing caches names and geometry of an outside object, and how it
// brings them up to date. Before each test the fixture resets the global cube and posts a holder
// with a manager for it. A test then changes the cube, syncs the holder, and compares the holder's
// answers and the cube's counters with what it expects. Subentities are reduced to lists of
// indexes, so that whole answers, and whole states of a holder, can be compared at once. A holder
// must be closed after writing before another pointer reads it, which is why many changes are
// single statements on a temporary pointer.
Listed indexes(const Ids& ids)
{
  Listed all;
  for (const VxDbSubentId& id : ids)
    all.push_back(id.index());
  return all;
}

VxDbSubentId face(Int64 index)
{
  return VxDbSubentId(VxDb::kFaceSubentType, index);
}

const VxDbSubentId edge(VxDb::kEdgeSubentType, 1);

class SuspendFirst : public VxDbAssocPersSubentIdSuspendCallback
{
public:
  // Picks the name with index 1, whatever faces it stands for at the moment.
  bool shouldSuspend(const PersId& id, const Ids&) override { return id.index() == 1; }
};

using HolderPtr = VxDbObjectPointer<Holder>;

class ExternalObjects : public DrawnSolids
{
protected:
  static void SetUpTestSuite() { CubeManager::enroll(); }
  void SetUp() override
  {
    DrawnSolids::SetUp();
    // The cube is global and outlives a test, so splits, losses and counts of the previous test
    // must go. This comes before setManager, so that the holder starts in sync with the new
    // revision.
    cube = Cube();
    id = ::post(drawing, new Holder);
    ASSERT_EQ(changed()->setManager(CubeManager::desc(), nameOfCube), 0);
  }

  HolderPtr changed() const { return HolderPtr(id, VxDb::kForWrite); }
  VxDbAssocPersSubentIdPE& extension() const
  {
    // The holder is open only while the extension is looked up. The tests pass an open holder
    // again with each query.
    return *vxrxCast<VxDbAssocPersSubentIdPE>(HolderPtr(id)->queryX(VxDbAssocPersSubentIdPE::desc()));
  }

  // Returns the subentities that the holder has cached for each of its persistent ids.
  static std::vector<Listed> shown(const VxDbObjectId& id)
  {
    const HolderPtr holder(id);
    std::vector<Listed> all;
    VxArray<PersId> names;
    holder->getAllCachedPersistentSubentIds(names);
    for (const PersId& name : names)
    {
      Ids ids;
      EXPECT_EQ(holder->getTransientSubentIds(name, ids), 0);
      all.push_back(indexes(ids));
      // The index of the name goes in front of its faces: name 1 that was split into faces 1, 7
      // and 8 becomes {1, 1, 7, 8}.
      all.back().insert(all.back().begin(), name.index());
    }
    // The last row describes the holder itself: its shift along x, whether it lacks a manager, and
    // whether it is in sync. A holder moved by 5 that has a manager and is in sync ends with {5,
    // 0, 1}.
    all.push_back(
      {Int64(holder->transform()(0, 3)), holder->manager(true).isNull(), holder->isInSyncWithExternalObject()});
    return all;
  }

  const VxString nameOfCube = L"the cube that stands in the other program, at the far end of its third hall";
  VxDbDatabase drawing;
  VxDbObjectId id;
};

TEST_F(ExternalObjects, HandOutOneNameForOnePart)
{
  const HolderPtr holder = changed();
  const PersId name = holder->createNewPersSubent(face(4));
  // The second request finds the face in the cache and does not reach the manager, but it counts
  // as one more use of the name.
  EXPECT_EQ(holder->createNewPersSubent(face(4)).index(), name.index());
  EXPECT_EQ(cube.named, 1);
  EXPECT_EQ(holder->releasePersSubent(name), 0);
  // Two requests need two releases. The first one leaves a use, so the manager is not told and the
  // name still works. Only the second one reaches the manager.
  EXPECT_EQ(cube.released, 0);
  Ids ids;
  EXPECT_EQ(holder->getTransientSubentIds(name, ids), 0);
  EXPECT_EQ(indexes(ids), Listed{4});
  EXPECT_EQ(holder->releasePersSubent(name), 0);
  EXPECT_EQ(cube.released, 1);
  EXPECT_EQ(holder->getTransientSubentIds(name, ids), Velt::NotFound);
  // The list still held face 4 from the query before, so this shows that a failed query empties
  // it.
  EXPECT_TRUE(ids.isEmpty());
}

// A dependency of the associative framework can refer to a part of the external object without knowing the holder.
TEST_F(ExternalObjects, CanBeDependedOn)
{
  auto* const made = new VxDbAssocGeomDependency;
  VxDbObjectId dependencyId;
  ASSERT_EQ(drawing.addVxDbObject(made, dependencyId), 0);
  ASSERT_EQ(made->attachToObject(id, face(2)), 0);
  // The dependency stays open after it was added to the drawing. It must be closed here, because
  // it is opened again by id below.
  made->close();
  // The revision stays the same. A sync asks for the faces of the names even then.
  cube.pieces[2] = {2, 7};
  ASSERT_EQ(changed()->syncUpWithExternalObject(), 0);
  Ids ids;
  EXPECT_EQ(VxDbObjectPointer<VxDbAssocGeomDependency>(dependencyId)->getTransientSubentIds(ids), 0);
  EXPECT_EQ(indexes(ids), (Listed{2, 7}));
  EXPECT_EQ(VxDbObjectPointer<VxDbAssocGeomDependency>(dependencyId, VxDb::kForWrite)->erase(), 0);
  // The dependency held the only use of the name, so erasing it releases the name in the external
  // manager.
  EXPECT_EQ(cube.released, 1);
}

TEST_F(ExternalObjects, SurfacesFollowTheirEdges)
{
  // This drawing and the id below hide those of the fixture, so the lambdas work on the new
  // holder.
  VxDbDatabase drawing;
  const VxDbObjectId id = ::post(drawing, new Holder);
  ASSERT_EQ(HolderPtr(id, VxDb::kForWrite)->setManager(CubeManager::desc(), nameOfCube), 0);
  VxDbObjectId surface, action;
  FollowedCurves::command(drawing, [&] {
    auto* const made = new VxDbExtrudedSurface;
    VxDbSweepOptions options;
    // The profile has the length of the cube's edge, 10, so the surface starts with an area of 10
    // * 5 = 50.
    VxDbLine line({}, {10, 0, 0});
    EXPECT_EQ(made->createExtrudedSurface(&line, {0, 0, 5}, options), 0);
    surface = ::post(drawing, made);
    EXPECT_EQ(VxDbAssocSurfaceActionFactory::createExtrudedSurfaceAction(surface, FollowedCurves::pathOf(id, edge),
                                                                         {0, 0, 5}, options, true, action),
              0);
  });
  FollowedCurves::command(drawing, [&] {
    cube.length = 20;
    cube.revision = Guids::create();
    EXPECT_EQ(HolderPtr(id, VxDb::kForWrite)->syncUpWithExternalObject(), 0);
  });
  // The edge is now 20 long and the height is still 5, which gives 100. If the holder kept the old
  // edge after the sync, the area would stay at 50.
  EXPECT_NEAR(areaAt(surface), 100, 1e-6);
}

TEST_F(ExternalObjects, AreFollowedWhenTheyChange)
{
  const HolderPtr holder = changed();
  // All three names are made before the cube changes, so each one shows a different case later:
  // face 1 gets lost, face 2 is split and face 3 stays.
  const PersId first = holder->createNewPersSubent(face(1)), second = holder->createNewPersSubent(face(2));
  const PersId third = holder->createNewPersSubent(face(3));
  const auto standsFor = [&](const PersId& name) {
    Ids ids;
    EXPECT_EQ(holder->getTransientSubentIds(name, ids), 0);
    return indexes(ids);
  };
  VxGePoint3d point;
  const VxGeCurve3d* curve = nullptr;
  const VxGeSurface* surface = nullptr;

  cube.revision = Guids::create();
  cube.pieces[2] = {2, 7};
  cube.lost = {1};
  EXPECT_FALSE(holder->isInSyncWithExternalObject());
  // While the revisions differ, the holder does not hand out its manager. New names and geometry
  // that was not cached are refused, but cached names still give their old faces.
  EXPECT_TRUE(holder->manager().isNull());
  EXPECT_TRUE(holder->createNewPersSubent(face(5)).isNull());
  EXPECT_EQ(holder->getSubentityGeometry(corner, point, curve, surface), Velt::NullId);
  EXPECT_EQ(standsFor(second), Listed{2});

  // If one of the parts is not found, the others must still be updated.
  EXPECT_EQ(holder->syncUpWithExternalObject(), Velt::SubentNotFound);
  EXPECT_TRUE(holder->isInSyncWithExternalObject());
  // The name of the lost face is kept with an empty list. The query succeeds, and a later sync can
  // fill the list again.
  EXPECT_EQ(standsFor(first), Listed());
  EXPECT_EQ(standsFor(second), (Listed{2, 7}));
  EXPECT_EQ(standsFor(third), Listed{3});
  // A cached name is only used if it stands for one face, and this face has no other name. Otherwise the external
  // manager is asked.
  const int named = cube.named;
  // Face 7 is cached only under the name of face 2, which stands for two faces. That name is not
  // exact enough, so the manager is asked for a new one.
  holder->createNewPersSubent(face(7));
  EXPECT_EQ(cube.named, named + 1);

  // Face 1 is back, and this sync gives its name a face again. Without that, the empty list after
  // the suspension would prove nothing.
  cube.lost.clear();
  EXPECT_EQ(holder->syncUpWithExternalObject(), 0);
  SuspendFirst callback;
  VxArray<const PersId*> suspended;
  EXPECT_TRUE(holder->suspendPersIdNodes(&callback, suspended));
  ASSERT_EQ(suspended.length(), 1);
  EXPECT_EQ(suspended[0]->index(), first.index());
  // A normal sync passes over the suspended name, which stays empty, and still updates the others.
  // Only the resuming sync below brings face 1 back.
  EXPECT_EQ(holder->syncUpWithExternalObject(), 0);
  EXPECT_EQ(standsFor(first), Listed());
  EXPECT_EQ(standsFor(third), Listed{3});
  EXPECT_EQ(holder->resumeAndSyncUpWithExternalObject(), 0);
  EXPECT_EQ(standsFor(first), Listed{1});

  cube.revision = Guids::create();
  // Without tracking, the new revision no longer makes the holder out of date, and a sync has
  // nothing to complain about.
  holder->enableExternalObjectChangeTracking(false);
  EXPECT_TRUE(holder->isInSyncWithExternalObject());
  EXPECT_EQ(holder->syncUpWithExternalObject(), 0);
  EXPECT_FALSE(holder->isTrackingExternalObjectChanges());
}

TEST_F(ExternalObjects, LieWhereTheHolderPutsThem)
{
  ASSERT_EQ(changed()->setTransform(VxGeMatrix3d::translation({5, 0, 0})), 0);
  // Open only for reading, so the answers must be cached without write access.
  const HolderPtr holder(id);
  VxGePoint3d point;
  // The first round reaches the manager four times: for the vertex, the edge, the face and the
  // vertices of the edge. The second round must add nothing, so the count is 4 after both.
  for (int round = 0; round < 2; ++round)
  {
    ASSERT_EQ(extension().getVertexSubentityGeometry(holder.object(), corner, point), 0);
    EXPECT_TRUE(point.isEqualTo({5, 0, 0}));
    VxGeCurve3d* curve = nullptr;
    ASSERT_EQ(extension().getEdgeSubentityGeometry(holder.object(), edge, curve), 0);
    // The manager gives the edge from 0 to 10 along x, and the holder moves it by 5.
    EXPECT_TRUE(curve->isEqualTo(VxGeLineSeg3d({5, 0, 0}, {15, 0, 0})));
    // The caller owns the curve. The next round gets a valid one again, so the cache must not
    // share its own curve with callers.
    delete curve;
    VxGeSurface* surface = nullptr;
    ASSERT_EQ(extension().getFaceSubentityGeometry(holder.object(), face(1), surface), 0);
    delete surface;
    VxDbSubentId start, end;
    Ids controlPoints, fitPoints, others;
    ASSERT_EQ(extension().getSplineEdgeVertexSubentities(holder.object(), edge, start, end, controlPoints, fitPoints),
              0);
    EXPECT_EQ(start, corner);
    EXPECT_EQ(indexes(controlPoints), (Listed{11, 12, 13}));
    EXPECT_EQ(indexes(fitPoints), Listed{21});
    ASSERT_EQ(extension().getEdgeVertexSubentities(holder.object(), edge, start, end, others), 0);
    // This call has one list for all further vertices: the control points come first and the fit
    // point follows. It is answered from the result of the spline query above.
    EXPECT_EQ(indexes(others), (Listed{11, 12, 13, 21}));
    EXPECT_EQ(cube.asked, 4) << "answers are remembered";
  }
  VxGeCurve3d* none = nullptr;
  EXPECT_EQ(extension().getEdgeSubentityGeometry(holder.object(), corner, none), Velt::WrongSubentType);

  VxArray<Int32> numbers;
  VxArray<VxGeCurve3d*> curves;
  ASSERT_EQ(extension().getFaceSilhouetteGeometry(holder.object(), nullptr, face(1), nullptr, nullptr, numbers, curves),
            0);
  ASSERT_EQ(curves.length(), 1);
  // The silhouette stands at x = 0 in the cube and is moved by 5 like the other geometry.
  EXPECT_TRUE(curves[0]->isEqualTo(VxGeLineSeg3d({5, 0, 0}, {5, 0, 10})));
  delete curves[0];

  // The holder reports the revision of the external object as its own.
  auto* const revisions = vxrxCast<VxDbRevisionGuidPE>(holder->queryX(VxDbRevisionGuidPE::desc()));
  ASSERT_TRUE(revisions);
  cube.revision = Guids::create();
  // No sync comes between the change and this call, so the revision is read from the cube and not
  // from a cached value.
  EXPECT_EQ(revisions->revisionGuid(holder.object()), cube.revision);
  EXPECT_EQ(revisions->generateDifferent(holder.object()), Velt::NotApplicable);
}

// Queries must leave nothing to undo, and must not clear what can be redone. They also work without write access.
TEST_F(ExternalObjects, AreAskedWithoutATrace)
{
  changed()->createNewPersSubent(face(1));
  const auto named = shown(id);
  // Takes back the name of face 1, which leaves one step to redo while the queries below run.
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  const auto before = shown(id);
  VxGePoint3d point;
  // This and the next query reach the manager for the first time, through holders that are open
  // for reading. If they recorded a change, the redo below would have nothing left to bring back.
  EXPECT_EQ(extension().getVertexSubentityGeometry(HolderPtr(id).object(), corner, point), 0);
  {
    const HolderPtr holder(id);
    const VxGeCurve3d* curve = nullptr;
    const VxGeSurface* surface = nullptr;
    EXPECT_EQ(holder->getSubentityGeometry(edge, point, curve, surface), 0);
    EXPECT_TRUE(curve && curve->isEqualTo(VxGeLineSeg3d({0, 0, 0}, {10, 0, 0})));
  }
  EXPECT_EQ(shown(id), before);
  ASSERT_EQ(vxdbRedo(&drawing), 0);
  EXPECT_EQ(shown(id), named);
}

TEST_F(ExternalObjects, ComeBackFromUndoFilesAndCopies)
{
  std::vector<std::vector<Listed>> states{shown(id)};
  const auto edit = [&](const auto& change) {
    // The temporary pointer is closed at the end of this statement, so the state that is stored
    // next includes the finished change.
    change(*changed().object());
    states.push_back(shown(id));
  };
  PersId name;
  edit([&](Holder& holder) {
    name = holder.createNewPersSubent(face(1));
    holder.createNewPersSubent(face(2));
  });
  edit([](Holder& holder) { holder.setTransform(VxGeMatrix3d::translation({5, 0, 0})); });
  // Changes only the cube, which is not part of the drawing. Undo does not reverse it, so the old
  // faces must come from the holder's own undo data.
  cube.pieces[1] = {1, 7, 8};
  edit([](Holder& holder) { holder.syncUpWithExternalObject(); });
  edit([&](Holder& holder) { holder.releasePersSubent(name); });
  edit([](Holder& holder) { holder.reset(); });
  // Six states were stored, and the last one is current. The index is lowered before the body
  // runs, so it goes through 4, 3, 2, 1 and 0, with one undo for each edit.
  for (size_t i = states.size() - 1; i-- > 0;)
  {
    ASSERT_EQ(vxdbUndo(&drawing), 0);
    EXPECT_EQ(shown(id), states[i]) << i;
  }
  for (size_t i = 1; i < states.size(); ++i)
  {
    ASSERT_EQ(vxdbRedo(&drawing), 0);
    EXPECT_EQ(shown(id), states[i]) << i;
  }
  // Two steps back from state 5 lead to state 3, where the names are synced and not yet released.
  // The copies are compared with that state.
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  ASSERT_EQ(vxdbUndo(&drawing), 0);

  // The copy also has the cached vertices and neighbours of the edge.
  VxDbSubentId start, end;
  Ids others;
  ASSERT_EQ(extension().getEdgeVertexSubentities(HolderPtr(id).object(), edge, start, end, others), 0);
  // Taken after the original has cached the vertices. A copy that answers from its own cache
  // leaves this count as it is.
  const int asked = cube.asked;
  const auto expectSame = [&](const VxDbObjectId& copy) {
    EXPECT_EQ(shown(copy), states[3]);
    const HolderPtr holder(copy);
    const VxDbObjectPointer<Manager> manager(holder->manager());
    ASSERT_TRUE(manager);
    EXPECT_EQ(manager->externalObjectName(), nameOfCube);
    EXPECT_EQ(manager->ownerId(), copy);
    // A copy needs a manager of its own. This matters most for the clone, which lies in the same
    // drawing as the original.
    EXPECT_NE(manager->objectId(), HolderPtr(id)->manager());
    Ids read;
    EXPECT_EQ(extension().getEdgeVertexSubentities(holder.object(), edge, start, end, read), 0);
    EXPECT_EQ(indexes(read), indexes(others));
    EXPECT_EQ(cube.asked, asked);
  };
  for (const bool isText : {false, true})
  {
    SCOPED_TRACE(isText ? "text" : "binary");
    const VxString path = file("external");
    VxDbDatabase read(false);
    ASSERT_EQ(throughFile(drawing, path, isText, read), 0);
    // Must run inside the loop, because the drawing that was read is gone at the end of each
    // round.
    expectSame(counterpart(read, id));
  }
  VxDbIdMapping mapping;
  VxArray<VxDbObjectId> ids;
  ids.append(id);
  ASSERT_EQ(drawing.deepClone(ids, drawing.modelSpaceId(), mapping), 0);
  // The pair starts with only the key. compute() looks up the id of the copy and puts it in as the
  // value.
  VxDbIdPair pair(id);
  ASSERT_TRUE(mapping.compute(pair));
  expectSame(pair.value());
}

TEST_F(ExternalObjects, GoWithTheirHolder)
{
  // Read before the erasure, because the erased holder can no longer be opened in the normal way.
  const VxDbObjectId manager = HolderPtr(id)->manager();
  ASSERT_EQ(changed()->erase(), 0);
  EXPECT_TRUE(manager.isErased());
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_FALSE(id.isErased() || manager.isErased());
  ASSERT_EQ(vxdbRedo(&drawing), 0);
  EXPECT_TRUE(id.isErased() && manager.isErased());
}

TEST_F(ExternalObjects, HaveOneManagerOfTheRightKind)
{
  // Even the same class is refused once a holder has a manager.
  EXPECT_EQ(changed()->setManager(CubeManager::desc(), L"another"), Velt::AlreadyExists);
  const VxDbObjectId other = ::post(drawing, new Holder);
  const HolderPtr holder(other, VxDb::kForWrite);
  // No class at all, a class of another kind, and the manager's base class itself are all refused.
  for (VxRxClass* const wrong : {static_cast<VxRxClass*>(nullptr), VxDbLine::desc(), Manager::desc()})
    EXPECT_EQ(holder->setManager(wrong, L"cube"), Velt::WrongClass);
  EXPECT_EQ(holder->setManager(CubeManager::desc(), L""), Velt::InvalidInput);
  // None of the refused calls above may leave a manager behind.
  EXPECT_TRUE(holder->manager(true).isNull());
  // This holder is in no drawing, so there is no place for a manager object.
  EXPECT_EQ(Holder().setManager(CubeManager::desc(), L"cube"), Velt::NoDatabase);
  cube.revision = GUID{};
  EXPECT_EQ(holder->setManager(CubeManager::desc(), L"cube"), Velt::NoRevision);
  // The status NoRevision does not undo the call: the manager is attached, the holder counts as in
  // sync, and faces can be named.
  EXPECT_TRUE(holder->isInSyncWithExternalObject());
  EXPECT_FALSE(holder->createNewPersSubent(face(1)).isNull());
}

TEST_F(ExternalObjects, AreFollowedInProportionToWhatIsNamed)
{
  const auto withNames = [&](int count) {
    const VxDbObjectId id = ::post(drawing, new Holder);
    const HolderPtr holder(id, VxDb::kForWrite);
    holder->setManager(CubeManager::desc(), L"cube");
    for (int i = 1; i <= count; ++i)
      holder->createNewPersSubent(face(i));
    return id;
  };
  const VxDbObjectId few = withNames(400), many = withNames(4000);
  const auto follow = [](const VxDbObjectId& id) {
    EXPECT_EQ(HolderPtr(id, VxDb::kForWrite)->syncUpWithExternalObject(), 0);
  };
  // The second holder has 4000 names and the first 400, which is the factor of 10 given here. A
  // sync that searched all names for each name would take about 100 times as long.
  EXPECT_TRUE(growsLinearly(
    10, [&] { follow(many); }, [&] { follow(few); }));
}

}   // namespace
