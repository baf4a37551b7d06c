/*
 * Drives the test server through mongoose models, from saving and populating to bulk writes,
 * aggregations and index management. All tests share one connection and one database that is not
 * emptied between them, so they find their documents by `_id` or by names that other tests don't
 * use. `beforeAll` waits until both models have built their indexes, which the duplicate and index
 * tests rely on. Model hooks append to the shared `hooks` array, so a test that compares it must
 * empty it first.
 */
import mongoose, { Schema } from "mongoose";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { openTestDatabase } from "./testing/database.ts";

/** The operations that the product uses, run through unmodified mongoose. */
const { db, uri } = await openTestDatabase();
const connection = mongoose.createConnection(uri, { dbName: db.databaseName });
afterAll(async () => connection.close());

const Company = connection.model(
  "Company",
  new Schema(
    { name: String, counter: { type: Number, default: 0 }, label: String },
    { timestamps: true },
  ),
);

const hooks: string[] = [];
/**
 * `optimisticConcurrency` makes each save of a changed document check the version it was loaded
 * with. Without it, mongoose would do so only for certain array changes, and the version test
 * below, which changes a plain string, would not fail as expected.
 */
const employeeSchema = new Schema(
  {
    companyId: { type: Schema.Types.ObjectId, ref: "Company", index: true },
    firstName: { type: String, required: true, trim: true },
    lastName: String,
    email: { type: String, lowercase: true, default: "" },
    status: { type: String, enum: ["active", "leaver"], default: "active" },
    salary: Number,
    address: { line1: String, postcode: String },
    history: [{ from: String, to: String, at: { type: Date, default: Date.now } }],
    tags: [String],
    free: Schema.Types.Mixed,
    preferences: { type: Map, of: String },
    counter: BigInt,
    rate: Schema.Types.Decimal128,
    photo: Buffer,
    revision: { type: Number, default: 0 },
  },
  { timestamps: true, optimisticConcurrency: true },
);
// Employees without an email get "" by default. The filter keeps those out of the index, so many
// of them can exist while real addresses stay unique.
employeeSchema.index(
  { email: 1 },
  {
    name: "email_unique",
    unique: true,
    partialFilterExpression: { email: { $type: "string", $gt: "" } },
  },
);
employeeSchema.index({ companyId: 1, lastName: 1 });
employeeSchema.index({ "history.to": 1 }, { sparse: true });
employeeSchema.pre("save", () => void hooks.push("before save"));
employeeSchema.post("save", () => void hooks.push("after save"));
// Needs a regular function, since mongoose passes the query as `this`. It turns every employee
// changed through `findOneAndUpdate` into a leaver, which the compare-and-set test checks.
employeeSchema.pre("findOneAndUpdate", function touch() {
  hooks.push("before findOneAndUpdate");
  void this.set({ status: "leaver" });
});
const Employee = connection.model("Employee", employeeSchema);

beforeAll(async () => {
  await Promise.all([Company.init(), Employee.init()]);
});

/**
 * Supplies the required `firstName`, which `fields` may override. Creating goes through save, so
 * the save hooks run.
 */
async function newEmployee(fields: object = {}) {
  return Employee.create({ firstName: "Ann", ...fields });
}

