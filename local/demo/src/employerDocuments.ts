/** What an employer finds in the phone app: a summary of each accepted pay run, and a few shared files. */
import type { PayRunDetail } from "@quorvex/contracts/payRunViews";
import { escapeHtml } from "@quorvex/rules/mail/escapeHtml";
import { sumPounds } from "@quorvex/rules/money/pounds";
import { signedPounds } from "@quorvex/rules/payslip/payslipFormats";
import { addFile } from "./library.ts";
import type { Client } from "./office.ts";
import { onePagePdf } from "./phoneDocuments.ts";
import { acceptedRunIds, dataOf } from "./phones.ts";

/**
 * The summary has no style sheet, so every cell brings its style inline.
 */
const CELL = "padding:6px 0;border-bottom:1px solid #d1d5db";

/**
 * Builds heading, client and total rows alike, so that their columns line up: the name on the
 * left, and each amount on the right. It escapes every text, so callers pass plain text. A name
 * such as "Marsh & Co" comes out as written and can't break the table.
 */
function tableRow(tag: "th" | "td", name: string, ...amounts: string[]): string {
  const cell = (text: string, align: string) =>
    `<${tag} style="${CELL};text-align:${align}">${escapeHtml(text)}</${tag}>`;
  return `<tr>${cell(name, "left")}${amounts.map((text) => cell(text, "right")).join("")}</tr>`;
}

/** Shorter than the desktop's summary, which replaces it when a clerk shares the run. */
function summaryHtml({ company, batch, payrolls }: PayRunDetail): string {
  const people = payrolls.map(({ employee, grossSalary, netSalary }) =>
    tableRow(
      "td",
      `${employee?.firstName} ${employee?.lastName}`,
      signedPounds(grossSalary),
      signedPounds(netSalary),
    ),
  );
  // Adds up the payrolls' own amounts and formats only the sum, so the total doesn't depend on how
  // the rows are printed.
  const total = (field: "grossSalary" | "netSalary") =>
    signedPounds(sumPounds(payrolls.map((payroll) => payroll[field])));
  // The rows are HTML already and must not be escaped again. The company's name and the date go in
  // directly, so they are escaped here.
  return [
    '<div style="font-family:Arial,sans-serif;font-size:14px;padding:32px">',
    `<p style="font-size:24px"><b>${escapeHtml(company.companyName)}</b></p>`,
    `<p style="margin-bottom:16px">Pay run of ${escapeHtml(batch.payDate)}</p>`,
    '<table style="width:100%;border-collapse:collapse">',
    tableRow("th", "Employee", "Gross pay", "Net pay"),
    ...people,
    tableRow("th", "Total", total("grossSalary"), total("netSalary")),
    "</table></div>",
  ].join("");
}

/**
 * Keeps no record of earlier calls: calling it again uploads both files again. That is why the
 * main script calls it only when `demonstratePhones` reports a first start.
 */
export async function shareWithEmployer(client: Client): Promise<void> {
  const { bureau, companyId } = client;
  for (const runId of await acceptedRunIds(client)) {
    const path = `/payroll/company/${companyId}/batch/${runId}`;
    const html = summaryHtml(await dataOf<PayRunDetail>(bureau, "GET", path));
    await bureau.call("POST", `${path}/share-doc`, { html });
  }
  for (const title of ["Payroll calendar", "Pension scheme letter"]) {
    const fileId = await addFile(
      bureau,
      { pool: "documents", companyId, originalName: `${title}.pdf`, mime: "application/pdf" },
      onePagePdf(title),
    );
    // The upload request doesn't say who may see the file, so sharing it takes a second call with
    // the new file's id.
    await bureau.call("PUT", `/files/${fileId}/client-visibility`, { employer: true });
  }
}
