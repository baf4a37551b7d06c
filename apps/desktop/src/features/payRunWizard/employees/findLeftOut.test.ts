import type { FinalChoice } from "@quorvex/contracts/finalSubmission";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { paidBefore, payFacts } from "@quorvex/rules/test/payFacts";
import { describe, expect, test } from "vitest";
import { asSent, warningTexts } from "../../../../test/wizardPayments.ts";
import { workedRowsOf } from "../run/newPayRun.ts";
import { addedWithoutPay, hoursTaken, opened, rowsPrepared, ticked } from "../run/runState.ts";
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
  const settles = expect.stringMatching(/^This is the final submission, .* with £0\.00/u);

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

  test.each<[string, Partial<PayrollCreateRow>, isUnpaid: boolean]>([
    ["a salary", {}, false],
    ["hours that nobody has entered", { salaryType: "hourly", hourlyPrice: 14 }, true],
  ])(
    "has the usual pay if the people in the run were paid with them until then: %s",
    (_pay, change, isUnpaid) => {
      const people = { joan: toFebruary(), dan: toFebruary(change) };
      const { due } = found(people, [], { payday, finalChoice: "year" });
      expect(due).toMatchObject([{ id: "dan", canAdd: true, isUnpaid }]);
    },
  );

  test("is added with £0.00, gets the National Insurance back, and isn't asked about months without pay", () => {
    const addedTo = (facts: PayrollCreateRow) => {
      const state = opened([asSent(facts)], payday);
      const { rows } = state.candidates.reduce(addedWithoutPay, state);
      const basis = { rates: config, today: payday, t: texts.en };
      return workedRowsOf({ ...state, rows }, basis).flatMap((worked) => ({
        ...worked.payment?.payroll.payment.inPeriod,
        said: warningTexts(worked),
      }));
    };
    const said = [expect.stringMatching(/^This payment settles the director's/u)];
    const director = toFebruary();
    expect(addedTo(director)).toMatchObject([{ eeNIC: -268.45, erNIC: -437.23, said }]);
    const toDecember = { ...director, recentPayrolls: director.recentPayrolls.slice(0, -2) };
    expect(addedTo(toDecember)).toMatchObject([{ said }]);
  });
});
