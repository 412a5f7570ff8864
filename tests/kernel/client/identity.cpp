// Tests a part that is edited step by step: every entity that still exists must be the same object, with all its
// attributes.
#include "kernelClient.h"

#include "dbColor.h"
#include "dbTypes.h"
#include "kelEdit.h"

#include <functional>

using namespace VxModeler;
using kelclient::BodyPtr;

// Gives each of the 18 entities of a box (6 faces and 12 edges) a colour, a number and a naming id
// made from its index, then edits the one body step by step. Since the index is part of all three
// attributes, an entity that swapped places with another would show the wrong values.
TEST(KernelIdentity, LivesThroughEveryStep)
{
  // Ownership leaves the smart pointer here; deleteEntity at the end of the test takes over its
  // duty.
  BODY* body = kelclient::box(20, 20, 20).release();
  VxArray<FACE*> faces;
  VxArray<EDGE*> edges;
  ASSERT_EQ(Query::getAllFaces(body, faces, false), Velt::Ok);
  ASSERT_EQ(Query::getAllEdges(body, edges, false), Velt::Ok);
  std::vector<ENTITY*> parts(faces.begin(), faces.end());
  parts.insert(parts.end(), edges.begin(), edges.end());
  for (size_t i = 0; i < parts.size(); ++i)
  {
    ASSERT_EQ(VxDbKel::setColor(parts[i], VxCmColor::fromIndex(int(i) + 1)), Velt::Ok);
    VxApp::attachIntAttribToEntity(parts[i], "number", Int64(i));
    setNamingIds(parts[i], {{1, uint32_t(i), 0}});
  }

  struct Step
  {
    const char* name;
    size_t left;
    std::function<Velt::ErrorStatus()> run;
  };
  // The steps build on each other and must run in this order. `left` counts the survivors among
  // the original 18, not the entities that a step adds: the hole keeps all of them, and the fillet
  // uses up the edge it rounds, which leaves 17.
  const Step steps[] = {
    {"hole", 18,
     [&] {
       BODY* drill = nullptr;
       VxApp::frustum(40, 3, 3, 3, drill);
       return VxApp::booleanBodies(2, drill, body);
     }},
    {"fillet", 17,
     [&] {
       VxApp::FilletEdges fillet;
       VxArray<EDGE*> one;
       // The array was filled before the hole was made, so this pointer is usable only because the
       // edge is still the same object.
       one.append(edges[0]);
       VxArray<double> radius, none;
       radius.append(2);
       return fillet.compute(one, radius, none, none, {}, {}, {}, {}, nullptr, nullptr);
     }},
    {"move", 17,
     [&] {
       return Base::transformBody(body, VxGeMatrix3d::translation({5, 6, 7})) ? Velt::Ok : Velt::KernelFailure;
     }},
    {"mirror", 17,
     [&] {
       VxGeMatrix3d mirror;
       // Turning one diagonal element negative reflects the body in x, which no rotation can do.
       mirror(0, 0) = -1;
       return Base::transformBody(body, mirror) ? Velt::Ok : Velt::KernelFailure;
     }},
    {"shell", 17, [&] { return VxApp::shellBody(body, &faces[5], 1, 1); }},   // a rim remains of the open face
  };
  for (const Step& step : steps)
  {
    SCOPED_TRACE(step.name);
    ASSERT_EQ(step.run(), Velt::Ok);
    size_t left = 0;
    for (size_t i = 0; i < parts.size(); ++i)
    {
      VxCmColor color;
      VxArray<Int64> numbers;
      std::vector<NamingId> names;
      if (Query::getOwningBody(parts[i]) != body)
      {   // the entity is gone, but queries must still be safe
        EXPECT_NE(VxDbKel::getColor(parts[i], color), Velt::Ok);
        continue;
      }
      ++left;
      ASSERT_EQ(VxDbKel::getColor(parts[i], color), Velt::Ok) << i;
      EXPECT_EQ(color, VxCmColor::fromIndex(int(i) + 1));
      VxApp::getIntAttribsFromEntity(parts[i], "number", numbers);
      ASSERT_EQ(numbers.length(), 1);
      EXPECT_EQ(numbers[0], Int64(i));
      getNamingIds(parts[i], names);
      EXPECT_EQ(names, (std::vector<NamingId>{{1, uint32_t(i), 0}}));
    }
    EXPECT_EQ(left, step.left);
  }
  Base::deleteEntity(body);
}
