import { afterAll, beforeAll, expect, test } from "vitest";
import { startTestDatabase, type TestDatabase } from "../../../test/database.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { pick } from "./pick.ts";

let database: TestDatabase;
beforeAll(async () => {
  database = await startTestDatabase();
});
afterAll(() => database.stop());

test("reads the listed fields, also inner and hidden ones, and nothing else", async () => {
  const undo = { oneTimeBenefitIds: ["b1"], at: "2026-05-01" };
  const payment = { paymentDate: "2026-05-29", taxCode: "1257L" };
  const { insertedId: _id } = await Payrolls.collection.insertOne({ undo, payment, week: 8 });
  const fields = ["payment.paymentDate", "undo.oneTimeBenefitIds"] as const;
  const payroll = await pick(Payrolls, fields).findById(_id).orFail();
  expect(payroll).toEqual({
    _id,
    payment: { paymentDate: "2026-05-29" },
    undo: { oneTimeBenefitIds: ["b1"] },
  });
  // @ts-expect-error: `week` was not read, so this would always be 1.
  expect(payroll.week ?? 1).toBe(1);
  // @ts-expect-error: nor was this part of `payment`.
  expect(payroll.payment.taxCode ?? "BR").toBe("BR");
});

test("a misspelled field doesn't compile, however deep it is", () => {
  // @ts-expect-error: `payment` has no `peroid`.
  pick(Payrolls, ["payment.peroid.start"]);
  // @ts-expect-error: nor does its `period` have a `begin`.
  pick(Payrolls, ["payment.period.begin"]);
  expect(pick(Payrolls, ["payment.period.start", "niLetterBlocks.niLetter"])).toBeDefined();
});
