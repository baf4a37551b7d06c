export { EmployeeHome as default } from "../../../features/employeeHome/EmployeeHome";
