// Tests of drawing solids: each kind of picture, silhouettes, drawing in several threads, visual properties, and pictures of whole
// drawings.
#include "../drawnSolids.h"
#include "../modelledSolids.h"
#include "body/dbBody.h"
#include "body/dbImpModelerGeometry.h"
#include "dbCurves.h"
#include "dbDictionary.h"
#include "dbExtensions.h"
#include "dbFile.h"
#include "dbMemoryFiler.h"
#include "dbStyle.h"
#include "dbSymbolTables.h"
#include "giMarker.h"
#include "giRecorder.h"
#include "kernelJournal.h"
#include "pictureSheet.h"
#include "region/dbRegion.h"

#include <sys/resource.h>

#include <thread>

namespace {

// Drawing a solid depends on settings of the working drawing, so each test gets a fresh one.
class ShownSolids : public DrawnSolids
{
protected:
  // Draws the entity and also checks that the recorder has no complaints. The last argument is the
  // result expected from draw, true when no view has to be asked separately.
  VxGiRecorder picture(VxDbEntity& entity, int regenType, bool complete = true)
  {
    VxGiRecorder recorder;
    EXPECT_EQ(recorder.regenType(regenType).draw(&entity), complete);
    EXPECT_TRUE(recorder.complaints().empty());
    return recorder;
  }

  // Held by pointer so that a test can remove the working drawing early and see what happens
  // without one.
  std::unique_ptr<WorkingDrawing> m_working = std::make_unique<WorkingDrawing>();
  void TearDown() override
  {
    // The drawing must go before the base class cleans up. As a plain member it would live until
    // the destructor, which runs after TearDown. A reset of an empty pointer does no harm.
    m_working.reset();
    DrawnSolids::TearDown();
  }
};

// Adds up the segments of a polyline. With fewer than two points the loop does not run and the
// length is 0.
double lengthOf(const VxGiRecord& line)
{
  double length = 0;
  for (size_t i = 1; i < line.points.size(); ++i)
    length += line.points[i].distanceTo(line.points[i - 1]);
  return length;
}

// The cast is not checked, so the entity must be one whose implementation derives from
// VxDbImpModelerGeometry.
VxDbImpModelerGeometry& impOf(VxDbEntity& entity)
{
  return *static_cast<VxDbImpModelerGeometry*>(entity.imp());
}

// Adds a new style to the dictionary and closes it, so that others can open it through the
// returned id.
template<class Style>
VxDbObjectId addStyle(const VxDbObjectId& dictionary, const wchar_t* name)
{
  VxDbObjectPointer<VxDbDictionary> styles(dictionary, VxDb::kForWrite);
  auto* style = new Style;
  VxDbObjectId id;
  EXPECT_EQ(styles->setAt(name, style, id), 0);
  style->close();
  return id;
}

}   // namespace

TEST_F(ShownSolids, EveryKindOfPictureShowsItsParts)
{
  VxDb3dSolid box;
  ASSERT_EQ(box.createBox(10, 20, 30), 0);
  // Faces appear only for types 3 and 4, and vertices only for type 2. The twelve edges are
  // expected in every picture.
  const struct
  {
    int regenType;
    size_t faces, edges, vertices;
  } cases[] = {{2, 0, 12, 8}, {3, 6, 12, 0}, {4, 6, 12, 0}, {5, 0, 12, 0}, {6, 0, 12, 0}};
  for (const auto& one : cases)
  {
    SCOPED_TRACE(one.regenType);
    const VxGiRecorder shown = picture(box, one.regenType);
    EXPECT_EQ(shown.markers(SolidGsMarker::kFace).size(), one.faces);
    EXPECT_EQ(shown.markers(SolidGsMarker::kEdge).size(), one.edges);
    EXPECT_EQ(shown.markers(SolidGsMarker::kVertex).size(), one.vertices);
    double area = 0;
    // Each facet takes four entries in the list, a count and three indices, hence the step of 4
    // and the corners 1 to 3.
    for (const VxGiRecord& record : shown.records())
      for (size_t i = 0; record.kind == VxGiRecord::Shell && i < record.faceList.size(); i += 4)
      {
        const auto corner = [&](size_t k) { return record.points[size_t(record.faceList[i + k])]; };
        const VxGeVector3d across = (corner(2) - corner(1)).crossProduct(corner(3) - corner(1));
        // The origin lies inside the box, so the vector to a corner points outward. A positive
        // product means that the corners run in the right direction as seen from outside.
        EXPECT_GT(across.dotProduct(corner(1) - VxGePoint3d()), 0) << "outward";
        area += across.length() / 2;
      }
    // The triangles must cover the box exactly: 2 * (10 * 20 + 10 * 30 + 20 * 30) = 2200. A
    // missing or doubled facet would change the sum.
    EXPECT_NEAR(area, one.faces ? 2200 : 0, 1e-6);
  }
  VxDb3dSolid empty;
  EXPECT_TRUE(picture(empty, 2).records().empty());

  // Only a new shape needs a new picture, unless the host discards the old one.
  const auto drawn = [&] { return timesAsked("shading", [&] { picture(box, VxGi::kShaded); }); };
  // The pictures drawn in the loop above have already shaded this box, so nothing is computed
  // here. A new colour does not change that, but the moved face does.
  EXPECT_EQ(drawn(), 0);
  ASSERT_EQ(box.setSubentColor(facesTowards(box, {0, 0, 1})[0], VxCmColor::fromIndex(1)), 0);
  EXPECT_EQ(drawn(), 0);
  ASSERT_EQ(box.offsetFaces(facesTowards(box, {0, 0, 1}), 1), 0);
  EXPECT_EQ(drawn(), 1);
  ASSERT_EQ(static_cast<VxDbEntityCachePE*>(box.queryX(VxDbEntityCachePE::desc()))->invalidateCache(&box), 0);
  EXPECT_EQ(drawn(), 1);
}

