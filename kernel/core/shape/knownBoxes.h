// Bounding boxes of bodies that are needed again and again during one operation.
//
// While a KnownBoxes object exists, `boxOf` computes the box of each of its shapes only once; with `andOfFaces`, also that of each
// of their faces. The shapes must not change during that time.
#pragma once

#include <Bnd_Box.hxx>
#include <NCollection_DataMap.hxx>
#include <TopTools_ShapeMapHasher.hxx>
#include <TopoDS_Shape.hxx>

#include <initializer_list>
#include <optional>

namespace kel {

class KnownBoxes
{
public:
  explicit KnownBoxes(std::initializer_list<TopoDS_Shape> shapes, bool andOfFaces = false);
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
  NCollection_DataMap<TopoDS_Shape, std::optional<Bnd_Box>, TopTools_ShapeMapHasher> m_boxes;
  KnownBoxes* m_outer;
};

}   // namespace kel
