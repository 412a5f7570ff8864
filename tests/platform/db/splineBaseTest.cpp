// Tests for the spline as a base class: an entity that computes its curve from values of its own.

#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbFields.h"
#include "dbImpSpline.h"
#include "dbMemoryFiler.h"
#include "dbOpen.h"
#include "dbReactor.h"
#include "dbServices.h"
#include "dbUndo.h"
#include "geMatrix.h"
#include "kinds.h"

#include <gtest/gtest.h>

namespace {
// An arch over the x axis with a given width.
class ImpArch : public VxDbImpSpline
{
public:
  explicit ImpArch(VxDbEntity* self) : VxDbImpSpline(self) {}

  Velt::ErrorStatus setWidth(double value)
  {
    // Has to come before the change, so that undo gets the old width.
    assertWriteEnabled();
    width = value;
    // An arch without a curve stays without one until build() is called. Later changes of the
    // width then replace the curve at once.
    if (!isCurvePtrNull())
      build();
    return Velt::Ok;
  }
  void build()
  {
    // The half circle runs from positive to negative x and rises along z. With a width of 4 it
    // goes from (2, 0, 0) over (0, 0, 2) to (-2, 0, 0).
    const VxGeCircArc3d arc({0, 0, 0}, {0, -1, 0}, {1, 0, 0}, 0.5 * width, 0.0, M_PI);
    setCurvePtr(new VxGeNurbCurve3d(arc), true);
  }

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) override
  {
    const Velt::ErrorStatus status = VxDbImpSpline::dwgOutFields(filer);
    return status ? status : filer->writeDouble(width);
  }
  // The width follows the spline's fields, so the curve can be built only at the end. If reading
  // fails, the curve is not rebuilt.
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer) override
  {
    const Velt::ErrorStatus status = VxDbImpSpline::dwgInFields(filer);
    if (!status && filer->readDouble(width) == Velt::Ok)
      build();
    return filer->filerStatus();
  }
  Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer) override
  {
    VxDbImpSpline::dxfOutFields(filer);
    filer->writeItem(100, L"Arch");
    return filer->writeItem(40, width);
  }
  Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer) override
  {
    // The status is kept for the test rather than returned, and reading goes on to the marker that
    // dxfOutFields writes before the width.
    baseStatus = VxDbImpSpline::dxfInFields(filer);
    if (!filer->atSubclassData(L"Arch"))
      return Velt::MissingGroup;
    return VxDbDxfUtils::readDouble(filer, width);
  }
  // Needs no curve, and agrees with the point where build() lets the arc begin.
  VxGePoint3d startPoint() const override { return {0.5 * width, 0, 0}; }

  double width = 1.0;
  // Starts as an error, so Ok can only come from dxfInFields.
  Velt::ErrorStatus baseStatus = Velt::FilerError;
};

class Arch : public VxDbSpline
{
  VXDB_CLASS_WITH_IMP(Arch)
public:
  // arch() casts without a check and relies on the ImpArch that is attached here.
  Arch() : VxDbSpline(nullptr) { makeImp<ImpArch>(this); }
  ImpArch* arch() const { return static_cast<ImpArch*>(imp()); }
};
VXDB_DEFINE_CLASS_WITH_IMP(Arch, ImpArch)

class SplineBase : public testing::Test
{
protected:
  static void SetUpTestSuite()
  {
    vxdbStartHost();
    if (!Arch::desc())
      newVxRxClass(
        L"Arch", L"VxDbSpline", 19, 0, 0, [] { return static_cast<VxRxObject*>(new Arch); }, L"ARCH", L"Tests",
        nullptr);
  }
};

