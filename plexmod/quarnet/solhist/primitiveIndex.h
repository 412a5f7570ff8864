// primitiveIndex.h
//
// The part of a sub-entity id of a solid that says to which step of the history it refers: the index of the step among the nodes,
// from 1, in bits 24 to 31 of the id's own index. Ids without it refer to the solid's own body. It is a signed byte, so an id can
// only refer to the first 127 nodes.
#pragma once

#include "dbTypes.h"
#include "giMarker.h"

namespace PrimitiveIndex {
constexpr int firstBit = 24;
constexpr Int64 partMask = (Int64(1) << firstBit) - 1;

constexpr int of(const VxDbSubentId& id)
{
  return Int8(id.index() >> firstBit & 0xFF);
}
constexpr VxDbSubentId without(const VxDbSubentId& id)
{
  return of(id) ? VxDbSubentId(id.type(), id.index() & partMask, id.typeClass()) : id;
}
// Does not clear a step index that the id already has: the bits of both are combined.
constexpr VxDbSubentId with(const VxDbSubentId& id, int primitive)
{
  return primitive ? VxDbSubentId(id.type(), Int32(id.index()) | Int64(primitive) << firstBit, id.typeClass()) : id;
}
// Returns the marker with which a part of a step is drawn, or a part of the solid's own body if `primitive` is 0.
constexpr Int64 markerOf(const VxDbSubentId& id, int primitive)
{
  const auto part = static_cast<UInt32>(id.index());
  switch (id.type())
  {
  case VxDb::kFaceSubentType: return SolidGsMarker::indexToFaceMarker(part, primitive);
  case VxDb::kEdgeSubentType: return SolidGsMarker::indexToEdgeMarker(part, primitive);
  default: return SolidGsMarker::indexToVertexMarker(part, primitive);
  }
}
}   // namespace PrimitiveIndex
