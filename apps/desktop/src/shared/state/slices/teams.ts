/*
 * Keeps the members of a team, each with the flag of the request that concerns them. Reading,
 * adding and removing members update the list from the answer. A password change or a move of
 * companies only passes through its request, so the rows keep what the last read gave them.
 */
import type { CompanyMove, NewTeamMember, TeamRow } from "@quorvex/contracts/api/team";
import type { Json } from "@quorvex/contracts/api/route";
import { createSlice } from "@reduxjs/toolkit";
import { ApiError, type Failure } from "../../api/failure.ts";
import { teamsAPI } from "../../api/services/account.ts";
import { asyncAction, readAction } from "../asyncAction.ts";
import { idleFlags, tracking } from "../dataSlice.ts";
import { dataOf, upsert, withoutId } from "../lists.ts";

interface MemberRemoval {
  memberId: string;
  /** The member who takes over the companies. Without one they become unassigned. */
  transferTo?: string | null;
  reason?: string;
}

export const fetchTeams = readAction("teams/fetchTeams", "slices.teams.listFailed", () =>
  dataOf(teamsAPI.list()),
);
export const createTeam = asyncAction(
  "teams/createTeam",
  "slices.teams.createFailed",
  (member: NewTeamMember) => dataOf(teamsAPI.addMember(member)),
);
export const removeTeam = asyncAction(
  "teams/removeTeam",
  "slices.teams.removeMemberFailed",
  async (removal: string | MemberRemoval) => {
    // A bare id is short for a removal without further wishes: "m1" becomes `{ memberId: "m1" }`
    // and leaves an empty body, so nobody takes over the companies.
    const { memberId, ...body }: MemberRemoval =
      typeof removal === "string" ? { memberId: removal } : removal;
    // Stops a missing id before any request is made. An `ApiError` with status 400 lets it go the
    // same way as a refusal by the server.
    if (!memberId) throw new ApiError({ statusCode: 400, message: "memberId zorunludur" });
    await teamsAPI.removeMember(memberId, body);
    // Resolves to the id because the reducer needs it to take out the row.
    return memberId;
  },
);
export const changeTeamPassword = asyncAction(
  "teams/changeTeamPassword",
  "slices.teams.updateFailed",
  (change: { memberId: string; newPassword: string }) => teamsAPI.setPassword(change),
);
export const moveCompanies = asyncAction(
  "teams/moveCompanies",
  "slices.teams.updateFailed",
  (move: { fromMemberId: string | null; moves: CompanyMove[] }) => teamsAPI.moveCompanies(move),
);

const initialState = {
  items: [] as Json<TeamRow>[],
  loading: idleFlags("create", "list", "remove", "password", "move"),
  error: null as Failure | null,
};

export const teamsSlice = createSlice({
  name: "teams",
  initialState,
  reducers: {},
  extraReducers: tracking(initialState, (track) => {
    track(fetchTeams, "list", (state, items) => Object.assign(state, { items }));
    track(createTeam, "create", (state, member) => upsert(state.items, member));
    track(removeTeam, "remove", (state, id) => {
      state.items = withoutId(state.items, id);
    });
    track(changeTeamPassword, "password");
    // Companies move between members without a change to `items`; `fetchTeams` has to run again
    // for the rows to show it.
    track(moveCompanies, "move");
  }),
  selectors: {
    selectTeams: (state) => state.items,
    selectTeamsLoading: (state) => state.loading,
  },
});

export const { selectTeams, selectTeamsLoading } = teamsSlice.selectors;
