import type { ImportKind } from "@quorvex/contracts/hoursImport";
import { expect, test } from "vitest";
import { placeRates } from "./rateColumns.ts";

const KINDS: Readonly<Record<string, ImportKind>> = { h: "holiday", o: "overtime", s: "sick" };

/** Every column that isn't a rate has hours. "o:Double" is chosen as overtime, and others as normal hours. */
function pricesIn(line: string): string[] {
  const columns = line.split(", ").map((text, index) => {
    const [, kind = "", source = ""] = /^(?:([hos]):)?(.*)$/u.exec(text) ?? [];
    return { source, index, kind: KINDS[kind] ?? ("normal" as const) };
  });
  const isRate = ({ source }: { source: string }) => /rate|£/iu.test(source);
  const hours = columns.filter((column) => !isRate(column));
  const rates = columns.filter(isRate).map(({ source, index }) => {
    return { source, index, target: "rate" as const };
  });
  const { of, unplaced } = placeRates(hours, rates);
  return [
    ...hours.map((one) => (of.get(one) ?? []).map(({ source }) => source).join(" / ")),
    ...unplaced.map(({ source }) => `? ${source}`),
  ];
}

test.each<[string, string[]]>([
  // One price that names some of the hours isn't that of the others.
  ["Basic, Weekend hrs, Weekend rate", ["", "Weekend rate"]],
  ["Hours, o:OT, O/T rate", ["", "O/T rate"]],
  ["Hours, Nights, s:Sick, Night rate", ["", "Night rate", ""]],
  // Any other price is that of all hours, whatever it is called.
  ["Hours, o:OT, h:Holiday, Rate", ["Rate", "Rate", "Rate"]],
  ["Hours, o:OT, Chef rate", ["Chef rate", "Chef rate"]],
  ["Hours, h:Holiday, Rate incl. holiday", ["Rate incl. holiday", "Rate incl. holiday"]],
  ["Hours, o:OT, Basic £ + 12.07%", ["Basic £ + 12.07%", "Basic £ + 12.07%"]],
  // Each has its own.
  ["Standard hours, o:Double time hrs, Basic rate, DT rate", ["Basic rate", "DT rate"]],
  ["Basic, o:OT, o:OT x2, Rate, Rate (OT), Double rate", ["Rate", "Rate (OT)", "Double rate"]],
  ["Hours, o:Overtime 1, o:OT2, Double rate, OT rate", ["", "OT rate", "Double rate"]],
  ["Hours, Rate, o:OT, Rate (D)", ["Rate", "Rate (D)"]],
  ["Hours, Rate 1, o:OT, Rate 2", ["Rate 1", "Rate 2"]],
  // Only the office knows.
  ["Hours, o:Double, Sunday rate", ["", "", "? Sunday rate"]],
  ["Driving hours, Other rate, Std hrs", ["", "", "? Other rate"]],
  ["Basic, Sat/Sun hrs, Weekend rate", ["", "", "? Weekend rate"]],
])("a price belongs to the hours that its heading names: %s", (line, expected) => {
  expect(pricesIn(line)).toEqual(expected);
});
