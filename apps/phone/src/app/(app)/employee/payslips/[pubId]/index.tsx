export { PayslipScreen as default } from "../../../../../features/payslips/PayslipScreen";
