#include "namedXData.h"

#include "dbDictionary.h"
#include "dbResbuf.h"

#include <memory>

using Velt::ErrorStatus;

namespace {

constexpr const wchar_t* application = L"VELT";
constexpr int applicationCode = 1001, textCode = 1000, realCode = 1040, integerCode = 1070, longCode = 1071;

bool isNamed(const resbuf& item, const wchar_t* name)
{
  const VxString* const text = item.type == textCode ? item.get<VxString>() : nullptr;
  return text && *text == name;
}

int codeOf(const VxResValue& value)
{
  return std::holds_alternative<double>(value)  ? realCode
         : std::holds_alternative<Int32>(value) ? longCode
                                                : integerCode;
}

bool isNumber(const resbuf* item)
{
  return item && (item->type == realCode || item->type == integerCode || item->type == longCode);
}

}   // namespace

NamedXData::NamedXData(const VxDbObject& object, const wchar_t* name)
{
  const VxResbufOwner data(object.xData(application));
  const resbuf* item = data.get();
  while (item && !isNamed(*item, name))
    item = item->next;
  m_isThere = item != nullptr;
  while (item && isNumber(item = item->next))
    m_values.push_back(item->value);
}

ErrorStatus NamedXData::write(VxDbObject& object, const wchar_t* name, const std::vector<VxResValue>& values)
{
  if (values.empty() && !NamedXData(object, name).isThere())
    return Velt::Ok;
  VxResbufBuilder items;
  items.add(applicationCode, application);
  const VxResbufOwner data(object.xData(application));
  for (const resbuf* item = data ? data->next : nullptr; item; item = item->next)
    if (!isNamed(*item, name))
      items.addCopy(*item);
    else
      while (isNumber(item->next))
        item = item->next;
  if (!values.empty())
    items.add(textCode, name);
  for (const VxResValue& value : values)
    items.addCopy(resbuf(codeOf(value), value));
  if (object.database())
    regAppName(object.database(), application);
  const VxResbufOwner written(items.take());
  return object.setXData(written.get());
}
