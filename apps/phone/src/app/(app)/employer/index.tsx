export { EmployerHome as default } from "../../../features/employerHome/EmployerHome";
