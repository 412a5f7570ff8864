#include "dbStyle.h"

#include "dbDatabase.h"
#include "dbDictionary.h"
#include "dbDxf.h"
#include "dbImpObject.h"
#include "dbResbuf.h"
#include "dbSymbolTables.h"
#include "giMapper.h"

// --- materials

namespace
{
const wchar_t* materialMarker = L"VxDbMaterial";
const wchar_t* styleMarker = L"VxDbVisualStyle";

class ImpMaterial : public VxDbImpObject
{
public:
  using VxDbImpObject::VxDbImpObject;

  VxString  name;
  VxCmColor color;

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) override
  {
    if (const Velt::ErrorStatus status = VxDbImpObject::dwgOutFields(filer))
      return status;
    filer->writeString(name);
    return color.dwgOut(filer);
  }
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer) override
  {
    if (const Velt::ErrorStatus status = VxDbImpObject::dwgInFields(filer))
      return status;
    filer->readString(name);
    return color.dwgIn(filer);
  }
  Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer) override
  {
    VxDbImpObject::dxfOutFields(filer);
    filer->writeItem(100, materialMarker);
    filer->writeItem(1, name);
    return color.dxfOut(filer);
  }
  Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer) override
  {
    const Velt::ErrorStatus status = VxDbImpObject::dxfInFields(filer);
    if (status || !filer->atSubclassData(materialMarker))
      return status;
    if (const Velt::ErrorStatus missing = VxDbDxfUtils::readString(filer, name, 1))
      return missing;
    resbuf index;
    const Velt::ErrorStatus missing = filer->readItem(&index);
    return missing ? missing : color.dxfIn(filer);
  }
};

ImpMaterial& impOf(const VxDbMaterial* material)
{
  return static_cast<ImpMaterial&>(*material->imp());
}
}

VXDB_DEFINE_CLASS_WITH_IMP(VxDbMaterial, ImpMaterial)

VxDbMaterial::VxDbMaterial()
{
  makeImp<ImpMaterial>(this);
}

const VxString& VxDbMaterial::name() const
{
  assertReadEnabled();
  return impOf(this).name;
}

Velt::ErrorStatus VxDbMaterial::setName(const wchar_t* name)
{
  assertWriteEnabled();
  impOf(this).name = name;
  return Velt::Ok;
}

const VxCmColor& VxDbMaterial::color() const
{
  assertReadEnabled();
  return impOf(this).color;
}

Velt::ErrorStatus VxDbMaterial::setColor(const VxCmColor& color)
{
  assertWriteEnabled();
  impOf(this).color = color;
  return Velt::Ok;
}

// --- visual styles

namespace
{
using Kind = VxGiVisualStyle::Kind;

// Calls use(trait, value, operation) with a value of each trait's own type.
template<class Use> void forEachTrait(const VxGiVisualStyle& style, Use use)
{
  const auto with = [&](int trait, auto value) {
    int operation = 0;
    style.trait(trait, value, &operation);
    use(trait, value, operation);
  };
  for (int trait = 0; trait < VxGiVisualStyle::kTraitCount; ++trait)
    switch (VxGiVisualStyle::kindOf(trait))
    {
      case Kind::Int: with(trait, 0); break;
      case Kind::Double: with(trait, 0.0); break;
      case Kind::Bool: with(trait, false); break;
      case Kind::None: break;
    }
}

// The value of a trait under the code of its type, behind 90 and 91 with the trait and its operation.
constexpr int typeCode = 70, traitCode = 90, operationCode = 91, intCode = 92, realCode = 40, boolCode = 290;

class ImpVisualStyle : public VxDbImpObject
{
public:
  using VxDbImpObject::VxDbImpObject;

