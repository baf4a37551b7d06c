import { LEAVER_ERRORS } from "@quorvex/rules/employment/leaverErrors";
import { CALC_REFUSALS } from "@quorvex/rules/pay/check/calcRefusals";
import { FINAL_TEXTS } from "@quorvex/rules/rti/finalMessages";
import { leaveRefusal } from "@quorvex/rules/statutory/leaveRefusals";
import { FPS_GATE_CODES } from "@quorvex/server/hmrc/fps/rebuild/gateCodes";
import { expect, test } from "vitest";
import { texts as pageTexts } from "../../apps/desktop/src/features/payroll/texts.ts";
import { en } from "../../apps/desktop/src/features/payRunWizard/en.ts";
import { ADVICE } from "./advice.ts";
import { SUMS } from "./obeyed.ts";

const page = pageTexts.en;

function calculationText(code: string): string | undefined {
  const family = CALC_REFUSALS.find(({ codes }) => Object.hasOwn(codes, code));
  return family?.refusalOf({ field: "bonus", code }, "Joan").en;
}

/** Those that don't depend on a request. The stories check the words of the others, whenever they meet them. */
const TEXTS = new Map<string, string>([
  ...Object.entries(LEAVER_ERRORS).map(([code, text]) => [code, text.en] as const),
  ...Object.entries(FINAL_TEXTS).map(([code, text]) => [code, text.en] as const),
  ...Object.entries(FPS_GATE_CODES).map(([code, textOf]) => [code, textOf("Joan").en] as const),
  ...Object.entries(en.blocked).map(([name, text]) => [`blocked.${name}`, text] as const),
  ...Object.entries(en.createPayrollModal.extra.why).map(
    ([name, text]) => [`extra.${name}`, text] as const,
  ),
  ["STATUTORY_START_LOCKED", leaveRefusal("STATUTORY_START_LOCKED").en],
  ["REJECTED", page("banner.rejectedText")],
  ["PARTLY_REPLACED", page("banner.partlyReplaced", { count: 1 })],
  ["STUCK", page("banner.stuck.received")],
  ["OLD_PAY", page("again.oldPay", { names: "Joan" })],
  ["PAYROLL_EMPLOYEE_CHANGED", page("again.newTaxCode")],
  ["CHANGED_BACK", page("banner.checkAgain")],
]);

test("the texts still have the words by which the clerk acts", () => {
  const missing = Object.entries(ADVICE).flatMap(([code, ways]) => {
    const words = ways.flatMap(({ steps }) => steps.map(([some]) => some));
    if (words.length === 0) return [];
    const name = code.startsWith("blocked.") ? `${code}Why` : code;
    const text = (TEXTS.get(name) ?? calculationText(code))?.toLowerCase();
    return words
      .filter((some) => text && !text.includes(some.toLowerCase()))
      .map((some) => [code, some]);
  });
  expect(missing).toEqual([]);
});

test("the review still has the sentences whose sums the clerk enters", () => {
  const lines = JSON.stringify(en, null, 1)
    .replaceAll(/\{\w+\}/gu, "£1.00")
    .split("\n");
  const missing = SUMS.filter(([words]) => !lines.some((line) => words.test(line)));
  expect(missing).toEqual([]);
});
