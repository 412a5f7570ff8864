// The members that every object has: its class, and the names of that class.
#include "objectMembers.h"

#include "rxQuery.h"

namespace {
class ObjectProperty : public VxRxProperty
{
public:
  using Read = VxRxValue (*)(VxRxClass* cls);
  ObjectProperty(const wchar_t* name, const VxRxValueType& type, Read read) : VxRxProperty(name, type), m_read(read) {}

protected:
  Velt::ErrorStatus subGetValue(const VxRxObject* object, VxRxValue& value) const override
  {
    if (!object)
      return Velt::WrongClass;
    value = m_read(object->isA());
    return Velt::Ok;
  }

private:
  Read m_read;
};

VxRxValue localizedName(VxRxClass* cls)
{
  const auto* text =
    static_cast<const VxRxLocalizedNameAttribute*>(cls->attributes().get(VxRxLocalizedNameAttribute::desc()));
  VxString name;
  if (!text || VxRxResourceLoader::loadString(cls, text->id(), 0, name) != Velt::Ok)
    name = cls->name();
  return name;
}
}   // namespace

void makeObjectMembers(VxRxMemberCollectionBuilder& builder, void*)
{
  const VxRxValueType& text = VxRxValueType::Desc<VxString>::value();
  const VxRxValueType& classPointer = VxRxValueType::Desc<VxRxClass*>::value();
  builder.add(new ObjectProperty(L"IsA", classPointer, [](VxRxClass* cls) { return VxRxValue(cls); }));
  builder.add(new ObjectProperty(L"ClassName", text, [](VxRxClass* cls) { return VxRxValue(VxString(cls->name())); }));
  builder.add(new ObjectProperty(L"LocalizedName", text, localizedName));
}
