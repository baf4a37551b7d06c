import { expect, test } from "vitest";
import { changedValues, valuesHeldBy } from "./changedValues.ts";

test("only what differs from the opened form is sent, an emptied field too", () => {
  const opening = { name: "Ann", city: "Leeds", days: [1, 2], end: null as string | null };
  expect(changedValues({ ...opening, city: "", days: [1, 2] }, opening)).toEqual({ city: "" });
  const later = { ...opening, days: [2], end: "2026-10-05" };
  expect(changedValues<typeof opening>(later, opening)).toEqual({
    days: [2],
    end: "2026-10-05",
  });
});

test("fields that make one statement are sent together", () => {
  const opening = { amount: 100, per: "month", note: "", end: "" };
  const wholes = [["amount", "per"]] as const;
  expect(changedValues({ ...opening, amount: 120 }, opening, wholes)).toEqual({
    amount: 120,
    per: "month",
  });
  expect(changedValues({ ...opening, note: "x" }, opening, wholes)).toEqual({ note: "x" });
});

test("what the form filled in or translated itself is sent as it was shown", () => {
  const record = { from: "2026-10-05T00:00:00.000Z", fuel: "B", price: 100, note: "kept" };
  const shown = { from: "2026-10-05", fuel: "D", price: 100, co2: 0, until: "" };
  expect(changedValues(shown, valuesHeldBy(record, shown))).toEqual({ fuel: "D", co2: 0 });
});