// The picture of a moved column is moved, too. But it is made anew if the column is also cut, even if its vertices stay.
TEST_F(ShownSolids, MovedPicturesShowTheBody)
{
  VxDb3dSolid column, core;
  ASSERT_EQ(column.createFrustum(10, 5, 5, 5), 0);
  ASSERT_EQ(core.createFrustum(10, 3, 3, 3), 0);
  const auto drawn = [&] { return timesAsked("shading", [&] { picture(column, VxGi::kShaded); }); };
  EXPECT_EQ(drawn(), 1);
  ASSERT_EQ(column.transformBy(VxGeMatrix3d::translation({10, 0, 0})), 0);
  EXPECT_EQ(drawn(), 0);
  ASSERT_EQ(column.transformBy(VxGeMatrix3d::translation({-8, 0, 0})), 0);
  // The column now has its axis at x = 2 and reaches from -3 to 7, the core has its axis at 4 and
  // reaches from 1 to 7. They touch at x = 7, so the cut leaves the core and a point on that line
  // does not move. Comparing vertices alone would miss the change.
  ASSERT_EQ(core.transformBy(VxGeMatrix3d::translation({4, 0, 0})), 0);
  ASSERT_EQ(column.booleanOper(VxDb::kBoolIntersect, &core), 0);
  EXPECT_EQ(drawn(), 1);
}

TEST_F(ShownSolids, SilhouettesWhileTheWorkingDrawingAsks)
{
  VxDb3dSolid cylinder, ball;
  ASSERT_EQ(cylinder.createFrustum(20, 5, 5, 5), 0);
  ASSERT_EQ(ball.createSphere(5), 0);
  // Collects only what is drawn for the single view. With silhouettes switched on, draw must
  // return false, because the picture is not complete without the views.
  const auto silhouettes = [&](VxDb3dSolid& solid, const VxGeVector3d& from) {
    const VxGiViewport view = VxGiViewport::along(from, {0, 0.1, 1});
    VxGiRecorder recorder;
    EXPECT_FALSE(recorder.viewport(&view).draw(&solid)) << "each view asks for more";
    std::vector<VxGiRecord> lines;
    for (const VxGiRecord& record : recorder.records())
      if (record.inViewportDraw)
        lines.push_back(record);
    return lines;
  };
  m_working->drawing.setDispSilh(true);
  // Seen from the side, a cylinder has two straight outlines as long as its height. From above
  // there are none.
  const std::vector<VxGiRecord> sides = silhouettes(cylinder, {1, 0.3, 0});
  ASSERT_EQ(sides.size(), 2u);
  for (const VxGiRecord& side : sides)
    EXPECT_NEAR(lengthOf(side), 20, 1e-6);
  EXPECT_TRUE(silhouettes(cylinder, {0, 0, 1}).empty());
  for (const VxGeVector3d& from : {VxGeVector3d(1, 0, 0), VxGeVector3d(0, 0, 1), VxGeVector3d(1, 2, 3)})
  {
    double length = 0;
    const std::vector<VxGiRecord> outline = silhouettes(ball, from);
    for (const VxGiRecord& line : outline)
      length += lengthOf(line);
    EXPECT_EQ(outline.size(), 1u);
    // The outline of a ball is one circle of 2 * pi * 5 = 10 * pi from every side. It is drawn
    // with straight pieces, which are a little shorter, so one percent is allowed.
    EXPECT_NEAR(length, 10 * pi, 0.1 * pi);
  }
  EXPECT_TRUE(VxGiRecorder().regenType(VxGi::kEdgesForAllViews).draw(&ball));
  m_working->drawing.setDispSilh(false);
  // With the setting off, the picture is complete without any view, which the helper checks by
  // default.
  picture(cylinder, 2);

  m_working.reset();
  VxGiRecorder nowhere;
  EXPECT_FALSE(nowhere.draw(&ball)) << "no drawing says how";
  EXPECT_TRUE(nowhere.records().empty());
}

