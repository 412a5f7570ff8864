// Tests for what the recorder keeps of the graphics, and for the errors that it reports.
#include "dbFiler.h"
#include "dbImpEntity.h"
#include "giGlyphs.h"
#include "giMarker.h"
#include "giRecorder.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <thread>

namespace {
// Draws with functions that a test sets.
class Drawable : public VxGiDrawable
{
public:
  // Returning true says that nothing is left to draw for each view; view is called only after
  // false.
  std::function<bool(VxGiWorldDraw&)> world = [](VxGiWorldDraw&) { return true; };
  std::function<void(VxGiViewportDraw&)> view = [](VxGiViewportDraw&) {};

protected:
  bool subWorldDraw(VxGiWorldDraw* draw) override { return world(*draw); }
  void subViewportDraw(VxGiViewportDraw* draw) override { view(*draw); }
};

const VxGePoint3d square[] = {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}};
}   // namespace

TEST(Recorder, keepsAttributesOfEachPrimitiveAndOfNestedOnes)
{
  Drawable inner;
  inner.world = [](VxGiWorldDraw& draw) {
    draw.subEntityTraits().setColor(3);
    draw.geometry().polyline(2, square);
    // Asks for the viewport draw below, which makes the second of the four records.
    return false;
  };
  inner.view = [](VxGiViewportDraw& draw) { draw.geometry().polyline(3, square); };
  Drawable outer;
  outer.world = [&](VxGiWorldDraw& draw) {
    VxGiSubEntityTraits& traits = draw.subEntityTraits();
    traits.setColor(1);
    // Set before the nested draw, which inherits it: the marker is later found on both records of
    // inner and on the polyline after them.
    traits.setSelectionMarker(SolidGsMarker::indexToEdgeMarker(4, 0));
    draw.geometry().draw(&inner);
    draw.geometry().polyline(4, square);
    // From here on the geometry serves selection only, so the points count as a record but not as
    // visible.
    traits.setSelectionGeometry(true);
    const Int64 markers[] = {SolidGsMarker::indexToVertexMarker(1, 0), SolidGsMarker::indexToVertexMarker(2, 0)};
    draw.geometry().points(2, square, nullptr, nullptr, markers);
    return true;
  };

  VxGiRecorder picture;
  EXPECT_TRUE(picture.draw(&outer));
  // In order: the nested polyline, its addition for the view, the outer polyline, and the points
  // as a single record with two markers.
  ASSERT_EQ(picture.records().size(), 4u);
  EXPECT_EQ(picture.records()[0].traits.color.colorIndex(), 3);
  EXPECT_EQ(picture.records()[0].nesting, 1);
  EXPECT_TRUE(picture.records()[1].inViewportDraw) << "the nested drawable had more to say in each view";
  EXPECT_EQ(picture.records()[2].traits.color.colorIndex(), 1) << "the nested drawable's colour stays its own";
  EXPECT_EQ(picture.visible().size(), 3u);
  EXPECT_EQ(picture.markers(SolidGsMarker::kVertex).size(), 2u);
  EXPECT_EQ(picture.withMarker(SolidGsMarker::indexToEdgeMarker(4, 0)).size(), 3u);
  EXPECT_EQ(picture.extents().maxPoint(), VxGePoint3d(1, 1, 0));
  EXPECT_TRUE(picture.complaints().empty());
}

TEST(Recorder, complainsOfWhatNoPictureCanShow)
{
  struct Case
  {
    const char* what;
    std::vector<int> faces;
    int faceMarkers, vertexNormals;
    size_t complaints;
  };
  // A face is a count followed by that many indices, and a negative count is a hole in the face
  // before it. So {4, 0, 1, 2} promises one index too many, and 4 is no index among four points. A
  // hole needs no marker of its own, as the second case shows. INT32_MIN is there because it has
  // no positive counterpart. A broken list is reported once, whereas the last case has two
  // separate faults: 2 markers for one face and 3 normals for four points.
  for (const Case& one :
       {Case{"sound", {4, 0, 1, 2, 3}, 1, 4, 0}, Case{"face with a hole", {4, 0, 1, 2, 3, -3, 0, 1, 2}, 1, 0, 0},
        Case{"face over the end", {4, 0, 1, 2}, 0, 0, 1}, Case{"no such point", {3, 0, 1, 4}, 0, 0, 1},
        Case{"negative index", {3, 0, 1, -1}, 0, 0, 1}, Case{"no corners", {0, 0, 0}, 0, 0, 1},
        Case{"most negative hole", {3, 0, 1, 2, INT32_MIN}, 0, 0, 1}, Case{"hole alone", {-3, 0, 1, 2}, 0, 0, 1},
        Case{"data too long", {3, 0, 1, 2}, 2, 3, 2}})
  {
    SCOPED_TRACE(one.what);
    VxGiFaceData faces;
    // Only the lengths matter here. A length of zero means that the data is not given, which is no
    // fault.
    faces.markers.setLogicalLength(one.faceMarkers);
    VxGiVertexData vertices;
    vertices.normals.setLogicalLength(one.vertexNormals);
    VxGiRecorder picture;
    picture.viewportDraw().geometry().shell(4, square, int(one.faces.size()), one.faces.data(), nullptr, &faces,
                                            &vertices);
    EXPECT_EQ(picture.complaints().size(), one.complaints);
  }
  VxGiRecorder picture;
  const VxGePoint3d wrong[] = {{0, 0, 0}, {NAN, 0, 0}};
  picture.viewportDraw().geometry().polyline(2, wrong);
  VxGiRenderBuffer buffer(3, 2, 0);
  const float vertex[6] = {};
  const UInt32 triangle[] = {0, 0, 1};
  buffer.setVertices(vertex, 6);
  buffer.setIndices(triangle, 3);
  vxrxCast<VxGiWorldGeometry2>(&picture.viewportDraw().geometry())->draw(buffer);
  EXPECT_EQ(picture.complaints().size(), 2u);
}

