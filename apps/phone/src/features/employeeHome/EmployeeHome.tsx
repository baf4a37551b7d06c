import { useEmployment } from "../../hooks/useActiveLink";
import { useT } from "../../i18n/language";
import { HomeFrame } from "../shell/HomeFrame";

/** E-01. */
export function EmployeeHome() {
  const t = useT();
  const active = useEmployment();
  const name = active.link?.employee?.firstName;
  return (
    <HomeFrame
      home="employee"
      active={active}
      greeting={name ? t("payslips.hello", { name }) : t("common.home")}
    />
  );
}
