/*
 * Exercises the logic behind the EPS screen without rendering anything. Settings go from their
 * saved form to a draft and back to the changes to save, and the choices for one EPS go from form
 * to request and back. The remaining tests check which month, error or director a text names,
 * mostly by matching fragments of the English wording, so rewording a text can break them. Days
 * and times are mostly passed in as arguments, and no state is shared between tests except the
 * constant blank draft.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import type { EpsPreview } from "@quorvex/contracts/api/eps";
import type { EpsFigures, EpsInput } from "@quorvex/contracts/eps";
import type { Day } from "@quorvex/contracts/payPeriod";
import { normalizeRefs, submissionRefProblems } from "@quorvex/rules/rti/employerRefs";
import { expect, test } from "vitest";
import { EMPTY_FORM, epsRequestOf, formOf, withSector } from "./epsRequest.ts";
import {
  draftOf,
  draftOver,
  quarterlyWaits,
  type SettingsDraft,
  settingsChanges,
  settingsProblem,
} from "./epsSettings.ts";
import type { DirectorToSettle } from "../../shared/directorToSettle.ts";
import { closedMonth, listStatus, recheckProblem } from "./epsTexts.ts";
import { hmrcErrorTexts, ruleAdvice } from "./hmrcErrors.ts";
import { endsTheYear, settleFirst } from "./openDirectors.ts";
import { reliefReminder } from "./previewLines.ts";
import { texts } from "./texts.ts";

/**
 * The draft of a company that has saved nothing: not liable for the levy, an allowance of "15000",
 * monthly payments and an empty bank account. Tests spread it and change only what they are about.
 */
const BLANK = draftOf({}, 2026);

test("“Quarterly” waits for the next quarter once a payment for a payday here was due", () => {
  const waits = (payrollMonths: number[], today: Day) =>
    quarterlyWaits({}, { y: 2026, payrollMonths }, today);
  // Without a payroll month nothing can have been due. Tax month 9 runs from 6 December to 5
  // January and its payment is due by 22 January, so on that day the choice doesn't wait yet.
  expect([waits([], "2027-01-23"), waits([9], "2027-01-22")]).toEqual([false, false]);
  // One day later month 9 counts. On 2 January it is still running, but month 8 was due in
  // December, and one such month is enough.
  expect([waits([9], "2027-01-23"), waits([8, 9], "2027-01-02")]).toEqual([true, true]);
});

// The limit of 15,000 is inclusive, and 15,001 fails. Commas are tolerated even when misplaced,
// whereas a point is refused, so "15.000" can't pass as 15. An allowance of 99999 is no problem
// while the levy is unticked, and a building society reference alone already counts as a started
// account.
test.for<[Partial<SettingsDraft>, string | null]>([
  [{ levyLiable: true, levyAllowance: "15,000" }, null],
  [{ levyLiable: true, levyAllowance: "15001" }, "levyAllowanceInvalid"],
  [{ levyLiable: true, levyAllowance: "15,0" }, null],
  [{ levyLiable: true, levyAllowance: "15.000" }, "levyAllowanceInvalid"],
  [{ levyLiable: true, levyAllowance: "1.5" }, "levyAllowanceInvalid"],
  [{ levyAllowance: "99999" }, null],
  [{ bsRef: "R1" }, "bankIncomplete"],
  [{ holder: "Pennine", accountNo: "12345678", sortCode: "12-34-56" }, null],
])("the settings %j have the problem %s", ([typed, problem]) => {
  expect(settingsProblem({ ...BLANK, ...typed })).toBe(problem);
});

test("saving one year keeps the other years, and the saved allowance in place of an invalid one", () => {
  const saved = {
    levy: { liable: true, annualAllowance: 9000 },
    epsBroughtForward: { 2025: { payBill: 5 } },
  };
  // The blank draft isn't liable, so settingsProblem would let this allowance through. The saving
  // code therefore has to fall back to the stored 9000 by itself.
  const draft = { ...BLANK, levyAllowance: "99999", ser: true, bfPaid: { smp: 120 } };
  const changes = settingsChanges(draft, saved, 2026, {
    y: 2026,
    prevYearComplete: true,
    prevYearNics: 31_000,
  });
  // The match is partial, so fields such as the source of the relief aren't compared. A type of
  // pay that the user left empty is saved as 0 (spp), but an unanswered CIS set-off stays null.
  expect(changes).toMatchObject({
    levy: { liable: false, annualAllowance: 9000 },
    bankAccount: null,
    serByYear: { 2026: { eligible: true, previousYearNics: 31_000 } },
    epsBroughtForward: {
      2025: { payBill: 5 },
      2026: { paid: { smp: 120, spp: 0 }, cisSetOff: null },
    },
  });
  // 0 says that nothing was set off.
  expect(settingsChanges({ ...draft, bfCis: 0 }, {}, 2026)).toMatchObject({
    epsBroughtForward: { 2026: { cisSetOff: 0 } },
  });
});

