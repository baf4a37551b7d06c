/*
 * Holds the directors and the company heading from the latest read, for one subject at a time. The
 * read passes the `id` of its query as the subject, and its `data` is merged straight into the
 * state. An update sends one change and patches the answer into the row that is already loaded.
 */
import type { DirectorRow, employeePensionsApi } from "@quorvex/contracts/api/employeePensions";
import type { CompanyHeading } from "@quorvex/contracts/api/employees";
import type { Json } from "@quorvex/contracts/api/route";
import { createSlice } from "@reduxjs/toolkit";
import type { Failure } from "../../api/failure.ts";
import type { InputOf } from "../../api/service.ts";
import { employeesAPI } from "../../api/services/employees.ts";
import { asyncAction, readAction } from "../asyncAction.ts";
import { tracking } from "../dataSlice.ts";
import { findById } from "../lists.ts";

export const getDirectorSettings = readAction(
  "director/getDirectorSettings",
  "slices.director.fetchFailed",
  (query: InputOf<typeof employeePensionsApi.directors>) => employeesAPI.getDirectorSettings(query),
  ({ id }) => ({ subject: id }),
);
export const updateDirectorSettings = asyncAction(
  "director/updateDirectorSettings",
  "slices.director.updateFailed",
  (change: InputOf<typeof employeePensionsApi.setDirector>) =>
    employeesAPI.updateDirectorSettings(change),
);

/**
 * Used for the initial state and for both resets, so the rows and the heading are emptied
 * together.
 */
const NO_DIRECTORS = {
  directors: [] as Json<DirectorRow>[],
  company: null as CompanyHeading | null,
};
const initialState = {
  ...NO_DIRECTORS,
  loading: false,
  success: false,
  error: null as Failure | null,
};

export const directorSlice = createSlice({
  name: "director",
  initialState,
  reducers: {},
  extraReducers: tracking(initialState, (track) => {
    track(getDirectorSettings, "loading", {
      newSubject: (state) => Object.assign(state, NO_DIRECTORS),
      // Merged key by key, so the keys of `data` must be those of the state.
      done: (state, { data }) => Object.assign(state, data),
      failed: (state) => Object.assign(state, NO_DIRECTORS),
    });
    // `director` falls back to an empty object, so an answer without it clears the row's old
    // settings instead of leaving them.
    track(updateDirectorSettings, "loading", (state, { data: { employee, director = {} } }) => {
      const row = findById(state.directors, employee._id);
      // An employee who isn't in the loaded rows is ignored, not added.
      if (row) Object.assign(row, employee, { director });
    });
  }),
});
