import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Smartphone } from "lucide-react";
import { useState } from "react";
import { formatMoney } from "../../../shared/formats/money.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { PhoneHoursDrawer } from "../../hoursImport/ImportHoursDrawer.tsx";
import type { DaysChoice } from "../payment/daysPaid.ts";
import type { PhoneImport } from "../payment/phoneHours.ts";
import { shortRange } from "../payment/shortRange.ts";
import { daysNoteOf } from "../run/daysNote.ts";
import { hoursDaysChosen } from "../run/runState.ts";
import { replacedExtras } from "../run/severalImports.ts";
import type { PayrollRun } from "../run/usePayrollRun.ts";
import { texts } from "../texts.ts";
import { firstNames } from "./firstNames.ts";

interface Props {
  run: PayrollRun;
  phoneImport: PhoneImport;
}

function ReplacedExtras({ run, people }: Pick<Props, "run"> & Pick<PhoneImport, "people">) {
  const t = useT(texts);
  const replaced = replacedExtras(run.importedRows, people);
  if (replaced.length === 0) return null;
  const names = replaced.map(({ name, pounds }) => `${name} (${formatMoney(pounds)})`);
  return (
    <Banner tone="warning">{t("phoneHours.replaces", { names: firstNames(names, t) })}</Banner>
  );
}

/** Opens the preview of hours from the phone, and gives them to the run. */
export function UsePhoneHours({ run, phoneImport }: Props) {
  const t = useT(texts);
  const [isOpen, setOpen] = useState(false);
  const { people } = phoneImport;
  const ids = new Set(people.map(({ employeeId }) => employeeId));
  return (
    <>
      <Button size="sm" onClick={() => setOpen(true)}>
        {t("phoneHours.review")}
      </Button>
      {isOpen && (
        <PhoneHoursDrawer
          companyId={run.companyId}
          paymentDate={run.paymentDate}
          phoneImport={phoneImport}
          notice={<ReplacedExtras run={run} people={people} />}
          applyImport={(imported, source) =>
            run.applyImport(
              imported.filter(({ employeeId }) => ids.has(employeeId)),
              source,
            )
          }
          notAdded={run.notAdded}
          onRecordsChanged={run.refresh}
          onDiscarded={run.phoneHours.reload}
          onClose={() => setOpen(false)}
        />
      )}
    </>
  );
}

/** Without the hours from the phone, nobody would be warned of them. */
export function PhoneHoursProblem({ run }: { run: PayrollRun }) {
  const t = useT(texts);
  if (!run.phoneHours.error) return null;
  return (
    <Banner
      tone="warning"
      actions={
        <Button size="sm" onClick={run.phoneHours.reload}>
          {t("common.retry")}
        </Button>
      }
    >
      {t("phoneHours.failed")}
    </Banner>
  );
}

interface ChoiceProps {
  run: PayrollRun;
  choice: DaysChoice;
}

function DaysPaid({ run, choice }: ChoiceProps) {
  const t = useT(texts);
  const { freq, periods, paid } = choice;
  const other = periods.find(({ start }) => start !== paid?.start);
  if (!paid || !other) return null;
  return (
    <div className="-my-2 flex flex-wrap items-center gap-1.5 text-xs text-muted">
      <p>{t("phoneHours.daysPaid", { range: shortRange(paid.start, paid.end) })}</p>
      <Button size="sm" variant="ghost" onClick={() => run.dispatch(hoursDaysChosen, freq, other)}>
        {t("phoneHours.changeDays", { range: shortRange(other.start, other.end) })}
      </Button>
    </div>
  );
}

function DaysQuestion({ run, choice: { freq, periods } }: ChoiceProps) {
  const t = useT(texts);
  return (
    <Banner
      icon={Smartphone}
      tone="warning"
      title={t("phoneHours.whichDays")}
      actions={periods.map((days) => (
        <Button
          key={days.start}
          size="sm"
          onClick={() => run.dispatch(hoursDaysChosen, freq, days)}
        >
          {t("phoneHours.daysOf", { range: shortRange(days.start, days.end) })}
        </Button>
      ))}
    >
      {t("phoneHours.whichDaysWhy")}
    </Banner>
  );
}

/** Asks which hours the payday pays, or says it in a quiet line where that can be wrong. */
export function HoursDays({ run }: { run: PayrollRun }) {
  return run.daysChoices.map((choice) => {
    const note = daysNoteOf(choice, run);
    const Note = note === "question" ? DaysQuestion : DaysPaid;
    return note && <Note key={choice.freq} run={run} choice={choice} />;
  });
}
