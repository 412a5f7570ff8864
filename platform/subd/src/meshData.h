// meshData.h
//
// The data of a polygon mesh. An edit builds new data, which then replaces the old.
#pragma once

#include "dbColor.h"
#include "topology.h"

#include <exception>

// Arrays of plain data with one value for each face, which are identified by ids.
class SdFaceValues
{
public:
  void clear() { m_arrays.clear(); }
  int add(const void* defaultValue, int size, int faceCount);   // returns the id
  UInt8* at(int id, int face) { return find(id, face) ? m_arrays[id].values.data() + offset(id, face) : nullptr; }
  const UInt8* at(int id, int face) const { return const_cast<SdFaceValues*>(this)->at(id, face); }
  int sizeOf(int id) const { return int(m_arrays[id].defaultValue.size()); }

  // Returns the values for a mesh whose face i was made from face origins[i]; -1 gives the default value.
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

  // Gets a new number whenever faces, edges or creases change. If it is the same as before, at most positions have
  // changed. Only copies have equal numbers.
  UInt64 revision = 0;
  void renewRevision();

  SdMeshData() { renewRevision(); }
  // Makes a mesh without creases. The face list must be valid.
  SdMeshData(VxArray<VxGePoint3d> points, VxArray<int> faces);

  void computeNormals();
  void setAffected(const std::vector<char>& flags);   // one for each face
};

bool sdIsFinite(const VxArray<VxGePoint3d>& points);
void sdReverseFaces(VxArray<int>& faceList);   // reverses all faces; each keeps its first corner
VxGePoint3d sdMiddleOf(const VxArray<VxGePoint3d>& points, SdIndices vertices);
// Twice the area of a polygon as a vector along its normal.
VxGeVector3d sdAreaVector(const VxArray<VxGePoint3d>& points, SdIndices loop);

// Runs a function that may throw, and returns OutOfMemory if it does, so that no exception leaves the library.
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