TEST_F(SplineBase, ownNumbersFollowTheSplinesFields)
{
  Arch arch;
  EXPECT_TRUE(arch.impSpline()->isCurvePtrNull());
  arch.arch()->setWidth(4.0);
  EXPECT_TRUE(arch.impSpline()->isCurvePtrNull());
  arch.arch()->build();

  const std::unique_ptr<Arch> copy(Arch::cast(arch.clone()));
  EXPECT_EQ(copy->arch()->width, 4.0);
  EXPECT_EQ(contentOf(*copy), contentOf(arch));

  VxLyDxfOutFiler out(nullptr);
  arch.dxfOutFields(&out);
  resbuf* chain = out.getResbuf();
  Arch read;
  VxLyDxfInFiler in(nullptr, chain);
  EXPECT_EQ(read.dxfInFields(&in), Velt::Ok);
  // The filer reads from this chain, so it is released only after reading.
  vxutRelRb(chain);
  EXPECT_EQ(read.arch()->baseStatus, Velt::Ok);
  EXPECT_EQ(contentOf(read), contentOf(arch));
}

TEST_F(SplineBase, plainCopyLeavesTheOwnNumbersBehind)
{
  Arch arch;
  arch.arch()->build();
  arch.setColorIndex(4);
  struct : VxDbObjectReactor
  {
    void notify(int what, bool, VxDbObject*, VxDbObject* other) override
    {
      // Remembers the copy that the arch announces, to compare it with the one that is returned.
      if (what == kCopied)
        copy = other;
    }
    VxDbObject* copy = nullptr;
  } reactor;
  arch.addReactor(&reactor);
  const std::unique_ptr<VxDbSpline> spline(arch.impSpline()->makeSplineCopy());
  // The reactor is declared after the arch and destroyed before it, so the arch must let go of it
  // first.
  arch.removeReactor(&reactor);
  ASSERT_TRUE(spline);
  EXPECT_EQ(reactor.copy, spline.get());
  EXPECT_EQ(spline->isA(), VxDbSpline::desc());
  EXPECT_EQ(spline->colorIndex(), 4);
  EXPECT_TRUE(spline->impSpline()->curve()->isEqualTo(*arch.impSpline()->curve()));
}

TEST_F(SplineBase, postedAndUndone)
{
  VxDbDatabase drawing;
  auto* services = *VxDbHostApplicationServices::getRefPtr();
  auto* arch = new Arch;
  arch->arch()->build();
  // Without a working database the arch is not taken over and can be posted again below.
  EXPECT_EQ(vxdbPostToDb(arch), Velt::NoDatabase);
  services->setWorkingDatabase(&drawing);
  ASSERT_EQ(vxdbPostToDb(arch), Velt::Ok);
  EXPECT_TRUE(arch->isWriteEnabled());
  EXPECT_EQ(arch->ownerId(), drawing.modelSpaceId());
  const VxDbObjectId id = arch->objectId();
  arch->close();
  // The temporary pointer closes the arch at the end of the statement, before the undo below.
  VxDbObjectPointer<Arch>(id, VxDb::kForWrite)->arch()->setWidth(8.0);
  VxGePoint3d end;
  VxDbObjectPointer<Arch>(id)->getEndPoint(end);
  EXPECT_LT(end.distanceTo({-4, 0, 0}), 1e-9);
  vxdbUndo(&drawing);
  VxDbObjectPointer<Arch>(id)->getEndPoint(end);
  // Only the change of width is undone, not the posting. The width is 1 again, so the end is at
  // -0.5.
  EXPECT_LT(end.distanceTo({-0.5, 0, 0}), 1e-9);

  // The coordinate system of the working drawing, rotated and moved.
  drawing.setUcsorg({1, 0, 0});
  drawing.setUcsxdir({0, 1, 0});
  drawing.setUcsydir({-1, 0, 0});
  VxGePoint3d own;
  // Relative to the origin the point is (0, 5, 2). Along the x axis (0, 1, 0) that gives 5, along
  // the y axis (-1, 0, 0) it gives 0.
  vxdbWcs2Ucs({1, 5, 2}, own, false);
  EXPECT_LT(own.distanceTo({5, 0, 2}), 1e-12);
  vxdbUcs2Wcs(own, own, false);
  EXPECT_LT(own.distanceTo({1, 5, 2}), 1e-12);
  // The services would otherwise keep a pointer to a drawing that ends with this scope.
  services->setWorkingDatabase(nullptr);
}
}   // namespace
