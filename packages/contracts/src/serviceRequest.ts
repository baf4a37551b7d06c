/** Service requests: cases that employees and employers open in the phone app and the payroll team answers. */
import type { LinkKind } from "./phoneAccess.ts";
import type { QueryCategory, RequestPayload, RequestPayloads } from "./requestPayloads.ts";

export const EMPLOYEE_KINDS = [
  "payslip_query",
  "details_change",
  "document_request",
  "question",
] as const;
export const EMPLOYER_GENERAL_KINDS = ["correction", "question", "support"] as const;
export const STAFF_CHANGE_KINDS = ["starter", "leaver", "change"] as const;
export const EMPLOYER_KINDS = [...EMPLOYER_GENERAL_KINDS, ...STAFF_CHANGE_KINDS] as const;
export const REQUEST_KINDS: readonly RequestKind[] = [
  ...new Set([...EMPLOYEE_KINDS, ...EMPLOYER_KINDS]),
];

export const OPEN_STATUSES = ["open", "in_progress", "waiting_client"] as const;
export const CLOSED_STATUSES = ["resolved", "rejected", "withdrawn"] as const;
export const REQUEST_STATUSES = [...OPEN_STATUSES, ...CLOSED_STATUSES] as const;
export const RESOLUTION_TYPES = [
  "no_change",
  "next_payroll",
  "corrected",
  "applied",
  "declined",
] as const;

/** UTF-16 code units, after trimming. A note is as long as a message. `messages` counts those of a request. */
export const REQUEST_LIMITS = { message: 5_000, subject: 120, messages: 500 } as const;
/** Per request, and per message. */
export const MAX_ATTACHMENTS = 5;
export const REOPEN_WINDOW_MS = 14 * 86_400_000;

export type RequestKind = keyof RequestPayloads;
export type RequestStatus = (typeof REQUEST_STATUSES)[number];
export type ResolutionType = (typeof RESOLUTION_TYPES)[number];
export type AuthorKind = "client" | "staff" | "system";

export interface RequestAttachment<Id = string> {
  fileId: Id;
  name: string;
  /** Bytes. */
  size: number;
  mime: string;
}

export interface RequestResolution<Id = string, Instant = string> {
  type: ResolutionType;
  note?: string;
  employeeId?: Id;
  payrollId?: Id;
  at?: Instant;
  /** The staff member who closed the request. */
  by?: Id;
}

export interface RequestMessage {
  id: string;
  authorKind: AuthorKind;
  /** Staff entries only. */
  authorName: string | null;
  text: string;
  attachments: RequestAttachment[];
  at: string;
}

export interface ThreadEntryView extends RequestMessage {
  /** Written by the team of the company's previous agent. */
  prevTeam: boolean;
  /** Only on the phone: the id that it gave to the send of this message. */
  clientId?: string;
}

export interface AddedMessage {
  message: RequestMessage;
  status: RequestStatus;
}

export interface ClientRequestRow {
  id: string;
  /** Such as "RQ-2611-0042". */
  ref: string;
  kind: RequestKind;
  source: LinkKind;
  subject: string | null;
  status: RequestStatus;
  category: QueryCategory | null;
  updatedAt: string;
  createdAt: string;
  /** The other side has written since the reader last looked. */
  unread: boolean;
  employeeId: string | null;
  /** Whom it is about. Absent if it is about nobody, or if the record isn't found. */
  employeeName?: string | null;
}

export interface RequestContent {
  /** Its shape follows from `kind`: `payloadOf` in the rules narrows it. */
  payload: RequestPayload | null;
  attachments: RequestAttachment[];
  /** Oldest first. */
  thread: ThreadEntryView[];
  batchId: string | null;
}

/** Names for the records that a request is about. Each is absent when its record isn't found. */
export interface RequestLabels {
  payslipShort?: string;
  batchPaidOn?: string;
  employeeName?: string | null;
}

export interface ClientRequestDetail extends ClientRequestRow, RequestContent, RequestLabels {
  resolution: { type: ResolutionType; note: string | null; at: string | null } | null;
  publicationId: string | null;
  reopenable: boolean;
  reopenUntil: string | null;
}

export interface StaffRequestRow extends ClientRequestRow {
  companyId: string;
  /** Also of a deactivated company. Only lists and `GET /requests/:id` have it. */
  companyName?: string;
  assignedTo: string | null;
  payrollId: string | null;
  publicationId: string | null;
  firstResponseAt: string | null;
}

export interface StaffRequestDetail extends StaffRequestRow, RequestContent, RequestLabels {
  resolution: RequestResolution | null;
  accountId: string | null;
}
