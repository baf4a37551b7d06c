/** Every customer's support tickets. */
import { route, type Success } from "../route.ts";

export interface SupportSummary {
  /** Not closed, and the customer has written since an administrator last opened the ticket. */
  unread: number;
  /** Open or pending. */
  awaiting: number;
  /** Not closed. */
  open: number;
  total: number;
}

export const adminSupportApi = {
  summary: route("GET", "/support/summary").typed<{ response: Success<SupportSummary> }>(),
};
