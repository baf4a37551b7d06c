/** Recording and withdrawing the end of a company's PAYE scheme. */
import type { companiesApi } from "@quorvex/contracts/api/companies";
import { createSlice } from "@reduxjs/toolkit";
import type { Failure } from "../../api/failure.ts";
import type { InputOf } from "../../api/service.ts";
import { companiesAPI } from "../../api/services/companies.ts";
import { asyncAction } from "../asyncAction.ts";
import { tracking } from "../dataSlice.ts";

/**
 * Resolves to the id and the schemeCeased from the server's answer, not the data that was sent.
 * The id is added so that a handler of the action can tell which company changed.
 */
export const updateSchemeCeased = asyncAction(
  "global/updateSchemeCeased",
  "slices.global.stopUpdateFailed",
  async ({ id, data }: { id: string; data: InputOf<typeof companiesApi.setSchemeCeased> }) => ({
    id,
    schemeCeased: (await companiesAPI.updateSchemeCeased(id, data)).data.schemeCeased,
  }),
);
/**
 * Has the same result shape as updateSchemeCeased, so one handler can serve both.
 */
export const resetSchemeCeased = asyncAction(
  "global/resetSchemeCeased",
  "slices.global.stopResetFailed",
  async (id: string) => ({
    id,
    schemeCeased: (await companiesAPI.resetSchemeCeased(id)).data.schemeCeased,
  }),
);

const initialState = { loading: false, error: null as Failure | null };

export const globalSlice = createSlice({
  name: "global",
  initialState,
  reducers: {},
  extraReducers: tracking(initialState, (track) => {
    // No handler is given, because this slice doesn't store the result. Both actions share the one
    // loading flag.
    track(updateSchemeCeased, "loading");
    track(resetSchemeCeased, "loading");
  }),
});
