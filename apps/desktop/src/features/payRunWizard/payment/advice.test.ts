import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { Day } from "@quorvex/contracts/payPeriod";
import { payFacts } from "@quorvex/rules/test/payFacts";
import { describe, expect, test } from "vitest";
import {
  afterPayday,
  asSent,
  leaveFrom,
  settled,
  sickOn,
  warningTexts,
  workedPayment,
} from "../../../../test/wizardPayments.ts";
import { changesOffered, withAdvice } from "./advice.ts";
import { followRecord } from "./followRecord.ts";
import { changedRow } from "./runRow.ts";
import { type WorkedRow, workRow } from "./workRow.ts";

/** Paid on 27 November as sick from the 23rd to 5 December, and back on the 26th. */
const closed: PayrollCreateRow = {
  ...afterPayday({ ...payFacts(), ...sickOn("2026-11-23", null) }, "2026-11-27"),
  ...sickOn("2026-11-23", "2026-11-25"),
};

/** Ill from 14 to 16 December, too. */
const illAgain = {
  ...closed,
  statutorySickPay: {
    ...closed.statutorySickPay,
    absences: [
      ...(closed.statutorySickPay?.absences ?? []),
      ...sickOn("2026-12-14", "2026-12-16").statutorySickPay.absences,
    ],
  },
};

/** October's payment had maternity pay for four days of November. */
const backEarly: PayrollCreateRow = {
  ...afterPayday(
    { ...payFacts(), statutoryMaternityPay: leaveFrom("2026-08-03", 39) },
    "2026-10-30",
  ),
  statutoryMaternityPay: { ...leaveFrom("2026-08-03", 39), endDate: "2026-11-01" },
};

/** A sickness in October was deleted. Then came a leave, and sick days right after it. */
const besideLeave: PayrollCreateRow = {
  ...afterPayday({ ...payFacts(), ...sickOn("2026-10-05", "2026-10-09") }, "2026-10-30"),
  ...sickOn("2026-11-30", "2026-12-04"),
  statutoryMaternityPay: leaveFrom("2026-11-02", 4),
};

const onRecord = ({ row, basis }: WorkedRow, facts: PayrollCreateRow) =>
  workRow(row, { ...basis, factsById: new Map([[row.id, asSent(facts)]]) });

