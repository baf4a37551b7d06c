export { CompanyFilesScreen as default } from "../../../features/companyFiles/CompanyFilesScreen";
