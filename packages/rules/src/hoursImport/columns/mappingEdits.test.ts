import type { ColumnMapping, MappedColumn } from "@quorvex/contracts/hoursImport";
import { expect, test } from "vitest";
import {
  inclusionOf,
  lacksAnswer,
  settledColumns,
  withColumn,
  withInclusions,
  withPayCode,
  withPossibleLayout,
} from "./mappingEdits.ts";

const mapping: ColumnMapping = {
  template: null,
  layout: "summary",
  format: { dateFormat: "DD/MM/YYYY", hoursFormat: "decimal" },
  columns: [],
  payCodes: [],
  defaultKind: "normal",
};

test("one row a shift is possible only with a column of days", () => {
  const start = { source: "In", target: "start" } as const;
  const layoutWith = (...columns: MappedColumn[]) =>
    withPossibleLayout({ ...mapping, layout: "shift", columns }).layout;
  const day = { source: "Date", target: "date" } as const;
  expect([layoutWith(start), layoutWith(start, day)]).toEqual(["summary", "shift"]);
});

test.each([
  ["Total hrs", "hours", "normal"],
  ["O/T", "hours", "overtime"],
  ["Overtime hours", "hours", "overtime"],
  ["Hols", "hours", "holiday"],
  ["Sick hrs", "hours", "sick"],
  ["Commission", "amount", "commission"],
  ["Holiday bonus", "amount", "bonus"],
] as const)("the column %j, chosen as %s, has the kind %s", (source, target, kind) => {
  expect(withColumn(mapping, source, { target }).columns).toEqual([{ source, target, kind }]);
});

test.each([
  ["Overtime x1.5", 1.5],
  ["2x hours", 2],
  ["Time and a half", 1.5],
  ["Double time", 2],
  ["Nights (+25%)", 1.25],
])("the column %j is overtime at %s", (source, multiplier) => {
  const overtime = { source, target: "hours", kind: "overtime", multiplier };
  expect(withColumn(mapping, source, { target: "hours" }).columns).toEqual([overtime]);
});

test("overtime that is chosen later has the multiplier of its name, which can be cleared", () => {
  const source = "Nights (+25%)";
  const normal = withColumn(mapping, source, { target: "hours", kind: "normal" });
  const chosen = withPayCode(withColumn(normal, source, { kind: "overtime" }), {
    source,
    kind: "overtime",
  });
  const named = { multiplier: 1.25 };
  expect([...chosen.columns, ...chosen.payCodes]).toMatchObject([named, named]);
  const none = { kind: "overtime", multiplier: undefined } as const;
  const cleared = withPayCode(withColumn(chosen, source, none), { source, ...none });
  expect([...cleared.columns, ...cleared.payCodes]).toMatchObject([none, none]);
});

test.each([
  ["Bank holiday", undefined],
  ["B/Hol", undefined],
  ["Bank holiday hours worked", "normal"],
  ["Bank holiday leave", "holiday"],
  ["Nights", undefined],
  ["Maternity", undefined],
  ["T/H", undefined],
  ["Sat", undefined],
  ["Basic hrs (less unpaid breaks)", "normal"],
  ["Week 2 (w/e 18/10)", "normal"],
  ["Hours worked in October", "normal"],
  ["Hours (excl. breaks)", "normal"],
  ["Basic rate hours", "normal"],
  ["Reg hrs", "normal"],
  ["Hours at rate 2", undefined],
  ["Hours (E)", undefined],
])(
  "only the clerk knows how hours are paid whose heading says more than that: %j is %s",
  (source, kind) => {
    const chosen = withColumn(mapping, source, { target: "hours" });
    expect([chosen.columns[0]?.kind, lacksAnswer(chosen)]).toEqual([kind, kind === undefined]);
    const overtime = { kind: "overtime", multiplier: 1.5 } as const;
    expect(lacksAnswer(withColumn(chosen, source, overtime))).toBe(false);
  },
);

