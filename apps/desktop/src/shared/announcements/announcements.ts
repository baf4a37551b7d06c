/** The administrators' announcements for the signed-in person. */
import type { AnnouncementView } from "@quorvex/contracts/api/announcements";
import { announcementsAPI } from "../api/services/inbox.ts";
import { takeUnseen } from "../notices/seenIds.ts";
import {
  combine,
  createObservable,
  createSignal,
  every,
  type Unsubscribe,
  useObservable,
} from "../observable.ts";
import { realtime } from "../realtime/realtime.ts";

export interface AnnouncementList {
  /** Newest first. */
  items: readonly AnnouncementView[];
  loaded: boolean;
}

const EMPTY: AnnouncementList = { items: [], loaded: false };
const EXPIRY_CHECK_MS = 60_000;
/** A withdrawn announcement sends no event. */
const RELOAD_INTERVAL_MS = 10 * 60_000;

const list = createObservable(EMPTY);
const arrivals = createSignal<AnnouncementView[]>();
/** Marked read in this run. A load that began before the mark would still call them unread. */
let markedRead = new Set<string>();
let stopRun: Unsubscribe | undefined;
/** Raised by each load and by `stop`, so only the newest load of the current run is published. */
let sequence = 0;

function isOpen({ expiresAt }: AnnouncementView): boolean {
  return expiresAt === null || Date.parse(expiresAt) > Date.now();
}

function withMarks(items: readonly AnnouncementView[]): AnnouncementView[] {
  return items.map((item) => (markedRead.has(item.id) ? { ...item, read: true } : item));
}

async function load(userId: string): Promise<void> {
  const own = ++sequence;
  const answer = await announcementsAPI.list().catch(() => null);
  if (!answer || own !== sequence) return;
  const items = withMarks(
    answer.data.items.filter((item) => item.id && item.title && isOpen(item)),
  );
  list.set({ items, loaded: true });
  const unread = items.filter(({ read }) => !read);
  const unseen = takeUnseen(`announcements.seen.${userId}`, unread, ({ id }) => id);
  if (unseen.length > 0) arrivals.emit(unseen);
}

function dropExpired(): void {
  const { items, loaded } = list.get();
  if (!items.every(isOpen)) list.set({ items: items.filter(isOpen), loaded });
}

function stop(): void {
  stopRun?.();
  stopRun = undefined;
  sequence += 1;
  markedRead = new Set();
  list.set(EMPTY);
}

function start(userId: string): void {
  stop();
  const reload = () => void load(userId);
  stopRun = combine(
    realtime.on("announcement:new", reload),
    realtime.onConnected(reload),
    realtime.onNotification((item) => item === null && reload()),
    every(RELOAD_INTERVAL_MS, reload),
    every(EXPIRY_CHECK_MS, dropExpired),
  );
  reload();
}

/** Rejects, and leaves the announcement unread, if the server can't be told. */
async function markRead(id: string): Promise<void> {
  const marks = markedRead.add(id);
  try {
    await announcementsAPI.read(id);
  } catch (error) {
    marks.delete(id);
    throw error;
  }
  list.set({ ...list.get(), items: withMarks(list.get().items) });
}

export const announcements = { start, stop, get: list.get, onNew: arrivals.subscribe, markRead };

/** `urgent` is what the strip shows: the unread urgent ones, newest first. */
export function useAnnouncements(): AnnouncementList & { urgent: AnnouncementView[] } {
  const current = useObservable(list);
  return {
    ...current,
    urgent: current.items.filter(({ level, read }) => level === "urgent" && !read),
  };
}
