// A soft form: shapes a handle as a smooth mesh, converts it to a solid, sets it on a blade, and exports both for 3D printing.
#include "check.h"
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbServices.h"
#include "mesh/dbSubDMesh.h"
#include "parts.h"
#include "pictureSheet.h"
#include "solid/db3dSolid.h"

#include <cmath>
#include <cstdio>

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  VxDbDatabase drawing;
  (*VxDbHostApplicationServices::getRefPtr())->setWorkingDatabase(&drawing);

  // The plain mesh has few faces. It is narrowed where the fingers lie; what is drawn is the smooth mesh at level 3.
  auto* const mesh = new VxDbSubDMesh;
  check(vxdbPostToDb(mesh, &drawing));
  check(mesh->setBox(100, 30, 24, 6, 2, 2, 3));
  int count = 0;
  check(mesh->numOfVertices(count));
  for (int i = 0; i < count; ++i)
  {
    VxGePoint3d point;
    check(mesh->getVertexAt(i, point));
    const double width = 0.9 + 0.2 * std::cos(point.x * 2 * M_PI / 50);
    check(mesh->setVertexAt(i, {point.x, point.y * width, point.z * width}));
  }

  VxDb3dSolid* handle = nullptr;
  check(mesh->convertToSolid(true, true, handle));
  check(mesh->transformBy(VxGeMatrix3d::translation({0, 60, 0})));
  check(mesh->close());
  check(vxdbPostToDb(handle, &drawing));
  VxDb3dSolid blade;
  check(blade.createBox(90, 16, 3));
  check(blade.transformBy(VxGeMatrix3d::translation({90, 0, 0})));
  check(handle->booleanOper(VxDb::kBoolUnite, &blade));
  check(handle->setSubentColor(faceAt(*handle, {100, 0, 1.5}), VxCmColor::fromIndex(1)));
  double area = 0;
  check(handle->getArea(area));
  std::printf("area %.1f\n", area);
  check(handle->stlOut(L"mesh.stl", false, 0.1));
  check(handle->close());

  PictureSheet picture(1200, 700);
  check(picture.add(drawing, VxGiViewport::along({1, -2, 2}, {0, 0, 1}), {0, 0, 1200, 700}));
  return !picture.save("mesh.png");
}
