/**
 * What a write has come to. A bad line loses answers as well as requests, so a write without an answer may have
 * arrived. These rules serve every screen, through `useWrite`.
 */
import type { StepUpAction } from "@quorvex/contracts/api/mobile/auth";
import type { BodyOf, DataOf, Route } from "@quorvex/contracts/api/route";
import { randomUUID } from "expo-crypto";
import type { TextKey } from "../i18n/translate";
import { markAllOutdated } from "../lib/queryCache";
import { forgetKept, keep, peekKept } from "../session/keptWork";
import { getEpoch } from "../session/session";
import { expectSignOut, signOutReason, type SignOutReason } from "../session/signOutReason";
import { ApiError, type Asked, errorOf, isUnknown } from "./apiError";

/** How a write that got no answer can be asked whether it has arrived. */
export type IfLost<R extends Route> =
  /** It needn't be: the call only reads, or prepares what isn't used yet. */
  | "changesNothing"
  /** Sending it again changes nothing more. */
  | "sendAgain"
  /** The screen leads on: with the chat's Retry, or to a new sign-in, which tells whether a code was spent. */
  | "leftToScreen"
  /** The server knows the body's `clientId`: a repeat gets what the first send has stored. */
  | ("clientId" extends keyof BodyOf<R> ? "sendSameId" : never)
  /** The record tells: `ask` resolves with the answer that got lost, or null if nothing has arrived. */
  | { ask: () => Promise<DataOf<R> | null> }
  /** Nobody can tell: what the person should do. */
  | { advice: TextKey }
  /** It ends the session, which tells. The sign-in screen gives the reason. */
  | { signsOut: SignOutReason };

export type AnyIfLost =
  | "changesNothing"
  | "sendAgain"
  | "leftToScreen"
  | "sendSameId"
  | (Asked & { signsOut?: SignOutReason });

/** Sent once the person has entered the password and a code. */
export interface ConfirmedWrite<Data> {
  action: StepUpAction;
  send: (stepUpToken: string) => Promise<Data>;
  ask?: () => Promise<Data | null>;
  /** Somebody else can have done the same, so the record is always asked before the password. */
  isShared?: boolean;
}

const ASK_TIMEOUT_MS = 5_000;

/** Resolves null after a failure, or if it takes too long. */
async function soon<Result>(reading: Promise<Result>): Promise<Result | null> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeout = new Promise<null>((resolve) => {
    timer = setTimeout(() => resolve(null), ASK_TIMEOUT_MS);
  });
  const result = await Promise.race([reading.catch(() => null), timeout]);
  clearTimeout(timer);
  return result;
}

/**
 * Sends a write, and without an answer once more if that is safe. It may have arrived although it failed, or the
 * record may have changed before it. So everything on the screen is read again before the caller learns of the
 * failure.
 */
export async function write(
  send: () => Promise<unknown>,
  ifLost: AnyIfLost,
  mayRepeat: boolean,
): Promise<unknown> {
  const epoch = getEpoch();
  const { signsOut, ...asked } = typeof ifLost === "object" ? ifLost : {};
  let hasLostAnswer = false;
  async function tryOnce(): Promise<unknown> {
    try {
      const data = await send();
      if (signsOut) expectSignOut("expired");
      return data;
    } catch (error) {
      hasLostAnswer ||= isUnknown(error);
      if (signsOut) expectSignOut(hasLostAnswer ? signsOut : reasonBefore);
      throw error;
    }
  }
  const reasonBefore = signOutReason();
  // The live event of a deletion can come before the answer.
  if (signsOut === "deletion") expectSignOut(signsOut);
  try {
    return await tryOnce().catch((error: unknown) => {
      const isSafe = mayRepeat && (ifLost === "sendAgain" || ifLost === "sendSameId");
      if (!isSafe || errorOf(error).status !== undefined) throw error;
      return tryOnce();
    });
  } catch (error) {
    const failedAt = Date.now();
    if (epoch === getEpoch()) await soon(markAllOutdated());
    throw new ApiError({ ...errorOf(error), ...asked, isLost: hasLostAnswer, failedAt });
  }
}

/**
 * A form's write. It begins with the first press of Send, and ends when the server has accepted it or refused its very
 * first send, or when the form is emptied or discarded. Until then it keeps its id, also after a correction, so that it
 * counts once.
 */
export interface OpenWrite {
  clientId: string;
  isSending: boolean;
  /** The last failure, if some send got no answer. */
  lost?: unknown;
}

const keyOf = (formKey: string): string => `${formKey}:write`;

/** Undefined if nothing is under way, and nothing can have arrived unseen. */
export const openWrite = (formKey: string): OpenWrite | undefined =>
  peekKept(keyOf(formKey)) as OpenWrite | undefined;

export const endWrite = (formKey: string): void => forgetKept(keyOf(formKey));

export type End<Data> =
  | { end: "done"; data: Data }
  /** Refused or unknown: `errorText` says which. */
  | { end: "failed"; error: unknown }
  /** The form was emptied, discarded or left meanwhile, or the record has shown the write already. */
  | { end: "over"; answer?: { data: Data } };

export async function sendWrite<Data>(
  formKey: string,
  send: (clientId: string) => Promise<Data>,
): Promise<End<Data>> {
  const before = openWrite(formKey);
  const clientId = before?.clientId ?? randomUUID();
  const epoch = getEpoch();
  const isOver = (): boolean => openWrite(formKey)?.clientId !== clientId;
  keep(keyOf(formKey), { ...before, clientId, isSending: true }, epoch);
  try {
    const data = await send(clientId);
    if (isOver()) return { end: "over", answer: { data } };
    endWrite(formKey);
    return { end: "done", data };
  } catch (failure) {
    // A refusal of a repeat says nothing about the first send.
    const isLost = errorOf(failure).isLost || before?.lost !== undefined;
    const { ask } = errorOf(failure);
    const answer = isLost && ask && ((await soon(ask())) as Data | null);
    if (isOver()) return { end: "over", ...(answer && { answer: { data: answer } }) };
    if (answer) {
      endWrite(formKey);
      return { end: "done", data: answer };
    }
    const error = new ApiError({ ...errorOf(failure), isLost });
    if (isLost) keep(keyOf(formKey), { clientId, isSending: false, lost: error }, epoch);
    else endWrite(formKey);
    return { end: "failed", error };
  }
}

/** Before the password and a code are asked for again: the answer of an earlier try that has arrived, or null. */
export async function findArrived<Data>(
  formKey: string,
  { ask, isShared }: Pick<ConfirmedWrite<Data>, "ask" | "isShared">,
): Promise<Data | null> {
  if (!ask || !(isShared || openWrite(formKey)?.lost)) return null;
  const answer = await soon(ask());
  if (answer) endWrite(formKey);
  return answer;
}
