import type { HourLine } from "@quorvex/contracts/hourLine";
import { type HoursLineDraft, isHoursKind, makeHoursLine } from "@quorvex/rules/hours/hourLines";
import { timesText } from "@quorvex/rules/hours/hourLinesPence";
import { Button } from "@quorvex/ui/Button";
import { MoneyInput, NumberInput } from "@quorvex/ui/NumberInput";
import { useRef, useState } from "react";
import { formatMoney } from "../../../shared/formats/money.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { withRolledUpLine } from "../payment/rolledUpHoliday.ts";
import { withLinesEdited } from "../payment/runRow.ts";
import { texts } from "../texts.ts";
import { PanelSection } from "../parts/PanelSection.tsx";
import type { SectionProps } from "../parts/sectionProps.ts";

/** An empty box counts as 0. */
function rebuilt(line: HoursLineDraft, patch: Pick<HourLine, "hours" | "rate">): HoursLineDraft {
  const { kind, code, multiplier, hours, rate } = { ...line, ...patch };
  if (!isHoursKind(kind)) return line;
  const made = makeHoursLine({
    kind,
    code,
    multiplier: multiplier ?? 1,
    hours: hours ?? 0,
    rate: rate ?? 0,
  });
  return { ...made, hours, rate };
}

/** Null while a line has no amount. */
function finished(drafts: readonly HoursLineDraft[]): HourLine[] | null {
  const lines = drafts.flatMap(({ amount, ...line }) => {
    if (amount === null) return [];
    return {
      ...line,
      amount,
      ...(isHoursKind(line.kind) && { hours: line.hours ?? 0, rate: line.rate ?? 0 }),
    };
  });
  return lines.length === drafts.length ? lines : null;
}

function LineHours({
  line,
  onChange,
}: {
  line: HoursLineDraft;
  onChange?: (line: HoursLineDraft) => void;
}) {
  const t = useT(texts);
  const { hours = null, rate = null, multiplier } = line;
  const times = timesText(multiplier);
  if (!onChange)
    return (
      t("timesheetImport.lines.hoursAt", {
        hours: (hours ?? 0).toFixed(2),
        rate: formatMoney(rate),
      }) + times
    );
  return (
    <span className="flex items-center justify-end gap-1.5">
      <NumberInput
        size="sm"
        hideLabel
        className="w-20"
        label={t("timesheetImport.lines.hoursAria")}
        value={hours}
        onChange={(value) => onChange(rebuilt(line, { hours: value }))}
      />
      ×
      <MoneyInput
        size="sm"
        hideLabel
        className="w-22"
        label={t("timesheetImport.lines.rateAria")}
        value={rate}
        onChange={(value) => onChange(rebuilt(line, { rate: value }))}
      />
      {times}
    </span>
  );
}

export function ImportedLines({ row, change, lines }: SectionProps & { lines: HourLine[] }) {
  const t = useT(texts);
  const table = useRef<HTMLTableElement>(null);
  const [drafts, setDrafts] = useState<HoursLineDraft[] | null>(null);
  const edited = drafts && finished(drafts);

  function finish() {
    const unreadable = table.current?.querySelector<HTMLElement>("[data-unreadable]");
    if (unreadable || !edited) return unreadable?.focus();
    change((latest) => withLinesEdited(latest, edited));
    setDrafts(null);
  }

  return (
    <PanelSection
      title={
        t("timesheetImport.lines.title") +
        (row.linesEdited ? ` · ${t("timesheetImport.badge.edited")}` : "")
      }
      aside={
        drafts ? (
          <Button size="sm" variant="link" disabled={!edited} onClick={finish}>
            {t("timesheetImport.lines.done")}
          </Button>
        ) : (
          <>
            <span className="text-muted">{t("timesheetImport.lines.readOnly")}</span>
            <Button size="sm" variant="link" onClick={() => setDrafts(lines)}>
              {t("timesheetImport.lines.edit")}
            </Button>
          </>
        )
      }
    >
      <table ref={table} className="max-w-xl tabular-nums">
        <tbody className="divide-y">
          {(drafts ?? lines).map((line, index) => (
            // Lines have no id, and their order never changes.
            <tr key={index} className="*:py-1">
              <th scope="row" className="text-left font-normal">
                {[t(`timesheetImport.lines.kinds.${line.kind}`), line.code]
                  .filter(Boolean)
                  .join(" · ")}
              </th>
              <td className="text-right text-muted">
                {isHoursKind(line.kind) && (
                  <LineHours
                    line={line}
                    onChange={
                      drafts
                        ? (next) => setDrafts(withRolledUpLine(drafts.with(index, next)))
                        : undefined
                    }
                  />
                )}
              </td>
              <td className="w-28 text-right">{formatMoney(line.amount)}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </PanelSection>
  );
}
