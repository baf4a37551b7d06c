/** Hours that an employer adds on the phone after the payday, until the review of the next pay run. */
import type { ImportApplied } from "@quorvex/contracts/hoursImport";
import type { Day } from "@quorvex/contracts/payPeriod";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { hoursOptions, saveHours } from "@quorvex/server/phone/api/employer/hours";
import { PayrollBatches } from "@quorvex/server/records/payRuns/payrollBatches";
import { type TestApi, startTestApi } from "@quorvex/server/test/api";
import { signedIn } from "@quorvex/server/test/people";
import { makeLink } from "@quorvex/server/test/phone";
import { EMPLOYER_REFERENCES, reportableEmployee } from "@quorvex/server/test/reportableRuns";
import { loadTestSettings } from "@quorvex/server/test/settings";
import { afterAll, beforeAll, expect, test } from "vitest";
import { withLineTyped } from "../apps/desktop/src/features/payRunWizard/payment/importedLines.ts";
import {
  enteredByEmployee,
  phoneImportsOf,
} from "../apps/desktop/src/features/payRunWizard/payment/phoneHours.ts";
import type { Facts } from "../apps/desktop/src/features/payRunWizard/payment/runRow.ts";
import {
  newPayRunOf,
  workedRowsOf,
} from "../apps/desktop/src/features/payRunWizard/run/newPayRun.ts";
import * as wizard from "../apps/desktop/src/features/payRunWizard/run/runState.ts";
import { texts } from "../apps/desktop/src/features/payRunWizard/texts.ts";
import { saidOf } from "./simulation/said.ts";
import { askerOf } from "./simulation/staff.ts";

let api: TestApi;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());

interface Typed {
  hours?: number | undefined;
  /** The clerk leaves the hours on the phone alone, and pays by the record. */
  isByRecord?: boolean;
}

/** A company with one employee. Without usual hours, they come from the phone alone. */
async function openCompany(payrollType: "M1" | "W1", hoursTotal?: number) {
  const { company, token } = await signedIn("agent");
  await company.set(EMPLOYER_REFERENCES).save();
  const record = { payrollType, salaryType: "hourly", hourlyPrice: 14, hoursBand: "D" } as const;
  const usual = hoursTotal === undefined ? {} : { hoursTotal };
  const nora = await reportableEmployee(company, { ...record, ...usual });
  const link = await makeLink({ companyId: company._id });
  const ask = askerOf(api, token);
  const imports = `/timesheet-imports/company/${company.id}`;

  /** The clerk takes the hours over, and types others if `hours` are given. */
  async function reviewed(payday: Day, { hours, isByRecord = false }: Typed) {
    loadTestSettings({ QUORVEX_TODAY: payday });
    const path = `/employees/company/${company.id}/payroll-create`;
    let state = wizard.opened(await ask<Facts[]>("GET", path), payday);
    const phone = await ask<Parameters<typeof phoneImportsOf>[0] & object>(
      "GET",
      `${imports}/mobile/pending?payDate=${payday}`,
    );
    const oldest = phoneImportsOf(phone).find(({ people }) => people.length > 0);
    if (oldest && !isByRecord) {
      const { importId } = oldest;
      const taken = await ask<ImportApplied>("POST", `${imports}/${importId}/apply`, {});
      const about = { importId, fileName: "Phone", isFromPhone: true, skipped: taken.skipped };
      state = wizard.hoursTaken(state, taken.rows, about);
    }
    state = wizard.rowsPrepared(wizard.ticked(state, nora.id, "normal"));
    if (hours !== undefined)
      state = wizard.typed(state, nora.id, (row) =>
        row.hourLines ? withLineTyped(row, 0, { hours }) : { workingHours: hours },
      );
    const entered = enteredByEmployee(phoneImportsOf(phone), phone.notWorked);
    const basis = { rates: config, today: payday, t: texts.en, entered };
    return { state, worked: workedRowsOf(state, basis) };
  }

  return {
    /** For the current period and the last one. */
    shownOn: async (day: Day) => {
      loadTestSettings({ QUORVEX_TODAY: day });
      return (await hoursOptions(link, nora.id)).periods.map(({ hours }) => hours);
    },
    enter: async (day: Day, periodKey: "this" | "last", hours: number) => {
      loadTestSettings({ QUORVEX_TODAY: day });
      await saveHours(link, nora.id, { periodKey, hours });
    },
    /** What the review says of hours. */
    review: async (payday: Day, typed: Typed = {}) => {
      const { worked } = await reviewed(payday, typed);
      expect(worked).toHaveLength(1);
      return worked
        .flatMap((one) => saidOf(one, "review"))
        .flatMap(({ text }) => (text.includes("hours") ? text : []));
    },
    pay: async (payday: Day, typed: Typed = {}) => {
      const { state, worked } = await reviewed(payday, typed);
      const run = newPayRunOf(state, worked, company);
      const path = `/payroll/company/${company.id}/multi`;
      const { batch } = await ask<{ batch: { _id: string } }>("POST", path, run);
      await PayrollBatches.updateOne({ _id: batch._id }, { submissionStatus: "accepted" });
    },
  };
}

