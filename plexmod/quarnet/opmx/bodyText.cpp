/*
 * Writes a body as group 70 with the value 1, followed by its encoded text lines, and reads such
 * groups back into a single body. Both directions pass through the temporary file at
 * kelTempFilePath(): the kernel saves to it and writeLines copies it to the filer, or readLines
 * fills it from the filer and the kernel restores from it. Reading expects the filer to stand at
 * group 70.
 */
#include "bodyText.h"

#include "bodyStream.h"
#include "dbDxf.h"
#include "fileRelease.h"
#include "hostHelpers.h"
#include "kelTopo.h"
#include "kernel/gateway.h"
#include "kernel/kelTempFile.h"
#include "vxFile.h"
#include "vxText.h"

#include <algorithm>
#include <cwchar>
#include <memory>

using Velt::ErrorStatus;

namespace {

constexpr ErrorStatus kKernelFailed = Velt::KernelFailure;
constexpr int kFlagCode = 70, kLineCode = 1, kPieceCode = 3;
constexpr int kPieceSize = 256;   // including the terminator

enum TextId {
  CannotOpen = 8035,
  CannotWrite = 8036,
  CannotRestore = 8037,
  NoEntity = 8038,
  SeveralEntities = 8039,
  NoBody = 8040
};

struct CloseFile
{
  void operator()(AFILE* file) const { AFILE::close(file); }
};
using File = std::unique_ptr<AFILE, CloseFile>;

ErrorStatus report(VxDbDxfFiler* filer, TextId text)
{
  return filer->setError(kKernelFailed, L"%s", loadResourceString(text));
}

// afgets takes at most 255 characters at a time. A line of 600 characters becomes two pieces of
// 255 with code 3 and a last one of 90 with code 1, so code 1 tells the reader where a line ends.
// A line of exactly 255 gives one piece with code 3 and then an empty one with code 1.
ErrorStatus writeLines(VxDbDxfFiler* filer)
{
  const File file(AFILE::open(kelTempFilePath().c_str(), "r"));
  if (!file)
    return kKernelFailed;
  wchar_t piece[kPieceSize];
  while (afgets(piece, kPieceSize, file.get()))
  {
    size_t length = std::wcslen(piece);
    encodeBodyTextBlock(piece, length);
    // Encoding leaves control characters alone, so tabs and the line end can still be recognised
    // after it.
    std::replace(piece, piece + length, L'\t', L' ');
    const bool endsLine = length > 0 && piece[length - 1] == L'\n';
    if (endsLine)
      piece[--length] = 0;
    filer->writeItem(endsLine ? kLineCode : kPieceCode, piece);
  }
  return file->hasError() ? kKernelFailed : filer->filerStatus();
}

// Copies the lines to the temporary file, up to the first group with another code.
ErrorStatus readLines(VxDbDxfFiler* filer, bool hidden)
{
  File file(AFILE::open(kelTempFilePath().c_str(), "w"));
  if (!file)
    return report(filer, CannotOpen);
  long textVersion = 0;
  resbuf item;
  for (bool first = true;; first = false)
  {
    const ErrorStatus status = filer->readItem(&item);
    // The text may be the last thing in the object, so this is a normal end and no failure.
    if (status == Velt::EndOfObject)
      break;
    if (status)
      return kKernelFailed;
    const VxString* const read = item.get<VxString>();
    if ((item.type != kLineCode && item.type != kPieceCode) || !read)
    {
      filer->pushBackItem();
      break;
    }
    std::wstring text(read->c_str(), static_cast<size_t>(read->length()));
    if (hidden)
      encodeBodyTextBlock(text.data(), text.size());
    // The number at the start of the first group decides for all groups whether commas are
    // repaired. If it is 106, "1,5" becomes "1.5".
    if (first)
      textVersion = std::wcstol(text.c_str(), nullptr, 10);
    if (textVersion == kTextVersionWithCommas)
      repairBodyTextDecimalCommas(text.data(), text.size());
    // Pieces with code 3 get no line end, so they join up with the next group to form the original
    // line.
    if (item.type == kLineCode)
      text += L'\n';
    if (afputs(text.c_str(), file.get()) < 0)
      return report(filer, CannotWrite);
  }
  return AFILE::close(file.release()) ? report(filer, CannotWrite) : Velt::Ok;
}

}   // namespace

