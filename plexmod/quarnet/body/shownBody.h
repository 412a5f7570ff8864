// shownBody.h
//
// A kernel body that can be shown: the body, the picture from which it is drawn, and the ids of its parts. A value that
// owns all three. Entities with a body have one; so may whatever else draws a body of its own.
//
// Another body empties picture and ids, so nobody draws or finds faces that are gone. Who changes the body in place says
// so with `changed`. An empty one needs no kernel. Several threads may draw the same one.
#pragma once

#include "dbColor.h"
#include "dbTypes.h"
#include "kelDraw.h"
#include "kernel/kelOwner.h"

#include <optional>

// Lines on faces, where they are not the drawing's.
struct BodyLines
{
  UInt16 uCount = 0;
  UInt16 vCount = 0;
  Int32 type = 0;   // 0 isolines, 1 isoparameter curves of spline surfaces
};

// How a body is drawn, beside what its faces have of their own.
struct BodyLook
{
  VxCmEntityColor color;
  VxDbObjectId material;
  VxDbObjectId home;          // whose drawing knows the materials of faces; null: the one whose settings are followed
  Int32 gripSize = 0;         // of the points that vertices are drawn as
  bool hasTwoSides = false;   // faces are seen from both, even where they enclose a volume
  UInt32 analysis = 0;
  std::optional<BodyLines> lines;
  int primitive = 0;   // goes into the markers of the parts; 0 for the body of an entity
};

// What the host says now. Not to be asked while drawing beside other threads.
Int32 currentGripSize();

class ShownBody
{
public:
  ShownBody() = default;
  explicit ShownBody(KelOwner<BODY> body) { set(std::move(body)); }
  ShownBody(const ShownBody& other);   // empty when the kernel cannot copy the body
  ShownBody(ShownBody&& other) noexcept { swap(other); }
  ~ShownBody();
  ShownBody& operator=(ShownBody other) noexcept
  {
    swap(other);
    return *this;
  }

  BODY* body() const { return m_body.get(); }
  explicit operator bool() const { return m_body != nullptr; }
  void set(KelOwner<BODY> body);
  KelOwner<BODY> take();
  void changed();
  // False, and nothing is changed, without a body and for a matrix that does not scale alike in all directions.
  bool transformBy(const VxGeMatrix3d& matrix);

  // Faces, edges and vertices by their places in the body, from 1. There is one walk over them at a time.
  VxModeler::BodySubentIds& parts() { return m_parts; }
  const VxModeler::BodySubentIds& parts() const { return m_parts; }

  // The drawing says how finely, and with how many lines.
  bool worldDraw(VxGiWorldDraw& draw, const BodyLook& look, VxDbDatabase* drawing) const;
  bool viewportDraw(VxGiViewportDraw& draw, const BodyLook& look, VxDbDatabase* drawing) const;   // silhouettes

  // What drawings keep of the picture: one word.
  Velt::ErrorStatus writePicture(VxDbDwgFiler& filer, bool keepIsolines, VxDbDatabase* drawing) const;
  void readPicture(VxDbDwgFiler& filer);

private:
  void swap(ShownBody& other) noexcept;

  KelOwner<BODY> m_body;
  VxModeler::Draw::BodyGraphicsCache* m_picture = nullptr;   // there whenever the body is
  VxModeler::BodySubentIds m_parts;
};
