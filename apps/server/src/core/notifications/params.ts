/** The values that an item's text is filled with, cut down to what is fit to store. */
import type { NotificationParam, NotificationParams } from "@quorvex/contracts/notification";

const LONGEST = 2_048;
const LONGEST_TEXT = 200;
const LONGEST_LIST = 30;
const LONGEST_LISTED_TEXT = 80;
const NAME = /^[A-Za-z]\w{0,40}$/u;

function cleanList(list: readonly unknown[]): (string | number)[] {
  return list
    .filter((item) => typeof item === "string" || typeof item === "number")
    .slice(0, LONGEST_LIST)
    .map((item) => (typeof item === "string" ? item.slice(0, LONGEST_LISTED_TEXT) : item));
}

function cleanParam(value: unknown): NotificationParam | undefined {
  if (value === null || typeof value === "number" || typeof value === "boolean") return value;
  if (typeof value === "string") return value.slice(0, LONGEST_TEXT);
  return Array.isArray(value) ? cleanList(value) : undefined;
}

/** Values that a text can't show are left out; too many of them, and it is filled with none. */
export function cleanParams(params: unknown): NotificationParams {
  if (typeof params !== "object" || params === null || Array.isArray(params)) return {};
  const clean: NotificationParams = {};
  for (const [name, value] of Object.entries(params)) {
    const kept = NAME.test(name) ? cleanParam(value) : undefined;
    if (kept !== undefined) clean[name] = kept;
  }
  return JSON.stringify(clean).length > LONGEST ? {} : clean;
}
