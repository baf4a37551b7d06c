import type { FinalChoice } from "@quorvex/contracts/finalSubmission";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { paidBefore, payFacts } from "@quorvex/rules/test/payFacts";
import { describe, expect, test } from "vitest";
import { asSent, workedPayment } from "../../../../test/wizardPayments.ts";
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

/** In a run for Joan. `inFile` have hours in a file, as she has. */
function found(
  others: Record<string, PayrollCreateRow>,
  inFile: readonly string[] = [],
  { payday = PAYDAY, finalChoice = "none" }: { payday?: string; finalChoice?: FinalChoice } = {},
) {
  const staff = Object.entries({ joan: monthly, ...others }).map(([_id, facts]) =>
    asSent({ ...facts, _id }),
  );
  const rows = inFile.map((employeeId) => ({ ...HOURS, employeeId, timesheetImportId: "i" }));
  const file = { importId: "i", fileName: "rota.csv", isFromPhone: false, skipped: [] };
  const taken = hoursTaken(opened(staff, payday), rows, file);
  const state = rowsPrepared(ticked(taken, "joan", "normal"));
  const worked = workedRowsOf(state, { rates: config, today: payday, t: texts.en });
  const run = { ...state, worked, preselectedEmployeeId: undefined, finalChoice };
  return findLeftOut(run, texts.en);
}

function leftOut(...given: Parameters<typeof found>) {
  const { due, addable } = found(...given);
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

describe("a director whose pay ended in February, with a bonus in December", () => {
  const payday = "2027-03-26";
  const toFebruary = (change: Partial<PayrollCreateRow> = {}) =>
    paidBefore(
      payFacts({
        jobTitle: "Director",
        director: { code: "AL", appointedOn: "2024-01-08" },
        dateStarted: "2026-10-01",
        starterType: { source: "checklist" },
        ...change,
      }),
      ["2026-10-30", 1_047.5],
      ["2026-11-30", 1_047.5],
      ["2026-12-24", 5_047.5],
      ["2027-01-29", 1_047.5],
      ["2027-02-26", 1_047.5],
    );
  const left = { status: true, dateOfLeaving: "2027-03-12", reasonForLeaving: "RES" } as const;
  const settles = expect.stringMatching(/^This is the final submission, .* enter £0\.00/u);

  test.each<[string, FinalChoice, PayrollCreateRow, advice: unknown[]]>([
    ["the year's final submission", "year", toFebruary(), [settles]],
    [
      "the last one of a PAYE scheme",
      "ceased",
      { ...toFebruary(), leavingDetails: left },
      [settles],
    ],
    ["no final submission", "none", toFebruary(), []],
    ["the annual method", "year", toFebruary({ director: { code: "AN" } }), []],
    // A payday is left in the tax year, so this one settles nothing.
    ["weekly pay", "year", toFebruary({ payrollType: "W1" }), []],
  ])(
    "is named if a final submission that settles the year leaves them out: %s",
    (_case, finalChoice, facts, advice) => {
      const run = { payday, finalChoice };
      const { due, addable } = found({ dan: facts }, [], run);
      expect(due.map((one) => one.advice)).toEqual(advice);
      expect(addable).toHaveLength(advice.length);
      expect(found({ joan: facts }, [], run).due).toEqual([]);
    },
  );

  test("gets the National Insurance back with £0.00", () => {
    const { payment } = workedPayment(toFebruary(), payday, { salary: 0 });
    expect(payment?.payroll.payment.inPeriod).toMatchObject({ eeNIC: -268.45, erNIC: -437.23 });
  });
});
