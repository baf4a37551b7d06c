/*
 * Shows the log entries of a profile as a table of when, what, details and who. The entries arrive
 * already loaded through `logs`, and the table splits them into pages itself. Titles and field
 * labels are looked up in the profile's own texts first and fall back to those of the activity
 * feature.
 */
import { VALUE_FIELDS } from "@quorvex/contracts/auditLog";
import { Card } from "@quorvex/ui/Card";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Table, type Column } from "@quorvex/ui/Table";
import { formatDateTime } from "../../../shared/formats/dates.ts";
import { NO_VALUE } from "../../../shared/formats/money.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { changeText } from "../../activity/fields.ts";
import { actorOf, renderLogTitle } from "../../activity/logTitle.ts";
import { texts as activityTexts } from "../../activity/texts.ts";
import { texts, type T } from "../texts.ts";
import type { Profile } from "../profile.ts";
import { History } from "lucide-react";

type Entry = Profile["logs"][number];

/** The profile's own short title, or else the one that the dashboard and the timeline show. */
function titleOf(entry: Entry, t: T): string {
  // Only a leading "employee." is dropped, and the other dots become hyphens, since a dot
  // separates the levels of a text key: "employee.bank.updated" would give "bank-updated".
  const key = entry.action.replace(/^employee\./u, "").replaceAll(".", "-");
  return t.find(`employeeProfile.history.actions.${key}`) ?? renderLogTitle(entry, t);
}

/** The reason that was typed, or else the changed fields that have a label. */
function detailsOf({ reason, diff }: Entry, t: T): string {
  if (reason) return reason;
  // An entry may have no diff, or lack some of its groups; the empty defaults then lead to an
  // empty text.
  const { added = {}, changed = {}, removed = {} } = diff ?? {};
  const activityT = activityTexts[t.language];
  // Merging the groups first lists a field once even if it occurs in more than one of them.
  return Object.keys({ ...added, ...changed, ...removed })
    .flatMap((field) => {
      const label =
        t.find(`employeeProfile.profile.fields.${field}`) ?? activityT.find(`auditFields.${field}`);
      // An empty array makes `flatMap` drop the field, so raw field names never reach the user.
      if (!label) return [];
      // Fields outside this set are named without their values.
      if (!VALUE_FIELDS.has(field)) return [label];
      // A changed field holds both values. An added one has no `from` and a removed one no `to`,
      // so that side is undefined.
      const { from, to } = changed[field] ?? { from: removed[field], to: added[field] };
      return [`${label}: ${changeText(field, from, to, activityT)}`];
    })
    .join(", ");
}

export function HistoryCard({ logs }: { logs: Entry[] }) {
  const t = useT(texts);
  const columns: Column<Entry>[] = [
    {
      key: "when",
      header: t("employeeProfile.history.when"),
      cell: (entry) => formatDateTime(entry.createdAt),
      className: "whitespace-nowrap tabular-nums",
    },
    { key: "what", header: t("employeeProfile.history.what"), cell: (entry) => titleOf(entry, t) },
    {
      key: "details",
      header: t("employeeProfile.history.details"),
      cell: (entry) => detailsOf(entry, t),
      className: "text-muted",
    },
    {
      key: "who",
      header: t("employeeProfile.history.who"),
      // `||` also passes over an empty name, which `??` would keep.
      cell: (entry) => actorOf(entry, t) || entry.actorEmail || NO_VALUE,
    },
  ];
  return (
    <Card flush>
      <Table
        label={t("employeeProfile.tabs.history")}
        rows={logs}
        rowKey={(entry) => entry._id}
        columns={columns}
        pageSize={25}
        empty={<EmptyState icon={History} title={t("employeeProfile.history.empty")} />}
      />
    </Card>
  );
}
