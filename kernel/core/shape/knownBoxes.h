// Bounding boxes of bodies that are needed again and again during one operation.
//
// While a KnownBoxes object exists, `boxOf` computes the box of each of its shapes only once. The shapes must not change during
// that time.
#pragma once

#include <Bnd_Box.hxx>
#include <TopoDS_Shape.hxx>

#include <initializer_list>
#include <optional>
#include <utility>
#include <vector>

namespace kel {

class KnownBoxes
{
public:
  explicit KnownBoxes(std::initializer_list<TopoDS_Shape> shapes);
  ~KnownBoxes();
  KnownBoxes(const KnownBoxes&) = delete;
  KnownBoxes& operator=(const KnownBoxes&) = delete;

  // Returns the box that is kept for the shape in this thread, still empty if it was not computed yet. Null if no KnownBoxes object
  // has this shape.
  static std::optional<Bnd_Box>* find(const TopoDS_Shape&);

  // For recovery from a fault, which skips destructors: unwindTo drops all objects that were created after `innermost`.
  static KnownBoxes* innermost();
  static void unwindTo(KnownBoxes* innermost);

private:
  std::vector<std::pair<TopoDS_Shape, std::optional<Bnd_Box>>> m_boxes;
  KnownBoxes* m_outer;
};

}   // namespace kel
