/*
 * Tests how steps and names are cloned within one PersSubentManager or into another. Ids are
 * cloned first, then prepareCloning is called, and only then are the cloned names checked and
 * lists of steps remapped. The lists take the place of bodies, so no geometry is needed.
 */
#include "streams.h"

#include <gtest/gtest.h>

using namespace PersSubentNaming;

namespace {

// In these tests, a body is represented by the list of its steps.
class Cloner : public IdCloner
{
public:
  using IdCloner::IdCloner;
  // Does nothing, as the tests remap their lists through remapped().
  void remapStepIdsInClonedBody(BODY*) override {}

  // A list that has been remapped before must come back unchanged, so isRemapped is asked before
  // any step is replaced.
  std::vector<uint32_t> remapped(std::vector<uint32_t> steps)
  {
    if (!isRemapped(steps))
      for (uint32_t& step : steps)
        step = cloneOfStep(step);
    return steps;
  }
};

PersSubentRecord faceOf(uint32_t step)
{
  PersSubentRecord record;
  record.own = {{step, 1, 0}};
  return record;
}

}   // namespace

TEST(NamingCloner, clonedNamesReferToEachOther)
{
  for (bool otherManager : {false, true})
  {
    SCOPED_TRACE(otherManager);
    PersSubentManager source(3), other(3);
    // Uses up the first number, so that blend and its clone cannot have the same number in
    // different managers.
    other.createNewStep();
    PersSubentManager& destination = otherManager ? other : source;

    const uint32_t blend = source.createNewStep(), second = source.createNewStep(), first = source.createNewStep();
    const uint32_t face = source.addPersSubent(faceOf(first));
    const ExplicitIds parents = {{first, 1, 0}, {second, 1, 0}};
    // This list of parents takes number 0, so the next one gets 1. The clones must keep both
    // numbers although their steps have changed.
    source.sourceNumber(blend, {{second, 8, 0}});
    ASSERT_EQ(source.sourceNumber(blend, parents), 1u);

    Cloner cloner(&source, &destination);
    cloner.mode = 2;
    // The parents are cloned in the opposite order, which reverses the order of their numbers.
    const uint32_t blendClone = cloner.cloneId(blend), firstClone = cloner.cloneId(first),
                   secondClone = cloner.cloneId(second), faceClone = cloner.cloneId(face);
    EXPECT_EQ(cloner.cloneId(blend), blendClone);
    // Zero and ids that the source does not know are passed through.
    EXPECT_EQ(cloner.cloneId(0), 0u);
    EXPECT_EQ(cloner.cloneId(777), 777u);
    // The ids were cloned in mode 2. The mode for the rest depends on whether source and
    // destination are the same manager.
    cloner.mode = otherManager ? 1 : 0;
    cloner.prepareCloning();

    EXPECT_EQ(destination.persSubent(faceClone)->own[0].step, firstClone);
    EXPECT_EQ(source.persSubent(face)->own[0].step, first);
    EXPECT_EQ(destination.sourceNumber(blendClone, {{firstClone, 1, 0}, {secondClone, 1, 0}}), 1u);
    EXPECT_EQ(destination.sourceNumber(blendClone, {{secondClone, 8, 0}}), 0u);
    EXPECT_EQ(source.sourceNumber(blend, parents), 1u);

    const std::vector<uint32_t> once = cloner.remapped({first, second, first, kStepOutsideDatabase});
    EXPECT_EQ(once, (std::vector<uint32_t>{firstClone, secondClone, firstClone, kStepOutsideDatabase}));
    // Remapping twice must not make clones of clones.
    EXPECT_EQ(cloner.remapped(once), once);
    // The number of a step that was not cloned may belong to another step in the destination manager, so it is replaced
    // by a new one.
    const std::vector<uint32_t> unknown = cloner.remapped({4711});
    EXPECT_EQ(unknown[0] == 4711, !otherManager);
    // The replacement is remembered: the same unknown step gets the same new number again.
    EXPECT_EQ(cloner.remapped({4711}), unknown);
    EXPECT_TRUE(!otherManager || destination.wasIssued(unknown[0]));
  }
}

TEST(NamingCloner, mapsOntoGivenIds)
{
  PersSubentManager origin(3), working(3);
  const uint32_t left = origin.createNewStep(), right = origin.createNewStep();
  const uint32_t copy = working.createNewStep(), edited = working.createNewStep();
  Cloner back(&working, &origin);
  back.addClonedPair(copy, right);
  EXPECT_EQ(back.cloneId(copy), right);
  // This step has no given partner, so it gets a new number from the origin manager, above those
  // already issued there.
  const uint32_t own = back.cloneId(edited);
  EXPECT_GT(own, right);
  // Both managers use the number 2, but for different steps.
  ASSERT_EQ(edited, right);
  // Each step may be replaced only once: copy becomes right, which is the number of edited in the
  // working manager, and a second pass would turn it into own.
  EXPECT_EQ(back.remapped({copy, edited}), (std::vector<uint32_t>{right, own}));
  EXPECT_TRUE(origin.isValidStep(left));
}

TEST(NamingCloner, redirectsAnExistingId)
{
  PersSubentManager manager(3);
  const uint32_t step = manager.createNewStep();
  const uint32_t face = manager.addPersSubent(faceOf(step));
  Cloner cloner(&manager, &manager);
  const uint32_t clone = cloner.cloneId(step);
  // Changes the record in place: the id of the face stays, and only the step inside it becomes the
  // clone.
  manager.remapPersSubentIdToClones(face, &cloner);
  EXPECT_EQ(manager.persSubent(face)->own[0].step, clone);
}
