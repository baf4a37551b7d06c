/** Who is online. */
import { route, type Success } from "../route.ts";

export interface LiveSummary {
  /** False without a Redis address. */
  configured: boolean;
  /** False when the presence data couldn't be read. */
  ok: boolean;
  agents: number;
  employers: number;
  managers: number;
  sockets: number;
  at: string;
}

export const adminLiveApi = {
  summary: route("GET", "/live/summary").typed<{ response: Success<LiveSummary> }>(),
};
