/*
 * Keeps the notification list, its unread count and its open-work counts, along with the
 * preferences and the drawer's state. Rows arrive by three ways: fetchInbox for the start of the
 * list, fetchNotifications for a filtered or older page, and inboxSynced for news. takePage and
 * merged bring them into one list without duplicates. The unread count is always taken from the
 * server and never worked out here. Both fetches fill the same list, so fetchInbox names
 * fetchNotifications as its target.
 */
import type {
  InboxCounts,
  InboxPage,
  InboxSync,
  NotificationPreferences,
  NotificationView,
  PreferenceChange,
} from "@quorvex/contracts/api/notifications";
import { createSlice, type PayloadAction } from "@reduxjs/toolkit";
import { notificationsAPI } from "../../api/services/inbox.ts";
import { asyncAction, readAction } from "../asyncAction.ts";
import { tracking } from "../dataSlice.ts";
import { dataOf, findById, withoutId } from "../lists.ts";

const LIST_FAILED = "slices.notifications.listFailed";
const SAVE_FAILED = "slices.notifications.saveFailed";

interface InboxQuery {
  /** `nextCursor`, for the next older page. */
  before?: string;
  companyId?: string;
  /**
   * True is sent as "1". False and undefined both leave the filter out, so false does not ask for
   * read notices only.
   */
  unread?: boolean;
  limit?: number;
}

export const fetchNotifications = readAction(
  "notifications/fetchNotifications",
  LIST_FAILED,
  ({ unread, ...query }: InboxQuery | undefined = {}) =>
    dataOf(notificationsAPI.list({ ...query, unread: unread ? "1" : undefined })),
);

/** An open deadline, or a problem at HMRC: what `counts` counts. */
export function isOpenWork({ channel, severity }: NotificationView): boolean {
  // Severity matters for the hmrc channels alone: a deadline notice of severity "info" still
  // counts, an hmrc one doesn't. The rule must agree with the server's counts.open, or fetchInbox
  // will stop too early or read pages for nothing.
  return channel.startsWith("deadline.") || (channel.startsWith("hmrc.") && severity !== "info");
}

const LARGEST_PAGE = 50;
/**
 * Includes the first page, so fetchInbox sends at most 10 requests, and at most 9 of them ask for
 * 50 older rows.
 */
const MOST_PAGES = 10;

/** The newest notices, and as many older ones as it takes to have all open work. */
export const fetchInbox = readAction(
  "notifications/fetchInbox",
  LIST_FAILED,
  async () => {
    let page = await dataOf(notificationsAPI.list({}));
    const items = [...page.items];
    // Reads page afresh at each call, so it compares with the counts of the latest answer.
    const isIncomplete = () => items.filter(isOpenWork).length < page.counts.open;
    // Starts at 1 for the page already read. If counts.open is 7 and the first page holds 4 open
    // items, an older page with 3 more ends the loop. It also ends when there is no cursor left.
    for (let pages = 1; pages < MOST_PAGES && page.nextCursor && isIncomplete(); pages += 1) {
      const older = { before: page.nextCursor, limit: LARGEST_PAGE };
      page = await dataOf(notificationsAPI.list(older));
      items.push(...page.items);
    }
    // The cursor comes from the last page read, so the next older page carries on below all the
    // rows gathered here.
    return { ...page, items };
  },
  () => ({ target: fetchNotifications.typePrefix }),
);
export const markNotificationRead = asyncAction(
  "notifications/markRead",
  SAVE_FAILED,
  async (id: string) => ({
    id,
    ...(await dataOf(notificationsAPI.read(id))),
  }),
);
export const dismissNotification = asyncAction(
  "notifications/dismiss",
  SAVE_FAILED,
  async (id: string) => {
    // Comes before the counts are read, so that they no longer include this notice. If it fails,
    // the whole action fails and the list isn't asked.
    const { unreadCount } = await dataOf(notificationsAPI.dismiss(id));
    // The answer has no counts. The notice is gone even if they can't be read.
    const counts = await dataOf(notificationsAPI.list({ limit: 1 })).then(
      (page) => page.counts,
      () => null,
    );
    return { id, unreadCount, counts };
  },
);
export const markAllNotificationsRead = asyncAction(
  "notifications/markAllRead",
  SAVE_FAILED,
  (limit: { before?: string } | undefined = {}) => dataOf(notificationsAPI.readAll(limit)),
);
export const fetchNotificationPrefs = readAction("notifications/fetchPrefs", LIST_FAILED, () =>
  dataOf(notificationsAPI.getPrefs()),
);
export const saveNotificationPrefs = asyncAction(
  "notifications/savePrefs",
  SAVE_FAILED,
  (change: PreferenceChange) => dataOf(notificationsAPI.savePrefs(change)),
);

