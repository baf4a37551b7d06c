/** PDFs and render grants for the phone. The mobile API has checked the user; this checks whose document it is. */
import type { mobileInternalApi } from "@quorvex/contracts/api/mobileInternal";
import { type DocumentReference, pdfFor } from "../../../documents/pdf/documentPdf.ts";
import { issueRenderGrant, RENDER } from "../../../documents/publicLinks/grants.ts";
import { sendPdf } from "../../../documents/sendDownload.ts";
import { named } from "../../../platform/requests/contentDisposition.ts";
import { oneOf } from "../../../platform/oneOf.ts";
import type { StoredPayroll } from "../../../payRuns/runFrame.ts";
import { getBaseUrl } from "../../../platform/documentSite.ts";
import { isRecordId } from "../../../platform/database/recordId.ts";
import { logged } from "../../../platform/log.ts";
import { P45Documents } from "../../../records/documents/p45Documents.ts";
import { P60Documents } from "../../../records/documents/p60Documents.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import { PayRunDocuments } from "../../../records/payRuns/payRunDocuments.ts";
import { PayslipPublications } from "../../../records/phone/payslipPublications.ts";
import { Companies } from "../../../records/workforce/companies.ts";
import { PhoneError, type PhoneRefusal } from "../../services/phoneError.ts";
import { BAD_REQUEST, failWith, phoneHandler, SERVER_ERROR } from "../phoneHandler.ts";

type Api = typeof mobileInternalApi;

export const NOT_FOUND: PhoneRefusal = [404, "MOBILE_NOT_FOUND"];

/**
 * The keys match the field names that the P45 and P60 queries use, so those finders spread the
 * whole object into their filter. Without an employee the key is absent, and the search covers the
 * company.
 */
interface Address {
  _id: string;
  company: string;
  employee?: string;
}

async function findPayslip({ _id, company, employee }: Address): Promise<DocumentReference | null> {
  // In a MongoDB filter null also matches a missing field, so a payslip that was never withdrawn
  // passes, while one without a publishedAt is left out.
  const visible = { withdrawnAt: null, publishedAt: { $ne: null } };
  // Publications name their owners companyId and employeeId, so the address is mapped by hand here
  // instead of being spread.
  const payslip = await PayslipPublications.findOne({
    _id,
    companyId: company,
    ...(employee && { employeeId: employee }),
    ...visible,
  }).lean();
  if (!payslip) return null;
  // The payroll gives the file's name, and its page when the version has none.
  const resource = await Payrolls.findById(payslip.payrollId)
    .select("payslipHtml payment year month week")
    .lean<StoredPayroll>()
    .catch(logged("internal/mobile", "payroll not read:", null));
  // The resource can be null when the payroll is gone or could not be read; the reference is still
  // returned, because the publication carries its own html.
  return { kind: "payslip", resource, html: payslip.html };
}

/**
 * Each finder puts the company in its filter, so a record of another company gives null just like
 * one that does not exist. A new kind needs the same condition, since the handlers make no other
 * ownership check.
 */
const FINDERS = {
  payslip: findPayslip,
  async p45(address: Address): Promise<DocumentReference | null> {
    const resource = await P45Documents.findOne({ ...address }).lean();
    return resource && { kind: "p45", resource };
  },
  async p60(address: Address): Promise<DocumentReference | null> {
    const resource = await P60Documents.findOne({ ...address }).lean();
    return resource && { kind: "p60", resource };
  },
  // Leaves the employee out of the filter, which is why documentPdf does not apply its employee
  // check to this kind.
  async payrun({ _id, company }: Address): Promise<DocumentReference | null> {
    const resource = await PayRunDocuments.findOne({ _id, company }).lean();
    return resource && { kind: "payrun", resource };
  },
};

function addressOf({
  resourceId,
  companyId,
  employeeId,
}: {
  resourceId?: unknown;
  companyId?: unknown;
  employeeId?: unknown;
}): Address {
  // Both ids must be well formed before any query runs, so a bad one is answered with BAD_REQUEST
  // rather than as a document that was not found.
  if (!isRecordId(resourceId) || !isRecordId(companyId)) throw new PhoneError(BAD_REQUEST);
  return {
    _id: resourceId,
    company: companyId,
    ...(isRecordId(employeeId) && { employee: employeeId }),
  };
}

export const documentPdf = phoneHandler<Api["documentPdf"]>(
  "internal/mobile/document-pdf",
  async ({ body }, res) => {
    const address = addressOf(body);
    const kind = oneOf(["payslip", "p45", "p60", "payrun"] as const, body.kind);
    if (!kind) throw new PhoneError(BAD_REQUEST);
    // A malformed employee id matches nobody; it must not widen the search to the whole company.
    const isNobody = kind !== "payrun" && Boolean(body.employeeId) && !address.employee;
    // For a p60 with employeeId "x", addressOf drops the id, isNobody becomes true and the answer
    // is NOT_FOUND without a query. With no employeeId at all, the company's p60 is looked up by
    // its id alone.
    const reference = isNobody ? null : await FINDERS[kind](address);
    if (!reference) throw new PhoneError(NOT_FOUND);
    // Read only for the agentId. A company that has none, or that is not found, makes pdfFor
    // receive the company's own id instead.
    const company = await Companies.findById(address.company).select("agentId").lean();
    const { buffer, filename } = await pdfFor(reference, company?.agentId ?? address.company);
    sendPdf(res, buffer, named(filename, "document.pdf").filename);
  },
  failWith(SERVER_ERROR),
);

/** The grant travels only in the response body, never in an address, so that it reaches no log. */
export const renderGrant = phoneHandler<Api["renderGrant"]>(
  "internal/mobile/document-render-grant",
  async ({ body }, res) => {
    const address = addressOf(body);
    const kind = oneOf(["p45", "p60"] as const, body.kind);
    if (!kind) throw new PhoneError(BAD_REQUEST);
    // The finder serves purely as an ownership check here, and its record is discarded. It must
    // come before the grant is issued, so that no grant exists for a document outside the company.
    if (!(await FINDERS[kind](address))) throw new PhoneError(NOT_FOUND);
    // The grant is issued for one kind, one record and one company, using the ids that the lookup
    // has just confirmed.
    const grant = await issueRenderGrant({
      kind,
      resourceId: address._id,
      companyId: address.company,
    });
    const path = `/pfile/render/${address._id}`;
    res.json({ success: true, grant, base: getBaseUrl(), path, ttl: RENDER.ttlSec });
  },
  failWith(SERVER_ERROR),
);
