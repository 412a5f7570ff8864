// Tests of bodies within the data of drawing objects: in every release, and damaged.
#include "opmx/bodyStream.h"

#include "dbColor.h"
#include "dbMemoryFiler.h"
#include "kernelTest.h"

#include <algorithm>
#include <cstring>

namespace {

using kelclient::BodyPtr;

// Written straight after each body by write and writeTextStream, and read back by Restored. A
// restore that takes too few or too many bytes of the body's data finds something else in its
// place.
constexpr UInt32 marker = 0xFEEDBEEF;   // the next field of the object that owns the body

// Returns a box whose third face is red and whose fifth edge has an integer attribute.
BodyPtr markedBox()
{
  // The sides give the volume of 24 that expectMarkedBox checks. The indices 2 and 4 below are
  // repeated there, so both functions must change together, and the order of faces and edges has
  // to survive the round trip.
  BodyPtr body = kelclient::box(2, 3, 4);
  VxArray<FACE*> faces;
  VxArray<EDGE*> edges;
  VxModeler::Query::getAllFaces(body.get(), faces, false);
  VxModeler::Query::getAllEdges(body.get(), edges, false);
  VxDbKel::setColor(faces[2], VxCmEntityColor(255, 0, 0));
  VxModeler::VxApp::attachIntAttribToEntity(edges[4], "number", 17);
  return body;
}

// An ASSERT that fails here ends only this function. The test that called it goes on.
void expectMarkedBox(const ENTITY* entity)
{
  ASSERT_NE(entity, nullptr);
  const BODY* body = static_cast<const BODY*>(entity);
  EXPECT_NEAR(volumeOf(body), 24, 1e-9);
  VxArray<FACE*> faces;
  VxArray<EDGE*> edges;
  VxModeler::Query::getAllFaces(body, faces, false);
  VxModeler::Query::getAllEdges(body, edges, false);
  ASSERT_EQ(faces.length(), 6);
  ASSERT_EQ(edges.length(), 12);
  // Looks at all six faces, so a color that spread to a neighbour or moved to another face fails
  // as well as one that was lost.
  for (int i = 0; i < 6; ++i)
    EXPECT_EQ(VxDbKel::hasColor(faces[i]), i == 2);
  VxCmEntityColor color;
  EXPECT_EQ(VxDbKel::getColor(faces[2], color), 0);
  EXPECT_EQ(color, VxCmEntityColor(255, 0, 0));
  VxArray<Int64> numbers;
  VxModeler::VxApp::getIntAttribsFromEntity(edges[4], "number", numbers);
  ASSERT_EQ(numbers.length(), 1);
  EXPECT_EQ(numbers[0], 17);
}

// Does the whole restore in its constructor: it rewinds the filer, reads the body, takes ownership
// of it, and then reads one more field to see where the reader stopped.
struct Restored
{
  Velt::ErrorStatus status = Velt::Ok;
  BodyPtr body;
  bool markerFollows = false;

