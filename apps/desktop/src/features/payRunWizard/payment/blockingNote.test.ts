import type { SubmissionStatus } from "@quorvex/contracts/payRun";
import { expect, test } from "vitest";
import { texts } from "../texts.ts";
import { blockingNote } from "./blockingNote.ts";

const BLOCKED = { hasOpenPayrollThisPeriod: true };

test.each<[SubmissionStatus, string]>([
  ["accepted", "New frequency starts 06/11/2026"],
  ["pending", "Payroll of this period sent, waiting for HMRC"],
  ["draft", "Already has an unsent payroll this period"],
])("after a change of the frequency, a payment that is %s: %s", (submissionStatus, label) => {
  const openPayrollBatch = { _id: "run", batchId: "PR-1", submissionStatus };
  const flags = { ...BLOCKED, openPayrollBatch, firstPeriodFrom: "2026-11-06" };
  expect(blockingNote(flags, texts.en)?.label).toBe(label);
});

test("a refusal of the aggregation ends with what can be done", () => {
  const whyIn = (language: "en" | "tr") =>
    blockingNote({ ...BLOCKED, aggBlock: "AGG_DIRECTOR_AL" }, texts[language])?.why;
  expect(whyIn("en")).toMatch(/ method\. Choose the annual method .+ that goes on\.$/u);
  expect(whyIn("tr")).toMatch(/ birleştirilemez\. Bu direktör için.+ seçin\.$/u);
});
