import { cn } from "@quorvex/ui/cn.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";

const TABS = [null, ...Array.from({ length: 12 }, (_, index) => index + 1)];

/** A month is a tax month; null stands for all. */
type Props = {
  value: number | null;
  withRuns: ReadonlySet<number>;
  onChange: (month: number | null) => void;
};

export function MonthTabs({ value, withRuns, onChange }: Props) {
  const t = useT(texts);
  return (
    <fieldset aria-label={t("payroll.runs.month")} className="flex flex-wrap gap-0.5">
      {TABS.map((month) => {
        const isEmpty = month !== null && !withRuns.has(month);
        return (
          <button
            key={month ?? "all"}
            type="button"
            aria-pressed={month === value}
            title={isEmpty ? t("payroll.runs.noRuns") : undefined}
            onClick={() => onChange(month)}
            className={cn(
              "h-8 rounded-md px-2.5 text-sm tabular-nums hover:bg-hover aria-pressed:bg-accent-soft aria-pressed:text-accent-ink",
              isEmpty ? "text-subtle" : "font-semibold",
            )}
          >
            {month === null ? t("payroll.runs.all") : t("payroll.runs.monthChip", { n: month })}
          </button>
        );
      })}
    </fieldset>
  );
}