  explicit Restored(VxDbMemoryDwgFiler& filer)
  {
    // Writing has left the position at the end of the data.
    filer.seek(0, 0);
    ENTITY* entity = nullptr;
    status = vxdbModelerRestoreEntityFromDwgFiler(&filer, entity, nullptr, 7);
    // Done whatever the status is, so that tests can check that a failed restore yields no body.
    body.reset(static_cast<BODY*>(entity));
    UInt32 next = 0;
    // Stays false both when four more bytes cannot be read and when they hold another value.
    markerFollows = filer.readUInt32(next) == Velt::Ok && next == marker;
  }
};

class BodyStream : public KernelTest
{
protected:
  // The version is set before saving because it decides the form of the data: text up to 23,
  // binary after that. If saving fails, the marker is not written, and the calling test continues
  // with an incomplete filer.
  void write(VxDbMemoryDwgFiler& filer, int version, ENTITY* entity)
  {
    filer.setDwgVersion(version, 0);
    ASSERT_EQ(vxdbModelerSaveEntityToDwgFiler(&filer, entity, nullptr, -1), 0);
    filer.writeUInt32(marker);
  }
};

// Returns the kernel's text, taken from the blocks in which drawings of version 23 store it.
std::string textOf(ENTITY* entity)
{
  VxDbMemoryDwgFiler filer;
  filer.setDwgVersion(23, 0);
  EXPECT_EQ(vxdbModelerSaveEntityToDwgFiler(&filer, entity, nullptr, -1), 0);
  // Skips what stands before the first block: two flags of one byte and the kind, an Int16.
  filer.seek(4, 0);
  std::string text;
  // Each block is its length followed by that many bytes. A length of zero ends the list, and so
  // does a length that cannot be read.
  for (UInt32 length = 0; !filer.readUInt32(length) && length;)
  {
    // The text grows first, so that the block is read directly behind the earlier ones.
    const size_t start = text.size();
    text.resize(start + length);
    EXPECT_EQ(filer.readBytes(&text[start], length), 0);
  }
  // The stored text is encoded. Encoding it a second time gives the readable text, here in one
  // call for all blocks together.
  encodeBodyTextBlock(&text[0], text.size());
  return text;
}

// Builds by hand the layout that textOf takes apart, but leaves the text unencoded and lets the
// caller choose the kind and the block size, including ones that a reader must refuse.
void writeTextStream(VxDbMemoryDwgFiler& filer, Int16 kind, const std::string& text, size_t blockSize)
{
  filer.writeBoolean(false);
  filer.writeBoolean(true);
  filer.writeInt16(kind);
  // The last block takes what is left: 5000 bytes in blocks of 4096 give one of 4096 and one of
  // 904.
  for (size_t i = 0; i < text.size(); i += blockSize)
  {
    const size_t length = std::min(blockSize, text.size() - i);
    filer.writeUInt32(static_cast<UInt32>(length));
    filer.writeBytes(text.data() + i, static_cast<UInt32>(length));
  }
  // The empty block that ends the list. Without it the marker would be read as the length of
  // another block.
  filer.writeUInt32(0);
  filer.writeUInt32(marker);
}

// A filer that fails after 100 bytes, like a full disk.
struct ShortFiler : VxDbMemoryDwgFiler
{
  // Counts what the filer already holds: after 98 bytes a write of 2 passes and a write of 3 sets
  // the status 77. The status is kept, so later writes return it too, even if they would fit.
  Velt::ErrorStatus writeBytes(const void* bytes, UInt32 count) override
  {
    if (byteCount() + count > 100)
      setFilerStatus(Velt::ErrorStatus(77));
    return filerStatus() ? filerStatus() : VxDbMemoryDwgFiler::writeBytes(bytes, count);
  }
};

}   // namespace

TEST_F(BodyStream, ComesBackFromEveryRelease)
{
  const BodyPtr body = markedBox();
  for (const int version : {21, 23, 24, 27, 29, 31, 33})
  {
    SCOPED_TRACE(version);
    VxDbMemoryDwgFiler filer;
    write(filer, version, body.get());
    // The first byte is the flag for a missing entity, the second tells text from binary, and the
    // last two are the kind with its low byte first: 1 for encoded text, 2 for binary.
    const UInt8 text[] = {0, 1, 1, 0}, binary[] = {0, 0, 2, 0};
    EXPECT_EQ(std::memcmp(filer.buffer().bytes().data(), version <= 23 ? text : binary, 4), 0);
    const Restored restored(filer);
    EXPECT_EQ(restored.status, 0);
    EXPECT_TRUE(restored.markerFollows);
    expectMarkedBox(restored.body.get());
  }
  // The undo filer makes the same round trip, but its first bytes are not compared.
  VxDbUndoFiler undo;
  write(undo, 33, body.get());
  const Restored restored(undo);
  EXPECT_TRUE(restored.markerFollows);
  expectMarkedBox(restored.body.get());
}

TEST_F(BodyStream, NoEntityIsOneFlag)
{
  VxDbMemoryDwgFiler filer;
  write(filer, 33, nullptr);
  // One byte for the flag and four for the marker; neither a kind nor blocks follow.
  EXPECT_EQ(filer.byteCount(), 1 + sizeof marker);
  EXPECT_EQ(filer.buffer().bytes()[0], 1);
  const Restored restored(filer);
  EXPECT_EQ(restored.status, 0);
  EXPECT_EQ(restored.body, nullptr);
  EXPECT_TRUE(restored.markerFollows);
  ENTITY* entity = nullptr;
  // Without a filer, saving and restoring fail with different codes.
  EXPECT_EQ(vxdbModelerSaveEntityToDwgFiler(nullptr, entity, nullptr, -1), Velt::NoObject);
  EXPECT_EQ(vxdbModelerRestoreEntityFromDwgFiler(nullptr, entity, nullptr, 7), Velt::NullBody);
  EXPECT_EQ(vxdbModelerSaveEntityToDwgFiler(&filer, entity, nullptr, 17), Velt::InvalidInput)
    << "no version of the kernel";
}

