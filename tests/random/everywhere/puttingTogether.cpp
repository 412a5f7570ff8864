// Solids that are enclosed by sheets, extruded along paths or made from meshes, and fillets between sheets. The results are
// compared with volumes and areas that are known beforehand.
#include "stage.h"

#include "dbPolyline.h"
#include "kernel/gatewayTopology.h"
#include "kernel/kelOwner.h"
#include "mesh/dbSubDMesh.h"
#include "surfaces/nurbs/dbNurbSurface.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/profiles/db3dProfile.h"
#include "surfaces/sweeps/dbExtrudedSurface.h"

#include <array>
#include <cmath>
#include <map>

namespace {

const VxGeVector3d up = VxGeVector3d::kZAxis;

using Sheets = std::vector<std::unique_ptr<VxDbEntity>>;

void enclose(Stage& on, const Sheets& sheets, double volume, bool isLeast = false)
{
  VxArray<VxDbEntity*> limits;
  for (const auto& sheet : sheets)
    limits.append(sheet.get());
  VxDb3dSolid solid;
  if (on.attempt({}, [&] { return solid.createSculptedSolid(limits, VxArray<int>()); }))
    return;
  on.keep(&solid);
  on.expect("enclosed volume", isLeast ? std::min(on.volumeOf(solid), volume) : on.volumeOf(solid), volume);
}

// True if the solid has cavities. A solid that is made from its faces may fill them, and then has a larger volume.
bool hasHollows(const VxDb3dSolid& solid)
{
  const KelOwner<BODY> body(solid.KELBodyCopy());
  VxDbKel::BodyInfo info;
  return VxDbKel::getBodyInfo(body.get(), info) && info.shells > info.lumps;
}

// Makes a solid from copies of all faces of another one. It must have the same volume, or a larger one if there are cavities.
void encloseByFaces(Stage& on)
{
  const auto solid = on.solid();
  Sheets sheets;
  for (const auto& part : on.allParts(*solid, VxDb::kFaceSubentType))
  {
    VxDbEntity* sheet = nullptr;
    on.attempt({solid.get()}, [&] { return solid->copyFace(part.second, sheet); });
    sheets.emplace_back(sheet);
  }
  if (!on.status())
    enclose(on, sheets, on.volumeOf(*solid), hasHollows(*solid));
}

// Returns a square sheet in the xy plane of `where`, which reaches beyond the space that it bounds.
std::unique_ptr<VxDbEntity> wideFloor(Stage& on, const VxGeMatrix3d& where, double reach)
{
  VxDb3dPolyline square(VxDb::kSimplePoly,
                        pointsOf({{-reach, -reach, 0}, {reach, -reach, 0}, {reach, reach, 0}, {-reach, reach, 0}}),
                        true);
  square.transformBy(on.place() * where);
  VxDbSurface* made = nullptr;
  on.attempt({}, [&] { return VxDbSurface::createFrom(&square, made); });
  return std::unique_ptr<VxDbEntity>(made);
}

std::unique_ptr<VxDbEntity> uprightTube(Stage& on, double radius, double below, double above)
{
  VxDbCircle circle(VxGePoint3d() - up * below, up, radius);
  circle.transformBy(on.place());
  VxDb3dProfile profile(&circle);
  VxDbSweepOptions options;
  VxDbExtrudedSurface* wall = nullptr;
  on.attempt(
    {}, [&] { return VxDbSurface::createExtrudedSurface(&profile, on.along(up * (below + above)), options, wall); });
  return std::unique_ptr<VxDbEntity>(wall);
}

// Encloses a block or a cylinder by sheets that cross each other: floor and ceiling, and either four planar walls or a cylindrical
// one.
void encloseByWalls(Stage& on)
{
  const double length = on.number(2, 8), width = on.number(2, 8), height = on.number(2, 8), beyond = on.number(0, 3);
  const bool isRound = on.pick(2);
  on.say("%s %g %g %g, %g beyond", isRound ? "round" : "upright", length, width, height, beyond);
  const double reach = std::max({length, width, height}) / 2 + beyond;
  Sheets sheets;
  for (const double side : {-0.5, 0.5})
    sheets.push_back(wideFloor(on, VxGeMatrix3d::translation(up * (side * height)), reach));
  if (isRound)
  {
    const double radius = length / 2;
    sheets.push_back(uprightTube(on, radius, height / 2 + beyond, height / 2 + beyond));
    return enclose(on, sheets, M_PI * radius * radius * height);
  }
  for (const double side : {-0.5, 0.5})
  {
    sheets.push_back(wideFloor(on,
                               VxGeMatrix3d::translation(VxGeVector3d::kXAxis * (side * length)) *
                                 VxGeMatrix3d::rotation(M_PI_2, VxGeVector3d::kYAxis),
                               reach));
    sheets.push_back(wideFloor(on,
                               VxGeMatrix3d::translation(VxGeVector3d::kYAxis * (side * width)) *
                                 VxGeMatrix3d::rotation(M_PI_2, VxGeVector3d::kXAxis),
                               reach));
  }
  enclose(on, sheets, length * width * height);
}

}   // namespace