ErrorStatus vxdbModelerSaveEntityToDxfFiler(VxDbDxfFiler* filer, ENTITY* entity, VxDbDatabase* db, int saveVersion)
{
  if (!filer)
    return Velt::NoObject;
  filer->writeInt16(kFlagCode, 1);
  // The null object makes the lookup treat the data as a body; otherwise it could return 0 instead
  // of a version that fits the filer.
  if (saveVersion < 0)
    saveVersion = vxdbGetModelerDwgVer(FileRelease(*filer).version, nullptr);
  if (!entity || !VxDbKel::isValidModelerSaveVersion(saveVersion))
    return Velt::InvalidInput;
  VxArray<ENTITY*> entities;
  entities.append(entity);
  const ErrorStatus status = VxDbKel::saveEntities(entities, kelTempFilePath(), true, db, saveVersion, false);
  return status ? status : writeLines(filer);
}

ErrorStatus vxdbModelerSaveEntitiesToDxfFiler(VxDbDxfFiler* filer, const VxArray<ENTITY*>& entities, VxDbDatabase* db,
                                              int saveVersion)
{
  if (!filer)
    return Velt::NoObject;
  for (ENTITY* entity : entities)
    if (const ErrorStatus status = vxdbModelerSaveEntityToDxfFiler(filer, entity, db, saveVersion))
      return status;
  return Velt::Ok;
}

ErrorStatus vxdbModelerRestoreEntityFromDxfFiler(VxDbDxfFiler* filer, ENTITY*& entity, int*, unsigned flags)
{
  entity = nullptr;
  if (!filer)
    return Velt::NullBody;
  resbuf item;
  if (filer->readItem(&item))
    return kKernelFailed;
  if (item.type != kFlagCode)
  {
    filer->pushBackItem();
    return kKernelFailed;
  }
  // 1 means that the text is encoded, 0 that it is plain.
  const Int16* const hidden = item.get<Int16>();
  if (!hidden || (*hidden != 0 && *hidden != 1))
    return kKernelFailed;
  if (const ErrorStatus status = readLines(filer, *hidden == 1))
    return status;

  VxArray<ENTITY*> entities;
  if (VxDbKel::restoreEntities(entities, kelTempFilePath(), true, nullptr, flags & 1, flags & 2, flags & 4, false))
  {
    aprintf(L"\n%s\n", loadResourceString(CannotRestore));
    return Velt::RestoreFailed;
  }
  if (entities.isEmpty())
    return report(filer, NoEntity);
  // Only here does an entity pass to the caller. Whatever else was restored is deleted below.
  if (entities.length() == 1 && VxModeler::Query::isEntityBody(entities.first()))
  {
    entity = entities.first();
    return Velt::Ok;
  }
  // The count is taken first, because deleteEntities empties the list and the choice of message
  // depends on it.
  const int count = entities.length();
  deleteEntities(entities);
  return count == 1 ? report(filer, NoBody)
                    : filer->setError(kKernelFailed, loadResourceString(SeveralEntities).c_str(), count);
}

// Codes 5 to 9 share one name, so the code cannot be regained from the name.
const wchar_t* modelerTypeDataName(unsigned code)
{
  switch (code)
  {
  case 1: return L"VeltNurbSurfaceData";
  case 2: return L"VeltSweptSurfaceData";
  case 3: return L"VeltRevolvedSurfaceData";
  case 4: return L"VeltExtrudedSurfaceData";
  case 5:
  case 6:
  case 7:
  case 8:
  case 9: return L"VeltLoftedSurfaceData";
  default: return L"VeltInvalidBrepkTypeData";
  }
}
