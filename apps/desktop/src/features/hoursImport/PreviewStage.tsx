import type { ImportIssue } from "@quorvex/contracts/hoursImport";
import { saysFullPay } from "@quorvex/rules/hoursImport/rows/absenceList";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { useConfirm } from "@quorvex/ui/ConfirmDialog";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import { DialogCancel } from "@quorvex/ui/Dialog";
import { useForm } from "@quorvex/ui/useForm.ts";
import { Download, Trash2 } from "lucide-react";
import { type ReactNode, useMemo, useState } from "react";
import { timesheetImportsAPI } from "../../shared/api/services/hours.ts";
import { BackButton } from "../../shared/components/BackButton.tsx";
import { formatDate } from "../../shared/formats/dates.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { saveBlob } from "../../shared/saveBlob.ts";
import type { AbsenceToAdd } from "../statutoryForms/sickForm.ts";
import { StatutoryRecordDialog } from "../statutoryForms/StatutoryRecordDialog.tsx";
import type {
  AppliedImport,
  PreviewChoices,
  PreviewedImport,
  StageProps,
  UploadedFile,
} from "./stageTypes.ts";
import { errorText } from "./importTexts.ts";
import { hasFileRates } from "@quorvex/rules/hoursImport/columns/mappingEdits";
import { OverrideDialog } from "./OverrideDialog.tsx";
import {
  absencesToAddOf,
  asksAboutFrequency,
  notAddedIssue,
  overridableIssue,
  type PreviewEmployee,
} from "./preview.ts";
import { OtherSheets } from "./OtherSheets.tsx";
import { PreviewEmployees, ProblemRows } from "./PreviewTables.tsx";
import { StageForm } from "./StageForm.tsx";
import { hasAnswers, openingChoices, runMapping, sheetOf } from "./stages.ts";
import { texts } from "./texts.ts";

const NO_SALARIES = { paid: [], notTicked: [], salaryOf: () => 0 };
const NOBODY: ReadonlySet<string> = new Set();

type OpenDialog =
  | { name: "override"; employee: PreviewEmployee; issue: ImportIssue }
  | { name: "absence"; employee: PreviewEmployee; absences: AbsenceToAdd[] };

function Summary({
  previewed: { name, period, summary, uploaded },
  useFileRates,
  salaries,
  notAdded,
}: Pick<StageProps, "notAdded"> & {
  previewed: PreviewedImport;
  useFileRates: boolean;
  /** Who joins the run for their salary alone. */
  salaries: readonly string[];
}) {
  const t = useT(texts);
  const { applicable, applicableAtFileRates = applicable } = summary;
  const blocked = summary.salaries?.colleagues.filter((id) => notAdded.has(id)) ?? [];
  const withPay = (useFileRates ? applicableAtFileRates : applicable) - blocked.length;
  const ready = Math.max(withPay, 0) + salaries.length;
  const counts = ["rows", "unmatched", "errors"] as const;
  return (
    <>
      <p className="text-sm text-muted">
        {uploaded && <span className="font-semibold text-ink">{name} · </span>}
        {formatDate(period.start)} – {formatDate(period.end)}
      </p>
      {/* Hours from the phone are checked while they are listed, so their summary knows no errors. */}
      {uploaded && (
        <DescriptionList
          columns={4}
          items={[
            {
              label: t("timesheetImport.preview.applicable"),
              value: `${ready} / ${summary.employees}`,
            },
            ...counts.map((key) => ({
              label: t(`timesheetImport.preview.${key}`),
              value: summary[key],
            })),
          ]}
        />
      )}
      <OtherSheets file={uploaded?.import.file} />
      {summary.tooManyEmployees && (
        <Banner tone="warning">
          {t("timesheetImport.preview.tooMany", { max: summary.maxEmployees })}
        </Banner>
      )}
    </>
  );
}

type Props = Pick<
  StageProps,
  "companyId" | "applyImport" | "notAdded" | "onRecordsChanged" | "onClose"
> &
  Partial<Pick<StageProps, "salariesOf" | "withHours">> & {
    previewed: PreviewedImport;
    onApplied: (applied: AppliedImport) => void;
    /** Leads back to the columns of a file. */
    setStage?: StageProps["setStage"];
    notice?: ReactNode;
    /** Offers to delete the hours. */
    onDiscarded?: () => void;
  };

