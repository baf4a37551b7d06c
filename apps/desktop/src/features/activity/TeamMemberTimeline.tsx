/*
 * Shows what one team member has done, in a drawer, page by page and grouped by day. The logs live
 * in the shared store under the member's id. The component asks for a page, and draws whatever the
 * store then holds for that id. Choosing another page makes a new request, and the same request
 * serves as the retry after an error.
 */
import { DataView } from "@quorvex/ui/DataView";
import { Drawer } from "@quorvex/ui/Dialog";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Pagination } from "@quorvex/ui/Pagination";
import { History } from "lucide-react";
import { useCallback, useEffect, useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { byDay, dayHeading } from "../../shared/formats/dayGroups.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch, useAppSelector } from "../../shared/state/hooks.ts";
import { fetchTeamMemberLogs } from "../../shared/state/slices/logs.ts";
import { texts } from "./texts.ts";
import { TimelineCard } from "./TimelineCard.tsx";

/**
 * The size of a page, for the request and for the page buttons alike. The two have to agree, or
 * the buttons would count pages that the server doesn't have.
 */
const limit = 50;

export function TeamMemberTimeline({
  teamId,
  name,
  onClose,
}: {
  teamId: string;
  name: string;
  onClose: () => void;
}) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const [page, setPage] = useState(1);
  // Undefined until the store has an entry for this member. Everything below reads it with `?.`,
  // so the drawer can already be drawn before the first answer.
  const slot = useAppSelector(({ logs }) =>
    teamId in logs.byTeam ? logs.byTeam[teamId] : undefined,
  );
  // Becomes a new function when the member or the page changes, and that is what makes the effect
  // below run again. With unchanged values it stays the same, so drawing alone never sends a
  // request.
  const load = useCallback(
    () => void dispatch(fetchTeamMemberLogs({ teamId, params: { page, limit } })),
    [dispatch, teamId, page],
  );
  useEffect(load, [load]);
  // Zero while the total isn't known, which keeps the page buttons hidden until then.
  const total = slot?.pagination?.totalLogs ?? 0;

  // The page buttons appear only from the 51st log on, since 50 fit on one page. Days are grouped
  // within the loaded page, so a day with many logs can go on under the same heading on the next
  // page. The heading is made from the first log's own time, with the group's key as a fallback.
  return (
    <Drawer
      size="md"
      icon={History}
      title={t("teamMemberTimeline.title", { name })}
      onClose={onClose}
      footer={
        total > limit && (
          <Pagination
            currentPage={page}
            pageSize={limit}
            totalItems={total}
            loading={slot?.loading}
            onPageChange={setPage}
          />
        )
      }
    >
      <DataView
        data={slot?.items}
        loading={slot?.loading}
        error={serverErrorText(slot?.error, t)}
        onRetry={load}
        empty={<EmptyState icon={History} title={t("teamMemberTimeline.empty")} />}
      >
        {(logs) =>
          byDay(logs).map(([day, rows]) => (
            <section key={day}>
              <h3 className="mb-2 text-xs font-semibold text-muted">
                {dayHeading(rows[0]?.createdAt ?? day, t)}
              </h3>
              <ol className="flex flex-col gap-2">
                {rows.map((log) => (
                  <TimelineCard key={log._id} log={log} />
                ))}
              </ol>
            </section>
          ))
        }
      </DataView>
    </Drawer>
  );
}
