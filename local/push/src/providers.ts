/** Simulates the responses of APNs and FCM. A device token that begins with "dead" is unregistered. */
import { randomUUID } from "node:crypto";
import type { IncomingHttpHeaders } from "node:http";
import { jwtVerify } from "jose";
import { APPLE, CLIENT_EMAIL, type PublicKeys } from "./credentials.ts";

export interface Push {
  provider: "apns" | "fcm";
  token: string;
  title: string;
  body: string;
  data: Record<string, unknown>;
  /** The provider's own form: APNs's headers and `aps`, or FCM's `android` and `apns`. */
  details: object;
  at: string;
}

/**
 * A request whose body has already been read, so that the providers needn't know whether it came
 * by HTTP/1 or HTTP/2.
 */
export interface Received {
  url: string;
  headers: IncomingHttpHeaders;
  body: string;
}

export type Reply = [status: number, body?: object];

type Text = Pick<Push, "title" | "body">;

/**
 * A missing header gives an empty string, which fails both as a JWT and as an access token.
 */
const bearerOf = ({ headers }: Received): string =>
  headers.authorization?.replace(/^bearer /iu, "") ?? "";
/**
 * Turns a rejection into false, so that a bad token gets the provider's own error and not the
 * general 400 that `respond` gives for exceptions.
 */
const succeeds = (check: Promise<unknown>): Promise<boolean> =>
  check.then(
    () => true,
    () => false,
  );
/**
 * Without an `errorCode`, JSON leaves the undefined field out and `details` is sent as [{}].
 */
const fcmError = (code: number, status: string, errorCode?: string): Reply => [
  code,
  { error: { code, status, details: [{ errorCode }] } },
];

export class Providers {
  /** Oldest first. */
  readonly pushes: Push[] = [];
  /** Device tokens for which the provider answers 503. */
  readonly unavailable = new Set<string>();
  /**
   * Filled by `grant` and checked by `fcm`. Removing a token makes the next push that uses it fail
   * with 401, as an expired one would.
   */
  readonly accessTokens = new Set<string>();
  readonly #keys: PublicKeys;

  constructor(keys: PublicKeys) {
    this.#keys = keys;
  }

  /**
   * Checks the path, then the provider token, then the device token, and reads the body last. A
   * refused push is therefore never recorded.
   */
  async apns(request: Received): Promise<Reply> {
    // "/3/device/abc" gives "abc"; a further slash or a query makes the path fail.
    const segment = /^\/3\/device\/([^/?]+)$/u.exec(request.url)?.[1];
    if (!segment) return [404, { reason: "BadPath" }];
    // `maxTokenAge` also makes jose demand an issue time in the token, which may be at most an
    // hour old.
    const expected = { algorithms: ["ES256"], issuer: APPLE.teamId, maxTokenAge: "1h" };
    if (!(await succeeds(jwtVerify(bearerOf(request), this.#keys.apns, expected))))
      return [403, { reason: "InvalidProviderToken" }];
    const token = decodeURIComponent(segment);
    if (token.startsWith("dead")) return [410, { reason: "Unregistered" }];
    if (this.unavailable.has(token)) return [503, { reason: "ServiceUnavailable" }];
    // The app's own fields lie beside `aps`: {"aps": {...}, "loan": 7} leaves {"loan": 7} as
    // `data`.
    const { aps, ...data } = JSON.parse(request.body) as { aps: { alert: Text } };
    const headers = Object.fromEntries(
      Object.entries(request.headers).filter(([name]) => name.startsWith("apns-")),
    );
    return this.#accept({
      provider: "apns",
      token,
      ...aps.alert,
      data,
      details: { ...headers, aps },
    });
  }

  /** The JWT bearer grant of RFC 7523. */
  async grant({ headers, url, body }: Received): Promise<Reply> {
    const form = new URLSearchParams(body);
    const expected = {
      algorithms: ["RS256"],
      issuer: CLIENT_EMAIL,
      audience: `http://${headers.host}${url}`,
    };
    const isSigned = await succeeds(
      jwtVerify(form.get("assertion") ?? "", this.#keys.fcm, expected),
    );
    if (!isSigned || form.get("grant_type") !== "urn:ietf:params:oauth:grant-type:jwt-bearer")
      return [400, { error: "invalid_grant" }];
    const accessToken = randomUUID();
    this.accessTokens.add(accessToken);
    return [200, { access_token: accessToken, token_type: "Bearer", expires_in: 3_599 }];
  }

  /**
   * Needs an access token from `grant`, so a worker must call that first. It has nothing to wait
   * for and returns its reply directly, which `respond` accepts as well.
   */
  fcm(request: Received): Reply {
    if (!this.accessTokens.has(bearerOf(request))) return fcmError(401, "UNAUTHENTICATED");
    const { message } = JSON.parse(request.body) as {
      message: { token: string; notification: Text; data: Push["data"] };
    };
    // Whatever else the message holds, such as options for one platform, ends up in `details`.
    const { token, notification, data, ...details } = message;
    if (token.startsWith("dead")) return fcmError(404, "NOT_FOUND", "UNREGISTERED");
    if (this.unavailable.has(token)) return fcmError(503, "UNAVAILABLE");
    return this.#accept({ provider: "fcm", token, ...notification, data, details });
  }

  /**
   * Both providers record through here, so the time is that of acceptance and the list stays in
   * order of arrival.
   */
  #accept(push: Omit<Push, "at">): Reply {
    this.pushes.push({ ...push, at: new Date().toISOString() });
    return [200, {}];
  }
}
