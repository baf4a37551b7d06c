/** The answers of the short request forms, and what is sent for them. */
import type { NewRequest } from "@quorvex/contracts/api/mobile/requests";
import type { DocumentRequestPayload, QueryCategory } from "@quorvex/contracts/requestPayloads";
import type { EMPLOYEE_KINDS, EMPLOYER_GENERAL_KINDS } from "@quorvex/contracts/serviceRequest";

export type ShortKind = (typeof EMPLOYEE_KINDS | typeof EMPLOYER_GENERAL_KINDS)[number];

/** The records that the screen was opened with; "" for none. */
export type OpenedWith = Record<"publicationId" | "batchId" | "employeeId", string>;

export interface RequestDraft extends OpenedWith {
  subject: string;
  message: string;
  line1: string;
  line2: string;
  postcode: string;
  firstName: string;
  lastName: string;
  email: string;
  phone: string;
  category: QueryCategory | null;
  docType: DocumentRequestPayload["docType"] | null;
}

export const startDraft = (opened: OpenedWith): RequestDraft => ({
  ...opened,
  subject: "",
  message: "",
  line1: "",
  line2: "",
  postcode: "",
  firstName: "",
  lastName: "",
  email: "",
  phone: "",
  category: null,
  docType: null,
});

/** The fields of each form that can show an error, from top to bottom. */
export const ERROR_FIELDS: Record<ShortKind, string[]> = {
  payslip_query: ["category", "publicationId", "message"],
  details_change: [
    "address.line1",
    "address.line2",
    "address.postcode",
    "name.first",
    "name.last",
    "email",
    "phone",
  ],
  document_request: ["docType", "message"],
  correction: ["batchId", "message"],
  question: ["message"],
  support: ["message"],
};

/** These kinds end with a message and may have attachments. */
export const isWritten = (kind: ShortKind): boolean =>
  kind !== "details_change" && kind !== "document_request";

/** Undefined for a blank text, so that the request leaves the field out. */
export const typed = (text: string): string | undefined => text.trim() || undefined;

/** Undefined if nothing was typed, because the service tests whatever a request has. */
function typedParts<Part extends string>(texts: Record<Part, string>) {
  const parts = Object.entries<string>(texts).filter(([, text]) => text.trim());
  return parts.length > 0 ? Object.fromEntries(parts) : undefined;
}

function changedDetails({ line1, line2, postcode, firstName, lastName, ...draft }: RequestDraft) {
  return {
    address: typedParts({ line1, line2, postcode }),
    name: typedParts({ first: firstName, last: lastName }),
    email: typed(draft.email),
    phone: typed(draft.phone),
  };
}

function buildPayload(kind: ShortKind, draft: RequestDraft): NewRequest["payload"] {
  const message = draft.message.trim();
  if (kind === "payslip_query") return { category: draft.category, message };
  if (kind === "document_request") return { docType: draft.docType, message: typed(message) };
  if (kind === "details_change") return { fields: changedDetails(draft) };
  return { message };
}

export function requestOf(kind: ShortKind, draft: RequestDraft): Omit<NewRequest, "linkId"> {
  return {
    kind,
    subject: typed(draft.subject),
    payload: buildPayload(kind, draft),
    publicationId: kind === "payslip_query" ? typed(draft.publicationId) : undefined,
    batchId: kind === "correction" ? typed(draft.batchId) : undefined,
    employeeId: typed(draft.employeeId),
  };
}
