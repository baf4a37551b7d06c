/** The PDFs of payslips, tax forms, pay-run summaries and documents: the same on every way of fetching them. */
import { RENDER_COOKIE } from "@quorvex/contracts/publicLink";
import { payrollPeriodTag } from "@quorvex/rules/calendar/periodLabels";
import type { StoredPayroll } from "../../payRuns/runFrame.ts";
import { getPrintBaseUrl } from "../../platform/documentSite.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import type { DocumentRow } from "../../records/documents/documents.ts";
import type { P45Document } from "../../records/documents/p45Documents.ts";
import type { P60Document } from "../../records/documents/p60Documents.ts";
import type { PayRunDocument } from "../../records/payRuns/payRunDocuments.ts";
import { issueRenderGrant } from "../publicLinks/grants.ts";
import { generatePdfFromHtml, generatePdfFromUrl } from "./printPdf.ts";
import { trimmedIn } from "../../platform/requests/texts.ts";

const MAX_NAME_LENGTH = 80;
const PRINT_PAGE = "/pfile/render";

type Snapshot = Pick<P45Document, "_id" | "company">;

/** `html` is printed in place of the record's own. Resolve a document's highlights before printing it. */
export type DocumentReference = { html?: string | null } & (
  | { kind: "p45"; resource: Snapshot & Pick<P45Document, "data"> }
  | { kind: "p60"; resource: Snapshot & Pick<P60Document, "data"> }
  | { kind: "payslip"; resource?: Partial<StoredPayroll> | null }
  | { kind: "payrun"; resource?: Partial<PayRunDocument> | null }
  | { kind: "document"; resource?: Partial<DocumentRow> | null }
);

/** A file name: keeps ASCII and accented Latin letters, digits, spaces and `_-.`. */
export function safe(text: string | null | undefined, fallback: string): string {
  const cleaned = (text ?? "").replaceAll(/[^\w\-. \u00C0-\u017F]+/gu, "_");
  return cleaned.slice(0, MAX_NAME_LENGTH) || fallback;
}

/** The file name without its extension. It never holds an NI number. */
export function docName({ kind, resource }: DocumentReference): string {
  switch (kind) {
    case "p45": {
      const { firstNames, surname } = resource.data;
      return safe(`${trimmedIn(firstNames)}_${trimmedIn(surname)}_P45`, "P45");
    }
    case "p60": {
      const { employee, taxYear } = resource.data;
      const name = `${trimmedIn(employee.forenames)}_${trimmedIn(employee.surname)}`;
      return safe(`${name}_P60_${taxYear.replace("/", "-")}`, "P60");
    }
    case "payslip":
      return safe(`Payslip-${payrollPeriodTag(resource) || (resource?.year ?? "")}`, "payslip");
    case "payrun":
      return safe(`Pay-run-${resource?.payDate || "summary"}`, "pay-run");
    case "document":
      return safe(resource?.title, "document");
  }
}

/** The forms' layout belongs to the document site: this prints its page, opened by a render grant. */
async function renderForm(
  kind: "p45" | "p60",
  { _id, company }: Snapshot,
  account: AnyId,
): Promise<Buffer> {
  const url = new URL(`${getPrintBaseUrl()}${PRINT_PAGE}/${encodeURIComponent(String(_id))}`);
  return generatePdfFromUrl(url.href, {
    account,
    requireSelector: `.${kind}-sheet`,
    cookies: async () => [
      {
        name: RENDER_COOKIE,
        value: await issueRenderGrant({ kind, resourceId: _id, companyId: company }),
        domain: url.hostname,
        path: PRINT_PAGE,
        httpOnly: true,
        secure: url.protocol === "https:",
        sameSite: "Strict",
      },
    ],
  });
}

export function renderP45Pdf(p45Doc: Snapshot, account: AnyId): Promise<Buffer> {
  return renderForm("p45", p45Doc, account);
}

export function renderP60Pdf(p60Doc: Snapshot, account: AnyId): Promise<Buffer> {
  return renderForm("p60", p60Doc, account);
}

/** Payslips stored by earlier releases have the totals in the last row of a table, which broke between two pages. */
const WHOLE_ROWS = "<style>tr:not(:first-child){break-inside:avoid}</style>";

function printDocument(
  { kind, resource, html }: DocumentReference,
  account: AnyId,
): Promise<Buffer> {
  if (kind === "p45" || kind === "p60") return renderForm(kind, resource, account);
  if (kind !== "payslip") return generatePdfFromHtml(html || resource?.html || "", { account });
  const payslip = html || resource?.payslipHtml || "";
  // A payslip's four columns don't fit A4 portrait.
  return generatePdfFromHtml(payslip && WHOLE_ROWS + payslip, { account, landscape: true });
}

/** `account` is the owner whose turn the print takes. */
export async function pdfFor(
  reference: DocumentReference,
  account: AnyId,
): Promise<{ buffer: Buffer; filename: string }> {
  return { buffer: await printDocument(reference, account), filename: `${docName(reference)}.pdf` };
}
