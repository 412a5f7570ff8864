/*
 * Reads and rewrites lists in a chain of extended data, where a list is a text item with its name
 * and the number items behind it. The constructor collects the numbers of the first list with that
 * name. `write` builds a new chain from the items to keep and the new list, which therefore moves
 * to the end.
 */
#include "namedXData.h"

#include "dbDictionary.h"
#include "dbResbuf.h"

#include "xdataCodes.h"
#include <memory>

using Velt::ErrorStatus;

namespace {

constexpr const wchar_t* kApplication = L"VELT";

bool isNamed(const resbuf& item, const wchar_t* name)
{
  const VxString* const text = item.type == XDataCode::Text ? item.get<VxString>() : nullptr;
  return text && *text == name;
}

int codeOf(const VxResValue& value)
{
  return std::holds_alternative<double>(value)  ? XDataCode::Real
         : std::holds_alternative<Int32>(value) ? XDataCode::Int32
                                                : XDataCode::Int16;
}

bool isNumber(const resbuf* item)
{
  return item && (item->type == XDataCode::Real || item->type == XDataCode::Int16 || item->type == XDataCode::Int32);
}

}   // namespace

NamedXData::NamedXData(const VxDbObject& object, const wchar_t* name)
{
  const VxResbufOwner data(object.xData(kApplication));
  const resbuf* item = data.get();
  while (item && !isNamed(*item, name))
    item = item->next;
  m_isThere = item != nullptr;
  // The condition itself moves `item` on, which skips the name and ends the list at the first item
  // that is not a number.
  while (item && isNumber(item = item->next))
    m_values.push_back(item->value);
}

ErrorStatus NamedXData::write(VxDbObject& object, const wchar_t* name, const std::vector<VxResValue>& values)
{
  if (values.empty() && !NamedXData(object, name).isThere())
    return Velt::Ok;
  VxResbufBuilder items;
  items.add(XDataCode::Application, kApplication);
  const VxResbufOwner data(object.xData(kApplication));
  // Starts behind the application item, which has already been added. A matching name is dropped
  // together with its numbers.
  for (const resbuf* item = data ? data->next : nullptr; item; item = item->next)
    if (!isNamed(*item, name))
      items.addCopy(*item);
    else
      while (isNumber(item->next))
        item = item->next;
  if (!values.empty())
    items.add(XDataCode::Text, name);
  for (const VxResValue& value : values)
    items.addCopy(resbuf(codeOf(value), value));
  if (object.database())
    regAppName(object.database(), kApplication);
  const VxResbufOwner written(items.take());
  return object.setXData(written.get());
}
