// Tests of extruded surfaces that follow a line and two values of their action.
#include "followedCurves.h"

#include "assocClone.h"
#include "assocVariable.h"
#include "dbClone.h"
#include "dbDictionary.h"
#include "dbStyle.h"
#include "giMapper.h"
#include "throughFile.h"

#include <cmath>

namespace {

class ExtrudedActions : public FollowedCurves
{
protected:
  void SetUp() override
  {
    FollowedCurves::SetUp();
    line = post(drawing, new VxDbLine({0, 0, 0}, {10, 0, 0}));
    surface = extrude(line);
  }

  // Looks the action up from the surface at each call, so it needs a surface that is still linked.
  template<class Change>
  void editMaker(const Change& change)
  {
    edit<VxDbAssocExtrudedSurfaceActionBody>(makerOf(surface), change);
  }
  // Reads the height from the action, not from the surface, so that tests can see whether both
  // agree. The text is empty when the height is a plain number.
  double heightInAction(VxString* expression = nullptr) const
  {
    VxString text, evaluator;
    const double height =
      VxDbObjectPointer<VxDbAssocExtrudedSurfaceActionBody>(makerOf(surface))->height(text, evaluator);
    if (expression)
      *expression = text;
    return height;
  }
  VxDbObjectId addVariable(const wchar_t* name, double value) { return addVariable(drawing, name, value); }
  static VxDbObjectId addVariable(VxDbDatabase& drawing, const wchar_t* name, double value)
  {
    VxDbObjectId id;
    command(drawing, [&] {
      auto* const variable = new VxDbAssocVariable;
      drawing.addVxDbObject(variable, id);
      // The network takes the variable by its id, which exists only after the variable has been
      // added to the drawing.
      VxDbObjectPointer<VxDbAssocNetwork>(VxDbAssocNetwork::getInstanceFromDatabase(&drawing, true))->addAction(id);
      EXPECT_EQ(variable->setName(name), 0);
      EXPECT_EQ(variable->setValue(value), 0);
      variable->close();
    });
    return id;
  }
  VxDbObjectId line, surface;
};

TEST_F(ExtrudedActions, FollowsTheLine)
{
  EXPECT_NEAR(areaAt(surface), 50, 1e-6);
  stretch(line, 12);
  EXPECT_NEAR(areaAt(surface), 60, 1e-6);
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_NEAR(areaAt(surface), 50, 1e-6);
  EXPECT_EQ(VxDbObjectPointer<VxDbLine>(line)->endPoint(), VxGePoint3d(10, 0, 0));
  ASSERT_EQ(vxdbRedo(&drawing), 0);
  EXPECT_NEAR(areaAt(surface), 60, 1e-6);
  // A further stretch shows that undo and redo restored the link and not just the shapes: 14 * 5 =
  // 70.
  stretch(line, 14);
  EXPECT_NEAR(areaAt(surface), 70, 1e-6) << "the link lasts through undo and redo";
}

// Faces keep their materials, with their mapping, also when the surface is rebuilt.
TEST_F(ExtrudedActions, FacesKeepTheirMaterials)
{
  const VxDbSubentId face(VxDb::kFaceSubentType, 1);
  VxGiMapper mapper;
  mapper.projection = 2;
  mapper.uTiling = 3;
  VxDbObjectId steel;
  {
    const VxDbObjectPointer<VxDbDictionary> materials(drawing.materialDictionaryId(), VxDb::kForWrite);
    auto* const material = new VxDbMaterial;
    ASSERT_EQ(materials->setAt(L"Steel", material, steel), 0);
    material->close();
  }
  // Compares handles, not ids, because the copy read from a file has its own ids. When nothing is
  // set, both lookups must fail and leave the null id and the default mapper, which differ from
  // what was assigned.
  const auto expectLooks = [&](const VxDbObjectId& id, bool areThere) {
    const VxDbObjectPointer<VxDbSurface> open(id);
    VxDbObjectId material;
    VxGiMapper found;
    EXPECT_EQ(open->getSubentMaterial(face, material) == 0, areThere);
    EXPECT_EQ(material.handle() == steel.handle(), areThere);
    EXPECT_EQ(open->getSubentMaterialMapper(face, found) == 0, areThere);
    EXPECT_EQ(found == mapper, areThere);
  };
  edit<VxDbSurface>(surface, [&](VxDbSurface& surface) {
    EXPECT_EQ(surface.setSubentMaterial(face, steel), 0);
    EXPECT_EQ(surface.setSubentMaterialMapper(face, mapper), 0);
  });
  stretch(line, 12);
  expectLooks(surface, true);
  for (const bool asText : {false, true})
  {
    VxDbDatabase read(false);
    ASSERT_EQ(throughFile(drawing, file("looks"), asText, read), 0);
    expectLooks(counterpart(read, surface), true);
  }
  // Two steps back take away the stretch and then the edit that set the material and mapping.
  for (int i = 0; i < 2; ++i)
    ASSERT_EQ(vxdbUndo(&drawing), 0);
  expectLooks(surface, false);
}

TEST_F(ExtrudedActions, NothingFollowsALineOfAnotherDrawing)
{
  VxDbDatabase other;
  const VxDbObjectId there = post(other, new VxDbLine({0, 0, 0}, {10, 0, 0}));
  VxDbSweepOptions options;
  VxDbObjectId action;
  // The line lies in another drawing than the surface, so the action must be refused. The stretch
  // afterwards shows that the refusal left the existing link intact.
  command([&] {
    EXPECT_EQ(VxDbAssocSurfaceActionFactory::createExtrudedSurfaceAction(surface, pathOf(there), {0, 0, 5}, options,
                                                                         true, action),
              Velt::InvalidInput);
  });
  stretch(line, 12);
  EXPECT_NEAR(areaAt(surface), 60, 1e-6);
}

TEST_F(ExtrudedActions, ValuesRuleTheSurfaceAndFollowIt)
{
  stretch(line, 12);
  EXPECT_EQ(heightInAction(), 5);
  int unit = -1;
  VxDbObjectPointer<VxDbAssocActionBody>(makerOf(surface))->getValueParamUnitType(L"ExtrusionHeight", unit);
  EXPECT_EQ(unit, VxDbAssocActionBody::kDistance);

  const VxDbObjectId h = addVariable(L"h", 4);
  // The expression wins over the number passed with it: h*2 gives 8, so the area is 12 * 8 = 96
  // and not 12 * 1. Setting h to 5 then makes it 12 * 10 = 120.
  editMaker([](VxDbAssocExtrudedSurfaceActionBody& maker) { EXPECT_EQ(maker.setHeight(1, L"h*2"), 0); });
  EXPECT_NEAR(areaAt(surface), 96, 1e-6);
  edit<VxDbAssocVariable>(h, [](VxDbAssocVariable& variable) { variable.setValue(5.0); });
  EXPECT_NEAR(areaAt(surface), 120, 1e-6);
  // None of these yields a usable number. Each must be refused without disturbing h*2, so the area
  // stays 120.
  for (const wchar_t* nonsense : {L"1,2", L"1/0", L"unknown"})
    editMaker([&](VxDbAssocExtrudedSurfaceActionBody& maker) {
      EXPECT_EQ(maker.setHeight(1, nonsense), Velt::InvalidInput) << nonsense;
    });
  EXPECT_NEAR(areaAt(surface), 120, 1e-6);

  // Here the height is set on the surface itself. The action must take over the 3 and drop its
  // expression, or the next evaluation would bring back the height of 10.
  edit<VxDbExtrudedSurface>(surface, [](VxDbExtrudedSurface& surface) { EXPECT_EQ(surface.setHeight(3), 0); });
  EXPECT_NEAR(areaAt(surface), 36, 1e-6);
  VxString expression;
  EXPECT_EQ(heightInAction(&expression), 3);
  EXPECT_TRUE(expression.isEmpty());

  // A negative height reverses the direction once, not at every evaluation.
  editMaker([](VxDbAssocExtrudedSurfaceActionBody& maker) { EXPECT_EQ(maker.setHeight(-2), 0); });
  // Two evaluations are needed: if each one reversed the direction again, the surface would be
  // above the line after one of them and its lowest z would be 0.
  for (const double length : {10, 12})
  {
    stretch(line, length);
    EXPECT_NEAR(extentsOf(surface).minPoint().z, -2, 1e-3);
  }
}

TEST_F(ExtrudedActions, TaperedOnesStaySo)
{
  const VxDbObjectId circle = post(drawing, new VxDbCircle({}, VxGeVector3d::kZAxis, 2)), tower = extrude(circle);
  edit<VxDbAssocExtrudedSurfaceActionBody>(makerOf(tower), [](VxDbAssocExtrudedSurfaceActionBody& maker) {
    EXPECT_EQ(maker.setTaperAngle(std::atan(0.2)), 0);
  });
  // Over a height of 5 the radius shrinks by 5 * 0.2 = 1, from 2 to 1. The side of a cone frustum
  // is pi * (r1 + r2) * slant, with slant sqrt(5² + 1²) = sqrt(26).
  EXPECT_NEAR(areaAt(tower), pi * (2 + 1) * std::sqrt(26), 1e-3);
  edit<VxDbCircle>(circle, [](VxDbCircle& circle) { circle.setRadius(4); });
  EXPECT_NEAR(areaAt(tower), pi * (4 + 3) * std::sqrt(26), 1e-3);
}

TEST_F(ExtrudedActions, AValueIsSetThoughOneThatDependsOnItIsDamaged)
{
  const VxDbObjectId height = addVariable(L"height", 4), other = addVariable(L"needle", 1);
  command([&] {
    VxString message;
    // This makes the second variable depend on the first, so setting the first one later has to
    // deal with it.
    EXPECT_EQ((VxDbObjectPointer<VxDbAssocVariable>(other, VxDb::kForWrite)->setExpression(L"height/2", message)), 0);
  });
  const VxString path = file("damaged.dwg");
  ASSERT_EQ(drawing.saveDrawing(path), 0);
  // The name is stored with two bytes per character, so the length of 7 is given explicitly; a
  // plain C string would end at the first zero. Both texts are equally long, which keeps the rest
  // of the file in place.
  renameInFile(path, {"n\0e\0e\0d", 7}, {"n\0e\0e\0t", 7});
  VxDbDatabase read(false);
  ASSERT_EQ(read.readDrawing(path), 0);
  // Makes sure that the damage took effect, for otherwise the next check would prove nothing.
  EXPECT_FALSE(VxDbObjectPointer<VxDbAssocVariable>(counterpart(read, other)));
  EXPECT_EQ((VxDbObjectPointer<VxDbAssocVariable>(counterpart(read, height), VxDb::kForWrite)->setValue(6.0)), 0);
}

TEST_F(ExtrudedActions, MovesTakeTheSurfaceAlongWithItsLine)
{
  // Transforms the objects in the given order within one command, so the link is evaluated after
  // all have moved. The calls below use both orders, as the result must not depend on it.
  const auto move = [this](std::initializer_list<VxDbObjectId> ids, const VxGeMatrix3d& matrix) {
    command([&] {
      for (const VxDbObjectId& id : ids)
        EXPECT_EQ(VxDbObjectPointer<VxDbEntity>(id, VxDb::kForWrite)->transformBy(matrix), 0);
    });
  };
  const VxGeMatrix3d up = VxGeMatrix3d::translation({0, 0, 20});
  const VxGeMatrix3d mirror = VxGeMatrix3d::mirroring(VxGePlane({20, 0, 0}, {1, 0, 0}));
  move({surface}, up);
  EXPECT_NEAR(extentsOf(surface).minPoint().z, 0, 1e-3) << "back to the line";
  move({surface, line}, up);
  EXPECT_NEAR(extentsOf(surface).minPoint().z, 20, 1e-3);
  // Length and height both double, so the area is 20 * 10 = 200 and the action must hold the new
  // height.
  move({line, surface}, VxGeMatrix3d::scaling(2));
  EXPECT_NEAR(areaAt(surface), 200, 1e-6);
  EXPECT_EQ(heightInAction(), 10);

  // The line now runs from x = 20 to 40. Mirroring the surface alone brings it back to 0 to 20,
  // away from its line, and the link is given up instead of pulling it back.
  move({surface, line}, mirror);
  EXPECT_FALSE(makerOf(surface).isNull());
  EXPECT_NEAR(areaAt(surface), 200, 1e-6);
  move({surface}, mirror);
  EXPECT_TRUE(makerOf(surface).isNull()) << "mirrored without its line";
  EXPECT_NEAR(extentsOf(surface).minPoint().x, 0, 1e-3) << "and stays there";
}

TEST_F(ExtrudedActions, WithoutItsLineTheSurfaceStaysAsItIs)
{
  EvaluationRecorder recorder;
  edit<VxDbLine>(line, [](VxDbLine& line) { line.erase(); });
  // The loss of the line is reported once. The surface keeps its last shape but has no action any
  // more, until undo brings back both line and action.
  EXPECT_EQ(recorder.errors, std::vector<int>{20095});
  EXPECT_NEAR(areaAt(surface), 50, 1e-6);
  EXPECT_TRUE(makerOf(surface).isNull());
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_FALSE(makerOf(surface).isNull());
  stretch(line, 12);
  EXPECT_NEAR(areaAt(surface), 60, 1e-6);
}

TEST_F(ExtrudedActions, FailuresAreHeardOnceAndLeaveTheSurface)
{
  EvaluationRecorder recorder;
  const auto turn = [this](const VxGeVector3d& to) {
    edit<VxDbLine>(line, [&](VxDbLine& line) { line.setEndPoint(line.startPoint() + to); });
  };
  turn({0, 0, 10});   // along the direction of extrusion, so there is no surface
  EXPECT_EQ(recorder.errors.size(), 1u);
  EXPECT_NEAR(areaAt(surface), 50, 1e-6);
  // A failed evaluation keeps the action, unlike an erased line, so a later usable line can drive
  // the surface again.
  EXPECT_EQ(VxDbObjectPointer<VxDbAssocActionBody>(makerOf(surface))->status(), VxDbAssocStatus::failed);

  recorder.errors.clear();
  VxDbLine other;
  recorder.replacedId = surface;
  recorder.replacement = &other;
  turn({12, 0, 0});
  EXPECT_EQ(recorder.errors, std::vector<int>{46});
  // The recorder was declared before the other line and outlives it, so its pointer is cleared
  // here. The list must not grow in the next turn, which evaluates normally: 14 * 5 = 70.
  recorder.replacement = nullptr;
  turn({14, 0, 0});
  EXPECT_EQ(recorder.errors, std::vector<int>{46});
  EXPECT_NEAR(areaAt(surface), 70, 1e-6);
}

TEST_F(ExtrudedActions, CopiesFollowCopies)
{
  VxDbObjectId copiedLine, copiedSurface, lonelySurface;
  const auto copy = [&](std::initializer_list<VxDbObjectId> ids) {
    VxDbIdMapping mapping(&drawing, &drawing);
    VxArray<VxDbObjectId> objects;
    for (const VxDbObjectId& id : ids)
      objects.append(id);
    EXPECT_EQ(drawing.deepClone(objects, surface.ownerId(), mapping), 0);
    return mapping;
  };
  command([&] {
    const VxDbIdMapping mapping = copy({line, surface});
    VxDbIdPair ofLine(line), ofSurface(surface);
    mapping.compute(ofLine);
    mapping.compute(ofSurface);
    copiedLine = ofLine.value();
    copiedSurface = ofSurface.value();
    const VxDbIdMapping alone = copy({surface});
    // The pair still holds the first copy, so it is reset before it is looked up in the second
    // mapping.
    alone.compute(ofSurface = VxDbIdPair(surface));
    lonelySurface = ofSurface.value();
  });
  EXPECT_TRUE(makerOf(lonelySurface).isNull());
  ASSERT_FALSE(makerOf(copiedSurface).isNull());
  stretch(copiedLine, 12);
  EXPECT_NEAR(areaAt(copiedSurface), 60, 1e-6);
  for (const VxDbObjectId& other : {surface, lonelySurface})
    EXPECT_NEAR(areaAt(other), 50, 1e-6);

  VxDbIdPair late(surface);
  command([&] {
    // The line is changed and copied in the same command, while the original surface still has its
    // old length. The copy must catch up by itself: 14 * 5 = 70.
    VxDbObjectPointer<VxDbLine>(line, VxDb::kForWrite)->setEndPoint({14, 0, 0});
    copy({line, surface}).compute(late);
  });
  EXPECT_NEAR(areaAt(late.value()), 70, 1e-6) << "copied before the original has followed";
}

// Copies the surface alone, while its line is mapped onto a line that already exists. The copy must follow this line.
TEST_F(ExtrudedActions, CopiesFollowWhatIsThere)
{
  VxDbDatabase other;
  VxArray<VxDbObjectId> ids;
  ids.append(surface);
  for (VxDbDatabase* const there : {&drawing, &other})
  {
    SCOPED_TRACE(there == &other ? "in another drawing" : "in the same drawing");
    const VxDbObjectId longer = post(*there, new VxDbLine({0, 20, 0}, {14, 20, 0}));
    VxDbAssocDeepCloning::mapExplicitly(line, longer);
    command(*there, [&] {
      VxDbIdMapping mapping;
      EXPECT_EQ(there == &other ? other.insert(ids) : drawing.deepClone(ids, surface.ownerId(), mapping), 0);
    });
    // The mapping would otherwise still apply to later copies, so it is taken back right after
    // use.
    VxDbAssocDeepCloning::mapExplicitly(line, VxDbObjectId());
    VxDbObjectId copy;
    for (VxDbHandleTableIterator walk(there); !walk.done(); walk.step())
      if (walk.id() != surface && VxDbObjectPointer<VxDbSurface>(walk.id()))
        copy = walk.id();
    EXPECT_NEAR(areaAt(copy), 70, 1e-6);
    command(*there, [&] { VxDbObjectPointer<VxDbLine>(longer, VxDb::kForWrite)->setEndPoint({16, 20, 0}); });
    EXPECT_NEAR(areaAt(copy), 80, 1e-6);
    // The copy belongs to the longer line only, so stretching the original line must leave it at
    // 16 * 5 = 80.
    stretch(line, 12);
    EXPECT_NEAR(areaAt(copy), 80, 1e-6);
    EXPECT_NEAR(areaAt(surface), 60, 1e-6);
  }
}

// An expression in a copy must use the copied variable, whatever variables of that name the other drawing has.
TEST_F(ExtrudedActions, CopiesKeepTheirExpressions)
{
  const VxDbObjectId h = addVariable(L"h", 4);
  editMaker([](VxDbAssocExtrudedSurfaceActionBody& maker) { EXPECT_EQ(maker.setHeight(1, L"h*2"), 0); });
  // Finds the copies by their type, since not all ways of copying used here give a mapping. It
  // then changes the line, area * 12 / 10, and the variable, 12 * (5 * 2) = 120, to prove that
  // both links work.
  const auto expectToFollow = [&](VxDbDatabase& there, double area) {
    VxDbObjectId copiedLine, copy, variable;
    for (VxDbHandleTableIterator walk(&there); !walk.done(); walk.step())
      if (const VxDbObjectId id = walk.id(); VxDbObjectPointer<VxDbLine>(id) && id != line)
        copiedLine = id;
      else if (VxDbObjectPointer<VxDbSurface>(id) && id != surface)
        copy = id;
      else if (VxDbObjectPointer<VxDbAssocVariable>(id))
        variable = id;
    ASSERT_FALSE(copiedLine.isNull() || copy.isNull() || variable.isNull());
    EXPECT_NEAR(areaAt(copy), area, 1e-6);
    command(there, [&] { VxDbObjectPointer<VxDbLine>(copiedLine, VxDb::kForWrite)->setEndPoint({12, 0, 0}); });
    EXPECT_NEAR(areaAt(copy), area * 1.2, 1e-6);
    command(there, [&] { VxDbObjectPointer<VxDbAssocVariable>(variable, VxDb::kForWrite)->setValue(5.0); });
    EXPECT_NEAR(areaAt(copy), 120, 1e-6);
  };
  VxArray<VxDbObjectId> ids;
  ids.append(line);
  ids.append(surface);
  for (const bool whole : {false, true})
  {
    SCOPED_TRACE(whole);
    VxDbDatabase* made = nullptr;
    ASSERT_EQ(whole ? drawing.wblock(made) : drawing.wblock(made, ids), 0);
    // The new drawing belongs to the caller; the temporary pointer deletes it once the checks are
    // done.
    expectToFollow(*std::unique_ptr<VxDbDatabase>(made), 80);
  }
  VxDbDatabase other;
  addVariable(other, L"h", 7);
  command(other, [&] { EXPECT_EQ(other.insert(ids), 0); });
  // The area is 10 * (7 * 2) = 140, so the expression is expected to use the h = 7 that was
  // already in that drawing, not 4 from the source.
  expectToFollow(other, 140);
  VxDbIdMapping mapping;
  command([&] { EXPECT_EQ(drawing.deepClone(ids, surface.ownerId(), mapping), 0); });
  expectToFollow(drawing, 80);
  // Within one drawing the copy shares the variable, so the value set through the copy shows up in
  // the original h.
  EXPECT_EQ(VxDbObjectPointer<VxDbAssocVariable>(h)->value(), VxDbEvalVariant(5.0));
}

TEST_F(ExtrudedActions, LinksLastInFiles)
{
  const VxDbObjectId h = addVariable(L"h", 4);
  editMaker([](VxDbAssocExtrudedSurfaceActionBody& maker) { EXPECT_EQ(maker.setHeight(1, L"h*2"), 0); });
  for (const bool asText : {false, true})
  {
    SCOPED_TRACE(asText);
    const VxString path = file(asText ? "linked.dxf" : "linked.dwg");
    VxDbDatabase read(false);
    ASSERT_EQ(throughFile(drawing, path, asText, read), 0);
    const VxDbObjectId there = counterpart(read, surface);
    EXPECT_NEAR(areaAt(there), 80, 1e-6);
    // Changes only the drawing that was read, so the second pass starts again from 10 * 8 = 80.
    // Both changes together give 12 * 10 = 120.
    command(read, [&] {
      VxDbObjectPointer<VxDbLine>(counterpart(read, line), VxDb::kForWrite)->setEndPoint({12, 0, 0});
      VxDbObjectPointer<VxDbAssocVariable>(counterpart(read, h), VxDb::kForWrite)->setValue(5.0);
    });
    EXPECT_NEAR(areaAt(there), 120, 1e-6);
  }
}

}   // namespace