describe("what a button has added", () => {
  test("leaves the other questions about the pay open, and is asked about again if the pay is typed", () => {
    const father = { ...closed, statutoryPaternityPay: leaveFrom("2026-12-14", 2) };
    const added = settled(workedPayment(father, "2026-12-31"));
    expect(added.row.salary).toBe(3827.45);
    const asked = [expect.stringMatching(/^SPP is added to the full pay/u)];
    expect(warningTexts(added)).toEqual(asked);
    // With the sum, or without it.
    const typed = workRow(changedRow(added.row, { salary: 2463.81 }), added.basis);
    expect(warningTexts(typed)).toEqual([
      expect.stringMatching(/£827\.45 is due on top of the usual pay\.$/u),
    ]);
    expect(warningTexts(settled(typed, true))).toEqual([]);
  });

  test.each<[string, PayrollCreateRow, Day, number]>([
    ["added", illAgain, "2026-12-31", 827.45],
    ["added beside a leave", besideLeave, "2026-11-30", 423.14],
    ["taken off", { ...backEarly, ...sickOn("2026-11-16", "2026-11-20") }, "2026-11-30", -111.04],
  ])("is %s in full, also beside the month's own sick days", (_way, facts, payday, pounds) => {
    const worked = workedPayment(facts, payday);
    const paid = [worked, settled(worked)].map(({ summary }) => summary?.grossSalaryForTax ?? 0);
    expect((paid[1] ?? 0) - (paid[0] ?? 0)).toBeCloseTo(pounds);
  });

  test("stays, though more late sick days could come off it", () => {
    const late = {
      ...afterPayday(payFacts(), "2026-11-27"),
      ...sickOn("2026-11-09", "2026-11-27"),
    };
    const typed = workedPayment(late, "2026-12-31", { salary: 1500 });
    expect(warningTexts(typed)).toEqual([expect.stringMatching(/To pay £1,500\.00, add £/u)]);
    expect(warningTexts(settled(typed))).toEqual([]);
  });

  test("is named once its reason has changed", () => {
    const added = settled(workedPayment(closed, "2026-12-31"));
    const sickAgain = onRecord(added, { ...closed, ...sickOn("2026-11-23", "2026-12-05") });
    expect(warningTexts(sickAgain)).toEqual([
      "“Add £827.45” was chosen here, and the reason for it has changed since. Take it back.",
    ]);
    expect(settled(sickAgain).row).toMatchObject({ salary: 3000, advice: [] });

    const deleted = onRecord(added, { ...closed, statutorySickPay: undefined });
    expect(warningTexts(deleted)).toEqual([
      expect.stringMatching(/^“Add £827\.45”/u),
      expect.stringMatching(/£1,182\.07 is due/u),
    ]);
    expect(settled(deleted).row.salary).toBe(4182.07);

    const ill = { ...payFacts(), ...sickOn("2026-11-16", "2026-11-18") };
    const full = settled(workedPayment(ill, "2026-11-27", { salary: 2804.27 }));
    expect(full.row.salary).toBe(3204.88);
    expect(warningTexts(onRecord(full, { ...ill, ...sickOn("2026-11-16", "2026-11-20") }))).toEqual(
      [
        expect.stringMatching(/^“Add £400\.61”/u),
        expect.stringMatching(/To pay £2,804\.27, add £/u),
      ],
    );
  });

  test("answers no other question, and goes with the kind of pay that it was added to", () => {
    const { row, basis } = workedPayment(closed, "2026-12-31");
    const added = settled(workRow({ ...row, recordChanged: true }, basis)).row;
    expect(added).toMatchObject({ salary: 3827.45, recordChanged: true });
    const byHour = { salaryType: "hourly", hourlyPrice: 15, hoursTotal: 160 } as const;
    const record = (facts: PayrollCreateRow) => ({
      facts: asSent(facts),
      paymentDate: "2026-12-31" as const,
    });
    const now = followRecord(added, record(closed), record({ ...closed, ...byHour }));
    expect(now).toMatchObject({ salaryType: "hourly", workingHours: 160, advice: [] });
  });

  test("can be two sums on one typed salary", () => {
    const typed = workedPayment(illAgain, "2026-12-31", { salary: 1800 });
    expect(warningTexts(typed)).toHaveLength(2);
    expect(warningTexts(settled(typed))).toEqual([]);
  });

  test("isn't taken for the payment's own hours, which have to be entered first", () => {
    const facts = payFacts({ salaryType: "hourly", hourlyPrice: 14, hoursTotal: undefined });
    const offered = (workingHours: number | null) => {
      const { row } = workedPayment(facts, "2026-11-27", { workingHours });
      return [{}, { canBeAll: true } as const].map(
        (all) =>
          changesOffered(row, { about: "hours", changes: [{ workingHours: 6 }], ...all })?.length,
      );
    };
    expect([offered(null), offered(0)]).toEqual([
      [undefined, 1],
      [1, 1],
    ]);
  });

  test("is shared among the weeks that were typed", () => {
    const facts = payFacts({ salaryType: "hourly", hourlyPrice: 14, hoursTotal: 100 });
    const { row, basis, split } = workedPayment(facts, "2026-11-27");
    const days = split?.weeks ?? [];
    const weeksWith = (typedCenti: number[], workingHours: number) => {
      const hoursByWeek = days.map((week, index) => ({ ...week, centi: typedCenti[index] ?? 0 }));
      const typed = { ...row, hoursByWeek };
      const change = withAdvice(typed, asSent(facts), { about: "", workingHours });
      const { weeks = [], mismatch } = workRow({ ...typed, ...change }, basis).split ?? {};
      return [mismatch, ...weeks.map(({ centi }) => centi)];
    };
    expect(weeksWith([3333, 0, 3333, 3334], 20)).toEqual([null, 4000, 0, 3999, 4001, 0]);
    expect(weeksWith([2500, 2500, 2500, 2500], -7.5)).toEqual([null, 2313, 2312, 2313, 2312, 0]);
    // What didn't add up before still doesn't.
    expect(weeksWith([5000], 20)).toEqual([{ sum: 6000, hours: 12_000 }, 6000, 0, 0, 0, 0]);
  });

  test("is of the payment's own kind of pay, and nothing is taken off that isn't there", () => {
    const byHour = { salaryType: "hourly", hourlyPrice: 14, hoursTotal: 100 } as const;
    const offered = (facts: PayrollCreateRow) =>
      changesOffered(workedPayment(facts, "2026-11-27").row, {
        about: "sickness",
        changes: [
          { salary: -111.04 },
          { salary: -3_000.01 },
          { workingHours: -20 },
          { workingHours: -100.5 },
        ],
      });
    expect(offered(payFacts())).toEqual([{ salary: -111.04 }]);
    expect(offered(payFacts(byHour))).toEqual([{ workingHours: -20 }]);
  });
});
