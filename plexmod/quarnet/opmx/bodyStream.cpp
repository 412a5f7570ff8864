/*
 * Writes lists of kernel entities to a drawing filer and reads them back. Saving puts down an
 * empty flag, a text flag and a kind, then, depending on the filer's version, either text blocks
 * or the kernel's binary stream; restoring reads the same items in the same order. The binary form
 * streams straight between kernel and filer, while the text form goes through the one temporary
 * file at kelTempFilePath(), so two text operations must not overlap. The functions for a single
 * entity wrap those for lists.
 */
#include "bodyStream.h"

#include "bodyKinds.h"
#include "dbDatabase.h"
#include "dbFiler.h"
#include "dbObject.h"
#include "hostHelpers.h"
#include "kernel/gateway.h"
#include "kernel/kelTempFile.h"
#include "vxFile.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <memory>

using Velt::ErrorStatus;

namespace {

constexpr ErrorStatus kKernelFailed = Velt::KernelFailure;
constexpr int kLastTextVersion = 23;   // drawings up to this version hold bodies as text
constexpr size_t kBlockSize = 4096;

// These values are stored in drawings and must not be renumbered. Saving writes only HiddenText or
// Binary; PlainText is still accepted when reading.
enum Kind : Int16 { PlainText = 0, HiddenText = 1, Binary = 2 };

// The rows run from the newest version down, and the first one whose `from` is not above the
// version applies: 31 passes over 32 and stops at 30, which gives 2180. Below 22 no row applies
// and the result is 16.
int saveVersionForDwgVersion(int version)
{
  const struct
  {
    int from, save;
  } table[] = {{32, 2230}, {30, 2180}, {28, 2150}, {26, 2120}, {24, 2080}, {22, 40}};
  for (const auto& row : table)
    if (version >= row.from)
      return row.save;
  return 16;
}

ErrorStatus versionOf(VxDbDwgFiler* filer, int& version)
{
  VxDb::VxDbDwgVersion dwgVersion = {};
  int maintenance = 0;
  const ErrorStatus status = filer->dwgVersion(dwgVersion, maintenance);
  version = static_cast<int>(dwgVersion);
  return status;
}

struct CloseFile
{
  void operator()(AFILE* file) const { AFILE::close(file); }
};
using File = std::unique_ptr<AFILE, CloseFile>;

// A file of 10000 bytes becomes blocks of 4096, 4096 and 1808 bytes, each preceded by its length.
// The end marker is left to writeText.
ErrorStatus copyTextFile(VxDbDwgFiler* filer)
{
  const File file(AFILE::open(kelTempFilePath().c_str(), "rb"));
  if (!file)
    return kKernelFailed;
  char block[kBlockSize];
  size_t total = 0;
  while (const size_t count = file->read(block, kBlockSize))
  {
    total += count;
    // Encoding works in place and keeps the length: '1', code 49, becomes 33 + 126 - 49 = 110,
    // which is 'n'.
    encodeBodyTextBlock(block, count);
    filer->writeUInt32(static_cast<UInt32>(count));
    if (const ErrorStatus status = filer->writeBytes(block, static_cast<UInt32>(count)))
      return status;
  }
  // A count of 0 ends the loop at the end of the file and after an error alike, so the error is
  // asked for separately. An empty file also counts as a failure.
  return file->hasError() || total == 0 ? kKernelFailed : Velt::Ok;
}

ErrorStatus writeText(VxDbDwgFiler* filer, const VxArray<ENTITY*>& entities, VxDbDatabase* db, int saveVersion)
{
  ErrorStatus status = VxDbKel::saveEntities(entities, kelTempFilePath(), true, db, saveVersion, true);
  if (!status)
    status = copyTextFile(filer);
  // The end marker is written even if saving or copying failed, so that the sequence of blocks is
  // closed. The earlier failure takes precedence in the result.
  const ErrorStatus ended = filer->writeUInt32(0);
  return status ? status : ended;
}

ErrorStatus writeBinary(VxDbDwgFiler* filer, const VxArray<ENTITY*>& entities, VxDbDatabase* db, int saveVersion)
{
  const ErrorStatus status = VxDbKel::saveEntities(
    entities, [filer](const void* bytes, int count) { return filer->writeBytes(bytes, static_cast<UInt32>(count)); },
    db, saveVersion, true);
  // A failure of the filer reaches the kernel through the callback, so the filer's own status is
  // returned first, as the more exact one.
  if (filer->filerStatus())
    return filer->filerStatus();
  if (status)
    filer->writeUInt32(0);
  return status;
}

// Returns the number that the text begins with. A block is not null-terminated.
int leadingNumber(const char* block, size_t length)
{
  // At most 15 characters are copied, so the zero-filled array keeps a terminator for atoi.
  char start[16] = {};
  std::memcpy(start, block, std::min(length, sizeof start - 1));
  return std::atoi(start);
}

// Copies the text blocks to the temporary file, up to the empty block that marks the end.
ErrorStatus readTextBlocks(VxDbDwgFiler* filer, bool hidden)
{
  File file(AFILE::open(kelTempFilePath().c_str(), "wb"));
  if (!file)
    return kKernelFailed;
  char block[kBlockSize];
  int textVersion = 0;
  for (bool first = true;; first = false)
  {
    UInt32 length = 0;
    if (const ErrorStatus status = filer->readUInt32(length))
      return status;
    if (length == 0)
      break;
    // The length comes from the drawing and must be checked before the block is filled, since
    // `block` holds only kBlockSize bytes.
    if (length > kBlockSize)
      return kKernelFailed;
    if (const ErrorStatus status = filer->readBytes(block, length))
      return status;
    if (hidden)
    {
      // The text must be decoded before its leading number can be read. The version found in the
      // first block then holds for all later ones.
      encodeBodyTextBlock(block, length);
      if (first)
        textVersion = leadingNumber(block, length);
      if (textVersion == kTextVersionWithCommas)
        repairBodyTextDecimalCommas(block, length);
    }
    if (file->write(block, length) != length)
      break;
  }
  // Buffered bytes may be written only on closing, so the file is taken from its owner and closed
  // here to see the result. The kernel opens it by its path afterwards.
  return AFILE::close(file.release()) ? Velt::FileError : Velt::Ok;
}

}   // namespace

