import type { P45Data } from "@quorvex/contracts/p45";
import type { ReactNode } from "react";
import { renderToStaticMarkup } from "react-dom/server";
import { expect, test } from "vitest";
import { MOCK_P45, MOCK_P60 } from "../../lib/mockForms.ts";
import { P45Form } from "./P45Form.tsx";
import { P60Form } from "./P60Form.tsx";

/** The form's texts in order, joined by "|". An empty box leaves nothing. */
const textsOf = (form: ReactNode): string =>
  renderToStaticMarkup(form).replaceAll(/(?:<[^>]+>)+/gu, "|");

test.for<[Partial<P45Data>, string]>([
  [{}, "Week number|Month number|7|Total pay to date|£|21,000|00|p|Total tax to date|£|2,732|60|p"],
  [{ weekMonth1: true }, "Week number|Month number|Total pay to date|£|p|Total tax to date|£|p"],
  [
    { lastEntries: { periodType: "week", periodNumber: 30, totalTaxToDate: 0 } },
    "Week number|30|Month number|Total pay to date|£|p|Total tax to date|£|0|00|p",
  ],
  [{ thisEmployment: { totalTax: -120.5 } }, "Total tax in this employment|£|-120|50|p"],
  [{ department: "" }, "(if any)|A17|10"],
  [{ gender: "M" }, "Male|X|Female|11"],
  [{ certificationDate: "2026-06-30T23:30:00.000Z" }, "Date DD MM YYYY|01|07|2026"],
  [{ dateOfBirth: "1991-07-02T00:00:00.000Z" }, "Date of birth DD MM YYYY|02|07|1991"],
])("a P45 with %j reads %s", ([changes, texts]) => {
  expect(textsOf(<P45Form data={{ ...MOCK_P45, ...changes }} />)).toContain(texts);
});

test("a P45 sends a change of income to the Universal Credit account, not to the ended tax credits", () => {
  const texts = textsOf(<P45Form data={MOCK_P45} />);
  expect(texts).toContain("|Universal Credit|");
  expect(texts).not.toMatch(/tax credits/iu);
});

test.for([
  ["5 April 2026", "tax credits", "Pension Credit", "2025 to 2026"],
  ["5 April 2027", "Universal Credit or Pension Credit", "tax credits", "2026 to 2027"],
] as const)("a P60 to %s names %s", ([taxYearTo, named, notNamed, years]) => {
  const texts = textsOf(<P60Form data={{ ...MOCK_P60, taxYearTo }} />);
  expect(texts).toContain(named);
  expect(texts).not.toContain(notNamed);
  expect(texts).toContain(`P60(${years})(Substitute)(Quorvex)`);
});

test("a P60 marks a refund and leaves no category letter out", () => {
  const figures = { lel: 2045.99, lelToPt: 0, ptToUel: 1, employeeContributions: 1130.4 };
  const nic = "A B C F H J M V".split(" ").map((letter) => ({ letter, ...figures }));
  const pay = { ...MOCK_P60.pay, thisTax: 120.5, taxRefundMarker: true };
  const texts = textsOf(<P60Form data={{ ...MOCK_P60, pay, nic }} />);
  expect(texts).toContain("£|120|50|p|R|");
  expect(texts).toContain(
    nic.map(({ letter }) => `${letter}|£|2,045|£|0|£|1|£|1,130|40|p`).join("|"),
  );
});
