// embeddedEntity.h
//
// Whole entities within the data of the object that owns them, such as the profile of a swept surface. A record is the
// number of the entity's class, 0 for none, then the entity's image (embeddedImage.h) with its length in bits, or a
// kernel body.
//
// Readers hand out a new entity, in no database and the caller's; after a failure none. An entity that the caller hands
// over is filled by an image of its own class instead, and stays his whatever the slot holds afterwards: hand over an
// empty slot unless the classes are equal.
#pragma once

#include "veltStatus.h"

#include <memory>

class VxDbDwgFiler;
class VxDbDxfFiler;
class VxDbEntity;
class VxDbFields;

Velt::ErrorStatus dwgOutEmbeddedEntity(VxDbEntity* entity, VxDbDwgFiler* filer);
// Velt::BadBodyStream for a body that cannot be read.
Velt::ErrorStatus dwgInEmbeddedEntity(VxDbEntity*& entity, VxDbDwgFiler* filer);

// The owner chooses the groups for the number of the class and for the length. It reads the first by itself, and may
// use one group for both.
Velt::ErrorStatus dxfOutEmbeddedEntity(VxDbEntity* entity, VxDbDxfFiler* filer, Int16 classGroup, Int16 sizeGroup);
Velt::ErrorStatus dxfInEmbeddedEntity(VxDbEntity*& entity, VxDbDxfFiler* filer, UInt32 classNumber, Int32 sizeGroup);

// The same as one field of a list (dbFields.h). One that cannot be read refuses the record, as does a missing one unless it
// is not required: then the entity stays.
void listEmbeddedEntity(VxDbFields& fields, Int16 classGroup, Int16 sizeGroup, std::unique_ptr<VxDbEntity>& entity,
                        bool isRequired = true);
