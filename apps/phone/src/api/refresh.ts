import { mobileAuthApi, type TokenTriple } from "@quorvex/contracts/api/mobile/auth";
import { getEpoch, setAccessToken } from "../session/session";
import { getInstallId, isMarkedSignedIn, refreshToken } from "../session/store";
import { ApiError } from "./apiError";
import { send } from "./transport";

let inFlight: Promise<string> | null = null;

async function refresh(): Promise<string> {
  const epoch = getEpoch();
  const renewal = await refreshToken.beginRenewal();
  // A restored backup brings the marker without the secrets. That session can never be renewed.
  if (!renewal) throw new ApiError((await isMarkedSignedIn()) ? { status: 401 } : {});
  const { tokens } = await send<{ tokens?: Partial<TokenTriple> }>({
    route: mobileAuthApi.refresh,
    body: { ...renewal, installId: await getInstallId() },
  });
  if (!tokens?.accessToken || !tokens.refreshToken || epoch !== getEpoch()) throw new ApiError();
  // A sign-out, or a call that stored newer tokens, wins over this response.
  const isCurrent = await refreshToken.endRenewal(renewal, tokens.refreshToken);
  if (!isCurrent || epoch !== getEpoch()) throw new ApiError();
  setAccessToken({ ...tokens, accessToken: tokens.accessToken });
  return tokens.accessToken;
}

/** One refresh at a time, which all calls share. */
export function refreshAccessToken(): Promise<string> {
  inFlight ??= refresh().finally(() => {
    inFlight = null;
  });
  return inFlight;
}
