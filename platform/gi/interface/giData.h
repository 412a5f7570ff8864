// giData.h
//
// Properties of the faces, edges and vertices of a shell, such as colours and markers. An array has one entry for each
// face, edge or vertex, or is empty.
#pragma once

#include "dbColor.h"
#include "dbTypes.h"
#include "giMapper.h"

struct VxGiFaceData
{
  VxArray<Int64> markers;
  VxArray<VxCmEntityColor> trueColors;
  VxArray<VxDbObjectId> materials;
  VxArray<VxGiMapper> mappers;
  VxArray<VxGeVector3d> normals;
};

struct VxGiEdgeData
{
  VxArray<Int64> markers;
  VxArray<VxCmEntityColor> trueColors;
  VxArray<UInt8> visibilities;   // 0 hidden, 1 visible, 2 only as a silhouette
};

struct VxGiVertexData
{
  enum Orientation : int { kCounterClockwise = -1, kNone = 0, kClockwise = 1 };

  VxArray<VxGeVector3d> normals;
  VxArray<VxGePoint3d> mappingCoords;
  VxArray<VxCmEntityColor> trueColors;
  Orientation orientation = kNone;
};

// Triangles in the format of the display hardware: six numbers for a vertex (position, normal), three indices for a
// triangle.
class VxGiRenderBuffer
{
public:
  VxGiRenderBuffer(int primitive, int vertexFormat, int flags)
    : m_primitive(primitive), m_vertexFormat(vertexFormat), m_flags(flags)
  {}

  void setVertices(const float* values, int count) { fill(m_vertices, values, count); }
  void setIndices(const UInt32* values, int count) { fill(m_indices, values, count); }

  int primitive() const { return m_primitive; }
  int vertexFormat() const { return m_vertexFormat; }
  int flags() const { return m_flags; }
  const VxArray<float>& vertices() const { return m_vertices; }
  const VxArray<UInt32>& indices() const { return m_indices; }

private:
  template<class T>
  static void fill(VxArray<T>& to, const T* values, int count)
  {
    to.setLogicalLength(count);
    for (int i = 0; i < count; ++i)
      to[i] = values[i];
  }

  int m_primitive = 0;
  int m_vertexFormat = 0;
  int m_flags = 0;
  VxArray<float> m_vertices;
  VxArray<UInt32> m_indices;
};
