export { CompaniesScreen as default } from "../../features/companies/CompaniesScreen";
