/** An inbox item stores a code and parameters; its words come from the dictionary. */
import type { NotificationView } from "@quorvex/contracts/api/notifications";
import type { NotificationReason } from "@quorvex/contracts/notificationCodes";
import { payByDay } from "@quorvex/rules/calendar/bankHolidays";
import { toYmd, ukToday } from "@quorvex/rules/calendar/days";
import { formatDateTime, formatLongDate } from "../../shared/formats/dates.ts";
import { formatTaxYear } from "../../shared/formats/taxYears.ts";
import type { Translator } from "../../shared/i18n/translate.ts";
import { texts as requestTexts } from "../requests/texts.ts";
import type { en } from "./en.ts";

type T = Translator<typeof en>;
type Item = Pick<NotificationView, "code"> &
  Partial<Pick<NotificationView, "severity">> & { params?: object | null };

const DAY_PARAMS = new Set(["payDate", "due", "dueDate", "date"]);
/** Parameters that name a text of their own, with the group that holds it. */
const TEXT_GROUPS: Partial<Record<string, string>> = {
  reasons: "reasons",
  freq: "freq",
  type: "statTypes",
};

/** A text may name any of these, so a missing one must leave no placeholder behind. */
const EMPTY_PARAMS = Object.fromEntries(
  "company employee title errorText taxYear month taxMonth from to age taxCode category companyName memberEmail employeeName officeName author text subject"
    .split(" ")
    .map((name) => [name, ""]),
);

function paramText(name: string, value: unknown, t: T): string {
  if (Array.isArray(value)) return value.map((one) => paramText(name, one, t)).join(", ");
  if (typeof value !== "string" && typeof value !== "number") return "";
  const text = String(value);
  if (text === "") return "";
  if (DAY_PARAMS.has(name)) return formatLongDate(text, t.language);
  if (name === "at") return formatDateTime(text);
  if (name === "taxYear") return formatTaxYear(text);
  if (name === "kind") return requestTexts[t.language].find(`requests.kind.${text}`) ?? text;
  const group = TEXT_GROUPS[name];
  return group ? (t.find(`notifications.${group}.${text}`) ?? text) : text;
}

export function notificationParams({ params }: Item, t: T): Record<string, string> {
  const given = Object.entries(params ?? {}).map(([name, value]) => [
    name,
    paramText(name, value, t),
  ]);
  return { ...EMPTY_PARAMS, ...(Object.fromEntries(given) as Record<string, string>) };
}

/** A code that this version doesn't know gets a general title. */
export function itemText(item: Item, t: T, today = ukToday()) {
  const given = (item.params ?? {}) as { payDate?: unknown; due?: unknown; freq?: unknown };
  const payDate = toYmd(given.payDate) ?? toYmd(given.due) ?? today;
  const payBy = payByDay(payDate, today);
  const params: Record<string, string> = {
    ...notificationParams(item, t),
    payBy: formatLongDate(payBy, t.language),
  };
  const textIn = (group: string, name: string) =>
    t.find(`notifications.${group}.${item.code}.${name}`, params)?.trim();
  const reasons = item.params && "reasons" in item.params ? item.params.reasons : [];
  const hasReason = (reason: NotificationReason) =>
    Array.isArray(reasons) && reasons.includes(reason);
  // After a single payday the next one is a guess, and nothing is missed until the notice is more than information.
  const isMissed = payDate < today && item.severity !== "info";
  const part = (name: string) =>
    (params["officeName"] ? undefined : textIn("unnamedOffice", name)) ??
    (hasReason("noPayment") ? textIn("unpaidMonth", name) : undefined) ??
    (hasReason("noPaymentInfrequent") ? textIn("unpaidMonthInfrequent", name) : undefined) ??
    (isMissed ? textIn("missedPayday", name) : undefined) ??
    (given.freq === "MA" ? textIn("annualScheme", name) : undefined) ??
    (payBy < payDate ? textIn("closedBanks", name) : undefined) ??
    textIn("items", name);
  return {
    title: part("title") ?? t("notifications.unknown"),
    body: part("body") ?? "",
    company: params["company"] || params["companyName"] || "",
  };
}
