/** The app's one way to the mobile API. It renews an expired access token, and ends a session that is over. */
import type { BodyOf, DataOf, ParamsOf, QueryOf, Route } from "@quorvex/contracts/api/route";
import { markAllOutdated } from "../lib/queryCache";
import { endSession } from "../session/endSession";
import { getAccessToken, getEpoch } from "../session/session";
import { ApiError, ERR, errorOf } from "./apiError";
import { authEvents } from "./authEvents";
import { refreshAccessToken } from "./refresh";
import { type ApiRequest, send } from "./transport";

type Input<R extends Route> = ([keyof ParamsOf<R>] extends [never]
  ? unknown
  : { params: ParamsOf<R> }) &
  (QueryOf<R> extends undefined ? unknown : { query: QueryOf<R> }) &
  (BodyOf<R> extends undefined ? unknown : { body: BodyOf<R> });

interface CallOptions {
  stepUpToken?: string;
  /** A 401 means wrong credentials: no refresh and no sign-out. */
  isPublic?: boolean;
  /** Set for the call that `replacingTokens` wraps, which must not wait for itself. */
  replacesTokens?: boolean;
  /** A POST that reads. */
  changesNothing?: boolean;
  /** The server recognises a second send and gives the first one's result. Without an answer, it is sent again. */
  isRepeatable?: boolean;
}

type Call = ApiRequest & CallOptions;

let tokenReplacement: Promise<unknown> = Promise.resolve();

/**
 * Wraps a call that revokes the current tokens and stores new ones, such as a password change. Until it has
 * finished, other calls don't act on a 401.
 */
export function replacingTokens<Result>(work: Promise<Result>): Promise<Result> {
  tokenReplacement = Promise.allSettled([work]);
  return work;
}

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
    if (!request.replacesTokens) await tokenReplacement;

    const canRefresh = isSameSession() && !hasNewerToken() && !hasRefreshed;
    const isRenewed = canRefresh && (await renewSession(error));
    if (!isSameSession()) throw error;
    if (isRenewed || hasNewerToken()) return attempt(request, epoch, hasRefreshed || isRenewed);
    await hardSignOut();
    throw error;
  }
}

/** How long a failed write waits for the screen to be read again. */
const READ_AGAIN_TIMEOUT_MS = 5_000;

/**
 * A write that failed may have arrived all the same, or the record may have changed before it. So everything on the
 * screen is read again before the caller learns of the failure, and offers the step again.
 */
async function readScreenAgain(): Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeout = new Promise((resolve) => {
    timer = setTimeout(resolve, READ_AGAIN_TIMEOUT_MS);
  });
  await Promise.race([markAllOutdated(), timeout]);
  clearTimeout(timer);
}

async function write(request: Call): Promise<unknown> {
  const epoch = getEpoch();
  const tryOnce = () => attempt(request, epoch, false);
  try {
    return await tryOnce().catch((error: unknown) => {
      if (!request.isRepeatable || errorOf(error).status !== undefined) throw error;
      return tryOnce();
    });
  } catch (error) {
    if (epoch === getEpoch()) await readScreenAgain();
    throw error;
  }
}

/** Resolves with the `data` of the response, and rejects with an error for `errorOf` and `errorText`. */
export function call<R extends Route>(route: R, input: Input<R> & CallOptions): Promise<DataOf<R>> {
  const request = { route, ...input };
  const isRead = route.method === "GET" || input.changesNothing;
  const answer = isRead ? attempt(request, getEpoch(), false) : write(request);
  return answer as Promise<DataOf<R>>;
}

/** For a removal. What is gone counts as removed: the answer to an earlier try may have been lost. */
export async function unlessGone(removal: Promise<unknown>): Promise<void> {
  try {
    await removal;
  } catch (error) {
    if (errorOf(error).status !== 404) throw error;
  }
}