TEST_F(ShownSolids, ManyThreadsDrawTheSamePicture)
{
  constexpr int count = 200, threads = 8;
  std::vector<VxDbObjectId> ids;
  for (int i = 0; i < count; ++i)
  {
    auto* solid = new VxDb3dSolid;
    // Odd numbers give boxes and even ones round columns, each with its own size. A picture that
    // went to the wrong solid would therefore not match.
    ASSERT_EQ(i % 2 ? solid->createBox(1 + i, 2, 3) : solid->createFrustum(10, 1 + i, 1 + i, 1 + i), 0);
    solid->setColorIndex(UInt16(i % 250 + 1));
    ids.push_back(post(m_working->drawing, solid));
  }
  // The threads that draw also load the bodies of a drawing that was read from a file.
  ASSERT_EQ(m_working->drawing.saveDrawing(file("many.dwg")), 0);
  VxDbDatabase read(false);
  ASSERT_EQ(read.readDrawing(file("many.dwg")), 0);
  const auto trace = [](VxDbEntity& entity, bool parallel) {
    VxGiRecorder recorder;
    recorder.regenType(VxGi::kShaded).parallel(parallel).draw(&entity);
    EXPECT_TRUE(recorder.complaints().empty());
    return recorder.trace();
  };
  // Everything is opened here before the threads start, so these only draw and load bodies.
  std::vector<std::unique_ptr<VxDbObjectPointer<VxDb3dSolid>>> solids, loaded;
  for (const VxDbObjectId& id : ids)
  {
    solids.push_back(std::make_unique<VxDbObjectPointer<VxDb3dSolid>>(id));
    loaded.push_back(std::make_unique<VxDbObjectPointer<VxDb3dSolid>>(counterpart(read, id)));
  }
  // The vector has its full size from the start and each thread writes only its own elements, so
  // it needs no lock.
  std::vector<VxString> traces(count);
  std::vector<std::thread> drawers;
  for (int thread = 0; thread < threads; ++thread)
    drawers.emplace_back([&, thread] {
      // The solids are dealt out in turn: thread 3 draws 3, 11, 19 and so on. Neighbouring solids
      // are thus drawn at about the same time.
      for (int i = thread; i < count; i += threads)
        traces[size_t(i)] = trace(*loaded[size_t(i)]->object(), true);
    });
  for (std::thread& drawer : drawers)
    drawer.join();
  // The expected pictures come from the solids of the first drawing, drawn one after another once
  // all threads have ended.
  for (size_t i = 0; i < count; ++i)
    ASSERT_EQ(traces[i], trace(*solids[i]->object(), false)) << i;
}

TEST_F(ShownSolids, WhatADrawBesideOthersNeeds)
{
  const VxDbObjectId steel = addStyle<VxDbMaterial>(m_working->drawing.materialDictionaryId(), L"Steel");
  VxDbObjectPointer<VxDb3dSolid> solid(postBox(m_working->drawing, 1), VxDb::kForWrite);
  solid->setMaterial(steel);
  solid->setColorIndex(5);
  // Receives what a parallel draw needs to know. The values are read below in the order in which
  // they were written.
  VxDbMemoryDwgFiler record(&m_working->drawing, true);
  ASSERT_TRUE(solid->imp<VxDbImpObject>()->prepareForParallelDraw(&record));
  record.seek(0, 0);
  // Each flag starts with the opposite of its expected value, so a read that leaves it untouched
  // fails the test.
  bool flags[4] = {true, true, false, true};   // shown, several steps, usable history, live section
  for (bool& flag : flags)
    record.readBool(flag);
  EXPECT_TRUE(!flags[0] && !flags[1] && flags[2] && !flags[3]);
  VxDbObjectId material;
  Int32 gripSize = 0;
  UInt32 color = 0;
  record.readSoftPointerId(material);
  record.readInt32(gripSize);
  record.readUInt32(color);
  EXPECT_EQ(material, steel);
  EXPECT_EQ(gripSize, 5);
  EXPECT_EQ(color, VxCmEntityColor::fromIndex(5).getRGBM());
  EXPECT_EQ(record.filerStatus(), 0);
  // Nothing may be left over. A value added to the record without being read here would show up.
  EXPECT_EQ(UInt32(record.tell()), record.byteCount());

  const auto mayRunBeside = [&] {
    VxGiRecorder recorder;
    recorder.draw(solid.object());
    return (recorder.attributeFlags() & VxGiDrawable::kParallelDraw) != 0;
  };
  EXPECT_TRUE(mayRunBeside());
  // Showing the history this way must take back the permission to draw in parallel.
  m_working->drawing.setShowHist(2);
  EXPECT_FALSE(mayRunBeside());
}

