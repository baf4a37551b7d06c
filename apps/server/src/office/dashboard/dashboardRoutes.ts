/** `/dashboard`: the summary and each card on its own. */
import { dashboardApi } from "@quorvex/contracts/api/dashboard";
import type { Route } from "@quorvex/contracts/api/route";
import { z } from "zod";
import { ensureCompanyAccess } from "../../core/access/companyAccess.ts";
import { Refused, refused } from "../../platform/requests/refused.ts";
import { isRecordId } from "../../platform/database/recordId.ts";
import { featureRouter, type Responder, routeHandler } from "../../platform/requests/routes.ts";
import { parseCursor } from "../timeIdCursor.ts";
import { withScope } from "../viewer.ts";
import { activity } from "./activity.ts";
import { companyData, isPaydayKnown } from "./companyData.ts";
import { countFor, recentCompanies, statsFor } from "./companyStatus.ts";
import { hmrcDates } from "./hmrcDates.ts";
import { clampLimit } from "./limits.ts";
import { newsItem, newsList } from "./news.ts";
import { pendingPayrolls } from "./pendingPayrolls.ts";
import { currentPoll, POLL_NOT_FOUND, vote } from "./poll.ts";
import { getSummary } from "./summary.ts";

const BAD_CURSOR = { code: "DASH_BAD_CURSOR", tr: "Geçersiz imleç", en: "Invalid cursor" };
const BAD_CATEGORY = { code: "DASH_BAD_CATEGORY", tr: "Geçersiz kategori", en: "Invalid category" };
const BAD_VOTE = { code: "DASH_BAD_VOTE", tr: "Geçersiz oy", en: "Invalid vote" };
const NO_NEWS = { code: "NEWS_NOT_FOUND", tr: "Haber bulunamadı", en: "News item not found" };

/**
 * Checks only the form: a missing category passes, an empty or non-letter one is refused. A
 * well-formed word that is no known category also passes, and newsList then answers it with an
 * empty list instead of a 400.
 */
const categoryInput = z
  .string()
  .regex(/^[A-Za-z]{1,32}$/u)
  .optional();
/**
 * The checks run in order: 64 characters are counted before trimming, the minimum after it, so a
 * key of spaces alone is refused. Repeated keys are not caught here.
 */
const optionKeysInput = z.array(z.string().max(64).trim().min(1)).min(1).max(10);

export const dashboardRoutes = featureRouter("/dashboard");

/**
 * NoInfer makes the route alone decide R, so each responder is checked against its contract
 * instead of widening it.
 */
function serve<R extends Route>(route: R, action: string, respond: Responder<NoInfer<R>>): void {
  dashboardRoutes.serve(route, routeHandler<R>(`dashboardController ${action}`, respond));
}

serve(dashboardApi.overview, "getOverview", (req, res) =>
  withScope(req, res, async (scope) => {
    // Neither read needs the other, so they run side by side. If one fails, the whole request
    // fails and no half-filled overview is sent.
    const [companyStatus, recent] = await Promise.all([countFor(scope), recentCompanies(scope)]);
    return res.json({ success: true, data: { companyStatus, recentCompanies: recent } });
  }),
);

serve(dashboardApi.stats, "getStats", (req, res) =>
  withScope(req, res, async (scope) =>
    res.json({ success: true, data: { companyStatus: await statsFor(scope) } }),
  ),
);

serve(dashboardApi.summary, "getSummary", (req, res) =>
  withScope(req, res, async (scope) => res.json({ success: true, data: await getSummary(scope) })),
);

serve(dashboardApi.activity, "getActivity", (req, res) => {
  // Three outcomes are kept apart: undefined for no cursor, null for one that can't be parsed,
  // otherwise the parsed cursor.
  const before = req.query.before === undefined ? undefined : parseCursor(req.query.before);
  // The strict test matters: a loose one would also refuse the request without a cursor.
  if (before === null) return refused(400, BAD_CURSOR);
  const limit = clampLimit(req.query.limit, "activity");
  return withScope(req, res, async (scope) =>
    res.json({ success: true, data: await activity(scope, limit, before) }),
  );
});

serve(dashboardApi.pendingPayrolls, "getPendingPayrolls", (req, res) => {
  const limit = clampLimit(req.query.limit, "pendingPayrolls");
  return withScope(req, res, async (scope) =>
    res.json({ success: true, data: await pendingPayrolls(companyData(scope), limit) }),
  );
});

serve(dashboardApi.paydays, "getPaydays", async (req, res) => {
  // Access is decided for the company in the path, so withScope isn't used. The result may be a
  // refusal, which must be returned before _id is read.
  const company = await ensureCompanyAccess(req, req.params.companyId);
  if (company instanceof Refused) return company;
  // A filter on this one company keeps the pay groups of the viewer's other companies out of the
  // answer.
  const groups = await companyData({ companyFilter: { _id: company._id } }).payGroups();
  // Groups without a known payday are dropped. Two groups paid on the same day give that day
  // twice.
  const paydays = groups.filter(isPaydayKnown).map(({ dueDate }) => dueDate);
  return res.json({ success: true, data: { paydays: paydays.toSorted() } });
});

serve(dashboardApi.news, "getNews", (req, res) => {
  const category = categoryInput.safeParse(req.query.category);
  if (!category.success) return refused(400, BAD_CATEGORY);
  const limit = clampLimit(req.query.limit, "news");
  // The callback takes no scope: the news isn't narrowed to the viewer's companies.
  return withScope(req, res, async () =>
    res.json({ success: true, data: await newsList(limit, category.data) }),
  );
});

serve(dashboardApi.newsItem, "getNewsItem", (req, res) =>
  withScope(req, res, async () => {
    const item = await newsItem(req.params.id);
    // newsItem gives null for a malformed id as well as for an inactive, expired or not yet
    // published item, so these all get the same 404.
    return item ? res.json({ success: true, data: { item } }) : refused(404, NO_NEWS);
  }),
);

serve(dashboardApi.poll, "getPoll", (req, res) =>
  withScope(req, res, async (scope) => res.json({ success: true, data: await currentPoll(scope) })),
);

serve(dashboardApi.vote, "vote", (req, res) => {
  const { id } = req.params;
  // A malformed id gets the same answer as a poll that doesn't exist, and gets it before the body
  // is checked.
  if (!isRecordId(id)) return refused(POLL_NOT_FOUND.status, POLL_NOT_FOUND);
  const keys = optionKeysInput.safeParse(req.body.optionKeys);
  if (!keys.success) return refused(400, BAD_VOTE);
  return withScope(req, res, async (scope) => {
    const result = await vote(scope, id, keys.data);
    // A failed vote carries its own status and message, so it is passed on as the refusal
    // unchanged.
    return result.ok ? res.json({ success: true, data: result }) : refused(result.status, result);
  });
});

serve(dashboardApi.hmrcDates, "getHmrcDates", (req, res) =>
  withScope(req, res, async (scope) =>
    res.json({ success: true, data: await hmrcDates(companyData(scope)) }),
  ),
);