// An entity that supports parallel drawing is drawn from data that it has written beforehand.
TEST(Recorder, parallelDrawsReadWhatWasWrittenDown)
{
  class Imp : public VxDbImpEntity
  {
  public:
    using VxDbImpEntity::VxDbImpEntity;
    // Each draw overwrites these, so the test has to compare them between one draw and the next.
    std::thread::id writer, reader;
    UInt32 setAttributes(VxGiDrawableTraits*) override { return VxGiDrawable::kParallelDraw; }
    bool prepareForParallelDraw(VxDbDwgFiler* filer) override
    {
      writer = std::this_thread::get_id();
      // The value stands for what an entity would save for its drawing; it comes back as the
      // selection marker, where the picture shows it.
      return filer->writeInt32(77) == Velt::Ok;
    }
    bool worldDraw(VxGiWorldDraw* draw) override
    {
      reader = std::this_thread::get_id();
      auto* extension =
        vxrxCast<VxGiContextParallelDrawPE>(draw->context()->isA()->queryX(VxGiContextParallelDrawPE::desc()));
      Int32 value = 0;
      // In an ordinary draw there is no record to read, and the value stays 0. That is how the
      // test tells the two ways apart.
      if (VxDbDwgFiler* record = extension ? extension->record(draw->context()) : nullptr)
        record->readInt32(value);
      draw->subEntityTraits().setSelectionMarker(value);
      draw->geometry().polyline(4, square);
      return true;
    }
  };
  class Entity : public VxDbEntity
  {
  public:
    Entity() { attachImp(imp = new Imp(this), false); }
    Imp* imp = nullptr;
  } entity;

  VxGiRecorder alone, beside;
  alone.draw(&entity);
  EXPECT_EQ(entity.imp->reader, std::this_thread::get_id());
  beside.parallel(true).draw(&entity);
  // Writing happens on the calling thread and drawing on another, so the entity itself need not be
  // read from there.
  EXPECT_EQ(entity.imp->writer, std::this_thread::get_id());
  EXPECT_NE(entity.imp->reader, std::this_thread::get_id());
  EXPECT_EQ(alone.records()[0].traits.marker, 0);
  EXPECT_EQ(beside.records()[0].traits.marker, 77);
  EXPECT_NE(alone.trace(), beside.trace());
  beside.clear();
  // The same recorder must return to the ordinary way: with the marker at 0 again, both traces
  // agree.
  beside.parallel(false).draw(&entity);
  EXPECT_EQ(alone.trace(), beside.trace());
}

TEST(Glyphs, keepTheirSizeOnTheScreen)
{
  // The eye is 10 away from the target, and 0.01 is the size of a pixel there.
  const VxGiViewport view = VxGiViewport::perspective({0, 0, 10}, {0, 0, 0}, {0, 1, 0}, 0.01);
  VxGiRecorder picture;
  picture.viewport(&view);
  VxGiViewportDraw& draw = picture.viewportDraw();
  draw.subEntityTraits().setColor(5);
  // Two grips of the same size on the screen, at distances of 10 and 5 from the eye.
  for (const double z : {0.0, 5.0})
    Pellora::drawRectangleGrip(&draw, Pellora::kHover, {1, 1, z}, 8, {1, 0, 0}, {0, 1, 0}, 252, false, 0.5, 1.0);
  std::vector<VxDbExtents> lines;
  for (const VxGiRecord& record : picture.records())
    if (record.kind == VxGiRecord::Polyline)
    {
      // The outline takes the colour passed to the function, while everything else keeps the
      // colour set on the traits.
      EXPECT_EQ(record.traits.color.colorIndex(), 252);
      lines.emplace_back();
      for (const VxGePoint3d& point : record.points)
        lines.back().addPoint(point);
    }
    else
      EXPECT_EQ(record.traits.color.colorIndex(), 5);
  ASSERT_EQ(lines.size(), 2u);
  // The width is scaled by 0.5 and the height by 1, which gives 0.04 by 0.08 at the target. The
  // nearer grip is half as high, 0.04.
  EXPECT_NEAR(lines[0].maxPoint().x - lines[0].minPoint().x, 8 * 0.01 * 0.5, 1e-12);
  EXPECT_NEAR(lines[0].maxPoint().y - lines[0].minPoint().y, 8 * 0.01, 1e-12);
  // At half the distance from the eye, the same size on the screen is half as large in the drawing.
  EXPECT_NEAR(lines[1].maxPoint().y - lines[1].minPoint().y, 8 * 0.01 / 2, 1e-12);
}

TEST(Glyphs, lineOfSightCountsBothWays)
{
  const double degree = std::acos(-1.0) / 180;
  // A direction in the xz plane, turned from the z axis by the given number of degrees.
  const auto at = [&](double angle) { return VxGeVector3d(std::sin(angle * degree), 0, std::cos(angle * degree)); };
  // 166 degrees is 14 away from the opposite direction, so it counts as looking along the line,
  // just as 164 misses the limit of 15 by one. The sign of the angle makes no difference.
  for (const double angle : {14.0, 166.0, -14.0})
    EXPECT_TRUE(Pellora::withinViewAngleThreshold(at(angle), {0, 0, 1}, 15 * degree)) << angle;
  for (const double angle : {16.0, 90.0, 164.0})
    EXPECT_FALSE(Pellora::withinViewAngleThreshold(at(angle), {0, 0, 1}, 15 * degree)) << angle;
}