test("a save changes only what the user changed, whatever a colleague has saved meanwhile", () => {
  const account = { holder: "Pennine", accountNo: "12345678", sortCode: "123456" };
  const loaded = draftOf({ bankAccount: account }, 2026);
  // What the server holds by now: another account number, a levy and amounts brought forward, none
  // of which the user's loaded draft has seen.
  const stored = {
    levy: { liable: true, annualAllowance: 9000 },
    bankAccount: { ...account, accountNo: "87654321", buildingSocRef: "R1" },
    serByYear: { 2025: { eligible: true } },
    epsBroughtForward: { 2026: { paid: { smp: 120, spp: 30 } } },
  };
  // The order matters: the user's edits are first laid over the stored settings, and only that
  // result is turned into changes. Converting the user's draft directly would write the old
  // account number back.
  const save = (changes: Partial<SettingsDraft>) =>
    settingsChanges(draftOver(stored, { ...loaded, ...changes }, loaded, 2026), stored, 2026);
  // The draft still holds account number 12345678, but that equals the loaded value, so the stored
  // 87654321 wins. Within the statutory pay, only spp was edited, so smp keeps the stored 120.
  expect(save({ ser: true, bfPaid: { ...loaded.bfPaid, spp: 50 } })).toMatchObject({
    ...stored,
    serByYear: { 2025: { eligible: true }, 2026: { eligible: true } },
    epsBroughtForward: { 2026: { paid: { smp: 120, spp: 50 } } },
  });
  // The bank fields change as one group. Editing the holder takes the whole account from the
  // user's draft, so the number returns to 12345678 and the stored reference R1 goes, which avoids
  // an account mixed from two people's entries.
  expect(save({ holder: "Pennine Ltd" }).bankAccount).toEqual({
    ...account,
    holder: "Pennine Ltd",
  });
});

test("the relief is ticked beforehand if last year's contributions are all known and low enough", () => {
  const figures = { y: 2027, prevYearComplete: true, prevYearNics: 45_000 };
  const isTicked = (change: Partial<typeof figures>, saved = {}) =>
    draftOf(saved, 2027, { ...figures, ...change }).ser;
  // Exactly 45,000 still qualifies, and a penny more doesn't. Incomplete contributions, or figures
  // that belong to another year, count as unknown and leave the box unticked. A saved refusal wins
  // over low contributions.
  expect(isTicked({})).toBe(true);
  expect(isTicked({ prevYearNics: 45_000.01 })).toBe(false);
  expect(isTicked({ prevYearComplete: false })).toBe(false);
  expect(isTicked({ y: 2026 })).toBe(false);
  expect(isTicked({}, { serByYear: { 2027: { eligible: false } } })).toBe(false);
  // Saving the form as it stands stores the tick.
  const loaded = draftOf({}, 2027, figures);
  // Draft and loaded are the same object, so there are no edits to lay over, and the tick comes
  // from the figures alone. Without them in draftOver, the relief would be saved as refused.
  const changes = settingsChanges(draftOver({}, loaded, loaded, 2027, figures), {}, 2027, figures);
  expect(changes.serByYear?.[2027]).toMatchObject({ eligible: true, previousYearNics: 45_000 });
});

// The second percentage is the small employer rate plus the compensation, so 1 + 0.09 gives 109%
// and 1 + 0.085 gives 108.5%. No percentage is named if nothing was recovered, if the relief is
// already claimed, or if contributions exceed 45,000.
test.for<[Partial<EpsFigures>, smp: number, percents: string | undefined]>([
  [{}, 920, "92% 109%"],
  [{ rates: { standard: 0.92, ser: 1, compensation: 0.085 } }, 920, "92% 108.5%"],
  [{}, 0, undefined],
  [{ ser: true }, 920, undefined],
  [{ prevYearNics: 45_000 }, 920, "92% 109%"],
  [{ prevYearNics: 45_000.01 }, 920, undefined],
])("with %j, an EPS that recovers %d names %s", ([figures, smp, percents]) => {
  const rates = { standard: 0.92, ser: 1, compensation: 0.09 };
  const preview = {
    content: { recoverable: { recovered: { smp } } },
    figures: { ser: false, prevYearNics: 0, rates, ...figures },
  };
  const text = reliefReminder(preview as EpsPreview, texts.en);
  // Only the percentages are compared, in their order in the text. A text without one makes match
  // return null, which the optional call turns into undefined.
  expect(text.match(/[\d.]+%/gu)?.join(" ")).toBe(percents);
});

