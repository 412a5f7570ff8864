// Helpers for tests: bodies made by the kernel whose entities get persistent names, and functions that find entities by
// position.
#pragma once

#include "../../../kernel/client/kernelClient.h"
#include "kelEdit.h"
#include "kelSurf.h"
#include "namingKel.h"

#include "dbColor.h"
#include "dbTypes.h"

using kelclient::BodyPtr;
using namespace PersSubentNaming;
using namespace VxModeler;

// The kernel makes its box around the origin, so moving it by the vector to the center puts it in
// place.
inline BodyPtr boxAt(const VxGePoint3d& center, double length, double width, double height)
{
  BodyPtr body = kelclient::box(length, width, height);
  EXPECT_TRUE(Base::transformBody(body.get(), VxGeMatrix3d::translation(center.asVector())));
  return body;
}

// The value is passed to the kernel as a number, so the order of these must not change.
enum class Bool { unite, intersect, subtract };

inline BodyPtr combine(BodyPtr blank, BodyPtr tool, Bool operation)
{
  // Both bodies give up their pointers before the call, and the caller gets back whatever result
  // points to afterwards.
  BODY *one = tool.release(), *result = blank.release();
  EXPECT_EQ(VxApp::booleanBodies(int(operation), one, result), Velt::Ok);
  return BodyPtr(result);
}

// Only the specializations below have a body. Each returns the first match; if there is none, the
// test is marked as failed and goes on with a null pointer.
template<class Entity>
Entity* at(const BodyPtr& body, const VxGePoint3d& place);

template<>
inline EDGE* at<EDGE>(const BodyPtr& body, const VxGePoint3d& place)
{
  for (const Topo::VxKelEdge& edge : Topo::VxKelBody(body.get()).getEdges())
    if (edge.getMidPoint().isEqualTo(place))
      return edge.entity();
  ADD_FAILURE() << "no edge there";
  return nullptr;
}

template<>
inline FACE* at<FACE>(const BodyPtr& body, const VxGePoint3d& place)
{
  // A point on an edge may belong to several faces, so pass one inside the face that is meant.
  for (const Topo::VxKelFace& face : Topo::VxKelBody(body.get()).getFaces())
    if (face.contains(place))
      return face.entity();
  ADD_FAILURE() << "no face there";
  return nullptr;
}

template<>
inline VERTEX* at<VERTEX>(const BodyPtr& body, const VxGePoint3d& place)
{
  for (const Topo::VxKelVertex& vertex : Topo::VxKelBody(body.get()).getVertices())
    if (vertex.getPoint().isEqualTo(place))
      return vertex.entity();
  ADD_FAILURE() << "no vertex there";
  return nullptr;
}

// Ties the names in a manager to bodies: primitive() names a fresh body for a step, idOf() makes
// an id for an entity, and find() looks that id up in the same or another body.
struct Named
{
  PersSubentManager manager{3};

  BodyPtr primitive(uint32_t step, BodyPtr body)
  {
    SolidReevaluate::reevaluatePrimitive(&manager, step, false, body.get());
    EXPECT_TRUE(SolidReevaluateUtils::doesBodyHaveMandatoryExplicitIds(body.get()));
    return body;
  }

  // The new id is looked up at once and must lead back to this entity alone, so a later failure is
  // due to the change of the body.
  uint32_t idOf(const BodyPtr& body, const ENTITY* entity)
  {
    const uint32_t id = SolidPersSubentManager::createNewPersSubent(&manager, body.get(), entity, false);
    EXPECT_NE(id, 0u);
    EXPECT_EQ(find(id, body), std::vector<ENTITY*>{const_cast<ENTITY*>(entity)}) << "as it was named";
    return id;
  }

  // Gives several entities if the named one was split, and none if it is gone.
  std::vector<ENTITY*> find(uint32_t id, const BodyPtr& body)
  {
    std::vector<ENTITY*> found;
    SolidPersSubentManager::getEntitiesFromPersSubentId(&manager, id, body.get(), nullptr, found);
    return found;
  }
};

// Faces come first, then edges, then vertices. Tests compare two bodies by index and rely on this
// order.
inline std::vector<ENTITY*> entitiesOf(const BodyPtr& body)
{
  std::vector<FACE*> faces;
  std::vector<EDGE*> edges;
  std::vector<VERTEX*> vertices;
  KELInterface::getAllBodyFacesEdgesVertices(body.get(), &faces, &edges, &vertices);
  std::vector<ENTITY*> entities(faces.begin(), faces.end());
  entities.insert(entities.end(), edges.begin(), edges.end());
  entities.insert(entities.end(), vertices.begin(), vertices.end());
  return entities;
}

// Repeats are kept: a fresh box gives the same step six times, once for each face.
inline std::vector<uint32_t> stepsOf(const BodyPtr& body)
{
  std::vector<uint32_t> steps;
  KELInterface::getAllStepIdsFromBody(body.get(), steps);
  return steps;
}
