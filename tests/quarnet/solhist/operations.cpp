// Tests of using a history without its solid, as other modules do.
#include "../modelledSolids.h"
#include "giGrip.h"
#include "giInteract.h"
#include "grips/solidGripData.h"
#include "kernel/kelOwner.h"
#include "recordedSolids.h"
#include "solhist/dbShSubentDisplayData.h"
#include "solhist/dbShSubents.h"
#include "solhist/primitiveIndex.h"

namespace {

// Exercises a solid's history directly: offering and moving grips, resolving subentities by their
// step, painting faces, deleting steps and dropping a look that is hidden. The fixture makes the
// solids in the drawing and the tests open their history or a single step. Some calls hand back a
// new body, which volumeOfMade takes over and measures. Others change a step in place, and the
// solid shows that only after rebuild. PrimitiveIndex::with puts the place of a step into a
// subentity id, so the same face index can be asked of different steps.
const VxGeVector3d up(0, 0, 1);

// Owns the grip objects that a call appends to the array and deletes them at the end of the scope.
struct Grips
{
  ~Grips()
  {
    for (const VxDbGripData* const grip : all)
      delete grip;
  }
  VxArray<void*> dataOf(int index) const
  {
    VxArray<void*> data;
    // The cast holds only for grips of primitives, so no grip with another kind of application
    // data may be in the array. An index without a grip gives an empty result.
    for (const VxDbGripData* const grip : all)
      if (static_cast<const ShPrimitiveAppData*>(grip->appData)->index == index)
        data.append(grip->appData);
    return data;
  }
  VxArray<VxDbGripData*> all;
};

class HistoryOperations : public RecordedSolids
{
protected:
  // Starts with a null pointer, so a call that succeeds without making a body can be told from one
  // that makes an empty change. The owner deletes the body after it is measured.
  template<class Make>
  static double volumeOfMade(const Make& make)   // -1 if no body is made
  {
    BODY* made = nullptr;
    EXPECT_EQ(make(made), 0);
    const KelOwner<BODY> body(made);
    return body ? ::volumeOf(body.get()) : -1;
  }
  VxDbObjectId cubeWithPin()
  {
    // Both boxes are centred on the origin, so the pin reaches from z = -10 to 10 and sticks out
    // of the cube by 5 at each end. The union has 1000 + 16 * 10 = 1160.
    const VxDbObjectId cube = box(10, 10, 10), pin = box(4, 4, 20);
    EXPECT_EQ(combine(cube, VxDb::kBoolUnite, pin), 0);
    return cube;
  }

