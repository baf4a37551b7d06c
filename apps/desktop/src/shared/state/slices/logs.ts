/** Audit timelines: one slot for each team member and each company, so that several can show at once. */
import type { LogPage, LogQuery, logsApi } from "@quorvex/contracts/api/logs";
import type { DataOf, Json } from "@quorvex/contracts/api/route";
import { createSlice } from "@reduxjs/toolkit";
import { ApiError, type Failure } from "../../api/failure.ts";
import type { InputOf } from "../../api/service.ts";
import { logsAPI } from "../../api/services/account.ts";
import { readAction } from "../asyncAction.ts";
import { tracking } from "../dataSlice.ts";
import { dataOf } from "../lists.ts";

/**
 * Each slot has its own loading and error, so a failure in one timeline leaves the others as they
 * were.
 */
export interface LogSlot {
  items: Json<LogPage>["logs"];
  pagination: LogPage["pagination"] | null;
  /**
   * Only slots in byTeam get a teamMember and only those in byCompany get a company; both arrive
   * with the first answer.
   */
  teamMember?: DataOf<typeof logsApi.ofTeamMember>["teamMember"];
  company?: DataOf<typeof logsApi.ofCompany>["company"];
  loading: boolean;
  error: Failure | null;
  /**
   * Date.now() at the last successful load, in milliseconds. A failed reload keeps the older time.
   */
  lastFetch: number | null;
}

export const fetchTeamMemberLogs = readAction(
  "logs/fetchTeamMemberLogs",
  "slices.logs.listFailed",
  async ({ teamId, params }: { teamId: string; params?: InputOf<typeof logsApi.ofTeamMember> }) => {
    // An empty id is refused before a request goes out. patchSlot skips empty ids as well, so this
    // failure leaves no slot behind.
    if (!teamId) throw new ApiError({ statusCode: 400, message: "teamId zorunlu" });
    // The id goes into the result because the done handler needs it to find the slot.
    return { teamId, ...(await dataOf(logsAPI.getByTeam(teamId, params))) };
  },
  ({ teamId }) => ({ target: `logs/team/${teamId}` }),
);

export const fetchCompanyLogs = readAction(
  "logs/fetchCompanyLogs",
  "slices.logs.listFailed",
  async ({ companyId, params }: { companyId: string; params?: LogQuery }) => {
    if (!companyId) throw new ApiError({ statusCode: 400, message: "companyId zorunlu" });
    return { companyId, ...(await dataOf(logsAPI.getByCompany(companyId, params))) };
  },
  ({ companyId }) => ({ target: `logs/company/${companyId}` }),
);

const EMPTY_SLOT: LogSlot = {
  items: [],
  pagination: null,
  loading: false,
  error: null,
  lastFetch: null,
};

/**
 * A slot appears with the first request for its id, so a reader must expect undefined before that.
 */
const initialState = {
  byTeam: {} as Record<string, LogSlot>,
  byCompany: {} as Record<string, LogSlot>,
};

function patchSlot(slots: Record<string, LogSlot>, id: string, patch: Partial<LogSlot>): void {
  // The patch is spread last and so wins over the two resets. With { loading: true }, a slot of 20
  // items keeps them and loses its old error; with { error }, loading falls back to false and the
  // items stay.
  if (id) slots[id] = { ...(slots[id] ?? EMPTY_SLOT), loading: false, error: null, ...patch };
}

export const logsSlice = createSlice({
  name: "logs",
  initialState,
  reducers: {},
  extraReducers: tracking(initialState, (track) => {
    // The flag is null because loading is kept in the slot and not at the top of the state.
    track(fetchTeamMemberLogs, null, {
      started: ({ byTeam }, { teamId }) => patchSlot(byTeam, teamId, { loading: true }),
      // What is left in page after taking out teamId and logs is spread into the slot. The items
      // are replaced, not appended, so loading page 2 drops page 1.
      done: ({ byTeam }, { teamId, logs, ...page }) =>
        patchSlot(byTeam, teamId, { ...page, items: logs, lastFetch: Date.now() }),
      failed: ({ byTeam }, error, { teamId }) => patchSlot(byTeam, teamId, { error }),
    });
    track(fetchCompanyLogs, null, {
      started: ({ byCompany }, { companyId }) => patchSlot(byCompany, companyId, { loading: true }),
      done: ({ byCompany }, { companyId, logs, ...page }) =>
        patchSlot(byCompany, companyId, { ...page, items: logs, lastFetch: Date.now() }),
      failed: ({ byCompany }, error, { companyId }) => patchSlot(byCompany, companyId, { error }),
    });
  }),
});
