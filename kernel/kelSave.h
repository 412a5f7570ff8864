// Bodies in streams and files, with all attributes and in the same order.
//
// The binary form is read exactly to its end and not a byte further, so it can stand in the middle of another stream.
// Whatever a stream holds, reading returns all entities or none. The callbacks must not save or restore entities
// themselves.
//
// Parameters without a name are ignored. They are there because callers of the host pass them.
#pragma once

#include "kelTypes.h"

#include <functional>
#include <string>

class VxString;

namespace VxModeler {

namespace Base {

using WriteFunction = std::function<Velt::ErrorStatus(const void* bytes, int count)>;
using ReadFunction = std::function<Velt::ErrorStatus(void* buffer, int count)>;
using SeekFunction = std::function<long(long offset, int origin)>;
using TellFunction = std::function<long()>;

struct RestoreData
{
  RestoreData(ReadFunction read, SeekFunction seek, TellFunction tell, bool = true, bool = true, bool = true)
    : read(std::move(read)), seek(std::move(seek)), tell(std::move(tell))
  {}

  ReadFunction read;
  SeekFunction seek;
  TellFunction tell;
};

KEL_API bool saveEntities(ENTITY* const* entities, int count, const WriteFunction& write, const wchar_t* product,
                          double scale, int major, int minor, bool = true, bool = false);
KEL_API bool restoreEntities(const RestoreData& data, std::vector<ENTITY*>& entities, int* version, int& error, int,
                             bool = false);
KEL_API bool approximateForSave(ENTITY* const*, int, int);   // changes nothing: one form serves all versions

}   // namespace Base

namespace VxApp {
KEL_API Velt::ErrorStatus saveEntities(ENTITY* const* entities, int count, const VxString& path, const wchar_t* product,
                                       bool binary, double scale, int major, int minor, bool = true);
KEL_API Velt::ErrorStatus restoreEntities(VxArray<ENTITY*>& entities, const VxString& path, bool text, int,
                                          int* version, bool = true, bool = true, bool = true, bool = true);
}   // namespace VxApp

KEL_API bool getLastRestoredBodyFileScaleInfo(double& scale);

namespace Debug {

enum class EntityDiffType { same = 1, changed = 2, moved = 8 };

// Returns a text that is the same for equal shapes, wherever they stand.
KEL_API std::string getEntityCheckSum(ENTITY& entity, bool = false);
KEL_API bool areSameEntities(ENTITY& entity, const std::string& checkSum, EntityDiffType& difference);

}   // namespace Debug
}   // namespace VxModeler
