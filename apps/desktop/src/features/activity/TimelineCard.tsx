/*
 * Draws one log as a card, with its details in a panel that opens on hover or with a button. The
 * texts come from helpers that read the log, and the card only decides what is shown and where.
 * The panel lists the companies if the log names some, and otherwise compares the record before
 * and after. Both ways of opening show the same panel, and one piece of state says whether the
 * hover panel is open and on which side of the card it lies.
 */
import { Badge } from "@quorvex/ui/Badge";
import { IconButton } from "@quorvex/ui/Button";
import { cn } from "@quorvex/ui/cn.ts";
import { Popover } from "@quorvex/ui/Popover";
import { Scroller } from "@quorvex/ui/Scroller";
import { Building2, Info } from "lucide-react";
import { type MouseEvent, useState } from "react";
import { formatTime } from "../../shared/formats/dates.ts";
import { useT } from "../../shared/i18n/language.tsx";
import type { LogSlot } from "../../shared/state/slices/logs.ts";
import { cardContent } from "./cardContent.ts";
import {
  diffFields,
  fieldLabel,
  fieldValue,
  getCompanyNames,
  pickFields,
  textOf,
} from "./fields.ts";
import { actorOf, headlineOf } from "./logTitle.ts";
import { getMeta } from "./look.ts";
import { texts } from "./texts.ts";

/**
 * An estimate in pixels, because the side is chosen before the panel is drawn and its real height
 * can be known.
 */
const PANEL_HEIGHT_EST = 180;

type Log = LogSlot["items"][number];

export function TimelineCard({ log }: { log: Log }) {
  const t = useT(texts);
  // Undefined means that the hover panel is closed. A direction means open, and on that side.
  const [direction, setDirection] = useState<"down" | "up">();
  const { icon: Icon, color, badgeClass } = getMeta(log.action);
  const { heading, status, facts, chips } = cardContent(log, t);
  const { title } = headlineOf(log, t);
  // A list of companies goes before a snapshot: if the log has both, only the names are shown.
  const names = getCompanyNames(log);
  // Without names, either side of the snapshot is enough, so a newly made record with no "before"
  // has a panel too. With neither side this is false, and the card gets no details button and no
  // hover panel.
  const panel = names ? (
    <CompanyListPanel companyNames={names} />
  ) : (
    Boolean(log.before ?? log.after) && <SnapshotPanel before={log.before} after={log.after} />
  );

  // Runs as the pointer enters the card, and measures at that moment because scrolling moves the
  // card in the window.
  function open({ currentTarget }: MouseEvent): void {
    const { top, bottom } = currentTarget.getBoundingClientRect();
    // The panel goes below if it fits there, or if there is no more room above. In a window 800
    // high, a card from 500 to 700 has 100 below, less than 180, so the panel goes up. A card from
    // 60 to 700 also has 100 below but only 60 above, so it goes down.
    setDirection(window.innerHeight - bottom >= Math.min(PANEL_HEIGHT_EST, top) ? "down" : "up");
  }

  // The heading is left out where the title already contains it, so a name isn't read twice.
  // Opening or closing the popover clears the direction, so that the same details aren't shown in
  // two places. The hover panel is a child of the card, so the pointer can move onto it without
  // leaving the card and closing it.
  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- the details button opens the same panel by keyboard
    <li
      className="relative flex gap-3 rounded-lg border p-3"
      onMouseEnter={open}
      onMouseLeave={() => setDirection(undefined)}
    >
      <span className={cn("grid size-8 shrink-0 place-items-center rounded-full", badgeClass)}>
        <Icon />
      </span>
      <div className="flex min-w-0 flex-1 flex-col gap-1 text-sm">
        <p className="wrap-break-word">
          <span className="font-semibold">{title}</span>
          {!title.includes(heading) && <span className="text-muted"> · {heading}</span>}
        </p>
        <p className="flex flex-wrap gap-1.5 empty:hidden">
          {status && <Badge tone={status.tone}>{status.text}</Badge>}
          {chips.map((chip) => (
            <Badge key={chip}>{chip}</Badge>
          ))}
        </p>
        {facts.map(({ label, value }) => (
          <p key={label} title={value} className="truncate">
            <span className="text-muted">{label}:</span> {value}
          </p>
        ))}
        {log.detailsOmitted && (
          <p className="text-muted">{t("teamMemberTimeline.detailsOmitted")}</p>
        )}
        {log.reason && <p className="text-muted italic">{log.reason}</p>}
        <p className="text-xs text-muted">
          {[formatTime(log.createdAt), actorOf(log, t)].filter(Boolean).join(" · ")}
        </p>
      </div>
      {panel && (
        <Popover
          label={t("teamMemberTimeline.details")}
          align="end"
          className="w-96"
          onOpenChange={() => setDirection(undefined)}
          trigger={<IconButton size="sm" icon={Info} label={t("teamMemberTimeline.details")} />}
        >
          {panel}
        </Popover>
      )}
      {panel && direction && (
        <div
          className={cn(
            "absolute inset-x-0 z-10 animate-rise-in overflow-hidden rounded-lg border bg-raised shadow-popup",
            direction === "down" ? "top-full" : "bottom-full",
          )}
        >
          <div className={cn("h-0.5", color)} />
          <div className="p-3">{panel}</div>
        </div>
      )}
    </li>
  );
}

