/** What the dashboard's cards say. A summary is undefined until its first answer. */
import type { LiveSummary } from "@quorvex/contracts/api/admin/live";
import type { SupportSummary } from "@quorvex/contracts/api/admin/support";
import type { TaxYearView } from "@quorvex/contracts/api/admin/taxYears";
import type { AdminTransferStats } from "@quorvex/contracts/companyTransferViews";
import { NONE } from "../../shared/formats.ts";

/**
 * Means that no answer has come yet, whereas NONE means that an answer came without a usable
 * figure.
 */
const WAITING = "…";

/**
 * Adds up the three kinds of user, but only if the source is both configured and ok. With nobody
 * online it gives 0, so a dash isn't mistaken for an empty system.
 */
export function onlineFigure(live: Omit<LiveSummary, "sockets" | "at"> | undefined) {
  if (!live) return { value: WAITING };
  return {
    value: live.configured && live.ok ? live.agents + live.employers + live.managers : NONE,
  };
}

export function ticketFigure(tickets: SupportSummary | undefined) {
  if (!tickets) return { value: WAITING };
  return {
    value: tickets.open,
    hint: `${tickets.unread} unread · ${tickets.awaiting} waiting for us`,
  };
}

/**
 * The value counts the open transfers, and the hint picks out those that need a decision or are
 * stuck.
 */
export function transferFigure(stats: AdminTransferStats | undefined) {
  if (!stats) return { value: WAITING };
  return { value: stats.open, hint: `${stats.adminQueue} need a decision · ${stats.stuck} stuck` };
}

/** The list comes with the newest year first. */
export function taxYearFigures(configs: Pick<TaxYearView, "taxYear" | "status">[] | undefined) {
  if (!configs) return { total: WAITING, active: WAITING, latest: WAITING };
  // filter keeps the order, so the first active entry is also the newest active year.
  const active = configs.filter(({ status }) => status === "active");
  return { total: configs.length, active: active.length, latest: active[0]?.taxYear ?? NONE };
}
