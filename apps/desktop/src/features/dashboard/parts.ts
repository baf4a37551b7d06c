/** Splits the summary among the cards. A card that gets no data reads its own route. */
import type {
  ActivityItem,
  ActivityPage,
  DashboardParts,
  DashboardSummary,
} from "@quorvex/contracts/api/dashboard";

export const ACTIVITY_MAX = 200;

const listOf = <Item>(value: Item[] | undefined): Item[] => (Array.isArray(value) ? value : []);

export function partsOf(answer: Partial<DashboardSummary>) {
  const { companyStatus, activity } = answer;
  return {
    failed: new Set(listOf(answer.failedParts)),
    companyStatus: typeof companyStatus?.active === "number" ? companyStatus : null,
    activity: { items: listOf(activity?.items), nextCursor: activity?.nextCursor ?? null },
    pendingPayrolls: {
      items: listOf(answer.pendingPayrolls?.items),
      moreSoon: answer.pendingPayrolls?.moreSoon,
      unsent: answer.pendingPayrolls?.unsent,
    },
    news: listOf(answer.news?.items),
    poll: answer.poll?.poll ?? null,
    hmrcDates: listOf(answer.hmrcDates?.items),
    lacksStaff: answer.lacksStaff === true,
  };
}

type Parts = ReturnType<typeof partsOf>;

export function propsOf(parts?: Parts) {
  const given = <Name extends keyof DashboardParts>(name: Name) =>
    parts && !parts.failed.has(name) ? parts[name] : undefined;
  return {
    cards: { companyStatus: given("companyStatus") ?? undefined },
    activity: { ...given("activity") },
    pending: { ...given("pendingPayrolls") },
    side: { news: given("news"), poll: given("poll"), hmrcDates: given("hmrcDates") },
  };
}

/** A new account's log already holds its welcome mails. */
export function isNewOffice({ items, nextCursor }: Partial<ActivityPage>): boolean {
  return !nextCursor && items?.every(({ category }) => category === "Emails") === true;
}

export interface Flow {
  items: ActivityItem[];
  cursor: ActivityPage["nextCursor"];
}

const newestFirst = (a: ActivityItem, b: ActivityItem) =>
  Date.parse(b.createdAt) - Date.parse(a.createdAt) || b.id.localeCompare(a.id);

/** After a cut the cursor would skip the dropped rows, so no older page is offered. */
export function cutFlow(items: ActivityItem[], cursor: Flow["cursor"], max = ACTIVITY_MAX): Flow {
  return {
    items: items.toSorted(newestFirst).slice(0, max),
    cursor: items.length > max ? null : cursor,
  };
}

/** Merges a re-read first page into the rows shown. A page that doesn't overlap them replaces them. */
export function mergeActivity(
  previous: readonly ActivityItem[],
  page: ActivityPage,
  { cursor = null, max = ACTIVITY_MAX }: { cursor?: Flow["cursor"]; max?: number } = {},
): Flow {
  const fresh = page.items.filter(({ id }) => id);
  const list = previous.filter(({ id }) => id);
  if (fresh.length === 0) return { items: list, cursor };
  const freshIds = new Set(fresh.map(({ id }) => id));
  const tail = list.filter(({ id }) => !freshIds.has(id));
  return tail.length === list.length
    ? cutFlow(fresh, page.nextCursor, max)
    : cutFlow([...fresh, ...tail], cursor, max);
}
