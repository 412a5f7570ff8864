// Everything on an entity beside its shape. A set of attributes never changes and is shared: copying a body copies
// pointers, a change makes a new set.
#pragma once

#include "kelTypes.h"

#include <TopTools_MapOfShape.hxx>

#include <array>
#include <optional>
#include <string>
#include <utility>

struct KelAttribs
{
  struct Mapper
  {
    std::array<int16_t, 4> kinds;    // projection, automatic transform, tiling along u and v
    std::array<double, 16> matrix;   // row by row
    bool operator==(const Mapper& o) const { return kinds == o.kinds && matrix == o.matrix; }
    bool operator!=(const Mapper& o) const { return !(*this == o); }
  };

  std::optional<uint32_t> color;      // as the drawing keeps colours, in 32 bits
  std::optional<uint64_t> material;   // handle
  std::optional<Mapper> mapper;
  std::optional<uint64_t> visualStyle;                  // handle
  std::vector<std::pair<std::string, Int64>> numbers;   // as they were attached
  std::vector<VxModeler::NamingId> names;
  std::optional<VxModeler::Origin> origin;   // of the latest operation only
  int endCap = 0;                            // 1 at the profile, 2 at the other end
  bool mergeable = true;

  bool sameLook(const KelAttribs& o) const
  {
    return color == o.color && material == o.material && mapper == o.mapper && visualStyle == o.visualStyle;
  }
};

namespace kel {

struct Body;

const KelAttribs& attribsOf(const ENTITY&);

// The set of an entity that continues `parents`, the changed body's first. Its look is that of the first one. Null when
// there is nothing to carry.
std::shared_ptr<const KelAttribs> inherit(const std::vector<const ENTITY*>& parents, bool keepOrigin);

// What cleaning must not join away: edges between faces that look different or carry other numbers, edges marked not
// mergeable, and vertices between edges that differ so. Faces with different names do merge.
TopTools_MapOfShape keptApart(const Body&);

// Changes one entity's attributes, so that a rollback can undo it.
void changeAttribs(ENTITY&, const KelAttribs&);

template<class F>
void changeAttribs(ENTITY& entity, F&& change)
{
  KelAttribs attribs = attribsOf(entity);
  change(attribs);
  changeAttribs(entity, static_cast<const KelAttribs&>(attribs));
}

}   // namespace kel
