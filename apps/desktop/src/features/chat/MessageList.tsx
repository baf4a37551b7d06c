/*
 * Draws messages grouped by day in a scrolling log and decides where the scroll position goes
 * after each change. The scroll handler records whether the reader is at the end, and a layout
 * effect compares the new first and last ids with those of the previous run to tell older messages
 * from new ones. Both share the view ref, which avoids a render per scroll event. Balloon is the
 * common frame for a single message, and the caller decides what goes into it.
 */
import { Button } from "@quorvex/ui/Button";
import { cn } from "@quorvex/ui/cn.ts";
import { Scroller } from "@quorvex/ui/Scroller";
import { Fragment, type ReactNode, useLayoutEffect, useRef } from "react";
import { formatTime } from "../../shared/formats/dates.ts";
import { byDay, dayHeading } from "../../shared/formats/dayGroups.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

/**
 * The distance from the bottom, in pixels, that still counts as being at the end.
 */
const PINNED_WITHIN_PX = 80;

interface Props<Item> {
  messages: Item[];
  /** Scrolls to this message once, in place of the end. */
  focusSeq?: number | null;
  isMine: (message: Item) => boolean;
  /**
   * False or undefined hides the button, so callers can write a condition in front of the
   * function.
   */
  onOlder?: false | (() => Promise<unknown>);
  onNewer?: false | (() => Promise<unknown>);
  children: (message: Item) => ReactNode;
}

/** Follows the newest message while the reader is at the end, and stays still when older ones load. */
export function MessageList<Item extends { id: string; seq: number; createdAt: string }>(
  props: Props<Item>,
) {
  const { messages, focusSeq, onOlder, onNewer } = props;
  const t = useT(texts);
  const box = useRef<HTMLDivElement>(null);
  // What the last layout run saw. A list opened at a message starts unpinned, or the next update
  // would pull it to the end.
  const view = useRef({ firstId: "", lastId: "", height: 0, isPinned: !focusSeq, focused: 0 });
  const [firstId = "", last] = [messages[0]?.id, messages.at(-1)];
  const endsWithMine = last !== undefined && props.isMine(last);

  // Runs before the browser paints, so the correction isn't visible as a jump. Scroll anchoring is
  // switched off on the box, since the browser's own adjustment would add to this one. A caller
  // may pass a new array on each render, so a run with unchanged ids must do no harm.
  useLayoutEffect(() => {
    const element = box.current;
    if (!element) return;
    const before = view.current;
    const lastId = messages.at(-1)?.id ?? "";
    // The reader's own new message scrolls to the end even from further up. An empty before.lastId
    // is the first fill, not a send.
    const hasJustSent =
      endsWithMine && before.lastId !== "" && before.lastId !== lastId && !focusSeq;
    // The branches go from specific to general. A new focusSeq wins. Next, a changed first id with
    // the same last id means older messages were added on top: if the height grows from 1000 to
    // 1600, scrollTop moves by 600 and the same lines stay in view. Only then does a pinned reader
    // follow the end.
    if (focusSeq && before.focused !== focusSeq)
      element.querySelector("[data-focused]")?.scrollIntoView({ block: "center" });
    else if (before.firstId !== firstId && before.lastId === lastId)
      element.scrollTop += element.scrollHeight - before.height;
    else if (before.isPinned || hasJustSent) element.scrollTop = element.scrollHeight;
    // The height is read after the update, as the base for the next difference. Spreading before
    // keeps isPinned, which the scroll handler owns. A cleared focusSeq is stored as 0, so the
    // same message can be focused again later.
    view.current = {
      ...before,
      firstId,
      lastId,
      height: element.scrollHeight,
      focused: focusSeq ?? 0,
    };
  }, [messages, firstId, endsWithMine, focusSeq]);

  return (
    <Scroller
      ref={box}
      role="log"
      aria-label={t("chat.messages")}
      className="min-h-0 flex-1 bg-canvas contain-strict [overflow-anchor:none]"
      onScroll={({ currentTarget: { scrollHeight, scrollTop, clientHeight } }) => {
        // While newer pages remain, the bottom isn't the end of the chat, so it never pins.
        // Otherwise 1000 high, scrolled to 450 with 500 visible leaves 50 pixels, which pins; 80
        // would not.
        view.current.isPinned =
          !onNewer && scrollHeight - scrollTop - clientHeight < PINNED_WITHIN_PX;
      }}
    >
      <div className="flex min-h-full flex-col justify-end gap-2 p-4">
        {onOlder && (
          <Button size="sm" className="self-center" onClick={onOlder}>
            {t("chat.older")}
          </Button>
        )}
        {messages.length === 0 && (
          <p className="m-auto text-sm text-muted">{t("chat.noMessages")}</p>
        )}
        {byDay(messages).map(([day, rows]) => (
          <Fragment key={day}>
            <p className="my-1 text-center text-xs font-semibold text-muted">
              {dayHeading(rows[0]?.createdAt ?? day, t)}
            </p>
            {rows.map((message) => (
              <div
                key={message.id}
                data-focused={message.seq === focusSeq || undefined}
                className="rounded-lg data-focused:bg-warning-soft data-focused:p-2"
              >
                {props.children(message)}
              </div>
            ))}
          </Fragment>
        ))}
        {onNewer && (
          <Button size="sm" className="self-center" onClick={onNewer}>
            {t("chat.newer")}
          </Button>
        )}
      </div>
    </Scroller>
  );
}

interface BalloonProps {
  isMine: boolean;
  sender?: string;
  /** Null for a deleted message. */
  text: string | null;
  createdAt: string;
  /**
   * Shown after the time, joined by dots; empty and false entries are skipped.
   */
  notes: (string | false | null | undefined)[];
  actions?: ReactNode;
  children?: ReactNode;
}

/**
 * Null text gives the deleted wording, while an empty string gives no text line at all, as for a
 * message that has only references. Actions sit beside the bubble, and the reversed row puts them
 * on its inner side for own messages.
 */
export function Balloon({
  isMine,
  sender,
  text,
  createdAt,
  notes,
  actions,
  children,
}: BalloonProps) {
  const t = useT(texts);
  return (
    <div className={cn("flex items-center gap-1", isMine && "flex-row-reverse")}>
      <div
        className={cn(
          "flex max-w-[min(80%,34rem)] min-w-0 flex-col gap-1 rounded-xl border px-3 py-1.5",
          isMine ? "rounded-br-sm border-transparent bg-accent-soft" : "rounded-bl-sm bg-surface",
        )}
      >
        {sender && <p className="text-xs font-semibold text-accent-ink">{sender}</p>}
        {text === null && <p className="text-muted italic">{t("chat.deleted")}</p>}
        {text && <p className="wrap-anywhere whitespace-pre-wrap">{text}</p>}
        {children}
        <p className="text-right text-2xs text-muted">
          {[formatTime(createdAt), ...notes].filter(Boolean).join(" · ")}
        </p>
      </div>
      {actions}
    </div>
  );
}
