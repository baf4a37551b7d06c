import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { paidBefore, payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { asSent } from "../../../../test/wizardPayments.ts";
import { workedRowsOf } from "../run/newPayRun.ts";
import { hoursTaken, opened, rowsPrepared, ticked } from "../run/runState.ts";
import { texts } from "../texts.ts";
import { findLeftOut } from "./findLeftOut.ts";

const PAYDAY = "2026-10-30";
const DAYS = ["2026-07-31", "2026-08-28", "2026-09-30"];
const monthly = DAYS.reduce((paid, day) => paidBefore(paid, [day, 3000]), payFacts());
const weekly = paidBefore(payFacts({ payrollType: "W1" }), ["2026-10-23", 700]);
const NO_CODE = { taxCode: "" } as const;
const HOURS = {
  workingHours: 30,
  hourLines: [{ kind: "normal" as const, hours: 30, rate: 14, amount: 420 }],
  additions: { overtimePay: 0, holidayPay: 0, bonus: 0, commission: 0 },
};

/** In a run for Joan, by their ids. `inFile` have hours in a file, as she has. */
function leftOut(others: Record<string, PayrollCreateRow>, inFile: readonly string[] = []) {
  const staff = Object.entries({ joan: monthly, ...others }).map(([_id, facts]) =>
    asSent({ ...facts, _id }),
  );
  const rows = inFile.map((employeeId) => ({ ...HOURS, employeeId, timesheetImportId: "i" }));
  const file = { importId: "i", fileName: "rota.csv", isFromPhone: false, skipped: [] };
  const taken = hoursTaken(opened(staff, PAYDAY), rows, file);
  const state = rowsPrepared(ticked(taken, "joan", "normal"));
  const worked = workedRowsOf(state, { rates: config, today: PAYDAY, t: texts.en });
  const run = { ...state, worked, preselectedEmployeeId: undefined };
  const { due, addable } = findLeftOut(run, texts.en);
  return { due: due.map(({ id }) => id), addable: addable.map(({ id }) => id) };
}

test("a namesake without a payroll ID hides nobody, and isn't added in their place", () => {
  expect(leftOut({ father: { ...monthly, ...NO_CODE }, son: monthly })).toEqual({
    due: ["son", "father"],
    addable: ["son"],
  });
  expect(leftOut({ father: weekly, son: monthly })).toEqual({ due: ["son"], addable: ["son"] });
});

test("nobody is added from a rejected run, where their pay was entered", () => {
  const rejected = { paymentDate: PAYDAY, range: { start: "2026-10-06", end: "2026-11-05" } };
  const others = {
    ben: { ...monthly, rejectedPayments: [rejected] },
    // Nothing but a new payment can pay him.
    dan: { ...monthly, rejectedPayments: [{ ...rejected, isOvertaken: true as const }] },
  };
  expect(leftOut(others)).toEqual({ due: ["dan", "ben"], addable: ["dan"] });
});

test("two people with the same advice are both named, whichever rule names them", () => {
  const hourly = { salaryType: "hourly", hourlyPrice: 14, ...NO_CODE } as const;
  const starter = payFacts({ ...hourly, dateStarted: "2026-11-02" });
  const people = { starter, other: { ...monthly, ...NO_CODE } };
  expect(leftOut(people, ["joan", "starter"]).due).toEqual(["starter", "other"]);
});
