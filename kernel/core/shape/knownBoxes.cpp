#include "knownBoxes.h"

namespace kel {

namespace {

thread_local KnownBoxes* latest = nullptr;

}   // namespace

KnownBoxes::KnownBoxes(std::initializer_list<TopoDS_Shape> shapes) : m_outer(latest)
{
  for (const TopoDS_Shape& shape : shapes)
    if (!find(shape))
      m_boxes.emplace_back(shape, std::nullopt);
  latest = this;
}

KnownBoxes::~KnownBoxes()
{
  latest = m_outer;
}

KnownBoxes* KnownBoxes::innermost()
{
  return latest;
}

void KnownBoxes::unwindTo(KnownBoxes* innermost)
{
  latest = innermost;
}

std::optional<Bnd_Box>* KnownBoxes::find(const TopoDS_Shape& shape)
{
  for (KnownBoxes* known = latest; known; known = known->m_outer)
    for (auto& [one, box] : known->m_boxes)
      if (one.IsSame(shape))
        return &box;
  return nullptr;
}

}   // namespace kel
