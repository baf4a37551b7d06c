import { expect, test } from "vitest";
import { type CodeAndBasis, mayHavePreviousPay } from "./codingNotice.ts";

const MONTH_1 = { taxCode: "1257L", basisNonCumulative: true };
const CUMULATIVE = { taxCode: "1257L", basisNonCumulative: false };
const code = (taxCode: string): CodeAndBasis => ({ taxCode, basisNonCumulative: false });

test.each<[string, CodeAndBasis, CodeAndBasis, boolean]>([
  ["Month 1 ends", MONTH_1, CUMULATIVE, true],
  ["Month 1 stays", MONTH_1, MONTH_1, false],
  ["a second job becomes the only one", code("BR"), CUMULATIVE, true],
  ["in Scotland", code("SD2"), code("s1257l"), true],
  ["in Wales", code("C0T"), code("C1100L"), true],
  ["but on Month 1", code("BR"), MONTH_1, false],
  ["still without an allowance", code("BR"), code("0T"), false],
  ["half typed", code("BR"), code("125"), false],
  ["another allowance", CUMULATIVE, code("1100L"), false],
])("HMRC's notice can show previous pay: %s", (_name, before, now, expected) => {
  const isAsked = (source: "checklist" | "none" | "p45", startedOn = "2026-04-06") =>
    mayHavePreviousPay({ source, startedOn }, before, now, "2026-10-01");
  expect([isAsked("checklist"), isAsked("none")]).toEqual([expected, expected]);
  expect([isAsked("p45"), isAsked("none", "2026-04-05")]).toEqual([false, false]);
});
