/** Decides which document a link may download. Every lookup is limited to the link's company. */
import type { Types } from "mongoose";
import { docName, safe } from "../../../documents/pdf/documentPdf.ts";
import { P45Documents } from "../../../records/documents/p45Documents.ts";
import { P60Documents } from "../../../records/documents/p60Documents.ts";
import { PayRunDocuments } from "../../../records/payRuns/payRunDocuments.ts";
import type { MobileLink } from "../../../records/phone/mobileLinks.ts";
import { idIn, integerIn } from "../frame/input.ts";
import { found, refusal } from "../frame/refusals.ts";
import type { DocumentAddress } from "../mainApiCalls.ts";
import { type Employment, findPublication, formsOf } from "./payslips.ts";

/**
 * What `addressOf` gives, and the name under which the file is to be saved.
 */
export interface DocumentReference extends DocumentAddress {
  filename: string;
}

/**
 * The company must be passed, since `String` would turn a missing one into the word "undefined". A
 * missing employee stays undefined, as for a pay run, which belongs to no single employee.
 */
export function addressOf(
  kind: DocumentAddress["kind"],
  resourceId: Types.ObjectId,
  { companyId, employeeId }: Partial<Employment>,
): DocumentAddress {
  return {
    kind,
    resourceId: resourceId.toString(),
    companyId: String(companyId),
    employeeId: employeeId?.toString(),
  };
}

export async function resolvePayslip(
  employment: Employment,
  pubId: unknown,
): Promise<DocumentReference> {
  const { _id, version, period } = await findPublication(employment, pubId);
  // `||` also skips an empty label: with the tax year "26-27" and no label, `safe` gets
  // "Payslip-26-27".
  const name = safe(`Payslip-${period?.label || period?.taxYear || ""}`, "payslip");
  return { ...addressOf("payslip", _id, employment), version, filename: `${name}.pdf` };
}

async function resolveP60(employment: Employment, sentYear: unknown): Promise<DocumentReference> {
  // The number of the year in which the tax year starts, 2026 for 2026-27, and not the label that
  // the P60 list shows.
  const taxYear = found(integerIn(sentYear));
  const resource = found(await P60Documents.findOne({ ...formsOf(employment), taxYear }).lean());
  return {
    ...addressOf("p60", resource._id, employment),
    filename: `${docName({ kind: "p60", resource })}.pdf`,
  };
}

async function resolveP45(employment: Employment): Promise<DocumentReference> {
  const resource = found(await P45Documents.findOne(formsOf(employment)).lean());
  return {
    ...addressOf("p45", resource._id, employment),
    filename: `${docName({ kind: "p45", resource })}.pdf`,
  };
}

/**
 * The values come straight from the request, so each resolver checks its own. "payrun" isn't
 * accepted here; pay runs go through `resolvePayRun`.
 */
export function resolveDownload(
  employment: Employment,
  asked: { kind?: unknown; pubId?: unknown; taxYear?: unknown },
): Promise<DocumentReference> {
  if (asked.kind === "payslip") return resolvePayslip(employment, asked.pubId);
  if (asked.kind === "p60") return resolveP60(employment, asked.taxYear);
  if (asked.kind === "p45") return resolveP45(employment);
  throw refusal("badDocumentKind");
}

/** A run's summary exists once the agent has shared the run from the desktop. */
export async function resolvePayRun(
  { companyId }: MobileLink,
  batchId: string,
): Promise<DocumentReference> {
  // Matched by batch and company together, so another company's run gives the same refusal as one
  // whose summary doesn't exist yet. The address then carries the document's id, not the batch's.
  const resource = await PayRunDocuments.findOne({ batch: idIn(batchId), company: companyId })
    .select("payDate")
    .lean();
  if (!resource) throw refusal("pdfNotReady");
  return {
    ...addressOf("payrun", resource._id, { companyId }),
    filename: `${docName({ kind: "payrun", resource })}.pdf`,
  };
}
