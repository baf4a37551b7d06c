import { ukToday } from "@quorvex/rules/calendar/days";
import { DEFAULT_EMPLOYEE_RATE, DEFAULT_EMPLOYER_RATE } from "@quorvex/rules/pensions/pensionRates";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { SkeletonRows } from "@quorvex/ui/Skeleton";
import { useState } from "react";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { formatMoney } from "../../../shared/formats/money.ts";
import { frequencyOptions } from "../../employeeForms/form/options.ts";
import { texts as formTexts } from "../../employeeForms/texts.ts";
import { fieldLabel } from "../core/problemText.ts";
import type { Reading } from "../core/readings.ts";
import { amountIn } from "../core/readPay.ts";
import { peopleText } from "../peopleText.ts";
import { texts } from "../texts.ts";
import { NumberingChoice } from "./NumberingChoice.tsx";
import { PlanTable } from "./PlanTable.tsx";
import { countStartedEarlier, recentStarters, refusalText, withoutOtherLines } from "./idPlan.ts";
import type { PlannedRow } from "./plannedRow.ts";
import { useEnteredRows } from "./useEnteredRows.ts";
import type { IdPlan, Origin } from "./useIdPlan.ts";
import { useTypedTexts } from "./useTypedTexts.ts";

const ORIGINS: Origin[] = ["new", "existing", "mixed"];

function needsALook({ issues, warnings, fields }: PlannedRow): boolean {
  return (
    issues.length + warnings.length > 0 || fields.some(({ error, warning }) => error || warning)
  );
}

function Changes({ changes }: Pick<IdPlan, "changes">) {
  const { readings, assumed, unusedPay, companies, headings, outside, withoutDays } = changes;
  const t = useT(texts);
  if (Object.values(changes).every((list) => list.length === 0)) return null;
  const valueText = ({ key, value }: Reading) => {
    if (typeof value === "boolean") return t("idStep.changes.no");
    const isPay = key === "fixedSalary" || key === "hourlyPrice";
    return isPay ? formatMoney(Number(value)) : String(value);
  };
  const lines = readings.map((reading) => {
    const { header: column, cell, key, others } = reading;
    const value = valueText(reading);
    // A rate among salaries stays the same number.
    const what = reading.value === amountIn(cell) ? "moved" : "changed";
    const line = t(`idStep.changes.${what}.line`, {
      column,
      cell,
      value,
      field: fieldLabel(key, t),
    });
    return others > 0 ? `${line} ${t(`idStep.changes.${what}.others`, { count: others })}` : line;
  });
  const usual = { employee: DEFAULT_EMPLOYEE_RATE, employer: DEFAULT_EMPLOYER_RATE };
  return (
    <Banner tone="info" title={t("idStep.changes.title")}>
      <ul>
        {companies.length > 0 && (
          <li>{t("idStep.changes.companies", { companies: companies.join(", ") })}</li>
        )}
        {lines.map((line) => (
          <li key={line}>{line}</li>
        ))}
        {unusedPay.length > 0 && (
          <li>{t("idStep.changes.unusedPay", { columns: unusedPay.join(", ") })}</li>
        )}
        {headings.length > 0 && (
          <li>{t("idStep.changes.headings", { headings: headings.join("”, “") })}</li>
        )}
        {outside.length > 0 && (
          <li>{t("idStep.changes.outside", { texts: outside.join("”, “") })}</li>
        )}
        {withoutDays.length > 0 && (
          <li>{t("idStep.changes.fullWeekHoliday", { people: peopleText(withoutDays, t) })}</li>
        )}
        {assumed.map((what) => (
          <li key={what}>{t(`idStep.changes.${what}`, usual)}</li>
        ))}
      </ul>
    </Banner>
  );
}

interface HereProps {
  people: readonly PlannedRow[];
  isNobodyNew: boolean;
  isListed: boolean;
  onList: (isListed: boolean) => void;
}

/** One line in place of one for each of them: whoever sends the whole list again looks for the others. */
function AlreadyHere({ people, isNobodyNew, isListed, onList }: HereProps) {
  const t = useT(texts);
  return (
    <Banner
      actions={<Checkbox label={t("idStep.here.list")} checked={isListed} onChange={onList} />}
    >
      {t("idStep.here.text", { people: peopleText(people, t) })}{" "}
      {isNobodyNew && t("employeeImport.result.unchanged")}
    </Banner>
  );
}

interface Props {
  ids: IdPlan;
  /** The user says that this column has the payroll IDs. */
  onIdColumn: (header: string) => void;
}

