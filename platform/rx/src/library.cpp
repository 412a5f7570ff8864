#include "library.h"

#include "rxLinker.h"
#include "vxText.h"

#include <filesystem>

void* openLibrary(const std::string& file)
{
  std::string path = file;
  Dl_info self;
  if (file.find('/') == std::string::npos && dladdr(reinterpret_cast<void*>(&openLibrary), &self))
  {
    const std::filesystem::path beside = std::filesystem::path(self.dli_fname).parent_path() / file;
    std::error_code error;
    if (std::filesystem::exists(beside, error))
      path = std::filesystem::absolute(beside, error).string();
  }
  void* library = dlopen(path.c_str(), RTLD_LAZY | RTLD_GLOBAL | RTLD_NODELETE);
  if (!library)
    aprintf(L"%s\n", vxFromUtf8(dlerror()).c_str());
  return library;
}

// Ignores `global`: the symbols are always global, because modules load a library this way to resolve references that
// were undefined until then.
VxRxSharedObject VxRxSharedObject::tryLoad(const wchar_t* name, bool)
{
  std::string file = vxToUtf8(name);
  if (file.find('.') == std::string::npos)
    file.insert(file.rfind('/') + 1, "lib").append(".so");
  VxRxSharedObject opened;
  opened.m_library = openLibrary(file);
  return opened;
}