void sculpt(Stage& on)
{
  on.pick(2) ? encloseByWalls(on) : encloseByFaces(on);
}

// Converts a solid into a surface and back, and into spline surfaces, which must enclose the same volume.
void convert(Stage& on)
{
  const auto solid = on.solid();
  const double volume = on.volumeOf(*solid), area = on.areaOf(*solid);
  VxDbSurface* made = nullptr;
  if (on.attempt({solid.get()}, [&] { return VxDbSurface::createFrom(solid.get(), made); }))
    return;
  const std::unique_ptr<VxDbSurface> skin(made);
  on.keep(skin.get());
  on.expect("area of the skin", on.results().area, area);
  VxDb3dSolid again;
  if (on.attempt({skin.get()}, [&] { return again.createFrom(skin.get()); }))
    return on.complain("refused");
  on.keep(&again);
  on.expect("volume within the skin", on.volumeOf(again), volume);
  VxArray<VxDbNurbSurface*> splines;
  if (on.attempt({skin.get()}, [&] { return skin->convertToNurbSurface(splines); }))
    return on.complain("refused");
  Sheets sheets;
  double sum = 0;
  for (VxDbNurbSurface* const spline : splines)
  {
    sheets.emplace_back(spline);
    sum += on.areaOf(*spline);
  }
  on.expect("area of the splines", sum, area);
  enclose(on, sheets, volume, hasHollows(*solid));
  if (on.status())
    on.complain("refused");
}

void alongPath(Stage& on)
{
  const bool isFace = on.pick(2);
  if (!isFace)
  {
    const auto region = on.region();
    const auto path = on.path();
    const double taper = on.pick(3) * 0.02;
    on.say("taper %g", taper);
    VxDb3dSolid solid;
    if (!on.attempt({region.get()}, [&] { return solid.extrudeAlongPath(region.get(), path.get(), taper); }))
      on.keep(&solid);
    return;
  }
  const auto solid = on.solid();
  const Parts faces = on.faces(*solid, 1);
  const VxDbObjectId id = on.post(on.path());
  const VxDbObjectPointer<VxDbCurve> path(id);
  if (!on.attempt({solid.get()}, [&] { return solid->extrudeFacesAlongPath(faces, path.object()); }))
    on.keep(solid.get());
}

