export { EmployeesScreen as default } from "../../../../features/staff/EmployeesScreen";
