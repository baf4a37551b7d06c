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

/**
 * Makes a call with the route's token, or with a new one if that came from a code and has been spent. An acceptance
 * whose answer was lost has spent the new one too: its repeat needs another, and then gets the answer.
 */
export async function withLiveToken<Result>(
  routeToken: string,
  send: (token: string) => Promise<Result>,
): Promise<Result> {
  const letter = opened?.routeToken === routeToken ? opened : null;
  if (!letter) return send(routeToken);
  const sendRenewed = async (): Promise<Result> => {
    letter.liveToken = (await resolveInviteByCode(letter.code)).exchangeToken;
    return send(letter.liveToken);
  };
  try {
    return await send(letter.liveToken);
  } catch (error) {
    if (errorOf(error).status !== 404) throw error;
  }
  try {
    return await sendRenewed();
  } catch (error) {
    const { status, isLost } = errorOf(error);
    if (status !== 404 || !isLost) throw error;
    return sendRenewed();
  }
}
