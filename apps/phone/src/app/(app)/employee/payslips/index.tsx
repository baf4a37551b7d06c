export { PayslipsScreen as default } from "../../../../features/payslips/PayslipsScreen";
