/** Request rules that announcements, news and polls share. */
import { MAX_LINK_LENGTH, safeLink } from "@quorvex/rules/links/safeLink";
import { z } from "zod";
import { wholeNumber } from "../../platform/requests/paging.ts";
import { ApiError } from "../pipeline/ApiError.ts";

const DEFAULT_LIST_LENGTH = 50;
const MAX_LIST_LENGTH = 200;

export const listLimit = (query: { limit?: unknown }): number =>
  wholeNumber(query.limit, DEFAULT_LIST_LENGTH, MAX_LIST_LENGTH);

export function requiredText(label: string, max: number) {
  const message = `${label}: 1–${max} characters`;
  return z.string(message).trim().min(1, message).max(max, message);
}

export function optionalText(label: string, max: number) {
  const message = `${label}: at most ${max} characters`;
  return z.string(message).trim().max(max, message).nullish();
}

const ISO_DATE = z.union([z.iso.date(), z.iso.datetime({ offset: true, local: true })]);

/** Returns undefined if the field is absent, and null if it is sent empty. */
export const optionalDate = (label: string) =>
  z
    .custom<string | null>(
      (value) => !value || ISO_DATE.safeParse(value).success,
      `${label}: ISO date`,
    )
    .transform((text) => (text ? new Date(text) : null))
    .optional();

export const looseBoolean = (message: string) =>
  z.literal([true, false, 1, 0, "true", "false", "1", "0"], message).nullish();

export const linkField = z.string().max(MAX_LINK_LENGTH).nullish();

/**
 * Null for a blank address, and throws `refusal` for one that `rule` refuses. The rule runs twice,
 * because percent-encoding can make an address too long and the main API checks the stored form.
 */
export function checkedAddress(
  address: string | null | undefined,
  rule: (address: unknown) => string | null,
  refusal: { message: string; code: string },
): string | null {
  if (!address?.trim()) return null;
  const safe = rule(rule(address));
  if (!safe) throw ApiError.badRequest(refusal.message, refusal.code);
  return safe;
}

export const checkedLink = (link: string | null | undefined): string | null =>
  checkedAddress(link, safeLink, {
    message: "Link: an in-app path (/…) or an https:// address",
    code: "INVALID_LINK",
  });

export const invalidInput = (message: string) => ApiError.badRequest(message, "VALIDATION_ERROR");
export const invalidExpiry = (message: string) => ApiError.badRequest(message, "INVALID_EXPIRY");
