import type { CheckedPayRun } from "@quorvex/contracts/api/payroll";
import { Button } from "@quorvex/ui/Button";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { FormError } from "@quorvex/ui/Form";
import { type Column, Table } from "@quorvex/ui/Table";
import { useIsChanged } from "@quorvex/ui/useIsChanged.ts";
import { Clock } from "lucide-react";
import { useState } from "react";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { payrollAPI } from "../../../shared/api/services/payroll.ts";
import { formatDate } from "../../../shared/formats/dates.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { lateReasonOptionsFor } from "../../fpsMessages/lateReasons.ts";
import { type T, texts } from "../texts.ts";
import type { LateRow } from "./lateRows.ts";

type Props = {
  companyId: string;
  batchId: string;
  rows: readonly LateRow[];
  onCancel: () => void;
  /** Gets the check that follows the save. */
  onSaved: (checked: CheckedPayRun) => unknown;
};

const KEY = "createPayrollModal.lateReasonDialog";

function columnsOf(
  t: T,
  isBusy: boolean,
  choose: (reason: string, id: string) => void,
): Column<LateRow>[] {
  return [
    {
      key: "name",
      header: t("payroll.records.employee"),
      cell: (row) => row.name || row.id,
    },
    {
      key: "date",
      header: t("payroll.runs.payDate"),
      cell: (row) => formatDate(row.paymentDate),
    },
    {
      key: "reason",
      header: t(`${KEY}.reason`),
      cell: (row) => (
        <CustomSelect
          hideLabel
          size="sm"
          className="w-80"
          label={`${t(`${KEY}.reason`)}: ${row.name}`}
          disabled={isBusy}
          options={lateReasonOptionsFor(t.language, row.paymentDate)}
          value={row.lateReason}
          onChange={(reason) => choose(reason, row.id)}
        />
      ),
    },
  ];
}

export function LateReasonSubmitModal({ companyId, batchId, onCancel, onSaved, ...props }: Props) {
  const t = useT(texts);
  const [rows, setRows] = useState(props.rows);
  const isChanged = useIsChanged(rows);
  const [first] = rows;
  const common =
    first && rows.every(({ lateReason }) => lateReason === first.lateReason)
      ? first.lateReason
      : null;
  const choose = (lateReason: string, id?: string) =>
    setRows(rows.map((row) => (id === undefined || row.id === id ? { ...row, lateReason } : row)));

  const save = useAction(
    async () => {
      await payrollAPI.setBatchLateReasons(
        companyId,
        batchId,
        rows.map(({ id, lateReason }) => ({ payrollId: id, lateReason })),
      );
      onSaved((await payrollAPI.revalidateBatch(companyId, batchId)).data);
    },
    { onError: "inline" },
  );

  return (
    <Dialog
      size="lg"
      icon={Clock}
      tone="warning"
      title={t(`${KEY}.title`)}
      description={t(`${KEY}.description`)}
      busy={save.pending}
      onClose={onCancel}
      isChanged={isChanged}
      onSubmit={save.attempt}
      footer={
        <>
          <DialogCancel>{t(`${KEY}.cancel`)}</DialogCancel>
          <Button type="submit" variant="primary">
            {t(`${KEY}.saveAndSend`)}
          </Button>
        </>
      }
    >
      {first && rows.length > 1 && (
        <CustomSelect
          label={t(`${KEY}.forAll`)}
          disabled={save.pending}
          options={lateReasonOptionsFor(t.language, first.paymentDate)}
          value={common}
          placeholder={t(`${KEY}.mixed`)}
          onChange={(reason) => choose(reason)}
        />
      )}
      <div className="overflow-hidden rounded-lg border">
        <Table
          label={t(`${KEY}.title`)}
          rows={rows}
          rowKey={(row) => row.id}
          maxHeight="50vh"
          pageSize={25}
          columns={columnsOf(t, save.pending, choose)}
        />
      </div>
      <FormError>{serverErrorText(save.error, t, t(`${KEY}.saveFailed`))}</FormError>
    </Dialog>
  );
}
