// embeddedImage.h
//
// Images of simple entities. An image consists of the bytes of those fields that define the shape, without ids, layer
// or colour. The bytes depend on the release of the drawing that they are stored in. Entities without an image are
// stored as kernel bodies.
#pragma once

#include "dbMemoryFiler.h"

#include <memory>

class VxDbEntity;

// The numbers that identify classes in records. The host assigns most of them (vxrxGetClassId).
enum EmbeddedClass : UInt32 {
  NoEmbeddedEntity = 0,
  EmbeddedSpline = 36,   // also a helix whose parameters alone do not define its curve
  EmbeddedSolid = 38,
  EmbeddedBody = 39,   // also any class without a number of its own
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
// Interprets the bytes as an image of the entity's own class.
Velt::ErrorStatus readEntityImage(VxDbEntity* entity, const VxDbMemoryBuffer& image, VxDb::VxDbDwgVersion version,
                                  int maintenance);

// A copy filer that leaves out memory addresses, since images are also saved in files.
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
