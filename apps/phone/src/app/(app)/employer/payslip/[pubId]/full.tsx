export { EmployerFullPayslip as default } from "../../../../../features/payslips/StaffPayslipScreen";