const initialState = {
  /** Newest first. */
  items: [] as NotificationView[],
  /** The company that the loaded list is limited to. */
  filter: null as string | null,
  unreadCount: 0,
  counts: null as InboxCounts | null,
  nextCursor: null as string | null,
  loaded: false,
  loading: false,
  prefs: null as NotificationPreferences | null,
  drawerOpen: false,
};

function merged(present: NotificationView[], arrived: NotificationView[]): NotificationView[] {
  // A Map keeps the last value for a key, so an arrived row replaces the present one with the same
  // id.
  const byId = new Map([...present, ...arrived].map((item) => [item._id, item]));
  // Newest first, with ties settled by the higher id to keep the order stable. The dates are
  // compared as text.
  return [...byId.values()].toSorted(
    (a, b) => b.raisedAt.localeCompare(a.raisedAt) || b._id.localeCompare(a._id),
  );
}

function takePage(state: typeof initialState, page: InboxPage, query?: InboxQuery): void {
  // Only a query with a cursor adds to the list. Any other load starts it anew, which also drops
  // rows of an earlier company filter.
  state.items = query?.before ? merged(state.items, page.items) : page.items;
  state.filter = query?.companyId ?? null;
  state.unreadCount = page.unreadCount;
  state.counts = page.counts;
  state.nextCursor = page.nextCursor;
  state.loaded = true;
}

function takePrefs(state: typeof initialState, prefs: NotificationPreferences): void {
  state.prefs = prefs;
}

export const notificationsSlice = createSlice({
  name: "notifications",
  initialState,
  reducers: {
    setDrawerOpen(state, { payload }: PayloadAction<boolean>) {
      state.drawerOpen = payload;
    },
    /** The poller's news: the bell's count, and new rows for a list that is loaded. */
    inboxSynced(state, { payload }: PayloadAction<InboxSync>) {
      state.unreadCount = payload.unreadCount;
      state.counts = payload.counts;
      // Rows of other companies stay out of a filtered list, though the counts above still take in
      // the whole sync.
      const shown = payload.items.filter(
        ({ companyId }) => state.filter === null || companyId === state.filter,
      );
      // Before the first load the rows are left out, as a few new ones would not make a full list.
      // The cursor stays as it is, since it marks the old end of the list.
      if (state.loaded && shown.length > 0) state.items = merged(state.items, shown);
    },
  },
  extraReducers: tracking(initialState, (track) => {
    track(fetchNotifications, "loading", takePage);
    // Passes the page alone, so takePage sees no query: the list is replaced and the company
    // filter cleared.
    track(fetchInbox, "loading", (state, page) => takePage(state, page));
    track(markNotificationRead, null, (state, { id, unreadCount }) => {
      const item = findById(state.items, id);
      // The notice may be absent from the loaded rows; the unread count is still updated.
      if (item) item.read = true;
      state.unreadCount = unreadCount;
    });
    track(dismissNotification, null, (state, { id, unreadCount, counts }) => {
      state.items = withoutId(state.items, id);
      state.unreadCount = unreadCount;
      // Null means the counts could not be read after the dismissal, so the earlier ones stay.
      state.counts = counts ?? state.counts;
    });
    track(markAllNotificationsRead, null, (state, { unreadCount }) => {
      for (const item of state.items) item.read = true;
      state.unreadCount = unreadCount;
    });
    track(fetchNotificationPrefs, null, takePrefs);
    track(saveNotificationPrefs, null, takePrefs);
  }),
});

export const { setDrawerOpen, inboxSynced } = notificationsSlice.actions;
