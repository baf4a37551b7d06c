export { StaffPayslipScreen as default } from "../../../../../features/payslips/StaffPayslipScreen";
