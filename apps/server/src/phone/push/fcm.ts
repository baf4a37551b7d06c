/** Sends one push through Firebase Cloud Messaging (HTTP v1), with an access token of a service account. */
import { readFile } from "node:fs/promises";
import { importPKCS8, SignJWT } from "jose";
import { settings } from "../../platform/settings.ts";
import { failedWith, parseAnswer, type PushMessage, type PushOutcome } from "./message.ts";

const SCOPE = "https://www.googleapis.com/auth/firebase.messaging";
const TOKEN_URI = "https://oauth2.googleapis.com/token";
/**
 * 50 minutes, less than the hour that the signed assertion is valid for.
 */
const MAX_TOKEN_LIFE_S = 3_000;

interface ServiceAccount {
  client_email: string;
  private_key: string;
  token_uri: string;
}

interface FcmError {
  error: { status?: string; details?: { errorCode?: string }[] };
}

/**
 * Shared by all sends of the process. `exp` is in milliseconds, comparable with `Date.now()`.
 * Changed credentials take effect only once it has passed.
 */
let cached: { value: string; exp: number } | undefined;

async function post(url: string, body: string | URLSearchParams, headers?: Record<string, string>) {
  // The time limit covers reading the body as well. A timeout or network error rejects, while an
  // HTTP error status comes back as a normal answer.
  const response = await fetch(url, {
    method: "POST",
    headers,
    body,
    signal: AbortSignal.timeout(settings().PUSH_TIMEOUT_MS),
  });
  return { status: response.status, text: await response.text() };
}

/** The JWT bearer grant of RFC 7523. "" without credentials or when the grant is refused; that is never cached. */
async function accessToken(): Promise<string> {
  if (cached && Date.now() < cached.exp) return cached.value;
  const { FCM_SA_PATH, FCM_TOKEN_URI } = settings();
  // An unreadable file becomes "", which parses to an empty object, so the check below handles it
  // like a file without credentials.
  const account = parseAnswer<ServiceAccount>(await readFile(FCM_SA_PATH, "utf8").catch(() => ""));
  if (!account.client_email || !account.private_key) return "";
  // Used both as the assertion's audience and as the address it is posted to; the two have to
  // agree.
  const tokenUri = FCM_TOKEN_URI || account.token_uri || TOKEN_URI;
  const assertion = await new SignJWT({ scope: SCOPE })
    .setProtectedHeader({ alg: "RS256", typ: "JWT" })
    .setIssuer(account.client_email)
    .setAudience(tokenUri)
    .setIssuedAt()
    .setExpirationTime("1h")
    .sign(await importPKCS8(account.private_key, "RS256"));
  const { status, text } = await post(
    tokenUri,
    new URLSearchParams({ grant_type: "urn:ietf:params:oauth:grant-type:jwt-bearer", assertion }),
  );
  const grant = parseAnswer<{ access_token: string; expires_in: number }>(text);
  if (status >= 300 || !grant.access_token) return "";
  // A grant of 3599 seconds is kept for 3000 and one of 600 for 600. A missing, zero or
  // non-numeric lifetime counts as 3000.
  const lifeS = Math.min(MAX_TOKEN_LIFE_S, Number(grant.expires_in) || MAX_TOKEN_LIFE_S);
  cached = { value: grant.access_token, exp: Date.now() + lifeS * 1000 };
  return cached.value;
}

function endpoint(): string {
  const { FCM_ENDPOINT, FCM_PROJECT_ID } = settings();
  return (
    FCM_ENDPOINT ||
    `https://fcm.googleapis.com/v1/projects/${FCM_PROJECT_ID || "quorvex"}/messages:send`
  );
}

export function classify(status: number, body: string): PushOutcome {
  if (status === 200) return { result: "sent" };
  const { status: name, details } = parseAnswer<FcmError>(body).error ?? {};
  // The detailed code wins over the general status. A 404 with NOT_FOUND and the detail
  // UNREGISTERED gives "invalid_token" with the error "UNREGISTERED"; a 503 with an HTML body has
  // neither, and gives "failed" with "503".
  const code = details?.find(({ errorCode }) => errorCode)?.errorCode ?? name;
  const isDead = code === "UNREGISTERED" || name === "NOT_FOUND" || name === "INVALID_ARGUMENT";
  return { result: isDead ? "invalid_token" : "failed", error: code ?? String(status) };
}

/** Never rejects. */
export async function send(
  token: string,
  { title, body, data, important, channel }: PushMessage,
): Promise<PushOutcome> {
  // `important` sets the priority for both platforms. The collapse id isn't passed on here.
  const message = {
    token,
    notification: { title, body },
    data,
    android: { priority: important ? "high" : "normal", notification: { channel_id: channel } },
    apns: { headers: { "apns-priority": important ? "10" : "5" } },
  };
  // Getting the access token is inside too, so a private key that can't be imported or an
  // unreachable token address ends as a failed push.
  try {
    const bearer = await accessToken();
    // Spreading "" adds nothing, so without an access token the request simply has no
    // authorization header.
    const headers = {
      "content-type": "application/json",
      ...(bearer && { authorization: `Bearer ${bearer}` }),
    };
    const { status, text } = await post(endpoint(), JSON.stringify({ message }), headers);
    return classify(status, text);
  } catch (error) {
    return failedWith(error);
  }
}
