import { mobileAuthApi, type TokenTriple } from "@quorvex/contracts/api/mobile/auth";
import { getEpoch, setAccessToken } from "../session/session";
import { getInstallId, isMarkedSignedIn, refreshToken } from "../session/store";
import { ApiError } from "./apiError";
import { send } from "./transport";

let inFlight: Promise<string> | null = null;

async function refresh(): Promise<string> {
  const epoch = getEpoch();
  const sent = await refreshToken.read();
  // A restored backup brings the marker without the secrets. That session can never be renewed.
  if (!sent) throw new ApiError((await isMarkedSignedIn()) ? { status: 401 } : {});
  const { tokens } = await send<{ tokens?: Partial<TokenTriple> }>({
    route: mobileAuthApi.refresh,
    body: { refreshToken: sent, installId: await getInstallId() },
  });
  // Compare-and-set: a sign-out, or a call that stored newer tokens, wins over this response.
  const stored = (await refreshToken.get()) ?? sent;
  if (!tokens?.accessToken || stored !== sent || epoch !== getEpoch()) throw new ApiError();
  setAccessToken({ ...tokens, accessToken: tokens.accessToken });
  if (tokens.refreshToken) await refreshToken.set(tokens.refreshToken);
  return tokens.accessToken;
}

/** One refresh at a time: the server treats a refresh token that is sent twice as stolen. */
export function refreshAccessToken(): Promise<string> {
  inFlight ??= refresh().finally(() => {
    inFlight = null;
  });
  return inFlight;
}
