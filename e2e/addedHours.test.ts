/** Hours that an employer adds on the phone after the payday, until the review of the next pay run. */
import type { Company as CompanyRecord } from "@quorvex/contracts/company";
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
import {
  daysChoices,
  importsDue,
} from "../apps/desktop/src/features/payRunWizard/payment/daysPaid.ts";
import { withLineTyped } from "../apps/desktop/src/features/payRunWizard/payment/importedLines.ts";
import {
  enteredByEmployee,
  phoneImportsOf,
} from "../apps/desktop/src/features/payRunWizard/payment/phoneHours.ts";
import type { Facts } from "../apps/desktop/src/features/payRunWizard/payment/runRow.ts";
import {
  asksForDays,
  type WorkedRow,
} from "../apps/desktop/src/features/payRunWizard/payment/workRow.ts";
import {
  newPayRunOf,
  workedRowsOf,
} from "../apps/desktop/src/features/payRunWizard/run/newPayRun.ts";
import type { KeptRun } from "../apps/desktop/src/features/payRunWizard/run/madeAgain.ts";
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
  /** Of earlier periods, as the button adds them. 0 if they aren't owed, or if the clerk has typed them. */
  late?: number;
  /** An extra payment in a period that was paid already. */
  isExtra?: boolean;
}

/** A company with one employee. Without usual hours, they come from the phone alone. */
async function openCompany(
  payrollType: "M1" | "W1",
  {
    hoursTotal,
    paysInArrears = false,
  }: Partial<Pick<Staff, "paysInArrears">> & {
    hoursTotal?: number | undefined;
  } = {},
) {
  const { company, token } = await signedIn("agent");
  await company.set(EMPLOYER_REFERENCES).save();
  const record = { payrollType, salaryType: "hourly", hourlyPrice: 14, hoursBand: "D" } as const;
  const usual = hoursTotal === undefined ? {} : { hoursTotal };
  const nora = await reportableEmployee(company, { ...record, ...usual });
  const link = await makeLink({ companyId: company._id });
  const ask = askerOf(api, token);
  const imports = `/timesheet-imports/company/${company.id}`;

  const employees = () => ask<Facts[]>("GET", `/employees/company/${company.id}/payroll-create`);

  async function basisOn(payday: Day) {
    loadTestSettings({ QUORVEX_TODAY: payday });
    const phone = await ask<Parameters<typeof phoneImportsOf>[0] & object>(
      "GET",
      `${imports}/mobile/pending?payDate=${payday}`,
    );
    const entered = enteredByEmployee(phoneImportsOf(phone), phone.notWorked);
    const { hoursWait } = await ask<CompanyRecord>("GET", `/companies/${company.id}`);
    return { phone, basis: { rates: config, today: payday, t: texts.en, entered, hoursWait } };
  }

  /** The clerk takes the hours over, and types others if `hours` are given. */
  async function reviewed(payday: Day, { hours, late, isExtra, isByRecord = false }: Typed) {
    const { phone, basis } = await basisOn(payday);
    let state = wizard.opened(await employees(), payday);
    const factsById = wizard.factsOf(state);
    const onPayday = { paymentDate: payday, factsById, ...basis };
    for (const { freq, periods, paid } of daysChoices(onPayday))
      if (!paid) state = wizard.hoursDaysChosen(state, freq, periods[paysInArrears ? 0 : 1]);
    const [due] = importsDue(phoneImportsOf(phone), { ...onPayday, context: state });
    if (due && !isByRecord && !isExtra) {
      const { importId } = due;
      const taken = await ask<ImportApplied>("POST", `${imports}/${importId}/apply`, {});
      const { start = payday, end = payday } = due.period;
      const source = { importId, fileName: "Phone", isFromPhone: true, period: { start, end } };
      state = wizard.hoursTaken(state, taken.rows, { ...source, skipped: taken.skipped });
    }
    state = wizard.rowsPrepared(wizard.ticked(state, nora.id, isExtra ? "extra" : "normal"));
    if (hours !== undefined)
      state = wizard.typed(state, nora.id, (row) =>
        row.hourLines ? withLineTyped(row, 0, { hours }) : { workingHours: hours },
      );
    if (workedRowsOf(state, basis).some(asksForDays))
      for (const { freq, periods } of daysChoices(onPayday))
        state = wizard.hoursDaysChosen(state, freq, periods[paysInArrears ? 0 : 1]);
    const said = workedRowsOf(state, basis).flatMap((one) => saidOf(one, "review"));
    const offered = said.flatMap(({ advice }) => advice ?? []);
    for (const { about, changes } of late === undefined ? [] : offered) {
      const change = changes.find(({ workingHours }) => workingHours === late);
      state = wizard.adviceSettled(state, nora.id, { about, ...change });
    }
    return { state, worked: workedRowsOf(state, basis) };
  }

  async function save(payday: Day, typed: Typed, meanwhile?: () => Promise<void>): Promise<string> {
    const { state, worked } = await reviewed(payday, typed);
    await meanwhile?.();
    const path = `/payroll/company/${company.id}/multi`;
    const run = newPayRunOf(state, worked, company);
    return (await ask<{ batch: { _id: string } }>("POST", path, run)).batch._id;
  }

  function saidOfHours(worked: readonly WorkedRow[]): string[] {
    expect(worked).toHaveLength(1);
    return worked
      .flatMap((one) => saidOf(one, "review"))
      .flatMap(({ text }) => (text.includes("hour") ? text : []));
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
      return saidOfHours((await reviewed(payday, typed)).worked);
    },
    becomeSalaried: () => nora.set({ salaryType: "fixed", fixedSalary: 24_000 }).save(),
    /** Whether it asks about a payday that was missed. */
    asksForMissed: async (payday: Day, typed: Typed = {}) => {
      const { worked } = await reviewed(payday, typed);
      return worked.flatMap((one) => saidOf(one, "review")).some(({ name }) => name === "missed");
    },
    /** Something else can happen while the review is open. */
    pay: async (payday: Day, typed: Typed = {}, meanwhile?: () => Promise<void>) => {
      const _id = await save(payday, typed, meanwhile);
      await PayrollBatches.updateOne({ _id }, { submissionStatus: "accepted" });
    },
    /** A run that is saved, and made again after something else has happened. */
    saveAndMakeAgain: async (payday: Day, typed: Typed, meanwhile?: () => Promise<void>) => {
      const runs = `/payroll/company/${company.id}`;
      const id = await save(payday, typed);
      await meanwhile?.();
      await ask("POST", `${runs}/batch/${id}/make-again`);
      const { basis } = await basisOn(payday);
      const kept = await ask<KeptRun>("GET", `${runs}/kept-runs/${id}`);
      const worked = workedRowsOf(wizard.madeAgain(kept, await employees()), basis);
      await ask("DELETE", `${runs}/kept-runs/${id}`);
      return { hours: worked[0]?.row.workingHours, said: saidOfHours(worked) };
    },
  };
}

