// Time to smooth a large mesh after one vertex has moved, relative to making it anew from the same faces, and to smooth
// it by one more level.
#include "limits.h"
#include "timing.h"

#include <algorithm>
#include <memory>

#include "sdSubDMesh.h"

int main()
{
  ZqSdPolygonMesh shape;
  shape.setMeshBox(40, 40, 40, VxGeMatrix3d());   // 9,600 faces, 614,400 at level 3
  double anew = 1e9, moved = 1e9, coarser = 1e9;
  for (int round = 0; round < 10; ++round)   // in turns, so that a busy machine slows all
  {
    ZqSdPolygonMesh mesh;
    const std::unique_ptr<ZqSdSubDMesh> smooth(ZqSdCreateSubDMesh(1));
    unsigned repairs = 0;
    anew = std::min(anew, milliseconds([&] {
                      mesh.setMeshValidate(shape.vertices(), shape.faceList(), repairs);
                      smooth->subdivide(mesh, 3);
                    }));
    moved = std::min(moved, milliseconds([&] {
                       mesh.vertices()[0].x -= 0.1;
                       smooth->subdivide(mesh, 3);
                     }));
    const std::unique_ptr<ZqSdSubDMesh> other(ZqSdCreateSubDMesh(1));
    coarser = std::min(coarser, milliseconds([&] { other->subdivide(mesh, 2); }));
  }
  expectAtMost(0.5, "moved vertex against a new mesh", moved / anew);
  expectAtMost(6, "one more level", anew / coarser);
  return brokenLimits;
}
