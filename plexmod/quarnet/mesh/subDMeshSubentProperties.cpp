#include "subDMeshSubentProperties.h"

#include "dbDxf.h"

using Velt::ErrorStatus;

void VxDbSubDMeshSubentProperties::remove(Kind kind)
{
  switch (kind)
  {
  case kColor: color.reset(); break;
  case kMaterial: material.reset(); break;
  case kTransparency: transparency.reset(); break;
  case kMapper: mapper.reset(); break;
  }
}

// --- binary

ErrorStatus VxDbSubDMeshSubentProperties::dwgOut(VxDbDwgFiler* filer) const
{
  filer->writeUInt32(UInt32(count()));
  if (color)
  {
    filer->writeInt32(kColor);
    color->dwgOut(filer);
  }
  if (material)
  {
    filer->writeInt32(kMaterial);
    filer->writeHardPointerId(*material);   // a hard pointer, so that the material is copied along into another drawing
  }
  if (mapper)
  {
    filer->writeInt32(kMapper);
    if (filer->filerType() != VxDb::kFileFiler)
    {
      for (const Int16 setting : {mapper->projection, mapper->autoTransform, mapper->uTiling, mapper->vTiling})
        filer->writeInt16(setting);
      for (const auto& row : mapper->transform.entry)
        for (const double entry : row)
          filer->writeDouble(entry);
    }
  }
  if (transparency)
  {
    filer->writeInt32(kTransparency);
    filer->writeUInt32(transparency->serializeOut());
  }
  return filer->filerStatus();
}

ErrorStatus VxDbSubDMeshSubentProperties::dwgIn(VxDbDwgFiler* filer)
{
  *this = {};
  UInt32 count = 0;
  filer->readUInt32(count);
  for (UInt32 i = 0; i < count && !filer->filerStatus(); ++i)
  {
    Int32 kind = -1;
    filer->readInt32(kind);
    if (filer->filerStatus())
      break;
    if (kind == kColor)
      color.emplace().dwgIn(filer);
    else if (kind == kMaterial)
      filer->readHardPointerId(material.emplace());
    else if (kind == kTransparency)
    {
      UInt32 value = 0;
      filer->readUInt32(value);
      transparency.emplace().serializeIn(value);
    }
    else if (kind == kMapper)
    {
      VxGiMapper& read = mapper.emplace();
      if (filer->filerType() == VxDb::kFileFiler)
        continue;
      for (Int16* setting : {&read.projection, &read.autoTransform, &read.uTiling, &read.vTiling})
        filer->readInt16(*setting);
      for (auto& row : read.transform.entry)
        for (double& entry : row)
          filer->readDouble(entry);
    }
  }
  return filer->filerStatus();
}

// --- tagged

ErrorStatus VxDbSubDMeshSubentProperties::dxfOut(VxDbDxfFiler* filer) const
{
  filer->writeInt32(92, count());
  if (color)
  {
    filer->writeInt32(90, kColor);
    color->dxfOut(filer, 1);
  }
  if (material)
  {
    filer->writeInt32(90, kMaterial);
    filer->writeItem(330, *material);
  }
  if (mapper)
    filer->writeInt32(90, kMapper);
  if (transparency)
  {
    filer->writeInt32(90, kTransparency);
    filer->writeUInt32(90, transparency->serializeOut());
  }
  return filer->filerStatus();
}

ErrorStatus VxDbSubDMeshSubentProperties::dxfIn(VxDbDxfFiler* filer)
{
  *this = {};
  Int32 count = 0, kind = -1;
  VxDbDxfUtils::readInt(filer, count, 92);
  for (int i = 0; i < count && !VxDbDxfUtils::readInt(filer, kind); ++i)
    if (kind == kColor)
    {
      resbuf index;   // the reader of colours expects that the first group has been consumed
      if (!filer->readItem(&index))
        color.emplace().dxfIn(filer, 1);
    }
    else if (kind == kMaterial)
      VxDbDxfUtils::readObjectId(filer, material.emplace());
    else if (kind == kTransparency)
    {
      Int32 value = 0;
      VxDbDxfUtils::readInt(filer, value);
      transparency.emplace().serializeIn(UInt32(value));
    }
  return filer->filerStatus();
}
