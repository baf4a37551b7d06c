/*
 * Loads the module catalogue and the caller's own module entries, and switches those entries on
 * and off. The two lists are fetched separately and each fetch replaces its list whole. A switch
 * doesn't fetch again: the server's result is written into the matching loaded entry, so
 * fetchMyModules has to come first for a switch to show. Each kind of request has its own loading
 * flag, while one error field serves them all.
 */
import type { ModuleEntry, ModuleInfo, ModuleSwitchResult } from "@quorvex/contracts/api/modules";
import { createSelector, createSlice } from "@reduxjs/toolkit";
import type { Failure } from "../../api/failure.ts";
import { modulesAPI } from "../../api/services/account.ts";
import { asyncAction, readAction } from "../asyncAction.ts";
import { idleFlags, tracking } from "../dataSlice.ts";
import { dataOf } from "../lists.ts";

interface ModuleChoice {
  moduleId: string;
  isActive: boolean;
}

export const fetchModules = readAction("modules/fetchModules", "slices.modules.fetchFailed", () =>
  dataOf(modulesAPI.catalogue()),
);
export const fetchMyModules = readAction(
  "modules/fetchMyModules",
  "slices.modules.prefsFetchFailed",
  () => dataOf(modulesAPI.mine()),
);
export const toggleModulePreference = asyncAction(
  "modules/toggleModulePreference",
  "slices.modules.prefUpdateFailed",
  ({ moduleId, isActive }: ModuleChoice) => dataOf(modulesAPI.toggle(moduleId, { isActive })),
);
export const bulkUpdateModulePreferences = asyncAction(
  "modules/bulkUpdateModulePreferences",
  "slices.modules.prefsUpdateFailed",
  (preferences: ModuleChoice[]) => dataOf(modulesAPI.setMany({ preferences })),
);

const initialState = {
  catalog: [] as ModuleInfo[],
  myModules: [] as ModuleEntry[],
  myModulesLoaded: false,
  loading: idleFlags("catalog", "myModules", "toggle", "bulk"),
  error: null as Failure | null,
};

type ModulesState = typeof initialState;

/**
 * Splits the id off the result and copies the remaining fields onto the entry, which changes the
 * state through Immer's draft.
 */
function applySwitch(
  { myModules }: ModulesState,
  { moduleId, ...switched }: ModuleSwitchResult,
): void {
  // Matches on the id of the nested module, not on an id of the entry itself. Without a match
  // nothing changes and no entry is added.
  const entry = myModules.find(({ module }) => module._id === moduleId);
  if (entry) Object.assign(entry, switched);
}

export const modulesSlice = createSlice({
  name: "modules",
  initialState,
  reducers: {},
  extraReducers: tracking(initialState, (track) => {
    track(fetchModules, "catalog", (state, catalog) => {
      state.catalog = catalog;
    });
    track(fetchMyModules, "myModules", (state, entries) => {
      state.myModules = entries;
      // Tells an empty list that was loaded from one that was never fetched. Nothing in this slice
      // sets it back to false.
      state.myModulesLoaded = true;
    });
    track(toggleModulePreference, "toggle", applySwitch);
    track(bulkUpdateModulePreferences, "bulk", (state, results) => {
      // A bulk answer holds one result for each switched module, and each goes the same way as a
      // single toggle.
      for (const result of results) applySwitch(state, result);
    });
  }),
  selectors: {
    selectMyModules: (state) => state.myModules,
    selectMyModulesLoaded: (state) => state.myModulesLoaded,
    selectModulesLoading: (state) => state.loading,
    selectModulesError: (state) => state.error,
    selectActiveModules: createSelector([(state: ModulesState) => state.myModules], (entries) =>
      entries.filter(({ isActive }) => isActive),
    ),
  },
});

/**
 * selectActiveModules is memoised on myModules, since filter builds a new array on each run and
 * would otherwise make subscribers render again for no reason.
 */
export const {
  selectMyModules,
  selectMyModulesLoaded,
  selectModulesLoading,
  selectModulesError,
  selectActiveModules,
} = modulesSlice.selectors;
