/** A letter's code is exchanged for a token that lasts ten minutes and one company. The code gets the next one. */
import { errorOf } from "../../api/apiError";
import { resolveInviteByCode } from "../../api/invites";

let opened: { code: string; routeToken: string; liveToken: string } | null = null;

/** Resolves with the token for the invitation's route. */
export async function openByCode(code: string): Promise<string> {
  const { exchangeToken, inviteRef } = await resolveInviteByCode(code);
  const token = exchangeToken || inviteRef;
  opened = { code, routeToken: token, liveToken: token };
  return token;
}

/** Makes a call with the route's token, or with a new one if that came from a code and has been spent. */
export async function withLiveToken<Result>(
  routeToken: string,
  send: (token: string) => Promise<Result>,
): Promise<Result> {
  const letter = opened?.routeToken === routeToken ? opened : null;
  try {
    return await send(letter?.liveToken ?? routeToken);
  } catch (error) {
    if (!letter || errorOf(error).status !== 404) throw error;
    letter.liveToken = (await resolveInviteByCode(letter.code)).exchangeToken;
    return send(letter.liveToken);
  }
}
