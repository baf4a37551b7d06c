import type { Payroll } from "@quorvex/contracts/payroll";
import { describe, expect, test } from "vitest";
import { reviewedRowOf } from "../payRunWizard/review/reviewRun.ts";
import { hasOldAdvice, isInFlight, isReplaced, isStuck, monthLabel } from "./banner/listedRuns.ts";
import {
  followSubmission,
  isSendFailure,
  notSentText,
  type PollAnswer,
  sendFailureOf,
} from "./banner/sending.ts";
import { sumOfRuns } from "./runs/runSums.ts";
import { payRunPdfHtml } from "./storedRun/payRunPdf.ts";
import { pageCounterCss } from "./storedRun/payRunPdfStyle.ts";
import { offeredActions } from "./storedRun/publication.ts";
import { texts } from "./texts.ts";

const t = texts.en;

describe("following a sent run", () => {
  async function follow(answers: (PollAnswer | null)[]) {
    const waits: number[] = [];
    const outcome = await followSubmission({
      poll: () => {
        const answer = answers[waits.length];
        return answer ? Promise.resolve(answer) : Promise.reject(new Error("no answer"));
      },
      wait: (ms) => Promise.resolve(waits.push(ms) > 0),
      onAttempt: () => {},
    });
    return { state: outcome?.state, waits };
  }

  test("waits as long as the server asks, within limits, until HMRC answers", async () => {
    const answers: (PollAnswer | null)[] = [
      { state: "ready", data: {} },
      { state: "submitting", data: { pollInterval: 2 } },
      null,
      { state: "pending", data: { pollInterval: 120 } },
      { state: "accepted", data: {} },
    ];
    expect(await follow(answers)).toEqual({
      state: "accepted",
      waits: [10_000, 5000, 10_000, 60_000],
    });
  });

  test.for<PollAnswer>([
    { state: "draft", data: {} },
    { state: "ready", data: { lastError: "HMRC'ye gönderilemedi: timeout" } },
  ])("stops when the worker has put the run back to $state", async (answer) => {
    expect(await follow([answer])).toEqual({ state: answer.state, waits: [] });
  });

  test("gives up after twelve polls", async () => {
    expect((await follow([])).waits).toHaveLength(12);
  });
});

test.for([
  [
    { statusCode: 409, code: "PAYROLL_EMPLOYEE_CHANGED" },
    { changed: true, text: expect.stringMatching(/^A record has changed.*Make it again/u) },
    false,
  ],
  [
    {
      statusCode: 409,
      code: "PAYROLL_EMPLOYEE_CHANGED",
      data: { employees: [{ employeeId: "1", name: "Ada Low", fields: ["taxCode", "director"] }] },
    },
    { text: expect.stringMatching(/^Ada Low \(tax code, director details\): the record has/u) },
    false,
  ],
  [{ statusCode: 409 }, { tone: "info", text: "It has gone" }, true],
  [{ statusCode: 502, state: "submit_unknown" }, { phase: { phase: "submit_unknown" } }, true],
  [{ statusCode: 0 }, { text: "Submit failed" }, false],
] as const)("a send that fails with %j", ([failure, expected, reloads]) => {
  const outcome = sendFailureOf({ ...failure, message: "Gitti / It has gone" }, t);
  expect(outcome).toMatchObject(expected);
  expect(outcome.reload ?? false).toBe(reloads);
});

test("a payment that was rejected and made again counts once", () => {
  const figures = { gross: 5000, cost: 5600.1, hmrc: 1400.2 };
  const replaced = { count: 1, gross: 2500, cost: 2800.05, hmrc: 700.1 };
  const runs = [{ ...figures, replaced }, figures];
  expect((["gross", "cost", "hmrc"] as const).map((figure) => sumOfRuns(runs, figure))).toEqual([
    7500, 8400.15, 2100.3,
  ]);
  expect([1, 2].map((totalEmployees) => isReplaced({ replaced, totalEmployees }))).toEqual([
    true,
    false,
  ]);
});

test.for([
  [
    "by its code",
    { lastErrorCode: "FPS_SEND_FAILED", detail: "the connection was lost", lastError: "?" },
  ],
  [
    "of an older release, by its sentence",
    { lastError: "HMRC'ye gönderilemedi: the connection was lost" },
  ],
] as const)("a failed send is known %s, and says why", ([, hmrc]) => {
  expect(isSendFailure(hmrc)).toBe(true);
  expect(notSentText(hmrc, t)).toBe(`${t("banner.notSent")} Reason: the connection was lost`);
});

test("HMRC's own error, or none, is no failed send", () => {
  const stored = [{ lastError: "[7829] The address is incomplete" }, { lastError: null }, {}];
  expect(stored.map(isSendFailure)).toEqual([false, false, false]);
});

test.for([
  ["If the later one is not sent yet, …; otherwise discard this payroll and add its amount.", true],
  ["The P45 previous pay/tax changed: Joan Low. Discard and recreate the payroll.", true],
  ["The P45 previous pay/tax changed: Joan Low. Make it again: what you entered is kept.", false],
] as const)(
  "what an earlier release has stored isn't advised any more: %s",
  ([reasonEn, isOld]) => {
    const fpsValidation = { validated: false, reasonEn };
    expect(hasOldAdvice({ fpsValidation })).toBe(isOld);
  },
);

