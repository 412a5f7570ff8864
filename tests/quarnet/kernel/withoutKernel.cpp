// Tests of a host whose kernel library cannot be opened: every operation must return a failure, and the process must
// not end.
#include "convert/kernelQueries.h"
#include "dbColor.h"
#include "dbCurves.h"
#include "dbDatabase.h"
#include "dbMemoryFiler.h"
#include "dbServices.h"
#include "geCurve.h"
#include "giRecorder.h"
#include "helix/dbImpHelix.h"
#include "kernel/gateway.h"
#include "kernel/gatewayEdit.h"
#include "kernel/gatewayGeometry.h"
#include "kernel/gatewaySolid.h"
#include "kernel/gatewayTopology.h"
#include "kernel/kernelRuntime.h"
#include "opmx/bodyRecord.h"
#include "opmx/bodyStream.h"
#include "ownProcess.h"
#include "solid/solidMeasures.h"
#include "surfaces/gatewaySurface.h"
#include "surfaces/nurbs/dbNurbSurface.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/options/dbSweepOptions.h"
#include "vxText.h"

#include <sys/resource.h>

#include <sstream>

namespace {

// Records the message and returns, so the process goes on after a fatal error and the test can
// look at what was reported.
struct HostThatGoesOn : VxDbHostApplicationServices
{
  void fatalError(const wchar_t* text) override { fatal.append(VxString(text)); }
  VxArray<VxString> fatal;
};

// No file, and so no library, can be opened as long as this object lives.
struct NoFilesOpen
{
  // Lowers only the soft limit. The hard limit stays, so the destructor may raise the soft one
  // again without special rights. Descriptors that are already open keep working.
  NoFilesOpen()
  {
    getrlimit(RLIMIT_NOFILE, &usual);
    rlimit none = usual;
    none.rlim_cur = 0;
    setrlimit(RLIMIT_NOFILE, &none);
  }
  ~NoFilesOpen() { setrlimit(RLIMIT_NOFILE, &usual); }
  rlimit usual = {};
};

// Functions with a status answer KernelFailure, and those that return an entity answer null. The
// missing kernel takes precedence over bad input, as the null curves show. All calls share one
// output pointer, which must still be null at the end.
void makeNothing()
{
  BODY* body = nullptr;
  const VxGePoint3d point;
  const VxArray<VxGePoint3d> points;
  EXPECT_EQ(VxDbKel::box(2, 3, 4, body), Velt::KernelFailure);
  EXPECT_EQ(VxDbKel::wedge(2, 3, 4, body), Velt::KernelFailure);
  EXPECT_EQ(VxDbKel::frustum(2, 1, 1, 1, body), Velt::KernelFailure);
  EXPECT_EQ(VxDbKel::sphere(point, 1, body), Velt::KernelFailure);
  EXPECT_EQ(VxDbKel::torus(point, 2, 1, body), Velt::KernelFailure);
  EXPECT_EQ(VxDbKel::pyramid(2, 1, 1, 0, 4, body), Velt::KernelFailure);
  EXPECT_EQ(VxDbKel::ellipse(point, VxGeVector3d::kZAxis, VxGeVector3d::kXAxis, 0.5, 0, 1, false), nullptr);
  EXPECT_EQ(VxDbKel::wireFromVxDbPolyline(nullptr, body, false), Velt::KernelFailure);
  EXPECT_EQ(VxDbKel::wireFromVxDbCurve(nullptr, body), Velt::KernelFailure);
  EXPECT_EQ(VxDbKel::sheetFromVxGeCurve(VxGeCircArc3d()), nullptr);
  EXPECT_EQ(VxDbKel::planarSheet(points, false), nullptr);
  EXPECT_EQ(VxDbKel::patchSurface(body, VxArray<void*>(), VxArray<void*>(), false), Velt::KernelFailure);
  EXPECT_EQ(body, nullptr);
}

// Reading answers RestoreFailed, not the KernelFailure of most other functions, both from a path
// and through callbacks.
void restoreNothing()
{
  VxArray<ENTITY*> restored;
  VxArray<VxDbEntity*> entities;
  EXPECT_EQ(VxDbKel::restoreEntities(restored, L"/nowhere", true, nullptr, true, true, true, true),
            Velt::RestoreFailed);
  EXPECT_EQ(VxDbKel::restoreEntities(
              restored, [](void*, int) { return Velt::Ok; }, [](long, int) { return 0L; }, [] { return 0L; }, nullptr,
              true, true, true),
            Velt::RestoreFailed);
  EXPECT_EQ(vxdbReadKestrinBodyFile(L"/nowhere", true, entities, true), Velt::RestoreFailed);
  EXPECT_FALSE(VxDbKel::isValidModelerSaveVersion(0));
  EXPECT_FALSE(vxModelerSetJournaling());
  // Callers compute with this tolerance, so it needs a usable value even without the kernel.
  EXPECT_EQ(VxDbKel::resabs(), 1e-6);
  double scale = 0;
  EXPECT_FALSE(vxdbGetLastRestoredBodyFileScaleInfo(scale));
}

// Without the kernel, callers get no entities and pass null. The functions must fail and not crash.
void workOnNothing()
{
  // All pointers stay null and all lists start empty, as they would for a caller whose earlier
  // calls failed.
  BODY *body = nullptr, *other = nullptr;
  ENTITY* entity = nullptr;
  VxArray<FACE*> faces;
  VxArray<EDGE*> edges;
  VxArray<VERTEX*> vertices;
  VxArray<double> numbers;
  const VxCmColor color;
  const VxDbObjectId id;
  VxGePoint3d point;
  VxGeVector3d vector;
  double number = 0;
  bool flag = false;

  EXPECT_EQ(VxDbKel::booleanBodies(VxDb::kBoolUnite, body, other), Velt::KernelFailure);
  EXPECT_EQ(VxDbKel::sectionBody(body, other, body), Velt::KernelFailure);
  EXPECT_EQ(VxDbKel::cleanEntity(entity), Velt::KernelFailure);
  EXPECT_EQ(VxDbKel::offsetBody(body, 1), Velt::KernelFailure);
  EXPECT_EQ(VxDbKel::shellBody(body, nullptr, 0, 1), Velt::KernelFailure);
  EXPECT_EQ(VxDbKel::isTweakableEntity(entity), Velt::KernelFailure);
  EXPECT_EQ(VxDbKel::filletEdges(edges, numbers, numbers, numbers, color, color, id, id, flag, nullptr, nullptr),
            Velt::KernelFailure);
  EXPECT_EQ(VxDbKel::chamferEdges(edges, nullptr, 1, 1, color, color, id, id, flag, nullptr), Velt::KernelFailure);
  VxDbKel::OffsetReblend reblend(false);
  EXPECT_EQ(reblend.start(faces), Velt::KernelFailure);
  EXPECT_EQ(reblend.stop(false), Velt::KernelFailure);

  EXPECT_EQ(VxDbKel::getAllFaces(body, faces, false), Velt::KernelFailure);
  EXPECT_EQ(VxDbKel::getAllVertices(body, vertices, false), Velt::KernelFailure);
  // Functions without a status need a neutral answer of their own type: a count is 0, a question
  // is false, and evaluate gives -1.
  EXPECT_EQ(VxDbKel::getLumpsCount(body), 0);
  EXPECT_FALSE(VxDbKel::isClosedSolid(body));
  EXPECT_EQ(VxDbKel::evaluate(entity, 0, point, nullptr, 0), -1);
  // Here the null face is noticed before the kernel is needed, so the status differs from that of
  // the neighbouring calls.
  EXPECT_EQ(VxDbKel::surfaceGetNormal(nullptr, 0, 0, vector), Velt::InvalidInput);
  EXPECT_EQ(VxDbKel::getCentroid(entity, point), Velt::KernelFailure);
  // These two return nothing, so the test is that they come back at all.
  VxDbKel::attachIntAttribToEntity(entity, "number", 1);
  std::ostringstream text;
  VxDbKel::getAllCustomAttributesfromEntity(entity, text);
  EXPECT_EQ(vxdbGetEdgePointDistance(nullptr, point, point, number, number), Velt::KernelFailure);
  // This one reports success with no faces found, and the colour query below answers true. Both
  // differ from the usual failure.
  EXPECT_EQ(vxdbGetAllVertexFaces(nullptr, faces, false), 0);
  EXPECT_EQ(vxdbModelerSetColor(entity, color, true), Velt::KernelFailure);
  EXPECT_TRUE(vxdbModelerHasColor(entity));

  VxDbKel::VxDbKelCopy copy(entity, true, true);
  EXPECT_EQ(copy.copiedEntity(), nullptr);
  EXPECT_EQ(VxDbKel::transformBody(body, VxGeMatrix3d::kIdentity), Velt::KernelFailure);
  VxArray<ENTITY*> entities;
  // The list holds one null entry, because an empty list is refused as InvalidInput, which would
  // hide the failure looked for here.
  entities.append(entity);
  EXPECT_EQ(VxDbKel::saveEntities(entities, L"/nowhere", true, nullptr, 0, true), Velt::KernelFailure);
  // A null body is refused as input, with or without the kernel.
  EXPECT_EQ(vxdbSaveBodyWithoutCopying(body, nullptr, L"/nowhere", true, false, 0), Velt::InvalidInput);
}

// Without the kernel, a helix cannot be rebuilt when its parameters change. But it is read, drawn and saved as it was.
void keepHelix()
{
  VxDbHelix filed, read;
  EXPECT_EQ(filed.createHelix(), Velt::KernelFailure);
  // createHelix made no curve, so a full circle is put in by hand. It is closed, which lets the
  // test recognise it after reading.
  filed.imp()->setCurvePtr(new VxGeNurbCurve3d(VxGeCircArc3d()), true);
  EXPECT_EQ(filed.setTurns(7), Velt::KernelFailure);
  // The failed change must leave the old number of turns, or it would no longer match the stored
  // curve.
  EXPECT_EQ(filed.turns(), 1);
  VxDbMemoryDwgFiler filer;
  EXPECT_EQ(filed.dwgOut(&filer), 0);
  // The filer goes back to its start, so that the second helix reads what the first one wrote.
  filer.seek(0, 0);
  EXPECT_EQ(read.dwgIn(&filer), 0);
  EXPECT_TRUE(read.isClosed());
  VxGiRecorder picture;
  picture.draw(&read);
  // The one record is the stored curve, drawn without any rebuilding.
  EXPECT_EQ(picture.records().size(), 1u);
}

// Checking whether curves are suitable for a surface works without the kernel.
void checkCurves()
{
  // Both circles lie 5 away from the y axis with radii of at most 2, so the revolution about that
  // axis does not cross the profile. Their different heights make them usable as loft sections.
  VxDbCircle low({5, 0, 0}, VxGeVector3d::kZAxis, 2), high({5, 0, 9}, VxGeVector3d::kZAxis, 1);
  VxArray<VxDbEntity*> sections;
  sections.append(&low);
  sections.append(&high);
  bool flags[3] = {};
  EXPECT_EQ(VxDbSweepOptions().checkPathCurve(&low, false), 0);
  EXPECT_EQ(VxDbRevolveOptions().checkRevolveCurve(&low, {}, {0, 1, 0}, flags[0], flags[1], flags[2], false), 0);
  EXPECT_EQ(VxDbLoftOptions().checkCrossSectionCurves(sections, flags[0], flags[1], flags[2], false), 0);
}

// A surface without a body draws nothing, and cutting it with a plane fails and does not crash.
void showSurface()
{
  VxDbNurbSurface surface;
  VxGiRecorder picture;
  picture.draw(&surface);
  EXPECT_TRUE(picture.records().empty());
  VxArray<VxDbEntity*> lines;
  EXPECT_EQ(surface.sectionWithPlane(VxGePlane(), lines), Velt::KernelFailure);
}

// The host is installed first, so that the failed start reports to it. After that all groups of
// calls run in the state which that start left behind.
void liveWithoutKernel()
{
  HostThatGoesOn host;
  *VxDbHostApplicationServices::getRefPtr() = &host;
  {
    // The limit applies only during the start. It is lifted before the expected text is looked up,
    // in case that lookup has to open a file.
    const NoFilesOpen hidden;
    vxdbModelerStart();
  }
  EXPECT_FALSE(modelerIsLoaded());
  EXPECT_FALSE(vxdbIsModelerStarted2());
  // Fatal, because the comparison below reads the first message. One failed start must report
  // exactly once.
  ASSERT_EQ(host.fatal.length(), 1);
  VxString text;
  vxResourceText(8000, text);
  EXPECT_STREQ(host.fatal[0].c_str(), text.c_str());

  // Files are hidden again for the rest, so a later call that tries to load the kernel cannot
  // succeed either.
  const NoFilesOpen hidden;
  makeNothing();
  restoreNothing();
  workOnNothing();
  keepHelix();
  checkCurves();
  showSurface();
  // Ending a kernel that never started must do no harm.
  vxdbModelerEnd();
  modelerEnd(true);
}

}   // namespace

// The host, the file limit and the failed load concern the whole process, so they must not reach
// other tests.
TEST(WithoutKernel, EverythingAnswersItsFailure)
{
  RUN_IN_OWN_PROCESS(liveWithoutKernel());
}
