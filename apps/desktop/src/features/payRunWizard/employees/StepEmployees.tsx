import type { ImportFrequency } from "@quorvex/contracts/hoursImport";
import { importIdsOf } from "@quorvex/rules/hoursImport/cells/importIds";
import { IMPORT_FREQS } from "@quorvex/rules/hoursImport/cells/vocabulary";
import { palOnly } from "@quorvex/rules/pay/guards/runEligibility";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { FileSpreadsheet, Upload, Users } from "lucide-react";
import { useState } from "react";
import { useNavigate } from "react-router";
import { formatDate } from "../../../shared/formats/dates.ts";
import { NO_VALUE } from "../../../shared/formats/money.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { ImportHoursDrawer } from "../../hoursImport/ImportHoursDrawer.tsx";
import { paydayAfter } from "../run/paydays.ts";
import { hoursAdded, hoursDropped, paydayMoved } from "../run/runState.ts";
import {
  type Candidate,
  candidateOf,
  isBulkSelectable,
  isTicked,
  rowSelectable,
  type RunImport,
} from "../run/selection.ts";
import { filesBefore, peopleIn, standingImports } from "../run/severalImports.ts";
import type { PayrollRun } from "../run/usePayrollRun.ts";
import { firstNames } from "../parts/firstNames.ts";
import type { StepProps } from "../parts/stepProps.ts";
import { texts } from "../texts.ts";
import { asksForTick } from "../warnings/answeredRemarks.ts";
import { EmployeeChooser } from "./EmployeeChooser.tsx";
import { importedSalaries } from "./importedSalaries.ts";
import { rejectedByPayday, RejectedRuns } from "./RejectedRuns.tsx";
import { PhoneHoursNotes } from "./PhoneHoursNotes.tsx";
import { LeftOutPeople } from "./LeftOutPeople.tsx";

function PreselectNote({ run }: { run: PayrollRun }) {
  const t = useT(texts);
  const candidate = run.candidates.find(({ id }) => id === run.preselectedEmployeeId);
  if (!candidate)
    return <Banner tone="warning">{t("createPayrollModal.preselect.notFound")}</Banner>;
  if (rowSelectable(candidate) || isTicked(candidate, run.ticks)) return null;
  return (
    <Banner tone="warning">
      {t("createPayrollModal.preselect.cannot", {
        name: candidate.name,
        date: formatDate(run.paymentDate),
      })}
    </Banner>
  );
}

function NobodyPayable({ run }: { run: PayrollRun }) {
  const t = useT(texts);
  const { candidates, data, paymentDate } = run;
  const next = paydayAfter(data.employees, data.rates, paymentDate);
  // Where a record has to be corrected or a rejected run checked first, another payday doesn't help.
  const canUseNext =
    next &&
    rejectedByPayday(candidates).length === 0 &&
    candidates.some(({ facts }) => isBulkSelectable(candidateOf(facts, next)));
  return (
    <Banner
      actions={
        canUseNext && (
          <Button size="sm" onClick={() => run.dispatch(paydayMoved, next)}>
            {t("createPayrollModal.usePayday", { date: formatDate(next) })}
          </Button>
        )
      }
    >
      {t("createPayrollModal.employeeSelection.nobody", { date: formatDate(paymentDate) })}
      {candidates.some(({ extraOffer }) => extraOffer?.ok) &&
        ` ${t("createPayrollModal.employeeSelection.payAgain")}`}
    </Banner>
  );
}

