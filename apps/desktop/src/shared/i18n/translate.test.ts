import { expect, test, vi } from "vitest";
import { defineTexts } from "./translate.ts";

const en = {
  twice: "{name} and {name}, {other}",
  rows: { one: "{count} row", other: "{count} rows" },
  tips: ["Pay {statRate} a week", "Type {{name}}"],
  left: "Not read: {columns}. See {file}.csv.",
} as const;
const texts = defineTexts(en, {
  twice: "{name} ve {name}, {other}",
  rows: "{count} satır",
  tips: [],
  left: "Okunmayan: {columns}. Bkz. {file}.csv.",
});
const t = texts.en;

test("values are inserted literally, every time that they are named", () => {
  expect(t("twice", { name: "$& {other}", other: 0 })).toBe("$& {other} and $& {other}, 0");
});

test("a value that ends with a full stop also ends its sentence", () => {
  const left = (columns: string, file: string) => t("left", { columns, file });
  expect(left("Sort code, Account no.", "Low A.")).toBe(
    "Not read: Sort code, Account no. See Low A..csv.",
  );
  expect(left("Bank", "low")).toBe("Not read: Bank. See low.csv.");
});

test("plurals, lists, statutory rates and shared texts", () => {
  expect([0, 1, 2].map((count) => t("rows", { count }))).toEqual(["0 rows", "1 row", "2 rows"]);
  expect(texts.tr("rows", { count: 2 })).toBe("2 satır");
  expect(t("tips", { name: "x" })).toEqual([
    expect.stringMatching(/^Pay £\d{3}\.\d\d a week$/u),
    "Type {{name}}",
  ]);
  expect(texts.tr("common.cancel")).toBe("Vazgeç");
});

test("the compiler refuses a wrong key, a missing parameter and an incomplete translation", () => {
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  // @ts-expect-error: the key continues past a text
  expect(t("twice.length")).toBe("twice.length");
  expect(warn).toHaveBeenCalledExactlyOnceWith("Translation key not found: twice.length");
  // @ts-expect-error: `other` is missing
  t("twice", { name: "Ada" });
  // @ts-expect-error: `rows`, `tips` and `left` are missing
  defineTexts(en, { twice: "" });
  expect(["constructor", "common", "nothing"].map((key) => t.find(key))).toEqual([
    undefined,
    undefined,
    undefined,
  ]);
});

/** The names of the placeholders of each text, by key. A plural's `count` is optional in Turkish. */
function placeholders(entry: unknown, key = ""): [string, string[]][] {
  if (
    typeof entry === "object" &&
    entry !== null &&
    !Array.isArray(entry) &&
    !("one" in entry && "other" in entry)
  ) {
    return Object.entries(entry).flatMap(([name, child]) => placeholders(child, `${key}.${name}`));
  }
  const names = JSON.stringify(entry).match(/(?<!\{)\{(?!count\})\w+\}/gu) ?? [];
  return [[key, [...new Set(names)].toSorted()]];
}

const tables = import.meta.glob<Record<string, unknown>>(["../../**/en.ts", "../../**/tr.ts"], {
  eager: true,
});

/** HMRC's terms that Turkish users know in English, and a sample. */
const SAME_IN_TURKISH = [
  "10 High Street",
  "Class 1A NI",
  "Defined benefit surplus",
  "Flexibly accessing pension rights",
  "HMRC agent ID",
  "Net pay arrangement",
  "Pension commencement excess lump sum",
  "Pension death benefit",
  "Relief at source",
  "Serious ill-health lump sum",
  "Small Employers' Relief",
  "Stand-alone lump sum",
  "Week 1 / Month 1",
  "Week 1/month 1",
];

/** Texts of three words or more. */
const longTexts = (entry: unknown): string[] =>
  typeof entry === "string"
    ? [entry].filter((text) => text.split(" ").length > 2)
    : Object.values(entry ?? {}).flatMap(longTexts);

test.each(Object.keys(tables).filter((file) => file.endsWith("en.ts")))(
  "%s is translated, with the same placeholders",
  (file) => {
    const english = tables[file]?.["en"];
    const turkish = tables[file.replace(/en\.ts$/u, "tr.ts")]?.["tr"];
    expect(Object.fromEntries(placeholders(turkish))).toEqual(
      Object.fromEntries(placeholders(english)),
    );
    const untranslated = new Set(longTexts(english));
    for (const term of SAME_IN_TURKISH) untranslated.delete(term);
    expect(longTexts(turkish).filter((text) => untranslated.has(text))).toEqual([]);
  },
);
