import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { Smartphone } from "lucide-react";
import { useEffect, useRef } from "react";
import { useT } from "../../../shared/i18n/language.tsx";
import { lateReasonOptionsFor } from "../../fpsMessages/lateReasons.ts";
import { AdviceButtons } from "../parts/AdviceButtons.tsx";
import { HolidayNotices } from "../holiday/HolidayCards.tsx";
import { RowBreakdown } from "../parts/RowBreakdown.tsx";
import type { OwedHours } from "../payment/owedHours.ts";
import { phoneHoursWarning } from "../warnings/hours.ts";
import { month1Note } from "../warnings/openingFigures.ts";
import { answeredWarnings, openWarning } from "../warnings/warnings.ts";
import { adviceReopened, typed } from "../run/runState.ts";
import type { PayrollRun } from "../run/usePayrollRun.ts";
import { asksForDays, type WorkedRow } from "../payment/workRow.ts";
import { StatutoryPayCards } from "../statutory/StatutoryPayCards.tsx";
import { texts } from "../texts.ts";
import { ClosedYearArrearsInput } from "./ClosedYearArrearsInput.tsx";
import { HoursByWeek } from "./HoursByWeek.tsx";
import { ImportedLines } from "./ImportedLines.tsx";
import { PayItems } from "./PayItems.tsx";
import { PaymentAdjustmentsSection } from "./PaymentAdjustmentsSection.tsx";
import type { SectionProps } from "../parts/sectionProps.ts";
import { CoverageChoice, IrregularDates, LeavingChoice } from "./PeriodSections.tsx";

function PhoneHours({ run, worked, row, owed }: SectionProps & { owed: OwedHours }) {
  const t = useT(texts);
  const warning = openWarning(worked, phoneHoursWarning(owed, t));
  if (!warning) return null;
  const { text, advice } = warning;
  return (
    <Banner
      tone="warning"
      icon={Smartphone}
      actions={
        advice && <AdviceButtons people={[{ id: row.id, advice }]} dispatch={run.dispatch} />
      }
    >
      {text}
    </Banner>
  );
}

/** One quiet line for each question that was answered without a change. */
function Answered({ run, worked, row }: SectionProps) {
  const t = useT(texts);
  return answeredWarnings(worked, t).map(({ text, advice }) => (
    <div key={text} className="-my-2 flex items-center gap-1.5 text-xs text-muted">
      <p className="truncate" title={text}>
        {text}
      </p>
      <Button
        size="sm"
        variant="ghost"
        onClick={() => run.dispatch(adviceReopened, row.id, advice?.about ?? "")}
      >
        {t("advice.askAgain")}
      </Button>
    </div>
  ));
}

/** Everything about one payment that the grid has no column for. */
export function RowPanel({ run, worked }: { run: PayrollRun; worked: WorkedRow }) {
  const t = useT(texts);
  const panel = useRef<HTMLElement>(null);
  useEffect(() => {
    panel.current?.scrollIntoView({ block: "nearest" });
  }, []);
  const { row, facts, summary } = worked;
  if (!facts) return null;
  const props: SectionProps = {
    run,
    worked,
    row,
    facts,
    change: (change) => run.dispatch(typed, row.id, change),
  };
  return (
    // As wide as the visible part of the table, and in view while the table scrolls sideways.
    <section
      ref={panel}
      data-row-panel
      aria-label={row.name}
      className="@container sticky left-5 flex w-[calc(100cqw-2.5rem)] scroll-my-20 flex-col gap-4"
    >
      <Answered {...props} />
      <PayItems {...props} />
      <CoverageChoice {...props} />
      <IrregularDates {...props} />
      <LeavingChoice {...props} />
      <HolidayNotices {...props} />
      {!asksForDays(worked) &&
        worked.owedHours.map((owed) => <PhoneHours key={owed.start} {...props} owed={owed} />)}
      {row.hourLines && <ImportedLines {...props} lines={row.hourLines} />}
      {worked.split && <HoursByWeek {...props} split={worked.split} />}
      <StatutoryPayCards {...props} />
      <ClosedYearArrearsInput {...props} />
      {run.isLate && (
        <CustomSelect
          size="sm"
          className="max-w-md"
          label={t("late.reason")}
          value={row.lateReason ?? ""}
          options={lateReasonOptionsFor(t.language, run.paymentDate)}
          onChange={(lateReason) => props.change({ lateReason })}
        />
      )}
      <PaymentAdjustmentsSection {...props} />
      {summary && (
        <div className="rounded-lg border bg-surface px-4 py-3">
          <RowBreakdown summary={summary} taxNote={month1Note(worked, t)} />
        </div>
      )}
    </section>
  );
}
