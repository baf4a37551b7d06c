/** The four routes that the account pages call. A malformed request never reaches the main API. */
import {
  type AccountAnswer,
  forwardReset,
  forwardVerify,
  isAccountToken,
} from "./accountBridge.ts";
import { jsonResponse, readJsonBody } from "./http.ts";

const MAX_PASSWORD_LENGTH = 512;

/**
 * Has the same `success` and `code` fields as a forwarded answer.
 */
const refuse = (code: string): Response => jsonResponse(400, { success: false, code });
const passOn = ({ status, body }: AccountAnswer): Response => jsonResponse(status, body);

/**
 * Builds the handler for one action. The token is judged before the password, so a request in
 * which both are bad gets `RESET_TOKEN_INVALID`.
 */
export function passwordResetRoute(action: "check" | "reset") {
  return async (request: Request): Promise<Response> => {
    // Both values come from the request and may be of any type, hence the `typeof` tests before
    // use.
    const { token, newPassword } = await readJsonBody(request);
    if (!isAccountToken(token)) return refuse("RESET_TOKEN_INVALID");
    if (action === "check") return passOn(await forwardReset(action, { token }, request.headers));
    // Only a missing or empty password is refused here; "abc" goes on to the main API. At the
    // other end 512 characters pass and 513 don't.
    if (typeof newPassword !== "string" || !newPassword) return refuse("PASSWORD_TOO_SHORT");
    if (newPassword.length > MAX_PASSWORD_LENGTH) return refuse("PASSWORD_TOO_LONG");
    return passOn(await forwardReset(action, { token, newPassword }, request.headers));
  };
}

export function emailVerifyRoute(action: "check" | "verify") {
  return async (request: Request): Promise<Response> => {
    const { token } = await readJsonBody(request);
    if (!isAccountToken(token)) return refuse("EMAIL_VERIFY_TOKEN_INVALID");
    return passOn(await forwardVerify(token, request.headers, action));
  };
}
