/** The read-only parts of a transfer's page. */
import type { OpenItem } from "@quorvex/contracts/companyTransfer";
import type { AdminTransferDetail } from "@quorvex/contracts/companyTransferViews";
import { Badge } from "@quorvex/ui/Badge";
import { Banner } from "@quorvex/ui/Banner";
import { Card } from "@quorvex/ui/Card";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import { lookOf, StateBadge } from "../../shared/components/StateBadge.tsx";
import { formatDateTime, inWords } from "../../shared/formats.ts";
import { ACTOR, APPROVAL, EVENT, OPEN_ITEM, PARTY, REASON, STATUS, STEP } from "./labels.ts";

/**
 * Each exported section takes the whole transfer and picks out the part it shows.
 */
interface Props {
  transfer: AdminTransferDetail;
}

/** Why the transfer needs an administrator. */
export function Attention({ transfer }: Props) {
  // The three banners are independent and may appear together. The first needs both the queue flag
  // and a reason; it lists the candidates whatever the reason, but quotes the dispute only while
  // the status is "disputed". A request to reverse shows only while the transfer counts as
  // completed.
  const { status, adminQueue, adminReason, dispute, candidates, revertRequest } = transfer;
  return (
    <>
      {adminQueue && adminReason && (
        <Banner tone="warning" title={REASON[adminReason]}>
          {status === "disputed" && dispute && (
            <p className="whitespace-pre-wrap">“{dispute.reason}”</p>
          )}
          {candidates.map(({ companyId, companyName, office }) => (
            <p key={companyId}>{`${companyName} — ${office}`}</p>
          ))}
        </Banner>
      )}
      {transfer.stuck && (
        <Banner tone="danger">
          The {transfer.revertStuck ? "reversal" : "move"} has stopped half-way and needs a retry.
        </Banner>
      )}
      {status === "completed" && revertRequest?.byType && (
        <Banner title={`${PARTY[revertRequest.byType]} asked to reverse the move`}>
          “{revertRequest.reason}” · {formatDateTime(revertRequest.at)}
        </Banner>
      )}
    </>
  );
}

export function Facts({ transfer }: Props) {
  const { carry, completedAt } = transfer;
  // Before completion this is just the number chosen, say 5; afterwards it is the progress, "3 of
  // 5 done". With nothing chosen it stays 0 and doesn't read "0 of 0 done".
  const copies = (copied: number, chosen: number) =>
    completedAt && chosen > 0 ? `${copied} of ${chosen} done` : chosen;
  // Completion swaps the middle rows: the two deadlines of an open transfer give way to the
  // completion time, the limit for a reversal and whether anything was sent since. The last entry
  // is `false` when no copy failed, so the list has to accept that among its items.
  const items = [
    { label: "Current agent", value: transfer.fromOffice },
    { label: "New agent", value: transfer.toOffice },
    { label: "Created", value: formatDateTime(transfer.createdAt) },
    ...(completedAt
      ? [
          { label: "Completed", value: formatDateTime(completedAt) },
          { label: "Agents can reverse until", value: formatDateTime(transfer.revertibleUntil) },
          { label: "Sent to HMRC since the move", value: transfer.sentSinceMove ? "Yes" : "No" },
        ]
      : [
          { label: "Expires", value: formatDateTime(transfer.expiresAt) },
          {
            label: "Current agent may answer until",
            value: formatDateTime(transfer.fromAgentAdminAt),
          },
        ]),
    { label: "Files to copy", value: copies(carry.filesCopied, carry.files) },
    { label: "Documents to copy", value: copies(carry.documentsCopied, carry.documents) },
    { label: "Shared links", value: `${carry.linksMoving} move, ${carry.linksClosing} close` },
    carry.copyFailed > 0 && { label: "Copies that failed", value: carry.copyFailed },
  ];
  return (
    <Card title="Details">
      <DescriptionList columns={3} items={items} />
    </Card>
  );
}

/**
 * Builds an item for the description list, so it is called as a function and not rendered as a
 * component. The time is left out while there is none.
 */
function approval(label: string, { state, at }: { state: string; at?: string | null }) {
  const value = (
    <>
      <StateBadge {...lookOf(APPROVAL, state)} />
      {at && <p className="mt-1 text-xs font-normal text-muted">{formatDateTime(at)}</p>}
    </>
  );
  return { label, value };
}

export function Approvals({ transfer: { approvals } }: Props) {
  // All three parties are listed whatever their state, so an approval still to come can be seen
  // too.
  const items = [
    approval("Current agent", approvals.fromAgent),
    approval("New agent", approvals.toAgent),
    approval("Director", approvals.director),
  ];
  return (
    <Card title="Approvals">
      <DescriptionList items={items} />
    </Card>
  );
}

function openItems(items: OpenItem[], tone: "danger" | "warning", label: string) {
  // The same code may occur for several refs, so the key needs both. The ref itself isn't
  // displayed.
  return items.map(({ code, ref }) => (
    <li key={`${label} ${code} ${ref}`} className="text-sm">
      <Badge tone={tone}>{label}</Badge>
      <span className="ml-2 font-mono text-xs text-muted">{code}</span>
      <p className="mt-1">{OPEN_ITEM[code]}</p>
    </li>
  ));
}

export function OpenWork({ transfer }: Props) {
  // Blockers come before warnings. The reassuring text needs both lists to be empty, so a single
  // warning is enough to replace it. The lists are part of the loaded transfer and aren't worked
  // out here.
  const { blockers, warnings } = transfer.openItems;
  return (
    <Card title="Open work" description="At the last check">
      {blockers.length + warnings.length === 0 ? (
        <p className="text-sm text-muted">Nothing in the way.</p>
      ) : (
        <ul className="flex flex-col gap-3">
          {openItems(blockers, "danger", "Blocks")}
          {openItems(warnings, "warning", "Warning")}
        </ul>
      )}
    </Card>
  );
}

/**
 * Keeps the order in which the history arrives. An event without a label of its own is put in
 * words from its code, and the status badge appears only where the entry changed the status. The
 * key relies on no two entries sharing both time and event.
 */
export function Timeline({ transfer: { history } }: Props) {
  return (
    <Card flush title="Timeline">
      <ol className="divide-y">
        {history.map(({ at, actorType, from, to, event, note }) => (
          <li key={`${at} ${event}`} className="flex items-start gap-4 px-5 py-3">
            <div className="min-w-0 flex-1">
              <p className="font-medium">{EVENT[event] ?? inWords(event)}</p>
              <p className="text-xs text-muted">{`${ACTOR[actorType]} · ${formatDateTime(at)}`}</p>
              {note && <p className="mt-1 text-sm wrap-break-word whitespace-pre-wrap">{note}</p>}
            </div>
            {from !== to && <StateBadge {...lookOf(STATUS, to)} />}
          </li>
        ))}
      </ol>
    </Card>
  );
}

export function Journal({ transfer: { journal } }: Props) {
  // No card at all until a first step is recorded.
  if (journal.length === 0) return null;
  // A step without a label shows its code. The test is for null and not for falsiness, so an `n`
  // of 0 still shows as "(0)", while null adds nothing.
  const items = journal.map(({ step, at, n }) => ({
    label: (STEP[step] ?? step) + (n === null ? "" : ` (${n})`),
    value: formatDateTime(at),
  }));
  return (
    <Card title="Completion steps">
      <DescriptionList items={items} />
    </Card>
  );
}
