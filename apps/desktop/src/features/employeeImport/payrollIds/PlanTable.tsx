import { Badge } from "@quorvex/ui/Badge";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { type Column, Table } from "@quorvex/ui/Table";
import { TextInput } from "@quorvex/ui/TextInput";
import { useState } from "react";
import { useT } from "../../../shared/i18n/language.tsx";
import { type T, texts } from "../texts.ts";
import type { PlannedRow } from "./idPlan.ts";
import type { IdPlan } from "./useIdPlan.ts";

const PAGE_SIZE = 50;

/** Keeps what is typed to itself until the focus leaves, so a keystroke doesn't plan the whole file again. */
function IdInput({ row, onEdit }: { row: PlannedRow; onEdit: IdPlan["edit"] }) {
  const t = useT(texts);
  const [draft, setDraft] = useState<string>();

  function commit() {
    if (draft !== undefined) onEdit(row.index, draft.trim());
    setDraft(undefined);
  }

  return (
    <TextInput
      hideLabel
      size="sm"
      className="w-40"
      label={t("idStep.idOf", { name: row.name })}
      placeholder={row.auto ? row.finalId : undefined}
      value={draft ?? row.id}
      onChange={setDraft}
      onBlur={commit}
      onKeyDown={({ key }) => key === "Enter" && commit()}
    />
  );
}

function Remarks({ row }: { row: PlannedRow }) {
  const t = useT(texts);
  return (
    <div className="flex flex-col items-start gap-0.5 text-sm">
      {row.skipped && <Badge>{t("idStep.skipped")}</Badge>}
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

function planColumns(t: T, ids: IdPlan): (Column<PlannedRow> | false)[] {
  return [
    { key: "row", header: t("importWizard.row"), width: 56, cell: (row) => row.index + 2 },
    { key: "name", header: t("idStep.name"), cell: (row) => row.name },
    ids.origin === "mixed" && {
      key: "existing",
      header: t("idStep.moves"),
      cell: (row) =>
        !row.skipped && (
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
      cell: (row) => (row.skipped ? row.finalId : <IdInput row={row} onEdit={ids.edit} />),
    },
    { key: "remarks", header: t("idStep.remarks"), cell: (row) => <Remarks row={row} /> },
  ];
}

export function PlanTable({ rows, ids }: { rows: PlannedRow[]; ids: IdPlan }) {
  const t = useT(texts);
  const columns = planColumns(t, ids);
  return (
    <div className="overflow-hidden rounded-lg border">
      <Table
        label={t("importWizard.steps.ids")}
        rows={rows}
        rowKey={(row) => String(row.index)}
        columns={columns}
        pageSize={PAGE_SIZE}
      />
    </div>
  );
}
