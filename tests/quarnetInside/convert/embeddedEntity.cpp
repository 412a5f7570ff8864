// Tests of entities that are stored within the data of their owner.
#include "convert/embeddedEntity.h"

#include "body/dbBody.h"
#include "convert/embeddedImage.h"
#include "dbDxf.h"
#include "dbFaces.h"
#include "dbFields.h"
#include "dbImpSpline.h"
#include "dbSpline.h"
#include "dbStyle.h"
#include "geCurve.h"
#include "geMatrix.h"
#include "helix/dbHelix.h"
#include "kelSurf.h"
#include "kernelTest.h"
#include "solid/db3dSolid.h"
#include "surfaces/dbSurface.h"

#include <cstring>
#include <functional>
#include <memory>

namespace {

constexpr UInt32 marker = 0xFEEDBEEF;   // the owner's next field
// DXF groups of the class number, of the image size in bits, and of the owner's field behind the
// entity. The first two are passed to the functions under test.
constexpr Int16 classGroup = 90, sizeGroup = 91, markerGroup = 92;

using EntityPtr = std::unique_ptr<VxDbEntity>;
using Bytes = std::vector<UInt8>;

// Returns the data of an entity without what depends on its place in a drawing.
Bytes content(const VxDbEntity* entity)
{
  VxDbMemoryDwgFiler filer;
  EXPECT_EQ(entity->dwgOutFields(&filer), 0);
  return filer.buffer().bytes();
}

VxDbSpline* periodicSpline()
{
  VxGePoint3dArray points;
  for (const VxGePoint3d& point :
       {VxGePoint3d(0, 0, 0), VxGePoint3d(4, 0, 1), VxGePoint3d(5, 3, 0), VxGePoint3d(1, 4, 2), VxGePoint3d(0, 0, 0)})
    points.append(point);
  // The last point repeats the first, so the curve already closes before it is made periodic.
  VxDbSpline* const spline = new VxDbSpline(points);
  EXPECT_EQ(spline->makePeriodic(), 0);
  return spline;
}

// Returns an entity of each kind, with no value at its default.
std::vector<EntityPtr> allKinds()
{
  std::vector<EntityPtr> all;
  const VxGeVector3d tilted = VxGeVector3d(1, 2, 3).normal();
  const auto add = [&all](VxDbEntity* entity) { all.emplace_back(entity); };
  add(new VxDbArc({1, 2, 3}, tilted, 4, 0.5, 2.5));
  add(new VxDbCircle({1, 2, 3}, tilted, 4));
  auto* line = new VxDbLine({1, 2, 3}, {4, 5, 6});
  line->setNormal(tilted);
  add(line);
  auto* point = new VxDbPoint({1, 2, 3});
  point->setThickness(4);
  point->setNormal(tilted);
  point->setEcsRotation(0.5);
  add(point);
  auto* face = new VxDbFace({0, 0, 0}, {4, 0, 0}, {4, 3, 1}, {0, 3, 1});
  face->makeEdgeInvisibleAt(1);
  add(face);
  add(new VxDbSolid({1, 0, 5}, {1, 3, 5}, {4, 0, 5}, {4, 3, 5}));
  add(new VxDbTrace({1, 0, -5}, {4, 0, -5}, {1, 3, -5}, {4, 3, -5}));
  add(new VxDbEllipse({1, 2, 3}, tilted, tilted.perpVector() * 5, 0.25, 0.5, 2.5));
  add(periodicSpline());
  auto* ray = new VxDbRay;
  ray->setBasePoint({1, 2, 3});
  ray->setUnitDir(tilted);
  add(ray);
  auto* xline = new VxDbXline;
  xline->setBasePoint({1, 2, 3});
  xline->setUnitDir(tilted);
  add(xline);
  auto* polyline = new VxDbPolyline;
  // The position and two of the three numbers change from vertex to vertex, so a value that ends
  // up at the wrong vertex shows.
  for (int i = 0; i < 8; ++i)
    polyline->addVertexAt(i, {double(i), double(i * i)}, 0.1 * i, 0.2, 0.3 * i);
  polyline->setClosed(true);
  polyline->setElevation(7);
  add(polyline);
  auto* helix = new VxDbHelix;
  helix->setBaseRadius(2);
  helix->createHelix();
  helix->transformBy(VxGeMatrix3d::rotation(1, {1, 2, 3}, {4, 5, 6}));
  helix->setConstrain(VxDbHelix::kHeight);
  add(helix);
  return all;
}

// Returns the binary record of an entity, or of none if the pointer is null. The version is set
// before writing because the record can depend on it, as with periodic splines.
Bytes dwgRecord(VxDbEntity* entity, int version = 33)
{
  VxDbMemoryDwgFiler filer;
  filer.setDwgVersion(static_cast<VxDb::VxDbDwgVersion>(version), 0);
  EXPECT_EQ(dwgOutEmbeddedEntity(entity, &filer), 0);
  return filer.buffer().bytes();
}

// Reads one record, binary or as a chain of groups, and keeps what tests judge it by: the status,
// the entity, and whether the owner's next field can be read right after it. The entity is kept
// even beside an error status, so that tests can demand that a failure leaves none.
struct Read
{
  Velt::ErrorStatus status = Velt::Ok;
  EntityPtr entity;
  bool markerFollows = false;