  VxGiVisualStyle style;

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) override
  {
    if (const Velt::ErrorStatus status = VxDbImpObject::dwgOutFields(filer))
      return status;
    filer->writeInt32(style.type());
    forEachTrait(style, [&](int, double value, int operation) {
      filer->writeDouble(value);
      filer->writeInt32(operation);
    });
    return filer->filerStatus();
  }
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer) override
  {
    if (const Velt::ErrorStatus status = VxDbImpObject::dwgInFields(filer))
      return status;
    Int32 type = 0;
    filer->readInt32(type);
    VxGiVisualStyle read;
    read.setType(type);
    forEachTrait(style, [&](int trait, auto value, int) {
      double number = 0;
      Int32  operation = 0;
      filer->readDouble(number);
      filer->readInt32(operation);
      read.setTrait(trait, decltype(value)(number), operation);
    });
    if (filer->filerStatus() == Velt::Ok)
      style = read;
    return filer->filerStatus();
  }
  Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer) override
  {
    VxDbImpObject::dxfOutFields(filer);
    filer->writeItem(100, styleMarker);
    filer->writeInt16(typeCode, Int16(style.type()));
    forEachTrait(style, [&](int trait, auto value, int operation) {
      using T = decltype(value);
      filer->writeInt32(traitCode, trait);
      filer->writeInt32(operationCode, operation);
      filer->writeItem(std::is_same_v<T, int> ? intCode : std::is_same_v<T, bool> ? boolCode : realCode, value);
    });
    return filer->filerStatus();
  }
  Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer) override
  {
    const Velt::ErrorStatus status = VxDbImpObject::dxfInFields(filer);
    if (status || !filer->atSubclassData(styleMarker))
      return status;
    int    trait = 0, operation = 0;
    resbuf item;
    while (filer->readItem(&item) == Velt::Ok)
    {
      const Int32*  number = item.get<Int32>();
      const Int16*  small = item.get<Int16>();
      const double* real = item.get<double>();
      if (item.type == typeCode && small)
        style.setType(*small);
      else if (item.type == traitCode && number)
        trait = *number;
      else if (item.type == operationCode && number)
        operation = *number;
      else if (item.type == intCode && number)
        style.setTrait(trait, int(*number), operation);
      else if (item.type == boolCode && small)
        style.setTrait(trait, *small != 0, operation);
      else if (item.type == realCode && real)
        style.setTrait(trait, *real, operation);
    }
    return filer->filerStatus();
  }
};

ImpVisualStyle& impOf(const VxDbVisualStyle* style)
{
  return static_cast<ImpVisualStyle&>(*style->imp());
}
}

VXDB_DEFINE_CLASS_WITH_IMP(VxDbVisualStyle, ImpVisualStyle)

VxDbVisualStyle::VxDbVisualStyle()
{
  makeImp<ImpVisualStyle>(this);
}

const VxGiVisualStyle& VxDbVisualStyle::style() const
{
  assertReadEnabled();
  return impOf(this).style;
}

bool VxDbVisualStyle::change(const VxGiVisualStyle& style)
{
  assertWriteEnabled();
  impOf(this).style = style;
  return true;
}

void VxDbVisualStyle::setType(int type)
{
  VxGiVisualStyle changed = style();
  changed.setType(type);
  change(changed);
}

// --- mappers

namespace
{
const wchar_t* mapperApplication = L"VX_MATERIAL_MAPPER";
constexpr int  optionCode = 1070, elementCode = 1040;
}

Velt::ErrorStatus vxdbSetMaterialMapper(VxDbObject* object, const VxGiMapper& mapper, VxDbDatabase* database)
{
  if (!object)
    return Velt::InvalidInput;
  if (!database)
    database = object->database();
  if (database)
    if (const Velt::ErrorStatus status = regAppName(database, mapperApplication))
      return status;
  VxResbufBuilder chain;
  chain.add(1001, mapperApplication);
  for (Int16 option : {mapper.projection, mapper.uTiling, mapper.vTiling, mapper.autoTransform})
    chain.add(optionCode, option);
  for (int row = 0; row < 4; ++row)
    for (int column = 0; column < 4; ++column)
      chain.add(elementCode, mapper.transform(row, column));
  resbuf*                 data = chain.take();
  const Velt::ErrorStatus status = object->setXData(data);
  vxutRelRb(data);
  return status;
}

Velt::ErrorStatus vxdbGetMaterialMapper(const VxDbObject* object, VxGiMapper& mapper)
{
  if (!object)
    return Velt::InvalidInput;
  VxGiMapper   read;
  Int16* const targets[] = {&read.projection, &read.uTiling, &read.vTiling, &read.autoTransform};
  resbuf*      data = object->xData(mapperApplication);
  int          options = 0, elements = 0;
  for (const resbuf* item = data; item; item = item->next)
    if (const Int16* option = item->get<Int16>(); option && options < 4)
      *targets[options++] = *option;
    else if (const double* element = item->get<double>(); element && elements < 16)
    {
      read.transform(elements / 4, elements % 4) = *element;
      ++elements;
    }
  vxutRelRb(data);
  if (options < 4 || elements < 16)
    return Velt::NoMapper;
  mapper = read;
  return Velt::Ok;
}
