// meshData.h
//
// Everything that a polygon mesh consists of. An edit builds a second one and puts it in the place of the first.
#pragma once

#include "dbColor.h"
#include "topology.h"

#include <exception>

// Plain bytes for each face, in arrays under ids.
class SdFaceValues
{
public:
  void clear() { m_arrays.clear(); }
  int add(const void* defaultValue, int size, int faceCount);   // the id
  UInt8* at(int id, int face) { return find(id, face) ? m_arrays[id].values.data() + offset(id, face) : nullptr; }
  const UInt8* at(int id, int face) const { return const_cast<SdFaceValues*>(this)->at(id, face); }
  int sizeOf(int id) const { return int(m_arrays[id].defaultValue.size()); }

  // The values for a mesh whose face i was made of face origins[i] of this one; -1 gives the default.
  SdFaceValues carriedTo(const std::vector<int>& origins) const;

private:
  struct Array
  {
    std::vector<UInt8> defaultValue;
    std::vector<UInt8> values;
  };
  bool find(int id, int face) const
  {
    return id >= 0 && id < int(m_arrays.size()) && face >= 0 && offset(id, face) < m_arrays[id].values.size();
  }
  size_t offset(int id, int face) const { return size_t(face) * m_arrays[id].defaultValue.size(); }

  std::vector<Array> m_arrays;
};

struct SdSelection
{
  std::vector<int> faces;
  std::vector<int> edges;
  std::vector<int> vertices;

  std::vector<int>* of(int type)
  {
    return type == kSdFace ? &faces : type == kSdEdge ? &edges : type == kSdVertex ? &vertices : nullptr;
  }
};

struct SdMeshData
{
  VxArray<VxGePoint3d> vertices;
  VxArray<int> faceList;
  SdTopology topology;
  VxArray<double> creases;
  VxArray<VxGeVector3d> normals;

  VxArray<VxGeVector3d> vertexNormals;
  VxArray<VxGePoint3d> vertexTextures;
  VxArray<VxCmEntityColor> vertexColors;

  SdFaceValues faceValues;
  std::vector<int> refinedFrom;   // after a refinement, until setMesh: where the new faces come from
  SdSelection selection;
  VxArray<int> affectedFaces;

  // Changes with faces, edges and creases, and only copies have the same, so that whoever works on a mesh can tell
  // whether only positions have changed.
  UInt64 revision = 0;
  void renewRevision();

  SdMeshData() { renewRevision(); }
  // A sound mesh without creases.
  SdMeshData(VxArray<VxGePoint3d> points, VxArray<int> faces);

  void computeNormals();
  void setAffected(const std::vector<char>& flags);   // one for each face
};

bool sdIsFinite(const VxArray<VxGePoint3d>& points);
void sdTurnFaces(VxArray<int>& faceList);   // each keeps its first corner
VxGePoint3d sdMiddleOf(const VxArray<VxGePoint3d>& points, SdIndices vertices);
// Twice the area of a polygon as a vector along its normal.
VxGeVector3d sdAreaVector(const VxArray<VxGePoint3d>& points, SdIndices loop);

// Runs what may find no memory; no exception leaves the library.
template<class F>
Velt::ErrorStatus sdGuarded(F&& work)
{
  try
  {
    return work();
  }
  catch (const std::exception&)
  {
    return Velt::OutOfMemory;
  }
}
