// Tests of what solids report of themselves: files of triangles, properties and listings.
#include "../modelledSolids.h"

#include "dbCurves.h"
#include "dbHeader.h"
#include "dbServices.h"

#include "opmx/bodyRecord.h"
#include "ownProcess.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/options/dbSweepOptions.h"
#include "vxFile.h"

#include <array>
#include <cmath>
#include <csignal>
#include <cstring>
#include <fstream>
#include <functional>
#include <sstream>
#include <sys/resource.h>

namespace {

using SolidData = DrawnSolids;
using Triangle = std::array<VxGePoint3d, 3>;

// Splits the text at white space and skips every word but "vertex", so the facet normals and the
// solid's name have no effect on the result.
std::vector<Triangle> readAscii(const std::string& text)
{
  std::vector<Triangle> triangles;
  std::istringstream words(text);
  int corner = 0;
  for (std::string word; words >> word;)
    if (word == "vertex")
    {
      // The corner counter wraps after 2, so the fourth vertex starts the second triangle.
      if (corner == 0)
        triangles.emplace_back();
      VxGePoint3d& point = triangles.back()[corner];
      words >> point.x >> point.y >> point.z;
      corner = (corner + 1) % 3;
    }
  return triangles;
}

// Takes the number of triangles from the length of the file, not from the count stored in it:
// after 84 bytes of header and count, each triangle has 50 bytes. The input must have at least 84
// bytes, because the subtraction is unsigned.
std::vector<Triangle> readBinary(const std::string& bytes)
{
  std::vector<Triangle> triangles((bytes.size() - 84) / 50);
  for (size_t i = 0; i < triangles.size(); ++i)
  {
    // Holds the normal in values 0 to 2 and the corners in 3 to 11. The bytes are copied because a
    // record may start at an offset that does not suit a float, such as 134 for the second one.
    float values[12];
    std::memcpy(values, bytes.data() + 84 + 50 * i, sizeof values);
    for (int corner = 0; corner < 3; ++corner)
      triangles[i][corner].set(values[3 + 3 * corner], values[4 + 3 * corner], values[5 + 3 * corner]);
  }
  return triangles;
}

// Adds the signed volumes of the tetrahedra between the origin and each triangle. The sum is the
// enclosed volume only if the mesh is closed and all triangles wind the same way; turned inwards,
// they give a negative result.
double enclosedVolume(const std::vector<Triangle>& triangles)
{
  double volume = 0;
  for (const auto& [a, b, c] : triangles)
    volume += a.asVector().dotProduct(b.asVector().crossProduct(c.asVector())) / 6;
  return volume;
}

}   // namespace

TEST_F(SolidData, MassProperties)
{
  const SolidPtr solid = box(10, 20, 30, {5, 10, 15});
  double volume = 0, moments[3], products[3], principal[3], radii[3];
  VxGePoint3d centroid;
  VxGeVector3d axes[3];
  VxDbExtents extents;
  ASSERT_EQ(solid->getMassProp(volume, centroid, moments, products, principal, axes, radii, extents), 0);
  // The moments and products refer to the origin, the principal moments to the centroid. For X
  // these are 6000 * (20² + 30²) / 3 = 2.6e6 and 6000 * (20² + 30²) / 12 = 650000. The products
  // come in the order XY, YZ, ZX, the first being 6000 * 5 * 10 = 3e5.
  const double expected[][3] = {{2.6e6, 2e6, 1e6}, {3e5, 9e5, 4.5e5}, {650000, 500000, 250000}};
  EXPECT_NEAR(volume, 6000, 1e-6);
  EXPECT_TRUE(centroid.isEqualTo({5, 10, 15}));
  EXPECT_TRUE(extents.maxPoint().isEqualTo({10, 20, 30}));
  for (int i = 0; i < 3; ++i)
  {
    EXPECT_NEAR(moments[i], expected[0][i], 1e-3);
    EXPECT_NEAR(products[i], expected[1][i], 1e-3);
    EXPECT_NEAR(principal[i], expected[2][i], 1e-3);
  }
  // The variables still hold the values of the box, so the zeros expected below must be written by
  // the call on the empty solid.
  EXPECT_EQ(VxDb3dSolid().getMassProp(volume, centroid, moments, products, principal, axes, radii, extents), 0);
  EXPECT_EQ(volume + moments[0] + products[1] + principal[2] + radii[0], 0);
  EXPECT_EQ(axes[1], VxGeVector3d::kYAxis);
  EXPECT_EQ(solid->getMassProp(volume, centroid, moments, products, principal, nullptr, radii, extents),
            Velt::InvalidInput);
}

