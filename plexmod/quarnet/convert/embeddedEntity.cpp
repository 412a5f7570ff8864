#include "embeddedEntity.h"

#include "body/dbImpModelerGeometry.h"
#include "body/entityFromKernel.h"
#include "dbDxf.h"
#include "dbEntity.h"
#include "dbFields.h"
#include "embeddedImage.h"
#include "entityConversion.h"
#include "fileRelease.h"
#include "kernel/gateway.h"
#include "opmx/bodyStream.h"
#include "opmx/bodyText.h"

#include <algorithm>

using Velt::ErrorStatus;

namespace {

constexpr int kChunkGroup = 310;
constexpr UInt32 kBitsPerByte = 8;

UInt32 wholeBytes(UInt32 bits)
{
  return bits / kBitsPerByte + (bits % kBitsPerByte != 0);
}

// Converts the entity to a kernel body and passes that to `save`.
template<class Save>
ErrorStatus saveBody(const VxDbEntity* entity, const Save& save)
{
  // vxdbEntity2KelEntity does not convert solids. Copy their body instead.
  VxDbImpModelerGeometry* const solid = embeddedEntityClassNumber(entity) == EmbeddedSolid
                                          ? VxDbImpModelerGeometry::getImpModelerGeometry(entity)
                                          : nullptr;
  ENTITY* body = solid ? solid->copyBody().release() : vxdbEntity2KelEntity(entity);
  const ErrorStatus status = save(body);
  if (!body)
    return status ? status : Velt::InvalidInput;   // the record is complete, but does not contain the entity
  VxDbKel::deleteEntity(body);
  return status;
}

ErrorStatus entityFromBody(ENTITY* body, UInt32 classNumber, VxDbEntity*& entity)
{
  entity = kelEntity2VxDbEntity3(body, classNumber, true, classNumber == EmbeddedSolid, nullptr, false, true);
  if (entity)
    return Velt::Ok;
  VxDbKel::deleteEntity(body);
  return Velt::InvalidInput;
}

ErrorStatus entityFromImage(const VxDbMemoryBuffer& image, const FileRelease& release, UInt32 classNumber,
                            VxDbEntity*& entity)
{
  if (entity)
    return readEntityImage(entity, image, release.version, release.maintenance);
  std::unique_ptr<VxDbEntity> made = newEntityForClassNumber(classNumber);
  const ErrorStatus status = readEntityImage(made.get(), image, release.version, release.maintenance);
  if (!status)
    entity = made.release();
  return status;
}

}   // namespace

ErrorStatus dwgOutEmbeddedEntity(VxDbEntity* entity, VxDbDwgFiler* filer)
{
  if (!filer)
    return Velt::InvalidInput;
  const ErrorStatus numberWritten = filer->writeUInt32(embeddedEntityClassNumber(entity));
  if (numberWritten || !entity)
    return numberWritten;
  const FileRelease release(*filer);
  VxDbMemoryBuffer image;
  const ErrorStatus status = writeEntityImage(entity, image, release.version, release.maintenance);
  if (status == Velt::WrongKind)
    return saveBody(entity,
                    [&](ENTITY* body) { return vxdbModelerSaveEntityToDwgFiler(filer, body, entity->database(), -1); });
  if (status)
    return status;
  filer->writeUInt32(image.length() * kBitsPerByte);
  return image.writeToFiler(filer);
}

ErrorStatus dwgInEmbeddedEntity(VxDbEntity*& entity, VxDbDwgFiler* filer)
{
  if (!filer)
    return Velt::InvalidInput;
  UInt32 classNumber = 0;
  const ErrorStatus numberRead = filer->readUInt32(classNumber);
  if (numberRead || classNumber == NoEmbeddedEntity)
  {
    entity = nullptr;
    return numberRead;
  }
  if (!hasEmbeddedImage(classNumber))
  {
    entity = nullptr;
    ENTITY* body = nullptr;
    if (vxdbModelerRestoreEntityFromDwgFiler(filer, body, nullptr, kRestoreAsUsual) || !body)
      return Velt::BadBodyStream;
    return entityFromBody(body, classNumber, entity);
  }
  UInt32 bits = 0;
  filer->readUInt32(bits);
  VxDbMemoryBuffer image;
  if (const ErrorStatus status = image.readFromFiler(filer, wholeBytes(bits)))
    return status;
  return entityFromImage(image, FileRelease(*filer), classNumber, entity);
}

