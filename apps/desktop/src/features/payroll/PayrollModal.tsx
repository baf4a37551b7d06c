import type { RecordId } from "@quorvex/contracts/employee";
import { idText } from "@quorvex/rules/rti/fieldText";
import { Dialog } from "@quorvex/ui/Dialog";
import { ReceiptText } from "lucide-react";
import { useState } from "react";
import { payrollAPI } from "../../shared/api/services/payroll.ts";
import { fullName } from "../../shared/formats/names.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { PayEmployeeButton } from "../payRunWizard/PayEmployeeButton.tsx";
import type { ShareRecipient } from "../sharing/shareTarget.ts";
import { type RecordPage, RecordsTable } from "./records/RecordsTable.tsx";
import { texts } from "./texts.ts";

type Props = {
  employee: ShareRecipient & { _id: RecordId };
  company: { _id: RecordId };
  onClose: () => void;
};

/** One employee's payslips. */
export function PayrollModal({ employee, company, onClose }: Props) {
  const t = useT(texts);
  const employeeId = idText(employee._id);
  const [loads, setLoads] = useState(0);

  async function loadPage(query: { page: number; limit: number }): Promise<RecordPage> {
    const { data, pagination } = await payrollAPI.getByEmployee(
      idText(company._id),
      employeeId,
      query,
    );
    return { records: data.payrolls, total: pagination.totalPayrolls, company: data.company };
  }

  return (
    <Dialog
      flush
      size="xl"
      icon={ReceiptText}
      title={t("payroll.payslips")}
      description={fullName(employee)}
      onClose={onClose}
      footer={
        <PayEmployeeButton
          companyId={idText(company._id)}
          employeeId={employeeId}
          onClosed={() => setLoads(loads + 1)}
        />
      }
    >
      <RecordsTable key={`${employeeId} ${loads}`} loadPage={loadPage} employee={employee} />
    </Dialog>
  );
}
