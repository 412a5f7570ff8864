// dbStyle.h
//
// Materials and visual styles of a drawing, and how the texture of a material is mapped onto an object. Both are
// entries of dictionaries of the database; bodies keep a material's handle, entities its id.
#pragma once

#include "dbColor.h"
#include "dbObject.h"
#include "giStyle.h"

struct VxGiMapper;

class VxDbMaterial : public VxDbObject
{
  VXDB_CLASS_WITH_IMP(VxDbMaterial)
public:
  VxDbMaterial();

  const VxString& name() const;
  Velt::ErrorStatus setName(const wchar_t* name);
  const VxCmColor& color() const;
  Velt::ErrorStatus setColor(const VxCmColor& color);
};

// The operations of VxGiVisualStyle on an object of the database.
class VxDbVisualStyle : public VxDbObject
{
  VXDB_CLASS_WITH_IMP(VxDbVisualStyle)
public:
  enum Type { kWireframe = 4, kSection = 10 };

  VxDbVisualStyle();

  const VxGiVisualStyle& style() const;

  int type() const { return style().type(); }
  void setType(int type);

  // False, and nothing changes, if the trait has a value of another type.
  template<class T>
  bool setTrait(int n, T value, int operation = 1)
  {
    VxGiVisualStyle changed = style();
    return changed.setTrait(n, value, operation) && change(changed);
  }
  bool setTraitFlag(int n, UInt32 flag, bool on)
  {
    VxGiVisualStyle changed = style();
    return changed.setTraitFlag(n, flag, on) && change(changed);
  }
  template<class T>
  bool trait(int n, T& value, int* operation = nullptr) const
  {
    return style().trait(n, value, operation);
  }

private:
  bool change(const VxGiVisualStyle& style);
};

// The mapper is kept with the object's extended data, so it goes wherever the object goes. The database is that of the
// object, or the one that an object without id was made for. Velt::NoMapper without one; the mapper is untouched then.
Velt::ErrorStatus vxdbSetMaterialMapper(VxDbObject* object, const VxGiMapper& mapper, VxDbDatabase* database = nullptr);
Velt::ErrorStatus vxdbGetMaterialMapper(const VxDbObject* object, VxGiMapper& mapper);
