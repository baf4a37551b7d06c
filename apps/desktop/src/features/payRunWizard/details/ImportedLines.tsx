import type { HourLine } from "@quorvex/contracts/hourLine";
import { hasHours } from "@quorvex/rules/hours/hourLines";
import { timesText } from "@quorvex/rules/hours/hourLinesPence";
import { Button } from "@quorvex/ui/Button";
import { MoneyInput, NumberInput } from "@quorvex/ui/NumberInput";
import { useState } from "react";
import { formatMoney } from "../../../shared/formats/money.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { withLineTyped, withNormalLine } from "../payment/importedLines.ts";
import { texts } from "../texts.ts";
import { PanelSection } from "../parts/PanelSection.tsx";
import type { SectionProps } from "../parts/sectionProps.ts";

function LineHours({
  line,
  onChange,
}: {
  line: HourLine;
  onChange?: ((typed: Pick<HourLine, "hours" | "rate">) => void) | undefined;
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
        onChange={(value) => onChange({ hours: value })}
      />
      ×
      <MoneyInput
        size="sm"
        hideLabel
        className="w-22"
        label={t("timesheetImport.lines.rateAria")}
        value={rate}
        onChange={(value) => onChange({ rate: value })}
      />
      {times}
    </span>
  );
}

/** What is typed here is the payment's at once, like everything else in its row. */
export function ImportedLines({ row, facts, change, lines }: SectionProps & { lines: HourLine[] }) {
  const t = useT(texts);
  const [isEditing, setEditing] = useState(false);
  const nameOf = ({ kind, code }: HourLine) =>
    [t(`timesheetImport.lines.kinds.${kind}`), code].filter(Boolean).join(" · ");

  function startEditing() {
    setEditing(true);
    change((latest) => withNormalLine(latest, facts));
  }

  function amountCell(line: HourLine, index: number) {
    // Rolled-up holiday pay follows from the other lines.
    if (!isEditing || hasHours(line) || line.kind === "rolledUpHoliday")
      return formatMoney(line.amount);
    return (
      <MoneyInput
        size="sm"
        hideLabel
        className="ml-auto w-22"
        label={nameOf(line)}
        value={line.amount}
        onChange={(amount) =>
          change((latest) => withLineTyped(latest, index, { amount: amount ?? 0 }))
        }
      />
    );
  }
  return (
    <PanelSection
      title={
        t("timesheetImport.lines.title") +
        (row.linesEdited ? ` · ${t("timesheetImport.badge.edited")}` : "")
      }
      aside={
        !isEditing && (
          <>
            <span className="text-muted">{t("timesheetImport.lines.readOnly")}</span>
            <Button size="sm" variant="link" onClick={startEditing}>
              {t("timesheetImport.lines.edit")}
            </Button>
          </>
        )
      }
    >
      <table className="max-w-xl tabular-nums">
        <tbody className="divide-y">
          {lines.map((line, index) => (
            // Lines have no id, and their order never changes.
            <tr key={index} className="*:py-1">
              <th scope="row" className="text-left font-normal">
                {nameOf(line)}
              </th>
              <td className="text-right text-muted">
                {hasHours(line) && (
                  <LineHours
                    line={line}
                    onChange={
                      isEditing
                        ? (typed) => change((latest) => withLineTyped(latest, index, typed))
                        : undefined
                    }
                  />
                )}
              </td>
              <td className="w-28 text-right">{amountCell(line, index)}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </PanelSection>
  );
}
