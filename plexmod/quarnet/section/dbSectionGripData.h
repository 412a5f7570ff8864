// dbSectionGripData.h
//
// The data that a section attaches to each of its grips.
#pragma once

#include "moduleClass.h"

class QUARNET_API VxDbSectionGripData : public VxRxObject
{
  QUARNET_CLASS(VxDbSectionGripData);

public:
  enum Kind : Int32 { kFirstVertex, kSegment, kVertex, kTop, kBottom, kFlip, kMenu };

  VxDbSectionGripData() = default;
  VxDbSectionGripData(Kind kindOfGrip, Int32 segment, Int32 vertex)
    : kind(kindOfGrip), index(segment), vertexIndex(vertex)
  {}

  Kind kind = kFirstVertex;
  Int32 index = 0;   // segment to which the grip belongs
  Int32 vertexIndex = -1;
};
