/*
 * Renders each open announcement as a list entry with its title, level, body, time and actions.
 * The entries come from the same hook that feeds the urgent strip, and onOpen is passed through to
 * the actions of each entry, so the owner of the drawer decides what happens on opening.
 */
import { Badge } from "@quorvex/ui/Badge";
import { cn } from "@quorvex/ui/cn.ts";
import { Megaphone } from "lucide-react";
import { useAnnouncements } from "../../shared/announcements/announcements.ts";
import { formatDateTime } from "../../shared/formats/dates.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { AnnouncementActions } from "./AnnouncementActions.tsx";
import { texts } from "./texts.ts";

/**
 * Has no tone for "info", which gets no badge. A further level needs a tone here and a text of the
 * same name in the dictionaries.
 */
const LEVEL_TONES = { important: "warning", urgent: "danger" } as const;

/** The open announcements, for the bell's drawer. */
export function AnnouncementList({ onOpen }: { onOpen: () => void }) {
  const t = useT(texts);
  const { items } = useAnnouncements();
  // Without this, an empty list would still draw its border and background.
  if (items.length === 0) return null;

  return (
    <ul aria-label={t("announcements.title")} className="divide-y border-b bg-sunken">
      {items.map((item) => (
        <li key={item.id} className="flex gap-2.5 py-3 pr-5 pl-4 text-sm">
          <Megaphone className="mt-0.5 text-muted" />
          <div className="min-w-0 flex-1">
            <p className={cn("wrap-break-word", item.read ? "font-medium" : "font-bold")}>
              {item.title}{" "}
              {item.level !== "info" && (
                <Badge tone={LEVEL_TONES[item.level]} className="ml-1 h-5">
                  {t(`announcements.${item.level}`)}
                </Badge>
              )}
            </p>
            <p className="mt-0.5 wrap-break-word whitespace-pre-line text-muted">{item.body}</p>
            <div className="mt-1.5 flex items-center gap-2">
              <span className="mr-auto text-xs text-subtle">{formatDateTime(item.createdAt)}</span>
              <AnnouncementActions announcement={item} onOpen={onOpen} />
            </div>
          </div>
        </li>
      ))}
    </ul>
  );
}
