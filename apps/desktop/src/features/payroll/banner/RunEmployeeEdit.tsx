import { idText } from "@quorvex/rules/rti/fieldText";
import { Combobox } from "@quorvex/ui/Combobox";
import { DataView } from "@quorvex/ui/DataView";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { useState } from "react";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { employeesAPI } from "../../../shared/api/services/employees.ts";
import { payrollAPI } from "../../../shared/api/services/payroll.ts";
import { fullName } from "../../../shared/formats/names.ts";
import { useLoad } from "../../../shared/hooks/useLoad.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { EditEmployeeModal } from "../../employeeForms/EditEmployeeModal.tsx";
import { texts } from "../texts.ts";

type Props = {
  companyId: string;
  batchId: string;
  /** The employee that a problem is about. */
  knownId?: string;
  /** Problems that earlier releases have stored name the employee only by this. */
  payId?: string | null;
  onSaved: (name: string) => void;
  onClose: () => void;
};

/** Opens the record of one of a run's employees, after asking which if that isn't clear. */
export default function RunEmployeeEdit({
  companyId,
  batchId,
  knownId = "",
  payId,
  onSaved,
  onClose,
}: Props) {
  const t = useT(texts);
  const [chosenId, setChosenId] = useState(knownId);
  const people = useLoad(
    async () => {
      const { data } = await payrollAPI.getBatchDetail(companyId, batchId);
      return data.payrolls.flatMap(({ employee, payment }) =>
        employee
          ? {
              value: idText(employee._id),
              label: fullName(employee),
              description: payment.payIdSent ?? payment.payIdForYear ?? employee.payrollId,
            }
          : [],
      );
    },
    [companyId, batchId],
    { enabled: knownId === "" },
  );
  const meant = people.data?.filter(({ description }) => !payId || description === payId) ?? [];
  const employeeId = chosenId || (meant.length === 1 ? meant[0]?.value : "") || "";
  const employee = useLoad(() => employeesAPI.getById(employeeId), [employeeId], {
    enabled: employeeId !== "",
  });

  const record = employee.data?.data.employee;
  if (record)
    return (
      <EditEmployeeModal
        employeeData={record}
        onSaved={() => onSaved(fullName(record))}
        onClose={onClose}
      />
    );
  const pending = employeeId ? employee : people;
  return (
    <Dialog size="sm" title={t("banner.editEmployee")} onClose={onClose} footer={<DialogCancel />}>
      <DataView
        data={employeeId ? undefined : people.data}
        error={serverErrorText(pending.error, t)}
        onRetry={pending.reload}
      >
        {(options) => (
          <Combobox
            label={t("payroll.records.employee")}
            options={options}
            value={chosenId}
            onChange={setChosenId}
          />
        )}
      </DataView>
    </Dialog>
  );
}
