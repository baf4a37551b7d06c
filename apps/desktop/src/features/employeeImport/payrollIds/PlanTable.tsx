import { Badge } from "@quorvex/ui/Badge";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { type Column, Table } from "@quorvex/ui/Table";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney } from "../../../shared/formats/money.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { deductionsOf } from "../core/deductionsOf.ts";
import { readDay } from "../core/readDay.ts";
import { type T, texts } from "../texts.ts";
import type { PlannedRow } from "./plannedRow.ts";
import { LateInput, MendFields } from "./MendFields.tsx";
import type { IdPlan } from "./useIdPlan.ts";
import type { OnType } from "./useTypedTexts.ts";

const PAGE_SIZE = 50;

interface Props {
  rows: PlannedRow[];
  ids: IdPlan;
  /** The focus has come to a field of the row. */
  onEnter: (row: PlannedRow) => void;
  onType: OnType;
}

function leftOutText({ leftOut, leavingDate, here }: PlannedRow, t: T): string | undefined {
  if (leftOut === "left" && leavingDate) {
    return t("idStep.leftOut.left", { date: formatDate(leavingDate) });
  }
  if (leftOut === "here" && here) {
    const name = [here.name, here.payrollId].filter(Boolean).join(", ");
    return t("idStep.leftOut.here", { name });
  }
  return leftOut && t(`idStep.leftOut.${leftOut === "nobody" ? "nobody" : "unticked"}`);
}

function Remarks({ row }: { row: PlannedRow }) {
  const t = useT(texts);
  const leftOut = leftOutText(row, t);
  return (
    <div className="flex flex-col items-start gap-0.5 text-sm">
      {leftOut && <Badge>{leftOut}</Badge>}
      {row.auto && <Badge tone="info">{`${t("idStep.automatic")} ${row.finalId}`}</Badge>}
      {row.issues.map((issue) => (
        <p key={issue} className="font-medium text-danger">
          {issue}
        </p>
      ))}
      {row.warnings.map((warning) => (
        <p key={warning} className="text-warning">
          {warning}
        </p>
      ))}
    </div>
  );
}

function PayCell({ pay }: Pick<PlannedRow, "pay">) {
  const t = useT(texts);
  if (!pay) return null;
  const { freq, pounds, isHourly, hours, inFile } = pay;
  const amount = formatMoney(pounds);
  const rate = hours ? t("idStep.pay.hours", { amount, hours }) : t("idStep.pay.hour", { amount });
  return (
    <div className="text-sm tabular-nums">
      <p>{isHourly ? rate : amount}</p>
      <p className="text-muted">{t(`frequency.${freq}`)}</p>
      {inFile && <p className="text-warning">{t("idStep.pay.inFile", { text: inFile })}</p>}
    </div>
  );
}

function DeductionsCell({ payload }: Pick<PlannedRow, "payload">) {
  const t = useT(texts);
  const { taxCode, niLetter, studentLoan, hasPgLoan, pensionRate } = deductionsOf(payload);
  const tax = [taxCode, niLetter && t("idStep.deductions.niLetter", { letter: niLetter })];
  const loans = [
    studentLoan === "" ? t("employeeImport.fields.studentLoan") : studentLoan,
    hasPgLoan && t("employeeImport.fields.pgLoan"),
  ];
  const pension = pensionRate === null ? "noPension" : "pension";
  const lines = [
    tax.filter(Boolean).join(", "),
    loans.filter(Boolean).join(", "),
    pensionRate !== undefined && t(`idStep.deductions.${pension}`, { rate: pensionRate ?? 0 }),
  ];
  return (
    <div className="text-sm tabular-nums">
      {lines.map((line) => line && <p key={line}>{line}</p>)}
    </div>
  );
}

/** With the surname first, as HMRC gets the two apart: the file may have them in one column. */
function NameCell({ name, payload, leftOut }: PlannedRow) {
  const t = useT(texts);
  const { firstName, lastName } = payload;
  const days = (["dateOfBirth", "dateStarted"] as const).flatMap((key) => {
    const day = readDay(payload[key] ?? "");
    return day ? [t(`idStep.days.${key}`, { date: formatDate(day) })] : [];
  });
  return (
    <>
      <p>{firstName && lastName ? `${lastName}, ${firstName}` : name}</p>
      {!leftOut &&
        days.map((day) => (
          <p key={day} className="text-sm whitespace-nowrap text-muted">
            {day}
          </p>
        ))}
    </>
  );
}

function planColumns(
  t: T,
  { ids, onEnter, onType }: Omit<Props, "rows">,
): (Column<PlannedRow> | false)[] {
  return [
    {
      key: "include",
      header: t("importWizard.start"),
      width: 64,
      cell: (row) => (
        <Checkbox
          hideLabel
          label={t("idStep.include", { name: row.name })}
          checked={!row.leftOut}
          onChange={(checked) => ids.include(row.index, checked)}
        />
      ),
    },
    { key: "row", header: t("importWizard.row"), width: 56, cell: (row) => row.rowNumber },
    { key: "name", header: t("idStep.name"), cell: (row) => <NameCell {...row} /> },
    ids.origin === "mixed" && {
      key: "existing",
      header: t("idStep.moves"),
      cell: (row) =>
        !row.leftOut && (
          <Checkbox
            hideLabel
            label={t("idStep.movesOf", { name: row.name })}
            checked={row.existing}
            onChange={(checked) => ids.setExisting(row.index, checked)}
          />
        ),
    },
    {
      key: "id",
      header: t("employeeImport.fields.payrollId"),
      cell: (row) =>
        row.leftOut ? (
          row.finalId
        ) : (
          <LateInput
            hideLabel
            className="w-40"
            label={t("idStep.idOf", { name: row.name })}
            placeholder={row.auto ? row.finalId : undefined}
            value={row.fileId}
            onFocus={() => onEnter(row)}
            onDraft={(id) => onType(row, "payrollId", id)}
            onCommit={(id) => ids.correct([row.index], "payrollId", id)}
          />
        ),
    },
    {
      key: "pay",
      header: t("idStep.pay.title"),
      width: 160,
      cell: ({ leftOut, hasMovedCells, pay }) =>
        !leftOut && !hasMovedCells && <PayCell pay={pay} />,
    },
    {
      key: "deductions",
      header: t("idStep.deductions.title"),
      width: 160,
      cell: ({ leftOut, hasMovedCells, payload }) =>
        !leftOut && !hasMovedCells && <DeductionsCell payload={payload} />,
    },
    {
      key: "remarks",
      header: t("idStep.remarks"),
      cell: (row) => <Remarks row={row} />,
    },
  ];
}

function mendFieldsOf({ ids, onEnter, onType }: Omit<Props, "rows">) {
  return (row: PlannedRow) =>
    row.fields.length > 0 && (
      <MendFields row={row} ids={ids} onEnter={() => onEnter(row)} onType={onType} />
    );
}

export function PlanTable({ rows, ...state }: Props) {
  const t = useT(texts);
  return (
    <div className="overflow-hidden rounded-lg border">
      <Table
        label={t("importWizard.steps.ids")}
        rows={rows}
        rowKey={(row) => String(row.index)}
        columns={planColumns(t, state)}
        detail={mendFieldsOf(state)}
        pageSize={PAGE_SIZE}
      />
    </div>
  );
}
