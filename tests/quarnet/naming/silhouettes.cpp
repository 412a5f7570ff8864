// Tests of references to silhouettes: lines on a curved face where it turns away from the viewer. They are no edges of
// the body.
#include "../modelledSolids.h"
#include "geEntities.h"
#include "giViewport.h"
#include "naming/silhouetteEvaluator.h"

namespace {

using Curves = VxArray<VxGeCurve3d*>;
using Numbers = VxArray<Int32>;

// A projector that offers nothing but a viewport with the given direction of view.
class View : public VxDbAssocGeometryProjector
{
public:
  explicit View(const VxGeVector3d& direction) : m_viewport(VxGiViewport::along(direction, VxGeVector3d::kYAxis)) {}
  VxGiViewport* viewport() const override { return &m_viewport; }

private:
  // Mutable, because viewport() is const but has to return a pointer to a viewport that may be
  // changed.
  mutable VxGiViewport m_viewport;
};

// The cylinder below stands along z. So front looks across its axis and sees two silhouettes, and
// top looks along it and sees none.
const View front({0, -1, 0}), top({0, 0, 1});

// An evaluator that reports the same silhouette for every face and view.
class FixedSilhouette : public VxDbSilhouetteEvaluator
{
public:
  // Outside the numbers that the built-in evaluator answers for, so the registry can tell the two
  // apart.
  static constexpr Int32 number = -5;

  Velt::ErrorStatus getFaceSilhouetteGeometry(const VxDbEntity*, const VxDbObject*, const VxDbSubentId&, int,
                                              const VxGeMatrix3d*, const VxDbAssocGeometryProjector*,
                                              Numbers& silhouettes, Curves& curves) override
  {
    // Whatever numbers were asked for are replaced by the fixed one. The curve is a new object
    // that the caller has to delete, as forget() does.
    silhouettes.removeAll();
    silhouettes.append(number);
    curves.append(new VxGeLineSeg3d({0, 0, 0}, {7, 0, 0}));
    return Velt::Ok;
  }
  VxDbAssocPersSubentId* createNewPersFaceSilhouetteId(VxDbEntity*, VxDbDatabase*, const VxDbObject*,
                                                       const VxDbCompoundObjectId&, const VxDbSubentId&,
                                                       const VxDbAssocIndexPersSubentId&, const VxGeMatrix3d*,
                                                       const VxDbAssocGeometryProjector*, Int32) override
  {
    return new VxDbAssocExternalIndexPersSubentId(VxDb::kSilhouetteSubentType, UInt32(number));
  }
  Velt::ErrorStatus getTransientFaceSilhouetteIds(const VxDbEntity*, VxDbDatabase*, const VxDbObject*,
                                                  const VxDbSubentId&, int, const VxGeMatrix3d*,
                                                  const VxDbAssocGeometryProjector*, const VxDbAssocPersSubentId*,
                                                  Numbers& silhouettes) override
  {
    silhouettes.append(number);
    return Velt::Ok;
  }
  bool handlesTransientSilhId(const VxDbEntity*, Int32 silhouette) const override { return silhouette == number; }
  // Goes by the class of the id alone, not by the index in it.
  bool handlesPersistentSilhId(const VxDbEntity*, const VxDbAssocPersSubentId* id) const override
  {
    return vxrxCast<VxDbAssocExternalIndexPersSubentId>(id);
  }
};

class Silhouettes : public KernelTest
{
protected:
  void SetUp() override
  {
    KernelTest::SetUp();
    solid = std::make_unique<VxDb3dSolid>();
    // Equal radii make the frustum a cylinder of height 5 and radius 2. It has a single curved
    // face, which becomes side.
    ASSERT_EQ(solid->createFrustum(5, 2, 2, 2), 0);
    side = curvedFaces(*solid)[0];
    extension = vxrxCast<VxDbAssocPersSubentIdPE>(solid->queryX(VxDbAssocPersSubentIdPE::desc()));
    ASSERT_TRUE(extension);
  }
  void TearDown() override
  {
    forget();
    solid.reset();
    KernelTest::TearDown();
  }
  // The fixture owns the curves that an evaluator returns. Entries may be null where a number was
  // not found, which delete permits.
  void forget()
  {
    for (const VxGeCurve3d* const curve : curves)
      delete curve;
    curves.removeAll();
  }

  // Asks for the silhouettes of the face in side. The numbers go both ways: an empty list asks for
  // all silhouettes and is filled with their numbers, while a filled one asks for just these.
  // Curves of an earlier question are deleted first, so pointers to them must not be kept.
  Velt::ErrorStatus ask(const View* view, std::initializer_list<Int32> wanted = {})
  {
    forget();
    numbers.removeAll();
    for (const Int32 one : wanted)
      numbers.append(one);
    return extension->getFaceSilhouetteGeometry(solid.get(), nullptr, side, nullptr, view, numbers, curves);
  }
  std::vector<Int32> listed() const { return {numbers.begin(), numbers.end()}; }
  // Returns the x coordinate of a silhouette of the cylinder, and checks that it is a line parallel to its axis and as
  // long.
  static double placeOf(const VxGeCurve3d* curve)
  {
    VxGePoint3d from, to;
    // A missing curve or end gives NAN, which makes any EXPECT_NEAR on the result fail without
    // ending the test.
    if (!curve || !curve->hasStartPoint(from) || !curve->hasEndPoint(to))
      return NAN;
    EXPECT_NEAR(from.distanceTo(to), 5, 1e-9);
    EXPECT_NEAR(from.x, to.x, 1e-9);
    EXPECT_NEAR(from.y, 0, 1e-7);
    return from.x;
  }

