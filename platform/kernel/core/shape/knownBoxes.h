// Boxes of bodies that are asked for again and again while one operation works on them.
//
// As long as such an object lives, `boxOf` works out the box of each of these shapes only once. The shapes must stay as they
// are for that time; operands do.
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

  // Where the shape's box is kept in this thread, maybe still without one; null when nobody has announced the shape.
  static std::optional<Bnd_Box>* find(const TopoDS_Shape&);

  // For who comes back from a fault, which has skipped destructors: all that has been announced since is gone.
  static KnownBoxes* innermost();
  static void returnTo(KnownBoxes* innermost);

private:
  std::vector<std::pair<TopoDS_Shape, std::optional<Bnd_Box>>> m_boxes;
  KnownBoxes* m_outer;
};

}   // namespace kel
