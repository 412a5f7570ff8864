// Tests for the inputs of actions: geometry, values, and the variables behind values.

#include "assocParams.h"
#include "assocVariable.h"
#include "dbCurves.h"
#include "dbDxfText.h"
#include "dbMemoryFiler.h"
#include "dbUndo.h"
#include "geEntities.h"
#include "words.h"

#include <gtest/gtest.h>

namespace {
using Status = VxDbAssocStatus;

// Each test gets a fresh drawing that holds one word, one action and the body of that action. The
// members are built in the order of their declaration, so `drawing` must stay before `word`, which
// is added to it.
struct Params : testing::Test
{
  VxDbDatabase drawing;
  VxDbObjectId word = Word::add(drawing, L"abc"), action, body;

  // The framework calls this once per suite. `Values` inherits it, so one run of the program can
  // enroll the classes twice.
  static void SetUpTestSuite() { Writers::enroll(); }
  Params()
  {
    VxDbAssocActionBody::createActionAndActionBodyAndPostToDatabase(VxDbAssocParamBasedActionBody::desc(), word, action,
                                                                    body);
  }

  // Hands a newly made entity over to model space and returns its id. The entity is closed here,
  // so that tests can open it again through the id. The raw pointer must not be used afterwards.
  VxDbObjectId post(VxDbEntity* entity)
  {
    VxDbObjectId id;
    VxDbObjectPointer<VxDbBlockTableRecord>(drawing.modelSpaceId(), VxDb::kForWrite)->appendVxDbEntity(id, entity);
    entity->close();
    return id;
  }
  template<class Param>
  VxDbObjectId addParam(const wchar_t* name)
  {
    VxDbObjectId id;
    int index = -1;
    // An EXPECT is needed here: the ASSERT macros return without a value, which a function with a
    // result does not allow.
    EXPECT_EQ(VxDbObjectPointer<VxDbAssocActionBody>(body, VxDb::kForWrite)->addParam(name, Param::desc(), id, index),
              Velt::Ok);
    return id;
  }
  Status actionStatus() { return VxDbObjectPointer<VxDbAssocAction>(action)->status(); }
  // Takes back the status that earlier steps left on the action. A later check of the status then
  // shows only what happened after this call.
  void settle() { VxDbObjectPointer<VxDbAssocAction>(action, VxDb::kForWrite)->setStatus(Status::upToDate); }
};

// The corners of a right triangle. The lines a-b and b-c together with the segment c-a form a
// closed path.
const VxGePoint3d a(0, 0, 0), b(2, 0, 0), c(2, 3, 0);

TEST_F(Params, APathFollowsItsCurvesAndKeepsWhatTheyWere)
{
  const VxDbObjectId line = post(new VxDbLine(a, b)), other = post(new VxDbLine(b, c));
  const VxDbObjectId id = addParam<VxDbAssocPathActionParam>(L"Profile");
  const VxDbObjectPointer<VxDbAssocPathActionParam> path(id, VxDb::kForWrite);
  auto* imp = static_cast<VxDbImpAssocPathActionParam*>(path->imp());
  const VxGeLineSeg3d constant(c, a);
  VxArray<VxDbEdgeRef> edges;
  for (const VxDbObjectId& curve : {line, other})
    edges.append(VxDbEdgeRef(VxDbCompoundObjectId(curve), VxDbSubentId(), VxDbSubentId()));
  edges.append(VxDbEdgeRef(VxDbCompoundObjectId(), VxDbSubentId(), VxDbSubentId(), &constant));
  // Two edges refer to lines in the drawing and the third is only a constant segment. A path with
  // such a mix does not count as a reference path.
  EXPECT_FALSE(VxDbPathRef(edges).isReferencePath());
  ASSERT_EQ(path->setEdgeRefArray(edges), Velt::Ok);
  EXPECT_EQ(path->parentAction(), action);
  EXPECT_FALSE(imp->isReferencingSubentity());
  EXPECT_TRUE(imp->compareOriginalToReferenceGeometries());

  VxArray<VxArray<VxDbEdgeRef>> groups;
  // Reads all edges again at each call, so it shows the present state, and leaves them in
  // `groups`, where later checks look at them. There is one group for each edge that was set, in
  // the same order. A group holds as many edges as its reference resolves to, which is one for a
  // whole line.
  const auto endOf = [&](int group) {
    EXPECT_EQ(path->getEdgeRefArray(groups), Velt::Ok);
    VxGePoint3d end;
    EXPECT_EQ(groups[group].length(), 1);
    groups[group][0].presentCurve()->hasEndPoint(end);
    return end;
  };
  // Group 0 is the line from a to b, and group 2 is the constant segment from c to a.
  EXPECT_EQ(endOf(0), b);
  EXPECT_EQ(endOf(2), a);

  // If new edges cannot be resolved, the old ones must stay.
  const VxDbObjectId gone = post(new VxDbLine(a, c));
  VxDbObjectPointer<VxDbLine>(gone, VxDb::kForWrite)->erase();
  VxArray<VxDbEdgeRef> wrong;
  // The good curve comes first, so the failure appears only at the second edge. This shows that
  // the new edges are taken over all together or not at all.
  for (const VxDbObjectId& curve : {other, gone})
    wrong.append(VxDbEdgeRef(VxDbCompoundObjectId(curve), VxDbSubentId(), VxDbSubentId()));
  EXPECT_EQ(path->setEdgeRefArray(wrong), Velt::Erased);
  EXPECT_EQ(imp->updateEdgeRef(0, wrong[1]), Velt::Erased);
  // If the first of the wrong edges had been taken over, group 0 would now be the line b-c and end
  // at c, and there would be two groups instead of three.
  EXPECT_EQ(endOf(0), b);
  EXPECT_EQ(groups.length(), 3);

  settle();
  // The temporary pointer closes the line at the end of this statement. The change reaches the
  // action through the dependency of the path, without any evaluation.
  VxDbObjectPointer<VxDbLine>(line, VxDb::kForWrite)->setEndPoint(c);
  EXPECT_EQ(actionStatus(), Status::changedDirectly);
  EXPECT_EQ(endOf(0), c);
  // The line now runs from a to c, but the path still remembers a-b as its original geometry.
  EXPECT_FALSE(imp->compareOriginalToReferenceGeometries());

  // Only constant geometry is transformed. References to objects in the drawing follow these objects.
  const VxGeMatrix3d up = VxGeMatrix3d::translation(VxGeVector3d(0, 0, 5));
  // The constant segment ended at (0, 0, 0) and now ends at (0, 0, 5). Group 0 stays at (2, 3, 0),
  // because it takes its geometry from the line.
  EXPECT_EQ(path->transformConstantGeometry(up), Velt::Ok);
  EXPECT_EQ(endOf(0), c);
  EXPECT_EQ(endOf(2), VxGePoint3d(0, 0, 5));

  VxDbObjectPointer<VxDbLine>(other, VxDb::kForWrite)->erase();
  EXPECT_TRUE(VxDbObjectPointer<VxDbAssocActionBody>(body)->hasAnyErasedOrBrokenDependencies());
  // Drops the dependency on the erased line and turns the edge into constant geometry. The last
  // known geometry b-c survives, so group 1 still ends at c.
  EXPECT_EQ(imp->checkAndRemoveBrokenReadOnlyDependencies(), Velt::Ok);
  EXPECT_FALSE(VxDbObjectPointer<VxDbAssocActionBody>(body)->hasAnyErasedOrBrokenDependencies());
  EXPECT_EQ(endOf(1), c) << "it became what it was";

  // The only edge that still refers to an object is edge 0. It is frozen as it is now, with its
  // end at c, and not as it was when the path was set, with its end at b.
  EXPECT_EQ(path->makeParamConstant(), Velt::Ok);
  VxArray<VxDbObjectId> ids;
  VxDbObjectPointer<VxDbAssocAction>(action)->getDependencies(true, true, ids);
  EXPECT_TRUE(ids.isEmpty());
  EXPECT_EQ(endOf(0), c);
}

// Resolves the persistent name of a part of a word to every x in its text.
struct Letters : VxDbAssocPersSubentIdPE
{
  int released = 0;
  // The name consists of the type and the index of the part. The entity itself is not looked at.
  VxDbAssocPersSubentId* createNewPersSubent(VxDbEntity*, VxDbDatabase*, const VxDbCompoundObjectId&,
                                             const VxDbSubentId& id) override
  {
    return new VxDbAssocIndexPersSubentId(UInt32(id.type()), UInt32(id.index()));
  }
  Velt::ErrorStatus releasePersSubent(VxDbEntity*, VxDbDatabase*, const VxDbAssocPersSubentId*) override
  {
    ++released;
    return Velt::Ok;
  }
  // The index in the name plays no role; only its type is passed on. For the text "axaxb" the
  // result is two parts, with the indices 1 and 3. A text without an x gives an empty list and
  // still Ok. The cast to `Word` holds because the test attaches this extension to the class of
  // words only.
  Velt::ErrorStatus getTransientSubentIds(const VxDbEntity* entity, VxDbDatabase*, const VxDbAssocPersSubentId* id,
                                          Ids& ids) override
  {
    ids.removeAll();
    const VxString& text = static_cast<const Word*>(entity)->text();
    for (int i = 0; i < text.length(); ++i)
      if (text[i] == L'x')
        ids.append(VxDbSubentId(id->subentType(nullptr, nullptr), i));
    return Velt::Ok;
  }
};

TEST_F(Params, PartsAreFoundAgainAfterEveryChange)
{
  Letters letters;
  Word::desc()->addX(VxDbAssocPersSubentIdPE::desc(), &letters);
  write(word, L"axb");
  const VxDbObjectPointer<VxDbAssocPathActionParam> path(addParam<VxDbAssocPathActionParam>(L"Edges"), VxDb::kForWrite);
  VxArray<VxDbEdgeRef> edges;
  // The edge is a part of type 2 and its face a part of type 1. Both have the index 1, the place
  // of the x in "axb".
  edges.append(VxDbEdgeRef(VxDbCompoundObjectId(word), VxDbSubentId(2, 1), VxDbSubentId(1, 1)));
  ASSERT_EQ(path->setEdgeRefArray(edges), Velt::Ok);
  EXPECT_TRUE(static_cast<VxDbImpAssocPathActionParam*>(path->imp())->isReferencingSubentity());

  const VxDbObjectPointer<VxDbAssocActionBody> open(body);
  // The texts are written one after another to the same word. "x" comes after "ab" to show that a
  // part that could not be found for a while is found again and that the dependency then no longer
  // counts as broken.
  const struct
  {
    const wchar_t* text;
    int parts;
  } cases[] = {{L"aaaxb", 1}, {L"axaxb", 2}, {L"ab", 0}, {L"x", 1}};
  for (const auto& one : cases)
  {
    write(word, one.text);
    VxArray<VxArray<VxDbEdgeRef>> groups;
    ASSERT_EQ(path->getEdgeRefArray(groups), Velt::Ok);
    ASSERT_EQ(groups.length(), 1);
    EXPECT_EQ(groups[0].length(), one.parts);
    EXPECT_EQ(open->hasAnyErasedOrBrokenDependencies(), one.parts == 0) << "of the moment only";
    if (one.parts)
    {
      // Edge and face are resolved separately and must be joined by equal index. "axaxb" gives the
      // pairs 1-1 and 3-3, not all four combinations.
      EXPECT_EQ(groups[0][0].subentId(), VxDbSubentId(2, groups[0][0].faceSubentity().index()));
    }
  }
  EXPECT_EQ(path->makeParamEmpty(true), Velt::Ok);
  // One edge holds two persistent names, for itself and for its face. Reading the edges in the
  // loop must not release either of them.
  EXPECT_EQ(letters.released, 2);
  // The class descriptor lives longer than the local `letters`, so the extension has to be
  // detached before the test ends.
  Word::desc()->delX(VxDbAssocPersSubentIdPE::desc());
}

// In a damaged drawing, two parameters may contain each other. Functions that walk through parameters must still end.
TEST_F(Params, ParamsThatContainEachOtherEndEverySearch)
{
  const VxDbObjectId ids[] = {addParam<VxDbAssocCompoundActionParam>(L"A"),
                              addParam<VxDbAssocCompoundActionParam>(L"B")};
  // First B is put into A, then A into B, which closes the circle.
  for (const int i : {0, 1})
  {
    int index = -1;
    ASSERT_EQ(VxDbObjectPointer<VxDbAssocCompoundActionParam>(ids[i], VxDb::kForWrite)->addParam(ids[1 - i], index),
              Velt::Ok);
  }
  const VxDbObjectPointer<VxDbAssocActionBody> open(body, VxDb::kForWrite);
  EXPECT_EQ(open->transformAllConstantGeometryParams(VxGeMatrix3d::translation({1, 0, 0})), Velt::Ok);
  const VxDbObjectPointer<VxDbAssocActionParam> param(ids[0], VxDb::kForWrite);
  EXPECT_EQ(param->status(), Status::upToDate);
  EXPECT_EQ(param->setStatus(Status::changedDirectly, true, true), Velt::Ok);
  // The way up leads from A to B and back to A, so it never reaches an action, and the answer is a
  // null id.
  EXPECT_TRUE(param->parentAction().isNull());
}

TEST_F(Params, PointsAndObjects)
{
  const VxDbObjectId point = post(new VxDbPoint(b)), id = addParam<VxDbAssocVertexActionParam>(L"Corner");
  const VxDbObjectPointer<VxDbAssocVertexActionParam> vertex(id, VxDb::kForWrite);
  VxDbVertexRef now;
  // The reference brings its own point a, but the point object lies at b. The position of the
  // object counts.
  ASSERT_EQ(vertex->setVertexRef(VxDbVertexRef(VxDbCompoundObjectId(point), VxDbSubentId(), a), true, false, 0),
            Velt::Ok);
  ASSERT_EQ(vertex->getVertexRef(now), Velt::Ok);
  EXPECT_EQ(now.point(), b);
  VxDbObjectPointer<VxDbPoint>(point, VxDb::kForWrite)->setPosition(c);
  // `now` was not read again. A reference to an object asks this object for its position at each
  // call.
  EXPECT_EQ(now.point(), c);
  // A reference without an object replaces the earlier one, so the vertex is now the constant
  // point a.
  ASSERT_EQ(vertex->setVertexRef(VxDbVertexRef(a), false, false, 0), Velt::Ok);
  ASSERT_EQ(vertex->getVertexRef(now), Velt::Ok);
  EXPECT_TRUE(now.entity().isEmpty());
  EXPECT_EQ(now.point(), a);

  const VxDbObjectPointer<VxDbAssocObjectActionParam> object(addParam<VxDbAssocObjectActionParam>(L"Base"),
                                                             VxDb::kForWrite);
  VxDbCompoundObjectId found;
  EXPECT_EQ(object->getObject(found), Velt::NullId);
  ASSERT_EQ(object->setObject(VxDbCompoundObjectId(point), true, false, 0), Velt::Ok);
  ASSERT_EQ(object->getObject(found), Velt::Ok);
  EXPECT_EQ(found.leafId(), point);

  const VxDbObjectPointer<VxDbAssocActionBody> open(body, VxDb::kForWrite);
  EXPECT_EQ(open->paramAtName(L"Corner"), id);
  // Names of parameters are case-sensitive, and an unknown name gives a null id.
  EXPECT_EQ(open->paramAtName(L"corner"), VxDbObjectId());
  // The object parameter still depends on the point. Removing the parameters must take this
  // dependency away as well.
  EXPECT_EQ(open->removeAllParams(true), Velt::Ok);
  VxArray<VxDbObjectId> ids;
  open->getDependencies(true, true, ids);
  EXPECT_TRUE(ids.isEmpty());
}

TEST_F(Params, AnObjectsCoordinateSystemsMoveWithIt)
{
  const VxGeMatrix3d before = VxGeMatrix3d::translation(VxGeVector3d(1, 0, 0)),
                     move = VxGeMatrix3d::translation(VxGeVector3d(0, 4, 0));
  const VxDbObjectPointer<VxDbEntity> line(post(new VxDbLine(a, b)), VxDb::kForWrite);
  using Systems = VxDbAssocObjectCoordSystemPE;
  // The system with the empty name is not there by itself. It has to be set like the named ones.
  EXPECT_FALSE(Systems::hasObjectCoordSystem(line.object(), L""));
  EXPECT_EQ(Systems::setObjectCoordSystem(line.object(), L"", before), Velt::Ok);
  EXPECT_EQ(Systems::setObjectCoordSystem(line.object(), L"Top", VxGeMatrix3d()), Velt::Ok);
  line->transformBy(move);
  VxGeMatrix3d now;
  EXPECT_EQ(Systems::getObjectCoordSystem(line.object(), L"", now), Velt::Ok);
  // Each stored system is multiplied by the transformation from the left. The unnamed one goes
  // from (1, 0, 0) to (1, 4, 0), and "Top" started as identity, so it equals the move itself.
  EXPECT_EQ(now, move * before);
  EXPECT_EQ(Systems::getObjectCoordSystem(line.object(), L"Top", now), Velt::Ok);
  EXPECT_EQ(now, move);
  EXPECT_EQ(Systems::getObjectCoordSystem(line.object(), L"None", now), Velt::NotFound);
}

// --- values

struct Values : Params
{
  VxString message, expression, evaluator;
  VxDbEvalVariant value;