interface Staff {
  who: string;
  payrollType: "M1" | "W1";
  /** What the clerk answers if step 1 asks which hours the payday pays. */
  paysInArrears?: boolean | undefined;
  /** On each, the employer enters that period's hours, and can correct the last one's. */
  entryDays: [Day, Day, Day];
  paydays: [Day, Day, Day];
  /** Of the first period, what is added to them later, and those of the next period. */
  hours: [first: number, more: number, next: number];
}

const MONTHLY: Staff = {
  who: "monthly staff",
  payrollType: "M1",
  entryDays: ["2026-10-28", "2026-11-25", "2026-12-28"],
  paydays: ["2026-10-30", "2026-11-27", "2026-12-31"],
  hours: [100, 20, 110],
};
const WEEK_IN_HAND: Staff = {
  who: "weekly staff with a week in hand",
  payrollType: "W1",
  paysInArrears: true,
  entryDays: ["2026-10-11", "2026-10-18", "2026-10-25"],
  paydays: ["2026-10-16", "2026-10-23", "2026-10-30"],
  hours: [25, 5, 27.5],
};

test.each<Staff>([
  MONTHLY,
  {
    who: "weekly staff",
    payrollType: "W1",
    entryDays: ["2026-10-08", "2026-10-15", "2026-10-22"],
    paydays: ["2026-10-09", "2026-10-16", "2026-10-23"],
    hours: [25, 5, 27.5],
  },
  WEEK_IN_HAND,
])(
  "hours that are added after each payday are paid on the next one: $who",
  async ({ payrollType, paysInArrears, entryDays, paydays, hours: [first, more, next] }) => {
    const { shownOn, enter, review, pay } = await openCompany(payrollType, { paysInArrears });
    const add = expect.stringMatching(new RegExp(` Add ${more} hours to this payment\\.$`, "u"));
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
    // With the button, and by hand.
    for (const answered of [{ late: more }, { hours: next + more }, { hours: next - first + more }])
      expect(await review(payday2, answered)).toEqual([]);

    await enter(day2, "last", first + more);
    expect(await review(payday2)).toEqual([add]);
    await pay(payday2, { late: more });

    await enter(day3, "this", first);
    // As many as that payment had in the end.
    await enter(day3, "last", next + more);
    expect(await review(payday3)).toEqual([add]);
    expect(await review(payday3, { late: more })).toEqual([]);
    await enter(day3, "last", next);
    expect(await review(payday3)).toEqual([]);
  },
  60_000,
);

