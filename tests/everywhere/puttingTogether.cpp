// Solids put together from sheets, grown along paths, and made of meshes, against the volume that is known beforehand.
#include "stage.h"

#include "dbPolyline.h"
#include "mesh/dbSubDMesh.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/profiles/db3dProfile.h"
#include "surfaces/sweeps/dbExtrudedSurface.h"

#include <cmath>

namespace {

const VxGeVector3d up = VxGeVector3d::kZAxis;

using Sheets = std::vector<std::unique_ptr<VxDbEntity>>;

// Gathers the sheets as limits and compares the volume of the solid between them with the expected
// one. An attempt that reports an error ends it here, so the comparison is made only for a solid
// that came into being.
void enclose(Stage& on, const Sheets& sheets, double volume)
{
  // The array holds bare pointers. The sheets still belong to the caller's vector, which has to
  // outlive the call.
  VxArray<VxDbEntity*> limits;
  for (const auto& sheet : sheets)
    limits.append(sheet.get());
  VxDb3dSolid solid;
  if (on.attempt({}, [&] { return solid.createSculptedSolid(limits, VxArray<int>()); }))
    return;
  // The solid is handed over before the results are read, since the volume below is that of what
  // was kept.
  on.keep(&solid);
  on.expect("enclosed volume", on.results().volume, volume);
}

// All faces of a solid enclose it again.
void encloseByFaces(Stage& on)
{
  const auto solid = on.solid();
  Sheets sheets;
  for (const auto& part : on.allParts(*solid, VxDb::kFaceSubentType))
  {
    VxDbEntity* sheet = nullptr;
    // After a failed copy the pointer is still null and goes into the list as such. The check of
    // the status below keeps such a list from being used.
    on.attempt({solid.get()}, [&] { return solid->copyFace(part.second, sheet); });
    sheets.emplace_back(sheet);
  }
  if (!on.status())
    enclose(on, sheets, on.volumeOf(*solid));
}

// A square that reaches beyond what it limits, across its own z axis.
std::unique_ptr<VxDbEntity> wideFloor(Stage& on, const VxGeMatrix3d& where, double reach)
{
  VxDb3dPolyline square(VxDb::kSimplePoly,
                        pointsOf({{-reach, -reach, 0}, {reach, -reach, 0}, {reach, reach, 0}, {-reach, reach, 0}}), true);
  // The right factor works first: the square is put where it limits the solid, and only then does
  // everything go to the place of the stage.
  square.transformBy(on.place() * where);
  VxDbSurface* made = nullptr;
  on.attempt({}, [&] { return VxDbSurface::createFrom(&square, made); });
  return std::unique_ptr<VxDbEntity>(made);
}

// Sheets that cross each other: floor and ceiling, and either four walls or one round one.
void encloseByWalls(Stage& on)
{
  const double length = on.number(2, 8), width = on.number(2, 8), height = on.number(2, 8), beyond = on.number(0, 3);
  const bool isRound = on.pick(2);
  on.say("%s %g %g %g, %g beyond", isRound ? "round" : "upright", length, width, height, beyond);
  // Half of the largest measure, and then some. With 4, 6, 8 and 1 beyond, the reach is 5 and each
  // square is 10 wide, so every pair of neighbouring sheets meets.
  const double reach = std::max({length, width, height}) / 2 + beyond;
  Sheets sheets;
  for (const double side : {-0.5, 0.5})
    sheets.push_back(wideFloor(on, VxGeMatrix3d::translation(up * (side * height)), reach));
  if (isRound)
  {
    // The round solid takes only its diameter from the length. The width has no influence on the
    // volume, only on how far floor and ceiling reach.
    const double radius = length / 2;
    // The wall begins as far below the floor as it ends above the ceiling. With a height of 4 and
    // 1 beyond it goes from -3 to 3, while the floor is at -2 and the ceiling at 2.
    VxDbCircle circle(VxGePoint3d() - up * (height / 2 + beyond), up, radius);
    circle.transformBy(on.place());
    VxDb3dProfile profile(&circle);
    VxDbSweepOptions options;
    VxDbExtrudedSurface* wall = nullptr;
    on.attempt({}, [&] {
      return VxDbSurface::createExtrudedSurface(&profile, on.along(up * (height + 2 * beyond)), options, wall);
    });
    sheets.emplace_back(wall);
    // What stands out beyond floor and ceiling does not count, hence the plain height.
    return enclose(on, sheets, M_PI * radius * radius * height);
  }
  for (const double side : {-0.5, 0.5})
  {
    // The square is turned upright about the origin first and then shifted. The other way round,
    // the shift along x would be turned too and end up along z.
    sheets.push_back(wideFloor(on, VxGeMatrix3d::translation(VxGeVector3d::kXAxis * (side * length)) *
                                     VxGeMatrix3d::rotation(M_PI_2, VxGeVector3d::kYAxis), reach));
    sheets.push_back(wideFloor(on, VxGeMatrix3d::translation(VxGeVector3d::kYAxis * (side * width)) *
                                     VxGeMatrix3d::rotation(M_PI_2, VxGeVector3d::kXAxis), reach));
  }
  enclose(on, sheets, length * width * height);
}

}   // namespace

void sculpt(Stage& on)
{
  on.pick(2) ? encloseByWalls(on) : encloseByFaces(on);
}