interface Staff {
  who: string;
  payrollType: "M1" | "W1";
  /** On each, the employer enters that period's hours, and can correct the last one's. */
  entryDays: [Day, Day, Day];
  paydays: [Day, Day, Day];
  /** Of the first period, what is added to them later, and those of the next period. */
  hours: [first: number, more: number, next: number];
}

test.each<Staff>([
  {
    who: "monthly staff",
    payrollType: "M1",
    entryDays: ["2026-10-28", "2026-11-25", "2026-12-28"],
    paydays: ["2026-10-30", "2026-11-27", "2026-12-31"],
    hours: [100, 20, 110],
  },
  {
    who: "weekly staff",
    payrollType: "W1",
    entryDays: ["2026-10-08", "2026-10-15", "2026-10-22"],
    paydays: ["2026-10-09", "2026-10-16", "2026-10-23"],
    hours: [25, 5, 27.5],
  },
  {
    who: "weekly staff with a week in hand",
    payrollType: "W1",
    entryDays: ["2026-10-11", "2026-10-18", "2026-10-25"],
    paydays: ["2026-10-16", "2026-10-23", "2026-10-30"],
    hours: [25, 5, 27.5],
  },
])(
  "hours that are added after each payday are paid on the next one: $who",
  async ({ payrollType, entryDays, paydays, hours: [first, more, next] }) => {
    const { shownOn, enter, review, pay } = await openCompany(payrollType);
    const add = expect.stringMatching(new RegExp(` add ${more} hours to this payment\\.$`, "u"));
    const [day1, day2, day3] = entryDays;
    const [payday1, payday2, payday3] = paydays;

    await enter(day1, "this", first);
    expect(await review(payday1)).toEqual([]);
    await pay(payday1);
    expect(await shownOn(day2)).toEqual([null, first]);
    await enter(day2, "this", next);
    expect(await review(payday2)).toEqual([]);

    // Only the new hours, and not the total.
    await enter(day2, "last", more);
    expect(await review(payday2)).toEqual([
      expect.stringContaining(
        `Ask whether these come on top. If so, add ${more} hours to this payment. If they are the total, take ${first - more} hours off.`,
      ),
    ]);
    for (const answered of [next + more, next - (first - more)])
      expect(await review(payday2, { hours: answered })).toEqual([]);

    await enter(day2, "last", first + more);
    expect(await review(payday2)).toEqual([add]);
    await pay(payday2, { hours: next + more });

    await enter(day3, "this", first);
    // As many as that payment had in the end.
    await enter(day3, "last", next + more);
    expect(await review(payday3)).toEqual([add]);
    expect(await review(payday3, { hours: first + more })).toEqual([]);
    await enter(day3, "last", next);
    expect(await review(payday3)).toEqual([]);
  },
  60_000,
);

interface UsualStaff extends Pick<Staff, "who" | "payrollType" | "paydays"> {
  usual: number;
  /** How the clerk pays them. */
  isByRecord: boolean;
  own: RegExp;
}

test.each<UsualStaff>([
  {
    who: "monthly staff, paid by hours from the phone",
    payrollType: "M1",
    paydays: ["2026-10-26", "2026-11-26", "2026-12-28"],
    isByRecord: false,
    usual: 150,
    own: /hours for 06\/11–05\/12 are missing/u,
  },
  {
    who: "weekly staff, paid by the record",
    payrollType: "W1",
    paydays: ["2026-10-09", "2026-10-16", "2026-10-23"],
    isByRecord: true,
    usual: 37.5,
    own: /hours for 12\/10–18\/10 are missing/u,
  },
])(
  "hours that are added to the usual ones don't replace those of the next payday: $who",
  async ({ payrollType, paydays: [payday1, payday2, payday3], ...staff }) => {
    const { usual, own, isByRecord } = staff;
    const { enter, review, pay } = await openCompany(payrollType, usual);
    await pay(payday1);
    await enter(payday1, "this", 5);

    expect(await review(payday2)).toEqual([expect.stringMatching(own)]);
    expect(await review(payday2, { hours: usual + 5 })).toEqual([]);
    expect(await review(payday2, { isByRecord: true })).toEqual([
      expect.stringContaining("If so, add 5 hours to this payment."),
    ]);
    for (const [hours, sentences] of [
      [usual + 5, 0],
      [5, 0],
      [usual + 1, 1],
    ] as const)
      expect(await review(payday2, { isByRecord: true, hours })).toHaveLength(sentences);

    // That payment also had hours of the first period.
    await pay(payday2, { isByRecord, hours: usual + 5 });
    await enter(payday2, "this", 5);
    expect(await review(payday3)).toEqual([expect.stringMatching(/Ask .* are missing: add them/u)]);
    expect(await review(payday3, { isByRecord: true, hours: usual + 5 })).toEqual([]);
  },
  60_000,
);
