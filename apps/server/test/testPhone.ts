/** A phone that talks to the mobile API over HTTP, with its own install id, tokens and mailbox. */
import { randomUUID } from "node:crypto";
import type { StepUpAction, TokenTriple } from "@quorvex/contracts/api/mobile/auth";
import { currentStep, fromBase32, hotp } from "../src/phone/api/accounts/totpCodes.ts";
import { type Answer, type Call, callerAt } from "./httpCaller.ts";
import type { TestMail } from "./mail.ts";

export interface PhoneLogin {
  email: string;
  password: string;
}

/** The six digits in the text of a mail. */
export const MAILED_CODE = /(?:^|\s)(\d{6})(?:\s|$)/u;

export class TestPhone {
  installId: string = randomUUID();
  tokens?: TokenTriple;
  backupCodes: string[] = [];
  /** Sent with every request. */
  headers: Record<string, string> = {};
  readonly login: PhoneLogin;
  readonly #urls: readonly string[];
  readonly #mail: TestMail;
  #calls = 0;

  /** With several `urls`, the requests go to the instances in turn. */
  constructor({ urls, mail }: { urls: readonly string[]; mail: TestMail }, login: PhoneLogin) {
    this.#urls = urls;
    this.#mail = mail;
    this.login = login;
  }

  /** `request` is a method and a path below "/v1", such as "GET /me". */
  ask(request: string, body?: unknown, headers?: Call["headers"]): Promise<Answer> {
    const [method = "", path = ""] = request.split(" ");
    this.#calls += 1;
    const url = this.#urls[this.#calls % this.#urls.length];
    return callerAt(`${url}/v1`)(method, path, {
      body,
      token: this.tokens?.accessToken,
      headers: { ...this.headers, ...headers },
    });
  }

  /** The `data` of a request that must succeed. */
  async data<Data = Record<string, string>>(
    request: string,
    body?: unknown,
    headers?: Call["headers"],
  ): Promise<Data> {
    const answer = await this.ask(request, body, headers);
    if (answer.status !== 200)
      throw new Error(`${request}: ${answer.status} ${JSON.stringify(answer.body)}`);
    return (answer.body as { data: Data }).data;
  }

  /** The status and the code, such as "404 MOBILE_NOT_FOUND" or "200". */
  async outcome(request: string, body?: unknown, headers?: Call["headers"]): Promise<string> {
    const answer = await this.ask(request, body, headers);
    return `${answer.status} ${(answer.body as { code?: string }).code ?? ""}`.trim();
  }

  credentials(device: object = {}) {
    return { ...this.login, device: { installId: this.installId, platform: "ios", ...device } };
  }

  /** Waits for a new mail that matches, and returns the pattern's first group. */
  async mailed(pattern = MAILED_CODE, to = this.login.email): Promise<string> {
    for (;;) {
      const match = pattern.exec((await this.#mail.next(to)).text)?.[1];
      if (match) return match;
    }
  }

  /** Sends a request that answers with tokens, and keeps them. */
  async keepTokens(request: string, body: unknown): Promise<void> {
    const { tokens } = await this.data<{ tokens: TokenTriple }>(request, body);
    this.tokens = { ...this.tokens, ...tokens };
  }

  /** For an account without an authenticator. */
  async signIn(): Promise<this> {
    const step = await this.data<{ challengeId?: string; tokens?: TokenTriple }>(
      "POST /auth/login",
      this.credentials(),
    );
    this.tokens = step.tokens;
    if (step.challengeId) await this.enterDeviceCode(step.challengeId);
    return this;
  }

  async enterDeviceCode(challengeId: string | undefined): Promise<void> {
    await this.keepTokens("POST /auth/device/verify", { challengeId, code: await this.mailed() });
  }

  /** Returns the authenticator's secret. */
  async enableAuthenticator(): Promise<Buffer> {
    const { otpauthUrl = "" } = await this.data("POST /auth/totp/setup");
    const secret = fromBase32(new URL(otpauthUrl).searchParams.get("secret") ?? "");
    const enabled = await this.data<{ tokens: TokenTriple; backupCodes: string[] }>(
      "POST /auth/totp/enable",
      { code: hotp(secret, currentStep()) },
    );
    this.tokens = enabled.tokens;
    this.backupCodes = enabled.backupCodes;
    return secret;
  }

  /** The header for one sensitive request. With an authenticator it spends a backup code. */
  async stepUp(action: StepUpAction): Promise<Record<string, string>> {
    const { challengeId, method } = await this.data("POST /auth/step-up/start", { action });
    const code = method === "totp" ? this.backupCodes.pop() : await this.mailed();
    const { stepUpToken = "" } = await this.data("POST /auth/step-up/verify", {
      challengeId,
      code,
      password: this.login.password,
    });
    return { "x-step-up": stepUpToken };
  }
}
