/*
 * Joins the reducers of the session and of the other slices into one Redux store, and derives the
 * types for its state and dispatch from it. An action goes through the toolkit's default
 * middleware, then `dropLateAnswers`, and then to the reducers. Importing the module has an effect
 * of its own: it creates the store and subscribes to `tokenRefused`, which is how a refusal
 * reported by the API client reaches the session state.
 */
import { configureStore } from "@reduxjs/toolkit";
import { tokenRefused } from "../api/client.ts";
import { authSlice, endSession } from "../session/authSlice.ts";
import { dropLateAnswers } from "./asyncAction.ts";
import { benefitsSlice } from "./slices/benefits.ts";
import { companiesSlice } from "./slices/companies.ts";
import { directorSlice } from "./slices/director.ts";
import { documentSlice } from "./slices/documents.ts";
import { emailTemplatesSlice } from "./slices/emailTemplates.ts";
import { employeesSlice } from "./slices/employees.ts";
import { eventsSlice } from "./slices/events.ts";
import { fileFoldersSlice } from "./slices/fileFolders.ts";
import { filesSlice } from "./slices/files.ts";
import { foldersSlice } from "./slices/folders.ts";
import { globalSlice } from "./slices/global.ts";
import { logsSlice } from "./slices/logs.ts";
import { modulesSlice } from "./slices/modules.ts";
import { notesSlice } from "./slices/notes.ts";
import { notificationsSlice } from "./slices/notifications.ts";
import { payrollSlice } from "./slices/payroll.ts";
import { pensionSlice } from "./slices/pension.ts";
import { pensionContributionsSlice } from "./slices/pensionContributions.ts";
import { supportSlice } from "./slices/support.ts";
import { tasksSlice } from "./slices/tasks.ts";
import { teamsSlice } from "./slices/teams.ts";

/**
 * The keys are part of every read of the state, such as `files` in `getState().files.uploads`.
 * `dropLateAnswers` stands after the default thunk middleware, so it sees the plain actions that a
 * thunk dispatches, not the thunk function itself.
 */
export const store = configureStore({
  reducer: {
    auth: authSlice.reducer,
    companies: companiesSlice.reducer,
    employees: employeesSlice.reducer,
    payroll: payrollSlice.reducer,
    documents: documentSlice.reducer,
    director: directorSlice.reducer,
    pension: pensionSlice.reducer,
    benefits: benefitsSlice.reducer,
    global: globalSlice.reducer,
    modules: modulesSlice.reducer,
    notes: notesSlice.reducer,
    teams: teamsSlice.reducer,
    logs: logsSlice.reducer,
    tasks: tasksSlice.reducer,
    events: eventsSlice.reducer,
    support: supportSlice.reducer,
    folders: foldersSlice.reducer,
    emailTemplates: emailTemplatesSlice.reducer,
    files: filesSlice.reducer,
    fileFolders: fileFoldersSlice.reducer,
    pensionContributions: pensionContributionsSlice.reducer,
    notifications: notificationsSlice.reducer,
  },
  // The two development checks walk the whole state on every action, which is too slow for 2,000
  // employees; and uploads and downloads pass files through actions.
  middleware: (defaults) =>
    defaults({ immutableCheck: false, serializableCheck: false }).concat(dropLateAnswers),
  // Action arguments hold passwords.
  devTools: false,
});

export type RootState = ReturnType<typeof store.getState>;
/**
 * Taken from the store because it also accepts thunks, which Redux's plain `Dispatch` type does
 * not.
 */
export type AppDispatch = typeof store.dispatch;

// Needs the finished store, so it comes last. The subscription is never ended here and lasts as
// long as the module.
tokenRefused.subscribe(({ code }) => endSession(store.dispatch, code));