int vxdbGetModelerDwgVer(VxDb::VxDbDwgVersion version, const VxDbObject* object)
{
  const bool holdsBody = !object || bodyKindOf(object) != BodyKind::None;
  return holdsBody ? saveVersionForDwgVersion(static_cast<int>(version)) : 0;
}

ErrorStatus vxdbModelerSaveEntitiesToDwgFiler(VxDbDwgFiler* filer, const VxArray<ENTITY*>& entities, VxDbDatabase* db,
                                              int saveVersion)
{
  if (!filer)
    return Velt::NoObject;
  int version = 0;
  if (const ErrorStatus status = versionOf(filer, version))
    return status;
  if (saveVersion < 0)
    saveVersion = saveVersionForDwgVersion(version);
  else if (saveVersion > 0 && !VxDbKel::isValidModelerSaveVersion(saveVersion))
    return Velt::InvalidInput;
  // This comes after the check, so an invalid version is refused for an undo filer too.
  if (filer->filerType() == VxDb::kUndoFiler)
    saveVersion = 0;

  // For an empty list the record consists of this flag alone, and the reader stops after it as
  // well.
  if (const ErrorStatus status = filer->writeBoolean(entities.isEmpty()))
    return status;
  if (entities.isEmpty())
    return Velt::Ok;
  const bool text = version <= kLastTextVersion;
  filer->writeBoolean(text);
  if (const ErrorStatus status = filer->writeInt16(text ? HiddenText : Binary))
    return status;
  return text ? writeText(filer, entities, db, saveVersion) : writeBinary(filer, entities, db, saveVersion);
}

ErrorStatus vxdbModelerSaveEntityToDwgFiler(VxDbDwgFiler* filer, ENTITY* entity, VxDbDatabase* db, int saveVersion)
{
  VxArray<ENTITY*> entities;
  if (entity)
    entities.append(entity);
  return vxdbModelerSaveEntitiesToDwgFiler(filer, entities, db, saveVersion);
}

ErrorStatus vxdbModelerRestoreEntitiesFromDwgFiler(VxDbDwgFiler* filer, VxArray<ENTITY*>& entities, int* version,
                                                   unsigned flags)
{
  entities.removeAll();
  if (!filer)
    return Velt::NullBody;
  bool empty = true, text = false;
  if (const ErrorStatus status = filer->readBool(empty); status || empty)
    return status;
  Int16 kind = 0;
  filer->readBool(text);
  if (const ErrorStatus status = filer->readInt16(kind))
    return status;
  int dwgVersion = 0;
  if (const ErrorStatus status = versionOf(filer, dwgVersion))
    return status;
  if (kind < PlainText || kind > Binary || (kind == Binary && dwgVersion <= kLastTextVersion))
    return kKernelFailed;

  const bool option1 = flags & 1, option2 = flags & 2, option3 = flags & 4;
  ErrorStatus status = Velt::Ok;
  if (text)
  {
    status = readTextBlocks(filer, kind == HiddenText);
    if (status || kind == Binary)
      return status;
    status = VxDbKel::restoreEntities(entities, kelTempFilePath(), true, version, option1, option2, option3, false);
  }
  else
  {
    if (filer->filerType() != VxDb::kUndoFiler && dwgVersion <= kLastTextVersion)
      return kKernelFailed;
    // The stream has no stored length, so the kernel gets callbacks to read, seek and tell in the
    // filer and has to find the end itself.
    status = VxDbKel::restoreEntities(
      entities, [filer](void* buffer, int count) { return filer->readBytes(buffer, static_cast<UInt32>(count)); },
      [filer](long offset, int method) { return static_cast<long>(filer->seek(offset, method)); },
      [filer] { return static_cast<long>(filer->tell()); }, version, option1, option2, option3);
    // If the filer has failed although the kernel reports success, the entities are deleted, and
    // the caller gets an empty list with the filer's status.
    if (!status && filer->filerStatus())
    {
      deleteEntities(entities);
      status = filer->filerStatus();
    }
  }
  if (status)
    noteBodyRestoreFailure();
  return status;
}

ErrorStatus vxdbModelerRestoreEntityFromDwgFiler(VxDbDwgFiler* filer, ENTITY*& entity, int* version, unsigned flags)
{
  entity = nullptr;
  VxArray<ENTITY*> entities;
  if (const ErrorStatus status = vxdbModelerRestoreEntitiesFromDwgFiler(filer, entities, version, flags))
    return status;
  if (entities.length() > 1)
  {
    deleteEntities(entities);
    return kKernelFailed;
  }
  // An empty record gives Ok with a null entity.
  if (!entities.isEmpty())
    entity = entities.first();
  return Velt::Ok;
}

void noteBodyRestoreFailure()
{
  if (workingDatabase() && !hostServicesGlobals()->recovering)
    ++workingDatabase()->imp()->failedBodyRestores;
}

void deleteEntities(VxArray<ENTITY*>& entities)
{
  for (ENTITY* entity : entities)
    VxDbKel::deleteEntity(entity);
  entities.removeAll();
}