  explicit Read(const Bytes& record, int version = 33)
  {
    VxDbMemoryDwgFiler filer;
    filer.setDwgVersion(static_cast<VxDb::VxDbDwgVersion>(version), 0);
    filer.writeBytes(record.data(), static_cast<UInt32>(record.size()));
    // The marker stands directly behind the record. A reader that takes too few or too many bytes
    // does not find it as the next number.
    filer.writeUInt32(marker);
    filer.seek(0, 0);
    take([&filer](VxDbEntity*& read) { return dwgInEmbeddedEntity(read, &filer); });
    UInt32 next = 0;
    markerFollows = !filer.readUInt32(next) && next == marker;
  }
  explicit Read(const resbuf* record)
  {
    VxLyDxfInFiler filer(nullptr, record);
    // Here the caller reads the class number and passes it on, whereas the binary reader takes it
    // from the record itself.
    Int32 classNumber = 0, next = 0;
    EXPECT_EQ(VxDbDxfUtils::readInt(&filer, classNumber, classGroup), 0);
    take([&](VxDbEntity*& read) {
      return dxfInEmbeddedEntity(read, &filer, static_cast<UInt32>(classNumber), sizeGroup);
    });
    // This looks only for the group number and does not compare the value, unlike the binary case.
    markerFollows = !VxDbDxfUtils::readInt(&filer, next, markerGroup);
  }

private:
  void take(const std::function<Velt::ErrorStatus(VxDbEntity*&)>& read)
  {
    VxDbEntity* made = nullptr;
    status = read(made);
    entity.reset(made);
  }
};

// Writes an entity as a chain of groups, followed by the owner's next group. It owns the chain and
// therefore cannot be copied, and it must outlive the reading of that chain.
struct DxfRecord
{
  resbuf* chain = nullptr;

  explicit DxfRecord(VxDbEntity* entity)
  {
    VxLyDxfOutFiler filer(nullptr);
    EXPECT_EQ(dxfOutEmbeddedEntity(entity, &filer, classGroup, sizeGroup), 0);
    filer.writeInt32(markerGroup, 1);
    chain = filer.getResbuf();
  }
  ~DxfRecord() { vxutRelRb(chain); }
  DxfRecord(const DxfRecord&) = delete;
  DxfRecord& operator=(const DxfRecord&) = delete;
};

class EmbeddedEntity : public KernelTest
{};

}   // namespace

TEST_F(EmbeddedEntity, EveryKindWithAnImageComesBack)
{
  const std::vector<EntityPtr> entities = allKinds();
  ASSERT_EQ(entities.size(), 13u);
  for (const EntityPtr& entity : entities)
  {
    SCOPED_TRACE(::testing::PrintToString(entity->isA()->name()));
    const DxfRecord dxf(entity.get());
    for (const Read& read : {Read(dwgRecord(entity.get())), Read(dxf.chain)})
    {
      EXPECT_EQ(read.status, 0);
      EXPECT_TRUE(read.markerFollows);
      ASSERT_NE(read.entity, nullptr);
      EXPECT_EQ(read.entity->isA(), entity->isA());
      EXPECT_EQ(content(read.entity.get()), content(entity.get()));
    }
  }
}

