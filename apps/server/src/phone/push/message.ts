/** What both push providers are given, and what they answer. */
import type { PushChannel, PushData } from "@quorvex/contracts/mobileLive";
import { codeOf } from "../../platform/log.ts";

/** A fixed text and ids: never an amount or a name. */
export interface PushMessage {
  title: string;
  body: string;
  data: PushData;
  important: boolean;
  /** On iOS, a later push with the same id replaces the earlier one. */
  collapseId: string;
  channel: PushChannel;
}

/** "invalid_token" is final: the token must be cleared. "failed" is retried. `error` is a short code. */
export type PushOutcome =
  | { result: "sent"; error?: undefined }
  | { result: "invalid_token" | "failed"; error: string };

export function failedWith(error: unknown): PushOutcome {
  // `fetch` keeps a network error's code in its cause.
  return {
    result: "failed",
    error: codeOf(error instanceof TypeError ? (error.cause ?? error) : error),
  };
}

/** Providers and the proxies before them don't always answer with JSON. */
export function parseAnswer<Answer>(text: string): Partial<Answer> {
  try {
    return (JSON.parse(text) as Partial<Answer> | null) ?? {};
  } catch {
    return {};
  }
}