  VxGiViewport view = VxGiViewport::along({1, 1, 1}, up, 0.01);
};

TEST_F(HistoryOperations, grips)
{
  constexpr int side = 8, allTypes = 0;
  const VxGiScopedViewport scope(drawing.get(), &view);
  {
    const VxDbObjectPointer<VxDbShHistory> history(historyOf(box(10, 4, 2)), VxDb::kForWrite);
    Grips grips;
    ASSERT_EQ(history->getGripPoints(grips.all, 1, 1, up, allTypes), 0);
    ASSERT_EQ(grips.dataOf(side).length(), 1);
    VxGeVector3d normal, x;
    VxGePoint3d origin;
    // The box is 2 high and centred, so the origin of the grip's coordinate system is the middle
    // of its bottom, at z = -1.
    EXPECT_EQ(history->getGripEntityUCS(grips.dataOf(side)[0], normal, origin, x), 0);
    EXPECT_EQ(origin, VxGePoint3d(0, 0, -1));
    // The length grows from 10 to 15, which gives 15 * 4 * 2 = 120.
    EXPECT_NEAR(volumeOfMade([&](BODY*& made) {
                  return history->moveGripPointsAt(grips.dataOf(side), {5, 0, 0}, 0, made);
                }),
                120, 1e-6);
    BODY* none = nullptr;
    // The move of 50 is far more than the length of 10. The refusal must leave the output pointer
    // null, or the caller would own a body that does not exist.
    EXPECT_EQ(history->moveGripPointsAt(grips.dataOf(3), {-50, 0, 0}, 0, none), Velt::InvalidInput);
    EXPECT_EQ(none, nullptr);
    history->gripStatus(VxDb::kGripsToBeDeleted);
  }
  const VxDbObjectPointer<VxDbShHistory> history(historyOf(cubeWithPin()), VxDb::kForWrite);
  Grips grips;
  // This history has several steps, so it offers no grips of its own. They must be asked for with
  // the place of a step, here 2 for the pin.
  EXPECT_EQ(history->getGripPoints(grips.all, 1, 1, up, allTypes), Velt::NothingToOffer);
  ASSERT_EQ(history->getGripPointsAtSubentPath(2, grips.all, 1, 1, up, allTypes), 0);
  const auto move = [&](int place) {
    VxArray<Int64> places;
    places.append(place);
    return volumeOfMade([&](BODY*& made) {
      return history->moveGripPointsAtSubentPaths(places, grips.dataOf(5), {0, 0, 5}, 0, made);
    });
  };
  // A mismatch of place and grips is no error: the status is still 0, but no body is made, hence
  // -1.
  EXPECT_EQ(move(1), -1) << "the grips are of another step";
  // The pin now ends at z = 15, so 5 + 10 of its length lie outside the cube.
  EXPECT_NEAR(move(2), 1000 + 16 * 15, 1e-6);
  EXPECT_NEAR(volumeOfMade([&](BODY*& made) { return history->deleteSubentPaths(listOf<Int64>({2}), made); }), 1000,
              1e-6);
  BODY* none = nullptr;
  EXPECT_EQ(history->moveGripPointsAt(grips.dataOf(5), {0, 0, 5}, 0, none), Velt::NothingToOffer)
    << "their step is gone, and the cube is another box";
  history->subentGripStatus(
    VxDb::kGripsToBeDeleted,
    VxDbFullSubentPath(VxDbObjectId(), VxDbSubentId(VxDb::kClassSubentType, 2, VxDbShHistoryNode::desc())));
}

TEST_F(HistoryOperations, WhereNothingIs)
{
  const VxDbObjectId cube = cubeWithPin();
  const VxDbObjectPointer<VxDbShHistory> history(historyOf(cube), VxDb::kForWrite);
  const VxDbSubentId beyond(VxDb::kFaceSubentType, 1);
  // Only the pin's place resolves. The subentities are given no body, so the answer comes from the
  // history alone.
  for (const auto& [place, status] : {std::pair(2, 0), {3, 3}, {4, 3}})
  {
    const VxDbSubentId id = PrimitiveIndex::with(beyond, place);
    VxDbShSubents face(nullptr, id);
    EXPECT_EQ(history->resolveSubents(face), status) << place;
  }
  // The copy is taken while the body is locked and stays usable after the unlocking.
  const KelOwner<BODY> own = copyOf<BODY>(VxDbObjectPointer<VxDb3dSolid>(cube)->getLockedKELBody());
  VxDbObjectPointer<VxDb3dSolid>(cube)->unlockKELBody();
  BODY* body = own.get();
  // A history without steps succeeds and must not replace the body it was given.
  EXPECT_EQ(VxDbShHistory().reevaluate(body, true, nullptr), 0);
  EXPECT_EQ(body, own.get()) << "no step was evaluated";
  EXPECT_EQ(history->deleteSubentPaths(VxArray<Int64>(), body), Velt::InvalidInput);
  EXPECT_EQ(body, own.get()) << "no step was deleted";
}

// Grips can change a step alone. The solid follows when its history is evaluated.
TEST_F(HistoryOperations, gripsOfStep)
{
  const VxGiScopedViewport scope(drawing.get(), &view);
  const VxDbObjectId cube = cubeWithPin();
  {
    const VxDbObjectPointer<VxDbShHistoryNode> pin(stepsOf(cube)[1], VxDb::kForWrite);
    Grips grips;
    ASSERT_EQ(pin->getGripPoints(grips.all, 1, 1, up, 0), 0);
    EXPECT_EQ(pin->moveGripPointsAt(grips.dataOf(5), {0, 0, 5}, 0), 0);
    // The step's own body follows at once: the pin is 20 + 5 long.
    EXPECT_NEAR(::volumeOf(pin->bodyForSharing()), 16 * 25, 1e-6);

    const VxDbSubentId top = PrimitiveIndex::with(facesTowards(*::box(4, 4, 20), up)[0], 2);   // the same for any box
    VxDbShSubents face(nullptr, top);
    // Without a body the face cannot resolve itself. The primitive can do it, because it has the
    // body of its step.
    EXPECT_EQ(face.resolve(), Velt::InvalidInput);
    VxDbShPrimitive::cast(pin.object())->resolve(face);
    ASSERT_NE(face.entityAt(0), nullptr);
    EXPECT_TRUE(VxModeler::Topo::VxKelFace(static_cast<FACE*>(face.entityAt(0))).contains({0, 0, 15}));

    VxArray<VxDbGripData*> added;
    ASSERT_EQ(VxDbShPrimitive::cast(pin.object())
                ->addHistoryGrip(added, VxGeMatrix3d::translation(up), {1, 2, 3}, VxGeVector3d::kXAxis, 7),
              0);
    const std::unique_ptr<VxDbGripData> grip(added[0]);
    // The class is checked first because the cast in the next statement relies on it. The grip and
    // its data are then owned separately.
    ASSERT_EQ(grip->appDataClass, vxrxFindVxRxClass(L"HistoryGripAppData"));
    const std::unique_ptr<HistoryGripAppData> own(static_cast<HistoryGripAppData*>(grip->appData));
    EXPECT_EQ(own->node, pin->nodeId());
    EXPECT_EQ(own->mode, 7u);
    EXPECT_EQ(own->point, grip->point);

    const VxDbObjectPointer<VxDbShHistoryNode> united(stepsOf(cube)[2], VxDb::kForWrite);
    // The array still holds the pin's grips. The union adds none and refuses to be moved by those
    // of another step.
    EXPECT_EQ(united->getGripPoints(grips.all, 1, 1, up, 0), Velt::NothingToOffer);
    EXPECT_EQ(united->moveGripPointsAt(grips.dataOf(5), {0, 0, 5}, 0), Velt::InvalidInput);
  }
  EXPECT_EQ(rebuild(cube), 0);
  EXPECT_NEAR(volumeAt(cube), 1000 + 16 * 15, 1e-6);
}

// The top is painted and divided, then all its pieces are painted again. So the first colour is no longer visible, and
// its step can be removed.
TEST_F(HistoryOperations, looks)
{
  const VxDbObjectId cube = box(10, 10, 10), groove = box(4, 20, 4);
  VxDbSubentId top;
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(cube);
    const VxDbObjectPointer<VxDbShHistory> history(historyOf(cube), VxDb::kForWrite);
    top = facesTowards(*solid.object(), up)[0];
    VxDbShSubents face(solid->getLockedKELBody(), top);
    EXPECT_NEAR(volumeOfMade([&](BODY*& made) {
                  return history->setSubentDisplay(face, VxDbShColorProperty(VxCmColor::fromIndex(1)), made);
                }),
                1000, 1e-6);
    solid->unlockKELBody();
  }
  EXPECT_EQ(rebuild(cube), 0);
  // The groove now spans z = 3 to 7 and x = -2 to 2 and is longer than the cube, so it splits the
  // top into two strips. The points at x = -4 and 4 lie on one each.
  VxDbObjectPointer<VxDb3dSolid>(groove, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({0, 0, 5}));
  ASSERT_EQ(combine(cube, VxDb::kBoolSubtract, groove), 0);