namespace {

// Returns a planar sheet that contains the y axis and extends from it by different lengths to both sides.
std::unique_ptr<VxDbEntity> sheetAtAxis(Stage& on, const VxGeVector3d& way, double behind, double ahead, double length)
{
  const VxGeVector3d along = VxGeVector3d::kYAxis * length;
  const VxGePoint3d start = VxGePoint3d() - way * behind, end = VxGePoint3d() + way * ahead;
  VxDb3dPolyline border(VxDb::kSimplePoly, pointsOf({start, end, end + along, start + along}), true);
  border.transformBy(on.place());
  VxDbSurface* made = nullptr;
  on.attempt({}, [&] { return VxDbSurface::createFrom(&border, made); });
  return std::unique_ptr<VxDbEntity>(made);
}

struct Rounding
{
  double radius;
  VxGePoint3d firstPick, secondPick;
  // The expected areas of the fillet, and of both sheets after they were trimmed.
  double area, firstLeft, secondLeft;
};

void round(Stage& on, std::unique_ptr<VxDbEntity> one, std::unique_ptr<VxDbEntity> other, const Rounding& rounding)
{
  const bool isTrimmed = on.pick(2);
  on.say("radius %g%s", rounding.radius, isTrimmed ? ", trimmed" : "");
  if (on.status())
    return;
  const double areas[] = {on.areaOf(*one), on.areaOf(*other)};
  const VxDbObjectId first = on.post(std::move(one)), second = on.post(std::move(other));
  VxDbObjectId fillet;
  if (on.attempt({}, [&] {
        return VxDbSurface::createFilletSurface(
          first, on.at(rounding.firstPick), second, on.at(rounding.secondPick), on.length(rounding.radius),
          isTrimmed ? VxDb::kTrimBoth : VxDb::kTrimNone, VxGeVector3d(), false, fillet);
      }))
    return on.complain("not rounded");
  const auto add = [&](const char* what, const VxDbObjectId& id, double area) {
    const double before = on.results().area;
    on.keep(id);
    on.expect(what, on.results().area - before, area);
  };
  add("area of the rounding", fillet, rounding.area);
  add("area of the first sheet", first, isTrimmed ? rounding.firstLeft : areas[0]);
  add("area of the second sheet", second, isTrimmed ? rounding.secondLeft : areas[1]);
}

// Returns by how much the volume of a mesh depends on the diagonals along which its non-planar faces are folded.
double volumeWithinFolds(const VxDbSubDMesh& mesh)
{
  VxArray<VxGePoint3d> points;
  VxArray<int> faces;
  mesh.getSubDividedVertices(points);
  mesh.getSubDividedFaceArray(faces);
  double sum = 0;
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

// Extrapolates the volumes of finer and finer meshes to that of the smooth surface. Each subdivision leaves a quarter of the error.
double smoothVolumeOf(const VxDbSubDMesh& mesh)
{
  VxDbSubDMesh finer;
  finer.copyFrom(&mesh);
  int level = 0;
  finer.subdLevel(level);
  double volumes[2] = {};
  for (; level < 4; ++level)
  {
    finer.subdDivideUp();
    volumes[0] = volumes[1];
    finer.computeVolume(volumes[1]);
  }
  return volumes[1] + (volumes[1] - volumes[0]) / 3;
}

}   // namespace

// Makes a fillet between two sheets that meet or cross at any angle, or between a tube and a floor.
void roundSheets(Stage& on)
{
  const bool isTube = on.pick(2);
  const double radius = on.number(0.5, 2), reach = on.number(8, 12), beyond = on.number(0, 3, 1);
  if (isTube)
  {
    const double tube = on.number(3, 5.5);   // small enough for the fillet to fit on the floor
    const bool isInside = on.pick(2);
    on.say("tube of %g on a floor, %g beyond, %s", tube, beyond, isInside ? "inside" : "outside");
    const double side = isInside ? -1 : 1, foot = tube + side * radius;
    const double floor = 4 * reach * reach, cut = M_PI * foot * foot;
    return round(on, wideFloor(on, VxGeMatrix3d(), reach), uprightTube(on, tube, beyond, reach),
                 {radius,
                  {isInside ? 0.1 : reach - 0.1, 0, 0},
                  {tube, 0, reach - 1},
                  2 * M_PI * radius * (foot * M_PI_2 - side * radius),
                  isInside ? cut : floor - cut,
                  2 * M_PI * tube * (reach - radius)});
  }
  const double angle = (30 + 15 * on.pick(9)) * M_PI / 180, length = on.number(2, 10);
  on.say("corner of %g, %g long, %g beyond", angle, length, beyond);
  const VxGeVector3d way(std::cos(angle), 0, std::sin(angle));
  const double start = radius / std::tan(angle / 2);
  round(on, sheetAtAxis(on, VxGeVector3d::kXAxis, beyond, reach, length), sheetAtAxis(on, way, beyond, reach, length),
        {radius,
         {reach - 0.1, length / 2, 0},
         VxGePoint3d(0, length / 2, 0) + way * (reach - 0.1),
         radius * (M_PI - angle) * length,
         (reach - start) * length,
         (reach - start) * length});
}

// Edits a mesh at random, and compares the solids that are made from it with its volume and area.
void modelMesh(Stage& on)
{
  const double width = on.number(4, 10, 1), height = on.number(4, 10, 1);
  enum { block, column, cone, ball, pyramid, kinds };
  constexpr const char* names[] = {"block", "column", "cone", "ball", "pyramid"};
  const int kind = on.pick(kinds), level = on.pick(2);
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
  // Choose a part by its position and not by its number: mirroring reverses the vertices of a face, and with them the order of the
  // faces into which it is refined.
  const auto any = [&](unsigned type) {
    VxArray<VxDbFullSubentPath> all, corners;
    mesh.getSubentPath(-1, type, all);
    std::map<std::array<double, 3>, VxDbFullSubentPath> sorted;
    for (const VxDbFullSubentPath& path : all)
    {
      VxGeVector3d sum;
      mesh.getAdjacentSubentPath(path, VxDb::kVertexSubentType, corners);
      for (const VxDbFullSubentPath& corner : corners)
      {
        VxGePoint3d point;
        mesh.getVertexAt(corner.subentId(), point);
        sum += on.place().inverse() * point - VxGePoint3d();
      }
      const auto rounded = [&](double value) { return std::round(value / corners.length() * 1e3); };
      sorted.emplace(std::array{rounded(sum.z), rounded(sum.x), rounded(sum.y)}, path);
    }
    return listOf({std::next(sorted.begin(), on.pick(int(sorted.size())))->second});
  };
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
  if (on.status() || on.attempt({}, [&] { return mesh.computeVolume(volume); }) ||
      on.attempt({}, [&] { return mesh.computeSurfaceArea(area); }))
    return;
  VxDb3dSolid* made = nullptr;
  const bool optimise = on.pick(2);
  if (on.attempt({}, [&] { return mesh.convertToSolid(false, optimise, made); }))
    return;
  const std::unique_ptr<VxDb3dSolid> solid(made);
  on.keep(solid.get());
  const double size = on.length(1), folds = volumeWithinFolds(mesh);
  if (std::abs(on.results().volume * size * size * size - volume) > folds + kShare * volume)
    on.complain("the solid has another volume");
  if (on.results().area * size * size > area * (1 + kShare))   // the solid is folded along the diagonals with less area
    on.complain("the solid has more area");
  if (!mesh.convertToSolid(true, optimise, made))
    on.expect("volume of the smooth solid", on.volumeOf(*std::unique_ptr<VxDb3dSolid>(made)),
              smoothVolumeOf(mesh) / std::pow(size, 3), 3e-3);
}
