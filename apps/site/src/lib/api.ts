/** The calls that open a protected link. */
import { documentSiteApi } from "@quorvex/contracts/api/documentSite";
import type { DownloadFormat, UnlockMethod, ViewType } from "@quorvex/contracts/publicLink";
import type { VerifyResponse } from "../types/document.ts";
import { ask, post } from "./bridge.ts";
import { logVerifyAttempt } from "./logger.ts";
import type { ViewerContext } from "./viewer.ts";

/** A PDF may wait in the printer's queue and then take a minute to print. */
const DOWNLOAD_TIMEOUT_MS = 120_000;

/** Every successful call counts as one view of the link. */
export async function viewLink(
  token: string,
  type: ViewType,
  grant: string | undefined,
  context: ViewerContext,
): Promise<VerifyResponse> {
  const startedAt = performance.now();
  const { body } = await ask(documentSiteApi.view, { token, expectedType: type, grant }, context);
  const code = body.success ? undefined : (body.code ?? "SERVER_ERROR");
  logVerifyAttempt({ token, code, durationMs: performance.now() - startedAt, ip: context.ip });
  return body;
}

export async function unlockLink(
  token: string,
  type: ViewType,
  method: UnlockMethod,
  value: string,
  context: ViewerContext,
) {
  const request = { token, expectedType: type, method, value };
  return (await ask(documentSiteApi.unlock, request, context)).body;
}

/** Returns null when the main API isn't configured. Throws when it can't be reached. */
export function downloadLink(
  token: string,
  type: ViewType,
  grant: string | undefined,
  format: DownloadFormat,
  context: ViewerContext,
): Promise<Response | null> {
  const request = { token, expectedType: type, grant, format };
  return post(documentSiteApi.download, request, context, DOWNLOAD_TIMEOUT_MS);
}

/** The data of a P45 or a P60, for the print page. */
export async function renderP45(resourceId: string, renderGrant: string | undefined) {
  if (!renderGrant) return { success: false } as const;
  return (await ask(documentSiteApi.render, { resourceId, renderGrant }, {})).body;
}