function ImportNote({
  run,
  info,
  onRemove,
}: {
  run: PayrollRun;
  info: RunImport;
  onRemove: () => void;
}) {
  const t = useT(texts);
  const { salaries = [] } = info;
  // An extra payment takes neither the salary nor the hours.
  const paidNow = new Set(
    run.chosen.flatMap(({ id }) => (run.ticks.get(id) === "normal" ? id : [])),
  );
  // Somebody can have two reasons.
  const skipped = new Map(
    info.skipped.flatMap((issue) => {
      const { employeeId, name } = issue;
      const isAnswered = asksForTick(issue) && paidNow.has(employeeId);
      return isAnswered || salaries.includes(employeeId) ? [] : [[employeeId, name] as const];
    }),
  );
  const paid = [...info.rows].filter(
    ([id]) =>
      importIdsOf(run.importedRows.get(id) ?? {}).includes(info.importId) && !skipped.has(id),
  );
  const count = paid.length + salaries.length;
  const before = filesBefore(run.imports, info);
  const isReplacing = before.length > 0 && !info.isAdded;
  return (
    <Banner
      tone={skipped.size > 0 || isReplacing ? "warning" : "success"}
      icon={FileSpreadsheet}
      title={t("imported.title", { count, file: info.fileName })}
      actions={
        <Button size="sm" onClick={onRemove}>
          {t("imported.remove")}
        </Button>
      }
    >
      {skipped.size > 0 &&
        t("imported.skipped", {
          names: firstNames(
            Array.from(skipped.values(), (name) => name || NO_VALUE),
            t,
          ),
        })}
      {before.length > 0 && (
        <Checkbox
          label={t("imported.both")}
          hint={t("imported.samePeople", { before: before.join(", ") })}
          className="mt-1.5"
          checked={info.isAdded === true}
          onChange={(isAdded) => run.dispatch(hoursAdded, info.importId, isAdded)}
        />
      )}
    </Banner>
  );
}

/** The frequency of most hourly employees, as the first guess for an hours file. */
function likelyImportFrequency(candidates: readonly Candidate[]): ImportFrequency {
  const hourly = candidates.filter(({ facts }) => facts.salaryType === "hourly");
  const countOf = (freq: string) =>
    (hourly.length > 0 ? hourly : candidates).filter(({ facts }) => facts.payrollType === freq)
      .length;
  return IMPORT_FREQS.toSorted((a, b) => countOf(b) - countOf(a))[0] ?? "M1";
}

export function StepEmployees({ run, variant }: StepProps) {
  const t = useT(texts);
  const navigate = useNavigate();
  const [isImporting, setImporting] = useState(false);
  const { candidates } = run;
  // No later payment date helps people who have left, or after a rejected run, or one that waits to be made again. Their notes say
  // what does.
  const isNobodyPayable =
    candidates.some(({ facts }) => !palOnly(facts)) &&
    !candidates.some((one) => isBulkSelectable(one) || one.flags.uncounted || one.flags.keptPayday);
  return (
    <>
      <RejectedRuns run={run} />
      <LeftOutPeople run={run} />
      {run.preselectedEmployeeId ? (
        <PreselectNote run={run} />
      ) : (
        isNobodyPayable && <NobodyPayable run={run} />
      )}
      <PhoneHoursNotes run={run} />
      {standingImports(run.imports).map((one) => (
        <ImportNote
          key={one.importId}
          run={run}
          info={one}
          onRemove={() => run.dispatch(hoursDropped, one.importId)}
        />
      ))}
      {candidates.length === 0 ? (
        <Card>
          <EmptyState
            icon={Users}
            title={t("createPayrollModal.error.noEmployees")}
            description={t("createPayrollModal.error.noEmployeesWhy")}
            action={
              <Button onClick={() => void navigate(`/employees/${run.companyId}`)}>
                {t("createPayrollModal.error.goToEmployees")}
              </Button>
            }
          />
        </Card>
      ) : (
        <EmployeeChooser
          run={run}
          variant={variant}
          toolbar={
            <Button size="sm" icon={Upload} onClick={() => setImporting(true)}>
              {t("imported.open")}
            </Button>
          }
        />
      )}
      {isImporting && (
        <ImportHoursDrawer
          companyId={run.companyId}
          paymentDate={run.paymentDate}
          initialFreq={likelyImportFrequency(candidates)}
          applyImport={run.applyImport}
          notAdded={run.notAdded}
          withHours={peopleIn({ rows: run.importedRows }, "normal")}
          salariesOf={(inFile, freq) => importedSalaries(run, inFile, freq)}
          onRecordsChanged={run.refresh}
          onClose={() => setImporting(false)}
        />
      )}
    </>
  );
}
