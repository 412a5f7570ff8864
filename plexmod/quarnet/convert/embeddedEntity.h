// embeddedEntity.h
//
// Saves and reads entities that are stored within the data of the object that owns them, such as the profile of a swept surface.
// The record consists of the number of the entity's class, 0 for none, followed by the entity's image (embeddedImage.h) with its
// length in bits, or by a kernel body.
//
// Readers return a new entity that is in no database and owned by the caller; null after a failure. If `entity` is not null on
// entry, an image is read into that entity instead, which must be of the stored class. The caller still owns that entity, even if
// the pointer is null or another one afterwards. So pass null unless the classes are known to be equal.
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

// The owner chooses the group codes of the class number and of the length; they may be the same. When reading, the owner has
// already read the class number and passes it.
Velt::ErrorStatus dxfOutEmbeddedEntity(VxDbEntity* entity, VxDbDxfFiler* filer, Int16 classGroup, Int16 sizeGroup);
Velt::ErrorStatus dxfInEmbeddedEntity(VxDbEntity*& entity, VxDbDxfFiler* filer, UInt32 classNumber, Int32 sizeGroup);

// Saves or reads the entity as one field of a list (dbFields.h). Refuses the record if the entity cannot be read, or is missing but
// required. If it is missing and not required, `entity` remains unchanged.
void listEmbeddedEntity(VxDbFields& fields, Int16 classGroup, Int16 sizeGroup, std::unique_ptr<VxDbEntity>& entity,
                        bool isRequired = true);