  const auto colorOfStep = [&] {
    const VxDbObjectPointer<VxDb3dSolid> solid(cube);
    const VxDbObjectPointer<VxDbShHistory> history(historyOf(cube));
    const VxDbSubentId ofStep = PrimitiveIndex::with(top, 1);
    VxDbShSubents face(solid->getLockedKELBody(), ofStep);
    VxDbShColorProperty look;
    EXPECT_EQ(history->getSubentDisplay(face, look, false), 0);
    solid->unlockKELBody();
    return look.color.colorIndex();
  };
  EXPECT_EQ(colorOfStep(), 1);
  for (const double side : {-4, 4})
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(cube, VxDb::kForWrite);
    // The faces are looked up again for each strip, and the loop ends after painting, so no id is
    // used after the solid has changed.
    const SubentIds tops = facesTowards(*solid.object(), up);
    for (int i = 0; i < tops.count(); ++i)
    {
      const VxModeler::Topo::VxKelFace face(static_cast<FACE*>(solid->internalSubentPtr(tops[i])));
      if (!face.contains({side, 0, 5}))
        continue;
      EXPECT_EQ(solid->setSubentColor(tops[i], VxCmColor::fromIndex(3)), 0);
      break;
    }
  }
  // Box, first colour, groove, subtraction and two more colours make six steps.
  EXPECT_EQ(stepsOf(cube).length(), 6);
  EXPECT_EQ((VxDbObjectPointer<VxDbShHistory>(historyOf(cube), VxDb::kForWrite)->cleanupSubentDisplayHistory()), 0);
  EXPECT_EQ(stepsOf(cube).length(), 5) << "the look that nobody sees is gone";
  EXPECT_EQ(rebuild(cube), 0);
  EXPECT_EQ(colorOfStep(), 3);
}

}   // namespace
