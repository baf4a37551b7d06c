/** Requests that clients and employees send from the phone app. */
import { route, type Success } from "./route.ts";

export const requestsApi = {
  /** Requests that are open, in progress or waiting for the client. */
  counts: route("GET", "/requests/counts").typed<{
    response: Success<{ open: number; mine: number; unassigned: number }>;
  }>(),
};