// Writes a list like the profiles of a loft, with an empty entry and another field after it.
TEST_F(EmbeddedEntity, ListsComeBack)
{
  VxArray<EntityPtr> written, read;
  for (EntityPtr& entity : allKinds())
    written.append(std::move(entity));
  written.append(EntityPtr());
  UInt32 next = marker;
  // One function serves both directions: the VxDbFields object decides whether the fields are
  // written or read. So their order and group numbers cannot differ between the two.
  const auto file = [&next](VxDbFields& fields, VxArray<EntityPtr>& entities) {
    fields.list(93, entities, [&](EntityPtr& entity) { listEmbeddedEntity(fields, classGroup, sizeGroup, entity); });
    fields.value(markerGroup, next);
    EXPECT_EQ(fields.status(), 0);
  };
  VxDbMemoryDwgFiler binary;
  VxLyDxfOutFiler tagged(nullptr);
  file(*VxDbFields::writer(&binary), written);
  file(*VxDbFields::writer(&tagged), written);
  binary.seek(0, 0);
  resbuf* const chain = tagged.getResbuf();
  VxLyDxfInFiler back(nullptr, chain);
  for (const bool isTagged : {false, true})
  {
    // Without this, the marker left from writing or from the first pass would hide a field that
    // was not read. The array is not cleared: the second pass starts with the entities of the
    // first and must still end with the written length.
    next = 0;
    file(*(isTagged ? VxDbFields::reader(&back) : VxDbFields::reader(&binary)), read);
    EXPECT_EQ(next, marker);
    ASSERT_EQ(read.length(), written.length());
    EXPECT_EQ(read.last(), nullptr);
    // The last entry is empty and content() uses its pointer unchecked, so the loop ends one
    // before it.
    for (int i = 0; i + 1 < read.length(); ++i)
      EXPECT_EQ(content(read[i].get()), content(written[i].get()));
  }
  vxutRelRb(chain);

  VxDbMemoryDwgFiler cut;
  cut.writeUInt32(19);   // a line without its points
  cut.seek(0, 0);
  EntityPtr line;
  listEmbeddedEntity(*VxDbFields::reader(&cut), classGroup, sizeGroup, line);
  EXPECT_NE(cut.filerStatus(), 0);
  EXPECT_EQ(line, nullptr);
}

TEST_F(EmbeddedEntity, NoneIsOneNumber)
{
  const Bytes record = dwgRecord(nullptr);
  // Four zero bytes: a class number of 0, with neither a size nor an image after it.
  EXPECT_EQ(record, Bytes(4, 0));
  const DxfRecord dxf(nullptr);
  for (const Read& read : {Read(record), Read(dxf.chain)})
  {
    EXPECT_EQ(read.status, 0);
    EXPECT_EQ(read.entity, nullptr);
    EXPECT_TRUE(read.markerFollows);
  }
  VxDbEntity* entity = nullptr;
  EXPECT_EQ(dwgOutEmbeddedEntity(entity, nullptr), Velt::InvalidInput);
  EXPECT_EQ(dwgInEmbeddedEntity(entity, nullptr), Velt::InvalidInput);
  EXPECT_EQ(dxfOutEmbeddedEntity(entity, nullptr, classGroup, sizeGroup), Velt::InvalidInput);
  EXPECT_EQ(dxfInEmbeddedEntity(entity, nullptr, 0, sizeGroup), Velt::InvalidInput);
}

// Other programs rely on this format: a line is the number 19, a size of 576 bits, and three points or vectors.
TEST_F(EmbeddedEntity, LineAsBytes)
{
  VxDbLine line({1, 2, 3}, {4, 5, 6});
  const Bytes record = dwgRecord(&line);
  // The size counts only the image: 9 doubles of 64 bits are 576 bits or 72 bytes. The class
  // number and the size add 4 bytes each, which makes 80.
  ASSERT_EQ(record.size(), 80u);
  const UInt32 head[] = {19, 576};
  const double image[] = {1, 2, 3, 4, 5, 6, 0, 0, 1};
  EXPECT_EQ(std::memcmp(record.data(), head, sizeof head), 0);
  EXPECT_EQ(std::memcmp(record.data() + sizeof head, image, sizeof image), 0);
}

TEST_F(EmbeddedEntity, HelixIsItsParametersAlone)
{
  VxDbHelix helix;
  const Bytes record = dwgRecord(&helix);
  ASSERT_EQ(record.size(), 8u + 106u);
  const UInt32 head[] = {501, 848};
  EXPECT_EQ(std::memcmp(record.data(), head, sizeof head), 0);

  // The helix starts on its axis, and no parameter tells its start direction. So it must be stored as a spline.
  ASSERT_EQ(helix.createHelix(), 0);
  ASSERT_EQ(helix.transformBy(VxGeMatrix3d::rotation(1, VxGeVector3d::kZAxis)), 0);
  const Read turned(dwgRecord(&helix));
  const VxDbSpline* const curve = VxDbSpline::cast(turned.entity.get());
  ASSERT_NE(curve, nullptr);
  EXPECT_TRUE(curve->impSpline()->curve()->isEqualTo(*helix.impSpline()->curve()));
}

