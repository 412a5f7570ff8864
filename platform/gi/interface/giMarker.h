// giMarker.h
//
// Graphics markers of bodies: one number that tells a picked primitive's kind, its index in the body and, for a
// solid with history, the history node it belongs to.
//
//   bits 0-2 kind, from bit 3 the index (24 bits), from bit 32 the node (8 bits)
#pragma once

#include "veltStatus.h"

class SolidGsMarker
{
public:
  enum Type { kNone = 0, kFace = 1, kEdge = 2, kVertex = 3 };

  static constexpr Int64 indexToFaceMarker(UInt32 index, int node) { return make(kFace, index, node); }
  static constexpr Int64 indexToEdgeMarker(UInt32 index, int node) { return make(kEdge, index, node); }
  static constexpr Int64 indexToVertexMarker(UInt32 index, int node) { return make(kVertex, index, node); }

  static constexpr UInt32 faceMarkerToIndex(Int64 marker) { return indexOf(marker); }
  static constexpr UInt32 edgeMarkerToIndex(Int64 marker) { return indexOf(marker); }
  static constexpr UInt32 vertexMarkerToIndex(Int64 marker) { return indexOf(marker); }

  static constexpr int gsMarkerType(Int64 marker)
  {
    const int type = int(marker & 7);
    return marker > 0 && type <= kVertex ? type : int(kNone);
  }
  static constexpr bool validMarkerValue(Int64 marker) { return gsMarkerType(marker) != kNone; }
  // The node is read as a signed byte, which limits the number of nodes.
  static constexpr int primitiveIndexFromGsMarker(Int64 marker) { return Int8(UInt64(marker) >> 32 & 0xFF); }
  static constexpr int maxNodes() { return 127; }

private:
  static constexpr Int64 make(Type type, UInt32 index, int node)
  {
    return Int64(UInt64(type) | UInt64(index & 0xFFFFFF) << 3 | UInt64(node & 0xFF) << 32);
  }
  static constexpr UInt32 indexOf(Int64 marker) { return UInt32(UInt64(marker) >> 3) & 0xFFFFFF; }
};

constexpr UInt64 gsMarkerToSolidIndex(Int64 marker)
{
  return SolidGsMarker::faceMarkerToIndex(marker);
}
