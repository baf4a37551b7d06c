import { Button } from "@quorvex/ui/Button";
import { FormError } from "@quorvex/ui/Form";
import { TextInput } from "@quorvex/ui/TextInput";
import { useT } from "../../../shared/i18n/language.tsx";
import { oddWeekOf, typeWeek, type WeekSplit } from "../payment/hoursByWeek.ts";
import { texts } from "../texts.ts";
import { PanelSection } from "../parts/PanelSection.tsx";
import type { SectionProps } from "../parts/sectionProps.ts";
import { shortRange } from "../payment/shortRange.ts";

const hoursText = (centi: number) => (centi / 100).toFixed(2);

export function HoursByWeek({ row, change, split }: SectionProps & { split: WeekSplit }) {
  const t = useT(texts);
  const { weeks, isEdited, mismatch } = split;
  const odd = oddWeekOf(split);
  const typed = isEdited ? row.hoursByWeekTyped : null;
  return (
    <PanelSection
      title={t("createPayrollModal.hoursByWeek.title")}
      aside={
        <>
          <span className="text-muted">
            {t(`createPayrollModal.hoursByWeek.${isEdited ? "changed" : "spread"}`)}
          </span>
          {isEdited && (
            <Button
              size="sm"
              variant="link"
              onClick={() => change({ hoursByWeek: null, hoursByWeekTyped: null })}
            >
              {t("createPayrollModal.hoursByWeek.respread")}
            </Button>
          )}
        </>
      }
    >
      <div className="flex flex-wrap gap-2">
        {weeks.map(({ start, end, centi }, index) => (
          <TextInput
            key={start}
            size="sm"
            className="w-26"
            inputMode="decimal"
            inputClassName="text-right tabular-nums"
            label={shortRange(start, end)}
            value={typed?.[index] ?? hoursText(centi).replace(/\.00$/u, "")}
            onChange={(text) => change(typeWeek(row, split, index, text))}
          />
        ))}
      </div>
      {odd && (
        <p className="text-sm text-warning">
          {t("createPayrollModal.hoursByWeek.odd", {
            week: shortRange(odd.start, odd.end),
            h: hoursText(odd.centi),
          })}
        </p>
      )}
      {mismatch && (
        <FormError>
          {t("createPayrollModal.hoursByWeek.mismatch", {
            sum: hoursText(mismatch.sum),
            hours: hoursText(mismatch.hours),
          })}
        </FormError>
      )}
    </PanelSection>
  );
}