TEST_F(ShownSolids, FacesHaveTheirOwnLooks)
{
  VxDbDatabase& drawing = m_working->drawing;
  const VxDbObjectId steel = addStyle<VxDbMaterial>(drawing.materialDictionaryId(), L"Steel"),
                     ghost = addStyle<VxDbVisualStyle>(drawing.visualStyleDictionaryId(), L"Ghost");
  const VxDbObjectId id = postBox(drawing, 10, 20, 30);
  // The first number is the kind of part and 1 stands for a face. The second is the index, which
  // starts at 1, so a box has faces 1 to 6.
  const VxDbSubentId top(1, 1), side(1, 3);
  VxGiMapper mapper;
  mapper.uTiling = 7;
  ASSERT_EQ(drawing.saveDrawing(file("before.dwg")), 0);
  {
    VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    VxDbImpModelerGeometry& imp = impOf(*solid.object());
    EXPECT_EQ(solid->setSubentColor(top, VxCmEntityColor(255, 0, 0)), 0);
    EXPECT_EQ(solid->setSubentMaterial(side, steel), 0);
    EXPECT_EQ(solid->setSubentMaterialMapper(side, mapper), 0);
    EXPECT_EQ(imp.setSubentVisualStyle(side, ghost), 0);
    EXPECT_EQ(solid->setSubentMaterial(side, drawing.clayer()), Velt::WrongClass) << "a layer";
    // Kind 2 is no face and thus invalid for a material, while face 7 is of the right kind but
    // does not exist in a box.
    EXPECT_EQ(solid->setSubentMaterial({2, 1}, steel), Velt::InvalidInput);
    EXPECT_EQ(solid->setSubentMaterial({1, 7}, steel), Velt::NoObject);
    EXPECT_EQ(solid->setSubentColor({3, 1}, VxCmColor()), Velt::InvalidInput);
  }
  // The file holds the previous body, so saving must write the new one.
  ASSERT_EQ(drawing.saveDrawing(file("before.dwg")), 0);
  VxDbDatabase read(false);
  ASSERT_EQ(read.readDrawing(file("before.dwg")), 0);
  VxDbObjectPointer<VxDb3dSolid> solid(counterpart(read, id), VxDb::kForWrite);
  VxDbImpModelerGeometry& imp = impOf(*solid.object());
  VxCmColor color;
  VxDbObjectId material, style;
  VxGiMapper sameMapper;
  EXPECT_EQ(solid->getSubentColor(top, color), 0);
  EXPECT_EQ(color, VxCmColor(VxCmEntityColor(255, 0, 0)));
  EXPECT_EQ(solid->getSubentMaterial(side, material), 0);
  // The drawing that was read has its own ids, so the expected one is looked up there.
  EXPECT_EQ(material, counterpart(read, steel));
  EXPECT_EQ(solid->getSubentMaterialMapper(side, sameMapper), 0);
  EXPECT_EQ(sameMapper.uTiling, 7);
  EXPECT_EQ(imp.getSubentVisualStyle(side, style), 0);
  EXPECT_EQ(style, counterpart(read, ghost));
  EXPECT_EQ(solid->getSubentMaterial(top, material), Velt::NoMapper);

  // Counts the parts drawn in red, shells as faces and everything else as edges. One red face also
  // colours its four edges, which gives the pair (1, 4).
  const auto redParts = [&] {
    int faces = 0, edges = 0;
    const VxGiRecorder shown = picture(*solid.object(), VxGi::kShaded);
    for (const VxGiRecord& record : shown.records())
      if (record.traits.color == VxCmEntityColor(255, 0, 0))
        ++(record.kind == VxGiRecord::Shell ? faces : edges);
    for (const VxGiRecord* record : shown.withMarker(SolidGsMarker::indexToFaceMarker(3, 0)))
      EXPECT_EQ(record->traits.material, counterpart(read, steel)) << "not what has the handle in the working drawing";
    return std::make_pair(faces, edges);
  };
  EXPECT_EQ(redParts(), std::make_pair(1, 4));
  EXPECT_EQ(solid->setColorIndex(257, true), Velt::OutOfRange);
  // Without the second argument set, faces keep their own colours. With it set they lose them, so
  // nothing is red afterwards and the face has no colour to report.
  EXPECT_EQ(solid->setColorIndex(4, false), 0);
  EXPECT_EQ(redParts(), std::make_pair(1, 4));
  EXPECT_EQ(solid->setColorIndex(4, true), 0);
  EXPECT_EQ(redParts(), std::make_pair(0, 0));
  EXPECT_EQ(solid->getSubentColor(top, color), Velt::NotApplicable);
  EXPECT_EQ(solid->setSubentMaterial(side, VxDbObjectId()), 0) << "no material is a value as well";
}

