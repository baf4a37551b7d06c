import { palOnly } from "@quorvex/rules/pay/guards/runEligibility";
import { Badge } from "@quorvex/ui/Badge";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { cn } from "@quorvex/ui/cn.ts";
import { FileSpreadsheet } from "lucide-react";
import { useState } from "react";
import { useT } from "../../../shared/i18n/language.tsx";
import type { RunNote } from "../payment/blockingNote.ts";
import { ticked } from "../run/runState.ts";
import type { Candidate } from "../run/selection.ts";
import type { PayrollRun } from "../run/usePayrollRun.ts";
import { texts } from "../texts.ts";
import { notesOf } from "./notes.ts";

function WarnBadge({ note: { tone, label, why }, compact }: { note: RunNote; compact: boolean }) {
  return (
    <span
      title={compact ? `${label} — ${why}` : undefined}
      className="flex flex-col items-end gap-0.5"
    >
      <Badge {...(tone === "rose" ? { className: "bg-hue-pink/15 text-ink" } : { tone })}>
        <span className="max-w-72 truncate">{label}</span>
      </Badge>
      {!compact && <span className="max-w-80 text-right text-xs text-muted">{why}</span>}
    </span>
  );
}

interface Props {
  run: PayrollRun;
  candidate: Candidate;
  /** Shows the labels only, until the user clicks them. */
  compact?: boolean;
}

/** An employee's notes, and the offer of an extra payment in a period that is already paid. */
export function EmployeeRunBadges({ run, candidate, compact = false }: Props) {
  const t = useT(texts);
  const [isOpen, setOpen] = useState(false);
  const { id, facts, flags, extraOffer } = candidate;
  const isShort = compact && !isOpen;
  const hidesBlock = isShort && palOnly(facts) && flags.hasOpenPayrollThisPeriod;
  const notes = notesOf(
    hidesBlock ? { ...candidate, flags: { ...flags, hasOpenPayrollThisPeriod: false } } : candidate,
    run.today,
    t,
  );
  const badges = (
    <span className={cn("flex items-end justify-end gap-1", isShort ? "flex-wrap" : "flex-col")}>
      {notes.map((note) => (
        <WarnBadge key={note.label} note={note} compact={isShort} />
      ))}
      {hidesBlock && (
        <span title={t("createPayrollPage.table.moreNotes")} className="flex">
          <Badge>+1</Badge>
        </span>
      )}
    </span>
  );
  return (
    <div className="flex min-w-0 flex-wrap items-center justify-end gap-x-3 gap-y-1">
      {run.importedRows.has(id) && (
        <Badge tone="info" icon={FileSpreadsheet}>
          {t("imported.badge")}
        </Badge>
      )}
      {compact && notes.length > 0 ? (
        <button
          type="button"
          aria-expanded={isOpen}
          onClick={() => setOpen(!isOpen)}
          className="rounded-md py-px"
        >
          {badges}
        </button>
      ) : (
        badges
      )}
      {extraOffer?.ok && (
        <Checkbox
          label={t("createPayrollModal.extra.offer")}
          checked={run.ticks.get(id) === "extra"}
          onChange={(tick) => run.dispatch(ticked, id, tick ? "extra" : null)}
        />
      )}
      {extraOffer?.ok === false && (
        <p className="w-full text-right text-xs text-muted">
          {t(`createPayrollModal.extra.why.${extraOffer.reason}`)}
        </p>
      )}
    </div>
  );
}