type Company = Awaited<ReturnType<typeof openCompany>>;

interface Story {
  what: string;
  staff: Pick<Staff, "payrollType" | "paysInArrears">;
  usual?: number;
  story: (company: Company) => Promise<void>;
  payday: Day;
  /** How the clerk pays then, and what the review says. */
  typed?: Typed;
  said: RegExp[];
}

/** October's 100 hours were paid, and the employer has made them 120. */
async function octoberCorrected({ enter, pay }: Company) {
  await enter("2026-10-28", "this", 100);
  await pay("2026-10-30");
  await enter("2026-11-02", "this", 120);
}

const WEEKLY = { payrollType: "W1" } as const;

test.each<Story>([
  {
    what: "a few hours more than the usual ones",
    staff: MONTHLY,
    usual: 150,
    payday: "2026-11-26",
    story: async ({ enter, pay }) => {
      await pay("2026-10-26");
      await enter("2026-10-26", "this", 5);
    },
    said: [/If so, add 5 hours to this payment\. If they are the total, take 145 hours off/u],
  },
  {
    what: "a forgotten week, with a week in hand",
    staff: WEEK_IN_HAND,
    payday: "2026-10-30",
    story: async ({ enter, pay }) => {
      await enter("2026-10-11", "this", 25);
      await pay("2026-10-16");
      await enter("2026-10-24", "last", 26);
      await enter("2026-10-29", "last", 20);
    },
    said: [/^The employer entered 26 hours .* 12\/10–18\/10\. If some/u],
  },
  {
    what: "a forgotten month, beside a correction that was typed",
    staff: MONTHLY,
    payday: "2026-11-27",
    typed: { isByRecord: true, hours: 115 },
    story: async ({ enter, pay }) => {
      await enter("2026-09-28", "this", 90);
      await pay("2026-09-30");
      await enter("2026-10-28", "last", 110);
      await enter("2026-10-28", "this", 105);
      await enter("2026-11-25", "this", 95);
    },
    said: [/^The employer entered 105 hours .* 06\/10–05\/11\. If some/u],
  },
  {
    what: "a correction that was overlooked",
    staff: MONTHLY,
    payday: "2026-12-31",
    story: async (company) => {
      await octoberCorrected(company);
      await company.enter("2026-11-25", "this", 110);
      await company.pay("2026-11-27");
      await company.enter("2026-12-28", "this", 90);
    },
    said: [/ Add 20 hours /u],
  },
  {
    what: "nothing after “No change needed”",
    staff: MONTHLY,
    payday: "2026-12-31",
    story: async (company) => {
      await octoberCorrected(company);
      await company.enter("2026-11-25", "this", 110);
      await company.pay("2026-11-27", { late: 0 });
      await company.enter("2026-12-28", "this", 90);
    },
    said: [],
  },
  {
    what: "nothing of this week, after a correction of the last one beside typed hours",
    staff: WEEKLY,
    payday: "2026-10-23",
    story: async ({ enter, pay }) => {
      await pay("2026-10-09", { isByRecord: true, hours: 30 });
      await enter("2026-10-10", "this", 32);
      await enter("2026-10-15", "this", 30.5);
      await pay("2026-10-16", { isByRecord: true, hours: 32.5 });
      await enter("2026-10-22", "this", 29);
    },
    said: [],
  },
  {
    what: "0 hours with a week in hand, on their payday",
    staff: WEEK_IN_HAND,
    usual: 20,
    payday: "2026-10-23",
    typed: { isByRecord: true },
    story: async ({ enter, pay }) => {
      await enter("2026-10-11", "this", 30);
      await enter("2026-10-16", "this", 0);
      await pay("2026-10-16");
    },
    said: [/^The employer entered 0 hours .*, but this payment has 20\./u],
  },
  ...(
    [
      [
        "until somebody has answered",
        undefined,
        [/^The employer entered 118 hours .* 06\/09–05\/10/u],
      ],
      ["but not after that", 0, []],
    ] as const
  ).map(([when, late, said]) => ({
    what: `the last hours before a salary, paid in arrears, ${when}`,
    staff: { payrollType: "M1" as const, paysInArrears: true },
    payday: "2026-11-30" as const,
    story: async ({ enter, pay, becomeSalaried }: Company) => {
      await enter("2026-09-02", "this", 110);
      await pay("2026-09-30");
      await enter("2026-10-02", "this", 118);
      await becomeSalaried();
      await pay("2026-10-30", { late });
    },
    said: [...said],
  })),
  {
    what: "what was corrected again while the review was open",
    staff: MONTHLY,
    payday: "2026-12-31",
    story: async (company) => {
      await octoberCorrected(company);
      await company.enter("2026-11-25", "this", 110);
      const again = () => company.enter("2026-11-27", "last", 125);
      await company.pay("2026-11-27", { late: 20 }, again);
      await company.enter("2026-12-28", "this", 90);
    },
    said: [/ and 120 were paid\. Add 5 hours /u],
  },
  ...(
    [
      [125, /Add 5 hours/u],
      [115, /Take 5 hours off/u],
    ] as const
  ).map(([hours, said]) => ({
    what: `the difference to ${hours} hours, after an extra payment`,
    staff: MONTHLY,
    payday: "2026-11-27" as const,
    story: async (company: Company) => {
      await octoberCorrected(company);
      await company.pay("2026-11-03", { isExtra: true, hours: 20 });
      await company.enter("2026-11-04", "this", hours);
      await company.enter("2026-11-25", "this", 90);
    },
    said: [said],
  })),
  {
    what: "nothing of a few hours that came on top, after an extra payment of them",
    staff: MONTHLY,
    payday: "2026-11-27",
    story: async ({ enter, pay }) => {
      await enter("2026-10-28", "this", 100);
      await pay("2026-10-30");
      await enter("2026-11-02", "this", 6);
      await pay("2026-11-03", { isExtra: true, hours: 6 });
      await enter("2026-11-25", "this", 90);
    },
    said: [],
  },
])("the review names $what", async ({ staff, usual, payday, story, typed, said }) => {
  const { payrollType, paysInArrears } = staff;
  const company = await openCompany(payrollType, { hoursTotal: usual, paysInArrears });
  await story(company);
  const expected = said.map((text): unknown => expect.stringMatching(text));
  expect(await company.review(payday, typed)).toEqual(expected);
});

