// shownBody.h
//
// A kernel body that can be shown: it owns the body, the cached graphics from which it is drawn ("picture"), and the ids of its
// parts. Entities with a body have one, and so may anything else that draws a body of its own.
//
// Another body clears graphics and ids, so that faces which no longer exist are neither drawn nor found. Call `changed` after a
// change of the body in place. Without a body, no kernel is needed. Several threads may draw the same object.
#pragma once

#include "dbColor.h"
#include "dbTypes.h"
#include "kelDraw.h"
#include "kernel/kelOwner.h"

#include <optional>

// Number and type of the lines on faces, if the settings of the drawing do not apply.
struct BodyLines
{
  UInt16 uCount = 0;
  UInt16 vCount = 0;
  Int32 type = 0;   // 0 isolines, 1 isoparameter curves of spline surfaces
};

// How a body is drawn where its faces have no properties of their own.
struct BodyLook
{
  VxCmEntityColor color;
  VxDbObjectId material;
  VxDbObjectId stylesOwner;   // its drawing holds the materials of faces; null: the drawing with the settings
  Int32 gripSize = 0;         // size of the points by which vertices are displayed
  bool hasTwoSides = false;   // faces are visible from both sides, even if they enclose a volume
  UInt32 analysis = 0;
  std::optional<BodyLines> lines;
  int primitive = 0;   // index of a history step, for the markers of its parts; 0 for the body of an entity
};

// Returns the host's present grip size. Must not be called while drawing on another thread.
Int32 currentGripSize();

class ShownBody
{
public:
  ShownBody() = default;
  explicit ShownBody(KelOwner<BODY>&& body) { set(std::move(body)); }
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
  void set(KelOwner<BODY>&& body);   // if there is too little memory, the caller keeps the body
  KelOwner<BODY> take();
  void changed();
  void discardPicture();   // the next drawing makes it anew
  // Returns false and changes nothing if there is no body, or if the matrix does not scale uniformly.
  bool transformBy(const VxGeMatrix3d& matrix);

  // The ids of faces, edges and vertices, which are their indices in the body, from 1. Only one enumeration of them can run at a
  // time.
  VxModeler::BodySubentIds& parts() { return m_parts; }
  const VxModeler::BodySubentIds& parts() const { return m_parts; }

  // Draws the body, as finely and with as many lines as the drawing's settings say.
  bool worldDraw(VxGiWorldDraw& draw, const BodyLook& look, VxDbDatabase* drawing) const;
  bool viewportDraw(VxGiViewportDraw& draw, const BodyLook& look, VxDbDatabase* drawing) const;   // silhouettes

  // Write and read what drawings store of the graphics: a single number.
  Velt::ErrorStatus writePicture(VxDbDwgFiler& filer, bool keepIsolines, VxDbDatabase* drawing) const;
  void readPicture(VxDbDwgFiler& filer);

private:
  void swap(ShownBody& other) noexcept;

  KelOwner<BODY> m_body;
  VxModeler::Draw::BodyGraphicsCache* m_picture = nullptr;   // never null while there is a body
  VxModeler::BodySubentIds m_parts;
};
