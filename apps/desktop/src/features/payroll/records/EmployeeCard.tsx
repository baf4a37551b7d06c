import type { PayslipEmployee } from "@quorvex/contracts/payRunViews";
import { Badge } from "@quorvex/ui/Badge";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import { Disclosure } from "@quorvex/ui/Disclosure";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney } from "../../../shared/formats/money.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import { employeeName, type PayrollRecord } from "./payrollRecords.ts";

export function EmployeeCard({
  employee,
  payroll,
}: {
  employee: PayslipEmployee;
  payroll: PayrollRecord;
}) {
  const t = useT(texts);
  const { jobTitle, email, mobilePhone, phone, city, postcode, fullAddress } = employee;
  const standing = employee.leavingDetails?.status
    ? "left"
    : employee.status === "inactive" && "inactive";
  return (
    <Disclosure title={t("payroll.card.title")}>
      <DescriptionList
        columns={4}
        items={[
          {
            label: t("payroll.records.employee"),
            value: (
              <>
                {employeeName(employee)}{" "}
                {standing && <Badge>{t(`payroll.card.${standing}`)}</Badge>}
              </>
            ),
          },
          { label: t("payroll.card.position"), value: jobTitle },
          { label: t("payroll.card.email"), value: email },
          { label: t("payroll.card.phone"), value: mobilePhone || phone },
          {
            label: t("payroll.card.location"),
            value: [city, postcode].filter(Boolean).join(", ") || fullAddress,
          },
          {
            label: t("payroll.card.salary"),
            value: formatMoney(employee.fixedSalary || employee.hourlyPrice || payroll.grossSalary),
          },
          {
            label: t("payroll.card.joined"),
            value: formatDate(employee.dateStarted ?? payroll.payment.paymentDate),
          },
        ]}
      />
    </Disclosure>
  );
}
