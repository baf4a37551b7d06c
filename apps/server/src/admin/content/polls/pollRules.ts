/** Validates a new poll. */
import {
  MAX_OPTIONS,
  MIN_OPTIONS,
  POLL_LIMITS as LIMITS,
} from "@quorvex/contracts/api/admin/polls";
import { DAY_MS } from "@quorvex/rules/reminders/londonTime";
import { z } from "zod";
import { ApiError } from "../../pipeline/ApiError.ts";
import {
  invalidExpiry,
  looseBoolean,
  optionalDate,
  optionalText,
  requiredText,
} from "../contentRules.ts";

const MAX_DAYS = 365;
/**
 * Limits only the keys made from labels; a key sent by the client is held to `LIMITS.key`.
 */
const MADE_KEY_LENGTH = 48;
const OPTION_COUNT = `Options: between ${MIN_OPTIONS} and ${MAX_OPTIONS}`;

const optionRules = z.object(
  { label: requiredText("Option", LIMITS.label), key: optionalText("Option key", LIMITS.key) },
  `Option: 1–${LIMITS.label} characters`,
);

export const createRules = z.object({
  question: requiredText("Question", LIMITS.question),
  options: z
    .array(optionRules, OPTION_COUNT)
    .min(MIN_OPTIONS, OPTION_COUNT)
    .max(MAX_OPTIONS, OPTION_COUNT),
  multi: looseBoolean("Single or multiple choice"),
  expiresAt: optionalDate("End date"),
});

export type Draft = z.output<typeof createRules>;

/** "Çok iyi" gives "cok-iyi". A label without Latin letters or digits is named after its position. */
export function keyFromLabel(label: string, index: number): string {
  // The order matters. NFKD splits "Ç" into "C" and a combining mark, which must go before the
  // next replacement would turn it into a hyphen. The cut comes after the trimming, so 47 letters
  // followed by " b" keep a hyphen as their 48th character.
  const key = label
    // The Turkish dotless i has no decomposition and would be lost.
    .replaceAll(/[ıİI]/gu, "i")
    .normalize("NFKD")
    .replaceAll(/[\u0300-\u036F]/gu, "")
    .toLowerCase()
    .replaceAll(/[^a-z\d]+/gu, "-")
    .replaceAll(/^-|-$/gu, "")
    .slice(0, MADE_KEY_LENGTH);
  return key || `opt${index + 1}`;
}

function keyedOptions(options: Draft["options"]) {
  const keys = new Set<string>();
  return options.map(({ label, key: given }, index) => {
    // An empty or absent key falls back to the label, so a given key can clash with a made one:
    // "Yes" makes "yes", and a second option with the key "yes" is refused.
    const key = given || keyFromLabel(label, index);
    if (keys.has(key)) {
      throw ApiError.badRequest(`Two options share the key "${key}"`, "DUPLICATE_OPTION");
    }
    keys.add(key);
    return { key, label };
  });
}

function checkedEnd(expiresAt: Date | null | undefined, now: Date): Date | null {
  // No date means a poll without an end, stored as null.
  if (!expiresAt) return null;
  // An end equal to `now` is refused, while one exactly 365 days ahead is still accepted.
  const aheadMs = expiresAt.getTime() - now.getTime();
  if (aheadMs <= 0) throw invalidExpiry("End date: in the future");
  if (aheadMs > MAX_DAYS * DAY_MS) throw invalidExpiry(`End date: within ${MAX_DAYS} days`);
  return expiresAt;
}

/** The fields to store. */
export function normalise({ question, options, multi, expiresAt }: Draft, now: Date) {
  // `multi` can be a boolean or a string here; anything but true and "true" is stored as false.
  return {
    question,
    options: keyedOptions(options),
    multi: multi === true || multi === "true",
    expiresAt: checkedEnd(expiresAt, now),
  };
}
