// Extended data: values that applications attach to objects. Each application has its own.

#include "dbImpObjectExtras.h"
#include "dbResbuf.h"
#include "geMatrix.h"
#include "groupValues.h"
#include "vxText.h"

namespace {
constexpr int kApplicationGroup = 1001;

bool startsApplication(const resbuf* item)
{
  return item->type == kApplicationGroup;
}

bool isOfApplication(const resbuf* start, const wchar_t* application)
{
  const VxString* name = start->get<VxString>();
  return name && name->compareNoCase(application) == 0;
}

// The application's part of a chain: its 1001 and what follows, or null.
const resbuf* findApplication(const resbuf* chain, const wchar_t* application)
{
  for (; chain; chain = chain->next)
    if (startsApplication(chain) && isOfApplication(chain, application))
      return chain;
  return nullptr;
}

void addPart(VxResbufBuilder& out, const resbuf* start)
{
  out.addCopy(*start);
  for (const resbuf* item = start->next; item && !startsApplication(item); item = item->next)
    out.addCopy(*item);
}
}   // namespace

Velt::ErrorStatus VxDbImpObject::setXData(const resbuf* chain)
{
  if (!chain || !startsApplication(chain))
    return Velt::InvalidInput;
  for (const resbuf* item = chain; item; item = item->next)
    if (!vxdbIsExtendedDataGroup(item->type) || !vxdbFitsItsGroup(*item))
      return Velt::InvalidInput;
  assertWriteEnabled();
  VxResbufBuilder merged;
  for (const resbuf* item = xData(); item; item = item->next)
    if (startsApplication(item) && !findApplication(chain, item->get<VxString>()->c_str()))
      addPart(merged, item);
  for (const resbuf* item = chain; item; item = item->next)
    if (startsApplication(item) && item->next && !startsApplication(item->next))
      addPart(merged, item);   // an application name without values only removes the old data
  replaceXData(merged.take());
  m_flags |= kXDataModified;
  return Velt::Ok;
}

void VxDbImpObject::replaceXData(resbuf* chain)
{
  if (!chain && !m_extras)
    return;
  vxutRelRb(extras().xData);
  m_extras->xData = chain;
}

const resbuf* VxDbImpObject::xData() const
{
  return m_extras ? m_extras->xData : nullptr;
}

Velt::ErrorStatus VxDbImpObject::xDataTransformBy(const VxGeMatrix3d& matrix)
{
  if (!xData())
    return Velt::Ok;
  assertWriteEnabled();
  const double scale = matrix.scale();
  for (resbuf* item = m_extras->xData; item; item = item->next)
  {
    VxResPoint* xyz = std::get_if<VxResPoint>(&item->value);
    double* size = std::get_if<double>(&item->value);
    auto replace = [&](const auto& moved) { *xyz = {moved.x, moved.y, moved.z}; };
    if (xyz && item->type == 1011)   // a place
      replace(matrix * VxGePoint3d((*xyz)[0], (*xyz)[1], (*xyz)[2]));
    else if (xyz && item->type == 1012)   // a distance with a direction
      replace(matrix * VxGeVector3d((*xyz)[0], (*xyz)[1], (*xyz)[2]));
    else if (xyz && item->type == 1013)   // a direction
      replace((matrix * VxGeVector3d((*xyz)[0], (*xyz)[1], (*xyz)[2])).normal());
    else if (size && (item->type == 1041 || item->type == 1042))   // a distance, a factor
      *size *= scale;
  }
  m_flags |= kXDataModified;
  return Velt::Ok;
}

Velt::ErrorStatus VxDbObject::setXData(const resbuf* chain)
{
  return m_imp->setXData(chain);
}

resbuf* VxDbObject::xData(const wchar_t* application) const
{
  if (!application)
    return vxdbCopyChain(m_imp->xData());
  VxResbufBuilder out;
  if (const resbuf* start = findApplication(m_imp->xData(), application))
    addPart(out, start);
  return out.take();
}

bool VxDbObject::hasXData(const wchar_t* application) const
{
  return application ? findApplication(m_imp->xData(), application) != nullptr : m_imp->xData() != nullptr;
}

void VxDbObject::discardXData()
{
  VxResbufBuilder names;
  for (const resbuf* item = m_imp->xData(); item; item = item->next)
    if (startsApplication(item))
      names.addCopy(*item);
  resbuf* chain = names.take();
  if (chain)
    m_imp->setXData(chain);
  vxutRelRb(chain);
}
