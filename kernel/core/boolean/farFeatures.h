// Holes, pockets and bosses that are far from the other body of a boolean, from the tools of a trim, or from edges that vanish.
//
// A plate may have hundreds of them, and the engine would work through all of them again for each further one. Such a feature is a
// connected set of faces that meets the rest of the body only in inner loops of other faces. If the faces and these loops are left
// out, the body is still closed. So a feature is put aside for the operation and comes back unchanged.
#pragma once

#include "../outcome.h"

#include <Bnd_Box.hxx>

#include <vector>

namespace kel {

class FarFeatures
{
public:
  // `body` is a solid or a sheet; `place` is the box of the other body or of the edges.
  FarFeatures(const TopoDS_Shape& body, const Bnd_Box& place);

  bool areMany() const;            // enough for the engine to be faster without them
  bool areInCurvedFaces() const;   // some lie in curved faces, which then have to keep their surfaces
  const TopoDS_Shape& restOfBody() const { return m_rest; }   // the body without them

  // Puts the features back into the result of an operation on restOfBody(), and makes it the result for the whole body. `areKept`:
  // whether the operation keeps what is far from the other body. Fails if a feature no longer fits, for example because it would
  // connect two solids or its sheet was reversed.
  Outcome putBack(Outcome result, bool areKept) const;

private:
  struct Loop
  {
    TopoDS_Shape border;
    size_t feature;
  };
  struct Host   // a face with features
  {
    TopoDS_Shape face, closed;
    std::vector<Loop> loops;   // those that are put aside
  };

  std::vector<Host> m_hosts;
  std::vector<std::vector<TopoDS_Shape>> m_features;   // the faces of each feature
  TopoDS_Shape m_rest;
};

// Returns the faces of a body that come near a place, without most of the holes that do not. So a search there takes no longer on a
// large body than on a small one.
TopoDS_Shape partNear(const Bnd_Box& place, const TopoDS_Shape& body);

}   // namespace kel
