import type { NotificationView } from "@quorvex/contracts/api/notifications";
import type { NotificationCode } from "@quorvex/contracts/notificationCodes";
import type { Day } from "@quorvex/contracts/payPeriod";
import { startYearOf } from "../formats/taxYears.ts";
import { isAppPath } from "../shell/bridge.ts";

/** What the page that a notice leads to opens on, as the location's state. */
export interface NoticeState {
  payday?: Day | null;
  /** A label, such as "25-26". */
  taxYear?: string;
}

/** The start year of the tax year that the page was opened for, if somebody was led there. */
export function yearLedTo({ state }: { state: unknown }): number | null {
  const { taxYear } = (state ?? {}) as NoticeState;
  return taxYear ? startYearOf(taxYear) : null;
}

const OF_PAYMENTS: readonly string[] = [
  "payePaymentDue",
  "payePaymentDueQuarter",
] satisfies NotificationCode[];

/** Null if the notice leads to no page. */
export function noticeTarget({
  code,
  link,
  dueDate,
  params,
}: Pick<NotificationView, "code" | "link" | "dueDate" | "params">) {
  if (!link || !isAppPath(link)) return null;
  const { taxYear } = (params ?? {}) as { taxYear?: unknown };
  const state: NoticeState = {
    ...(code === "payrollRunDue" && { payday: dueDate }),
    ...(typeof taxYear === "string" && taxYear && { taxYear }),
  };
  // Stored notices have the company's page as their link.
  return { path: OF_PAYMENTS.includes(code) ? `${link}?tab=hmrc` : link, state };
}