  Velt::ErrorStatus set(const wchar_t* name, const VxDbEvalVariant& given, const wchar_t* text = L"", int index = 0)
  {
    return VxDbObjectPointer<VxDbAssocActionBody>(body, VxDb::kForWrite)
      ->setValueParam(name, given, text, evaluator, message, true, index);
  }
  VxDbEvalVariant get(const wchar_t* name, int index = 0)
  {
    const VxDbObjectPointer<VxDbAssocActionBody> open(body);
    // Without this, a parameter that is not found would seem to have the value of the previous
    // call.
    value = VxDbEvalVariant();
    open->getValueParam(name, value, expression, evaluator, index);
    // The evaluator just read must not leak into the next `set`, which would then store its
    // expression unevaluated.
    evaluator = L"";
    return value;
  }
  // The variable goes into the network that also owns the action, so that expressions in the
  // parameters of the body can refer to it by name. It is closed at the end because the evaluation
  // and the tests open it by id.
  VxDbObjectId variable(const wchar_t* name, double number)
  {
    auto* made = new VxDbAssocVariable;
    VxDbObjectId id;
    drawing.addVxDbObject(made, id);
    VxDbObjectPointer<VxDbAssocNetwork>(VxDbObjectPointer<VxDbAssocAction>(action)->owningNetwork(), VxDb::kForWrite)
      ->addAction(id);
    EXPECT_EQ(made->setName(name), Velt::Ok);
    EXPECT_EQ(made->setValue(number), Velt::Ok);
    made->close();
    return id;
  }
};

TEST_F(Values, ComeFromExpressions)
{
  variable(L"Höhe", 4);
  // The variable Höhe is 4, so Höhe/8 gives 0.5, while "höhe" is refused because names are
  // case-sensitive. As 0 marks a refusal, no valid expression in this table may result in 0.
  const struct
  {
    const wchar_t* text;
    double result;   // 0 if refused
  } cases[] = {{L"2*3+1", 7},  {L"Höhe/8", 0.5}, {L"sin(deg(30))", 0.5}, {L"2*pi", 2 * M_PI},
               {L"1,2", 0},    {L"1/0", 0},      {L"sqrt(-1)", 0},       {L"höhe", 0},
               {L"Höhe=3", 0}, {L"2*(", 0},      {L"max(1,Höhe)", 4}};
  ASSERT_EQ(set(L"Size", 1.0), Velt::Ok);
  for (const auto& one : cases)
  {
    settle();
    set(L"Size", 1.0);
    // `message` keeps its text between rounds, so it is emptied before the call whose message is
    // checked.
    message = L"";
    const Velt::ErrorStatus status = set(L"Size", 0.0, one.text);
    EXPECT_EQ(status, one.result ? Velt::Ok : Velt::InvalidInput) << VxString(one.text).c_str();
    EXPECT_EQ(message.isEmpty(), status == Velt::Ok);
    // A refused expression leaves the 1 from the plain `set` before it. The given 0.0 must not get
    // through either.
    EXPECT_NEAR(*get(L"Size").get<double>(), one.result ? one.result : 1, 1e-12);
    EXPECT_EQ(actionStatus(), Status::changedDirectly);
  }
  // The given value only determines the type of the result.
  set(L"Count", Int16(0), L"7/2");
  // 7/2 is 3.5, which is rounded to 4 for an integer parameter and not cut off to 3.
  EXPECT_EQ(get(L"Count"), VxDbEvalVariant(Int16(4)));
  // An expression of another evaluator is not parsed here. So the unfinished "whatever(" is
  // accepted, and the given value 3 is stored as it is.
  evaluator = L"Elsewhere";
  EXPECT_EQ(set(L"Count", Int16(3), L"whatever("), Velt::Ok);
  EXPECT_EQ(get(L"Count"), VxDbEvalVariant(Int16(3)));
}

TEST_F(Values, AreFoundByNameAndIndex)
{
  // Index 1 is refused as long as there is no value at index 0. An array of values grows only at
  // its end.
  EXPECT_EQ(set(L"Bulge", 0.5, L"", 1), Velt::InvalidInput);
  EXPECT_EQ(set(L"Bulge", 0.5), Velt::Ok);
  EXPECT_EQ(set(L"Bulge", 0.7, L"", 1), Velt::Ok);
  EXPECT_EQ(get(L"Bulge", 1), VxDbEvalVariant(0.7));
  value = VxDbEvalVariant(L"kept");
  const VxDbObjectPointer<VxDbAssocActionBody> open(body, VxDb::kForWrite);
  // A failed search must leave the output value untouched, which the text "kept" shows.
  EXPECT_EQ(open->getValueParam(L"bulge", value, expression, evaluator), Velt::NotFound);
  EXPECT_EQ(value, VxDbEvalVariant(L"kept"));
  // Value parameters are not objects of their own, so they do not appear among the owned
  // parameters.
  EXPECT_TRUE(open->ownedParams().isEmpty());

  VxArray<VxDbEvalVariant> values;
  VxArray<VxString> texts, evaluators, messages;
  for (const double one : {1.0, 2.0, 3.0})
    values.append(one);
  // There is one text for three values. The first value becomes 1+1 = 2 instead of the given 1,
  // and the other two are taken as given, without an expression.
  texts.append(L"1+1");
  ASSERT_EQ(open->setValueParamArray(L"Bulge", values, texts, evaluators, messages, true), Velt::Ok);
  ASSERT_EQ(open->getValueParamArray(L"Bulge", values, texts, evaluators), Velt::Ok);
  EXPECT_EQ(values.length(), 3);
  EXPECT_EQ(values[0], VxDbEvalVariant(2.0));
  EXPECT_TRUE(texts[2].isEmpty());

  open->setValueParamUnitType(L"Bulge", VxDbAssocActionBody::kDistance);
  set(L"Angle", 1.0);
  evaluator = L"Elsewhere";
  set(L"Bulge", 4.0, L"whatever", 1);
  // Only "Bulge" is marked as a distance, so its values 3 and 4 become 30 and 40, while "Angle"
  // stays 1. The scaled value at index 1 loses its expression and evaluator, since these would
  // still stand for the unscaled value.
  open->scaleAllDistanceValueParams(10);
  EXPECT_EQ(get(L"Bulge", 2), VxDbEvalVariant(30.0));
  EXPECT_EQ(open->getValueParam(L"Bulge", value, expression, evaluator, 1), Velt::Ok);
  EXPECT_EQ(value, VxDbEvalVariant(40.0));
  EXPECT_TRUE(expression.isEmpty() && evaluator.isEmpty());
  evaluator = L"";
  EXPECT_EQ(get(L"Angle"), VxDbEvalVariant(1.0));
}

TEST_F(Values, FollowVariables)
{
  const VxDbObjectId x = variable(L"x", 2), y = variable(L"y", 0);
  ASSERT_EQ(VxDbObjectPointer<VxDbAssocVariable>(y, VxDb::kForWrite)->setExpression(L"x*x", message), Velt::Ok);
  ASSERT_EQ(set(L"Size", 0.0, L"y+1"), Velt::Ok);
  // x is 2, so y is 4 and the parameter 5.
  EXPECT_EQ(get(L"Size"), VxDbEvalVariant(5.0));
  EXPECT_EQ(VxDbObjectPointer<VxDbAssocVariable>(x, VxDb::kForWrite)->setExpression(L"y", message), Velt::InvalidInput)
    << "it would hang on itself";
  EXPECT_EQ(VxDbObjectPointer<VxDbAssocVariable>(x, VxDb::kForWrite)->setName(L"y"), Velt::NameTaken);
  EXPECT_EQ(VxDbObjectPointer<VxDbAssocVariable>(x, VxDb::kForWrite)->setName(L"a b"), Velt::InvalidInput);

  settle();
  // Works off all pending changes first, so that the status checked below comes from the new value
  // of x alone.
  VxDbAssocManager::evaluateTopLevelNetwork(&drawing);
  VxDbObjectPointer<VxDbAssocVariable>(x, VxDb::kForWrite)->setValue(3.0);
  VxDbAssocManager::evaluateTopLevelNetwork(&drawing);
  EXPECT_EQ(VxDbObjectPointer<VxDbAssocVariable>(y)->value(), VxDbEvalVariant(9.0));
  EXPECT_EQ(actionStatus(), Status::changedThroughAction);   // the body of this action evaluates nothing by itself
  VxDbObjectPointer<VxDbAssocActionBody>(body, VxDb::kForWrite)->evaluateDependencies();
  // y has become 9, so the parameter becomes 10 as soon as its expression is evaluated again.
  EXPECT_EQ(get(L"Size"), VxDbEvalVariant(10.0));
}

TEST_F(Values, AreValidatedWhileSomebodyWatches)
{
  {
    VxParamaValidationCallback positive(VxParamaValidationCallback::kNoNegative | VxParamaValidationCallback::kNoZero);
    VxDbAssocVariable::addGlobalCallback(&positive);
    EXPECT_EQ(set(L"Radius", 2.0), Velt::Ok);
    EXPECT_EQ(set(L"Radius", 0.0), Velt::InvalidInput);
    // The result of the expression is checked, not the given value: 1-3 is -2 and is refused,
    // although 1.0 would pass.
    EXPECT_EQ(set(L"Radius", 1.0, L"1-3"), Velt::InvalidInput);
    // The callback keeps the last value that it accepted. The two refused ones leave no trace.
    EXPECT_EQ(positive.value(), VxDbEvalVariant(2.0));
  }
  // The life of the callback ended with the block, and its check ended too, so a negative value is
  // accepted again.
  EXPECT_EQ(set(L"Radius", -1.0), Velt::Ok);
}

// Provides the length of a word's text as a property that a value parameter can control.
struct LengthProvider : VxDbAssocObjectPropertyValueProviderPE
{
  // Counts the calls of `setValue`, so that a test can tell an update that was left out from one
  // that wrote the same length again.
  int sets = 0;
  bool canGetValue(const VxDbObject*, const VxString& name) override { return name == L"Length"; }
  bool canSetValue(const VxDbObject*, const VxString& name) override { return name == L"Length"; }
  Velt::ErrorStatus getValue(const VxDbObject* object, const VxString&, VxDbEvalVariant& value) override
  {
    value = static_cast<const Word*>(object)->text().length();
    return Velt::Ok;
  }
  Velt::ErrorStatus setValue(VxDbObject* object, const VxString&, const VxDbEvalVariant& value) override
  {
    ++sets;
    // The value must hold an Int32. The new text consists of z only, so a test can see that it
    // came from here.
    static_cast<Word*>(object)->setText(std::wstring(*value.get<Int32>(), L'z').c_str());
    return Velt::Ok;
  }
};

TEST_F(Values, SetAPropertyAndFollowIt)
{
  LengthProvider provider;
  Word::desc()->addX(VxDbAssocValueProviderPE::desc(), &provider);
  VxDbObjectId dependency;
  {
    const VxDbObjectPointer<VxDbAssocActionBody> open(body, VxDb::kForWrite);
    // A dependency that writes but does not read, because the parameter is meant to change the
    // word.
    open->addDependency(nullptr, nullptr, false, true, 0, dependency);
    VxDbObjectPointer<VxDbAssocDependency>(dependency, VxDb::kForWrite)->attachToObject(word);
    set(L"Length", Int32(1));
    open->setValueParamControlledObjectDep(L"Length", dependency);
    EXPECT_EQ(open->updateValueParamFromControlledObject(L"Length"), Velt::Ok);
    // The length of "abc" replaces the 1 that was set before.
    EXPECT_EQ(get(L"Length"), VxDbEvalVariant(Int32(3)));
    EXPECT_EQ(open->updateAllObjectsControlledByValueParams(), Velt::Ok);
    EXPECT_EQ(provider.sets, 0) << "it has that length already";
  }
  // The block above has closed the body again before the evaluation needs it.
  VxDbAssocManager::evaluateTopLevelNetwork(&drawing);

  write(word, L"abcd");
  VxDbAssocManager::evaluateTopLevelNetwork(&drawing);
  EXPECT_EQ(get(L"Length"), VxDbEvalVariant(Int32(4))) << "edited on the object";

  write(word, L"abcde");
  set(L"Length", Int32(2));
  VxDbAssocManager::evaluateTopLevelNetwork(&drawing);
  EXPECT_EQ(get(L"Length"), VxDbEvalVariant(Int32(2))) << "edited on both: the value wins";
  const VxDbObjectPointer<VxDbAssocActionBody> open(body, VxDb::kForWrite);
  EXPECT_EQ(open->updateAllObjectsControlledByValueParams(), Velt::Ok);
  // The evaluation kept the value 2 against the length 5 of "abcde". Only this update brings the
  // word in line with it.
  EXPECT_EQ(textOf(word), L"zz");

  VxArray<VxString> names;
  variable(L"n", 4);
  set(L"Length", Int32(0), L"n");
  open->updateAllObjectsControlledByValueParams();
  // The parameter now follows n, and the update gave the word four letters, so both agree. After
  // "x" is written, the length is 1 while the expression still says 4, and this is reported as a
  // direct change.
  EXPECT_FALSE(open->dependentValueParamChangedDirectly(names));
  write(word, L"x");
  EXPECT_TRUE(open->dependentValueParamChangedDirectly(names));
  Word::desc()->delX(VxDbAssocValueProviderPE::desc());
}

// --- dependencies and names

TEST_F(Params, NewDependenciesCountAsChangedAndGoByOrder)
{
  // Permits dependencies that only read and refuses those that write.
  struct Refusing : VxDbAssocDependencyPE
  {
    bool allowsDependencies(const VxDbObject*, bool writes, const VxRxClass*, const VxDbAssocDependency*,
                            const VxDbObject*) override
    {
      return !writes;
    }
  } refusing;
  Word::desc()->addX(VxDbAssocDependencyPE::desc(), &refusing);
  const VxDbObjectPointer<VxDbAssocAction> open(action, VxDb::kForWrite);
  VxArray<VxDbObjectId> added, chain;
  // The orders are mixed and one occurs twice, so the chain shows both the sorting and the
  // treatment of equals.
  for (const Int32 order : {5, 0, 5, VxDbAssocDependency::kFirst})
  {
    VxDbObjectId id;
    open->addDependency(nullptr, nullptr, true, false, order, id);
    const VxDbObjectPointer<VxDbAssocDependency> dependency(id, VxDb::kForWrite);
    EXPECT_EQ(dependency->status(), Status::changedDirectly);
    EXPECT_EQ(dependency->attachToObject(word), Velt::Ok);
    added.append(id);
  }
  VxDbAssocDependency::getDependenciesOnObject(VxDbObjectPointer<Word>(word).object(), true, false, chain);
  ASSERT_EQ(chain.length(), 4);
  // The chain is sorted by ascending order, with `kFirst` before 0. The two dependencies of order
  // 5 stay in the sequence in which they were attached: number 0 before number 2.
  for (const auto& [place, which] : {std::pair(0, 3), {1, 1}, {2, 0}, {3, 2}})
    EXPECT_EQ(chain[place], added[which]) << place;

  const VxDbObjectPointer<VxDbAssocDependency> dependency(added[0], VxDb::kForWrite);
  dependency->setIsWriteDependency(true);
  EXPECT_EQ(dependency->attachToObject(word), Velt::InvalidInput);
  EXPECT_EQ(dependency->detachFromObject(), Velt::Ok);
  // A dependency without an object is not broken. Only the status `toErase` makes it so, and that
  // also reaches the action.
  EXPECT_FALSE(dependency->isBroken());
  settle();
  dependency->setStatus(Status::toErase);
  EXPECT_TRUE(dependency->isBroken());
  EXPECT_EQ(actionStatus(), Status::changedDirectly);
  Word::desc()->delX(VxDbAssocDependencyPE::desc());
}

// Drawing files keep all names that are plain indices in one common form. Copies and undo data keep their class.
TEST_F(Params, NamesOfPartsAreFiledWithTheirClass)
{
  const VxDbAssocExternalIndexPersSubentId id(2, 7);
  for (const bool forFile : {true, false})
  {
    VxDbMemoryDwgFiler file(&drawing);
    VxDbCopyFiler copy(&drawing);
    VxDbDwgFiler& filer = forFile ? file : copy;
    ASSERT_EQ(VxDbAssocPersSubentId::dwgOut(&drawing, &filer, &id), Velt::Ok);
    // A missing name is filed too and must come back as null. The reads below have to follow the
    // order of the writes.
    ASSERT_EQ(VxDbAssocPersSubentId::dwgOut(&drawing, &filer, nullptr), Velt::Ok);
    filer.seek(0, 0);
    VxDbAssocPersSubentId *read = nullptr, *none = nullptr;
    ASSERT_EQ(VxDbAssocPersSubentId::createObjectAndDwgInFields(&drawing, &filer, read), Velt::Ok);
    ASSERT_EQ(VxDbAssocPersSubentId::createObjectAndDwgInFields(&drawing, &filer, none), Velt::Ok);
    EXPECT_EQ(none, nullptr);
    if (forFile)
    {
      EXPECT_EQ(read->isA(), VxDbAssocSimplePersSubentId::desc());
      EXPECT_EQ(static_cast<VxDbAssocSimplePersSubentId*>(read)->type(), 2000002);
    }
    else
    {
      // The copy filer restores the class as well, so the name equals the original.
      EXPECT_TRUE(read->isEqualTo(nullptr, nullptr, &id));
    }
    delete read;
  }
  VxDbMemoryDwgFiler foreign(&drawing);
  foreign.writeString(L"VxDbLine");
  foreign.seek(0, 0);
  VxDbAssocPersSubentId* read = nullptr;
  // The class name in the data is checked before an object is handed out. `VxDbLine` is not a
  // persistent name, so the pointer stays null.
  EXPECT_EQ(VxDbAssocPersSubentId::createObjectAndDwgInFields(&drawing, &foreign, read), Velt::WrongClass);
  EXPECT_EQ(read, nullptr);
}

TEST(AssocSubentGeomCache, FilesWhatCanBeFiled)
{
  const VxGeLineSeg3d edge(a, c);
  const VxGePlane face(b, VxGeVector3d::kXAxis);
  // Type 0 is the cache in which nothing was set. It must come back empty, and all three getters
  // must answer false.
  for (const int type : {0, 1, 2, 3})
  {
    VxDbAssocSubentGeomCache cache, read;
    if (type == 1)
      cache.setSurface(face);
    else if (type == 2)
      cache.setCurve(edge);
    else if (type == 3)
      cache.setPoint(b);
    VxDbCopyFiler filer;
    // The same function writes and reads, depending on the `VxDbFields` that it gets.
    cache.listFields(*VxDbFields::writer(&filer));
    filer.seek(0, 0);
    read.listFields(*VxDbFields::reader(&filer));
    EXPECT_EQ(read.subentType(), type);
    VxGePoint3d point;
    VxGeCurve3d* curve = nullptr;
    VxGeSurface* surface = nullptr;
    EXPECT_EQ(read.getPoint(point), type == 3);
    EXPECT_EQ(read.getCurve(curve), type == 2);
    EXPECT_EQ(read.getSurface(surface), type == 1);
    EXPECT_TRUE(!curve || curve->isEqualTo(edge));
    // The plane goes through b at right angles to the x axis, so it holds the points with x = 2. a
    // has x = 0 and lies outside.
    EXPECT_TRUE(!surface || (surface->isOn(b) && !surface->isOn(a)));
    // The getters hand out objects that belong to the caller. Where nothing was found, the pointer
    // is still null, and deleting it does nothing.
    delete curve;
    delete surface;
  }
}

// Saves and restores everything that the framework keeps, as tagged data.
TEST_F(Values, AllRecordsComeBackFromTaggedData)
{
  variable(L"x", 2);
  set(L"Size", 0.0, L"x+1");
  VxArray<VxDbEdgeRef> edges;
  edges.append(VxDbEdgeRef(VxDbCompoundObjectId(post(new VxDbLine(a, b))), VxDbSubentId(), VxDbSubentId()));
  VxDbObjectPointer<VxDbAssocPathActionParam>(addParam<VxDbAssocPathActionParam>(L"Path"), VxDb::kForWrite)
    ->setEdgeRefArray(edges);
  const VxDbObjectId corner = addParam<VxDbAssocVertexActionParam>(L"Corner");
  VxDbObjectPointer<VxDbAssocVertexActionParam>(corner, VxDb::kForWrite)
    ->setVertexRef(VxDbVertexRef(c), true, false, 0);

  int compared = 0;
  for (VxDbHandleTableIterator all(&drawing); !all.done(); all.step())
  {
    const VxDbObjectPointer<VxDbObject> object(all.id());
    // Passes over ids that cannot be opened and objects of other applications.
    if (!object || VxString(object->isA()->appName()) != VxString(L"Associative Framework"))
      continue;
    // Two objects count as equal if they write the same bytes as binary drawing data. A field that
    // the tagged form leaves out or changes shows up as a difference here.
    const auto bytesOf = [&](VxDbObject* one) {
      VxDbMemoryDwgFiler filer(&drawing);
      one->dwgOutFields(&filer);
      return filer.buffer().bytes();
    };
    std::string text;
    VxDbDxfTextWriter writer(&drawing, text, VxDb::kCurrentDwgVersion, 0);
    ASSERT_EQ(object->dxfOut(&writer), Velt::Ok);
    // The copy is made from the class alone and is not added to the drawing, so the test owns it
    // and deletes it.
    const std::unique_ptr<VxDbObject> copy(VxDbObject::cast(object->isA()->create()));
    VxDbDxfTextReader reader(&drawing, text, VxDb::kCurrentDwgVersion, 0);
    copy->imp()->setFlags(VxDbImpObject::kReading);
    EXPECT_EQ(copy->dxfIn(&reader), Velt::Ok) << VxString(object->isA()->name()).c_str();
    EXPECT_EQ(bytesOf(copy.get()), bytesOf(object.object())) << VxString(object->isA()->name()).c_str();
    ++compared;
  }
  // Without this, the test would also pass if the filter above matched nothing.
  EXPECT_GE(compared, 10);
}
}   // namespace