TEST_F(EmbeddedEntity, LongImagesTravelInChunks)
{
  VxDbPolyline polyline;
  for (int i = 0; i < 6; ++i)
    polyline.addVertexAt(i, {double(i), 0});
  const DxfRecord record(&polyline);
  const resbuf* item = record.chain->next;
  // The first group of the chain is the class number, the next one the size in bits. More than 254
  // bytes are needed so that two full chunks of 127 leave a rest for a third.
  const size_t size = static_cast<size_t>(*item->get<Int32>()) / 8;
  ASSERT_GT(size, 254u);
  std::vector<size_t> chunks;
  // The marker group that DxfRecord adds ends this loop. Without it the walk would run off the end
  // of the chain.
  for (item = item->next; item->type == 310; item = item->next)
    chunks.push_back(item->get<VxResBytes>()->size());
  EXPECT_EQ(chunks, (std::vector<size_t>{127, 127, size - 254}));
}

// All other entities are stored as kernel bodies, and read as an entity of the same shape.
TEST_F(EmbeddedEntity, EntitiesWithoutImage)
{
  // The flat points lie in the plane z = 0, the bent ones in no common plane. So the two wires
  // with number 39 below come back as different polyline classes.
  const VxGePoint3dArray flat = pointsOf({{0, 0, 0}, {4, 0, 0}, {4, 3, 0}}),
                         bent = pointsOf({{0, 0, 0}, {4, 0, 0}, {4, 3, 1}, {0, 3, 4}});
  auto solid = std::make_unique<VxDb3dSolid>();
  ASSERT_EQ(solid->createBox(2, 3, 4), 0);
  auto body = std::make_unique<VxDbBody>();
  ASSERT_EQ(body->setKELBody(VxModeler::Create::wireFromPoints(bent)), 0);
  auto surface = std::make_unique<VxDbSurface>();
  ASSERT_EQ(surface->setKELBody(kelclient::box(1, 1, 1).release()), 0);
  const struct
  {
    UInt32 classNumber;
    EntityPtr entity;
    const wchar_t* comesBackAs;
  } cases[] = {
    {16, EntityPtr(new VxDb3dPolyline(VxDb::kSimplePoly, bent)), L"VxDb3dPolyline"},
    {39, EntityPtr(new VxDb2dPolyline(VxDb::kSimplePoly, flat)), L"VxDbPolyline"},
    {38, std::move(solid), L"VxDb3dSolid"},
    {39, std::move(body), L"VxDb3dPolyline"},
    {502, std::move(surface), L"VxDbSurface"},
  };
  for (const auto& one : cases)
  {
    const Bytes record = dwgRecord(one.entity.get());
    EXPECT_EQ(std::memcmp(record.data(), &one.classNumber, sizeof one.classNumber), 0);
    const DxfRecord dxf(one.entity.get());
    for (const Read& read : {Read(record), Read(dxf.chain)})
    {
      EXPECT_EQ(read.status, 0);
      EXPECT_TRUE(read.markerFollows);
      ASSERT_NE(read.entity, nullptr);
      EXPECT_STREQ(read.entity->isA()->name(), one.comesBackAs);
    }
  }
  // An entity without a shape in the kernel is refused, but its record must still be complete, so that the next field
  // can be read.
  VxDbMline band;
  VxDbMemoryDwgFiler filer;
  EXPECT_EQ(dwgOutEmbeddedEntity(&band, &filer), Velt::InvalidInput);
  const Read read(filer.buffer().bytes());
  EXPECT_EQ(read.status, Velt::BadBodyStream);
  EXPECT_TRUE(read.markerFollows);
}

// Releases up to 29 know no periodic splines, so their records hold a closed spline instead. The entity itself must
// stay periodic.
TEST_F(EmbeddedEntity, PeriodicSplinesOfOldReleases)
{
  const std::unique_ptr<VxDbSpline> spline(periodicSpline());
  for (const int version : {27, 29, 30, 33})
  {
    SCOPED_TRACE(version);
    const Read read(dwgRecord(spline.get(), version), version);
    ASSERT_NE(read.entity, nullptr);
    const VxDbSpline* const back = VxDbSpline::cast(read.entity.get());
    EXPECT_EQ(back->isPeriodic(), version >= 30);
    EXPECT_TRUE(back->isClosed());
    VxGePoint3d point, expected;
    // Comparing points at the same parameter demands more than an equal shape: the closed spline
    // must also keep the parameters of the periodic one. The statuses must agree too.
    EXPECT_EQ(back->getPointAtParam(0.3, point), spline->getPointAtParam(0.3, expected));
    EXPECT_TRUE(point.isEqualTo(expected));
  }
  EXPECT_TRUE(spline->isPeriodic());
}