TEST_F(SolidData, TriangleFilesEncloseTheVolume)
{
  const VxDbDatabase drawing;
  VxDbHostApplicationServices& host = **VxDbHostApplicationServices::getRefPtr();
  const SolidPtr solid = cube(), ball = std::make_unique<VxDb3dSolid>();
  ASSERT_EQ(ball->createSphere(10), 0);
  const VxString name = file("solid.stl"), nowhere = file("no/such/folder.stl");
  // This call must come before a working database is set.
  EXPECT_EQ(solid->stlOut(name.c_str(), false, 0), Velt::NoDatabase);
  host.setWorkingDatabase(const_cast<VxDbDatabase*>(&drawing));
  const auto contents = [&] {
    std::ifstream stream(vxPath(name.c_str()), std::ios::binary);
    return std::string(std::istreambuf_iterator<char>(stream), {});
  };
  EXPECT_EQ(solid->stlOut(name.c_str(), false, 0), 0);
  // A cube has 12 triangles, two for each face: 84 + 12 * 50 = 684.
  EXPECT_EQ(contents().size(), 684u);
  // The tolerance is the sphere's area times the deviation, about 126 and then 12.6 of a volume of
  // 4189, so the finer mesh has to be closer.
  for (const double deviation : {0.1, 0.01})
  {
    // Largest volume between the sphere and a mesh with this deviation.
    const double full = 4000 * pi / 3, layer = 400 * pi * deviation;
    EXPECT_EQ(ball->stlOut(name.c_str(), false, deviation), 0);
    EXPECT_NEAR(enclosedVolume(readBinary(contents())), full, layer);
    EXPECT_EQ(ball->stlOut(name.c_str(), true, deviation), 0);
    EXPECT_NEAR(enclosedVolume(readAscii(contents())), full, layer);
  }
  EXPECT_EQ(solid->stlOut(nowhere.c_str(), true, 0), Velt::CannotOpenFile);
  EXPECT_FALSE(std::filesystem::exists(vxPath(nowhere.c_str())));
  EXPECT_EQ(VxDb3dSolid().stlOut(name.c_str(), true, 1), Velt::NullBody);
  // The drawing is local to this test, so the host must not keep its address.
  host.setWorkingDatabase(nullptr);
}

// If the disk is full after a few bytes of each file, the existing files must stay.
void saveOnAFullDisk()
{
  VxDbDatabase drawing;
  (*VxDbHostApplicationServices::getRefPtr())->setWorkingDatabase(&drawing);
  const std::filesystem::path folder = std::filesystem::temp_directory_path() / ("full." + std::to_string(getpid()));
  std::filesystem::create_directories(folder);
  const VxString triangles = vxFromUtf8((folder / "solid.stl").c_str()), body = vxFromUtf8((folder / "body").c_str());
  VxDb3dSolid solid;
  ASSERT_EQ(solid.createBox(1, 2, 3), 0);
  const auto save = [&] {
    // The body is written first, but the pair returns the status of the triangle file first.
    const Velt::ErrorStatus status = vxdbSaveBodyWithoutCopying(&solid, body.c_str(), true, false, 0);
    return std::pair(solid.stlOut(triangles.c_str(), false, 0.1), status);
  };
  EXPECT_EQ(save(), std::pair(Velt::Ok, Velt::Ok));
  const auto size = std::filesystem::file_size(vxPath(body.c_str()));

  // A different shape is saved the second time, so that the file sizes can show whether the box
  // was overwritten.
  ASSERT_EQ(solid.createSphere(1), 0);
  // By default this signal ends the process; when it is ignored, a write beyond the limit fails
  // with an error instead.
  std::signal(SIGXFSZ, SIG_IGN);
  rlimit usual{};
  getrlimit(RLIMIT_FSIZE, &usual);
  // Only the soft limit drops to 100 bytes, less than the 134 that a single binary triangle needs.
  // The hard limit stays, so that the usual value can be restored.
  const rlimit tight{100, usual.rlim_max};
  setrlimit(RLIMIT_FSIZE, &tight);
  const auto [first, second] = save();
  // The limit applies to every file the process writes, including redirected test output, so it is
  // lifted before the checks.
  setrlimit(RLIMIT_FSIZE, &usual);
  EXPECT_EQ(first, Velt::CannotWriteFile);
  EXPECT_NE(second, 0);
  EXPECT_EQ(std::filesystem::file_size(vxPath(triangles.c_str())), 684u);
  EXPECT_EQ(std::filesystem::file_size(vxPath(body.c_str())), size);
  std::filesystem::remove_all(folder);
}

