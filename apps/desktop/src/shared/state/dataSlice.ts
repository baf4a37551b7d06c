/** What the slices of server data share: busy flags, the last error, and the reset on sign-out. */
import type { ActionReducerMapBuilder, Draft } from "@reduxjs/toolkit";
import type { Failure } from "../api/failure.ts";
import { type AsyncAction, clearAuthState } from "./asyncAction.ts";

/** A boolean of the state, or one of its `loading` object. Null leaves `error` alone too. */
type BusyFlag<State> =
  | { [Key in keyof State]: State[Key] extends boolean ? Key : never }[keyof State]
  | (State extends { loading: infer Flags extends object } ? keyof Flags : never)
  | null;

type Done<State, Payload, Argument> = (
  state: Draft<State>,
  payload: Payload,
  argument: Argument,
) => void;

interface Phases<State, Payload, Argument> {
  /** The action has a busy flag, but its failure isn't the slice's `error`. */
  keepsError?: boolean;
  started?: (state: Draft<State>, argument: Argument) => void;
  /** A read for another company or employee has started: remove what belongs to the previous one. */
  newSubject?: (state: Draft<State>) => void;
  done?: Done<State, Payload, Argument>;
  failed?: (state: Draft<State>, failure: Failure, argument: Argument) => void;
}

export type Track<State> = <Payload, Argument>(
  action: AsyncAction<Payload, Argument>,
  busyFlag: BusyFlag<State>,
  phases?: Done<State, Payload, Argument> | Phases<State, Payload, Argument>,
) => void;

interface Conventions {
  loading?: boolean | Record<string, boolean>;
  /** One error for the slice, or one for each busy flag. */
  error?: Failure | null | Record<string, Failure | null>;
  success?: boolean;
}

const UNEXPLAINED: Failure = { statusCode: 0, code: "CLIENT_ERROR", message: "" };

function setBusy(state: Conventions, flag: string, isBusy: boolean): void {
  Object.assign(typeof state.loading === "object" ? state.loading : state, { [flag]: isBusy });
}

function setError(state: Conventions, flag: string, error: Failure | null): void {
  if (state.error === undefined) return;
  const isPerFlag = state.error !== null && !("statusCode" in state.error);
  if (isPerFlag) Object.assign(state.error ?? {}, { [flag]: error });
  else state.error = error;
}

/** The `extraReducers` of a data slice. `declare` calls `track` once for each async action. */
export function tracking<State extends object>(
  initialState: State,
  declare: (track: Track<State>, builder: ActionReducerMapBuilder<State>) => void,
) {
  return (builder: ActionReducerMapBuilder<State>): void => {
    const track: Track<State> = (action, busyFlag, given = {}) => {
      const phases = typeof given === "function" ? { done: given } : given;
      function enter(draft: Draft<State>, phase: "started" | "done" | Failure): void {
        const state = draft as Conventions;
        if (state.success !== undefined) state.success = phase === "done";
        if (typeof busyFlag !== "string") return;
        setBusy(state, busyFlag, phase === "started");
        if (phase === "done" || phases.keepsError) return;
        setError(state, busyFlag, phase === "started" ? null : phase);
      }
      builder
        .addCase(action.pending, (state, { meta }) => {
          enter(state, "started");
          if (meta.isNewSubject) phases.newSubject?.(state);
          phases.started?.(state, meta.arg);
        })
        .addCase(action.fulfilled, (state, { payload, meta }) => {
          enter(state, "done");
          phases.done?.(state, payload, meta.arg);
        })
        .addCase(action.rejected, (state, { payload = UNEXPLAINED, meta }) => {
          enter(state, payload);
          phases.failed?.(state, payload, meta.arg);
        });
    };
    builder.addCase(clearAuthState, () => initialState);
    declare(track, builder);
  };
}

/** `{ list: false, create: false }` for ("list", "create"). */
export function idleFlags<Name extends string>(...names: Name[]): Record<Name, boolean> {
  return Object.fromEntries(names.map((name) => [name, false])) as Record<Name, boolean>;
}
