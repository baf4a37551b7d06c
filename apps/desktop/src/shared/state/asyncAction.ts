/** The conventions that every async store action follows. */
import {
  type AsyncThunk,
  createAction,
  createAsyncThunk,
  type GetThunkAPI,
  isAsyncThunkAction,
  type Middleware,
} from "@reduxjs/toolkit";
import { type Failure, toFailure } from "../api/failure.ts";
import { langText, type SharedKey } from "../i18n/translate.ts";

/** Every slice returns to its initial state on it. */
export const clearAuthState = createAction("auth/clearAuthState");

/** Marks a read. Of the reads that fill the same `target`, only the newest reaches the store. */
export interface Read {
  target: string;
  /** Whose data it is: a company or an employee id. */
  subject?: string;
}

export interface ActionConfig {
  rejectValue: Failure;
  pendingMeta: { read?: Read; isNewSubject?: boolean };
}

export type AsyncAction<Payload, Argument> = AsyncThunk<Payload, Argument, ActionConfig>;
type Run<Payload, Argument> = (
  argument: Argument,
  api: GetThunkAPI<ActionConfig>,
) => Promise<Payload>;

/** An action whose `unwrap()` gives the payload or throws a `Failure`. `fallback` says what failed. */
export function asyncAction<Payload, Argument = void>(
  type: string,
  fallback: SharedKey,
  run: Run<Payload, Argument>,
  readOf?: (argument: Argument) => Read,
): AsyncAction<Payload, Argument> {
  return createAsyncThunk<Payload, Argument, ActionConfig>(
    type,
    async (argument, api) => {
      try {
        return await run(argument, api);
      } catch (error) {
        return api.rejectWithValue({ ...toFailure(error), fallback: langText(fallback) });
      }
    },
    { getPendingMeta: ({ arg }) => ({ read: readOf?.(arg) }) },
  );
}

/** An `asyncAction` that only reads. Its target is its own type, unless `readOf` names a shared one. */
export function readAction<Payload, Argument = void>(
  type: string,
  fallback: SharedKey,
  run: Run<Payload, Argument>,
  readOf?: (argument: Argument) => Partial<Read>,
): AsyncAction<Payload, Argument> {
  return asyncAction(type, fallback, run, (argument) => ({ target: type, ...readOf?.(argument) }));
}

/**
 * Keeps two kinds of answer from the reducers: those to an earlier sign-in, and those to a read that
 * a newer one has overtaken. The caller that awaits the action still gets its own answer.
 */
export const dropLateAnswers: Middleware = () => {
  const awaited = new Set<string>();
  const newestReads = new Map<string, { requestId: string; subject?: string }>();

  /** Returns true if the read is about somebody else than the previous one. */
  function overtake({ target, subject }: Read, requestId: string): boolean {
    const previous = newestReads.get(target);
    newestReads.set(target, { requestId, subject });
    if (previous) awaited.delete(previous.requestId);
    return previous !== undefined && previous.subject !== subject;
  }

  return (next) => (action) => {
    if (clearAuthState.match(action)) {
      awaited.clear();
      newestReads.clear();
    }
    if (!isAsyncThunkAction(action)) return next(action);
    const { requestId, requestStatus } = action.meta;
    if (requestStatus !== "pending") return awaited.delete(requestId) ? next(action) : action;
    awaited.add(requestId);
    const { read } = action.meta as ActionConfig["pendingMeta"];
    const isNewSubject = read !== undefined && overtake(read, requestId);
    return next({ ...action, meta: { ...action.meta, isNewSubject } });
  };
};
