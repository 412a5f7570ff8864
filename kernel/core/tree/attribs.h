// The attributes of an entity: everything but its shape. A set of attributes never changes and may be shared: a copy of
// a body refers to the same sets, and every change makes a new one.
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
  std::vector<std::pair<std::string, Int64>> numbers;   // with their names, in the order in which they were attached
  std::vector<VxModeler::NamingId> names;
  std::optional<VxModeler::Origin> origin;   // only if the latest operation has made the entity
  int endCap = 0;   // of a swept or lofted body: 1 at the profile, 2 at the other end; otherwise 0
  bool mergeable = true;

  bool sameLook(const KelAttribs& o) const
  {
    return color == o.color && material == o.material && mapper == o.mapper && visualStyle == o.visualStyle;
  }
};

namespace kel {

struct Body;

const KelAttribs& attribsOf(const ENTITY&);

// Returns the attributes of an entity that descends from `parents`, in which entities of the changed body come first.
// Colour, material and visual style are those of the first parent. Null if no parent has attributes.
std::shared_ptr<const KelAttribs> inherit(const std::vector<const ENTITY*>& parents, bool keepOrigin);

// Returns what `clean` must not remove: edges between faces with different colours, materials, visual styles or
// numbers, edges marked as not mergeable, and vertices between edges that differ in such attributes. Different names do
// not keep faces apart.
TopTools_MapOfShape entitiesToKeep(const Body&);

// Name of a number that marks an edge with which a move has divided a face. Earlier releases can read such bodies as well.
inline constexpr const char* kFaceDivision = "FaceDivision";

// Returns the edges with which moves have divided faces, and which `clean` may remove.
TopTools_MapOfShape faceDivisions(const Body&);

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