export function ImportPayrollIdStep({ ids, onIdColumn }: Props) {
  const t = useT(texts);
  const formT = useT(formTexts);
  const [onlyToMend, setOnlyToMend] = useState(false);
  const [listsHere, setListsHere] = useState(false);
  const { failure, countedColumn } = ids;
  const { rows: plan, enter, isEntered } = useEnteredRows(ids.plan);
  const { onType, withTyped } = useTypedTexts(ids);
  const withoutId = plan.filter((row) => !row.fileId && !row.existing && !row.leftOut).length;
  const here = plan.filter(
    (row) => row.leftOut === "here" && row.warnings.length === 0 && !isEntered(row),
  );
  const hidden = new Set(here.length > 1 && !listsHere ? here : []);
  // The rows stay listed while somebody types: only the counts follow each keystroke.
  const toMend = new Set(plan.filter((row) => row.fields.length > 0 || needsALook(row)));
  const open = [...toMend].map(withTyped).filter(needsALook);
  const refusedCount = open.filter((row) => !row.leftOut && refusalText(row, t)).length;
  const warned = open.length - refusedCount;
  // Figures to date have already said whom the old software has paid.
  const isOpen = ids.origin === "existing" && ids.paidColumns.length === 0;
  const recent = isOpen ? recentStarters(plan, ukToday()) : [];
  const startedEarlier = ids.origin === "new" ? countStartedEarlier(plan, ukToday()) : 0;

  if (ids.isStarting) return <SkeletonRows />;
  const listed =
    onlyToMend && toMend.size > 0
      ? plan.filter((row) => toMend.has(row) || isEntered(row))
      : withoutOtherLines(plan).filter((row) => !hidden.has(row));
  return (
    <>
      {ids.asksOrigin && (
        <RadioGroup
          layout="cards"
          label={t("idStep.origin.label")}
          hint={
            ids.paidColumns.length > 0 &&
            t("idStep.origin.paid", { columns: ids.paidColumns.join("”, “") })
          }
          options={ORIGINS.map((value) => ({
            value,
            label: t(`idStep.origin.${value}`),
            description: t(`idStep.origin.${value}Text`),
          }))}
          value={ids.origin}
          onChange={ids.setOrigin}
        />
      )}
      {startedEarlier > 0 && (
        <Banner tone="warning">
          {t("idStep.startedEarlier", {
            count: startedEarlier,
            choice: t("idStep.origin.existing"),
          })}
        </Banner>
      )}
      {recent.length > 0 && (
        <Banner
          tone="warning"
          actions={
            <Button size="sm" onClick={() => ids.setNew(recent.map(({ index }) => index))}>
              {t("idStep.recent.areNew", { count: recent.length })}
            </Button>
          }
        >
          {t("idStep.recent.text", {
            count: recent.length,
            names: recent.map(({ name }) => name).join(", "),
          })}
        </Banner>
      )}
      {ids.questions.map((question) => (
        <RadioGroup
          key={question.id}
          layout="row"
          label={question.label}
          options={question.answers}
          value={ids.answerTo(question)}
          onChange={(value) => ids.answer(question, value)}
        />
      ))}
      {ids.isAnswered && ids.usualFrequency && (
        <CustomSelect
          className="max-w-80"
          label={t("idStep.usualFrequency")}
          options={frequencyOptions(formT)}
          value={ids.usualFrequency}
          onChange={ids.setUsualFrequency}
        />
      )}
      {ids.isAnswered && countedColumn && (
        <Banner
          actions={
            <Button size="sm" onClick={() => onIdColumn(countedColumn)}>
              {t("idStep.countedColumn.use")}
            </Button>
          }
        >
          {t("idStep.countedColumn.text", { column: countedColumn })}
        </Banner>
      )}
      {ids.isAnswered && withoutId > 0 && (
        <NumberingChoice numbering={ids.numbering} count={withoutId} />
      )}
      {failure && (
        <Banner
          tone="warning"
          title={t("idStep.checkFailed")}
          actions={
            <Button size="sm" onClick={ids.retry}>
              {t("common.retry")}
            </Button>
          }
        >
          {serverErrorText(failure, t)}
        </Banner>
      )}
      {ids.isAnswered && !ids.isNobodyNew && toMend.size > 0 && (
        <Banner
          tone={refusedCount > 0 ? "danger" : warned > 0 ? "warning" : "success"}
          actions={
            (warned + refusedCount > 0 || onlyToMend) && (
              <Checkbox
                label={t("idStep.onlyToMend")}
                checked={onlyToMend}
                onChange={setOnlyToMend}
              />
            )
          }
        >
          {refusedCount > 0
            ? t("idStep.refusedCount", { count: refusedCount })
            : t(warned > 0 ? "idStep.warningCount" : "idStep.allReady", { count: warned })}
          {refusedCount > 0 && warned > 0 && ` ${t("idStep.moreWarnings", { count: warned })}`}
        </Banner>
      )}
      {ids.isAnswered && <Changes changes={ids.changes} />}
      {ids.isAnswered && here.length > 1 && (
        <AlreadyHere
          people={here}
          isNobodyNew={ids.isNobodyNew}
          isListed={listsHere}
          onList={setListsHere}
        />
      )}
      {ids.isAnswered && listed.length > 0 && (
        <PlanTable ids={ids} onEnter={enter} onType={onType} rows={listed.map(withTyped)} />
      )}
    </>
  );
}
