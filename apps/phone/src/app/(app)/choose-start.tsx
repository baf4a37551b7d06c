export { ChooseStartScreen as default } from "../../features/companies/ChooseStartScreen";
