/** What a link opens. It is loaded only through the link's own fields, never by an id from the visitor. */
import type { PublicLinkKind } from "@quorvex/contracts/publicLink";
import type { StoredPayroll } from "../../payRuns/runFrame.ts";
import { type DocumentRow, Documents } from "../../records/documents/documents.ts";
import { AVAILABLE, type FileRow, Files } from "../../records/documents/files.ts";
import { type P45Document, P45Documents } from "../../records/documents/p45Documents.ts";
import { type P60Document, P60Documents } from "../../records/documents/p60Documents.ts";
import type { PublicLink } from "../../records/documents/publicLinks.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { type PayRunDocument, PayRunDocuments } from "../../records/payRuns/payRunDocuments.ts";
import { docViewType } from "./publicLinkService.ts";

export type LinkedResource =
  | { kind: "payslip"; resource: StoredPayroll }
  | { kind: "p45"; resource: P45Document }
  | { kind: "p60"; resource: P60Document }
  | { kind: "document"; resource: DocumentRow }
  | { kind: "file"; resource: FileRow }
  | { kind: "payrun"; resource: PayRunDocument };

/** The audit log's name for each kind of resource. */
export const ENTITY_TYPES = {
  payslip: "Payslip",
  p45: "P45",
  p60: "P60",
  document: "Document",
  file: "File",
  payrun: "PayRun",
} as const satisfies Record<PublicLinkKind, string>;

/** Null once the resource is gone, or belongs to another company or employee than when it was shared. */
export async function loadResource(link: PublicLink): Promise<LinkedResource | null> {
  const { kind, resourceId: _id, agentId, companyId: company, employeeId: employee } = link;
  const unmoved = { _id, company, employee };
  switch (kind) {
    case "payslip": {
      const resource = await Payrolls.findOne(unmoved, "-undo").lean<StoredPayroll>();
      return resource?.payslipHtml ? { kind, resource } : null;
    }
    case "p45": {
      const resource = await P45Documents.findOne(unmoved).lean();
      return resource && { kind, resource };
    }
    case "p60": {
      const resource = await P60Documents.findOne(unmoved).lean();
      return resource && { kind, resource };
    }
    case "document": {
      const resource = await Documents.findOne({ ...unmoved, agentId }).lean();
      return resource && docViewType(resource.type) === link.viewType ? { kind, resource } : null;
    }
    case "file": {
      const resource = await Files.findOne({ ...unmoved, agentId, ...AVAILABLE }).lean();
      return resource && { kind, resource };
    }
    case "payrun": {
      const resource = await PayRunDocuments.findOne({ _id, company, agentId }).lean();
      const run = resource && (await PayrollBatches.exists({ _id: resource.batch, company }));
      return resource && run ? { kind, resource } : null;
    }
    default:
      return null;
  }
}
