// meshEdit.h
//
// One edit under way: a copy of the mesh in lists that are easy to change. `finish` puts the result into order and into
// the mesh's place, or refuses it and leaves the mesh alone.
//
// What an edit has to care for: a new face names the face it is made of, and edges that move, split or vanish do so in
// the list of edges too, since creases and the order of edges come from there. Everything else follows.
#pragma once

#include "meshData.h"
#include "sdPolygonMesh.h"

class SdMeshEdit
{
public:
  static constexpr int noOrigin = -1;

  struct Face
  {
    std::vector<int> loop;   // without corners the face goes
    int origin = noOrigin;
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
  std::vector<Edge> edges;   // those that are in no face any more are passed over, missing ones are added

  // The vertex goes into every face at the edge; both halves keep the crease.
  int splitEdge(int edge, const VxGePoint3d& point);
  // The vertices become one; faces left with two corners go.
  void weld(const std::vector<int>& vertices, const VxGePoint3d& point);

  // InvalidInput when nothing is left, or when the result has more defects than the mesh had: edges with more than two
  // faces, or with two that run the same way; faces that meet themselves; pairs of faces that enclose nothing.
  Velt::ErrorStatus finish();

private:
  ZqSdPolygonMesh& m_mesh;
};