export function PreviewStage({
  companyId,
  previewed,
  setStage,
  applyImport,
  notAdded,
  withHours = NOBODY,
  salariesOf,
  onRecordsChanged,
  onApplied,
  notice,
  onDiscarded,
  onClose,
}: Props) {
  const t = useT(texts);
  const { importId, uploaded } = previewed;
  const { salaries: inFile, unmatched, errors, warnings } = previewed.summary;
  const { hasHolidayRates = true, hasNewSalaries = false } = previewed.summary;
  const { hasOtherRates = true } = previewed.summary;
  const problems = unmatched + errors + warnings;
  const freq = uploaded?.input.freq;
  const salaries = useMemo(
    () => (inFile && freq && salariesOf?.(inFile, freq)) ?? NO_SALARIES,
    [inFile, freq, salariesOf],
  );
  const choices = useForm<PreviewChoices>(openingChoices(previewed));
  const { saveRates, useHolidayRates, overrides, otherFrequency } = choices.values;
  const hasRates =
    uploaded !== null &&
    (hasNewSalaries || hasFileRates(uploaded.input.mapping, uploaded.emptyColumns));
  const hasChoice = hasRates && (hasNewSalaries || hasOtherRates);
  const useFileRates = hasRates && choices.values.useFileRates;
  const [onlyBlocked, setOnlyBlocked] = useState(false);
  const [dialog, setDialog] = useState<OpenDialog | null>(null);
  const confirm = useConfirm();
  const request = useAction((step: () => Promise<unknown>) => step(), { onError: "inline" });
  const report = useAction(async () =>
    saveBlob(await timesheetImportsAPI.report(companyId, importId), "hours-import-problems.csv"),
  );

  async function apply() {
    const nmwOverrides = Object.entries(overrides).map(([employeeId, choice]) => ({
      employeeId,
      ...choice,
    }));
    const { data } = await timesheetImportsAPI.apply(companyId, importId, {
      useFileRates,
      saveRates: useFileRates && saveRates,
      paysSalaries: true,
      useHolidayRates,
      nmwOverrides,
      otherFrequency: [...otherFrequency],
    });
    if (data.rateUpdates.length > 0) await onRecordsChanged();
    const notTicked = salaries.notTicked.map(({ id, name }) => {
      const { code, params } = notAdded.has(id)
        ? notAddedIssue(notAdded.get(id))
        : { code: "SALARY_NOT_ADDED", params: {} };
      return { employeeId: id, name, code, params };
    });
    // Why somebody isn't paid comes after what else the file has for them.
    const skipped = [...(data.leftOut ?? []), ...data.skipped, ...notTicked];
    // The run also has to know whom a file leaves out. Hours from the phone stay on offer until they are taken.
    const isNeeded =
      skipped.length + salaries.paid.length > 0 ||
      data.withoutRecord !== undefined ||
      data.notes !== undefined;
    // Of others in the pay run, the file says nothing of the salary.
    const withSalary = salaries.paid.filter((id) => !inFile?.others?.includes(id));
    const { start, end } = previewed.period;
    const joined =
      data.rows.length > 0 || (uploaded && isNeeded)
        ? applyImport(data.rows, {
            importId,
            ...sheetOf(previewed),
            isFromPhone: uploaded === null,
            period: start && end ? { start, end } : undefined,
            skipped,
            salaries: withSalary,
            newSalaries: data.newSalaries,
            withoutRecord: data.withoutRecord,
            notes: data.notes,
          })
        : { selected: 0, leftOut: [], replaced: [] };
    // A salary doesn't pay what the file has on top of it.
    const leftOut = skipped.filter(
      ({ employeeId, params }) => "kind" in params || !withSalary.includes(employeeId),
    );
    const notJoined = joined.leftOut.map((one) =>
      one.code === "NOT_SELECTABLE"
        ? { ...one, ...notAddedIssue(notAdded.get(one.employeeId)) }
        : one,
    );
    const { selected, replaced } = joined;
    onApplied({ ...data, selected, replaced, skipped: [...leftOut, ...notJoined] });
  }

  /** Apply skips an employee whose record has changed since the preview, so the preview is made again. */
  async function previewAgain() {
    await onRecordsChanged();
    if (uploaded) setStage?.(await runMapping(companyId, uploaded, uploaded.input));
  }

  function goBack(file: UploadedFile) {
    const kept = choices.isChanged ? choices.values : file.choices;
    setStage?.({ name: "mapping", uploaded: { ...file, choices: kept } });
  }

  async function discard() {
    const isWanted = await confirm({
      title: t("timesheetImport.phone.discardTitle"),
      message: t("timesheetImport.phone.discardText"),
      confirmLabel: t("timesheetImport.phone.discard"),
      danger: true,
    });
    if (!isWanted) return;
    await timesheetImportsAPI.discard(companyId, importId);
    onDiscarded?.();
    onClose();
  }

  function actionsOf(employee: PreviewEmployee) {
    const issue = overridableIssue(employee.issues, useFileRates);
    const isFullPay = employee.issues.some(({ params }) => saysFullPay(params["text"]));
    const absences = absencesToAddOf(employee.issues)?.map((days) =>
      isFullPay ? { ...days, payMode: "company" as const } : days,
    );
    const { employeeId } = employee;
    const override = overrides[employeeId];
    return (
      <>
        {asksAboutFrequency(employee.issues) && (
          <Checkbox
            label={t("timesheetImport.preview.otherFrequency")}
            checked={otherFrequency.includes(employeeId)}
            onChange={(isPaid) =>
              choices.set(
                "otherFrequency",
                isPaid
                  ? [...otherFrequency, employeeId]
                  : otherFrequency.filter((id) => id !== employeeId),
              )
            }
          />
        )}
        {issue && (
          <Button
            size="sm"
            variant="link"
            onClick={() => setDialog({ name: "override", employee, issue })}
          >
            {override
              ? t(`timesheetImport.override.reasons.${override.reason}`)
              : t("timesheetImport.preview.override")}
          </Button>
        )}
        {absences && (
          <Button
            size="sm"
            variant="link"
            onClick={() => setDialog({ name: "absence", employee, absences })}
          >
            {t("timesheetImport.preview.addAbsence")}
          </Button>
        )}
      </>
    );
  }

  return (
    <StageForm
      onSubmit={() => request.attempt(apply)}
      isChanged={choices.isChanged || (uploaded !== null && hasAnswers(uploaded))}
      error={errorText(t, request.error)}
      footer={
        <>
          {uploaded && problems > 0 && (
            <Button
              variant="ghost"
              icon={Download}
              className="mr-auto"
              onClick={() => report.attempt()}
            >
              {t("timesheetImport.preview.report")}
            </Button>
          )}
          {onDiscarded && (
            <Button
              variant="ghost"
              icon={Trash2}
              className="mr-auto"
              onClick={() => request.attempt(discard)}
            >
              {t("timesheetImport.phone.discard")}
            </Button>
          )}
          {uploaded ? <BackButton onClick={() => goBack(uploaded)} /> : <DialogCancel />}
          <Button type="submit" variant="primary" disabled={previewed.summary.employees === 0}>
            {t("timesheetImport.preview.apply")}
          </Button>
        </>
      }
    >
      {notice}
      <Summary
        previewed={previewed}
        useFileRates={useFileRates}
        salaries={salaries.paid}
        notAdded={notAdded}
      />
      <div className="flex flex-wrap gap-x-6 gap-y-2">
        {hasChoice && (
          <Checkbox
            label={t("timesheetImport.preview.useFileRates")}
            {...choices.flag("useFileRates")}
          />
        )}
        {useFileRates && hasChoice && (
          <Checkbox label={t("timesheetImport.preview.saveRates")} {...choices.flag("saveRates")} />
        )}
        {uploaded && hasHolidayRates && (
          <Checkbox
            label={t("timesheetImport.preview.useHolidayRates")}
            {...choices.flag("useHolidayRates")}
          />
        )}
        <Checkbox
          className="ml-auto"
          label={t("timesheetImport.preview.onlyBlocked")}
          checked={onlyBlocked}
          onChange={setOnlyBlocked}
        />
        {useFileRates && hasChoice && !saveRates && (
          <p className="basis-full text-xs text-muted">{t("timesheetImport.preview.ratesOnce")}</p>
        )}
      </div>
      <PreviewEmployees
        key={String(onlyBlocked)}
        onlyBlocked={onlyBlocked}
        companyId={companyId}
        previewed={previewed}
        useFileRates={useFileRates}
        useHolidayRates={useHolidayRates}
        salaries={salaries.paid}
        salaryOf={salaries.salaryOf}
        notAdded={notAdded}
        withHours={withHours}
        actionsOf={actionsOf}
      />
      {uploaded && <ProblemRows companyId={companyId} previewed={previewed} />}
      {dialog?.name === "override" && (
        <OverrideDialog
          name={dialog.employee.name}
          issue={dialog.issue}
          value={overrides[dialog.employee.employeeId]}
          onCancel={() => setDialog(null)}
          onSave={(choice) => {
            choices.set("overrides", { ...overrides, [dialog.employee.employeeId]: choice });
            setDialog(null);
          }}
        />
      )}
      {dialog?.name === "absence" && (
        <StatutoryRecordDialog
          kind="ssp"
          employeeId={dialog.employee.employeeId}
          absencesToAdd={dialog.absences}
          onChanged={() => request.attempt(previewAgain)}
          onClose={() => setDialog(null)}
        />
      )}
    </StageForm>
  );
}
