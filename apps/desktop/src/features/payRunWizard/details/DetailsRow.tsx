import type { Day } from "@quorvex/contracts/payPeriod";
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { Button, IconButton } from "@quorvex/ui/Button";
import { cn } from "@quorvex/ui/cn.ts";
import { MoneyInput, NumberInput } from "@quorvex/ui/NumberInput";
import { Td } from "@quorvex/ui/TableParts";
import { ChevronDown, ChevronRight, CircleAlert, TriangleAlert, X } from "lucide-react";
import { Fragment, memo, type ReactNode } from "react";
import { formatMoney } from "../../../shared/formats/money.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { FIGURE_OF } from "../run/runTotals.ts";
import { hasLockedHours, type TypedLine, withBasicTyped } from "../payment/importedLines.ts";
import { carriedFields, type RunRow } from "../payment/runRow.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import { typed } from "../run/runState.ts";
import type { Dispatch } from "../run/usePayrollRun.ts";
import { AdviceButtons } from "../parts/AdviceButtons.tsx";
import { useRemoval } from "../parts/useRemoval.ts";
import { texts } from "../texts.ts";
import { overtimeNoteOf } from "../warnings/hourlyPay.ts";
import { typedHours } from "../warnings/hoursNotice.ts";
import type { WarningText } from "../warnings/warning.ts";
import { warningsOf } from "../warnings/warnings.ts";
import { rowMarks } from "./rowMarks.ts";

/** The extra pay items that are common enough to have a column. The others are in the row's panel. */
export const GRID_FIELDS = ["overtimePay", "bonus"] as const;
export const GRID_FIGURES = ["gross", "tax", "niAmount", "net"] as const;

/** A narrow window shows the net pay only, and keeps it in view. The row's panel has all figures. */
export const FIGURE_CLASS = {
  gross: "@max-3xl:hidden",
  tax: "@max-4xl:hidden",
  niAmount: "@max-4xl:hidden",
  net: "@max-2xl:sticky @max-2xl:right-0 @max-2xl:border-l",
} satisfies Record<(typeof GRID_FIGURES)[number], string>;

const COLUMN_COUNT = GRID_FIELDS.length + GRID_FIGURES.length + 3;

const CELL = {
  size: "sm",
  hideLabel: true,
  autoComplete: "off",
  inputClassName: "scroll-my-20 scroll-mr-28",
} as const;

function BasicPayInputs({ worked, dispatch }: Pick<Props, "worked" | "dispatch">) {
  const { row } = worked;
  const t = useT(texts);
  const { id, name } = row;
  if (row.salaryType === "fixed") {
    return (
      <MoneyInput
        {...CELL}
        data-cell="basic"
        className="ml-auto w-28"
        label={`${t("fields.salary")}, ${name}`}
        value={row.salary}
        onChange={(salary) => dispatch(typed, id, { salary })}
      />
    );
  }
  const readOnly = hasLockedHours(row);
  function type(line: TypedLine, own: Partial<RunRow>) {
    const { facts } = worked;
    const isLined = row.hourLines !== undefined && facts !== undefined;
    dispatch(typed, id, isLined ? (latest) => withBasicTyped(latest, facts, line) : own);
  }
  return (
    <span className="flex items-start justify-end gap-1">
      <NumberInput
        {...CELL}
        data-cell="basic"
        className="w-16"
        readOnly={readOnly}
        placeholder={t("details.hoursShort")}
        label={`${t("fields.workingHours")}, ${name}`}
        value={row.workingHours}
        onChange={(hours) => type({ hours }, typedHours(worked, hours))}
      />
      <span aria-hidden className="leading-7 text-muted">
        ×
      </span>
      <MoneyInput
        {...CELL}
        data-cell="rate"
        className="w-19"
        readOnly={readOnly}
        label={`${t("fields.hourlyPrice")}, ${name}`}
        value={row.basicFromLines ? null : row.hourlyPrice}
        onChange={(rate) => type({ rate }, { hourlyPrice: rate })}
      />
    </span>
  );
}

/** A line of its own, because the pay of the row doesn't follow from these hours. */
function OvertimeHours({ worked, dispatch }: Pick<Props, "worked" | "dispatch">) {
  const t = useT(texts);
  const { row } = worked;
  const { id, name } = row;
  const note = overtimeNoteOf(worked, t);
  return (
    <>
      <Td
        colSpan={2}
        className="h-auto pt-0 pb-2 text-right align-top text-xs leading-7 text-muted"
      >
        {t("details.overtimeHours")}
      </Td>
      <Td className="h-auto pt-0 pb-2">
        <NumberInput
          {...CELL}
          data-cell="overtimeHours"
          className="w-23"
          placeholder={t("details.hoursShort")}
          label={`${t("fields.overtimeHours")}, ${name}`}
          value={row.overtimeHours ?? null}
          onChange={(overtimeHours) => dispatch(typed, id, { overtimeHours })}
        />
      </Td>
      <Td
        colSpan={COLUMN_COUNT - 3}
        className={cn(
          "h-auto pt-1.5 pb-2 align-top text-xs",
          note?.isShort ? "text-warning" : "text-muted",
        )}
      >
        {note && (
          <p className="flex gap-1.5">
            {note.isShort && <TriangleAlert className="shrink-0" />}
            {note.text}
          </p>
        )}
      </Td>
    </>
  );
}