TEST_F(BodyStream, TextBlocksOfOtherWriters)
{
  const BodyPtr body = markedBox();
  // So that the text needs more than one block.
  VxModeler::VxApp::attachIntAttribToEntity(body.get(), std::string(3000, 'x').c_str(), 1);
  const std::string text = textOf(body.get());
  // The text must be longer than the largest block size below. Otherwise the case of 4097 would
  // write a shorter block, which is no test of the limit.
  ASSERT_GT(text.size(), 4097u);
  // Kind 0 is text that is not encoded. Kind 2 behind the flag for text is no error: its blocks
  // are read to their end and give no body, so the marker is still found.
  const struct
  {
    const wchar_t* what;
    Int16 kind;
    size_t blockSize;
    Velt::ErrorStatus status;
    bool comesBack;
  } cases[] = {
    {L"plain text", 0, 4096, Velt::Ok, true},
    {L"small blocks", 0, 100, Velt::Ok, true},
    {L"a block too large", 0, 4097, Velt::KernelFailure, false},
    {L"text in a binary stream is passed over", 2, 4096, Velt::Ok, false},
    {L"an unknown kind", 9, 4096, Velt::KernelFailure, false},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(one.what);
    VxDbMemoryDwgFiler filer;
    writeTextStream(filer, one.kind, text, one.blockSize);
    const Restored restored(filer);
    EXPECT_EQ(restored.status, one.status);
    EXPECT_EQ(restored.markerFollows, one.status == 0);
    if (one.comesBack)
      expectMarkedBox(restored.body.get());
    else
      EXPECT_EQ(restored.body, nullptr);
  }
}

TEST_F(BodyStream, FullDiskIsNoSuccess)
{
  const BodyPtr body = markedBox();
  // One version that writes text and one that writes binary data, since both ways of writing must
  // pass on the filer's status.
  for (const int version : {23, 33})
  {
    ShortFiler filer;
    filer.setDwgVersion(version, 0);
    EXPECT_EQ(vxdbModelerSaveEntityToDwgFiler(&filer, body.get(), nullptr, -1), 77);
  }
}

// Damaged bytes must give a body or a failure. Damage within the kernel's blocks must not affect the data after them.
TEST_F(BodyStream, DamageIsFound)
{
  const BodyPtr body = markedBox();
  // Keeps the many expected failures quiet. It is turned on again at the end, so an ASSERT in this
  // body could return early and leave it off for later tests.
  vxdbiOutputErrorString(false);
  for (const int version : {23, 33})
  {
    SCOPED_TRACE(version);
    VxDbMemoryDwgFiler whole;
    write(whole, version, body.get());
    const std::vector<UInt8> bytes = whole.buffer().bytes();
    size_t markersLeft = 0, damaged = 0;
    // Starts behind the four leading bytes and stops before the marker, so only the kernel's
    // blocks are damaged. The step limits the work to about 100 places: 5000 bytes give a step of
    // 51 and 98 places.
    for (size_t at = 4; at + sizeof marker < bytes.size(); at += bytes.size() / 100 + 1, ++damaged)
    {
      VxDbMemoryDwgFiler cut, flipped;
      cut.setDwgVersion(version, 0);
      flipped.setDwgVersion(version, 0);
      cut.writeBytes(bytes.data(), static_cast<UInt32>(at));
      std::vector<UInt8> changed = bytes;
      // Flips four bits, so the byte differs whatever it was.
      changed[at] ^= 0x55;
      flipped.writeBytes(changed.data(), static_cast<UInt32>(changed.size()));
      const Restored short_(cut), wrong(flipped);
      EXPECT_NE(short_.status, 0) << at;
      EXPECT_EQ(short_.body, nullptr) << at;
      EXPECT_NE(wrong.status, 0) << at;
      EXPECT_EQ(wrong.body, nullptr) << at;
      markersLeft += wrong.markerFollows;
    }
    // A damaged block length can make the reader lose its place, so not every marker has to be
    // found. With 98 damaged places, at least 89 must be.
    EXPECT_GT(markersLeft, damaged * 9 / 10);
  }
  vxdbiOutputErrorString(true);
}
