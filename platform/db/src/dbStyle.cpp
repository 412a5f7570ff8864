/*
 * Stores materials and visual styles as database objects, and material mappers as extended data on
 * any object. Materials and visual styles keep their values in an implementation object that the
 * constructor makes, and one listFields() per class serves both reading and writing. The accessors
 * check the open state before they touch these values. A mapper is flattened into a chain of four
 * integers and sixteen doubles, and the getter relies on the order in which the setter wrote them.
 */
#include "dbStyle.h"

#include "dbDatabase.h"
#include "dbDictionary.h"
#include "dbImpFieldsObject.h"
#include "dbResbuf.h"
#include "dbSymbolTables.h"
#include "giMapper.h"

// --- materials

namespace {
class ImpMaterial : public VxDbImpFieldsObject
{
public:
  using VxDbImpFieldsObject::VxDbImpFieldsObject;

  VxString name;
  VxCmColor color;

protected:
  void listFields(VxDbFields& fields) override
  {
    fields.beginClass(L"VxDbMaterial");
    fields.value(1, name);
    fields.value(62, color);
  }
};

ImpMaterial& impOf(const VxDbMaterial* material)
{
  // The cast holds because the constructor of VxDbMaterial makes an ImpMaterial.
  return static_cast<ImpMaterial&>(*material->imp());
}
}   // namespace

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
  // Has to come before the assignment, because the undo image must show the object as it was.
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

namespace {
class ImpVisualStyle : public VxDbImpFieldsObject
{
public:
  using VxDbImpFieldsObject::VxDbImpFieldsObject;

  VxGiVisualStyle style;

protected:
  void listFields(VxDbFields& fields) override
  {
    fields.beginClass(L"VxDbVisualStyle");
    Int32 type = style.type();
    fields.value(90, type);
    // The type is set before the traits are read, so the traits from the file are applied on top
    // of it.
    if (fields.isReading())
      style.setType(type);
    // Traits are filed by ascending number, without the number itself, so the numbering and the
    // kinds determine the file layout.
    for (int trait = 0; trait < VxGiVisualStyle::kTraitCount; ++trait)
      switch (VxGiVisualStyle::kindOf(trait))
      {
      case VxGiVisualStyle::Kind::Int: list(fields, trait, 91, 0); break;
      case VxGiVisualStyle::Kind::Double: list(fields, trait, 40, 0.0); break;
      case VxGiVisualStyle::Kind::Bool: list(fields, trait, 290, false); break;
      case VxGiVisualStyle::Kind::None: break;
      }
  }

private:
  template<class T>
  void list(VxDbFields& fields, int trait, int code, T value)
  {
    // These start values are what is left if the style has nothing to give. When writing, they are
    // replaced by those of the style; when reading, by those of the file, which then go back into
    // the style.
    Int32 operation = 0;
    style.trait(trait, value, &operation);
    fields.value(92, operation);
    fields.value(code, value);
    if (fields.isReading())
      style.setTrait(trait, value, operation);
  }
};

ImpVisualStyle& impOf(const VxDbVisualStyle* style)
{
  return static_cast<ImpVisualStyle&>(*style->imp());
}
}   // namespace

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
  // Works on a copy, so that the style itself changes only in change(), after the check for write
  // access.
  VxGiVisualStyle changed = style();
  changed.setType(type);
  change(changed);
}

// --- mappers

namespace {
const wchar_t* kMapperApplication = L"VX_MATERIAL_MAPPER";
constexpr int kOptionCode = 1070, kElementCode = 1040;
}   // namespace

Velt::ErrorStatus vxdbSetMaterialMapper(VxDbObject* object, const VxGiMapper& mapper, VxDbDatabase* database)
{
  if (!object)
    return Velt::InvalidInput;
  // The given database wins over the object's own. If there is neither, the application name is
  // not registered, but the data is still attached.
  if (!database)
    database = object->database();
  if (database)
    if (const Velt::ErrorStatus status = regAppName(database, kMapperApplication))
      return status;
  VxResbufBuilder chain;
  chain.add(1001, kMapperApplication);
  for (Int16 option : {mapper.projection, mapper.uTiling, mapper.vTiling, mapper.autoTransform})
    chain.add(kOptionCode, option);
  // Row by row: row 1, column 2 is element 1 * 4 + 2 = 6, which the getter puts back with 6 / 4
  // and 6 % 4.
  for (int row = 0; row < 4; ++row)
    for (int column = 0; column < 4; ++column)
      chain.add(kElementCode, mapper.transform(row, column));
  resbuf* data = chain.take();
  const Velt::ErrorStatus status = object->setXData(data);
  // The chain is still ours after setXData(), whether that succeeded or not.
  vxutRelRb(data);
  return status;
}

Velt::ErrorStatus vxdbGetMaterialMapper(const VxDbObject* object, VxGiMapper& mapper)
{
  if (!object)
    return Velt::InvalidInput;
  // Filled instead of the caller's mapper, which stays unchanged if the data is incomplete.
  VxGiMapper read;
  Int16* const targets[] = {&read.projection, &read.uTiling, &read.vTiling, &read.autoTransform};
  resbuf* data = object->xData(kMapperApplication);
  int options = 0, elements = 0;
  // Items are told apart by type alone, and each type has its own counter. The application name at
  // the head of the chain is neither type and is passed over.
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