TEST_F(SolidData, FullDiskLeavesTheFilesThatWereThere)
{
  // The ignored signal and the working database stay changed after the function and belong to the
  // whole process, so they would reach later tests.
  RUN_IN_OWN_PROCESS(saveOnAFullDisk());
}

TEST_F(SolidData, Listing)
{
  // Collects the output of list() in a string. The output function refers to the local text, so it
  // is replaced before the lambda returns.
  const auto listingOf = [](const VxDb3dSolid& solid) {
    std::wstring text;
    vxutSetOutput([&text](const wchar_t* part) { text += part; });
    solid.list();
    vxutSetOutput({});
    return text;
  };
  const auto expectListed = [&](const VxDb3dSolid& solid, const std::vector<const wchar_t*>& parts) {
    const std::wstring text = listingOf(solid);
    for (const wchar_t* expected : parts)
      EXPECT_NE(text.find(expected), std::wstring::npos) << vxToUtf8(text.c_str());
  };
  expectListed(*box(10, 20, 30, {5, 10, 15}),
               {L"History: None", L"Show history: No", L"X = 0.0000", L"X = 10.0000  Y = 20.0000  Z = 30.0000"});

  WorkingDrawing working;
  constexpr int architectural = 4;
  working.drawing.setLunits(architectural);
  // One unit is an inch here: 20 becomes 1'-8" and 30 becomes 2'-6".
  expectListed(*box(10, 20, 30, {5, 10, 15}), {L"3D Solid\n", L"X = 10\"  Y = 1'-8\"  Z = 2'-6\""});
  // The listings below are expected with four decimals again.
  working.drawing.setLunits(2);

  // The extents are only listed if they do not follow from the values of the step.
  VxDb3dSolid drawnOut;
  VxDbCircle disk({}, VxGeVector3d::kZAxis, 2);
  VxDbSweepOptions options;
  ASSERT_EQ(drawnOut.setRecordHistory(true), 0);
  ASSERT_EQ(drawnOut.createExtrudedSolid(&disk, {0, 0, 7}, options), 0);
  expectListed(drawnOut, {L"History: Recorded", L"Height: 7.0000", L"X = 2.0000  Y = 2.0000  Z = 7.0000"});

  const struct
  {
    // Each function builds its shape in a solid that already records its history, since the listed
    // values come from the recorded step.
    std::function<Velt::ErrorStatus(VxDb3dSolid&)> make;
    std::vector<const wchar_t*> parts;
  } shapes[] = {
    {[](VxDb3dSolid& solid) { return solid.createFrustum(10, 3, 3, 1); },
     {L"Shape: Cone", L"Position:  X = 0.0000  Y = 0.0000  Z = -5.0000", L"Base radius: 3.0000",
      L"Top radius: 1.0000"}},
    {[](VxDb3dSolid& solid) { return solid.createPyramid(10, 4, 5, 2); },
     {L"Base to corner: 5.0000", L"Base to edge: 3.5355", L"Top to edge: 1.4142", L"Sides: 4"}},
    {[&](VxDb3dSolid& solid) {
       // The angle of revolution comes before the start angle, both in radians, while the listing
       // shows degrees. The axis at X = 5 stays clear of the disk, which ends at X = 2.
       VxDbRevolveOptions turn;
       return solid.createRevolvedSolid(&disk, {5, 0, 0}, {0, 1, 0}, M_PI, M_PI / 2, turn);
     },
     {L"Shape: Revolution", L"Start angle: 90", L"Angle: 180", L"Axis:  X = 0.0000  Y = 1.0000  Z = 0.0000"}},
  };
  for (const auto& shape : shapes)
  {
    VxDb3dSolid solid;
    ASSERT_EQ(solid.setRecordHistory(true), 0);
    ASSERT_EQ(shape.make(solid), 0);
    expectListed(solid, shape.parts);
  }

  // For a sphere the rotation is not listed, because it is not visible.
  for (const bool isRound : {false, true})
  {
    VxDb3dSolid turned;
    ASSERT_EQ(turned.setRecordHistory(true), 0);
    ASSERT_EQ(isRound ? turned.createSphere(3) : turned.createFrustum(3, 3, 3, 3), 0);
    // A quarter turn about X takes the Z axis to -Y, the direction searched for below. It must be
    // missing for the sphere and present for the cylinder, a frustum with equal radii.
    ASSERT_EQ(turned.transformBy(VxGeMatrix3d::rotation(M_PI_2, VxGeVector3d::kXAxis)), 0);
    EXPECT_EQ(listingOf(turned).find(L"Axis:  X = 0.0000  Y = -1.0000  Z = 0.0000") == std::wstring::npos, isRound);
  }
}
