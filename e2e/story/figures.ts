/** Reads a month's net pay and amount due to HMRC wherever they are shown. */
import type { Locator, Page } from "playwright-core";
import type { ClientWindow } from "../../apps/desktop/test/window.ts";
import { button, shown } from "../../apps/phone/test/app.ts";
import { reaches } from "../../apps/phone/test/steps.ts";
import type { Month, Totals } from "./cast.ts";
import { acceptedRun } from "./payday.ts";
import {
  amountsIn,
  amountsUnder,
  downloadPdf,
  openCompany,
  openTab,
  penceBeside,
  toPence,
} from "./screens.ts";

const SUMMARY_HEADINGS = ["GROSS PAY", "NET PAY", "PAYE AND NI", "TOTAL COST"];
const PAYSLIP_HEADINGS = ["GROSS PAY", "TOTAL DEDUCTIONS", "NET PAY"];

const lastAmountIn = async (row: Locator) => amountsIn(await row.innerText()).at(-1);

/** The list of pay runs, the run's summary PDF and the company's HMRC payments. */
export async function desktopTotals(app: ClientWindow, month: Month) {
  await openCompany(app, "Payroll");
  const row = acceptedRun(app, month);
  const [, listedNet, , listedHmrc] = amountsIn(await row.innerText());
  await row.getByText(month.payDate).click();
  const { text } = await downloadPdf(app.button("Download PDF"));
  const [, printedNet, printedHmrc] = amountsUnder(text, SUMMARY_HEADINGS);

  await openCompany(app, "Details");
  await app.page.getByRole("tab", { name: "HMRC payments" }).click();
  const payment = app.page.getByRole("row", { name: `Month ${month.taxMonth}` });
  return {
    list: { netPence: listedNet, hmrcPence: listedHmrc },
    pdf: { netPence: printedNet, hmrcPence: printedHmrc },
    hmrcPaymentPence: await lastAmountIn(payment),
  };
}

export async function ownersTotals(page: Page, { taxMonth }: Month) {
  await openTab(page, "Pay runs");
  const run = button(page, new RegExp(`Month ${taxMonth}.*Accepted`, "u"));
  const netPence = await lastAmountIn(run);
  await openTab(page, "Payments");
  await reaches(page, "/employer/payments");
  await shown(page, `Month ${taxMonth}`).last().click();
  await shown(page, "What makes this up").waitFor();
  const hmrcPence = await penceBeside(shown(page, "Due to HMRC").last());
  await button(page, "Back").click();
  return { netPence, hmrcPence };
}

/** Opens the newest payslip from the employee's home, and stays on it. */
export async function employeesNetPay(page: Page, { name }: Month) {
  await shown(page, `${name} take-home pay`).click();
  await shown(page, "Total deductions").waitFor();
  const screen = await penceBeside(shown(page, "Take-home pay").last());
  await button(page, "Download PDF").click();
  const sheet = page.getByRole("dialog");
  const { text } = await downloadPdf(sheet.getByRole("button", { name: "Download PDF" }));
  await sheet.waitFor({ state: "detached" });
  return { screen, pdf: amountsUnder(text, PAYSLIP_HEADINGS).at(-1) };
}

function sumOf(xml: string, element: string): number {
  const amounts = xml.matchAll(new RegExp(`<${element}>([^<]+)<`, "gu"));
  return [...amounts].reduce((sum, [, pounds = ""]) => sum + toPence(pounds), 0);
}

/** Nobody in the story has a pension, a loan or statutory pay, so only tax and NI count. */
export function fpsTotals(xml: string): Totals {
  return {
    netPence: sumOf(xml, "PayAfterStatDedns"),
    hmrcPence:
      sumOf(xml, "TaxDeductedOrRefunded") +
      sumOf(xml, "EmpeeContribnsInPd") +
      sumOf(xml, "TotalEmpNICInPd"),
  };
}

/** One person's part of an FPS, or "" if it doesn't report them. */
export function fpsEntryOf(xml: string, { nino }: { nino: string }): string {
  return xml.split("<Employee>").find((entry) => entry.includes(`<NINO>${nino}<`)) ?? "";
}