  std::unique_ptr<VxDb3dSolid> solid;
  VxDbSubentId side;
  VxDbAssocPersSubentIdPE* extension = nullptr;
  Numbers numbers;
  Curves curves;
};

TEST_F(Silhouettes, OfACylinderAreNumberedLines)
{
  ASSERT_EQ(ask(&front), 0);
  ASSERT_EQ(listed(), (std::vector<Int32>{1, 2}));
  ASSERT_EQ(curves.length(), 2);
  const double first = placeOf(curves[0]), second = placeOf(curves[1]);
  EXPECT_NEAR(std::fabs(first), 2, 1e-9);
  // The silhouettes lie at x = -2 and x = 2. Which of them is number 1 is left open, and only
  // their symmetry is checked.
  EXPECT_NEAR(first, -second, 1e-9);

  // Number 2 exists and 7 does not. The question still succeeds, and the curves keep the order of
  // the numbers, with a null pointer in the place of 7.
  ASSERT_EQ(ask(&front, {2, 7}), 0);
  ASSERT_EQ(curves.length(), 2);
  EXPECT_NEAR(placeOf(curves[0]), second, 1e-9);
  EXPECT_EQ(curves[1], nullptr);

  ASSERT_EQ(ask(&top), 0);
  EXPECT_TRUE(curves.isEmpty() && numbers.isEmpty());
}

TEST_F(Silhouettes, HaveLastingNames)
{
  const std::unique_ptr<VxDbAssocPersSubentId> id(
    extension->createNewPersFaceSilhouetteId(solid.get(), nullptr, nullptr, {}, side, nullptr, &front, 2));
  ASSERT_TRUE(id);
  EXPECT_EQ(id->subentType(solid.get(), nullptr), 7);
  // The way back: the lasting id made from silhouette 2 must lead to number 2 again. The list is
  // still empty here, since this test has not called ask().
  ASSERT_EQ(
    extension->getTransientFaceSilhouetteIds(solid.get(), nullptr, nullptr, side, nullptr, &front, id.get(), numbers),
    0);
  EXPECT_EQ(listed(), std::vector<Int32>{2});
}

TEST_F(Silhouettes, AnswerForBadQuestions)
{
  EXPECT_EQ(ask(nullptr), Velt::NullOutput);
  // If none of the wanted numbers is found, that is an error, unlike a list of which a part is
  // found.
  EXPECT_EQ(ask(&front, {0}), Velt::NotFound);
  // One number beyond the accepted range spoils the whole question, although silhouette 1 exists.
  EXPECT_EQ(ask(&front, {1, 100000001}), Velt::InvalidInput);
  const VxDbSubentId known = side;
  side = VxDbSubentId(VxDb::kFaceSubentType, 99);
  EXPECT_EQ(ask(&front), Velt::InvalidInput);
  side = VxDbSubentId(VxDb::kEdgeSubentType, 1);
  EXPECT_EQ(ask(&front), Velt::WrongSubentType);
  side = known;
  VxDbLine line;
  // Asks the evaluator directly, because ask() passes the solid and could not hand over an entity
  // of another class.
  EXPECT_EQ(VxDbSilhouetteEvaluator::currentEvaluator()->getFaceSilhouetteGeometry(&line, nullptr, side, -1, nullptr,
                                                                                   &front, numbers, curves),
            Velt::WrongClass);
}

TEST_F(Silhouettes, MayComeFromOthers)
{
  using Registry = VxDbSilhouetteEvaluator;
  Registry* const builtIn = Registry::currentEvaluator();
  const auto askedFor = [&](Int32 number) { return Registry::findEvaluatorForTransientSilhId(solid.get(), number); };
  {
    // Lives only in this block, so it must be unregistered before the block ends.
    FixedSilhouette other;
    ASSERT_EQ(Registry::setCurrentEvaluator(&other), 0);
    // Making an evaluator the current one has registered it already.
    EXPECT_EQ(Registry::registerEvaluator(&other), Velt::RegisteredAlready);
    EXPECT_EQ(askedFor(FixedSilhouette::number), &other);
    // The built-in evaluator remains registered beside the current one and answers for 1 to
    // 100000000. Numbers just outside this range have nobody.
    EXPECT_EQ(askedFor(1), builtIn);
    EXPECT_EQ(askedFor(100000000), builtIn);
    EXPECT_EQ(askedFor(100000001), nullptr);
    EXPECT_EQ(askedFor(0), nullptr);

    // Seen from the top, the cylinder has no silhouette of its own, so an answer can only come
    // from the other evaluator.
    ASSERT_EQ(ask(&top), 0);
    EXPECT_EQ(listed(), std::vector<Int32>{FixedSilhouette::number});
    const std::unique_ptr<VxDbAssocPersSubentId> id(extension->createNewPersFaceSilhouetteId(
      solid.get(), nullptr, nullptr, {}, side, nullptr, &top, FixedSilhouette::number));
    EXPECT_EQ(Registry::findEvaluatorForPersistentSilhId(solid.get(), id.get()), &other);

    ASSERT_EQ(Registry::unregisterEvaluator(&other), 0);
    EXPECT_EQ(Registry::unregisterEvaluator(&other), Velt::NotRegistered);
  }
  // Unregistering the current evaluator has put the built-in one back, which does not know the
  // number -5.
  EXPECT_EQ(Registry::currentEvaluator(), builtIn);
  EXPECT_EQ(ask(&front, {FixedSilhouette::number}), Velt::NotFound);
  ASSERT_EQ(ask(&front), 0);
  EXPECT_EQ(curves.length(), 2);
}

}   // namespace
