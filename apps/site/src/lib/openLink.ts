/** What the pages of protected links share. */
import type { ViewType } from "@quorvex/contracts/publicLink";
import type { Metadata } from "next";
import { redirect } from "next/navigation";
import type { VerifyResponse, VerifySuccessResponse } from "../types/document.ts";
import { viewLink } from "./api.ts";
import { unlockPathFor } from "./documentTypes.ts";
import { errorCodeToSlug } from "./errors.ts";
import { NO_ROBOTS } from "./metadata.ts";
import { getRequestTexts, getViewerContext, readGrant } from "./request.ts";

/** Asks the main API nothing, so a link preview names nobody and never counts as a view. */
export async function secureMetadata(): Promise<Metadata & { title: string }> {
  const { messages } = await getRequestTexts();
  return { title: messages.secureDocTitle, robots: NO_ROBOTS };
}

export async function viewAsVisitor(type: ViewType, token: string): Promise<VerifyResponse> {
  return viewLink(token, type, await readGrant(token), await getViewerContext());
}

export function redirectToError(code: string): never {
  redirect(`/error/${errorCodeToSlug(code)}`);
}

/** Returns the link's document, or redirects to the unlock page or an error page. */
export async function openLink(
  type: ViewType,
  token: string,
): Promise<VerifySuccessResponse["doc"]> {
  const answer = await viewAsVisitor(type, token);
  if (answer.success) return answer.doc;
  if (answer.code === "UNLOCK_REQUIRED") redirect(unlockPathFor(type, token));
  redirectToError(answer.code);
}
