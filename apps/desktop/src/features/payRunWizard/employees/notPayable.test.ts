import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { Day } from "@quorvex/contracts/payPeriod";
import { paidBefore, payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { asSent } from "../../../../test/wizardPayments.ts";
import { candidateOf } from "../run/selection.ts";
import { texts } from "../texts.ts";
import { notPayable } from "./notPayable.ts";

const ada = paidBefore(payFacts(), ["2026-09-30", 3000]);
const NOBODY = /^$/u;
const NO_CODE = { taxCode: "" } as const;
const leaver = (dateOfLeaving: Day) =>
  ({
    leavingDetails: { status: true, dateOfLeaving, reasonForLeaving: "RES" },
  }) as Partial<PayrollCreateRow>;

test.each<[string, PayrollCreateRow, RegExp]>([
  ["without a tax code", { ...ada, ...NO_CODE }, /^Ada Low: Enter a valid tax code/u],
  ["starting without one", payFacts({ ...NO_CODE, dateStarted: "2026-10-19" }), /tax code/u],
  ["leaving without one", { ...ada, ...NO_CODE, ...leaver("2026-10-16") }, /tax code/u],
  [
    "without a pay frequency",
    { ...ada, payrollType: "" as "M1" },
    /^Ada Low: Choose a pay frequency/u,
  ],
  ["with an NI letter of others", { ...ada, nicCategory: "B" }, /^Ada Low: Letter B is only for/u],
  ["paid later in the year", paidBefore(payFacts(), ["2026-11-30", 3000]), /date order/u],
  ["who can be paid, but was unticked", ada, NOBODY],
  ["paid in this period", paidBefore(ada, ["2026-10-16", 3000]), NOBODY],
  [
    "paid before the code was lost",
    { ...paidBefore(ada, ["2026-10-16", 3000]), ...NO_CODE },
    NOBODY,
  ],
  ["starting after the payday", payFacts({ ...NO_CODE, dateStarted: "2026-11-02" }), NOBODY],
  ["who left long ago", payFacts({ ...NO_CODE, ...leaver("2026-06-30") }), NOBODY],
  ["paid weekly", payFacts({ ...NO_CODE, payrollType: "W1" }), NOBODY],
  ["paid now and then", payFacts({ ...NO_CODE, payrollType: "IR" }), NOBODY],
])("a run for monthly staff names whom it can't pay: somebody %s", (_who, facts, said) => {
  const candidate = candidateOf(asSent(facts), "2026-10-30");
  const run = { paymentDate: "2026-10-30", frequencies: ["M1"] } as const;
  const found = notPayable([candidate], run, texts.en).map(
    ({ name, advice }) => `${name}: ${advice}`,
  );
  expect(found.join("\n")).toMatch(said);
});