test("choices that the form no longer shows are not sent", () => {
  const form = {
    ...EMPTY_FORM,
    empAllce: "yes" as const,
    sectors: ["NA" as const],
    forYear: true,
    dateCeased: "2026-09-01",
  };
  // In 2026 the sectors are dropped, and the final tick counts only in month 12. The date goes
  // too, because the scheme isn't marked as ceased. The exact comparison proves that no empty keys
  // remain.
  expect(epsRequestOf(form, 2026, 7)).toEqual({ taxYearStart: 2026, taxMonth: 7, empAllce: "yes" });
  // In month 12 of 2025 both the sector and the final tick are sent, but the date is still
  // blanked, as only a ceased scheme has one.
  expect(epsRequestOf(form, 2025, 12)).toMatchObject({
    deMinimis: { NA: true },
    final: { forYear: true, dateCeased: "" },
  });
});

test("a claim names either sectors or that the rules don't apply", () => {
  const sectors = withSector(withSector([], "Indust", true), "Agri", true);
  // The result follows the fixed order of the sectors, not the order of the ticks: Indust was
  // ticked first.
  expect(sectors).toEqual(["Agri", "Indust"]);
  expect(withSector(sectors, "NA", true)).toEqual(["NA"]);
  expect(withSector(["NA"], "Agri", true)).toEqual(["Agri"]);
  expect(withSector(sectors, "Agri", false)).toEqual(["Indust"]);
});

test("an EPS for a closed month can be made again for an open one, with the same choices", () => {
  const content = { taxMonth: 5, levy: { levyDueYTD: 0, annualAllowance: 15_000 } };
  const eps = { taxYearStart: 2026, content, figures: {} };
  const history = { cisLast: 40 } as EpsFigures["history"];
  // The month alone doesn't make an EPS closed. Only with the CIS history does the next call
  // report it, and it offers month 7, which runs from 6 October to 5 November and so contains the
  // given day.
  expect(closedMonth(eps, "2026-10-20")).toBeNull();
  expect(closedMonth({ ...eps, figures: { history } }, "2026-10-20")).toMatchObject({
    code: "EPS_TAXMONTH_CLOSED",
    openMonth: 7,
  });

  // Each choice that an EPS can carry is set here, so a field forgotten in either direction of the
  // conversion fails the comparison below. It has to be month 12 of 2025, since sectors or the
  // final tick would be dropped otherwise.
  const input: EpsInput = {
    taxYearStart: 2025,
    taxMonth: 12,
    noPayment: { fromMonth: 3, toMonth: 4 },
    inactivity: { months: 2 },
    empAllce: "yes",
    deMinimis: { Agri: true },
    cisSuffered: 12.5,
    includeAccount: true,
    final: { forYear: true, schemeCeased: true, dateCeased: "2026-03-01" },
  };
  expect(epsRequestOf(formOf(input), 2025, 12)).toEqual(input);
  expect(formOf({ taxYearStart: 2026, taxMonth: 5 })).toEqual(EMPTY_FORM);
});

test("an unanswered send is stuck after ten minutes, unless HMRC has acknowledged it", () => {
  // Sent at time 0, so the second argument of listStatus is also the time waited: 540,000 ms is
  // nine minutes, and 600,000 ms is exactly ten, which already counts as stuck.
  const sent = { submissionStatus: "pending", hmrc: { submittedAt: new Date(0) } } as const;
  const acknowledged = { ...sent, hmrc: { ...sent.hmrc, correlationId: "A1" } };
  expect([
    listStatus(sent, 540_000),
    listStatus(sent, 600_000),
    listStatus(acknowledged, 600_000),
  ]).toEqual(["pending", "stuck", "pending"]);
});