// Grows either a region or one face of a solid along a path. No volume is known beforehand here; a
// result is kept only if the attempt succeeded.
void alongPath(Stage& on)
{
  const bool isFace = on.pick(2);
  if (!isFace)
  {
    const auto region = on.region();
    const auto path = on.path();
    // Gives 0, 0.02 or 0.04.
    const double taper = on.pick(3) * 0.02;
    on.say("taper %g", taper);
    VxDb3dSolid solid;
    if (!on.attempt({region.get()}, [&] { return solid.extrudeAlongPath(region.get(), path.get(), taper); }))
      on.keep(&solid);
    return;
  }
  const auto solid = on.solid();
  const Parts faces = on.faces(*solid, 1);
  // The path for a face is posted to the drawing and opened again by its id, unlike the one for a
  // region, which is passed as it is.
  const VxDbObjectId id = on.post(on.path());
  const VxDbObjectPointer<VxDbCurve> path(id);
  if (!on.attempt({solid.get()}, [&] { return solid->extrudeFacesAlongPath(faces, path.object()); }))
    on.keep(solid.get());
}

namespace {

// By how much the volume of a mesh depends on the diagonals along which its twisted faces are folded.
double volumeWithinFolds(const VxDbSubDMesh& mesh)
{
  // The four corners of a twisted face span a tetrahedron, and folding along one diagonal or the
  // other differs by just its volume. With corners 0 0 0, 1 0 0, 1 1 1 and 0 1 0 that is 1/6; a
  // flat face adds nothing.
  VxArray<VxGePoint3d> points;
  VxArray<int> faces;
  mesh.getSubDividedVertices(points);
  mesh.getSubDividedFaceArray(faces);
  double sum = 0;
  // Each face is told as its number of corners followed by their indices, so the next one begins
  // that number and one further on.
  for (int at = 0; at < faces.length(); at += faces[at] + 1)
    if (faces[at] == 4)
    {
      const VxGePoint3d& corner = points[faces[at + 1]];
      const VxGeVector3d sides[] = {points[faces[at + 2]] - corner, points[faces[at + 3]] - corner,
                                    points[faces[at + 4]] - corner};
      sum += std::abs(sides[0].dotProduct(sides[1].crossProduct(sides[2]))) / 6;
    }
  return sum;
}

}   // namespace

// A mesh that is edited, and the solid made of it.
void modelMesh(Stage& on)
{
  const double width = on.number(4, 10, 1), height = on.number(4, 10, 1);
  // The last name is the number of kinds and must stay last; the texts below follow the same
  // order.
  enum { block, column, cone, ball, pyramid, kinds };
  constexpr const char* names[] = {"block", "column", "cone", "ball", "pyramid"};
  const int kind = on.pick(kinds), level = on.pick(3);
  on.say("%s %g %g, level %d", names[kind], width, height, level);
  VxDbSubDMesh mesh;
  switch (kind)
  {
  case block: mesh.setBox(width, width, height, 2, 3, 2, level); break;
  case column: mesh.setCylinder(width / 2, width / 2, height, 8, 2, 2, level); break;
  case cone: mesh.setCone(width / 2, width / 2, height, 8, 2, 2, 1, level); break;
  case ball: mesh.setSphere(width / 2, 8, 6, level); break;
  case pyramid: mesh.setPyramid(width / 2, height, 2, 2, 2, 5, 1, level); break;
  }
  mesh.transformBy(on.place());
  // The paths are asked for anew at each call, because an edit may have changed which faces and
  // edges there are.
  const auto any = [&](unsigned type) {
    VxArray<VxDbFullSubentPath> all, one;
    mesh.getSubentPath(-1, type, all);
    one.append(all[on.pick(all.length())]);
    return one;
  };
  // Up to three edits, and none after one that failed.
  for (int edits = on.pick(4); edits > 0 && !on.status(); --edits)
  {
    enum { grow, refine, crease, collapse };
    constexpr const char* done[] = {"grown", "refined", "creased", "collapsed"};
    const int edit = on.pick(std::size(done));
    on.say("%s", done[edit]);
    switch (edit)
    {
    case grow: {
      const double by = on.number(0.5, 2), taper = on.pick(2) * 0.1;
      const auto face = any(VxDb::kFaceSubentType);
      on.attempt({}, [&] { return mesh.extrudeFaces(face, on.length(by), VxGeVector3d(), taper); });
      break;
    }
    case refine: {
      const auto face = any(VxDb::kFaceSubentType);
      on.attempt({}, [&] { return mesh.subdRefine(face); });
      break;
    }
    case crease: {
      const auto edge = any(VxDb::kEdgeSubentType);
      // Gives -1, 0 or 1.
      const double levels = on.pick(3) - 1;
      on.attempt({}, [&] { return mesh.setCrease(edge, levels); });
      break;
    }
    case collapse: {
      const auto edge = any(VxDb::kEdgeSubentType);
      on.attempt({}, [&] { return mesh.collapse(edge.first().subentId()); });
      break;
    }
    }
  }
  double volume = 0, area = 0;
  // Volume and area are taken from the edited mesh before it is converted, as what the solid is
  // measured against.
  if (on.status() || on.attempt({}, [&] { return mesh.computeVolume(volume); }) ||
      on.attempt({}, [&] { return mesh.computeSurfaceArea(area); }))
    return;
  VxDb3dSolid* made = nullptr;
  const bool optimise = on.pick(2);
  if (on.attempt({}, [&] { return mesh.convertToSolid(false, optimise, made); }))
    return;
  // Takes ownership only after the conversion succeeded.
  const std::unique_ptr<VxDb3dSolid> solid(made);
  on.keep(solid.get());
  // The results count in units of the stage, the mesh in those of the drawing. If one unit is 10
  // long, a volume of 2 stands for 2000 and an area of 2 for 200.
  const double size = on.length(1), folds = volumeWithinFolds(mesh);
  if (std::abs(on.results().volume * size * size * size - volume) > folds + kShare * volume)
    on.complain("the solid has another volume");
  if (on.results().area * size * size > area * (1 + kShare))   // it is folded along the shorter way
    on.complain("the solid has more area");
}
