import type { EnteredHours } from "../payment/phoneHours.ts";
import { shortRange } from "../payment/shortRange.ts";
import type { T } from "../texts.ts";
import { EVERYWHERE, type Warnings } from "./warning.ts";

export function phoneHoursText({ hours, start, end }: EnteredHours, t: T): string {
  return t("phoneHours.unused", { hours, range: shortRange(start, end) });
}

export const phoneHoursWarnings = {
  phoneHours: {
    steps: EVERYWHERE,
    textOf: ({ unusedHours }, t) => unusedHours.map((entered) => phoneHoursText(entered, t)),
  },
} satisfies Warnings;