/** Refusals that end once the director's settings are changed. */
const ABOUT_DIRECTOR: readonly (string | undefined)[] = [
  "DIRECTOR_NIC_METHOD_REQUIRED",
  "DIRECTOR_YTD_UNKNOWN",
];

interface Props {
  worked: WorkedRow;
  dispatch: Dispatch;
  paymentDate: Day;
  onOpen: (id: string | null) => void;
  onEditDirector: (id: string) => void;
  /** The row's panel, while the row is open. */
  children: ReactNode;
}

/** Every prop keeps its identity while another row is edited, so a keystroke renders one row. */
export const DetailsRow = memo(function DetailsRow({
  worked,
  paymentDate,
  dispatch,
  onOpen,
  onEditDirector,
  children,
}: Props) {
  const t = useT(texts);
  const remove = useRemoval(dispatch);
  const { row, facts, summary, refusal } = worked;
  const { id, name } = row;
  const isOpen = children !== null;
  const freq = normaliseFreq(facts?.payrollType);
  const carried = carriedFields(row.hourLines);
  const problems: WarningText[] = refusal
    ? [refusal]
    : warningsOf(worked, isOpen ? "openRow" : "details", t);
  const ProblemIcon = refusal ? CircleAlert : TriangleAlert;
  const Chevron = isOpen ? ChevronDown : ChevronRight;
  const hasTypedOvertime = Boolean(row.overtimePay) && !carried.includes("overtimePay");
  return (
    <>
      <tr
        data-row={id}
        className={cn(
          isOpen ? "bg-accent-soft" : "bg-surface focus-within:bg-hover hover:bg-hover",
          (hasTypedOvertime || problems.length > 0) && "*:border-b-0",
        )}
      >
        <Td className="relative min-w-44 py-1 pr-1.5 first:pl-8.5">
          <Chevron className="absolute top-1/2 left-3 -translate-y-1/2 text-subtle" />
          <button
            type="button"
            aria-expanded={isOpen}
            title={t("createPayrollPage.openRow")}
            onClick={() => onOpen(isOpen ? null : id)}
            className="block rounded-sm text-left leading-4.5 font-medium after:absolute after:inset-0"
          >
            {name}
          </button>
          <p className="text-2xs text-muted">
            {freq && t(`frequency.${freq}`)}
            {rowMarks(worked, paymentDate, t).map(({ text, needsLook }) => (
              <Fragment key={text}>
                {" · "}
                <span
                  className={cn(
                    "font-semibold whitespace-nowrap",
                    needsLook ? "text-warning" : "text-accent-ink",
                  )}
                >
                  {text}
                </span>
              </Fragment>
            ))}
          </p>
        </Td>
        <Td>
          <BasicPayInputs worked={worked} dispatch={dispatch} />
        </Td>
        {GRID_FIELDS.map((field) => (
          <Td key={field} className="w-px">
            <MoneyInput
              {...CELL}
              data-cell={field}
              className="w-23"
              readOnly={carried.includes(field)}
              label={`${t(`fields.${field}`)}, ${name}`}
              value={row[field]}
              onChange={(pounds) => dispatch(typed, id, { [field]: pounds })}
            />
          </Td>
        ))}
        {GRID_FIGURES.map((column) => (
          <Td
            key={column}
            align="right"
            className={cn(
              "w-22 bg-inherit",
              column === "net" && "font-semibold",
              FIGURE_CLASS[column],
            )}
          >
            {formatMoney(summary && FIGURE_OF[column](summary))}
          </Td>
        ))}
        <Td className="w-px pl-1 last:pr-2">
          <IconButton
            icon={X}
            size="sm"
            variant="ghost"
            label={t("details.removeRow", { name })}
            onClick={() => void remove([row])}
          />
        </Td>
      </tr>
      {hasTypedOvertime && (
        <tr
          data-row={id}
          className={cn(isOpen && "bg-accent-soft", problems.length > 0 && "*:border-b-0")}
        >
          <OvertimeHours worked={worked} dispatch={dispatch} />
        </tr>
      )}
      {problems.length > 0 && (
        <tr className={cn(isOpen && "bg-accent-soft")}>
          <Td colSpan={COLUMN_COUNT} className="h-auto pt-0 pb-2">
            {problems.map(({ text, advice }) => (
              <div
                key={text}
                className={cn(
                  "ml-3.5 flex max-w-[calc(100cqw-4.5rem)] gap-1.5 text-xs",
                  refusal ? "text-danger" : "text-warning",
                )}
              >
                <ProblemIcon className="shrink-0" />
                <div className="flex min-w-0 flex-wrap gap-1.5">
                  <p className={cn(advice && "min-w-0 flex-1 basis-96")}>{text}</p>
                  {advice && <AdviceButtons people={[{ id, advice }]} dispatch={dispatch} />}
                </div>
              </div>
            ))}
            {ABOUT_DIRECTOR.includes(refusal?.code) && (
              <Button size="sm" className="mt-1.5 ml-8.5" onClick={() => onEditDirector(id)}>
                {t("details.editDirector")}
              </Button>
            )}
          </Td>
        </tr>
      )}
      {isOpen && (
        <tr>
          <Td colSpan={COLUMN_COUNT} className="bg-sunken py-4">
            {children}
          </Td>
        </tr>
      )}
    </>
  );
});