ErrorStatus dxfOutEmbeddedEntity(VxDbEntity* entity, VxDbDxfFiler* filer, Int16 classGroup, Int16 sizeGroup)
{
  if (!filer)
    return Velt::InvalidInput;
  const ErrorStatus numberWritten = filer->writeUInt32(classGroup, embeddedEntityClassNumber(entity));
  if (numberWritten || !entity)
    return numberWritten;
  const FileRelease release(*filer);
  VxDbMemoryBuffer image;
  const ErrorStatus status = writeEntityImage(entity, image, release.version, release.maintenance);
  if (status == Velt::WrongKind)
    return saveBody(entity,
                    [&](ENTITY* body) { return vxdbModelerSaveEntityToDxfFiler(filer, body, filer->database(), -1); });
  if (status)
    return status;
  filer->writeUInt32(sizeGroup, image.length() * kBitsPerByte);
  return VxDbDxfUtils::writeChunks(filer, image.bytes(), kChunkGroup);
}

ErrorStatus dxfInEmbeddedEntity(VxDbEntity*& entity, VxDbDxfFiler* filer, UInt32 classNumber, Int32 sizeGroup)
{
  if (!filer)
    return Velt::InvalidInput;
  if (classNumber == NoEmbeddedEntity)
  {
    entity = nullptr;
    return Velt::Ok;
  }
  if (!hasEmbeddedImage(classNumber))
  {
    entity = nullptr;
    ENTITY* body = nullptr;
    const ErrorStatus status = vxdbModelerRestoreEntityFromDxfFiler(filer, body, nullptr, kRestoreAsUsual);
    return status ? status : entityFromBody(body, classNumber, entity);
  }
  resbuf item;
  if (VxDbDxfUtils::readResBuf(filer, sizeGroup, item))
    return Velt::MissingGroup;
  const Int32* const wide = item.get<Int32>();
  const Int16* const narrow = item.get<Int16>();
  const UInt32 bits = static_cast<UInt32>(wide ? *wide : narrow ? *narrow : 0);
  VxDbMemoryBuffer image;
  for (UInt32 missing = wholeBytes(bits); missing > 0;)
  {
    if (VxDbDxfUtils::readResBuf(filer, kChunkGroup, item))
      return Velt::WrongChunkGroup;
    const VxResBytes* const chunk = item.get<VxResBytes>();
    if (!chunk)
      continue;
    const UInt32 count = std::min(missing, static_cast<UInt32>(chunk->size()));
    image.writeBits(chunk->data(), count);
    missing -= count;
  }
  return entityFromImage(image, FileRelease(*filer), classNumber, entity);
}

void listEmbeddedEntity(VxDbFields& fields, Int16 classGroup, Int16 sizeGroup, std::unique_ptr<VxDbEntity>& entity,
                        bool isRequired)
{
  VxDbDwgFiler* const binary = fields.dwgFiler();
  VxDbDxfFiler* const tagged = fields.dxfFiler();
  ErrorStatus status = Velt::Ok;
  if (!fields.isReading())
    status = binary ? dwgOutEmbeddedEntity(entity.get(), binary)
                    : dxfOutEmbeddedEntity(entity.get(), tagged, classGroup, sizeGroup);
  else
  {
    constexpr UInt32 kMissing = ~0u;
    VxDbEntity* read = nullptr;
    UInt32 classNumber = kMissing;
    if (tagged)
      isRequired ? fields.required(classGroup, classNumber) : fields.value(classGroup, classNumber);
    if (tagged && classNumber == kMissing)
      return;
    status = binary ? dwgInEmbeddedEntity(read, binary) : dxfInEmbeddedEntity(read, tagged, classNumber, sizeGroup);
    entity.reset(read);
  }
  if (status)
    fields.refuse(status);
}
