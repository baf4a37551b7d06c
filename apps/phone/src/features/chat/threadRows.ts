/** The rows that a thread is drawn from. Days are UTC days; times are written as the device writes them. */
import type { ClientMessageView } from "@quorvex/contracts/chat";
import type { Translator } from "../../i18n/translate";
import { formatDate } from "../../lib/format";
import type { Outgoing, Thread } from "./thread";

export type ThreadRow =
  | { kind: "day"; key: string; day: string }
  | { kind: "stored"; key: string; message: ClientMessageView }
  | { kind: "outgoing"; key: string; message: Outgoing };

const DAY_MS = 86_400_000;
const dayOf = (iso: string): string => iso.slice(0, 10);

/** Oldest first, with a separator before the first message of each day. */
export function threadRows({ messages, outbox }: Pick<Thread, "messages" | "outbox">): ThreadRow[] {
  const bubbles = [
    ...messages.map((message) => ({ kind: "stored", key: message.id, message }) as const),
    ...outbox.map((message) => ({ kind: "outgoing", key: message.clientId, message }) as const),
  ];
  const rows: ThreadRow[] = [];
  let lastDay = "";
  for (const bubble of bubbles) {
    const day = dayOf(bubble.message.createdAt ?? "") || lastDay;
    if (day !== lastDay) rows.push({ kind: "day", key: `day:${bubble.key}`, day });
    lastDay = day;
    rows.push(bubble);
  }
  return rows;
}

export function dayLabel(day: string, t: Translator, nowMs = Date.now()): string {
  if (day === dayOf(new Date(nowMs).toISOString())) return t("chat.today");
  if (day === dayOf(new Date(nowMs - DAY_MS).toISOString())) return t("chat.yesterday");
  return formatDate(day) || day;
}

export function timeLabel(iso: string): string {
  const date = new Date(iso);
  return Number.isNaN(date.getTime())
    ? ""
    : date.toLocaleTimeString(undefined, { hour: "2-digit", minute: "2-digit" });
}
