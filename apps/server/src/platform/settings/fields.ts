/** The kinds of environment variable, as zod schemas. */
import { z } from "zod";

/** Any text; empty when the variable isn't set. */
export const optional = z.string().default("");

/** An http or https URL; empty when the variable isn't set. */
export const address = z.union([z.literal(""), z.url({ protocol: /^https?$/u })]).default("");

/** A positive integer. */
export const count = (byDefault: number) => z.coerce.number().int().positive().default(byDefault);

/** A positive integer that defaults to its maximum. */
export const atMost = (max: number) => z.coerce.number().int().positive().max(max).default(max);

/** Lenient: an invalid value or 0 falls back to the default; a value below the minimum is clamped. */
export const atLeast = (min: number, byDefault: number) =>
  optional.transform((text) => Math.max(Number.parseInt(text, 10) || byDefault, min));

/** Lenient: anything but a positive number (fractions allowed) falls back to the default. */
export const aboveZero = (byDefault: number) =>
  optional.transform((text) => {
    const value = Number(text);
    return Number.isFinite(value) && value > 0 ? value : byDefault;
  });
