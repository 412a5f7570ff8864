// meshEdit.h
//
// A mesh during an edit: a copy in lists that are easy to change. `finish` replaces the mesh by the result, or refuses
// the result and leaves the mesh unchanged.
//
// An edit must set the origin of each new face. If edges are moved, split or removed, it must update the list of edges
// as well, because creases and the order of edges are taken from there. Everything else is derived.
#pragma once

#include "meshData.h"
#include "sdPolygonMesh.h"

class SdMeshEdit
{
public:
  static constexpr int kNoOrigin = -1;

  struct Face
  {
    std::vector<int> loop;   // the vertices; empty if the face is to be removed
    int origin = kNoOrigin;
  };
  struct Edge
  {
    int first = 0;
    int second = 0;
    double crease = SdCrease::none;
  };

  explicit SdMeshEdit(ZqSdPolygonMesh& mesh);

  VxArray<VxGePoint3d> points;
  std::vector<Face> faces;
  std::vector<Edge> edges;   // `finish` ignores edges that no face has any more, and adds missing ones

  // Inserts a new vertex into the edge and all of its faces, and returns it. Both halves keep the crease.
  int splitEdge(int edge, const VxGePoint3d& point);
  // Merges the vertices into one at the point. Faces that have fewer than three corners left are removed.
  void weld(const std::vector<int>& vertices, const VxGePoint3d& point);

  // InvalidInput if no face is left, or if the result has more defects than the mesh had before: edges with more than
  // two faces, or with two faces of opposite orientation; faces that have a vertex twice; pairs of faces that enclose
  // nothing.
  Velt::ErrorStatus finish();

private:
  ZqSdPolygonMesh& m_mesh;
};