describe("documents", () => {
  test("are saved with hooks, defaults and casts, and come back with their types", async () => {
    hooks.length = 0;
    // The values are chosen to expose lossy conversions: the counter is 2^53 + 1, which a
    // JavaScript number can't hold, and the rate ends in a zero that a plain number would drop.
    const { _id } = await newEmployee({
      firstName: " Ann ",
      email: "A@x.com",
      history: [{ from: "a", to: "b" }],
      free: { a: [1, { b: null }] },
      preferences: { language: "en" },
      counter: 9_007_199_254_740_993n,
      rate: "12.340",
      photo: Buffer.from("hi"),
    });
    expect(hooks).toEqual(["before save", "after save"]);
    const employee = await Employee.findById(_id).orFail();
    expect(employee).toMatchObject({
      firstName: "Ann",
      email: "a@x.com",
      status: "active",
      free: { a: [1, { b: null }] },
      counter: 9_007_199_254_740_993n,
    });
    expect(employee.rate?.toString()).toBe("12.340");
    expect(employee.photo?.toString()).toBe("hi");
    expect(employee.preferences?.get("language")).toBe("en");
    expect(employee.createdAt).toBeInstanceOf(Date);
  });

  test("are populated from another collection", async () => {
    const company = await Company.create({ name: "Acme" });
    const { _id } = await newEmployee({ companyId: company._id, lastName: "Bee" });
    const employee = await Employee.findById(_id)
      .select("firstName companyId")
      .populate("companyId", "name")
      .lean();
    // An exact comparison, so a field that `select` or `populate` should have left out would fail
    // it.
    expect(employee).toEqual({
      _id,
      firstName: "Ann",
      companyId: { _id: company._id, name: "Acme" },
    });
  });

  test("refuse to be saved over a newer version", async () => {
    const { _id } = await newEmployee();
    // Both copies are loaded before either is saved, so they hold the same version. Saving the
    // first raises the stored version, and the second then no longer matches.
    const [first, second] = [
      await Employee.findById(_id).orFail(),
      await Employee.findById(_id).orFail(),
    ];
    first.lastName = "One";
    await first.save();
    second.lastName = "Two";
    await expect(second.save()).rejects.toThrow(mongoose.Error.VersionError);
  });

  test("save changes inside arrays", async () => {
    const { _id } = await newEmployee({ history: [{ from: "a", to: "b" }], tags: ["x", "y"] });
    const employee = await Employee.findById(_id).orFail();
    // A single save has to carry an added element, a change inside element 0 and a removal from
    // another array.
    employee.history.push({ from: "b", to: "c" });
    employee.history[0]?.set("to", "changed");
    (employee.tags as mongoose.Types.Array<string>).pull("x");
    await employee.save();
    const stored = await Employee.findById(_id).orFail();
    expect(stored.history.map(({ to }) => to)).toEqual(["changed", "c"]);
    expect([...stored.tags]).toEqual(["y"]);
  });

  test("of several kinds share a collection", async () => {
    const schema = new Schema({ at: Number }, { discriminatorKey: "kind" });
    const Event = connection.model("Event", schema);
    const Payment = Event.discriminator("Payment", new Schema({ amount: Number }));
    await Payment.create({ at: 1, amount: 2 });
    await Event.create({ at: 5 });
    // Both models read the same collection, but `Payment` adds a condition on `kind`, so it counts
    // one document where `Event` counts two.
    expect(await Payment.countDocuments()).toBe(1);
    expect(await Event.countDocuments()).toBe(2);
  });
});

describe("writes", () => {
  test("findOneAndUpdate works as a compare-and-set and succeeds only once", async () => {
    const { _id } = await newEmployee();
    const claim = async () =>
      Employee.findOneAndUpdate(
        { _id, revision: 0 },
        { $inc: { revision: 1 } },
        { returnDocument: "after" },
      );
    expect(await claim()).toMatchObject({ revision: 1, status: "leaver" });
    // The first claim raised `revision` from 0 to 1, so the same filter no longer finds the
    // document.
    expect(await claim()).toBeNull();
  });

  test("an upsert applies insert-only fields to a new document only", async () => {
    const result = await Company.findOneAndUpdate(
      { name: "New" },
      { $setOnInsert: { counter: 9 } },
      { upsert: true, returnDocument: "after", includeResultMetadata: true },
    );
    expect(result.lastErrorObject).toMatchObject({ updatedExisting: false });
    // The name was never set by the update: an upsert copies equality conditions of the filter
    // into the new document. The 9 takes precedence over the schema's default of 0.
    expect(result.value).toMatchObject({ name: "New", counter: 9 });
    expect(result.value?.createdAt).toBeInstanceOf(Date);
  });

  test("a pipeline update computes a field", async () => {
    const { _id } = await Company.create({ name: "Acme" });
    // An array as update runs as aggregation stages, where "$name" reads the stored field instead
    // of being plain text. `updatePipeline` is how mongoose is told to accept it.
    await Company.updateOne({ _id }, [{ $set: { label: { $concat: ["$name", "!"] } } }], {
      updatePipeline: true,
    });
    expect(await Company.findById(_id)).toMatchObject({ label: "Acme!" });
  });

  test("array filters and the positional operator choose elements", async () => {
    const history = [
      { from: "a", to: "b" },
      { from: "b", to: "c" },
    ];
    const { _id } = await newEmployee({ history });
    const arrayFilters = [{ "period.to": "c" }];
    // `period` stands for each element whose `to` is "c", so the second one gets "Q". In the next
    // update, `$` is the element that the filter matched, here the first, which gets "P".
    await Employee.updateOne(
      { _id },
      { $set: { "history.$[period].from": "Q" } },
      { arrayFilters },
    );
    await Employee.updateOne({ _id, "history.to": "b" }, { $set: { "history.$.from": "P" } });
    const employee = await Employee.findById(_id).orFail();
    expect(employee.history.map(({ from }) => from)).toEqual(["P", "Q"]);
  });

  test("bulkWrite does all kinds of writes and counts them", async () => {
    // Runs in order, each step seeing the results of those before. W1 is modified by `updateOne`,
    // `updateMany` and `replaceOne`, which makes 3; the upsert of W3 is counted separately.
    const result = await Employee.bulkWrite([
      { insertOne: { document: { firstName: "W1" } } },
      { updateOne: { filter: { firstName: "W1" }, update: { $set: { salary: 7 } } } },
      { updateMany: { filter: { firstName: /^W/ }, update: { $push: { tags: "bulk" } } } },
      { replaceOne: { filter: { firstName: "W1" }, replacement: { firstName: "W2" } } },
      { deleteOne: { filter: { firstName: "W2" } } },
      { updateOne: { filter: { firstName: "W3" }, update: { lastName: "z" }, upsert: true } },
    ]);
    expect(result).toMatchObject({
      insertedCount: 1,
      modifiedCount: 3,
      deletedCount: 1,
      upsertedCount: 1,
    });
  });

  test("bulk writes say which document was a duplicate", async () => {
    await newEmployee({ email: "taken@x.com" });
    const documents = [
      { firstName: "D1" },
      { firstName: "D2", email: "taken@x.com" },
      { firstName: "D3" },
    ];
    // Unordered inserts go on after a failure, so D3 is stored although D2 before it was refused.
    await expect(Employee.insertMany(documents, { ordered: false })).rejects.toMatchObject({
      code: 11000,
      insertedDocs: [{ firstName: "D1" }, { firstName: "D3" }],
    });
    // Leaves D2 and D3, so the duplicate is now at index 0. D3 is stored a second time, which
    // gives the three documents counted at the end: D1, D3 and D3.
    const inserts = documents.slice(1).map((document) => ({ insertOne: { document } }));
    await expect(Employee.bulkWrite(inserts, { ordered: false })).rejects.toMatchObject({
      code: 11000,
      writeErrors: [{ index: 0 }],
    });
    const saved = await Employee.find({ firstName: /^D/ });
    for (const employee of saved) employee.salary = 3;
    await Employee.bulkSave(saved);
    expect(await Employee.countDocuments({ salary: 3 })).toBe(3);
  });
});

