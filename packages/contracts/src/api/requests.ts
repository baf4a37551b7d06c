/** The desktop's inbox of the requests that employers and employees send from the phone app. */
import type { LinkKind } from "../phoneAccess.ts";
import type {
  AddedMessage,
  RequestResolution,
  RequestStatus,
  StaffRequestDetail,
  StaffRequestRow,
} from "../serviceRequest.ts";
import { route, type SentOnce, type Success } from "./route.ts";

export interface RequestListQuery {
  /** "open" and "closed" each stand for their whole group of statuses. */
  status?: RequestStatus | "closed";
  source?: LinkKind;
  /** Kinds, separated by commas. */
  kind?: string;
  companyId?: string;
  assigned?: "me" | "none" | "any";
  /** The `cursor` of the previous page. */
  cursor?: string;
}

type Outcome = Pick<RequestResolution, "note" | "employeeId" | "payrollId">;
type OneRequest = Success<{ request: StaffRequestDetail }>;

export const requestsApi = {
  /** Latest change first. `cursor` is null on the last page. */
  list: route("GET", "/requests").typed<{
    query: RequestListQuery;
    response: Success<{ items: StaffRequestRow[]; cursor: string | null }>;
  }>(),
  /** Requests that are open, in progress or waiting for the client. */
  counts: route("GET", "/requests/counts").typed<{
    response: Success<{ open: number; mine: number; unassigned: number }>;
  }>(),
  /** Also marks the request as read by the staff. */
  get: route("GET", "/requests/:id").typed<{ response: OneRequest }>(),
  reply: route("POST", "/requests/:id/messages").typed<{
    body: SentOnce & { text: string };
    response: Success<AddedMessage>;
  }>(),
  /** Changes the status, the assignee, or both. Resolving or rejecting needs a `resolution`. */
  update: route("PATCH", "/requests/:id").typed<{
    body: {
      status?: RequestStatus;
      assignedTo?: string | null;
      resolution?: Outcome & Pick<RequestResolution, "type">;
    };
    response: OneRequest;
  }>(),
  /** Resolves a request whose content was saved through the employee forms. */
  applyResult: route("POST", "/requests/:id/apply-result").typed<{
    body: Outcome;
    response: OneRequest;
  }>(),
};
