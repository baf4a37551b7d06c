/** Makes copies of an account's records, so that a test can tell what a query reads of them. */
import { DAY_MS } from "@quorvex/rules/reminders/londonTime";
import mongoose, { type mongo, Types } from "mongoose";

type Row = mongo.WithId<mongo.Document>;

/** Texts that must be unique on their own, such as a sign-in address: each copy gets others. */
async function uniqueTexts(name: string, rows: readonly Row[]): Promise<string[]> {
  const indexes = await collection(name).indexes();
  const fields = indexes
    .filter(({ unique, key }) => unique && Object.keys(key).length === 1)
    .flatMap(({ key }) => Object.keys(key));
  return rows.flatMap((row) =>
    fields.map((field) => row[field]).filter((value) => typeof value === "string" && value !== ""),
  ) as string[];
}

function collection(name: string): mongo.Collection {
  return mongoose.connection.getClient().db().collection(name);
}

/** Replaces ids and unique texts wherever they occur, so that the copies refer to each other. */
function copyOf(
  value: unknown,
  ids: Map<string, Types.ObjectId>,
  texts: Map<string, string>,
): unknown {
  if (value instanceof Types.ObjectId) return ids.get(value.toHexString()) ?? value;
  if (typeof value === "string") return texts.get(value) ?? ids.get(value)?.toHexString() ?? value;
  if (Array.isArray(value)) return value.map((item) => copyOf(item, ids, texts));
  if (
    typeof value !== "object" ||
    value === null ||
    "_bsontype" in value ||
    value instanceof Date
  ) {
    return value;
  }
  return Object.fromEntries(
    Object.entries(value).map(([name, item]) => [name, copyOf(item, ids, texts)]),
  );
}

const LONG_TEXT = "x".repeat(20_000);
/** The fields in which a user, a letter or HMRC can leave a long text. */
const LONG_FIELDS =
  /^(?:html|payslipHtml|body|bodyText|bodyHtml|text|description|message|notes?|reason|cancelReason|requestXML|responseXML)$/u;

const isObject = (value: unknown): value is Record<string, unknown> =>
  Object.prototype.toString.call(value) === "[object Object]" && !("_bsontype" in Object(value));

function lengthened(value: unknown, name = ""): unknown {
  if (typeof value === "string") return LONG_FIELDS.test(name) ? LONG_TEXT : value;
  if (Array.isArray(value)) return value.map((item) => lengthened(item, name));
  if (!isObject(value)) return value;
  return Object.fromEntries(
    Object.entries(value).map(([key, item]) => [key, lengthened(item, key)]),
  );
}

/** Only our own code fills the free-form fields of these records: with figures, or with names that have a limit. */
const FILLED_BY_US = ["payrolls", "notifications"];
/** More than a list shows of a field that can hold anything. */
const FREE_FORM = { unlisted: "x".repeat(40_000) };

/** `path` can lead through objects: "submission.hmrcErrors". */
function fillFreeForm(row: unknown, [name = "", ...rest]: readonly string[]): void {
  const value = isObject(row) ? row[name] : undefined;
  if (rest.length > 0) fillFreeForm(value, rest);
  else if (isObject(value)) Object.assign(value, FREE_FORM);
}

/** Gives these records a long text in each field that can hold one, and in each that can hold any object. */
export async function lengthenTexts(documentIds: ReadonlySet<string>): Promise<void> {
  for (const model of Object.values(mongoose.models)) {
    const hasFreeForm = !FILLED_BY_US.includes(model.collection.name);
    const freeForm = Object.values(model.schema.paths)
      .filter(({ instance }) => hasFreeForm && instance === "Mixed")
      .map(({ path }) => path.split("."));
    const missing = Object.values(model.schema.paths)
      .filter(
        ({ instance, path, options }) =>
          instance === "String" && !options["enum"] && LONG_FIELDS.test(path),
      )
      .map(({ path }) => [path, LONG_TEXT]);
    const rows = await model.collection.find().toArray();
    for (const row of rows.filter(({ _id }) => documentIds.has(String(_id)))) {
      const whole = { ...Object.fromEntries(missing), ...(lengthened(row) as object) };
      for (const path of freeForm) fillFreeForm(whole, path);
      await model.collection.replaceOne({ _id: row._id }, whole);
    }
  }
}

/** The same value so many years before, wherever it holds a day, a moment or a tax year. */
function yearsBefore(value: unknown, years: number, name = ""): unknown {
  if (years === 0) return value;
  if (Array.isArray(value)) return value.map((item) => yearsBefore(item, years, name));
  if (value instanceof Date) return new Date(value.getTime() - years * 365 * DAY_MS);
  if (typeof value === "string") {
    return /^\d{4}-\d\d-\d\d$/u.test(value)
      ? `${Number(value.slice(0, 4)) - years}${value.slice(4)}`
      : value.replace(/^(\d\d)-(\d\d)$/u, (_label, from: string, to: string) =>
          [from, to].map((year) => Number(year) - years).join("-"),
        );
  }
  if (typeof value === "number")
    return /^(?:taxYearStart|year)$/u.test(name) ? value - years : value;
  if (!isObject(value)) return value;
  return Object.fromEntries(
    Object.entries(value).map(([key, item]) => [key, yearsBefore(item, years, key)]),
  );
}

export interface Copies {
  times: number;
  /** References to these records, such as an account or a company, stay as they are, so that they get more and more. */
  shared: readonly string[];
  /** Moves the copies into an earlier year. */
  yearsBack?: number;
}

/** Adds copies of the records with these ids. */
export async function copyRecords(
  documentIds: ReadonlySet<string>,
  { times, shared, yearsBack = 0 }: Copies,
): Promise<void> {
  const names = (await mongoose.connection.listCollections()).map(({ name }) => name);
  const sources = await Promise.all(
    names.map(async (name) => {
      const all = await collection(name).find().toArray();
      const rows = all.filter(
        ({ _id }) => documentIds.has(String(_id)) && !shared.includes(String(_id)),
      );
      return { name, rows, texts: await uniqueTexts(name, rows) };
    }),
  );
  const own = sources.flatMap(({ rows }) => rows.map(({ _id }) => String(_id)));
  const texts = new Set(sources.flatMap((source) => source.texts));
  const copies = Array.from({ length: times }, () => {
    const mark = new Types.ObjectId().toHexString();
    const newIds = new Map(own.map((id) => [id, new Types.ObjectId()]));
    const newTexts = new Map([...texts].map((text) => [text, `${mark}.${text}`]));
    return (row: Row) => yearsBefore(copyOf(row, newIds, newTexts), yearsBack) as Row;
  });
  for (const { name, rows } of sources) {
    const added = copies.flatMap((copy) => rows.map(copy));
    if (added.length === 0) continue;
    // Some records can't be there twice, such as the one live transfer of a company.
    await collection(name)
      .insertMany(added, { ordered: false })
      .catch((error: unknown) => {
        if (!(error instanceof mongoose.mongo.MongoBulkWriteError)) throw error;
      });
  }
}