describe("reads", () => {
  test("a cursor goes through thousands of documents, or stops early", async () => {
    await Company.insertMany(
      Array.from({ length: 3000 }, (_, counter) => ({ name: "many", counter })),
    );
    const seen: unknown[] = [];
    // Batches of 300 make the cursor return to the server repeatedly for the 3000 documents.
    const cursor = Company.find({ name: "many" })
      .sort({ counter: 1 })
      .lean()
      .cursor({ batchSize: 300 });
    for await (const company of cursor) seen.push(company.counter);
    expect(seen).toEqual(Array.from({ length: 3000 }, (_, i) => i));
    let count = 0;
    for await (const _company of Company.aggregate([{ $match: { name: "many" } }]).cursor({})) {
      if (++count === 150) break;
    }
    // Also removes the documents, and shows that the server still works after a cursor was left at
    // 150.
    expect(await Company.deleteMany({ name: "many" })).toMatchObject({ deletedCount: 3000 });
  });

  test("an aggregation joins and groups", async () => {
    const { _id: companyId } = await Company.create({ name: "Joined" });
    await Promise.all([newEmployee({ companyId }), newEmployee({ companyId })]);
    // Mongoose doesn't cast values in aggregations, so `companyId` has to be an ObjectId already.
    // `$lookup` yields an array, which `$unwind` turns into the single company whose name is
    // grouped on.
    const result = await Employee.aggregate([
      { $match: { companyId } },
      {
        $lookup: { from: "companies", localField: "companyId", foreignField: "_id", as: "company" },
      },
      { $unwind: "$company" },
      { $group: { _id: "$company.name", employees: { $sum: 1 } } },
    ]);
    expect(result).toEqual([{ _id: "Joined", employees: 2 }]);
  });

  test("a session works, a transaction is refused", async () => {
    const session = await connection.startSession();
    await Company.findOne({}, null, { session });
    await session.endSession();
    const transaction = connection.transaction(async (inside) => {
      // The session option is what puts this write inside the transaction. `create` takes options
      // only when the documents come as an array.
      await Company.create([{ name: "T" }], { session: inside });
    });
    await expect(transaction).rejects.toMatchObject({ originalError: { code: 20 } });
  });
});

test("indexes follow the schema", async () => {
  // Empty lists mean that the server reports each index with the same options as the schema,
  // including the partial filter and `sparse`.
  expect(await Employee.diffIndexes()).toEqual({ toDrop: [], toCreate: [] });
  // Goes around the schema through the underlying collection, so that `syncIndexes` has something
  // to drop. It returns the names of dropped indexes, and "stray_1" is the default name made of
  // field and direction.
  await Employee.collection.createIndex({ stray: 1 });
  expect(await Employee.syncIndexes()).toEqual(["stray_1"]);
  await Employee.createCollection(); // is there already, which is fine
});
