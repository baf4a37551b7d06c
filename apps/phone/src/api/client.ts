/** The app's one way to the mobile API. It renews an expired access token, and ends a session that is over. */
import type { StepUpAction } from "@quorvex/contracts/api/mobile/auth";
import type { BodyOf, DataOf, ParamsOf, QueryOf, Route } from "@quorvex/contracts/api/route";
import { endSession } from "../session/endSession";
import { getAccessToken, getEpoch } from "../session/session";
import { expectSignOut } from "../session/signOutReason";
import { ApiError, ERR, errorOf } from "./apiError";
import { authEvents } from "./authEvents";
import { refreshAccessToken } from "./refresh";
import { type ApiRequest, send } from "./transport";
import { type AnyIfLost, type ConfirmedWrite, type IfLost, write } from "./writes";

type Input<R extends Route> = ([keyof ParamsOf<R>] extends [never]
  ? unknown
  : { params: ParamsOf<R> }) &
  (QueryOf<R> extends undefined ? unknown : { query: QueryOf<R> }) &
  (BodyOf<R> extends undefined ? unknown : { body: BodyOf<R> });

interface CallOptions<Data> {
  stepUpToken?: string;
  /** A 401 means wrong credentials: no refresh and no sign-out. */
  isPublic?: boolean;
  /**
   * For a call that revokes the current tokens, such as a password change: stores the new ones. Until that is done,
   * other calls don't act on a 401.
   */
  storeTokens?: (data: Data) => Promise<unknown>;
}

/** Whatever isn't a GET says how it can be asked whether it has arrived. */
type Asked<R extends Route> = R["method"] extends "GET" ? unknown : { ifLost: IfLost<R> };

export type CallInput<R extends Route> = Input<R> & CallOptions<DataOf<R>> & Asked<R>;

type Call = ApiRequest & CallOptions<unknown> & { ifLost?: AnyIfLost };

let tokenReplacement: Promise<unknown> = Promise.resolve();

async function hardSignOut(): Promise<void> {
  await endSession();
  authEvents.emit("signedOut");
}

/** A refused step-up token is a 401 too, but says nothing about the session. */
function refusesSession(error: unknown): boolean {
  const { status, code } = errorOf(error);
  return status === 401 && !code?.startsWith("MOBILE_STEPUP_");
}

/** Resolves false if the session is over, and rejects if that is unknown (no network, a 5xx). */
async function renewSession(error: unknown): Promise<boolean> {
  if (errorOf(error).code === ERR.SESSION_REVOKED) return false;
  try {
    await refreshAccessToken();
    expectSignOut("expired");
    return true;
  } catch (refreshError) {
    const { status } = errorOf(refreshError);
    if (status === 401 || status === 403) return false;
    const sessionUnknown = status ? "server_error" : "no_response";
    throw new ApiError({ ...errorOf(error), sessionUnknown });
  }
}

async function attempt(request: Call, epoch: number, hasRefreshed: boolean): Promise<unknown> {
  const accessToken = getAccessToken();
  const isSameSession = (): boolean => getEpoch() === epoch;
  const hasNewerToken = (): boolean => getAccessToken() !== accessToken;
  try {
    return await send({ ...request, accessToken });
  } catch (error) {
    const { status, code } = errorOf(error);
    if (status === 426) authEvents.emit("updateRequired");
    if (code === "MOBILE_MFA_REQUIRED") authEvents.emit("mfaRequired");
    if (request.isPublic || !refusesSession(error)) throw error;
    if (!request.storeTokens) await tokenReplacement;

    const canRefresh = isSameSession() && !hasNewerToken() && !hasRefreshed;
    const isRenewed = canRefresh && (await renewSession(error));
    if (!isSameSession()) throw error;
    if (isRenewed || hasNewerToken()) return attempt(request, epoch, hasRefreshed || isRenewed);
    await hardSignOut();
    throw error;
  }
}

async function sendRequest(request: Call, epoch: number): Promise<unknown> {
  const answer = attempt(request, epoch, false);
  if (!request.storeTokens) return answer;
  const stored = answer.then(request.storeTokens);
  tokenReplacement = Promise.allSettled([stored]);
  await stored;
  return answer;
}

/** Resolves with the `data` of the response, and rejects with an error for `errorOf` and `errorText`. */
export function call<R extends Route>(route: R, input: CallInput<R>): Promise<DataOf<R>> {
  const request = { route, ...input } as Call;
  const epoch = getEpoch();
  const tryOnce = () => sendRequest(request, epoch);
  const { ifLost = "changesNothing", stepUpToken } = request;
  const answer = ifLost === "changesNothing" ? tryOnce() : write(tryOnce, ifLost, !stepUpToken);
  return answer as Promise<DataOf<R>>;
}

/** A write that needs the password and a code first. */
export function confirmed<R extends Route>(
  action: StepUpAction,
  route: R,
  input: CallInput<R>,
): ConfirmedWrite<DataOf<R>> {
  const { ifLost } = input as unknown as { ifLost: IfLost<R> };
  return {
    action,
    send: (stepUpToken) => call(route, { ...input, stepUpToken }),
    ask: typeof ifLost === "object" && "ask" in ifLost ? ifLost.ask : undefined,
  };
}

/** For a removal. What is gone counts as removed: the answer to an earlier try may have been lost. */
export async function unlessGone(removal: Promise<unknown>): Promise<void> {
  try {
    await removal;
  } catch (error) {
    if (errorOf(error).status !== 404) throw error;
  }
}