/**
 * Sets the old and the new values side by side, one row for each field. Either side may be
 * missing, as for a record that was just made or deleted.
 */
function SnapshotPanel({ before, after }: { before: unknown; after: unknown }) {
  const t = useT(texts);
  // With both sides, only the differences are listed. With one side, its fields are listed and the
  // other column stays empty: if `before` is null and `after` has a value of 5, `from` is null and
  // `to` is 5.
  const rows =
    before && after
      ? diffFields(before, after)
      : pickFields(before ?? after).map(({ key, value }) => ({
          key,
          from: before && value,
          to: after && value,
        }));
  // Two snapshots can be there and still have no difference worth a row. The panel then says so,
  // where it would otherwise show two bare column headings.
  if (rows.length === 0)
    return <p className="text-sm text-muted">{t("teamMemberTimeline.noChanges")}</p>;
  // Each row is three neighbouring cells of one grid, without an element around them, so a row
  // must always give exactly three or the later ones shift. The three share a field, so their keys
  // need the endings "from" and "to" to differ. Long values are cut off, and the title holds the
  // whole text.
  return (
    <div className="grid grid-cols-3 gap-x-3 gap-y-1 text-xs *:truncate">
      <p className="col-start-2 font-semibold text-danger">{t("teamMemberTimeline.before")}</p>
      <p className="font-semibold text-success">{t("teamMemberTimeline.after")}</p>
      {rows.flatMap(({ key, from, to }) => [
        <p key={key} className="text-muted">
          {fieldLabel(key, t)}
        </p>,
        <p key={`${key} from`} title={textOf(from)}>
          {fieldValue(key, from, t)}
        </p>,
        <p key={`${key} to`} title={textOf(to)}>
          {fieldValue(key, to, t)}
        </p>,
      ])}
    </div>
  );
}

/**
 * Shows the number of companies above their names. Only the names scroll, so the number stays in
 * sight in a long list.
 */
function CompanyListPanel({ companyNames }: { companyNames: string[] }) {
  const t = useT(texts);
  return (
    <>
      <p className="mb-2 text-sm font-semibold">
        {t("teamMemberTimeline.companyCount", { count: companyNames.length })}
      </p>
      <Scroller className="max-h-45 text-sm">
        {companyNames.map((name) => (
          <p key={name} className="flex items-center gap-2 py-0.5">
            <Building2 className="text-subtle" />
            {name}
          </p>
        ))}
      </Scroller>
    </>
  );
}
