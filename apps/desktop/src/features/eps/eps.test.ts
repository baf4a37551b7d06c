import { expect, test } from "vitest";
import { defaultMonth, EMPTY_FORM, epsRequestOf } from "./epsRequest.ts";
import { draftOf, type SettingsDraft, settingsChanges, settingsProblem } from "./epsSettings.ts";
import { listStatus, recheckProblem } from "./epsTexts.ts";
import { texts } from "./texts.ts";

const BLANK = draftOf({}, 2026);

test.for<[Partial<SettingsDraft>, string | null]>([
  [{ levyLiable: true, levyAllowance: "15,000" }, null],
  [{ levyLiable: true, levyAllowance: "15001" }, "levyAllowanceInvalid"],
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
  const draft = { ...BLANK, levyAllowance: "99999", ser: true, bfPaid: { smp: 120 } };
  const changes = settingsChanges(draft, saved, 2026, {
    y: 2026,
    prevYearComplete: true,
    prevYearNics: 31_000,
  });
  expect(changes).toMatchObject({
    levy: { liable: false, annualAllowance: 9000 },
    bankAccount: null,
    serByYear: { 2026: { eligible: true, previousYearNics: 31_000 } },
    epsBroughtForward: { 2025: { payBill: 5 }, 2026: { paid: { smp: 120, spp: 0 } } },
  });
});

test("choices that the form no longer shows are not sent", () => {
  const form = {
    ...EMPTY_FORM,
    empAllce: "yes" as const,
    sectors: ["NA" as const],
    forYear: true,
    dateCeased: "2026-09-01",
  };
  expect(epsRequestOf(form, 2026, 7)).toEqual({ taxYearStart: 2026, taxMonth: 7, empAllce: "yes" });
  expect(epsRequestOf(form, 2025, 12)).toMatchObject({
    deMinimis: { NA: true },
    final: { forYear: true, dateCeased: "" },
  });
});

test("the form starts on the month that is due", () => {
  expect([
    defaultMonth(2026, "2026-10-19"),
    defaultMonth(2026, "2026-10-20"),
    defaultMonth(2026, "2026-04-10"),
    defaultMonth(2025, "2026-10-20"),
  ]).toEqual([6, 7, 1, 12]);
});

test("an unanswered send is stuck after ten minutes, unless HMRC has acknowledged it", () => {
  const sent = { submissionStatus: "pending", hmrc: { submittedAt: new Date(0) } } as const;
  const acknowledged = { ...sent, hmrc: { ...sent.hmrc, correlationId: "A1" } };
  expect([
    listStatus(sent, 540_000),
    listStatus(sent, 600_000),
    listStatus(acknowledged, 600_000),
  ]).toEqual(["pending", "stuck", "pending"]);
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
  expect(recheckProblem({ ...check, errors: [] }, skipped, texts.en)).toMatch(/couldn't be run/u);
});
