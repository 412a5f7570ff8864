// Bodies saved and restored through the loaded library.
#include "kernelClient.h"

#include "dbColor.h"
#include "kelSave.h"

using namespace VxModeler;
using kelclient::BodyPtr;

// Writes a body to a string in memory and reads it back through callbacks, then compares the shape
// and the colours of two faces.
TEST(KernelSaving, BodiesComeBackWithTheirColours)
{
  const BodyPtr body = kelclient::box(3, 4, 5);
  VxArray<FACE*> faces;
  ASSERT_EQ(Query::getAllFaces(body.get(), faces, false), Velt::Ok);
  const VxCmColor red(VxCmEntityColor(255, 0, 0));
  ASSERT_EQ(VxDbKel::setColor(faces[3], red), Velt::Ok);

  std::string stream;
  ENTITY* const entities[] = {body.get()};
  ASSERT_TRUE(Base::saveEntities(
    entities, 1,
    [&](const void* bytes, int count) {
      stream.append(static_cast<const char*>(bytes), size_t(count));
      return Velt::Ok;
    },
    L"Tests", 1, 223, 0));

  // Each call of the reader asks for the next `count` bytes, so the position must persist between
  // calls. It advances by what was really copied and thus never passes the end.
  size_t at = 0;
  const Base::RestoreData source(
    [&](void* buffer, int count) {
      at += stream.copy(static_cast<char*>(buffer), size_t(count), at);
      return Velt::Ok;
    },
    {}, {});
  std::vector<ENTITY*> restored;
  int error = 0, version = 0;
  ASSERT_TRUE(Base::restoreEntities(source, restored, &version, error, 0));
  // The version 223 and 0 given on saving comes back as one number, 223 * 10 + 0.
  EXPECT_EQ(version, 2230);
  ASSERT_EQ(restored.size(), 1u);
  const BodyPtr copy(static_cast<BODY*>(restored[0]));
  EXPECT_TRUE(VxApp::areIdenticalBodies(body.get(), copy.get()));
  VxCmColor color;
  ASSERT_EQ(VxDbKel::getColor(Topo::VxKelBody(copy.get()).getFaceAt(3).entity(), color), Velt::Ok);
  EXPECT_EQ(color, red);
  // The neighbouring face had no colour, so the red must not have spread to it.
  EXPECT_EQ(VxDbKel::getColor(Topo::VxKelBody(copy.get()).getFaceAt(2).entity(), color), Velt::NoMapper);
}
