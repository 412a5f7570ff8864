// Tests that every kind of value comes back unchanged from every filer, and that wrong lengths never make a reader read
// or allocate more than there is.

#include "dbClone.h"
#include "dbDxfText.h"
#include "dbMemoryFiler.h"
#include "part.h"
#include "vxText.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

namespace {
// The shared samples hit what a text format can spoil: an empty text, blanks at both ends, carets,
// line breaks, control characters, characters outside ASCII, half a surrogate pair and a percent
// sign. Tagged data gives a value one line, so breaks within a text must be escaped by the writer
// and restored by the reader.
const wchar_t* const texts[] = {
  L"", L" both ends ", L"^J ^^ ^", L"line\nend\r\ttab\x7f", L"é漢\U0001F600", L"lone \xD800 surrogate", L"%s"};
// 0.1 and 1.0 / 3.0 have no exact binary form, so text needs up to 17 significant digits to bring
// back the same bits. 1e-320 is subnormal, and 1.7976931348623157e308 is the largest finite
// double.
const double reals[] = {0.0, -0.0, 0.1, 1e-320, 1.7976931348623157e308, 1.0 / 3.0, -123456789.987654321};

TEST(MemoryFiler, valuesComeBack)
{
  VxDbMemoryDwgFiler filer;
  filer.writeBoolean(true);
  filer.writeInt8(-5);
  filer.writeUInt16(65535);
  filer.writeInt64(std::numeric_limits<Int64>::min());
  filer.writePoint2d({1, 2});
  filer.writePoint3d({3, 4, 5});
  filer.writeScale3d(VxGeScale3d(6, 7, 8));
  for (const wchar_t* text : texts)
    filer.writeString(text);
  // Writing left the position at the end. The reads below start at the front and must follow the
  // order of the writes, since no call says which value it expects.
  ASSERT_EQ(filer.seek(0, 0), Velt::Ok);

  bool flag = false;
  Int8 tiny = 0;
  UInt16 small = 0;
  Int64 large = 0;
  VxGePoint2d flat;
  VxGePoint3d point;
  VxGeScale3d scale;
  filer.readBool(flag);
  filer.readInt8(tiny);
  filer.readUInt16(small);
  filer.readInt64(large);
  filer.readPoint2d(flat);
  filer.readPoint3d(point);
  filer.readScale3d(scale);
  EXPECT_TRUE(flag);
  EXPECT_EQ(tiny, -5);
  EXPECT_EQ(small, 65535);
  EXPECT_EQ(large, std::numeric_limits<Int64>::min());
  EXPECT_EQ(flat.y, 2);
  EXPECT_EQ(point, VxGePoint3d(3, 4, 5));
  EXPECT_EQ(scale.sz, 8);
  for (const wchar_t* text : texts)
  {
    VxString read;
    EXPECT_EQ(filer.readString(read), Velt::Ok);
    EXPECT_EQ(read, text);
  }
  // The reads must have consumed exactly what was written. A type read with too few or too many
  // bytes would leave the position short of the end or past it.
  EXPECT_EQ(filer.tell(), Int64(filer.byteCount()));
}

TEST(MemoryFiler, firstErrorSticksAndCountsAreNotBelieved)
{
  VxDbMemoryDwgFiler filer;
  // The length of a text with four thousand million characters, of which four bytes exist.
  filer.writeUInt32(0xFFFFFFF0u);
  filer.writeUInt32(7);
  filer.seek(0, 0);
  // The text starts filled so that the check for emptiness proves that the failed read cleared it.
  VxString text(L"old");
  EXPECT_EQ(filer.readString(text), Velt::BadRecord);
  EXPECT_TRUE(text.isEmpty());
  UInt32 number = 9;
  // The four bytes of the number 7 are there, yet the read fails, because the earlier error holds
  // until it is reset. The output is still set, from 9 to 0, so a caller who ignores the status
  // doesn't go on with an old value.
  EXPECT_EQ(filer.readUInt32(number), Velt::BadRecord);
  EXPECT_EQ(number, 0u);
  EXPECT_EQ(filer.filerStatus(), Velt::BadRecord);
  filer.resetFilerStatus();
  // The failed reads didn't move past the length, so after the reset the next number is the 7 that
  // follows it.
  EXPECT_EQ(filer.readUInt32(number), Velt::Ok);
  EXPECT_EQ(number, 7u);
  EXPECT_EQ(filer.seek(1, 1), Velt::InvalidInput);
  EXPECT_EQ(filer.readString(static_cast<wchar_t**>(nullptr)), Velt::NullOutput);

  VxDbMemoryBuffer buffer;
  filer.seek(0, 0);
  // Only eight bytes are stored, two numbers of 32 bits, while 4294967280 are asked for. The limit
  // of 4096 below leaves room for reading in pieces but not for a buffer of the claimed size.
  EXPECT_EQ(buffer.readFromFiler(&filer, 0xFFFFFFF0u), Velt::BadRecord);
  EXPECT_LE(buffer.length(), 4096u);
}

// Writes ids of the same drawing and of another one to each kind of filer, and compares what is read back.
TEST(MemoryFiler, ids)
{
  VxDbDatabase here(false);
  VxDbDatabase there(false);
  const VxDbObjectId a = addPart(here, 1);
  const VxDbObjectId b = addPart(here, 2);
  const VxDbObjectId twin = addPart(there, 1);
  // The case of the page filer below expects a to come back as twin, its counterpart with the same
  // handle in the other drawing. With different handles that case would mean nothing.
  ASSERT_EQ(a.handle(), twin.handle());
  VxDbIdMapping mapping(&here, &there);
  // Only a is mapped. The id b is left out on purpose of the cases below, to show what becomes of
  // an id without a partner.
  mapping.assign(VxDbIdPair(a, twin, true));
  VxDbIdMapping within(&here, &here);

  // Each call rewinds and overwrites the id at the front, so one filer can serve several calls.
  // Given a reader, the database is switched between writing and reading, and it stays switched
  // for that filer afterwards.
  const auto through = [](VxDbMemoryDwgFiler& filer, const VxDbObjectId& id, VxDb::IdKind kind,
                          VxDbDatabase* reader = nullptr) {
    filer.seek(0, 0);
    filer.writeId(kind, id);
    filer.seek(0, 0);
    if (reader)
      filer.setDatabase(reader);
    VxDbObjectId read;
    EXPECT_EQ(filer.readId(kind, read), Velt::Ok);
    return read;
  };
  const auto soft = VxDb::IdKind::softPointer;
  const auto owner = VxDb::IdKind::hardOwner;
  VxDbMemoryDwgFiler file(&here);
  VxDbPageFiler page(&here);
  VxDbCopyFiler copy;
  VxDbUndoFiler undo;
  VxDbMappingFiler clone(VxDb::kWblockCloneFiler, &here, mapping);
  VxDbMappingFiler inner(VxDb::kDeepCloneFiler, &here, within);
  EXPECT_EQ(through(file, a, owner), a);
  EXPECT_EQ(through(file, twin, soft), VxDbObjectId());   // an id of another drawing becomes null
  EXPECT_EQ(through(page, a, owner, &there), twin);
  EXPECT_EQ(through(copy, a, soft), a);
  // A copy may point to the same object as its original but not own it as well, so the owning id
  // is read as null while the soft pointer above survives.
  EXPECT_EQ(through(copy, a, owner), VxDbObjectId());
  // Undo restores the very object that was recorded, so here ownership has to be kept.
  EXPECT_EQ(through(undo, a, owner), a);
  EXPECT_EQ(through(clone, a, owner), twin);
  // The clone goes to another drawing, where b has no counterpart, so even a soft pointer to it
  // becomes null. In the next case source and target are the same drawing, and the unmapped
  // pointer stays valid.
  EXPECT_EQ(through(clone, b, soft), VxDbObjectId());
  EXPECT_EQ(through(inner, b, soft), b);
  EXPECT_EQ(through(inner, b, owner), VxDbObjectId());

  VxDbIdCollector collector(&here);
  collector.writeInt32(5);
  collector.writeId(owner, b);
  collector.writeId(soft, VxDbObjectId());
  // Of the three writes only the id b is kept: the number is no reference, and the null id refers
  // to nothing. The byte count of 0 below shows that no data is stored either.
  ASSERT_EQ(collector.references().size(), 1u);
  EXPECT_EQ(collector.references()[0].id, b);
  EXPECT_EQ(collector.byteCount(), 0u);
}

TEST(MemoryFiler, storedBytesNeverBecomeAddresses)
{
  VxDbMemoryDwgFiler stored;
  int something = 0;
  stored.writeAddress(&something);
  stored.writeUInt64(0x1234);
  stored.seek(0, 0);
  // Starting from a real address shows that the read sets the output to null instead of leaving it
  // alone. The second read meets the plain number 0x1234, which must not turn into a pointer
  // either.
  void* address = &something;
  stored.readAddress(address);
  EXPECT_EQ(address, nullptr);
  stored.readAddress(address);
  EXPECT_EQ(address, nullptr);
}

// --- tagged data

TEST(DxfText, valuesComeBack)
{
  VxDbDatabase database(false);
  const VxDbObjectId id = addPart(database, 1);
  std::string out;
  VxDbDxfTextWriter writer(&database, out, 33, 427);
  // The group code decides the type of a value: 1 holds text, 40 a real, 10 a point, 71 a 16-bit,
  // 90 a 32-bit and 160 a 64-bit integer, 290 a flag, 340 an id and 310 bytes. The reads below
  // follow the same order.
  for (const wchar_t* text : texts)
    writer.writeItem(1, text);
  for (const double real : reals)
    writer.writeItem(40, real);
  writer.writeItem(10, VxGePoint3d(1.5, -2, 3e20));
  writer.writeItem(71, UInt16(65535));
  writer.writeUInt32(90, 0xFFFFFFFFu);
  writer.writeItem(160, std::numeric_limits<Int64>::min());
  writer.writeItem(290, true);
  writer.writeItem(340, id);
  // The length is given apart from the bytes because the first one is zero and would end a C
  // string at once.
  writer.writeBChunk(310, {3, "\0\x7f\xff"});
  ASSERT_EQ(writer.filerStatus(), Velt::Ok);

  VxDbDxfTextReader reader(&database, out, 33, 427);
  for (const wchar_t* text : texts)
  {
    VxString read;
    EXPECT_EQ(VxDbDxfUtils::readString(&reader, read), Velt::Ok);
    EXPECT_EQ(read, text) << vxToUtf8(text);
  }
  for (const double real : reals)
  {
    double read = 1;
    EXPECT_EQ(VxDbDxfUtils::readDouble(&reader, read), Velt::Ok);
    EXPECT_EQ(read, real);
    // -0.0 compares equal to 0.0, so only the sign bit shows whether the minus survived.
    EXPECT_EQ(std::signbit(read), std::signbit(real));
  }
  VxGePoint3d point;
  Int16 int16 = 0;
  Int32 int32 = 0;
  bool flag = false;
  VxDbObjectId read;
  resbuf item;
  EXPECT_EQ(VxDbDxfUtils::readPoint(&reader, point), Velt::Ok);
  EXPECT_EQ(point.z, 3e20);
  EXPECT_EQ(VxDbDxfUtils::readInt16(&reader, int16, 71), Velt::Ok);
  // Group 71 is read as a signed number, so 65535 arrives as -1 and the cast restores it. In the
  // same way 0xFFFFFFFF in group 90 is expected as -1 below.
  EXPECT_EQ(UInt16(int16), 65535);
  EXPECT_EQ(VxDbDxfUtils::readInt(&reader, int32), Velt::Ok);
  EXPECT_EQ(int32, -1);
  EXPECT_EQ(VxDbDxfUtils::readResBuf(&reader, 160, item), Velt::Ok);
  EXPECT_EQ(*item.get<Int64>(), std::numeric_limits<Int64>::min());
  EXPECT_EQ(VxDbDxfUtils::readBool(&reader, flag), Velt::Ok);
  EXPECT_TRUE(flag);
  EXPECT_EQ(VxDbDxfUtils::readObjectId(&reader, read, 340), Velt::Ok);
  EXPECT_EQ(read, id);
  EXPECT_EQ(VxDbDxfUtils::readResBuf(&reader, 310, item), Velt::Ok);
  EXPECT_EQ(*item.get<VxResBytes>(), VxResBytes({'\0', '\x7f', '\xff'}));
  EXPECT_EQ(reader.readItem(&item), Velt::EndOfObject);
  // Reaching the end is an answer to one call, not an error that sticks to the filer.
  EXPECT_EQ(reader.filerStatus(), Velt::Ok);
}

TEST(DxfText, eachClassSeesItsOwnPart)
{
  // Lines come in pairs of group code and value. Code 100 opens the part of a class, and 1001
  // starts the extended data behind the last part.
  const std::string text = "100\nFirst\n70\n1\n70\n2\n100\nSecond\n40\n1.5\n100\nUnknown\n1\nx\n1001\nAPP\n1070\n5\n";
  VxDbDxfTextReader reader(nullptr, text, 33, 427);
  resbuf item;
  // No part has been entered yet, so the reader stops in front of the first marker. Asking for the
  // wrong class below must not consume that marker, or First could no longer be entered.
  EXPECT_EQ(reader.readItem(&item), Velt::EndOfObject);
  EXPECT_FALSE(reader.atSubclassData(L"Second"));
  EXPECT_TRUE(reader.atSubclassData(L"First"));
  Int16 number = 0;
  double real = 0;
  EXPECT_EQ(VxDbDxfUtils::readInt16(&reader, number), Velt::Ok);
  // The group is pushed back, so it can still be read.
  EXPECT_EQ(VxDbDxfUtils::readDouble(&reader, real), Velt::ForeignGroup);
  EXPECT_EQ(VxDbDxfUtils::readInt16(&reader, number), Velt::Ok);
  EXPECT_EQ(number, 2);
  EXPECT_EQ(reader.readItem(&item), Velt::EndOfObject);
  EXPECT_TRUE(reader.atSubclassData(L"Second"));
  EXPECT_EQ(VxDbDxfUtils::readDouble(&reader, real), Velt::Ok);
  EXPECT_EQ(reader.readItem(&item), Velt::EndOfObject);
  // The part Unknown, with its unread group 1, is passed over on the way to the extended data.
  EXPECT_TRUE(reader.atExtendedData());
  EXPECT_EQ(reader.readItem(&item), Velt::Ok);
  EXPECT_EQ(item.type, 1001);
  EXPECT_EQ(reader.readItem(&item), Velt::Ok);
  EXPECT_EQ(reader.readItem(&item), Velt::EndOfObject);
  EXPECT_TRUE(reader.atEndOfObject());
  EXPECT_EQ(reader.filerStatus(), Velt::Ok);
}

TEST(DxfText, damagedGroupsAreErrorsOfTheFiler)
{
  // In order: a code that is no number, a missing value, a number with a trailing letter, a value
  // beyond 16 bits, a point without its group 20, an odd count of hexadecimal digits, a character
  // that is no such digit, and codes below and above the range.
  for (const char* text : {"x\n1\n", "70\n", "70\n1x\n", "70\n99999\n", "10\n1\n30\n2\n", "310\nABC\n", "310\nXY\n",
                           "-5\n1\n", "99999\n1\n"})
  {
    VxDbDxfTextReader reader(nullptr, text, 33, 427);
    resbuf item;
    EXPECT_EQ(reader.readItem(&item), Velt::BadRecord) << text;
    EXPECT_EQ(reader.filerStatus(), Velt::BadRecord) << text;
  }
}

TEST(DxfText, valuesThatDoNotFitTheirGroupAreRefused)
{
  // Every attempt gets a new filer, since an error would stick. The empty chain shows that a
  // refused value leaves nothing behind.
  const auto refused = [](auto write) {
    VxLyDxfOutFiler filer(nullptr);
    const auto status = write(filer);
    EXPECT_EQ(filer.filerStatus(), status);
    EXPECT_EQ(filer.getResbuf(), nullptr);
    return status;
  };
  EXPECT_EQ(refused([](VxDbDxfFiler& f) { return f.writeItem(70, 70000); }), Velt::OutOfRange);
  EXPECT_EQ(refused([](VxDbDxfFiler& f) { return f.writeItem(40, L"text"); }), Velt::WrongKind);
  EXPECT_EQ(refused([](VxDbDxfFiler& f) { return f.writeItem(1, 5); }), Velt::WrongKind);
  const char bytes[128] = {};
  // A chunk in DXF holds at most 254 hexadecimal digits, which is 127 bytes, so 128 is one too
  // many.
  EXPECT_EQ(refused([&](VxDbDxfFiler& f) { return f.writeBChunk(310, {128, bytes}); }), Velt::SizeOutOfRange);
}

TEST(DxfChain, isReadAsOneSection)
{
  VxLyDxfOutFiler out(nullptr);
  out.writeInt32(90, 4);
  out.writeItem(100, L"Marker");
  out.writeItem(1000, L"x");
  resbuf* chain = out.getResbuf();
  VxLyDxfInFiler in(nullptr, chain);
  resbuf item;
  // The codes 100 and 1000 would end a part in the text reader. In a chain they are delivered like
  // any other item.
  for (const int code : {90, 100, 1000})
  {
    EXPECT_EQ(in.readItem(&item), Velt::Ok);
    EXPECT_EQ(item.type, code);
  }
  EXPECT_EQ(in.readItem(&item), Velt::EndOfObject);
  EXPECT_TRUE(in.atEndOfFile());
  // The test frees the chain itself, and only after the last read through it.
  vxutRelRb(chain);
}
}   // namespace
