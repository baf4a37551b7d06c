export { FullPayslipScreen as default } from "../../../../../features/payslips/PayslipScreen";
