import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { niLetterOf } from "@quorvex/rules/ni/niLetters";
import { taxCodeText } from "@quorvex/rules/paye/basisMark";
import { Avatar } from "@quorvex/ui/Avatar";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { cn } from "@quorvex/ui/cn.ts";
import { TableFrame, Td, Th } from "@quorvex/ui/TableParts";
import { formatMoney, NO_VALUE } from "../../../shared/formats/money.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { periodPayOf } from "./notes.ts";
import { ticked } from "../run/runState.ts";
import { type Candidate, isTicked, rowSelectable } from "../run/selection.ts";
import type { PayrollRun } from "../run/usePayrollRun.ts";
import { type T, texts } from "../texts.ts";
import { EmployeeRunBadges } from "./EmployeeRunBadges.tsx";

interface ListProps {
  run: PayrollRun;
  candidates: readonly Candidate[];
}

function choiceOf(run: PayrollRun, candidate: Candidate) {
  const checked = isTicked(candidate, run.ticks);
  const disabled = !checked && !rowSelectable(candidate);
  return {
    checked,
    disabled,
    onChange: (tick: boolean) => run.dispatch(ticked, candidate.id, tick ? "normal" : null),
  };
}

function frequencyText({ facts }: Candidate, t: T): string {
  const freq = normaliseFreq(facts.payrollType);
  return freq ? t(`frequency.${freq}`) : NO_VALUE;
}

function payOf(run: PayrollRun, candidate: Candidate, t: T) {
  const { id, facts } = candidate;
  const fixedSalary = run.newSalaries.get(id) ?? facts.fixedSalary;
  const paid = { ...candidate, facts: { ...facts, fixedSalary } };
  return periodPayOf(paid, run.importedRows.get(id), t);
}

function EmployeeRow({ run, candidate }: { run: PayrollRun; candidate: Candidate }) {
  const t = useT(texts);
  const { id, name, facts } = candidate;
  const choice = choiceOf(run, candidate);
  const pay = payOf(run, candidate, t);
  return (
    <tr
      data-run-employee={id}
      onClick={({ target }) => {
        const isControl = target instanceof Element && target.closest("button, input, label");
        if (!isControl && !choice.disabled) choice.onChange(!choice.checked);
      }}
      className={cn(
        choice.checked ? "bg-accent-soft" : !choice.disabled && "hover:bg-hover",
        !choice.disabled && "cursor-pointer",
      )}
    >
      <Td className="w-px pr-0">
        <Checkbox label={name} hideLabel {...choice} />
      </Td>
      <Td>
        <span
          className={cn(
            "flex items-center gap-2.5 font-medium whitespace-nowrap",
            choice.disabled && "text-muted",
          )}
        >
          <Avatar name={name} size="sm" square />
          {name}
        </span>
      </Td>
      <Td className="whitespace-nowrap">{frequencyText(candidate, t)}</Td>
      <Td>{taxCodeText(facts, run.paymentDate) || NO_VALUE}</Td>
      <Td>{niLetterOf(facts.nicCategory)}</Td>
      <Td align="right">
        {formatMoney(pay.pounds)}
        <div className="text-2xs text-muted">{pay.why}</div>
      </Td>
      <Td>
        <EmployeeRunBadges run={run} candidate={candidate} compact />
      </Td>
    </tr>
  );
}

export function EmployeesTable({ run, candidates }: ListProps) {
  const t = useT(texts);
  return (
    <TableFrame label={t("createPayrollPage.table.employee")}>
      <thead>
        <tr>
          <Th className="pr-0">
            <span className="sr-only">{t("createPayrollPage.table.choose")}</span>
          </Th>
          {(["employee", "frequency", "taxCode", "ni"] as const).map((column) => (
            <Th key={column}>{t(`createPayrollPage.table.${column}`)}</Th>
          ))}
          <Th align="right">{t("createPayrollPage.table.periodPay")}</Th>
          <Th align="right">{t("createPayrollPage.table.notes")}</Th>
        </tr>
      </thead>
      <tbody>
        {candidates.map((candidate) => (
          <EmployeeRow key={candidate.id} run={run} candidate={candidate} />
        ))}
      </tbody>
    </TableFrame>
  );
}

export function EmployeeCards({ run, candidates }: ListProps) {
  const t = useT(texts);
  return (
    <div className="@container p-4">
      <ul className="grid gap-2 @4xl:grid-cols-2">
        {candidates.map((candidate) => {
          const choice = choiceOf(run, candidate);
          return (
            <li
              key={candidate.id}
              data-run-employee={candidate.id}
              className={cn(
                "flex items-start justify-between gap-4 rounded-lg border px-4 py-3",
                choice.checked && "border-accent bg-accent-soft",
              )}
            >
              <Checkbox
                className="shrink-0"
                label={candidate.name}
                hint={`${frequencyText(candidate, t)} · ${formatMoney(payOf(run, candidate, t).pounds)}`}
                {...choice}
              />
              <EmployeeRunBadges run={run} candidate={candidate} />
            </li>
          );
        })}
      </ul>
    </div>
  );
}