test("a send is stuck after more than ten minutes, or without a time", () => {
  const sent = { submissionStatus: "submitting", hmrc: { submittedAt: new Date(0) } } as const;
  expect([
    isStuck(sent, 600_000),
    isStuck(sent, 600_001),
    isStuck({ ...sent, hmrc: {} }, 0),
  ]).toEqual([false, true, true]);
});

test("a sent run is on its way until it has waited for ten minutes, or a worker has taken it", () => {
  const sendRequest = { at: new Date(0), auditContext: {} };
  const sent = { submissionStatus: "ready", hmrc: { sendRequest } } as const;
  const taken = { ...sent, hmrc: { sendRequest, submittedAt: new Date(1) } };
  expect([
    isInFlight(sent, 600_000),
    isInFlight(sent, 600_001),
    isInFlight(taken, 2),
    isInFlight({ ...sent, hmrc: {} }, 2),
  ]).toEqual([true, false, false, false]);
});

test("a run is named by its payday, or else by its month, and a leaver's own report by what it is", () => {
  const run = { payDate: "2026-06-05", taxYearStart: 2026, month: 6, year: 2026 };
  expect([
    monthLabel(run, t),
    monthLabel(run, texts.tr),
    monthLabel({ month: 6, year: 2026 }, t),
    monthLabel({ ...run, batchId: "leaver_1_2" }, t),
  ]).toEqual([
    "Payday 5 June 2026 · 2026/27",
    "Ödeme günü 5 Haziran 2026 · 2026/27",
    "June 2026",
    "Leaver FPS of 5 June 2026",
  ]);
});

test.for([
  ["auto", "not_published", ["hold"]],
  ["manual", "not_published", ["publish"]],
  ["auto", "held", ["publish", "release"]],
  ["manual", "published", []],
] as const)("publishing in mode %s and state %s offers %j", ([mode, state, actions]) => {
  expect(offeredActions({ mode, state })).toEqual(actions);
});

test("no footer text can break out of the stylesheet", () => {
  expect(pageCounterCss("")).toBe(`counter(page) " / " counter(pages)`);
  expect(pageCounterCss(`"</style>{page}`)).toBe(`"  /style " counter(page)`);
});

test("the totals of a pay run's report add up", () => {
  const adjustments = {
    nonTaxOrNIC: [{ label: "Mileage", amount: 45 }],
    fromNetPay: [{ label: "Court order", amount: 69.7 }],
    payrollGiving: 0,
  };
  const shared = {
    grossSalary: 2000,
    deductions: { incomeTax: 190.4, nino: 76.2 },
    employerNIC: 240,
  };
  const reportOf = (payrolls: Partial<Payroll>[]) => {
    const payrollDetails = payrolls.map((payroll, index) =>
      reviewedRowOf(String(index), `Person ${index}`, { ...shared, ...payroll } as Payroll),
    );
    const run = { payrollDetails, paymentDate: "2026-10-30", finalChoice: "none" } as const;
    const html = payRunPdfHtml({ run, company: { companyName: "", payeRef: "" }, periods: [] }, t);
    const amountsOf = (part = "") =>
      (part.match(/-?£[\d,.]+/gu) ?? []).map((text) => Number(text.replaceAll(/[£,]/gu, "")));
    const [people, employer, hmrc] = [
      html.split('class="prs-total"')[1],
      html.split(t("payRun.pdf.employerTitle"))[1],
      html.split(t("payRun.pdf.hmrcTitle"))[1],
    ];
    // Clients who get the report can't look at “HMRC payments”.
    expect(hmrc).toContain("before the Employment Allowance");
    return [
      amountsOf(people?.split("</tr>")[0]),
      amountsOf(employer?.split("prs-box")[0]),
      amountsOf(hmrc),
    ];
  };
  const plain = { netSalary: 1733.4, totalEmployerCost: 2240, payment: {} } as Partial<Payroll>;
  const adjusted = {
    netSalary: 1808.7,
    totalEmployerCost: 2340,
    payment: { adjustments, closedYearArrears: { amount: 100 } },
  } as Partial<Payroll>;
  expect(reportOf([plain])).toEqual([
    [2000, 190.4, 76.2, 0, 0, 1733.4],
    [2000, 240, 0, 2240],
    [190.4, 76.2, 240, 0, 506.6],
  ]);
  expect(reportOf([plain, adjusted])).toEqual([
    [4000, 380.8, 152.4, 0, 0, 75.3, 3542.1],
    [4000, 480, 0, 100, 4580],
    [380.8, 152.4, 480, 0, 1013.2],
  ]);
  const bik = { class1A: { period: 30 } };
  const withBenefits = { ...plain, totalEmployerCost: 2270, payment: { bik } } as Partial<Payroll>;
  expect(reportOf([withBenefits]).slice(1)).toEqual([
    [2000, 240, 0, 30, 2270],
    [190.4, 76.2, 240, 30, 0, 536.6],
  ]);
});
