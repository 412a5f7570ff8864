#include "dbResbuf.h"

VxResbufBuilder& VxResbufBuilder::addValue(int code, const vds_binary& chunk)
{
  return append(code, VxResBytes(chunk.bytes, chunk.bytes + chunk.length));
}

VxResbufBuilder& VxResbufBuilder::append(int code, VxResValue value)
{
  resbuf* item = new resbuf(code, std::move(value));
  (m_last ? m_last->next : m_first) = item;
  m_last = item;
  return *this;
}

resbuf* VxResbufBuilder::take()
{
  resbuf* chain = m_first;
  m_first = m_last = nullptr;
  return chain;
}

resbuf* vxdbCopyChain(const resbuf* chain)
{
  VxResbufBuilder copy;
  for (; chain; chain = chain->next)
    copy.addCopy(*chain);
  return copy.take();
}

bool vxdbEqualChains(const resbuf* a, const resbuf* b)
{
  for (; a && b; a = a->next, b = b->next)
    if (a->type != b->type || !(a->value == b->value))
      return false;
  return !a && !b;
}