test("a column of pay codes makes each row a pay line", () => {
  expect(withColumn(mapping, "Element", { target: "payCode" }).layout).toBe("lines");
  const wide = withColumn(mapping, "Hours 1", { target: "hours", slot: "p1" });
  expect(withColumn(wide, "Description 1", { target: "payCode", slot: "p1" }).layout).toBe(
    "summary",
  );
});

test("Saturdays are days like others in a file with a column for each day", () => {
  const rota = ["Mon", "Sat"].reduce(
    (found, source) => withColumn(found, source, { target: "hours" }),
    mapping,
  );
  expect(rota.columns.map(({ kind }) => kind)).toEqual(["normal", "normal"]);
});

test("hours in a file of shifts have a kind, unless pay codes say it", () => {
  const shifts = { ...mapping, layout: "shift" } as const;
  const kindsIn = (chosen: ColumnMapping) =>
    ["O/T hrs", "Hours"].map((source) => {
      const { columns } = withColumn(chosen, source, { target: "hours" });
      return columns.find((column) => column.source === source)?.kind;
    });
  expect(kindsIn(shifts)).toEqual(["overtime", "normal"]);
  const coded = withColumn(shifts, "Code", { target: "payCode" });
  expect(kindsIn(coded)).toEqual(["overtime", undefined]);
});

test("whether a total has the hours of another column is answered for the clerk to see", () => {
  const sources = ["Total hours", "Overtime x1.5", "Holiday"];
  const chosen = sources.reduce(
    (found, source) => withColumn(found, source, { target: "hours" }),
    mapping,
  );
  // Offices count a holiday among the total hours, or beside them.
  expect(lacksAnswer(chosen)).toBe(true);
  const corrected = withColumn(chosen, "Holiday", { isIncluded: false });
  expect(lacksAnswer(corrected)).toBe(false);
  const answers = withInclusions(corrected).columns.map(({ isIncluded }) => isIncluded);
  expect(answers).toEqual([undefined, true, false]);
  // Then "Basic" has the normal hours, and the total pays nothing.
  expect(lacksAnswer(withColumn(chosen, "Basic", { target: "hours" }))).toBe(false);
  const [, overtime] = chosen.columns;
  expect(overtime && inclusionOf(chosen, overtime)).toEqual({
    total: "Total hours",
    isIncluded: true,
    isAsked: false,
  });
  const named = withColumn(chosen, "of which holiday", { target: "hours", kind: "holiday" });
  expect(lacksAnswer(withColumn(named, "Holiday", { target: "ignore" }))).toBe(false);
  const plain = {
    ...chosen,
    columns: chosen.columns.with(0, { source: "Hours", target: "hours" }),
  };
  expect(withInclusions(plain).columns[1]).toMatchObject({ isIncluded: false });
});

test("overtime needs a multiplier, unless the file has one or a rate of overtime", () => {
  const overtime = withColumn(mapping, "Overtime", { target: "hours" });
  const asks = (source: string, target: "hours" | "multiplier" | "rate") =>
    lacksAnswer(withColumn(overtime, source, { target }));
  expect([asks("Hours", "hours"), asks("Rate", "rate")]).toEqual([true, true]);
  expect([asks("OT rate", "rate"), asks("Factor", "multiplier")]).toEqual([false, false]);
  expect(lacksAnswer(withColumn(overtime, "Overtime", { multiplier: 1 }))).toBe(false);
  // Nobody has any.
  expect(lacksAnswer(overtime, ["Overtime"])).toBe(false);
  // A salary has no rate, but the file can have one.
  const ofSalaries = { emptyColumns: [], areSalaried: true } as const;
  expect(lacksAnswer(overtime, settledColumns(overtime, ofSalaries))).toBe(false);
  const priced = withColumn(overtime, "Rate", { target: "rate" });
  expect(lacksAnswer(priced, settledColumns(priced, ofSalaries))).toBe(true);
});
