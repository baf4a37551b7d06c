/** Sends one push through the Apple Push Notification service, over HTTP/2 with a provider token. */
import { once } from "node:events";
import { readFile } from "node:fs/promises";
import {
  type ClientHttp2Session,
  connect,
  type IncomingHttpStatusHeader,
  type OutgoingHttpHeaders,
} from "node:http2";
import { text } from "node:stream/consumers";
import { importPKCS8, SignJWT } from "jose";
import { settings } from "../../platform/settings.ts";
import { within } from "../../platform/limits/timeLimit.ts";
import { failedWith, parseAnswer, type PushMessage, type PushOutcome } from "./message.ts";

/** Apple accepts a provider token for an hour, and refuses one that is renewed too often. */
const TOKEN_LIFE_MS = 50 * 60_000;
/**
 * Apple sets this limit on a collapse id; `headersFor` cuts a longer one.
 */
const MAX_COLLAPSE_ID = 64;
/**
 * With these reasons the token itself is of no use for this app, so sending again can't help.
 */
const DEAD_TOKEN = new Set(["BadDeviceToken", "Unregistered", "DeviceTokenNotForTopic"]);

/**
 * Shared by all pushes of this process, and set only after a token has been signed, so a failure
 * leaves the earlier value.
 */
let cached: { token: string; at: number } | undefined;

/** "" without credentials: the request then goes without them, and Apple refuses it. */
async function apnsJwt(): Promise<string> {
  const { APNS_KEY_PATH: keyPath, APNS_KEY_ID: kid, APNS_TEAM_ID: teamId } = settings();
  if (!keyPath || !kid || !teamId) return "";
  if (cached && Date.now() - cached.at < TOKEN_LIFE_MS) return cached.token;
  // The key file is read again at each renewal, so a replaced file is picked up within the token's
  // life without a restart.
  const key = await importPKCS8(await readFile(keyPath, "utf8"), "ES256");
  const token = await new SignJWT()
    .setProtectedHeader({ alg: "ES256", kid })
    .setIssuer(teamId)
    .setIssuedAt()
    .sign(key);
  cached = { token, at: Date.now() };
  return token;
}

/**
 * Any `APNS_ENV` except "production", in whatever case, leads to the sandbox. An empty host or
 * scheme counts as not set.
 */
function endpoint(): string {
  const { APNS_HOST, APNS_SCHEME, APNS_ENV } = settings();
  const apple =
    APNS_ENV.toLowerCase() === "production" ? "api.push.apple.com" : "api.sandbox.push.apple.com";
  return `${APNS_SCHEME || "https"}://${APNS_HOST || apple}`;
}

/**
 * Status 410 means a dead token whatever the reason says. Otherwise the reason decides: 400 with
 * "BadDeviceToken" gives `invalid_token`, while 500 without a reason gives `failed` with the error
 * "500".
 */
export function classify(status: number, body: string): PushOutcome {
  if (status === 200) return { result: "sent" };
  const { reason = "" } = parseAnswer<{ reason: string }>(body);
  return {
    result: status === 410 || DEAD_TOKEN.has(reason) ? "invalid_token" : "failed",
    error: reason || String(status),
  };
}

async function headersFor(
  deviceToken: string,
  { important, collapseId }: PushMessage,
): Promise<OutgoingHttpHeaders> {
  const jwt = await apnsJwt();
  return {
    ":method": "POST",
    // The token is any text that a phone sent: it must not choose another path.
    ":path": `/3/device/${encodeURIComponent(deviceToken).replaceAll(".", "%2E")}`,
    "apns-topic": settings().APNS_TOPIC,
    "apns-push-type": "alert",
    "apns-priority": important ? "10" : "5",
    "apns-collapse-id": collapseId.slice(0, MAX_COLLAPSE_ID),
    "content-type": "application/json",
    ...(jwt && { authorization: `bearer ${jwt}` }),
  };
}

async function exchange(
  session: ClientHttp2Session,
  headers: OutgoingHttpHeaders,
  { title, body, data, important }: PushMessage,
): Promise<PushOutcome> {
  const aps = {
    alert: { title, body },
    "mutable-content": 0,
    ...(important && { sound: "default" }),
  };
  // The fields of `data` stand beside `aps` at the top level of the payload, which is where Apple
  // leaves room for an app's own values.
  const request = session.request(headers).end(JSON.stringify({ aps, ...data }));
  // `once` rejects if the request fails before it is answered, and `send` turns that into an
  // outcome.
  const [response] = (await once(request, "response")) as [IncomingHttpStatusHeader];
  return classify(response[":status"] ?? 0, await text(request));
}

/** Never rejects. Each push has a connection of its own. */
export async function send(deviceToken: string, message: PushMessage): Promise<PushOutcome> {
  // Declared outside the `try` so that `finally` can reach it. It stays undefined if the headers
  // already failed.
  let session: ClientHttp2Session | undefined;
  try {
    const headers = await headersFor(deviceToken, message);
    session = connect(endpoint());
    // The listener is attached right after connecting, because an "error" event without one would
    // be thrown and could end the process. Waiting for "error" itself makes `once` resolve, so a
    // broken connection becomes an ordinary outcome.
    const broken = once(session, "error").then(([error]) => failedWith(error));
    // The time limit covers the connection and the whole answer, but not the signing of the token
    // above.
    return await within(
      settings().PUSH_TIMEOUT_MS,
      "apns",
      Promise.race([broken, exchange(session, headers, message)]),
    );
  } catch (error) {
    return failedWith(error);
  } finally {
    // This also ends a request that is still open after the time limit, so no connection outlives
    // its push.
    session?.destroy();
  }
}
