// The client that ./run starts. It shows a flange with its section and a spring; a solid that is made, measured, hollowed, saved,
// read into a fresh drawing and changed there; a solid that is rebuilt from its history and cut open; a surface that follows its
// curves; and a helix.
#include "check.h"
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbOpen.h"
#include "dbUndo.h"
#include "kelTopo.h"
#include "showHelix.h"
#include "showHistory.h"
#include "showPart.h"
#include "showSurfaces.h"
#include "solid/db3dSolid.h"
#include "solidFacts.h"
#include "vxFile.h"
#include "vxText.h"

#include <filesystem>
#include <stdexcept>
#include <vector>

namespace {

constexpr const wchar_t* kFolder = L"out";
constexpr const wchar_t* kDrawingFile = L"out/part.dwg";
constexpr const wchar_t* kTextFile = L"out/part.dxf";
constexpr const wchar_t* kPrintFile = L"out/part.stl";

VxDbObjectId drawPart(VxDbDatabase& drawing)
{
  auto* solid = new VxDb3dSolid;
  check(solid->createBox(40, 30, 20));
  check(vxdbPostToDb(solid, &drawing));
  tell(L"A box of 40 x 30 x 20", *solid);
  // The faces that a subtraction makes keep the colours of the solids that were subtracted.
  VxDb3dSolid drill, cutter;
  check(drill.createFrustum(40, 7, 7, 7));
  check(drill.transformBy(VxGeMatrix3d::translation({-7, 0, 0})));
  check(drill.setColorIndex(1));
  check(cutter.createBox(14, 40, 10));
  check(cutter.transformBy(VxGeMatrix3d::translation({15, 0, 7})));
  check(cutter.setColorIndex(3));
  for (VxDb3dSolid* tool : {&drill, &cutter})
    check(solid->booleanOper(VxDb::kBoolSubtract, tool));
  tell(L"  after two solids were subtracted", *solid);
  check(solid->stlOut(kPrintFile, false, 0.1));
  const VxDbObjectId id = solid->objectId();
  check(solid->close());
  return id;
}

// Hollows a copy of the part with walls 2 thick, open at every face that points upwards: the top and the step.
void hollow(const VxDbObjectId& part)
{
  VxDb3dSolid solid;
  check(solid.copyFrom(VxDbObjectPointer<VxDb3dSolid>(part).object()));
  std::vector<VxDbSubentId> faces;
  for (const auto& face : VxModeler::Topo::VxKelBody(solid.getLockedKELBody()).getFaces())
    if (VxGeVector3d normal; face.isPlanar(nullptr, &normal) && normal.isEqualTo({0, 0, 1}))
      faces.push_back(solid.internalSubentId(face.entity()));
  solid.unlockKELBody();
  VxArray<VxDbSubentId*> open;
  for (VxDbSubentId& face : faces)
    open.append(&face);
  check(solid.shellBody(open, -2));
  tell(L"  hollowed, open at the top", solid);
}

void changePart(VxDbDatabase& drawing, const VxDbObjectId& original)
{
  VxDbObjectId id;
  check(drawing.getVxDbObjectId(id, false, original.handle()));
  VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
  check(solid.status());
  tell(L"  saved, and read into another drawing", *solid);
  check(solid->createFrustum(50, 15, 15, 5));
  check(solid->transformBy(VxGeMatrix3d::translation({100, 0, 25})));
  tell(L"  replaced there by a cone", *solid);
  check(solid.close());
  check(vxdbUndo(&drawing));
  check(solid.open(id));
  tell(L"  after undo", *solid);
}

void show()
{
  std::error_code error;
  PAL::FileSystem::create_directory(vxPath(kFolder), error);
  PictureSheet sheet(1200, 900);
  VxDbDatabase drawing;
  showPart(sheet, {0, 0, 720, 620}, {720, 300, 480, 320}, {720, 0, 480, 300});
  const VxDbObjectId part = drawPart(drawing);
  hollow(part);
  check(sheet.add(drawing, VxGiViewport::along({2, -3, 2}, {0, 0, 1}), {0, 620, 300, 280}));
  check(drawing.saveDrawing(kDrawingFile));
  check(drawing.saveDxf(kTextFile));
  VxDbDatabase fresh(false);
  check(fresh.readDrawing(kDrawingFile));
  changePart(fresh, part);
  aprintf(L"  The drawing is in %s and %s, the part for 3D printing in %s.\n", kDrawingFile, kTextFile, kPrintFile);
  showHistory(sheet, {300, 620, 300, 280});
  showSurfaces(sheet, {600, 620, 300, 280});
  showHelix(sheet, {900, 620, 300, 280});
  if (!sheet.save("out/show.png"))
    throw std::runtime_error("out/show.png cannot be written");
  aprintf(L"The picture out/show.png shows all parts.\n");
}

}   // namespace

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  show();
  return 0;
}
