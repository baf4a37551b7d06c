import { expect, test } from "vitest";
import { texts } from "../texts.ts";
import { lateReportingText } from "./submissionTexts.ts";

const PAYDAY = "2026-10-26";
const t = texts.en;

test.for([
  ["2026-10-26", ["G"], "On time"],
  ["2026-10-25", ["G"], "Ann: G – Reasonable excuse"],
  ["2026-10-25", ["G", "G"], "Everybody: G – Reasonable excuse"],
  ["2026-10-25", ["G", ""], "Ann: G – Reasonable excuse"],
  ["2026-10-25", ["", ""], "Late, with no reason given"],
] as const)("late reporting of a run paid on %s for %j", ([paymentDate, reasons, text]) => {
  const payrollDetails = reasons.map((lateReason, index) => {
    const name = ["Ann", "Ben"][index] ?? "";
    return { id: name, name, lateReason, summary: null, payFreq: "M1" };
  });
  expect(lateReportingText({ payrollDetails, paymentDate, finalChoice: "none" }, PAYDAY, t)).toBe(
    text,
  );
});
