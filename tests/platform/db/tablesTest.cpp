// What a drawing keeps under names: dictionaries, records of values, symbol tables, blocks, styles.

#include "dbCurves.h"
#include "dbDictionary.h"
#include "dbDxf.h"
#include "dbGroup.h"
#include "dbMemoryFiler.h"
#include "dbResbuf.h"
#include "dbStyle.h"
#include "dbSymbolTables.h"
#include "dbUndo.h"
#include "giMapper.h"
#include "part.h"
#include "vxFile.h"
#include "vxText.h"

#include <gtest/gtest.h>

#include <unistd.h>

namespace {
// Each test gets a new database of its own. Parts must be enrolled before they are read back from
// files, so the constructor does that.
struct Tables : testing::Test
{
  VxDbDatabase database;

  Tables() { registerPart(); }

  // Adds a new part at the end of a block and closes it, so that tests can open it again in any
  // mode. The block is open for writing only until the return.
  VxDbObjectId append(const VxDbObjectId& block)
  {
    VxDbObjectPointer<VxDbBlockTableRecord> record(block, VxDb::kForWrite);
    Part* part = new Part;
    VxDbObjectId id;
    EXPECT_EQ(record->appendVxDbEntity(id, part), Velt::Ok);
    part->close();
    return id;
  }
  // Returns the entities in the order of the block and checks on the way that each one names the
  // block as its owner.
  std::vector<VxDbObjectId> entities(const VxDbObjectId& block)
  {
    VxDbObjectPointer<VxDbBlockTableRecord> record(block);
    VxDbBlockTableRecordIterator* iterator = nullptr;
    record->newIterator(iterator);
    std::vector<VxDbObjectId> ids;
    for (; !iterator->done(); iterator->step())
    {
      ids.emplace_back();
      iterator->getEntityId(ids.back());
      EXPECT_EQ(ids.back().ownerId(), block);
    }
    // newIterator hands the iterator over to the caller.
    delete iterator;
    return ids;
  }
  // The status of getAt is ignored on purpose: without an entry the id stays null, which the tests
  // check.
  VxDbObjectId at(const VxDbObjectId& dictionary, const wchar_t* name)
  {
    VxDbObjectId id;
    VxDbObjectPointer<VxDbDictionary>(dictionary)->getAt(name, id);
    return id;
  }
};

using Ids = std::vector<VxDbObjectId>;

// --- dictionaries

TEST_F(Tables, aDictionaryOwnsWhatItNames)
{
  const VxDbObjectId dictionaryId = database.namedObjectsDictionaryId();
  VxDbObjectId first, second;
  // The group makes all changes up to its end a single step for vxdbUndo, including the new part
  // and its entry.
  vxdbBeginUndoGroup(&database);
  {
    VxDbObjectPointer<VxDbDictionary> dictionary(dictionaryId, VxDb::kForWrite);
    const int before = dictionary->numEntries();
    Part* part = new Part;
    EXPECT_EQ(dictionary->setAt(L"Éclair", part, first), Velt::Ok);
    part->close();
    EXPECT_EQ(first.ownerId(), dictionaryId);
    EXPECT_EQ(dictionary->numEntries(), before + 1);
    VxString name;
    EXPECT_EQ(dictionary->nameAt(first, name), Velt::Ok);
    EXPECT_EQ(name, L"Éclair");

    Part* wrong = nullptr;
    EXPECT_EQ(dictionary->getAt(L"MATERIALS", wrong), Velt::WrongClass);
    // Here the pointer is null as well, but the empty name is reported. With a valid name the
    // missing object is reported.
    EXPECT_EQ(dictionary->setAt(L"", wrong, second), Velt::InvalidInput);
    EXPECT_EQ(dictionary->setAt(L"x", wrong, second), Velt::NullOutput);
  }
  vxdbEndUndoGroup(&database);

  // An object that is added under an existing name replaces the old one. Undo must restore the old one.
  vxdbBeginUndoGroup(&database);
  {
    VxDbObjectPointer<VxDbDictionary> dictionary(dictionaryId, VxDb::kForWrite);
    Part* part = new Part;
    // The name differs only in case, also in its accented letter, so this is the entry made above
    // and not a second one.
    EXPECT_EQ(dictionary->setAt(L"éCLAIR", part, second), Velt::Ok);
    part->close();
  }
  vxdbEndUndoGroup(&database);
  EXPECT_TRUE(first.isErased());
  EXPECT_EQ(at(dictionaryId, L"éclair"), second);
  // Takes back the whole second group: the old part is no longer erased, its entry is back, and
  // the new part is erased.
  vxdbUndo(&database);
  EXPECT_EQ(at(dictionaryId, L"éclair"), first);
  EXPECT_TRUE(second.isErased() && !first.isErased());
  // Takes back the first group, so no entry is left. The two redo steps then lead through the
  // first part to the second.
  vxdbUndo(&database);
  EXPECT_TRUE(at(dictionaryId, L"éclair").isNull());
  vxdbRedo(&database);
  vxdbRedo(&database);
  EXPECT_EQ(at(dictionaryId, L"éclair"), second);

  {
    VxDbObjectPointer<VxDbDictionary> dictionary(dictionaryId, VxDb::kForWrite);
    // Removing the entry also erases the object, as the dictionary owns it. The undo below brings
    // both back.
    EXPECT_EQ(dictionary->remove(L"Éclair"), Velt::Ok);
    EXPECT_EQ(dictionary->remove(L"Éclair"), Velt::NotFound);
  }
  EXPECT_TRUE(second.isErased());
  vxdbUndo(&database);
  EXPECT_EQ(at(dictionaryId, L"éclair"), second);
}

TEST_F(Tables, anObjectAddedBeforeGetsItsOwnerInTheDictionary)
{
  // The part is in the database already, so setAt must not add it again but only make the
  // dictionary its owner. Its id stays the same.
  const VxDbObjectId id = addPart(database, 1);
  VxDbObjectPointer<VxDbDictionary> dictionary(database.namedObjectsDictionaryId(), VxDb::kForWrite);
  VxDbObjectPointer<Part> part(id, VxDb::kForWrite);
  VxDbObjectId entered;
  EXPECT_EQ(dictionary->setAt(L"A", part.object(), entered), Velt::Ok);
  EXPECT_EQ(dictionary->setAt(L"B", part.object(), entered), Velt::Ok);   // gives it a new name
  EXPECT_EQ(entered, id);
  EXPECT_EQ(id.ownerId(), dictionary->objectId());
  EXPECT_FALSE(dictionary->has(L"A"));
  EXPECT_TRUE(dictionary->has(L"B"));
  VxDbDatabase other;
  VxDbObjectPointer<VxDbDictionary> foreign(other.namedObjectsDictionaryId(), VxDb::kForWrite);
  // An object of another database cannot be entered, even under a name that is free there.
  EXPECT_EQ(foreign->setAt(L"A", part.object(), entered), Velt::InvalidInput);
}

TEST_F(Tables, roundTripSectionsWorkOnObjectsOpenForRead)
{
  using namespace VxXrecRoundTrip;
  const VxDbObjectId id = addPart(database), owned = addPart(database);
  VxDbObjectPointer<Part> part(id);
  Int32 number = 7;
  Int8 small = 0;
  VxString text;
  VxDbObjectId read;
  // Before the first section is put, there is no dictionary to look in. Later a missing name is
  // reported as a missing section instead.
  EXPECT_EQ(yankSectionInt32(part.object(), L"N", number), kNoDictionary);
  // The values show that width and sign are kept: -90000 needs more than 16 bits, and -5 has to
  // stay negative in 8.
  EXPECT_EQ(putSectionInt32(part.object(), L"N", -90000), Velt::Ok);
  EXPECT_EQ(putSectionInt8(part.object(), L"S", -5), Velt::Ok);
  EXPECT_EQ(putSectionStr(part.object(), L"T", L"first"), Velt::Ok);
  // Putting a section under an existing name replaces its value.
  EXPECT_EQ(putSectionStr(part.object(), L"T", L"wörd"), Velt::Ok);
  EXPECT_EQ(putSectionHardOwnershipId(part.object(), L"I", owned), Velt::Ok);
  // The functions have stored sections although the part was opened for reading, and have left it
  // in that mode.
  EXPECT_FALSE(part->isWriteEnabled());

  EXPECT_EQ(yankSectionInt32(part.object(), L"N", number), Velt::Ok);
  EXPECT_EQ(number, -90000);
  // Yanking takes the section out, so a second attempt finds nothing.
  EXPECT_EQ(yankSectionInt32(part.object(), L"N", number), kNoSection);
  EXPECT_EQ(yankSectionInt8(part.object(), L"S", small), Velt::Ok);
  EXPECT_EQ(small, -5);
  EXPECT_EQ(yankSectionStr(part.object(), L"T", text), Velt::Ok);
  EXPECT_EQ(text, L"wörd");
  EXPECT_EQ(yankSectionHardOwnershipId(part.object(), L"I", read), Velt::Ok);
  EXPECT_EQ(read, owned);
  // The section is gone, but the object it owned must outlive it, since the caller has just
  // received its id.
  EXPECT_FALSE(owned.isErased());
}

TEST(Xrecord, takesNothingThatWouldEndItInTaggedData)
{
  VxDbXrecord record;
  for (int code : {0, 5, 100, 1000, 1070, -1, 200})
  {
    // The item is on the stack, so the record must not take it over.
    resbuf item(code, Int16(1));
    EXPECT_EQ(record.setData(&item), Velt::InvalidInput) << code;
  }
  EXPECT_EQ(record.data(), nullptr);
}

// --- symbol tables

TEST_F(Tables, recordsAreFoundUnderTheirPresentName)
{
  VxDbObjectPointer<VxDbLayerTable> table(database.layerTableId(), VxDb::kForWrite);
  auto* layer = new VxDbLayerTableRecord;
  VxDbObjectId id, found;
  // After a refusal the record still belongs to the caller, who can name it and add it again.
  EXPECT_EQ(table->add(layer, id), Velt::InvalidInput);   // without name
  EXPECT_EQ(layer->setName(L"wall|s"), Velt::Ok);
  EXPECT_EQ(layer->setName(L"a<b"), Velt::InvalidInput);
  EXPECT_EQ(table->add(layer, id), Velt::Ok);
  // The table already has a layer "0". Records in the table may not take a name that another one
  // has.
  EXPECT_EQ(layer->setName(L"0"), Velt::NameTaken);
  EXPECT_EQ(layer->setName(L"Walls"), Velt::Ok);
  EXPECT_EQ(table->getAt(L"WALLS", found), Velt::Ok);
  EXPECT_EQ(found, id);
  // Renaming must also drop the former name from the lookup.
  EXPECT_FALSE(table->has(L"wall|s"));

  // Outside the table the name is not compared with others, so the conflict shows only in add. The
  // smart pointer keeps ownership until add succeeds, and release() gives it up then.
  auto twin = std::make_unique<VxDbLayerTableRecord>();
  twin->setName(L"walls");
  EXPECT_EQ(table->add(twin.get()), Velt::NameTaken);
  // Erasing frees the name, so the twin can be added under it afterwards.
  layer->erase();
  layer->close();
  EXPECT_EQ(table->getAt(L"Walls", found), Velt::NotFound);
  EXPECT_EQ(table->add(twin.get()), Velt::Ok);
  twin.release()->close();

  VxDbSymbolTableIterator* iterator = nullptr;
  table->newIterator(iterator);
  int count = 0;
  for (; !iterator->done(); iterator->step())
    ++count;
  delete iterator;
  // These are layer "0" and the twin. The iterator passes over the erased layer.
  EXPECT_EQ(count, 2);
}

TEST_F(Tables, entitiesOnALockedLayerStayClosed)
{
  const VxDbObjectId part = append(database.modelSpaceId());
  // Has to happen before the layer is locked, because the part cannot be opened for writing after
  // that. Each temporary pointer closes its object at the end of the statement.
  VxDbObjectPointer<Part>(part, VxDb::kForWrite)->setLayer(database.clayer());
  VxDbObjectPointer<VxDbLayerTableRecord>(database.clayer(), VxDb::kForWrite)->setIsLocked(true);
  EXPECT_EQ(VxDbObjectPointer<Part>(part, VxDb::kForWrite).status(), Velt::LayerLocked);
  EXPECT_EQ(VxDbObjectPointer<Part>(part, VxDb::kForRead).status(), Velt::Ok);
}

TEST_F(Tables, anonymousBlocksGetFreeNames)
{
  VxDbObjectPointer<VxDbBlockTable> table(database.blockTableId(), VxDb::kForWrite);
  std::set<VxString> names;
  for (int i = 0; i < 5; ++i)
  {
    auto* block = new VxDbBlockTableRecord;
    // Only the beginning of a name. The table completes it when the block is added, so the name is
    // read after add.
    block->setName(L"*U");
    EXPECT_EQ(table->add(block), Velt::Ok);
    names.insert(block->name());
    EXPECT_TRUE(table->has(block->name()));
    block->close();
  }
  EXPECT_EQ(names.size(), 5u);
}

TEST_F(Tables, namesMadeOnDemandAreMadeOnce)
{
  using namespace VxDbSymbolUtilities;
  VxDbObjectId id, again;
  // Looking for the layer does not create it.
  EXPECT_TRUE(layerDefpointsId(&database).isNull());
  EXPECT_EQ(makeDefpointsLayer(&database, id), Velt::Ok);
  // The second call finds the layer and returns it instead of failing because the name is taken.
  EXPECT_EQ(makeDefpointsLayer(&database, again), Velt::Ok);
  EXPECT_EQ(id, again);
  EXPECT_EQ(id, layerDefpointsId(&database));
  EXPECT_FALSE(VxDbObjectPointer<VxDbLayerTableRecord>(id)->isPlottable());

  EXPECT_TRUE(VxDbBackupLayer::getBackupEntityLayer(&database, false).isNull());
  // The flag decides whether a missing layer is created. With false the function only looks.
  const VxDbObjectId backup = VxDbBackupLayer::getBackupEntityLayer(&database, true);
  EXPECT_EQ(VxDbBackupLayer::getBackupEntityLayer(&database, false), backup);
  VxDbObjectPointer<VxDbLayerTableRecord> layer(backup);
  EXPECT_TRUE(layer->isHidden() && layer->isFrozen());

  EXPECT_EQ(regAppName(&database, L"APP"), Velt::Ok);
  // The name is registered already, apart from its case, and that counts as success.
  EXPECT_EQ(registerXdataApp(&database, L"app"), Velt::Ok);
  EXPECT_EQ(regAppName(nullptr, L"APP"), Velt::NoDatabase);
}

TEST_F(Tables, entitiesReferToTheStylesOfTheirOwnDrawing)
{
  VxDbDatabase other;
  VxDbObjectId walls, theirWalls, theirRoof;
  const auto addLayer = [](VxDbDatabase& to, const wchar_t* name, VxDbObjectId& id, bool isHidden) {
    auto* layer = new VxDbLayerTableRecord;
    layer->setName(name);
    layer->setIsHidden(isHidden);
    // The table is closed again at the end of this statement, so that the next call can open it
    // for writing.
    VxDbObjectPointer<VxDbLayerTable>(to.layerTableId(), VxDb::kForWrite)->add(layer, id);
    layer->close();
  };
  addLayer(database, L"Walls", walls, false);
  addLayer(other, L"WALLS", theirWalls, false);
  addLayer(other, L"Roof", theirRoof, true);

  auto* part = new Part;
  // A part without a database has nowhere to look up a layer name.
  EXPECT_EQ(part->setLayer(L"Walls"), Velt::NoDatabase);
  // Names are looked up in the other drawing from now on, although the part is not added to it.
  part->setDatabaseDefaults(&other);
  EXPECT_EQ(intendedDatabase(part), &other);
  EXPECT_EQ(part->setLayer(L"Cellar"), Velt::NotFound);
  // The layer is hidden and is accepted only with the two flags of the next call.
  EXPECT_EQ(part->setLayer(L"Roof"), Velt::InvalidInput);
  EXPECT_EQ(part->setLayer(L"Roof", true, true), Velt::Ok);
  EXPECT_EQ(part->setLayer(L"walls"), Velt::Ok);
  EXPECT_EQ(part->setMaterial(L"global"), Velt::Ok);
  EXPECT_EQ(part->materialId(), other.globalMaterial());

  // The part comes with ids of the other drawing. On adding, each has to be replaced by the record
  // of the same name here: "WALLS" there becomes "Walls" here.
  VxDbObjectPointer<VxDbBlockTableRecord>(database.modelSpaceId(), VxDb::kForWrite)->appendVxDbEntity(part);
  EXPECT_EQ(part->layerId(), walls);
  EXPECT_EQ(part->materialId(), database.globalMaterial());
  EXPECT_EQ(part->linetypeId(), database.celtype());
  // Once the part is in a drawing, ids of another one are refused.
  EXPECT_EQ(part->setLayer(theirWalls), Velt::InvalidInput);
  EXPECT_EQ(part->setLinetype(other.celtype()), Velt::InvalidInput);
  EXPECT_EQ(part->setMaterial(other.globalMaterial()), Velt::InvalidInput);

  Part source;
  // The source belongs to no drawing, so it may keep an id of the other one.
  source.setLayer(theirRoof, true, true);
  EXPECT_EQ(part->setPropertiesFrom(&source), Velt::Ok);
  EXPECT_EQ(part->layerId(), database.clayer());   // this drawing has no layer of that name
  part->close();
}

// --- blocks

TEST_F(Tables, entitiesMoveBetweenBlocksAndBack)
{
  const VxDbObjectId model = database.modelSpaceId(), paper = database.paperSpaceId();
  const VxDbObjectId a = append(model), b = append(model), c = append(model), d = append(paper);
  VxArray<VxDbObjectId> moving;
  moving.append(b);
  moving.append(d);   // is in this block already
  // Only b moves, and it goes to the end of the paper space. The entity d keeps its place, which
  // gives d, b and, after the next append, e.
  EXPECT_EQ(VxDbObjectPointer<VxDbBlockTableRecord>(paper, VxDb::kForWrite)->takeOwnershipOf(moving), Velt::Ok);
  const VxDbObjectId e = append(paper);
  EXPECT_EQ(entities(model), (Ids{a, c}));
  EXPECT_EQ(entities(paper), (Ids{d, b, e}));
  // The first undo takes back only the part e. The second one takes back the move and must put b
  // between a and c again, not at the end of the model space.
  vxdbUndo(&database);
  EXPECT_EQ(entities(paper), (Ids{d, b}));
  vxdbUndo(&database);
  EXPECT_EQ(entities(model), (Ids{a, b, c}));
  EXPECT_EQ(entities(paper), (Ids{d}));
  vxdbRedo(&database);
  vxdbRedo(&database);
  EXPECT_EQ(entities(model), (Ids{a, c}));
  EXPECT_EQ(entities(paper), (Ids{d, b, e}));

  // A layer cannot be owned by a block. One such id makes the whole call fail, and the others are
  // not moved either.
  moving.append(database.clayer());
  VxDbObjectPointer<VxDbBlockTableRecord> block(model, VxDb::kForWrite);
  EXPECT_EQ(block->takeOwnershipOf(moving), Velt::InvalidInput);
  EXPECT_EQ(entities(paper), (Ids{d, b, e}));
  VxDbObjectPointer<Part> taken(a, VxDb::kForWrite);
  // An entity that is in the database already changes its block through takeOwnershipOf, not by
  // being appended.
  EXPECT_EQ(block->appendVxDbEntity(taken.object()), Velt::AlreadyInDatabase);
}

TEST_F(Tables, extentsOfTheDrawingAreThoseOfItsEntitiesWhenItIsSaved)
{
  VxDbObjectPointer<VxDbBlockTableRecord> model(database.modelSpaceId(), VxDb::kForWrite);
  for (double size : {1.0, 50.0})
  {
    auto* line = new VxDbLine({0, 0, 0}, {size, size, 0});
    model->appendVxDbEntity(line);
    line->close();
  }
  // Adding an entity enlarges the extents at once. Erasing one does not reduce them, so the value
  // stays at 50 until the drawing is saved.
  EXPECT_EQ(database.extmax(), VxGePoint3d(50, 50, 0));
  VxDbObjectPointer<VxDbLine>(entities(model->objectId()).back(), VxDb::kForWrite)->erase();
  EXPECT_EQ(database.extmax(), VxGePoint3d(50, 50, 0));
  const VxString path = vxFromUtf8(("/tmp/extents-" + std::to_string(::getpid())).c_str());
  ASSERT_EQ(database.saveDrawing(path), Velt::Ok);
  // Saving computes the extents anew from the line that is left.
  EXPECT_EQ(database.extmax(), VxGePoint3d(1, 1, 0));
  // The paper space is empty, so its maximum keeps the value that any entity would exceed.
  EXPECT_EQ(database.pextmax().x, -1e20);
  {
    VxDbDatabase read(false);
    read.readDrawing(path);
    const VxDbObjectId space = read.modelSpaceId();
    VxDbObjectPointer<VxDbBlockTableRecord>(space).close();   // opens the block, but none of its entities
    read.saveDrawing(path);
    // Entities that have not been loaded still have to count, or saving the drawing again would
    // lose its extents.
    EXPECT_EQ(read.extmax(), VxGePoint3d(1, 1, 0));
  }
  std::filesystem::remove(vxPath(path));
}

TEST_F(Tables, drawingOrderFollowsMovesAndLaterEntities)
{
  const VxDbObjectId model = database.modelSpaceId();
  const VxDbObjectId a = append(model), b = append(model), c = append(model), d = append(model);
  VxDbObjectPointer<VxDbBlockTableRecord> block(model);
  VxDbSortentsTable* table = nullptr;
  // A block has no such table until one is asked for with the flag to create it.
  EXPECT_EQ(block->getSortentsTable(VxDb::kForRead, false, table), Velt::NotFound);
  ASSERT_EQ(block->getSortentsTable(VxDb::kForWrite, true, table), Velt::Ok);

  VxArray<VxDbObjectId> moving, order;
  moving.append(b);
  moving.append(a);
  moving.append(append(database.paperSpaceId()));   // is ignored, because it is in another block
  // The moved entities keep their order among themselves, whatever the order in the array: b was
  // named first, but the result is c, a, b, d.
  EXPECT_EQ(table->moveAbove(moving, c), Velt::Ok);
  // The target is one of the entities to be moved here, so there is no place to put them.
  EXPECT_EQ(table->moveAbove(moving, a), Velt::InvalidInput);
  // An entity added later is not in the table yet and is drawn last.
  const VxDbObjectId e = append(model);
  table->getFullDrawOrder(order);
  EXPECT_EQ(Ids(order.begin(), order.end()), (Ids{c, a, b, d, e}));
  VxDbObjectPointer<Part>(a, VxDb::kForWrite)->erase();
  table->getFullDrawOrder(order);
  EXPECT_EQ(Ids(order.begin(), order.end()), (Ids{c, b, d, e}));
  table->close();
}

TEST_F(Tables, drawingOrderIsUndoneAndRedone)
{
  const VxDbObjectId model = database.modelSpaceId();
  const VxDbObjectId a = append(model), b = append(model);
  // Makes the creation of the table and the move a single undo step. The table is closed before
  // the group ends.
  const auto raise = [&](const VxDbObjectId& id, const VxDbObjectId& target) {
    const VxDbObjectPointer<VxDbBlockTableRecord> block(model);
    VxDbSortentsTable* table = nullptr;
    VxArray<VxDbObjectId> moving;
    moving.append(id);
    vxdbBeginUndoGroup(&database);
    ASSERT_EQ(block->getSortentsTable(VxDb::kForWrite, true, table), Velt::Ok);
    EXPECT_EQ(table->moveAbove(moving, target), Velt::Ok);
    table->close();
    vxdbEndUndoGroup(&database);
  };
  const auto order = [&] {
    const VxDbObjectPointer<VxDbBlockTableRecord> block(model);
    VxDbSortentsTable* table = nullptr;
    VxArray<VxDbObjectId> ids;
    // The status is not checked, so the table must exist: order() may be called only after the
    // first raise.
    block->getSortentsTable(VxDb::kForRead, false, table);
    table->getFullDrawOrder(ids);
    table->close();
    return Ids(ids.begin(), ids.end());
  };
  raise(a, b);
  const VxDbObjectId c = append(model), d = append(model);
  raise(b, d);
  // The first raise gives b, a, and the new entities follow. Raising b above d then leads to a, c,
  // d, b.
  EXPECT_EQ(order(), (Ids{a, c, d, b}));
  raise(a, b);
  EXPECT_EQ(order(), (Ids{c, d, b, a}));
  vxdbUndo(&database);
  EXPECT_EQ(order(), (Ids{a, c, d, b}));
  // Both undo steps belong to later raises. The first raise and its table remain, hence b, a, c,
  // d.
  vxdbUndo(&database);
  EXPECT_EQ(order(), (Ids{b, a, c, d}));
  vxdbRedo(&database);
  vxdbRedo(&database);
  EXPECT_EQ(order(), (Ids{c, d, b, a}));
}

TEST_F(Tables, groupsAndTheirMembersKnowEachOther)
{
  const VxDbObjectId a = append(database.modelSpaceId()), b = append(database.modelSpaceId());
  VxDbObjectPointer<VxDbDictionary> groups(database.groupDictionaryId(), VxDb::kForWrite);
  auto* group = new VxDbGroup;
  VxDbObjectId id;
  // The group must be in the database before it can take members.
  EXPECT_EQ(group->append(a), Velt::NotInDatabase);
  groups->setAt(L"G", group, id);
  EXPECT_EQ(group->append(a), Velt::Ok);
  EXPECT_EQ(group->append(b), Velt::Ok);
  EXPECT_EQ(group->append(a), Velt::AlreadyExists);
  VxDbObjectPointer<Part> part(a, VxDb::kForWrite);
  // Has to cut the tie on both sides: the reactor in the part and the entry in the group.
  VxDbDwgShallowCloneFiler::cleanItOfAllGroups(part.object());
  EXPECT_TRUE(part->imp()->persistentReactors().isEmpty());
  VxArray<VxDbObjectId> members;
  group->allEntityIds(members);
  EXPECT_EQ(Ids(members.begin(), members.end()), Ids{b});
  group->close();
}

// --- styles

TEST_F(Tables, mappersGoWithTheirObject)
{
  Part part;
  // Both start with the same values. The fields changed below let the test tell a mapper that was
  // read from an untouched one.
  VxGiMapper mapper, read = mapper;
  EXPECT_EQ(vxdbGetMaterialMapper(&part, read), Velt::NoMapper);
  mapper.projection = 4;
  mapper.vTiling = 3;
  mapper.transform = VxGeMatrix3d::translation({1, 2, 3});
  EXPECT_EQ(vxdbSetMaterialMapper(&part, mapper, &database), Velt::Ok);
  // The clone is made after the mapper was set, and must bring it along without a call of its own.
  std::unique_ptr<Part> copy(Part::cast(part.clone()));
  EXPECT_EQ(vxdbGetMaterialMapper(copy.get(), read), Velt::Ok);
  EXPECT_TRUE(read == mapper);
}

// --- files

std::vector<UInt8> contents(const VxDbObjectId& id)
{
  // Files an object into memory, so that two objects can be compared byte by byte. If the object
  // cannot be opened, the result is empty.
  VxDbObjectOpenGuard object(id, VxDb::kForRead);
  VxDbPageFiler filer(id.database());
  if (object.object())
    object->dwgOut(&filer);
  return filer.buffer().bytes();
}

TEST_F(Tables, everythingComesBackFromFiles)
{
  const VxDbObjectId a = append(database.modelSpaceId()), b = append(database.modelSpaceId());
  append(database.paperSpaceId());
  VxXrecRoundTrip::putSectionHardOwnershipId(VxDbObjectPointer<Part>(a).object(), L"I", addPart(database));
  VxDbObjectId id;
  VxDbSymbolUtilities::makeDefpointsLayer(&database, id);
  VxDbObjectPointer<VxDbLayerTableRecord>(id, VxDb::kForWrite)->setColor(VxCmEntityColor(10, 20, 30));
  {
    VxDbObjectPointer<VxDbBlockTableRecord> block(database.modelSpaceId());
    VxDbSortentsTable* order = nullptr;
    block->getSortentsTable(VxDb::kForWrite, true, order);
    VxArray<VxDbObjectId> moving;
    moving.append(a);
    order->moveAbove(moving, b);
    order->close();

    VxDbObjectPointer<VxDbDictionary> styles(database.visualStyleDictionaryId(), VxDb::kForWrite);
    auto* style = new VxDbVisualStyle;
    style->setType(VxDbVisualStyle::kSection);
    EXPECT_TRUE(style->setTrait(4, 0.3, 1) && style->setTrait(24, true, 1) && style->setTraitFlag(3, 1, true));
    // Trait 4 has just accepted 0.3, but an integer does not fit its type.
    EXPECT_FALSE(style->setTrait(4, 1));
    styles->setAt(L"S", style, id);
    style->close();

    VxDbObjectPointer<VxDbDictionary> groups(database.groupDictionaryId(), VxDb::kForWrite);
    auto* group = new VxDbGroup;
    groups->setAt(L"G", group, id);
    group->append(a);
    group->close();
    VxDbObjectPointer<VxDbMaterial>(database.globalMaterial(), VxDb::kForWrite)->setColor(VxCmColor::fromIndex(3));
  }
  const VxDbObjectId erased = append(database.modelSpaceId());
  // The section hangs on the part, so erasing the part makes it effectively erased as well.
  // Neither may turn up in the files.
  VxXrecRoundTrip::putSectionInt8(VxDbObjectPointer<Part>(erased).object(), L"goes with its owner", 1);
  VxDbObjectPointer<Part>(erased, VxDb::kForWrite)->erase();
  database.setLuprec(6);
  database.setUcsorg({1, 2, 3});

  // Each file is read into a new database, while the original stays unchanged for all four runs.
  for (const auto& [isText, version] :
       {std::pair(false, 33), std::pair(true, 33), std::pair(false, 24), std::pair(true, 24)})
  {
    const VxString path = vxFromUtf8(("/tmp/tables-" + std::to_string(::getpid())).c_str());
    ASSERT_EQ(isText ? database.saveDxf(path, version) : database.saveDrawing(path, version), Velt::Ok);
    VxDbDatabase read(false);
    ASSERT_EQ(isText ? read.readDxf(path) : read.readDrawing(path), Velt::Ok);
    std::filesystem::remove(vxPath(path));
    int compared = 0;
    // Goes through the handles of the original and looks for an object with the same handle in the
    // copy. Erased objects are counted too.
    for (VxDbHandleTableIterator it(&database); !it.done(); it.step(), ++compared)
    {
      VxDbObjectId twin;
      read.getVxDbObjectId(twin, false, it.id().handle());
      // An object must be missing exactly when it or one of its owners is erased. This catches
      // lost objects as well as ones that should not have been saved.
      EXPECT_EQ(twin.isNull(), it.id().isEffectivelyErased());
      if (twin.isNull())
        continue;
      EXPECT_EQ(twin.objectClass(), it.id().objectClass());
      if (isText && it.id().objectClass() == Part::desc())
        continue;   // Part does not save its fields as text
      // Works across two databases only because objects keep their handles in the file.
      EXPECT_EQ(contents(twin), contents(it.id())) << vxToUtf8(it.id().objectClass()->name());
    }
    // Makes sure that the loop had something to go through, since it would pass with an empty
    // table.
    EXPECT_GT(compared, 25);
    EXPECT_EQ(read.luprec(), 6);
    EXPECT_EQ(read.ucsorg(), VxGePoint3d(1, 2, 3));
    EXPECT_EQ(read.modelSpaceId().handle(), database.modelSpaceId().handle());
    EXPECT_EQ(read.globalMaterial().handle(), database.globalMaterial().handle());
  }
}
}   // namespace