TEST_F(ShownSolids, LostMaterialsAreFoundAndListed)
{
  VxDbDatabase& drawing = m_working->drawing;
  const VxDbObjectId steel = addStyle<VxDbMaterial>(drawing.materialDictionaryId(), L"Steel"), id = postBox(drawing, 1);
  VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
  ASSERT_EQ(solid->setSubentMaterial({1, 2}, steel), 0);
  testing::internal::CaptureStdout();
  solid->list();
  EXPECT_NE(testing::internal::GetCapturedStdout().find("Face 2: material Steel"), std::string::npos);

  // The face keeps its reference to the erased material, which is what the audit has to find.
  VxDbObjectPointer<VxDbMaterial>(steel, VxDb::kForWrite)->erase();
  const auto audit = [&](bool fix) {
    VxDbAuditInfo info(fix);
    const Velt::ErrorStatus status = solid->imp<VxDbImpObject>()->audit(&info);
    return std::make_tuple(status, info.numErrors(), info.numFixes());
  };
  EXPECT_EQ(audit(false), std::make_tuple(122, 1, 0));
  // The audit of the whole drawing opens the objects itself, so the solid must not stay open for
  // writing.
  solid.close();
  VxDbAuditInfo both(false);
  EXPECT_EQ(drawing.audit(&both), Velt::ErrorsLeft);
  EXPECT_EQ(both.numErrors(), 1) << "in two passes";
  solid.open(id, VxDb::kForWrite);
  // The repair is counted once, as an error and as a fix. The next run finds nothing, which shows
  // that the reference is really gone.
  EXPECT_EQ(audit(true), std::make_tuple(120, 1, 1));
  EXPECT_EQ(audit(true), std::make_tuple(0, 0, 0));
}

TEST_F(ShownSolids, SheetsShowLinesInTheirColour)
{
  VxDbDatabase& drawing = m_working->drawing;
  postBox(drawing, 1);
  const VxDbObjectId line = post(drawing, new VxDbLine({0, 0, 2}, {1, 1, 2}));
  // Sets the colour of the line, draws the sheet and returns the bytes of the saved picture.
  const auto pictureWith = [&](int color) {
    EXPECT_EQ(VxDbObjectPointer<VxDbLine>(line, VxDb::kForWrite)->setColorIndex(color), 0);
    PictureSheet sheet(60, 60);
    EXPECT_EQ(sheet.add(drawing, VxGiViewport::top(), {0, 0, 60, 60}), 0);
    // The local variable hides the method of the same name already in its own initializer, so the
    // call needs this.
    const std::filesystem::path file = vxPath(this->file("sheet.png"));
    EXPECT_TRUE(sheet.save(file));
    std::ifstream saved(file, std::ios::binary);
    return std::string(std::istreambuf_iterator<char>(saved), {});
  };
  // Compared as a truth value, so that a failure does not print the bytes of both pictures.
  EXPECT_FALSE(pictureWith(1) == pictureWith(2));
}

TEST_F(ShownSolids, LargeSheetsNeedLittleMemory)
{
  // Linux reports the peak in KB. It never falls, so the difference below is what the sheet added
  // to it.
  const auto mostUsed = [] {
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_maxrss / 1024;   // in MB
  };
  const auto before = mostUsed();
  // The sheet has 4 million pixels, so the limit of 500 MB allows about 130 bytes for each.
  EXPECT_EQ(PictureSheet(2000, 2000).add(m_working->drawing, VxGiViewport::top(), {0, 0, 2000, 2000}), 0);
  EXPECT_LT(mostUsed() - before, 500);
}
