import type { DirectorToSettle } from "../../../shared/directorToSettle.ts";
import { expect, test } from "vitest";
import { texts } from "../texts.ts";
import { mayBeUnsettled, reportAdvice } from "./leaverAdvice.ts";

const TODAY = "2026-10-26";

const LEAVER = {
  director: { code: "AL" },
  leavingDetails: { status: true, dateOfLeaving: "2026-08-31" },
  leaverFpsAvailable: true,
} as const;
const reported = {
  leavingDate: "2026-08-31",
  finalPayDate: "2026-08-31",
  leavingDateReported: true,
  leaverFpsAvailable: false,
};

test.each([
  ["a leaver whose leaving isn't reported", LEAVER, true],
  [
    "one with an accepted leaver FPS",
    { ...LEAVER, leaverFpsAvailable: false, palInfo: { ...reported, finalAccepted: true } },
    true,
  ],
  [
    "one whose leaver FPS wasn't sent",
    { ...LEAVER, leaverFpsAvailable: false, palInfo: { ...reported, finalAccepted: false } },
    false,
  ],
  ["the annual method", { ...LEAVER, director: { code: "AN" } }, false],
  [
    "who left last tax year",
    { ...LEAVER, leavingDetails: { status: true, dateOfLeaving: "2026-03-31" } },
    false,
  ],
  ["who hasn't left", { ...LEAVER, leavingDetails: { status: false } }, false],
] as const)("only a few profiles read the company's payrolls: %s, %j", (_who, leaver, isAsked) => {
  expect(mayBeUnsettled(leaver, TODAY)).toBe(isAsked);
});

test("a final payment is advised only if it gives back no tax", () => {
  const advice = (open?: Partial<DirectorToSettle>) =>
    reportAdvice(open as DirectorToSettle | undefined, TODAY, texts.en);
  expect(advice()).toBe(texts.en("employees.leaver.notReportedText"));
  expect(advice({ tax: 0 })).toBe(
    "A final pay run reports it. If nothing more is to be paid, make one of £0.00, dated 05/04/2027 at the latest: it also settles the director's National Insurance.",
  );
  expect(advice({ tax: -1_451.6 })).toMatch(
    /create an FPS with only the leaving date\. .* payment after leaving of £0\.00/u,
  );
});
