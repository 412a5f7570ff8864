#include "drawingPicture.h"

#include "dbDatabase.h"
#include "dbEntity.h"
#include "dbOpen.h"
#include "dbSymbolTables.h"
#include "svgPicture.h"
#include "vxText.h"

#include <fstream>
#include <memory>

std::filesystem::path outputFile(const std::string& name, const char* extension)
{
  const std::filesystem::path folder = "out";
  std::error_code noFolder;   // then the file cannot be written either, and its writer says so
  std::filesystem::create_directories(folder, noFolder);
  return folder / (name + extension);
}

namespace {

// Layers also hide what the user is not to see at all, such as surfaces in the state before they were trimmed.
bool isShown(const VxDbEntity& entity)
{
  const VxDbObjectPointer<VxDbLayerTableRecord> layer(entity.layerId());
  return !layer || !(layer->isOff() || layer->isFrozen() || layer->isHidden());
}

}   // namespace

bool savePicture(VxDbDatabase& drawing, const VxGiViewport& view, const char* name)
{
  VxGiRecorder picture;
  picture.regenType(VxGi::kShaded).viewport(&view).database(&drawing);
  const VxDbObjectPointer<VxDbBlockTableRecord> space(drawing.modelSpaceId());
  VxDbBlockTableRecordIterator* entities = nullptr;
  if (!space || space->newIterator(entities))
    return false;
  for (const std::unique_ptr<VxDbBlockTableRecordIterator> each(entities); !each->done(); each->step())
  {
    VxDbObjectId id;
    each->getEntityId(id);
    if (const VxDbObjectPointer<VxDbEntity> entity(id); entity && isShown(*entity.object()))
      picture.draw(entity.object());
  }

  const std::filesystem::path file = outputFile(name, ".svg");
  std::ofstream out(file);
  out << svgPicture(picture, view);
  out.close();
  aprintf(out ? L"  picture: %s\n" : L"  %s cannot be written\n", file.wstring().c_str());
  return bool(out);
}
