// Tests that one list of fields can be saved to and read from every form of data.

#include "dbDxfText.h"
#include "dbFields.h"
#include "dbMemoryFiler.h"
#include "vxText.h"

#include <gtest/gtest.h>

namespace {
// In memory an enumerator takes 4 bytes, but Plate saves it as a single one.
enum class Shape : UInt32 { none, round, flat };

struct Layer
{
  Int32 kind = 0;
  double width = 0;
};

// Has fields of many types, so that one round trip tries the different sizes, signs and compound
// values.
struct Plate
{
  double height = 0, radius = 0;
  UInt8 sides = 0;
  UInt16 smallest = 0;
  Int32 weight = 0;
  UInt32 number = 0;
  Int64 stamp = 0;
  Shape shape = Shape::none;
  VxGeMatrix3d place;
  VxArray<Layer> layers;

  // Serves both for saving and for loading: the kind of `fields` decides whether members are
  // written or overwritten. Binary data carry no group codes, so there the order of the calls is
  // the format, and changing it makes older data unreadable.
  void list(VxDbFields& fields)
  {
    fields.beginClass(L"Plate");
    fields.version(93, UInt16(2));
    // Both numbers must be present in tagged data, whereas group 93 may be absent. Lower numbers,
    // such as 1 and 2, are accepted.
    fields.versions(90, 33, 91, 427);
    fields.required(40, height);
    fields.required(41, radius);
    fields.required(280, sides);
    fields.value(70, smallest);
    fields.value(370, weight);
    fields.value(92, number);
    fields.value(160, stamp);
    fields.enumeration<UInt8>(281, shape, {Shape::round, Shape::flat});
    // The matrix is 16 numbers that repeat group 42. If only some of them are there, the group
    // counts as missing.
    fields.value(42, place);
    // Group 94 holds the number of layers. In tagged data each layer then stands between its
    // markers 2 and 3.
    fields.list(94, layers, [&](Layer& layer) {
      fields.marker(2, L"Layer");
      fields.value(95, layer.kind);
      fields.value(43, layer.width);
      fields.marker(3, L"LayerEnd");
    });
  }
  // The lengths are compared first, so the loop cannot index past the shorter list. Numbers must
  // match exactly, without a tolerance.
  bool operator==(const Plate& o) const
  {
    bool same = layers.length() == o.layers.length();
    for (int i = 0; same && i < layers.length(); ++i)
      same = layers[i].kind == o.layers[i].kind && layers[i].width == o.layers[i].width;
    return same && height == o.height && radius == o.radius && sides == o.sides && smallest == o.smallest &&
           weight == o.weight && number == o.number && stamp == o.stamp && shape == o.shape && place == o.place;
  }
};

// Several integers lie at or near the limits of their types, where a wrong sign or size would
// show: 200 read as a signed byte would be -56, and 65535 as a signed 16-bit integer would be -1.
Plate plate()
{
  Plate made;
  made.height = 1.5;
  made.radius = 2.5;
  made.sides = 200;
  made.smallest = 65535;
  made.weight = -3;
  made.number = 0xFFFFFFFE;
  made.stamp = INT64_MIN;
  made.shape = Shape::flat;
  made.place = VxGeMatrix3d::translation({1, 2, 3});
  made.layers.append(Layer{7, 0.25});
  made.layers.append(Layer{8, 0.5});
  return made;
}

TEST(Fields, comeBackFromEveryForm)
{
  Plate written = plate(), fromBinary, fromText, fromChain;

  VxDbMemoryDwgFiler binary;
  // The class name and the markers add no bytes to binary data. The 20 bytes of other integers are
  // 1 + 2 + 4 + 4 + 8 + 1, and the doubles are two sizes, 16 matrix elements and two widths, which
  // makes 202 bytes in all.
  written.list(*VxDbFields::writer(&binary));
  // Integers take the size of their type: 10 bytes for the versions, 20 for the plate's other integers, and 4 * 3 for
  // the number of layers and the kinds of both layers.
  EXPECT_EQ(binary.byteCount(), 10u + 20 + 8 * (2 + 16 + 2) + 4 * 3);
  // Writing has left the position at the end, and the same filer is now read.
  binary.seek(0, 0);
  fromBinary.list(*VxDbFields::reader(&binary));
  EXPECT_EQ(binary.filerStatus(), Velt::Ok);
  EXPECT_TRUE(fromBinary == written);

  std::string text;
  VxDbDxfTextWriter textWriter(nullptr, text, 33, 427);
  written.list(*VxDbFields::writer(&textWriter));
  VxDbDxfTextReader textReader(nullptr, text, 33, 427);
  fromText.list(*VxDbFields::reader(&textReader));
  EXPECT_EQ(textReader.filerStatus(), Velt::Ok);
  EXPECT_TRUE(fromText == written);

  VxLyDxfOutFiler out(nullptr);
  written.list(*VxDbFields::writer(&out));
  resbuf* chain = out.getResbuf();
  VxLyDxfInFiler in(nullptr, chain);
  fromChain.list(*VxDbFields::reader(&in));
  // Nothing may be left over, which would mean that a group was written but not read.
  EXPECT_TRUE(in.atEndOfFile());
  EXPECT_TRUE(fromChain == written);
  // The chain is released only after the last read from it.
  vxutRelRb(chain);
}

TEST(Fields, taggedDataMustHaveWhatIsRequired)
{
  const std::string versions = "100\nPlate\n93\n2\n90\n1\n91\n2\n";
  // Each case gives the text, the expected status and message, and the height and number of layers
  // afterwards. A height of 1.5 means that reading stopped before group 40.
  const struct
  {
    std::string text;
    Velt::ErrorStatus status;
    const wchar_t* error = L"";
    double height = 0;
    size_t layers = 0;
  } cases[] = {
    {versions + "40\n5\n41\n6\n280\n4\n", Velt::Ok, L"", 5, 2},
    {"100\nPlate\n280\n4\n41\n6\n40\n5\n91\n2\n90\n1\n", Velt::Ok, L"", 5, 2},
    {versions + "40\n5\n41\n6\n280\n4\n70\n3\n94\n1\n2\n\n95\n1\n43\n1\n3\n\n", Velt::Ok, L"", 5, 1},
    {versions + "40\n5\n41\n6\n280\n4\n94\n2\n2\n\n95\n1\n3\n\n", Velt::MissingGroup, L"Missing group code 43", 5, 0},
    {versions + "40\n5\n41\n6\n280\n4\n42\n1\n94\n0\n", Velt::MissingGroup, L"Missing group code 42", 5, 2},
    {versions + "40\n5\n280\n4\n100\nOther\n41\n6\n", Velt::MissingGroup, L"Missing group code 41", 5, 2},
    {"100\nPlate\n90\n1\n40\n5\n", Velt::MissingGroup, L"Missing group code 91", 1.5, 2},
    {"100\nOther\n90\n1\n", Velt::MissingGroup, L"Missing group code 90", 1.5, 2},
    {"100\nPlate\n93\n3\n", Velt::UnknownVersion, L"Unknown format version", 1.5, 2},
    {versions + "40\n5\n41\n6\n280\n256\n", Velt::OutOfRange, L"Group 280 holds 256, which is too large", 5, 2},
  };
  // Groups of one class may come in another order, as the second case shows. A group behind the
  // next 100 is not found: the 41 after "Other" is missing for Plate. A list with an incomplete
  // layer ends up empty, while an absent list keeps its two layers.
  for (const auto& one : cases)
  {
    // The plate is filled beforehand, so a member that was not read can be recognised by its old
    // value.
    Plate read = plate();
    VxDbDxfTextReader reader(nullptr, one.text, 33, 427);
    read.list(*VxDbFields::reader(&reader));
    EXPECT_EQ(reader.filerStatus(), one.status) << one.text;
    EXPECT_EQ(vxToUtf8(reader.errorText()), vxToUtf8(one.error)) << one.text;
    EXPECT_EQ(read.height, one.height) << one.text;
    EXPECT_EQ(size_t(read.layers.length()), one.layers) << one.text;
  }
}

// Build 2 has added the width, marked by `version`, and the height, marked by `versions`.
TEST(Fields, dataOfAnEarlierVersionLackOnlyItsLaterFields)
{
  struct Bar
  {
    double length = 0, width = 0, height = 0;
    Int32 count = 0;

    // When writing, `build` is the version to save. When reading, it is the newest one understood,
    // and the version found in the data decides which fields follow.
    void list(VxDbFields& fields, UInt32 build)
    {
      fields.beginClass(L"Bar");
      const bool hasWidth = fields.version(90, build) >= 2;
      // Pairs compare their first numbers first, then the second. Build 1 gives (33, 427), which
      // is too low, and build 2 gives (33, 428).
      const bool hasHeight = fields.versions(91, 33, 92, 426 + build) >= std::pair(33u, 428u);
      fields.required(40, length);
      if (hasWidth)
        fields.value(41, width);
      if (hasHeight)
        fields.value(42, height);
      // This field follows the optional ones, so in binary data it comes out wrong if one of them
      // is read or skipped by mistake.
      fields.value(70, count);
    }
  };
  for (const UInt32 build : {1, 2})
  {
    SCOPED_TRACE(build);
    // The targets hold other values than the source. With build 1, the width and height must
    // therefore remain 6 and 7.
    Bar written{1, 2, 3, 4}, fromBinary{5, 6, 7, 8}, fromText = fromBinary;
    VxDbMemoryDwgFiler binary;
    written.list(*VxDbFields::writer(&binary), build);
    binary.seek(0, 0);
    fromBinary.list(*VxDbFields::reader(&binary), 2);
    std::string text;
    VxDbDxfTextWriter textWriter(nullptr, text, 33, 427);
    written.list(*VxDbFields::writer(&textWriter), build);
    VxDbDxfTextReader textReader(nullptr, text, 33, 427);
    fromText.list(*VxDbFields::reader(&textReader), 2);
    for (const Bar& read : {fromBinary, fromText})
    {
      EXPECT_EQ(read.length, 1);
      EXPECT_EQ(read.width, build == 1 ? 6 : 2);
      EXPECT_EQ(read.height, build == 1 ? 7 : 3);
      EXPECT_EQ(read.count, 4);
    }
  }
}

// A colour is saved as several groups. They must be refused if they do not stand where the colour is expected.
TEST(Fields, colourOutOfPlaceIsRefused)
{
  for (const bool inPlace : {true, false})
  {
    // Group 90 is found in both orders, so the number is 1 each time. Groups 62 and 420 are
    // accepted only where reading has got to, and otherwise the colour stays as it was.
    VxDbDxfTextReader reader(nullptr, inPlace ? "90\n1\n62\n3\n420\n255\n" : "62\n3\n420\n255\n90\n1\n", 33, 427);
    const auto fields = VxDbFields::reader(&reader);
    Int32 number = 0;
    VxCmColor color;
    fields->required(90, number);
    fields->value(62, color);
    EXPECT_EQ(number, 1);
    EXPECT_EQ(reader.filerStatus(), inPlace ? Velt::Ok : Velt::MissingGroup);
    EXPECT_EQ(color.isByColor(), inPlace);
  }
}

TEST(Fields, missingClassLeavesLists)
{
  VxArray<double> numbers;
  numbers.append(4);
  VxDbDxfTextReader reader(nullptr, "100\nOther\n90\n3\n", 33, 427);
  const auto fields = VxDbFields::reader(&reader);
  fields->beginClass(L"Plate");
  // The 90 belongs to "Other" and must not be taken as the count of this list. A missing class is
  // no error in itself, so the status stays Ok and the 4 remains.
  fields->list(90, 40, numbers);
  EXPECT_EQ(reader.filerStatus(), Velt::Ok);
  ASSERT_EQ(numbers.length(), 1);
  EXPECT_EQ(numbers[0], 4);
}
}   // namespace