test("a run that is made again keeps late hours, also if they were typed or saved twice on the phone", async () => {
  const { enter, pay, saveAndMakeAgain } = await openCompany("M1");
  await enter("2026-10-28", "this", 100);
  await pay("2026-10-30");
  await enter("2026-11-25", "this", 110);
  await enter("2026-11-25", "last", 120);
  const kept = { hours: 130, said: [] };
  expect(await saveAndMakeAgain("2026-11-27", { hours: 130 })).toEqual(kept);
  const saveTwice = () => enter("2026-11-26", "last", 120);
  expect(await saveAndMakeAgain("2026-11-27", { late: 20 }, saveTwice)).toEqual(kept);
  const takeBack = () => enter("2026-11-26", "last", 100);
  expect(await saveAndMakeAgain("2026-11-27", { late: 20 }, takeBack)).toEqual({
    hours: 130,
    said: [expect.stringMatching(/^“Add 20 hours” was chosen here/u)],
  });
});

test("late hours answer the question about the payday that was missed", async () => {
  const { enter, pay, asksForMissed } = await openCompany("W1");
  await enter("2026-11-26", "this", 20);
  await pay("2026-11-27");
  await enter("2026-12-06", "this", 22);
  await enter("2026-12-10", "this", 24);
  expect(await asksForMissed("2026-12-11")).toBe(true);
  expect(await asksForMissed("2026-12-11", { late: 22 })).toBe(false);

  // With a week in hand, that payday was for the week before, which a correction of an older one doesn't pay.
  const inHand = await openCompany("W1", { paysInArrears: true });
  await inHand.enter("2026-11-22", "this", 20);
  await inHand.pay("2026-11-27");
  await inHand.enter("2026-11-23", "last", 25);
  await inHand.enter("2026-12-06", "this", 24);
  expect(await inHand.review("2026-12-11", { late: 5 })).toEqual([]);
  expect(await inHand.asksForMissed("2026-12-11", { late: 5 })).toBe(true);
  await inHand.enter("2026-11-30", "last", 22);
  expect(await inHand.asksForMissed("2026-12-11", { late: 22 })).toBe(false);
});

test("a month for which the employer entered 0 hours wasn't missed", async () => {
  const { enter, pay, asksForMissed } = await openCompany("M1");
  await enter("2026-09-28", "this", 60);
  await pay("2026-09-30");
  await enter("2026-11-25", "this", 70);
  expect(await asksForMissed("2026-11-27")).toBe(true);
  await enter("2026-11-25", "last", 0);
  expect(await asksForMissed("2026-11-27")).toBe(false);
});
