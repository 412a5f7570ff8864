// embeddedImage.h
//
// Simple entities as a run of bytes: just the fields that define their shape, without ids, layer or colour. The bytes
// depend on the release of the drawing that they are stored in. Entities without an image are kept as kernel bodies.
#pragma once

#include "dbMemoryFiler.h"

#include <memory>

class VxDbEntity;

// Numbers of classes in records. The host gives most of them (vxrxGetClassId).
enum EmbeddedClass : UInt32 {
  NoEmbeddedEntity = 0,
  EmbeddedSpline = 36,   // also a helix that its parameters alone don't tell
  EmbeddedSolid = 38,
  EmbeddedBody = 39,   // also whatever has no number of its own
  EmbeddedHelix = 501,
  EmbeddedSurface = 502
};
UInt32 embeddedEntityClassNumber(const VxDbEntity* entity);
bool hasEmbeddedImage(UInt32 classNumber);

// A new entity of a class that has an image; null for any other number.
std::unique_ptr<VxDbEntity> newEntityForClassNumber(UInt32 classNumber);

// Velt::WrongKind, and nothing written, for an entity without an image.
Velt::ErrorStatus writeEntityImage(VxDbEntity* entity, VxDbMemoryBuffer& image, VxDb::VxDbDwgVersion version,
                                   int maintenance);
// The entity's own class says what the bytes mean.
Velt::ErrorStatus readEntityImage(VxDbEntity* entity, const VxDbMemoryBuffer& image, VxDb::VxDbDwgVersion version,
                                  int maintenance);

// Neither addresses nor ids of this process have a place in an image.
class VxDbMemoryCopyFiler : public VxDbMemoryDwgFiler
{
public:
  using VxDbMemoryDwgFiler::VxDbMemoryDwgFiler;
  VxDb::FilerType filerType() const override { return VxDb::kCopyFiler; }
  Velt::ErrorStatus writeAddress(const void*) override { return Velt::Ok; }
  Velt::ErrorStatus readAddress(void*& address) override
  {
    address = nullptr;
    return Velt::Ok;
  }
};
