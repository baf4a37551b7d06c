export { MyDataScreen as default } from "../../../features/security/MyDataScreen";