test("what HMRC refuses is worded for a clerk, once", () => {
  const element = "Element '{http://www.govtalk.gov.uk/x}AccountNo'";
  // Five errors give four texts: both schema errors concern the account number and share one
  // sentence. A rule without advice of its own, like 9999, falls back to the message it came with.
  const check = {
    xsdErrors: [
      { message: `${element}: [facet 'length'] The value has a length of '7'` },
      { message: `${element}: [facet 'pattern'] The value '1234567' is not accepted` },
    ],
    schematronErrors: [
      { number: "7924", message: "The entry in [TAXMONTH] of 7 is only valid" },
      { number: "7882", message: "The entry must be a valid UTR" },
      { number: "9999", message: "A new rule" },
    ],
  };
  expect(hmrcErrorTexts(check, texts.en)).toEqual([
    "The account number needs 8 digits.",
    expect.stringMatching(/^\[7924\] HMRC doesn't take statutory pay or CIS deductions/u),
    expect.stringMatching(/^\[7882\] The company's UTR is not valid/u),
    "[9999] A new rule",
  ]);
  const folder = join(import.meta.dirname, "../../../../server/schemas/rti/shared");
  // The rule numbers are read from the stylesheets themselves, so a rule that an updated
  // stylesheet adds fails this test until it has advice.
  const rules = ["EmployerPaymentSummary.xsl", "rules.xsl"].flatMap((file) =>
    Array.from(
      readFileSync(join(folder, file), "utf8").matchAll(/<broken rule="(\d+)"/gu),
      ([, number = ""]) => number,
    ),
  );
  // Guards the next line: if the pattern matched nothing, an empty list would pass there without
  // checking a single rule.
  expect(rules).toEqual(expect.arrayContaining(["5004", "7871", "7953"]));
  expect(rules.filter((number) => !ruleAdvice(number, texts.tr))).toEqual([]);
});

test("the check's own errors come before HMRC's", () => {
  const skipped = { validated: false, reason: "no validator" } as const;
  const check = {
    ok: false,
    errors: [{ code: "EPS_NOPAY_RANGE", months: [3, 4] }],
    warnings: [],
    resolved: {},
  };
  expect(recheckProblem(check, skipped, texts.en)).toMatch(/no pay run\. Tax months: 3, 4\.$/u);
  // With no errors of its own, the check that couldn't run is what the user hears about.
  expect(recheckProblem({ ...check, errors: [] }, skipped, texts.en)).toMatch(/couldn't be run/u);
});

test("the references that a company still lacks are named", () => {
  // A single part of the PAYE reference isn't enough, so that reference is still named, ahead of
  // the Accounts Office one.
  const errors = submissionRefProblems(normalizeRefs({ payeReference1: "123" }));
  const check = { ok: false, errors, warnings: [], resolved: {} };
  expect(recheckProblem(check, undefined, texts.en)).toMatch(
    /^The employer PAYE reference is empty .*\. The Accounts Office reference is empty /u,
  );
});

// Tax year 2024 ends on 5 April 2025. A period without payment counts only if it reaches month 12,
// and a final EPS counts unless the scheme ceased before that last day.
test.each<[string, Partial<EpsInput>, boolean]>([
  ["nobody was paid in month 12", { noPayment: { fromMonth: 11, toMonth: 12 } }, true],
  ["nobody was paid in month 11", { noPayment: { fromMonth: 11, toMonth: 11 } }, false],
  ["it is final", { final: { forYear: true, schemeCeased: false, dateCeased: "" } }, true],
  [
    "the scheme has ceased",
    { final: { forYear: false, schemeCeased: true, dateCeased: "2025-03-31" } },
    false,
  ],
  [
    "it is final, and the scheme had ceased before",
    { final: { forYear: true, schemeCeased: true, dateCeased: "2025-03-31" } },
    false,
  ],
  [
    "it is final, and the scheme has ceased with the tax year",
    { final: { forYear: true, schemeCeased: true, dateCeased: "2025-04-05" } },
    true,
  ],
])("an EPS can end the year of directors: %s", (_, input, ends) => {
  expect(endsTheYear({ taxYearStart: 2024, taxMonth: 12, ...input })).toBe(ends);
});

test("directors whose year isn't settled are named, but no leaver whose final payment would give back tax", () => {
  // By default a leaver with negative tax, which is the case that must not be named; each director
  // below changes what matters.
  const open = (name: string, change: Partial<DirectorToSettle>): DirectorToSettle => ({
    id: name,
    name,
    employee: -580.8,
    employer: -437.25,
    tax: -1_451.6,
    hasLeft: true,
    leavingDateReported: false,
    ...change,
  });
  // Ann has negative tax but hasn't left, and Cal has left but has no tax to get back, so both are
  // named. Only Ben is left out.
  const directors = [
    open("Ann Low", { hasLeft: false }),
    open("Ben Ash", {}),
    open("Cal Birch", { tax: 0 }),
  ];
  // No day is passed in, so the years do the work: 2024 is long over, while 2098 lies far ahead
  // and brings the extra sentence about a remaining payday.
  expect(settleFirst(directors, 2024, texts.en)).toBe(
    "For Ann Low, Cal Birch, first make a pay run of £0.00, dated 05/04/2025. It settles the National Insurance of directors. Month 12 then counts as paid.",
  );
  // Until that day, they may have a payday left, which can't be paid after it.
  expect(settleFirst(directors, 2098, texts.en)).toMatch(
    /counts as paid\. If they are still to be paid in this tax year, pay them before this run\.$/u,
  );
  // With nobody to name, the text is empty rather than a sentence without names.
  expect(settleFirst([open("Ben Ash", {})], 2024, texts.en)).toBe("");
});
