/** The layout pieces that the team chat and the client chats share. */
import { CountBadge } from "@quorvex/ui/Badge";
import { IconButton } from "@quorvex/ui/Button";
import { cn } from "@quorvex/ui/cn.ts";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { ChevronLeft, MessagesSquare } from "lucide-react";
import type { ReactNode } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

/** Side by side where there is room; otherwise the open conversation replaces the list. */
export function Panes({ list, children }: { list: ReactNode; children: ReactNode }) {
  const t = useT(texts);
  // The breakpoints measure this container and not the window, so the layout also fits a narrow
  // area in a wide window. Both panes stay mounted and are only hidden by CSS, which keeps the
  // list's search text and scroller while a conversation is open. Falsy children mean that nothing
  // is open: the list takes the narrow view, and the wide one shows the hint beside it.
  return (
    <div className="@container flex min-h-0 flex-1">
      <div
        className={cn(
          "flex min-h-0 w-full shrink-0 flex-col @2xl:w-72 @2xl:border-r",
          !!children && "@max-2xl:hidden",
        )}
      >
        {list}
      </div>
      <div className={cn("flex min-h-0 min-w-0 flex-1 flex-col", !children && "@max-2xl:hidden")}>
        {children || <EmptyState icon={MessagesSquare} title={t("chat.choose")} />}
      </div>
    </div>
  );
}

interface Person {
  avatar: ReactNode;
  name: string;
  detail?: string;
}

/**
 * The back button shows only in the narrow layout, where the list is hidden. Its container
 * breakpoint must match the one in Panes, and the header has to be rendered inside that container.
 */
export function PaneHeader({ avatar, name, detail, onBack }: Person & { onBack: () => void }) {
  const t = useT(texts);
  return (
    <div className="flex items-center gap-2.5 border-b px-3 py-2.5">
      <IconButton
        size="sm"
        icon={ChevronLeft}
        label={t("common.back")}
        className="@2xl:hidden"
        onClick={onBack}
      />
      {avatar}
      <div className="min-w-0">
        <p className="truncate font-semibold">{name}</p>
        <p className="truncate text-xs text-muted">{detail}</p>
      </div>
    </div>
  );
}

/**
 * The person fields are optional here, since search results have no avatar.
 */
type RowProps = Partial<Person> & {
  unread?: number;
  when?: string;
  isCurrent?: boolean;
  lines?: 1 | 2;
  /**
   * May return a promise, which the row discards, so the handler has to report its own failures.
   */
  onClick: () => unknown;
};

/**
 * One clickable row for conversations, contacts and search hits. An unread count above 0 makes the
 * name bold, and a missing one counts as 0. Detail is cut after one line, or after two when lines
 * is 2, which leaves more of a found message readable.
 */
export function ListRow({
  avatar,
  name,
  detail,
  unread = 0,
  when,
  isCurrent,
  lines = 1,
  onClick,
}: RowProps) {
  // The highlight is styled from aria-current, so what is seen and what a screen reader announces
  // can't drift apart.
  return (
    <button
      type="button"
      aria-current={isCurrent}
      onClick={() => void onClick()}
      className="flex w-full items-center gap-2.5 rounded-lg px-2.5 py-2 text-left -outline-offset-2 hover:bg-hover aria-[current=true]:bg-accent-soft"
    >
      {avatar}
      <span className="min-w-0 flex-1">
        <span className="flex items-baseline justify-between gap-2">
          <span className={cn("truncate text-sm", unread > 0 ? "font-bold" : "font-semibold")}>
            {name}
          </span>
          <span className="shrink-0 text-2xs text-muted">{when}</span>
        </span>
        <span className="flex items-center justify-between gap-2">
          <span className={cn("text-xs text-muted", lines === 1 ? "truncate" : "line-clamp-2")}>
            {detail}
          </span>
          <CountBadge count={unread} />
        </span>
      </span>
    </button>
  );
}
