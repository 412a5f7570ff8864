// assocGeomRef.h
//
// References to geometry that an action is given: an object of the drawing, a part of one, or a constant. They are
// plain values that can be copied freely: what they own is shared and never changes. Parameters store them in the
// drawing (assocParams.h).
#pragma once

#include "dbEntity.h"
#include "geCurve.h"

#include <memory>

class BODY;

class VxDbGeomRef : public VxRxObject
{
  VXDB_CLASS(VxDbGeomRef)
public:
  VxRxObject* clone() const override = 0;
  virtual bool isEmpty() const = 0;
  // Returns a new entity with the present geometry of the object, the part or the constant, which the caller owns. Null
  // if there is none.
  virtual VxDbEntity* createEntity() const = 0;
};

// A reference to an object, together with the blocks that contain it, or to a part of an object. Both ids are empty for
// a constant.
class VxDbSubentRef : public VxDbGeomRef
{
  VXDB_CLASS(VxDbSubentRef)
public:
  const VxDbCompoundObjectId& entity() const { return m_entity; }
  VxDbSubentId subentId() const { return m_subentId; }
  bool isEmpty() const override { return m_entity.isEmpty(); }
  VxDbEntity* createEntity() const override;

protected:
  VxDbSubentRef() = default;
  explicit VxDbSubentRef(const VxDbFullSubentPath& path);
  VxDbSubentRef(const VxDbCompoundObjectId& entity, const VxDbSubentId& subentId)
    : m_entity(entity), m_subentId(subentId)
  {}

private:
  VxDbCompoundObjectId m_entity;
  VxDbSubentId m_subentId;
};

// A reference to a curve, or to an edge as the border of one of its faces.
class VxDbEdgeRef : public VxDbSubentRef
{
  VXDB_CLASS(VxDbEdgeRef)
public:
  VxDbEdgeRef() = default;
  explicit VxDbEdgeRef(const VxDbFullSubentPath& path) : VxDbSubentRef(path) {}
  explicit VxDbEdgeRef(const VxDbEntity* entity);   // if it is in no drawing, stores its geometry as a constant
  VxDbEdgeRef(const VxDbCompoundObjectId& entity, const VxDbSubentId& edge, const VxDbSubentId& face,
              const VxGeCurve3d* curve = nullptr);

  VxDbSubentId faceSubentity() const { return m_face; }
  void setFaceSubentity(const VxDbSubentId& face) { m_face = face; }
  const VxGeCurve3d* curve() const { return m_curve.get(); }   // the curve that was passed in; null for most references
  std::unique_ptr<VxGeCurve3d> presentCurve() const;           // null when there is no curve now

  VxRxObject* clone() const override { return new VxDbEdgeRef(*this); }
  bool isEmpty() const override { return VxDbSubentRef::isEmpty() && !m_curve; }
  VxDbEntity* createEntity() const override;

private:
  VxDbSubentId m_face;
  std::shared_ptr<const VxGeCurve3d> m_curve;
};

class VxDbVertexRef : public VxDbSubentRef
{
  VXDB_CLASS(VxDbVertexRef)
public:
  VxDbVertexRef() = default;
  explicit VxDbVertexRef(const VxDbFullSubentPath& path) : VxDbSubentRef(path) {}
  explicit VxDbVertexRef(const VxGePoint3d& point) : m_point(point), m_hasPoint(true) {}
  VxDbVertexRef(const VxDbCompoundObjectId& entity, const VxDbSubentId& vertex, const VxGePoint3d& point)
    : VxDbSubentRef(entity, vertex), m_point(point), m_hasPoint(true)
  {}

  VxGePoint3d point() const;   // the present position; the given point if the object cannot be read

  VxRxObject* clone() const override { return new VxDbVertexRef(*this); }
  bool isEmpty() const override { return VxDbSubentRef::isEmpty() && !m_hasPoint; }
  VxDbEntity* createEntity() const override;

private:
  VxGePoint3d m_point;
  bool m_hasPoint = false;
};

class VxDbFaceRef : public VxDbSubentRef
{
  VXDB_CLASS(VxDbFaceRef)
public:
  VxDbFaceRef() = default;
  explicit VxDbFaceRef(const VxDbFullSubentPath& path) : VxDbSubentRef(path) {}
  // Keeps a copy of the body, because the reference may outlive the original.
  VxDbFaceRef(const VxDbCompoundObjectId& entity, const VxDbSubentId& face, const BODY* body = nullptr);

  BODY* body() const { return m_body.get(); }   // owned by the reference

  VxRxObject* clone() const override { return new VxDbFaceRef(*this); }
  bool isEmpty() const override { return VxDbSubentRef::isEmpty() && !m_body; }

private:
  std::shared_ptr<BODY> m_body;
};

class VxDbPathRef : public VxDbGeomRef
{
  VXDB_CLASS(VxDbPathRef)
public:
  VxDbPathRef() = default;
  explicit VxDbPathRef(const VxArray<VxDbEdgeRef>& edges) : m_edges(edges) {}

  void setEdgeRefs(const VxArray<VxDbEdgeRef>& edges) { m_edges = edges; }
  const VxArray<VxDbEdgeRef>& edgeRefs() const { return m_edges; }
  bool isReferencePath() const;   // true if it has edges and none of them is a constant
  // Makes a new entity for each edge, which the caller owns. An edge without geometry is left out if `skipEmpty` is
  // true, otherwise the function fails.
  Velt::ErrorStatus getEntityArray(VxArray<VxDbEntity*>& entities, bool skipEmpty = false) const;

  VxRxObject* clone() const override { return new VxDbPathRef(*this); }
  bool isEmpty() const override { return m_edges.isEmpty(); }
  VxDbEntity* createEntity() const override;   // null unless the path has exactly one edge

private:
  VxArray<VxDbEdgeRef> m_edges;
};

// A coordinate system: a constant matrix, or one tied to an object or to parts of objects.
class VxDbCoordSystemRef
{
public:
  VxDbCoordSystemRef() = default;   // not valid
  explicit VxDbCoordSystemRef(const VxGeMatrix3d& matrix) : m_matrix(matrix), m_isValid(true) {}
  VxDbCoordSystemRef(const VxGeMatrix3d& matrix, const VxDbCompoundObjectId& object)
    : m_matrix(matrix), m_object(object), m_isValid(true)
  {}
  // Copies the parts, which are one face or three vertices.
  VxDbCoordSystemRef(const VxGeMatrix3d& matrix, const VxArray<VxDbSubentRef*>& subents);

  bool isValid() const { return m_isValid; }
  const VxGeMatrix3d& matrix() const { return m_matrix; }
  const VxDbCompoundObjectId& referenceObject() const { return m_object; }   // may be empty
  VxArray<VxDbSubentRef*> subentRefs() const;                                // owned by this reference

private:
  VxGeMatrix3d m_matrix;
  VxDbCompoundObjectId m_object;
  std::vector<std::shared_ptr<VxDbSubentRef>> m_subents;
  bool m_isValid = false;
};