TEST_F(EmbeddedEntity, AnEntityAtHandIsFilled)
{
  VxDbLine source({1, 2, 3}, {4, 5, 6}), target;
  const Bytes record = dwgRecord(&source);
  VxDbMemoryDwgFiler filer;
  filer.writeBytes(record.data(), static_cast<UInt32>(record.size()));
  filer.seek(0, 0);
  // Read passes a null pointer and gets a new entity. A pointer to an existing one must stay as it
  // is, and here the entity is on the stack, so it must not be deleted.
  VxDbEntity* slot = &target;
  EXPECT_EQ(dwgInEmbeddedEntity(slot, &filer), 0);
  EXPECT_EQ(slot, &target);
  EXPECT_EQ(target.endPoint(), VxGePoint3d(4, 5, 6));
}

// A damaged record must be read or refused, must not take more memory than it has bytes, and must fail if it is
// incomplete.
TEST_F(EmbeddedEntity, DamageIsHarmless)
{
  // The loops below provoke many errors, so their output is off until the end. The checks use
  // EXPECT because a failed ASSERT would leave the test before it is on again.
  vxdbiOutputErrorString(false);
  for (const EntityPtr& entity : allKinds())
  {
    SCOPED_TRACE(::testing::PrintToString(entity->isA()->name()));
    const Bytes record = dwgRecord(entity.get());
    // Each position serves twice: the record is cut off there, and then the byte there is changed.
    // A cut record lacks at least its last byte, so it must fail.
    for (size_t at = 0; at < record.size(); ++at)
    {
      VxDbMemoryDwgFiler cut;
      cut.writeBytes(record.data(), static_cast<UInt32>(at));
      cut.seek(0, 0);
      VxDbEntity* none = nullptr;
      EXPECT_NE(dwgInEmbeddedEntity(none, &cut), 0) << at;
      EXPECT_EQ(none, nullptr) << at;
      for (const UInt8 change : {0x01, 0x80, 0xFF})
      {
        // Flips the lowest bit, the highest bit or the whole byte. The result can still be valid,
        // such as another coordinate, so success is allowed, but a refused record must leave no
        // entity.
        Bytes changed = record;
        changed[at] ^= change;
        const Read read(changed);
        EXPECT_TRUE(read.status == 0 || !read.entity) << at;
      }
    }
    // The size is correct, but the fields are longer than that.
    Bytes shortened(record.begin(), record.end() - 8);
    // For a line, 72 of 80 bytes are left. Without the 8 bytes of class number and size, the image
    // has 64 bytes, so 512 bits are written at offset 4, behind the class number. The reader must
    // notice that a field is missing and still stop at the marker.
    const UInt32 bits = static_cast<UInt32>(shortened.size() - 8) * 8;
    std::memcpy(&shortened[4], &bits, sizeof bits);
    const Read read(shortened);
    EXPECT_NE(read.status, 0);
    EXPECT_EQ(read.entity, nullptr);
    EXPECT_TRUE(read.markerFollows);
  }
  vxdbiOutputErrorString(true);
}

TEST_F(EmbeddedEntity, GroupsOutOfPlace)
{
  resbuf size(sizeGroup, Int32(576)), chunk(310, VxResBytes(40)), other(markerGroup, Int32(1));
  // After the class number, the size and then enough chunks are expected. The chunk has 40 bytes,
  // fewer than the 72 that 576 bits announce. A group that does not fit is left unread, so the
  // marker can still follow. In the second case the chunk stands where the marker is looked for,
  // and in the last one the chain has ended.
  const struct
  {
    std::vector<resbuf*> groups;
    Velt::ErrorStatus status;
    bool markerFollows;
  } cases[] = {
    {{&other}, Velt::MissingGroup, true},
    {{&chunk, &other}, Velt::MissingGroup, false},
    {{&size, &other}, Velt::WrongChunkGroup, true},
    {{&size, &chunk, &other}, Velt::WrongChunkGroup, true},
    {{&size, &chunk}, Velt::WrongChunkGroup, false},
  };
  for (const auto& one : cases)
  {
    resbuf first(classGroup, Int32(19));
    resbuf* last = &first;
    for (resbuf* group : one.groups)
      last = last->next = group;
    // The cases share these groups, which still carry links from the case before, so the chain
    // must be ended anew.
    last->next = nullptr;
    const Read read(&first);
    EXPECT_EQ(read.status, one.status);
    EXPECT_EQ(read.markerFollows, one.markerFollows);
    EXPECT_EQ(read.entity, nullptr);
  }
}
