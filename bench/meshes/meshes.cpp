// Time to make bodies from meshes: from smooth ones, also with four times as many faces and as solids instead of
// surfaces, and from faceted ones, relative to the kernel's work alone. Runs in the host: host bench_meshes.so
#include "../limits.h"
#include "../timing.h"
#include "kelBase.h"
#include "kelSolid.h"
#include "kernel/kernelRuntime.h"
#include "mesh/dbSubDMesh.h"
#include "solid/db3dSolid.h"
#include "surfaces/dbSurface.h"

#include <algorithm>
#include <memory>

namespace {

// Returns the shortest time of several rounds. Each round gets a new mesh, because a mesh remembers what it has
// computed.
template<class Work>
double shortestFor(int cells, Work work)
{
  double best = 1e9;
  for (int round = 0; round < 3; ++round)
  {
    VxDbSubDMesh mesh;
    mesh.setBox(10, 10, 10, cells, cells, cells, 0);
    best = std::min(best, milliseconds([&] { work(mesh); }));
  }
  return best;
}

double toSurface(int cells, bool smooth)
{
  return shortestFor(cells, [&](VxDbSubDMesh& mesh) {
    VxDbSurface* surface = nullptr;
    mesh.convertToSurface(smooth, false, surface);
    delete surface;
  });
}

double toSmoothSolid(int cells)
{
  return shortestFor(cells, [&](VxDbSubDMesh& mesh) {
    VxDb3dSolid* solid = nullptr;
    mesh.convertToSolid(true, false, solid);
    delete solid;
  });
}

double kernelAlone(int cells)
{
  return shortestFor(cells, [](VxDbSubDMesh& mesh) {
    VxModeler::IndexMesh faces;
    mesh.getVertices(faces.points);
    mesh.getFaceArray(faces.faceList);
    for (int at = 0; at < faces.faceList.length(); at += faces.faceList[at] + 1)
      faces.faceStarts.append(at);
    BODY* body = nullptr;
    VxArray<FACE*> made;
    VxModeler::VxApp::bodyFromMesh(faces, body, made);
    VxModeler::Base::deleteEntity(body);
  });
}

}   // namespace

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  modelerStart();
  expectAtMost(6, "smooth, four times as many faces", toSurface(14, true) / toSurface(7, true));
  expectAtMost(3, "smooth, as a solid instead of a surface", toSmoothSolid(14) / toSurface(14, true));
  expectAtMost(3, "faceted, against the kernel alone", toSurface(24, false) / kernelAlone(24));
  return brokenLimits;
}
