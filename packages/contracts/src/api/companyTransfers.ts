/** Moving a company from one agent to another. */
import { route, type Success } from "./route.ts";

export const companyTransfersApi = {
  /** `actionCount`: the open transfers that wait for the caller to accept, approve or submit. */
  summary: route("GET", "/company-transfers/summary").typed<{
    response: Success<{ actionCount: number }>;
  }>(),
};
